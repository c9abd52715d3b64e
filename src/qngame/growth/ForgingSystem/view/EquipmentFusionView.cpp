/*
 * Fuses a piece of equipment with copies of itself and keeps a sensible choice in the list
 * afterwards. show() draws the chosen piece, one copy, the result and the price. raise() sends the
 * request and notes the place and list number of the piece. When FusionDone arrives, onFused()
 * uses these two values to choose a neighbour if the piece has left the list, and then to show the
 * worn result. Without an earlier raise(), onFused() does nothing.
 */
#include "core/data/language.h"
#include "qngame/growth/ForgingSystem/Fusion.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"

namespace {
constexpr int help = 490;

class EquipmentFusionView : public GrowthPage<Fusion> {
  struct PieceRow {
    W self, icon, name, select;
  };
  struct {
    W pieces, nothing, lab4, equipItem1, fusionName1, equipItem2, fusionName2, equipItem, fusionName, needNum, imgT, btnFusion, btnHelp;
    RowList<PieceRow, Fusion::Piece> equipList;
  } ui = bound();

 public:
  EquipmentFusionView() {
    listen<&EquipmentFusionView::onFused>();
    raisesBy(ui.btnFusion);
    ui.btnHelp->clicked = [] { the<TipController>().showTextTips(lang(help)); };
    ui.equipList.onClick([this](const Fusion::Piece& piece) { choose(piece.place); });
    ui.equipList.onDraw([this](PieceRow& row, const Fusion::Piece& piece) {
      addGloabItemToNode(row.icon, piece.item, {.noEnable = true, .not_showJob = true});
      row.name->setText(nameOf(piece.item));
      row.select->setVisible(piece.place == getStep().place);
      row.self->redDot = piece.isReady();
    });
  }

 private:
  static std::string nameOf(const Item& item) { return the<BagController>().getEquipNameByItemData(item); }
  void show(const Fusion& now, const Fusion::Piece& piece) override {
    // Place 0 means that there is no piece to fuse. The page then shows just the notice and
    // returns before it reads the other fields of the piece.
    const bool isAnyFusable = piece.place;
    ui.pieces->setVisible(isAnyFusable);
    ui.nothing->setVisible(!isAnyFusable);
    ui.lab4->setText(now.hasFinished ? "可融合的装备都已融合至最高级" : "暂无可融合装备\n二转及以上的装备可以融合");
    if (!isAnyFusable) return;
    ui.equipList.show(now.steps);
    bringIntoSight(ui.equipList);
    const CellOptions plain{.not_showJob = true, .bgPath = ""};
    Item copy{.item_type = piece.copyType};
    // A copy may have another item type than the piece itself, and this difference alone marks the
    // case.
    const bool isDragonSlayer = piece.copyType != piece.item.item_type;
    if (isDragonSlayer) copy.exdata.set(ITEM_FIELD_DATA_DRAGON_EQUIP, piece.copyType);  // puts 屠龙 before the name in the copy's tip
    addGloabItemToNode(ui.equipItem1, piece.item, plain);
    addGloabItemToNode(ui.equipItem2, copy, plain);
    addGloabItemToNode(ui.equipItem, piece.fused(), plain);
    ui.fusionName1->setText(nameOf(piece.item));
    ui.fusionName2->setText(getItemName(piece.copyType));
    ui.fusionName->setText(nameOf(piece.fused()));
    ui.needNum->setText(piece.cost().text({.enough = "#3ce50e", .number = std::to_string}));
    ui.imgT->setPictureName(piece.isReady() ? "duanzhao_img1.png" : "duanzhao_img4.png");
    ui.imgT->setText(piece.isReady() ? "可以融合" : "材料不足");
    ui.btnFusion->grey = !piece.isReady();
  }
  void raise(const Fusion::Piece& piece) override {
    List copies = piece.copies;
    // Sends just what the price asks: with 3 copies held and a need of 1, the first one goes. With
    // fewer copies than needed, resize() would pad the list with default values, so the price has
    // to be met here.
    copies.resize(size_t(piece.cost().need));
    send<c2s::item_merge>(piece.item.item_id, copies);
    askedPlace = piece.place;
    // Has to be taken before the answer, because the fused piece may be missing from the list by
    // then.
    askedNumber = std::ranges::find(shown().steps, piece.place, &Step::place) - shown().steps.begin();
  }
  /// Once a piece can't be fused any more, it leaves the list. Then the one that takes its number there is chosen.
  void moveOnIfGone() {
    const auto& left = Fusion({myself(), kind.hero}, kind).steps;
    const bool isGone = !left.empty() && std::ranges::find(left, askedPlace, &Step::place) == left.end();
    // The bound keeps the number inside the shorter list. If number 3 of 4 pieces leaves, 3
    // remain, and min(3, 2) chooses the new last one.
    if (isGone) choose(left[size_t(std::min(askedNumber, std::ssize(left) - 1))].place);
  }
  void onFused(const Event::FusionDone&) {
    if (!askedPlace || !isShow()) return;
    moveOnIfGone();
    // Read after the fusion, so the tip shows the piece as it has become. An empty place gives no
    // tip.
    const auto worn = the<BagController>().getHasWearEquipByPos(askedPlace, kind.worn);
    if (worn) the<changeTipController>().showTipView({.kind = ChangeTip::Raised, .item = *worn, .btnTxt = "确定"});
  }
  i64 askedPlace = 0, askedNumber = 0;  // the place of the piece in the last request, and its number in the list, from 0
};
const GrowthPages<EquipmentFusionView> pages;
}  // namespace
