/*
 * Works out which gift packs a player can still buy, and answers other features' questions about
 * them. packOf derives what is left from the row's limit and the purchases counted in
 * MODULE_TYPE_BAFU_GIFT under the pack's id, and the page lists and the answers build on it.
 * isPackSoldOut gets its data through ask, from the service at the end.
 */
#include "qngame/trade/GiftPacks/GiftPacks.h"

#include "core/data/config.h"
#include "core/net/message.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/common/FeatureQuestions.h"

// The pack keeps a pointer to row, so row must outlive it, as the table's rows do.
GiftPack packOf(const PlayerFacts& player, const GiftPackData& row) {
  // With a limit of 3 and 1 bought, 2 are left; a count above the limit gives 0.
  GiftPack pack{&row, std::max<i64>(0, row.limit - player.numbers(MODULE_TYPE_BAFU_GIFT)[row.id])};
  // Only the first obstacle is reported: sold out, then membership level, then money.
  if (!pack.left)
    pack.can = "已售罄";
  else if (vipLevelOf(player.numbers(MODULE_TYPE_VIP_PRIVILEGE)[VIP_SCORE]) < row.req_vip)
    pack.can = text("需要VIP%s", row.req_vip);
  else if (player.owned(row.price_type) < row.price)
    pack.can = Money(row.price_type);
  return pack;
}
std::vector<GiftPack> getGiftPacks(const PlayerFacts& player, i64 page) {
  std::vector<GiftPack> packs;
  for (auto& row : table<GiftPackData>().all())
    if (row.page == page) packs.push_back(packOf(player, row));
  return packs;
}
bool isPackSoldOut(i64 link, i64 position) {
  constexpr i64 spiritPack = 93000005, heroPack = 93000007;
  const bool leadsToPack = link == spiritPack || link == heroPack;
  if (!leadsToPack) return false;
  constexpr i64 spiritKind = 2, heroKind = 4;
  const List packs = ask(Ask::getBflbData{link == spiritPack ? spiritKind : heroKind});
  return ask(Ask::getBflbCount{valueAt(packs, size_t(position - 1))}) <= 0;
}

namespace {
struct GiftPackAnswers {
  GiftPackAnswers() {
    using Me = GiftPackAnswers;
    replies<&Me::getBflbCount, &Me::getBflbData, &Me::isgetVipXgLb2, &Me::isGetAllWHLB>(this);
  }
  static bool isSoldOut(i64 page) {
    // A page without packs counts as sold out, too.
    return std::ranges::none_of(getGiftPacks(myself(), page), [](auto& pack) { return pack.left > 0; });
  }
  i64 getBflbCount(const Ask::getBflbCount& q) {
    const auto row = table<GiftPackData>().find(q.pack);
    // An unknown id gives 0, like a sold-out pack.
    return row ? packOf(myself(), *row).left : 0;
  }
  List getBflbData(const Ask::getBflbData& q) {
    List packs;
    for (auto& row : table<GiftPackData>().all())
      if (row.kind == q.kind) packs.push_back(row.id);
    return packs;
  }
  /// Whether all packs on a page for members are sold out.
  bool isgetVipXgLb2(const Ask::isgetVipXgLb2& q) {
    // Position 3 means page 103.
    constexpr i64 pagesForMembers = 100;  // their numbers follow this one
    return isSoldOut(pagesForMembers + q.position);
  }
  bool isGetAllWHLB(const Ask::isGetAllWHLB&) {  // whether all packs for the martial soul are sold out
    constexpr std::array<i64, 3> pagesForSoul{2, 3, 4};
    return std::ranges::all_of(pagesForSoul, isSoldOut);
  }
};
const Service<GiftPackAnswers> answers{Life::Game, 215};
}  // namespace
