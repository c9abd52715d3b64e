/*
 * Builds two pages of a tabbed window: one makes or raises the weapon of a place, the other
 * refines the worn weapons. Both follow the same cycle. The constructor wires the buttons and the
 * list, a click on a row chooses its place, show() fills the page from the craft's state and the
 * chosen step, and raise() sends the request for that step. While drawing, a row compares its
 * place with getStep() to mark the chosen one.
 */
#include "core/ui/stars.h"
#include "core/ui/tabs.h"
#include "qngame/growth/Fabao/Fabao.h"
#include "qngame/growth/Fabao/FabaoController.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
constexpr i64 sources = 10558;
// Serves the lists of both pages, so a change here touches both. On the first page lab_level is a
// note for places without a weapon, on the second it gives the refining level.
struct PieceRow {
  W itemicon, itemname, lab_level, select;
};

/// Makes a magic weapon for an empty place, and raises the worn ones.
class FabaoEquipeView : public GrowthPage<FabaoCraft> {
  struct {
    W equipBox, labname, material, equipBox2, labnum, btnFusion, rlab1, getAccess, btnAll;
    RowList<PieceRow, PieceStep> eqlist;
  } ui = bound();

 public:
  FabaoEquipeView() {
    raisesBy(ui.btnFusion);
    celebratesBy(Success::BurstAndBlow);
    ui.getAccess->clicked = [this] { showSources(ui.getAccess, sources); };
    ui.btnAll->clicked = [] { open(Open::FabaoView{}); };
    ui.eqlist.onClick([this](const PieceStep& piece) { choose(piece.place); });
    ui.eqlist.onDraw([this](PieceRow& row, const PieceStep& piece) {
      addGloabItemToNode(row.itemicon, piece.item, {.noEnable = true});
      row.itemicon->grey = !piece.isWorn();
      row.itemicon->redDot = piece.isReady();
      row.itemname->setText(getItemNameTxt(piece.item.item_type));
      row.lab_level->setText(piece.isWorn() ? "" : "未获得");
      row.select->setVisible(piece.place == getStep().place);
    });
  }

 private:
  void show(const FabaoCraft& now, const PieceStep& piece) override {
    ui.eqlist.show(now.steps);
    // The refining level is looked up by place, not by weapon, so the preview of piece.made gets
    // the icon that fits the present level of that place.
    const i64 refined = the<FabaoController>().getJinglanLevel(piece.place, the<MainPlayData>().playerId);
    addGloabItemToNode(ui.equipBox, {.item_type = piece.made}, {.icon = FabaoController::getIcon(piece.made, refined)});
    ui.labname->setText(getItemNameTxt(piece.made));
    for (W part : {ui.material, ui.equipBox2}) part->setVisible(!piece.top);
    addGloabItemToNode(ui.equipBox2, {.item_type = piece.cost().itemtype});
    ui.labnum->setText(piece.cost().text());
    // Stands in for a price whose need is 0, so that priceText() still gets a currency to name.
    // Only a step at its top leaves the label blank.
    const Demand free{.itemtype = YuanBao};
    ui.rlab1->setText(piece.top ? "" : priceText(piece.price().need ? piece.price() : free));
    ui.btnFusion->setEnabled(!piece.top);
    ui.btnFusion->setText(piece.top ? "已满级" : "合 成");
  }
  void raise(const PieceStep& piece) override { sendPieceStep(piece, OfPlayer); }
};
const GrowthPages<FabaoEquipeView> craft;

class FabaoJinglanView : public GrowthPage<FabaoRefining> {
  struct {
    W lab_noEquipe, chosen, equipBox, btnFusion, rlab1, stars, effectbg, lab_attr1, arrow, lab_attr2, labuptp, getAccess;
    RowList<PieceRow, FabaoRefining::Piece> eqlist;
  } ui = bound();

 public:
  FabaoJinglanView() {
    raisesBy(ui.btnFusion);
    ui.getAccess->clicked = [this] { showSources(ui.getAccess, sources); };
    ui.eqlist.onClick([this](const FabaoRefining::Piece& piece) { choose(piece.place); });
    ui.eqlist.onDraw([this](PieceRow& row, const FabaoRefining::Piece& piece) {
      addGloabItemToNode(row.itemicon, piece.item, {.noEnable = true});
      row.itemicon->redDot = piece.isReady();
      row.itemname->setText(getItemNameTxt(piece.item.item_type));
      row.lab_level->setText(getlevelstr(piece.level));
      row.select->setVisible(piece.place == getStep().place);
    });
  }

 private:
  void show(const FabaoRefining& now, const FabaoRefining::Piece& piece) override {
    // A place of 0 means that no weapon is worn, since there is then nothing to choose. The rest
    // of the method still runs with that piece.
    const bool isAnyWorn = piece.place;
    ui.lab_noEquipe->setVisible(!isAnyWorn);
    ui.chosen->setVisible(isAnyWorn);
    // Without a worn weapon the list gets no rows at all, rather than a row for a piece that has
    // no place.
    ui.eqlist.show(isAnyWorn ? now.steps : std::vector<FabaoRefining::Piece>());
    // Captures a copy of the item, because the click comes after show() has returned and the
    // reference to the piece may be gone by then.
    const auto showTip = [item = piece.item] { the<TipController>().showItemCommTips(item, {.hideboth = true}); };
    addGloabItemToNode(ui.equipBox, piece.item, {.hideLv = true, .hidItemEffect = true, .bgPath = "", .onClickFunc = showTip});
    showGrade(FabaoGrade::of(piece.level));
    showAttributes(piece);
    ui.rlab1->setText(piece.cost().need ? "消耗：" + piece.cost().text({.name = getItemName(piece.cost().itemtype)}) : "");
    ui.btnFusion->setEnabled(!piece.top);
    ui.btnFusion->setText(piece.top ? "已满级" : "精 炼");
  }
  // Stars that are not yet lit keep the lit picture of the grade before. At grade 2 with 3 stars,
  // three show fabao_fw1 and the others fabao_fw4, which was the lit one at grade 1. Only grade 0
  // has grey stars. A new row must continue this chain.
  void showGrade(const FabaoGrade& now) {
    struct Look {
      const char *litStar, *unlitStar;
      int glow;
    };
    constexpr Look looks[] = {
        // by grade; the last one is also for all higher grades
        {"fabao_fw3_%s.png", "common_star_gray.png", 0}, {"fabao_fw4_%s.png", "fabao_fw3_%s.png", 78834},
        {"fabao_fw1_%s.png", "fabao_fw4_%s.png", 78833}, {"fabao_fw2_%s.png", "fabao_fw1_%s.png", 78832},
        {"fabao_fw3_%s.png", "fabao_fw2_%s.png", 78831}, {"fabao_fw4_%s.png", "fabao_fw3_%s.png", 78834},
    };
    // Grade 7 gives min(7, 5) = 5, the last row. Only the upper end is limited, so the grade must
    // not be negative.
    const Look& look = looks[std::min<i64>(now.grade, std::ssize(looks) - 1)];
    updataXingXing(ui.stars, {.lit = now.star, .litPicture = look.litStar, .unlitPicture = look.unlitStar, .side = 30});
    ui.effectbg->loop(look.glow);
    constexpr i64 shiningGrade = 2;  // labuptp promises that pieces shine from this grade on
    ui.labuptp->setVisible(now.grade < shiningGrade);
  }
  void showAttributes(const FabaoRefining::Piece& piece) {
    const AttrShow look{.colorName = "#aeaa8a", .colorValue = "#c8c6ba", .keepsSpecial = true};
    // An id of 0 stands for no attributes and gives an empty text without a lookup.
    const auto attributesOf = [&](i64 id) { return id ? getTheAttrFormatStr(id, look).text : ""; };
    ui.lab_attr1->setText(attributesOf(piece.attrId));
    ui.arrow->setVisible(!piece.top);
    ui.lab_attr2->setText(attributesOf(piece.nextAttrId));
  }
  void raise(const FabaoRefining::Piece& piece) override { send<c2s::addition_magic_weapon>(piece.place); }
};
const GrowthPages<FabaoJinglanView> refining;

// The second string of each tab is the name of the page that it shows. The page of the third tab
// is defined in LingbaoView.cpp.
const TabWindow window{
    {.name = "FabaoBaseView"},
    Frame::Tabs,
    "",
    {{"法宝", "FabaoEquipeView", 100051610}, {"精炼", "FabaoJinglanView", 100051620}, {"灵宝", "LingbaoView", 100051630}}};
}  // namespace
