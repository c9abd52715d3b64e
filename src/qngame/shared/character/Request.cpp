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
  static constexpr ModuleType question = MODULE_TYPE_YSBK_POS;  // a module that is small, and that only the client changes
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
  /// Seconds. By then a silent connection counts as lost; if buttons rested for less, players would press again and pay twice.
  static constexpr double patience = 30;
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
  /// Remembers how much had been sent before a press. If the press sends something, its answer is awaited, so that the player learns when
  /// the connection hangs. The main screen is left out: players fight there.
  void onClick(const Event::ClickWidget& e) {
    constexpr i64 endless = std::numeric_limits<i64>::max();
    const auto fights = [&](BaseView* view) { return view->getRow().onMain && e.widget->isWithin(view->root()); };
    askedBefore = asked;
    sentBefore = std::ranges::any_of(the<ViewManager>().getTopViews(), fights) ? endless : the<Network>().sent;
    const Widget* only = e.widget;  // the pressed button, or one around it, that is wanted only once
    while (only && !only->flashing && !only->getIntParam("once")) only = only->parent;
    wantedOnce = only ? e.widget->own<Asker>().weak_from_this() : std::weak_ptr<Asker>();
  }
  /// A flashing button, or one with once=1, rests until the answer. An earlier second press would be refused as if the player hadn't earned
  /// the prize, or the player would pay twice.
  void onClicked(const Event::ClickedWidget&) {
    const auto button = std::exchange(wantedOnce, {}).lock();  // the click may have removed it
    if (the<Network>().sent > sentBefore && asked == askedBefore && the<GameData>().isInScene)
      await(button ? std::vector<W>{{&button->button}} : std::vector<W>(), {});
  }
  void onAnswer() {
    // In a new login the server sends this module unasked, with everything else.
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
    if (std::exchange(holdsUp, false)) ask(Ask::closeWaitView{});
    hanging = answered == asked ? Timer() : after(soon, [this] {
      if (!the<GameData>().isInScene) return;  // the player is at the login by now, and nothing will answer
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
    for (auto& each : done)  // one of these may close the next one's window, or let all buttons rest on
      if (const auto asker = each.lock())
        if (const auto run = std::exchange(asker->then, {})) run();
  }

  i64 asked = 0, answered = 0;
  i64 askedBefore = 0, sentBefore = 0;  // the two counts before the last click
  std::weak_ptr<Asker> wantedOnce;
  Timer hanging;
  bool holdsUp = false;
  std::vector<std::weak_ptr<Asker>> askers;
};
const Service<AwaitedAnswers> service{Life::Game, 8};
}  // namespace

void restUntilAnswer(const std::vector<W>& buttons, std::function<void()> then) {
  if (buttons.empty() && then) throw Error("restUntilAnswer() needs a button, or its `then` would never run");
  the<AwaitedAnswers>().await(buttons, std::move(then));
}
bool isAnswerAwaited() { return the<AwaitedAnswers>().isAwaited(); }
