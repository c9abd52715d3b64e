#include "qngame/shared/world/Arrival.h"

#include <ranges>

#include "core/account/connection.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"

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
    constexpr double curtain = 1;  // seconds: by then the request has gone out, even if a curtain falls first
    asked = after(curtain, [] {});
  }
  bool isAwaited() const { return asked || isAnswerAwaited(); }

 private:
  /// Forgets the windows if no other map comes in time, since a later change of maps has another reason. While an answer is awaited, the
  /// wait goes on.
  void forgetInTime() {
    constexpr double patience = 5;
    waiting = after(patience, [this] {
      if (isAnswerAwaited())
        forgetInTime();
      else
        left.clear();
    });
  }
  void onLostLine(const Event::DisconnectEvent&) { lostOn = the<MainPlayData>().mapId; }
  void onMap(const Event::MapChange& e) {
    asked.stop();
    if (std::exchange(lostOn, 0) == e.mapId) left.clear();  // the player has a new connection on the same map, and has gone nowhere
    if (left.empty()) return;
    // The last opened first: others may be its parents.
    for (auto window : std::exchange(left, {}) | std::views::reverse) the<ViewManager>().close(window);
    ask(Ask::leaveTask{});
  }
  std::vector<std::string_view> left;
  Timer waiting, asked;
  i64 lostOn = 0;  // the map on which the connection was lost
};
const Service<Departure> service{Life::Game, 146};
}  // namespace

void closeOnArrival() { the<Departure>().begin(); }
bool isSettingOut() { return the<Departure>().isAwaited(); }
