#pragma once
#include "qngame/shared/common/Item.h"

struct W;

/// An award as tables and messages have it: an item by its `id`; if that is 0, money or experience by its `type`.
struct Award {
  i64 id = 0, type = 0, num = 1;
  i64 item() const { return id ? id : type; }
};
i64 getAwardNum(i64 type, i64 count);  // how much the player gets for a `count` in a table: experience grows with the player's level
std::string getAwardIcon(const Award& award);
/// The picture of a kind of money, or the icon of an item, for the text of a label: text("价格：%s%s", coinOf(Diamond), price). It is as
/// high as the letters, unless a size is given.
std::string coinOf(i64 itemtype, int width = 0, int height = 0);
std::string inText(std::string_view picture, int width = 0, int height = 0);  // the same for any picture
i64 getItemValue(std::span<const Award> awards);                              // what the awards are worth, in diamonds

/// The awards of a list that the player gets: some lists have awards for each job and sex.
std::vector<Award> filterAwards(std::span<const Award> awards);
std::vector<Item> getAwardTable(std::span<const Award> awards);  // the awards as AwardList shows them

/// The awards that a table has as two lists, as a player of that level gets them: experience grows with the level.
std::vector<Item> prizeAtLevel(i64 level, std::span<const i64> types, std::span<const i64> nums);

/// Items and money as hand-written tables list them. Equipment is listed as warriors wear it.
struct Goods {
  static constexpr Also also[] = {{"itemtype", "item_type"}, {"num", "item_num"}};
  i64 itemtype, num;
  bool operator==(const Goods&) const = default;
};
/// The goods as the player gets them by giveGoods(): equipment becomes what they or the hero can wear, and experience grows with the
/// player's level.
Item itemOf(const Goods& goods, bool forHero = false);
std::vector<Item> itemsOf(std::span<const Goods> goods, bool forHero = false);

/// The goods of messages and tables that hold them as two lists.
std::vector<Goods> goodsIn(std::span<const i64> types, std::span<const i64> nums);

/// Whether something that players get once can't be claimed yet, can be claimed now, has been taken, or was missed.
enum class Claim { Locked, Ready, Taken, Missed };
constexpr Claim claimOf(bool reached, bool taken, bool isOver = false) {
  if (taken) return Claim::Taken;
  if (reached) return Claim::Ready;
  return isOver ? Claim::Missed : Claim::Locked;
}
struct ClaimTexts {
  std::string_view ready = "领  取", locked = "未达成", taken = "已领取", missed = "已错过";
};
/// Shows the state of an award on its button. The button flashes if the award can be claimed; otherwise it can't be pressed. If the layout
/// has a widget isGet beside the button, that one replaces the button once the award has been taken:
///   button btnGet 500,20 120x44
///   label isGet 500,20 120x44 center middle green "已领取" lettering=common_ylq.png
void showClaim(W button, Claim claim, const ClaimTexts& texts = {});
/// Puts what can be claimed at the front, and what has been taken at the end. Rows in the same state stand in the order of `number`:
///   sortByClaim(rows, &Row::claim, [](auto& row) { return row.conf->id; });
template <class Rows, class ClaimOfRow, class NumberOfRow> void sortByClaim(Rows& rows, ClaimOfRow claim, NumberOfRow number) {
  constexpr auto place = [](Claim c) { return c == Claim::Ready ? 0 : c == Claim::Locked ? 1 : 2; };
  std::ranges::stable_sort(rows, {}, [&](auto& row) { return std::pair(place(std::invoke(claim, row)), i64(std::invoke(number, row))); });
}
template <class Rows, class ClaimOfRow> void sortByClaim(Rows& rows, ClaimOfRow claim) {  // rows in the same state stay in their order
  sortByClaim(rows, claim, [](auto&) { return 0; });
}
