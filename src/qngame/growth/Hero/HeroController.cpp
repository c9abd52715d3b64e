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
  announcedPower = {};
  announcedAttributes = {};
}
void HeroController::userInfoReset() {
  look = {};
  activation.stop();  // the next player hasn't chosen this hero
}

// ---- which hero the player has ----

void HeroController::s2c_hero_look(const s2c::s2c_hero_look& m) {
  the<MainHeroData>().forget();  // the server sends all other data of the hero after this message
  setLook(m.look);
  offerChoice();
}
void HeroController::s2c_resel_hero_look(const s2c::s2c_resel_hero_look& m) {
  announcedPower = {};
  announcedAttributes = {};  // the attack of the new job must not be announced as a gain
  setLook(m.look);
}
void HeroController::setLook(i64 heroLook) {
  look = heroLook;
  const i64 job = heroLook / 10;
  const i64 sex = heroLook % 10;
  the<MainHeroData>().updateAll({ROLEATTRIB_JOB, ROLEATTRIB_SEX, ROLEATTRIB_LOOK}, {job, sex, heroLook});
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

/// Opens the choice of a hero if the player has none yet and may have one.
void HeroController::offerChoice() {
  if (look == 0 && TransportUtil::is_open_sys({SYS_HERO, 1})) the<ViewManager>().open("HeroSelectView");
}
void HeroController::activate(i64 heroLook) {
  constexpr double secondsOnTheWay = 3;
  look = {};  // otherwise a level gained meanwhile would open the choice again
  activation = after(secondsOnTheWay, [heroLook] { send<c2s::active_hero>(heroLook); });
}
void HeroController::reselect(i64 heroLook) { send<c2s::resel_hero>(heroLook); }

// ---- announcements of the hero's gains ----

void HeroController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (isLevel(e.key)) offerChoice();
}
void HeroController::onHero(const Event::HeroDataUpdate& e) {
  if (e.key != ROLEATTRIB_COMBAT_POWER) return;
  if (!announcedPower) announcedPower = e.value;  // the first value is no gain
  if (e.value > *announcedPower) powerSound();
  announcePowerSoon();
}
void HeroController::announcePower() {
  const i64 power = the<MainHeroData>().fight;
  const i64 old = announcedPower.value_or(power);
  announcedPower = power;
  the<TipController>().playerFightChange(power, old, OfHero);
}
void HeroController::onAttributes(const Event::AttributesChange& e) {
  if (e.hero) announceAttributesSoon();
}
void HeroController::announceAttributes() {
  const auto& hero = the<MainHeroData>();
  const auto old = std::exchange(announcedAttributes, hero.attributes);
  if (!old) return;
  std::vector<std::pair<std::string, i64>> gains;
  for (auto& entry : getTheAttrFormatTable(old->riseTo(hero.attributes), {.job = int(hero.job)})) {
    const std::string name = removeHtml(entry.name);
    gains.emplace_back("英雄" + name.substr(0, name.find("：")), i64(std::max(entry.low, entry.high)));
  }
  if (!gains.empty()) the<TipController>().playerAttrChange(std::move(gains), OfHero);
}
