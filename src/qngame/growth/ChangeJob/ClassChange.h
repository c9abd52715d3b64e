#pragma once
#include "core/data/config.h"
#include "qngame/growth/ChangeJob/messages.h"
#include "qngame/shared/growth/Step.h"

/// Keys of MODULE_TYPE_TURNPOST and MODULE_TYPE_HERO_TURNPOST. Committed tasks are kept like claimed prizes.
enum TurnPostKey : int { TURNPOST_STAGE = 1, TURNPOST_TASKS, TURNPOST_AWARDED };

/// What a stage of the class change needs and gives. The rows of the player and of the hero have the same fields.
struct ClassStage {
  i64 level;
  std::span<const i64> req_types, req_values, req_values1;  // of each task: its type, the value to reach, and a further parameter
  std::string_view task_des;
  std::span<const i64> jump_id;
  i64 award_item, attr_id;
};
struct TurnPostData {
  i64 level, open_level, req_gold, award_item;
  std::span<const i64> award_item_types;
  i64 attr_id, phy_limit, phy_cd_reduce, drop_inc, look;  // phy_limit: the most stamina; phy_cd_reduce: percent by which it recovers faster
};
/// By how many percent the stage raises the drops. The table has sixtieths of a percent.
inline double dropBonus(const TurnPostData& stage) { return double(stage.drop_inc) / 100 * 1.667; }
struct HeroTurnPostData {
  i64 req_item_type, req_item_num;
};

std::string nameOfClassStage(i64 stage);  // a Roman numeral, or a Chinese number where Roman ones end

/// The next stage of the class change: its tasks and its price. The player and the hero each have a class change of their own, which gives
/// attributes only to them. Players commit each of their own tasks once it is reached, and get the awards together with the stage. The
/// hero's tasks count at once, and the player claims the hero's rewards by a button.
struct ClassChange {
  struct Kind : GrowthKind {
    ModuleType module;
    std::string_view stages;  // the name of a table
  };
  static constexpr Kind kinds[] = {{{"ChangeJobView"}, MODULE_TYPE_TURNPOST, "TurnPostData"},
                                   {{"HeroChangeJobView", 100181100, OfHero}, MODULE_TYPE_HERO_TURNPOST, "HeroTurnPostData"}};
  struct Task {
    i64 index = 0, type = 0, have = 0, need = 0, jump = 0;
    i64 noticeKey = 0;  // the key in MODULE_TYPE_CHANGE_JOB_TIPS that says whether the task has been announced
    std::string words{};
    bool committed = false;
    bool isReached() const { return have >= need; }
    bool isReadyToCommit() const { return isReached() && !committed; }  // whether the player can commit it now
    bool operator==(const Task&) const = default;
    bool isSame(const Task& o) const { return index == o.index; }
  };
  /// The hero's next reward, which the player claims with a button.
  struct Reward {
    i64 item = 0, stage = 0;
    Can can{};  // whether it can be claimed now
    bool operator==(const Reward&) const = default;
  };
  std::vector<Step> steps;  // always one
  i64 stage = 0, top = 0;   // the stage that was reached, and the last one of all
  std::string locked{};     // why the stage is closed
  std::vector<Task> tasks{};
  Reward reward{};

  ClassChange(const Grower& who, const Kind& kind);
  bool operator==(const ClassChange&) const = default;
  bool canCommit() const { return locked.empty() && std::ranges::any_of(tasks, &Task::isReadyToCommit); }

 private:
  void readTasks(const Grower& who, const Kind& kind, const ClassStage& row);
  void findReward(const Numbers& numbers);
};

namespace ChangeJobConst {
constexpr i64 comboLevels = 15;                                 // levels of the combined skill
constexpr i64 x_hj_magic_req_zzlv(i64 level) { return level; }  // the class change stage that a level of the combined skill needs
constexpr i64 x_hj_magic_req_gold(i64 level) { return 10000 * level; }
inline std::string ZHICAI_TXT_FORMAT(i64 percent) { return text("攻击转职等级低于自己的玩家时，无视其%s%%的防御", percent); }
constexpr std::string_view ZHICAI_TXT_FORMAT2 = "转职等级越高，对低阶玩家的压制越强";
}  // namespace ChangeJobConst

/// The skill that the player and the hero cast together.
struct ComboSkill {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"HeJiSkillView"}}};
  std::vector<Step> steps;  // always one
  i64 skill = 0;
  i64 stage = 0;        // the player's stage of the class change
  i64 neededStage = 0;  // the stage that the skill's next level needs
  explicit ComboSkill(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const ComboSkill&) const = default;
};
