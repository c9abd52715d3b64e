#include "qngame/growth/Lunhui/LunhuiController.h"

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/changeTipController.h"

static const Controller<LunhuiController> controller{216};

LunhuiController::LunhuiController() {
  using C = LunhuiController;
  receive<&C::samsara_addition_info, &C::S2C_HERO_SAMSARA_ADDITION_INFO>();
  listen<&C::onModule, &C::onSuccess>();
  redDots<&C::checkLunhuiRed3>(this);
}
bool LunhuiController::checkLunhuiRed3() { return Samsara({myself()}, Samsara::kinds[OfPlayer]).steps.front().isReady(); }
void LunhuiController::init() {
  // The page's badge is lit not only by a new level. A place to unlock or fill also lights it, and so does an exchange until the player has
  // seen the page.
  for (auto& kind : Samsara::kinds)
    the<FactsController>().addBadge(kind.badge, [this, &kind] {
      if (kind.hero && !the<MainHeroData>().exists()) return false;
      const Samsara now({myself(), kind.hero}, kind);
      const bool hasSeenPage = state.isfirstopen[kind.hero];
      const bool offersExchange = now.exchange.isReady() && !hasSeenPage;
      return now.hasOpening() || offersExchange;
    });
}
/// Notes that the player has seen the page.
void LunhuiController::setFirstOpenFlag(bool hero) {
  if (state.isfirstopen[hero]) return;
  state.isfirstopen[hero] = true;
  the<FactsController>().change();
}
/// Keeps what the server has sent about one place of a player or their hero.
template <class M> void LunhuiController::keepPlace(const M& m, bool hero) {
  Numbers recasts;
  for (size_t i = 0; i < m.attr_type.size(); ++i) recasts.set(SamsaraRecasts::keyOf(m.pos, m.attr_type[i]), valueAt(m.attr_value, i));
  if (m.role_id == the<MainPlayData>().playerId) {  // pages and badges read the player's own recasts from the facts
    auto all = myself().told<SamsaraRecasts>();
    Numbers merged = recasts;
    for (auto [key, value] : all.of(hero))
      if (SamsaraRecasts::placeOf(key) != m.pos) merged.set(key, value);
    all.of(hero) = std::move(merged);
    the<FactsController>().keep(all);
  }
  Known& role = state.roles[{m.role_id, hero}];
  role.level = m.level;
  role.unlocked[m.pos] = m.pos_lock > 0;  // despite its name, 1 means unlocked
  role.recasts[m.pos] = std::move(recasts);
}
const LunhuiController::Known& LunhuiController::knownOf(i64 roleId, bool hero) const {
  static const Known nothing;
  const auto at = state.roles.find({roleId, hero});
  return at == state.roles.end() ? nothing : at->second;
}
/// Whether a player, or their hero, has unlocked this place for pieces.
bool LunhuiController::getOtherLockState(i64 roleId, i64 place, bool hero) const {
  const auto& all = knownOf(roleId, hero).unlocked;
  return all.contains(place) && all.at(place);
}
std::vector<SamsaraRecast::Line> LunhuiController::getOtherChongzhuAttTab(i64 roleId, i64 place, i64 job, bool hero) const {
  const auto& all = knownOf(roleId, hero).recasts;
  return SamsaraRecast::linesOf(all.contains(place) ? all.at(place) : Numbers(), place, job);
}
/// Notes the tier that the player already has at login. Level 1 isn't noted: it may be new, and onSuccess() must then announce it.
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
  const i64 before = state.oldJie[hero].value_or(0);
  state.oldJie[hero] = tier;
  if (before < tier) open(Open::LunhuiSucView{tier});
}
