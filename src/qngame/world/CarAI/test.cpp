/*
 * Plays an escort from the refused start to the hand-in. The fixture logs a player in, and the one
 * test puts a cart into the world, lets the follow timer move it, then runs the automatic route.
 * Time passes through step(), so the controller's timers fire between the checks.
 */
#include "localserver/car.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/CarAI/CarAIController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "seen.h"

struct EscortCart : Playing {
  CarAIController& cart = the<CarAIController>();
  SceneController& scene = the<SceneController>();
  EscortCart() { login(); }
  World world() { return World(session()); }
  i64 behind() {  // how many cells the cart is behind the player
    const auto car = scene.getCarSo(the<MainPlayData>().playerId)->getGridPos();
    const auto me = scene.getMainPlayerVo()->getGridPos();
    // The larger of the two offsets counts, so 3 columns and 5 rows apart is 5 cells.
    return std::max(std::abs(car.x - me.x), std::abs(car.y - me.y));
  }
};
TEST_F(EscortCart, followsThePlayerToTheNpc) {
  cart.autoRotuYaBiao();  // without a cart
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"镖车距离太远"});
  world().enterMap(mainTown, {60, 40});
  step(0.3);
  constexpr i64 look = 1, thisMap = 0;
  Car(session()).add(look, world().getCell());
  step(0.3);
  cart.createFollowTimer();
  scene.mainPlayerMoveToByGrid(thisMap, {60, 30});
  step(0.5);
  scene.mainPlayerMoveToByGrid(thisMap, {60, 36});  // the player turns around
  step(8);                                          // until both have arrived
  // followPlayer() leaves the cart standing once it is within 2 cells.
  EXPECT_LE(behind(), 2);

  struct End : Owner {
    int times = 0;
    End() { listen<&End::onEnd>(); }
    void onEnd(const Event::YaBiao_Route_End&) { ++times; }
  } end;
  cart.autoRotuYaBiao();
  EXPECT_TRUE(cart.isAutoRuteNow());
  i64 farthest = 0;
  for (double seconds = 0; seconds < 120 && cart.isAutoRuteNow(); seconds += 0.1) {
    step(0.1);
    farthest = std::max(farthest, behind());
  }
  EXPECT_EQ(end.times, 1);
  // stepOfRoute() sends the player back when the cart is more than 6 cells behind.
  EXPECT_LE(farthest, 6);
  EXPECT_FALSE(cart.isAutoRuteNow());
}
