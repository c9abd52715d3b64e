#include "qngame/contests/YaBiao/Escort.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"

/// Escorts need a turn of reincarnation. The experience of one escort would lift a newcomer by over sixty levels, past all systems that
/// open on the way.
static Can mayEscort(const CharacterData& who) {
  constexpr i64 firstTurn = 10000;
  const auto level = check_level(firstTurn, who);
  return level ? Can() : text("押镖%s", level.opensAt());
}
Escort::Escort(const PlayerFacts& who)
    : left(std::max<i64>(NpcViewConst::Max_YaBiaoCnt - who.timesToday(escortsOfTheDay), 0)),
      cart(table<CarriageData>().find(who.numbers(MODULE_TYPE_YABIAO)[ESCORT_CART])),
      level(who.character(OfPlayer).level),
      canEscort(mayEscort(who.character(OfPlayer))) {}
Can Escort::canTake(i64 grade) const {
  const auto wanted = table<CarriageData>().find(grade);
  if (!wanted) return "镖车不存在";
  if (cart) return "正在押镖中";
  if (!canEscort) return canEscort;
  return wanted->consume <= left ? Can() : Can("押镖次数不足");
}
