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
/// The looks of a beast on the map, ridden or not.
struct Steed {
  Colour coat, mane;        // mane: also the colour of feathers, bristles and fins
  Colour face{0, 0, 0, 0};  // transparent: the face has the colour of the coat
  Build build = Build::Horse;
  float legs = 1, girth = 1;  // compared with a horse: the length of its legs, and how thick it is
  bool saddled = true;
};
constexpr int steedSteps = 8;  // the pictures of a walk; one more shows it standing still
/// A pose to draw. A steed with a rider is drawn twice: all of it behind the rider, and then, with `near`, only what hides the rider: the
/// near flank, and the neck when it comes towards us. `turn` is where it looks, in eighths clockwise from the right.
struct SteedPose {
  int turn = 0, step = steedSteps;
  bool near = false;
  float fallen = 0;  // 1: it lies on its side
};
float seatOf(const Steed& steed);    // how high the saddle is above its feet, in a picture of side 1
float groundOf(const Steed& steed);  // how far down its feet are in such a picture
float reachOf(const Steed& steed);   // how far its snout is ahead of its middle
bool flies(const Steed& steed);
SDL_Surface* drawSteed(const Steed& steed, const SteedPose& pose, int side);
