#include "qngame/growth/LegendTuLong/view/DragonPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The item types of all ten levels of a piece.
List stagesOf(i64 place) {
  constexpr i64 highest = 10;
  List types;
  for (i64 level = 1; level <= highest; ++level) types.push_back(getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, place, level));
  return types;
}

/// The page of all ten places. For the hero, it also previews the later stages.
class LegendTLsynthesis : public DragonPage<DragonSet> {
  struct Stage {
    W icon, select;
  };
  struct {
    W img_eff, rlab_name, right, btnHC, getFrom, tips, btnHelp;
    Pieces equipList;
    RowList<Stage, i64> stages;  // item types
  } ui = bound();
  std::optional<i64> previewed;  // a later stage that the player has touched; without one, the page shows the next stage

 public:
  LegendTLsynthesis() {
    raisesBy(ui.btnHC);
    setUpPieces(ui.equipList, {.bgPath = "tl_djk.png"});
    leadsToMaterial(ui.getFrom, LegendTuLongConst::TL_ACCESS_ID);
    ui.btnHelp->setVisible(!kind.hero);
    ui.stages->setVisible(kind.hero);
    ui.stages.onDraw([this](Stage& row, i64 type) {
      addGloabItemToNode(row.icon, {.item_type = type}, {.noEnable = true});
      row.select->setVisible(type == getStage());
    });
    ui.stages.onClick([this](i64 type) {
      const bool isNext = type == getStep().made;  // the page shows the next stage anyway
      previewed = isNext ? std::nullopt : std::optional(type);
      showStage(getStep());
    });
  }
  void jump(std::span<const i64> path) override {
    if (!path.empty() && hasPlace(LegendTuLongConst::TL_EQUIP_FUSION_LIST, path.front())) choose(path.front());
  }

 private:
  void show(const DragonSet& now, const DragonPiece& next) override {
    ui.equipList.show(now.steps);
    ui.tips->setIntParam("help", nth(LegendTuLongConst::TL_EQUIP_FUSION_LIST, next.place).lang);
    const bool hasChosenOtherPlace = previewed && getEquipPosByItemType(*previewed) != next.place;
    if (hasChosenOtherPlace) previewed.reset();
    showStage(next);
  }
  i64 getStage() const { return previewed.value_or(getStep().made); }
  void showStage(const DragonPiece& next) {
    const i64 stage = getStage();
    const bool isNext = stage == next.made;
    ui.stages.show(stagesOf(next.place));
    dealTheEffectShow(ui.img_eff, stage);
    ui.rlab_name->setText(getItemName(stage));
    const auto toStage = [&] { return stepOfTarget({myself(), kind.hero}, dragonPackage(kind.hero), stage); };
    ui.right->own<DragonPanel>().show(isNext ? PieceStep(next) : toStage(), kind.hero);
    ui.btnHC->setVisible(isNext && !next.top);
    ui.btnHC->setText(next.isWorn() ? "升 阶" : "合 成");
  }
  void raise(const DragonPiece& piece) override {
    constexpr int madeEffect = 79812;
    if (the<BagController>().pakageIsFull()) return the<TipController>().showTip("背包空间不足");
    DragonPage::raise(piece);
    if (!piece.isWorn()) ui.right->effect(madeEffect);
  }
};
const GrowthPages<LegendTLsynthesis> pages;
}  // namespace
