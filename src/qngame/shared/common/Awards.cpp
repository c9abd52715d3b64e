/*
 * Turns awards and goods, as tables and messages list them, into the items, amounts, icons and
 * label texts that a player sees. Lists are first narrowed or adapted to the job and sex of the
 * player or hero, and counts are scaled by a factor that depends on the type. The functions build
 * new lists and leave their input alone; showClaim() is the exception that acts on widgets,
 * setting a claim button and its neighbour.
 */
#include "qngame/shared/common/Awards.h"

#include "core/net/message.h"
#include "core/ui/widget.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"

i64 getAwardNum(i64 type, i64 count) {
  i64 num = 0;
  // If the product doesn't fit into 64 bits, the count is returned unscaled, since the overflowed
  // num would be meaningless.
  const bool isTooLarge = __builtin_mul_overflow(count, AWARD_COUNT(type), &num);  // a server may send any count
  return isTooLarge ? count : num;
}
std::string getAwardIcon(const Award& award) {
  if (const auto own = AWARD_ICON(award.type); !own.empty()) return own;
  const auto item = getItemData(award.id);
  return item ? std::string(item->icon) : "";
}
std::string inText(std::string_view picture, int width, int height) {
  // The width decides for both: with width 0 a given height is ignored too.
  return text("<img src='%s' valign=center%s></img>", picture, width ? text(" width=%s height=%s", width, height) : "");
}
std::string coinOf(i64 itemtype, int width, int height) {
  switch (itemtype) {
    case YuanBao: return inText("common_gold.png", width, height);
    case GoldCoin: return inText("common_money.png", width, height);
    case Diamond: return inText("common_diamond.png", width, height);
    default: return inText(getItemIcon(itemtype), width, height);
  }
}
i64 getItemValue(std::span<const Award> awards) {
  i64 sum = 0;
  for (auto& a : awards) sum += getItemPrice(a.item()) * a.num;
  return sum;
}

/// Whether something made for one job or sex fits a character; 0: it is made for all.
static bool fits(i64 madeFor, i64 own) { return !madeFor || madeFor == own; }
std::vector<Award> filterAwards(std::span<const Award> awards) {
  const auto& me = the<MainPlayData>();
  const auto& hero = the<MainHeroData>();
  std::vector<Award> mine;
  for (Award a : awards) {
    // This range check relies on the job, sex and hero types having adjacent values. Items without
    // data are dropped here, before their job or sex is looked up.
    const bool isForSome = a.type >= TASK_PRIZE_TYPE_ITEM_PROF && a.type <= TASK_PRIZE_TYPE_ITEM_BY_HERO_PROF;
    if (isForSome && !getItemData(a.id)) continue;
    const bool byJob = a.type == TASK_PRIZE_TYPE_ITEM_PROF || a.type == TASK_PRIZE_TYPE_ITEM_PROF_SEX;
    const bool bySex = a.type == TASK_PRIZE_TYPE_ITEM_SEX || a.type == TASK_PRIZE_TYPE_ITEM_PROF_SEX;
    if (byJob && !fits(getJobByItemType(a.id), me.job)) continue;
    if (bySex && !fits(getSexByItemType(a.id), me.sex)) continue;
    // The loop works on a copy, so the caller's list keeps the original id.
    if (a.type == TASK_PRIZE_TYPE_ITEM_BY_HERO_PROF) a.id = getMainPlayerEquip(a.id, {hero.job, hero.sex});
    mine.push_back(a);
  }
  return mine;
}
std::vector<Item> getAwardTable(std::span<const Award> awards) {
  std::vector<Item> items;
  for (auto& a : awards) items.push_back({.item_type = a.item(), .item_num = getAwardNum(a.type, a.num)});
  return items;
}

std::vector<Item> prizeAtLevel(i64 level, std::span<const i64> types, std::span<const i64> nums) {
  auto prize = asListed(types, nums);
  for (auto& item : prize) item.item_num *= AWARD_COUNT(item.item_type, level);
  return prize;
}

Item itemOf(const Goods& goods, bool forHero) {
  const bool canHeroWear = packageOf(getNewItemType(goods.itemtype), OfHero).has_value();
  // The hero's job and sex count for items only a hero can use, and with forHero also for those a
  // hero can wear; everything else follows the player.
  const CharacterData& who = characterOf(isOfHeroAlone(goods.itemtype) || (forHero && canHeroWear));
  return {.item_type = getMainPlayerEquip(goods.itemtype, {who.job, who.sex}), .item_num = getAwardNum(goods.itemtype, goods.num)};
}
std::vector<Item> itemsOf(std::span<const Goods> goods, bool forHero) {
  std::vector<Item> items;
  for (auto& each : goods) items.push_back(itemOf(each, forHero));
  return items;
}

std::vector<Goods> goodsIn(std::span<const i64> types, std::span<const i64> nums) {
  std::vector<Goods> goods;
  // The length follows types alone, so surplus nums are ignored.
  for (size_t i = 0; i < types.size(); ++i) goods.push_back({types[i], valueAt(nums, i, 1)});
  return goods;
}

static std::string_view textOf(Claim claim, const ClaimTexts& texts) {
  // The order must match the enumerators of Claim, which index this array; ClaimTexts declares its
  // members in a different order.
  const std::string_view all[] = {texts.locked, texts.ready, texts.taken, texts.missed};
  return all[size_t(claim)];
}
void showClaim(W button, Claim claim, const ClaimTexts& texts) {
  button->setText(std::string(textOf(claim, texts)));
  button->setEnabled(claim == Claim::Ready);
  button->flash(claim == Claim::Ready);
  const auto& beside = button->parent->children;
  const auto mark = std::ranges::find(beside, "isGet", [](auto& w) -> std::string_view { return w->name; });
  // Without an isGet beside it, the button stays in view and shows the taken text.
  if (mark == beside.end()) return;
  (*mark)->visible = claim == Claim::Taken;
  // Set in both directions, so a button reused for an unclaimed award appears again.
  button->visible = claim != Claim::Taken;
}
