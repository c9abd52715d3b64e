#include "qngame/shared/character/PlayerFacts.h"

#include "core/ui/reddot.h"
#include "qngame/shared/character/Counters.h"
#include "qngame/shared/character/SystemData.h"
#include "qngame/shared/item/BagController.h"

static const Controller<FactsController> controller{9001};

namespace {
struct Myself : PlayerFacts {
  const Numbers& numbers(ModuleType type) const override { return the<MainPlayData>().getModuleData(type); }
  const Numbers& shared(SystemType type) const override { return the<SystemData>().getSystemData(type); }
  i64 owned(i64 itemtype) const override {
    if (const auto* counter = counterOf(itemtype)) return numbers(counter->module)[counter->key];
    return isMoney(itemtype) ? the<MainPlayData>().getPlayerMoneyByType(Money(itemtype)) : the<BagController>().getItemCount(itemtype);
  }
  double now() const override { return the<GameData>().getCurServerTime(); }
  GameData::Calendar calendar() const override { return the<GameData>().getCalendar(); }
  std::vector<Festival> festivals() const override { return ask(Ask::getFestivals{}); }
  const CharacterData& who(bool hero) const override { return characterOf(hero); }
  const Package& package(PackageType type) const override { return the<BagController>().getItemDatasByPackageType(type); }
  const void* find(TypeKey message) const override { return the<FactsController>().find(message); }
};
}  // namespace
i64 PlayerFacts::openDay() const {
  const i64 open = calendar().open;
  return open ? Time::daysBetween(double(open), now()) + 1 : 1;
}
i64 PlayerFacts::mergeDay() const {
  const i64 merge = calendar().merge;
  return merge ? Time::daysBetween(double(merge), now()) + 1 : 0;
}
const Counter* counterOf(i64 itemtype) {
  constexpr static Counter counters[] = {
      {22, MODULE_TYPE_LEGEND_VIP, 100},  // prestige
      {24, MODULE_TYPE_VALUE_TYPE, VALUE_TRUE_QI},
      {26, MODULE_TYPE_CBTQ, 4},  // super drops
      {33, MODULE_TYPE_VALUE_TYPE, VALUE_RUNE_ESSENCE},
      {37, MODULE_TYPE_VALUE_TYPE, VALUE_ACHIEVEMENT_POINTS},
  };
  const auto found = std::ranges::find(counters, itemtype, &Counter::itemtype);
  return found == std::end(counters) ? nullptr : found;
}
const PlayerFacts& myself() {
  static const Myself me;
  return me;
}

FactsController::FactsController() {
  using C = FactsController;
  listen<&C::onModule, &C::onSystem, &C::onItems, &C::onBag, &C::onDay, &C::onPlayer, &C::onHero>();
  for (auto* told : ToldMessage::inOrder()) the<Network>().receive({told->handler.info, this, told->handler.call});
}
void FactsController::init() {
  for (auto* badges : Badges::inOrder()) badges->add();
}
void FactsController::reset() {
  messages.clear();
  change();
}
void FactsController::change() {
  ++changes;
  tell();
}
void FactsController::onCharacter(RoleAttribute key) {
  constexpr std::array levels{ROLEATTRIB_METEM_LEVEL,   ROLEATTRIB_VIP_LEVEL,    ROLEATTRIB_COMBAT_POWER, ROLEATTRIB_TURNPOST_LEVEL,
                              ROLEATTRIB_JINGJIE_LEVEL, ROLEATTRIB_SPIRIT_LEVEL, ROLEATTRIB_NP_LEVEL};
  if (key <= ROLEATTRIB_MERIT || std::ranges::count(levels, key)) change();  // the first ones are the level and money
}
const void* FactsController::find(TypeKey message) const {
  const auto told = messages.find(message);
  return told == messages.end() ? nullptr : told->second.get();
}
void FactsController::addBadge(i64 badge, std::function<bool()> isLit) {
  the<RedDotManager>().addCheck(badge, [this, isLit = std::move(isLit), judged = i64(0), lit = false]() mutable {
    if (std::exchange(judged, changes) != changes) lit = isLit();
    return lit;
  });
}
