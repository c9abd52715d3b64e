#pragma once
#include "platform/art/sculpture.h"
#include "platform/art/steed.h"

/// A steed in one moment of its pace.
struct Beast {
  Steed look;
  int step;
  float back, sway;  // how high, and how far it swings
  float spread = 1;  // of its wings: they close as it falls
  float fallen = 0;  // as in its pose

  bool walks() const { return step != steedSteps; }
  float wave(float phase) const { return walks() ? std::sin(2 * shapes::pi * (float(step) / steedSteps + phase)) : 0; }
};
/// When each leg swings, left before right and fore before hind, how far, and how high.
struct Gait {
  std::array<float, 4> phases{};
  float stride = 0, lift = 0;
  bool paws = true;
  size_t legs = 4;
  float bone = 1;  // how thick they are
};
/// What makes one build of beasts another than the next.
struct Anatomy {
  using Part = void (*)(sculpture::Sculpture&, const Beast&);
  Part head, tail = nullptr;
  Gait gait{.legs = 0};  // without legs there is no trunk either
  Part more = nullptr;   // wings, a mane of its own
  float reach = 0.74f;   // as far ahead as its snout
  bool flies = false;    // and so it beats its wings at rest, too
  float ground = sculpture::usualGround;
  float fur = 0;
  bool scaly = false;
  bool rolls = true;                                    // onto its side as it falls
  enum { Always, UntilItFalls, Never } turns = Always;  // else it faces us: what is tall and lies away from us would look short
};
const Anatomy& anatomyOf(Build build);
void crest(sculpture::Sculpture& on, const sculpture::Joints& line, Colour colour, int count, float tall);  // spikes or bristles

/// A wing of skin between so many fingers, whose edge is hollow between their tips: share 0 is the foremost, 1 at the body.
void skinWing(sculpture::Sculpture& on, const Steed& s, const sculpture::Joint& shoulder, const sculpture::Joint& wrist, int fingers,
              const std::function<sculpture::Joint(float share, float hollow)>& tip);

// Whole creatures that don't stand on four straight legs.
void ape(sculpture::Sculpture& on, const Beast& b);
void adder(sculpture::Sculpture& on, const Beast& b);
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
