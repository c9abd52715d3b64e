#include "localserver/steps.h"

#include "localserver/belongings.h"
#include "qngame/shared/item/ItemData.h"

static std::string wordsOf(const Can& can) {
  if (can.money) return text("%s不足", Money_Name(*can.money));
  return can.item ? text("%s不足", getItemName(can.item)) : can.why;
}
static bool allows(Session& s, const Step& step) {
  const Can can = step.can();
  if (!can) s.refuse(wordsOf(can));
  return bool(can);
}
static void payMoney(Belongings& own, const Step& step) {
  for (auto& d : step.demands)
    if (d.itemtype && isMoney(d.itemtype)) own.spend(Money(d.itemtype), d.need);
}
bool takeStep(Session& s, const Step& step) {
  if (!allows(s, step)) return false;
  Belongings own(s);
  payMoney(own, step);
  for (auto& d : step.demands)
    if (d.itemtype && !isMoney(d.itemtype)) own.take(d.itemtype, d.need);
  return true;
}
bool takeStep(Session& s, const Step& step, const List& item_ids) {
  if (!allows(s, step)) return false;
  Belongings own(s);
  std::map<i64, i64> items;
  for (auto& d : step.demands)
    if (d.itemtype && !isMoney(d.itemtype)) items[d.itemtype] += d.need;
  if (!own.pay(item_ids, items)) {
    s.refuse("材料不足");
    return false;
  }
  payMoney(own, step);
  return true;
}
