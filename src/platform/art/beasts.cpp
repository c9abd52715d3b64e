/*
 * Builds the bodies of beasts from thick lines, the limbs of a Sculpture, and picks by BeastKind
 * what a beast is made of. A joint is {ahead, left, up, thick}, and pair() draws a limb on both
 * sides. anatomyOf() gives a row whose head, tail and more functions take the same Sculpture and
 * the same Beast, so their parts meet only because their numbers agree. Heads add b.sway to their
 * height, while the tails that use it swing sideways. The Sculpture's fur is shared state: a
 * function that changes it puts the usual value back before it returns.
 */
#include "platform/art/beasts.h"

using namespace sculpture;

// Sets `count` spikes at even distances along a line of joints, each leaning backwards by 0.55 of
// its height. The line must not be empty, since size() - 1 is unsigned and would wrap round.
void crest(Sculpture& on, const Joints& line, Colour colour, int count, float tall) {
  for (int n = 0; n < count; ++n) {
    // Dividing by count, not count - 1, keeps the last spike short of the last joint, so `from` is
    // always a joint with another after it. With 4 joints and 15 spikes, spike 14 is at 14 * 3 /
    // 15 = 2.8: segment 2, 0.8 of the way.
    const float along = float(n) * float(line.size() - 1) / float(count);
    const size_t from = size_t(along);
    const Joint at = between(line, from, along - float(from));
    // 0.8 of the thickness lies just below the surface, so that the spike grows out of the body
    // and does not float above it.
    const float top = at.up + at.thick * 0.8f;
    on.limb({{at.ahead, at.left, top, 0.022f}, {at.ahead - tall * 0.55f, at.left, top + tall, 0.005f}}, colour);
  }
}

// Draws a pair of wings as a fan of lines from the arm to the points that `tip` gives. `tip` gets
// the share of the way along the edge, 0 to 1, and how far the edge is drawn in there, 0 to 0.1;
// it decides itself what to do with the indent.
void skinWing(Sculpture& on, const BeastLook& s, const Joint& shoulder, const Joint& wrist, int fingers,
              const std::function<Joint(float share, float indent)>& tip) {
  constexpr int lines = 42;  // from the arm to the edge of the wing; a few of them are fingers, the others skin
  const Colour skin = s.mane.mix(dark, 0.15);
  on.pair({shoulder, wrist}, s.coat);
  for (int n = 0; n <= lines; ++n) {
    const float share = float(n) / lines;
    const float alongArm = std::max(0.f, share * 1.4f - 0.4f);  // the first lines all begin at the wrist
    const Joint root = between(wrist, wrist, shoulder, shoulder, alongArm);
    const float indent = 0.1f * std::abs(std::sin(share * float(fingers) * pi));
    const bool isFinger = n * fingers % lines < fingers;  // spreads the fingers evenly over the lines
    on.pair({{root.ahead, root.left, root.up, 0.016f}, tip(share, indent)}, isFinger ? s.coat : skin);
  }
}

namespace {
constexpr Colour iron = rgb(0x8e8c8a), bone = rgb(0xb5aa90), beak = rgb(0x9c7f35), eye = rgb(0xc9a13c);

// Only an alpha of 0 stands for the coat; a face that is partly transparent is used as it is.
Colour faceOf(const BeastLook& s) { return s.face.a ? s.face : s.coat; }
/// Puts two eyes on a head, each `apart` away from its middle.
void eyes(Sculpture& on, const Joint& head, float apart, Colour colour = dark) {
  // Two joints only 0.01 apart make a bead. Of `head` only ahead and up count, so callers leave
  // the other two at 0.
  on.pair({{head.ahead, apart, head.up, 0.015f}, {head.ahead + 0.01f, apart, head.up, 0.014f}}, colour);
}

// Horses.
void horseHead(Sculpture& on, const Beast& b) {
  // All of the head is measured from `up`, so that it nods as one piece with the sway.
  const float up = b.back + 0.21f + b.sway;
  const float ahead = 0.53f;
  const float g = b.look.girth;
  // The withers leave out the sway and grow with the girth, because they must stay on the trunk.
  // The poll does the opposite: it moves with the head and keeps its size on a stout horse.
  const Joint withers{0.2f, 0, b.back - 0.07f * g, 0.075f * g};
  const Joint poll{ahead - 0.02f, 0, up, 0.048f};
  // The middle joint takes 0.55 of the rise from back to poll, and so 0.55 of the sway too. The
  // neck bends when the head nods, instead of breaking off at one end.
  const Joints neck{withers, {0.22f + (ahead - 0.22f) * 0.5f, 0, b.back + (up - b.back) * 0.55f, 0.055f}, poll};
  const Joints throat{{0.32f, 0, b.back - 0.15f * g, 0.1f * g},
                      {ahead - 0.09f, 0, b.back + (up - b.back) * 0.25f, 0.072f * g},
                      {ahead + 0.01f, 0, up - 0.05f, 0.05f}};
  const Joint nose{ahead + 0.2f, 0, up - 0.165f, 0.036f};
  const Joints skull{poll, {ahead + 0.05f, 0, up - 0.035f, 0.056f}, {ahead + 0.13f, 0, up - 0.1f, 0.041f}, nose};
  const Joints jaw{{ahead + 0.03f, 0, up - 0.065f, 0.052f}, {ahead + 0.1f, 0, up - 0.11f, 0.036f}};
  const Joints muzzle{nose, {nose.ahead + 0.015f, 0, nose.up - 0.02f, 0.033f}};
  const Joints ear{{ahead - 0.01f, 0.03f, up + 0.035f, 0.02f},
                   {ahead - 0.005f, 0.036f, up + 0.07f, 0.017f},
                   {ahead + 0.005f, 0.04f, up + 0.105f, 0.006f}};
  const Colour face = faceOf(b.look);
  on.limb(neck, b.look.coat);
  on.limb(throat, b.look.coat);
  on.limb(skull, face);
  on.limb(jaw, face);
  on.limb(muzzle, face.mix(dark, 0.3), face.mix(dark, 0.7));
  on.pair(ear, face.mix(dark, 0.15));
  eyes(on, {ahead + 0.06f, 0, up - 0.02f, 0}, 0.046f);
  // The mane follows the joints of the neck, so it moves with it. The sign of `astray` chooses the
  // side on which a strand falls, and its size the length: 0.1 at 0, and 0.15 at 1 or -1.
  strands(on, b.look.mane, 80, [&](float share, float astray) {
    // The neck has two segments, and each takes half of the strands: a share of 0.25 is the middle
    // of segment 0, and 0.75 the middle of segment 1.
    const Joint from = share < 0.5f ? between(neck, 0, share * 2) : between(neck, 1, share * 2 - 1);
    const float aside = astray < 0 ? -1 : 1;
    const float top = from.up + from.thick * 0.9f;
    const float fall = 0.1f + 0.05f * std::abs(astray);
    return Joints{{from.ahead - 0.02f, 0, top, 0.015f},
                  {from.ahead - 0.03f, aside * from.thick * 0.8f, top - 0.03f, 0.014f},
                  {from.ahead - 0.03f + 0.03f * astray, aside * (from.thick + 0.012f), top - fall, 0.005f}};
  });
}
void hairTail(Sculpture& on, const Beast& b) {
  strands(on, b.look.mane, 26, [&](float share, float astray) {
    const float aside = (share - 0.5f) * 0.11f;
    // The hair ends at least 0.06 above the ground, however short the legs are.
    const float low = std::max(0.06f, b.back - 0.5f - 0.06f * astray);
    // The sway is 0 at the first two joints, single at the third and double at the last, so the
    // tail swings from its root like a whip.
    return Joints{{-0.45f, aside * 0.2f, b.back - 0.1f * b.look.girth, 0.02f},
                  {-0.53f + 0.01f * astray, aside * 0.5f, b.back - 0.16f, 0.019f},
                  {-0.57f + 0.03f * astray, aside + b.sway, (b.back + low) / 2 - 0.03f, 0.015f},
                  {-0.55f + 0.05f * astray, aside * 0.8f + 2 * b.sway, low, 0.004f}};
  });
}

// Boars: all shoulders and snout.
void boarHead(Sculpture& on, const Beast& b) {
  // The head hangs below the line of the back. Neck, face and snout each begin at or just before
  // the end of the part behind them, with nearly the same thickness, so that no gap or step shows
  // between them.
  const float up = b.back - 0.13f + b.sway;
  const Colour face = faceOf(b.look);
  on.limb({{0.16f, 0, b.back - 0.1f, 0.15f}, {0.32f, 0, b.back - 0.1f, 0.155f}, {0.47f, 0, up, 0.115f}}, b.look.coat);          // the neck
  on.limb({{0.46f, 0, up, 0.11f}, {0.58f, 0, up - 0.07f, 0.075f}, {0.71f, 0, up - 0.15f, 0.046f}}, face, face.mix(dark, 0.3));  // the face
  on.limb({{0.71f, 0, up - 0.15f, 0.048f}, {0.735f, 0, up - 0.16f, 0.046f}}, rgb(0x76594f));                                    // the snout
  on.pair({{0.42f, 0.08f, up + 0.08f, 0.035f}, {0.43f, 0.13f, up + 0.15f, 0.012f}}, face.mix(dark, 0.4));                       // ears
  on.pair({{0.62f, 0.045f, up - 0.14f, 0.02f}, {0.67f, 0.085f, up - 0.12f, 0.017f}, {0.66f, 0.095f, up - 0.03f, 0.006f}}, bone);  // tusks
  eyes(on, {0.53f, 0, up + 0.02f, 0}, 0.078f);
  // Only the ridge of bristles gets this fur. Its last joint is measured from `up`, not from the
  // back, so that the ridge stays on the head when that nods.
  const float usual = std::exchange(on.fur, 0.1f);  // 0.1: bristles are short
  on.limb({{-0.3f, 0, b.back - 0.07f, 0.07f},
           {0, 0, b.back - 0.03f, 0.07f},
           {0.18f, 0, b.back + 0.02f, 0.08f},
           {0.32f, 0, b.back + 0.03f, 0.075f},
           {0.46f, 0, up + 0.07f, 0.06f}},
          b.look.mane);
  on.fur = usual;
}
void boarTail(Sculpture& on, const Beast& b) {
  on.limb({{-0.42f, 0, b.back - 0.13f, 0.02f}, {-0.5f, 0.03f, b.back - 0.2f, 0.013f}, {-0.5f, b.sway, b.back - 0.3f, 0.014f}}, b.look.coat,
          dark);
}

// Wolves carry their head low, in a ruff.
void wolfHead(Sculpture& on, const Beast& b) {
  const float up = b.back + 0.05f + b.sway;
  const float g = b.look.girth;
  // The fur changes several times below, and each change is a multiple of this value or 0. Working
  // from the saved value keeps the changes from piling up.
  const float usual = on.fur;
  const Colour face = faceOf(b.look);
  const Colour mask = b.look.mane;
  const Colour light = face.mix(bone, 0.5);
  on.limb({{-0.36f, 0, b.back - 0.1f * g, 0.085f * g}, {-0.1f, 0, b.back - 0.09f * g, 0.1f * g}, {0.2f, 0, b.back - 0.06f * g, 0.1f * g}},
          mask);
  // The ruff is thicker than the rest: a usual fur of 0.042 becomes 0.063 here, and 0.029 for the
  // cheeks and forehead further down.
  on.fur = 1.5f * usual;
  on.limb({{0.2f, 0, b.back - 0.12f * g, 0.14f * g}, {0.33f, 0, b.back - 0.06f, 0.14f}, {0.43f, 0, up - 0.02f, 0.115f}}, b.look.coat);
  on.limb({{0.2f, 0, b.back - 0.02f, 0.085f}, {0.33f, 0, b.back + 0.02f, 0.095f}, {0.43f, 0, up + 0.025f, 0.09f}}, mask);
  on.limb({{0.32f, 0, b.back - 0.2f * g, 0.09f}, {0.44f, 0, up - 0.09f, 0.07f}}, light);
  on.fur = 0.7f * usual;
  on.pair({{0.5f, 0.065f, up - 0.03f, 0.055f}, {0.47f, 0.09f, up - 0.04f, 0.045f}}, light);  // cheeks
  on.limb({{0.5f, 0, up + 0.01f, 0.1f}, {0.57f, 0, up + 0.005f, 0.08f}}, face);
  // From here to the end all is bare: snout, nose, ears and eyes. Fur would blur shapes as small
  // as these.
  on.fur = 0;
  on.limb({{0.58f, 0, up - 0.015f, 0.062f}, {0.67f, 0, up - 0.04f, 0.044f}, {0.75f, 0, up - 0.05f, 0.035f}}, face.mix(mask, 0.4));
  on.limb({{0.6f, 0, up - 0.055f, 0.048f}, {0.73f, 0, up - 0.08f, 0.03f}}, light);
  on.limb({{0.775f, 0, up - 0.035f, 0.022f}, {0.785f, 0, up - 0.04f, 0.02f}}, dark);  // the nose
  on.pair({{0.49f, 0.055f, up + 0.08f, 0.042f}, {0.475f, 0.075f, up + 0.135f, 0.03f}, {0.465f, 0.09f, up + 0.2f, 0.007f}}, mask);  // ears
  // The dark part is thinner than the ear but lies further ahead, so it peeps out in front only:
  // at the root it reaches 0.515 + 0.022 = 0.537, and the ear 0.49 + 0.042 = 0.532.
  on.pair({{0.515f, 0.06f, up + 0.09f, 0.022f}, {0.5f, 0.075f, up + 0.13f, 0.014f}}, dark);  // the inside of the ears
  eyes(on, {0.605f, 0, up + 0.035f, 0}, 0.052f, eye);
  on.fur = usual;
}
void bushyTail(Sculpture& on, const Beast& b) {
  const Colour tip = b.look.mane.mix(dark, 0.3);
  // The sway grows by one with each joint, from 0 at the root to 3 at the tip, which bends the
  // tail into a curve and keeps it fixed to the rump.
  on.limb({{-0.42f, 0, b.back - 0.12f, 0.035f},
           {-0.52f, b.sway, b.back - 0.17f, 0.06f},
           {-0.62f, 2 * b.sway, b.back - 0.3f, 0.07f},
           {-0.69f, 3 * b.sway, b.back - 0.42f, 0.02f}},
          b.look.coat, tip);
}

// Bears: round ears, a hump and hardly a tail. Wild ones have plates of iron on their backs.
void bearHead(Sculpture& on, const Beast& b) {
  const float up = b.back - 0.02f + b.sway;
  const float usual = on.fur;
  const Colour face = faceOf(b.look);
  const Colour muzzle = face.mix(bone, 0.45);
  // The middle joint makes the hump: its top is at -0.07 + 0.2 = 0.13 above the back, and that of
  // the joint behind it at 0.05. The plates of ironBack() are raised to lie over it, so change
  // both together.
  on.limb({{0.08f, 0, b.back - 0.12f, 0.17f}, {0.22f, 0, b.back - 0.07f, 0.2f}, {0.38f, 0, up - 0.03f, 0.155f}},
          b.look.coat);                                                                         // shoulders and neck
  on.limb({{0.2f, 0, b.back - 0.22f, 0.17f}, {0.33f, 0, b.back - 0.17f, 0.14f}}, b.look.coat);  // the breast
  on.fur = 0.7f * usual;
  on.limb({{0.45f, 0, up + 0.03f, 0.15f}, {0.52f, 0, up + 0.015f, 0.13f}}, face);          // the face
  on.pair({{0.46f, 0.09f, up - 0.02f, 0.09f}, {0.49f, 0.08f, up - 0.03f, 0.085f}}, face);  // cheeks
  on.fur = 0;
  on.limb({{0.58f, 0, up - 0.03f, 0.08f}, {0.655f, 0, up - 0.05f, 0.062f}}, muzzle);                           // the muzzle
  on.limb({{0.7f, 0, up - 0.02f, 0.032f}, {0.71f, 0, up - 0.025f, 0.03f}}, dark);                              // the nose
  on.pair({{0.42f, 0.115f, up + 0.14f, 0.056f}, {0.415f, 0.13f, up + 0.17f, 0.05f}}, face.mix(dark, 0.3));     // ears
  on.pair({{0.455f, 0.12f, up + 0.15f, 0.032f}, {0.455f, 0.13f, up + 0.17f, 0.029f}}, muzzle.mix(dark, 0.3));  // the inside of the ears
  eyes(on, {0.615f, 0, up + 0.06f, 0}, 0.064f);
  on.fur = usual;
}
void ironBack(Sculpture& on, const Beast& b) {
  if (b.look.saddled) return;  // only wild bears have these plates
  constexpr int plates = 7;    // plates across its back, each overlapping the next
  // This comes after the return above, so a saddled bear leaves the fur untouched.
  const float usual = std::exchange(on.fur, 0.f);
  const float g = b.look.girth;
  for (int n = 0; n < plates; ++n) {
    // The plates run from 0.24, over the shoulders, to -0.33, near the tail.
    const float ahead = 0.24f - 0.095f * float(n);
    // Tells how much a plate is lifted and widened for the hump: 1 for plate 0, 0.73 for plate 1,
    // 0.35 for plate 2, and 0 from plate 3 on, where 4 * -0.045 + 0.15 falls below 0.
    const float shoulder = clamp01(4 * ahead + 0.15f);
    const float wide = (1 + 0.25f * shoulder) * g;
    // A plate is two bars across the back. The rear one is higher by 0.022 and lighter, and it
    // ends 0.095 - 0.045 = 0.05 before the next plate begins, so that it seems to lie over the
    // dark front of that one.
    for (const float edge : {0.f, 1.f}) {
      const float back = ahead - 0.045f * edge;
      const float up = b.back - 0.02f + 0.12f * shoulder + 0.022f * edge;
      // One limb from flank to flank, not a pair, because a plate runs across the middle of the
      // back without a break.
      on.limb({{back, -0.13f * wide, up - 0.1f * g, 0.035f},
               {back, -0.075f * wide, up - 0.02f * g, 0.05f},
               {back, 0, up, 0.055f},
               {back, 0.075f * wide, up - 0.02f * g, 0.05f},
               {back, 0.13f * wide, up - 0.1f * g, 0.035f}},
              iron.mix(dark, edge > 0 ? 0.3 : 0.7));
    }
  }
  on.fur = usual;
}
void stubTail(Sculpture& on, const Beast& b) {
  on.limb({{-0.42f, 0, b.back - 0.16f, 0.05f}, {-0.48f, 0, b.back - 0.19f, 0.035f}}, b.look.coat);
}

// Yaks: a broad head below horns, and hair to the ground.
void yakHead(Sculpture& on, const Beast& b) {
  // Yaks and bulls share this head. Only the row of the yak adds fleece(), so hair that belongs to
  // yaks alone should go there.
  const float up = b.back - 0.12f + b.sway;
  const Colour face = faceOf(b.look);
  on.limb({{0.16f, 0, b.back - 0.06f, 0.15f}, {0.32f, 0, b.back - 0.07f, 0.15f}, {0.47f, 0, up, 0.11f}}, b.look.coat);        // the neck
  on.limb({{0.49f, 0, up, 0.1f}, {0.57f, 0, up - 0.08f, 0.075f}, {0.62f, 0, up - 0.17f, 0.06f}}, face, face.mix(dark, 0.5));  // the face
  eyes(on, {0.57f, 0, up - 0.02f, 0}, 0.082f);
  on.pair({{0.45f, 0.07f, up + 0.07f, 0.036f},
           {0.46f, 0.19f, up + 0.08f, 0.03f},
           {0.5f, 0.25f, up + 0.16f, 0.021f},
           {0.47f, 0.24f, up + 0.26f, 0.006f}},
          bone);  // horns
}
void fleece(Sculpture& on, const Beast& b) {
  // The share spreads the strands from rump to breast, -0.42 to 0.42, and the sign of `astray`
  // puts each on one flank. The tips hang at a height of 0.13 to 0.2 that does not depend on the
  // back, so longer legs make longer hair.
  strands(on, b.look.mane, 110, [&](float share, float astray) {
    const float aside = astray < 0 ? -1 : 1;
    const float ahead = -0.42f + 0.84f * share;
    const float wide = 0.135f * b.look.girth;
    const float low = 0.13f + 0.07f * std::abs(astray);
    // The hair swings forwards and back with the sway, and only at its tips, while the upper two
    // joints stay on the flank.
    return Joints{{ahead, aside * wide * 0.8f, b.back - 0.12f, 0.03f},
                  {ahead, aside * (wide + 0.03f), b.back - 0.27f, 0.026f},
                  {ahead - 0.02f + 0.6f * b.sway, aside * (wide + 0.015f), low, 0.009f}};
  });
}
void tuftTail(Sculpture& on, const Beast& b) {
  // Both limbs use this joint, so that the tuft stays on the tail when it swings. Several kinds
  // share this tail, and each gets the tuft in the darkened colour of its own mane.
  const Joint end{-0.6f, 3 * b.sway, b.back - 0.42f, 0.02f};
  on.limb({{-0.42f, 0, b.back - 0.12f, 0.026f}, {-0.54f, b.sway, b.back - 0.19f, 0.018f}, end}, b.look.coat);
  on.limb({end, {-0.62f, end.left, end.up - 0.04f, 0.036f}, {-0.64f, end.left, end.up - 0.12f, 0.008f}}, b.look.mane.mix(dark, 0.3));
}

// Gryphons: a lion behind, an eagle before.
void eagleHead(Sculpture& on, const Beast& b) {
  const float up = b.back + 0.2f + b.sway;
  const Colour face = faceOf(b.look);
  on.limb({{0.2f, 0, b.back - 0.09f, 0.11f}, {0.34f, 0, b.back + 0.05f, 0.09f}, {0.42f, 0, up, 0.075f}}, b.look.coat, face);
  on.limb({{0.42f, 0, up, 0.08f}, {0.48f, 0, up + 0.005f, 0.066f}}, face);
  on.limb({{0.52f, 0, up, 0.042f}, {0.58f, 0, up - 0.005f, 0.032f}, {0.615f, 0, up - 0.04f, 0.018f}, {0.61f, 0, up - 0.08f, 0.005f}}, beak);
  eyes(on, {0.5f, 0, up + 0.025f, 0}, 0.053f);
  strands(on, face, 50, [&](float share, float astray) {
    // The angle goes from -153 to 153 degrees, with 0 on top of the neck. The 0.85 leaves a gap of
    // 54 degrees below, at the throat, free of feathers.
    const float angle = (share - 0.5f) * 2 * pi * 0.85f;
    const Joint root{0.38f + 0.03f * astray, 0.075f * std::sin(angle), up - 0.04f + 0.06f * std::cos(angle), 0.02f};
    return Joints{root, {root.ahead - 0.09f, root.left * 1.3f, root.up - 0.09f, 0.006f}};
  });
}
void featheredWings(Sculpture& on, const Beast& b) {
  // The beat moves the middle of a feather once and its tip twice, while the shoulder keeps still,
  // so the wings bend as they beat.
  const float beat = 0.05f * b.wave(0);
  for (int feather = 0; feather < 9; ++feather) {
    // Runs from 0 to 4 in halves. With a spread of 1 the tips start at 0.62 to the side and 0.32
    // above the back, and end at 0.62 - 0.025 * 16 = 0.22 to the side and 0.16 below it.
    const float f = float(feather) / 2;
    // All feathers share one root, and both their width and their rise are multiplied by the
    // spread, so a smaller spread folds the wings towards the body.
    on.pair({{0.16f, 0.12f, b.back - 0.04f, 0.04f},
             {0.11f - 0.06f * f, 0.34f * b.spread, b.back + 0.2f * b.spread + beat - 0.05f * f, 0.036f},
             {0.06f - 0.14f * f, (0.62f - 0.025f * f * f) * b.spread, b.back + 0.32f * b.spread + 2 * beat - 0.12f * f, 0.012f}},
            b.look.mane.mix(dark, feather % 2 ? 0.25 : 0));
  }
}

// Sea horses: a horse's breast, fins and a fish's tail.
void seaHead(Sculpture& on, const Beast& b) {
  const float up = b.back + 0.27f + b.sway;
  const Colour face = faceOf(b.look);
  const Joints neck{
      {0.2f, 0, b.back - 0.07f, 0.1f}, {0.35f, 0, b.back + 0.07f, 0.085f}, {0.42f, 0, up - 0.05f, 0.06f}, {0.44f, 0, up, 0.06f}};
  on.limb(neck, b.look.coat, face);
  on.limb({{0.46f, 0, up, 0.062f}, {0.54f, 0, up - 0.06f, 0.038f}, {0.63f, 0, up - 0.13f, 0.026f}, {0.66f, 0, up - 0.15f, 0.033f}}, face);
  eyes(on, {0.51f, 0, up, 0}, 0.05f, eye);
  // The fin is set on the same joints as the neck, and so follows it when it nods.
  crest(on, neck, b.look.mane, 15, 0.12f);
  for (int ray = 0; ray < 6; ++ray)
    on.pair({{0.42f, 0.05f, up, 0.014f}, {0.36f - 0.02f * float(ray), 0.13f, up + 0.1f - 0.04f * float(ray), 0.006f}}, b.look.mane);
}
void fishTail(Sculpture& on, const Beast& b) {
  const float aside = 0.07f * b.wave(0);
  // This wave is out of phase with the one above, so the end of the tail does not swing together
  // with its middle and the tail bends like that of a swimming fish.
  const float further = 0.12f * b.wave(-0.15f);
  const Joints tail{{-0.2f, 0, b.back - 0.15f, 0.14f},
                    {-0.42f, 0, b.back - 0.27f, 0.125f},
                    {-0.56f, aside, b.back - 0.48f, 0.09f},
                    {-0.72f, further, b.back - 0.52f, 0.055f},
                    {-0.82f, further, b.back - 0.36f, 0.032f}};
  on.limb(tail, b.look.coat, b.look.mane);
  for (int ray = 0; ray < 9; ++ray) {
    // Runs from -1 to 1 over the nine rays, with 0 for the middle one, which reaches furthest
    // back: 0.94 against 0.9 at both edges. They start from the last joint of the tail, so the fin
    // goes where the tail goes.
    const float across = float(ray - 4) / 4;
    on.limb({tail.back(), {-0.9f - 0.04f * (1 - std::abs(across)), further + 0.17f * across, b.back - 0.2f, 0.01f}}, b.look.mane);
  }
}

// Snakes glide: a wave runs through them from head to tail.
void snakeBody(Sculpture& on, const Beast& b) {
  Joints body;
  for (int n = 0; n <= 14; ++n) {
    const float share = float(n) / 14;
    const float ahead = 0.28f - 1.15f * share;
    // Is 1 at the middle of the beast and 0 from 0.42 away. Below it is multiplied by 1.6 and cut
    // off at 1, which makes the arch level within about 0.16 of the middle, where a saddle lies.
    const float arch = std::max(0.f, 1 - std::abs(ahead) / 0.42f);
    // The wave widens from nothing at the front to 0.16 at the tip of the tail. A walk moves it by
    // exactly one period, as step / beastSteps goes from 0 to 1, so the last picture leads back to
    // the first without a jump.
    const float wave = 0.16f * share * std::sin(2 * pi * (1.3f * share - (b.walks() ? float(b.step) / beastSteps : 0)));
    // Full thickness up to a share of 0.28, then ever thinner, down to a tenth at the tip: 1.25 *
    // (1.08 - 1) = 0.1, which gives 0.0145.
    const float thick = 0.145f * std::min(1.f, 1.25f * (1.08f - share));
    // Outside the arch the height equals the thickness, so the body lies on the ground and does
    // not sink into it.
    body.push_back({ahead, wave, std::max(thick, (b.back - 0.13f) * std::min(1.f, 1.6f * arch)), thick});
  }
  on.limb(body, b.look.coat, b.look.coat.mix(b.look.mane, 0.35));
  // The crest starts at joint 6, which is 0.21 behind the middle and so past the level part of the
  // arch; the place of the saddle stays free. The loop above must make more than seven joints for
  // this.
  crest(on, {body.begin() + 6, body.end()}, b.look.mane, 22, 0.05f);
}
void snakeHead(Sculpture& on, const Beast& b) {
  const float up = b.back + 0.24f + b.sway;
  // Sideways movement for the upper neck and head only. The first two joints leave it out, since
  // they must meet the body.
  const float aside = 0.03f * b.wave(0.2f);
  const Joints neck{{0.2f, 0, b.back - 0.15f, 0.14f},
                    {0.4f, 0, b.back - 0.13f, 0.125f},
                    {0.47f, aside, b.back + 0.06f, 0.095f},
                    {0.44f, aside, up, 0.07f}};
  on.limb(neck, b.look.coat);
  // the head
  on.limb({{0.44f, aside, up, 0.075f},
           {0.53f, aside, up + 0.005f, 0.075f},
           {0.62f, aside, up - 0.04f, 0.05f},
           {0.7f, aside, up - 0.07f, 0.035f}},
          faceOf(b.look));
  eyes(on, {0.58f, 0, up + 0.03f, 0}, 0.062f, eye);
  // The crest takes the neck's own joints, so it sways aside with them.
  crest(on, neck, b.look.mane, 16, 0.075f);
  // horns
  on.pair({{0.46f, 0.05f, up + 0.05f, 0.022f}, {0.37f, 0.09f, up + 0.1f, 0.016f}, {0.29f, 0.1f, up + 0.17f, 0.005f}}, b.look.mane);
}

// Dragons.
void dragonHead(Sculpture& on, const Beast& b) {
  const float up = b.back + 0.27f + b.sway;
  const Colour face = faceOf(b.look);
  const Joints neck{
      {0.2f, 0, b.back - 0.08f, 0.115f}, {0.37f, 0, b.back - 0.01f, 0.085f}, {0.45f, 0, b.back + 0.13f, 0.066f}, {0.46f, 0, up, 0.058f}};
  on.limb(neck, b.look.coat);
  on.limb({{0.46f, 0, up, 0.066f}, {0.55f, 0, up, 0.058f}, {0.65f, 0, up - 0.035f, 0.036f}, {0.73f, 0, up - 0.045f, 0.031f}},
          face);  // the upper jaw
  // The mouth stands open: the upper jaw ends with its underside at -0.045 - 0.031 = -0.076 from
  // `up`, and the lower one with its top at -0.115 + 0.014 = -0.101.
  on.limb({{0.5f, 0, up - 0.045f, 0.04f}, {0.6f, 0, up - 0.095f, 0.024f}, {0.69f, 0, up - 0.115f, 0.014f}},
          face.mix(dark, 0.35));  // the lower jaw
  eyes(on, {0.57f, 0, up + 0.03f, 0}, 0.048f, eye);
  on.pair({{0.46f, 0.04f, up + 0.05f, 0.026f}, {0.36f, 0.07f, up + 0.1f, 0.02f}, {0.25f, 0.085f, up + 0.12f, 0.006f}}, bone);  // horns
  crest(on, neck, b.look.mane, 12, 0.08f);
}
void dragonTail(Sculpture& on, const Beast& b) {
  const float aside = 0.06f * b.wave(0);
  const float further = 0.12f * b.wave(-0.2f);
  const Joints tail{{-0.34f, 0, b.back - 0.15f, 0.1f},
                    {-0.55f, aside, b.back - 0.28f, 0.072f},
                    {-0.74f, further, b.back - 0.42f, 0.045f},
                    {-0.9f, further * 0.6f, b.back - 0.42f, 0.014f}};
  on.limb(tail, b.look.coat);
  crest(on, tail, b.look.mane, 14, 0.06f);
}
void leatherWings(Sculpture& on, const Beast& b) {
  constexpr int fingers = 3;
  const float beat = 0.06f * b.wave(0);
  const Joint shoulder{0.16f, 0.1f, b.back - 0.04f, 0.03f};
  // The wrist rises by one beat, the tips below by two and the shoulder not at all, so the wing
  // bends at the wrist.
  const Joint wrist{0.2f, 0.34f, b.back + 0.3f + beat, 0.022f};
  skinWing(on, b.look, shoulder, wrist, fingers, [&](float share, float indent) {
    // From the first line to the last, the edge goes from 0.1 ahead to 0.52 behind, and from 0.4
    // above the back to 0.02 below it. The indent is taken from the width and half of it is added
    // ahead, which draws the skin in between the fingers.
    return Joint{0.1f - 0.62f * share + indent * 0.5f, 0.6f - 0.28f * share * share - indent, b.back + 0.4f + 2 * beat - 0.42f * share,
                 0.012f};
  });
}

// Deer: slender, with a white throat, and flecks on their flanks.
void deerHeadAndFlecks(Sculpture& on, const Beast& b) {
  const float up = b.back + 0.2f + b.sway;
  const float g = b.look.girth;
  // The face gets this colour as well; b.look.face has no part in this head.
  const Colour coat = b.look.coat;
  const Colour light = coat.mix(rgb(0xe8e0cc), 0.6);
  on.limb({{0.2f, 0, b.back - 0.07f * g, 0.085f * g}, {0.36f, 0, b.back + 0.08f, 0.06f}, {0.44f, 0, up, 0.05f}}, coat);    // the neck
  on.limb({{0.32f, 0, b.back - 0.1f, 0.07f}, {0.43f, 0, b.back + 0.05f, 0.045f}, {0.48f, 0, up - 0.04f, 0.035f}}, light);  // the throat
  on.limb({{0.45f, 0, up + 0.01f, 0.062f}, {0.54f, 0, up - 0.025f, 0.045f}, {0.63f, 0, up - 0.07f, 0.03f}}, coat);         // the face
  on.limb({{0.64f, 0, up - 0.07f, 0.026f}, {0.655f, 0, up - 0.075f, 0.022f}}, dark);                                       // the nose
  on.pair({{0.43f, 0.05f, up + 0.03f, 0.022f}, {0.4f, 0.11f, up + 0.06f, 0.026f}, {0.37f, 0.16f, up + 0.07f, 0.006f}},
          light.mix(coat, 0.5));  // ears
  eyes(on, {0.515f, 0, up + 0.01f, 0}, 0.045f);
  for (int n = 0; n < 14; ++n) {  // flecks along both flanks
    const float ahead = -0.34f + 0.042f * float(n);
    // The flecks take turns in three rows, 0.09, 0.145 and 0.2 below the back, so that they look
    // scattered without any chance in them.
    const float down = 0.09f + 0.055f * float(n % 3);
    const Joint fleck{ahead, 0.15f * g, b.back - down, 0.013f};
    on.pair({fleck, {ahead + 0.01f, fleck.left, fleck.up, fleck.thick}}, light);
  }
}
void antlers(Sculpture& on, const Beast& b) {
  // Must keep to the `up` of deerHeadAndFlecks(), with the same sway, or the antlers come off the
  // head when it nods. The two side branches below start on the main beam.
  const float up = b.back + 0.21f + b.sway;
  on.pair({{0.51f, 0.03f, up, 0.02f}, {0.44f, 0.12f, up + 0.12f, 0.017f}, {0.47f, 0.2f, up + 0.28f, 0.007f}}, bone);
  on.pair({{0.44f, 0.12f, up + 0.12f, 0.015f}, {0.56f, 0.15f, up + 0.2f, 0.006f}}, bone);
  on.pair({{0.44f, 0.15f, up + 0.18f, 0.014f}, {0.34f, 0.19f, up + 0.27f, 0.006f}}, bone);
}

// Rhinos: a low head below two horns, and folds as of armour.
void rhinoHead(Sculpture& on, const Beast& b) {
  const float up = b.back - 0.17f + b.sway;
  const Colour face = faceOf(b.look);
  on.limb({{0.14f, 0, b.back - 0.15f, 0.17f}, {0.32f, 0, b.back - 0.15f, 0.15f}, {0.47f, 0, up, 0.11f}}, b.look.coat);  // the neck
  on.limb({{0.48f, 0, up, 0.105f}, {0.6f, 0, up - 0.07f, 0.078f}, {0.74f, 0, up - 0.13f, 0.07f}}, face);                // the face
  // The first joint lies inside the snout, whose top is there at -0.13 + 0.07 = -0.06 from `up`,
  // so the horn seems to grow out of it.
  on.limb({{0.74f, 0, up - 0.08f, 0.048f}, {0.8f, 0, up + 0.03f, 0.034f}, {0.79f, 0, up + 0.2f, 0.005f}}, bone);        // the large horn
  on.limb({{0.62f, 0, up - 0.01f, 0.038f}, {0.64f, 0, up + 0.09f, 0.006f}}, bone);                                      // the small horn
  on.pair({{0.43f, 0.08f, up + 0.08f, 0.032f}, {0.41f, 0.11f, up + 0.16f, 0.014f}}, face.mix(dark, 0.3));               // ears
  eyes(on, {0.58f, 0, up - 0.01f, 0}, 0.08f);
}
/// Draws bands over the back and down both flanks, from the croup to the shoulders.
void bands(Sculpture& on, const Beast& b, Colour colour, int count, float thick) {
  const float g = b.look.girth;
  for (int n = 0; n < count; ++n) {
    // Divides by count - 1 so that the last band falls exactly on the shoulders; three bands are
    // at -0.38, -0.05 and 0.28. The count must be at least 2, since a single band would divide 0
    // by 0.
    const float ahead = -0.38f + 0.66f * float(n) / float(count - 1);
    // The seed depends on the number of the band and not on the pose, so that a band can keep its
    // slant from one picture of the walk to the next.
    const float astray = 0.02f * chance(unsigned(n) * 9 + 2);
    // The first band lies over the croup, where the body is narrower.
    const float waist = n ? 1 : 0.85f;
    on.pair({{ahead, 0, b.back + 0.002f, thick},
             {ahead + astray, 0.105f * g * waist, b.back - 0.065f * g, thick},
             {ahead + 0.02f, 0.142f * g * waist, b.back - 0.17f * g, thick * 0.8f},
             {ahead - astray, 0.125f * g * waist, b.back - 0.28f * g, 0.008f}},
            colour);
  }
}
void folds(Sculpture& on, const Beast& b) { bands(on, b, b.look.coat.mix(dark, 0.25), 3, 0.02f); }

// Great cats: a round head with a broad muzzle and whiskered cheeks, a pale belly, and a long tail.
void catHead(Sculpture& on, const Beast& b) {
  // Tigers and lions share this head. stripesOfHead() repeats this height and lionMane() one that
  // is 0.01 lower, so a change here must be made there too.
  const float up = b.back + 0.05f + b.sway;
  const float g = b.look.girth;
  const float usual = on.fur;
  const Colour face = faceOf(b.look);
  const Colour pale = face.mix(rgb(0xe8dcc4), 0.7);
  on.limb({{0.18f, 0, b.back - 0.09f, 0.13f}, {0.35f, 0, b.back - 0.04f, 0.125f}, {0.47f, 0, up, 0.11f}}, b.look.coat);  // the neck
  // Drawn with the head so that both kinds of cat get it.
  on.limb({{-0.25f, 0, b.back - 0.25f * g, 0.085f}, {0.08f, 0, b.back - 0.27f * g, 0.1f}, {0.34f, 0, b.back - 0.17f * g, 0.085f}},
          pale);                                                           // the belly
  on.limb({{0.5f, 0, up + 0.01f, 0.132f}, {0.59f, 0, up, 0.105f}}, face);  // the face
  // Twice the fur for the cheeks alone, which makes them look whiskered; the muzzle and all after
  // it are bare.
  on.fur = 2 * usual;
  on.pair({{0.55f, 0.09f, up - 0.055f, 0.062f}, {0.51f, 0.125f, up - 0.07f, 0.045f}}, pale);  // cheeks
  on.fur = 0;
  on.pair({{0.62f, 0.032f, up - 0.055f, 0.064f}, {0.7f, 0.027f, up - 0.063f, 0.052f}}, pale);                 // the muzzle
  on.limb({{0.66f, 0, up, 0.045f}, {0.72f, 0, up - 0.02f, 0.036f}}, face);                                    // the bridge of the nose
  on.limb({{0.745f, 0, up - 0.025f, 0.027f}, {0.755f, 0, up - 0.03f, 0.023f}}, dark);                         // the nose
  on.pair({{0.5f, 0.09f, up + 0.115f, 0.045f}, {0.495f, 0.105f, up + 0.15f, 0.032f}}, face.mix(dark, 0.45));  // ears
  on.pair({{0.525f, 0.095f, up + 0.125f, 0.026f}, {0.525f, 0.105f, up + 0.14f, 0.022f}}, pale);               // the inside of the ears
  eyes(on, {0.665f, 0, up + 0.035f, 0}, 0.058f, eye);
  on.fur = usual;
}
/// Draws stripes from the back down both flanks. They taper, slant by chance, and reach down to the thighs or to one of two places on the
/// belly.
void stripesOfBody(Sculpture& on, const Beast& b) {
  constexpr int count = 10, onThighs = 3;
  const float g = b.look.girth;
  for (int n = 0; n < count; ++n) {
    // The stripes go from -0.36 at the croup to about 0.3 at the shoulders.
    const float ahead = -0.36f + 0.073f * float(n);
    // For any stripe this seed differs from the one for the thickness below, so that slant and
    // thickness do not go together.
    const float slant = 0.03f * chance(unsigned(n) * 5 + 4);
    const float thick = 0.016f + 0.005f * chance(unsigned(n) * 9 + 2);
    const float waist = n ? 1 : 0.85f;
    // Odd stripes end higher on the belly than even ones; the first three are then sent down to
    // the thighs, whichever they are.
    float reach = n % 2 ? 0.21f : 0.28f;
    if (n < onThighs) reach = 0.36f;
    on.pair({{ahead, 0.012f, b.back + 0.002f, thick * 0.6f},
             {ahead + slant, 0.105f * g * waist, b.back - 0.065f * g, thick},
             {ahead + 0.025f, 0.144f * g * waist, b.back - 0.17f * g, thick},
             {ahead - slant, 0.13f * g * waist, b.back - reach * g, 0.004f}},
            b.look.mane);
  }
}
void stripesOfHead(Sculpture& on, const Beast& b) {
  // The same height as in catHead(), or the stripes would leave the face.
  const float up = b.back + 0.05f + b.sway;
  // Each stripe starts a little lower than the one behind it, as the forehead slopes: the one at
  // 0.57 starts 0.017 below the one at 0.4.
  for (const float ahead : {0.4f, 0.46f, 0.52f, 0.57f})  // over the forehead
    on.pair({{ahead, 0.015f, up + 0.134f - (ahead - 0.4f) * 0.1f, 0.012f}, {ahead - 0.015f, 0.09f, up + 0.09f, 0.01f}}, b.look.mane);
  on.pair({{0.57f, 0.115f, up - 0.01f, 0.012f}, {0.5f, 0.135f, up - 0.03f, 0.008f}}, b.look.mane);  // on the cheeks
}
void stripes(Sculpture& on, const Beast& b) {
  // Both functions below leave the fur alone and rely on this, so they should be called only from
  // here.
  const float furOfBody = std::exchange(on.fur, 0.f);  // stripes have none
  stripesOfBody(on, b);
  stripesOfHead(on, b);
  on.fur = furOfBody;
}
void ringedTail(Sculpture& on, const Beast& b) {
  constexpr int rings = 11;
  const Joints tail{{-0.4f, 0, b.back - 0.1f, 0.045f},
                    {-0.56f, b.sway, b.back - 0.24f, 0.036f},
                    {-0.72f, 2 * b.sway, b.back - 0.24f, 0.034f},
                    {-0.82f, 3 * b.sway, b.back - 0.06f, 0.03f}};
  const float segments = float(tail.size() - 1);  // the parts of the tail between two joints
  for (int n = 0; n < rings; ++n) {
    // The tail has 3 segments for 11 rings, so a ring is 3 / 11 = 0.27 of a segment long. Ring 4
    // begins at 1.09: in segment 1, at 0.09 of its length.
    const float along = segments * float(n) / rings;  // where the ring begins, in segments from the root of the tail
    const size_t segment = size_t(along);
    const float begin = along - float(segment);
    // Ring 3 begins at 0.82 of segment 0 and would end at 1.09, so it is cut off at 1.
    const float end = std::min(1.f, begin + segments / rings);  // between() can't go beyond the end of the segment
    // Even rings have the colour of the coat; with 11 rings both the root and the tip do.
    on.limb({between(tail, segment, begin), between(tail, segment, end)}, n % 2 ? b.look.mane : b.look.coat);
  }
}
void lionMane(Sculpture& on, const Beast& b) {
  const float up = b.back + 0.04f + b.sway;
  // Long fur for the whole mane, until the usual value is put back at the end.
  const float usual = std::exchange(on.fur, 0.09f);
  const Colour inner = b.look.mane.mix(b.look.coat, 0.45);
  on.limb({{0.16f, 0, b.back - 0.08f, 0.15f}, {0.29f, 0, b.back - 0.06f, 0.19f}, {0.41f, 0, up - 0.02f, 0.185f}},
          b.look.mane.mix(dark, 0.25), b.look.mane);
  on.limb({{0.28f, 0, b.back - 0.2f, 0.13f}, {0.43f, 0, up - 0.13f, 0.1f}}, b.look.mane.mix(dark, 0.35));
  for (int n = 0; n < 12; ++n) {
    // Twelve locks stand in a circle round the head, one every 30 degrees, beginning at the top.
    // They are single limbs, since the circle already covers both sides.
    const float angle = 2 * pi * float(n) / 12;
    const float radius = 0.15f;
    const Joint lock{0.49f, radius * std::sin(angle), up + 0.01f + radius * std::cos(angle), 0.06f};
    on.limb({lock, {lock.ahead - 0.05f, lock.left * 1.15f, lock.up, 0.05f}}, inner);
  }
  on.fur = usual;
}

// Rats.
void ratHead(Sculpture& on, const Beast& b) {
  // Nose, ears and tail all take the colour of the mane, which for a rat is that of its bare skin.
  const float up = b.back - 0.08f + b.sway;
  on.limb({{0.2f, 0, b.back - 0.12f, 0.12f}, {0.4f, 0, up, 0.09f}, {0.56f, 0, up - 0.05f, 0.052f}, {0.69f, 0, up - 0.09f, 0.02f}},
          b.look.coat);
  on.limb({{0.7f, 0, up - 0.09f, 0.02f}, {0.71f, 0, up - 0.09f, 0.019f}}, b.look.mane);          // the nose
  on.pair({{0.4f, 0.07f, up + 0.08f, 0.03f}, {0.39f, 0.085f, up + 0.11f, 0.04f}}, b.look.mane);  // ears
  eyes(on, {0.55f, 0, up + 0.005f, 0}, 0.045f);
}
void bareTail(Sculpture& on, const Beast& b) {
  // Past the root the heights do not depend on the back, so the tail drags along the ground
  // whatever the length of the legs. The sway changes its sign from joint to joint, which makes
  // the tail wind.
  on.limb({{-0.4f, 0, b.back - 0.18f, 0.035f},
           {-0.58f, 2 * b.sway, 0.08f, 0.024f},
           {-0.78f, -2 * b.sway, 0.03f, 0.017f},
           {-0.95f, 4 * b.sway, 0.05f, 0.008f}},
          b.look.mane);
}

constexpr float sleek = 0.02f, shaggy = 0.032f;
constexpr float low = 0.45f;  // how far down the feet are, for beasts that reach far to all sides, but not up
constexpr Gait trot{.phases = {0, 0.45f, 0.6f, 0.1f}, .stride = 0.2f, .lift = 0.12f, .paws = false};
constexpr Gait scurry{.phases = {0, 0.5f, 0.5f, 0}, .stride = 0.2f, .lift = 0.07f, .paws = false};
constexpr Gait bound{.phases = {0, 0.14f, 0.5f, 0.64f}, .stride = 0.24f, .lift = 0.13f};
constexpr Gait lumber{.phases = {0, 0.5f, 0.75f, 0.25f}, .stride = 0.2f, .lift = 0.08f};
// This gait and the next borrow the phases of lumber, so changing those alters the walk of all
// beasts with any of the three.
constexpr Gait plod{.phases = lumber.phases, .stride = 0.18f, .lift = 0.05f, .paws = false};
constexpr Gait stamp{.phases = lumber.phases, .stride = 0.18f, .lift = 0.08f, .bone = 1.5f};
}  // namespace

// The reference is to a table that lasts as long as the program, so callers may keep it. The value
// of `build` is the index and is not checked at run time.
const Anatomy& anatomyOf(BeastKind build) {
  // Members that a row leaves out keep the defaults of Anatomy, and those it names must stand in
  // the order in which Anatomy declares them. Functions are shared freely: the bull is a yak
  // without fleece but with a trot, and the stone lizard a lizard with stoneBack added.
  static constexpr Anatomy all[] = {
      // In the order of BeastKind. Where a row has no tail, the function for the head draws the whole beast.
      {.head = horseHead, .tail = hairTail, .gait = trot, .fur = sleek},
      {.head = boarHead, .tail = boarTail, .gait = scurry, .fur = 0.035f},
      {.head = wolfHead, .tail = bushyTail, .gait = bound, .fur = 0.042f},
      {.head = bearHead, .tail = stubTail, .gait = stamp, .more = ironBack, .fur = 0.045f},
      {.head = yakHead, .tail = tuftTail, .gait = plod, .more = fleece, .fur = shaggy},
      {.head = eagleHead, .tail = tuftTail, .gait = bound, .more = featheredWings, .fur = sleek},
      {.head = seaHead,
       .tail = fishTail,
       .gait = {.phases = trot.phases, .stride = 0.2f, .lift = 0.14f, .paws = false, .legs = 2},
       .scaly = true},
      {.head = snakeHead, .tail = snakeBody, .ground = low, .scaly = true},
      {.head = dragonHead, .tail = dragonTail, .gait = lumber, .more = leatherWings, .scaly = true},
      {.head = yakHead, .tail = tuftTail, .gait = trot, .fur = shaggy},
      {.head = rhinoHead, .tail = tuftTail, .gait = plod, .more = folds, .scaly = true},
      {.head = catHead, .tail = ringedTail, .gait = bound, .more = stripes, .fur = sleek},
      {.head = catHead, .tail = tuftTail, .gait = bound, .more = lionMane, .fur = sleek},
      {.head = ratHead, .tail = bareTail, .gait = lumber, .fur = shaggy},
      {.head = ape, .reach = 0.45f, .fur = 0.045f},
      {.head = windingSnake, .ground = low, .scaly = true, .fallsOver = false},
      {.head = lizard, .ground = low, .scaly = true},
      {.head = tortoise, .ground = low, .scaly = true},
      {.head = scorpion, .ground = low},
      {.head = crab, .ground = low, .scaly = true},
      {.head = spider, .ground = low, .fur = shaggy},
      {.head = toad, .reach = 0.5f, .ground = low, .scaly = true},
      {.head = deerHeadAndFlecks, .tail = stubTail, .gait = trot, .more = antlers, .fur = sleek},
      {.head = bird, .reach = 0.55f, .ground = 0.65f, .fur = sleek},  // a bird's wings reach high, and its tail far
      {.head = hornet, .reach = 0.5f, .flies = true, .fur = sleek},
      {.head = treeman, .reach = 0.4f, .turns = Anatomy::UntilItFalls},
      {.head = flag, .reach = 0, .turns = Anatomy::Never},
      {.head = lizard, .more = stoneBack, .ground = low, .scaly = true},
      {.head = bat, .reach = 0.4f, .flies = true, .fur = shaggy},
      {.head = merman, .reach = 0.5f, .turns = Anatomy::UntilItFalls},
      {.head = owl, .reach = 0.5f, .ground = 0.65f, .fur = sleek},
  };
  // Catches a missing row, but not two rows in the wrong order. A kind added after Owl must take
  // its place here; else the check would still pass without a row for it, and its index would lie
  // beyond the table.
  static_assert(std::size(all) == size_t(BeastKind::Owl) + 1);
  return all[size_t(build)];
}
