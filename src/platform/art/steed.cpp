/*
 * Models a beast from rows of overlapping balls and turns the result into a shaded picture with a
 * shadow on the ground. drawSteed mutes the colours, then lets legs, trunk, headOf, tailOf and
 * tack add limbs to one Sculpture. That class keeps, for each pixel, the surface nearest to us and
 * whether the ground there is shaded. The limbs must be in place before lit and shadow are read,
 * because both also look at neighbouring pixels. Lengths are in halves of the picture's side, and
 * heights count from the ground.
 */
#include "platform/art/steed.h"

#include "platform/art/shapes.h"

using namespace shapes;

/// It is built of round limbs, forward, to its left and up, seen from above as all figures of the map are. A picture is 2 wide.
namespace {
constexpr Colour leather = rgb(0x42291c), cloth = rgb(0x502523), brass = rgb(0x7d6540), bone = rgb(0xb5aa90), dark = rgb(0x1c1613),
                 trousers = rgb(0x3d3935);

struct Joint {
  float ahead, left, up, thick;
  Joint mirrored() const { return {ahead, -left, up, thick}; }
};
using Joints = std::vector<Joint>;

/// A smooth curve through all four, from b to c.
Joint between(const Joint& a, const Joint& b, const Joint& c, const Joint& d, float t) {
  // The curve leaves b with the slope (c - a) / 2 and reaches c with (d - b) / 2, so pieces that
  // share joints meet without a kink. The joints a and d bend it but do not lie on it.
  const auto one = [&](float Joint::*v) {
    const float from = b.*v, to = c.*v, out = (to - a.*v) / 2, in = (d.*v - from) / 2;
    return from + t * (out + t * (3 * (to - from) - 2 * out - in + t * (2 * (from - to) + out + in)));
  };
  // The curve can overshoot where a limb tapers, and Sculpture::ball divides by the radius, so
  // that must stay above zero.
  return {one(&Joint::ahead), one(&Joint::left), one(&Joint::up), std::max(0.004f, one(&Joint::thick))};
}
/// As the figures beside it are: greyer and darker than windows paint it.
Colour muted(Colour c) {
  constexpr Colour dust = rgb(0x30291f);
  // The weights add up to 10, so the result fits a byte. Both colours mixed in below carry the
  // alpha of c: a transparent face must stay so, as headOf then uses the coat.
  const auto grey = std::uint8_t((c.r * 3 + c.g * 6 + c.b) / 10);
  return c.mix(Colour{grey, grey, grey, c.a}, 0.36).mix(dust.with(double(c.a) / 255), 0.36);
}
/// The same for the same number: from -1 to 1.
float chance(unsigned n) {
  n = (n ^ 61 ^ (n >> 16)) * 0x9e3779b1u;
  n = (n ^ (n >> 15)) * 0x85ebca6bu;
  return float((n ^ (n >> 13)) & 0xffff) / 32768 - 1;
}

struct Seen {
  float depth = -beyondAll, x = 0, y = 0, z = 0;  // where its surface looks
  Ink ink{};
  bool near = false;
};

// Heights shrink by the cosine of those 30 degrees, distances along the ground by the sine. The
// body's origin on the ground is (1 + 0.72) / 2 = 0.86 of the way down the picture.
constexpr float high = 0.866f, flat = 0.5f, foot = 0.72f;  // seen from 30 degrees above; where its feet are

class Sculpture {
 public:
  // The size of shaded comes from seen, so seen must stay declared before it.
  Sculpture(int side, int turn) : side(side), seen(size_t(side) * size_t(side)), shaded(seen.size()) {
    const float angle = float(turn) * pi / 4;
    cosine = std::cos(angle), sine = std::sin(angle);
  }
  // Fills the line through the joints with balls so close that they look like one body. The list
  // must not be empty, as size() - 1 would wrap; a single joint draws nothing.
  void limb(const Joints& joints, Colour colour, Colour end) {
    const size_t last = joints.size() - 1;
    for (size_t n = 0; n < last; ++n) {
      const Joint &from = joints[n], &to = joints[n + 1];
      const float length = std::hypot(to.ahead - from.ahead, to.left - from.left, to.up - from.up);
      // A step is about a fifth of the thinner radius, with a floor that bounds the work for thin
      // tips. A length of 0.1 with radius 0.04 gives 0.1 / 0.008 = 12.5, so 13 steps. The added 1
      // avoids a division by zero when two joints coincide.
      const int balls = 1 + int(length / std::max(0.006f, 0.2f * std::min(from.thick, to.thick)));
      for (int k = 0; k <= balls; ++k) {
        const float t = float(k) / float(balls);
        ball(between(joints[n ? n - 1 : 0], from, to, joints[std::min(last, n + 2)], t),
             Ink(colour).mix(end, (float(n) + t) / float(last)));
      }
    }
  }
  void limb(const Joints& joints, Colour colour) { limb(joints, colour, colour); }
  void pair(Joints joints, Colour colour) {
    limb(joints, colour);
    for (Joint& j : joints) j = j.mirrored();
    limb(joints, colour);
  }
  const Seen& at(int x, int y) const { return seen[size_t(y) * size_t(side) + size_t(x)]; }
  /// Lit from above left. Where limbs grow out of each other the surface is one.
  Ink lit(int x, int y) const {
    // Adds up the directions of up to 25 pixels, which smooths the seams between balls. Where the
    // depth differs by 0.05 or more there is another part, or bare ground, and it is left out.
    constexpr int around = 4, stride = 2;
    constexpr float sameBody = 0.05f;
    const Seen& here = at(x, y);
    float nx = 0, ny = 0, nz = 0;
    for (int row = std::max(0, y - around); row <= std::min(side - 1, y + around); row += stride)
      for (int column = std::max(0, x - around); column <= std::min(side - 1, x + around); column += stride) {
        const Seen& other = at(column, row);
        if (std::abs(other.depth - here.depth) < sameBody) nx += other.x, ny += other.y, nz += other.z;
      }
    // Near the top or left edge the samples can step over the pixel itself: for y = 3 they take
    // rows 0, 2, 4 and 6. Added here, its own direction counts in any case.
    nx += here.x, ny += here.y, nz += here.z;
    // The light's direction has a length of about 1, so this is the cosine between light and
    // surface. The lower bound covers directions that cancel out.
    const float facing = (-0.52f * nx - 0.68f * ny + 0.52f * nz) / std::max(0.01f, std::hypot(nx, ny, nz));
    const float grain = 0.13f * chance(unsigned(y * side + x)) + 0.07f * chance(unsigned(y / 3 * side + x / 2));
    return here.ink.lit((0.24f + 0.95f * clamp01(0.12f + 0.88f * facing)) * (1 + grain));
  }
  /// How dark the ground is, with a soft edge.
  float shadow(int x, int y) const {
    constexpr int reach = 3;
    int dark = 0;
    for (const int row : {y - reach, y, y + reach})
      for (const int column : {x - reach, x, x + reach})
        if (row >= 0 && row < side && column >= 0 && column < side) dark += shaded[size_t(row) * size_t(side) + size_t(column)];
    return float(dark) / 9;
  }

 private:
  /// To the right and away from us, as those of all figures.
  void shade(float x, float y, float far) {
    // On the ground a disc looks like an ellipse half as high as wide. The bound at 0 guards the
    // root for rows whose middle falls just outside it.
    for (int row = std::max(0, int(y - far * flat)); row <= std::min(side - 1, int(y + far * flat)); ++row) {
      const float off = (float(row) + 0.5f - y) / (far * flat), half = far * std::sqrt(std::max(0.f, 1 - off * off));
      const int from = std::max(0, int(x - half)), to = std::min(side, int(x + half) + 1);
      if (from < to) std::fill_n(shaded.begin() + row * side + from, to - from, std::uint8_t(1));
    }
  }
  void ball(const Joint& at, const Ink& ink) {
    const float right = at.ahead * cosine + at.left * sine, down = at.ahead * sine - at.left * cosine, r = at.thick;
    const float half = float(side) / 2, x = (1 + right) * half, y = (1 + foot + down * flat - at.up * high) * half, far = r * half;
    // Adding high undoes the lift and finds the ground below the ball; from there the shadow moves
    // with the height. For a ball 0.5 up and half = 100 it falls 21 pixels to the right of that
    // point and 14 above it.
    shade(x + 0.42f * at.up * half, y + (high - 0.28f) * at.up * half, far);
    for (int row = std::max(0, int(y - far)); row <= std::min(side - 1, int(y + far)); ++row)
      for (int column = std::max(0, int(x - far)); column <= std::min(side - 1, int(x + far)); ++column) {
        const float nx = (float(column) + 0.5f - x) / far, ny = (float(row) + 0.5f - y) / far, rest = 1 - nx * nx - ny * ny;
        if (rest < 0) continue;
        const float nz = std::sqrt(rest), depth = down * high + at.up * flat + r * nz;
        Seen& there = seen[size_t(row) * size_t(side) + size_t(column)];
        // On equal depth the earlier ball stays.
        if (depth <= there.depth) continue;
        // How far this point of the surface is in front of the body's middle, along the ground;
        // its height does not count. drawSteed uses the mark to leave out what cannot cover a
        // rider.
        const float towardsUs = down + r * (nz * high + ny * flat);
        there = {depth, nx, ny, nz, ink, towardsUs > 0.03f};
      }
  }
  const int side;
  float cosine, sine;
  std::vector<Seen> seen;
  std::vector<std::uint8_t> shaded;  // of the ground
};

void legs(Sculpture& on, const Steed& s, int step, float back) {
  const Colour shin = s.coat.mix(dark, 0.55);
  // Here bone is a scale, which hides the colour of that name. Legs thicken less than the trunk: a
  // girth of 1.4 gives 1.2.
  const float g = s.girth, tall = s.legs, bone = 0.5f + 0.5f * g;
  const auto leg = [&](float ahead, float left, float phase, bool hind) {
    // The step after the walk means standing, without swing or lift. Otherwise the hoof is up
    // while the cosine is positive, which is when the sine grows: it travels ahead in the air and
    // back on the ground. At phase 0 it is highest at step 0 and furthest ahead at step 2.
    const float turn = 2 * pi * (float(step) / steedSteps + phase), far = step == steedSteps ? 0 : 0.2f * std::sin(turn),
                lifted = step == steedSteps ? 0 : 0.12f * std::max(0.f, std::cos(turn));
    const float hoof = ahead + far - lifted * 0.5f, bent = lifted * 0.5f;
    const Joint fetlock{hoof - 0.01f - bent * 0.6f, left, 0.085f * tall + lifted, 0.024f * bone};
    const Joint shank{hoof * 0.6f + ahead * 0.4f - 0.015f, left, 0.16f * tall + lifted * 0.85f, 0.023f * bone};
    if (hind) {
      const Joint hock{ahead - 0.05f + far * 0.5f, left, 0.27f * tall + lifted * 0.7f, 0.036f * bone};
      on.limb({{ahead + 0.02f, left * 0.6f, back - 0.17f * g, 0.108f * g},
               {ahead + 0.06f + far * 0.2f, left * 0.9f, (back - 0.17f * g + hock.up) / 2, 0.08f * g},
               hock},
              s.coat, s.coat.mix(dark, 0.35));
      on.limb({hock, shank, fetlock}, s.coat.mix(dark, 0.35), shin);
    } else {
      const Joint knee{ahead + 0.015f + far * 0.5f + bent, left, 0.24f * tall + lifted * 0.7f, 0.034f * bone};
      on.limb({{ahead + 0.02f, left * 0.8f, back - 0.2f * g, 0.085f * g},
               {ahead + far * 0.2f, left, (back - 0.2f * g + knee.up) / 2, 0.056f * g},
               knee},
              s.coat, s.coat.mix(dark, 0.35));
      on.limb({knee, shank, fetlock}, s.coat.mix(dark, 0.35), shin);
    }
    on.limb({fetlock, {hoof, left, 0.045f + lifted, 0.022f * bone}, {hoof + 0.014f, left, 0.014f + lifted, 0.028f * bone}}, shin, dark);
  };
  const float wide = 0.085f * g;
  // Diagonal legs move nearly together: left fore at 0 with right hind at 0.1, right fore at 0.45
  // with left hind at 0.6.
  leg(0.26f, wide, 0, false), leg(0.26f, -wide, 0.45f, false), leg(-0.34f, wide, 0.6f, true), leg(-0.34f, -wide, 0.1f, true);
}
// Shared by drawSteed and seatOf, so that the rider meets the saddle. Legs and girth of 1 give
// 0.71.
float backOf(const Steed& s) { return 0.5f * s.legs + 0.21f * s.girth; }
/// Deep at the chest, tucked up at the flank, with a croup and withers.
void trunk(Sculpture& on, const Steed& s, float back) {
  const float g = s.girth;
  const auto at = [&](float ahead, float below, float thick) { return Joint{ahead, 0, back - below * g, thick * g}; };
  on.limb(
      {at(-0.4f, 0.17f, 0.095f), at(-0.28f, 0.115f, 0.13f), at(-0.08f, 0.145f, 0.125f), at(0.1f, 0.135f, 0.12f), at(0.24f, 0.085f, 0.085f)},
      s.coat);
  on.limb({at(-0.26f, 0.17f, 0.125f), at(-0.1f, 0.15f + 0.04f * g, 0.145f), at(0.08f, 0.15f + 0.05f * g, 0.148f), at(0.24f, 0.19f, 0.13f),
           at(0.33f, 0.15f, 0.1f)},
          s.coat.mix(dark, 0.1));
}
/// Hair that falls from a line, strand by strand, to both sides.
void strands(Sculpture& on, Colour hair, int count, const std::function<Joints(float share, float astray)>& strand) {
  for (int n = 0; n < count; ++n) {
    // Numbers made from n keep a strand the same in all pictures, so hair does not flicker during
    // a walk. The count must be at least 2, as the share divides by count - 1.
    const float astray = chance(unsigned(n) * 7 + 3);
    const Colour own = hair.mix(dark, 0.3 + 0.3 * double(chance(unsigned(n) * 5 + 1)));
    on.limb(strand(float(n) / float(count - 1), astray), own, own.mix(dark, 0.3));
  }
}
void headOf(Sculpture& on, const Steed& s, float back, float nod) {
  // The sway that arrives as nod is already part of back, so the head moves up and down twice as
  // far as the trunk.
  const float g = s.girth, m = s.muzzle, up = back + 0.21f * s.neck + nod, ahead = 0.41f + 0.12f * s.neck;
  const Joint withers{0.2f, 0, back - 0.07f * g, 0.075f * g}, poll{ahead - 0.02f, 0, up, 0.048f};
  const Joint crest{0.22f + (ahead - 0.22f) * 0.5f, 0, back + (up - back) * 0.55f, 0.055f};
  on.limb({withers, crest, poll}, s.coat);
  on.limb({{0.32f, 0, back - 0.15f * g, 0.1f * g},
           {ahead - 0.09f, 0, back + (up - back) * 0.25f, 0.072f * g},
           {ahead + 0.01f, 0, up - 0.05f, 0.05f}},
          s.coat);
  const Colour face = s.face.a ? s.face : s.coat;
  const float broad = 0.6f + 0.4f * g;
  const Joint nose{ahead + 0.2f * m, 0, up - 0.165f, 0.036f * broad};
  on.limb({poll, {ahead + 0.05f * m, 0, up - 0.035f, 0.056f * broad}, {ahead + 0.13f * m, 0, up - 0.1f, 0.041f * broad}, nose}, face);
  on.limb({{ahead + 0.03f, 0, up - 0.065f, 0.052f * broad}, {ahead + 0.1f * m, 0, up - 0.11f, 0.036f * broad}}, face);
  on.limb({nose, {nose.ahead + 0.015f, 0, nose.up - 0.02f, 0.033f * broad}}, face.mix(dark, 0.3), face.mix(dark, 0.7));
  on.pair({{ahead - 0.01f, 0.03f, up + 0.035f, 0.02f},
           {ahead - 0.005f, 0.036f, up + 0.07f, 0.017f},
           {ahead + 0.005f, 0.04f, up + 0.105f, 0.006f}},
          face.mix(dark, 0.15));
  on.pair({{ahead + 0.06f * m, 0.046f * broad, up - 0.02f, 0.013f}, {ahead + 0.07f * m, 0.046f * broad, up - 0.025f, 0.012f}}, dark);
  strands(on, s.mane, 80, [&](float share, float astray) {
    // Follows the curve that limb drew for the neck, so the hair grows out of it: shares below 0.5
    // run from withers to crest, the others on to poll. A share of 0.75 is t = 0.5 of the second
    // piece.
    const Joint root = between(withers, withers, crest, poll, std::min(1.f, share * 2)),
                tip = between(withers, crest, poll, poll, std::max(0.f, share * 2 - 1));
    const Joint& from = share < 0.5f ? root : tip;
    const float aside = astray < 0 ? -1 : 1, top = from.up + from.thick * 0.9f, fall = 0.1f + 0.05f * std::abs(astray);
    return Joints{{from.ahead - 0.02f, 0, top, 0.015f},
                  {from.ahead - 0.03f, aside * from.thick * 0.8f, top - 0.03f, 0.014f},
                  {from.ahead - 0.03f + 0.03f * astray, aside * (from.thick + 0.012f), top - fall, 0.005f}};
  });
  if (s.tusks)
    on.pair({{nose.ahead - 0.02f, 0.04f, nose.up - 0.02f, 0.018f},
             {nose.ahead + 0.03f, 0.07f, nose.up, 0.014f},
             {nose.ahead + 0.04f, 0.075f, nose.up + 0.07f, 0.006f}},
            bone);
  if (s.horns)
    on.pair({{ahead, 0.04f, up + 0.03f, 0.025f}, {ahead - 0.04f, 0.1f, up + 0.1f, 0.019f}, {ahead - 0.13f, 0.12f, up + 0.18f, 0.006f}},
            bone);
}
void tailOf(Sculpture& on, const Steed& s, float back, float sway) {
  strands(on, s.mane, 26, [&](float share, float astray) {
    // The lower bound keeps the tip off the ground when legs are short: with back at 0.45 it would
    // be near -0.05.
    const float aside = (share - 0.5f) * 0.11f, low = std::max(0.06f, back - 0.5f - 0.06f * astray);
    return Joints{{-0.45f, aside * 0.2f, back - 0.1f * s.girth, 0.02f},
                  {-0.53f + 0.01f * astray, aside * 0.5f, back - 0.16f, 0.019f},
                  {-0.57f + 0.03f * astray, aside + sway, (back + low) / 2 - 0.03f, 0.015f},
                  {-0.55f + 0.05f * astray, aside * 0.8f + 2 * sway, low, 0.004f}};
  });
}
/// The saddle on its cloth, and the legs of who sits there.
void tack(Sculpture& on, const Steed& s, float back) {
  const float wide = 0.135f * s.girth;
  for (const float ahead : {-0.13f, -0.08f, -0.03f, 0.02f, 0.07f, 0.12f})
    on.pair({{ahead, 0.03f, back - 0.008f, 0.02f},
             {ahead, wide * 0.75f, back - 0.06f * s.girth, 0.03f},
             {ahead, wide, back - 0.2f * s.girth, 0.025f}},
            cloth);
  on.pair({{-0.14f, wide + 0.01f, back - 0.21f * s.girth, 0.016f}, {0.13f, wide + 0.01f, back - 0.21f * s.girth, 0.016f}}, brass);
  on.pair({{-0.12f, 0.03f, back + 0.035f, 0.035f},
           {-0.03f, 0.04f, back, 0.04f},
           {0.07f, 0.04f, back + 0.01f, 0.035f},
           {0.11f, 0.015f, back + 0.05f, 0.02f}},
          leather);
  const Joint knee{0.14f, wide + 0.045f, back - 0.12f, 0.04f}, ankle{0.07f, wide + 0.05f, back - 0.36f, 0.028f};
  on.pair({{-0.02f, 0.05f, back + 0.04f, 0.055f}, {0.06f, wide, back - 0.02f, 0.05f}, knee}, trousers);
  on.pair({knee, {0.1f, wide + 0.05f, back - 0.22f, 0.036f}, ankle}, leather);
  on.pair({ankle, {0.1f, wide + 0.055f, back - 0.385f, 0.026f}, {0.15f, wide + 0.06f, back - 0.385f, 0.02f}}, dark);
}
}  // namespace

float seatOf(const Steed& s) { return backOf(s) * high / 2; }

SDL_Surface* drawSteed(const Steed& wanted, const SteedPose& pose, int side) {
  constexpr int fine = 2;
  Steed s = wanted;
  for (Colour* c : {&s.coat, &s.mane, &s.face}) *c = muted(*c);
  Sculpture on(side * fine, pose.turn);
  // Two swings in one walk: 0, 0.02, 0, -0.02, and the same again.
  const float sway = pose.step == steedSteps ? 0 : 0.02f * std::sin(4 * pi * float(pose.step) / steedSteps), back = backOf(s) + sway;
  // Depth decides what hides what, so the order of the parts matters only where depths are equal.
  legs(on, s, pose.step, back);
  trunk(on, s, back);
  headOf(on, s, back, sway);
  if (s.tail) tailOf(on, s, back, sway);
  if (s.wings)
    for (int feather = 0; feather < 9; ++feather) {
      const float f = float(feather) / 2;
      on.pair({{0.16f, 0.12f, back - 0.04f, 0.04f},
               {0.11f - 0.06f * f, 0.34f, back + 0.2f - 0.05f * f, 0.036f},
               {0.06f - 0.14f * f, 0.55f, back + 0.32f - 0.12f * f, 0.012f}},
              s.mane.mix(dark, feather % 2 ? 0.25 : 0));
    }
  tack(on, s, back);
  return paint(side, side, [&](float x, float y) {
    Ink all;
    float covered = 0;
    const float shadow = pose.near ? 0 : on.shadow(int(x) * fine, int(y) * fine);
    for (int k = 0; k < fine * fine; ++k) {
      const int column = int(x) * fine + k % fine, row = int(y) * fine + k / fine;
      const Seen& one = on.at(column, row);
      if (one.ink.a <= 0 || (pose.near && !one.near)) continue;
      // A running mean of the covered samples. Empty ones do not darken the edge but lower the
      // opacity below: 3 covered samples out of 4 give 0.75.
      all = all.mix(on.lit(column, row), 1 / ++covered);
    }
    return Ink(dark).with(0.5f * shadow).under(all.with(covered / (fine * fine)));
  });
}
