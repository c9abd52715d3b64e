#pragma once
#include "qngame/shared/growth/Step.h"

namespace c2s {
struct free_vip_up {};    // buys the next level
struct free_vip_pack {};  // buys the cheap pack of the reached level
}  // namespace c2s

struct FreeVipData {
  i64 level;
  std::span<const i64> prize_types, prize_nums;
  i64 big_bang_times, req_gold, req_diamond;
  std::span<const i64> sale_prize_types, sale_prize_nums;
  i64 gold_price, diamond_price, attri_id;
  std::string_view desc;
};
/// The free membership: each level is paid for once, and brings privileges, a gift and the right to buy a pack.
struct FreeVip {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"freeVIPView", 100245000}}};
  std::vector<Step> steps;  // a single step, to the next level
  i64 level = 0;
  Step pack;  // buys the pack of the reached level

  FreeVip(const Grower& who, const Kind& kind);
  bool operator==(const FreeVip&) const = default;
};
constexpr i64 VIP_PACK_BOUGHT = 100;  // key of MODULE_TYPE_VIP_PRIVILEGE: the level whose pack was bought last
