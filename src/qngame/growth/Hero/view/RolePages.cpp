/*
 * Builds the windows of the player and the hero: the page with main attributes and equipment, the
 * list of all attributes, the notice of a new hero and the tabs. RolePageChild serves both
 * characters; a flag fixed at construction chooses its data, links and events. Attribute rows hold
 * pointers to AttributeLine and work out their texts when drawn, so new values need only a redraw.
 * HeroController keeps which equipment page is chosen, and closing the page resets it.
 */
#include "core/data/language.h"
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "platform/draw/pictures.h"
#include "qngame/growth/Hero/AttributeLines.h"
#include "qngame/growth/Hero/HeroController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct AttributeCell {
  W attrType1, attrValue1, pro;
};
// Has one more text than AttributeCell, attrType2, which the page of all attributes fills itself
// after the shared draw().
struct WideCell {
  W attrType1, attrType2, attrValue1, pro;
};
std::string barPicture(std::string_view label) {
  // "内" wins over "魔": a label with "内" asks for picture 3, one with only "魔" for 2, all others
  // for 1. The plain bars below stand in when that picture doesn't exist.
  const bool magic = label.find("魔") != label.npos, force = label.find("内") != label.npos;
  const std::string owners = text("role_pro_%s.png", force ? 3 : magic ? 2 : 1);
  if (the<Pictures>().has(owners)) return owners;
  return magic ? "mp.png" : "hp.png";  // a blue bar for magic, a red one for life
}
// Works for each cell type that has these three widgets, which is why both lists can use it.
template <class Cell> void draw(Cell& row, const AttributeShow& line) {
  row.attrType1->setText(line.label);
  row.attrValue1->setText(line.text);
  row.pro->setVisible(line.maximum > 0);
  // An attribute without a maximum has no bar. Leaving here also keeps setProgress from getting a
  // maximum of 0.
  if (line.maximum <= 0) return;
  row.pro->setPictureName(barPicture(line.label));
  row.pro->setProgress(line.value, line.maximum);
}

/// The page of the player or the hero, with their attributes and worn pieces.
class RolePageChild : public BaseView {
  struct {
    W btn_attr_more, getBtn, btnChangeJob, btnReselect, job, level, guidName, zhandouliLab;
    RowList<AttributeCell, const AttributeLine*> s_pageView;
  } ui = bound();
  const bool hero;
  // A reference, not a copy, so each redraw reads the character's present values.
  const CharacterData& who;

 public:
  explicit RolePageChild(bool hero) : hero(hero), who(characterOf(hero)) {
    using Me = RolePageChild;
    listen<&Me::onPlayer, &Me::onHero, &Me::onPage, &Me::onAttributes>();
    onClick<&Me::showAll>(ui.btn_attr_more);
    onClick<&Me::showBag>(ui.getBtn);
    onClick<&Me::changeJob>(ui.btnChangeJob);
    onClick<&Me::reselect>(ui.btnReselect);
    ui.btnReselect->setVisible(hero);
    the<RedDotManager>().bandRedDot(hero ? 100181100 : 100035100, ui.btnChangeJob);
    ui.s_pageView.onDraw([this](AttributeCell& row, const AttributeLine* line) { draw(row, line->of(who)); });
  }
  void updateView() {
    std::vector<const AttributeLine*> lines;
    constexpr size_t basic = 6;  // the page shows the first six attributes, and three more
    // Relies on all() having at least six lines, with the basic ones first. The list keeps their
    // addresses, so the lines must outlive it.
    for (size_t i = 0; i < basic; ++i) lines.push_back(&AttributeLine::all()[i]);
    for (auto key : {"boss_holy_atk", "suck_rate", "lucky"}) lines.push_back(&AttributeLine::of(key));
    ui.s_pageView.show(lines);
    showWho();
    changeTheViewIndex();
  }
  // The index isn't needed, because the chosen page is read from HeroController.
  void changPageIndex(i64) override { changeTheViewIndex(); }
  // The next opening then starts with the normal equipment again.
  void onClose() override { the<HeroController>().setEquipPageSelect(HeroController::NormalPage); }

 private:
  void showWho() {
    ui.job->setText(std::string(JOB_NAME(who.job)));
    // A character without a metemLevel shows only the level: "80级" instead of "[2转]80级".
    ui.level->setText(who.metemLevel ? text("[%s转]%s级", who.metemLevel, who.level) : text("%s级", who.level));
    ui.zhandouliLab->setText(std::to_string(who.fight));
    const Written guild = ask(Ask::getGuildName{});
    ui.guidName->setText(guild.empty() ? "无" : guild);
    showWay(ui.btnChangeJob, wayToClassChange());
  }
  /// Shows the page of equipment that is chosen now, and hides the other one.
  void changeTheViewIndex() {
    constexpr std::string_view pages[2][2] = {{"RoleNormalEquipPage", "RoleLegendEquipPage"},
                                              {"HeroNormalEquipPage", "HeroLegendEquipPage"}};
    // The selection counts from 1 and the table from 0. Selection 1 gives shown 0, the normal
    // page, and other 1; selection 2 gives the reverse. Any further page would need a new way to
    // find the one to hide.
    const int shown = the<HeroController>().getEquipPageSelect() - 1;
    const int other = 1 - shown;
    the<ViewManager>().hide(pages[hero][other]);
    the<ViewManager>().open(pages[hero][shown], this);
  }
  void onPage(const Event::HeroPageChange&) { changeTheViewIndex(); }
  void onPlayer(const Event::PlayerDataUpdate&) { refresh(OfPlayer); }
  void onHero(const Event::HeroDataUpdate&) { refresh(OfHero); }
  void onAttributes(const Event::AttributesChange& e) { refresh(e.hero); }
  void refresh(bool ofHero) {
    // The player's page and the hero's page both hear all these events, and each skips those about
    // the other character.
    if (ofHero != hero) return;
    showWho();
    ui.s_pageView.redraw();
  }
  void showAll() { open(Open::HeroAttrView{hero}); }
  void showBag() {
    // Asks first whether that page of the bag is open to the player; if not, the click does
    // nothing here.
    if (TransportUtil::is_open_sys({SYS_BAG, 3}))
      TransportUtil::leave(getWindow(), TransportUtil::wayTo(SYS_BAG, 3));  // page 3 of the bag shows the items
  }
  std::string wayToClassChange() const {
    // Both the button's state and its click use this way, so they can't point to different places.
    return hero ? TransportUtil::wayTo(SYS_CHANGE_JOB, 1, 2) : TransportUtil::wayTo(SYS_CHANGE_JOB, 2);
  }
  void changeJob() { TransportUtil::leave(getWindow(), wayToClassChange()); }
  void reselect() { the<ViewManager>().open("HeroReSelectView"); }
};
// Both pages share one layout and differ in the flag. The tabs below find them by these names, so
// a changed name must be changed there too.
const View<RolePageChild, OfPlayer> rolePage{{.name = "RolePageView", .layout = "RolePageChild"}};
const View<RolePageChild, OfHero> heroPage{{.name = "HeroPageView", .layout = "RolePageChild"}};

/// All attributes of a character, on several pages.
class HeroAttrView : public BaseView {
  struct {
    W tipsBtn, btnLast, btnNext;
    RowList<WideCell, const AttributeLine*> s_pageView;
  } ui = bound();
  bool hero = true;

 public:
  HeroAttrView() {
    listen<&HeroAttrView::onFacts>();
    constexpr int help = 61;
    ui.tipsBtn->clicked = [] { the<TipController>().showTextTips(lang(help)); };
    ui.s_pageView.onDraw([this](WideCell& row, const AttributeLine* line) {
      const AttributeShow shown = line->of(characterOf(hero));
      draw(row, shown);
      row.attrType2->setText(shown.second);
    });
  }
  void updateView(const Open::HeroAttrView& how) {
    // The row drawing reads this flag, so it is set before the list is shown.
    hero = how.hero;
    std::vector<const AttributeLine*> lines;
    for (auto& line : AttributeLine::all()) lines.push_back(&line);
    ui.s_pageView.show(std::move(lines));
    // The view may be opened again, for the other character too, and then begins at the first
    // page.
    ui.s_pageView.scrollTo(0);
    bindPageButtons(ui.s_pageView, ui.btnLast, ui.btnNext, AtEnds::Hide);
  }

 private:
  void onFacts(const Event::FactsChange&) { ui.s_pageView.redraw(); }
};
const View<HeroAttrView> attributes{{.style = Style::Prop}};

/// Shows the player's new hero.
class HeroActTips : public BaseView {
  struct {
    W job, s_model;
  } ui = bound();

 public:
  void updateView() {
    const i64 look = the<HeroController>().getHeroLook();
    // The look holds job and sex in one number: 32 stands for job 3 and sex 2.
    const i64 job = look / 10;
    const i64 sex = look % 10;
    ui.job->setPictureName(text("hero_name_%s.png", job));
    ui.job->setText(std::string(JOB_NAME(job)));
    const i64 festive = 1002000 + sex;  // a body that only heroes have
    // If the festive body has no pictures, the plain body of the same look is used. A look of 0
    // passes body 0 below, whichever was found here.
    const i64 body = hasPictures(showEffectOf(festive)) ? festive : plainBody(look);
    addRoleShowOnView(ui.s_model, {.bodyId = look ? body : 0, .sex = sex});
  }
};
const View<HeroActTips> tips{{.style = Style::Prop}};

/// If a link in another window has led here, closing this window opens the other one again, unless the player has turned the page.
class HeroBaseView : public TabView {
 public:
  HeroBaseView() {
    root().child("closeBtn").clicked = [this] {
      close();
      the<TipController>().openBackWin();  // if a link in another window has led here: back to that window
    };
  }

 private:
  void onChangePage(i64, BaseView&) override { the<TipController>().clearBackWin(); }
};

// clang-format off
const TabWindow windows[] = {
    {{.name = "RoleBaseView", .sys_id = {SYS_ROLE}, .red_dot = 101010000}, Frame::Window, "角    色", {
        {"角色", "RolePageView"},
        {.title = "转生", .view = "RoleMetemView", .red_dot = 101013000, .numbers = {3}},
        {.title = "装扮", .view = "RoleSkinView", .red_dot = 101014000, .sys_id = {SYS_ROLE, 4}, .numbers = {4}}}},
    {{.name = "HeroBaseView", .sys_id = {SYS_HERO}, .red_dot = 100180000}, Frame::Window, "英    雄", {
        {"英雄", "HeroPageView", 100181000},
        {"经脉", "MeridianView", 100184000, {66, 2}},
        {"转生", "HeroMetemView", 100183000, {66, 3}},
        {"境界", "HeroRealmView", 100187000},
        {"幻化", "HerohuanhuoView", 100188000, {66, 5}}}, madeOf<HeroBaseView>},
};
// clang-format on
}  // namespace
