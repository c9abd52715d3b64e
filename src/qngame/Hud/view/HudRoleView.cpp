/*
 * Shows name, level, fight value, hit points and experience of the player, and a smaller block for
 * the hero. A player event redraws both blocks, a hero event the hero's alone. Touching either
 * block goes to the system bound to its button.
 */
#include "core/config.h"
#include "core/view.h"
#include "qngame/services/CharacterData.h"
#include "qngame/services/Cost.h"
#include "qngame/services/Events.h"
#include "qngame/services/TransportUtil.h"

namespace {
// With metemLevel 2 and level 80 this gives "2转80级"; with metemLevel 0 the first part is dropped,
// leaving "80级".
std::string levelOf(const CharacterData& who) {
  return who.metemLevel ? text("%s转%s级", who.metemLevel, who.level) : text("%s级", who.level);
}

struct LevelExpData {
  i64 level, exp;
};

/// The player's and the hero's state at the upper left; a touch leads to their windows.
class HudRoleView : public BaseView {
  struct {
    W roleBtn, head, name, vip, hp, level, fight, heroBtn, heroHead, heroName, heroLevel, exp;
  } ui = bound();

 public:
  HudRoleView() {
    listen<&HudRoleView::onPlayer, &HudRoleView::onHero>();
    onClick<&HudRoleView::go>(ui.roleBtn, SYS_LEGEND_EQUIP);
    onClick<&HudRoleView::go>(ui.heroBtn, SYS_HERO);
  }
  void updateView() {
    const auto& me = the<MainPlayData>();
    ui.head->setPictureName(text("main_head_%s.png", me.look));
    ui.head->setText(std::string(JOB_NAME(me.job)));
    ui.name->setText(me.playerName);
    ui.vip->setText(me.vipLevel ? text("VIP%s", me.vipLevel) : "");
    ui.level->setText(levelOf(me));
    ui.fight->setText(text("战力 %s", shortNumber(me.fight)));
    const i64 hp = me.getAttr(ROLEATTRIB_HP), most = me.getAttr(ROLEATTRIB_MAX_HP);
    ui.hp->value = float(hp);
    // The bar's maximum is at least 1, so it has a range even before the attributes arrive; the
    // text below still shows the real figure.
    ui.hp->maximum = float(std::max<i64>(1, most));
    ui.hp->setText(text("%s/%s", shortNumber(hp), shortNumber(most)));
    const auto need = table<LevelExpData>().find(me.level);
    // A level without a row in the table, or one whose row asks 0, also gets a maximum of 1.
    ui.exp->maximum = float(need ? std::max<i64>(1, need->exp) : 1);
    ui.exp->value = float(me.exp);
    showHero();
  }

 private:
  void showHero() {
    const auto& hero = the<MainHeroData>();
    // Level 0 means there is no hero to show, so the button is hidden; the fields are filled all
    // the same.
    ui.heroBtn->setVisible(hero.level > 0);
    ui.heroHead->setPictureName(text("main_head_%s.png", hero.look));
    ui.heroHead->setText("英");
    ui.heroName->setText(hero.playerName.empty() ? "英雄" : hero.playerName);
    ui.heroLevel->setText(levelOf(hero));
  }
  void onPlayer(const Event::PlayerDataUpdate&) { updateView(); }
  void onHero(const Event::HeroDataUpdate&) { showHero(); }
  // The system's number becomes the last part of the command text, the same form HudTopView uses
  // for its offers.
  void go(SysConfig system) { TransportUtil::split_event_by_str(text("@use,3,%s", int(system))); }
};
const View<HudRoleView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace
