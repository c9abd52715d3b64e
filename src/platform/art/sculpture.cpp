#include "platform/art/sculpture.h"

namespace sculpture {
namespace {
/// Row upon row, each of them round.
Ink scaled(const Seen& here, int x, int y, int side) {
  const int size = std::max(3, side / 70), row = y / size, at = x + row % 2 * size / 2;
  const float across = (float(at % size) + 0.5f) * 2 / float(size) - 1, down = (float(y % size) + 0.5f) * 2 / float(size) - 1;
  return here.ink.lit((1.2f - 0.32f * (across * across + down * down)) * (1 + 0.1f * chance(unsigned(row * 977 + at / size))));
}
}  // namespace

/// Lit from above left. Where limbs grow out of each other the surface is one.
Ink Sculpture::lit(int x, int y) const {
  constexpr int around = 4, stride = 2;
  constexpr float sameBody = 0.05f;
  const Seen& here = at(x, y);
  float nx = 0, ny = 0, nz = 0;
  for (int row = std::max(0, y - around); row <= std::min(side - 1, y + around); row += stride)
    for (int column = std::max(0, x - around); column <= std::min(side - 1, x + around); column += stride) {
      const Seen& other = at(column, row);
      if (std::abs(other.depth - here.depth) < sameBody) nx += other.x, ny += other.y, nz += other.z;
    }
  nx += here.x, ny += here.y, nz += here.z;
  const float facing = (-0.52f * nx - 0.68f * ny + 0.52f * nz) / std::max(0.01f, length(nx, length(ny, nz)));
  const float grain = 0.13f * chance(unsigned(y * side + x)) + 0.07f * chance(unsigned(y / 3 * side + x / 2));
  return (here.scaly ? scaled(here, x, y, side) : here.ink).lit((0.24f + 0.95f * clamp01(0.12f + 0.88f * facing)) * (1 + grain));
}

/// Hair by hair, backwards, down and away from the body: over its outline, too, and the upper over the lower.
void Sculpture::comb(std::vector<Ink>& all, bool near) const {
  const std::vector<Ink> skin = all;
  constexpr int everyOne = 5;
  const float half = float(side) / 2;  // a picture is 2 wide
  for (int y = side - 1; y >= 0; --y)
    for (int x = 0; x < side; ++x) {
      const Seen& root = at(x, y);
      if (root.fur <= 0 || (near && !root.near)) continue;
      const unsigned seed = unsigned(y * side + x);
      const float luck = chance(seed * 3 + 1);
      if (int((luck + 1) * 1000) % everyOne) continue;
      const float astray = 0.35f * chance(seed * 5 + 2);
      float dx = -0.6f * cosine + 0.9f * root.x + astray, dy = -0.6f * sine * flat + 0.45f + 0.7f * root.y;
      const float size = root.fur * half * (0.7f + 0.5f * luck), steep = std::max(0.05f, length(dx, dy));
      dx /= steep, dy /= steep;
      const Ink hair = skin[size_t(y * side + x)];
      const float tone = 1 + 0.3f * chance(seed * 7 + 5);
      for (int k = 0; k <= int(size); ++k) {
        const int column = int(float(x) + dx * float(k)), row = int(float(y) + dy * float(k));
        if (column < 0 || row < 0 || column >= side || row >= side) break;
        const Seen& there = at(column, row);
        if (there.depth > root.depth + 0.05f) break;
        all[size_t(row * side + column)] = hair.lit(tone * (0.8f + 0.45f * float(k) / size));
      }
    }
}

std::vector<Ink> Sculpture::finished(bool near) const {
  std::vector<Ink> all(seen.size());
  for (int y = 0; y < side; ++y)
    for (int x = 0; x < side; ++x)
      if (const Seen& one = at(x, y); one.ink.a > 0 && (one.near || !near)) all[size_t(y * side + x)] = lit(x, y);
  comb(all, near);
  return all;
}
}  // namespace sculpture
