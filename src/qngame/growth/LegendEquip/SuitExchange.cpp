#include "qngame/growth/LegendEquip/SuitExchange.h"

bool getEquipItemArrow(const Grower& who, i64 item_type) {
  const auto package = packageOf(getNewItemType(item_type), who.hero);
  return package && !who.worn(*package, getEquipPosByItemType(item_type));  // the arrow marks pieces whose place is empty
}
/// How many of these pieces the player has, in the bag and worn.
static i64 countHeld(const Grower& who, i64 item_type) {
  const auto package = packageOf(getNewItemType(item_type), who.hero);
  const auto worn = package ? who.worn(*package, getEquipPosByItemType(item_type)) : nullptr;
  const bool isWorn = worn && worn->item_type == item_type;
  return who.player.owned(item_type) + (isWorn ? 1 : 0);
}

constexpr i64 offeredAtFirst = 6;  // how many pieces are offered before Kind::moreFrom
constexpr i64 offeredLater = 10;   // how many are offered before Kind::allFrom
static size_t countOffered(i64 day, const SuitExchange::Kind& kind) {
  if (day < kind.moreFrom) return offeredAtFirst;
  return day < kind.allFrom ? offeredLater : kind.types.size();
}
i64 SuitExchange::placeOf(const Kind& kind, i64 item_type) {
  const auto placeOfPiece = [](i64 type) { return std::pair(getNewItemType(type), getEquipPosByItemType(type)); };
  const auto at = std::ranges::find(kind.types, placeOfPiece(item_type), placeOfPiece);
  return at == kind.types.end() ? 0 : at - kind.types.begin() + 1;
}
i64 SuitExchange::dayOf(const Kind& kind, i64 item_type) {
  const i64 place = placeOf(kind, item_type);
  if (!place) return 0;
  if (place <= offeredAtFirst) return 1;
  return place <= offeredLater ? kind.moreFrom : kind.allFrom;
}
SuitExchange::SuitExchange(const Grower& who, const Kind& kind) {
  const size_t offered = countOffered(who.player.openDay(), kind);
  for (i64 type : kind.types.first(std::min(offered, kind.types.size()))) {
    type = getMainPlayerEquip(type, who.wearer());
    Offer offer{{stepOfFormula(who, type), {.item_type = type}, type}};
    offer.place = i64(steps.size()) + 1;
    offer.level = countHeld(who, type);
    offer.canWear = offer.levelAsked().met() && getEquipItemArrow(who, type);  // the level is reached, and the place is empty
    offer.recommended = offer.canWear && !who.player.owned(type);
    // The page also offers pieces above the wearer's level. The server refuses to make them.
    std::erase_if(offer.demands, [](auto& d) { return !d.levelText.empty(); });
    offer.saysWhatIsLacking();
    steps.push_back(std::move(offer));
  }
}
