#include "platform/draw/pictures.h"
#include "qngame/growth/Herohuanhuo/Footprint.h"
#include "qngame/growth/Herohuanhuo/HeroSkins.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/TierPicture.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Scene/GroundEffects.h"

namespace {
/// The page of the hero's or the player's skins: how they look in one, what its levels give, and which look is shown.
class HerohuanhuoView : public GrowthPage<HeroSkins> {
  using Skin = HeroSkins::Skin;
  struct Entry {
    W self, icon, ownIcon, footprint, name, state, select;
  };
  struct {
    W HeroNode, suit_pic_name, labSkinJie, ss_jie, fightBG, btnPutOn, cost_num, getPic, skillNode, uplevelTxt, des2, attributes;
    W trail, effect, desc, kills, gain;  // only for footprints: the prints in place of the figure, and what they give
    W cb_check, cb_check2;               // let them wear the skin's first or second look
    RowList<Entry, Skin> lv1;            // all skins
    AttributeRows lv2, lv3;              // what the skin gives at its level, and at the next one
  } ui = bound();
  static constexpr int firstLook = 1, secondLook = 2;

 public:
  HerohuanhuoView() {
    raisesBy(ui.btnPutOn);
    onClick<&HerohuanhuoView::toggleLook>(ui.cb_check, firstLook);
    onClick<&HerohuanhuoView::toggleLook>(ui.cb_check2, secondLook);
    onClick<&HerohuanhuoView::showWays>(ui.getPic);
    ui.lv1.onClick([this](const Skin& skin) { choose(skin.place); });
    ui.lv1.onDraw([this](Entry& row, const Skin& skin) {
      showIcon(row, skin);
      row.name->setText(std::string(skin.row->name()));
      row.state->setText(stateOf(skin));
      row.select->setVisible(skin.place == getStep().place);
      row.self->redDot = skin.isReady();
    });
  }
  void jump(std::span<const i64> path) override {
    if (!path.empty() && hasPlace(shown().steps, path[0])) choose(nth(shown().steps, path[0]).place);
  }

 private:
  /// Shows the owner's icon of the skin, or else a figure in it; a footprint shows its effect.
  void showIcon(Entry& row, const Skin& skin) const {
    const bool isFootprint = skin.kills.has_value();
    const std::string own = pictureOf("icon", skin);
    const bool hasOwn = !own.empty() && the<Pictures>().has(own);
    row.ownIcon->setPictureName(own);
    row.icon->setVisible(!isFootprint && !hasOwn);
    row.footprint->setVisible(isFootprint);
    for (W icon : {row.ownIcon, row.icon, row.footprint}) icon->grey = !skin.level;
    if (isFootprint)
      showFigure(row.footprint, {.effect = effectOf(skin), .scale = 2});
    else
      addRoleShowOnView(row.icon, figureIn(skin, skin.wornLook ? skin.wornLook : firstLook));
  }
  static std::string stateOf(const Skin& skin) {
    if (skin.wornLook) return "幻化中";
    if (!skin.level) return "未激活";
    return skin.kills ? "已激活" : text("%s级", skin.level);  // footprints have only one level
  }
  static i64 effectOf(const Skin& footprint) { return valueAt(footprint.row->look, 0); }
  /// The owner's picture of one of the hero's skins. The player's skins have none.
  std::string pictureOf(std::string_view what, const Skin& skin) const {
    return kind.hero ? text("huanhua_%s_%s.png", what, skin.place) : "";
  }
  /// In which look the large figure shows the skin: in the one that is worn now, even if it belongs to another skin.
  static i64 wornLookFor(const Skin& skin, const HeroSkins& now) {
    const auto worn = std::ranges::find_if(now.steps, [&](auto& other) { return other.wornLook && other.row->type == skin.row->type; });
    const bool hasLook = worn != now.steps.end() && worn->wornLook <= std::ssize(skin.row->look);
    return hasLook ? worn->wornLook : firstLook;
  }
  /// The hero or the player in that look of the skin.
  RoleShow figureIn(const Skin& skin, i64 look) const {
    const auto& who = characterOf(kind.hero);
    const i64 model = ShownSkin{skin.place, look}.model(kind.hero);
    if (kind.hero) return {.bodyId = model, .sex = who.sex, .job = who.job};
    RoleShow figure = roleShowOf(who.playerId);
    if (skin.row->type == SKIN_CLOTHES)
      figure.bodyId = lookForJob(model, who.job);
    else
      figure.weaponId = lookForJob(model, who.job);
    return figure;
  }
  void show(const HeroSkins& now, const Skin& skin) override {
    if (!skin.row) return ui.lv1.show({});
    ui.lv1.show(now.steps);
    bringIntoSight(ui.lv1);
    ui.suit_pic_name->setText(std::string(skin.row->name()));
    ui.suit_pic_name->lettering = pictureOf("name", skin);
    showSkinLevel(ui.labSkinJie, skin.level);
    constexpr std::string_view qualities[] = {"良品", "精品", "珍品", "极品", "神品", "绝品"};
    ui.ss_jie->setPictureName(text("common_icontag_s%s.png", skin.row->quality));
    ui.ss_jie->setText(std::string(nth(qualities, within(skin.row->quality, 1, std::ssize(qualities)))));
    for (const W only : {ui.trail, ui.effect}) only->setVisible(skin.kills.has_value());
    for (const W only : {ui.HeroNode, ui.attributes}) only->setVisible(!skin.kills);
    if (skin.kills)
      showFootprint(skin);
    else
      showCostume(now, skin);
    showNextLevel(skin);
    ui.cb_check->setText(skin.row->look.size() > 1 ? "外观一" : "幻化");
    showLook(ui.cb_check, skin, firstLook);
    showLook(ui.cb_check2, skin, secondLook);
    showSkill(skin);
  }
  void showSkill(const Skin& skin) {
    constexpr std::string_view colour = "#dd68ff";
    const i64 level = std::max<i64>(1, skin.level);
    const i64 type = skin.row->magic_type.value_or(0);
    const auto skill = type ? getMagicByLv(type, level) : Found<MagicTypeData>();
    const std::string title = skill ? Color::getColorTxt(colour, text("[%s]", skill->name)) : "";
    ui.skillNode->setVisible(type);
    ui.skillNode->own<widgetSkill>().updateSkill(type, level, skin.level > 0, title, colour);
    ui.uplevelTxt->setVisible(!type);  // shown in place of a skill if the skin has none
  }
  void showCostume(const HeroSkins& now, const Skin& skin) {
    const int job = int(characterOf(kind.hero).job);
    addRoleShowOnView(ui.HeroNode, figureIn(skin, wornLookFor(skin, now)));
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(skin.attrId, job)});
    const i64 current = skin.level ? skin.attrId : skin.nextAttrId;  // level 0 lists the attributes of level 1, each with the value 0
    ui.lv2.show(current, job, skin.level ? 1 : 0);
    ui.lv3.show(skin.nextAttrId, job);
    ui.uplevelTxt->setText(skin.top ? "已获得该外观的全部属性" : "提升等级可获得更多属性");
  }
  void showFootprint(const Skin& skin) {
    constexpr MapPoint walk[] = {{-70, 100}, {0, 0}, {70, -100}};
    if (std::exchange(walked, skin.place) != skin.place)  // each kill updates the page, but mustn't begin the prints anew
      addZuJiShowEffect(ui.trail, effectOf(skin), {std::begin(walk), std::end(walk)});
    const int job = int(the<MainPlayData>().job);
    const auto mark = getFootmarkDataConfig(skin.place, job);
    const Attributes gains = mark ? mark->gainsAfter(*skin.kills) : Attributes();
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(gains, job)});
    ui.desc->setText(mark ? std::string(mark->desc) : "");
    ui.kills->setText(mark ? text("已击杀 %s/%s", *skin.kills, mark->max_times) : "");
    ui.gain->setText(formatTheStrTabToStr(formatTheAttrTabToStrTab(getTheAttrFormatTable(gains, {.job = job}))));
    ui.uplevelTxt->setText(skin.level ? "不幻化时，击杀也会计入" : "激活后开始累计击杀");
  }
  /// Shows the price of the next level, and the button that buys it.
  void showNextLevel(const Skin& skin) {
    ui.des2->setVisible(skin.top);
    if (skin.top) {
      ui.cost_num->setText("");
      ui.btnPutOn->setText(skin.kills ? "已激活" : "已满级");
      ui.btnPutOn->setEnabled(false);
      return;
    }
    const Demand& price = kind.hero ? skin.cost() : skin.price();
    ui.cost_num->setText(text("%s%s %s", skin.level ? "消耗：" : "激活：", getItemName(price.itemtype), price.text()));
    ui.btnPutOn->setText(skin.level ? "升  级" : "激  活");
  }
  void showWays() {
    constexpr i64 usualWays = 10558;
    const auto* row = getStep().row;
    showSourcesOf(ui.getPic, row ? row->req_itemtype : 0, usualWays);  // an item for the hero's skins, money for the player's
  }
  /// Shows the box by which the player chooses one of the skin's looks.
  static void showLook(W box, const Skin& skin, i64 look) {
    box->setVisible(skin.level && std::ssize(skin.row->look) >= look);
    box->checked = skin.wornLook == look;
  }
  void raise(const Skin& skin) override { sendFor<c2s::up_skin, c2s::up_hero_skin>(kind.hero, skin.place); }
  void toggleLook(int look) {
    sendFor<c2s::set_cur_skin, c2s::set_cur_hero_skin>(kind.hero, getStep().place, i64(look), getStep().wornLook != look);
  }
  i64 walked = 0;  // the footprint that ui.trail shows
};
const GrowthPages<HerohuanhuoView> pages;
}  // namespace
