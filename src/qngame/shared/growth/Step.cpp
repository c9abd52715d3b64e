#include "qngame/shared/growth/Step.h"

#include "core/ui/format.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"

Found<Item> Grower::worn(PackageType package, i64 position) const {
  const auto& all = player.package(package);
  const auto at = all.find(position);
  return at == all.end() ? Found<Item>() : Found<Item>(&at->second);
}
std::string Demand::text() const {
  if (!need) return "";
  if (isPower) return setTextColorExp(::text("%s/%s", getFormatNum(have), getFormatNum(need)), met());
  return setTextColorExp(level.empty() ? ::text("%s/%s", getFormatNum2(have), need) : level, met());
}

Can lackOf(i64 itemtype, std::string words) {
  Can can = itemtype;
  can.why = std::move(words);
  return can;
}
void Step::pays(const Grower& who, i64 itemtype, i64 num, std::string words) {
  if (!num) return;
  const auto known = std::ranges::find(demands, itemtype, &Demand::itemtype);
  if (known != demands.end()) {
    known->need += num;
    return;
  }
  demands.push_back(
      {itemtype, who.player.owned(itemtype), num, isMoney(itemtype) ? Can(Money(itemtype)) : lackOf(itemtype, std::move(words))});
}
void Step::asks(const Grower& who, i64 req_level, Can refusal) {
  if (!req_level) return;
  const auto check = check_level(req_level, who.data());
  demands.push_back({0, check.met, 1, std::move(refusal), check.need, check.held});
}
void Step::asksPower(const Grower& who, i64 power, Can refusal) {
  if (power) demands.push_back({.have = who.data().fight, .need = power, .refusal = std::move(refusal), .isPower = true});
}
void Step::saysWhatIsLacking() {
  for (auto& d : demands)
    if (d.itemtype) d.refusal.why.clear();
}
Can Step::can() const {
  const auto lacking = std::ranges::find_if_not(demands, &Demand::met);
  return lacking == demands.end() ? Can() : lacking->refusal;
}
template <class Is> static const Demand& nth(const std::vector<Demand>& demands, size_t n, Is is) {
  static const Demand none;
  for (auto& d : demands)
    if (std::invoke(is, d) && !n--) return d;
  return none;
}
const Demand& Step::cost(size_t n) const {
  return nth(demands, n, [](auto& d) { return d.itemtype && !isMoney(d.itemtype); });
}
const Demand& Step::price() const {
  return nth(demands, 0, [](auto& d) { return d.itemtype && isMoney(d.itemtype); });
}
const Demand& Step::levelAsked() const {
  return nth(demands, 0, [](auto& d) { return !d.level.empty(); });
}

const Demand& Step::powerAsked() const { return nth(demands, 0, &Demand::isPower); }

static i64 attributesOf(i64 itemtype) {
  const auto row = getItemData(itemtype);
  return row && !row->attribute_id.empty() ? row->attribute_id.front() : 0;
}
/// Adds what rows of formulas and upgrades both ask for: money first, then items, then a level.
template <class Row> static void demandAll(Step& step, const Grower& who, const Row& row, i64 times) {
  step.pays(who, YuanBao, row.spend_money * times);
  for (size_t i = 0; i < std::min(row.req_id.size(), row.req_num.size()); ++i)
    step.pays(who, row.req_id[i], row.req_num[i] * times, "材料不足，无法合成");
  step.asks(who, row.req_level, "等级不足，无法合成");
}
static void demandValue(Step& step, const Grower& who, i64 itemtype, i64 value) {
  if (!value) return;
  if (getNewItemType(itemtype) == ITEM_SORT_PG_SH)
    step.demands.push_back(
        {.have = who.player.numbers(MODULE_TYPE_GOD_POWER)[GOD_POWER_LEVEL], .need = value, .refusal = "盘古神力等级不足"});
  else
    step.demands.push_back(
        {.have = who.player.character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL), .need = value, .refusal = text("需要VIP%s", value)});
}
Step stepOfFormula(const Grower& who, i64 itemtype, i64 times) {
  Step step{.next = attributesOf(itemtype)};
  const auto row = getItemFormulaData(itemtype);
  if (!row) {
    step.ends("未找到合成配置");
    return step;
  }
  demandAll(step, who, *row, times);
  demandValue(step, who, itemtype, row->req_value);
  return step;
}
Step stepOfPiece(const Grower& who, const Item& worn) {
  Step step{.place = worn.grid, .level = getEquipLevelByItemType(worn.item_type), .now = attributesOf(worn.item_type)};
  const auto row = getItemUpgradeData(worn.item_type);
  if (!row) {
    step.ends("已是满级");
    return step;
  }
  step.next = attributesOf(row->target_itemtype);
  demandAll(step, who, *row, 1);
  demandValue(step, who, worn.item_type, row->req_value.value_or(0));
  for (auto& d : step.demands)
    if (d.itemtype == worn.item_type) {
      d.itself = 1;
      ++d.need;
      d.have += worn.package_type != PACKAGE_TYPE_NORMAL;
    }
  return step;
}
