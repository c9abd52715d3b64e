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
constexpr i64 guards = 10, guard = 4010001;
// The player's odds against a boss (blow.h). They are better than fair, since its guards fight, too.
constexpr double amongGuards = 1.5 * fairOdds;

const KeptNumbers numbers{MODULE_TYPE_EXP_COPY};
const KeptNumbers materials{MODULE_TYPE_MATERIAL_BOSS};
const OnDay newDay{OnDay::Counts, [](Session& s) {
                     for (auto key : {EXP_COPY_USED, EXP_COPY_VIP_USED, EXP_COPY_FREE_USED}) numbers.set(s, key, 0);
                     for (i64 map : FB_MAP_ID) materials.set(s, map, 0);
                   }};
bool reaches(Session& s, i64 req_level) {
  const ServerPlayer player(s);
  return player.character(OfPlayer).getAllLevel() >= req_level;
}

// ---- the experience dungeon: free runs are used first

void countRun(Session& s, i64 runs) {
  const i64 used = std::max<i64>(0, numbers.get(s, EXP_COPY_USED) + runs);  // repeating a run of yesterday gives no run back for today
  numbers.set(s, EXP_COPY_FREE_USED, std::min(used, freeExpRuns));
  numbers.set(s, EXP_COPY_VIP_USED, std::max<i64>(used - freeExpRuns, 0));
  numbers.set(s, EXP_COPY_USED, used);
}
Can canRun(Session& s) {
  if (numbers.get(s, EXP_COPY_EARNED)) return "请先领取上次的经验";
  return numbers.get(s, EXP_COPY_USED) < freeExpRuns + vipTimes(vipOf(s), &VipRuns::exp_fuben_times) ? Can() : Can("今日次数已用完");
}
void settle(Session& s, i64 floor, i64 killed, i64 foes) {
  const auto row = table<ExpFuBenData>().find(floor);
  numbers.set(s, EXP_COPY_FLOOR, floor);
  numbers.set(s, EXP_COPY_STARS, 5 * killed / foes);
  numbers.set(s, EXP_COPY_EARNED, std::max<i64>(1, row->total_exp / foes * killed + (killed == foes ? row->total_exp % foes : 0)));
  if (killed != foes) return;
  const i64 highest = numbers.get(s, EXP_COPY_HIGHEST);
  if (!highest && !moduleValue(s, MODULE_TYPE_GUIDE_TAG, NoviceConst::guide_expRun)) numbers.set(s, EXP_COPY_GUIDED, 1);
  numbers.set(s, EXP_COPY_HIGHEST, std::max(floor, highest));
}
std::vector<Foes> foesOf(Session& s, i64 floor) {
  const i64 standing = numbers.get(s, EXP_COPY_MAGIC) ? guards / 2 : guards;
  return {{guard, standing}, {.monster = expMap * 10000 + floor, .odds = amongGuards}};
}
const OnDialogAction enter{[](Session& s) {
  const i64 floor = numbers.get(s, EXP_COPY_HIGHEST) + 1;
  const auto row = table<ExpFuBenData>().find(floor);
  if (!row || !reaches(s, row->req_zs)) return s.refuse("等级不足");
  if (const Can can = canRun(s); !can) return s.refuse(can);
  s.refuse(enterDungeon(s, {.map = expMap,
                            .foes = foesOf(s, floor),
                            .seconds = 180,
                            .toLoot = timeToLoot,
                            .goesOn = true,
                            .ended = [floor](Session& session, const DungeonEnd& end) {
                              countRun(session, 1);  // a run that the player leaves early isn't counted
                              settle(session, floor, end.killed, end.foes);
                              World(session).leave();
                              session.send(s2c::exp_copy_end{});
                            }}));
}};
const Answer<c2s::user_sao_dang_exp_fb> sweep{[](Session& s, const c2s::user_sao_dang_exp_fb&) {
  const i64 floor = numbers.get(s, EXP_COPY_HIGHEST);
  if (!floor) return s.refuse("尚未通关任何一层");
  if (const Can can = canRun(s); !can) return s.refuse(can);
  countRun(s, 1);
  settle(s, floor, 1, 1);
  World(s).sweep(foesOf(s, floor));
  s.send(s2c::exp_copy_sao_dang_result{});
}};
const Answer<c2s::exp_copy_change> again{[](Session& s, const c2s::exp_copy_change&) {
  if (!numbers.get(s, EXP_COPY_EARNED)) return s.refuse("没有可以重新挑战的历练");
  numbers.set(s, EXP_COPY_EARNED, 0);
  countRun(s, -1);
  resumeDungeon(s, expMap);
}};
const Answer<c2s::take_copy_exp> claim{[](Session& s, const c2s::take_copy_exp& m) {
  const bool guided = numbers.get(s, EXP_COPY_GUIDED) == 1;  // after the run with a guide, every way to claim is free and gives the most
  const auto claiming = guided ? std::end(claims) - 1 : std::ranges::find(claims, m.multiple, &Claiming::multiple);
  const i64 earned = numbers.get(s, EXP_COPY_EARNED);
  if (claiming == std::end(claims) || !earned) return s.refuse("没有可以领取的经验");
  if (!guided && vipOf(s) < claiming->vip) return s.refuse("VIP等级不足");
  if (!guided && !Belongings(s).spend(YuanBao, claiming->price)) return s.refuse(YuanBao);
  numbers.set(s, EXP_COPY_EARNED, 0);
  if (guided) numbers.set(s, EXP_COPY_GUIDED, 0);
  gainExperience(s, earned * claiming->multiple);
  countGoal(s, ExperienceRuns);
}};
const Answer<c2s::active_exp_copy_magic> fire{[](Session& s, const c2s::active_exp_copy_magic&) {
  if (numbers.get(s, EXP_COPY_MAGIC)) return s.refuse("已经激活");
  if (vipOf(s) < LYFM_VIP_CONDITION) return s.refuse("VIP等级不足");
  if (!Belongings(s).spend(YuanBao, LYFM_YV_CONDITION)) return s.refuse(YuanBao);
  numbers.set(s, EXP_COPY_MAGIC, 1);
}};

// ---- the material dungeons

Can canEnter(Session& s, i64 map, i64 grade) {
  const auto first = gradeOf(map, 1), row = gradeOf(map, grade);
  if (!row) return "没有这个副本";
  if (materials.get(s, map) >= first->times.value_or(0) + vipTimes(vipOf(s), &VipRuns::cailiaofb_times)) return "今日次数已用完";
  if (grade > materials.get(s, clearedGradeOf(map)) && !reaches(s, row->req_level)) return "等级不足";
  return {};
}
void reward(Session& s, i64 map, i64 grade) {
  countGoal(s, MaterialRuns);
  const auto row = gradeOf(map, grade);
  givePrizes(s, row->prize_types, row->nums);
  s.send(s2c::material_fb_result{true, List(row->prize_types.begin(), row->prize_types.end()), List(row->nums.begin(), row->nums.end())});
}
std::vector<Foes> foesIn(i64 map, i64 grade) { return {{map * 10000 + 1, 3 + grade}, {.monster = map * 10000 + 200, .odds = amongGuards}}; }
const Answer<c2s::enter_material_fb> fight{[](Session& s, const c2s::enter_material_fb& m) {
  if (const Can can = canEnter(s, m.map_id, m.grade); !can) return s.refuse(can);
  s.refuse(enterDungeon(s, {.map = m.map_id,
                            .foes = foesIn(m.map_id, m.grade),
                            .toLoot = timeToLoot,
                            .goesOn = true,
                            .ended = [map = m.map_id, grade = m.grade](Session& session, const DungeonEnd& end) {
                              materials.raise(session, map);
                              World(session).leave();
                              if (!end.won) return session.send(s2c::material_fb_result{false, {}, {}});
                              const i64 key = clearedGradeOf(map);
                              materials.set(session, key, std::max(grade, materials.get(session, key)));
                              reward(session, map, grade);
                            }}));
}};
const Answer<c2s::user_sd_material_fb> sweepMaterial{[](Session& s, const c2s::user_sd_material_fb& m) {
  constexpr i64 tier = 4;
  if (!isSponsor(ServerPlayer(s), tier) || m.grade > materials.get(s, clearedGradeOf(m.map_id))) return s.refuse("暂不可扫荡");
  if (const Can can = canEnter(s, m.map_id, m.grade); !can) return s.refuse(can);
  materials.raise(s, m.map_id);
  World(s).sweep(foesIn(m.map_id, m.grade));
  reward(s, m.map_id, m.grade);
}};
}  // namespace
