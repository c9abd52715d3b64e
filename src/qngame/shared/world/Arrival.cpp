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
  /// Called when the player presses the button. Its request has gone out, or still waits until a curtain has fallen over the screen.
  void begin() {
    toClose = windowsOpenNow();
    showIfConnectionHangs();
    waitForArrival();
    constexpr double longestFall = 1;  // seconds
    curtainFallsUntil = gameTime() + longestFall;
  }
  bool isAwaited() const { return gameTime() < curtainFallsUntil || isAnswerAwaited(); }

 private:
  static std::vector<std::string_view> windowsOpenNow() {
    std::vector<std::string_view> names;
    for (auto* view : the<ViewManager>().getTopViews())
      if (view->isShow() && view->getRow().isWindow() && view->getRow().order < UI_ORDER_TIP) names.push_back(view->getName());
    return names;
  }
  /// Waits some seconds for the other map. If it doesn't come, forgets the windows, since a later change of maps has another reason.
  void waitForArrival() {
    constexpr double patience = 5;
    waiting = after(patience, [this] {
      if (isAnswerAwaited()) return waitForArrival();  // the server may still let the player go
      toClose.clear();
    });
  }
  void onLostLine(const Event::DisconnectEvent&) { lostOn = the<MainPlayData>().mapId; }
  void onMap(const Event::MapChange& e) {
    curtainFallsUntil = 0;
    const bool isOnlyReconnected = lostOn == e.mapId;  // the player has a new connection on the same map, and has gone nowhere
    lostOn = 0;
    if (isOnlyReconnected) toClose.clear();
    if (toClose.empty()) return;
    const auto closing = std::exchange(toClose, {});
    for (auto window : closing | std::views::reverse) the<ViewManager>().close(window);  // the last opened first: others may be its parents
    ask(Ask::leaveTask{});  // otherwise auto-battle would lead the player away again
  }
  std::vector<std::string_view> toClose;  // names of the windows that close on arrival
  Timer waiting;
  double curtainFallsUntil = 0;  // the game time until which the request may not have gone out yet
  i64 lostOn = 0;                // the map on which the connection was lost
};
const Service<Departure> service{Life::Game, 146};
}  // namespace

void closeOnArrival() { the<Departure>().begin(); }
bool isSettingOut() { return the<Departure>().isAwaited(); }
