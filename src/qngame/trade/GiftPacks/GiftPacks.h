#pragma once
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"
#include "qngame/trade/GiftPacks/messages.h"

struct GiftPackData {
  i64 id, page, kind;
  std::string_view name;
  std::span<const i64> item_types, item_nums;
  i64 req_vip, price_type, price, limit;
};
struct GiftPack {
  const GiftPackData* row = nullptr;
  i64 left = 0;  // how many the player may still buy
  Can can{};     // whether the player can buy one now
  bool operator==(const GiftPack&) const = default;
  bool isSame(const GiftPack& o) const { return row == o.row; }
};
std::vector<GiftPack> getGiftPacks(const PlayerFacts& player, i64 page);
GiftPack packOf(const PlayerFacts& player, const GiftPackData& row);
