/*
 * Answers NPC requests on the local server, among them paid healing and the way down the Maya
 * temple. Costs are taken first, and a refusal leaves the player where and as they were.
 */
#include "localserver/belongings.h"
#include "localserver/world.h"
#include "qngame/NpcView/constData/NpcViewConst.h"
#include "qngame/NpcView/messages.h"

namespace {

const Answer<c2s::npc_heal> heal{[](Session& s, const c2s::npc_heal& m) {
  using namespace NpcViewConst;
  // Any value other than 2 pays in YuanBao.
  const bool diamonds = m.how == 2;
  if (!Belongings(s).spend(diamonds ? Diamond : YuanBao, diamonds ? SHENYI_ZS : SHENYI_YB))
    return s.refuse(diamonds ? "钻石不足" : "元宝不足");
  World(s).healAll();
}};
/// From the city to the first floor, and on from floor to floor.
const Answer<c2s::join_maya_temple> deeper{[](Session& s, const c2s::join_maya_temple&) {
  World world(s);
  constexpr i64 first = 551, last = 557;
  // From 553 the way leads to 554; from 557, or from a map outside the temple, to 551, which costs
  // no scroll.
  const i64 here = world.getMap(), next = here >= first && here < last ? here + 1 : first;
  if (next != first && !Belongings(s).take(NpcViewConst::templeScroll, 1)) return s.refuse("玛雅卷轴不足");
  world.enterMap(next);
}};
const Answer<c2s::take_maya_temple_prize> prize{[](Session& s, const c2s::take_maya_temple_prize&) { Belongings(s).give(60060003, 2); }};
}  // namespace
