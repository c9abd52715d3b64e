#include "localserver/steps.h"

#include "localserver/belongings.h"
#include "qngame/shared/item/ItemData.h"

static std::string wordsOf(const Can& can) {
  if (can.money) return text("%s不足", Money_Name(*can.money));
  return can.item ? text("%s不足", getItemName(can.item)) : can.why;
}
bool takeStep(Session& s, const Step& step) {
  if (const Can can = step.can(); !can) {
    s.refuse(wordsOf(can));
    return false;
  }
  std::map<i64, i64> prices;
  for (auto& d : step.demands)
    if (d.itemtype) prices[d.itemtype] += d.need;
  if (Belongings(s).pay(prices)) return true;
  s.refuse("材料不足");  // one thing stands twice among the demands
  return false;
}
