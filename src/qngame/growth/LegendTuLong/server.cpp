#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "qngame/growth/LegendTuLong/Dragon.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"

namespace {
/// Lets a worn dragon-slayer piece carry an ordinary one from the bag, which is used up.
void inherit(Session& s, i64 item_id, i64 new_id) {
  Belongings own(s);
  const Item* carrier = own.find(item_id);
  const Item* fresh = own.find(new_id);
  const bool canCarry = carrier && judge_is_ondress_equip(*carrier) && getNewItemType(carrier->item_type) == ITEM_SORT_DRAGON_SLAYER;
  const bool isOrdinary = fresh && fresh->package_type == PACKAGE_TYPE_NORMAL && judgeIsZsEquip(getNewItemType(fresh->item_type));
  if (!canCarry || !isOrdinary || !fitsPlace(fresh->item_type, carrier->grid)) return s.refuse("该装备无法传承");
  const bool isHeros = isHeroPackage(carrier->package_type);
  if (const Can can = CheckCanEquipOn(*fresh, ServerPlayer(s).character(isHeros)); !can) return s.refuse(can);
  Item raised = *carrier;
  raised.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, fresh->item_type);
  own.remove(*fresh, 1);
  own.put(raised);
  s.send(s2c::dragon_inherit_succ{item_id});
  updateAttributes(s);
}
const Answer<c2s::item_inherit> player{[](Session& s, const c2s::item_inherit& m) { inherit(s, m.item_id, m.new_id); }};
const Answer<c2s::hero_item_inherit> hero{[](Session& s, const c2s::hero_item_inherit& m) { inherit(s, m.item_id, m.new_id); }};

/// Remembers the level that the player has reached in a place, and that the hero's first piece was made: badges depend on both.
const OnMade reached{[](Session& s, i64 item_type, bool hero) {
  if (getNewItemType(item_type) != ITEM_SORT_DRAGON_SLAYER) return;
  const i64 place = getEquipPosByItemType(item_type);
  const i64 level = getEquipLevelByItemType(item_type);
  if (level > 1 && !hero) setModule(s, MODULE_TYPE_DRAGON_EQUIP_DATA, place, level);
  if (level == 1 && hero) setClaimed(s, MODULE_TYPE_FORMULE_DATA, FORMULA_HERO_DRAGON, place);
}};
/// The three numbers of a piece, in the order of splitStr(). Blessing strengthens the piece itself, greed brings more loot, and inheritance
/// more experience.
enum Special : size_t { Blessing, Greed, Inheritance };
/// By how many percent all worn pieces of the player and the hero raise the loot or the experience. The tables store tenths of a percent.
i64 percentOf(Session& s, Special special) {
  const ServerPlayer player(s);
  i64 sum = 0;
  for (bool hero : {false, true})
    for (auto& [place, worn] : player.package(dragonPackage(hero)))
      if (getNewItemType(worn.item_type) == ITEM_SORT_DRAGON_SLAYER)
        if (const auto row = getItemData(worn.item_type)) sum += splitStr(row->value)[special];
  return sum / 10;
}
const MoreLoot greed{[](Session& s, i64) { return below(100) < percentOf(s, Greed); }};
const MoreExperience inheritance{[](Session& s) { return percentOf(s, Inheritance); }};

/// A ready-made character wears some dragon-slayer pieces. Each takes the place of the ordinary piece that was worn there, and carries it.
const ReadyWith outfit{[](Session& s, Belongings& own) {
  constexpr i64 stone = 60032101;
  own.give(stone, 100);
  const auto cover = [&](i64 place, bool hero) {
    const i64 ordinary = own.packages().at(dragonPackage(hero)).at(place).item_type;
    own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, place, 1, {}),
             .grid = place,
             .package_type = dragonPackage(hero),
             .exdata = {{ITEM_FIELD_DATA_DRAGON_EQUIP, ordinary}}});
  };
  cover(POSITION_GIRDLE, OfPlayer);
  if (hasHero(s)) cover(POSITION_ARMOR, OfHero);
}};
}  // namespace
