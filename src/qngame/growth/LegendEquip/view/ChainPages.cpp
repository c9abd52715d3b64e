#include "core/ui/format.h"
#include "qngame/growth/LegendEquip/PieceChains.h"
#include "qngame/growth/LegendEquip/view/NextPiece.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/MenuPage.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"

namespace {
/// The effect of a ring that is drawn so many pixels away from the usual place.
struct MovedEffect {
  i64 id = 0;
  float toTheRight = 0, up = 0;
};
constexpr MovedEffect movedEffects[] = {{78855, 60, 0},  {78856, 60, 0},  {79270, 0, 200}, {79296, 0, 200},
                                        {78775, 0, 200}, {78776, 0, 200}, {78777, 0, 200}, {78778, 0, 200}};

/// A menu of the next pieces for each place, and the chosen piece with its price at the right.
class xiyouLegend : public MenuPage<PieceChains> {
  struct {
    W tips, btnFusion, getAccess, rlab_name, imgeff, img_fight_right, nextPiece;
  } ui = bound();

 public:
  xiyouLegend() {
    raisesBy(ui.btnFusion);
    celebratesBy(Success::BurstAndBlow);
    const bool areGodRings = getName() == "xiyouTJ3";
    if (areGodRings) setTextOutLine(ui.rlab_name);
    ui.tips->setIntParam("help", kind.help);
    if (!areArtifacts()) ui.nextPiece->own<NextPiece>().priceLook.number = std::to_string;
    ui.getAccess->clicked = [this] { showPieceSources(); };
  }

 private:
  bool areArtifacts() const { return kind.sort == ITEM_SORT_ZZZB; }
  i64 entryToOffer(i64 chain) const override { return areArtifacts() ? artifactToOffer(chain) : ringToOffer(chain); }
  /// The first ring that can be made now. If there is none, the last entry, which is the ring after the worn one.
  i64 ringToOffer(i64 chain) const {
    const auto steps = stepsOf(chain);
    const auto ready = std::ranges::find_if(steps, &PieceStep::isReady);
    return ready == steps.end() ? steps.back()->place : (*ready)->place;
  }
  /// The highest artifact that can be made now. If there is none, the entry with the same number as the one chosen now, or else the first.
  i64 artifactToOffer(i64 chain) const {
    const auto steps = stepsOf(chain);
    const auto highestReady = std::find_if(steps.rbegin(), steps.rend(), [](auto* step) { return step->isReady(); });
    if (highestReady != steps.rend()) return (*highestReady)->place;
    const i64 chosenNumber = PieceChains::numberOf(getStep().place);
    const i64 place = PieceChains::entryOf(chain, chosenNumber);
    const bool isInMenu = place >= steps.front()->place && place <= steps.back()->place;
    return isInMenu ? place : steps.front()->place;
  }
  bool isReadyAt(i64 place) const {
    return std::ranges::any_of(shown().steps, [place](auto& step) { return step.place == place && step.isReady(); });
  }
  /// The entry to choose after a success: in this chain or, if only another chain has an artifact that can be made, in that one.
  i64 nextAfter(i64 chain) const {
    const i64 own = entryToOffer(chain);
    const i64 other = firstPlace(shown());  // firstPlace() prefers a step whose button would flash
    const bool goesOnElsewhere = areArtifacts() && !isReadyAt(own) && isReadyAt(other);
    return goesOnElsewhere ? other : own;
  }
  void isLeaving() override { isMerging = false; }
  void show(const PieceChains&, const PieceStep& step) override {
    const i64 chain = PieceChains::chainOf(step.place);
    const auto worn = Grower{myself(), kind.hero}.worn(kind.package, chain);
    const bool isMade = requested && worn && worn->item_type == requested;
    if (isMade) {
      requested = 0;
      announce(*worn);
    }
    const i64 next = isMade ? nextAfter(chain) : placeAfterMerging(step);
    if (next != step.place) return choose(next);  // which calls show() again
    showMenu();
    showStep(step);
  }
  /// Where to go on once the last pair of a level has been merged in the bag. The page stays at this step while more can be merged, and
  /// also if no other artifact can be made.
  i64 placeAfterMerging(const PieceStep& step) {
    if (!isMerging || step.isReady()) return step.place;
    const i64 next = nextAfter(PieceChains::chainOf(step.place));
    if (!isReadyAt(next)) return step.place;
    isMerging = false;
    return next;
  }
  void showStep(const PieceStep& step) {
    ui.rlab_name->setText(getItemName(step.made));
    showLook(step.made);
    ui.nextPiece->own<NextPiece>().show(step.made, step, !step.top);
    ui.img_fight_right->own<widgetFightValue>().updateFight({.showFightValue = getFightFromItemType(step.made, kind.hero), .hideBg = true});
    ui.btnFusion->setVisible(!step.top);
    ui.btnFusion->repeats = step.isReady();  // a held button stops when nothing more can be made
  }
  /// Shows a ring by its effect, and an artifact by its icon.
  void showLook(i64 item_type) {
    const auto row = getItemData(item_type);
    const i64 effect = row && !areArtifacts() ? row->animation : 0;
    const auto moved = std::ranges::find(movedEffects, effect, &MovedEffect::id);
    const auto [id, x, up] = moved == std::end(movedEffects) ? MovedEffect() : *moved;
    constexpr float below = 150;
    showByEffect(ui.imgeff, {.item_type = item_type}, effect, {.x = x, .y = below - up});
  }
  void raise(const PieceStep& step) override {
    isMerging = step.package != kind.package;
    requested = isMerging ? 0 : step.made;  // an artifact merged in the bag isn't worn
    sendPieceStep(step, kind.hero);
  }
  /// Shows the new piece large. For an artifact, a popup comes first, and its button shows the piece.
  static void announce(const Item& worn) {
    if (!isArtifact(worn.item_type)) return the<TipController>().showBagAddItem(worn);
    const auto celebrate = [worn] { the<TipController>().showBagAddItem(worn); };
    the<changeTipController>().showTipView({.kind = ChangeTip::Raised, .item = worn, .btnTxt = "确定", .callFunc = celebrate});
  }
  void showPieceSources() {
    constexpr i64 toBosses = 116;  // the ways to show for a piece at its highest level, which takes no material
    showSourcesOf(ui.getAccess, getStep().cost().itemtype, toBosses);
  }
  i64 requested = 0;       // item type of the piece to wear that was requested from the server
  bool isMerging = false;  // whether the last press merged artifacts in the bag: the page then stays until no more of them can be merged
};
const GrowthPages<xiyouLegend> pages;
}  // namespace
