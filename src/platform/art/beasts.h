#pragma once
#include "platform/art/sculpture.h"
#include "platform/art/steed.h"

/// A steed in one moment of its pace.
struct Beast {
  Steed look;
  int step;
  float back, sway;  // how high, and how far it swings

  bool walks() const { return step != steedSteps; }
  float wave(float phase) const { return walks() ? std::sin(2 * shapes::pi * (float(step) / steedSteps + phase)) : 0; }
};
/// When each leg swings, left before right and fore before hind, how far, and how high.
struct Gait {
  std::array<float, 4> phases{};
  float stride = 0, lift = 0;
  bool paws = true;
  size_t legs = 4;
};
/// What makes one build of beasts another than the next.
struct Anatomy {
  using Part = void (*)(sculpture::Sculpture&, const Beast&);
  Part head, tail;
  Gait gait;
  Part more = nullptr;  // wings, a mane of its own
};
const Anatomy& anatomyOf(Build build);
