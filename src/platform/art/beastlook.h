#pragma once
#include "base/color.h"

struct SDL_Surface;

enum class BeastKind {  // a new kind also needs a row in anatomyOf()
  Horse,
  Boar,
  Wolf,
  Bear,
  Yak,
  Gryphon,
  SeaHorse,
  Serpent,
  Dragon,
  Bull,
  Rhino,
  Tiger,
  Lion,
  Rat,
  Ape,
  Adder,
  Lizard,
  Tortoise,
  Scorpion,
  Crab,
  Spider,
  Toad,
  Deer,
  Bird,
  Hornet,
  Treeman,
  Flag,
  StoneLizard,
  Bat,
  Merman,
  Owl
};
/// The looks of a beast on the map, ridden or not, of which the client has no picture. shared/character/Bodies.cpp lists those of all
/// beasts.
struct BeastLook {
  Colour coat, mane;        // mane: also the colour of feathers, bristles and fins
  Colour face{0, 0, 0, 0};  // transparent: the face has the colour of the coat
  BeastKind build = BeastKind::Horse;
  float legs = 1, girth = 1;  // compared with a horse; legs: how long its legs are; girth: how thick it is
  bool saddled = true;
};
constexpr int beastSteps = 8;  // the pictures of a walk; one more shows it standing still
/// A pose to draw. A steed with a rider is drawn twice: all of it behind the rider, and then, with `near`, only what hides the rider: the
/// near flank, and the neck when it comes towards us. `turn` is where it looks, in eighths clockwise from the right.
struct BeastPose {
  int turn = 0;
  int step = beastSteps;  // which picture of its walk; by default it stands
  bool near = false;
  float fallen = 0;  // 1: it lies on its side
};
float seatOf(const BeastLook& steed);    // how high the saddle is above its feet, in a picture of side 1
float groundOf(const BeastLook& steed);  // how far down its feet are in such a picture
float reachOf(const BeastLook& steed);   // how far its snout is ahead of its middle
bool flies(const BeastLook& steed);
SDL_Surface* drawBeast(const BeastLook& steed, const BeastPose& pose, int side);
