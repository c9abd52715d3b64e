/*
 * Each sign is a function that takes one point, with x to the right and y downwards from the
 * picture's middle, and gives its distance from the sign's outline, below 0 inside. The signs
 * move, turn, mirror or scale the point before measuring it, and join or cut the results. The
 * table `signs` pairs each function with a name, and `all` makes one Thing of each row, with the
 * row's number and the shared painter skill(). For one point at a time, skill() picks the function
 * by that number and paints ground, glow, outline and sign over each other. skills() hands out the
 * finished list.
 */
#include "platform/art/things.h"

/// Skills: one bright sign each on a ground in the colour of its element, so that they are told apart at the size of a button.
namespace Skin::things {
namespace {
using Shape = std::vector<Point>;

// Turns the point backwards, so that a shape measured with the result appears turned clockwise by
// `angle`, in radians. With .7854, an eighth of a circle, a tip at (0, -1.1) appears at about
// (.78, -.78), the upper right.
Point turned(Point p, float angle) {
  const float c = std::cos(angle);
  const float s = std::sin(angle);
  return {p.x * c + p.y * s, p.y * c - p.x * s};
}
// A disc, less a slightly larger one that lies `thick` lower, leaves an arc at the top. In its
// middle it is thick - .04 wide: from -.52 to -.26 for the default .3.
float crescent(Point p, float thick = .3f) { return std::max(disc(p, {0, .3f}, .82f), -disc(p, {0, .3f + thick}, .86f)); }
float flame(Point p, float size) {
  // Static, so that the list of points is built at the first call and not again for each point of
  // the picture.
  static const Shape shape{{.05f, -.98f}, {.2f, -.5f},   {.5f, -.2f},  {.62f, .3f}, {.4f, .8f},    {0, .95f},
                           {-.4f, .82f},  {-.62f, .35f}, {-.5f, -.1f}, {-.3f, .1f}, {-.25f, -.45f}};
  // Dividing the point enlarges or shrinks the shape, but also its distances. Multiplying by size
  // brings them back to the picture's measure, so that edges and line widths stay right at every
  // size.
  return polygon({p.x / size, p.y / size}, shape) * size;
}
float blade(Point p) {
  static const Shape shape{{0, -.92f}, {.15f, -.68f}, {.13f, .3f}, {.42f, .34f}, {.42f, .48f}, {.1f, .5f}, {.1f, .86f}, {0, .92f}};
  // Only the right half is listed; abs() mirrors it. Taking .02 off the distance makes the blade
  // wider by that much all round.
  return polygon({std::abs(p.x), p.y}, shape) - .02f;
}
float shield(Point p) {
  static const Shape shape{{0, -.84f}, {.36f, -.66f}, {.7f, -.64f}, {.66f, .05f}, {.46f, .5f}, {0, .88f}};
  return polygon({std::abs(p.x), p.y}, shape);
}
float bolt(Point p) {
  static const Shape shape{{.2f, -.92f}, {-.5f, .12f}, {-.08f, .1f}, {-.3f, .92f}, {.52f, -.2f}, {.08f, -.16f}, {.5f, -.92f}};
  return polygon(p, shape);
}
float cross(Point p, float size) { return std::min(box(p, size, size * .34f, .03f), box(p, size * .34f, size, .03f)); }
float star(Point p, Point at, float size) { return shapes::star({(p.x - at.x) / size, (p.y - at.y) / size}, 5, .45f) * size; }
float person(Point p) { return std::min(disc(p, {0, -.5f}, .22f), std::max(oval(p, {0, .56f}, .42f, .78f), p.y - .8f)); }

float slash(Point p) { return crescent(turned(p, -.45f), .22f); }
float thrust(Point p) {
  const Point q = turned(p, .7854f);
  static const Shape head{{0, -1.1f}, {.24f, -.55f}, {.08f, -.44f}, {.08f, 1}, {0, 1}};
  const float spear = polygon({std::abs(q.x), q.y}, head);
  // abs() around the mirrored x gives two strokes, at .36 on either side of the shaft and .045 to
  // each side of that line. They run from -.05 to .75 along the spear.
  const float strokesBeside = std::max(std::abs(std::abs(q.x) - .36f) - .045f, std::abs(q.y - .35f) - .4f);  // show how fast it flies
  return std::min(spear, strokesBeside);
}
float whirl(Point p) {  // three bent arms within a circle, which taper towards their ends
  constexpr int arms = 3;
  constexpr float bend = 2.4f, radius = .92f;
  const float r = std::hypot(p.x, p.y);
  // The angle grows with the distance from the middle, which bends straight arms into spirals: at
  // the rim they have turned by 2.4 * .92, about 2.2 radians.
  const float angle = std::atan2(p.y, p.x) + bend * r;
  // The half width grows up to r = .38, where it is about .19, and then shrinks to about .06 at
  // the rim.
  const float halfWidth = .3f * std::sqrt(r) * clamp01((1.05f - r) * 1.5f);
  // remainder() gives the angle to the nearest arm, so one arm's formula serves all three. Times
  // r, the angle becomes a length.
  const float fromArm = std::abs(std::remainder(angle, 2 * pi / arms)) * r - halfWidth;
  return std::max(fromArm * .55f, r - radius);  // .55: bending has made the distances too large
}
float charge(Point p) {  // three arrowheads to the right, each thicker than the one behind it
  float d = beyondAll;
  for (const float x : {-.5f, .0f, .5f})
    d = std::min(d, path(p, {{x - .3f, -.55f}, {x + .28f, 0}, {x - .3f, .55f}}) - .07f - .08f * (x + .5f));
  return d;
}
float burningBlade(Point p) { return std::min(blade(turned(p, .5f)), std::abs(flame(p, .96f)) - .05f); }
float roar(Point p) {  // an open mouth, and three waves of sound to the right of it
  constexpr Point mouth{-.72f, 0};
  // The second term is above 0 where |y| is less than .4 of the way to the right of the mouth's
  // middle, and so cuts a wedge out of the disc.
  float d = std::max(disc(p, mouth, .36f), -std::abs(p.y) + (p.x - mouth.x) * .4f);
  for (const float wave : {.62f, .98f, 1.34f})
    d = std::min(d, std::max(std::abs(disc(p, mouth, wave)) - .085f, std::abs(p.y) - (p.x - mouth.x) * .8f));
  return d;
}
float crackedShield(Point p) {
  // What lies within .075 of the zigzag line is taken out of the shield, which leaves a crack .15
  // wide.
  return std::max(shield(p), .075f - path(p, {{.16f, -.95f}, {-.14f, -.4f}, {.2f, -.1f}, {-.16f, .28f}, {.06f, .95f}}));
}
float quake(Point p) {
  static const Shape rocks{{-.95f, .5f}, {-.75f, -.05f}, {-.5f, .32f}, {-.3f, -.55f}, {-.06f, .2f}, {.12f, -.9f},
                           {.36f, .22f}, {.58f, -.4f},   {.72f, .3f},  {.9f, .02f},   {.96f, .5f}};
  return std::min(polygon(p, rocks), box({p.x, p.y - .72f}, .95f, .07f, .02f));
}
float fireball(Point p) {
  const Point q = turned(p, -.7854f);  // it falls to the lower left
  // The tail's half width grows from 0 at q.y = -1.15 to .44 at .05, and the sine makes its sides
  // ripple. Its end at .3 is hidden within the ball, which begins at -.1.
  const float tail = std::max(std::abs(q.x) - .44f * clamp01((q.y + 1.15f) / 1.2f) + .05f * std::sin(q.y * 14), q.y - .3f);
  return std::min(disc(q, {0, .36f}, .46f), tail * .8f);
}
/// An icicle around the middle of the picture. It is widest a little above its own middle, and has its point below.
float icicle(Point p) {
  const float x = std::abs(p.x);
  // The two slopes meet at y = -.17, where the icicle is widest, about .27 to each side. Below, it
  // narrows to a point at y = .78; above, it narrows more slowly at first glance but still has .06
  // left at the top.
  const float taper = std::max(p.y, -p.y * 1.1f - .35f) * .27f;  // how much narrower it is at this height
  // The side slants by .27, so .96 brings the distance across it back to nearly its true length.
  const float sides = x * .96f + taper - .21f;
  const float ends = std::abs(p.y) - .84f;
  return std::max(sides, ends);
}
float icicles(Point p) {
  float d = beyondAll;
  for (const Point at : {Point{-.5f, .16f}, Point{0, -.08f}, Point{.5f, .16f}}) d = std::min(d, icicle({p.x - at.x, p.y - at.y}));
  return d;
}
float flames(Point p) {
  return std::min({flame({p.x, p.y + .06f}, .78f), flame({p.x + .62f, p.y - .28f}, .5f), flame({p.x - .62f, p.y - .28f}, .5f)});
}
float blink(Point p) {
  // abs() turns the filled oval into a ring, .07 to each side of its outline.
  const float gate = std::abs(oval(p, {.3f, 0}, .52f, .86f)) - .07f;
  float d = std::min(gate, person({(p.x - .3f) / .62f, p.y / .62f}) * .62f);
  for (const float y : {-.34f, 0.f, .34f}) d = std::min(d, limb(p, {-.9f, y}, {-.42f, y}, .06f));
  return d;
}
float ward(Point p) { return std::min(std::abs(disc(p, {0, .02f}, .82f)) - .07f, person({p.x / .66f, (p.y - .04f) / .66f}) * .66f); }
float snowflake(Point p) {
  const float r = std::hypot(p.x, p.y);
  // Measured from straight up, the angle is folded into the sixth around the nearest arm. A point
  // at (.87, -.5), 60 degrees to the right, comes out near (0, -1), on the upper arm.
  const float a = std::remainder(std::atan2(p.x, -p.y), pi / 3);
  // abs() also folds the two sides of an arm together, so each twig is listed once and appears
  // twelve times.
  const Point q{std::abs(r * std::sin(a)), -r * std::cos(a)};
  return std::min({limb(q, {0, 0}, {0, -.9f}, .065f), limb(q, {0, -.5f}, {.24f, -.76f}, .055f), limb(q, {0, -.26f}, {.15f, -.42f}, .05f)});
}
float meteors(Point p) {
  const auto one = [&](Point at, float size) { return fireball({(p.x - at.x) / size, (p.y - at.y) / size}) * size; };
  return std::min({one({.1f, .1f}, .82f), one({-.62f, -.48f}, .34f), one({.64f, .62f}, .32f)});
}
float talisman(Point p) {
  const Point q = turned(p, .12f);
  const float paper = box(q, .44f, .9f, .04f);
  // These are bare lines without width; the limb has the radius 0 to match the paths. The .055
  // below gives all of them the same half width when they are cut out of the paper.
  const float words =
      std::min({path(q, {{-.2f, -.62f}, {.2f, -.62f}, {-.2f, -.34f}, {.2f, -.34f}}), limb(q, {0, -.34f}, {0, .66f}, 0),
                path(q, {{-.22f, .02f}, {.22f, .02f}}), path(q, {{-.22f, .66f}, {-.22f, .34f}, {.22f, .34f}, {.22f, .66f}})});
  return std::max(paper, .055f - words);
}
float heal(Point p) { return cross(p, .76f); }
float healAll(Point p) {
  return std::min({cross({p.x, p.y + .34f}, .5f), cross({p.x + .54f, p.y - .46f}, .34f), cross({p.x - .54f, p.y - .46f}, .34f)});
}
float skull(Point p) {
  const Point side{std::abs(p.x), p.y};
  const float head = std::min(oval(p, {0, -.18f}, .68f, .6f), box({p.x, p.y - .5f}, .32f, .3f, .08f));
  const float holes =
      std::min({disc(side, {.28f, -.08f}, .17f), disc(p, {0, .22f}, .07f), box({side.x - .1f, p.y - .64f}, .025f, .16f, 0)});
  return std::max(head, -holes);
}
float paw(Point p) {
  const Point side{std::abs(p.x), p.y};
  return std::min({oval(p, {0, .4f}, .46f, .38f), oval(side, {.24f, -.5f}, .18f, .26f), oval(side, {.66f, -.1f}, .17f, .25f)});
}
float hidden(Point p) {  // an eye that is crossed out
  constexpr Point barFrom{-.66f, .66f};
  constexpr Point barTo{.66f, -.66f};
  const float bar = limb(p, barFrom, barTo, .075f);
  const float besideBar = .14f - line(p, barFrom, barTo);  // a gap between the bar and the eye
  // What two large discs share is a lens, .46 high and about .83 wide to each side of its middle.
  const float lids = std::max(disc(p, {0, .52f}, .98f), disc(p, {0, -.52f}, .98f));
  const float outline = std::max(lids, -(lids + .13f));
  const float pupil = disc(p, {0, 0}, .24f);
  const float eye = std::min(outline, pupil);
  // The bar is joined last, because the cut that makes the gap would otherwise remove it too. The
  // gap reaches .14 from the bar's middle line and the bar .075, so .065 stays empty on each side.
  return std::min(std::max(eye, besideBar), bar);
}
float armour(Point p) { return std::max(shield(p), -star(p, {0, -.04f}, .42f)); }
float ghost(Point p) {
  const Point side{std::abs(p.x), p.y};
  const float head = disc(p, {0, -.26f}, .56f);
  // The hem swings between y = .54 and .82. The gown's box ends at .83, just below, so that the
  // wave alone shapes the lower edge.
  const float wavyHem = p.y - .68f - .14f * std::sin(p.x * 17);
  // The box is as wide as the head and starts near the head's middle, so the sides run on from the
  // disc without a step.
  const float gown = std::max(box({p.x, p.y - .28f}, .56f, .55f, 0), wavyHem);
  const float eyes = oval(side, {.21f, -.26f}, .11f, .16f);
  const float mouth = oval(p, {0, .12f}, .12f, .16f);
  return std::max(std::min(head, gown), -std::min(eyes, mouth));
}
float axe(Point p) {
  const Point q = turned(p, .55f);
  const Point side{std::abs(q.x), q.y};
  static const Shape head{{0, -.56f}, {.3f, -.54f}, {.74f, -.88f}, {.86f, -.36f}, {.74f, .16f}, {.3f, -.16f}, {0, -.14f}};
  return std::min(polygon(side, head), limb(q, {0, -.84f}, {0, .94f}, .075f));
}
float fist(Point p) {  // a blow that bursts
  return std::max(shapes::star(p, 8, .56f) * .95f, -disc(p, {0, 0}, .2f));
}
float stars(Point p) { return std::min({star(p, {-.2f, .16f}, .62f), star(p, {.54f, -.5f}, .38f), star(p, {.56f, .56f}, .26f)}); }
float claws(Point p) {
  const Point q = turned(p, .4f);
  float d = beyondAll;
  for (const float x : {-.5f, 0.f, .5f}) {
    // Each claw bows by up to .16 at its middle and returns to its own line towards q.y = 1 and
    // -1.
    const float bend = q.x - x - .16f * (1 - q.y * q.y);
    // The width would reach 0 at |q.y| = .927, so the cut at .92 falls where the claw is almost a
    // point.
    const float thick = .13f * (1 - q.y * q.y / .86f);
    d = std::min(d, std::max((std::abs(bend) - thick) * .9f, std::abs(q.y) - .92f));
  }
  return d;
}
float threeArrowsUp(Point p) {
  float d = beyondAll;
  for (const float y : {-.3f, .14f, .58f}) d = std::min(d, path(p, {{-.54f, y + .1f}, {0, y - .42f}, {.54f, y + .1f}}) - .1f);
  return d;
}
float wing(Point p) {
  static const Shape shape{{-.85f, .75f}, {-.8f, .05f}, {-.3f, -.58f}, {.92f, -.88f}, {.58f, -.42f}, {.78f, -.34f},
                           {.34f, -.02f}, {.52f, .14f}, {.02f, .34f},  {.16f, .5f},   {-.35f, .6f}};
  return polygon(p, shape);
}
float taiji(Point p) {
  const float whole = disc(p, {0, 0}, .84f);
  const float upper = disc(p, {0, -.42f}, .42f);
  const float lower = disc(p, {0, .42f}, .42f);
  const float upperDot = disc(p, {0, -.42f}, .13f);
  const float lowerDot = disc(p, {0, .42f}, .13f);
  const float ring = std::abs(whole) - .05f;
  // Of two distances, min() joins the shapes, and max() keeps what they share. A minus stands for all that is outside of a shape.
  float filled = std::max(p.x, whole);  // the left half
  // The order matters from here on. The small discs have half the radius of the whole and make the
  // curved border; each dot lies within one of them, so it must come after that disc, or the disc
  // would cover or remove it.
  filled = std::min(filled, upper);
  filled = std::max(filled, -lower);
  filled = std::min(filled, lowerDot);
  filled = std::max(filled, -upperDot);
  return std::min(filled, ring);
}
float crossed(Point p) { return std::min(blade(turned(p, .7854f)), blade(turned(p, -.7854f))); }
float dragonHead(Point p) {  // from the front
  const Point side{std::abs(p.x), p.y};
  static const Shape head{{0, -.34f},  {.22f, -.42f}, {.46f, -.95f}, {.5f, -.42f}, {.92f, -.52f}, {.6f, -.06f},
                          {.68f, .2f}, {.36f, .3f},   {.3f, .72f},   {.14f, .9f},  {0, .92f}};
  static const Shape eye{{.14f, .06f}, {.44f, -.12f}, {.36f, .1f}};
  return std::max(polygon(side, head), -std::min(polygon(side, eye), oval(side, {.11f, .66f}, .05f, .08f)));
}

// A row of the table: the name under which a sign is listed, and the function that measures it.
struct Named {
  std::string_view name;
  float (*distance)(Point);
};
// A row's position is the number by which skill() finds its function. `all` takes its length and
// numbers from here, so a new row needs no other change in this table's users.
constexpr Named signs[] = {{"skill-slash", slash},
                           {"skill-thrust", thrust},
                           {"skill-whirl", whirl},
                           {"skill-charge", charge},
                           {"skill-burning-blade", burningBlade},
                           {"skill-roar", roar},
                           {"skill-cracked-shield", crackedShield},
                           {"skill-quake", quake},
                           {"skill-fireball", fireball},
                           {"skill-icicles", icicles},
                           {"skill-bolt", bolt},
                           {"skill-flames", flames},
                           {"skill-blink", blink},
                           {"skill-ward", ward},
                           {"skill-snowflake", snowflake},
                           {"skill-meteors", meteors},
                           {"skill-talisman", talisman},
                           {"skill-heal", heal},
                           {"skill-heal-all", healAll},
                           {"skill-death", skull},
                           {"skill-paw", paw},
                           {"skill-hidden", hidden},
                           {"skill-armour", armour},
                           {"skill-ghost", ghost},
                           {"skill-axe", axe},
                           {"skill-blow", fist},
                           {"skill-stars", stars},
                           {"skill-claws", claws},
                           {"skill-rise", threeArrowsUp},
                           {"skill-flight", wing},
                           {"skill-taiji", taiji},
                           {"skill-crossed", crossed},
                           {"skill-dragon", dragonHead}};
// Paints one point of the picture. look.which must be the number of a row in `signs`, as it is
// used as an index directly.
void skill(Layers& on, const Look& look) {
  const Point p = on.p;
  const Colour deep = look.colour.mix(dark, .78);
  const Colour lit = look.colour.mix(dark, .2);
  constexpr float inside = -1;  // the ground fills the whole picture
  // The ground is brightest a little above the middle, at (0, -.25), and reaches its darkest
  // colour at a distance of about 1.18 from there.
  on.plain(inside, lit.mix(deep, clamp01(std::hypot(p.x, p.y + .25f) * .85f)));
  constexpr float size = .82f;
  // The signs are drawn at .82 of their size, which leaves room for outline and glow: an edge at
  // .95 lands at .78.
  const float sign = signs[look.which].distance({p.x / size, p.y / size}) * size;
  const float outline = sign - .06f;
  // The glow has a strength of .75 on the sign and fades outside it, to about .37 at a distance of
  // .1 and .09 at .3. It must be laid on before the outline and the sign, which cover its
  // brightest part.
  const Ink glow = Ink(look.colour.mix(ivory, .35)).with(.75f * std::exp(-std::max(sign, 0.f) * 7));  // around the sign
  on.ink = on.ink.under(glow);
  on.plain(outline, deep.mix(dark, .6));
  // The upper part stays pure ivory down to y = -.58; below that, the element's colour is mixed in
  // more and more, up to about half at the foot.
  on.plain(sign, ivory.mix(look.colour, .55 * clamp01(p.y * .6f + .35f)));
}
// Built by the compiler, so the list is ready before any code asks for it.
constexpr auto all = [] {
  std::array<Thing, std::size(signs)> things{};
  for (size_t k = 0; k < things.size(); ++k) things[k] = {signs[k].name, skill, int(k)};
  return things;
}();
}  // namespace

// The span points to `all`, which lasts as long as the program, so callers may keep it.
std::span<const Thing> skills() { return all; }
}  // namespace Skin::things
