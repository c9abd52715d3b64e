/*
 * Each drawing function here works out the colour of a single point, `on.p`. It measures how far
 * that point is from a shape, negative meaning inside, and passes the distance with a colour to
 * `Layers`. Later shapes lie over earlier ones, so the order of the calls is the order from back
 * to front. Distances are combined by arithmetic: `max` cuts one shape with another, `min` joins
 * them, subtracting a number makes a shape larger, and `abs` leaves only its edge. The table at
 * the end ties names to these functions, and `tools()` hands it out.
 */
#include "platform/art/things.h"

/// Things that are kept: seals, tokens, books, lamps, in the colour of their kind.
namespace Skin::things {
namespace {
void seal(Layers& on, const Look& look) {
  const Point p = on.p;
  // The point folded onto the right half. A shape measured from `side` shows on both sides, so the
  // one eye at .14 also appears at -.14.
  const Point side{std::abs(p.x), p.y};
  const float cord = path(p, {{0, -.5f}, {.5f, -.36f}, {.62f, -.02f}}) - .035f;
  on.put(cord, ruby);
  // the handle: the head of an animal, with a broad brow and two eyes
  on.put(block(p, {0, -.32f}, .26f, .3f, .1f), rounded(look.colour.mix(ivory, .15), (p.y + .3f) * 2));
  on.put(block(p, {0, -.58f}, .34f, .13f, .06f), rounded(look.colour.mix(ivory, .1), (p.y + .58f) * 5));
  on.plain(disc(side, {.14f, -.34f}, .045f), dark);
  // the block of the seal in two steps, with writing in a frame
  on.put(block(p, {0, .04f}, .56f, .14f, .05f), rounded(look.colour, (p.y - .04f) * 3));
  on.put(block(p, {0, .44f}, .68f, .32f, .05f), rounded(look.colour, (p.y - .44f) * 1.4f));
  // The absolute distance is smallest on the edge of the block, so this keeps a band from .02
  // inside the edge to .02 outside it.
  const float frame = std::abs(block(p, {0, .42f}, .5f, .18f, .02f)) - .02f;
  // Only the right half of the sign is listed. It begins at x = 0, where it meets its mirror image
  // without a gap.
  const float writing = path(side, {{.0f, .3f}, {.3f, .3f}, {.3f, .54f}, {.12f, .54f}, {.12f, .42f}}) - .025f;
  on.plain(frame, brass);
  on.plain(writing, brass);
  on.put(block(p, {0, .8f}, .7f, .07f, .03f), ruby);  // the red ink below
}
void talisman(Layers& on, const Look& look) {  // a charm, written with cinnabar on a strip of paper
  // Shifts x by up to .08 depending on the height, which makes the strip wave. All that is
  // measured from `p` bends with it, so the writing stays on the paper.
  const Point p{on.p.x + .08f * std::sin(on.p.y * 3), on.p.y};
  shine(on, {0, 0}, 1.05f, look.colour, .55);
  on.put(block(p, {0, 0}, .42f, .9f, .03f), paper.mix(look.colour, .3).mix(dark, .18 * clamp01(p.x + .3f)));
  const Colour script = look.colour.mix(lacquer, .35).mix(dark, .3);
  on.plain(std::abs(block(p, {0, 0}, .34f, .82f, .02f)) - .014f, script);
  on.plain(disc(p, {0, -.6f}, .1f), script);
  // Computed from the step and `which` alone, so every point of the picture gets the same letters.
  // The result stays within .22 of the middle and thus inside the frame at .34.
  const auto bend = [&](int step) { return .22f * std::sin(float(step * step + look.which * 7)); };  // each talisman has its own letters
  Point last{0, -.48f};
  // Six strokes, each .17 lower than the last, go from -.48 down to .54. The sixth returns to x =
  // 0 instead of taking a bend.
  for (int step = 1; step <= 6; ++step) {
    const Point next{step == 6 ? 0 : bend(step), -.48f + .17f * float(step)};
    on.plain(line(p, last, next) - .035f, script);
    last = next;
  }
  // The first stroke takes step 0 to 2 and the second 3 to 6, so they can't fall on each other.
  // With `which` 5 they are steps 2 and 4, at heights -.02 and .32.
  for (const int step : {look.which % 3, 3 + look.which % 4})  // strokes across the letters
    on.plain(line(p, {-.22f, -.36f + .17f * float(step)}, {.22f, -.36f + .17f * float(step)}) - .03f, script);
}
/// A stone with a sign that glows.
void rune(Layers& on, const Look& look) {
  const Point p = on.p;
  // Static because this function runs anew for each point, and the list of corners needs to be
  // built only once.
  static const std::vector<Point> slab{{-.5f, -.82f}, {.34f, -.9f}, {.7f, -.4f}, {.62f, .66f}, {.1f, .9f}, {-.6f, .7f}, {-.74f, -.2f}};
  on.put(polygon(p, slab) - .04f, rgb(0x5c6470).mix(dark, .25 + .2 * std::sin(p.x * 7 + p.y * 4)));
  const float sign = std::min({path(p, {{-.3f, -.46f}, {.3f, -.46f}, {.0f, .0f}, {.32f, .46f}, {-.3f, .46f}}),
                               path(p, {{-.34f, .02f}, {.34f, .02f}}), line(p, {0, -.64f}, {0, -.46f})});
  // The glow is a wide, weak band with a narrow, bright one over it. In the other order the wide
  // band would tint the bright sign.
  on.plain(sign - .13f, look.colour.with(.4));
  on.plain(sign - .055f, look.colour.mix(ivory, .45));
}
void token(Layers& on, const Look& look) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  static const std::vector<Point> plate{{0, -.74f}, {.36f, -.56f}, {.44f, -.1f}, {.38f, .42f}, {0, .6f}};
  on.put(limb(p, {0, .56f}, {0, .98f}, .09f), ruby);
  on.put(polygon(side, plate) - .06f, rounded(brass, p.y));
  on.put(polygon(side, plate) + .05f, look.colour.mix(dark, .3));
  // Measured from `p` and not from `side`, since the lower strokes of this letter are not the same
  // on both sides.
  const float engravedLetter = std::min({path(p, {{-.2f, -.26f}, {0, -.42f}, {.2f, -.26f}}),
                                         path(p, {{-.12f, -.1f}, {.14f, -.1f}, {.02f, .26f}}), line(p, {0, .06f}, {-.1f, .2f})});
  on.plain(engravedLetter - .04f, brass.mix(ivory, .3));
  on.put(std::abs(disc(p, {0, -.84f}, .1f)) - .035f, brass);
}
void medallion(Layers& on, const Look& look) {
  const Point side{std::abs(on.p.x), on.p.y};
  // Four leaves are listed and the mirrored point makes eight of them. They come before the disc,
  // which therefore covers whatever reaches under it.
  for (const Point leaf : {Point{.62f, .5f}, Point{.78f, .2f}, Point{.8f, -.14f}, Point{.7f, -.46f}})
    on.put(oval(side, leaf, .11f, .2f), rounded(brass, (on.p.y - leaf.y) * 4));
  on.put(disc(on.p, {0, 0}, .58f), rounded(brass, on.p.y * 1.5f));
  on.put(disc(on.p, {0, 0}, .46f), look.colour.mix(dark, .25));
  // The right half of a star with five points. The first and last corners lie on the middle line
  // and the other four are mirrored, which gives ten corners in all.
  static const std::vector<Point> star{{0, -.34f}, {.09f, -.12f}, {.33f, -.11f}, {.14f, .05f}, {.21f, .28f}, {0, .15f}};
  on.put(polygon(side, star), ivory.mix(brass, .3));
}
void ticket(Layers& on, const Look& look) {
  // Turns the point by about 14 degrees, so the ticket appears with its right end lower. The
  // squares of .97 and .24 add up to nearly 1, which keeps distances true.
  const Point p{on.p.x * .97f + on.p.y * .24f, on.p.y * .97f - on.p.x * .24f};
  on.put(notched(p, .86f, .48f, .14f), rounded(look.colour, p.y));
  on.plain(std::abs(notched(p, .74f, .36f, .12f)) - .02f, brass);
  on.put(disc(p, {-.3f, 0}, .2f), brass);
  for (const float y : {-.14f, 0.f, .14f}) on.plain(line(p, {.06f, y}, {.52f, y}) - .03f, ivory);
}
void envelope(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(block(p, {0, 0}, .6f, .86f, .08f), rounded(lacquer.mix(ruby, .4), p.y * .7f));
  // The flap is the part of an oval that lies within the envelope. The inner `max` cuts it at the
  // sides and at the upper edge, and what remains hangs down to y = -.28.
  on.put(std::max(oval(p, {0, -.72f}, .74f, .44f), std::max(std::abs(p.x) - .6f, -.86f - p.y)), ruby);
  on.plain(std::abs(block(p, {0, .04f}, .5f, .74f, .04f)) - .015f, brass);
  on.put(disc(p, {0, -.26f}, .22f), rounded(brass, (p.y + .26f) * 3));
  // The stone grows with the grade, from a radius of .2 at grade 1 to .38 at grade 10.
  cutStone(on, {0, .34f}, .18f + .02f * float(look.grade), 6, look.colour);
}
void handMirror(Layers& on, const Look& look) {
  const Point p{on.p.x, on.p.y + .1f};
  const float r = std::hypot(p.x, p.y);
  on.put(limb(on.p, {0, .6f}, {0, .94f}, .1f), lacquer);  // the handle
  on.put(r - .8f, rounded(brass, p.y));                   // the frame
  // A ring whose radius swings between .66 and .72 in 16 waves. With its thickness it still fits
  // between the glass, which ends at .58, and the outer edge at .8. The number of waves has to be
  // whole, or the ring would have a break where the angle jumps.
  const float wavyLine = std::abs(r - .69f - .03f * std::cos(16 * std::atan2(p.x, p.y))) - .025f;
  on.plain(wavyLine, brass.mix(dark, .5));
  const float glass = r - .58f;
  // A slanting stripe along x + y = -.2, cut off by a circle of .5 so that it ends before the edge
  // of the glass.
  const float gleam = std::max(std::abs(p.x + p.y + .2f) - .07f, r - .5f);
  on.put(glass, look.colour.mix(ivory, .55 * clamp01(.6f - (p.x + p.y))).mix(dark, .3 * clamp01(p.x + p.y)));
  on.plain(gleam, ivory.with(.6));
}
/// `which` is 0 for a large bell, 1 for a small one with a handle.
void bell(Layers& on, const Look& look) {
  const Point p = on.p;
  const float half = .34f + .16f * (p.y + .5f) + .12f * clamp01((p.y - .3f) * 2.5f);  // half of its width at this height
  if (look.which == 1)
    on.put(limb(p, {0, -.94f}, {0, -.5f}, .09f), wood);
  else
    on.put(std::abs(disc(p, {0, -.7f}, .16f)) - .06f, brass);
  // The clapper is drawn before the body, which hides its upper part. Only what is below the rim,
  // at about .65, can be seen.
  on.put(disc(p, {0, .68f}, .13f), brass.mix(dark, .3));
  // The body lies between heights -.54 and .62 and is as wide as `half` allows: .34 at height -.5
  // and about .62 at the rim. Dividing by `half` makes the shading run from -1 to 1 across the
  // bell at every height.
  on.put(std::max({std::abs(p.x) - half, -.54f - p.y, p.y - .62f}) - .03f, rounded(brass.mix(look.colour, .35), p.x / half));
  for (const float y : {-.3f, .34f}) on.plain(std::max(std::abs(p.y - y) - .025f, std::abs(p.x) - half), brass.mix(dark, .55));
  for (const float x : {-.2f, 0.f, .2f}) on.put(disc(p, {x, .02f}, .07f), ivory.mix(brass, .5));
}
void lantern(Layers& on, const Look& look) {
  const Point p = on.p;
  shine(on, {0, 0}, 1.2f, look.colour, .8);
  on.put(limb(p, {0, -.96f}, {0, -.7f}, .03f), brass);
  on.put(limb(p, {0, .66f}, {0, .96f}, .08f), ruby);
  on.put(oval(p, {0, 0}, .74f, .56f),
         look.colour.mix(ivory, .6 * clamp01(1 - std::hypot(p.x, p.y) * 1.6f)).mix(dark, .4 * clamp01(std::abs(p.x) - .3f)));
  // These ovals are narrower than the lantern but just as high, so they all meet at its upper and
  // lower ends, like ribs. The brass caps then cover the places where they meet.
  for (const float x : {.18f, .38f, .56f}) on.plain(std::abs(oval(p, {0, 0}, x, .56f)) - .012f, look.colour.mix(dark, .45));
  for (const float y : {-.58f, .58f}) on.put(block(p, {0, y}, .34f, .09f, .04f), rounded(brass, (p.y - y) / .09f));
}
/// Three waving bands. The first to be drawn is the rearmost, which is darker and lower than the others.
void ribbon(Layers& on, const Look& look) {
  for (int k = 2; k >= 0; --k) {
    const float phase = float(k) * 1.3f;
    // The rear bands wave less: `k` = 2 swings by .3 around .14, and `k` = 0 swings by .5 around
    // -.14.
    const float y = .5f * std::sin(on.p.x * 3.2f + phase) * (1 - .2f * float(k)) + .14f * float(k - 1);
    // Measured straight up or down, the distance to a steep wave is greater than the real one, and
    // .62 makes up for part of that. Each band therefore reaches .13 / .62, about .21, above and
    // below its line.
    on.put(std::max(std::abs(on.p.y - y) * .62f - .13f, std::abs(on.p.x) - .9f),
           look.colour.mix(ivory, .3 * std::cos(on.p.x * 3.2f + phase)).mix(dark, .14 * k));
  }
}
void fan(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(limb(p, {0, .4f}, {0, .96f}, .07f), wood);  // the handle
  // The angle is taken around a point at height -.3, inside the leaf, and gives its rim 14 waves
  // of .05.
  const float wavyLeaf = oval(p, {0, -.2f}, .72f, .72f) + .05f * std::cos(14 * std::atan2(p.x, -p.y - .3f));
  const float folds = std::sin(9 * std::atan2(p.x, .7f - p.y) * 3);  // 27 in a full circle around a point on the handle
  on.put(wavyLeaf, look.colour.mix(dark, .2 + .2 * folds));
  // The outer ribs end lower, which follows the round leaf: the middle one ends at height -.74,
  // those with `k` = 3 and -3 at -.29.
  for (int k = -3; k <= 3; ++k)  // ribs
    on.plain(line(p, {0, .5f}, {.22f * float(k), -.74f + .05f * float(k * k)}) - .015f, look.colour.mix(ivory, .5));
}
/// The stars of the Dipper and its companions. The one with the number `which` shines.
void dipper(Layers& on, const Look& look) {
  constexpr Point stars[] = {{.62f, -.42f}, {.58f, .04f},  {.2f, .12f},  {.14f, -.3f}, {-.2f, -.32f},
                             {-.42f, -.1f}, {-.66f, .08f}, {-.34f, .5f}, {.3f, .58f},  {.04f, -.68f}};
  on.put(disc(on.p, {0, 0}, .94f), rgb(0x1d2a52).mix(dark, .4 * clamp01(on.p.y + .4f)));
  on.plain(std::abs(disc(on.p, {0, 0}, .9f)) - .03f, brass);
  constexpr size_t ofDipper = 7;  // the first seven stars; the others are its companions
  for (size_t k = 0; k + 1 < ofDipper; ++k) on.plain(line(on.p, stars[k], stars[k + 1]) - .018f, look.colour.with(.6));
  // The loop above joins the seven stars in a row. This line from the fourth back to the first
  // closes the bowl.
  on.plain(line(on.p, stars[3], stars[0]) - .018f, look.colour.with(.6));
  for (auto& s : stars) on.plain(disc(on.p, s, .065f), ivory.mix(look.colour, .3));
  // `which` counts from 1 and the array from 0, so 7 means `stars[6]`. The clamp keeps the index
  // within the ten stars: 0 picks the first and 12 the last.
  const Point own = stars[size_t(std::clamp(look.which, 1, 10) - 1)];
  const Point q = from(on.p, own);
  shine(on, own, .5f, look.colour, 1);
  // The sum of the two roots gives a star with four thin points. They reach .62 squared, about
  // .38, along the axes, but slantwise the edge is at only about .1 in x and y.
  on.plain(std::sqrt(std::abs(q.x)) + std::sqrt(std::abs(q.y)) - .62f, ivory);
}
void banner(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(limb(p, {-.62f, -.86f}, {-.62f, .94f}, .06f), wood);
  on.put(oval(p, {-.62f, -.9f}, .09f, .1f), brass);
  // The same wave is added to the upper edge, the foot, the disc and the letter, so the sign moves
  // with the cloth.
  const float wave = .07f * std::sin(p.x * 5);
  const float top = -.72f + wave;
  // The foot is highest at x = .1 and falls away to both sides, which cuts a notch into the lower
  // edge.
  const float foot = .42f + wave + .2f * std::abs(p.x - .1f);
  const float flag = std::max({-.58f - p.x, p.x - .86f, top - p.y, p.y - foot});
  on.put(flag, look.colour.mix(dark, .12 + .2 * std::sin(p.x * 5 + 1)));
  on.plain(std::abs(flag + .08f) - .022f, brass);
  on.put(disc(p, {.12f, -.16f + wave}, .24f), rounded(brass, p.y * 3 + .5f));
  on.plain(path(p, {{.0f, -.24f + wave}, {.24f, -.24f + wave}, {.06f, -.06f + wave}, {.24f, -.04f + wave}}) - .03f, lacquer);
}
void anvil(Layers& on, const Look& look) {
  const Point p = on.p;
  static const std::vector<Point> body{{-.92f, -.3f}, {.62f, -.3f}, {.62f, -.02f}, {.26f, .12f},  {.24f, .38f}, {.5f, .62f},
                                       {.5f, .78f},   {-.5f, .78f}, {-.5f, .62f},  {-.22f, .38f}, {-.26f, .12f}};
  shine(on, {.1f, -.4f}, .9f, look.colour, .7);
  on.put(polygon(p, body) - .03f, rounded(rgb(0x6c7680), p.y * 1.2f));
  on.put(limb(p, {.2f, -.56f}, {.84f, -.92f}, .06f), wood);
  // The head of the hammer is turned by about 30 degrees. Its middle is given in turned
  // coordinates: {-.16, -.55} is near {.14, -.56} in the picture, where the handle begins.
  on.put(block({p.x * .87f + p.y * .5f, p.y * .87f - p.x * .5f}, {-.16f, -.55f}, .26f, .14f, .04f), rounded(iron, p.y * 3 + 1.6f));
  for (const Point spark : {Point{-.3f, -.56f}, Point{-.52f, -.74f}, Point{-.1f, -.86f}, Point{-.66f, -.5f}})
    on.plain(disc(p, spark, .05f), look.colour.mix(ivory, .4));
}
void key(Layers& on, const Look& look) {
  // Lays the key along the diagonal. `q.y` grows towards the upper right, so the ring at .66 is
  // there and the teeth at -.9 and -.64 are at the lower left.
  const Point q{(on.p.x + on.p.y) * .7071f, (on.p.x - on.p.y) * .7071f};
  on.put(limb(q, {0, -.98f}, {0, .4f}, .075f), rounded(look.colour, q.x * 12));
  for (const float y : {-.9f, -.64f}) on.put(block(q, {.18f, y}, .17f, .065f, .02f), look.colour);
  // Here `q.y` grows upwards, unlike `on.p.y`. The factor is negative so that the light still
  // falls on the upper side.
  on.put(std::abs(disc(q, {0, .66f}, .3f)) - .09f, rounded(look.colour, (q.y - .66f) * -2));
  on.put(disc(q, {0, .66f}, .12f), ruby);
  on.put(block(q, {0, .28f}, .16f, .07f, .03f), look.colour.mix(ivory, .3));
}
void book(Layers& on, const Look& look) {  // a book, sewn with thread, with a strip of paper on its cover
  const Point p{on.p.x * .98f + on.p.y * .17f, on.p.y * .98f - on.p.x * .17f};
  // The pages lie .08 further right and lower than the cover, so a strip of them shows at two
  // edges. The sign of the sine switches between two shades and draws the single sheets.
  on.put(block(p, {.06f, .06f}, .62f, .8f, .03f), ivory.mix(dark, .25 + .15 * (std::sin(p.y * 60) > 0)));  // the pages
  on.put(block(p, {-.02f, -.02f}, .62f, .8f, .03f), rounded(look.colour.mix(dark, .2), p.y));              // the cover
  const bool isBesideBook = std::abs(p.y) > .8f;
  // Above and below the book 1 is added to the distance, which puts the point far outside the
  // thread and ends it at the edges.
  const float thread = std::abs(p.x + .46f) - .014f + (isBesideBook ? 1.f : 0.f);
  on.plain(thread, paper);
  for (const float y : {-.6f, -.2f, .2f, .6f}) on.plain(line(p, {-.62f, y}, {-.46f, y}) - .018f, paper);  // from the thread around the back
  on.put(block(p, {.1f, -.16f}, .17f, .46f, .02f), paper);                                                // the strip
  for (const float y : {-.42f, -.18f, .06f})                                                              // writing on the strip
    on.plain(std::min(path(p, {{.02f, y}, {.18f, y}}), line(p, {.1f, y - .07f}, {.1f, y + .07f})) - .025f, dark);
}
void target(Layers& on, const Look& look) {
  const float r = std::hypot(on.p.x, on.p.y);
  on.put(r - .84f, wood);
  // Each ring is .185 wide and four of them fill .74. The whole part of the quotient is even in
  // the middle, so the rings are coloured, ivory, coloured, ivory.
  on.plain(r - .74f, int(r / .185f) % 2 ? ivory : look.colour);
  on.put(limb(on.p, {.04f, -.04f}, {.8f, -.8f}, .045f), brass);
  for (const Point end : {Point{.62f, -.92f}, Point{.92f, -.62f}}) on.put(limb(on.p, {.7f, -.7f}, end, .05f), ruby);
}
void shield(Layers& on, const Look& look) {
  const Point side{std::abs(on.p.x), on.p.y};
  static const std::vector<Point> plate{{0, -.86f}, {.4f, -.72f}, {.74f, -.74f}, {.68f, .1f}, {.4f, .62f}, {0, .9f}};
  on.put(polygon(side, plate) - .04f, rounded(look.grade >= 4 ? brass : iron, on.p.y));
  // Uses `on.p.x` and not `side`, because the right half has to be darker than the left. The jump
  // at the middle looks like a ridge.
  on.put(polygon(side, plate) + .07f, look.colour.mix(dark, on.p.x < 0 ? .12 : .36));
  on.put(disc(on.p, {0, -.1f}, .26f), rounded(brass, (on.p.y + .1f) * 3));
  on.put(disc(on.p, {0, -.1f}, .13f), look.colour.mix(ivory, .3));
  for (const float x : {.36f, .52f}) on.plain(line(side, {x, -.5f}, {x * .7f, .44f}) - .014f, brass);
}
void scroll(Layers& on, const Look& look) {
  const Point p{on.p.x * .97f + on.p.y * .22f, on.p.y * .97f - on.p.x * .22f};
  on.put(block(p, {0, 0}, .56f, .64f, .01f), paper.mix(dark, .1 + .1 * std::sin(p.x * 5)));
  on.plain(path(p, {{-.36f, .3f}, {-.14f, -.1f}, {.04f, .12f}, {.24f, -.34f}, {.4f, .2f}}) - .03f, look.colour.mix(dark, .25));
  on.plain(path(p, {{-.36f, -.4f}, {-.06f, -.4f}}) - .025f, look.colour.mix(dark, .25));
  on.plain(disc(p, {.3f, .4f}, .1f), ruby);
  // The rollers come after the paper and cover its ends: it reaches .64, and they begin at .58.
  for (const float y : {-.7f, .7f}) {
    on.put(block(p, {0, y}, .62f, .12f, .1f), rounded(look.colour, (p.y - y) / .12f));
    for (const float x : {-.74f, .74f}) on.put(disc(p, {x, y}, .12f), brass);
  }
}
void fir(Layers& on, const Look& look) {
  on.put(block(on.p, {0, .84f}, .1f, .14f), wood);
  // Each `Point` here is only a pair of numbers: the height of a tier's foot and half of its
  // width. The lowest tier comes first, so that each higher one overlaps the one beneath it.
  for (const auto& [foot, wide] : {Point{.72f, .74f}, Point{.34f, .58f}, Point{-.06f, .42f}}) {
    const Point tier[] = {{0, foot - .8f}, {wide, foot}, {0, foot + .08f}, {-wide, foot}};
    on.put(polygon(on.p, tier) - .03f, look.colour.mix(dark, .18 + .3 * clamp01(on.p.x + .4f)));
  }
}
// An entry without a number has `which` 0. The dipper entries start at 1 because that function
// counts its stars from 1.
constexpr Thing all[] = {{"seal", seal},
                         {"talisman", talisman},
                         {"talisman1", talisman, 1},
                         {"talisman2", talisman, 2},
                         {"talisman3", talisman, 3},
                         {"talisman4", talisman, 4},
                         {"talisman5", talisman, 5},
                         {"rune", rune},
                         {"token", token},
                         {"medallion", medallion},
                         {"ticket", ticket},
                         {"envelope", envelope},
                         {"mirror", handMirror},
                         {"bell", bell},
                         {"handbell", bell, 1},
                         {"lantern", lantern},
                         {"ribbon", ribbon},
                         {"fan", fan},
                         {"fir", fir},
                         {"banner", banner},
                         {"anvil", anvil},
                         {"key", key},
                         {"book", book},
                         {"target", target},
                         {"shield", shield},
                         {"scroll", scroll},
                         {"dipper1", dipper, 1},
                         {"dipper2", dipper, 2},
                         {"dipper3", dipper, 3},
                         {"dipper4", dipper, 4},
                         {"dipper5", dipper, 5},
                         {"dipper6", dipper, 6},
                         {"dipper7", dipper, 7},
                         {"dipper8", dipper, 8},
                         {"dipper9", dipper, 9},
                         {"dipper10", dipper, 10}};
}  // namespace

// The array lasts as long as the program, so the span may be kept.
std::span<const Thing> tools() { return all; }
}  // namespace Skin::things
