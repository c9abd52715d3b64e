#pragma once
#include "core/path/mapgrid.h"
#include "core/run/controller.h"
#include "qngame/world/Scene/orders.h"

namespace Event {
struct YaBiao_Route_End {};  // the automatic route has ended at the NPC
}  // namespace Event

/// Moves the player's escort cart, which players bring to an NPC. It follows the player. On the automatic route, both go to the NPC; the
/// player waits for the cart, and goes back to it if it is too far behind.
class CarAIController : public BaseController {
 public:
  CarAIController() { listen<&CarAIController::onLead>(); }
  void reset() override {
    follow.stop();
    route.stop();
  }
  bool checkCarInRange() const;
  void createFollowTimer();
  void killFollowTimeId() { follow.stop(); }
  void autoRotuYaBiao();
  void stopAutoRoute();
  bool isAutoRuteNow() const { return bool(route); }

 private:
  void onLead(const Event::PlayerLeads&);
  void followPlayer();
  void stepOfRoute();
  bool walkOn(MapPoint player);
  void sendMoveProtcal(MapPoint player);  // moves the cart a step towards the player
  bool commitTask();
  Timer follow, route;
};
