/*
 * Draws the sea as a list of cells, with the oars and the lighthouse's prize beside it. A press on
 * a fogged cell goes through row to the server's answer for "row_index"; the sail button sends
 * operation 0 without an index, which is the answer for sailing on. What either changes is seen
 * when show gets the new model.
 */
#include "qngame/ActManager/pages/FogChart/FogChart.h"

#include "core/ui/format.h"
#include "qngame/ActManager/ActPage.h"

namespace {
class FogChartPage : public ActPage<FogChart> {
  struct Cell {
    W found, beacon, fog;
  };
  struct {
    RowList<Cell, i64> cells;
    W name, lighthouse, state, oars, sail;
  } ui = bound();

 public:
  FogChartPage() {
    ui.cells.onDraw([this](Cell& cell, i64 found, size_t i) {
      cell.fog->setVisible(!found);
      cell.fog->setEnabled(true);
      // Cells are numbered from 1 on the server, so the first in the list is sent as 1.
      cell.fog->clicked = [this, fog = cell.fog, number = i64(i) + 1] { row(fog, number); };
      cell.found->setVisible(found != 0);
      cell.beacon->setVisible(found == FogChart::beacon);
      // The lighthouse is drawn as a find too, with its own goods; fog has none, and goodsAt
      // mustn't be asked for a 0.
      if (found) addGloabItemToNode(cell.found, itemsOf({{shown().goodsAt(found)}}).front());
    });
    onClick<&FogChartPage::sail>(ui.sail);
  }

 private:
  void show(const FogChart& now) override {
    ui.cells.show(now.cells);
    ui.name->setText(now.conf->name);
    addGloabItemToNode(ui.lighthouse, itemsOf(now.conf->beacon).front());
    ui.state->setText(now.isBeaconFound() ? "灯塔已找到" : text("灯塔在余下%s片雾中", now.fog()));
    ui.oars->setText(text("<font align=center>短桨：%s</font>", setTextColorExp(text("%s", now.oars), now.oars > 0)));
    ui.sail->setEnabled(now.isBeaconFound());
    ui.sail->flash(now.isBeaconFound());
  }
  void row(W fog, i64 cell) {
    if (!shown().oars) return refuse(shown().oar);
    request(fog, cell, {.index = "row_index"});
  }
  void sail() { request(ui.sail, 0); }
};
const ActView<FogChartPage> page{{.name = "FogChart", .layout = "FogChart"}};
}  // namespace
