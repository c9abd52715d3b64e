#include "qngame/contests/YaBiao/Escort.h"

#include "qngame/world/NpcView/constData/NpcViewConst.h"

Escort::Escort(const PlayerFacts& who)
    : left(std::max<i64>(NpcViewConst::Max_YaBiaoCnt - who.timesToday(escortsOfTheDay), 0)),
      cart(table<CarriageData>().find(who.numbers(MODULE_TYPE_YABIAO)[ESCORT_CART])) {}
Can Escort::canTake(i64 level) const {
  const auto wanted = table<CarriageData>().find(level);
  if (!wanted) return "镖车不存在";
  if (cart) return "正在押镖中";
  return wanted->consume <= left ? Can() : Can("押镖次数不足");
}
