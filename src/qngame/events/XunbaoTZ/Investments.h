#pragma once
#include "core/data/literal.h"
#include "core/net/message.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/trade/Tlby/messages.h"

/// Offers during a server's first weeks: investment plans, which are bought once and pay something back each day, and gifts for hunting
/// treasure.
namespace c2s {
struct take_investment_prize {
  i64 plan, day;
};
struct take_hunt_treasure_gift {
  i64 id;
};
}  // namespace c2s

/// Keys of MODULE_TYPE_INVESTMENT: the number at a plan's id is the date of its purchase, the number at this key has a flag for each day
/// that was paid.
constexpr i64 daysOfPlan(i64 plan) { return 100 + plan; }

struct PlanConf {
  i64 id, min_limit_open_start_day, max_limit_open_start_day, chongzhi_type, fl_num, vip_diamond;
  std::string btn_img;
  std::vector<std::vector<Goods>> list;  // the rebates of each day
};
struct Plan {
  const PlanConf* conf = nullptr;
  bool isBought = false, isOpen = false;  // isOpen: whether it is for sale or still pays
  bool isLast = false;                    // only the last plan also pays for missed days
  i64 day = 1;                            // the plan's current day; once it is over, its last day
  std::vector<Claim> days{};
  bool hasPrize() const { return std::ranges::count(days, Claim::Ready) > 0; }
  bool operator==(const Plan&) const = default;
};
struct Investments {
  std::vector<Plan> plans;
  explicit Investments(const PlayerFacts& who);
  std::vector<Plan> getTzListData() const;  // all open plans except the last one
  const Plan& last() const { return plans.back(); }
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
/// What the page of the gifts shows in a stage. reveal: the numbers of draws at which further gifts appear in the list. items: the best
/// prizes, which are shown beside the list, the first one also as a picture.
struct HuntShow {
  List reveal;
  std::vector<Goods> items;
  std::string word2;
};
struct HuntGifts {
  struct Gift {
    const GiftConf* conf = nullptr;
    Claim claim{};
    bool operator==(const Gift&) const = default;
  };
  const GiftPeriod* period = nullptr;  // null if there are no gifts today
  i64 draws;
  std::vector<Gift> gifts;  // all gifts of the period
  explicit HuntGifts(const PlayerFacts& who);
  std::vector<Gift> listed() const;  // those that the player is close enough to see
  const HuntShow& getShow() const;
  bool operator==(const HuntGifts&) const = default;
};
