#pragma once
#include "qngame/world/Scene/Actor.h"

struct W;

/// What plays on the ground, below everybody's feet.

/// A footprint, which fades at once. Riders leave none; maps and the player's settings may hide them.
void addZuJiEffect(i64 effect, MapPoint at, const ActorVo& who);
/// Three of them one after the other on a widget of a window, where they stay. Places are counted from its middle.
void addZuJiShowEffect(W node, i64 effect, std::vector<MapPoint> places = {});

/// A circle fills, blinks and goes: something will strike there.
struct GroundWarning {
  float width = 1063, height = 644;
  double seconds = 1;  // until it is full
};
void warn(MapPoint at, const GroundWarning& how = {});
