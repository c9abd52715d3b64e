#pragma once
#include "qngame/shared/character/Figures.h"

/// A figure beside the prizes: an effect, or an item's clothes on the player's own figure.
struct PrizeFigure {
  i64 effectid;
  std::optional<double> scale;
  std::optional<bool> flipX;
};
using PrizeFigures = std::vector<PrizeFigure>;

/// Shows the figure at that place of the list, if there is one, and removes the others.
inline void showFigure(W node, const PrizeFigures& figures, size_t place) {
  for (auto& other : figures) removeEffect(node, other.effectid);
  if (place >= figures.size()) return;
  const PrizeFigure& figure = figures[place];
  addEffect(node, figure.effectid, {.scale = float(figure.scale.value_or(1)), .flipx = figure.flipX.value_or(false)});
}
