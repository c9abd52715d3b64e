#include "qngame/growth/LegendEquip/ZodiacLevels.h"

#include "qngame/growth/LegendEquip/LegendEquipConst.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/WornSuit.h"

/// The badges of the pages that make these pieces: SXSynthesis for the player, SXSynthesis2 for the hero.
static const Badges badges{[] {
  for (auto [badge, hero] : {std::pair{100051510, OfPlayer}, {100052410, OfHero}})
    the<FactsController>().addBadge(badge, [hero] {
      if (hero && !the<MainHeroData>().exists()) return false;
      return ZodiacLevels({myself(), hero}).isRed();
    });
}};

ZodiacLevels::ZodiacLevels(const Grower& who) {
  const i64 signs = suitSize(ITEM_SORT_SXZB);
  const WornSuit worn(who.player.package(*packageOf(ITEM_SORT_SXZB, who.hero)), signs);
  for (i64 number = first; number <= LegendEquipConst::SX_MAX_HC_LEVEL; ++number) {
    const i64 levelBelow = number - 1;  // once all worn pieces have it, the level is open
    Level level{.level = number, .wornBelow = worn.count(levelBelow)};
    for (i64 sign = 1; sign <= signs; ++sign) {
      const i64 type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, sign, number, who.wearer());
      Piece piece{stepOfFormula(who, type), type, worn.levelAt(sign) < number};
      piece.place = sign;
      piece.recommended = piece.isBetter;
      level.pieces.push_back(std::move(piece));
    }
    levels.push_back(std::move(level));
    if (!levels.back().isOpen()) return;
  }
}
