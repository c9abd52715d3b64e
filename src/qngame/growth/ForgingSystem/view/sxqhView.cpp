/*
 * Draws the page of the zodiac pieces, where the chosen piece is raised with a material and money,
 * for the player or the hero by kind.hero. The list rows and the large view both show a level
 * through showStars(). A step with place 0 stands for wearing nothing: show() then hides the list
 * and the details and shows a notice in their place. A touch on a row calls choose(), and raise()
 * only sends the request.
 */
#include "core/ui/stars.h"
#include "qngame/growth/ForgingSystem/Zodiac.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

namespace {
constexpr i64 sources = 10507;

// Five stars make a tier. The first look is the empty star, and the looks after it have an effect
// as well as a picture.
void showStars(W row, i64 level) {
  constexpr i64 perTier = 5;
  constexpr StarLook empty{"common_xingxing1.png"};
  constexpr StarLook looks[] = {empty,
                                {"common_xingxing2.png", 79143},
                                {"common_xingxing3.png", 79142},
                                {"common_xingxing4.png", 79141},
                                {"common_xingxing1.png", 79143}};
  updataXingXing(row, starsOfTier(level, perTier, looks));
}

class sxqhParentView : public GrowthPage<Zodiac> {
  struct PieceRow {
    W itemicon, itemname, select, bgstar;
  };
  struct {
    W lab_noEquipe, img_equip_icon, reqbg, rlab_zls, rlab_coin_1, rlab2, rlab3, stage, nowBG, nextBG, arrow, starbg, lab_fightValue,
        btn_spirte_injection, rb_access;
    RowList<PieceRow, Zodiac::Piece> lv1;
  } ui = bound();

 public:
  sxqhParentView() {
    raisesBy(ui.btn_spirte_injection);
    ui.rb_access->clicked = [this] { showSources(ui.rb_access, sources); };
    ui.lv1.onClick([this](const Zodiac::Piece& piece) { choose(piece.place); });
    // The drawing reads getStep() for the selection mark, so a row is marked by its place and not
    // by its position in the list.
    ui.lv1.onDraw([this](PieceRow& row, const Zodiac::Piece& piece) {
      addGloabItemToNode(row.itemicon, piece.item, {.noEnable = true});
      row.itemicon->redDot = piece.isReady();
      row.itemname->setText(getItemNameTxt(piece.item.item_type));
      row.select->setVisible(piece.place == getStep().place);
      showStars(row.bgstar, piece.level);
    });
  }

 private:
  // Prefers the piece with the lowest level, and the first of them if several share it. There must
  // be at least one step, even when nothing is worn, since the found element is dereferenced.
  i64 firstPlace(const Zodiac& now) const override { return std::ranges::min_element(now.steps, {}, &Step::level)->place; }
  void show(const Zodiac& now, const Zodiac::Piece& piece) override {
    const int job = int(characterOf(kind.hero).job);
    const bool isAnyWorn = piece.place;
    ui.lab_noEquipe->setVisible(!isAnyWorn);
    ui.lv1->setVisible(isAnyWorn);
    for (W part : {ui.stage, ui.img_equip_icon, ui.starbg, ui.nowBG, ui.nextBG}) part->setVisible(isAnyWorn);
    // A piece at its top has no next level, so the arrow goes, and the cost below goes by the same
    // condition. The button stays, disabled and with another text.
    ui.arrow->setVisible(isAnyWorn && !piece.top);
    // Without a worn piece the steps still hold the one with place 0, which must not appear as a
    // row, so the list gets an empty vector.
    ui.lv1.show(isAnyWorn ? now.steps : std::vector<Zodiac::Piece>());
    bringIntoSight(ui.lv1, firstFour);
    addGloabItemToNode(ui.img_equip_icon, piece.item);
    ui.reqbg->setVisible(isAnyWorn && !piece.top);
    constexpr std::string_view enough = "#43e428", lacking = "#d10101";
    const std::string material = getItemName(piece.cost().itemtype);
    ui.rlab_zls->setText(
        text("消耗：%s", piece.cost().text({.enough = enough, .lacking = lacking, .name = material, .number = std::to_string})));
    ui.rlab_coin_1->setText(priceText(piece.price(), {.enough = enough, .lacking = lacking}));
    const AttrShow look{.job = job, .colorName = "#a7815e", .colorValue = "#a9a9a9"};
    ui.rlab2->setText(getTheAttrFormatStr(piece.attrId, look));
    ui.rlab3->setText(getTheAttrFormatStr(piece.nextAttrId, look));
    showStars(ui.starbg, piece.level);
    ui.btn_spirte_injection->setVisible(isAnyWorn);
    ui.btn_spirte_injection->setEnabled(!piece.top);
    ui.btn_spirte_injection->setText(piece.top ? "已满级" : "强 化");
    // Sums over all the steps and not just the chosen one, so choosing another piece leaves this
    // number as it is.
    i64 power = 0;
    for (auto& p : now.steps) power += fightCapacity(p.attrId, job);
    ui.lab_fightValue->setText(std::to_string(power));
  }
  void raise(const Zodiac::Piece& piece) override {
    sendFor<c2s::sxzb_addition_up_level, c2s::hero_sxzb_addition_up_level>(kind.hero, piece.place);
  }
};
const GrowthPages<sxqhParentView> pages;
}  // namespace
