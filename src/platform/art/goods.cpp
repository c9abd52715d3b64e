/*
 * Each drawing function here works out a single pixel: it reads its place from on.p, which runs
 * from about -1 to 1 with y pointing down, and lays shapes into `on` one after another, so that
 * later ones hide earlier ones. Shapes are distances that are below 0 inside. Hence std::min joins
 * two shapes, std::max keeps what they share, std::abs turns an outline into a line, and
 * subtracting a number makes a shape thicker. The Look gives the colour and, for some goods, a
 * grade or a variant. The table at the end ties names to the functions, and goods() hands it out.
 */
#include "platform/art/things.h"

/// Things that are used up: stones, pills, spirits, food.
namespace Skin::things {
namespace {

void gem(Layers& on, const Look& look) {  // the higher the grade, the more faces; from the sixth grade on it is set in gold
  constexpr int sides[] = {4, 4, 5, 5, 6, 6, 8, 8, 10, 12};
  const float r = .46f + .022f * float(look.grade);
  shine(on, {0, 0}, 1, look.colour, .5);
  if (look.grade >= 6) {
    // The beads come before the disc, which covers their inner parts. At grade 10, r is .68 and
    // the disc reaches .8, just to the middle of the beads.
    for (int k = 0; k < 8; ++k) ball(on, {.8f * std::cos(float(k) * pi / 4), .8f * std::sin(float(k) * pi / 4)}, .1f, brass);
    on.put(disc(on.p, {0, 0}, r + .12f), rounded(brass, on.p.y));
  }
  // The clamp keeps the index within the ten entries: grade 6 takes sides[5], a stone with 6
  // sides, and grades above 10 stay at 12.
  cutStone(on, {0, 0}, r, sides[std::clamp(look.grade, 1, 10) - 1], look.colour);
  // Whole-number division: grades 1 to 3 pass 0, 4 to 6 pass 1, 7 to 9 pass 2, and 10 passes 3.
  sparks(on, (look.grade - 1) / 3);
}
void gems(Layers& on, const Look& look) {  // a heap of gems that grows with the grade
  constexpr Point heap[] = {{0, .42f},  {-.46f, .5f},  {.46f, .5f},  {-.24f, .06f}, {.26f, .06f},
                            {0, -.34f}, {-.66f, .12f}, {.68f, .12f}, {-.4f, -.32f}, {.42f, -.34f}};
  shine(on, {0, .2f}, 1.1f, look.colour, .5);
  // Counts down, because the first places of the heap are at its foot and must be drawn last to
  // lie in front. Grade 3 draws stones 2, 1 and 0.
  for (int k = std::clamp(look.grade, 1, 10) - 1; k >= 0; --k) {
    const int sides = k % 2 ? 8 : 6;  // stones of two cuts take turns
    cutStone(on, heap[k], look.grade < 3 ? .42f : .3f, sides, look.colour);
  }
}
void pill(Layers& on, const Look& look) {  // a pill in a dish of porcelain
  constexpr Point heap[] = {{0, .02f}, {-.36f, .1f}, {.36f, .1f}, {-.18f, -.3f}, {.2f, -.3f}};
  // One more pill at every even grade: grade 1 gives 3 / 2 = 1, grades 2 and 3 give 2, and from
  // grade 8 on it stays at 5, the size of the heap.
  const int count = std::min(5, (look.grade + 2) / 2);
  shine(on, {0, -.1f}, 1, look.colour, .5);
  on.put(oval(on.p, {0, .34f}, .86f, .24f), porcelain.mix(dark, .35));  // the back of the dish
  if (count == 1)
    ball(on, {0, -.1f}, .46f, look.colour);
  else
    for (int k = count - 1; k >= 0; --k) ball(on, heap[k], .3f, look.colour);
  // the front of the dish, which hides the lower part of the pills, and a painted stripe on it
  const float front = std::max(oval(on.p, {0, .34f}, .86f, .5f), .36f - on.p.y);
  // The outline of an oval, .06 thick, of which the second term keeps only the part below y = .4.
  // Without that, the stripe would also cross the pills.
  const float stripe = std::max(std::abs(oval(on.p, {0, .3f}, .86f, .36f)) - .03f, .4f - on.p.y);
  on.put(front, rounded(porcelain, (on.p.y - .5f) * 2));
  on.plain(stripe, look.colour.mix(dark, .2));
}
void vial(Layers& on, const Look& look) {
  const Point p = on.p;
  const float belly = oval(p, {0, .3f}, .56f, .58f);
  const float neck = block(p, {0, -.36f}, .2f, .3f, .06f);
  on.put(std::min(belly, neck), rounded(porcelain, (p.y - .2f) * .9f));
  // The oval is .04 smaller than the belly, so a rim of porcelain stays beside the stripe, which
  // reaches from y = .04 to .56.
  const float stripe = std::max(oval(p, {0, .3f}, .52f, .54f), std::abs(p.y - .3f) - .26f);
  on.plain(stripe, look.colour.mix(dark, clamp01(p.x * .5f + .1f)));
  const bool isBesideVial = std::abs(p.x) > .5f;
  // Two lines, .04 high, around y = 0 and y = .6. This distance depends on y alone, so without the
  // added 1 the lines would run across the whole picture.
  const float bands = std::abs(std::abs(p.y - .3f) - .3f) - .02f + (isBesideVial ? 1.f : 0.f);  // above and below the stripe
  on.plain(bands, brass);
  on.put(block(p, {0, -.64f}, .26f, .09f, .05f), rounded(brass, (p.y + .64f) / .09f));  // the rim of the neck
  on.put(block(p, {0, -.82f}, .16f, .12f, .07f), lacquer);                              // the stopper
  on.plain(oval(p, {-.26f, .1f}, .06f, .16f), ivory);                                   // a gleam
}
void gourd(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(limb(p, {0, -.72f}, {.14f, -.94f}, .07f), leaf);
  ball(on, {0, -.36f}, .34f, look.colour);
  ball(on, {0, .36f}, .54f, look.colour);
  // Covers the place where the two balls overlap, between y = -.18 and -.02.
  on.put(block(p, {0, -.08f}, .3f, .07f, .05f), lacquer);
  on.put(path(p, {{.24f, -.06f}, {.5f, .14f}, {.46f, .5f}}) - .035f, lacquer);
  on.put(limb(p, {.46f, .5f}, {.44f, .78f}, .07f), ruby);
}
void spirit(Layers& on, const Look& look) {  // a flame that holds a light
  const Point p = on.p;
  shine(on, {0, .1f}, 1.05f, look.colour, .7);
  // Works in units of the flame's size, around a foot at y = .3, and multiplies the result by the
  // size at the end, so that it is a distance in the picture again. Below the foot the width stays
  // .62, which makes a round bottom.
  const auto flame = [&](float size) {  // how far the point is from the outline of a flame of that size
    const float y = (p.y - .3f) / size;
    const float bend = .22f * std::sin(y * 2.4f) * size;
    const float x = (p.x - bend) / size;
    const float halfWidth = .62f * std::pow(clamp01((y + 1.24f) / 1.24f), 1.3f);  // narrows upwards, to nothing at the tip
    // Above the tip the width is 0, so the distance would be 0 all along the bent middle line,
    // leaving a thin thread there. This term pushes it above 0.
    const float aboveTip = std::max(0.f, -1.16f - y);
    return (std::hypot(x, std::max(y, 0.f)) - halfWidth + aboveTip) * size;
  };
  // The three flames share their foot and their bend, so each fits into the one before. The
  // largest has to come first.
  on.put(flame(1), look.colour.mix(dark, .25));
  on.plain(flame(.72f), look.colour.mix(ivory, .25));
  on.plain(flame(.42f), look.colour.mix(ivory, .8));
  for (const Point spark : {Point{-.6f, -.3f}, Point{.62f, -.1f}, Point{.5f, -.62f}})
    on.plain(disc(p, spark, .06f), look.colour.mix(ivory, .5));
}
void purse(Layers& on, const Look& look) {
  const Point p = on.p;
  // Shapes measured from `side` appear twice, mirrored at the middle, though only the right half
  // is described.
  const Point side{std::abs(p.x), p.y};
  const Colour silk = look.colour.mix(dark, .12);
  const float frill = std::min(block(p, {0, -.6f}, .3f, .2f, .1f), oval(side, {.3f, -.74f}, .2f, .14f));
  on.put(frill, rounded(silk, (p.y + .6f) * 2));
  const float bag = std::min(oval(p, {0, .28f}, .72f, .58f), block(p, {0, -.1f}, .3f, .3f, .2f));
  on.put(bag, rounded(silk, (p.y - .2f) * 1.1f));
  for (const float x : {.2f, .44f})  // folds of the silk
    on.plain(path(side, {{x * .5f, -.3f}, {x, .2f}, {x * .9f, .7f}}) - .012f, silk.mix(dark, .4));
  on.put(block(p, {0, -.38f}, .34f, .07f, .05f), rounded(brass, (p.y + .38f) / .07f));  // the band that closes the bag
  on.put(disc(p, {0, .3f}, .27f), rounded(brass, (p.y - .3f) / .27f));                  // a coin on the bag
  on.plain(block(p, {0, .3f}, .09f, .09f, .01f), silk.mix(dark, .3));                   // the coin's square hole
  on.put(path(p, {{.3f, -.36f}, {.52f, -.14f}, {.5f, .1f}}) - .03f, brass);             // the end of the band's cord
}
void crystal(Layers& on, const Look& look) {
  struct Column {
    float x, foot, top, half, lean;
  };
  constexpr Column all[] = {
      {-.5f, .62f, -.1f, .2f, -.3f}, {.52f, .62f, .02f, .18f, .32f}, {.24f, .66f, -.5f, .2f, .12f}, {-.14f, .72f, -.84f, .26f, -.06f}};
  shine(on, {0, .1f}, 1.1f, look.colour, .5);
  for (auto& c : all) {
    // The lean is 0 at the foot and grows upwards. The first column is .72 high, so its tip is
    // moved by -.3 * .72 = -.216.
    const float x = on.p.x - c.x - c.lean * (c.foot - on.p.y);
    const float tip = (on.p.y - c.top) * .9f;
    // The slanted sides of the tip grow faster than the true distance, by about 1.35 for each
    // unit. The factor .7 roughly makes up for that, which keeps the edge as sharp as the others.
    const float d = std::max({std::abs(x) - c.half, on.p.y - c.foot, (std::abs(x) - tip) * .7f});
    Colour face = look.colour;  // each column shows three faces, of which the left one is the lightest
    if (x < -.2f * c.half) face = look.colour.mix(ivory, .45);
    if (x >= .45f * c.half) face = look.colour.mix(dark, .4);
    on.put(d, face);
  }
  // Drawn last, to hide the feet of the columns.
  on.put(oval(on.p, {0, .74f}, .82f, .16f), rgb(0x5a5048));
}
void pearl(Layers& on, const Look& look) {  // a pearl on a stand of clouds
  const Point side{std::abs(on.p.x), on.p.y};
  shine(on, {0, -.16f}, 1.1f, look.colour, .75);
  // Mirrored, these three places give five clouds, as the last one lies on the middle line. The
  // pearl follows and covers their tops.
  for (const Point c : {Point{.62f, .56f}, Point{.34f, .68f}, Point{0, .74f}})
    on.put(disc(side, c, .2f), rounded(brass, (on.p.y - c.y) / .2f));
  ball(on, {0, -.12f}, .6f, look.colour);
}
void jadeDisc(Layers& on, const Look& look) {  // hangs on a cord
  const Point p{on.p.x, on.p.y - .14f};
  const float r = std::hypot(p.x, p.y);
  const float angle = std::atan2(p.y, p.x);
  on.put(limb(on.p, {0, -.96f}, {0, -.3f}, .035f), lacquer);
  // A ring from .22 to .7 around its middle. Only one of the two mixes has an effect at a place:
  // light at the upper left, dark at the lower right.
  on.put(std::abs(r - .46f) - .24f, look.colour.mix(ivory, .3 * clamp01(-(p.x + p.y))).mix(dark, .4 * clamp01(p.x + p.y)));
  // A wavy line with six crests, between the radii .4 and .52. The factor of the angle must be a
  // whole number, or the line would break at the left, where the angle jumps from pi to -pi.
  on.plain(std::abs(r - .46f - .06f * std::sin(6 * angle)) - .022f, look.colour.mix(ivory, .65));
  for (const float edge : {.25f, .67f}) on.plain(std::abs(r - edge) - .02f, look.colour.mix(dark, .45));
  on.put(block(on.p, {0, -.52f}, .09f, .07f, .04f), brass);
}
void fingerRing(Layers& on, const Look& look) {  // with a stone
  const Point p = on.p;
  shine(on, {0, -.4f}, .8f, look.colour, .6);
  const float ring = oval(p, {0, .24f}, .62f, .56f);
  on.put(std::abs(ring) - .11f, rounded(brass, (p.y - .24f) * 1.2f).mix(ivory, .4 * clamp01(-p.x - .2f)));
  on.plain(std::abs(ring + .02f) - .018f, brass.mix(dark, .5));
  const Point side{std::abs(p.x), p.y};
  on.put(limb(side, {.34f, -.16f}, {.2f, -.42f}, .08f), brass);
  on.put(disc(p, {0, -.46f}, .38f), rounded(brass, (p.y + .46f) * 2));
  // The variant sets the cut: 6, 8 or 10 sides, then again from the start. Variant 4 gives 6 + 1 *
  // 2 = 8.
  cutStone(on, {0, -.46f}, .3f, 6 + look.which % 3 * 2, look.colour);
}
void ingot(Layers& on, const Look& look) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  // Only the right half, to be used with `side`. It is static so that the vector isn't built anew
  // for each pixel.
  static const std::vector<Point> boat{{0, .06f}, {.46f, .04f}, {.92f, -.3f}, {.84f, .24f}, {.5f, .62f}, {0, .66f}};
  on.put(oval(p, {0, -.04f}, .44f, .42f), rounded(look.colour.mix(ivory, .2), p.y * 2));
  on.put(polygon(side, boat) - .04f, rounded(look.colour, (p.y - .3f) * 1.8f));
  on.plain(path(side, {{.1f, .14f}, {.48f, .12f}, {.84f, -.16f}}) - .02f, ivory.mix(look.colour, .3));
}
void egg(Layers& on, const Look& look) {
  // Narrows the upper half only: .58 from y = 0 downwards, but about .46 at the top, where y is
  // -.72.
  const float wide = .58f - .16f * clamp01(-on.p.y);
  const float d = oval(on.p, {0, .06f}, wide, .78f);
  shine(on, {0, 0}, 1.1f, look.colour, .6);
  const float spots = .78f - (.5f + .5f * std::sin(on.p.x * 9 + 2 * std::sin(on.p.y * 6)) * std::sin(on.p.y * 9));  // below 0 in a spot
  on.put(d, look.colour.mix(ivory, .35).mix(dark, .45 * clamp01(on.p.x * .6f + on.p.y * .7f)));
  // Adding .05 keeps the spots that far inside the shell's edge.
  on.plain(std::max(d + .05f, spots), look.colour.mix(dark, .35));
  on.plain(oval(on.p, {-.2f, -.34f}, .1f, .2f), ivory);
  for (const float x : {-.56f, 0.f, .56f}) on.put(oval(on.p, {x, .8f}, .36f, .14f), rgb(0xb08a4c));  // the straw below the egg
}
void taiji(Layers& on, const Look& look) {
  const Point p = on.p;
  const float r = std::hypot(p.x, p.y);
  shine(on, {0, 0}, 1.1f, look.colour, .7);
  // The upper small circle is wholly light and the lower one wholly dark; elsewhere the left half
  // is light. Both circles have the radius .36, half of .72, so they meet in the middle and touch
  // the edge.
  const bool light = std::hypot(p.x, p.y + .36f) < .36f || (p.x < 0 && std::hypot(p.x, p.y - .36f) >= .36f);
  on.put(r - .78f, brass);
  on.plain(r - .72f, light ? look.colour.mix(ivory, .6) : look.colour.mix(dark, .55));
  on.plain(disc(p, {0, -.36f}, .12f), look.colour.mix(dark, .55));
  on.plain(disc(p, {0, .36f}, .12f), look.colour.mix(ivory, .6));
}
void jar(Layers& on, const Look& look) {  // a jar of wine
  const Point p = on.p;
  on.put(std::min(oval(p, {0, .22f}, .74f, .66f), block(p, {0, -.4f}, .36f, .2f, .06f)), rounded(look.colour.mix(dark, .25), p.y));
  on.put(std::min(oval(p, {0, -.6f}, .46f, .22f), block(p, {0, -.46f}, .4f, .1f, .04f)), lacquer.mix(ruby, .4));
  on.put(block(p, {0, -.36f}, .42f, .045f, .03f), brass);
  // A square standing on its corner. The sum grows about 1.41 times as fast as the distance, which
  // the factor .7 evens out.
  on.put((std::abs(p.x) + std::abs(p.y - .24f) - .42f) * .7f, paper);
  on.plain(std::abs(disc(p, {0, .24f}, .13f)) - .035f, lacquer);
}
void riceInLeaves(Layers& on) {
  const Point p = on.p;
  static const std::vector<Point> corners{{0, -.74f}, {.82f, .56f}, {.1f, .78f}, {-.82f, .5f}};
  on.put(polygon(p, corners) - .08f, leaf.mix(ivory, .18 * std::sin((p.x + p.y) * 22)).mix(dark, .4 * clamp01(p.x)));
  on.plain(line(p, {0, -.74f}, {.1f, .78f}) - .02f, leaf.mix(dark, .5));
  on.put(path(p, {{-.56f, .14f}, {.06f, .3f}, {.56f, .14f}}) - .045f, paper);
  on.put(path(p, {{-.36f, -.16f}, {.04f, -.04f}, {.34f, -.2f}}) - .04f, paper);
}
// From back to front: the lowest ball comes last and lies before the others.
constexpr Point heapOfFour[] = {{0, -.32f}, {-.4f, -.1f}, {.4f, -.1f}, {0, .06f}};
void greenDumplings(Layers& on) {
  for (const Point at : heapOfFour) ball(on, {at.x * 1.1f, at.y * 1.3f + .2f}, .38f, rgb(0x6aa84a));
}
void riceBallsInABowl(Layers& on, Colour bowl) {
  const Point p = on.p;
  on.put(oval(p, {0, .06f}, .86f, .26f), porcelain.mix(dark, .3));  // the back of the bowl
  for (const Point at : heapOfFour) ball(on, at, .28f, rice);
  // The bowl's front, cut off above y = .1, has to follow the rice so that it hides the lower part
  // of the balls.
  on.put(std::max(oval(p, {0, .06f}, .86f, .72f), .1f - p.y), rounded(bowl.mix(ivory, .15), p.y * 1.2f));
  on.plain(std::max(std::abs(oval(p, {0, .06f}, .8f, .4f)) - .025f, .16f - p.y), ivory);
}
/// Food of the festivals.
void food(Layers& on, const Look& look) {
  // Any variant other than 0 and 1 ends up as green dumplings.
  if (look.which == 0) return riceInLeaves(on);
  if (look.which == 1) return riceBallsInABowl(on, look.colour);
  greenDumplings(on);
}
/// A lotus of light that lies on the ground, where somebody has stepped.
void footprint(Layers& on, const Look& look) {
  // Dividing by these enlarges the place, which shrinks the lotus: its petals reach .4 to the
  // sides, but only .4 * .55 = .22 up and down, as if seen at a slant.
  constexpr float flat = .55f, size = .4f;
  const Point p{on.p.x / size, on.p.y / size / flat};
  shine(on, {0, 0}, .8f, look.colour, .5);
  const float angle = std::atan2(p.y, p.x), far = std::hypot(p.x, p.y);
  // The absolute cosine peaks eight times around the circle, which makes eight petals, with gaps
  // at .55 of their length.
  const auto petals = [&](float length, float turned) { return far - length * (.55f + .45f * std::abs(std::cos(4 * (angle + turned)))); };
  const float towardsTip = std::min(far, 1.f);
  on.plain(petals(1, 0) * size, look.colour.mix(ivory, .25 * towardsTip));
  // Petals are pi / 4 apart, so a turn of pi / 8 puts the inner ones between the outer ones.
  on.plain(petals(.62f, pi / 8) * size, look.colour.mix(ivory, .6));
  on.plain((far - .2f) * size, ivory);
}
// The functions can't be reached from outside except through this table, so a new kind needs an
// entry. The names needn't match the functions: "ring" is the jade disc, while "band" is the ring
// for a finger.
constexpr Thing all[] = {{"gem", gem},
                         {"gems", gems},
                         {"pill", pill},
                         {"vial", vial},
                         {"gourd", gourd},
                         {"spirit", spirit},
                         {"purse", purse},
                         {"crystal", crystal},
                         {"pearl", pearl},
                         {"ring", jadeDisc},
                         {"band", fingerRing},
                         {"ingot", ingot},
                         {"egg", egg},
                         {"taiji", taiji},
                         {"jar", jar},
                         {"leaf-rice", food},
                         {"dumplings", food, 1},
                         {"green-dumplings", food, 2},
                         {"footprint", footprint}};
}  // namespace

// The table lives as long as the program, so the span stays valid.
std::span<const Thing> goods() { return all; }
}  // namespace Skin::things
