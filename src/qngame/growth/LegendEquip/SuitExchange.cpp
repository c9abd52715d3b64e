#include "qngame/growth/LegendEquip/SuitExchange.h"

bool getEquipItemArrow(const Grower& who, i64 item_type) {
  const auto package = packageOf(getNewItemType(item_type), who.hero);
  return package && !who.worn(*package, getEquipPosByItemType(item_type));
}
static i64 held(const Grower& who, i64 item_type) {
  const auto package = packageOf(getNewItemType(item_type), who.hero);
  const auto worn = package ? who.worn(*package, getEquipPosByItemType(item_type)) : nullptr;
  return who.player.owned(item_type) + (worn && worn->item_type == item_type);
}

constexpr i64 fromTheStart = 6, withMore = 10;  // how many pieces are offered; fromTheStart: on the first days; withMore: later
i64 SuitExchange::placeOf(const Kind& kind, i64 item_type) {
  const auto placeOfPiece = [](i64 type) { return std::pair(getNewItemType(type), getEquipPosByItemType(type)); };
  const auto at = std::ranges::find(kind.types, placeOfPiece(item_type), placeOfPiece);
  return at == kind.types.end() ? 0 : at - kind.types.begin() + 1;
}
i64 SuitExchange::dayOf(const Kind& kind, i64 item_type) {
  const i64 place = placeOf(kind, item_type);
  if (!place) return 0;
  if (place <= fromTheStart) return 1;
  return place <= withMore ? kind.moreFrom : kind.allFrom;
}
SuitExchange::SuitExchange(const Grower& who, const Kind& kind) {
  const i64 day = who.player.openDay();
  const size_t offered = day < kind.moreFrom ? fromTheStart : day < kind.allFrom ? withMore : kind.types.size();
  for (i64 type : kind.types.first(std::min(offered, kind.types.size()))) {
    type = getMainPlayerEquip(type, who.wearer());
    Offer offer{{stepOfFormula(who, type), {.item_type = type}, type}};
    offer.place = i64(steps.size()) + 1;
    offer.level = held(who, type);
    offer.suits = offer.levelAsked().met() && getEquipItemArrow(who, type);
    offer.recommended = offer.suits && !who.player.owned(type);
    std::erase_if(offer.demands, [](auto& d) { return !d.level.empty(); });
    offer.saysWhatIsLacking();
    steps.push_back(std::move(offer));
  }
}
