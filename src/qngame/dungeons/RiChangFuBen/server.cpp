#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/tasks.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/dungeons/RiChangFuBen/constData/RiChangFuBenConst.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
using namespace RiChangFuBenConst;
constexpr i64 monsterOn(i64 map, i64 n) { return map * 10000 + n; }  // monsters are numbered map by map
// The player's odds against a boss (blow.h). They are better than fair, since its guards fight, too.
constexpr double amongGuards = 1.5 * fairOdds;

const KeptNumbers numbers{MODULE_TYPE_EXP_COPY};
const KeptNumbers runsAndGrades{MODULE_TYPE_MATERIAL_BOSS};  // of the material dungeons
const OnDay newDay{OnDay::Counts, [](Session& s) {
                     for (auto key : {EXP_COPY_USED, EXP_COPY_VIP_USED, EXP_COPY_FREE_USED}) numbers.set(s, key, 0);
                     for (i64 map : FB_MAP_ID) runsAndGrades.set(s, map, 0);
                   }};
bool hasLevel(Session& s, i64 req_level) {
  const ServerPlayer player(s);
  return player.character(OfPlayer).getAllLevel() >= req_level;
}

// ---- the experience dungeon: free runs are used first

/// Counts runs as used or, if `runs` is below 0, gives them back. Runs that everybody has are used up before those for VIPs.
void countRuns(Session& s, i64 runs) {
  // Never below 0: if a run was used yesterday and is given back today, the player doesn't get one more for today.
  const i64 used = std::max<i64>(0, numbers.get(s, EXP_COPY_USED) + runs);
  numbers.set(s, EXP_COPY_FREE_USED, std::min(used, freeExpRuns));
  numbers.set(s, EXP_COPY_VIP_USED, std::max<i64>(used - freeExpRuns, 0));
  numbers.set(s, EXP_COPY_USED, used);
}
Can canRun(Session& s) { return numbers.get(s, EXP_COPY_EARNED) ? "请先领取上次的经验" : hasExpRun(ServerPlayer(s)); }
/// Saves what a run has earned. Each of its foes is worth the same share of the floor's experience.
void saveResult(Session& s, i64 floor, i64 killed, i64 foes) {
  const auto row = table<ExpFuBenData>().find(floor);
  const bool isCleared = killed == foes;
  const i64 earned = isCleared ? row->total_exp : row->total_exp / foes * killed;
  numbers.set(s, EXP_COPY_FLOOR, floor);
  numbers.set(s, EXP_COPY_STARS, 5 * killed / foes);
  numbers.set(s, EXP_COPY_EARNED, std::max<i64>(1, earned));  // 0 would mean that nothing waits to be claimed
  if (!isCleared) return;
  const i64 highest = numbers.get(s, EXP_COPY_HIGHEST);
  const bool isFirstVictory = !highest;
  const bool hadGuide = moduleValue(s, MODULE_TYPE_GUIDE_TAG, NoviceConst::guide_expRun);
  if (isFirstVictory && !hadGuide) numbers.set(s, EXP_COPY_GUIDED, 1);  // this time, the best way to claim is free
  numbers.set(s, EXP_COPY_HIGHEST, std::max(floor, highest));
}
/// A boss among ten guards. Against players who have bought the fire skill, only half of these still stand.
std::vector<Foes> foesOf(Session& s, i64 floor) {
  constexpr i64 guards = 10;
  constexpr i64 guard = monsterOn(FB_MAP_ID[0], 1);  // the guards are those of the first material dungeon
  const i64 standing = numbers.get(s, EXP_COPY_MAGIC) ? guards / 2 : guards;
  return {{.monster = guard, .num = standing}, {.monster = monsterOn(expMap, floor), .odds = amongGuards}};
}
const OnDialogAction enter{[](Session& s) {
  const i64 floor = numbers.get(s, EXP_COPY_HIGHEST) + 1;
  const auto row = table<ExpFuBenData>().find(floor);
  if (!row || !hasLevel(s, row->req_zs)) return s.refuse("等级不足");
  if (const Can can = canRun(s); !can) return s.refuse(can);
  s.refuseUnless(enterDungeon(s, {.map = expMap,
                                  .foes = foesOf(s, floor),
                                  .seconds = 180,
                                  .toLoot = timeToLoot,
                                  .goesOn = true,  // the player may leave and come back
                                  .ended = [floor](Session& session, const DungeonEnd& end) {
                                    countRuns(session, 1);  // a run that the player leaves early isn't counted
                                    saveResult(session, floor, end.killed, end.foes);
                                    World(session).leave();
                                    session.send(s2c::exp_copy_end{});
                                  }}));
}};
const Answer<c2s::user_sao_dang_exp_fb> sweep{[](Session& s, const c2s::user_sao_dang_exp_fb&) {
  const i64 floor = numbers.get(s, EXP_COPY_HIGHEST);
  if (!floor) return s.refuse("尚未通关任何一层");
  if (const Can can = canRun(s); !can) return s.refuse(can);
  countRuns(s, 1);
  constexpr i64 all = 1;  // a sweep is a full victory: as many foes have fallen as there were
  saveResult(s, floor, all, all);
  World(s).sweep(foesOf(s, floor));
  s.send(s2c::exp_copy_sao_dang_result{});
}};
const Answer<c2s::exp_copy_change> again{[](Session& s, const c2s::exp_copy_change&) {
  if (!numbers.get(s, EXP_COPY_EARNED)) return s.refuse("没有可以重新挑战的历练");
  numbers.set(s, EXP_COPY_EARNED, 0);
  countRuns(s, -1);  // the repeated run counts when it ends
  keepFelledBossesAway(s, expMap);
}};
const Answer<c2s::take_copy_exp> claim{[](Session& s, const c2s::take_copy_exp& m) {
  const bool guided = numbers.get(s, EXP_COPY_GUIDED) == 1;  // after the run with a guide, every way to claim is free and gives the most
  const auto claiming = guided ? bestClaim : std::ranges::find(claims, m.multiple, &Claiming::multiple);
  const i64 earned = numbers.get(s, EXP_COPY_EARNED);
  if (claiming == std::end(claims) || !earned) return s.refuse("没有可以领取的经验");
  if (!guided && vipOf(s) < claiming->vip) return s.refuse("VIP等级不足");
  if (!guided && !Belongings(s).spend(YuanBao, claiming->price)) return s.refuse(YuanBao);
  numbers.set(s, EXP_COPY_EARNED, 0);
  if (guided) numbers.set(s, EXP_COPY_GUIDED, 0);
  gainExperience(s, earned * claiming->multiple);
  countGoal(s, ExperienceRuns);
}};
const Answer<c2s::active_exp_copy_magic> buyMagic{[](Session& s, const c2s::active_exp_copy_magic&) {
  if (numbers.get(s, EXP_COPY_MAGIC)) return s.refuse("已经激活");
  if (vipOf(s) < LYFM_VIP_CONDITION) return s.refuse("VIP等级不足");
  if (!Belongings(s).spend(YuanBao, LYFM_YV_CONDITION)) return s.refuse(YuanBao);
  numbers.set(s, EXP_COPY_MAGIC, 1);
}};

// ---- the material dungeons

Can canEnter(Session& s, i64 map, i64 grade) {
  const auto first = gradeOf(map, 1);
  const auto row = gradeOf(map, grade);
  if (!row) return "没有这个副本";
  const i64 runs = first->times.value_or(0) + vipTimes(vipOf(s), &VipRuns::cailiaofb_times);
  if (runsAndGrades.get(s, map) >= runs) return "今日次数已用完";
  const bool isBeaten = grade <= runsAndGrades.get(s, clearedGradeKey(map));
  if (!isBeaten && !hasLevel(s, row->req_level)) return "等级不足";
  return {};
}
void reward(Session& s, i64 map, i64 grade) {
  countGoal(s, MaterialRuns);
  const auto row = gradeOf(map, grade);
  s2c::material_fb_result result{.is_succ = true};
  giveAwards(s, row->prize_types, row->nums, result.item_types, result.item_nums);
  s.send(result);
}
std::vector<Foes> foesIn(i64 map, i64 grade) {
  // the guards and the boss have the same numbers on each of these maps
  const i64 guard = monsterOn(map, 1);
  const i64 boss = monsterOn(map, 200);
  return {{.monster = guard, .num = 3 + grade}, {.monster = boss, .odds = amongGuards}};
}
const Answer<c2s::enter_material_fb> fight{[](Session& s, const c2s::enter_material_fb& m) {
  if (const Can can = canEnter(s, m.map_id, m.grade); !can) return s.refuse(can);
  s.refuseUnless(enterDungeon(s, {.map = m.map_id,
                                  .foes = foesIn(m.map_id, m.grade),
                                  .toLoot = timeToLoot,
                                  .goesOn = true,  // even if the player leaves it and comes back
                                  .ended = [map = m.map_id, grade = m.grade](Session& session, const DungeonEnd& end) {
                                    runsAndGrades.raise(session, map);  // a lost run is used up, too
                                    World(session).leave();
                                    if (!end.won) return session.send(s2c::material_fb_result{.is_succ = false});
                                    const i64 key = clearedGradeKey(map);
                                    runsAndGrades.set(session, key, std::max(grade, runsAndGrades.get(session, key)));
                                    reward(session, map, grade);
                                  }}));
}};
/// Only players with a certain sponsorship can sweep, and only a grade that they have beaten. A sweep gives the loot and the prizes of a
/// won fight.
const Answer<c2s::user_sd_material_fb> sweepMaterial{[](Session& s, const c2s::user_sd_material_fb& m) {
  const bool maySweep = isSponsor(ServerPlayer(s), sponsorshipForSweeps);
  if (!maySweep || m.grade > runsAndGrades.get(s, clearedGradeKey(m.map_id))) return s.refuse("暂不可扫荡");
  if (const Can can = canEnter(s, m.map_id, m.grade); !can) return s.refuse(can);
  runsAndGrades.raise(s, m.map_id);
  World(s).sweep(foesIn(m.map_id, m.grade));
  reward(s, m.map_id, m.grade);
}};
}  // namespace
