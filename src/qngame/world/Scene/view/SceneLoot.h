#pragma once
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/view/GroundBrush.h"
#include "qngame/world/Scene/view/SceneFigures.h"

/// Draws the loot of dead monsters. It jumps out once they are seen to fall.
class SceneLoot : public Owner {
 public:
  SceneLoot(const SeenMap& seen, const SceneFigures& figures);
  void draw(const GroundBrush& brush) const;
  bool isLying(i64 drop) const { return jumpShareOf(drop) >= 1; }
  void forget() { jumpBegins.clear(); }

 private:
  void onDrop(const Event::DropAppeared& e);
  double jumpShareOf(i64 drop) const;     // how far the drop has jumped: below 0 it can't be seen yet, from 1 on it lies on the ground
  bool isCovered(Brush::Place at) const;  // whether an actor stands in front of this place
  const SeenMap& seen;
  const SceneFigures& figures;
  std::unordered_map<i64, double> jumpBegins;  // when each drop begins to jump
};
