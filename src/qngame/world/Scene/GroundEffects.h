#pragma once
#include "qngame/world/Scene/Actor.h"

struct W;

/// Effects on the ground, below everybody's feet.

/// A footprint, which fades at once. Riders leave none; maps and the player's settings may hide them.
void addZuJiEffect(i64 effect, MapPoint at, const ActorVo& who);
/// Three footprints, one after the other, on a widget of a window. They stay; their places are relative to its middle.
void addZuJiShowEffect(W node, i64 effect, std::vector<MapPoint> places = {});

/// How a warning looks: where something will strike, a circle fills, blinks and disappears.
struct GroundWarning {
  float width = 1063, height = 644;
  double seconds = 1;  // until the circle is full
};
void warn(MapPoint at, const GroundWarning& how = {});
