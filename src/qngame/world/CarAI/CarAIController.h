#pragma once
#include "core/path/mapgrid.h"
#include "core/run/controller.h"
#include "qngame/world/Scene/orders.h"

namespace Event {
struct YaBiao_Route_End {};  // the cart has been handed in
}  // namespace Event

/// Makes the player's escort cart come along. It follows wherever the player walks; on the route, both go to the NPC who takes it, and the
/// player waits for it and goes back when it falls behind.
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
  void sendMoveProtcal(MapPoint to);
  bool commitTask();
  Timer follow, route;
};
