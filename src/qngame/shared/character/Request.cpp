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
    listen<&AwaitedAnswers::onClick, &AwaitedAnswers::onClicked, &AwaitedAnswers::onDisconnect, &AwaitedAnswers::onWelcome,
           &AwaitedAnswers::onEnter>();
  }
  /// Seconds. By then a silent connection counts as lost; if buttons rested for less, players would press again and pay twice.
  static constexpr double patience = 30;
  void await(const std::vector<W>& buttons, std::function<void()> then) {
    const bool isOnlyOne = !isAwaited();
    ++asked;
    if (isOnlyOne) watchLine();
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
  /// Remembers how much had been sent before a press. If the press sends something, its answer is awaited, so that the player learns when
  /// the connection hangs. The main screen is left out: players fight there.
  void onClick(const Event::ClickWidget& e) {
    constexpr i64 neverReached = std::numeric_limits<i64>::max();
    const auto isPressedOnMain = [&](BaseView* view) { return view->getRow().onMain && e.widget->isWithin(view->root()); };
    askedBefore = asked;
    sentBefore = std::ranges::any_of(the<ViewManager>().getTopViews(), isPressedOnMain) ? neverReached : the<Network>().sent;
    const Widget* once = e.widget;  // the pressed button, or one around it, if it must not be pressed twice
    while (once && !once->flashing && !once->getIntParam("once")) once = once->parent;
    pressedOnce = once ? e.widget->own<Waiting>().weak_from_this() : std::weak_ptr<Waiting>();
  }
  /// A flashing button, or one with once=1, rests until the answer. Otherwise a second press would be refused as if the player hadn't
  /// earned the prize, or the player would pay twice.
  void onClicked(const Event::ClickedWidget&) {
    const auto pressed = std::exchange(pressedOnce, {}).lock();  // the click may have removed the button
    const bool hasSent = the<Network>().sent > sentBefore, isAwaitedAlready = asked != askedBefore;
    if (!hasSent || isAwaitedAlready || !the<GameData>().isInScene) return;
    await(pressed ? std::vector<W>{{&pressed->button}} : std::vector<W>(), {});
  }
  void onAnswer() {
    // In a new login the server sends askedModule even if no question was asked, with everything else.
    if (answered == asked || the<GameData>().isRelogin) return;
    ++answered;
    watchLine();
    endAnswered();
  }
  void onDisconnect(const Event::DisconnectEvent&) { startOver(); }
  /// A new connection has begun, perhaps by way of the login, or after a press while there was none. From now on presses are answered, even
  /// while the server sends everything again.
  void onWelcome(const Event::Welcomed&) { startOver(); }
  /// Wakes buttons whose answers were lost with the connection: only now the client knows what the server had done.
  void onEnter(const Event::EnterGameEnd&) { endAnswered(); }
  void startOver() {  // forgets the requests that the old connection has lost
    answered = asked;
    watchLine();
  }
  /// Shows a waiting sign over everything while the connection hangs. Resting buttons aren't enough: if their window is closed and opened
  /// again, they would send the same once more.
  void watchLine() {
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
  std::weak_ptr<Waiting> pressedOnce;   // of the button that is being pressed, if it must not be pressed twice
  Timer hanging;                        // runs while an answer is awaited
  bool showsHanging = false;
  std::vector<std::weak_ptr<Waiting>> resting;
};
const Service<AwaitedAnswers> service{Life::Game, 8};
}  // namespace

void restUntilAnswer(const std::vector<W>& buttons, std::function<void()> then) {
  if (buttons.empty()) throw Error("restUntilAnswer() needs a button. Without one, call showIfConnectionHangs()");
  the<AwaitedAnswers>().await(buttons, std::move(then));
}
void showIfConnectionHangs() { the<AwaitedAnswers>().await({}, {}); }
bool isAnswerAwaited() { return the<AwaitedAnswers>().isAwaited(); }
