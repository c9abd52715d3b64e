#include "localserver/steps.h"

#include "localserver/belongings.h"
#include "qngame/shared/item/ItemData.h"

/// Returns what the step costs, by the numbers of items and money. If the step can't be made, shows the player why and returns nothing.
static std::optional<std::map<i64, i64>> pricesOf(Session& s, const Step& step) {
  if (const Can can = step.can(); !can) {
    s.refuse(can);
    return {};
  }
  std::map<i64, i64> prices;
  for (auto& d : step.demands)
    if (d.itemtype) prices[d.itemtype] += d.paid();
  return prices;
}
/// Paying can fail though step.can() has allowed the step: that looks at each demand by itself, so two demands for the same item may be met
/// one by one, but not together. Or the client has named too few stacks.
static bool orRefuse(Session& s, bool paid) {
  if (!paid) s.refuse("材料不足");
  return paid;
}
bool payStep(Session& s, const Step& step) {
  const auto prices = pricesOf(s, step);
  return prices && orRefuse(s, Belongings(s).pay(*prices));
}
/// Takes the items first, and then the money. If the money were missing, the items would be lost. But can() has found the money for each
/// demand, so this concerns only a step with two demands for the same money.
bool payStep(Session& s, const Step& step, const List& item_ids) {
  const auto prices = pricesOf(s, step);
  if (!prices) return false;
  std::map<i64, i64> items, money;
  for (auto& price : *prices) {
    auto& kind = isMoney(price.first) ? money : items;
    kind.insert(price);
  }
  Belongings own(s);
  return orRefuse(s, own.pay(item_ids, items) && own.pay(money));
}
