/*
 * Draws the pages of mounts and wings: the ride with its worn pieces, its skins, the window that
 * adds up the attributes of all skins, and the notice of a new look. One class serves mounts and
 * wings alike; kind tells which ride and whose it is, and artOf() picks the pictures. Requests go
 * out through kind.ride().messages or as a message for a single piece. The skin page opens the
 * window of all attributes with the ride's number and the chosen skin's id.
 */
#include "core/data/language.h"
#include "core/ui/motion.h"
#include "core/ui/reddot.h"
#include "core/ui/sample.h"
#include "core/ui/stars.h"
#include "platform/draw/pictures.h"
#include "qngame/growth/Hero/Ride.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/Cells.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/StripDots.h"
#include "qngame/shared/growth/TierPicture.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/FittedArea.h"

namespace {
/// The pictures and item sources that differ between the pages of mounts and wings.
struct RideArt {
  // The %s in name takes the ride's stage and the one in emptyPlace the number of the place, so a
  // mount of stage 3 uses "jinjie_horsename3.png".
  std::string_view name, star, litStar, emptyPlace, allAttributes, allAttributesTitle;  // pictures
  // pieceSources serves both the button beside the material and a click on an empty place;
  // skinSources serves the skin page.
  i64 pieceSources, skinSources;
};
constexpr RideArt mountArt{.name = "jinjie_horsename%s.png",
                           .star = "jinjie_zm_n.png",
                           .litStar = "jinjie_zm_s.png",
                           .emptyPlace = "common_ride_eq%s.png",
                           .allAttributes = "jinjie_all_attr_icon1.png",
                           .allAttributesTitle = "ui/title/Allattrtitle1.png",
                           .pieceSources = 10253,
                           .skinSources = 10243};
constexpr RideArt wingArt{.name = "jinjie_wingname%s.png",
                          .star = "jinjie_ym_n.png",
                          .litStar = "jinjie_ym_s.png",
                          .emptyPlace = "common_wing_eq%s.png",
                          .allAttributes = "jinjie_all_attr_icon2.png",
                          .allAttributesTitle = "ui/title/Allattrtitle2.png",
                          .pieceSources = 10252,
                          .skinSources = 10244};
const RideArt& artOf(const RideKind& ride) { return ride.wing ? wingArt : mountArt; }

/// The page of a mount or wings: its level and the pieces that it wears.
class wingView : public GrowthPage<Ride> {
  struct Cell {
    W self, icon, shadow, lock, up, jia;
  };
  struct {
    W lab_title2, img_title, btn_uplevel, btn_add, level_lab, mode_name, fight_bg, star_bg, s_jjd_num, s_level_req, item_num_bg,
        s_full_level, s_showImg;
    AttributeRows curAtrrList, nextAtrrList;
    RowList<Cell, Ride::Place> subList;
  } ui = bound();

 public:
  wingView() {
    raisesBy(ui.btn_uplevel);
    const bool isHeroMount = kind.hero && !kind.ride().wing;  // the only one of these pages with titles
    ui.lab_title2->setVisible(isHeroMount);
    ui.img_title->setVisible(isHeroMount);
    ui.btn_add->clicked = [this] { showSourcesOf(ui.btn_add, kind.ride().material, artOf(kind.ride()).pieceSources); };
    ui.subList.onDraw([this](Cell& cell, const Ride::Place& place) { drawPlace(cell, place); });
    ui.subList.onClick([this](const Ride::Place& place) { touch(place); });
  }
  void jump(std::span<const i64> path) override {
    constexpr i64 guards = 99;
    // Only a path that begins with this number opens the window, and only on a hero's page. Other
    // paths, also empty ones, do nothing here.
    if (!path.empty() && path.front() == guards && kind.hero) open(Open::HeroJinjiSHView{kind.ride().wing});
  }

 private:
  void show(const Ride& now, const Step& step) override {
    const auto& art = artOf(kind.ride());
    const int job = int(characterOf(kind.hero).job);
    ui.fight_bg->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(step.attrId, job)});
    ui.curAtrrList.show(step.attrId, job);
    ui.nextAtrrList.show(step.nextAttrId, job);
    updataXingXing(ui.star_bg,
                   {.lit = now.star, .litPicture = std::string(art.litStar), .unlitPicture = std::string(art.star), .side = 40});
    ui.s_jjd_num->setText(text("%s：%s", getItemName(step.cost().itemtype), step.cost().text()));
    ui.s_level_req->setText(text("%s等级：%s", kind.ride().owner(), step.levelAsked().text({.own = true})));
    // At the top level there is nothing left to pay or reach, so these all give way to
    // s_full_level.
    for (W ofNextLevel : {ui.s_jjd_num, ui.btn_add, ui.s_level_req, ui.item_num_bg, ui.btn_uplevel, ui.star_bg})
      ofNextLevel->setVisible(!step.top);
    ui.s_full_level->setVisible(step.top);
    // Level 0 means that the ride isn't active yet, so its first raise is called an activation.
    ui.btn_uplevel->setText(step.level ? "升 级" : "激 活");
    ui.level_lab->setPictureName(text("common_jie_%s.png", now.stage));
    ui.level_lab->setText(text("%s阶", now.stage));
    ui.mode_name->setPictureName(textOf(art.name, now.stage));
    ui.mode_name->setText(text("%s%s", kind.ride().owner(), kind.ride().name()));
    ui.s_showImg->loop(int(showEffectOf(now.look)));
    ui.subList.show(now.places);
  }
  void raise(const Step&) override { kind.ride().messages.advance(); }

  void drawPlace(Cell& cell, const Ride::Place& place) {
    const bool open = place.opening.open;
    const bool worn = place.worn.item_type;
    // An offer counts only in an open place, so a closed one shows no plus, arrow or red dot even
    // if a fitting piece is at hand.
    const bool offered = open && place.offered.item_type;
    cell.icon->setVisible(worn);
    if (worn) addGloabItemToNode(cell.icon, place.worn, {.noEnable = true});
    cell.lock->setVisible(!open && !worn);  // an offer may have put on a piece before its place was opened
    cell.lock->setText(text("%s阶", place.opening.stage));
    // A place without a piece shows one of three things: the lock while it is closed, the plus if
    // a piece is offered, otherwise the shadow of the missing piece. A worn piece shows its icon,
    // with an arrow if another is offered.
    cell.shadow->setVisible(open && !worn && !offered);
    cell.shadow->lettering = textOf(artOf(kind.ride()).emptyPlace, place.place);
    cell.up->setVisible(offered && worn);
    cell.jia->setVisible(offered && !worn);
    constexpr int shiningPlus = 79169;
    cell.jia->loop(shiningPlus);
    cell.self->redDot = offered;
    if (offered && worn) runArrowAction(cell.up, {.x = 0, .y = 6});
  }
  void touch(const Ride::Place& place) {
    // The order of these cases matters. An offer comes first, so clicking a worn piece replaces it
    // when another is offered and shows its tip only otherwise. A worn piece comes before the
    // check for a closed place, since it can sit in one. What remains is an open, empty place
    // without an offer, which shows where pieces can be found.
    if (place.opening.open && place.offered.item_type)
      send<c2s::put_on_equip>(place.offered.item_id, i64(kind.ride().pieces), place.place);
    else if (place.worn.item_type)
      the<TipController>().showItemCommTips(place.worn);
    else if (!place.opening.open)
      the<TipController>().showTip(text("%s%s%s阶开启", kind.ride().owner(), kind.ride().name(), place.opening.stage));
    else
      showSources({ui.subList.rowOf(place)}, artOf(kind.ride()).pieceSources);
  }
};
const GrowthPages<wingView> ridePages;

constexpr AttributeRows::Colours skinColours{"#a7805d", "#e1e1e1"};
class ride_huan : public GrowthPage<RideSkins> {
  using Skin = RideSkins::Skin;
  struct {
    W lab_title2, btn_uplevel, btn_skin, btn_add, AllAttrBtn, img_access, mode_name, nameJie, spa_imag, s_showImg, fight_bg, item_num_bg,
        s_jjd_num, s_full_level, node_skill, skill_des2;
    AttributeRows curAtrrList, nextAtrrList;
    RowList<SkinCell, Skin> pgv_select;
  } ui = bound();

 public:
  ride_huan() {
    using Me = ride_huan;
    raisesBy(ui.btn_uplevel);
    onClick<&Me::wear>(ui.btn_skin);
    onClick<&Me::showMaterial>(ui.btn_add);
    onClick<&Me::showAll>(ui.AllAttrBtn);
    onClick<&Me::showWays>(ui.img_access);
    onClick<&Me::showSkill>(ui.node_skill);
    for (auto* list : {&ui.curAtrrList, &ui.nextAtrrList}) list->colours = skinColours;
    ui.lab_title2->setText(kind.ride().wing ? "幻羽升级" : "幻骑升级");
    ui.lab_title2->setVisible(kind.hero);
    ui.AllAttrBtn->lettering = std::string(artOf(kind.ride()).allAttributes);
    if (kind.ride().wing) ui.skill_des2->setText("升级幻羽属性100%叠加");
    // Only changes the choice; wearing and raising have their own buttons, which act on getStep().
    ui.pgv_select.onClick([this](const Skin& skin) { choose(skin.place); });
    ui.pgv_select.onDraw([this](SkinCell& row, const Skin& skin) {
      row.color->setVisible(skin.special);
      const auto own = text("skin_icon_%s.png", skin.pictures);
      const bool hasOwn = the<Pictures>().has(own);
      row.self->child("ownIcon").setPictureName(own);
      // A skin with an icon picture of its own needs no effect, so 0 clears it; this also removes
      // an effect that the row showed for another skin. Without such a picture the look itself
      // plays as the icon.
      row.icon->loop(hasOwn ? 0 : int(showEffectOf(skin.look)));
      row.show(skin, skin.shown, skin.place == getStep().place);
    });
    // The arrow dots depend on which part of the strip is in sight, so they follow each scroll.
    ui.pgv_select.onScroll([this] { showArrowDots(ui.pgv_select); });
  }

 private:
  void show(const RideSkins& now, const Skin& skin) override {
    const int job = int(characterOf(kind.hero).job);
    ui.pgv_select.show(now.steps);
    // Comes before the arrow dots, because it can move the strip.
    bringIntoSight(ui.pgv_select);
    showArrowDots(ui.pgv_select);
    ui.mode_name->setText(std::string(skin.name));
    ui.mode_name->lettering = text("skin_name_%s.png", skin.pictures);
    showSkinLevel(ui.nameJie, skin.level);
    ui.spa_imag->setVisible(skin.special);
    ui.s_showImg->loop(int(showEffectOf(skin.look)));
    // The attributes count once for each level: a skin worth 200 shows 600 at level 3 and 0 before
    // its activation. The list of current attributes takes the same factor.
    ui.fight_bg->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(skin.attrId, job) * skin.level});
    ui.curAtrrList.show(skin.attrId, job, double(skin.level));
    // Shows what levelAttrId holds, without the factor for the level.
    ui.nextAtrrList.show(skin.levelAttrId, job);
    // A skin of level 0 isn't active and can't be worn.
    ui.btn_skin->setVisible(skin.level > 0);
    ui.btn_skin->setText(skin.shown ? "取消幻化" : "幻化");
    ui.btn_uplevel->setVisible(!skin.top);
    ui.btn_uplevel->setText(skin.level ? "升级" : "激活");
    ui.s_full_level->setVisible(skin.top);
    for (W ofNextLevel : {ui.item_num_bg, ui.s_jjd_num, ui.btn_add}) ofNextLevel->setVisible(!skin.top);
    addGloabItemToNode(ui.item_num_bg, {.item_type = skin.cost().itemtype});
    ui.s_jjd_num->setText(skin.cost().text());
    // The text and the skill share this choice: a skin without a skill shows the text, one with a
    // skill shows the skill instead.
    ui.skill_des2->setVisible(skin.magic_type <= 0);
    ui.node_skill->setVisible(skin.magic_type > 0);
    // A skill of level 0 is drawn as level 1, so that the player can see what it will do; the
    // third argument tells whether the skin is active.
    ui.node_skill->own<widgetSkill>().updateSkill(skin.magic_type, std::max<i64>(skin.magic_level, 1), skin.level > 0, skillTitleOf(skin));
  }
  static std::string skillTitleOf(const Skin& skin) {
    // Without a skill there is no lookup, and the empty result leads to an empty title. The
    // skill's level is at least 1 here, as in the calls that show the skill.
    const auto row = skin.magic_type > 0 ? getMagicByLv(skin.magic_type, std::max<i64>(skin.magic_level, 1)) : Found<MagicTypeData>();
    if (!row) return "";
    // The skin's level decides between the two texts, but the number comes from the skill: an
    // active skin with a skill of level 2 reads "（2级）" in green.
    const auto state = skin.level ? Color::getGreenTxt(text("（%s级）", row->level)) : Color::getRedTxt("（未激活）");
    return Color::getColorTxt("#d17f2f", row->name) + state;
  }
  void raise(const Skin& skin) override { kind.ride().messages.raiseSkin(skin.id); }
  bool flashesFor(const Skin& skin) const override { return skin.isReady(); }  // the strip also marks skins that light no badge
  // Sending 0 instead of an id takes off the skin that is shown, so one button both puts on and
  // takes off.
  void wear() { kind.ride().messages.showSkin(getStep().shown ? 0 : getStep().id); }
  void showMaterial() { showSourcesOf(ui.btn_add, getStep().cost().itemtype, 10014); }
  void showWays() { showSources(ui.img_access, artOf(kind.ride()).skinSources); }
  void showAll() { open(Open::HeroAllAttrView{kind.no, getStep().id}); }
  void showSkill() {
    if (getStep().magic_type > 0) the<TipController>().showSkillTip(getStep().magic_type, std::max<i64>(getStep().magic_level, 1));
  }
};
const GrowthPages<ride_huan> skinPages;

/// The attributes of all skins of a ride together.
class HeroAllAttrView : public BaseView {
  struct {
    W title, figthBg;
    AttributeRows nextAtrrList;
  } ui = bound();
  // Has to stand after ui, because members are built in the order of their declaration and this
  // one takes a list from ui.
  FittedArea fitted{root(), *ui.nextAtrrList};

 public:
  HeroAllAttrView() { ui.nextAtrrList.colours = skinColours; }
  void updateView(const Open::HeroAllAttrView& how) {
    // how.ride must be the number of an entry in RideSkins::kinds; the skin page passes its own
    // kind.no.
    const auto kind = std::ranges::find(RideSkins::kinds, how.ride, [](auto& k) { return int(k.no); });
    const auto skins = RideSkins({myself(), kind->hero}, *kind).steps;
    const int job = int(characterOf(kind->hero).job);
    List ids;
    i64 power = 0;
    for (auto& skin : skins) {
      // Adds the skin's attributes once for each level, so skins A of level 2 and B of level 1
      // give A, A, B. An inactive skin adds nothing.
      ids.insert(ids.end(), size_t(skin.level), skin.attrId);
      // Weighs each skin as the list of ids does: with A worth 100 at level 2 and B worth 300 at
      // level 1, the total is 500.
      power += skin.level * fightCapacity(skin.attrId, job);
    }
    ui.title->lettering = std::string(artOf(kind->ride()).allAttributesTitle);
    ui.title->setText(kind->ride().wing ? "幻羽总属性" : "幻骑总属性");
    ui.figthBg->own<widgetFightValue>().updateFight({.showFightValue = power});
    constexpr double none = 0;  // shows each attribute with the value 0
    const auto chosen = std::ranges::find(skins, how.skin, &RideSkins::Skin::id);
    // No skin is active yet. The chosen skin, or the first one if its id isn't found, then lends
    // its attributes with zeros, so that the window isn't blank.
    if (ids.empty())
      ui.nextAtrrList.show((chosen == skins.end() ? skins.front() : *chosen).attrId, job, none);
    else
      ui.nextAtrrList.show(ids, job);
    // Runs after the list has its rows, since the area is fitted to them.
    fitted.fit(*ui.nextAtrrList);
  }
};
const View<HeroAllAttrView> allAttributes{{.style = Style::Prop}};

class ride_huanActive : public BaseView {
  struct {
    W title, name, description, s_showImg;
  } ui = bound();

 public:
  void updateView(const Open::ride_huanActive& how) {
    ui.title->setText(how.title);
    ui.name->setText(how.name);
    ui.name->lettering = how.nameImage;
    ui.description->setPictureName(how.description);
    // A look of 0 brings no figure, only the texts.
    if (how.look) addShowTimeAct(ui.s_showImg, how.look);
    // The notice closes itself after four seconds; opening it again while it is shown starts a new
    // wait.
    end = after(4, [this] { close(); });
  }

 private:
  Timer end;
};
const View<ride_huanActive> active{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample newLook{Open::ride_huanActive{.look = 30001, .name = "1阶"}};
}  // namespace
