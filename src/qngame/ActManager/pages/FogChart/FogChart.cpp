/*
 * Reads the sea, its cells and the player's oars out of the act's numbers.
 */
#include "qngame/ActManager/pages/FogChart/FogChart.h"

FogChart::FogChart(const Act& act) : oar(act["oar"].number()), oars(act.player->owned(oar)) {
  const auto& charts = act.table<Conf>("charts");
  // With three charts, two seas left behind give the third, and so do five.
  conf = &charts.at(std::min(size_t(act.number(act.keys[Sea])), charts.size() - 1));
  for (i64 cell = 1; cell <= size; ++cell) cells.push_back(act.number(act.keys[Cells] + cell));
}
