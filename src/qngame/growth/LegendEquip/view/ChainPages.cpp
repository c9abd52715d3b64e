#include "core/ui/menu.h"
#include "qngame/growth/LegendEquip/PieceChains.h"
#include "qngame/growth/LegendEquip/view/NextPiece.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/changeTipController.h"

namespace {
/// A menu of the next pieces for each place, and the chosen piece with its price at the right.
class xiyouLegend : public GrowthPage<PieceChains> {
  struct GroupRow {
    W self, desc;
  };
  struct EntryRow {
    W self, name;
  };
  struct {
    W tips, btnFusion, getAccess, rlab_name, imgeff, img_fight_right, nextPiece;
    widgetMenu<GroupRow, i64, EntryRow, i64> listNode;  // chains, and in each the entries of PieceChains
  } ui = bound();

 public:
  xiyouLegend() {
    raisesBy(ui.btnFusion);
    ui.tips->setIntParam("help", kind.help);
    ui.getAccess->clicked = [this] { showPieceSources(); };
    ui.listNode.onDrawFirst([this](GroupRow& row, i64 chain) {
      const std::string name = getItemName(stepsOf(chain).front()->made);
      row.desc->setText(name.substr(0, name.find("·")));  // without the level behind the dot
      row.self->redDot = std::ranges::any_of(stepsOf(chain), [](auto* step) { return step->isReady(); });
    });
    ui.listNode.onDrawSecond([this](EntryRow& row, i64 place) {
      const auto& step = *std::ranges::find(shown().steps, place, &PieceStep::place);
      row.name->setText(getItemNameTxt(step.made));
      row.self->redDot = step.isReady();
    });
    ui.listNode.onOpen([this](i64 chain) {
      if (chain != PieceChains::chainOf(getStep().place)) ui.listNode.select(bestOf(chain));
    });
    ui.listNode.onSelect([this](i64 place) {
      if (place == getStep().place) return;
      isMerging = false;
      choose(place);
    });
  }
  void updateView() {
    menuTypes.clear();  // so that the menu is built again
    GrowthPage::updateView();
  }
  void jump(std::span<const i64> path) override {
    if (path.empty() || !hasPlace(ui.listNode.data(), path[0])) return;
    const i64 chain = nth(ui.listNode.data(), path[0]).first;
    ui.listNode.select(path.size() > 1 ? PieceChains::entryOf(chain, path[1]) : bestOf(chain));
  }

 private:
  bool areArtifacts() const { return kind.sort == ITEM_SORT_ZZZB; }
  std::vector<const PieceStep*> stepsOf(i64 chain) const {
    std::vector<const PieceStep*> all;
    for (auto& step : shown().steps)
      if (PieceChains::chainOf(step.place) == chain) all.push_back(&step);
    return all;
  }
  /// Which entry of a chain to choose: the highest artifact, or the first ring, that can be made now. If no ring can be made, it is the one
  /// after the worn ring. If no artifact can be made, it is the one at the same place in its chain as the present choice.
  i64 bestOf(i64 chain) const {
    auto steps = stepsOf(chain);
    const i64 first = steps.front()->place, last = steps.back()->place;
    if (areArtifacts()) std::ranges::reverse(steps);
    const auto ready = std::ranges::find_if(steps, [](auto* step) { return step->isReady(); });
    if (ready != steps.end()) return (*ready)->place;
    if (!areArtifacts()) return last;
    const i64 same = PieceChains::entryOf(chain, PieceChains::numberOf(getStep().place));
    return same < first || same > last ? first : same;
  }
  bool isReadyAt(i64 place) const {
    return std::ranges::any_of(shown().steps, [place](auto& step) { return step.place == place && step.isReady(); });
  }
  /// The entry to choose after a success: in this chain or, if only another chain has an artifact that can be made, in that one.
  i64 nextAfter(i64 chain) const {
    const i64 own = bestOf(chain), other = firstPlace(shown());  // firstPlace() prefers a step whose button would flash
    const bool goesOnElsewhere = areArtifacts() && !isReadyAt(own) && isReadyAt(other);
    return goesOnElsewhere ? other : own;
  }
  i64 firstPlace(const PieceChains& now) const override { return bestOf(PieceChains::chainOf(GrowthPage::firstPlace(now))); }
  void show(const PieceChains&, const PieceStep& step) override {
    const i64 chain = PieceChains::chainOf(step.place);
    const auto worn = Grower{myself(), kind.hero}.worn(kind.package, chain);
    if (requested && worn && worn->item_type == requested) {  // the server has made it: shows the next one
      requested = 0;
      announce(*worn);
      if (const i64 next = nextAfter(chain); next != step.place) return choose(next);
    }
    if (isMerging && !step.isReady())  // the last pair of this level has been merged
      if (const i64 next = nextAfter(chain); isReadyAt(next)) {
        isMerging = false;
        return choose(next);
      }
    showMenu(step.place);
    showStep(step);
  }
  /// Builds the menu again only if its entries have changed.
  void showMenu(i64 place) {
    List types;
    std::vector<decltype(ui.listNode)::Group> groups;
    for (auto& step : shown().steps) {
      const i64 chain = PieceChains::chainOf(step.place);
      if (groups.empty() || groups.back().first != chain) groups.push_back({chain, {}});
      groups.back().seconds.push_back(step.place);  // an entry on the menu's second level
      types.push_back(step.made);
    }
    if (types != menuTypes) {
      menuTypes = types;
      ui.listNode.show(std::move(groups));
    }
    const i64* selected = ui.listNode.getSelected();
    if (!selected || *selected != place) ui.listNode.select(place);
    ui.listNode.redraw();
  }
  void showStep(const PieceStep& step) {
    ui.rlab_name->setText(getItemNameTxt(step.made));
    addGloabItemToNode(ui.imgeff, {.item_type = step.made}, {.noEnable = true});
    ui.nextPiece->own<NextPiece>().show(step.made, step, !step.top);
    ui.img_fight_right->own<widgetFightValue>().updateFight({.showFightValue = getFightFromItemType(step.made, kind.hero), .hideBg = true});
    ui.btnFusion->setVisible(!step.top);
    ui.btnFusion->repeats = step.isReady();  // a held button stops after the last pair
  }
  void raise(const PieceStep& step) override {
    isMerging = step.package != kind.package;
    requested = isMerging ? 0 : step.made;  // an artifact merged in the bag isn't worn
    sendPieceStep(step, kind.hero);
  }
  /// Shows the new piece large. For an artifact, a popup comes first, and its button shows the piece.
  static void announce(const Item& worn) {
    if (!risesInBag(worn.item_type)) return the<TipController>().showBagAddItem(worn);
    const auto celebrate = [worn] { the<TipController>().showBagAddItem(worn); };
    the<changeTipController>().showTipView({.kind = ChangeTip::Raised, .item = worn, .btnTxt = "确定", .callFunc = celebrate});
  }
  void showPieceSources() {
    constexpr i64 usualWays = 10233;
    showSourcesOf(ui.getAccess, getStep().cost().itemtype, usualWays);
  }
  List menuTypes;          // item types of the menu's entries
  i64 requested = 0;       // item type of the piece to wear that was requested from the server
  bool isMerging = false;  // whether the last press merged artifacts in the bag: the page then stays until no more of them can be merged
};
const GrowthPages<xiyouLegend> pages;
}  // namespace
