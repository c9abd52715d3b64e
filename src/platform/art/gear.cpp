/*
 * Draws pictures of equipment, one point at a time, by stacking shapes from back to front on a
 * Layers. The Look supplies a colour and a grade; the small helpers at the top turn these into
 * metal, trim, lacquer, stones and a glow, so the pieces share one scale of richness. Weapons
 * first convert the point with alongWeapon() and are then described as if they stood upright,
 * while clothes and jewellery use the picture's own coordinates. The table at the end pairs names
 * with drawing functions, and gear() hands it out.
 */
#include "platform/art/things.h"

/// Clothes, armour and weapons, in the metal or cloth of their tier. Better pieces have more gold on them, and stones.
namespace Skin::things {
namespace {
// The steps add up: a piece of grade 6 has brass trim and a jade stone, grade 8 adds the halo
// where the piece has one, and grade 9 turns the jade into ruby. They must keep rising for this to
// hold.
constexpr int gilded = 4, jewelled = 6, glowing = 8, finest = 9;  // the grades from which on a piece is like that
Colour metalOf(const Look& look) { return rgb(0x88929a).mix(look.colour, .2); }
Colour trimOf(const Look& look) { return look.grade >= gilded ? brass : look.colour.mix(ivory, .35); }
constexpr Colour cold = rgb(0xeaf4ff);  // light on steel
Colour lacquerOf(const Look& look) { return look.grade >= gilded ? rgb(0x9a2a22) : leather; }
void stone(Layers& on, Point at, float r, const Look& look) {
  // The test is made here so that callers can ask for a stone at any grade. `at` is measured in
  // the picture, even on weapons that draw everything else along their own axis.
  if (look.grade < jewelled) return;
  on.put(disc(on.p, at, r * 1.4f), brass);
  on.put(disc(on.p, at, r), look.grade >= finest ? ruby : jade);
  on.plain(disc(on.p, {at.x - .3f * r, at.y - .35f * r}, .3f * r), ivory);
}
void halo(Layers& on, const Look& look) {
  const float r = std::hypot(on.p.x, on.p.y);
  // Falls off from the middle and is forced to 0 at r = 1, so that no hard edge shows at the
  // border of the picture. At r = 0.5 the strength is about 0.55 * 0.37 = 0.2.
  if (look.grade >= glowing)
    on.ink = on.ink.under(Ink(look.colour.mix(ivory, .3)).with(.55f * std::exp(-r * r * 4) * clamp01((1 - r) * 6)));
}
/// The point as measured on a weapon, which lies from the lower left to the upper right: `y` runs from its foot at -1.2 to its tip at 1.2.
Point alongWeapon(Point p) { return {(p.x + p.y) * .56f, (p.x - p.y) * .7071f}; }
void grip(Layers& on, Point q, float from, float to, Colour cloth) {
  // The comparison counts as 0 or 1, so the wrapping alternates between .3 and .6 of dark. Adding
  // part of q.x to q.y makes the stripes slant.
  on.put(std::max(std::abs(q.x) - .075f, std::max(from - q.y, q.y - to)),
         cloth.mix(dark, .3 + .3 * (std::sin((q.y + q.x * .7f) * 44) > 0)));
}
/// The colour of a blade. Light falls on its left half, where `across` is below 0.
Colour steel(const Look& look, float across) {
  // Only 16 percent of the tier's colour is kept, so a blade still looks like steel in any tier.
  const Colour plain = look.colour.mix(rgb(0xb8c6d0), .84);
  if (across < 0) return plain.mix(cold, .5);
  return across > 0 ? plain.mix(dark, .18) : plain;
}

void sabre(Layers& on, const Look& look) {
  // The picture point (.85, -.85) becomes about (0, 1.2), the tip. From here on a larger y is
  // nearer to the tip, the reverse of the picture's downward y.
  const Point q = alongWeapon(on.p);
  halo(on, look);
  // Static because the function runs again for each point of the picture, and the outline would
  // otherwise be built anew each time.
  static const std::vector<Point> blade{{-.1f, -.42f}, {.13f, -.42f}, {.18f, .2f},  {.27f, .6f},
                                        {.26f, .84f},  {.04f, 1.24f}, {-.03f, .8f}, {-.13f, .3f}};
  on.put(limb(q, {0, -1.12f}, {.16f, -1.2f}, .03f), ruby);
  // The border between light and shade follows the curve of the blade: it is at x = .1 up to y = 0
  // and moves to .2 at y = 1.
  on.put(polygon(q, blade) - .015f, steel(look, q.x - .1f - .1f * clamp01(q.y)));
  on.plain(path(q, {{-.02f, -.3f}, {.02f, .3f}, {.12f, .8f}}) - .02f, look.colour.mix(dark, .35));
  if (look.grade >= gilded) on.plain(path(q, {{.06f, -.2f}, {.1f, .24f}, {.18f, .7f}}) - .016f, brass);
  grip(on, q, -.98f, -.44f, lacquerOf(look));
  on.put(oval(q, {.02f, -.43f}, .25f, .075f), trimOf(look));
  // The absolute value turns the disc into a ring, here from .06 to .14 around its centre. The
  // same trick makes the other rings and edgings.
  on.put(std::abs(disc(q, {0, -1.06f}, .1f)) - .04f, trimOf(look));
  // In weapon coordinates this point is about (.02, -.42), which puts the stone on the guard.
  stone(on, {-.28f, .32f}, .07f, look);
}
void sword(Layers& on, const Look& look) {
  const Point q = alongWeapon(on.p);
  const Point side{std::abs(q.x), q.y};
  halo(on, look);
  // Half an outline, closed along x = 0; the folded point `side` supplies the other half.
  static const std::vector<Point> blade{{0, -.44f}, {.13f, -.44f}, {.115f, .8f}, {0, 1.2f}};
  const float tassel = path(q, {{0, -1.08f}, {.2f, -1.06f}, {.26f, -.84f}}) - .035f;
  on.put(tassel, ruby);
  // The shape uses the folded point, but the shading needs q.x with its sign, or both halves would
  // be in shade.
  on.put(polygon(side, blade) - .01f, steel(look, q.x));
  const float groove = std::max(std::abs(q.x) - .02f, std::max(-.4f - q.y, q.y - .9f));  // along the middle of the blade
  on.plain(groove, look.grade >= gilded ? brass : look.colour.mix(dark, .35));
  grip(on, q, -.96f, -.48f, lacquerOf(look));
  static const std::vector<Point> guard{{0, -.34f}, {.16f, -.4f}, {.32f, -.3f}, {.26f, -.52f}, {0, -.56f}};
  on.put(polygon(side, guard) - .02f, trimOf(look));
  const float pommel = disc(q, {0, -1.02f}, .11f);
  on.put(pommel, trimOf(look));
  stone(on, {-.32f, .32f}, .07f, look);
}
void axe(Layers& on, const Look& look) {
  const Point q = alongWeapon(on.p);
  const Point side{std::abs(q.x), q.y};
  halo(on, look);
  const float shaft = std::max(std::abs(q.x) - .06f, std::abs(q.y) - 1.1f);
  on.put(shaft, rounded(lacquerOf(look), q.x * 14));
  static const std::vector<Point> blade{{0, .24f},   {.2f, .26f}, {.44f, -.04f}, {.6f, .26f},
                                        {.6f, .52f}, {.46f, .7f}, {.2f, .56f},   {0, .6f}};
  const float blades = polygon(side, blade);  // one on each side of the shaft
  on.put(blades - .02f, steel(look, q.x));
  // Adding .08 moves the line that far inside the outline, and the second term ends it at .42 from
  // the shaft, which leaves the cutting edge bare.
  const float engravedLine = std::max(std::abs(blades + .08f) - .02f, side.x - .42f);  // along the outline, except at the edge
  on.plain(engravedLine, look.grade >= gilded ? brass : look.colour.mix(dark, .3));
  on.put(block(q, {0, .42f}, .12f, .24f, .05f), trimOf(look));  // the socket, which holds the blades on the shaft
  on.put(limb(q, {0, -1.04f}, {.2f, -1.02f}, .035f), ruby);     // a tassel
  stone(on, {.3f, -.3f}, .08f, look);
}
void spear(Layers& on, const Look& look) {
  const Point q = alongWeapon(on.p);
  const Point side{std::abs(q.x), q.y};
  halo(on, look);
  on.put(std::max(std::abs(q.x) - .05f, std::max(-1.2f - q.y, q.y - .56f)), rounded(lacquerOf(look), q.x * 16));
  // Four strands spread from one point. The head and the collar are put down later and cover the
  // place where they meet.
  for (const float x : {-.16f, -.06f, .06f, .16f}) on.put(limb(q, {0, .5f}, {x, .12f}, .05f), ruby);
  static const std::vector<Point> head{{0, .5f}, {.09f, .54f}, {.2f, .76f}, {.07f, 1.02f}, {0, 1.26f}};
  on.put(polygon(side, head) - .015f, steel(look, q.x));
  on.put(block(q, {0, .52f}, .11f, .06f, .03f), trimOf(look));
}
void staff(Layers& on, const Look& look) {
  const Point q = alongWeapon(on.p);
  on.put(std::max(std::abs(q.x) - .06f, std::max(-1.2f - q.y, q.y - .5f)), rounded(wood.mix(look.colour, .2), q.x * 14));
  for (const float y : {-1.12f, -.3f, .34f}) on.put(block(q, {0, y}, .085f, .05f, .03f), trimOf(look));
  // Measured in the picture rather than along the staff, because alongWeapon() stretches widths
  // and would turn the ring into an oval.
  on.put(std::abs(disc(on.p, {.55f, -.55f}, .33f)) - .05f, trimOf(look));
  const Point orb{.55f, -.55f};
  const float far = std::hypot(on.p.x - orb.x, on.p.y - orb.y);
  // Goes under what is drawn so far, so the glow does not tint the shaft or the ring, while the
  // orb is put on top afterwards. It does not depend on the grade, unlike halo().
  on.ink = on.ink.under(Ink(look.colour).with(.8f * std::exp(-far * far * 9)));
  // The bright spot lies up and to the left of the orb's middle and fades out within a sixth of a
  // unit.
  on.put(far - .2f, look.colour.mix(ivory, .5 * clamp01(1 - std::hypot(on.p.x - orb.x + .07f, on.p.y - orb.y + .08f) * 6)));
  if (look.grade >= jewelled) on.put(std::abs(disc(on.p, orb, .42f)) - .025f, brass);
}

void cuirass(Layers& on, const Look& look) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  halo(on, look);
  static const std::vector<Point> body{{0, -.56f}, {.2f, -.72f}, {.46f, -.6f}, {.44f, -.1f}, {.34f, .2f}, {0, .24f}};
  static const std::vector<Point> skirt{{0, .2f}, {.4f, .2f}, {.6f, .84f}, {.1f, .9f}, {0, .8f}};
  const Colour metal = metalOf(look);
  // Ranges from -1 to 1. The inner sine changes sign once per row and shifts every other row by a
  // quarter of a wave, so the scales are staggered instead of standing in columns.
  const float scales = std::sin(p.y * 34) * .5f + std::sin(p.x * 30 + (std::sin(p.y * 17) > 0 ? 1.57f : 0)) * .5f;
  on.put(polygon(side, skirt) - .03f, look.colour.mix(dark, .34 + .16 * scales));
  on.plain(std::abs(polygon(side, skirt) + .02f) - .02f, trimOf(look));
  on.put(polygon(side, body) - .04f, rounded(metal, p.y * 1.2f, cold).mix(dark, .12 * scales));
  // The shoulder plates follow the body because they overlap its upper corners.
  on.put(oval(side, {.6f, -.46f}, .26f, .28f), rounded(metal, (p.y + .5f) * 3, cold));
  on.plain(std::abs(oval(side, {.6f, -.46f}, .22f, .24f)) - .02f, trimOf(look));
  on.put(disc(p, {0, -.2f}, .23f), rounded(metal.mix(ivory, .3), (p.y + .2f) * 4, cold));
  on.plain(std::abs(disc(p, {0, -.2f}, .21f)) - .025f, trimOf(look));
  // The belt hides the seam where the body ends at .24 and the skirt begins at .2, so it has to
  // come after both.
  on.put(block(p, {0, .2f}, .42f, .075f, .03f), lacquerOf(look));
  on.put(block(p, {0, .2f}, .12f, .11f, .04f), trimOf(look));
  stone(on, {0, .2f}, .06f, look);
}
void robe(Layers& on, const Look& look) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  halo(on, look);
  static const std::vector<Point> body{{0, -.8f}, {.22f, -.8f}, {.4f, -.5f}, {.36f, .1f}, {.58f, .9f}, {0, .92f}};
  static const std::vector<Point> sleeve{{.3f, -.72f}, {.56f, -.56f}, {.94f, .12f}, {.7f, .4f}, {.3f, -.1f}};
  const Colour cloth = look.colour.mix(dark, .1);
  // The sleeves come before the body, which covers their inner ends. The sine varies the share of
  // dark between .04 and .28 to suggest folds.
  on.put(polygon(side, sleeve) - .02f, cloth.mix(dark, .16 + .12 * std::sin(p.y * 12 + side.x * 9)));
  on.plain(limb(side, {.92f, .12f}, {.7f, .38f}, .045f), trimOf(look));
  on.put(polygon(side, body) - .02f, cloth.mix(dark, .14 + .14 * std::sin(p.x * 17)));
  // The collar uses p, not the folded point, because its two bands differ: the trimmed one comes
  // second and crosses over the ivory one.
  on.put(path(p, {{-.2f, -.8f}, {.06f, -.2f}, {.06f, .1f}}) - .055f, ivory);
  on.put(path(p, {{.22f, -.8f}, {-.1f, -.16f}}) - .055f, trimOf(look));
  on.plain(limb(side, {0, .88f}, {.56f, .86f}, .04f), trimOf(look));
  on.put(block(p, {0, .06f}, .4f, .085f, .03f), lacquerOf(look));
  on.put(limb(p, {.06f, .12f}, {.1f, .6f}, .04f), trimOf(look));
  stone(on, {0, .06f}, .06f, look);
}
void helmet(Layers& on, const Look& look) {
  const Point p = on.p;
  const Point side{std::abs(p.x), p.y};
  halo(on, look);
  const Colour metal = metalOf(look);
  on.put(limb(p, {0, -.6f}, {0, -.86f}, .05f), trimOf(look));  // the holder of the plume
  // Uses the unfolded point, so the plume falls to the right only.
  const float plume = path(p, {{.06f, -.84f}, {.42f, -.76f}, {.52f, -.48f}}) - .08f;
  on.put(plume, look.colour);
  static const std::vector<Point> flap{{.4f, -.02f}, {.72f, .04f}, {.68f, .6f}, {.36f, .84f}};
  on.put(polygon(side, flap) - .03f, look.colour.mix(dark, .4 + .14 * std::sin(p.y * 32)));
  const float dome = std::max(oval(p, {0, .04f}, .68f, .7f), p.y - .06f);  // the upper half of an oval
  on.put(dome, rounded(metal, p.y * 1.5f + .3f, cold));
  // At y = 0 a seam is .24 from the middle, at y = -.5 only .14. The inner std::max ends both
  // seams at y = 0 and y = -.56.
  const float seams = std::max(std::abs(side.x - .24f - .2f * p.y) - .018f, std::max(p.y, -.56f - p.y));  // two, which slant over the dome
  on.plain(seams, metal.mix(dark, .4));
  // Comes after the dome and the flaps, since it covers the straight cut of the one and the upper
  // ends of the others.
  on.put(block(p, {0, .08f}, .74f, .1f, .05f), trimOf(look));  // the brim
  static const std::vector<Point> crest{{0, -.46f}, {.1f, -.22f}, {.3f, -.26f}, {.16f, .02f}, {0, .1f}};
  on.put(polygon(side, crest) - .02f, trimOf(look).mix(ivory, .2));
  stone(on, {0, -.1f}, .08f, look);
}
void boots(Layers& on, const Look& look) {
  const Colour hide = look.colour.mix(leather, .35);
  for (const float x : {-.28f, .3f}) {
    // The boots are copies, not mirror images, so both toes point right. The second sits .12 lower
    // and overlaps the first, as if it stood nearer.
    const Point p{on.p.x - x + .1f, on.p.y + (x > 0 ? -.06f : .06f)};
    static const std::vector<Point> boot{{-.24f, -.74f}, {.2f, -.74f}, {.16f, .2f}, {.5f, .46f}, {.56f, .7f}, {-.26f, .7f}, {-.2f, .1f}};
    on.put(polygon(p, boot) - .04f, rounded(hide, p.x * 2.2f));
    on.put(block(p, {.14f, .74f}, .44f, .06f, .03f), dark.mix(leather, .4));
    on.put(block(p, {-.02f, -.7f}, .26f, .085f, .04f), trimOf(look));
    for (const float y : {-.3f, .06f}) on.plain(block(p, {-.02f, y}, .22f, .03f, 0), trimOf(look));
  }
  // Outside the loop and in picture coordinates, so there is a single stone, on the shaft of the
  // left boot.
  stone(on, {-.28f, -.3f}, .06f, look);
}
void belt(Layers& on, const Look& look) {
  const Point p = on.p;
  const float loop = oval(p, {0, -.06f}, .84f, .46f);
  on.put(std::abs(loop) - .07f, look.colour.mix(dark, .5));
  // The loop above is the dark far side of the belt. This wider ring is kept only below y = .1 and
  // forms the front.
  on.put(std::max(std::abs(oval(p, {0, .04f}, .86f, .46f)) - .13f, .1f - p.y), rounded(look.colour.mix(leather, .3), (p.y - .44f) * 4));
  for (const float x : {-.56f, .56f}) on.put(block(p, {x, .38f}, .085f, .12f, .03f), trimOf(look));
  on.put(block(p, {0, .5f}, .26f, .22f, .06f), rounded(trimOf(look), (p.y - .5f) * 4));
  on.put(block(p, {0, .5f}, .15f, .11f, .03f), look.colour.mix(dark, .4));
  stone(on, {0, .5f}, .08f, look);
}
void necklace(Layers& on, const Look& look) {
  const Point p = on.p;
  constexpr int pearls = 15;  // they hang in a curve: from the upper left down to the pendant, and up to the right
  constexpr float size = 1.02f;
  for (int k = 0; k < pearls; ++k) {
    // Runs from -2.5 to 2.5, so the curve is symmetrical. Pearl 7 has t = 0 and hangs lowest, at
    // (0, .22), and the ends are near x = -.63 and .63 at y = -.48. An odd number of pearls keeps
    // one in the middle.
    const float t = -2.5f + 5 * float(k) / (pearls - 1);
    const Point pearl{.62f * std::sin(t * .62f) * size, -.8f + size * std::cos(t * .5f)};
    on.put(disc(p, pearl, .085f), k % 2 ? trimOf(look) : look.colour.mix(ivory, .2));
  }
  static const std::vector<Point> pendant{{0, .16f}, {.24f, .44f}, {.16f, .76f}, {0, .92f}};
  const Point side{std::abs(p.x), p.y};
  on.put(polygon(side, pendant) - .06f, trimOf(look));
  // The same outline drawn smaller leaves a rim of trim around the gem. The left half is lighter,
  // which needs the sign of p.x that `side` has lost.
  on.put(polygon(side, pendant) + .02f, look.colour.mix(ivory, p.x < 0 ? .35 : .05));
  on.plain(oval(p, {-.07f, .46f}, .04f, .09f), ivory);
}
void bracelet(Layers& on, const Look& look) {
  const Point p = on.p;
  static const std::vector<Point> guard{{-.5f, -.74f}, {.5f, -.74f}, {.38f, .7f}, {-.38f, .7f}};
  const Colour metal = metalOf(look);
  on.put(polygon(p, guard) - .06f, rounded(metal, p.x * 1.8f, cold));
  on.put(oval(p, {0, -.74f}, .54f, .16f), dark.mix(metal, .2));
  for (const float y : {-.58f, .62f}) on.put(block(p, {0, y}, y < 0 ? .54f : .44f, .085f, .04f), trimOf(look));
  // Two engraved lines that drop by .12 of the distance from the middle, about .05 at their ends,
  // and stop at .42 to stay on the metal.
  for (const float y : {-.3f, .26f})
    on.plain(std::max(std::abs(p.y - y - .12f * std::abs(p.x)) - .022f, std::abs(p.x) - .42f), metal.mix(dark, .5));
  // A diamond shape .24 wide and .3 high to each side of its middle. The factor .7 brings the sum
  // of both distances close to a true distance, as the other shapes have.
  on.put((std::abs(p.x) + std::abs(p.y) * .8f - .24f) * .7f, trimOf(look));
  stone(on, {0, 0}, .08f, look);
}
void bangle(Layers& on, const Look& look) {
  // Turns the bangle by about 13 degrees. The squares of .97 and .22 add up to nearly 1, so its
  // size hardly changes.
  const Point p{on.p.x * .97f - on.p.y * .22f, on.p.y * .97f + on.p.x * .22f};
  const float loop = oval(p, {0, 0}, .74f, .52f);
  halo(on, look);
  on.put(std::abs(loop) - .15f, rounded(metalOf(look).mix(look.colour, .3), loop * 5, cold));
  // A wavy line around the band. The factor 16 has to be a whole number, or the wave would break
  // where the angle jumps from pi to -pi.
  on.plain(std::abs(loop - .02f - .05f * std::sin(std::atan2(p.y, p.x) * 16)) - .022f, trimOf(look));
  for (const Point end : {Point{-.2f, .52f}, Point{.2f, .52f}}) on.put(disc(p, end, .16f), rounded(trimOf(look), (p.y - end.y) * 5));
  on.put(disc(p, {0, .54f}, .11f), look.grade >= jewelled ? ruby : look.colour);
}
// The drawing functions are local to this namespace, so a new piece can be reached from outside
// only through an entry here.
constexpr Thing all[] = {{"sabre", sabre},       {"sword", sword},       {"axe", axe},       {"spear", spear}, {"staff", staff},
                         {"cuirass", cuirass},   {"robe", robe},         {"helmet", helmet}, {"boots", boots}, {"belt", belt},
                         {"necklace", necklace}, {"bracelet", bracelet}, {"bangle", bangle}};
}  // namespace

// The span points into a constant array that lives as long as the program, so callers may keep it
// and have nothing to free.
std::span<const Thing> gear() { return all; }
}  // namespace Skin::things
