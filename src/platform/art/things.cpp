/*
 * Paints pictures of single things from a name. drawThing splits the name into thing, colour and
 * grade, looks the thing up and runs its function once for each pixel, with fresh Layers at that
 * point. The function describes shapes by their distance from the point, negative inside, and adds
 * them from back to front. A minimum joins shapes, a maximum cuts one by another, and an absolute
 * value leaves a band along an outline. Coordinates run from -1 to 1 over the shorter side, with y
 * downwards.
 */
#include "platform/art/things.h"

#include "base/texts.h"
#include "platform/art/skin.h"

/// Things that no fetched picture shows well: chests, bones, tack, feathers, medals.
namespace Skin {
using namespace things;
namespace {
void coins(Layers& on, float top) {
  constexpr Point heap[] = {{-.5f, .0f}, {.5f, .02f}, {-.2f, -.08f}, {.22f, -.1f}, {0, .02f}, {-.38f, .1f}, {.36f, .12f}, {.04f, .14f}};
  for (auto& c : heap) on.put(oval(on.p, {c.x, c.y + top}, 0.2f, 0.13f), rounded(brass, (on.p.y - c.y - top) / .13f));
  on.put(oval(on.p, {-.1f, top - .1f}, 0.1f, 0.12f), ruby);
  on.put(oval(on.p, {.34f, top - .06f}, 0.09f, 0.1f), jade);
}
Colour grained(Colour board, Point p) {
  // The product stays within 0.1 either way, so the share of dark lies between 0.02 and 0.22. It
  // changes faster down than across, so the grain runs along boards that lie flat.
  const float grain = .1f * std::sin(p.x * 9 + 3 * std::sin(p.y * 23)) * std::sin(p.y * 61 + p.x * 4);
  return board.mix(dark, clamp01(.12f + grain));
}
void openLidAndCoins(Layers& on, Colour fittings) {
  const Point p = on.p;
  // Three blocks, each smaller than the last, leave a rim of fittings, a rim of wood and a dark
  // hollow. The maximum with p.y + .1 cuts them off below y = -0.1.
  on.put(std::max(block(p, {0, -.5f}, .84f, .42f, .28f), p.y + .1f), fittings);
  on.put(std::max(block(p, {0, -.46f}, .74f, .34f, .2f), p.y + .1f), grained(darkWood, p));
  on.plain(std::max(block(p, {0, -.4f}, .66f, .26f, .16f), p.y + .1f), dark);
  coins(on, -.06f);
}
void closedLid(Layers& on, Colour fittings) {
  const Point p = on.p;
  // Folding x at the middle draws a shape given in side on the left and on the right at once, here
  // and in the functions below.
  const Point side{std::abs(p.x), p.y};
  // From -1 at the lid's top, y = -0.76, to 1 at y = 0.08, which shades it as a curved surface.
  const float across = (p.y + .34f) / .42f;
  on.put(std::max(block(p, {0, -.26f}, .88f, .5f, .34f), p.y - .02f), rounded(grained(wood.mix(brass, .12), p), across));
  for (const float y : {-.2f, -.42f, -.6f}) on.plain(std::max(std::abs(p.y - y) - .012f, std::abs(p.x) - .78f), rgb(0x4a260f));
  // A band that reaches 0.055 to both sides of the block's outline, cut off at y = 0.02 like the
  // lid itself.
  on.put(std::max(std::abs(block(p, {0, -.26f}, .84f, .46f, .32f)) - .055f, p.y - .02f), rounded(fittings, across));
  on.put(std::max(block(side, {.5f, -.34f}, .085f, .4f, .02f), p.y), rounded(fittings, across));
}
void lock(Layers& on, Colour fittings) {
  const Point p = on.p;
  on.put(block(p, {0, .12f}, .2f, .24f, .08f), rounded(fittings.mix(ivory, .15), (p.y - .12f) / .26f));
  on.put(disc(p, {0, .06f}, .09f), jade);
  on.plain(oval(p, {-.025f, .03f}, .03f, .02f), ivory);
  on.plain(std::min(disc(p, {0, .21f}, .035f), block(p, {0, .27f}, .014f, .05f, 0)), dark);
}
/// A chest. `which` is 0 for a closed one, 1 for an open one. The colour is that of its fittings.
void chest(Layers& on, const Look& look) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  const Colour fittings = look.colour;
  const bool isOpen = look.which == 1;
  // The open lid and its coins come first, so that the front, whose upper edge is at -0.02, hides
  // the lower part of the heap. The closed lid comes after the front and lies over it.
  if (isOpen) openLidAndCoins(on, fittings);
  const float across = (p.y - .4f) / .42f;
  on.put(block(p, {0, .4f}, .84f, .42f), rounded(grained(wood, p), across * .7f));
  for (const float y : {.2f, .4f, .6f}) on.plain(std::max(std::abs(p.y - y) - .014f, std::abs(p.x) - .8f), rgb(0x3a1c0c));
  if (!isOpen) closedLid(on, fittings);
  on.put(block(side, {.5f, .4f}, .085f, .43f, .02f), rounded(fittings, across * .6f));
  on.put(block(side, {.8f, .4f}, .07f, .43f, .02f), rounded(fittings, across * .6f));
  on.put(block(p, {0, .02f}, .9f, .08f, .03f), rounded(fittings, (p.y - .02f) / .08f));
  on.put(block(p, {0, .78f}, .9f, .07f, .03f), rounded(fittings, (p.y - .78f) / .07f));
  for (const float x : {.3f, .5f, .8f})
    for (const float y : {.02f, .78f}) on.put(disc(side, {x, y}, .034f), ivory.mix(fittings, .4));
  lock(on, fittings);
}
void longBone(Layers& on, Point a, Point b, float thick) {  // with knobs at both ends
  const float dx = b.x - a.x;
  const float dy = b.y - a.y;
  const float n = std::hypot(dx, dy);
  // The vector {x, y} stands across the bone and is as long as thick, so two knobs sit side by
  // side at each end. From {0, 0} to {0, 1} it is {-thick, 0}. The ends must differ, as n is a
  // divisor.
  const float x = -dy / n * thick;
  const float y = dx / n * thick;
  float d = limb(on.p, a, b, thick * .62f);
  for (const Point end : {a, b})
    d = std::min({d, disc(on.p, {end.x + x, end.y + y}, thick * .95f), disc(on.p, {end.x - x, end.y - y}, thick * .95f)});
  on.put(d, bone);
}
void skull(Layers& on, const Look&) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  on.put(block(p, {0, .5f}, .34f, .3f, .12f), bone.mix(dark, .12));  // the jaw
  const float head = oval(p, {0, -.2f}, .74f, .66f);
  const float cheekbones = block(side, {.42f, .2f}, .16f, .16f, .1f);
  on.put(std::min(head, cheekbones), bone);
  on.put(oval(side, {.3f, -.04f}, .21f, .22f), dark);                                             // the eye sockets
  on.plain(oval(side, {.3f, .0f}, .07f, .08f), rgb(0x58d8ff));                                    // a glow in them
  // Its half width grows from 0.025 at y = 0.15 to 0.125 at y = 0.35.
  const float nose = std::max((side.x - .02f) - (p.y - .14f) * .5f, std::abs(p.y - .25f) - .1f);  // a triangle that widens downwards
  on.plain(nose, dark);
  for (const float x : {0.f, .13f, .26f}) on.plain(block(side, {x, .56f}, .014f, .16f, 0), dark);  // gaps between the teeth
  on.plain(block(p, {0, .5f}, .3f, .012f, 0), dark);                                               // the mouth
}
void ribs(Layers& on, const Look&) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  // From the lowest to the highest, so that a rib lies over the one below it. The spine comes
  // after them and covers their inner ends.
  for (int k = 3; k >= 0; --k) {
    const float y = -.6f + .36f * float(k);
    const float w = k == 0 ? .56f : .74f - .04f * float(k);
    on.put(path(side, {{.06f, y}, {w * .7f, y - .1f}, {w, y + .12f}, {w * .82f, y + .34f}, {.2f, y + .42f}}) - .062f,
           bone.mix(dark, .06 * k));
  }
  on.put(limb(p, {0, -.86f}, {0, .86f}, .1f), bone);
  for (int k = 0; k < 6; ++k) on.plain(block(p, {0, -.7f + .28f * float(k)}, .09f, .014f, 0), dark);
}
/// `which` is 0 for the spine of a back, 1 for that of a tail.
void spine(Layers& on, const Look& look) {
  const bool isTail = look.which == 1;
  for (int k = 6; k >= 0; --k) {
    const float t = float(k) / 6;
    // The tail thins from 0.22 to 0.07 on its way from {-0.5, -0.7} to {0.6, 0.9}. The back keeps
    // its width and winds about the middle.
    const float size = isTail ? .22f - .15f * t : .17f;
    const Point at = isTail ? Point{-.5f + 1.1f * t, -.7f + 1.4f * t * t + .2f * t} : Point{.12f * std::sin(t * 6), -.8f + 1.6f * t};
    on.put(limb(on.p, {at.x - size * 1.9f, at.y + size * .3f}, {at.x + size * 1.9f, at.y + size * .3f}, size * .36f), bone.mix(dark, .16));
    on.put(block(on.p, at, size, size * .72f, size * .3f), bone);
  }
}
/// `which` is 0 for the bone of an arm, 1 for that of a leg; 2 and 3 are the left ones.
void boneOf(Layers& all, const Look& look) {
  const bool isLeft = look.which >= 2;
  const bool isLeg = look.which % 2 == 1;
  // A left bone is the right one in a mirror, drawn on layers of its own with x turned round.
  // Their ink replaces that of all at the end, so nothing drawn on all before would remain.
  Layers on({isLeft ? -all.p.x : all.p.x, all.p.y}, all.pixels);
  if (isLeg) {
    longBone(on, {-.32f, -.78f}, {.1f, -.06f}, .15f);
    longBone(on, {.12f, .06f}, {-.12f, .66f}, .12f);
    on.put(limb(on.p, {-.14f, .78f}, {.42f, .86f}, .09f), bone);
    on.put(disc(on.p, {.13f, -.02f}, .12f), bone.mix(ivory, .4));
  } else {
    longBone(on, {-.62f, -.74f}, {-.06f, -.2f}, .13f);
    longBone(on, {-.04f, -.1f}, {.3f, .38f}, .1f);
    // The tips fan out, rising with the square of k: {0.32, 0.9}, {0.49, 0.84}, {0.66, 0.675},
    // {0.83, 0.39}.
    for (int k = 0; k < 4; ++k) on.put(limb(on.p, {.36f, .46f}, {.32f + .17f * float(k), .9f - .09f * float(k * k) / 1.6f}, .05f), bone);
  }
  all.ink = on.ink;
}
void horseshoe(Layers& on, const Look&) {
  const Point p{on.p.x, on.p.y + .04f};
  const Point side{std::abs(p.x), p.y};
  const float arc = std::max(std::abs(oval(p, {0, -.06f}, .62f, .74f)) - .17f, p.y - .66f);
  on.put(arc, iron);
  on.put(block(side, {.46f, .66f}, .17f, .08f, .04f), iron.mix(brass, .5));
  for (const Point nail : {Point{.6f, .2f}, Point{.62f, -.12f}, Point{.5f, -.44f}, Point{.22f, -.72f}})
    on.plain(disc(side, nail, .05f), dark);
}
void bridle(Layers& on, const Look&) {
  const Point p = on.p;
  on.put(std::abs(oval(p, {.02f, -.24f}, .62f, .56f)) - .085f, leather);
  on.put(std::abs(oval(p, {-.1f, -.1f}, .5f, .5f)) - .075f, leather.mix(brass, .2));
  on.put(limb(p, {-.3f, .3f}, {-.62f, .84f}, .085f), leather);
  on.put(limb(p, {.3f, .26f}, {.5f, .86f}, .085f), leather);
  for (const Point ring : {Point{-.3f, .34f}, Point{.32f, .3f}}) on.put(std::abs(disc(p, ring, .17f)) - .055f, brass);
  on.put(limb(p, {-.16f, .34f}, {.18f, .31f}, .05f), iron);
}
void saddle(Layers& on, const Look&) {
  const Point p = on.p;
  // Static, because the function runs for each pixel and would otherwise build the points anew
  // each time.
  static const std::vector<Point> flap{{-.5f, -.1f}, {.5f, -.1f}, {.62f, .4f}, {.3f, .7f}, {-.3f, .7f}, {-.6f, .36f}};
  static const std::vector<Point> seat{{-.92f, -.55f}, {-.66f, -.66f}, {-.3f, -.28f}, {.2f, -.26f}, {.5f, -.66f},
                                       {.68f, -.72f},  {.76f, -.5f},   {.58f, .08f},  {-.6f, .1f}};
  // Taking .04 from the distance makes the flap larger by that much and rounds its corners. The
  // brass band after it follows a line .03 inside the edge.
  on.put(polygon(p, flap) - .04f, ruby.mix(dark, .35));
  on.put(std::abs(polygon(p, flap) + .03f) - .025f, brass);
  on.put(limb(p, {0, .3f}, {0, .62f}, .05f), leather);
  on.put(polygon(p, seat) - .05f, leather);
  on.put(limb(p, {-.86f, -.6f}, {-.62f, -.7f}, .06f), brass);
  on.put(limb(p, {.5f, -.74f}, {.7f, -.78f}, .07f), brass);
  on.put(std::abs(disc(p, {0, .78f}, .17f)) - .045f, brass);
}
void barding(Layers& on, const Look&) {  // armour for a horse's head
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  // Half an outline, from the top of the middle line to its foot; the folded point supplies the
  // other half.
  static const std::vector<Point> mask{{0, -.8f}, {.3f, -.92f}, {.44f, -.5f}, {.46f, -.1f}, {.26f, .5f}, {.24f, .84f}, {0, .92f}};
  on.put(polygon(side, mask) - .03f, iron);
  on.put(std::abs(polygon(side, mask) + .02f) - .03f, brass);
  on.put(oval(side, {.26f, -.3f}, .11f, .13f), dark);
  on.put(limb(p, {0, -.1f}, {0, .7f}, .045f), brass);
  static const std::vector<Point> horn{{0, -1}, {.09f, -.5f}, {0, -.42f}};
  on.put(polygon(side, horn) - .02f, ivory);
  on.put(disc(p, {0, -.32f}, .1f), ruby);
}
constexpr Colour plume = rgb(0xf4ead0);
void wing(Layers& on, const Look& look) {
  // The longest feather is drawn last and lies on top. Feather 0, with angle -1.2 and length 1.35,
  // runs from {-0.66, 0.3} to about {-0.17, -0.96} and takes 0.7 of the wanted colour; feather 6
  // is 0.85 long and takes none.
  for (int feather = 6; feather >= 0; --feather) {
    const float t = float(feather) / 6;
    const float angle = -1.2f + 1.75f * t;
    const float length = 1.35f - .5f * t;
    const Point root{-.66f + .12f * t, .3f + .2f * t};
    const Point tip{root.x + length * std::cos(angle), root.y + length * std::sin(angle)};
    on.put(limb(on.p, root, tip, .12f), plume.mix(look.colour, .7f * (1 - t)));
  }
  on.put(limb(on.p, {-.74f, .5f}, {-.42f, -.42f}, .13f), look.colour.mix(plume, .3));
}
/// `which` is 1 for a feather with a stone in it.
void feather(Layers& on, const Look& look) {
  const Point p = on.p;
  const Point q{(p.x + p.y) * .7071f, (p.y - p.x) * .7071f};  // turned, so that the quill stands upright
  // The square root makes the tip blunt, and the last factor narrows the vane to nothing at q.y =
  // 0.66. The width is about 0.28 at q.y = -0.2 and 0.11 at 0.5.
  const float width = .3f * std::sqrt(clamp01((q.y + .98f) * 1.1f)) * clamp01((.66f - q.y) * 2.2f);
  const float barbs = .02f * std::sin((q.y * 1.2f - std::abs(q.x)) * 34);
  on.put(std::max((std::abs(q.x) - width - barbs) * .8f, std::max(q.y - .8f, -.88f - q.y)),
         plume.mix(look.colour, clamp01(.5f - q.y * .7f)));
  on.put(limb(q, {0, .98f}, {0, -.8f}, .03f), ivory);
  const bool hasStone = look.which == 1;
  if (!hasStone) return;
  on.put(oval(q, {0, .0f}, .2f, .26f), ruby);
  on.plain(oval(q, {-.06f, -.08f}, .05f, .07f), ivory);
}
void snake(Layers& on, const Look& look) {
  const Point p = on.p;
  constexpr Point body[] = {{.92f, .5f},  {.66f, .72f}, {.2f, .8f},   {-.4f, .78f},  {-.72f, .56f}, {-.5f, .34f},  {.1f, .36f},
                            {.52f, .28f}, {.5f, .04f},  {.08f, -.0f}, {-.22f, -.1f}, {-.3f, -.4f},  {-.12f, -.66f}};
  for (size_t k = 1; k < std::size(body); ++k) {
    // Grows from 0.086 at the tip of the tail to 0.19 at the fifth piece; the three pieces nearest
    // the head have 0.16.
    const float thick = .06f + .13f * std::min(1.f, float(k) / 5) - (k > 9 ? .03f : 0.f);
    const float scales = std::sin(p.x * 26 + p.y * 9) * std::sin(p.y * 26 - p.x * 9);
    // The comparison counts as 0 or 1, so the share of dark is 0.36 or, on a scale, 0.56.
    on.put(limb(p, body[k - 1], body[k], thick), look.colour.mix(dark, .36 + .2 * (scales > .25f)));
  }
  on.plain(path(p, {{-.12f, -.1f}, {-.18f, -.38f}, {-.04f, -.56f}}) - .045f, look.colour.mix(ivory, .6));
  // Drawn before the head, which covers where it begins.
  on.put(limb(p, {.24f, -.64f}, {.46f, -.56f}, .014f), ruby);
  on.put(std::min(oval(p, {.02f, -.72f}, .26f, .18f), oval(p, {.18f, -.68f}, .2f, .12f)), look.colour.mix(dark, .25));
  on.put(disc(p, {.08f, -.78f}, .05f), brass);
  on.plain(block(p, {.085f, -.78f}, .01f, .04f, 0), dark);
}
/// The feathers behind a medal. The highest pair has the colour `first`, and each lower one is nearer to `last`.
void pairsOfFeathers(Layers& on, int pairs, Colour first, Colour last) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  for (int pair = pairs - 1; pair >= 0; --pair) {
    const float angle = -.75f + .32f * float(pair);
    const Point root{.3f, .1f + .06f * float(pair)};
    const Point tip{root.x + .66f * std::cos(angle), root.y + .66f * std::sin(angle)};
    // How far the point is above or below the feather's middle line, for the shading. The tangent
    // needs angles well within a quarter turn; six pairs reach 0.85. The sixth also has the full
    // last colour, as .2 * 5 = 1, so more pairs would need other steps.
    const float across = (p.y - root.y - (side.x - root.x) * std::tan(angle)) / .08f;
    on.put(limb(side, root, tip, .075f), rounded(first.mix(last, .2 * pair), across));
  }
}
/// The medals of the arena's segments, the divisions through which players rise: from bronze, silver and gold to platinum, diamond and
/// king. Each medal has one more pair of feathers than the one before, and the last has a crown.
void medal(Layers& on, const Look& look) {
  constexpr Colour metals[] = {rgb(0xb4703c), rgb(0xb8c4d0), rgb(0xf0b840), rgb(0x8fd8c8), rgb(0x58a8f4), rgb(0xe8483c)};
  constexpr Colour stones[] = {rgb(0x7a4420), rgb(0x5c7a96), rgb(0xb86a18), rgb(0x2c7c74), rgb(0x2a4cc8), rgb(0x8a1420)};
  // Numbers outside 1 to 6 take the nearest medal, so the index stays within both arrays.
  const size_t segment = size_t(std::clamp(look.which, 1, 6) - 1);
  const bool isHigh = segment >= 3;
  const bool isKing = segment == 5;
  const Colour metal = metals[segment];
  const Colour trim = isHigh ? brass : metal.mix(ivory, .3);
  pairsOfFeathers(on, int(segment) + 1, trim, metal);

  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  static const std::vector<Point> shield{{0, -.66f}, {.3f, -.5f}, {.54f, -.5f}, {.5f, .14f}, {.28f, .56f}, {0, .84f}};
  const float rim = polygon(side, shield);
  // One distance serves three nested shields: .05 larger for the trim, then .035 and .065 smaller
  // for a dark line and the face. The face has more of the stone's colour on the right, as if it
  // were folded down the middle.
  on.put(rim - .05f, rounded(trim, p.y * .7f));
  on.put(rim + .035f, dark.mix(trim, .45));
  on.put(rim + .065f, rounded(metal.mix(stones[segment], p.x < 0 ? .4 : .62), p.y * .8f + .1f));

  // A rhombus that reaches 0.36 up and down and 0.36 / 1.25 = 0.29 to the sides. Across its edges
  // the sum grows by about 1.6 per unit; times .65 that is 1.04, close to a true distance.
  const float gem = (std::abs(p.x) * 1.25f + std::abs(p.y - .02f) - .36f) * .65f;
  on.put(gem - .04f, trim);
  on.put(gem, isHigh ? metal : stones[segment].mix(metal, .4));
  on.plain((std::abs(p.x + .07f) * 1.25f + std::abs(p.y + .1f) - .1f) * .65f, ivory);

  if (!isKing) return;
  static const std::vector<Point> crown{{0, -.98f}, {.12f, -.74f}, {.36f, -.9f}, {.3f, -.56f}, {0, -.5f}};
  on.put(polygon(side, crown) - .02f, brass);
  on.put(disc(p, {0, -.66f}, .06f), ruby);
}
/// How far a point is from the line of a digit from 1 to 3.
float digit(Point p, int number) {
  // Any number but 1 and 2 ends up as a three.
  if (number == 1) return path(p, {{-.12f, -.2f}, {.02f, -.32f}, {.02f, .32f}});
  if (number == 2) return path(p, {{-.18f, -.2f}, {-.06f, -.32f}, {.1f, -.31f}, {.18f, -.16f}, {.1f, .02f}, {-.2f, .31f}, {.2f, .31f}});
  return path(p, {{-.17f, -.31f}, {.17f, -.31f}, {-.02f, -.06f}, {.13f, -.02f}, {.18f, .14f}, {.08f, .3f}, {-.08f, .32f}, {-.2f, .22f}});
}
/// Medals for the first three places, with their number.
void placeMedal(Layers& on, const Look& look) {
  constexpr Colour metals[] = {rgb(0xf4bc3c), rgb(0xb9c6d2), rgb(0xc47a42)};
  const Colour metal = metals[size_t(std::clamp(look.which, 1, 3) - 1)];
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  static const std::vector<Point> ribbon{{.1f, .2f}, {.44f, .3f}, {.56f, .94f}, {.34f, .8f}, {.16f, .96f}};
  on.put(polygon(side, ribbon) - .02f, ruby.mix(dark, .15));
  const float r = std::hypot(p.x, p.y + .16f);
  // The radius swings between 0.67 and 0.77 twelve times in a turn, which gives twelve petals.
  const float petals = .72f + .05f * std::cos(12 * std::atan2(p.x, p.y + .16f));
  on.put(r - petals, rounded(metal, (p.y + .16f) * 1.2f));
  on.put(r - .56f, metal.mix(dark, .5));
  on.put(std::abs(r - .54f) - .035f, metal.mix(ivory, .5));
  on.plain(digit({p.x, p.y + .16f}, look.which) - .07f, ivory);
}
// The number reaches the function as look.which, so one function can serve several names.
constexpr Thing all[] = {{"chest", chest},
                         {"chest-open", chest, 1},
                         {"skull", skull},
                         {"snake", snake},
                         {"ribs", ribs},
                         {"spine", spine},
                         {"tail", spine, 1},
                         {"arm", boneOf},
                         {"leg", boneOf, 1},
                         {"left-arm", boneOf, 2},
                         {"left-leg", boneOf, 3},
                         {"horseshoe", horseshoe},
                         {"bridle", bridle},
                         {"saddle", saddle},
                         {"barding", barding},
                         {"feather", feather},
                         {"wing", wing},
                         {"heart-feather", feather, 1},
                         {"segment1", medal, 1},
                         {"segment2", medal, 2},
                         {"segment3", medal, 3},
                         {"segment4", medal, 4},
                         {"segment5", medal, 5},
                         {"segment6", medal, 6},
                         {"place1", placeMedal, 1},
                         {"place2", placeMedal, 2},
                         {"place3", placeMedal, 3}};
struct Named {
  std::string_view name;
  Colour colour;
};
constexpr Named colours[] = {{"ruby", ruby},           {"jade", jade},           {"azure", rgb(0x3f8ae8)},  {"violet", rgb(0x9a5ce0)},
                             {"gold", brass},          {"ivory", rgb(0xd8d4c4)}, {"fire", rgb(0xf07428)},   {"rose", rgb(0xe8709c)},
                             {"night", rgb(0x5a5484)}, {"silver", iron},         {"bronze", rgb(0xb4703c)}, {"leaf", rgb(0x74b03c)},
                             {"sky", rgb(0x6cd0e8)},   {"wine", rgb(0x94283c)},  {"amber", rgb(0xe8982c)}};
const Thing* findThing(std::string_view name) {
  // This table is searched first, so its names win over equal ones in the others. The pointer is
  // used after the loop, so the spans must view tables that outlive this call.
  for (const std::span<const Thing> things : {std::span<const Thing>(all), goods(), tools(), gear(), skills()})
    for (auto& thing : things)
      if (thing.name == name) return &thing;
  return nullptr;
}
}  // namespace

/// The thing may be followed by its colour and its grade: "gem@ruby+7".
SDL_Surface* drawThing(std::string_view wanted, int width, int height) {
  // A missing sign counts as the end of the part before it. In "gem@ruby+7" at is 3 and plus is 8,
  // which gives gem, ruby and 7; in "gem+7" both are 3, so there is no colour. An @ behind the +
  // is left to the grade.
  const size_t plus = std::min(wanted.find('+'), wanted.size());
  const size_t at = std::min(wanted.find('@'), plus);
  const bool hasColour = at < plus;
  const bool hasGrade = plus < wanted.size();

  const Thing* thing = findThing(wanted.substr(0, at));
  if (!thing) return nullptr;
  Look look{.which = thing->which, .colour = brass};
  if (hasColour) {
    const auto colour = std::ranges::find(colours, wanted.substr(at + 1, plus - at - 1), &Named::name);
    // A colour that is empty or not in the list gives null, as an unknown thing does, rather than
    // brass.
    if (colour == std::end(colours)) return nullptr;
    look.colour = colour->colour;
  }
  // A grade that is no number counts as 1, and +25 as 10.
  if (hasGrade) look.grade = int(std::clamp<i64>(toNumber(wanted.substr(plus + 1)).value_or(1), 1, 10));

  // Half the shorter side is the unit, so things keep their shape and stay in the middle: at 100
  // by 60, x reaches about 1.67 each way.
  const float half = float(std::min(width, height)) / 2;
  return paint(width, height, [&](float x, float y) {
    Layers on({(x - float(width) / 2) / half, (y - float(height) / 2) / half}, half);
    thing->draw(on, look);
    return on.ink;
  });
}
}  // namespace Skin
