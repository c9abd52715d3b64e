/*
 * Keeps the refinement levels of each character on the server and raises them on request. A raise
 * is paid for by the step that FabaoRefining works out, then stored, sent to the client and turned
 * into attributes. The same steps tell which attributes the player gets.
 */
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "qngame/growth/Fabao/Fabao.h"

namespace {
const Kept<s2c::S2C_MAGIC_WEAPON_INFO> kept{"magic_weapons", "S2C_MAGIC_WEAPON_INFO"};
s2c::S2C_MAGIC_WEAPON_INFO& recordOf(Session& s) {
  auto& record = s.character.part<s2c::S2C_MAGIC_WEAPON_INFO>();
  record.roleid = s.character.id;
  // A new record is filled up with zeros, so each place has a level to read and raise.
  record.level.resize(FabaoCraft::places);
  return record;
}
const Answer<c2s::addition_magic_weapon> refine{[](Session& s, const c2s::addition_magic_weapon& m) {
  const ServerPlayer player(s);
  // Payment comes first: if it fails, the level stays as it is and nothing is sent.
  if (!payStep(s, FabaoRefining({player}).steps, m.pos)) return;
  auto& record = recordOf(s);
  ++nth(record.level, m.pos);
  s.send(record);
  updateAttributes(s);
}};
const GivesAttributes refinement{[](Session& s, bool hero) {
  List ids;
  // Only the player gains from refinement; for the hero the list stays empty.
  if (!hero)
    for (auto& piece : FabaoRefining({ServerPlayer(s)}).steps) ids.push_back(piece.attrId);
  return ids;
}};
const OnEnter levels{OnEnter::Features, [](Session& s) { s.send(recordOf(s)); }};
const ReadyWith outfit{[](Session& s, Belongings& own) {
  constexpr i64 shards = 60033001;  // they make and refine the weapons
  own.give(shards, 200);
  for (i64 pos : {1, 2})
    own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_MAGIC_WEAPON, pos, 1, playerOf(s)),
             .grid = pos,
             .package_type = PACKAGE_TYPE_MAGIC_WEAPON});
}};
}  // namespace
