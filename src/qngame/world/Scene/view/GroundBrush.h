#pragma once
#include "platform/art/skin.h"
#include "qngame/world/Scene/view/MapGround.h"

/// Draws things on the ground that players look for, such as loot: first below the trees, and then once more, faintly, over them.
class GroundBrush {
 public:
  enum class Turn { Under, Through };
  GroundBrush(Brush& brush, MapGround& ground, Turn turn) : brush(brush), ground(ground), turn(turn) {}
  bool sees(Rect place) const { return brush.sees(place); }
  bool isOverFigures() const { return turn == Turn::Through; }
  /// Draws a thing that touches the ground at footY. In the turn Under, what stands in front of the thing covers it. In the turn Through,
  /// the thing shines through what covers it.
  template <class Draw> void lay(Rect at, float footY, Draw draw) const {
    constexpr double clear = 0.5, dim = 0.2;
    if (turn == Turn::Under) {
      draw(brush);
      ground.drawInFrontOf(brush, at, footY);
    } else if (ground.isHidden(at, footY)) {
      Brush through = brush.faded(ground.isBehindHouse(at, footY) ? dim : clear);
      draw(through);
    }
  }
  void layRing(Brush::Place middle, float side, Colour colour) const {
    const Rect at{middle.x - side / 2, middle.y - side / 4, side, side / 2};
    lay(at, middle.y, [&](Brush& b) { b.sign(Skin::Sign::Ring, colour, at); });
  }

 private:
  Brush& brush;
  MapGround& ground;
  Turn turn;
};
