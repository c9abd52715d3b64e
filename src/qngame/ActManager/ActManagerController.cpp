#include "qngame/ActManager/ActManagerController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/character/SystemData.h"

static const Module<ActManagerController> module{93};

namespace {
struct Me : ActPlayer {
  const Numbers& numbers(ModuleType type) const override { return the<MainPlayData>().getModuleData(type); }
  const Numbers& shared(SystemType type) const override { return the<SystemData>().getSystemData(type); }
  i64 owned(i64 itemtype) const override {
    return isMoney(itemtype) ? the<MainPlayData>().getPlayerMoneyByType(Money(itemtype)) : the<BagController>().getItemCount(itemtype);
  }
  double now() const override { return the<GameData>().getCurServerTime(); }
  GameData::Calendar calendar() const override { return the<GameData>().getCalendar(); }
  std::vector<Festival> festivals() const override { return ask(Ask::getFestivals{}); }
};
const Me me;
}  // namespace

ActManagerController::ActManagerController() {
  using C = ActManagerController;
  listen<&C::onModule, &C::onSystem, &C::onItems, &C::onBag, &C::onDay, &C::onPlayer>();
}
void ActManagerController::reset() {
  seen.clear();
  change();
}
void ActManagerController::onPlayer(const Event::PlayerDataUpdate& e) {
  constexpr std::array levels{ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_VIP_LEVEL, ROLEATTRIB_COMBAT_POWER};
  if (e.key <= ROLEATTRIB_MERIT || std::ranges::count(levels, e.key)) change();  // the first ones are the level and money
}
void ActManagerController::change() {
  ++changes;
  tell();
}

const std::vector<Act>& ActManagerController::getActs() {
  if (listed == changes) return acts;
  acts = ::getActs(me);
  for (auto& act : acts) act.seen = std::ranges::find(seen, act.badge) != seen.end();
  listed = changes;
  return acts;
}
const Act* ActManagerController::findAct(i64 badge) {
  const auto& all = getActs();
  const auto at = std::ranges::find(all, badge, &Act::badge);
  return at == all.end() ? nullptr : &*at;
}
void ActManagerController::setFirstClickTab(i64 badge) {
  if (std::ranges::find(seen, badge) != seen.end()) return;
  seen.push_back(badge);
  change();
}

void ActManagerController::addBadge(i64 badge) {
  the<RedDotManager>().addCheck(badge, [this, badge] { return check_red_dot(badge); });
}
bool ActManagerController::check_red_dot(i64 badge) {
  auto& known = badges[badge];
  if (std::exchange(known.judged, changes) == changes) return known.lit;
  const Act* act = findAct(badge);
  return known.lit = act && act->open && ActRules::of(act->view)->isRed(*act);
}
