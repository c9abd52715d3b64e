#include "qngame/trade/Mall/Mall.h"

#include "core/data/config.h"
#include "core/data/time.h"
#include "core/ui/format.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/ways.h"

i64 MallItemData::itemFor(const PlayerFacts& player) const {
  const i64 own = valueAt(prof_items, size_t(jobIndex(player.character(OfPlayer).job) - 1));
  return own ? own : item_type;
}

namespace {
/// The day from which on the yuanbao auction sells a piece. The days in MallItemData count as well.
struct AuctionData {
  i64 open_day, merge_times, merge_day;
};
/// How old the server is: its day, how often it was merged, and the day since its last merge.
struct Age {
  i64 day, merges, mergeDay;
  explicit Age(const PlayerFacts& player)
      : day(player.openDay()), merges(player.calendar().mergeCount), mergeDay(merges ? player.mergeDay() : day) {}
  /// Whether the server has reached its day `from`, and day `daySinceMerge` after merge number `merge`. Merge 0 is the opening.
  bool reaches(i64 from, i64 merge, i64 daySinceMerge) const {
    const bool isMergeReached = merges > merge || (merges == merge && mergeDay >= daySinceMerge);
    return day >= from && isMergeReached;
  }
};
/// Whether the last day on sale is over: a day of the server, or one since a merge.
bool hasEnded(const MallItemData& row, const Age& age) {
  if (row.close_day && age.day > row.close_day) return true;
  if (!row.close_merge_times || age.merges < row.close_merge_times) return false;
  const bool isLaterMerge = age.merges > row.close_merge_times;
  return isLaterMerge || (row.close_merge_day && age.mergeDay > row.close_merge_day);
}
bool isOnSale(const MallItemData& row, const Age& age) {
  if (!age.reaches(row.open_day, row.merge_times, row.merge_day) || hasEnded(row, age)) return false;
  if (row.id_type != auctionPage) return true;
  const auto days = table<AuctionData>();
  if (const auto first = days.find(row.id)) return age.reaches(first->open_day, first->merge_times, first->merge_day);
  return !days.isLeftOut(row.id);  // goods without a first day are always on sale, but not if a mistake in the table hides that day
}
i64 boughtOf(const PlayerFacts& player, const MallItemData& row) { return player.numbers(countModule(row))[countKey(row)]; }
Found<MallItemData> rowOf(i64 page, i64 id) {
  const auto rows = table<MallItemData>().group(page);
  const auto row = std::ranges::find(rows, id, &MallItemData::id);
  return row == rows.end() ? nullptr : &*row;
}
MallGoods goodsOf(const PlayerFacts& player, const MallItemData& row) {
  MallGoods goods{&row, row.limit_nums ? std::max<i64>(0, row.limit_nums - boughtOf(player, row)) : unlimited};
  const auto before = row.req_order_buy ? rowOf(row.id_type, row.req_order_buy) : nullptr;
  // `before` is also null if the row of the earlier goods was left out because of a mistake. Then these goods can't be bought either.
  const bool isInTurn = !row.req_order_buy || (before && boughtOf(player, *before));
  if (!goods.left)
    goods.can = "已售罄";
  else if (vipLevelOf(player.numbers(MODULE_TYPE_VIP_PRIVILEGE)[VIP_SCORE]) < row.req_vip)
    goods.can = text("需要VIP%s", row.req_vip);
  else if (!isInTurn)
    goods.can = "请先购买上一件商品";
  else if (player.owned(row.price_type) < row.price_nums)
    goods.can = Money(row.price_type);
  return goods;
}
}  // namespace

std::vector<MallGoods> getGoods(const PlayerFacts& player, i64 page) {
  const Age age(player);
  std::vector<MallGoods> goods;
  for (auto& row : table<MallItemData>().group(page))
    if (isOnSale(row, age)) goods.push_back(goodsOf(player, row));
  std::ranges::sort(goods, {}, [](auto& g) { return g.row->order; });
  return goods;
}
std::optional<MallGoods> findGoods(const PlayerFacts& player, i64 page, i64 id) {
  const auto row = rowOf(page, id);
  if (!row || !isOnSale(*row, Age(player))) return {};
  return goodsOf(player, *row);
}

namespace {
/// Answers whether the mall sells a thing on other days, but not today. If so, links to that thing don't lead to the mall.
struct Shelves {
  Shelves() { replies<&Shelves::isSoldAnotherDay>(this); }
  bool isSoldAnotherDay(const Ask::isSoldAnotherDay& q) {
    const Age age(myself());
    bool isSold = false;
    for (auto& row : table<MallItemData>().group(q.page)) {
      if (row.itemFor(myself()) != q.item_type) continue;
      if (isOnSale(row, age)) return false;
      isSold = true;
    }
    return isSold;
  }
};
const Service<Shelves> shelves{Life::Game, 213};
}  // namespace

/// Pieces that are sold only once glow even if they aren't marked, as long as they are better than what is worn: nothing else points to
/// them.
bool glows(const MallGoods& goods) {
  const bool isSoldOnce = goods.row->limit_nums == 1 && !goods.row->reset;
  return goods.can && (goods.row->isRed || (isSoldOnce && isBetterNow({.item_type = goods.row->itemFor(myself())})));
}
static const Badges badges{[] {
  for (auto& page : table<MallData>().all())
    if (page.red_dot && !table<MallItemData>().group(page.id).empty())
      the<FactsController>().addBadge(page.red_dot, [id = page.id] { return std::ranges::any_of(getGoods(myself(), id), glows); });
}};
std::string purseText(const Purse& purse) {
  std::string lines;
  for (auto& [money, owned] : purse) lines += text("%s：%s<br/>", Money_Name(Money(money)), getFormatNum2(owned));
  return lines;
}
