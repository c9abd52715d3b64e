/*
 * Connects the player's kills and drops with the screen: it answers other modules' questions, and
 * turns server messages and changed numbers into effects, pictures and windows. Nearly everything
 * is read afresh from the player's numbers; only the last count of big drops is remembered, to
 * notice a rise.
 */
#include "qngame/dungeons/BossWanted/BossWantedController.h"

#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/BossReward/BossRewardController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

static const Controller<BossWantedController> controller{202};

BossWantedController::BossWantedController() {
  using Me = BossWantedController;
  receive<&Me::trigger_monster_wanted_drop>();
  replies<&Me::getBossProgress, &Me::hasFirstDrop>(this);
  listen<&Me::onSuccess>();
  on<Event::ModuleInfoChange, MODULE_TYPE_VALUE_TYPE, &Me::setBossBlastCount>();
  on<Event::ModuleInfoChange, MODULE_TYPE_MONSTER_WANTED, &Me::onFirstKills>();
  redDots<&Me::checkBossWantedRed, &Me::checkBlastTqRed>(this);
}
Found<SuperPrivilegeData> BossWantedController::getCurHightstTqConf() const {
  Found<SuperPrivilegeData> highest;
  // Each taken row replaces the one before, so the result is the highest tier only while the rows
  // are sorted by tier. It stays empty if none is taken.
  for (auto& row : getSuperDropTiers())
    if (isgetSuperTequanAward(row.tier)) highest = &row;
  return highest;
}
bool BossWantedController::hasFirstDrop(const Ask::hasFirstDrop& q) { return the<BossRewardController>().checkOneTj(q.role_id); }

/// Celebrates new big drops, but not the ones that a login brings.
void BossWantedController::setBossBlastCount() {
  constexpr int shiningEffect = 79132;
  constexpr double secondsOfEffect = 1.5;
  const i64 now = DropsLeft(myself()).big;
  // The count is stored before the checks, so updates during login also set the mark for later
  // ones. After that, a change from 1 to 5 is celebrated, but one from 5 to 4 is not.
  const auto before = std::exchange(bossBlastCount, now);
  if (!the<MainPlayData>().login_finish || !before || *before >= now) return;
  the<TipController>().showEffectOverMap(shiningEffect);
  constexpr int once = 1;
  the<TimerManager>().addTimer(guard([] { the<TipController>().addImgFly("bossBlast_fly.png", "大爆"); }), secondsOfEffect, once);
}
void BossWantedController::onFirstKills() { dispatch(Event::InitFinished{MODULE_TYPE_MONSTER_WANTED}); }
/// When the player gets the super-drop privilege, opens the window that explains it.
void BossWantedController::onSuccess(const Event::OPTION_SUC& e) {
  // The server sends this id when a first tier starts the privilege, so taking later tiers doesn't
  // open the window again.
  if (e.opt_id == OP_ACT_BLAST_TQ) TransportUtil::go(SYS_BOSS_WANTED, 1);
}

void BossWantedController::trigger_monster_wanted_drop(const s2c::trigger_monster_wanted_drop& m) {
  constexpr int burst = 79134;
  constexpr i64 fullScreenPickup = 1;
  // Without a main player in the scene only the effect on the map is skipped; the picture still
  // appears. For times 3 it is bossWanted_3.png.
  if (the<SceneController>().getMainPlayerVo())
    MapUtil::showEffect(burst, MapUtil::getPixelByGrid(the<MainPlayData>().mapId, {m.pos_x, m.pos_y}));
  the<TipController>().addImgFly(text("ui/jpg/bossWanted/bossWanted_%s.png", m.times), text("%s连爆", m.times));
  const bool picksUpFromAfar = ask(Ask::isHaveActSCZLTeQuan{fullScreenPickup}) || ask(Ask::isAutoPickupPetActive{});
  if (picksUpFromAfar) the<AIController>().setQuickPickState();  // picks up all drops before the next fight
}
