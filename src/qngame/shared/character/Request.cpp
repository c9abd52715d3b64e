#include "qngame/shared/character/Request.h"

#include "base/parts.h"
#include "core/account/connection.h"
#include "core/ask/asks.h"
#include "core/data/gamedata.h"
#include "core/run/game.h"
#include "core/ui/view.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"

namespace {
/// No answer says what it answers, and the server speaks unasked all the time. But it takes what the client says in turn: a question that
/// it always answers follows each request, and when that answer has come, so has the one to the request.
class AwaitedAnswers : public Owner {
  static constexpr ModuleType question = MODULE_TYPE_YSBK_POS;  // small, and changed by nobody but the client
  struct Asker : std::enable_shared_from_this<Asker> {
    explicit Asker(Widget& button) : button(button) {}
    Widget& button;
    i64 question = 0;
    std::function<void()> then{};
  };

 public:
  AwaitedAnswers() {
    on<Event::ModuleInfoChange, question, &AwaitedAnswers::onAnswer>();
    listen<&AwaitedAnswers::onClick, &AwaitedAnswers::onClicked, &AwaitedAnswers::onDisconnect, &AwaitedAnswers::onWelcome,
           &AwaitedAnswers::onEnter>();
  }
  static constexpr double patience = 30;  // a silent line counts as lost by then: before, whoever presses again would pay twice
  void await(const std::vector<W>& buttons, std::function<void()> then) {
    if (answered == asked++) watchLine();
    for (W button : buttons) {
      button->rest(patience);
      auto& asker = button->own<Asker>();
      asker.question = asked;
      asker.then = std::exchange(then, {});
      askers.push_back(asker.weak_from_this());
    }
    send<c2s::query_module_info>(i64(question));
  }
  bool isAwaited() const { return answered != asked; }

 private:
  /// Whatever a press asks for, the player learns when the line hangs. The main screen is left alone: there he fights.
  void onClick(const Event::ClickWidget& e) {
    constexpr i64 endless = std::numeric_limits<i64>::max();
    const auto fights = [&](BaseView* view) { return view->getRow().onMain && e.widget->isWithin(view->root()); };
    askedBefore = asked;
    sentBefore = std::ranges::any_of(the<ViewManager>().getTopViews(), fights) ? endless : the<Network>().sent;
    const Widget* only = e.widget;  // or the frame around an item
    while (only && !only->flashing && !only->getIntParam("once")) only = only->parent;
    wantedOnce = only ? e.widget->own<Asker>().weak_from_this() : std::weak_ptr<Asker>();
  }
  /// What a page calls to is there once: pressed again before the answer, it would be refused as if he hadn't earned it. What costs money
  /// would be paid twice.
  void onClicked(const Event::ClickedWidget&) {
    const auto button = std::exchange(wantedOnce, {}).lock();  // the click may have removed it
    if (the<Network>().sent > sentBefore && asked == askedBefore && the<GameData>().isInScene)
      await(button ? std::vector<W>{{&button->button}} : std::vector<W>(), {});
  }
  void onAnswer() {
    if (answered == asked || the<GameData>().isRelogin) return;  // then it is told with all the rest
    ++answered;
    watchLine();
    endAnswered();
  }
  void onDisconnect(const Event::DisconnectEvent&) { startOver(); }
  /// Also by way of the login, or after a press between two lines. From here on presses are answered, also while all is told anew.
  void onWelcome(const Event::Welcomed&) { startOver(); }
  /// Only now is it known what the server had done when the line was lost.
  void onEnter(const Event::EnterGameEnd&) { endAnswered(); }
  void startOver() {  // what was asked on the old line is lost
    answered = asked;
    watchLine();
  }
  /// A button rests only as long as its window is open. Opened again, it would send the same once more, so a line that hangs holds up all.
  void watchLine() {
    constexpr double soon = 1;
    if (std::exchange(holdsUp, false)) ask(Ask::closeWaitView{});
    hanging = answered == asked ? Timer() : after(soon, [this] {
      if (!the<GameData>().isInScene) return;  // he is at the login by now, and nothing will answer
      holdsUp = true;
      ask(Ask::showWaitView{patience, "正在等待服务器..."});
    });
  }
  void endAnswered() {
    std::vector<std::weak_ptr<Asker>> done;
    std::erase_if(askers, [&](auto& each) {
      const auto asker = each.lock();
      if (asker && asker->question > answered) return false;
      done.push_back(each);
      return true;
    });
    for (auto& each : done)
      if (const auto asker = each.lock()) asker->button.wake();
    for (auto& each : done)  // what one does may close the window of the next, or let them all rest on
      if (const auto asker = each.lock())
        if (const auto run = std::exchange(asker->then, {})) run();
  }

  i64 asked = 0, answered = 0;
  i64 askedBefore = 0, sentBefore = 0;  // the last click
  std::weak_ptr<Asker> wantedOnce;
  Timer hanging;
  bool holdsUp = false;
  std::vector<std::weak_ptr<Asker>> askers;
};
const Service<AwaitedAnswers> service{Life::Game, 8};
}  // namespace

void restUntilAnswer(const std::vector<W>& buttons, std::function<void()> then) {
  if (buttons.empty() && then) throw Error("restUntilAnswer: what follows an answer ends with a button, and there is none");
  the<AwaitedAnswers>().await(buttons, std::move(then));
}
bool isAnswerAwaited() { return the<AwaitedAnswers>().isAwaited(); }
