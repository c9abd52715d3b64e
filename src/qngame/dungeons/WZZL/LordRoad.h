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
enum LordRoadKey : int { LORD_ROAD_STAGE = 0, LORD_ROAD_CLAIMED = 2, LORD_ROAD_KILLS = 100 };  // LORD_ROAD_KILLS + a task: the kills for it
constexpr ModuleType MODULE_TYPE_LORD_TRIAL{43};
/// Keys of MODULE_TYPE_LORD_TRIAL. For keys below 100, add the task's number, from 1 to 4: LORD_TRIAL_COUNT + task.
enum LordTrialKey : int {
  LORD_TRIAL_TASK = 0,
  LORD_TRIAL_PARAM = 20,
  LORD_TRIAL_COUNT = 30,
  LORD_TRIAL_STAGE = 100,
  LORD_TRIAL_CLAIMED,
  LORD_TRIAL_FIGHTS,
  LORD_TRIAL_HP,
  LORD_TRIAL_MAX_HP,
  LORD_TRIAL_READY  // the time from which the player can challenge the boss again
};

struct RoadTask {
  i64 id, req_type, req_value, req_value1;
  Item prize;
  std::string_view des;
  List jumps;
  bool isKill() const { return req_type > 100; }
  bool counts(i64 monster) const;
};
struct LordChapter {
  i64 stage;
  std::string_view name, des;
  std::vector<RoadTask> tasks;
  std::vector<Item> big_prize;
};
const std::vector<LordChapter>& getLordRoadConf();  // in their order, from chapter 1 on

struct LordRoad {
  // WZSL_OPEN_STAGE: the chapter after which the trial opens; WZSL_MAX_STAGE: how many stages the trial has
  static constexpr i64 WZSL_OPEN_STAGE = 3, WZSL_MAX_STAGE = 3;
  const PlayerFacts& who;
  explicit LordRoad(const PlayerFacts& who) : who(who) {}
  i64 getCurStage() const;
  const LordChapter* current() const;  // the current chapter; null after the last one
  i64 getTaskPro(const RoadTask& task) const;
  Claim stateOf(const LordChapter& chapter, const RoadTask& task) const;
  Claim stateOf(const LordChapter& chapter) const;  // the state of the chapter's own prize
  // sorted: first tasks whose prize waits, last those whose prize was taken
  std::vector<const RoadTask*> tasksOf(const LordChapter& chapter) const;
  bool checkRed() const;
  std::optional<i64> checkIsTargetMonster(i64 monster) const;  // the task for which the monster counts
  bool checkSysOpen_WZSL() const { return who.numbers(MODULE_TYPE_LORD_ROAD)[LORD_ROAD_STAGE] > WZSL_OPEN_STAGE; }
};

struct TrialTaskData {
  i64 code, stage, req_value, award_type, award_num, jump_id;
  std::string_view des;
};
struct TrialStageData {
  i64 stage, boss_type;
  std::span<const i64> prize_types, prize_nums;
};
struct LordTrial {
  struct Task {
    i64 id;
    Found<TrialTaskData> row;
    i64 cur_value;
    Claim state;
  };
  static constexpr i64 restsFor = 600;  // seconds for which the boss rests after it has won
  i64 stage = 0;                        // 0: the trial hasn't begun
  std::vector<Task> tasks;
  i64 bossHp = 1, bossMaxHp = 1, nextTzStamp = 0;
  // isTZBoss: whether the boss has fallen; finish_all_task: whether the player has taken the prizes of all tasks
  bool isTZBoss = false, finish_all_task = false;
  bool bossRests = false;
  explicit LordTrial(const PlayerFacts& who);
  bool isOver() const { return stage > LordRoad::WZSL_MAX_STAGE; }
  Found<TrialStageData> row() const { return table<TrialStageData>().find(std::min(stage, LordRoad::WZSL_MAX_STAGE)); }
  std::string bossHpstr() const;
  Can canFight() const;
  Can canTakeAll() const;  // whether the player can take the stage's prize
  bool checkWzslRed(const PlayerFacts& who) const;
};
