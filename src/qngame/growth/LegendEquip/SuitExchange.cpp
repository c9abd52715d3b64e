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
SuitExchange::SuitExchange(const Grower& who, const Kind& kind) {
  const i64 day = who.player.openDay();
  const size_t offered = day < kind.moreFrom ? 6 : day < kind.allFrom ? 10 : kind.types.size();
  for (i64 type : kind.types.first(std::min(offered, kind.types.size()))) {
    type = getMainPlayerEquip(type, who.wearer());
    Offer offer{{stepOfFormula(who, type), {.item_type = type}, type}};
    offer.place = i64(steps.size()) + 1, offer.level = held(who, type);
    offer.suits = offer.levelAsked().met() && getEquipItemArrow(who, type);
    offer.wanted = offer.suits && !who.player.owned(type);
    std::erase_if(offer.demands, [](auto& d) { return !d.level.empty(); });
    offer.saysWhatIsLacking();
    steps.push_back(std::move(offer));
  }
}
