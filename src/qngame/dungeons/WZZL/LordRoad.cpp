#include "qngame/dungeons/WZZL/LordRoad.h"

#include "core/data/time.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/world/WorldData.h"

namespace {
struct LordRoadData {
  i64 level;
  std::string_view name, des, jump_id;
  std::span<const i64> req_types, req_values, req_values1, award_item_types, award_nums, big_prize_types, big_prize_nums;
};
/// What the page says below the name of each chapter.
constexpr std::string_view stageTexts[] = {
    "行走江湖，先要站稳脚跟。", "名字开始在酒肆间流传。", "一方水土，皆知其名。", "真正的对手，都在阵前。",
    "霸主的领地，一人可破。",   "妖界与神域，同样低头。", "群雄之中，再无敌手。", "路的尽头，是王座。",
};
List numbersOf(std::string_view joined) {
  List numbers;
  for (auto word : split2(joined, "#")) numbers.push_back(toNumber(word).value_or(0));
  return numbers;
}
LordChapter chapterOf(const LordRoadData& row) {
  const auto texts = split2(row.des, ",");
  const auto links = split2(row.jump_id, ",");
  const size_t tasks = row.req_types.size();
  const size_t shortest = std::min(
      {texts.size(), links.size(), row.req_values.size(), row.req_values1.size(), row.award_item_types.size(), row.award_nums.size()});
  if (shortest < tasks)
    throw Error(text("LordRoadData, row %s: des, jump_id and all lists about tasks need as many entries as req_types", row.level));
  LordChapter chapter{.stage = row.level,
                      .name = row.name,
                      .des = row.level <= std::ssize(stageTexts) ? nth(stageTexts, row.level) : std::string_view(),
                      .tasks = {},
                      .big_prize = asListed(row.big_prize_types, row.big_prize_nums)};
  for (size_t i = 0; i < tasks; ++i)
    chapter.tasks.push_back({.id = i64(i) + 1,
                             .req_type = row.req_types[i],
                             .req_value = row.req_values[i],
                             .req_value1 = row.req_values1[i],
                             .prize = Item{.item_type = row.award_item_types[i], .item_num = row.award_nums[i]},
                             .des = texts[i],
                             .jumps = numbersOf(links[i])});
  return chapter;
}
struct Chapters : std::vector<LordChapter> {
  Chapters() {
    // If the table has a mistake, the road ends before that chapter, since players can't skip any. The chapters before it still count: the
    // main screen reads them, too.
    protect("LordRoadData", [this] {
      for (auto& row : table<LordRoadData>().all()) {
        const bool isNext = row.level == std::ssize(*this) + 1;  // otherwise the row of the chapter before was left out
        if (!isNext) return;
        push_back(chapterOf(row));
      }
    });
  }
};

/// The kinds of bosses that count for a type of task.
struct KillRule {
  i64 req_type;
  std::initializer_list<i64> boss_types;  // BossType
};
const KillRule killRules[] = {{102, {1, 2, 4, 12, 19, 21}},
                              {103, {3}},
                              {104, {8}},
                              {105, {6}},
                              {106, {5}},
                              {107, {6}},
                              {108, {5}},
                              {110, {1}},
                              {111, {11}},
                              {112, {14}},
                              {113, {11}},
                              {114, {16}},
                              {115, {17}},
                              {117, {19}},
                              {118, {21}},
                              {119, {22}}};
}  // namespace
const std::vector<LordChapter>& getLordRoadConf() { return derived<Chapters>(); }

bool RoadTask::counts(i64 id) const {
  constexpr i64 oneMonster = 101, oneLook = 109, anyLevel = 112, pangu = 116;  // values of req_type
  constexpr i64 panguBoss = 7240210;
  const auto monster = isKill() ? getMonster(id) : Found<MonsterTypeData>();
  if (!monster) return false;
  if (req_type == oneMonster) return id == req_value1;
  if (req_type == oneLook) return monster->look == req_value1;
  if (req_type == pangu) return id == panguBoss && monster->level >= req_value1;
  const auto rule = std::ranges::find(killRules, req_type, &KillRule::req_type);
  if (rule == std::end(killRules) || !std::ranges::count(rule->boss_types, monster->boss_type)) return false;
  return req_type == anyLevel || monster->level >= req_value1;
}

i64 LordRoad::getCurStage() const { return std::max<i64>(1, who.numbers(MODULE_TYPE_LORD_ROAD)[LORD_ROAD_STAGE]); }
const LordChapter* LordRoad::current() const {
  const auto& all = getLordRoadConf();
  return getCurStage() <= i64(all.size()) ? &nth(all, getCurStage()) : nullptr;
}
i64 LordRoad::getTaskPro(const RoadTask& task) const {
  if (task.isKill()) return who.numbers(MODULE_TYPE_LORD_ROAD)[LORD_ROAD_KILLS + task.id];
  return getTargetTaskPro(who, task.req_type, {task.req_value1}, MODULE_TYPE_LORD_ROAD);
}
Claim LordRoad::stateOf(const LordChapter& chapter, const RoadTask& task) const {
  if (chapter.stage != getCurStage()) return chapter.stage < getCurStage() ? Claim::Taken : Claim::Locked;
  return claimOf(getTaskPro(task) >= task.req_value, who.numbers(MODULE_TYPE_LORD_ROAD).claimed(LORD_ROAD_CLAIMED, task.id));
}
Claim LordRoad::stateOf(const LordChapter& chapter) const {
  const bool isDone = std::ranges::all_of(chapter.tasks, [&](auto& task) { return stateOf(chapter, task) == Claim::Taken; });
  return claimOf(isDone && chapter.stage == getCurStage(), chapter.stage < getCurStage());
}
std::vector<const RoadTask*> LordRoad::tasksOf(const LordChapter& chapter) const {
  std::vector<const RoadTask*> tasks;
  for (auto& task : chapter.tasks) tasks.push_back(&task);
  sortByClaim(tasks, [&](auto* task) { return stateOf(chapter, *task); });
  return tasks;
}
bool LordRoad::checkRed() const {
  const auto* chapter = current();
  if (!chapter) return false;
  const auto isReady = [&](auto& task) { return stateOf(*chapter, task) == Claim::Ready; };
  return stateOf(*chapter) == Claim::Ready || std::ranges::any_of(chapter->tasks, isReady);
}
/// The task of the current chapter for which the monster still counts.
std::optional<i64> LordRoad::taskFor(i64 monster) const {
  if (const auto* chapter = current())
    for (auto& task : chapter->tasks)
      if (stateOf(*chapter, task) == Claim::Locked && task.counts(monster)) return task.id;
  return {};
}

/// How much of a task of the trial the player has done. task: its number in the stage, from 1 to 4.
static i64 progressOf(const PlayerFacts& who, i64 task) {
  const auto& numbers = who.numbers(MODULE_TYPE_LORD_TRIAL);
  const i64 code = numbers[LORD_TRIAL_TASK + task];
  const bool isKill = code > 100;  // see TrialTaskData; the server counts kills, the client measures everything else
  if (isKill) return numbers[LORD_TRIAL_COUNT + task];
  return code ? getTargetTaskPro(who, code, {numbers[LORD_TRIAL_PARAM + task]}, MODULE_TYPE_LORD_TRIAL) : 0;
}
/// Whether the boss still rests after it has won. `ready` is the moment from which the player can challenge it again.
static bool isStillResting(i64 ready, double now) {
  const double left = double(ready) - now;
  // A client's clock may be late by a minute. If far more time is left than the boss ever rests, the server's clock was ahead when the boss
  // won: the player shouldn't have to wait for that.
  const bool isClockWrong = left > LordTrial::restsFor + Time::minute;
  return left > 0 && !isClockWrong;
}
LordTrial::LordTrial(const PlayerFacts& who) {
  const auto& numbers = who.numbers(MODULE_TYPE_LORD_TRIAL);
  stage = numbers[LORD_TRIAL_STAGE];
  if (numbers.has(LORD_TRIAL_HP)) bossHp = numbers[LORD_TRIAL_HP];
  if (numbers.has(LORD_TRIAL_MAX_HP)) bossMaxHp = numbers[LORD_TRIAL_MAX_HP];
  nextTzStamp = numbers[LORD_TRIAL_READY];
  const bool isBossBeaten =
      isOver() || (numbers[LORD_TRIAL_FIGHTS] > 0 && !numbers[LORD_TRIAL_HP]);  // before any fight, its life is 0, too
  isTZBoss = isBossBeaten;
  for (i64 id = 1; id <= tasksOfStage; ++id) {
    const auto row = table<TrialTaskData>().find(numbers[LORD_TRIAL_TASK + id]);
    const i64 value = progressOf(who, id);
    const bool isTaken = isOver() || numbers.claimed(LORD_TRIAL_CLAIMED, id);
    tasks.push_back({.id = id, .row = row, .cur_value = value, .state = claimOf(row && value >= row->req_value, isTaken)});
  }
  finish_all_task = std::ranges::all_of(tasks, [](auto& task) { return task.state == Claim::Taken; });
  bossRests = finish_all_task && !isBossBeaten && isStillResting(nextTzStamp, who.now());
}
Can LordTrial::canFight() const {
  if (isTZBoss) return "已击杀";  // the boss has fallen
  if (!finish_all_task) return "完成试炼任务后可挑战试炼BOSS";
  return bossRests ? Can("冷却中") : Can();
}
Can LordTrial::canTakeAll() const {
  if (!isTZBoss) return "击败试炼BOSS后可领取";
  return finish_all_task ? Can() : Can("完成试炼任务后挑战试炼BOSS可领取");
}
std::string LordTrial::bossHpstr() const { return text("%s%%", isOver() || bossMaxHp <= 0 ? 0 : bossHp * 100 / bossMaxHp); }
bool LordTrial::checkWzslRed(const PlayerFacts& who) const {
  if (!LordRoad(who).checkSysOpen_WZSL() || stage < 1 || isOver()) return false;
  if (finish_all_task) return !bossRests;
  return std::ranges::any_of(tasks, [](auto& task) { return task.state == Claim::Ready; });
}
