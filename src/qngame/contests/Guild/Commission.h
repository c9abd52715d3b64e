#pragma once
#include "core/data/config.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/shared/character/FeatureMoney.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

constexpr DailyCount commissionsOfTheDay{MODULE_TYPE_GUILD, GUILD_TASKS_TAKEN};
constexpr DailyCount refreshesOfTheDay{MODULE_TYPE_GUILD, GUILD_TASKS_REFRESHED};
constexpr DailyCount helpsOfTheDay{MODULE_TYPE_GUILD, GUILD_TASKS_HELPED};

struct GuildTaskData {
  static constexpr std::string_view mayLack[] = {"bg"};
  i64 type;
  std::string_view name, desc, bg;               // bg: a picture behind the commission
  std::span<const i64> prize_types, prize_nums;  // prize_nums: those for one star, then those for two, and so on
};
namespace CommissionRules {
struct CfgEtc {
  std::span<const i64> guild_task_cost_mins, guild_task_help_offer;  // by stars
  i64 guild_task_help_times, guild_task_take_times, guild_task_finish_diamond_per_min, guild_task_refresh_diamond, guild_task_refresh_times,
      guild_task_second_grid_need_lv;
};
}  // namespace CommissionRules
inline const auto& commissionRules() { return constants<CommissionRules::CfgEtc>(); }
constexpr i64 mostCommissionStars = 5;

/// COMMISSION_DONE: the time of a commission is up, and its prize waits. Accounts don't store this state: it follows from the time.
enum CommissionState : int { COMMISSION_OFFERED, COMMISSION_UNDER_WAY, COMMISSION_CLAIMED, COMMISSION_DONE };
/// A task that a member takes for the guild. It ends by itself after a while, also while the player is away. Each kind can be done once a
/// day.
struct Commission {
  i64 type = 0, stars = 1;
  i64 state = COMMISSION_OFFERED;
  double end = 0;       // when it will be done
  i64 finishPrice = 0;  // diamonds that finish it at once
  i64 level = 0;        // the player's, with which its prize grows
  Can canTake{};
  Commission(const PlayerFacts& who, i64 type);
  std::vector<Item> prizes() const;
  /// Whether the player can take the commission, or claim its prize.
  bool invites() const { return state == COMMISSION_DONE || (state == COMMISSION_OFFERED && canTake); }
  i64 minutes() const { return nth(commissionRules().guild_task_cost_mins, stars); }
  bool operator==(const Commission&) const = default;
  bool isSame(const Commission& o) const { return type == o.type; }
};
struct Commissions {
  explicit Commissions(const PlayerFacts& who);
  Can areOpen{};  // whether the player can take any; if not, the list is empty
  std::vector<Commission> all{};
  i64 freeRefreshes = 0;
  Can canRefresh{};
  i64 helpsLeft = 0;
  Can canHelp{};
  Written helped{};                     // the member whom the player can help next
  i64 helpedType = 0, helpedStars = 0;  // that member's commission; 0: there is none
  bool operator==(const Commissions&) const = default;
  const Commission* find(i64 type) const;
  i64 refreshPrice() const { return freeRefreshes ? 0 : commissionRules().guild_task_refresh_diamond; }
  i64 helpReward() const { return nth(commissionRules().guild_task_help_offer, helpedStars); }  // in contribution
  /// Whether the player can take a commission, claim a prize or help somebody.
  bool invites() const;

 private:
  // These work out what the player can do now.
  void judgeTaking(const PlayerFacts& who);
  void judgeRefresh(const PlayerFacts& who);
  void judgeHelp(const PlayerFacts& who);
};
