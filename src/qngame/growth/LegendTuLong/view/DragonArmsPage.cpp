#include "qngame/growth/LegendTuLong/view/DragonPage.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"

namespace {
/// The page of weapon and armour, on the figure of the player or the hero.
class LegendTuLongView : public DragonPage<DragonArms> {
  struct {
    W effectNode, midItemName, right, btnHC, btnHelp, rlab_go;
    Pieces equipList;
  } ui = bound();

 public:
  LegendTuLongView() {
    raisesBy(ui.btnHC);
    setUpPieces(ui.equipList, {.chosen = 1.5f});
    constexpr i64 herosWays = 122;
    if (kind.hero)
      ui.rlab_go->clicked = [this] { showWaysTo(ui.rlab_go, getStep().cost().itemtype, herosWays); };
    else
      leadsToMaterial(ui.rlab_go);
    ui.btnHelp->setIntParam("help", kind.help);
  }

 private:
  void show(const DragonArms& now, const DragonPiece& piece) override {
    const DragonPiece& weapon = now.steps[0];
    const DragonPiece& armour = now.steps[1];
    ui.equipList.show(now.steps);
    ui.midItemName->setText(piece.made ? getItemName(piece.made) : "");
    const auto& who = characterOf(kind.hero);
    RoleShow figure = roleShowOf(who.playerId);
    if (armour.made) figure.bodyId = wornLook(armour.made, who.job);
    if (weapon.made) figure.weaponId = wornLook(weapon.made, who.job);
    addRoleShowOnView(ui.effectNode, figure);
    ui.right->own<DragonPanel>().show(piece, kind.hero, kind.hero ? DragonPanel::PowerPlate::Shown : DragonPanel::PowerPlate::Hidden);
    ui.btnHC->setVisible(!piece.top);
    constexpr i64 toRaise = 3;  // the captions before it are for making a piece: one for each place
    const i64 caption = piece.isWorn() ? toRaise : piece.place;
    ui.btnHC->setText(std::string(nth(LegendTuLongConst::TL_BTN_TIT, caption)));
    ui.btnHC->flash(piece.invites());
  }
  /// The hero's first pieces are made in the popup that shows their materials, even if some are missing.
  bool isMadeInPopup(const DragonPiece& piece) const { return kind.hero && piece.made && !piece.isWorn(); }
  void raise(const DragonPiece& piece) override {
    if (isMadeInPopup(piece)) return open(Open::LegendTuLongCL{.item_type = piece.made, .hero = true});
    DragonPage::raise(piece);
  }
  void refused(const DragonPiece& piece) override {
    if (isMadeInPopup(piece)) return open(Open::LegendTuLongCL{.item_type = piece.made, .hero = true});
    DragonPage::refused(piece);
  }
};
const GrowthPages<LegendTuLongView> pages;
}  // namespace
