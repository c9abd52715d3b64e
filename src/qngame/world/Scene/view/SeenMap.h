#pragma once
#include "core/path/mapconfigdata.h"
#include "platform/art/skin.h"
#include "platform/widget/brush.h"
#include "qngame/world/Scene/Actor.h"

constexpr Colour enemyRed = rgb(0xe8573f), friendGreen = rgb(0x8fdc6a);  // colours of rings and life bars

Brush::Place footOf(const ActorVo& who);  // the point below the actor, on the layers of the map
float sideOf(const ActorVo& who);         // the side of the square that a figure fills; monsters of a herd differ a little
float heightOf(const ActorVo& who);       // from the feet to the top of the visible figure
/// Rounds to whole pixels of the screen, so that a figure doesn't tremble while the map moves below it.
Brush::Place onPixels(Brush::Place at);

/// The player's map as it is drawn now. Places are those of its layers.
struct SeenMap {
  const MapConfigData* map = nullptr;
  Brush::Place middle{};                     // the place in the middle of the screen
  double time = 0;                           // how many seconds the player has been in the game
  std::vector<const ActorSo*> actors;        // the actors in view, the farthest first; the pointers are valid only until the next event
  std::vector<std::pair<i64, Rect>> beasts;  // where monsters were last drawn: large ones may be drawn beside their cell

  void lookAround();  // fills `actors`
  Brush::Place placeOf(MapPoint at) const;
  Rect figureOf(const ActorVo& who) const;
  bool isTouched(const ActorVo& who, Brush::Place at) const;
};
