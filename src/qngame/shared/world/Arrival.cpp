#include "qngame/shared/world/Arrival.h"

#include <ranges>

#include "core/account/connection.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"

namespace {
/// Closes the windows from which the player has set out for another map, as soon as the player arrives there.
class Departure : public Owner {
 public:
  Departure() { listen<&Departure::onMap, &Departure::onLostLine>(); }
  void begin() {
    windows.clear();
    for (auto* view : the<ViewManager>().getTopViews())
      if (view->isShow() && view->getRow().isWindow() && view->getRow().order < UI_ORDER_TIP) windows.push_back(view->getName());
    showIfConnectionHangs();  // also lets isAnswerAwaited() return true until the answer
    forgetInTime();
    constexpr double curtain = 1;          // seconds: by then the request has gone out, even if a curtain falls first
    hasJustBegun = after(curtain, [] {});  // does nothing at its end: isAwaited() asks whether it still runs
  }
  bool isAwaited() const { return hasJustBegun || isAnswerAwaited(); }

 private:
  /// Forgets the windows if no other map comes in time, since a later change of maps has another reason. While an answer is awaited, the
  /// wait goes on.
  void forgetInTime() {
    constexpr double patience = 5;
    waiting = after(patience, [this] {
      if (isAnswerAwaited())
        forgetInTime();
      else
        windows.clear();
    });
  }
  void onLostLine(const Event::DisconnectEvent&) { lostOn = the<MainPlayData>().mapId; }
  void onMap(const Event::MapChange& e) {
    hasJustBegun.stop();
    const bool isOnlyReconnected = lostOn == e.mapId;  // the player has a new connection on the same map, and has gone nowhere
    lostOn = 0;
    if (isOnlyReconnected) windows.clear();
    if (windows.empty()) return;
    const auto closing = std::exchange(windows, {});
    for (auto window : closing | std::views::reverse) the<ViewManager>().close(window);  // the last opened first: others may be its parents
    ask(Ask::leaveTask{});  // otherwise auto-battle would lead the player away again
  }
  std::vector<std::string_view> windows;  // names of the windows that close on arrival
  Timer waiting;
  Timer hasJustBegun;  // runs for the second in which the request goes out
  i64 lostOn = 0;      // the map on which the connection was lost
};
const Service<Departure> service{Life::Game, 146};
}  // namespace

void closeOnArrival() { the<Departure>().begin(); }
bool isSettingOut() { return the<Departure>().isAwaited(); }
