#pragma once
#include "base/base.h"

/// One sound as the mixer takes it: left and right in turn.
using Samples = std::vector<std::int16_t>;
constexpr int samplesPerSecond = 44100;

/// Files come from many hands: each is brought to the middle and the same loudness, and begins and ends without a click.
void level(Samples& sound);
/// A longer one's beginning, which dies away by then.
Samples within(double seconds, const Samples& sound);
/// Played so much faster, and higher.
Samples atSpeed(const Samples& sound, double speed);
/// Some music has drums that drown the whole game: what sounds together is held back while it is that loud.
class Limiter {
 public:
  void pass(std::span<std::int16_t> sound);  // some hundredths of a second, one after the other

 private:
  double power = 0, gain = 1;
};
