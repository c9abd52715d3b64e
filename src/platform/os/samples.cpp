#include "platform/os/samples.h"

namespace {
constexpr size_t sides = 2, window = samplesPerSecond / 5;  // window: a fifth of a second, by which the ear judges how loud something is

/// How loud the loudest moment is, 0 to 1. Deep tones count for less, as they do to the ear.
double loudnessOf(const Samples& sound) {
  constexpr double deep = 0.99;
  double heard = 0, before = 0, sum = 0, loudest = 0;
  std::vector<double> power(sound.size() / sides);
  for (size_t i = 0; i < power.size(); ++i) {
    const double now = (sound[i * sides] + sound[i * sides + 1]) / 65536.;
    heard = deep * (heard + now - before);
    before = now;
    power[i] = heard * heard;
    sum += power[i] - (i >= window ? power[i - window] : 0);
    loudest = std::max(loudest, sum);
  }
  return std::sqrt(loudest / window);
}
/// Rounds the peaks off: a crackling sound is soft between them, and could not be made loud enough otherwise.
double rounded(double sample) {
  constexpr double highest = 0.7 * 32767;
  return highest * std::tanh(sample / highest);
}
/// Removes what no ear hears, but what moves a loudspeaker: a file's offset from zero, and its rumble.
void removeRumble(Samples& sound) {
  constexpr double deep = 0.992;  // removes what is below some 60 Hz
  for (size_t side = 0; side < sides; ++side) {
    double heard = 0, before = 0;
    for (size_t i = side; i < sound.size(); i += sides) {
      const double now = sound[i];
      heard = deep * (heard + now - before);
      before = now;
      sound[i] = std::int16_t(std::clamp(heard, -32767., 32767.));
    }
  }
}
/// Makes both sides equal. Some files lean to one side, but where a sound comes from is up to whoever plays it.
void centre(Samples& sound) {
  for (size_t i = 0; i + 1 < sound.size(); i += sides) sound[i] = sound[i + 1] = std::int16_t((sound[i] + sound[i + 1]) / 2);
}
}  // namespace

void level(Samples& sound) {
  // most: the highest gain, for footsteps, which are recorded very softly.
  constexpr double wanted = 0.12, most = 64, highest = 1.5 * 32767;
  // Lengths of the fades at both ends: some files break off in the middle of a tone.
  constexpr double begins = 0.004 * samplesPerSecond, ends = 0.05 * samplesPerSecond;
  // Softens what is above 4 kHz, as coins and blades ring there, and are heard hundreds of times. mellow: this value divides the sound at 4
  // kHz; shrill: the share that is left of what is above.
  constexpr double mellow = 0.4, shrill = 0.4;
  centre(sound);
  removeRumble(sound);
  double peak = 1;
  for (auto s : sound) peak = std::max(peak, std::abs(double(s)));
  const double gain = std::min({wanted / std::max(loudnessOf(sound), 1e-6), most, highest / peak});
  const size_t frames = sound.size() / sides;
  std::array<double, sides> soft{};
  for (size_t i = 0; i < sound.size(); ++i) {
    const double edge = std::min({1., double(i / sides) / begins, double(frames - 1 - i / sides) / ends});
    double& low = soft[i % sides];
    low += mellow * (sound[i] - low);
    sound[i] = std::int16_t(rounded((low + shrill * (sound[i] - low)) * gain) * edge);
  }
}

Samples within(double seconds, const Samples& sound) {
  const size_t frames = size_t(seconds * samplesPerSecond), fades = frames / 2;
  if (sound.size() <= frames * sides) return sound;
  Samples out(sound.begin(), sound.begin() + std::ptrdiff_t(frames * sides));
  for (size_t i = fades * sides; i < out.size(); ++i) out[i] = std::int16_t(out[i] * double(frames - i / sides) / double(frames - fades));
  return out;
}

Samples atSpeed(const Samples& sound, double speed) {
  const size_t frames = sound.size() / sides;
  Samples out;
  out.reserve(size_t(double(sound.size()) / speed) + sides);
  for (double at = 0; at + 1 < double(frames); at += speed) {
    const size_t i = size_t(at) * sides;
    const double part = at - std::floor(at);
    for (size_t side : {0, 1}) out.push_back(std::int16_t(sound[i + side] * (1 - part) + sound[i + sides + side] * part));
  }
  return out;
}

void Limiter::pass(std::span<std::int16_t> sound) {
  constexpr double loudest = 0.12, rising = 0.5, falling = 0.1;  // rising, falling: how much of a change in loudness counts at once
  if (sound.empty()) return;
  double now = 0;
  for (const double sample : sound) now += sample * sample / (32768. * 32768 * double(sound.size()));
  power += (now - power) * (now > power ? rising : falling);
  const double before = std::exchange(gain, power > loudest * loudest ? loudest / std::sqrt(power) : 1);
  if (before == 1 && gain == 1) return;
  for (size_t i = 0; i < sound.size(); ++i) sound[i] = std::int16_t(sound[i] * std::lerp(before, gain, double(i) / double(sound.size())));
}
