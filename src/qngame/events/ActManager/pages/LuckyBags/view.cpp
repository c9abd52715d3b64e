/*
 * Shows the player's bags one to a cell and lets the player open or combine them. LuckyBags works
 * out from the activity's data how many openings are left and which better bags the materials are
 * enough for; show() puts this on the widgets. Clicks are checked against the same state before a
 * message goes out, and the server does the actual opening and combining.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/LuckyBags/LuckyBags.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The page 幸运福袋.
class ActSubType_19 : public ActPage<LuckyBags> {
  struct Cell {
    W icon, name;
  };
  struct {
    AwardList awardList;
    RowList<Cell, i64> bagList;  // its data are item types; 0 stands for an empty place
    W btnGet, rechargeLab, dest;
  } ui = bound();

 public:
  ActSubType_19() {
    ui.bagList.onDraw([this](Cell& cell, i64 bag, size_t place) {
      addGloabItemToNode(cell.icon, {.item_type = bag}, {.noEnable = true});
      // The best bags come first. The player should open these, and combine the others.
      const bool isNextToOpen = place == 0 && bag == LuckyBags::best;
      cell.icon->flash(isNextToOpen && shown().left);
      cell.name->setText(bag ? getItemNameTxt(bag) : "");
    });
    ui.bagList.onClick([this](i64 bag) {
      const bool isEmptyPlace = bag == 0;
      if (!isEmptyPlace) openBag(bag);
    });
    onClick<&ActSubType_19::combine>(ui.btnGet);
  }

 private:
  void show(const LuckyBags& now) override {
    ui.awardList.show(itemsOf(getAct().table<Goods>("award_show")));
    List cells;
    for (auto& [bag, held] : now.bags) cells.insert(cells.end(), size_t(held), bag);
    // Rounds up to whole rows of five, but shows at least ten rows. With 52 bags, (52 + 4) / 5 * 5
    // gives 55 cells; with 3 bags it gives 5, so 50 are shown. The cells that resize() adds hold
    // 0, the sign of an empty place.
    constexpr size_t perRow = 5, least = 50;
    const size_t cellsInFullRows = (cells.size() + perRow - 1) / perRow * perRow;
    cells.resize(std::max(least, cellsInFullRows));
    ui.bagList.show(std::move(cells));
    ui.btnGet->grey = now.crafts.empty();
    ui.btnGet->flash(!now.crafts.empty());
    ui.rechargeLab->setText(text("今日剩余开启次数：%s", setTextColorExp(text("%s次", now.left), now.left > 0)));
    ui.dest->setText(getAct()["dest"].text());
  }
  void openBag(i64 bag) {
    if (const Can can = shown().canOpen(); !can) return refuse(can);
    const auto use = [bag] {
      // Looked up when the bag is used rather than at the click: the player may take a while to
      // confirm, and the bag may be gone by then.
      const auto held = the<BagController>().getItemDataByTypeId(bag);
      constexpr i64 one = 1, noParameter = 0;
      if (!held.empty()) send<c2s::use_item>(held.front().item_id, one, noParameter);
    };
    if (bag == LuckyBags::best) return use();
    the<TipController>().showOnceAgainToday(this, {.des = "当前开启的福袋不是最高品质，确定开启吗？<br/>（所有品质福袋公用开启次数）",
                                                   .key = "actType_19",
                                                   .confirmCall = use,
                                                   .hideLogin = true});
  }
  void combine() {
    if (shown().crafts.empty()) return refuse("当前拥有的福袋不满足合成条件");
    constexpr bool forHero = false;
    for (auto& craft : shown().crafts) {
      // A craft knows only the item type of its material, but the request names the player's own
      // items by their ids.
      List ids;
      for (auto& item : the<BagController>().getItemDataByTypeId(craft.material)) ids.push_back(item.item_id);
      send<c2s::item_formula>(craft.target, ids, craft.times, forHero);
    }
    restUntilAnswer({ui.btnGet});
  }
};
const ActView<ActSubType_19> page;
}  // namespace
