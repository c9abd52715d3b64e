#pragma once
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/vip.h"

/// Goods that get more expensive from tier to tier. Each tier is sold a limited number of times, and some tiers only to sponsors.
struct TimedSale {
  struct Tier {
    std::string name;
    std::vector<Goods> award;
    i64 old_req_diamond, req_diamond, limit_buy;
    std::optional<i64> zanzu_type, zanzu_jump_id;
    std::optional<i64> sort_id, server_index, server_child_index;  // without them, the places in the table count
  };
  struct Ware : Deal {
    const Tier* tier = nullptr;
    i64 left = 0;
    bool entitled = true;  // whether the player has the sponsorship that it needs
    bool operator==(const Ware&) const = default;
  };
  static constexpr i64 perSlot = 100;  // tier m of slot n has the number n * perSlot + m
  static i64 slotOf(const Ware& ware) { return ware.operation / perSlot; }
  static i64 orderOf(const Ware& ware) { return ware.tier->sort_id.value_or(slotOf(ware)); }
  std::vector<Ware> wares;
  i64 diamonds;

  explicit TimedSale(const Act& act) : diamonds(act.player->owned(Diamond)) {
    i64 slot = 0;
    for (auto& tiers : act.table<std::vector<Tier>>("x_cfg")) {
      ++slot;
      // Each slot offers its first tier that isn't sold out, or else the last one.
      for (i64 n = 1; n <= std::ssize(tiers); ++n) {
        const Tier& tier = nth(tiers, n);
        Ware ware = wareOf(act, tier.server_index.value_or(slot) * perSlot + tier.server_child_index.value_or(n), tier);
        const bool isLast = n == std::ssize(tiers);
        if (!ware.left && !isLast) continue;
        wares.push_back(std::move(ware));
        break;
      }
    }
  }
  static Ware wareOf(const Act& act, i64 number, const Tier& tier) {
    const i64 bought = act.number(number);
    const i64 left = std::max<i64>(0, tier.limit_buy - bought);
    const i64 sponsor = tier.zanzu_type.value_or(0);
    const bool entitled = !sponsor || isSponsor(*act.player, sponsor);
    return {{.operation = number,
             .claim = claimOf(entitled, !left),
             .goods = tier.award,
             .cost = {{Diamond, tier.req_diamond}},
             .key = number,
             .value = bought + 1},  // a sale raises the number of this key by one
            &tier,
            left,
            entitled};
  }
  const auto& deals() const { return wares; }
  bool isRed(const Act& act) const {
    return !act.seen || std::ranges::any_of(wares, [&act](auto& ware) { return isTempting(*act.player, ware); });
  }
  bool operator==(const TimedSale&) const = default;
};
