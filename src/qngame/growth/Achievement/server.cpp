#include "core/data/levels.h"
#include "core/data/value.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "localserver/tasks.h"
#include "qngame/growth/Achievement/Achievements.h"
#include "qngame/growth/Achievement/Runes.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
constexpr i64 achievementPoint = 37;  // as a prize

/// Raises the achievement level. The first level of each grade brings a medal.
void riseTo(Session& s, i64 level) {
  const auto medal = table<UpMedalLevelData>().find(level);
  if (medal && beginsGrade(level)) Belongings(s).give(medal->item_type);
  setModule(s, MODULE_TYPE_ACHIEVEMENT_LEVEL, ACHIEVEMENT_LEVEL, level);
  updateAttributes(s);
}
/// The attributes that the claimed stages of special achievements give.
List attributesOfStages(Session& s) {
  List ids;
  for (size_t chapter = 0; chapter < chapters.size(); ++chapter) {
    if (!chapters[chapter].isSpecial) continue;
    for (auto& achievement : table<ChapTerData>().group(i64(chapter) + 1))
      for (i64 stage = moduleValue(s, MODULE_TYPE_ACHIEVEMENT_TASK, achievement.id); stage > 0; --stage)
        if (const auto reached = getTargetConfig(achievement.id, stage)) ids.push_back(reached->attr_id);
  }
  return ids;
}
/// The player gets the attributes of the achievement level, of its medal, and of the claimed stages of special achievements.
const GivesAttributes honours{[](Session& s, bool hero) {
  List ids;
  if (hero) return ids;
  const i64 level = moduleValue(s, MODULE_TYPE_ACHIEVEMENT_LEVEL, ACHIEVEMENT_LEVEL);
  if (const auto medal = table<UpMedalLevelData>().find(level)) ids.push_back(medal->attribute_id);
  if (const auto row = rowOfLevel(table<AchievementData>(), level)) ids.push_back(row->attr_id);
  std::ranges::copy(attributesOfStages(s), std::back_inserter(ids));
  return ids;
}};
// The achievement level rises in two ways: once all goals for the next medal are reached, or for points.
const Answer<c2s::up_achieve_medal_level> raiseByGoals{[](Session& s, const c2s::up_achieve_medal_level&) {
  const ServerPlayer player(s);
  const Medal now(player);
  if (const Can can = now.canRise(); !can) return s.refuse(can);
  riseTo(s, now.level + 1);
}};
const Answer<c2s::up_achievement_level> raiseByPoints{[](Session& s, const c2s::up_achievement_level&) {
  const ServerPlayer player(s);
  const AchievementPoints now(player);
  if (const Can can = now.checkUpAchievement(); !can) return s.refuse(can);
  riseTo(s, now.level + 1);
}};
const Answer<c2s::take_achievement_stage_prize> stagePrize{[](Session& s, const c2s::take_achievement_stage_prize& m) {
  const ServerPlayer player(s);
  const AchievementPoints now(player);
  if (m.level != now.prizeLevel || !now.canTakePrize()) return s.refuse("没有可领取的奖励");
  giveAwards(s, {&now.prize()->prize_type, 1}, {&now.prize()->prize_num, 1});
  setModule(s, MODULE_TYPE_ACHIEVEMENT_LEVEL, ACHIEVEMENT_PRIZE_LEVEL, m.level);
}};
const Answer<c2s::take_achievement_task_prize> taskPrize{[](Session& s, const c2s::take_achievement_task_prize& m) {
  const ServerPlayer player(s);
  if (const Can open = TransportUtil::is_open_sys({SYS_CHENGJIU}, player); !open) return s.refuse(open);
  bool any = false;
  for (auto& [id, index, have, goal, state] : getAchievementState(player, m.chapter)) {
    if (state != CANGET || !std::ranges::count(m.sub_types, goal->sub_type)) continue;
    giveAwards(s, goal->prize_type, goal->prize_num);
    setModule(s, MODULE_TYPE_ACHIEVEMENT_TASK, id, goal->stage);
    any = true;
  }
  if (!any) return s.refuse("没有可领取的奖励");
  updateAttributes(s);  // stages of special achievements give attributes
}};

/// How many achievement points the main tasks up to this one give.
i64 pointsOfMainTasks(i64 last) {
  i64 points = 0;
  for (auto& task : table<TaskData>().all()) {
    if (task.id > last) continue;
    for (const Value& prize : task.award->list())
      if (prize["type"].number(0) == achievementPoint) points += prize["num"].number(1);
  }
  return points;
}
/// Corrects the achievement points of older accounts. Stages of achievements once gave far more, enough for the last medal at once: such a
/// surplus is taken back. Later, each login took back the points of main tasks, too: players who have done these tasks get them again.
/// Each account is corrected only once, since players may also have points from elsewhere, such as a shop of the owner's.
struct PointsCorrection {
  bool isDone = false;
};
const Kept<PointsCorrection> pointsCorrection{"PointsCorrection"};
const OnEnter corrected{OnEnter::Features, [](Session& s) {
                          bool& isDone = s.character.part<PointsCorrection>().isDone;
                          if (isDone) return;
                          // A faulty table may lack rows, whose points would be taken back. So the correction waits until both tables are
                          // sound.
                          for (auto* name : {"AchievementTaskData", "TaskData"})
                            if (!the<ConfigManager>().sheet(name).getFaults().empty()) return;
                          i64 ofStages = 0;
                          for (auto& row : table<AchievementTaskData>().all()) {
                            const bool isClaimed = row.stage <= moduleValue(s, MODULE_TYPE_ACHIEVEMENT_TASK, row.id);
                            for (size_t i = 0; isClaimed && i < row.prize_type.size(); ++i)
                              if (row.prize_type[i] == achievementPoint) ofStages += valueAt(row.prize_num, i, 1);
                          }
                          const i64 lastDone = s.character.isNew() ? lastMainTaskOf(s) : 0;  // a ready-made character has skipped tasks
                          const i64 least = ofStages + pointsOfMainTasks(lastDone);
                          const auto tasks = table<TaskData>().all();
                          const i64 most = ofStages + pointsOfMainTasks(nth(tasks, std::ssize(tasks)).id);
                          const i64 points = moduleValue(s, MODULE_TYPE_VALUE_TYPE, VALUE_ACHIEVEMENT_POINTS);
                          const i64 right = within(points, least, most);
                          if (right != points) setModule(s, MODULE_TYPE_VALUE_TYPE, VALUE_ACHIEVEMENT_POINTS, right);
                          isDone = true;
                        }};

/// Notes the highest grade that the player has ever worn of each ring, for the goals that ask for it.
void noteRingGrades(Session& s) {
  constexpr i64 slots[] = {1, 3, 2, 4};  // of the rings that stun, revive, shield and strengthen, in the order of their goals
  const auto& worn = ServerPlayer(s).package(PACKAGE_TYPE_RING);
  i64 goal = RingsRaised;  // the goal of the first ring; those of the other rings follow
  for (const i64 slot : slots) {
    const auto ring = worn.find(slot);
    const i64 grade = ring == worn.end() ? 0 : getEquipLevelByItemType(ring->second.item_type);
    setGoal(s, goal, std::max(grade, moduleValue(s, MODULE_TYPE_ACHIEVEMENT, goal)));
    ++goal;
  }
}
const OnTick rings{OnTick::Features, noteRingGrades};
const OnSpend spent{[](Session& s, Money money, i64 amount) {
  if (money == YuanBao) countGoal(s, GoldSpent, amount);
  if (money == GoldCoin) countGoal(s, CoinsSpent, amount);
}};

// runes

bool isRunePackage(i64 package) { return package >= PACKAGE_TYPE_RUNE_QL && package <= PACKAGE_TYPE_RUNE_XW; }
const Answer<c2s::fuwen_wear> wear{[](Session& s, const c2s::fuwen_wear& m) {
  Belongings own(s);
  const Item* item = own.find(m.item_id);
  if (!item || !isRunePackage(m.package_type) || item->package_type != PACKAGE_TYPE_RUNE_STORAGE) return s.refuse("符文不存在");
  const auto rune = RuneType::of(item->item_type);
  if (runePackage(rune.kind) != m.package_type || rune.slot != m.slot) return s.refuse("该符文不能穿戴在这里");
  const ServerPlayer player(s);
  if (nth(RuneSet(player, rune.kind).slots, rune.slot).state == RuneSlotState::Locked) return s.refuse("该位置尚未解锁");
  own.move(m.item_id, PackageType(m.package_type), m.slot);
  updateAttributes(s);
}};
/// Adds a rune to the storage, behind all others.
void storeRune(Belongings& own, i64 item_id) {
  const auto stored = own.packages().find(PACKAGE_TYPE_RUNE_STORAGE);
  const bool isEmpty = stored == own.packages().end() || stored->second.empty();
  own.move(item_id, PACKAGE_TYPE_RUNE_STORAGE, isEmpty ? 1 : stored->second.rbegin()->first + 1);
}
const Answer<c2s::fuwen_unwear> unwear{[](Session& s, const c2s::fuwen_unwear& m) {
  Belongings own(s);
  const auto worn = own.packages().find(PackageType(m.package_type));
  if (!isRunePackage(m.package_type) || worn == own.packages().end() || !worn->second.contains(m.slot)) return s.refuse("没有穿戴符文");
  storeRune(own, worn->second.at(m.slot).item_id);
  updateAttributes(s);
}};
/// A button in the item's tip once moved worn runes into the bag, from where they can't be worn. Such runes go back to the storage.
const OnEnter strayed{OnEnter::Features, [](Session& s) {
                        Belongings own(s);
                        const auto packages = own.packages();  // a copy: storeRune changes them
                        if (const auto bag = packages.find(PACKAGE_TYPE_NORMAL); bag != packages.end())
                          for (auto& [cell, item] : bag->second)
                            if (isRune(item.item_type)) storeRune(own, item.item_id);
                      }};
const Answer<c2s::fuwen_up_level> raise{[](Session& s, const c2s::fuwen_up_level& m) {
  const ServerPlayer player(s);
  const i64 kindOfRune = m.package_type - PACKAGE_TYPE_RUNE_QL + 1;
  const i64 place = RuneLevels::placeOf(kindOfRune, m.slot);
  const RuneLevels levels({player});  // of all kinds
  const auto rune = std::ranges::find(levels.steps, place, &RuneLevels::Rune::place);
  if (rune == levels.steps.end()) return s.refuse("没有穿戴符文");
  if (!payStep(s, *rune)) return;
  Item raised = rune->item;
  raised.exdata.set(ITEM_FIELD_DATA_FUWEN_LEVEL, rune->level + 1);
  Belongings(s).put(raised);
  updateAttributes(s);
}};
}  // namespace
