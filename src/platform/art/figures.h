#pragma once
#include "base/color.h"

struct SDL_Surface;

/// A small drawn figure: the last resort for somebody of whom there is no picture, no painting and no sprite sheet. drawShape() in
/// shared/character/Figures.cpp decides which of these is shown.
struct Figure {
  enum Kind : std::uint8_t { Person, Horned, Beast, Ghost, Snake, Bird, Insect, Golem } kind = Person;
  enum Pose : std::uint8_t { Stand, LeftStep, RightStep, Strike, Dead } pose = Stand;
  std::int8_t lookX = 0, lookY = 1;  // where it looks: 1, 1 is to the right and towards the player
  Colour cloth = rgb(0xa8795c);
  bool weapon = false, wings = false, shield = false, hat = false;
};
SDL_Surface* drawFigure(const Figure& figure, int side);
SDL_Surface* drawWings(Colour colour, int side);  // a pair of spread wings
float downToFace(Figure::Kind kind);              // how far down in the picture the face is: 0 is the upper edge, 1 the lower one
