#include "qngame/growth/Hero/HeroController.h"

#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Skill/SkillConsts.h"

static const Controller<HeroController> controller{200};

HeroController::HeroController() {
  using C = HeroController;
  receive<&C::s2c_hero_look, &C::s2c_resel_hero_look, &C::s2c_hero_id, &C::s2c_hero_lock_state, &C::active_hero_succ>();
  listen<&C::onEnter, &C::onPlayer, &C::onHero, &C::onAttributes>();
}
void HeroController::reset() {
  userInfoReset();
  target = 0;
  page = NormalPage;
  toldPower = {};
  toldAttributes = {};
}
void HeroController::userInfoReset() {
  look = {};
  activation.stop();  // the next player hasn't chosen this hero
}

// ---- which hero the player has ----

void HeroController::s2c_hero_look(const s2c::s2c_hero_look& m) {
  the<MainHeroData>().forget();
  takeLook(m.look);
  checkChoice();
}
void HeroController::s2c_resel_hero_look(const s2c::s2c_resel_hero_look& m) {
  toldPower = {};
  toldAttributes = {};  // the attack of the new job must not be announced as a gain
  takeLook(m.look);
}
void HeroController::takeLook(i64 value) {
  look = value;
  the<MainHeroData>().updateAll({ROLEATTRIB_JOB, ROLEATTRIB_SEX, ROLEATTRIB_LOOK}, {value / 10, value % 10, value});
}
void HeroController::s2c_hero_id(const s2c::s2c_hero_id& m) { the<MainHeroData>().playerId = m.hero_id; }
void HeroController::s2c_hero_lock_state(const s2c::s2c_hero_lock_state& m) {
  target = m.lock_target_id;
  dispatch(Event::HudChange{});
}
i64 HeroController::getMagicSkillId() const { return getTheLegendSkillId(); }

void HeroController::setEquipPageSelect(EquipPage wanted) {
  page = wanted;
  dispatch(Event::HeroPageChange{});
}

// ---- how the player chooses a hero ----

void HeroController::checkChoice() {
  if (look == 0 && TransportUtil::is_open_sys({SYS_HERO, 1})) the<ViewManager>().open("HeroSelectView");
}
void HeroController::activate(i64 heroLook) {
  constexpr double comes = 3;
  look = {};  // otherwise a level gained meanwhile would open the choice again
  activation = after(comes, [heroLook] { send<c2s::active_hero>(heroLook); });
}
void HeroController::reselect(i64 heroLook) { send<c2s::resel_hero>(heroLook); }

// ---- announcements of the hero's gains ----

void HeroController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (isLevel(e.key)) checkChoice();
}
void HeroController::onHero(const Event::HeroDataUpdate& e) {
  if (e.key != ROLEATTRIB_COMBAT_POWER) return;
  if (!toldPower) toldPower = e.value;
  if (e.value > *toldPower) powerSound();
  powerTip();
}
void HeroController::tellPower() {
  const i64 power = the<MainHeroData>().fight, before = std::exchange(toldPower, power).value_or(power);
  the<TipController>().playerFightChange(power, before, OfHero);
}
void HeroController::onAttributes(const Event::AttributesChange& e) {
  if (e.hero) attributeTip();
}
void HeroController::tellAttributes() {
  const auto& hero = the<MainHeroData>();
  const auto before = std::exchange(toldAttributes, hero.attributes);
  if (!before) return;
  std::vector<std::pair<std::string, i64>> gains;
  for (auto& entry : getTheAttrFormatTable(before->riseTo(hero.attributes), {.job = int(hero.job)})) {
    const std::string name = removeHtml(entry.name);
    gains.emplace_back("英雄" + name.substr(0, name.find("：")), i64(std::max(entry.low, entry.high)));
  }
  if (!gains.empty()) the<TipController>().playerAttrChange(std::move(gains), OfHero);
}
