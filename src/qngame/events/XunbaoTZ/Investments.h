#pragma once
#include "core/data/literal.h"
#include "core/net/message.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/trade/Tlby/messages.h"

/// Offers of a server's first weeks: plans that are bought once and pay something back day by day, and gifts for hunting treasure.
namespace c2s {
struct take_investment_prize {
  i64 plan, day;
};
struct take_hunt_treasure_gift {
  i64 id;
};
}  // namespace c2s

/// Keys of MODULE_TYPE_INVESTMENT: a plan's number holds the date of its purchase, and this key the flags of days that have paid.
constexpr i64 daysOfPlan(i64 plan) { return 100 + plan; }

struct PlanConf {
  i64 id, min_limit_open_start_day, max_limit_open_start_day, chongzhi_type, fl_num, vip_diamond;
  std::string btn_img;
  std::vector<std::vector<Goods>> list;  // what each day pays
};
struct Plan {
  const PlanConf* conf = nullptr;
  bool isBought = false, isOpen = false;  // open: on offer, or paying
  bool isLast = false;                    // the last plan also pays for the days that were missed
  i64 day = 1;                            // which day of the plan it is, or its last one if it is over
  std::vector<Claim> days{};
  bool hasPrize() const { return std::ranges::count(days, Claim::Ready) > 0; }
  bool operator==(const Plan&) const = default;
};
struct Investments {
  std::vector<Plan> plans;
  explicit Investments(const PlayerFacts& who);
  std::vector<Plan> getTzListData() const;  // the open plans without the last one
  const Plan& last() const { return plans.back(); }
  bool operator==(const Investments&) const = default;
};

struct GiftConf {
  i64 id, times;
  std::vector<Goods> award;
};
struct HuntWindow {  // a period of days, counted from the server's opening, and its gifts
  i64 min_limit_open_start_day, max_limit_open_start_day, stage;
  std::vector<GiftConf> list;
};
/// What the page of the gifts shows in a stage. reveal: at these numbers of draws further gifts appear in the list; items: the prizes to
/// strive for, which stand beside it, the first one also as a picture.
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
  const HuntWindow* window = nullptr;  // null: there are no gifts today
  i64 draws;
  std::vector<Gift> gifts;  // all gifts of that period
  explicit HuntGifts(const PlayerFacts& who);
  std::vector<Gift> listed() const;  // those near enough to show
  const HuntShow& getShow() const;
  bool operator==(const HuntGifts&) const = default;
};
