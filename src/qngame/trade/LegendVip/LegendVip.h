#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

/// The legend membership: its levels are reached with prestige, which claimed goals bring.
namespace c2s {
struct up_legend_vip_level {};
struct take_legend_task_prize {
  i64 chapter;
  List sub_types;
};
struct take_legend_stage_prize {
  i64 chapter, stage;
};
}  // namespace c2s

/// Keys of MODULE_TYPE_LEGEND_VIP; under a chapter's number stand the flags of its stage prizes.
enum LegendVipKey : int { LEGEND_VIP_LEVEL = 0, LEGEND_VIP_PRESTIGE = 100 };
/// The key of MODULE_TYPE_LEGEND_TASK that counts the claimed stages of a goal.
constexpr i64 claimedStages(i64 chapter, i64 kind) { return chapter * 100 + kind; }

struct LegendVipData {
  static constexpr std::string_view mayLack[] = {"exp_add"};
  i64 level;
  std::string_view name;
  i64 req_value;
  std::string_view vip_tq_des;  // lines, parted by ";"
  std::span<const i64> prize_types, prize_nums;
  i64 exp_add;  // how much more experience kills bring, in percent
};
struct LegendVip {
  i64 level, top, prestige;
  explicit LegendVip(const PlayerFacts& who);
  Found<LegendVipData> next() const { return table<LegendVipData>().find(level + 1); }
  bool canUpgrade() const { return next() && prestige >= next()->req_value; }
  bool operator==(const LegendVip&) const = default;
};

struct LegendTaskData {
  i64 type, sub_type, stage;      // type: the chapter; sub_type: the goal, which has several stages
  i64 req_type, req_value, data;  // what is measured (a target type), the value to reach, and the parameter of the target type
  i64 prize_num;
  std::string_view task_des;
  i64 jump_id;
};
struct LegendStageData {
  i64 type, stage, req_num;  // type: the chapter; req_num: how many stages of its goals must have been claimed
  std::span<const i64> prize_types, prize_nums;
};
constexpr i64 prestigeItem = 22;
/// The goals of all chapters, each at its first stage that has not been claimed.
struct Prestige {
  struct Target {
    const LegendTaskData* row = nullptr;
    i64 have = 0;   // how much of the row's req_value the player has reached
    Claim claim{};  // Taken: all its stages have been claimed
    bool operator==(const Target&) const = default;
    bool isSame(const Target& o) const { return row == o.row; }
  };
  struct StagePrize {
    const LegendStageData* row = nullptr;
    Claim claim{};
    bool operator==(const StagePrize&) const = default;
    bool isSame(const StagePrize& o) const { return row == o.row; }
  };
  struct Chapter {
    i64 type = 0;
    i64 claimed = 0, all = 0;       // how many stages of goals have been claimed, and how many there are
    std::vector<Target> targets{};  // in the order in which the page lists them
    std::vector<StagePrize> prizes{};
    bool hasPrize() const;
    bool operator==(const Chapter&) const = default;
  };
  std::vector<Chapter> chapters;
  explicit Prestige(const PlayerFacts& who);
  bool hasPrize() const { return std::ranges::any_of(chapters, &Chapter::hasPrize); }
  bool operator==(const Prestige&) const = default;
};
