/*
 * Answers what rules ask about the player of this client by passing each question on to the
 * service that holds the data, so nothing is cached here. A table ties some item types to a module
 * and a key, which lets owned() read those amounts through numbers().
 */
#include "qngame/shared/character/PlayerFacts.h"

#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/FeatureMoney.h"
#include "qngame/shared/character/SystemData.h"
#include "qngame/shared/item/BagController.h"

namespace {
struct Myself : PlayerFacts {
  const Numbers& numbers(ModuleType type) const override { return the<MainPlayData>().getModuleData(type); }
  const Numbers& shared(SystemType type) const override { return the<SystemData>().getSystemData(type); }
  i64 owned(i64 itemtype) const override {
    // Has to come before isMoney(), which is true for these types as well, as they are below 1000.
    // Type 22, for example, reads key 100 of MODULE_TYPE_LEGEND_VIP.
    if (const auto* feature = featureMoneyOf(itemtype)) return numbers(feature->module)[feature->key];
    return isMoney(itemtype) ? the<MainPlayData>().getPlayerMoneyByType(Money(itemtype)) : the<BagController>().getItemCount(itemtype);
  }
  double now() const override { return the<GameData>().getCurServerTime(); }
  GameData::Calendar calendar() const override { return the<GameData>().getCalendar(); }
  std::vector<Festival> festivals() const override { return ask(Ask::getFestivals{}); }
  const CharacterData& character(bool hero) const override { return characterOf(hero); }
  const Package& package(PackageType type) const override { return the<BagController>().getItemDatasByPackageType(type); }
  // told() casts the result to its message type without a check, and returns defaults if it is
  // null.
  const void* find(TypeKey message) const override { return the<FactsController>().find(message); }
};
constexpr FeatureMoney kinds[] = {
    {17, MODULE_TYPE_GUILD, GUILD_CONTRIBUTION},
    {18, MODULE_TYPE_GUILD, GUILD_FUNDS},
    {19, MODULE_TYPE_VALUE_TYPE, 19},   // points of the arena
    {22, MODULE_TYPE_LEGEND_VIP, 100},  // prestige
    {24, MODULE_TYPE_VALUE_TYPE, VALUE_TRUE_QI},
    {26, MODULE_TYPE_CBTQ, 4},  // super drops
    {29, MODULE_TYPE_VALUE_TYPE, VALUE_DRILL_POINTS},
    {33, MODULE_TYPE_VALUE_TYPE, VALUE_RUNE_ESSENCE},
    {37, MODULE_TYPE_VALUE_TYPE, VALUE_ACHIEVEMENT_POINTS},
};
}  // namespace
const FeatureMoney* featureMoneyOf(i64 itemtype) {
  // The pointer leads into a constant table, so it stays valid. Null tells owned() to look
  // elsewhere.
  const auto found = std::ranges::find(kinds, itemtype, &FeatureMoney::itemtype);
  return found == std::end(kinds) ? nullptr : found;
}
std::span<const FeatureMoney> allFeatureMoney() { return kinds; }
const PlayerFacts& myself() {
  static const Myself me;
  return me;
}
