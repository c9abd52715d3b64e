#pragma once
#include "platform/art/shapes.h"

/// Reading pictures at other sizes than their own.
namespace sampling {
using namespace shapes;

/// A colour multiplied by its alpha, from 0 to 1.
struct Light {
  float r = 0, g = 0, b = 0, a = 0;
  Light operator*(float by) const { return {r * by, g * by, b * by, a * by}; }
  void operator+=(const Light& o) {
    r += o.r;
    g += o.g;
    b += o.b;
    a += o.a;
  }
  /// This colour with another one in front of it.
  Light under(const Light& front) const {
    const float rest = 1 - front.a;
    return {front.r + r * rest, front.g + g * rest, front.b + b * rest, front.a + a * rest};
  }
};
/// A part of a picture; everything beyond it is transparent.
struct Source {
  const SDL_Surface* picture;
  int x, y, width, height;
  Light at(int i, int j) const {
    if (i < 0 || j < 0 || i >= width || j >= height || x + i >= picture->w || y + j >= picture->h) return {};
    const std::uint32_t c = row(picture, y + j)[x + i];
    const float alpha = float(c >> 24) / 255;
    const float by = alpha / 255;  // Light has values from 0 to 1, multiplied by the alpha
    return {float(c >> 16 & 255) * by, float(c >> 8 & 255) * by, float(c & 255) * by, alpha};
  }
  /// The colour at a place between pixels, mixed from the four around it.
  Light between(float px, float py) const {
    const float left = std::floor(px - 0.5f);
    const float top = std::floor(py - 0.5f);
    const float u = px - 0.5f - left;
    const float v = py - 0.5f - top;
    const int i = int(left);
    const int j = int(top);
    Light all = at(i, j) * ((1 - u) * (1 - v));
    all += at(i + 1, j) * (u * (1 - v));
    all += at(i, j + 1) * ((1 - u) * v);
    all += at(i + 1, j + 1) * (u * v);
    return all;
  }
  /// The mean of the pixels that one pixel of a smaller picture covers: a square around px, py with sides of `step` pixels.
  Light mean(float px, float py, float step) const {
    constexpr int most = 6;  // places that are looked at along each side
    const int n = std::clamp(int(std::ceil(step)), 1, most);
    if (n == 1) return between(px, py);
    Light all;
    for (int j = 0; j < n; ++j)
      for (int i = 0; i < n; ++i)
        all += between(px + step * ((float(i) + 0.5f) / float(n) - 0.5f), py + step * ((float(j) + 0.5f) / float(n) - 0.5f));
    return all * (1 / float(n * n));
  }
};
/// The colour as a pixel of a picture. A gamma below 1 makes it brighter.
inline std::uint32_t pack(const Light& c, float gamma) {
  if (c.a < 0.004f) return 0;
  const auto byte = [](float v) { return std::uint32_t(255 * v + 0.5f); };
  const auto one = [&](float v) { return byte(std::pow(clamp01(v / c.a), gamma)); };
  return byte(clamp01(c.a)) << 24 | one(c.r) << 16 | one(c.g) << 8 | one(c.b);
}
}  // namespace sampling
