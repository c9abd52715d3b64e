#include "core/ui/format.h"
#include "core/ui/view.h"
#include "platform/draw/pictures.h"
#include "qngame/growth/Hero/HeroController.h"
#include "qngame/screen/Enemies/PkController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Experience.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
/// Shows the portrait for this look, and returns whether there is one.
bool showPortrait(W holder, i64 look) {
  const std::string picture = getRoleIconPath(look);
  const bool isThere = the<Pictures>().has(picture);
  holder->setPictureName(isThere ? picture : "");
  return isThere;
}
/// The player and the hero at the upper left, with their levels and the player's life. A touch leads to their realms.
class HudRoleView : public BaseView {
  struct {
    W roleBtn, head, name, vip, hp, mp, level, fight, heroBtn, heroHead, heroName, heroLevel, heroLock, exp, pkBtn;
  } ui = bound();

 public:
  HudRoleView() {
    listen<&HudRoleView::onPlayer, &HudRoleView::onHero, &HudRoleView::onHud, &HudRoleView::onKilled, &HudRoleView::onRevived,
           &HudRoleView::onHeroThere, &HudRoleView::onMap, &HudRoleView::onFacts>();
    onClick<&HudRoleView::showRealm>(ui.roleBtn, 1);
    onClick<&HudRoleView::showRealm>(ui.heroBtn, 2);
    onClick<&HudRoleView::choosePkMode>(ui.pkBtn);
  }
  void updateView() {
    const auto& me = the<MainPlayData>();
    const bool hasPortrait = showPortrait(ui.head, me.look);
    showRole(ui.head, hasPortrait ? 0 : me.playerId);  // without a portrait, the figure stands in for it
    ui.name->setText(me.playerName);
    ui.vip->setText(me.vipLevel ? text("VIP%s", me.vipLevel) : "");
    ui.level->setText(getReqLevelStr(me.getAllLevel()));
    ui.fight->setText(text("战力 %s", getFormatNum2(me.fight)));
    showLife();
    const i64 needed = std::max<i64>(1, expToNextLevel(me.level));
    const i64 percent = i64(100 * double(me.exp) / double(needed));
    ui.exp->setProgress(double(me.exp), double(needed));
    ui.exp->setText(text("经验 %s%%", std::min<i64>(100, percent)));
    showHero();
    showPkMode();
  }

 private:
  static void showBar(W bar, i64 now, i64 most) {
    bar->setProgress(double(now), double(std::max<i64>(1, most)));
    bar->setText(text("%s/%s", getFormatNum(now), getFormatNum(most)));
  }
  void showLife() {
    const auto& me = the<MainPlayData>();
    showBar(ui.hp, me.getAttr(ROLEATTRIB_HP), me.getAttr(ROLEATTRIB_MAX_HP));
    showBar(ui.mp, me.getAttr(ROLEATTRIB_MP), me.getAttr(ROLEATTRIB_MAX_MP));
  }
  void showHero() {
    const auto& hero = the<MainHeroData>();
    ui.heroBtn->setVisible(hero.exists());
    showFight();
    const bool hasPortrait = showPortrait(ui.heroHead, hero.look);
    addModelInWidget(ui.heroHead, hasPortrait ? 0 : plainBody(hero.look));
    ui.heroName->setText(hero.playerName.empty() ? "英雄" : hero.playerName);
    ui.heroLevel->setText(getReqLevelStr(hero.getAllLevel()));
  }
  /// Shows beside the hero whether it fights or has fallen. The word stays for a moment after a fight, so that it doesn't flicker between
  /// two enemies.
  void showFight() {
    constexpr double stays = 3;
    ui.heroLock->setText(fallen ? "已阵亡" : "战斗中");
    const bool isNeeded = fallen || the<HeroController>().getTargetLockState() != 0;
    if (isNeeded) {
      afterFight.stop();
      ui.heroLock->setVisible(true);
    } else if (ui.heroLock->visible && !afterFight) {
      afterFight = after(stays, [this] { ui.heroLock->setVisible(false); });
    }
  }
  /// The hero counts as fallen until it is back on the map, even after its corpse is gone.
  void setFallen(i64 role, bool isFallen) {
    if (role != the<MainHeroData>().playerId || fallen == isFallen) return;
    fallen = isFallen;
    ui.heroLock->setVisible(isFallen);
    showFight();
  }
  void onKilled(const Event::Killed& e) { setFallen(e.role_id, true); }
  void onRevived(const Event::Revived& e) { setFallen(e.role_id, false); }
  void onHeroThere(const Event::AddHeroEntity& e) {
    const auto hero = the<SceneController>().getActorVo(e.role_id);
    setFallen(e.role_id, hero && hero->isDie());
  }
  void onMap(const Event::MapChange&) { setFallen(the<MainHeroData>().playerId, false); }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (isUsedUpInFights(e.key)) return showLife();
    updateView();
  }
  void onFacts(const Event::FactsChange&) { ui.name->setText(the<MainPlayData>().playerName); }  // the player may have changed their name
  void onHero(const Event::HeroDataUpdate& e) {
    if (!isUsedUpInFights(e.key)) showHero();  // the hero's life isn't shown here
  }
  void showPkMode() {
    ui.pkBtn->setText(std::string(PkConst::MODE_NAME(the<MainPlayData>().pkMode)));
    ui.pkBtn->setColour(the<PkController>().isPkIng() ? Color::RED : Color::WHITE);
    ui.pkBtn->flash(the<HudController>().pkBtnFlashes());
  }
  void choosePkMode() {
    the<PkController>().setAttackTimeSpace();  // the player has noticed the warning of an attack
    the<ViewManager>().open("HudPkModel");
  }
  void onHud(const Event::HudChange&) {
    showHero();
    showPkMode();
  }
  /// Opens the page of realms or, if that is still closed, the page of the character. page: 1 for the player's realm, 2 for the hero's.
  void showRealm(int page) {
    if (TransportUtil::is_open_sys(SYS_JINGJIE))
      TransportUtil::go(SYS_JINGJIE, page);
    else
      TransportUtil::go(SYS_ROLE, 1);
  }
  Timer afterFight;     // hides the word beside the hero if no new enemy comes
  bool fallen = false;  // whether the hero has fallen
};
const View<HudRoleView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace
