#include "qngame/growth/LegendEquip/HotBloodSuit.h"
#include "qngame/growth/LegendEquip/Supreme.h"
#include "qngame/growth/LegendEquip/view/NextPiece.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/item/SuitTip.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The player's figure between the supreme pieces, and the chosen one with its price at the right.
class LegendRxView : public GrowthPage<Supreme> {
  struct Slot {
    W self, icon, select;
  };
  struct {
    W btnHC, btnSuit, img_fight_right, effectBg, effectNode, nextPiece;
    RowList<Slot, PieceStep> equip_items;
  } ui = bound();

 public:
  LegendRxView() {
    raisesBy(ui.btnHC);
    celebratesBy(Success::BurstAndBlow);
    ui.nextPiece->own<NextPiece>().priceLook.number = std::to_string;
    constexpr int glowBehindFigure = 79426;
    ui.effectBg->loop(ifPictured(glowBehindFigure));
    ui.btnSuit->clicked = [] { the<ViewManager>().open("RxSuitTipView"); };
    ui.equip_items.onClick([this](const PieceStep& piece) { choose(piece.place); });
    ui.equip_items.onDraw([this](Slot& slot, const PieceStep& piece) {
      addGloabItemToNode(slot.icon, piece.item, {.noEnable = true});
      slot.icon->grey = !piece.isWorn();
      slot.self->redDot = piece.isReady();
      const bool isChosen = piece.place == getStep().place;
      slot.select->setVisible(isChosen);
      slot.icon->scale = isChosen ? 1.1f : 1;
    });
  }

 private:
  void show(const Supreme& now, const PieceStep& piece) override {
    showFigure();
    ui.equip_items.show(now.steps);
    ui.nextPiece->own<NextPiece>().show(piece.made, piece, piece.isWorn() && !piece.top);
    ui.img_fight_right->own<widgetFightValue>().updateFight({.showFightValue = getFightFromItemType(piece.item.item_type), .hideBg = true});
    ui.btnHC->setVisible(!piece.top);
    ui.btnHC->setText(piece.isWorn() ? "合 成" : "前往获取");
  }
  void raise(const PieceStep& piece) override { sendPieceStep(piece, OfPlayer); }
  void refused(const PieceStep& piece) override {
    if (piece.isWorn()) return GrowthPage::refused(piece);
    constexpr i64 prizeDraw = 35000027;  // the page where players can win supreme pieces
    // While it is closed, the link would lead to another prize draw, which has no supreme pieces.
    if (TransportUtil::isOpenLink(prizeDraw))
      TransportUtil::jump(prizeDraw);
    else
      the<TipController>().showTip(text("%s尚未开启", TransportUtil::linkOf(prizeDraw)->name));
  }
  /// Shows the figure in the worn pieces. For an empty place, it wears the first piece, but wings and cape only from some server day
  /// on.
  void showFigure() {
    constexpr i64 hat = 11, shield = 12, dragonWings = 14, cape = 15;  // positions of the pieces that can be seen on the figure
    constexpr i64 wingsAndCapeFrom = 9;
    const bool hasAllSamples = myself().openDay() >= wingsAndCapeFrom;
    RoleShow figure = dressedInGodPieces(OfPlayer);
    figure.longwenId = roleShowOf(the<MainPlayData>().playerId).longwenId;
    figure.pf = LONGWEN_EFFECT;
    for (const i64 place : {hat, shield, dragonWings, cape}) {
      const bool hasSample = hasAllSamples || place == hat || place == shield;
      if (const auto worn = Grower{myself()}.worn(PACKAGE_TYPE_RXSZ, place))
        putOn(figure, worn->item_type);
      else if (hasSample)
        putOn(figure, getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, place, Supreme::firstLevel));
    }
    addRoleShowOnView(ui.effectNode, figure);
  }
};
const GrowthPages<LegendRxView> pages;

/// The suit of the six supreme pieces.
class RxSuitTipView : public BaseView {
  struct {
    W area, suits;
  } ui = bound();
  FittedArea fitted{root(), *ui.area};

 public:
  void updateView() {
    const auto worn = Grower{myself()}.worn(PACKAGE_TYPE_RXSZ, LegendEquipConst::RX_EQUIP_POS.front());
    constexpr Wearer everybody{};
    const i64 first = getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, LegendEquipConst::RX_EQUIP_POS.front(), Supreme::firstLevel, everybody);
    ui.suits->own<widgetSuitTip>().updateSuitInfo({.item_type = worn ? worn->item_type : first, .isDress = true});
    fitted.fit(*ui.suits);
  }
};
const View<RxSuitTipView> suit{{.style = Style::Prop}};
}  // namespace
