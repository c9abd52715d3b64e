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
    raises(ui.btnFusion);
    choosesFrom(ui.equipList);
    leadsToMaterial(ui.getAccess, 10233);
  }

 private:
  void show(const DragonForge& now, const DragonPiece& piece) override {
    const bool some = piece.made, jewel = some && piece.place > POSITION_ARMOR;
    ui.equipList.show(some ? now.steps : std::vector<DragonPiece>());
    dealTheEffectShow(ui.imgeff, piece.made);
    ui.rlab_name->setText(some ? getItemNameTxt(piece.made) : "尚未穿戴屠龙装备");
    ui.imgTop->loop(jewel ? 79264 : 0);
    ui.imgDown->loop(jewel ? 79263 : 0);
    ui.right->own<DragonPanel>().show(piece, OfPlayer);
    ui.btnFusion->setVisible(some && !piece.top);
    ui.btnFusion->setText(kind.makes ? "打 造" : "升 阶");
  }
};
const GrowthPages<LegendTLUpView> pages;
}  // namespace
