#include "qngame/shared/growth/Step.h"

#include "platform/draw/pictures.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"

Found<Item> Grower::worn(PackageType package, i64 position) const {
  const auto& all = player.package(package);
  const auto at = all.find(position);
  return at == all.end() ? Found<Item>() : Found<Item>(&at->second);
}
/// "12/20", "20", "2转80级" or "8转300级/2转80级".
static std::string numbersOf(const Demand& demand, const DemandLook& look) {
  const bool isLevel = !demand.levelText.empty(), showsOwn = look.own.value_or(!isLevel);
  if (isLevel) return showsOwn ? LevelCheck{.held = demand.level_held, .asked = demand.level_asked}.heldAndNeed() : demand.levelText;
  using Write = std::string (*)(i64);
  const Write usual = demand.isPower ? Write(getFormatNum) : Write(std::to_string);
  const Write usualForOwn = demand.isPower ? Write(getFormatNum) : Write(getFormatNum2);
  const auto needed = (look.number ? look.number : usual)(demand.need);
  return showsOwn ? text("%s/%s", (look.number ? look.number : usualForOwn)(demand.have), needed) : needed;
}
std::string Demand::text(const DemandLook& look) const {
  return need ? setTextColorExp(look.name + numbersOf(*this, look), met(), look.enough, look.lacking) : "";
}
std::string priceText(const Demand& price, const DemandLook& look) {
  if (!price.itemtype) return "";
  const auto words = text("消耗%s：", getItemName(price.itemtype));
  const bool hasOwnCoin = !look.coin.empty() && the<Pictures>().has(look.coin);
  DemandLook ofNumber = look;
  ofNumber.own = look.own.value_or(false);
  return (look.words.empty() ? words : Color::getColorTxt(look.words, words)) + (hasOwnCoin ? inText(look.coin) : coinOf(price.itemtype)) +
         setTextColorExp(numbersOf(price, ofNumber), price.met(), look.enough, look.lacking);
}

Can lackOf(i64 itemtype, std::string words) {
  Can can = itemtype;
  can.why = std::move(words);
  return can;
}
/// Adds the item or money to what the step demands.
void Step::takes(const Grower& who, i64 itemtype, i64 num, std::string words) {
  if (!num) return;
  const auto known = std::ranges::find(demands, itemtype, &Demand::itemtype);
  if (known != demands.end()) {
    known->need += num;
    return;
  }
  Can refusal = isMoney(itemtype) ? Can(Money(itemtype)) : lackOf(itemtype, std::move(words));
  demands.push_back({.itemtype = itemtype, .have = who.player.owned(itemtype), .need = num, .refusal = std::move(refusal)});
}
/// Adds the level to what the step demands.
void Step::asksLevel(const Grower& who, i64 req_level, Can refusal) {
  if (!req_level) return;
  const auto check = check_level(req_level, who.data());
  demands.push_back({.have = check.met,
                     .need = 1,
                     .refusal = std::move(refusal),
                     .levelText = check.need,
                     .level_held = check.held,
                     .level_asked = check.asked});
}
void Step::asksPower(const Grower& who, i64 power, Can refusal) {
  if (power) demands.push_back({.have = who.data().fight, .need = power, .refusal = std::move(refusal), .isPower = true});
}
void Step::nameWhatIsLacking() {
  for (auto& d : demands)
    if (d.itemtype) d.refusal.why.clear();  // for an empty text, refuse() names the item that is lacking
}
Can Step::can() const {
  const auto lacking = std::ranges::find_if_not(demands, &Demand::met);
  return lacking == demands.end() ? Can() : lacking->refusal;
}
void refuse(const Step& step) {
  const Can why = step.can();
  refuse(why);
  const Demand& level = step.levelAsked();
  const bool isLevelLacking = !level.met() && why == level.refusal;
  if (isLevelLacking && step.price().need) refuse(text("等级需求：%s", level.levelText));
}
/// The n-th of the demands that are of that kind, from 0; an empty one if there is none.
template <class IsKind> static const Demand& findNth(const std::vector<Demand>& demands, size_t n, IsKind isKind) {
  static const Demand none;
  for (auto& d : demands) {
    if (!std::invoke(isKind, d)) continue;
    if (n == 0) return d;
    --n;
  }
  return none;
}
const Demand& Step::cost(size_t n) const {
  return findNth(demands, n, [](auto& d) { return d.itemtype && !isMoney(d.itemtype); });
}
const Demand& Step::price() const {
  return findNth(demands, 0, [](auto& d) { return d.itemtype && isMoney(d.itemtype); });
}
const Demand& Step::levelAsked() const {
  return findNth(demands, 0, [](auto& d) { return !d.levelText.empty(); });
}
const Demand& Step::powerAsked() const { return findNth(demands, 0, &Demand::isPower); }

/// The id of the attributes that the item gives.
static i64 attributesOf(i64 itemtype) {
  const auto row = getItemData(itemtype);
  return row && !row->attribute_id.empty() ? row->attribute_id.front() : 0;
}
/// Adds what rows of formulas and upgrades both ask for: money first, then items, then a level.
template <class Row> static void demandAll(Step& step, const Grower& who, const Row& row, i64 times) {
  if (row.req_num.size() < row.req_id.size()) step.refuses("未找到合成配置");  // an item without a number in the table must not be free
  step.takes(who, YuanBao, row.spend_money * times);
  for (size_t i = 0; i < std::min(row.req_id.size(), row.req_num.size()); ++i)
    step.takes(who, row.req_id[i], row.req_num[i] * times, "材料不足，无法合成");
  step.asksLevel(who, row.req_level, "等级不足，无法合成");
}
/// Adds a further level that a row may require: of god power for Pangu's pieces, of the paid membership for all others.
static void demandPowerOrVip(Step& step, const Grower& who, i64 itemtype, i64 level) {
  if (!level) return;
  if (getNewItemType(itemtype) == ITEM_SORT_PG_SH) {
    const i64 power = who.player.numbers(MODULE_TYPE_GOD_POWER)[GOD_POWER_LEVEL];
    step.demands.push_back({.have = power, .need = level, .refusal = "盘古神力等级不足"});
  } else {
    const i64 vip = who.player.character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL);
    step.demands.push_back({.have = vip, .need = level, .refusal = text("需要VIP%s", level)});
  }
}
Step stepOfFormula(const Grower& who, i64 itemtype, i64 times) {
  Step step{.nextAttrId = attributesOf(itemtype)};
  const auto row = getItemFormulaData(itemtype);
  if (!row) {
    step.ends("未找到合成配置");
    return step;
  }
  demandAll(step, who, *row, times);
  demandPowerOrVip(step, who, itemtype, row->req_value);
  return step;
}
/// If a step takes further pieces of the rising piece's own type, pages count the rising piece on both sides: they show 3/3 instead of 2/2.
/// Still, the step doesn't take the rising piece.
static void includeRisingPiece(Step& step, const Item& rising) {
  const auto same = std::ranges::find(step.demands, rising.item_type, &Demand::itemtype);
  if (same == step.demands.end()) return;
  same->risingPieces = 1;
  same->need += 1;
  const bool isCounted = rising.package_type == PACKAGE_TYPE_NORMAL;  // `have` counts all pieces in the bag
  if (!isCounted) same->have += 1;
}
Step stepOfPiece(const Grower& who, const Item& worn) {
  Step step{.place = worn.grid, .level = getEquipLevelByItemType(worn.item_type), .attrId = attributesOf(worn.item_type)};
  const auto row = getItemUpgradeData(worn.item_type);
  if (!row) {
    step.ends("已是满级");
    return step;
  }
  step.nextAttrId = attributesOf(row->target_itemtype);
  constexpr i64 once = 1;
  demandAll(step, who, *row, once);
  demandPowerOrVip(step, who, worn.item_type, row->req_value.value_or(0));
  includeRisingPiece(step, worn);
  return step;
}
