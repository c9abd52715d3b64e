#pragma once
#include "base/color.h"

struct SDL_Surface;

enum class Build {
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
/// A beast as it stands on the map.
struct Steed {
  Colour coat, mane;        // or its feathers, bristles and fins
  Colour face{0, 0, 0, 0};  // unseen: that of the coat
  Build build = Build::Horse;
  float legs = 1, girth = 1;  // beside a horse's
  bool saddled = true;
};
constexpr int steedSteps = 8;  // pictures of a pace; one more of standing still
/// What lies behind its rider, or what hides him: the near flank, and the neck when it comes towards us. `turn` is where it looks, in
/// eighths clockwise from the right.
struct SteedPose {
  int turn = 0, step = steedSteps;
  bool near = false;
  float fallen = 0;  // 1: it lies on its side
};
float seatOf(const Steed& steed);    // so high above its feet is the saddle, in a picture of side 1
float groundOf(const Steed& steed);  // so far down are its feet in such a picture
float reachOf(const Steed& steed);   // so far before its middle is its snout
bool flies(const Steed& steed);
SDL_Surface* drawSteed(const Steed& steed, const SteedPose& pose, int side);
