#include "qngame/growth/LegendEquip/SuitExchange.h"

/// Whether the piece gets an arrow. The arrow marks pieces for a place where nothing is worn yet.
bool getEquipItemArrow(const Grower& who, i64 item_type) {
  const auto package = packageOf(getNewItemType(item_type), who.hero);
  return package && !who.worn(*package, getEquipPosByItemType(item_type));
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
/// The list has the pieces for one job, so the piece for another job is found by what they have in common: sort and position.
i64 SuitExchange::placeOf(const Kind& kind, i64 item_type) {
  const auto isSamePiece = [item_type](i64 listed) {
    return getNewItemType(listed) == getNewItemType(item_type) && getEquipPosByItemType(listed) == getEquipPosByItemType(item_type);
  };
  const auto at = std::ranges::find_if(kind.types, isSamePiece);
  return at == kind.types.end() ? 0 : at - kind.types.begin() + 1;
}
i64 SuitExchange::dayOf(const Kind& kind, i64 item_type) {
  const i64 place = placeOf(kind, item_type);
  if (!place) return 0;
  if (place <= offeredAtFirst) return 1;
  return place <= offeredLater ? kind.moreFrom : kind.allFrom;
}
static SuitExchange::Offer offerOf(const Grower& who, i64 item_type) {
  SuitExchange::Offer offer{{stepOfFormula(who, item_type), {.item_type = item_type}}};
  offer.made = item_type;
  offer.level = countHeld(who, item_type);
  const bool isLevelReached = offer.levelAsked().met();
  const bool isPlaceEmpty = getEquipItemArrow(who, item_type);  // the arrow marks pieces for an empty place
  offer.canWear = isLevelReached && isPlaceEmpty;
  offer.recommended = offer.canWear && !who.player.owned(item_type);
  // The page offers the piece even if its level isn't reached yet. Only the server then refuses to make it.
  std::erase_if(offer.demands, [](auto& d) { return !d.levelText.empty(); });
  offer.nameWhatIsLacking();
  return offer;
}
SuitExchange::SuitExchange(const Grower& who, const Kind& kind) {
  const size_t offered = std::min(countOffered(who.player.openDay(), kind), kind.types.size());
  for (const i64 typeForOneJob : kind.types.first(offered)) {
    steps.push_back(offerOf(who, getMainPlayerEquip(typeForOneJob, who.wearer())));
    steps.back().place = std::ssize(steps);
  }
}
