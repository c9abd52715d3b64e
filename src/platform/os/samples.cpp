#include "platform/os/samples.h"

namespace {
constexpr size_t sides = 2, window = samplesPerSecond / 5;  // window: a fifth of a second, by which the ear judges how loud something is

/// Weakens the deep tones of a row of samples. The nearer `keeps` is to 1, the fewer tones are deep enough for that.
class HighPass {
 public:
  explicit HighPass(double keeps) : keeps(keeps) {}
  double pass(double sample) {
    result = keeps * (result + sample - lastSample);
    lastSample = sample;
    return result;
  }

 private:
  const double keeps;
  double result = 0, lastSample = 0;
};
/// Weakens high tones: coins and blades ring there, and are heard hundreds of times.
class Softener {
 public:
  double pass(double sample) {
    constexpr double lowPass = 0.4;    // lets tones below 4 kHz pass
    constexpr double highShare = 0.4;  // what is left of higher tones
    low += lowPass * (sample - low);
    const double high = sample - low;
    return low + highShare * high;
  }

 private:
  double low = 0;
};
/// How loud the loudest moment is, 0 to 1. Deep tones count for less, as they do to the ear.
double loudnessOf(const Samples& sound) {
  HighPass ear(0.99);
  double inWindow = 0, loudest = 0;
  std::vector<double> power(sound.size() / sides);
  for (size_t i = 0; i < power.size(); ++i) {
    const double heard = ear.pass((sound[i * sides] + sound[i * sides + 1]) / 65536.);
    power[i] = heard * heard;
    inWindow += power[i] - (i >= window ? power[i - window] : 0);
    loudest = std::max(loudest, inWindow);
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
  for (size_t side = 0; side < sides; ++side) {
    HighPass audible(0.992);  // removes what is below some 60 Hz
    for (size_t i = side; i < sound.size(); i += sides) sound[i] = std::int16_t(std::clamp(audible.pass(sound[i]), -32767., 32767.));
  }
}
/// Makes both sides equal. Some files lean to one side, but where a sound comes from is up to whoever plays it.
void centre(Samples& sound) {
  for (size_t i = 0; i + 1 < sound.size(); i += sides) {
    const auto middle = std::int16_t((sound[i] + sound[i + 1]) / 2);
    sound[i] = sound[i + 1] = middle;
  }
}
}  // namespace

void normalise(Samples& sound) {
  constexpr double wanted = 0.12;          // the loudness that all sounds get
  constexpr double mostGain = 64;          // as footsteps need it, which are recorded very softly
  constexpr double highest = 1.5 * 32767;  // no peak may be higher before rounded() softens it
  centre(sound);
  removeRumble(sound);
  double peak = 1;
  for (auto s : sound) peak = std::max(peak, std::abs(double(s)));
  const double gain = std::min({wanted / std::max(loudnessOf(sound), 1e-6), mostGain, highest / peak});

  // The lengths of the fades at both ends: some files break off in the middle of a tone.
  constexpr double fadeIn = 0.004 * samplesPerSecond;
  constexpr double fadeOut = 0.05 * samplesPerSecond;
  const size_t frames = sound.size() / sides;
  std::array<Softener, sides> softeners;
  for (size_t i = 0; i < sound.size(); ++i) {
    const size_t frame = i / sides;
    const double fade = std::min({1., double(frame) / fadeIn, double(frames - 1 - frame) / fadeOut});
    sound[i] = std::int16_t(rounded(softeners[i % sides].pass(sound[i]) * gain) * fade);
  }
}

Samples shortened(double seconds, const Samples& sound) {
  const size_t frames = size_t(seconds * samplesPerSecond);
  const size_t fadesFrom = frames / 2;
  if (sound.size() <= frames * sides) return sound;
  Samples out(sound.begin(), sound.begin() + std::ptrdiff_t(frames * sides));
  for (size_t i = fadesFrom * sides; i < out.size(); ++i)
    out[i] = std::int16_t(out[i] * double(frames - i / sides) / double(frames - fadesFrom));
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
  double ofPiece = 0;
  for (const double sample : sound) ofPiece += sample * sample / (32768. * 32768 * double(sound.size()));
  power += (ofPiece - power) * (ofPiece > power ? rising : falling);
  const double lastGain = gain;
  gain = power > loudest * loudest ? loudest / std::sqrt(power) : 1;
  if (lastGain == 1 && gain == 1) return;
  for (size_t i = 0; i < sound.size(); ++i)  // from one gain to the other in small steps, as a jump would click
    sound[i] = std::int16_t(sound[i] * std::lerp(lastGain, gain, double(i) / double(sound.size())));
}
