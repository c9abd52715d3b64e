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
  Belongings own(s);
  for (auto& d : step.demands)
    if (d.itemtype) isMoney(d.itemtype) ? own.spend(Money(d.itemtype), d.need) : own.take(d.itemtype, d.need);
  return true;
}
