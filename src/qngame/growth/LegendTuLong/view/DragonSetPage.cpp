#include "qngame/growth/LegendTuLong/view/DragonPage.h"
#include "qngame/shared/growth/MenuPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The player's page of all ten places.
class LegendTLsynthesis : public DragonPage<DragonSet> {
  struct {
    W img_eff, rlab_name, right, btnHC, getFrom, tips;
    Pieces equipList;
  } ui = bound();

 public:
  LegendTLsynthesis() {
    raisesBy(ui.btnHC);
    setUpPieces(ui.equipList, {.bgPath = "tl_djk.png"});
    leadsToMaterial(ui.getFrom);
  }
  void jump(std::span<const i64> path) override {
    if (!path.empty() && hasPlace(LegendTuLongConst::TL_EQUIP_FUSION_LIST, path.front())) choose(path.front());
  }

 private:
  void show(const DragonSet& now, const DragonPiece& next) override {
    ui.equipList.show(now.steps);
    ui.tips->setIntParam("help", nth(LegendTuLongConst::TL_EQUIP_FUSION_LIST, next.place).lang);
    dealTheEffectShow(ui.img_eff, next.made);
    ui.rlab_name->setText(getItemName(next.made));
    ui.right->own<DragonPanel>().show(next, OfPlayer);
    ui.btnHC->setVisible(!next.top);
    ui.btnHC->setText(next.isWorn() ? "升 阶" : "合 成");
  }
  void raise(const DragonPiece& piece) override {
    if (the<BagController>().pakageIsFull()) return the<TipController>().showTip("背包空间不足");
    DragonPage::raise(piece);
  }
};
const GrowthPages<LegendTLsynthesis> pages;

/// The hero's page, with a menu of all stages of each place.
class HeroLegendTLsynthesis : public MenuPage<DragonStages> {
  struct {
    W img_eff, rlab_name, right, btnHC, getAccess, tips;
  } ui = bound();

 public:
  HeroLegendTLsynthesis() {
    raisesBy(ui.btnHC);
    ui.getAccess->clicked = [this] { showSourcesOf(ui.getAccess, getStep().cost().itemtype, LegendTuLongConst::TL_ACCESS_ID); };
  }

 private:
  /// The first stage that can be made or, if there is none, the one after the best piece.
  i64 entryToOffer(i64 chain) const override {
    const auto steps = stepsOf(chain);
    const auto ready = std::ranges::find_if(steps, &PieceStep::isReady);
    const auto next = ready == steps.end() ? std::ranges::find(steps, 0, &PieceStep::level) : ready;
    return (next == steps.end() ? steps.back() : *next)->place;
  }
  /// Names the place instead of its pieces: the right hand also wears pieces for the left one.
  std::string nameOf(i64 chain) const override { return std::string(nth(LegendTuLongConst::TL_EQUIP_FUSION_LIST, chain).name); }
  /// Stays at the chosen place while something can be made there.
  i64 firstPlace(const DragonStages& now) const override {
    const i64 chain = DragonStages::chainOf(getStep().place);
    const bool goesOn = std::ranges::any_of(stepsOf(chain), [](auto* step) { return step->isReady(); });
    return goesOn ? entryToOffer(chain) : MenuPage::firstPlace(now);
  }
  void show(const DragonStages&, const PieceStep& step) override {
    if (step.level && step.made == requested) {
      requested = 0;
      moveOn();
    }
    showMenu();
    ui.tips->setIntParam("help", nth(LegendTuLongConst::TL_EQUIP_FUSION_LIST, DragonStages::chainOf(step.place)).lang);
    dealTheEffectShow(ui.img_eff, step.made);
    ui.rlab_name->setText(getItemName(step.made));
    ui.right->own<DragonPanel>().show(step, OfHero);
    ui.btnHC->setText(isFirstStage(step) ? "合 成" : "升 阶");
  }
  void raise(const PieceStep& step) override {
    if (the<BagController>().pakageIsFull()) return the<TipController>().showTip("背包空间不足");
    requested = step.made;
    sendPieceStep(step, OfHero);
  }
  static bool isFirstStage(const PieceStep& step) { return DragonStages::numberOf(step.place) == 1; }
  i64 requested = 0;  // item type of the piece that was requested from the server
};
const GrowthPages<HeroLegendTLsynthesis> heroPages;
}  // namespace
