#pragma once
#include "core/data/config.h"
#include "qngame/growth/Achievement/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// The level that MODULE_TYPE_ACHIEVEMENT_LEVEL keeps under key 0 rises in two ways: by the conditions of the next medal, or by achievement
/// points.

/// One condition of a medal's level. The first row of a level also describes the medal.
struct UpMedalLevelData {
  i64 level, req_type, data, req_condition;
  std::string_view desc;
  i64 jump_id, item_type, attribute_id, drop_dec;  // drop_dec: how much safer items are at death, in hundredths of a percent
};
constexpr i64 levelsOfGrade = 5;  // each grade has a medal of its own, and its levels are shown as stars
constexpr bool beginsGrade(i64 medal) { return medal % levelsOfGrade == 1; }

i64 getAchievementLevel(const PlayerFacts& who);

struct Medal {
  struct Condition {
    Found<UpMedalLevelData> row{};
    i64 have = 0;
    bool done() const { return have >= row->req_condition; }
    bool operator==(const Condition&) const = default;
    bool isSame(const Condition& o) const { return row == o.row; }
  };
  i64 level, top;
  std::vector<Condition> conditions;  // the conditions of the next level; at the top level, its own

  explicit Medal(const PlayerFacts& who);
  bool isTop() const { return level >= top; }
  Can canRise() const {
    const bool isReady = !isTop() && !conditions.empty() && std::ranges::all_of(conditions, &Condition::done);
    return isReady ? Can() : "还有成就目标未完成";
  }
  bool operator==(const Medal&) const = default;
};

/// A level, and the achievement points that it needs. Every tenth level brings a medal, which the player takes as a prize.
struct AchievementData {
  i64 level, req_value, prize_type, prize_num, attr_id;
};
struct AchievementPoints {
  static constexpr i64 MEDAL_STAGE = 10;  // levels from one prize to the next
  i64 level, top, points, need;           // need: points for the next level
  i64 prizeLevel;                         // the level that brings the next prize
  std::array<i64, 6> reached;             // how many stages of each chapter have been claimed

  explicit AchievementPoints(const PlayerFacts& who);
  Can checkUpAchievement() const;
  const AchievementData* prize() const;  // null once the last one has been taken
  bool canTakePrize() const { return prize() && level >= prizeLevel; }
  bool operator==(const AchievementPoints&) const = default;
};

/// An achievement: its chapter (type), and how many stages it has (task_num). AchievementTaskData holds the stages.
struct ChapTerData {
  i64 type, id;
  std::string_view title_desc;
  i64 task_num;
};
struct AchievementTaskData {
  i64 id, type, sub_type, stage, req_type, req_condition, data;
  std::span<const i64> prize_type, prize_num;  // the first prize is achievement points
  i64 attr_id;
  std::string_view task_desc;
  i64 jump_id;
};
struct Chapter {
  std::string_view name, desc;
  std::string_view title, prize;  // names of pictures
  bool isSpecial = false;         // players see its goals only once they are reached
};
extern const std::array<Chapter, 6> chapters;
i64 getChapterTaskNum(const PlayerFacts& who, i64 chapter);  // how many stages of the chapter can be reached
Found<AchievementTaskData> getTargetConfig(i64 achievement, i64 stage);

enum AchievementState : int { UNDONE, CANGET, DONE };
/// The player's progress in an achievement. The goal is the first stage with an unclaimed prize, or else the last stage.
struct AchievementEntry {
  i64 id = 0;
  i64 index = 0;  // its place in the chapter, from 0
  i64 have = 0;   // how much of the goal the player has reached
  const AchievementTaskData* goal = nullptr;
  AchievementState state = UNDONE;
  bool operator==(const AchievementEntry&) const = default;
  bool isSame(const AchievementEntry& o) const { return id == o.id && index == o.index; }
};
std::vector<AchievementEntry> getAchievementState(const PlayerFacts& who, i64 chapter);
