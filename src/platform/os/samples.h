#pragma once
#include "base/base.h"

/// One sound as the mixer takes it: the left and the right sample in turn.
using Samples = std::vector<std::int16_t>;
constexpr int samplesPerSecond = 44100;

/// Makes sounds from many sources alike: in the middle between left and right, equally loud, and without a click at either end.
void normalise(Samples& sound);
/// The beginning of the sound, which dies away within these seconds; all of it if it is shorter.
Samples shortened(double seconds, const Samples& sound);
/// The sound played `speed` times as fast, and so higher.
Samples atSpeed(const Samples& sound, double speed);
/// Holds back all that plays together while it is too loud: some music has drums that would drown the whole game.
class Limiter {
 public:
  void pass(std::span<std::int16_t> sound);  // the next piece of what is heard, some hundredths of a second long

 private:
  double power = 0;  // the square of the recent loudness
  double gain = 1;   // what the last piece was multiplied by at its end
};
