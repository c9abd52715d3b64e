#include "localserver/steps.h"

#include "localserver/belongings.h"
#include "qngame/shared/item/ItemData.h"

/// The prices by what pays them; nothing, said aloud, where the step can't be made.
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
static bool orRefuse(Session& s, bool paid) {
  if (!paid) s.refuse("材料不足");  // one thing stands twice among the demands, or too few stacks were named
  return paid;
}
bool takeStep(Session& s, const Step& step) {
  const auto prices = pricesOf(s, step);
  return prices && orRefuse(s, Belongings(s).pay(*prices));
}
bool takeStep(Session& s, const Step& step, const List& item_ids) {
  auto prices = pricesOf(s, step);
  if (!prices) return false;
  std::map<i64, i64> items;
  std::erase_if(*prices, [&](auto& price) { return !isMoney(price.first) && (items.insert(price), true); });
  Belongings own(s);
  return orRefuse(s, own.pay(item_ids, items) && own.pay(*prices));
}
