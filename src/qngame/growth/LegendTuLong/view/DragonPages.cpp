/*
 * Builds the pages on which dragon-slayer pieces are forged, made and raised, and lists them in
 * two tabbed windows. Each page's constructor calls begin() once to connect its button, source
 * link and list of pieces. Choosing a piece goes through its place, and show() then redraws the
 * page from the steps and the chosen one. The main button leads to raise(), which sends the step
 * for the player or the hero according to `kind.hero`; two pages put their own checks before that.
 */
#include "core/data/language.h"
#include "core/ui/tabs.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/growth/LegendTuLong/view/DragonPanel.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
struct PieceCell {
  W self, icon, select;
};
/// Pieces to choose from at the left, the chosen one as it looks in the middle, and what it takes at the right.
template <class R> class DragonPage : public GrowthPage<R> {
 protected:
  using Pieces = RowList<PieceCell, DragonPiece>;
  // Takes the widgets as arguments because each page has its own `ui`. The material is looked up
  // at the press, so the link follows the chosen piece. `sources` is used if the material is
  // unknown or its `bottom_id` is 0.
  void begin(Pieces& list, W button, W access, i64 sources) {
    this->raises(button);
    access->clicked = [this, access, sources] {
      const auto material = getItemData(this->getStep().cost().itemtype);
      this->showSources(access, material && material->bottom_id ? material->bottom_id : sources);
    };
    list.onClick([this](const DragonPiece& piece) { this->choose(piece.place); });
    list.onDraw([this](PieceCell& cell, const DragonPiece& piece) {
      addGloabItemToNode(cell.icon, {.item_type = piece.made}, {.noEnable = true});
      cell.self->redDot = piece.calls;
      cell.select->setVisible(piece.place == this->getStep().place);
    });
  }
  // Opens on the first piece that calls, otherwise on the first of all: if only the third step
  // calls, its place is returned. `steps` must not be empty, because front() has no check.
  i64 first(const R& now) const override {
    const auto calls = std::ranges::find_if(now.steps, &DragonPiece::calls);
    return (calls == now.steps.end() ? now.steps.front() : *calls).place;
  }
  void raise(const DragonPiece& piece) override { sendPieceStep(piece, this->kind.hero); }
};

/// The smith: first pieces, and raising what is worn.
class LegendTLUpView : public DragonPage<DragonForge> {
  struct {
    W imgeff, rlab_name, imgTop, imgDown, right, btnFusion, getAccess;
    Pieces equipList;
  } ui = bound();

 public:
  LegendTLUpView() { begin(ui.equipList, ui.btnFusion, ui.getAccess, 10233); }

 private:
  // A piece whose `made` is 0 stands for nothing worn: the list is emptied, the name gives way to
  // a notice and the button is hidden. The two looping effects are meant for places beyond
  // POSITION_ARMOR; the others get 0.
  void show(const DragonForge& now, const DragonPiece& piece) override {
    const bool some = piece.made, jewel = some && piece.place > POSITION_ARMOR;
    ui.equipList.show(some ? now.steps : std::vector<DragonPiece>());
    dealTheEffectShow(ui.imgeff, piece.made);
    ui.rlab_name->setText(some ? getItemNameTxt(piece.made) : "尚未穿戴屠龙装备");
    ui.imgTop->loop(jewel ? 79264 : 0);
    ui.imgDown->loop(jewel ? 79263 : 0);
    ui.right->own<DragonPanel>().show(piece, false);
    ui.btnFusion->setVisible(some && !piece.top);
    ui.btnFusion->setText(kind.makes ? "打 造" : "升 阶");
    ui.btnFusion->flash(piece.calls);
  }
};
const GrowthPages<LegendTLUpView> forge;

/// Weapon and armour, as the player or the hero would wear them.
class LegendTuLongView : public DragonPage<DragonArms> {
  struct {
    W effectNode, midItemName, right, btnHC, btnHelp, rlab_go;
    Pieces equipList;
  } ui = bound();

 public:
  LegendTuLongView() {
    begin(ui.equipList, ui.btnHC, ui.rlab_go, kind.sources);
    ui.btnHelp->setIntParam("help", kind.help);
  }

 private:
  // Relies on the order of the steps: the weapon is at index 0 and the armour at index 1. The
  // figure wears both, whichever is chosen.
  void show(const DragonArms& now, const DragonPiece& piece) override {
    ui.equipList.show(now.steps);
    ui.midItemName->setText(getItemNameTxt(piece.made));
    const auto look = [](const DragonPiece& of) {
      const auto row = getItemData(of.made);
      return row ? row->animation : 0;
    };
    addRoleShowOnView(ui.effectNode, {.bodyId = look(now.steps[1]), .weaponId = look(now.steps[0]), .sex = characterOf(kind.hero).sex});
    ui.right->own<DragonPanel>().show(piece, kind.hero);
    ui.btnHC->setVisible(!piece.top);
    // Caption 2 is for a worn piece. Otherwise the place picks it: place 1 gives index 0, place 2
    // gives index 1.
    ui.btnHC->setText(std::string(LegendTuLongConst::TL_BTN_TIT[piece.isWorn() ? 2 : size_t(piece.place - 1)]));
    ui.btnHC->flash(piece.isReady());
  }
  // Both outcomes of a press try the popup first, so the hero's first piece opens it whether or
  // not the step is accepted.
  void raise(const DragonPiece& piece) override { showMaterials(piece) ? void() : DragonPage::raise(piece); }
  void refused(const DragonPiece& piece) override { showMaterials(piece) ? void() : DragonPage::refused(piece); }
  /// The hero's first pieces are made where their materials are shown.
  bool showMaterials(const DragonPiece& piece) {
    if (!kind.hero || piece.isWorn()) return false;
    open(Open::LegendTuLongCL{piece.made, true});
    return true;
  }
};
const GrowthPages<LegendTuLongView> arms;

/// All ten places. The hero's page also shows what the further levels will be.
class LegendTLsynthesis : public DragonPage<DragonSet> {
  struct Stage {
    W self, icon, select;
  };
  struct {
    W img_eff, rlab_name, right, btnHC, getFrom;
    Pieces equipList;
    RowList<Stage, i64> stages;  // types
  } ui = bound();
  // `looked` is the item type being previewed, or 0 for none; `lookedPlace` is the place shown
  // last.
  i64 looked = 0, lookedPlace = 0;  // a stage that isn't the next one

 public:
  LegendTLsynthesis() {
    begin(ui.equipList, ui.btnHC, ui.getFrom, LegendTuLongConst::TL_ACCESS_ID);
    ui.stages->setVisible(kind.hero);
    ui.stages.onDraw([this](Stage& row, i64 type) {
      addGloabItemToNode(row.icon, {.item_type = type}, {.noEnable = true});
      row.select->setVisible(type == (looked ? looked : getStep().made));
    });
    // Pressing the stage that is next anyway ends the preview. The chosen step stays the same, so
    // only the part that depends on the preview is redrawn.
    ui.stages.onClick([this](i64 type) {
      looked = type == getStep().made ? 0 : type;
      showPiece(getStep());
    });
  }
  void jump(std::span<const i64> path) override {
    if (!path.empty() && path.front() >= 1 && path.front() <= std::ssize(LegendTuLongConst::TL_EQUIP_FUSION_LIST)) choose(path.front());
  }

 private:
  void show(const DragonSet& now, const DragonPiece& piece) override {
    ui.equipList.show(now.steps);
    // Drops the preview when the place changes, but keeps it when the same place is redrawn: going
    // from place 3 to 4 clears it, a refresh of place 3 doesn't. This must precede showPiece(),
    // which reads `looked`.
    if (std::exchange(lookedPlace, piece.place) != piece.place) looked = 0;
    showPiece(piece);
  }
  // With a full bag nothing is sent, so the button is woken here. The effect starts right after
  // sending, without waiting for a reply, and only for a first piece.
  void raise(const DragonPiece& piece) override {
    constexpr int madeEffect = 79812;
    if (the<BagController>().pakageIsFull()) {
      ui.btnHC->wake();
      return the<TipController>().showTip("背包空间不足");
    }
    DragonPage::raise(piece);
    if (!piece.isWorn()) ui.right->effect(madeEffect);
  }
  void showPiece(const DragonPiece& next) {
    List types;
    for (i64 level = 1; level <= 10; ++level) types.push_back(getTheLegendEquipIdByRules(ITEM_SORT_DRAGON_SLAYER, next.place, level));
    ui.stages.show(std::move(types));
    const PieceStep piece = looked ? stepOfTarget({myself(), kind.hero}, dragonPackage(kind.hero), looked) : PieceStep(next);
    dealTheEffectShow(ui.img_eff, looked ? looked : next.made);
    ui.rlab_name->setText(getItemNameTxt(looked ? looked : next.made));
    ui.right->own<DragonPanel>().show(piece, kind.hero);
    // Hidden during a preview, since the button acts on the chosen step and not on the stage
    // looked at.
    ui.btnHC->setVisible(!looked && !next.top);
    ui.btnHC->setText(next.isWorn() ? "升 阶" : "合 成");
  }
};
const GrowthPages<LegendTLsynthesis> set;

/// Who has found the way here needs no bubble that praises other pieces.
struct DragonWindow : TabView {
  DragonWindow() { ask(Ask::closeADView{BUTTON_SHENZHUANG}); }
};

// clang-format off
const TabWindow windows[] = {
    {{.name = "TLquipBaseView", .sys_id = {71, 1}}, Frame::Window, "屠龙神装", {
        {"屠龙", "LegendTLHCView", 100053200},
        {"合成", "LegendTLsynthesis"},
        {"神兵", "LegendTuLongView"}}, madeOf<DragonWindow>},
    {{.name = "TLquipBaseView2", .sys_id = {71, 2}}, Frame::Window, "屠龙神装", {
        {"神装", "LegendTLUpView", 100053100},
        {"英雄合成", "HeroLegendTLsynthesis"},
        {"英雄神兵", "HeroTulongView"}}, madeOf<DragonWindow>},
};
// clang-format on
}  // namespace
