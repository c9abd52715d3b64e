#include "platform/art/beasts.h"

using namespace sculpture;

namespace {
/// Legs that reach out to both sides, with their knees up.
struct LegPairs {
  int pairs;
  float first, last;  // how far ahead the first and the last pair grow out of the body
  float reach;        // how far the toes are from the middle of the body
  float knee;         // how high the knees are
  float thick, stride = 0.1f;
  float spread = 0.15f;  // how far the toes of the first pair are ahead of their hips, and those of the last pair behind
};
void crawlingLegs(Sculpture& on, const Beast& b, const LegPairs& legs, float up) {
  for (int n = 0; n < 2 * legs.pairs; ++n) {
    const int pair = n / 2;
    const int side = n % 2;
    const float share = float(pair) / float(legs.pairs - 1);
    const float aside = side ? -1 : 1;
    const float phase = (pair + side) % 2 ? 0.5f : 0;                 // a leg swings while those beside and opposite it stand
    const float hip = legs.first + (legs.last - legs.first) * share;  // how far ahead the leg grows out of the body
    const float spread = legs.spread * (1 - 2 * share);               // above 0 for the front legs, below for the hind legs
    const float swing = legs.stride * b.wave(phase);                  // how far ahead the walk moves the toes at this moment
    const float lifted = b.walks() ? 0.07f * std::max(0.f, b.wave(phase + 0.25f)) : 0;
    const Joint knee{hip + spread * 0.6f + swing * 0.5f, aside * legs.reach * 0.6f, legs.knee + lifted, legs.thick * 0.85f};
    const Joint toe{hip + spread + swing, aside * legs.reach, 0.02f + lifted, legs.thick * 0.6f};
    on.limb({{hip, aside * 0.07f, up, legs.thick}, knee, toe}, b.look.coat, b.look.coat.mix(dark, 0.4));
    on.limb({toe, {toe.ahead + 0.05f, toe.left * 1.04f, 0.012f + lifted, legs.thick * 0.4f}}, b.look.coat.mix(dark, 0.5));
  }
}
/// Draws an arm to each side that ends in two fingers.
void pincers(Sculpture& on, const Beast& b, float up, float size) {
  const float snap = 0.03f * b.wave(0);
  const Joint wrist{0.5f, 0.3f, up + 0.04f, 0.045f * size};
  const Joint palm{0.62f, 0.25f, up + 0.04f, 0.085f * size};
  on.pair({{0.2f, 0.1f, up, 0.045f}, {0.34f, 0.3f, up + 0.07f, 0.045f}, wrist, palm}, b.look.coat);
  on.pair({palm, {0.75f, 0.25f + snap, up + 0.05f, 0.045f * size}, {0.86f, 0.16f, up + 0.03f, 0.01f}}, b.look.mane);
  on.pair({palm, {0.7f, 0.14f - snap, up + 0.02f, 0.035f * size}, {0.8f, 0.08f, up + 0.02f, 0.01f}}, b.look.mane);
}
}  // namespace

void ape(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float up = b.back;
  const Colour face = s.face.a ? s.face : s.coat.mix(dark, 0.5);
  // the body
  on.limb({{-0.27f, 0, up - 0.3f, 0.13f}, {-0.12f, 0, up - 0.22f, 0.16f}, {0.06f, 0, up - 0.15f, 0.18f}, {0.18f, 0, up - 0.11f, 0.15f}},
          s.mane, s.coat);
  // two arms, then two legs
  for (int n = 0; n < 4; ++n) {
    const bool isArm = n < 2;
    const float aside = n % 2 ? -1 : 1;
    const float phase = n == 0 || n == 3 ? 0 : 0.5f;  // an arm swings with the leg of the other side
    const float far = 0.15f * b.wave(phase);
    const float lifted = b.walks() ? 0.08f * std::max(0.f, b.wave(phase + 0.25f)) : 0;
    if (isArm) {  // it walks on its knuckles
      const Joint wrist{0.27f + far, aside * 0.25f, 0.12f + lifted, 0.055f};
      on.limb({{0.14f, aside * 0.16f, up - 0.1f, 0.1f}, {0.17f + far * 0.4f, aside * 0.29f, up * 0.52f + lifted, 0.08f}, wrist}, s.coat);
      on.limb({wrist, {wrist.ahead + 0.03f, wrist.left, 0.05f + lifted, 0.058f}}, face);
    } else {
      const Joint ankle{-0.27f + far, aside * 0.17f, 0.08f + lifted, 0.05f};
      on.limb({{-0.26f, aside * 0.1f, up - 0.34f, 0.11f}, {-0.14f + far * 0.5f, aside * 0.19f, 0.2f + lifted, 0.085f}, ankle}, s.coat);
      on.limb({ankle, {ankle.ahead + 0.11f, ankle.left, 0.04f + lifted, 0.042f}}, face);
    }
  }
  // the head, with brows, muzzle and eyes
  const float head = up + 0.07f + b.sway;
  on.limb({{0.2f, 0, up - 0.03f, 0.12f}, {0.28f, 0, head + 0.03f, 0.11f}, {0.25f, 0, head + 0.11f, 0.07f}}, s.coat);
  on.limb({{0.36f, -0.05f, head + 0.045f, 0.034f}, {0.38f, 0, head + 0.05f, 0.036f}, {0.36f, 0.05f, head + 0.045f, 0.034f}}, face);
  on.limb({{0.34f, 0, head, 0.075f}, {0.41f, 0, head - 0.05f, 0.062f}}, face.mix(s.mane, 0.25));
  on.pair({{0.4f, 0.035f, head + 0.022f, 0.014f}, {0.41f, 0.035f, head + 0.022f, 0.014f}}, rgb(0xd8752a));
}

/// A lizard stands low on bent legs. Its tail is thick at the root, and lies around its body.
void lizard(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float g = s.girth;
  const float up = 0.13f + 0.07f * g;
  const float aside = 0.05f * b.wave(0);
  const float further = 0.1f * b.wave(-0.2f);
  const Colour face = s.face.a ? s.face : s.coat;
  crawlingLegs(on, b, {.pairs = 2, .first = 0.2f, .last = -0.28f, .reach = 0.3f, .knee = 0.17f, .thick = 0.052f * g, .stride = 0.13f}, up);
  const Joints spine{{0.34f, -aside, up + 0.03f, 0.08f * g},   {0.16f, 0, up, 0.12f * g},
                     {-0.1f, aside * 0.5f, up, 0.135f * g},    {-0.32f, 0, up - 0.01f, 0.105f * g},
                     {-0.53f, aside, up - 0.05f, 0.07f * g},   {-0.73f, further + 0.08f, 0.07f, 0.046f * g},
                     {-0.83f, further + 0.23f, 0.04f, 0.027f}, {-0.78f, further + 0.38f, 0.03f, 0.008f}};
  on.limb(spine, s.coat, s.coat.mix(s.mane, 0.5));
  on.limb({{0.35f, -aside, up + 0.05f, 0.085f * g},
           {0.46f, -aside, up + 0.05f, 0.082f * g},
           {0.57f, -aside, up + 0.02f, 0.062f * g},
           {0.66f, -aside, up + 0.01f, 0.048f * g}},
          face);
  on.pair({{0.49f, 0.062f * g, up + 0.05f + 0.05f * g, 0.026f}, {0.51f, 0.062f * g, up + 0.05f + 0.05f * g, 0.024f}}, rgb(0xd9a83c));
  const bool hasCrest = s.build == BeastKind::Lizard;  // rocks grow on the back of a stone lizard instead
  if (hasCrest) crest(on, spine, s.mane, 26, 0.085f);
}
/// Rocks that grow on a lizard's back from the neck to the tail, in staggered rows, with spikes along its flanks.
void stoneBack(Sculpture& on, const Beast& b) {
  constexpr int rows = 10;
  const BeastLook& s = b.look;
  const float g = s.girth;
  const float up = 0.13f + 0.07f * g;
  const float aside = 0.05f * b.wave(0);
  on.scaly = false;
  for (int row = 0; row < rows; ++row) {
    const float share = float(row) / (rows - 1);  // 0 at the neck, 1 at the tail
    // the middle and the radius of the body
    const float ahead = 0.32f - 0.9f * share;
    const float left = aside * share * share;
    const float height = up - 0.07f * share * share;
    const float radius = (0.06f + 0.085f * std::sin(pi * (0.15f + 0.7f * share))) * g;
    const float size = 0.42f * radius;  // of a rock
    const int rocks = row % 2 ? 4 : 3;
    for (int n = 0; n < rocks; ++n) {
      const float angle = pi * 0.62f * (float(n) / float(rocks - 1) - 0.5f);  // 0 on top of the back
      const Colour stone = s.mane.mix(dark, 0.12 + 0.12 * double(chance(unsigned(row * 5 + n))));
      const auto at = [&](float back, float out, float thick) {  // out: 1 on the body's surface, more outside
        return Joint{ahead - back, left + out * radius * std::sin(angle), height + out * radius * std::cos(angle), thick};
      };
      on.limb({at(0, 0.85f, size), at(0.03f, 0.95f, size)}, stone.mix(dark, 0.6));                                // the rock's dark foot
      on.limb({at(0.01f, 1.05f, 0.8f * size), at(0.05f, 1.25f, 0.55f * size), at(0.085f, 1.5f, 0.008f)}, stone);  // its pointed top
    }
    // a spike on each flank
    on.pair(
        {{ahead - 0.02f, left + 0.95f * radius, height, 0.035f * g}, {ahead - 0.09f, left + 1.1f * radius + 0.08f, height + 0.02f, 0.007f}},
        s.mane);
  }
  // stone on its head
  on.limb({{0.4f, -aside, up + 0.12f, 0.07f}, {0.5f, -aside, up + 0.12f, 0.058f}, {0.62f, -aside, up + 0.07f, 0.035f}}, s.mane);
  on.pair({{0.38f, 0.07f, up + 0.12f, 0.04f}, {0.28f, 0.15f, up + 0.19f, 0.007f}}, s.mane);  // horns
}

/// A snake that winds along with its head raised, in one line that tapers from neck to tail and is darker along its back.
void windingSnake(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  constexpr int joints = 16;
  constexpr Colour belly = rgb(0xf4ecc8);
  const float pace = b.walks() ? float(b.step) / beastSteps : 0;
  const float raised = 1 - b.fallen;
  const float up = 0.1f + 0.17f * raised + b.sway;
  const float wide = 0.3f;
  const float bends = 1.2f - 0.5f * b.fallen;  // dead it lies in one loose bend, its belly up
  const Colour coat = s.coat.mix(belly, 0.55 * b.fallen);
  const Colour ridge = s.mane.mix(s.coat, 0.3).mix(belly, b.fallen);
  // the raised neck, and behind it the winding body
  Joints body{{0.35f, 0, up, 0.07f}, {0.34f, 0, 0.1f + 0.1f * raised, 0.085f}, {0.29f, 0, 0.1f + 0.03f * raised, 0.098f}};
  for (int n = 0; n <= joints; ++n) {
    const float share = float(n) / joints;
    const float thick = 0.105f * std::pow(1.02f - share, 0.6f);
    body.push_back({0.17f - 0.9f * share, wide * std::min(1.f, 3 * share) * std::sin(2 * pi * (bends * share - pace)), thick, thick});
  }
  on.limb(body, coat);
  // the dark line along its back
  Joints back;
  for (const Joint& j : body) {
    const bool isRaised = j.up > 0.2f;  // there, its back also looks backwards
    back.push_back({j.ahead - (isRaised ? 0.5f * j.thick : 0), j.left, j.up + 0.62f * j.thick, 0.5f * j.thick});
  }
  on.limb(back, ridge);
  // the head, with eyes and tongue
  on.limb({{0.35f, 0, up, 0.072f}, {0.39f, 0, up + 0.035f, 0.1f}, {0.49f, 0, up + 0.02f, 0.08f}, {0.58f, 0, up, 0.048f}}, coat);
  if (b.fallen <= 0) on.pair({{0.49f, 0.065f, up + 0.06f, 0.024f}, {0.5f, 0.065f, up + 0.06f, 0.024f}}, rgb(0xe04a30));
  on.limb({{0.58f, 0, up - 0.02f, 0.012f}, {0.7f, 0.1f * b.fallen, up - 0.04f, 0.01f}}, rgb(0xd83a38));
}

/// How dark a point of a tortoise's shell is: darkest along the seams between its plates, which lie in three rows. From above, the shell is
/// a circle with a radius of 1.
static float shellSeam(float ahead, float left) {
  float nearest = beyondAll;
  float next = beyondAll;
  for (int row = -1; row <= 1; ++row)
    for (int n = 0; n < 5; ++n) {
      const float far = length(ahead + 0.88f - 0.44f * float(n) - (row ? 0.22f : 0), left - 0.62f * float(row));
      next = std::min(next, std::max(far, nearest));
      nearest = std::min(nearest, far);
    }
  return clamp01(1 - 7 * (next - nearest)) + 0.6f * nearest;
}
/// A tortoise: the dome of its shell, and what looks out from below.
void tortoise(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float up = 0.2f + b.sway * 0.5f;
  crawlingLegs(on, b, {.pairs = 2, .first = 0.2f, .last = -0.26f, .reach = 0.34f, .knee = 0.14f, .thick = 0.085f}, up);
  on.limb({{0.26f, 0, up, 0.08f}, {0.44f, 0, up + 0.08f, 0.07f}, {0.52f, 0, up + 0.14f, 0.08f}, {0.63f, 0, up + 0.1f, 0.055f}},
          s.coat);                                                                                     // neck and head
  on.pair({{0.57f, 0.055f, up + 0.17f, 0.018f}, {0.58f, 0.055f, up + 0.17f, 0.016f}}, rgb(0xd9a83c));  // eyes
  on.limb({{-0.38f, 0, up - 0.04f, 0.05f}, {-0.56f, 2 * b.sway, 0.07f, 0.012f}}, s.coat);              // the tail
  // the shell: rings of dots, from the rim up to the top
  on.scaly = false;
  constexpr int rings = 13, around = 46;
  for (int ring = 0; ring < rings; ++ring)
    for (int n = 0; n < around; ++n) {
      const float angle = float(n) * 2 * pi / around;
      const float slope = float(ring) / rings * pi / 2;
      const float out = std::cos(slope);
      const float ahead = out * std::cos(angle);
      const float left = out * std::sin(angle);
      const Joint at{-0.04f + 0.4f * ahead, 0.31f * left, up + 0.27f * std::sin(slope), 0.045f};
      on.dot(at, ring ? s.mane.mix(dark, 0.75 * shellSeam(ahead, left)) : s.coat);
    }
  crest(on, {{0.2f, 0, up + 0.2f, 0.05f}, {-0.04f, 0, up + 0.28f, 0.05f}, {-0.3f, 0, up + 0.18f, 0.05f}}, s.coat, 5, 0.1f);
}

/// A tail that is bent over the scorpion's back, with a sting at its end.
static void stingingTail(Sculpture& on, const Beast& b, float up) {
  constexpr int segments = 7;
  Joint last{-0.34f, 0, up, 0.07f};
  for (int n = 1; n <= segments; ++n) {
    const float angle = float(n) / segments * pi * 1.05f;
    const Joint next{-0.4f - 0.2f * std::sin(angle) + 0.1f * (1 - std::cos(angle)), b.sway * float(n) * 0.5f,
                     up + 0.32f * (1 - std::cos(angle)), 0.075f - 0.004f * float(n)};
    const Joint between{(last.ahead + next.ahead) / 2, last.left, (last.up + next.up) / 2, next.thick * 0.8f};
    on.limb({last, between, next}, n % 2 ? b.look.coat : b.look.mane);
    last = next;
  }
  on.limb({last, {last.ahead + 0.1f, last.left, last.up - 0.03f, 0.04f}, {last.ahead + 0.15f, last.left, last.up - 0.14f, 0.006f}}, dark);
}
void scorpion(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float up = 0.17f;
  crawlingLegs(on, b, {.pairs = 4, .first = 0.14f, .last = -0.2f, .reach = 0.46f, .knee = 0.25f, .thick = 0.03f, .spread = 0.22f}, up);
  pincers(on, b, up, 1);
  // the body, covered by plates that overlap
  on.limb({{0.26f, 0, up, 0.08f}, {0.08f, 0, up + 0.01f, 0.12f}, {-0.16f, 0, up + 0.01f, 0.125f}, {-0.36f, 0, up, 0.07f}}, s.coat);
  for (int plate = 0; plate < 7; ++plate) {
    const float ahead = 0.2f - 0.085f * float(plate);
    const float wide = 0.085f + 0.03f * std::sin(0.5f * float(plate) + 0.4f);
    for (const float top : {0.f, 1.f})  // below each plate lies a dark one, of which only the edge is seen
      on.pair({{ahead - 0.03f * top, 0, up + 0.075f + 0.012f * top, 0.055f}, {ahead - 0.03f * top, wide, up + 0.015f, 0.055f}},
              top > 0 ? s.coat : s.coat.mix(dark, 0.6));
  }
  stingingTail(on, b, up);
  on.pair({{0.32f, 0.03f, up + 0.05f, 0.017f}, {0.33f, 0.03f, up + 0.05f, 0.017f}}, dark);  // eyes
}

void crab(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float up = 0.2f;
  crawlingLegs(on, b, {.pairs = 4, .first = 0.1f, .last = -0.16f, .reach = 0.52f, .knee = 0.26f, .thick = 0.036f, .spread = 0.16f}, up);
  pincers(on, b, up, 1.5f);
  // the shell: strips from side to side, which together form an oval
  for (const float ahead : {-0.17f, -0.13f, -0.08f, -0.03f, 0.02f, 0.07f, 0.12f, 0.17f, 0.21f}) {
    const float fromMiddle = (ahead - 0.02f) / 0.24f;
    const float half = 0.3f * std::sqrt(1 - fromMiddle * fromMiddle);
    const float thick = 0.6f + 0.4f * half / 0.3f;
    on.limb({{ahead, -half, up, 0.05f * thick}, {ahead, 0, up + 0.03f, 0.13f * thick}, {ahead, half, up, 0.05f * thick}}, s.coat);
  }
  on.pair({{0.24f, 0.07f, up + 0.08f, 0.015f}, {0.3f, 0.08f, up + 0.2f, 0.015f}}, s.coat);  // stalks
  on.pair({{0.3f, 0.08f, up + 0.21f, 0.026f}, {0.31f, 0.08f, up + 0.21f, 0.026f}}, dark);   // the eyes on them
}

void spider(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float up = 0.24f + b.sway * 0.5f;
  crawlingLegs(on, b, {.pairs = 4, .first = 0.18f, .last = 0, .reach = 0.62f, .knee = 0.46f, .thick = 0.036f, .spread = 0.42f}, up);
  on.limb({{0.02f, 0, up, 0.09f}, {0.14f, 0, up, 0.115f}, {0.25f, 0, up - 0.01f, 0.08f}}, s.coat);  // head and breast
  on.limb({{-0.06f, 0, up + 0.02f, 0.07f}, {-0.24f, 0, up + 0.08f, 0.19f}, {-0.4f, 0, up + 0.07f, 0.17f}, {-0.58f, 0, up, 0.05f}},
          s.coat);                                   // the abdomen
  for (const float ahead : {-0.18f, -0.3f, -0.42f})  // draws marks on its back
    on.pair({{ahead, 0, up + 0.235f, 0.04f}, {ahead - 0.05f, 0.1f, up + 0.2f, 0.03f}}, s.mane);
  on.pair({{0.3f, 0.035f, up - 0.04f, 0.025f}, {0.36f, 0.03f, up - 0.13f, 0.007f}}, dark);  // fangs
  for (const float aside : {0.022f, 0.06f})
    on.pair({{0.31f, aside, up + 0.04f, 0.018f}, {0.32f, aside, up + 0.04f, 0.017f}}, rgb(0xe04a30));  // eyes
}

void toad(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float hop = b.walks() ? 0.14f * std::max(0.f, b.wave(0)) : 0;
  const float up = 0.17f + hop;
  const Colour pale = s.coat.mix(rgb(0xe0d8a0), 0.5);
  const float kick = 1.2f * hop;
  // hind legs and their feet
  on.pair({{-0.26f, 0.12f, up - 0.05f, 0.11f}, {-0.04f - kick, 0.25f, 0.13f + hop, 0.08f}, {-0.24f - kick, 0.27f, 0.05f + hop, 0.05f}},
          s.coat);
  on.pair({{-0.24f - kick, 0.27f, 0.04f + hop, 0.045f}, {-0.06f - kick, 0.35f, 0.02f + hop, 0.03f}}, s.mane);
  // forelegs and their feet
  on.pair({{0.2f, 0.13f, up - 0.02f, 0.065f}, {0.17f, 0.24f, 0.1f + hop, 0.045f}, {0.28f, 0.24f, 0.03f + hop, 0.035f}}, s.coat);
  on.pair({{0.28f, 0.24f, 0.025f + hop, 0.03f}, {0.36f, 0.26f, 0.015f + hop, 0.025f}}, s.mane);
  // the body
  on.limb({{-0.36f, 0, up - 0.08f, 0.07f},
           {-0.16f, 0, up - 0.01f, 0.17f},
           {0.1f, 0, up + 0.04f, 0.18f},
           {0.28f, 0, up + 0.06f, 0.14f},
           {0.38f, 0, up + 0.05f, 0.1f}},
          s.mane, s.coat);
  // the head, with throat and mouth
  on.pair({{0.26f, 0.07f, up + 0.05f, 0.11f}, {0.36f, 0.05f, up + 0.04f, 0.09f}}, s.coat);
  on.limb({{0.1f, 0, up - 0.05f, 0.16f}, {0.3f, 0, up - 0.02f, 0.13f}}, pale);
  on.pair({{0.475f, 0, up + 0.025f, 0.014f}, {0.43f, 0.1f, up + 0.025f, 0.014f}, {0.3f, 0.17f, up + 0.035f, 0.012f}}, dark);
  // eyelids and eyes
  on.pair({{0.2f, 0.1f, up + 0.19f, 0.055f}, {0.22f, 0.1f, up + 0.19f, 0.055f}}, s.coat);
  on.pair({{0.25f, 0.12f, up + 0.21f, 0.035f}, {0.26f, 0.12f, up + 0.21f, 0.033f}}, rgb(0xd9a83c));
}

constexpr Colour horn = rgb(0x9c7c34);  // the colour of beaks and of bare legs
static float neckOf(const BeastLook& s) { return 0.3f * std::max(0.f, s.legs - 0.5f); }
/// Builds a bird except for its head, and returns the place where the head belongs. At rest it stands on two legs; otherwise it flies low.
/// Its flight feathers have the colour of the mane. With a girth above 1 it trails plumes, and long legs come with a long neck.
static Joint headlessBird(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const bool trails = s.girth > 1;
  const bool isInAir = b.walks();  // birds fly where other beasts walk
  const float beat = 0.26f * b.wave(0);
  const float up = b.back + (isInAir ? 0.16f - 0.1f * beat : 0);
  const float neck = neckOf(s);
  const Colour face = s.face.a ? s.face : s.coat;
  // legs and toes
  const Joint ankle = isInAir ? Joint{-0.3f, 0.06f, up - 0.2f, 0.02f} : Joint{0, 0.08f, 0.035f, 0.02f};
  on.pair({{-0.06f, 0.06f, up - 0.14f, 0.065f}, {(ankle.ahead - 0.14f) / 2, 0.07f, (up - 0.1f + ankle.up) / 2, 0.021f}, ankle}, horn);
  for (const float toe : {-0.045f, 0.f, 0.045f})
    on.pair({ankle, {ankle.ahead + (isInAir ? -0.08f : 0.1f), ankle.left + toe, ankle.up - 0.02f, 0.013f}}, horn);
  // body and neck
  on.limb({{-0.32f, 0, up - 0.13f, 0.06f}, {-0.12f, 0, up - 0.08f, 0.145f}, {0.08f, 0, up - 0.02f, 0.145f}, {0.2f, 0, up + 0.05f, 0.09f}},
          s.coat);
  const Joint head{0.31f + neck * 0.3f, 0, up + 0.13f + neck + b.sway, 0.082f};
  on.limb({{0.16f, 0, up + 0.02f, 0.1f}, {0.26f, 0, up + 0.07f + neck * 0.5f, neck > 0.1f ? 0.05f : 0.075f}, head}, s.coat, face);
  // the feathers: in each round one of both wings, and one of the tail
  const float tail = trails ? 0.52f : 0.28f;
  const float spread = trails ? 0.34f : 0.17f;
  for (int feather = 0; feather < 13; ++feather) {
    const float f = float(feather) / 2.4f;
    const float across = float(feather - 6) / 6;
    const Colour own = s.mane.mix(dark, feather % 2 ? 0.25 : 0);
    on.pair({{0.13f, 0.1f, up, 0.05f},
             {0.09f - 0.06f * f, (0.34f - 0.04f * f) * b.spread, up + 0.16f * b.spread + beat - 0.04f * f, 0.044f},
             {0.03f - 0.13f * f, (0.63f - 0.022f * f * f) * b.spread, up + 0.24f * b.spread + 2 * beat - 0.08f * f, 0.016f}},
            own);
    on.limb({{-0.28f, 0, up - 0.13f, 0.04f},
             {-0.3f - tail * 0.5f, 0.5f * spread * across, up - (trails ? 0.02f : 0.15f), 0.035f},
             {-0.32f - tail * (1 - 0.2f * std::abs(across)), spread * across, up - 0.2f, trails ? 0.036f : 0.024f}},
            own);
  }
  return head;
}
void bird(Sculpture& on, const Beast& b) {
  const Joint head = headlessBird(on, b);
  on.limb({head, {head.ahead + 0.05f, 0, head.up, 0.066f}}, b.look.face.a ? b.look.face : b.look.coat);
  on.limb({{head.ahead + 0.09f, 0, head.up - 0.01f, 0.042f},
           {head.ahead + 0.16f, 0, head.up - 0.02f, 0.026f},
           {head.ahead + 0.21f + neckOf(b.look) * 0.3f, 0, head.up - 0.06f, 0.006f}},
          horn);
  on.pair({{head.ahead + 0.06f, 0.05f, head.up + 0.025f, 0.018f}, {head.ahead + 0.07f, 0.05f, head.up + 0.025f, 0.017f}}, rgb(0xd9a83c));
}
/// A bird with a broad face around its eyes, and tufts over them.
void owl(Sculpture& on, const Beast& b) {
  const Joint head = headlessBird(on, b);
  const Colour coat = b.look.coat;
  const Colour face = b.look.face;
  const float x = head.ahead;
  const float up = head.up;
  on.limb({{x - 0.02f, 0, up - 0.03f, 0.13f}, {x + 0.02f, 0, up + 0.03f, 0.135f}}, coat);
  on.pair({{x + 0.09f, 0.055f, up + 0.02f, 0.075f}, {x + 0.1f, 0.055f, up + 0.03f, 0.07f}}, face);
  on.pair({{x + 0.155f, 0.06f, up + 0.045f, 0.034f}, {x + 0.16f, 0.06f, up + 0.045f, 0.032f}}, rgb(0xffc020));
  on.pair({{x + 0.185f, 0.062f, up + 0.05f, 0.015f}, {x + 0.19f, 0.062f, up + 0.05f, 0.014f}}, dark);
  on.limb({{x + 0.15f, 0, up + 0.01f, 0.026f}, {x + 0.2f, 0, up - 0.03f, 0.018f}, {x + 0.19f, 0, up - 0.075f, 0.005f}}, dark);
  on.pair({{x + 0.07f, 0.05f, up + 0.13f, 0.035f}, {x + 0.04f, 0.1f, up + 0.2f, 0.022f}, {x, 0.14f, up + 0.28f, 0.005f}}, b.look.mane);
}

/// A hornet hangs in the air on wings too quick to be seen well.
void hornet(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float up = 0.5f + b.sway;
  const float beat = 0.12f * (b.step % 2 ? 1.f : -1.f);
  // the abdomen, in rings of two colours, with its sting
  constexpr int rings = 7;
  for (int n = 0; n < rings; ++n) {
    const float along = float(n) / rings;
    const float thick = 0.05f + 0.12f * std::sin(pi * (0.25f + 0.7f * along));
    const Joint ring{-0.1f - 0.4f * along, 0, up - 0.26f * along * along, thick};
    on.limb({ring, {ring.ahead - 0.05f, 0, ring.up - 0.02f, thick * 0.95f}}, n % 2 ? s.mane : s.coat);
  }
  on.limb({{-0.5f, 0, up - 0.24f, 0.03f}, {-0.62f, 0, up - 0.36f, 0.006f}}, dark);
  // breast and head, with eyes and feelers
  on.limb({{0, 0, up, 0.1f}, {0.12f, 0, up + 0.02f, 0.135f}, {0.22f, 0, up, 0.09f}}, s.mane);
  on.limb({{0.32f, 0, up - 0.01f, 0.1f}, {0.36f, 0, up - 0.04f, 0.08f}}, s.coat);
  on.pair({{0.36f, 0.07f, up + 0.02f, 0.045f}, {0.38f, 0.07f, up, 0.04f}}, dark);
  on.pair({{0.38f, 0.03f, up + 0.07f, 0.014f}, {0.5f, 0.08f, up + 0.14f, 0.012f}, {0.58f, 0.12f, up + 0.08f, 0.01f}}, dark);
  // legs
  for (const float ahead : {0.2f, 0.1f, 0.f})
    on.pair({{ahead, 0.07f, up - 0.08f, 0.022f}, {ahead + 0.03f, 0.2f, up - 0.14f, 0.018f}, {ahead - 0.03f, 0.18f, up - 0.32f, 0.008f}},
            dark);
  // wings
  for (int vein = 0; vein < 7; ++vein) {
    const float f = float(vein) / 6;
    on.pair({{0.1f, 0.08f, up + 0.11f, 0.02f}, {0.04f - 0.3f * f, (0.55f - 0.16f * f) * b.spread, up + 0.26f * b.spread + beat, 0.034f}},
            rgb(0xe4ecf4));
  }
}

/// A bat, all ears and wings. It hangs so low in the air that blows reach it.
void bat(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float up = 0.35f + 0.05f * b.wave(0.25f);
  const float beat = 0.16f * b.wave(0);
  const float wide = b.spread;
  const Colour face = s.coat.mix(dark, 0.35);
  // body and feet
  on.limb({{-0.2f, 0, up - 0.13f, 0.07f}, {-0.08f, 0, up - 0.04f, 0.13f}, {0.07f, 0, up + 0.04f, 0.15f}, {0.17f, 0, up + 0.1f, 0.12f}},
          s.coat);
  on.pair({{-0.16f, 0.06f, up - 0.14f, 0.03f}, {-0.2f, 0.08f, up - 0.25f, 0.02f}, {-0.15f, 0.09f, up - 0.29f, 0.008f}}, face);
  // head, muzzle and teeth
  const float head = up + 0.19f;
  on.limb({{0.2f, 0, head, 0.125f}, {0.27f, 0, head - 0.01f, 0.11f}}, s.coat);
  on.fur = 0;
  on.limb({{0.34f, 0, head - 0.035f, 0.062f}, {0.39f, 0, head - 0.04f, 0.045f}}, face);
  on.pair({{0.4f, 0.025f, head - 0.07f, 0.012f}, {0.405f, 0.025f, head - 0.12f, 0.004f}}, rgb(0xf0e8d8));
  // ears, their inside, and eyes
  on.pair({{0.2f, 0.08f, head + 0.08f, 0.055f}, {0.19f, 0.13f, head + 0.19f, 0.05f}, {0.17f, 0.18f, head + 0.32f, 0.008f}}, s.coat);
  on.pair({{0.245f, 0.085f, head + 0.1f, 0.032f}, {0.23f, 0.13f, head + 0.18f, 0.03f}, {0.2f, 0.165f, head + 0.26f, 0.008f}}, s.mane);
  on.pair({{0.36f, 0.062f, head + 0.025f, 0.028f}, {0.365f, 0.062f, head + 0.025f, 0.028f}}, rgb(0xff2818));
  // wings
  const Joint shoulder{0.08f, 0.09f, up + 0.1f, 0.034f};
  const Joint wrist{0.12f, 0.09f + 0.32f * wide, up + 0.12f + 0.22f * wide + beat, 0.024f};
  constexpr int fingers = 4;
  skinWing(on, s, shoulder, wrist, fingers, [&](float share, float indent) {
    return Joint{0.04f - 0.16f * share, 0.09f + (0.64f - 0.5f * share * share - indent) * wide,
                 up + 0.12f + (0.28f - 0.62f * share + indent) * wide + 2 * beat * (1 - share), 0.013f};
  });
}

/// Draws vines full of thorns, which wind around each other along a line.
static void vines(Sculpture& on, const Joints& line, int count, float wide, Colour bark, Colour leaf) {
  constexpr int steps = 5;  // pieces between two joints
  const size_t last = line.size() - 1;
  for (int vine = 0; vine < count; ++vine) {
    Joints own;
    for (int n = 0; n <= int(last) * steps; ++n) {
      const size_t from = std::min(last - 1, size_t(n / steps));
      const Joint at = between(line, from, float(n) / steps - float(from));
      const float angle = 2 * pi * float(vine) / float(count) + 0.75f * float(n);  // around the line
      const float radius = wide * at.thick;
      own.push_back({at.ahead + radius * std::cos(angle), at.left + radius * std::sin(angle), at.up + 0.3f * radius * std::sin(angle),
                     at.thick * 0.62f});
      const bool hasThorn = (n + vine) % 3 == 1;
      if (hasThorn) {
        const Joint& j = own.back();
        const float dx = std::cos(angle);
        const float dy = std::sin(angle);
        on.limb({{j.ahead, j.left, j.up, 0.034f}, {j.ahead + 0.15f * dx, j.left + 0.15f * dy, j.up + 0.08f, 0.005f}}, bark, rgb(0xd8d0a0));
      }
    }
    on.limb(own, vine % 2 ? leaf.mix(dark, 0.35) : bark);
  }
}
/// Roots that reach out to all sides, and crawl.
static void crawlingRoots(Sculpture& on, const Beast& b, Colour bark) {
  constexpr int roots = 7;
  for (int n = 0; n < roots; ++n) {
    const float angle = (float(n) + 0.5f) * 2 * pi / roots;
    const float x = std::cos(angle);
    const float y = std::sin(angle);
    const float phase = n % 2 ? 0.5f : 0;
    const float far = 0.07f * b.wave(phase);
    const float lifted = b.walks() ? 0.06f * std::max(0.f, b.wave(phase + 0.25f)) : 0;
    on.limb({{0.06f * x, 0.06f * y, 0.34f, 0.075f},
             {0.19f * x + far * 0.5f, 0.19f * y, 0.17f + lifted, 0.055f},
             {0.33f * x + far, 0.33f * y, 0.035f + lifted, 0.035f},
             {0.45f * x + far, 0.45f * y, 0.05f + lifted, 0.008f}},
            n % 2 ? bark : b.look.mane.mix(dark, 0.4), bark.mix(dark, 0.3));
  }
}
/// An upper and a lower ring of leaves with poisonous tips, around the treeman's head.
static void crownOfLeaves(Sculpture& on, Colour leaf) {
  constexpr int leaves = 9;  // in each ring
  constexpr Colour poison = rgb(0x8c3c7c);
  for (int n = 0; n < 2 * leaves; ++n) {
    const bool upper = n < leaves;
    const float angle = 2 * pi * (float(n % leaves) + (upper ? 0 : 0.5f)) / leaves;
    const float x = std::cos(angle);
    const float y = std::sin(angle);
    const bool hidesFace = !upper && x > 0.6f;
    if (hidesFace) continue;
    const float astray = chance(unsigned(n) * 3 + 1);
    const float out = upper ? 0.13f + 0.05f * astray : 0.27f;
    const float up = upper ? 1.38f - 0.09f * astray : 1.1f;
    on.limb({{0.02f + 0.06f * x, 0.06f * y, 1.16f, 0.025f},
             {0.02f + out * 0.8f * x, out * 0.8f * y, 0.3f * 1.16f + 0.7f * up, upper ? 0.036f : 0.045f},
             {0.02f + out * 1.6f * x, out * 1.6f * y, up, 0.004f}},
            leaf.mix(dark, n % 2 ? 0.45 : 0.1), poison);
  }
}
/// Thorny vines that took the shape of somebody, on roots that crawl, with a crown of leaves.
void treeman(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const Colour bark = s.coat.mix(dark, 0.2);
  crawlingRoots(on, b, bark);
  // the trunk, then the arms
  vines(on, {{0, 0, 0.28f, 0.09f}, {-0.02f, b.sway, 0.55f, 0.085f}, {0, b.sway, 0.8f, 0.13f}, {0.03f, 0, 0.98f, 0.1f}}, 5, 1, bark, s.mane);
  for (const float aside : {-1.f, 1.f}) {
    const float swing = 0.15f * b.wave(aside > 0 ? 0.5f : 0);
    vines(on,
          {{0, aside * 0.13f, 0.9f, 0.07f},
           {-0.02f + swing * 0.4f, aside * 0.35f, 0.83f, 0.055f},
           {0.12f + swing, aside * 0.42f, 0.52f, 0.045f},
           {0.3f + swing, aside * 0.34f, 0.36f, 0.022f}},
          2, 0.7f, bark, s.mane);
  }
  // the head, with a dark face and yellow eyes
  on.limb({{0.03f, 0, 1.02f, 0.11f}, {0.06f, 0, 1.12f, 0.115f}}, bark);
  on.limb({{0.11f, 0, 1.13f, 0.08f}, {0.13f, 0, 1.05f, 0.075f}}, dark);
  on.pair({{0.195f, 0.028f, 1.095f, 0.017f}, {0.18f, 0.058f, 1.125f, 0.014f}}, rgb(0xffe030));
  crownOfLeaves(on, s.mane);
}

/// The scaly tail of a merman, with the rays of its fin.
static void fishTail(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  const float aside = 0.07f * b.wave(0);
  const float further = 0.14f * b.wave(-0.2f);
  const Joint fluke{-0.66f, further, 0.2f, 0.032f};
  on.scaly = true;
  on.limb({{0.01f, 0, 0.48f, 0.13f},
           {0.02f, 0, 0.27f, 0.155f},
           {-0.08f, 0, 0.13f, 0.14f},
           {-0.28f, aside, 0.1f, 0.105f},
           {-0.5f, further, 0.08f, 0.062f},
           fluke},
          s.coat.mix(s.mane, 0.4), s.mane);
  on.scaly = false;
  for (int ray = 0; ray < 11; ++ray) {
    const float across = float(ray - 5) / 5;
    on.limb({fluke, {-0.76f - 0.06f * std::abs(across), further + 0.24f * across, 0.32f + 0.06f * std::abs(across), 0.014f}}, s.mane);
  }
}
/// A trident in that hand. lean: how far it leans forward.
static void trident(Sculpture& on, const Joint& hand, float lean) {
  constexpr Colour wood = rgb(0x6c4c30);
  constexpr Colour steel = rgb(0xb8c0c4);
  const auto along = [&](float far, float across, float thick) {
    return Joint{hand.ahead + lean * far, hand.left + across, hand.up + 0.8f * far, thick};
  };
  on.limb({along(-0.6f, 0, 0.018f), along(0.42f, 0, 0.018f)}, wood);
  on.limb({along(0.42f, 0, 0.024f), along(0.7f, 0, 0.006f)}, steel);
  for (const float side : {-1.f, 1.f})
    on.limb({along(0.42f, 0, 0.02f), along(0.46f, 0.09f * side, 0.018f), along(0.64f, 0.1f * side, 0.006f)}, steel);
}
/// A man with a trident from the waist up, in a breastplate of bronze, and a fish below: it glides along on its tail.
void merman(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  constexpr Colour bronze = rgb(0x9c7440);
  const Colour pale = s.coat.mix(rgb(0xd8e4d8), 0.4);
  fishTail(on, b);
  // the breastplate
  on.limb({{0.02f, 0, 0.5f, 0.12f}, {0.03f, 0, 0.66f, 0.125f}, {0.04f, 0, 0.8f, 0.14f}, {0.02f, 0, 0.88f, 0.09f}}, bronze);
  on.pair({{0.1f, 0.06f, 0.79f, 0.075f}, {0.1f, 0.055f, 0.76f, 0.07f}}, bronze.mix(rgb(0xffe0a0), 0.25));
  on.pair({{0.01f, 0.15f, 0.86f, 0.075f}, {0, 0.2f, 0.81f, 0.07f}}, bronze.mix(dark, 0.25));
  // the head, with a pale beard, a crest and fins
  const float head = 1.03f + b.sway;
  on.limb({{0.02f, 0, 0.88f, 0.06f}, {0.04f, 0, head, 0.09f}, {0.07f, 0, head, 0.085f}}, s.coat);
  on.limb({{0.11f, 0, head - 0.05f, 0.05f}, {0.1f, 0, head - 0.09f, 0.03f}}, pale);
  on.pair({{0.13f, 0.035f, head + 0.02f, 0.016f}, {0.135f, 0.035f, head + 0.02f, 0.015f}}, rgb(0xffd040));
  crest(on, {{0.1f, 0, head + 0.03f, 0.07f}, {0, 0, head + 0.04f, 0.07f}, {-0.06f, 0, head - 0.06f, 0.06f}, {-0.05f, 0, 0.86f, 0.06f}},
        s.mane, 16, 0.13f);
  for (int ray = 0; ray < 4; ++ray)
    on.pair({{0.03f, 0.08f, head, 0.014f}, {-0.05f, 0.16f, head + 0.07f - 0.04f * float(ray), 0.006f}}, s.mane);
  // the arms, of which one strikes with the trident
  const float jab = 0.12f * std::max(0.f, b.wave(0));
  const Joint hand{0.26f + jab, -0.22f, 0.68f, 0.042f};
  const Joint fist{0.2f, 0.2f, 0.56f, 0.045f};
  on.limb({{0.01f, -0.2f, 0.8f, 0.06f}, {0.04f + jab * 0.5f, -0.29f, 0.62f, 0.048f}, hand}, s.coat);
  on.limb({{0.01f, 0.2f, 0.8f, 0.06f}, {0, 0.29f, 0.6f, 0.048f}, fist}, s.coat);
  trident(on, hand, 0.6f * (1 - b.fallen));
}

/// A flag. Its cloth hangs high on the pole, so that the names of figures before it don't lie on it.
void flag(Sculpture& on, const Beast& b) {
  const BeastLook& s = b.look;
  on.limb({{0, 0, 0.02f, 0.04f}, {0, 0, 0.7f, 0.032f}, {0, 0, 1.28f, 0.028f}}, rgb(0x8c5c34));  // the pole
  on.limb({{0, 0, 1.29f, 0.045f}, {0, 0, 1.3f, 0.045f}}, s.mane);                               // its knob

  // The cloth consists of upright threads. The border and the disc in its middle lie a little in front of it.
  constexpr int threads = 44;
  constexpr float bottom = 0.8f;
  constexpr float top = 1.24f;
  constexpr float middle = (bottom + top) / 2;
  constexpr float width = 0.62f;
  constexpr float border = 0.03f, discRadius = 0.12f;
  for (int n = 0; n < threads; ++n) {
    const float share = float(n) / threads;  // how far from the pole the thread hangs, as a share of the width
    const float left = 0.04f + width * share;
    const float wave = 0.06f * share * std::sin(10 * share);
    const float sag = 0.5f * wave;
    const auto thread = [&](float from, float to, float inFront, Colour colour) {
      on.limb({{wave + inFront, left, from + sag, 0.018f}, {wave + inFront, left, to + sag, 0.018f}}, colour);
    };
    thread(bottom, top, 0, s.coat);
    thread(bottom, bottom + border, 0.01f, s.mane);
    thread(top - border, top, 0.01f, s.mane);
    const float fromCentre = (share - 0.5f) * width;
    if (std::abs(fromCentre) >= discRadius) continue;
    const float halfHeight = std::sqrt(discRadius * discRadius - fromCentre * fromCentre);
    thread(middle - halfHeight, middle + halfHeight, 0.012f, s.mane);
  }
}
