/*
 * Follows the samsara of the player and of the hero: lights their badges, keeps recast attributes
 * and opens the success window when a tier is gained. State held in pairs is indexed by the hero
 * flag, false for the player and true for the hero.
 */
#include "qngame/Lunhui/LunhuiController.h"

#include "core/ui/view.h"

static const Module<LunhuiController> module{216};

LunhuiController::LunhuiController() {
  using C = LunhuiController;
  receive<&C::samsara_addition_info, &C::S2C_HERO_SAMSARA_ADDITION_INFO>();
  listen<&C::onModule, &C::onSuccess>();
}
void LunhuiController::init() {
  for (auto& kind : Samsara::kinds)  // beside the next level
    the<FactsController>().addBadge(kind.badge, [this, &kind] {
      // Built anew at each call of the badge, so it reflects the records of that moment.
      const Samsara now({myself(), kind.hero}, kind);
      return (!kind.hero || the<MainHeroData>().exists()) &&
             (now.hasOpening() || (now.exchange.isReady() && !state.isfirstopen[kind.hero]));
    });
}
void LunhuiController::setFirstOpenFlag(bool hero) {
  // Only the first call changes anything; later ones don't trigger another refresh.
  if (!std::exchange(state.isfirstopen[hero], true)) the<FactsController>().change();
}
template <class M> void LunhuiController::take(const M& m, bool hero) {
  if (m.role_id != the<MainPlayData>().playerId) return;
  auto all = myself().record<SamsaraRecasts>();
  // Overwrites just the attributes named for this position; the others stay in the copied record.
  for (size_t i = 0; i < m.attr_type.size(); ++i) all.of(hero).set(SamsaraRecasts::keyOf(m.pos, m.attr_type[i]), valueAt(m.attr_value, i));
  the<FactsController>().keep(all);
}
void LunhuiController::onModule(const Event::ModuleInfoChange& e) {
  for (const bool hero : {false, true})
    if (e.type == samsaraSides[hero].module && !state.oldJie[hero] && getLunhuiLevel(hero) > 1)
      state.oldJie[hero] = getLunHuiJieAndStar(getLunhuiLevel(hero)).tier;
}
void LunhuiController::onSuccess(const Event::OPTION_SUC& e) {
  if (e.opt_id != OP_LUNHUI_UP && e.opt_id != OP_HERO_LUNHUI_UP) return;
  const bool hero = e.opt_id == OP_HERO_LUNHUI_UP;
  const i64 tier = getLunHuiJieAndStar(getLunhuiLevel(hero)).tier;
  // The new tier is stored either way. Going from 1 to 2 opens the window, while a new star within
  // tier 2 doesn't; with nothing remembered, the old tier counts as 0.
  if (std::exchange(state.oldJie[hero], tier).value_or(0) < tier) open(Open::LunhuiSucView{tier});
}
