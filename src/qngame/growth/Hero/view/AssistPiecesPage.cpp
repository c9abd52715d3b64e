#include "core/data/language.h"
#include "core/ui/reddot.h"
#include "qngame/growth/Hero/AssistPieces.h"
#include "qngame/shared/growth/Cells.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
class mount_synthesis : public GrowthPage<AssistPieces> {
  using Piece = AssistPieces::Piece;
  struct Box {
    W self, icon, labname;
  };
  struct {
    W tips, btnFusion, getAccess, btnCombo, rlab1, labnum, lab_noEquip;
    Box equipBox, equipBox1, equipBox2;
    RowList<PieceCell, Piece> lv_list;
  } ui = bound();

 public:
  mount_synthesis() {
    raisesBy(ui.btnFusion);
    onClick<&mount_synthesis::showHelp>(ui.tips);
    onClick<&mount_synthesis::showWays>(ui.getAccess);
    setUpComboSet();
    ui.lv_list.onClick([this](const Piece& piece) { choose(piece.place); });
    ui.lv_list.onDraw([this](PieceCell& cell, const Piece& piece) {
      cell.show(piece, piece.place == getStep().place);
      const bool hasLevels = kind.ride;  // the page of the combo set shows none
      cell.self->child("lab_lv").setText(hasLevels ? text("lv.%s", getEquipLevelByItemType(piece.made)) : "");
    });
  }

 private:
  /// The page of the combo set has a button for the window where pieces of the set can be made, and celebrates like the other pages of its
  /// window.
  void setUpComboSet() {
    constexpr i64 comboSet = 100051545;
    ui.btnCombo->setVisible(!kind.ride);
    if (kind.ride) return;
    celebratesBy(Success::BurstAndBlow);
    ui.btnCombo->clicked = [] { the<ViewManager>().open("CombineEquipView"); };
    the<RedDotManager>().bandRedDot(comboSet, ui.btnCombo);
  }
  static void fill(Box& box, i64 item_type, bool isNeeded = true) {
    box.self->setVisible(isNeeded && item_type);
    addGloabItemToNode(box.icon, {.item_type = item_type});
    box.labname->setText(item_type ? getItemNameTxt(item_type) : "");
  }
  /// What the piece needs besides its material.
  std::string otherNeedsOf(const Piece& piece) const {
    std::string needs;
    if (piece.price().need) needs += priceText(piece.price(), {.number = getFormatNum}) + "<br/>";
    const bool isOpened = piece.isWorn() && piece.isOpen;  // then only the level of the next step is still required
    if (!isOpened && !piece.opens.empty())
      needs += text("等级需求：%s", piece.isOpen ? Color::getGreenTxt(piece.opens) : Color::getRedTxt(piece.opens));
    const bool isOfComboSet = !kind.ride;  // then `opens` already names the level
    if (piece.levelAsked().need && (isOpened || !isOfComboSet)) needs += (isOpened ? "等级需求：" : "　") + piece.levelAsked().text();
    return needs;
  }
  void show(const AssistPieces& now, const Piece& piece) override {
    const bool hasPieces = piece.made != 0;  // without any piece to make or raise, the only step of the page makes nothing
    ui.lab_noEquip->setVisible(!hasPieces);
    ui.lab_noEquip->setText(now.full ? "已穿戴满级合击套装" : "尚未穿戴可提升的装备");
    ui.lv_list.show(hasPieces ? now.steps : std::vector<Piece>());
    bringIntoSight(ui.lv_list);
    fill(ui.equipBox, piece.made);
    fill(ui.equipBox1, piece.item.item_type, piece.isWorn() && !piece.top);
    fill(ui.equipBox2, piece.cost().itemtype, !piece.top);
    ui.labnum->setText(piece.top ? "" : piece.cost().text());
    ui.rlab1->setText(otherNeedsOf(piece));
    ui.rlab1->setVisible(hasPieces && !piece.top);
    ui.btnFusion->setVisible(hasPieces);
    ui.btnFusion->setText(piece.top ? "已满级" : "合 成");
    if (piece.top) ui.btnFusion->setEnabled(false);
  }
  /// The page leaves it to the server to judge the yuanbao: if nothing else is missing, it sends the request all the same.
  void refused(const Piece& piece) override {
    for (auto& d : piece.demands)
      if (!d.met() && d.itemtype != YuanBao) return refuse(d.refusal);
    raise(piece);
  }
  void raise(const Piece& piece) override { sendPieceStep(piece, kind.hero); }
  void showHelp() { the<TipController>().showTextTips(lang(kind.help)); }
  void showWays() { showSourcesOf(ui.getAccess, getStep().cost().itemtype, kind.sources); }
};
const GrowthPages<mount_synthesis> pages;
}  // namespace
