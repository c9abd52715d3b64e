#pragma once
#include "qngame/shared/common/Item.h"

struct W;

/// An award as tables and messages give it: an item, or a kind of gain where the id is 0.
struct Award {
  i64 id = 0, type = 0, num = 1;
  i64 item() const { return id ? id : type; }
};
i64 getAwardNum(i64 type, i64 count);  // some gains grow with the player's level
std::string getAwardIcon(const Award& award);
i64 getItemValue(std::span<const Award> awards);  // in diamonds

/// What this character gets of a list that has something for each job and sex.
std::vector<Award> filterAwards(std::span<const Award> awards);
std::vector<Item> getAwardTable(std::span<const Award> awards);  // for AwardList
std::vector<Item> getAwardTable(std::span<const i64> types, std::span<const i64> ids, std::span<const i64> nums);

/// Items and money as hand-written tables list them. Equipment is that of a warrior.
struct Goods {
  i64 itemtype, num;
  bool operator==(const Goods&) const = default;
};
std::vector<Item> itemsOf(std::span<const Goods> goods, bool forHero = false);  // as that one wears them

std::vector<Goods> goodsIn(std::span<const i64> types, std::span<const i64> nums);  // as messages and some tables list them

/// What can be had once: not yet, now, or it has been taken.
enum class Claim { Locked, Ready, Taken };
constexpr Claim claimOf(bool reached, bool taken) { return taken ? Claim::Taken : reached ? Claim::Ready : Claim::Locked; }
struct ClaimTexts {
  std::string_view ready = "领  取", locked = "未达成", taken = "已领取";
};
void showClaim(W button, Claim claim, const ClaimTexts& texts = {});  // pulses when ready, else it can't be touched
/// Those that can be had first, those that have been taken last.
template <class Rows, class ClaimOfRow> void sortByClaim(Rows& rows, ClaimOfRow claim) {
  constexpr auto place = [](Claim c) { return c == Claim::Ready ? 0 : c == Claim::Locked ? 1 : 2; };
  std::ranges::stable_sort(rows, {}, [&](auto& row) { return place(claim(row)); });
}
