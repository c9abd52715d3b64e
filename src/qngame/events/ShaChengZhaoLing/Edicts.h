#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"

constexpr ModuleType MODULE_TYPE_EDICTS{249};  // for each stage, a bit for each goal whose prize was taken

namespace c2s {
struct take_edict_task_prize {
  i64 stage, target;
};
}  // namespace c2s

struct EdictData {
  i64 stage, target, task_type, condition, data, jumplink;
  std::span<const i64> prize_type, prize_item_num;
  std::string_view desc, name, icon;
};

/// Goals in five stages. A stage opens once the player has taken all prizes of the one before.
struct Edicts {
  struct Goal {
    Found<EdictData> row;
    i64 done;  // at most the row's condition
    Claim claim;
    i64 link;  // leads to what the goal asks for
    bool operator==(const Goal&) const = default;
    bool isSame(const Goal& o) const { return row == o.row; }
  };
  static constexpr i64 stages = 5;
  std::array<std::vector<Goal>, stages> goals;  // without those that ask for what the game doesn't have
  i64 open = 1;                                 // the last stage that is open

  explicit Edicts(const PlayerFacts& who);
  bool hasPrize() const { return std::ranges::count(nth(goals, open), Claim::Ready, &Goal::claim) > 0; }
  bool operator==(const Edicts&) const = default;
};
