/*
 * Answers the two presses of the page. A stroke pays an oar, draws what the cell hides, stores it
 * and gives it. Once the lighthouse is found, sailing on brings the fog back and moves to the next
 * sea.
 */
#include "qngame/ActManager/server.h"
#include "qngame/ActManager/pages/FogChart/FogChart.h"

namespace {
/// The lighthouse is as likely behind each cell that is left.
i64 hiddenIn(const FogChart& chart) {
  // With 24 cells in fog the chance is 1 in 24; with one left it is certain, so a sea can't be
  // cleared without its lighthouse.
  if (!chart.isBeaconFound() && upTo(size_t(chart.fog())) == 1) return FogChart::beacon;
  return upTo(chart.conf->finds.size());
}
Can row(ActDesk desk, i64 cell, const std::string&) {
  const FogChart chart(desk.act);
  // The range comes first, since the cell is used as an index right after it.
  if (cell < 1 || cell > FogChart::size || chart.cells[size_t(cell - 1)]) return "这里的雾已经散了";
  if (const Can paid = desk.pay({{{chart.oar, 1}}}); !paid) return paid;
  const i64 found = hiddenIn(chart);
  desk.set(desk.act.keys[FogChart::Cells] + cell, found);
  desk.give({{chart.goodsAt(found)}});
  return {};
}
Can sail(ActDesk desk, i64, const std::string&) {
  if (!FogChart(desk.act).isBeaconFound()) return "先找到这片海的灯塔";
  // The lighthouse's mark goes with the cells, so a second press is refused until the next one is
  // found.
  for (i64 cell = 1; cell <= FogChart::size; ++cell) desk.set(desk.act.keys[FogChart::Cells] + cell, 0);
  desk.raise(desk.act.keys[FogChart::Sea]);
  return {};
}
const ActServer steps{{"FogChart"}, {.answers = {{i64(0), sail}, {"row_index", row}}}};
}  // namespace
