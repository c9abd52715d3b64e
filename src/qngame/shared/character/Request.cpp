#include "qngame/shared/character/Request.h"

#include "base/parts.h"
#include "core/account/connection.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/run/game.h"
#include "core/ui/view.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"

namespace {
/// Finds out when a request has been answered. Answers don't name their request, and the server also sends messages unasked. But the server
/// handles messages in their order, so each request is followed by a question that is always answered. When that answer has come, the
/// request has been answered, too.
class AwaitedAnswers : public Owner {
  static constexpr ModuleType askedModule = MODULE_TYPE_YSBK_POS;  // a module that is small, and that only the client changes
  /// Belongs to a button that rests, and ends with it.
  struct Waiting : std::enable_shared_from_this<Waiting> {
    explicit Waiting(Widget& button) : button(button) {}
    Widget& button;
    i64 question = 0;  // the number of the question whose answer ends the rest
    std::function<void()> then{};
  };

 public:
  AwaitedAnswers() {
    on<Event::ModuleInfoChange, askedModule, &AwaitedAnswers::onAnswer>();
    listen<&AwaitedAnswers::beforeClick, &AwaitedAnswers::afterClick, &AwaitedAnswers::onDisconnect, &AwaitedAnswers::onWelcome,
           &AwaitedAnswers::onEnter>();
  }
  /// Seconds. By then a silent connection counts as lost; if buttons rested for less, players would press again and pay twice.
  static constexpr double patience = 30;
  void await(const std::vector<W>& buttons, std::function<void()> then, std::function<void()> ifLost = {}) {
    const bool isOnlyOne = !isAwaited();
    ++asked;
    if (ifLost) unanswered = {asked, std::move(ifLost)};
    if (isOnlyOne) updateWaitingSign();
    for (W button : buttons) {
      button->rest(patience);
      auto& waiting = button->own<Waiting>();
      waiting.question = asked;
      waiting.then = std::exchange(then, {});  // only the first button runs it
      resting.push_back(waiting.weak_from_this());
    }
    send<c2s::query_module_info>(i64(askedModule));  // always answered, once the server has handled what was sent before
  }
  bool isAwaited() const { return answered != asked; }

 private:
  /// Whether the widget is, or belongs to, a button that must not be pressed twice: flashing buttons give a prize, and those with once=1
  /// cost something. A second press would be refused as if the player hadn't earned the prize, or the player would pay twice.
  static bool isPressedOnlyOnce(const Widget* w) {
    for (; w; w = w->parent)
      if (w->flashing || w->getIntParam("once")) return true;
    return false;
  }
  /// Remembers how many questions and how many messages had been sent before a press, so that afterClick() can see what the press has sent.
  void beforeClick(const Event::ClickWidget& e) {
    askedBefore = asked;
    sentBefore = the<Network>().sent;
    const auto holdsButton = [&](BaseView* view) { return view->getRow().onMain && e.widget->isWithin(view->root()); };
    isOnMainScreen = std::ranges::any_of(the<ViewManager>().getTopViews(), holdsButton);
    buttonToRest = isPressedOnlyOnce(e.widget) ? e.widget->own<Waiting>().weak_from_this() : std::weak_ptr<Waiting>();
  }
  /// Awaits the answer to what the press has sent, so that the player learns when the connection hangs. Until it comes, a button that must
  /// not be pressed twice rests.
  void afterClick(const Event::ClickedWidget&) {
    const auto pressed = std::exchange(buttonToRest, {}).lock();  // null if the button needn't rest, or if the click has removed it
    if (isOnMainScreen) return;                                   // players fight there, and can't wait for answers
    const bool hasSent = the<Network>().sent > sentBefore;
    if (!hasSent || !the<GameData>().isInScene) return;
    const bool isAwaitedAlready = asked != askedBefore;  // the press has called request() or restUntilAnswer()
    if (isAwaitedAlready) return;
    std::vector<W> buttons;
    if (pressed) buttons.push_back({&pressed->button});
    await(buttons, {});
  }
  /// Runs whenever askedModule comes. During a new login the server sends it unasked, together with everything else.
  void onAnswer() {
    const bool isAnswer = isAwaited() && !the<GameData>().isRelogin;
    if (!isAnswer) return;
    ++answered;
    if (answered >= unanswered.question) unanswered = {};
    updateWaitingSign();
    endAnswered();
  }
  void onDisconnect(const Event::DisconnectEvent&) { startOver(); }
  /// A new connection has begun, perhaps by way of the login, or after a press while there was none. From now on presses are answered, even
  /// while the server sends everything again.
  void onWelcome(const Event::Welcomed&) { startOver(); }
  /// Wakes buttons whose answers were lost with the connection: only now the client knows what the server had done.
  void onEnter(const Event::EnterGameEnd&) {
    endAnswered();
    if (const auto ifLost = std::exchange(unanswered, {}).ifLost) ifLost();
  }
  void startOver() {  // forgets the requests that the old connection has lost
    answered = asked;
    updateWaitingSign();
  }
  /// Shows a waiting sign over everything while the connection hangs. Resting buttons aren't enough: if their window is closed and opened
  /// again, they would send the same once more.
  void updateWaitingSign() {
    constexpr double soon = 1;
    const bool wasHanging = std::exchange(showsHanging, false);
    if (wasHanging) ask(Ask::closeWaitView{});
    hanging.stop();
    if (!isAwaited()) return;
    hanging = after(soon, [this] {
      if (!the<GameData>().isInScene) return;  // the player is at the login by now, and nothing will answer
      showsHanging = true;
      ask(Ask::showWaitView{patience, "正在等待服务器..."});
    });
  }
  /// Wakes the buttons whose questions have been answered, and then runs what was to follow.
  void endAnswered() {
    std::vector<std::weak_ptr<Waiting>> done;
    std::erase_if(resting, [&](auto& each) {
      const auto waiting = each.lock();
      if (waiting && waiting->question > answered) return false;
      done.push_back(each);
      return true;
    });
    for (auto& each : done)
      if (const auto waiting = each.lock()) waiting->button.wake();
    for (auto& each : done)  // each may close the window of the next one, or make the buttons rest again
      if (const auto waiting = each.lock())
        if (const auto run = std::exchange(waiting->then, {})) run();
  }

  i64 asked = 0, answered = 0;          // how many questions have been sent and answered
  i64 askedBefore = 0, sentBefore = 0;  // how many questions, and how many messages of all kinds, had been sent before the last click
  bool isOnMainScreen = false;          // whether the last click was there
  std::weak_ptr<Waiting> buttonToRest;  // the button that is being pressed, if it must not be pressed twice
  Timer hanging;                        // runs while an answer is awaited
  bool showsHanging = false;
  std::vector<std::weak_ptr<Waiting>> resting;
  struct {
    i64 question = 0;  // the number of the question whose answer proves that the request has arrived
    std::function<void()> ifLost{};
  } unanswered;  // the last request that has to be looked after if the connection is lost
};
const Service<AwaitedAnswers> service{Life::Game, 8};
}  // namespace

void restUntilAnswer(const std::vector<W>& buttons, std::function<void()> then) {
  if (buttons.empty()) throw Error("restUntilAnswer() needs a button. Without one, call showIfConnectionHangs()");
  the<AwaitedAnswers>().await(buttons, std::move(then));
}
void showIfConnectionHangs(std::function<void()> ifLost) { the<AwaitedAnswers>().await({}, {}, std::move(ifLost)); }
bool isAnswerAwaited() { return the<AwaitedAnswers>().isAwaited(); }
