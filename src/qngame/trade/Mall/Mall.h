#pragma once
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

constexpr ModuleType MODULE_TYPE_MALL{240};        // how often goods were bought
constexpr ModuleType MODULE_TYPE_MALL_DAILY{241};  // how often they were bought since midnight

namespace c2s {
struct mall_buy {
  i64 page, id, num;
};
}  // namespace c2s

/// The goods of the mall, page by page. What is on sale, what it asks and how many are left is judged here for page, badge and server.
struct MallItemData {
  i64 id_type, id, order;
  i64 open_day, close_day, merge_times, merge_day, close_merge_times, close_merge_day;
  i64 req_vip, req_order_buy;
  i64 item_type, item_nums, limit_nums, reset, price_type, price_nums;
  i64 isRed, rich_item, must_buy_tag;
  std::span<const i64> prof_items;  // what each job gets in place of item_type; empty or 0: item_type
  i64 itemFor(const PlayerFacts& player) const;
};
struct MallGoods {
  const MallItemData* row = nullptr;
  i64 left = 0;  // how many the player may still buy
  Can can{};     // whether the player can buy one now
  bool operator==(const MallGoods&) const = default;
  bool isSame(const MallGoods& o) const { return row == o.row; }
};
using Purse = std::map<i64, i64>;  // what the player has, by money
std::string purseText(const Purse& purse);
constexpr i64 auctionPage = 5;  // the page with what the yuanbao auction sells
constexpr i64 unlimited = 999;  // MallGoods::left of goods that can be bought any number of times

std::vector<MallGoods> getGoods(const PlayerFacts& player, i64 page);  // the goods that are on sale today, as the page shows them
std::optional<MallGoods> findGoods(const PlayerFacts& player, i64 page, i64 id);
/// Whether the goods' button glows, and the page's badge with it: if the player can buy them, and they are marked or a better piece that is
/// sold only once.
bool glows(const MallGoods& goods);
/// Where the server counts how often such goods were bought.
constexpr ModuleType countModule(const MallItemData& row) { return row.reset ? MODULE_TYPE_MALL_DAILY : MODULE_TYPE_MALL; }
constexpr i64 countKey(const MallItemData& row) { return row.id_type * 10000 + row.id; }

/// A tab of the mall's window.
struct MallData {
  i64 id;
  std::string_view title;
  i64 red_dot;
  std::span<const i64> sys_id;
};

namespace Open {
struct MallBuyView {
  i64 page = 1, id = 1;
};
}  // namespace Open
