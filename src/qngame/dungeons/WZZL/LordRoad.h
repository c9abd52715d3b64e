#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Can.h"

/// The lord road is a chain of chapters with tasks. On the way, the lord trial opens. These rules serve pages, badges and the server.

namespace c2s {
struct take_lord_road_prize {
  static constexpr MsgId id{10508};
  i64 index;  // 0: the chapter's prize, otherwise the prize of this task
};
struct take_lord_trial_prize {
  static constexpr MsgId id{10535};
  i64 index;  // 0: the stage's prize, otherwise the prize of this task
};
struct challenge_lord_trial_boss {
  static constexpr MsgId id{10536};
};
}  // namespace c2s

/// Keys of MODULE_TYPE_LORD_ROAD.
enum LordRoadKey : int {
  LORD_ROAD_STAGE = 0,    // the current chapter
  LORD_ROAD_CLAIMED = 2,  // the tasks of this chapter whose prizes the player has taken
  LORD_ROAD_KILLS = 100   // + a task of this chapter: the kills for it
};
constexpr ModuleType MODULE_TYPE_LORD_TRIAL{43};
/// Keys of MODULE_TYPE_LORD_TRIAL. For keys below 100, add the task's number, from 1 to 4: LORD_TRIAL_COUNT + task.
enum LordTrialKey : int {
  LORD_TRIAL_TASK = 0,    // what the task asks for: the code of a row in TrialTaskData
  LORD_TRIAL_PARAM = 20,  // the parameter of the task's goal, if it has one
  LORD_TRIAL_COUNT = 30,  // the kills for the task
  LORD_TRIAL_STAGE = 100,
  LORD_TRIAL_CLAIMED,  // the tasks of this stage whose prizes the player has taken
  LORD_TRIAL_FIGHTS,   // how often the player has fought the stage's boss
  LORD_TRIAL_HP,       // what is left of the boss's life
  LORD_TRIAL_MAX_HP,   // the boss's whole life
  LORD_TRIAL_READY     // the time from which the player can challenge the boss again
};

struct RoadTask {
  i64 id;          // from 1, within the chapter
  i64 req_type;    // what the task asks for: a goal (Targets.h) or, above 100, kills
  i64 req_value;   // how many kills, or how much of the goal
  i64 req_value1;  // for kills: the least level of the monsters that count, or the monster or the look that counts
  Item prize;
  std::string_view des;
  List jumps;  // links to places where the player can do the task
  bool isKill() const { return req_type > 100; }
  bool counts(i64 monster) const;  // whether this task asks for kills of that monster
};
struct LordChapter {
  i64 stage;
  std::string_view name, des;
  std::vector<RoadTask> tasks;
  std::vector<Item> big_prize;  // for the whole chapter
};
const std::vector<LordChapter>& getLordRoadConf();  // in their order, from chapter 1 on

/// A player's progress on the lord road.
struct LordRoad {
  static constexpr i64 WZSL_OPEN_STAGE = 3;  // the chapter after which the trial opens
  static constexpr i64 WZSL_MAX_STAGE = 3;   // how many stages the trial has
  const PlayerFacts& who;
  explicit LordRoad(const PlayerFacts& who) : who(who) {}
  i64 getCurStage() const;
  const LordChapter* current() const;          // the current chapter; null after the last one
  i64 getTaskPro(const RoadTask& task) const;  // how far the player is; the task asks for req_value
  Claim stateOf(const LordChapter& chapter, const RoadTask& task) const;
  Claim stateOf(const LordChapter& chapter) const;  // the state of the chapter's own prize
  Can canTake(const LordChapter& chapter) const { return stateOf(chapter) == Claim::Ready ? Can() : "完成章节所有任务可领取"; }
  /// The tasks in the order in which pages show them: first those whose prize waits, last those whose prize was taken.
  std::vector<const RoadTask*> tasksOf(const LordChapter& chapter) const;
  bool checkRed() const;                          // whether a prize of the current chapter waits
  std::optional<i64> taskFor(i64 monster) const;  // the task for which the monster counts
  /// Whether the trial is open to the player.
  bool checkSysOpen_WZSL() const { return who.numbers(MODULE_TYPE_LORD_ROAD)[LORD_ROAD_STAGE] > WZSL_OPEN_STAGE; }
};

struct TrialTaskData {
  i64 code, stage, req_value, award_type, award_num, jump_id;
  i64 param;  // that of the goal, such as a level; 0: none
  std::string_view des;
  static constexpr std::string_view mayLack[] = {"param"};
  i64 named() const { return param ? param : req_value; }  // the number in the text
};
struct TrialStageData {
  i64 stage, boss_type;
  std::span<const i64> prize_types, prize_nums;
};
/// A player's progress in the lord trial.
struct LordTrial {
  struct Task {
    i64 id;
    Found<TrialTaskData> row;
    i64 cur_value;
    Claim state;
  };
  static constexpr i64 restsFor = 600;  // seconds for which the boss rests after it has won
  i64 stage = 0;                        // 0: the trial hasn't begun
  static constexpr i64 tasksOfStage = 4;
  std::vector<Task> tasks;
  i64 bossHp = 1, bossMaxHp = 1;
  i64 nextTzStamp = 0;           // the time from which the player can challenge the boss again
  bool isTZBoss = false;         // whether the boss has fallen
  bool finish_all_task = false;  // whether the player has taken the prizes of all tasks
  bool bossRests = false;        // whether the boss can't be challenged yet, since it has just won
  explicit LordTrial(const PlayerFacts& who);
  bool isOver() const { return stage > LordRoad::WZSL_MAX_STAGE; }
  Found<TrialStageData> row() const { return table<TrialStageData>().find(std::min(stage, LordRoad::WZSL_MAX_STAGE)); }
  std::string bossHpstr() const;
  Can canFight() const;
  Can canTakeAll() const;                           // whether the player can take the stage's prize
  bool checkWzslRed(const PlayerFacts& who) const;  // whether the boss can be fought, or a prize waits
};
