/*
 * Feeds the state of the rides into target rules, badges and announcements. Target rules and
 * badges work out their answers from the player's facts when asked, while celebrate runs once for
 * a message that reports a rise.
 */
#include "qngame/growth/Hero/rideController.h"

#include "core/data/config.h"
#include "core/ui/view.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/common/Events.h"

static const Controller<rideController> controller{119};

namespace {
template <RideNo no> i64 levelOf(const PlayerFacts& who, i64, i64) { return rides[no].state(who).level; }
// RideState::stage() is at least 1, so it can't show that a ride is absent. Here level 0 gives 0,
// level 10 gives 1 and level 11 gives 2.
template <RideNo no> i64 stageOf(const PlayerFacts& who, i64, i64) { return (rides[no].state(who).level + 9) / 10; }  // 0 without a ride
const TargetRule targets[] = {{TARGET_MOUNT_LEVEL, levelOf<RoleMount>},
                              {TARGET_WING_LEVEL, levelOf<RoleWings>},
                              {TARGET_MOUNT_GRADE, stageOf<RoleMount>},
                              {TARGET_WING_GRADE, stageOf<RoleWings>},
                              {TARGET_HERO_WING_GRADE, stageOf<HeroWings>}};
}  // namespace

rideController::rideController() {
  using C = rideController;
  receive<&C::hero_horse_info, &C::hero_wings_info, &C::horse_info, &C::wings_info>();
  replies<&C::getWingsShow>(this);
}
void rideController::init() {
  // The lambda outlives this loop and may hold kind by reference only because Ride::kinds is
  // static.
  for (auto& kind : Ride::kinds)  // a better piece in the bag lights the badge, too
    the<FactsController>().addBadge(
        kind.badge, [&kind] { return (!kind.hero || the<MainHeroData>().exists()) && Ride({myself(), kind.hero}, kind).canDress(); });
}
void rideController::celebrate(RideNo no) {
  const auto& ride = rides[no];
  const auto state = getRide(no);
  const i64 owner = ride.hero ? 2 : 1;  // 1: the player
  dispatch(Event::TIP_NOVIECE{ride.wing ? TIP_TYPE_WING : TIP_TYPE_HORSE, state.level, owner});
  const auto rows = table<RideData>(ride.levels);
  const auto row = rows.find(state.level);
  // Stars run from 1 to 10 within a stage, so levels 1 and 11 can open the window, while level 12
  // has star 2 and sends just the tip.
  const bool isNewStage = state.star() == 1;
  const bool hasFurtherLevels = bool(rows.find(state.level + 1));  // true for every new stage of the present tables
  if (row && isNewStage && hasFurtherLevels)
    open(Open::ride_huanActive{row->skin_id, text("%s%s进阶", ride.owner(), ride.name()), text("%s阶", state.stage())});
}
