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
/// A worn dragon-slayer piece now carries an ordinary one from the bag, which is used up.
void inherit(Session& s, i64 item_id, i64 new_id) {
  Belongings own(s);
  const Item *source = own.find(item_id), *fresh = own.find(new_id);
  const bool fits = source && fresh && fresh->package_type == PACKAGE_TYPE_NORMAL && judge_is_ondress_equip(*source) &&
                    getNewItemType(source->item_type) == ITEM_SORT_DRAGON_SLAYER && judgeIsZsEquip(getNewItemType(fresh->item_type)) &&
                    fitsPlace(fresh->item_type, source->grid);
  if (!fits) return s.refuse("该装备无法传承");
  if (const Can can = CheckCanEquipOn(*fresh, ServerPlayer(s).character(isHeroPackage(source->package_type))); !can) return s.refuse(can);
  Item raised = *source;
  raised.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, fresh->item_type);
  own.remove(*fresh, 1);
  own.put(raised);
  s.send(s2c::dragon_inherit_succ{item_id});
  tellFight(s);
}
const Answer<c2s::item_inherit> player{[](Session& s, const c2s::item_inherit& m) { inherit(s, m.item_id, m.new_id); }};
const Answer<c2s::hero_item_inherit> hero{[](Session& s, const c2s::hero_item_inherit& m) { inherit(s, m.item_id, m.new_id); }};

const OnMade reached{[](Session& s, i64 item_type, bool hero) {
  if (getNewItemType(item_type) != ITEM_SORT_DRAGON_SLAYER) return;
  const i64 place = getEquipPosByItemType(item_type), level = getEquipLevelByItemType(item_type);
  if (level > 1 && !hero) setModule(s, MODULE_TYPE_DRAGON_EQUIP_DATA, place, level);
  if (level == 1 && hero) setClaimed(s, MODULE_TYPE_FORMULE_DATA, FORMULA_HERO_DRAGON, place);
}};
/// By how many percent the worn pieces of the player and the hero raise the loot (greed) and the experience (inheritance). The tables store
/// tenths of a percent. The third number of a piece, blessing, strengthens the piece itself.
enum Word : size_t { Greed = 1, Inheritance };
i64 percentOf(Session& s, Word word) {
  const ServerPlayer player(s);
  i64 sum = 0;
  for (bool hero : {false, true})
    for (auto& [place, worn] : player.package(dragonPackage(hero)))
      if (getNewItemType(worn.item_type) == ITEM_SORT_DRAGON_SLAYER) sum += splitStr(getItemData(worn.item_type)->value)[word];
  return sum / 10;
}
const MoreLoot greed{[](Session& s, i64) { return below(100) < percentOf(s, Greed); }};
const MoreExperience inheritance{[](Session& s) { return percentOf(s, Inheritance); }};

/// A ready-made character wears some dragon-slayer pieces over the ordinary ones.
const ReadyWith outfit{[](Session& s, Belongings& own) {
  constexpr i64 stone = 60032101;
  own.give(stone, 100);
  const auto cover = [&](i64 place, bool hero) {
    const auto& worn = own.packages().at(dragonPackage(hero)).at(place);
    own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, place, 1, {}),
             .grid = place,
             .package_type = dragonPackage(hero),
             .exdata = {{ITEM_FIELD_DATA_DRAGON_EQUIP, worn.item_type}}});
  };
  cover(POSITION_GIRDLE, false);
  if (hasHero(s)) cover(POSITION_ARMOR, true);
}};
}  // namespace
