/*
 * Paints signs from distances and guesses from a picture's name what it shows. For each pixel,
 * draw() maps its place into a square from -1 to 1, lets signDistance() say how far it is from the
 * sign there, and turns that distance, scaled back to pixels, into light, outline and a soft
 * border. Some signs are formulas, others are polygons from a fixed table. Apart from that,
 * guess() and emblemOf() search a name for known words, and the first match in their tables wins,
 * so the order of entries decides the result. Nothing here changes shared state after the polygon
 * table has been built.
 */
#include "platform/art/shapes.h"
#include "platform/art/skin.h"

namespace Skin {
using namespace shapes;
namespace {
using Shape = std::vector<Point>;
/// A sign of several pieces, in a square from -1 to 1 with y downwards. If the sign is mirrored, the pieces are only its right half.
struct Drawing {
  // A point belongs to the sign if it is in one of the pieces, as signDistance() takes the
  // smallest distance of them all. Each piece is closed by a side from its last corner back to its
  // first.
  std::vector<Shape> pieces;
  // True unless the table says otherwise. signDistance() then looks up |x| instead of x, so one
  // half serves both sides. The Book, for example, begins at x = 0.05, which gives two pages with
  // a gap of 0.1 between them.
  bool mirrored = true;
};
// The table is built at the first call and lives until the program ends, so the reference stays
// valid. A sign that is not in it makes at() throw std::out_of_range: a new sign needs either an
// entry here or a case in signDistance().
const Drawing& drawing(Sign sign) {
  constexpr bool notMirrored = false;
  // clang-format off
  static const std::map<Sign, Drawing> all{
      {Sign::Figure, {{
        {{0, -.95f}, {.15f, -.9f}, {.2f, -.74f}, {.14f, -.58f}, {0, -.52f}},
        {{0, -.5f}, {.2f, -.52f}, {.44f, -.4f}, {.5f, -.1f}, {.36f, .1f}, {.3f, -.05f}, {.27f, .15f}, {.5f, .8f}, {.3f, .95f}, {.05f, .9f},
         {0, .4f}},
      }}},
      {Sign::Beast, {{
        {{0, -.5f}, {.2f, -.62f}, {.45f, -.95f}, {.42f, -.55f}, {.62f, -.3f}, {.95f, -.1f}, {.8f, .15f}, {.6f, .1f}, {.62f, .5f},
         {.42f, .9f}, {.2f, .85f}, {.28f, .5f}, {0, .6f}},
      }}},
      {Sign::Finger, {{
        {{-.25f, -.9f}, {-.05f, -.95f}, {.05f, -.85f}, {.1f, -.2f}, {.5f, -.15f}, {.7f, .1f}, {.65f, .55f}, {.45f, .9f}, {-.25f, .9f},
         {-.6f, .3f}, {-.68f, .05f}, {-.5f, .02f}, {-.25f, .25f}},
      }, notMirrored}},
      {Sign::Lock, {{
        {{0, -.05f}, {.6f, -.05f}, {.6f, .8f}, {0, .8f}},
        {{.3f, -.05f}, {.3f, -.45f}, {.15f, -.62f}, {0, -.65f}, {0, -.85f}, {.3f, -.78f}, {.5f, -.5f}, {.5f, -.05f}},
      }}},
      {Sign::Rule, {{
        {{-1, -.05f}, {.55f, -.1f}, {.55f, .1f}, {-1, .05f}},
        {{.55f, 0}, {.75f, -.3f}, {.95f, 0}, {.75f, .3f}},
      }, notMirrored}},
      {Sign::Sword, {{
        {{0, -.98f}, {.13f, -.75f}, {.11f, .3f}, {0, .35f}},
        {{0, .3f}, {.48f, .25f}, {.5f, .42f}, {0, .46f}},
        {{0, .45f}, {.08f, .45f}, {.08f, .8f}, {.14f, .92f}, {0, .98f}},
      }}},
      {Sign::Shield, {{
        {{0, -.9f}, {.35f, -.72f}, {.75f, -.7f}, {.72f, 0}, {.5f, .5f}, {0, .95f}},
      }}},
      {Sign::Flame, {{
        {{.05f, -.98f}, {.2f, -.5f}, {.5f, -.2f}, {.62f, .3f}, {.4f, .8f}, {0, .95f}, {-.4f, .82f}, {-.62f, .35f}, {-.5f, -.1f},
         {-.3f, .1f}, {-.25f, -.45f}},
      }, notMirrored}},
      {Sign::Book, {{
        {{.05f, -.55f}, {.45f, -.7f}, {.9f, -.6f}, {.9f, .6f}, {.45f, .5f}, {.05f, .68f}},
      }}},
      {Sign::Crown, {{
        {{0, -.75f}, {.25f, -.1f}, {.8f, -.55f}, {.62f, .35f}, {0, .35f}},
        {{0, .45f}, {.62f, .45f}, {.62f, .65f}, {0, .65f}},
      }}},
      {Sign::Bag, {{
        {{0, -.35f}, {.3f, -.4f}, {.7f, .2f}, {.68f, .7f}, {.4f, .9f}, {0, .92f}},
        {{0, -.45f}, {.28f, -.48f}, {.4f, -.85f}, {.15f, -.72f}, {0, -.82f}},
      }}},
      {Sign::Potion, {{
        {{0, -.5f}, {.16f, -.5f}, {.16f, -.2f}, {.55f, .25f}, {.58f, .65f}, {.35f, .9f}, {0, .92f}},
        {{0, -.9f}, {.26f, -.9f}, {.26f, -.6f}, {0, -.6f}},
      }}},
      {Sign::Wing, {{
        {{-.8f, .7f}, {-.75f, .1f}, {-.3f, -.55f}, {.9f, -.85f}, {.55f, -.45f}, {.75f, -.35f}, {.3f, -.05f}, {.5f, .1f}, {0, .3f},
         {.15f, .45f}, {-.35f, .55f}},
      }, notMirrored}},
      {Sign::Scroll, {{
        {{-.55f, -.8f}, {.6f, -.8f}, {.75f, -.6f}, {.6f, -.4f}, {.5f, -.4f}, {.5f, .6f}, {.6f, .8f}, {-.55f, .8f}, {-.75f, .6f},
         {-.6f, .4f}, {-.5f, .4f}, {-.5f, -.6f}},
      }, notMirrored}},
      {Sign::Hammer, {{
        {{0, -.85f}, {.7f, -.85f}, {.78f, -.6f}, {.7f, -.3f}, {0, -.3f}},
        {{0, -.25f}, {.12f, -.25f}, {.14f, .95f}, {0, .95f}},
      }}},
      {Sign::Horn, {{
        {{-.9f, -.5f}, {-.5f, -.75f}, {.2f, -.35f}, {.8f, .35f}, {.92f, .85f}, {.3f, .55f}, {-.35f, .3f}, {-.85f, .1f}},
      }, notMirrored}},
      {Sign::Ingot, {{
        {{0, .12f}, {.4f, .05f}, {.95f, -.4f}, {.88f, .2f}, {.6f, .6f}, {0, .7f}},
        {{0, -.6f}, {.28f, -.52f}, {.44f, -.12f}, {0, -.02f}},
      }}},
  };
  // clang-format on
  return all.at(sign);
}
// A band of 0.12 to either side of a circle with radius 0.8, so it reaches from 0.68 to 0.92. In
// the middle of the hole, the result is 0.8 - 0.12 = 0.68, which is outside.
float ring(Point p) { return std::abs(disc(p, {}, 0.8f)) - 0.12f; }
float egg(Point p) { return (std::hypot(p.x / (0.68f + 0.12f * p.y), p.y / 0.94f) - 1) * 0.68f; }
float brokenEgg(Point p) {
  // A zigzag with teeth 0.44 wide. The remainder lies between -0.22 and 0.22, so the edge is at y
  // = 0.2 where x = 0 and rises to -0.02 where x = 0.22.
  const float edge = 0.2f - std::abs(std::remainder(p.x, 0.44f));
  // The larger distance keeps only what is in both shapes: the egg, and all that is below the
  // zigzag. The teeth slope by 45 degrees, so the way straight to the edge is about 0.7 of the
  // vertical one.
  return std::max(egg(p), (edge - p.y) * 0.7f);
}
// Takes 1 to 6 dots, since dots - 1 is the index into the places.
float dieFace(Point p, int dots) {
  constexpr std::string_view places[] = {"    *    ", "*       *", "*   *   *",
                                         "* *   * *", "* * * * *", "* ** ** *"};  // three rows of three
  // A square with half side 0.6, grown by 0.25 all around, which rounds its corners and makes it
  // reach to 0.85.
  float d = std::hypot(std::max(std::abs(p.x) - 0.6f, 0.f), std::max(std::abs(p.y) - 0.6f, 0.f)) - 0.25f;
  // Each star cuts a hole: inside a dot, -disc() is above 0, and the larger value wins, so the
  // ground shows through. Index 5, for example, is column 2 and row 1, which puts the dot at
  // (0.48, 0).
  for (int i = 0; i < 9; ++i)
    if (places[dots - 1][size_t(i)] == '*') d = std::max(d, -disc(p, {float(i % 3 - 1) * 0.48f, float(i / 3 - 1) * 0.48f}, 0.16f));
  return d;
}
/// How far a point is from a sign that fills the square from -1 to 1; below 0 inside.
float signDistance(Sign sign, Point p) {
  // Half the thickness of a line. Taking it off the distance from a line without width also gives
  // the line round ends.
  constexpr float stroke = 0.14f;
  switch (sign) {
    case Sign::Cross: return std::min(line(p, {-.55f, -.55f}, {.55f, .55f}), line(p, {-.55f, .55f}, {.55f, -.55f})) - stroke;
    case Sign::Plus: return std::min(line(p, {-.6f, 0}, {.6f, 0}), line(p, {0, -.6f}, {0, .6f})) - stroke;
    case Sign::Tick: return std::min(line(p, {-.6f, .05f}, {-.15f, .5f}), line(p, {-.15f, .5f}, {.65f, -.5f})) - stroke;
    case Sign::Arrow: return std::min(line(p, {-.35f, -.65f}, {.35f, 0}), line(p, {-.35f, .65f}, {.35f, 0})) - stroke;
    case Sign::Up: return std::min(line(p, {-.6f, .3f}, {0, -.4f}), line(p, {.6f, .3f}, {0, -.4f})) - stroke;
    case Sign::Star: return star(p, 5, 0.45f);
    case Sign::Disc: return disc(p, {}, 0.9f);
    case Sign::Ring: return ring(p);
    case Sign::Wheel: {  // two arrows that chase each other: one sees it turn
      // The left half is the right one after half a turn, so only one arrow has to be described.
      // Mirroring would make the two run against each other.
      const Point q = p.x < 0 ? Point{-p.x, -p.y} : p;
      // A point is inside the triangle only if it is on the inner side of all three lines, so the
      // largest value counts.
      const float tip = std::max(  // a triangle, by its three sides
          {-(q.y + 0.62f), (q.x - 0.44f) * 0.6f + (q.y + 0.62f) - 0.36f, 0.02f - (q.x - 0.02f) * 0.7f + (q.y + 0.62f) * 0.8f - 0.2f});
      // The arc has radius 0.7 and is cut off at x = 0.2 where y is above 0, but at x = 0
      // elsewhere. At the bottom, this one therefore ends at 0.2 while the turned one reaches 0,
      // and the gap of 0.2 parts the arrows.
      const float shaft = std::max(std::abs(disc(p, {}, 0.7f)) - 0.13f, 0.2f - q.x + (q.y > 0 ? 0.f : -0.2f));
      return std::min(shaft, tip);
    }
    // A rhombus with half width 0.85 and half height 1. The sum grows about 1.31 times as fast as
    // the true distance, and 0.75 makes up for that, so the border is as soft as that of other
    // signs.
    case Sign::Gem: return (std::abs(p.x) + std::abs(p.y) * 0.85f - 0.85f) * 0.75f;
    case Sign::Egg: return egg(p);
    case Sign::BrokenEgg: return brokenEgg(p);
    default: break;
  }
  // This relies on the order of the enum: the dice follow each other from Die1, and no sign with a
  // polygon may come after Die1, or it would be taken for a die. Die3 gives 1 + 2 = 3 dots.
  if (sign >= Sign::Die1) return dieFace(p, 1 + int(sign) - int(Sign::Die1));
  const Drawing& d = drawing(sign);
  float nearest = beyondAll;
  for (auto& piece : d.pieces) nearest = std::min(nearest, polygon(d.mirrored ? Point{std::abs(p.x), p.y} : p, piece));
  return nearest;
}
}  // namespace

/// Sign::Rule is a line with a tip at its right end. It is stretched to the width of its place, which reaches from -half to half: this
/// returns the column of the sign that is shown at x.
static float columnOfRule(float x, float half) {
  // `half` is in units of half the picture's shorter side, so it is at least 1 and the two ends
  // can't overlap. In a picture of 200 by 20 it is 10: x = 9.5 shows column 0.5 of the tip, x =
  // -9.5 shows column -1, and x = 3 shows column -0.5, as does everything between the ends.
  constexpr float outermost = -1, ofLine = -.5f;
  const bool isTip = x > half - 1;
  const bool isLeftEnd = x < 1 - half;
  if (isTip) return x - half + 1;   // the tip keeps its shape
  if (isLeftEnd) return outermost;  // this column is faint
  return ofLine;
}
SDL_Surface* draw(Sign sign, int width, int height, Colour colour) {
  const float halfWidth = float(width) / 2;
  const float halfHeight = float(height) / 2;
  // The shorter side sets the scale, so the sign keeps its proportions and stands in the middle of
  // a longer place. In 40 by 20 pixels, one unit is 10 pixels and p.x runs from -2 to 2.
  const float halfSide = std::min(halfWidth, halfHeight);
  // The picture is a new surface that passes to the caller, who has to free it. If there is no
  // memory for it, blank() throws.
  return paint(width, height, [&](float x, float y) {
    const float fromMiddle = x - halfWidth;
    const float belowMiddle = y - halfHeight;
    Point p{fromMiddle / halfSide, belowMiddle / halfSide};
    if (sign == Sign::Disc || sign == Sign::Ring) p = {fromMiddle / halfWidth, belowMiddle / halfHeight};  // an oval that fills its place
    // This must come before signDistance(), which knows the Rule only in its unstretched form.
    if (sign == Sign::Rule) p.x = columnOfRule(p.x, halfWidth / halfSide);
    // From here on, the distance is in pixels, so borders and outlines are equally wide in
    // pictures of all sizes.
    const float d = signDistance(sign, p) * halfSide;
    // From 1.08 at the top of the square down to 0.74 at its bottom.
    const float light = 1.08f - 0.34f * clamp01(p.y * 0.5f + 0.5f);
    constexpr float large = 14;
    const bool isSmall = halfSide < large;
    if (isSmall) {  // there is no room for an outline, so the sign is only a little darker along its border
      // Darkest 1.2 pixels inside the border, and back to nothing one pixel further in or out.
      const float darker = 0.16f * clamp01(1 - std::abs(d + 1.2f));
      // Opacity falls from full at half a pixel inside to none at half a pixel outside, which
      // smooths the border.
      return Ink(colour).lit(light - darker).with(clamp01(0.5f - d));
    }
    const Ink outlineColour = rgb(0x1c1008);
    const Ink gleamColour = rgb(0xfffbe8);
    // A band around 2.6 pixels inside the border, one pixel to either side. It is strongest where
    // p.y is -0.8 or less and gone from 0.2 downwards.
    const float gleam = 0.4f * clamp01(1 - std::abs(d + 2.6f)) * clamp01(-p.y + 0.2f);  // along the upper border
    // The outline is mixed in last, so it covers the gleam. It takes over between half a pixel
    // inside and half a pixel outside, and then fades out until 1.5 pixels outside: a sign is
    // about a pixel larger than its shape on each side.
    return Ink(colour).lit(light).mix(gleamColour, gleam).mix(outlineColour, clamp01(d + 0.5f)).with(clamp01(1.5f - d));
  });
}

namespace {
/// A word in the name of a picture, and what such a picture shows.
struct Word {
  // Has to be in lower case, because guess() compares it with a name in lower case.
  std::string_view word;
  Guess guess;
};
using K = Guess::Kind;
// These three keep the table below short. What they don't name keeps the default that Guess gives
// it.
constexpr Guess plate(Plate p, int side) { return {.kind = K::Plate, .plate = p, .side = side}; }
constexpr Guess sign(Sign s, Colour c, int side) { return {.kind = K::Sign, .sign = s, .colour = c, .side = side}; }
constexpr Guess kind(K k, int side) { return {.kind = k, .side = side}; }
/// The first of these words that a picture's name holds says what it is. So a word stands before those that it contains.
constexpr Word words[] = {
    {"reddot", sign(Sign::Disc, rgb(0xe03020), 20)},
    {"redd", sign(Sign::Disc, rgb(0xe03020), 20)},
    {"box_close", kind(K::Icon, 70)},
    {"wzzb_", kind(K::Text, 70)},  // ranks of players
    {"close", sign(Sign::Cross, gold, 40)},
    {"arrow", sign(Sign::Arrow, gold, 32)},
    {"arraw", sign(Sign::Arrow, gold, 32)},
    {"jiantou", sign(Sign::Arrow, gold, 32)},
    {"zhishi", sign(Sign::Arrow, gold, 40)},
    {"common_up_hero", sign(Sign::Up, rgb(0x5cc8ff), 24)},  // shown on things that make the hero stronger
    {"common_up", sign(Sign::Up, rgb(0x3ce50e), 24)},
    {"common_bound", sign(Sign::Lock, rgb(0xb9b4a6), 24)},
    {"common_unusable", sign(Sign::Cross, rgb(0xe03020), 24)},
    {"common_ylq", sign(Sign::Tick, rgb(0x3ce50e), 24)},
    {"item_up", sign(Sign::Arrow, rgb(0x3ce50e), 24)},
    {"start2", sign(Sign::Star, rgb(0x4d5160), 28)},
    {"page_dot_open", sign(Sign::Disc, gold, 14)},
    {"page_dot", sign(Sign::Disc, rgb(0x4d5160), 14)},
    {"map_point_gray", sign(Sign::Ring, rgb(0xb9b4a6), 28)},
    {"map_point", sign(Sign::Disc, gold, 28)},
    {"pet_star_a", sign(Sign::Star, rgb(0x4d5160), 28)},
    {"star_gray", sign(Sign::Star, rgb(0x4d5160), 28)},
    {"star_dark", sign(Sign::Star, rgb(0x4d5160), 28)},
    {"star", sign(Sign::Star, gold, 28)},
    {"fabao_fw1", sign(Sign::Star, rgb(0xdc3dff), 28)},  // grades of refinement
    {"fabao_fw2", sign(Sign::Star, rgb(0xff5040), 28)},
    {"fabao_fw3", sign(Sign::Star, rgb(0x3ce50e), 28)},
    {"fabao_fw4", sign(Sign::Star, rgb(0x3ea0ff), 28)},
    {"exp_xx", sign(Sign::Star, gold, 48)},
    {"xingxing1", sign(Sign::Star, rgb(0x4d5160), 28)},
    {"xingxing3", sign(Sign::Star, rgb(0xdc3dff), 28)},
    {"xingxing4", sign(Sign::Star, rgb(0xff5040), 28)},
    {"hunshi_set", sign(Sign::Plus, rgb(0x3ce50e), 28)},
    {"hunshi_replace", sign(Sign::Wheel, gold, 28)},
    {"hunshi_upgrae", sign(Sign::Up, rgb(0x3ce50e), 28)},
    {"xingxing", sign(Sign::Star, gold, 28)},
    {"jinjie_zm_n", sign(Sign::Star, rgb(0x4d5160), 28)},  // levels of mounts and wings
    {"jinjie_ym_n", sign(Sign::Star, rgb(0x4d5160), 28)},
    {"jinjie_zm_s", sign(Sign::Star, gold, 28)},
    {"jinjie_ym_s", sign(Sign::Star, gold, 28)},
    {"gou", sign(Sign::Tick, rgb(0x3ce50e), 28)},
    {"lock", sign(Sign::Lock, rgb(0xb9b4a6), 32)},
    {"suo", sign(Sign::Lock, rgb(0xb9b4a6), 32)},
    {"gold", sign(Sign::Ingot, rgb(0xf0b93c), 28)},
    {"diamond", sign(Sign::Gem, rgb(0x6ec8ff), 28)},
    {"money", sign(Sign::Disc, rgb(0xdcae52), 28)},
    {"wheel", sign(Sign::Wheel, gold, 48)},
    {"add", sign(Sign::Plus, gold, 32)},
    {"atw_pic_2", sign(Sign::BrokenEgg, gold, 100)},
    {"atw_pic", sign(Sign::Egg, gold, 100)},
    {"msa_pic_6", sign(Sign::Die1, paper, 100)},
    {"msa_pic_7", sign(Sign::Die2, paper, 100)},
    {"msa_pic_8", sign(Sign::Die3, paper, 100)},
    {"msa_pic_9", sign(Sign::Die4, paper, 100)},
    {"msa_pic_10", sign(Sign::Die5, paper, 100)},
    {"msa_pic_11", sign(Sign::Die6, paper, 100)},
    {"dice", sign(Sign::Die6, paper, 100)},
    {"finger", sign(Sign::Finger, rgb(0xf5dcb8), 60)},
    {"model", sign(Sign::Figure, dim, 200)},
    {"role", sign(Sign::Figure, dim, 200)},
    {"rchd_xsbigbg", kind(K::Scenery, 144)},
    {"yg_bg", kind(K::Scenery, 230)},
    {"tq_bg", kind(K::Scenery, 400)},
    {"item_bg", plate(Plate::Icon, 80)},
    {"item_high_bg", plate(Plate::Icon, 80)},
    {"item_slot", plate(Plate::Inset, 80)},
    {"item_normal", plate(Plate::Row, 80)},
    {"system_list", plate(Plate::Row, 150)},
    {"btn_tab", plate(Plate::Tab, 48)},
    {"btn_menu", plate(Plate::Tab, 48)},
    {"tab_on", plate(Plate::TabOn, 48)},
    {"btn3_n", plate(Plate::Tab, 48)},
    {"btn3_s", plate(Plate::TabOn, 48)},
    {"fugu_n", plate(Plate::Row, 50)},
    {"fugu_s", plate(Plate::RowOn, 50)},
    {"select", plate(Plate::RowOn, 80)},
    {"frame", plate(Plate::RowOn, 80)},
    {"kuang", plate(Plate::RowOn, 80)},
    {"btn", plate(Plate::Button, 46)},
    {"button", plate(Plate::Button, 46)},
    {"line", plate(Plate::Bar, 4)},
    {"title_bg", plate(Plate::Title, 44)},
    {"text_bg", plate(Plate::Row, 36)},
    {"labbg", plate(Plate::Row, 26)},
    {"_di", plate(Plate::Panel, 60)},
    {"bg", plate(Plate::Panel, 80)},
    {"back", plate(Plate::Panel, 80)},
    {"row", plate(Plate::Row, 50)},
    {"title", kind(K::Text, 32)},
    {"text", kind(K::Text, 32)},
    {"txt", kind(K::Text, 32)},
    {"name", kind(K::Text, 32)},
    {"_lv", kind(K::Text, 28)},
    {"_prop", kind(K::Icon, 70)},
    {"_pro", plate(Plate::Fill, 16)},
    {"_hp", plate(Plate::Fill, 16)},
    {"_sp", plate(Plate::Fill, 16)},
    {"banner", kind(K::Scenery, 120)},
    {"scene", kind(K::Scenery, 200)},
    {".jpg", kind(K::Scenery, 400)},
};
// Changes only the letters A to Z. The bytes of other characters pass unchanged, whatever the
// locale, where std::tolower() would need care with negative values.
char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }
}  // namespace

Guess guess(std::string_view picture) {
  const auto slash = picture.find_last_of('/');
  // Only the file's own name counts, not its folders. The ending stays on, since the table also
  // looks for ".jpg".
  std::string file(slash == picture.npos ? picture : picture.substr(slash + 1));
  std::ranges::transform(file, file.begin(), lower);
  // "btn/Back_Arrow.png" becomes "back_arrow.png" and gives an arrow: "arrow" stands before "back"
  // in the table, and the "btn" of the folder is gone.
  for (auto& w : words)
    if (file.find(w.word) != file.npos) return w.guess;
  return {.kind = K::Icon, .side = 70};
}
Colour qualityColourOf(std::string_view picture) {
  // The last digit of the whole path counts, and just that one: "item_12.png" gives quality 2, not
  // 12.
  const size_t digit = picture.find_last_of("0123456789");
  return digit == picture.npos ? usualColour : Color::COLOR_ITEM[picture[digit] - '0'];  // the digit is a quality of items
}
// Unlike guess(), this searches the whole path and minds upper and lower case, which is why both
// "BOSS" and "boss" are listed. The result is empty if no subject is found.
std::optional<Sign> emblemOf(std::string_view picture) {
  static constexpr std::pair<std::string_view, Sign> subjects[] = {
      {"段位", Sign::Shield}, {"赛季", Sign::Star},   {"章节", Sign::Book},   {"排行", Sign::Crown},   {"圣物", Sign::Star},
      {"记录", Sign::Scroll}, {"战令", Sign::Book},   {"奖励", Sign::Ingot},  {"王者", Sign::Crown},   {"攻击", Sign::Sword},
      {"挂机", Sign::Wheel},  {"停止", Sign::Wheel},  {"菜单", Sign::Scroll}, {"收起", Sign::Scroll},  {"锻", Sign::Hammer},
      {"铸", Sign::Hammer},   {"跨服", Sign::Sword},  {"大厅", Sign::Crown},  {"BOSS", Sign::Horn},    {"首领", Sign::Horn},
      {"境界", Sign::Flame},  {"悬赏", Sign::Scroll}, {"任务", Sign::Scroll}, {"技能", Sign::Book},    {"遗迹", Sign::Shield},
      {"商", Sign::Bag},      {"宝", Sign::Bag},      {"翅", Sign::Wing},     {"药", Sign::Potion},    {"翼", Sign::Wing},
      {"设置", Sign::Wheel},  {"英雄", Sign::Shield}, {"背包", Sign::Bag},    {"挑战", Sign::Sword},   {"会员", Sign::Crown},
      {"活动", Sign::Horn},   {"充", Sign::Gem},      {"图鉴", Sign::Book},   {"box", Sign::Bag},      {"reward", Sign::Bag},
      {"gift", Sign::Bag},    {"sword", Sign::Sword}, {"fire", Sign::Flame},  {"fight", Sign::Sword},  {"vip", Sign::Crown},
      {"boss", Sign::Horn},   {"wing", Sign::Wing},   {"skill", Sign::Book},  {"shield", Sign::Shield}};
  // The order decides between several subjects: "boss_skill" gives a horn, since "boss" stands
  // before "skill".
  for (auto& [word, sign] : subjects)
    if (picture.find(word) != picture.npos) return sign;
  return {};
}
}  // namespace Skin
