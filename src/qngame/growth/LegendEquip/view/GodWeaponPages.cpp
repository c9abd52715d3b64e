#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "core/ui/stars.h"
#include "qngame/growth/LegendEquip/GodWeapon.h"
#include "qngame/growth/LegendEquip/HotBloodSuit.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/growth/SkillRows.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/GiftPacks/messages.h"

namespace {
constexpr std::array<i64, 3> RXTuisongJumpId{93000005, 35000027, 8000001};  // the pack and the treasure hunts that have such pieces

/// The page that forges a god weapon or god armour, and raises it by stars.
class LegendSBView : public GrowthPage<GodWeapon> {
  struct Source {
    W icon, name;
  };
  struct {
    W btn_forging, getAccess, btnHelp, middleBtn, roleNode, img_eff, s_itembg, itemName, startbg, fightBG, reqConst1, reqConst2, tuisong,
        ggClose, btnSuit;
    AttributeRows attrList;
    SkillRows skillList;
    RowList<Source, i64> tuisongIcons;
  } ui = bound();

 public:
  LegendSBView() {
    raisesBy(ui.btn_forging);
    celebratesBy(Success::BurstAndBlow);
    setTextOutLine(ui.itemName);
    ui.attrList.colours = {"#aeaa8a", "#c8c6ba"};
    ui.btnHelp->setIntParam("help", kind.help);
    ui.getAccess->clicked = [this] { showPieceSources(); };
    ui.middleBtn->clicked = [this] { the<TipController>().showItemCommTips(getStep().item, {.hideboth = true}); };
    ui.ggClose->clicked = [this] { ui.tuisong->setVisible(false); };
    ui.tuisongIcons.onClick([](i64 link) { TransportUtil::jump(link); });
    ui.tuisongIcons.onDraw([](Source& source, i64 link) {
      source.icon->setPictureName(std::string(TransportUtil::linkOf(link)->icon));
      source.name->setText(std::string(TransportUtil::linkOf(link)->name));
      constexpr int shine = 79144;
      addEffect(source.icon, shine);
    });
    ui.tuisong->setVisible(false);
    ui.skillList.onClick([this](const SkillWords&) {
      if (!kind.hero) open(Open::LZLegendSkillView{});
    });
    ui.btnSuit->setVisible(!kind.hero);
    ui.btnSuit->clicked = [] { open(Open::ReXueEquipSuit{}); };
  }
  void updateView() {
    star.reset();  // so that the stars that the piece already has appear without a burst
    GrowthPage::updateView();
    recommend();
  }

 private:
  void show(const GodWeapon&, const GodWeapon::Piece& piece) override {
    const CharacterData& who = characterOf(kind.hero);
    showStars(piece);
    if (isForging && piece.isWorn()) {
      isForging = false;
      open(Open::ShowLZSZRoleView{.item_type = piece.item.item_type, .hero = kind.hero});
    }
    ui.itemName->setText(getItemName(piece.item.item_type));
    showLook(piece.item);
    addGloabItemToNode(ui.s_itembg, piece.item, {.noEnable = true});
    ui.attrList.show(piece.attrId, int(who.job));
    ui.skillList.show(piece.item.item_type, myself().package(kind.package));
    const i64 power = getFightFromItemType(piece.item.item_type, kind.hero, std::span(&piece.attrId, 1));
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = power, .hideBg = true});
    const Demand& material = piece.cost();
    const Demand& price = piece.price();
    ui.reqConst1->setText(material.need ? text("%s：%s", getItemName(material.itemtype), material.text()) : "");
    ui.reqConst2->setText(priceText(price, {.number = getFormatNum, .words = piece.isWorn() ? "#a7805d" : "#cca349"}));
    ui.btn_forging->setText(nameOfStep(piece));
    if (piece.top) ui.btn_forging->setEnabled(false);
    if (piece.isReady()) {  // the player lacks nothing
      recommendation.stop();
      ui.tuisong->setVisible(false);
    }
  }
  /// Shows the piece alone, by its effect. If the owner hasn't brought the pictures, shows somebody who wears it.
  void showLook(const Item& piece) {
    const i64 effect = effectOfWorn(piece.item_type, characterOf(kind.hero).sex);
    const bool hasOwnPictures = hasPictures(effect);
    ui.roleNode->setVisible(!hasOwnPictures);
    addRoleShowOnView(ui.roleNode, dressedInGodPieces(kind.hero));
    ui.img_eff->loop(0);  // ends the effect of the tier before
    if (hasOwnPictures) addEffect(ui.img_eff, effect, howWornPieceStands(kind.position));
  }
  static const char* nameOfStep(const GodWeapon::Piece& piece) {
    if (piece.top) return "已满级";
    if (!piece.isWorn()) return "铸 造";
    return piece.star == godStars ? "升 阶" : "升 星";
  }
  /// Draws the stars. If their number has changed while the page is open, new stars appear with a burst.
  void showStars(const GodWeapon::Piece& piece) {
    ui.startbg->setVisible(piece.isWorn());
    constexpr int burst = 79459;
    const bool changed = star && *star != piece.star;
    updataXingXing(ui.startbg, {.lit = piece.star,
                                .count = godStars,
                                .litPicture = "tl_start1.png",
                                .unlitPicture = "tl_start2.png",
                                .raisedEffect = changed ? burst : 0,
                                .side = 34,
                                .arc = 14});
    star = piece.star;
  }
  void raise(const GodWeapon::Piece& piece) override {
    isForging = !piece.isWorn();
    if (isForging) return sendPieceStep(piece, kind.hero);
    send<c2s::up_god_equip_star>(i64(kind.package), piece.item.item_id);
    const bool reachesNextTier = piece.star == godStars;
    if (reachesNextTier) the<TipController>().addBagAddItemCach(piece.made);  // shows the piece large once it has come
  }
  /// Whether the demand is for a VIP level. Only forging may need one, and its other demands are for items or an ordinary level.
  static bool isForVip(const Demand& demand, const GodWeapon::Piece& piece) {
    return !piece.isWorn() && !demand.itemtype && demand.levelText.empty();
  }
  void refused(const GodWeapon::Piece& piece) override {
    const auto lacking = std::ranges::find_if_not(piece.demands, &Demand::met);
    if (!isForVip(*lacking, piece)) return GrowthPage::refused(piece);
    the<TipController>().showConfirm(this, {.text = text("等级达到%sVIP%s</font>可锻造", "<font color = '#ff0000'>", lacking->need),
                                            .onFirst = [this] { TransportUtil::leave(getWindow(), TransportUtil::toRecharge); },
                                            .firstText = "前往升级",
                                            .secondText = "取 消"});
  }
  void showPieceSources() {
    constexpr i64 usualWays = 117;
    showSourcesOf(ui.getAccess, getStep().cost().itemtype, usualWays);
  }
  /// In the server's first days, shows where to find what is missing if the player can do nothing here.
  void recommend() {
    constexpr i64 lastDay = 10;
    List links;
    if (!kind.hero && !getStep().top && !getStep().isReady() && myself().openDay() <= lastDay)
      for (i64 link : RXTuisongJumpId)
        if (!isPackSoldOut(link, kind.position) && TransportUtil::isOpenLink(link)) links.push_back(link);
    ui.tuisongIcons.show(links);
    fitPanelTo(links.size());
    if (!links.empty()) recommendation = after(1, [this] { appear(ui.tuisong, 0.6, 100); });
  }
  /// Makes the panel of links as wide as it must be for that many.
  void fitPanelTo(size_t links) {
    constexpr float edge = 14, ofLink = 104, ofHeading = 150;
    const float width = std::max(ofHeading, float(links) * ofLink);
    ui.tuisong->setSize(width + 2 * edge, ui.tuisong->height);
    ui.tuisongIcons->setSize(width, ui.tuisongIcons->height);
    ui.ggClose->setPosition(width + 2 * edge - ui.ggClose->width - 6, ui.ggClose->y);
  }
  std::optional<i64> star;  // the number of stars that was shown last
  bool isForging = false;   // whether the server was asked to forge the piece
  Timer recommendation;     // shows the links of recommend() a moment after the page has opened
};
const GrowthPages<LegendSBView> pages;
}  // namespace
