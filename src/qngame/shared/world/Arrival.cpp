#include "qngame/shared/world/Arrival.h"

#include <ranges>

#include "core/account/connection.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"

namespace {
class Departure : public Owner {
 public:
  Departure() { listen<&Departure::onMap, &Departure::onLostLine>(); }
  void begin() {
    left.clear();
    for (auto* view : the<ViewManager>().getTopViews())
      if (view->isShow() && view->getRow().isWindow() && view->getRow().order < UI_ORDER_TIP) left.push_back(view->getName());
    restUntilAnswer({});
    forgetInTime();
    constexpr double curtain = 1;  // the request may go out behind one
    asked = after(curtain, [] {});
  }
  bool isAwaited() const { return asked || isAnswerAwaited(); }

 private:
  /// Curtains and the way there take their time, and so may the line. A later map has another reason.
  void forgetInTime() {
    constexpr double patience = 5;
    waiting = after(patience, [this] { isAnswerAwaited() ? forgetInTime() : left.clear(); });
  }
  void onLostLine(const Event::DisconnectEvent&) { lostOn = the<MainPlayData>().mapId; }
  void onMap(const Event::MapChange& e) {
    asked.stop();
    if (std::exchange(lostOn, 0) == e.mapId) left.clear();  // he is back, and has gone nowhere
    if (left.empty()) return;
    for (auto window : std::exchange(left, {}) | std::views::reverse) the<ViewManager>().close(window);  // children first
    ask(Ask::leaveTask{});
  }
  std::vector<std::string_view> left;
  Timer waiting, asked;
  i64 lostOn = 0;  // the map on which the line was lost
};
const Service<Departure> service{Life::Game, 146};
}  // namespace

void closeOnArrival() { the<Departure>().begin(); }
bool isSettingOut() { return the<Departure>().isAwaited(); }
