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

/// Keys of MODULE_TYPE_INVESTMENT: under a plan's number the date of its purchase, and here which of its days are paid.
constexpr i64 daysOfPlan(i64 plan) { return 100 + plan; }

struct PlanConf {
  i64 id, min_limit_open_start_day, max_limit_open_start_day, chongzhi_type, fl_num, vip_diamond;
  std::string btn_img;
  std::vector<std::vector<Goods>> list;  // day by day
};
struct Plan {
  const PlanConf* conf = nullptr;
  bool isBought = false, isOpen = false;  // open: on offer, or paying
  bool isLast = false;                    // the last plan also pays for the days that were missed
  i64 day = 1;                            // today's, never beyond the last one
  std::vector<Claim> days{};
  bool hasPrize() const { return std::ranges::count(days, Claim::Ready) > 0; }
  bool operator==(const Plan&) const = default;
};
struct Investments {
  std::vector<Plan> plans;
  explicit Investments(const PlayerFacts& who);
  std::vector<Plan> getTzListData() const;  // the regular ones that are open
  const Plan& last() const { return plans.back(); }
  bool operator==(const Investments&) const = default;
};

struct GiftConf {
  i64 id, times;
  std::vector<Goods> award;
};
struct HuntWindow {  // of open days
  i64 min_limit_open_start_day, max_limit_open_start_day, stage;
  std::vector<GiftConf> list;
};
/// What is shown beside the gifts of a stage: the draws at which more of them appear, and what one strives for.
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
  const HuntWindow* window = nullptr;  // none today
  i64 draws;
  std::vector<Gift> gifts;  // of the window
  explicit HuntGifts(const PlayerFacts& who);
  std::vector<Gift> listed() const;  // those near enough to show
  const HuntShow& getShow() const;
  bool operator==(const HuntGifts&) const = default;
};
