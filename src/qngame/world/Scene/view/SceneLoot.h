#pragma once
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/view/GroundBrush.h"
#include "qngame/world/Scene/view/SceneFigures.h"

/// Draws what the fallen have left. It jumps out once they are seen to fall.
class SceneLoot : public Owner {
 public:
  SceneLoot(const SeenMap& seen, const SceneFigures& figures);
  void draw(const GroundBrush& brush) const;
  bool isLying(i64 drop) const { return jumpOf(drop) >= 1; }
  void forget() { jumps.clear(); }

 private:
  void onDrop(const Event::DropAppeared& e);
  double jumpOf(i64 drop) const;          // how far the drop has jumped: below 0 it isn't seen yet, from 1 on it lies there
  bool isCovered(Brush::Place at) const;  // by somebody who stands in front of it
  const SeenMap& seen;
  const SceneFigures& figures;
  std::unordered_map<i64, double> jumps;  // when each drop begins to jump
};
