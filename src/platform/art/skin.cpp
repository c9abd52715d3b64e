#include "platform/art/skin.h"

#include "platform/art/shapes.h"

/// Draws in the look of lacquer, bronze and jade. All measures are pixels of the design; pictures are made `scale` times as large. Points
/// are measured from a plate's middle, and w and h are half of its width and height.
namespace Skin {
using namespace shapes;
namespace {
constexpr Colour rgba(unsigned hex, int a) { return {std::uint8_t(hex >> 16), std::uint8_t(hex >> 8), std::uint8_t(hex), std::uint8_t(a)}; }
enum class Corner : std::uint8_t { Round, Notched, Plaque };
struct Style {
  Colour top, bottom, edge;
  Corner corner;
  float radius, rim;  // rim: width of the edge, a bar of metal
  float fine = 0;     // strength of a fine line inside the edge
  float sheen = 0;    // light on the upper half
  int shadow = 0;     // how far it reaches beyond the plate
  float sunken = 0;   // darkness below the upper edge, for plates that lie deeper than what is around them
  float ember = 0;    // light that comes back from below
};
/// In the order of the enum Plate.
// clang-format off
constexpr Style styles[] = {
    // top, bottom and edge, corner, radius, rim, fine, sheen, shadow, sunken, ember
    {rgb(0x1c262c), rgb(0x0c1115), rgb(0xc39a58), Corner::Notched, 10, 2.6f, 0, 0, 24, 0.5f},                            // Window
    {rgb(0x7a2a1c), rgb(0x35110d), rgb(0xe0b566), Corner::Plaque, 12, 2.6f, 0.6f, 0.16f, 8, 0, 0.25f},                   // Title
    {rgba(0x141d23, 196), rgba(0x0a1014, 216), rgba(0x8a7347, 210), Corner::Notched, 5, 1.1f, 0, 0, 1, 0.35f},           // Panel
    {rgba(0x07090c, 190), rgba(0x11171b, 170), rgba(0x5d5138, 210), Corner::Round, 5, 1.2f, 0, 0, 0, 0.7f},              // Inset
    {rgb(0xb44a2c), rgb(0x5e1a12), rgb(0xf0c670), Corner::Notched, 6, 2.2f, 0.5f, 0.24f, 5, 0, 0.5f},                    // Button
    {rgb(0x3a5a5c), rgb(0x1b2d33), rgb(0xb59458), Corner::Notched, 5, 1.7f, 0.28f, 0.16f, 3, 0, 0.22f},                  // ButtonPlain
    {rgb(0x2c3a42), rgb(0x19232a), rgb(0x8b774c), Corner::Round, 5, 1.3f, 0, 0.14f, 2},                                  // ButtonQuiet
    {rgb(0x25333a), rgb(0x141d23), rgb(0x75653f), Corner::Notched, 5, 1.3f, 0, 0.1f, 2},                                 // Tab
    {rgb(0x2f8271), rgb(0x123c38), rgb(0xf0cf7e), Corner::Notched, 5, 2.0f, 0.4f, 0.24f, 6, 0, 0.55f},                   // TabOn
    {rgba(0x3b4f57, 120), rgba(0x1c282e, 150), rgba(0x7d6c45, 130), Corner::Round, 4, 1, 0, 0.2f, 0},                    // Row
    {rgba(0xe6b450, 62), rgba(0xe6b450, 14), gold, Corner::Round, 5, 1.8f, 0, 0, 6},                                     // RowOn
    {rgb(0x06080a), rgb(0x1a2126), rgb(0x9a8150), Corner::Round, 20, 1.4f, 0, 0, 1, 0.6f},                               // Bar
    {rgb(0xf0b84e), rgb(0x94501a), rgba(0xffe6a8, 170), Corner::Round, 20, 0.8f, 0, 0.3f},                               // Fill
    {rgb(0x4c5c64), rgb(0x212c32), rgb(0x9a8458), Corner::Notched, 4, 2.4f, 0.2f, 0, 1, 0.4f},                           // Icon
    {rgb(0x3a5a5c), rgb(0x152227), rgb(0xd6ab5e), Corner::Round, 400, 2.4f, 0.3f, 0.2f, 4, 0, 0.3f},                     // Round
};
// clang-format on

float outline(const Style& s, Point p, float w, float h) {
  const float radius = std::min({s.radius, w, h});
  if (s.corner == Corner::Round) return box(p, w, h, radius);
  if (s.corner == Corner::Notched) return notched(p, w, h, radius);
  const float wing =
      std::max(std::abs(p.y) - h * 0.62f, (std::abs(p.x) + std::abs(p.y) * 0.9f - w) * 0.75f);  // a plaque between two points
  return std::min(notched(p, w - 22, h, radius * 0.6f), wing);
}
/// A bar of metal, rounded, in the light of a lamp above at the left: `across` from 0 at its outer side to 1 at its inner one.
Ink metal(Ink colour, Point outwards, float across) {
  const float facing = (-0.45f * outwards.x - 0.89f * outwards.y) * std::cos(pi * across);
  const float shine = clamp01(facing - 0.45f) * 1.1f;
  return colour.lit(0.78f + 0.5f * facing).mix(Ink(rgb(0xfff3cf)).with(colour.a / 255), shine);
}
/// The direction, with a length of 1, in which the distance from a shape grows.
template <class Distance> Point outwards(Distance distance, Point p) {
  constexpr float step = 0.4f;
  const float dx = distance({p.x + step, p.y}) - distance({p.x - step, p.y}),
              dy = distance({p.x, p.y + step}) - distance({p.x, p.y - step});
  const float far = std::max(0.001f, length(dx, dy));
  return {dx / far, dy / far};
}
/// How much of a pixel lies within an edge, if the pixel's middle is that deep inside.
float within(float depth, float scale) { return clamp01(depth * scale + 0.5f); }
constexpr int edgeReach = 8;  // pixels: farther inside a plate, nothing of its edge is left
/// The colour of a plate at a point. `d` is the distance from its outline, below 0 inside; `down` runs from 0 at the top to 1 at the
/// bottom.
template <class Distance> Ink plateAt(const Style& s, Distance distance, Point p, float d, float down, float scale) {
  Ink c{};
  if (d < 1) {
    c = Ink(s.top).mix(s.bottom, clamp01(down));
    const float depth = -d - s.rim;  // from the inner side of the edge
    if (s.sheen > 0) c = c.lit(1 + s.sheen * (clamp01((0.46f - down) * 9) * (0.55f + 0.45f * down) + 0.5f * clamp01(1 - depth / 3)));
    const float low = clamp01((down - 0.55f) * 2.2f);
    if (s.ember > 0) c = c.lit(1 + s.ember * low * low);
    if (depth > edgeReach) return c;
    if (s.sunken > 0) {
      const float shade = s.sunken * clamp01(1 - depth / 7) * (0.35f + 0.65f * clamp01(1 - down * 1.6f));
      c = c.mix(Ink(Colour{0, 0, 0, 255}).with(std::max(c.a / 255, shade)), shade);
    }
    if (s.fine > 0) c = c.mix(Ink(s.edge).with(c.a / 255), s.fine * clamp01(1 - std::abs(depth - 3) * scale * 0.8f));
    c = c.mix(Ink(ink).with(std::max(c.a, 150.f) / 255),
              0.6f * clamp01(1.3f - std::abs(depth - 0.5f) * 1.4f));  // a dark seam lifts the edge
    if (depth < 1) {
      const bool isLine = s.rim < 1.15f;  // too narrow to look like a bar of metal
      const Ink bar = isLine ? Ink(s.edge).lit(1.15f - 0.4f * clamp01(down)) : metal(s.edge, outwards(distance, p), clamp01(-d / s.rim));
      c = c.mix(bar, within(-depth, scale));
    }
    c = c.with(within(-d, scale));
  }
  if (s.shadow && d > -1) {
    const float far = clamp01((d - 0.5f) / float(s.shadow)), strength = 0.62f * (1 - far) * (1 - far);
    c = Ink(Colour{0, 0, 0, 255}).with(strength).under(c);
  }
  return c;
}

/// The ornament on the frames of windows is a meander, a line that winds into squares. This is one turn of it.
constexpr std::string_view meander[] = {"*******.", "*.....*.", "*.***.*.", "*.*...*.", "*.*****.", "*.......", "********"};
constexpr float meanderLength = 8, meanderHeight = 7;
float meanderAt(float along, float across) {
  if (across < 0 || across >= meanderHeight) return 0;
  const float turn = along - meanderLength * std::floor(along / meanderLength);
  return meander[size_t(across)][std::min<size_t>(size_t(turn), 7)] == '*' ? 1 : 0;
}
/// Like meanderAt(), also for scales that are no whole numbers: then a pixel of the picture lies on several of the ornament.
float smoothMeanderAt(float along, float across, float scale) {
  if (scale == std::floor(scale)) return meanderAt(along, across);
  const float q = 0.25f / scale;
  const float upper = meanderAt(along - q, across - q) + meanderAt(along + q, across - q);
  const float lower = meanderAt(along - q, across + q) + meanderAt(along + q, across + q);
  return (upper + lower) / 4;
}
/// How far it is to the next line of a pattern of waves. The waves lie in rows like the scales of a fish.
float wavesAt(float x, float y) {
  constexpr float radius = 16, rise = 8;
  const float line = std::floor(y / rise);
  float nearest = beyondAll;
  for (float k = line + 2; k >= line - 1; --k) {  // the rows further down are in front
    const float shift = std::fmod(std::abs(k), 2.f) * radius, cx = std::round((x - shift) / (2 * radius)) * 2 * radius + shift;
    const float far = length(x - cx, y - (k * rise + radius));
    if (far > radius) continue;
    for (const float ring : {radius, radius * 0.66f, radius * 0.33f}) nearest = std::min(nearest, std::abs(far - ring + 0.5f));
    break;
  }
  return nearest;
}

constexpr float band = 11;  // the width of a window's frame beyond its place
/// The veil of lacquer over a window's landscape. It is thicker at the edges and at the foot, where it has waves.
Ink veilAt(const Style& s, Point p, float along, float d, float h, float scale) {
  const float down = clamp01((p.y + h) / (2 * h)), edge = clamp01(1 + d / 22), lamp = clamp01(1 - (p.y + h) / 150);
  Ink c = Ink(s.top).mix(s.bottom, down).with(0.34f + 0.4f * down * down + 0.3f * edge * edge);
  c = c.mix(rgb(0x6a5a38), 0.22f * lamp * lamp);  // light falls in from above
  const float foot = clamp01(1 - (h - p.y) / 84);
  if (foot > 0) c = c.mix(rgb(0x8a7a50), 0.24f * foot * clamp01(1.1f - wavesAt(along, p.y - h) * scale));
  return c.mix(rgb(0x050708), 0.55f * clamp01(1 + d / 14) * clamp01(1 + d / 14));
}
/// The shape of the plate on a window's corner; `a` is measured from the plate's middle outwards.
float cornerPlate(Point a) {
  const float tongue = std::min(limb(a, {-14, 9}, {-23, 9}, 3.4f), limb(a, {9, -14}, {9, -23}, 3.4f));
  return std::min(notched(a, 14.5f, 14.5f, 5), tongue);
}
/// The plate on a window's corner, with a stone of jade on it. `side` says which of the four corners it is, so that light falls on all of
/// them from one place.
Ink cornerAt(Ink c, const Style& s, Point a, Point side, float scale) {
  const auto turned = [&](Point n) { return Point{n.x * side.x, n.y * side.y}; };
  const float plate = cornerPlate(a), stone = length(a.x, a.y) - 6.5f;                       // how far it is to the outlines of both
  if (plate > 0 && plate < 3) c = c.mix(Ink(rgb(0x050505)), 0.6f * clamp01(1 - plate / 3));  // its shadow
  if (plate < 1) {
    constexpr float rim = 2.4f;
    Ink bronze = Ink(rgb(0x7a5a2c)).mix(rgb(0x432d14), clamp01(0.5f + a.y * side.y / 40));
    bronze = bronze.mix(metal(s.edge, turned(outwards(cornerPlate, a)), clamp01(-plate / rim)), within(rim + plate, scale));
    c = c.mix(bronze, within(-plate, scale));
  }
  if (stone < 2.5f) c = c.mix(metal(rgb(0xe8c074), turned({a.x / 7, a.y / 7}), 0.15f), within(2 - stone, scale));
  if (stone < 1) {
    const float x = a.x * side.x + 2, y = a.y * side.y + 2.4f;
    Ink jade = Ink(rgb(0x1f8f6f)).mix(rgb(0x0b3d33), clamp01(0.5f + y / 12));
    jade = jade.mix(rgb(0xd8fff0), 0.9f * clamp01(1.6f - length(x, y) * 0.7f));
    c = c.mix(jade, within(-stone, scale));
  }
  return c;
}
/// A window: its frame has an ornament between two bars of bronze, and within it the landscape behind can be seen.
Ink windowAt(const Style& s, Point p, float along, float w, float h, float scale) {
  constexpr float middle = 15;  // from the frame's outer corner to the middle of the plate on that corner
  constexpr float reach = 30;   // how far that plate reaches from its middle
  const auto inner = [&](Point q) { return box(q, w, h, 2); };
  const auto outer = [&](Point q) { return notched(q, w + band, h + band, 5); };
  const Point a{std::abs(p.x) - w - band + middle, std::abs(p.y) - h - band + middle};
  const float d = inner(p);
  const bool isCorner = a.x > -reach && a.y > -reach, isFrame = d > -4;
  Ink c;
  if (d < 1) c = veilAt(s, p, along, d, h, scale);
  if (!isCorner && !isFrame) return c;
  const float far = outer(p);
  if (isFrame) {
    constexpr float bar = 2.6f;  // the width of the outer bar
    Ink frame = Ink(rgb(0x3a1a14)).mix(rgb(0x1c0d0b), clamp01((p.y + h) / (2 * h)));
    const float depth = -far - bar;
    const bool isLevel = std::abs(p.y) - h > std::abs(p.x) - w;  // whether this is the upper or lower side of the frame
    const float lines = smoothMeanderAt(isLevel ? along : p.y + h, depth - 0.4f, scale);
    frame = frame.mix(Ink(s.edge).lit(1.05f - 0.35f * clamp01((p.y + h) / (2 * h))), 0.62f * lines);
    if (far > -bar - 1) frame = frame.mix(metal(s.edge, outwards(outer, p), clamp01(-far / bar)), within(bar + far, scale));
    const float rail = 2.2f, at = d + rail;  // the inner bar lies on the landscape's edge
    if (at > -1 && d < 1) frame = frame.mix(metal(s.edge, outwards(inner, p), clamp01(-d / rail)), within(-d, scale));
    c = c.mix(frame, within(at, scale));
  }
  if (isCorner) c = cornerAt(c, s, a, {p.x < 0 ? -1.f : 1.f, p.y < 0 ? -1.f : 1.f}, scale);
  if (far > -1) {
    const float out = clamp01(far / (float(s.shadow) - band)), strength = 0.66f * (1 - out) * (1 - out);
    c = Ink(Colour{0, 0, 0, 255}).with(strength).under(c.with(within(-far, scale)));
  }
  return c;
}
/// The cell of an item, which glows in the colour of the item's quality.
Ink cellAt(const Style& s, Colour quality, Point p, float w, float h, float scale) {
  const auto distance = [&](Point q) { return outline(s, q, w, h); };
  const float d = distance(p), depth = -d - s.rim;
  const Ink c = plateAt(s, distance, p, d, (p.y + h) / (2 * h), scale);
  const bool hasQuality = quality.a > 0;
  if (!hasQuality || depth < -0.5f) return c;
  const float lit = clamp01(1.15f - length(p.x / w, (p.y - h * 0.35f) / h));
  const Ink glowing = c.mix(Ink(quality).lit(0.85f), 0.62f * lit * lit * clamp01(depth + 0.5f));
  return glowing.mix(Ink(quality).lit(1.25f), 0.4f * clamp01(1 - depth / 5) * clamp01(depth + 0.5f));
}
bool isFramed(Plate p) { return p == Plate::Window; }
}  // namespace

int shadowOf(Plate plate) { return styles[size_t(plate)].shadow; }
int sideOf(Plate plate, float width, float height) {
  const Style& s = styles[size_t(plate)];
  constexpr int onCorner = 30;                // the width of the plate on each corner of a window
  constexpr float ofIcon = 70, ofTitle = 56;  // at most: an icon's glow and a title's tips change along the plate
  if (isFramed(plate)) return s.shadow + onCorner;
  if (plate == Plate::Icon) return s.shadow + int(std::min(width / 2, ofIcon));
  if (plate == Plate::Title) return s.shadow + int(std::min(width / 2, ofTitle));
  return s.shadow + int(std::min({s.radius, width / 2, height / 2}) + s.rim) + edgeReach;
}
constexpr float patternLength = 32;  // pixels of the design after which the meander and the waves of a window repeat themselves
int periodOf(float scale) {
  constexpr int grain = 4;  // the width of the pattern in pixel()
  return std::max(8, int(patternLength * scale + 0.5f) / grain * grain);
}

SDL_Surface* draw(Plate plate, int width, int height, Colour colour, float scale) {
  Style s = styles[size_t(plate)];
  if (colour.a && plate == Plate::Icon) {
    s.edge = colour.mix(rgb(0xffe9b8), 0.16);
    s.top = s.top.mix(colour, 0.16);
    s.bottom = s.bottom.mix(colour, 0.12);
  } else if (colour.a) {
    s.top = colour.mix(Color::WHITE, 0.12);
    s.bottom = colour.mix(ink, 0.55);
  }
  const int margin = int(std::ceil(float(s.shadow) * scale)),
            end = int(std::ceil(float(sideOf(plate, float(width) / scale, float(height) / scale)) * scale));
  const float w = float(width) / 2 / scale, h = float(height) / 2 / scale;
  const auto distance = [&](Point q) { return outline(s, q, w, h); };
  const bool framed = isFramed(plate);
  const int period = framed ? periodOf(scale) : 1;
  const auto inkAt = [&](float x, float y) {
    const Point p{(x - float(margin)) / scale - w, (y - float(margin)) / scale - h};
    if (framed) return windowAt(s, p, (x - float(margin)) * patternLength / float(period), w, h, scale);
    if (plate == Plate::Icon) return cellAt(s, colour, p, w, h, scale);
    return plateAt(s, distance, p, distance(p), (p.y + h) / (2 * h), scale);
  };
  return paintFrame(width + 2 * margin, height + 2 * margin, end, inkAt, period);
}
SDL_Surface* drawGlow(int width, int height) {
  const float w = float(width) / 2, h = float(height) / 2, reach = std::min({12.f, w / 2, h / 2});
  return paintFrame(width, height, int(2 * reach) + 8, [&](float x, float y) {
    const float d = (box({x - w, y - h}, w, h, 8) + reach) / reach;
    return Ink(Color::WHITE).with(0.9f * std::exp(-d * d * 5) + 0.10f * clamp01(-d));
  });
}

}  // namespace Skin
