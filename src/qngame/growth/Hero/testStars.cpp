/*
 * Tests how the player raises the stars of a ride, from the request to the goods it costs and the
 * suit it gives. The fixture logs in a warrior, fills the bag and lifts the wings to level 11, so
 * each test starts without stars but with enough goods. A test then raises either with the button
 * of the window or by sending the request itself, and reads the result from a fresh RideStars.
 */
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "playing.h"
#include "qngame/growth/Hero/RideStars.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
constexpr i64 essence = 60036006;
struct StarsOfRides : Playing {
  StarsOfRides() {
    login(Warrior, 300);
    goToTown();
    Belongings own(session());
    own.give(essence, 1000);
    own.give(YuanBao, 1'000'000);
    own.give(GoldCoin, 100'000'000);
    // The level is written straight into the session's character, so the changed part must be sent
    // for the client to know it.
    auto& wings = session().character.part<s2c::wings_info>();
    wings.level = 11;  // the second stage
    session().send(wings);
    updateAttributes(session());
    step(0.3);
  }
  static RideStars now() { return RideStars({myself()}, *std::ranges::find(RideStars::kinds, RoleWings, &RideStars::Kind::no)); }
  void raise(i64 place) {
    send<c2s::raise_ride_star>(i64(RoleWings), place);
    step(0.2);
  }
};
}  // namespace

TEST_F(StarsOfRides, costThreeThingsAndMakeStronger) {
  the<ViewManager>().open("WingStars");
  // Taken before the click, because the checks below compare these stocks with what is left.
  const i64 stones = myself().owned(essence), yuanbao = myself().owned(YuanBao), coins = myself().owned(GoldCoin);
  const i64 power = the<MainPlayData>().fight;
  click("WingStars", "btnUp");
  step(0.3);
  constexpr i64 lightOfSuccess = 79488;
  EXPECT_EQ(widget("WingStars", "places.0.icon").getEffects(), List{lightOfSuccess}) << "only the list shows what has risen";
  EXPECT_EQ(now().stars, 1);
  EXPECT_EQ(stones - myself().owned(essence), 6);
  EXPECT_EQ(yuanbao - myself().owned(YuanBao), 3000);
  EXPECT_EQ(coins - myself().owned(GoldCoin), 150000);
  EXPECT_GT(the<MainPlayData>().fight, power);
}
TEST_F(StarsOfRides, openWithTheStagesOfTheRide) {
  // At level 11 place 3 is still closed and the request changes nothing, while place 2 takes its
  // star.
  raise(3);
  EXPECT_EQ(now().stars, 0);
  raise(2);
  EXPECT_EQ(now().stars, 1);
}
TEST_F(StarsOfRides, giveASuitTogether) {
  // Four stars, three at place 1 and one at place 2, give no suit yet; the fifth brings it.
  for (const i64 place : {1, 1, 1, 2}) raise(place);
  EXPECT_EQ(now().suitAttrId, 0);
  raise(2);
  EXPECT_NE(now().suitAttrId, 0);
  EXPECT_EQ(now().starsForNextSuit, 10);
}
