#pragma once
#include "qngame/shared/character/Figures.h"

/// What stands beside prizes: an effect, or an item's clothes on the player's own figure.
struct PrizeFigure {
  i64 effectid;
  std::optional<double> scale;
  std::optional<bool> flipX;
};
using PrizeFigures = std::vector<PrizeFigure>;

/// One at a time, as an effect. Nothing where there is none.
inline void showFigure(W node, const PrizeFigures& figures, size_t place) {
  for (auto& other : figures) removeEffect(node, other.effectid);
  if (place >= figures.size()) return;
  const PrizeFigure& figure = figures[place];
  addEffect(node, figure.effectid, {.scale = float(figure.scale.value_or(1)), .flipx = figure.flipX.value_or(false)});
}
