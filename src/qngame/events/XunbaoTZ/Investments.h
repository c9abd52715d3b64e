#pragma once
#include "core/data/literal.h"
#include "core/net/message.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Can.h"
#include "qngame/trade/Tlby/messages.h"

/// Gifts for hunting treasure, and the investment plans of a server's first weeks, which are bought once and pay something back each day.
namespace c2s {
struct take_investment_prize {
  i64 plan, day;
};
struct take_hunt_treasure_gift {
  i64 id;
};
}  // namespace c2s

/// Two keys of MODULE_TYPE_INVESTMENT belong to each plan. Its id is the key of the date on which the player bought it. This function
/// returns the key of the number with a flag for each day whose rebate was taken.
constexpr i64 takenDaysKey(i64 plan) { return 100 + plan; }

struct PlanDay {
  std::vector<Goods> award;
};
struct PlanConf {
  i64 id, min_limit_open_start_day, max_limit_open_start_day, chongzhi_type, fl_num, vip_diamond;
  std::string btn_img;
  std::vector<PlanDay> list;  // the rebates of each day
};
struct Plan {
  const PlanConf* conf = nullptr;
  bool isBought = false;
  bool isOpen = false;  // whether it is for sale, or was bought and isn't over yet
  bool isLast = false;  // only the last plan also pays for missed days
  i64 day = 1;          // the plan's current day; once the plan is over, its last day
  std::vector<Claim> days{};
  bool hasPrize() const { return std::ranges::count(days, Claim::Ready) > 0; }
  bool operator==(const Plan&) const = default;
};
struct Investments {
  std::vector<Plan> plans;
  explicit Investments(const PlayerFacts& who);
  std::vector<Plan> getTzListData() const;  // all open plans except the last one, which has a page of its own
  const Plan& last() const {
    if (plans.empty()) throw TableError("XUNBAO_TZ_DATA in XunbaoTZ.table has no plans");
    return plans.back();
  }
  bool operator==(const Investments&) const = default;
};

struct GiftConf {
  i64 id, times;
  std::vector<Goods> award;
};
struct GiftPeriod {  // a period of days with its gifts, counted from the server's opening
  i64 min_limit_open_start_day, max_limit_open_start_day, stage;
  std::vector<GiftConf> list;
};
struct HuntGifts {
  struct Gift {
    const GiftConf* conf = nullptr;
    Claim claim{};
    Can canTake() const { return claim == Claim::Ready ? Can() : "寻宝次数不足"; }
    bool operator==(const Gift&) const = default;
  };
  const GiftPeriod* period = nullptr;  // null if there are no gifts today
  i64 draws;                           // how often the player has hunted treasure in this stage of the hunt
  std::vector<Gift> gifts;             // all gifts of the period
  explicit HuntGifts(const PlayerFacts& who);
  std::vector<Gift> listed() const;  // those that are shown now, since they need few enough draws
  i64 stage() const { return period ? period->stage : 1; }
  bool operator==(const HuntGifts&) const = default;
};
