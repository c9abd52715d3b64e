/*
 * Works out how the player's bounty stands from the numbers that the server keeps, and tells other
 * code which bosses count for it. Answers about the accepted task start at acceptedBounty(), go
 * from its slot to the task's id and row, and then compare monsters with that row by look. Changes
 * to the numbers drive the success effect, while events on the map drive the separate hint about
 * wanted bosses. The limits on accepting and replacing tasks take PlayerFacts, so the server
 * applies the same rules to its own copy of the numbers.
 */
#include "qngame/dungeons/BossReward/BossRewardController.h"

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossReward/constData/BossRewardConst.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/SceneController.h"

static const Controller<BossRewardController> controller{188};

constexpr std::string_view trackingPanel = "bossRewardPlane";

i64 bounty(i64 key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_BOSS_REWARD, key); }
i64 acceptedBounty(const PlayerFacts& who) {
  for (i64 slot = 1; slot <= bountySlots; ++slot)
    if (who.numbers(MODULE_TYPE_BOSS_REWARD)[BOUNTY_STATE + slot] == BOUNTY_UNDER_WAY) return slot;
  return 0;
}
i64 bountiesLeft(const PlayerFacts& who) {
  return BossRewardConst::BOSS_REWARD_DAY_TIMES - who.numbers(MODULE_TYPE_BOSS_REWARD)[BOUNTY_ACCEPTED];
}
Can canAcceptBounty(const PlayerFacts& who) {
  // Comes before the daily limit: accepting the fifth task leaves none for today, but while it is
  // under way the player is told to finish it first.
  if (acceptedBounty(who)) return "请先完成已接取的任务";
  return bountiesLeft(who) > 0 ? Can() : "今日完成次数已达上限";
}
// An accepted task is no obstacle, since the server's offer() skips its slot when it replaces the
// others.
Can canReplaceBounties(const PlayerFacts& who) { return bountiesLeft(who) > 0 ? Can() : "今天任务已达上限，不可刷新"; }
static Found<BossRewardData> taskOf(i64 id) { return table<BossRewardData>().find(id); }

i64 BossRewardData::bossType() const {
  const auto map = getMapDataByMapId(map_id);
  // A task whose map isn't found counts as public, so its bosses are listed on every bounty map.
  return map ? map->type : BossRewardConst::PUBLIC_BOSS_TYPE;
}
i64 BossRewardData::bossLevel() const {
  const auto monster = getMonster(show_monster_type);
  return monster ? monster->level : 0;
}

BossRewardController::BossRewardController() {
  using Me = BossRewardController;
  on<Event::ModuleInfoChange, MODULE_TYPE_BOSS_REWARD, &Me::showSuccessEffect>();
  listen<&Me::onMap, &Me::onTarget, &Me::onMonster, &Me::onRemoved, &Me::onBossDead>();
  replies<&Me::getBountyMonsters>(this);
  redDots<&Me::checkZZtipsRed, &Me::checkZZtipsRed2>(this);
}

// ---- the accepted task ----

i64 BossRewardController::getCurRewardTaskId() const {
  const i64 slot = acceptedBounty(myself());
  // Slot 0 must not be looked up: BOUNTY_TASK + 0 is the same key as BOUNTY_DATE, so a date such
  // as 20261224 would pass for a task's id.
  return slot ? bounty(BOUNTY_TASK + slot) : 0;
}
/// Whether enough bosses have been killed for this task, which must be the accepted one.
bool BossRewardController::taskIsAchivement(i64 taskId) const {
  const auto task = taskOf(taskId);
  // The kills are one number shared by the slots, so the id of another task would be measured
  // against the wrong count. As target() is at least 1, a task without kills is unfinished even if
  // its row gives no count.
  return task && bounty(BOUNTY_KILLS) >= task->target();
}
std::string BossRewardController::getTaskDesc(i64 taskId) const {
  const auto task = taskOf(taskId);
  const auto monster = task ? getMonster(task->show_monster_type) : Found<MonsterTypeData>();
  return monster ? text("%s[%s级]", monster->name, monster->level) : "";
}
bool BossRewardController::checkZZtipsRed() const { return taskIsAchivement(getCurRewardTaskId()); }
bool BossRewardController::checkZZtipsRed2() const {
  return !bounty(BOUNTY_PRIZE_TAKEN) && bounty(BOUNTY_STARS) >= BossRewardConst::X_EXTRA_PRIZE().req_star;
}
/// Celebrates each finished task once, but not a task that was finished before the login.
void BossRewardController::showSuccessEffect() {
  constexpr int completion = 99997, toTheRight = 300;
  // Read before it is cleared, so that only the first change after a login is treated as the
  // login.
  const bool isLogin = awaitsBounties;
  awaitsBounties = false;
  const i64 task = getCurRewardTaskId();
  // Leaves showSucEffect as it was. After a claim it stays true until an unfinished task is
  // accepted, which sets it back.
  if (!task) return;
  const bool wasDone = showSucEffect;
  const bool isDone = taskIsAchivement(task);
  // Also stored at login, or the next change would celebrate an old success. With a target of 1, a
  // first kill turns this from false to true and plays the effect; a later change of the stars
  // finds it true and plays nothing.
  showSucEffect = isDone;
  if (isDone && !wasDone && !isLogin) the<TipController>().showEffectOverMap(completion, toTheRight);
}

// ---- bosses that count ----

namespace {
struct MonstersByLook {
  std::unordered_map<i64, List> types;
  MonstersByLook() {
    for (auto& monster : table<MonsterTypeData>().all()) types[monster.look].push_back(monster.id);
  }
};
Found<BossMapData> bountyMap() {
  const auto map = getMapDataByMapId(the<MainPlayData>().mapId);
  return map && map->is_reward_map == 1 ? map : Found<BossMapData>();
}
}  // namespace

// The span points into the lists of MonstersByLook and owns nothing. Levels aren't compared, just
// as the server counts a kill by look alone.
std::span<const i64> BossRewardController::getCurMapCanKillMonster(i64 taskId) const {
  const auto task = taskOf(taskId);
  if (!task || !bountyMap()) return {};
  const auto& types = derived<MonstersByLook>().types;
  const auto known = types.find(task->boss_look);
  return known == types.end() ? std::span<const i64>() : known->second;
}
bool BossRewardController::isCurRewardMap() const {
  const auto task = taskOf(getCurRewardTaskId());
  const auto map = bountyMap();
  // A finished task ends the hunt, which also empties getMapRewardBoss() and makes
  // iscanShowPlane() false.
  if (!task || !map || taskIsAchivement(task->id)) return false;
  const bool isListedOnAllMaps = task->bossType() == BossRewardConst::PUBLIC_BOSS_TYPE;
  return isListedOnAllMaps || task->bossType() == map->type;
}
std::vector<List> BossRewardController::getMapRewardBoss() const {
  if (!isCurRewardMap()) return {};
  // isCurRewardMap() has made sure that both the task and the bounty map exist, so they are used
  // below without another check.
  const auto task = taskOf(getCurRewardTaskId());
  std::vector<List> groups;
  for (auto& group : getBossGroupDataById(bountyMap()->suoyin_id)) {
    List bosses;
    for (const i64 boss : group.monster_id)
      if (const auto monster = getMonster(boss); monster && monster->look == task->boss_look && monster->level >= task->bossLevel())
        bosses.push_back(boss);
    // Groups without a fitting boss are dropped, so a position in the result isn't the position in
    // the map's own list.
    if (!bosses.empty()) groups.push_back(std::move(bosses));
  }
  return groups;
}
bool BossRewardController::isRewardBoss(i64 boss) const {
  return std::ranges::any_of(getMapRewardBoss(), [boss](auto& group) { return std::ranges::find(group, boss) != group.end(); });
}
/// The bosses of this map that have this level or a higher one.
List BossRewardController::getFitLevelMonsters(i64 level) const {
  List bosses = getBossByMapId(the<MainPlayData>().mapId);
  std::erase_if(bosses, [level](i64 boss) {
    const auto monster = getMonster(boss);
    return !monster || monster->level < level;
  });
  return bosses;
}

/// Opens the list of the accepted task's bosses, or closes it if it is open.
void BossRewardController::showRewardPlane() {
  auto& views = the<ViewManager>();
  // Asks the view manager instead of remembering the state, because closeOtherView() can close the
  // list as well.
  if (views.isOpened(trackingPanel))
    views.close(trackingPanel);
  else
    views.open(trackingPanel);
}

// ---- wanted bosses ----

/// Whether this is a wanted boss that the player has never killed, while first kills still drop more.
bool BossRewardController::checkOneTj(i64 role_id) const {
  const auto actor = the<SceneController>().getActorVo(role_id);
  const auto row = actor ? actor->getConfig() : Found<MonsterTypeData>();
  const bool isWanted = row && row->first_kill == 1;
  if (!isWanted) return false;
  // The answer is also true if no such wanted boss exists, so such a monster gives no hint.
  const bool wasKilled = ask(Ask::getBossProgress{row->look});  // monsters of the same look count as one wanted boss
  return !wasKilled && ask(Ask::getFreeVipBossBlastCount{}) > 0;
}
/// Shows on the main screen that a boss is near whose first kill drops more. While the player has a target, the hint is hidden.
void BossRewardController::showTJText() const {
  constexpr i64 SHOW_BLAST_BOSS_NEER_LEVEL = 80;
  auto& scene = the<SceneController>();
  const auto isWanted = [this](const ActorVo* m) { return (m->isBoss() || m->isJinyin()) && !m->isDead() && checkOneTj(m->getId()); };
  const bool hasLevel = the<MainPlayData>().getAllLevel() >= SHOW_BLAST_BOSS_NEER_LEVEL;
  const bool isFree = !scene.getMainPlayerTargetId();
  // Called with false as well, which takes the hint away once the boss is gone or a target is
  // chosen. The monsters are searched only if the level and the missing target allow a hint.
  the<HudController>().showTJText(hasLevel && isFree && std::ranges::any_of(scene.getAllMonstersVo(), isWanted));
}
