#include "qngame/growth/LegendTuLong/view/DragonPage.h"

namespace {
/// The smith's pages, for making first pieces and for raising the worn ones.
class LegendTLUpView : public DragonPage<DragonForge> {
  struct {
    W imgeff, rlab_name, imgTop, imgDown, right, btnFusion, getAccess;
    Pieces equipList;
  } ui = bound();

 public:
  LegendTLUpView() {
    raisesBy(ui.btnFusion);
    setUpPieces(ui.equipList);
    ui.right->own<DragonPanel>().priceLook = {.words = "#cca349"};
    constexpr i64 usualWays = 10233;
    leadsToMaterial(ui.getAccess, usualWays);
  }

 private:
  void show(const DragonForge& now, const DragonPiece& piece) override {
    const bool hasPiece = piece.made;
    const bool isSmallPiece = hasPiece && piece.place > POSITION_ARMOR;  // neither weapon nor armour
    constexpr int lightAbove = 79264, lightBelow = 79263;
    ui.equipList.show(hasPiece ? now.steps : std::vector<DragonPiece>());
    dealTheEffectShow(ui.imgeff, piece.made);
    ui.rlab_name->setText(hasPiece ? getItemName(piece.made) : "尚未穿戴屠龙装备");
    ui.imgTop->loop(isSmallPiece ? lightAbove : 0);
    ui.imgDown->loop(isSmallPiece ? lightBelow : 0);
    ui.right->own<DragonPanel>().show(piece, OfPlayer);
    ui.btnFusion->setVisible(hasPiece && !piece.top);
    ui.btnFusion->setText(kind.makes ? "打 造" : "升 阶");
  }
};
const GrowthPages<LegendTLUpView> pages;
}  // namespace
