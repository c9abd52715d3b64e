#pragma once
#include "platform/art/beastlook.h"
#include "platform/art/sculpture.h"

/// A beast at one moment of its walk, as the functions below build it.
struct Beast {
  BeastLook look;
  int step;
  float back;        // how high its back is
  float sway = 0;    // how far head and tail swing at this moment
  float spread = 1;  // how far its wings are open: they close as it falls
  float fallen = 0;  // 1: it lies on its side

  bool walks() const { return step != beastSteps; }
  /// Swings from -1 to 1 and back in each pace; 0 while it stands. A phase of 0.5 is half a pace ahead.
  float wave(float phase) const { return walks() ? std::sin(2 * shapes::pi * (float(step) / beastSteps + phase)) : 0; }
};
/// How the legs walk.
struct Gait {
  std::array<float, 4> phases{};  // when each leg swings: fore left, fore right, hind left, hind right
  float stride = 0, lift = 0;     // how far and how high it swings
  bool paws = true;
  size_t legs = 4;
  float bone = 1;  // how thick the legs are
};
/// The differences between one kind of beasts and another.
struct Anatomy {
  using Part = void (*)(sculpture::Sculpture&, const Beast&);
  Part head, tail = nullptr;
  Gait gait{.legs = 0};                   // by default without legs: then no trunk is built either
  Part more = nullptr;                    // a further part, such as wings or a mane
  float reach = 0.74f;                    // how far its snout is ahead of its middle
  bool flies = false;                     // whether it flies, and so beats its wings at rest, too
  float ground = sculpture::usualGround;  // how far below the picture's middle its feet are
  float fur = 0;
  bool scaly = false;
  bool fallsOver = true;  // onto its side
  // Whether it turns to where it looks. Otherwise it faces us: a tall beast that lies away from us would look short.
  enum { Always, UntilItFalls, Never } turns = Always;
};
const Anatomy& anatomyOf(BeastKind build);
void crest(sculpture::Sculpture& on, const sculpture::Joints& line, Colour colour, int count, float tall);  // spikes or bristles

/// A wing of skin that is stretched between `fingers` bones. `tip` returns a point of its edge: share is 0 at the foremost finger and 1 at
/// the body, indent says how far the edge is drawn in between two fingers.
void skinWing(sculpture::Sculpture& on, const BeastLook& s, const sculpture::Joint& shoulder, const sculpture::Joint& wrist, int fingers,
              const std::function<sculpture::Joint(float share, float indent)>& tip);

// Whole creatures that don't stand on four straight legs.
void ape(sculpture::Sculpture& on, const Beast& b);
void windingSnake(sculpture::Sculpture& on, const Beast& b);
void lizard(sculpture::Sculpture& on, const Beast& b);
void stoneBack(sculpture::Sculpture& on, const Beast& b);
void tortoise(sculpture::Sculpture& on, const Beast& b);
void scorpion(sculpture::Sculpture& on, const Beast& b);
void crab(sculpture::Sculpture& on, const Beast& b);
void spider(sculpture::Sculpture& on, const Beast& b);
void toad(sculpture::Sculpture& on, const Beast& b);
void bird(sculpture::Sculpture& on, const Beast& b);
void owl(sculpture::Sculpture& on, const Beast& b);
void hornet(sculpture::Sculpture& on, const Beast& b);
void bat(sculpture::Sculpture& on, const Beast& b);
void treeman(sculpture::Sculpture& on, const Beast& b);
void merman(sculpture::Sculpture& on, const Beast& b);
void flag(sculpture::Sculpture& on, const Beast& b);
