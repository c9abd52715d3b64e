/*
 * Lets the player tick three inscriptions of one quality from the bag and sends them to be merged.
 * The selected quality and the ids in `chosen` are the state from which refresh() draws the page.
 * It runs after each tick, after a change of quality and whenever facts change, which is how used
 * materials disappear once the server has answered. The player's and the hero's page share this
 * class and the player's bag.
 */
#include "core/data/language.h"
#include "core/ui/view.h"
#include "qngame/growth/MingWen/MingWenController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"

namespace {
using namespace MingWenConst;

/// Merges three inscriptions of a quality into one, which may have the next quality.
class MingWenHeChengView : public BaseView {
  struct Row {
    W self, icon, name;
  };
  struct Slot {
    W icon, tick;
  };
  struct {
    W listbg, targetItem, btn_hc, btn_help, lab_null, black_str;
    std::array<W, 3> CLItem_;
    RowList<Row, i64> itemlist;
    RowList<Slot, Item> selectlist;
  } ui = bound();
  // The bag's inscriptions of the selected quality, as of the last refresh().
  std::vector<Item> candidates;
  // 0 marks a free place.
  std::array<i64, 3> chosen{};  // item ids

 public:
  MingWenHeChengView() {
    using Me = MingWenHeChengView;
    listen<&Me::onFacts>();
    // Asks for the counts of unlucky merges, which showSureSuccess() needs.
    the<GlobalController>().queryModuleInfo(MODULE_TYPE_MINGWEN_DATA);
    onClick<&Me::compose>(ui.btn_hc);
    ui.btn_help->clicked = [] { the<TipController>().showTextTips(lang(591)); };
    ui.itemlist.onDraw([](Row& row, i64 quality) {
      // The search can't fail, because updateView() makes the rows from this same table.
      const auto& formula = *std::ranges::find(HC_LIST_DATA(), quality, &Formula::pz);
      addGloabItemToNode(row.icon, {.item_type = formula.item_type}, {.noEnable = true});
      row.name->setText(text("%s铭文", ColorName(quality)));
      row.self->redDot = the<MingWenController>().checkCanHC(formula);
    });
    ui.itemlist.onSelect([this](i64) {
      // The ticked ids belong to the former quality, and the server refuses materials of mixed
      // qualities.
      chosen = {};
      refresh();
    });
    ui.selectlist.onDraw([this](Slot& slot, const Item& item) {
      addGloabItemToNode(slot.icon, item, {.noEnable = true, .showName = true});
      // Empty places have id 0, and so do free entries in `chosen`. Without the first test, empty
      // places would be shown as ticked.
      slot.tick->setVisible(item.item_id && std::ranges::find(chosen, item.item_id) != chosen.end());
    });
    ui.selectlist.onClick([this](const Item& item) {
      if (item.item_id) toggle(item.item_id);
    });
  }
  void updateView() {
    std::vector<i64> rows;
    for (auto& formula : HC_LIST_DATA()) rows.push_back(formula.pz);
    ui.itemlist.show(rows);
    selectReady();
  }
  void onHide() override {
    chosen = {};
    refresh();  // otherwise the old ticks would still be there when the tab comes back
  }

 private:
  static bool isReady(const Formula& formula) { return the<MingWenController>().checkCanHC(formula); }
  void selectReady() {
    ui.itemlist.selectFirst([](i64 quality) { return isReady(*std::ranges::find(HC_LIST_DATA(), quality, &Formula::pz)); });
  }
  void onFacts(const Event::FactsChange&) {
    // Must be read before refresh() replaces the candidates. Only the step from some to none moves
    // the selection, so a player who looks at an empty quality isn't sent away at every change.
    const bool hadSome = !candidates.empty();
    ui.itemlist.redraw();
    refresh();
    if (hadSome && candidates.empty() && std::ranges::any_of(HC_LIST_DATA(), isReady)) selectReady();  // the chosen quality is used up
  }
  const Formula& getFormula() const { return *std::ranges::find(HC_LIST_DATA(), *ui.itemlist.selected(), &Formula::pz); }
  // From {5, 0, 0}, a click on 7 gives {5, 7, 0}, and then one on 5 gives {0, 7, 0}. With three
  // ticked, a fourth is ignored.
  void toggle(i64 item) {
    const auto ticked = std::ranges::find(chosen, item);
    const auto free = std::ranges::find(chosen, 0);
    if (ticked != chosen.end())
      *ticked = 0;
    else if (free != chosen.end())
      *free = item;
    refresh();
  }
  void refresh() {
    // Facts may change or the page may hide before a row is selected, and getFormula() needs a
    // selected row.
    if (!ui.itemlist.selected()) return;
    const auto& formula = getFormula();
    candidates = inscriptionsOfQuality(formula.pz);
    constexpr size_t leastPlaces = 7;
    auto places = candidates;
    // Fills up with empty items: 2 candidates get 5 empty places, while 9 stay 9.
    places.resize(std::max(places.size(), leastPlaces));
    ui.selectlist.show(std::move(places));
    ui.listbg->setVisible(!candidates.empty());
    ui.btn_hc->setVisible(!candidates.empty());
    ui.lab_null->setVisible(candidates.empty());
    addGloabItemToNode(ui.targetItem, {.item_type = formula.item_type});
    showChosen();
    showSureSuccess(formula);
  }
  static std::vector<Item> inscriptionsOfQuality(i64 quality) {
    std::vector<Item> all = Inscriptions({myself()}, ofRole).bag;
    std::erase_if(all, [&](auto& item) { return getMWPZByItemType(item.item_type) != quality; });
    // Equal types stand together, and the id settles ties, so places don't depend on the order in
    // the bag.
    std::ranges::sort(all, {}, [](auto& item) { return std::pair(item.item_type, item.item_id); });
    return all;
  }
  void showChosen() {
    for (size_t i = 0; i < chosen.size(); ++i) {
      const auto item = std::ranges::find(candidates, chosen[i], &Item::item_id);
      const bool isInBag = item != candidates.end();
      // An inscription that has left the bag gives its place back, so that it isn't sent and
      // another can be ticked.
      if (!isInBag) chosen[i] = 0;
      addGloabItemToNode(ui.CLItem_[i], isInBag ? *item : Item{}, {.noEnable = true});
    }
  }
  /// Shows after how many merges the result is sure to have the next quality.
  void showSureSuccess(const Formula& formula) {
    const auto better = ColorName(formula.pz + 1);
    // If black_times were 10 and 3 unlucky merges were counted, 7 would be left. The server
    // agrees, as it counts the current merge too: the seventh makes 3 + 7 = 10.
    const i64 left = formula.black_times - the<MainPlayData>().getModuleData(MODULE_TYPE_MINGWEN_DATA, formula.pz);
    ui.black_str->setText(
        better.empty() ? "" : text("<font align=center>再合成<font color= '#00ff00'>%s次</font>必定获得%s铭文</font>", left, better));
  }
  void compose() {
    if (std::ranges::find(chosen, 0) != chosen.end()) return the<TipController>().showTip("请选择足够的材料");
    send<c2s::mwzb_formula>(getFormula().pz, List(chosen.begin(), chosen.end()));
    // One material is enough to watch, since the server uses up all three or refuses. The id is
    // copied because `chosen` is cleared below, before the answer comes.
    const auto isMaterialLeft = [material = chosen.front()] { return bool(the<BagController>().getItemDataByItemId(material)); };
    restUntilAnswer({ui.btn_hc}, ifChanges(isMaterialLeft, [this] { showSuccess(ui.targetItem, Success::BurstAndBlow); }));
    chosen = {};
  }
};
// The second entry opens the same class and layout under the hero's name.
const View<MingWenHeChengView> role, hero{{.name = "HeroMingWenHeChengView", .layout = "MingWenHeChengView"}};
}  // namespace
