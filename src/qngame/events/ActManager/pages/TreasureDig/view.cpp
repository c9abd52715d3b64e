/*
 * Shows the current floor of the mine and turns presses into requests to the server. The page
 * doesn't change the mine itself: show() redraws it from the new state, and compares that with the
 * floor and hoes shown last to announce what has changed. A press on a cell digs or takes its
 * prize, depending on the cell's state, while btnDo takes all prizes or, once the floor is
 * cleared, goes down. A second view lists the floors' best prizes, which the page hands it on
 * opening.
 */
#include "core/ui/format.h"
#include "core/ui/sample.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TreasureDig/TreasureDig.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The page 挖宝藏.
class ActSubType_43 : public ActPage<TreasureDig> {
  struct Cell {
    W back, cover, icon, best;
  };
  struct {
    RowList<Cell, i64> cells;
    W floorPrize, floorLab, hoeLab, paidLab, btnHoe, btnDo, btnPreview;
  } ui = bound();
  i64 floor = 0, hoesToday = 0;  // the values that were shown last

 public:
  ActSubType_43() {
    ui.cells.onDraw([this](Cell& row, i64 cell) { draw(row, cell); });
    ui.cells.onClick([this](i64 cell) { press(cell); });
    onClick<&ActSubType_43::takeHoes>(ui.btnHoe);
    onClick<&ActSubType_43::go>(ui.btnDo);
    ui.btnPreview->clicked = [this] { open(Open::ActSubType_43_child{itemsOf(*shown().floors)}, this); };
  }

 private:
  void show(const TreasureDig& now) override {
    // floor is 0 until the first show(), and a floor's number is at least 1, so opening the page
    // brings no tip. Both comparisons must come before the fields take the new values.
    if (floor && floor != now.floor) the<TipController>().showTip(text("恭喜您成功进入第%s层", now.floor));
    // Going from 5 hoes to 20 with a limit of 20 reports 15 taken and 0 left. The daily reset to 0
    // isn't a rise, so it brings no tip.
    if (floor && now.hoesToday > hoesToday)
      the<TipController>().showTip(text("成功领取%s个矿锄,今日还可领取%s个", now.hoesToday - hoesToday, now.mostHoes - now.hoesToday));
    floor = now.floor;
    hoesToday = now.hoesToday;
    List cells;
    if (!now.isCleared())
      for (i64 cell = 1; cell <= now.size; ++cell) cells.push_back(cell);
    ui.cells.show(std::move(cells));
    addGloabItemToNode(ui.floorPrize, itemOf(nth(*now.floors, now.floor)), {.bgPath = ""});
    ui.floorLab->setText(text("第%s层", now.floor));
    ui.hoeLab->setText(text("<font align=center>拥有矿锄：%s</font>", setTextColorExp(text("%s", now.hoes), now.hoes > 0)));
    ui.paidLab->setText(text("今日充值：<font color=#00ff00>%s钻石</font>", now.paid));
    ui.btnHoe->grey = !now.canTakeHoes();
    ui.btnHoe->flash(now.hoesToFetch > 0);
    ui.btnDo->setText(nextStep(now));
    ui.btnDo->setEnabled(!(now.isCleared() && now.isLast()));
    ui.btnDo->grey = !now.hasReady() && !now.isCleared();  // a touch says that the player has to dig first
    ui.btnDo->flash(now.hasReady() || (now.isCleared() && !now.isLast()));
  }
  static const char* nextStep(const TreasureDig& now) {
    if (!now.isCleared()) return "领取奖励";
    return now.isLast() ? "已领完" : "进入下一层";
  }
  void draw(Cell& row, i64 cell) {
    const auto& grid = shown().grid;
    const bool isReady = shown().isReady(cell);
    const bool isTaken = nth(shown().taken, cell);
    // A covered cell shows back and cover, an uncovered one back and icon, and a taken one none of
    // them.
    row.back->setVisible(!isTaken);
    row.cover->setVisible(!isReady && !isTaken);
    row.icon->setVisible(isReady);
    row.best->setVisible(isReady && grid.best == cell);  // marks the best prize of the floor
    if (isReady) addGloabItemToNode(row.icon, itemOf(grid.cells.at(cell)), {.noEnable = true});
  }
  void press(i64 cell) {
    // isReady() is false for taken cells too, so without this line a press on one would go on to
    // ask for digging there again.
    if (nth(shown().taken, cell)) return;
    if (shown().isReady(cell)) return request(ui.btnDo, TreasureDig::TakePrize, {.text = text("%s", cell)});
    if (const Can can = shown().canDig(); !can) return refuse(can);
    constexpr int dust = 79488;
    if (Widget* dug = ui.cells.rowOf(cell)) dug->effect(dust);
    request(ui.btnDo, TreasureDig::Dig, {.text = text("%s", cell)});
  }
  void takeHoes() { request(ui.btnHoe, shown().canTakeHoes(), TreasureDig::TakeHoes); }
  void go() {
    if (shown().isCleared()) return request(ui.btnDo, TreasureDig::NextFloor);
    // The server reads 0 as a wish for all prizes, which is free for this since cells count from
    // 1.
    constexpr auto allCells = "0";
    request(ui.btnDo, shown().canTakePrizes(), TreasureDig::TakePrize, {.text = allCells});
  }
};
const ActView<ActSubType_43> page;

/// Lists the best prize of each floor.
class ActSubType_43_child : public BaseView {
  struct Floor {
    W icon, number;
  };
  struct {
    RowList<Floor, Item> floors;
  } ui = bound();

 public:
  ActSubType_43_child() {
    ui.floors.onDraw([](Floor& row, const Item& prize, size_t i) {
      addGloabItemToNode(row.icon, prize, {.bgPath = "common_item_high_bg_3.png"});
      // i counts from 0, floors from 1.
      row.number->setText(text("第%s层", i + 1));
    });
  }
  void updateView(const Open::ActSubType_43_child& how) { ui.floors.show(how.prizes); }
};
const View<ActSubType_43_child> preview{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::ActSubType_43_child{{{.item_type = 60021031, .item_num = 5}, {.item_type = 60035001, .item_num = 10}}}};
}  // namespace
