#pragma once
#include "qngame/world/Scene/Actor.h"

struct W;

/// Effects on the ground, below everybody's feet.

/// Shows a footprint, which soon fades. Riders leave none; maps and the player's settings may hide them.
void addZuJiEffect(i64 effect, MapPoint at, const ActorVo& who);
/// Shows three footprints, one after the other, on a widget of a window. They stay; their places are relative to the widget's middle.
void addZuJiShowEffect(W node, i64 effect, std::vector<MapPoint> places = {});

/// A warning on the ground before a blow: a circle fills, blinks and disappears.
struct GroundWarning {
  float width = 1063, height = 644;
  double seconds = 1;  // seconds until the circle is full
};
void warn(MapPoint at, const GroundWarning& how = {});
