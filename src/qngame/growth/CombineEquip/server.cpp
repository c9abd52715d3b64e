#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/growth/CombineEquip/Combine.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"

namespace {
/// The book that teaches the combined skill of the player and the hero.
const UseUnspentItem book{CombineEquipConst::ITEM_ID, [](Session& s, const Item& item, i64) {
                            if (moduleValue(s, MODULE_TYPE_LEGEND_ITEM, LEGEND_ITEM_COMBO) == COMBO_ACTIVATED)
                              return s.refuse("合击技能已激活");
                            if (!hasHero(s)) return s.refuse("尚未拥有英雄");
                            const i64 skill = comboSkillOf(heroOf(s).job, playerOf(s).job);
                            if (!s.character.part<Skills>().levelOf(skill)) teach(s, skill, 1);
                            Belongings(s).remove(item, 1);
                            setModule(s, MODULE_TYPE_LEGEND_ITEM, LEGEND_ITEM_COMBO, COMBO_ACTIVATED);
                          }};
/// The player wears the pieces, and the hero gets the same attributes from each piece and from the whole set.
const GivesAttributes set{[](Session& s, bool hero) {
  List ids;
  if (!hero) return ids;  // worn pieces give them to the player anyway
  const ServerPlayer player(s);
  const auto& worn = player.package(PACKAGE_TYPE_HJZB);
  for (auto& [place, piece] : worn)
    if (const auto row = getItemData(piece.item_type)) ids.insert(ids.end(), row->attribute_id.begin(), row->attribute_id.end());
  if (const auto suit = WornSuit(worn, CombineEquipConst::places).suit(player.character(hero).job)) ids.push_back(suit->attribute_id);
  return ids;
}};
const ReadyWith outfit{[](Session&, Belongings& own) {
  constexpr i64 essence = 60032005;
  own.give(essence, 500);
  own.give(CombineEquipConst::ITEM_ID);  // activates the combined skill
  for (i64 place = 1; place <= CombineEquipConst::places; ++place) {
    const i64 level = 1 + place % 3;
    const Item piece{
        .item_type = getTheLegendEquipIdByRules(ITEM_SORT_HJZB, place, level, {}), .grid = place, .package_type = PACKAGE_TYPE_HJZB};
    if (place <= 8) own.put(piece);                                                      // two places stay empty
    if (place <= 3) own.give(getTheLegendEquipIdByRules(ITEM_SORT_HJZB, place, 1, {}));  // surplus pieces, to be taken apart
  }
}};
}  // namespace
