#include "qngame/growth/Lunhui/LunhuiController.h"

#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/changeTipController.h"

static const Controller<LunhuiController> controller{216};

LunhuiController::LunhuiController() {
  using C = LunhuiController;
  receive<&C::samsara_addition_info, &C::S2C_HERO_SAMSARA_ADDITION_INFO>();
  listen<&C::onModule, &C::onSuccess>();
}
void LunhuiController::init() {
  for (auto& kind : Samsara::kinds)  // an exchange, or a place to unlock or fill, lights the badge, too
    the<FactsController>().addBadge(kind.badge, [this, &kind] {
      const Samsara now({myself(), kind.hero}, kind);
      return (!kind.hero || the<MainHeroData>().exists()) &&
             (now.hasOpening() || (now.exchange.isReady() && !state.isfirstopen[kind.hero]));
    });
}
void LunhuiController::setFirstOpenFlag(bool hero) {
  if (!std::exchange(state.isfirstopen[hero], true)) the<FactsController>().change();
}
template <class M> void LunhuiController::take(const M& m, bool hero) {
  Numbers recasts;
  for (size_t i = 0; i < m.attr_type.size(); ++i) recasts.set(SamsaraRecasts::keyOf(m.pos, m.attr_type[i]), valueAt(m.attr_value, i));
  if (m.role_id == the<MainPlayData>().playerId) {
    auto all = myself().told<SamsaraRecasts>();
    Numbers known = recasts;
    for (auto [key, value] : all.of(hero))
      if (SamsaraRecasts::placeOf(key) != m.pos) known.set(key, value);
    all.of(hero) = std::move(known);
    the<FactsController>().keep(all);
  }
  Told& role = state.roles[{m.role_id, hero}];
  role.level = m.level;
  role.unlocked[m.pos] = m.pos_lock > 0;
  role.recasts[m.pos] = std::move(recasts);
}
const LunhuiController::Told& LunhuiController::told(i64 roleId, bool hero) const {
  static const Told nothing;
  const auto at = state.roles.find({roleId, hero});
  return at == state.roles.end() ? nothing : at->second;
}
bool LunhuiController::getOtherLockState(i64 roleId, i64 place, bool hero) const {
  const auto& all = told(roleId, hero).unlocked;
  return all.contains(place) && all.at(place);
}
std::vector<SamsaraRecast::Line> LunhuiController::getOtherChongzhuAttTab(i64 roleId, i64 place, i64 job, bool hero) const {
  const auto& all = told(roleId, hero).recasts;
  return SamsaraRecast::linesOf(all.contains(place) ? all.at(place) : Numbers(), place, job);
}
void LunhuiController::onModule(const Event::ModuleInfoChange& e) {
  for (const bool hero : {false, true})
    if (e.type == samsaraSides[hero].module && !state.oldJie[hero] && getLunhuiLevel(hero) > 1)
      state.oldJie[hero] = getLunHuiJieAndStar(getLunhuiLevel(hero)).tier;
}
void LunhuiController::onSuccess(const Event::OPTION_SUC& e) {
  if (e.opt_id != OP_LUNHUI_UP && e.opt_id != OP_HERO_LUNHUI_UP) return;
  const bool hero = e.opt_id == OP_HERO_LUNHUI_UP;
  // Offers the pieces in the bag that needed this level.
  for (auto& piece : getItemsByEquipType(ITEM_SORT_SAMSARA)) the<changeTipController>().dealOneTypeEquipData(piece);
  const i64 tier = getLunHuiJieAndStar(getLunhuiLevel(hero)).tier;
  if (std::exchange(state.oldJie[hero], tier).value_or(0) < tier) open(Open::LunhuiSucView{tier});
}
