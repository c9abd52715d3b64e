/*
 * Computes plates, signs, icons and glows pixel by pixel, and guesses from a picture's name which
 * of them may replace it. A drawing function hands paint the colour for the middle of each pixel.
 * These colours rest on distances that are negative inside a shape and positive outside, and the
 * last pixel around an outline gets partial cover, which makes it smooth. Each drawing is a new
 * surface.
 */
#include "platform/skin.h"

#include <SDL.h>

#include <cmath>

namespace Skin {
namespace {
/// Fills a picture from a function of the place; colours are not premultiplied.
template <class F> SDL_Surface* paint(int width, int height, F colourAt) {
  SDL_Surface* s = SDL_CreateRGBSurfaceWithFormat(0, std::max(1, width), std::max(1, height), 32, SDL_PIXELFORMAT_ARGB8888);
  if (!s) throw Error("no memory for a picture");
  for (int y = 0; y < s->h; ++y) {
    // Rows are pitch bytes apart, which can be more than four times the width.
    auto* line = reinterpret_cast<std::uint32_t*>(static_cast<char*>(s->pixels) + y * s->pitch);
    for (int x = 0; x < s->w; ++x) {
      const Colour c = colourAt(float(x) + 0.5f, float(y) + 0.5f);
      line[x] = std::uint32_t(c.a) << 24 | std::uint32_t(c.r) << 16 | std::uint32_t(c.g) << 8 | c.b;
    }
  }
  return s;
}
float clamp01(float v) { return std::clamp(v, 0.f, 1.f); }
/// How far a place is outside (above 0) or inside (below 0) a box with round corners.
float boxDistance(float x, float y, float w, float h, float radius) {
  // In a 100 by 40 box with radius 10, the place (100, 20) gives dx 10 and dy -10, so 10 - 10 = 0,
  // on the edge; the corner (100, 40) gives 14.1 - 10 = 4.1, outside.
  const float dx = std::abs(x - w / 2) - w / 2 + radius, dy = std::abs(y - h / 2) - h / 2 + radius;
  return std::min(std::max(dx, dy), 0.f) + std::hypot(std::max(dx, 0.f), std::max(dy, 0.f)) - radius;
}
float lineDistance(float x, float y, float x1, float y1, float x2, float y2) {
  // t is the nearest point's share of the way, held between the two ends, which makes strokes end
  // round. The ends must differ, or this divides by zero.
  const float dx = x2 - x1, dy = y2 - y1, t = clamp01(((x - x1) * dx + (y - y1) * dy) / (dx * dx + dy * dy));
  return std::hypot(x - x1 - t * dx, y - y1 - t * dy);
}

struct Style {
  Colour top, bottom, edge;
  float radius, edgeWidth, innerLine;  // innerLine: strength of the fine line inside the edge
};
constexpr Colour alpha(unsigned hex, int a) {
  return {std::uint8_t(hex >> 16), std::uint8_t(hex >> 8), std::uint8_t(hex), std::uint8_t(a)};
}
// clang-format off: one plate a line, in the order of their names
constexpr Style styles[] = {
    {alpha(0x2b2420, 252), alpha(0x17120f, 252), rgb(0xa07a3e), 10, 2.5f, 0.5f},     // Window
    {alpha(0x3a3028, 205), alpha(0x241d18, 205), alpha(0x6e5836, 230), 6, 1.2f, 0},  // Panel
    {alpha(0x120e0b, 215), alpha(0x1d1712, 215), alpha(0x4a3c28, 230), 5, 1.2f, 0},  // Inset
    {rgb(0xa8552a), rgb(0x5e2712), rgb(0xe0b062), 7, 1.6f, 0.45f},                   // Button
    {rgb(0x5c5750), rgb(0x3a3632), rgb(0x7d776c), 7, 1.6f, 0.2f},                    // ButtonOff
    {rgb(0x3d332a), rgb(0x2a221b), rgb(0x6e5836), 6, 1.4f, 0},                       // Tab
    {rgb(0x94602a), rgb(0x593414), rgb(0xf0cf7e), 6, 1.8f, 0.5f},                    // TabOn
    {alpha(0x40362c, 190), alpha(0x30271f, 190), alpha(0x5c4a30, 200), 4, 1, 0},     // Row
    {alpha(0xe6b450, 46), alpha(0xe6b450, 22), rgb(0xf0cf7e), 5, 2, 0},              // RowOn
    {rgb(0x0f0c0a), rgb(0x221b15), rgb(0x5c4a30), 4, 1.2f, 0},                       // Bar
    {rgb(0xe0a03c), rgb(0x9c5a18), rgb(0xf5d78a), 3, 0.8f, 0},                       // Fill
    {rgb(0x2c2520), rgb(0x191411), rgb(0x8a6d3c), 6, 2, 0.3f},                       // Icon
    {alpha(0x1c1713, 244), alpha(0x0f0c0a, 244), rgb(0xb08a4a), 8, 1.8f, 0.3f},      // Tip
};
// clang-format on

SDL_Surface* drawPlate(const Style& s, int width, int height) {
  const float w = float(width), h = float(height), radius = std::min({s.radius, w / 2, h / 2});
  return paint(width, height, [&](float x, float y) {
    const float d = boxDistance(x, y, w, h, radius);
    Colour c = s.top.mix(s.bottom, y / h);
    if (s.innerLine > 0) {
      // The line is strongest 2.5 pixels inside the edge's inner border and gone one pixel to
      // either side; for Window, whose edge is 2.5 wide, that is 5 pixels in.
      const float line = clamp01(1 - std::abs(d + s.edgeWidth + 2.5f));
      c = c.mix({s.edge.r, s.edge.g, s.edge.b, c.a}, line * s.innerLine);
    }
    // For Window the edge colour is full at 2 pixels in and gone at 3.
    c = c.mix(s.edge, clamp01(d + s.edgeWidth + 0.5f));
    return c.with(clamp01(0.5f - d));
  });
}

constexpr float pi = 3.14159265f;
float starDistance(float x, float y) {  // in a disc of radius 1
  const float angle = std::atan2(x, -y), step = 2 * pi / 5;
  // The star is folded onto a tenth of itself: remainder picks the nearest of five tips, and abs
  // lays its two halves on each other. What is left is the distance to one line from tip to notch;
  // the centre gives about -0.38.
  const float a = std::abs(std::remainder(angle, step)), r = std::hypot(x, y);
  const float px = r * std::sin(a), py = r * std::cos(a);  // one half point: from the tip (0, 1) to the notch
  const float notch = 0.45f, nx = notch * std::sin(step / 2), ny = notch * std::cos(step / 2);
  return (px * (1 - ny) + (py - 1) * nx) / std::hypot(1 - ny, nx);
}
/// Distance to a sign in a square of side 2 around 0.
float signDistance(Sign sign, float x, float y) {
  switch (sign) {
    case Sign::Cross:
      // Subtracting from a line's distance gives it thickness, here 0.14 to each side.
      return std::min(lineDistance(x, y, -0.55f, -0.55f, 0.55f, 0.55f), lineDistance(x, y, -0.55f, 0.55f, 0.55f, -0.55f)) - 0.14f;
    case Sign::Tick:
      return std::min(lineDistance(x, y, -0.6f, 0.05f, -0.15f, 0.5f), lineDistance(x, y, -0.15f, 0.5f, 0.65f, -0.5f)) - 0.14f;
    case Sign::Arrow: return std::min(lineDistance(x, y, -0.35f, -0.6f, 0.35f, 0), lineDistance(x, y, -0.35f, 0.6f, 0.35f, 0)) - 0.15f;
    case Sign::Star: return starDistance(x, y);
    case Sign::Disc: return std::hypot(x, y) - 0.9f;
    case Sign::Ring: return std::abs(std::hypot(x, y) - 0.78f) - 0.12f;
    // The sum grows by about 1.31 for each step straight out, so 0.75 brings it close to a true
    // distance and the edge stays about one pixel soft.
    case Sign::Gem: return (std::abs(x) + std::abs(y) * 0.85f - 0.85f) * 0.75f;
    case Sign::Figure: {
      const float head = std::hypot(x, y + 0.55f) - 0.24f,
                  body = std::max(std::abs(x) * 1.1f - 0.22f - (y + 0.3f) * 0.28f, std::abs(y - 0.32f) - 0.6f);
      return std::min(head, body);
    }
  }
  return 1;
}
}  // namespace

SDL_Surface* draw(Plate plate, int width, int height) { return drawPlate(styles[size_t(plate)], width, height); }
SDL_Surface* draw(Sign sign, int width, int height) {
  const float side = float(std::min(width, height)) / 2;
  return paint(width, height, [&](float x, float y) {
    const float u = (x - float(width) / 2) / side, v = (y - float(height) / 2) / side;
    // Times side turns the distance into pixels: in a 40 by 40 picture 0.025 is half a pixel,
    // where the cover ends.
    return Colour{}.mix(rgb(0xb8b8b8), clamp01(v * 0.5f + 0.5f)).with(clamp01(0.5f - signDistance(sign, u, v) * side));
  });
}
SDL_Surface* drawIcon(Colour quality, int width, int height) {
  Style s = styles[size_t(Plate::Icon)];
  s.edge = quality;
  s.top = s.top.mix(quality, 0.32);
  s.bottom = s.bottom.mix(quality, 0.12);
  return drawPlate(s, width, height);
}
SDL_Surface* drawGlow(int width, int height) {
  const float w = float(width), h = float(height), reach = std::min({10.f, w / 4, h / 4});
  return paint(width, height, [&](float x, float y) {
    // Shifted by reach, so the light is strongest that many pixels inside the border and nearly
    // gone at it: with d equal to reach, the exponential is about 0.004.
    const float d = boxDistance(x, y, w, h, 8) + reach;
    return Colour{}.with(0.85 * std::exp(-d * d / (reach * reach * 0.18f)));
  });
}

Guess guess(std::string_view picture, float width, float height) {
  struct Word {
    std::string_view word;
    Guess guess;
  };
  // The first word found wins, so order matters: diamond must come before di, and btn_close.png
  // becomes a cross, not a button plate.
  static constexpr Word words[] = {
      {"close", {Sign::Cross, {}, gold}},
      {"arrow", {Sign::Arrow, {}, gold}},
      {"next", {Sign::Arrow, {}, gold}},
      {"star", {Sign::Star, {}, gold}},
      {"red", {Sign::Disc, {}, rgb(0xe03020)}},
      {"gou", {Sign::Tick, {}, rgb(0x3ce50e)}},
      {"gold", {Sign::Disc, {}, gold}},
      {"diamond", {Sign::Gem, {}, rgb(0x6ec8ff)}},
      {"money", {Sign::Disc, {}, rgb(0xd8d8e0)}},
      {"model", {Sign::Figure, {}, dim}},
      {"select", {{}, Plate::RowOn}},
      {"frame", {{}, Plate::RowOn}},
      {"btn", {{}, Plate::Button}},
      {"button", {{}, Plate::Button}},
      {"title", {{}, Plate::Tab}},
      {"icon", {.icon = true}},
      {"item", {.icon = true}},
      {"skill", {.icon = true}},
      {"equip", {.icon = true}},
      {"head", {.icon = true}},
      {"bg", {{}, Plate::Panel}},
      {"di", {{}, Plate::Panel}},
  };
  // Folders don't count: icon/bg_1.png is judged by bg_1.png and becomes a panel.
  const auto slash = picture.find_last_of('/');
  const auto file = slash == picture.npos ? picture : picture.substr(slash + 1);
  for (auto& w : words)
    if (file.find(w.word) != file.npos) return w.guess;
  // Without a known word, 80 by 70 counts as an icon, since 10 is under 16; 80 by 60 does not and
  // gets the default panel.
  const bool square = width > 0 && std::abs(width - height) < 0.2f * width && width <= 130;
  return {.icon = square};
}
}  // namespace Skin
