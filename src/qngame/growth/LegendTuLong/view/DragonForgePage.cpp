/*
 * Dresses the smith's page once and then redraws it for whichever piece is chosen. The constructor
 * ties the button, the list, the panel's look and the lights to the bound widgets, while show()
 * refills those widgets from the steps and the piece handed to it. Making and raising share all of
 * this code, and only the button's caption differs, by kind.makes.
 */
#include "qngame/growth/LegendTuLong/view/DragonPage.h"
#include "qngame/shared/character/Figures.h"

namespace {
/// The smith's pages, for making first pieces and for raising the worn ones.
class LegendTLUpView : public DragonPage<DragonForge> {
  struct {
    W glows, mirroredGlows, imgeff, rlab_name, imgTop, imgDown, right, btnFusion, getAccess;
    Pieces equipList;
  } ui = bound();

 public:
  LegendTLUpView() {
    raisesBy(ui.btnFusion);
    celebratesBy(Success::BurstAndBlow);
    setUpPieces(ui.equipList, {.chosen = 1.05f, .bgPath = "tl_djk.png"});
    // show() asks ui.right for this panel again, so the look is set here just once.
    auto& panel = ui.right->own<DragonPanel>();
    panel.priceLook = {.words = "#cca349"};
    panel.background.reset();
    panel.namesMaterials = false;
    glow();
    leadsToMaterial(ui.getAccess);
  }

 private:
  void show(const DragonForge& now, const DragonPiece& piece) override {
    const bool hasPiece = piece.made;
    // Relies on weapon and armour having the lowest place numbers; without a piece it is false
    // whatever the place.
    const bool isSmallPiece = hasPiece && piece.place > POSITION_ARMOR;  // neither weapon nor armour
    constexpr int lightAbove = 79264, lightBelow = 79263;
    // Without a piece the list is emptied, the name gives way to a hint and the button is hidden.
    ui.equipList.show(hasPiece ? now.steps : std::vector<DragonPiece>());
    dealTheEffectShow(ui.imgeff, piece.made);
    ui.rlab_name->setText(hasPiece ? getItemName(piece.made) : "尚未穿戴屠龙装备");
    // Both lights are set on each call, so going from a helmet to a weapon replaces the helmet's
    // effects with 0.
    ui.imgTop->loop(isSmallPiece ? lightAbove : 0);
    ui.imgDown->loop(isSmallPiece ? lightBelow : 0);
    ui.right->own<DragonPanel>().show(piece, OfPlayer);
    ui.btnFusion->setVisible(hasPiece && !piece.top);
    ui.btnFusion->setText(kind.makes ? "打 造" : "升 阶");
  }
  /// Lights up the smithy from both sides, if the owner has brought the pictures.
  void glow() {
    constexpr i64 fire = 79260;
    constexpr std::array<i64, 2> sparks{79261, 79262};
    // The lambda takes how by value, so each call keeps its own offsets and flip, and add is set
    // for all of them.
    const auto shine = [](W node, i64 effect, EffectHow how) {
      how.add = true;
      if (hasPictures(effect)) addEffect(node, effect, how);
    };
    shine(ui.glows, fire, {.x = -194, .y = -520});
    shine(ui.mirroredGlows, fire, {.x = 250, .y = -520, .flipx = true});
    // Both sparks share one position on each side, so four effects are added if both have
    // pictures.
    for (i64 effect : sparks) {
      shine(ui.glows, effect, {.x = 20, .y = -80});
      shine(ui.mirroredGlows, effect, {.x = 20, .y = -80, .flipx = true});
    }
  }
};
const GrowthPages<LegendTLUpView> pages;
}  // namespace
