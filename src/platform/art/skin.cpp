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
  // Corner::Plaque: a plate that ends in a tip on the left and on the right
  const float plate = notched(p, w - 22, h, radius * 0.6f);
  const float tips = std::max(std::abs(p.y) - h * 0.62f, (std::abs(p.x) + std::abs(p.y) * 0.9f - w) * 0.75f);
  return std::min(plate, tips);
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
  const float dx = distance({p.x + step, p.y}) - distance({p.x - step, p.y});
  const float dy = distance({p.x, p.y + step}) - distance({p.x, p.y - step});
  const float far = std::max(0.001f, length(dx, dy));
  return {dx / far, dy / far};
}
/// How much of a pixel lies within an edge, if the pixel's middle is that deep inside.
float within(float depth, float scale) { return clamp01(depth * scale + 0.5f); }
constexpr int edgeReach = 8;  // pixels: farther inside a plate, nothing of its edge is left
constexpr float soft = 1;     // pixels: this near to a border between two parts, both are drawn, and then blended by within()
/// The surface of a plate, with the light on it. `depth` is the distance from the inner side of the plate's edge; `down` runs from 0 at the
/// top to 1 at the bottom.
Ink surfaceAt(const Style& s, float depth, float down) {
  Ink c = Ink(s.top).mix(s.bottom, clamp01(down));
  if (s.sheen > 0) {
    const float onUpperHalf = clamp01((0.46f - down) * 9) * (0.55f + 0.45f * down);
    const float nearEdge = clamp01(1 - depth / 3);
    c = c.lit(1 + s.sheen * (onUpperHalf + 0.5f * nearEdge));
  }
  const float atBottom = clamp01((down - 0.55f) * 2.2f);
  return s.ember > 0 ? c.lit(1 + s.ember * atBottom * atBottom) : c;
}
/// The colour of a sunken plate, on which its edge casts a shade. `strength` is how dark the shade is at the upper edge.
Ink shadedByEdge(Ink c, float strength, float depth, float down) {
  constexpr float width = 7;             // of the shade, in pixels
  constexpr float atOtherEdges = 0.35f;  // how dark it is there, beside the upper edge
  const float nearEdge = clamp01(1 - depth / width);
  const float nearTop = clamp01(1 - down * 1.6f);
  const float shade = strength * nearEdge * (atOtherEdges + (1 - atOtherEdges) * nearTop);
  return c.mix(Ink(Colour{0, 0, 0, 255}).with(std::max(c.a / 255, shade)), shade);
}
/// The surface with what only its outer part has: the shade of a sunken plate, a fine line, and a dark seam that lifts the bar of metal.
Ink outerSurfaceAt(const Style& s, float depth, float down, float scale) {
  Ink c = surfaceAt(s, depth, down);
  if (s.sunken > 0) c = shadedByEdge(c, s.sunken, depth, down);
  constexpr float lineDepth = 3, seamDepth = 0.5f;  // how far inside the edge the fine line and the seam have their middle
  const float onLine = clamp01(1 - std::abs(depth - lineDepth) * scale * 0.8f);
  if (s.fine > 0) c = c.mix(Ink(s.edge).with(c.a / 255), s.fine * onLine);
  const float onSeam = clamp01(1.3f - std::abs(depth - seamDepth) * 1.4f);
  constexpr float leastAlpha = 150, strength = 0.6f;  // the seam is also seen on plates that are nearly transparent
  const Ink seamColour = ink;
  return c.mix(seamColour.with(std::max(c.a, leastAlpha) / 255), strength * onSeam);
}
/// The colour of a plate at a point. `distance` measures how far any point is from the plate's outline, below 0 inside; `fromOutline` is
/// that distance for p. `down` runs from 0 at the plate's top to 1 at its bottom.
template <class Distance> Ink plateAt(const Style& s, Distance distance, Point p, float fromOutline, float down, float scale) {
  const float inPlate = -fromOutline;   // how far inside the outline the point lies
  const float depth = inPlate - s.rim;  // how far inside the edge, which is a bar of metal with a width of s.rim
  if (depth > edgeReach) return surfaceAt(s, depth, down);
  const auto barAt = [&] {
    const bool isLine = s.rim < 1.15f;  // too narrow to look like a bar of metal
    return isLine ? Ink(s.edge).lit(1.15f - 0.4f * clamp01(down)) : metal(s.edge, outwards(distance, p), clamp01(inPlate / s.rim));
  };
  const bool isOnPlate = inPlate > -soft;
  const bool isOnBar = depth < soft;
  Ink c;
  if (isOnPlate) {
    c = outerSurfaceAt(s, depth, down, scale);
    if (isOnBar) c = c.mix(barAt(), within(s.rim - inPlate, scale));
    c = c.with(within(inPlate, scale));
  }
  const bool showsShadow = s.shadow && fromOutline > -soft;
  if (!showsShadow) return c;
  const float far = clamp01((fromOutline - 0.5f) / float(s.shadow));
  const float strength = 0.62f * (1 - far) * (1 - far);
  return Ink(Colour{0, 0, 0, 255}).with(strength).under(c);
}

/// The ornament on the frames of windows is a meander, a line that winds into squares. This is one turn of it.
constexpr std::string_view meander[] = {"*******.", "*.....*.", "*.***.*.", "*.*...*.", "*.*****.", "*.......", "********"};
constexpr float meanderLength = 8, meanderHeight = 7;
float meanderAt(float along, float across) {
  if (across < 0 || across >= meanderHeight) return 0;
  const float turn = along - meanderLength * std::floor(along / meanderLength);
  constexpr size_t lastColumn = size_t(meanderLength) - 1;  // rounding can make `turn` as large as meanderLength
  return meander[size_t(across)][std::min(size_t(turn), lastColumn)] == '*' ? 1 : 0;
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
    const float shift = std::fmod(std::abs(k), 2.f) * radius;
    const float cx = std::round((x - shift) / (2 * radius)) * 2 * radius + shift;
    const float far = length(x - cx, y - (k * rise + radius));
    if (far > radius) continue;
    for (const float ring : {radius, radius * 0.66f, radius * 0.33f}) nearest = std::min(nearest, std::abs(far - ring + 0.5f));
    break;
  }
  return nearest;
}

constexpr float band = 11;  // the width of a window's frame beyond its place
/// The veil of lacquer over a window's landscape. It is thicker at the edges and at the foot, where it has waves.
/// alongWaves: where the point lies in the pattern of waves, from the left; inLandscape: how far it is inside the landscape's edge.
Ink veilAt(const Style& s, Point p, float alongWaves, float inLandscape, float halfHeight, float scale) {
  const float fromTop = p.y + halfHeight;
  const float aboveFoot = halfHeight - p.y;
  // These run from 1 at the edge, the top or the foot to 0 at a distance of so many pixels.
  const float atEdge = clamp01(1 - inLandscape / 22);
  const float inShadow = clamp01(1 - inLandscape / 14);
  const float inLight = clamp01(1 - fromTop / 150);
  const float inWaves = clamp01(1 - aboveFoot / 84);

  const float down = clamp01(fromTop / (2 * halfHeight));
  Ink veil = Ink(s.top).mix(s.bottom, down).with(0.34f + 0.4f * down * down + 0.3f * atEdge * atEdge);
  veil = veil.mix(rgb(0x6a5a38), 0.22f * inLight * inLight);  // the light falls in from above
  if (inWaves > 0) veil = veil.mix(rgb(0x8a7a50), 0.24f * inWaves * clamp01(1.1f - wavesAt(alongWaves, -aboveFoot) * scale));
  return veil.mix(rgb(0x050708), 0.55f * inShadow * inShadow);  // the frame's shadow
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
  // how far the point is from the outlines of the corner's plate and of its stone
  const float plate = cornerPlate(a);
  const float stone = length(a.x, a.y) - 6.5f;
  if (plate > 0 && plate < 3) c = c.mix(Ink(rgb(0x050505)), 0.6f * clamp01(1 - plate / 3));  // its shadow
  if (plate < 1) {
    constexpr float rim = 2.4f;
    Ink bronze = Ink(rgb(0x7a5a2c)).mix(rgb(0x432d14), clamp01(0.5f + a.y * side.y / 40));
    bronze = bronze.mix(metal(s.edge, turned(outwards(cornerPlate, a)), clamp01(-plate / rim)), within(rim + plate, scale));
    c = c.mix(bronze, within(-plate, scale));
  }
  if (stone < 2.5f) c = c.mix(metal(rgb(0xe8c074), turned({a.x / 7, a.y / 7}), 0.15f), within(2 - stone, scale));
  if (stone < 1) {
    const float x = a.x * side.x + 2;
    const float y = a.y * side.y + 2.4f;
    Ink jade = Ink(rgb(0x1f8f6f)).mix(rgb(0x0b3d33), clamp01(0.5f + y / 12));
    jade = jade.mix(rgb(0xd8fff0), 0.9f * clamp01(1.6f - length(x, y) * 0.7f));
    c = c.mix(jade, within(-stone, scale));
  }
  return c;
}
/// How far a point is from the outline of a window's landscape, and from that of the frame around it; below 0 inside.
float landscapeShape(Point p, float w, float h) { return box(p, w, h, 2); }
float frameShape(Point p, float w, float h) { return notched(p, w + band, h + band, 5); }
constexpr float innerBar = 2.2f, outerBar = 2.6f;  // the widths of the two bars of bronze
/// The frame of a window: an ornament between two bars of bronze. The inner bar lies on the landscape's edge.
Ink frameAt(const Style& s, Point p, float along, float w, float h, float scale) {
  const auto inner = [&](Point q) { return landscapeShape(q, w, h); };
  const auto outer = [&](Point q) { return frameShape(q, w, h); };
  // how far the point lies inside the outline of the frame, and inside that of the landscape
  const float inFrame = -outer(p);
  const float inLandscape = -inner(p);
  const float down = clamp01((p.y + h) / (2 * h));
  const bool isUpperOrLowerSide = std::abs(p.y) - h > std::abs(p.x) - w;
  const float ornament = smoothMeanderAt(isUpperOrLowerSide ? along : p.y + h, inFrame - outerBar - 0.4f, scale);
  Ink c = Ink(rgb(0x3a1a14)).mix(rgb(0x1c0d0b), down);
  c = c.mix(Ink(s.edge).lit(1.05f - 0.35f * down), 0.62f * ornament);
  const bool isOuterBar = inFrame < outerBar + soft;
  const bool isInnerBar = inLandscape > -soft && inLandscape < innerBar + soft;
  if (isOuterBar) c = c.mix(metal(s.edge, outwards(outer, p), clamp01(inFrame / outerBar)), within(outerBar - inFrame, scale));
  if (isInnerBar) c = c.mix(metal(s.edge, outwards(inner, p), clamp01(inLandscape / innerBar)), within(inLandscape, scale));
  return c;
}
/// A window, layer by layer: a veil over the landscape behind, the frame, the plates on its corners, and the shadow around it.
Ink windowAt(const Style& s, Point p, float along, float w, float h, float scale) {
  constexpr float middle = 15;  // from the frame's outer corner to the middle of the plate on that corner
  constexpr float reach = 30;   // how far that plate reaches from its middle
  const Point fromPlate{std::abs(p.x) - w - band + middle, std::abs(p.y) - h - band + middle};
  constexpr float overlap = 4;                         // how much of the landscape's edge the frame covers
  const float inLandscape = -landscapeShape(p, w, h);  // how far inside its outline the point lies
  const bool isCorner = fromPlate.x > -reach && fromPlate.y > -reach;
  const bool isLandscape = inLandscape > -soft;
  const bool isFrame = inLandscape < overlap;
  Ink c;
  if (isLandscape) c = veilAt(s, p, along, inLandscape, h, scale);
  if (!isCorner && !isFrame) return c;
  if (isFrame) c = c.mix(frameAt(s, p, along, w, h, scale), within(innerBar - inLandscape, scale));
  if (isCorner) c = cornerAt(c, s, fromPlate, {p.x < 0 ? -1.f : 1.f, p.y < 0 ? -1.f : 1.f}, scale);
  const float fromFrame = frameShape(p, w, h);
  const bool isShadow = fromFrame > -soft;
  if (!isShadow) return c;
  const float share = clamp01(fromFrame / (float(s.shadow) - band));
  const float shadow = 0.66f * (1 - share) * (1 - share);
  return Ink(Colour{0, 0, 0, 255}).with(shadow).under(c.with(within(-fromFrame, scale)));
}
/// The cell of an item, which glows in the colour of the item's quality.
Ink cellAt(const Style& s, Colour quality, Point p, float w, float h, float scale) {
  const auto distance = [&](Point q) { return outline(s, q, w, h); };
  const float fromOutline = distance(p);
  const float depth = -fromOutline - s.rim;  // how far inside the cell's edge the point lies
  const Ink c = plateAt(s, distance, p, fromOutline, (p.y + h) / (2 * h), scale);
  const bool hasQuality = quality.a > 0;
  if (!hasQuality || depth < -0.5f) return c;
  const float insideEdge = clamp01(depth + 0.5f);                                   // how much of the pixel lies there
  const float nearLight = clamp01(1.15f - length(p.x / w, (p.y - h * 0.35f) / h));  // the light is below the middle
  const float glow = 0.62f * nearLight * nearLight * insideEdge;
  const float gleamAlongEdge = 0.4f * clamp01(1 - depth / 5) * insideEdge;
  return c.mix(Ink(quality).lit(0.85f), glow).mix(Ink(quality).lit(1.25f), gleamAlongEdge);
}
bool isFramed(Plate p) { return p == Plate::Window; }
}  // namespace

int shadowOf(Plate plate) { return styles[size_t(plate)].shadow; }
/// The ends are the left and the right part of a picture, which are painted only once; what lies between them is repeated.
int endWidthOf(Plate plate, float width, float height) {
  const Style& s = styles[size_t(plate)];
  constexpr int onCorner = 30;                // the width of the plate on each corner of a window
  constexpr float ofIcon = 70, ofTitle = 56;  // at most, for an icon's glow and a title's tips
  if (isFramed(plate)) return s.shadow + onCorner;
  if (plate == Plate::Icon) return s.shadow + int(std::min(width / 2, ofIcon));
  if (plate == Plate::Title) return s.shadow + int(std::min(width / 2, ofTitle));
  return s.shadow + int(std::min({s.radius, width / 2, height / 2}) + s.rim) + edgeReach;
}
constexpr float patternLength = 32;  // pixels of the design after which the meander and the waves of a window repeat themselves
int periodOf(float scale) { return std::max(8, int(patternLength * scale + 0.5f) / ditherWidth * ditherWidth); }

/// The usual style of a plate, or a tinted one if there is a colour. An item's cell shows the colour mostly on its edge, other plates on
/// their whole surface.
static Style styleOf(Plate plate, Colour colour) {
  Style s = styles[size_t(plate)];
  const bool isTinted = colour.a > 0;
  if (!isTinted) return s;
  if (plate == Plate::Icon) {
    s.edge = colour.mix(rgb(0xffe9b8), 0.16);
    s.top = s.top.mix(colour, 0.16);
    s.bottom = s.bottom.mix(colour, 0.12);
  } else {
    s.top = colour.mix(Color::WHITE, 0.12);
    s.bottom = colour.mix(ink, 0.55);
  }
  return s;
}
SDL_Surface* draw(Plate plate, int width, int height, Colour colour, float scale) {
  const Style s = styleOf(plate, colour);
  const int margin = int(std::ceil(float(s.shadow) * scale));
  const int endWidth = int(std::ceil(float(endWidthOf(plate, float(width) / scale, float(height) / scale)) * scale));
  const bool framed = isFramed(plate);
  const int period = periodOf(scale);

  // The functions for the ink expect pixels of the design, measured from the plate's middle.
  const float halfWidth = float(width) / 2 / scale;
  const float halfHeight = float(height) / 2 / scale;
  const auto distance = [&](Point q) { return outline(s, q, halfWidth, halfHeight); };
  const auto inkAt = [&](float x, float y) {
    const float fromLeft = x - float(margin);
    const float fromTop = y - float(margin);
    const Point p{fromLeft / scale - halfWidth, fromTop / scale - halfHeight};
    if (framed) {
      const float alongPattern = fromLeft * patternLength / float(period);
      return windowAt(s, p, alongPattern, halfWidth, halfHeight, scale);
    }
    if (plate == Plate::Icon) return cellAt(s, colour, p, halfWidth, halfHeight, scale);
    const float fromOutline = distance(p);
    const float down = (p.y + halfHeight) / (2 * halfHeight);
    return plateAt(s, distance, p, fromOutline, down, scale);
  };
  const int fullWidth = width + 2 * margin;
  const int fullHeight = height + 2 * margin;
  return framed ? paintRepeating(fullWidth, fullHeight, endWidth, period, inkAt) : paintMirrored(fullWidth, fullHeight, endWidth, inkAt);
}
SDL_Surface* drawGlow(int width, int height) {
  const float w = float(width) / 2;
  const float h = float(height) / 2;
  const float reach = std::min({12.f, w / 2, h / 2});
  return paintMirrored(width, height, int(2 * reach) + 8, [&](float x, float y) {
    const float d = (box({x - w, y - h}, w, h, 8) + reach) / reach;
    return Ink(Color::WHITE).with(0.9f * std::exp(-d * d * 5) + 0.10f * clamp01(-d));
  });
}

}  // namespace Skin
