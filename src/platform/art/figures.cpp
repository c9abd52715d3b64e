/*
 * Draws small characters and a pair of wings from plain shapes instead of image files: the colour
 * of each picture point is worked out on its own, from distances that are negative inside a shape.
 * drawFigure() turns a pixel into a point from -1 to 1, with y growing downwards, and hands it in
 * a Layers to the function for the figure's Kind. That function puts its shapes down from back to
 * front, so the order of its calls decides what hides what. Poses shift single shapes, but for a
 * dead figure fallen() moves the point itself beforehand. drawWings() stands apart and layers its
 * feathers in the same way.
 */
#include "platform/art/figures.h"

#include "platform/art/shapes.h"

using namespace shapes;

namespace {
constexpr Colour skin = rgb(0xe0bd96), hair = rgb(0x33261f), steel = rgb(0xd3d7de), dark = rgb(0x2b2521), gold = rgb(0xf0cf7e);
constexpr float foot = 0.84f;  // how far below the middle of the picture the feet are

/// How far a figure steps: `length` with its left foot, -length with its right one.
float stepOf(const Figure& f, float length) {
  // The sign alone tells callers which side moves, so one number can drive both legs. Stand,
  // Strike and Dead give 0, which leaves the feet level.
  if (f.pose == Figure::LeftStep) return length;
  return f.pose == Figure::RightStep ? -length : 0;
}
/// What is drawn at this point, instead of p, appears on the left and on the right.
Point onBothSides(Point p) { return {std::abs(p.x), p.y}; }
float skirt(Point p, float top, float bottom, float narrow, float wide) {  // the skirt of a coat, wider below
  // Runs from 0 at the top to 1 at the bottom, so the two must differ. For the coat of person(), y
  // = 0.13 gives 0.5 and a half width of 0.19 + 0.055 = 0.245, before the margin of 0.03 is added.
  const float down = clamp01((p.y - top) / (bottom - top));
  return std::max(std::abs(p.x) - narrow - (wide - narrow) * down, std::max(top - p.y, p.y - bottom)) - 0.03f;
}

void eyes(Layers& on, const Figure& f, Point middle, float apart, float size, Colour colour) {
  if (f.lookY < 0) return;  // the figure turns its back to us
  // Looking sideways moves the pair by half its spacing, so with lookX = 1 the eyes sit at
  // middle.x and middle.x + apart. The std::abs below then lets one distance serve both eyes.
  const float x = on.p.x - middle.x - 0.5f * apart * float(f.lookX);
  on.plain(std::hypot(std::abs(x) - apart / 2, on.p.y - middle.y) - size, colour);
}
void wings(Layers& on, Colour colour) {
  const Point mirrored = onBothSides(on.p);
  const Colour light = colour.mix(Color::WHITE, 0.55);
  // The feathers go from the lowest to the uppermost, each lighter than the one before, so the
  // upper ones overlap the lower ones near the shoulder.
  on.put(limb(mirrored, {0.14f, -0.06f}, {0.66f, 0.22f}, 0.09f), light.mix(colour, 0.4));
  on.put(limb(mirrored, {0.14f, -0.12f}, {0.84f, -0.12f}, 0.1f), light.mix(colour, 0.2));
  on.put(limb(mirrored, {0.14f, -0.18f}, {0.8f, -0.56f}, 0.11f), light);
}
void weapon(Layers& on, const Figure& f) {
  const bool raised = f.pose == Figure::Strike;
  // The raised hand is the same point as `reach` in person() for a Strike; move both together, or
  // the weapon leaves the hand.
  const Point hand = raised ? Point{0.4f, -0.08f} : Point{0.38f, 0.2f};
  const Point tip = raised ? Point{0.9f, -0.5f} : Point{0.52f, -0.66f};
  // The direction from hand to tip, turned by a quarter and cut to 0.16 of its length. At rest
  // (0.14, -0.86) becomes about (-0.138, -0.022), which keeps the crosspiece at right angles to
  // the blade in both positions.
  const Point across{(tip.y - hand.y) * 0.16f, (hand.x - tip.x) * 0.16f};
  on.put(limb(on.p, hand, tip, 0.04f), steel);
  on.put(limb(on.p, {hand.x - across.x, hand.y - across.y}, {hand.x + across.x, hand.y + across.y}, 0.035f), gold);
}
void person(Layers& on, const Figure& f) {
  const float turned = 1 - 0.14f * float(std::abs(f.lookX));
  const float step = stepOf(f, 0.1f);
  // Dividing x by 0.86 makes the body narrower when it looks sideways: an edge at 0.3 shows up at
  // about 0.26. Head, hat, shield and weapon use on.p and keep their width.
  const Point p{on.p.x / turned, on.p.y};
  // Kept as a lambda because it has to run either before or after the body, depending on which way
  // the figure faces.
  const auto drawHeld = [&] {
    if (f.weapon) weapon(on, f);
    if (f.shield) on.put(oval(on.p, {-0.36f, 0.16f}, 0.19f, 0.24f), steel.mix(f.cloth, 0.45));
  };
  const auto drawWings = [&] {
    if (f.wings) wings(on, f.cloth);
  };
  const bool turnsBack = f.lookY < 0;  // then the body hides what the hands hold, and the wings hide the body
  if (turnsBack)
    drawHeld();
  else
    drawWings();

  // legs, coat, belt, arms and head
  on.put(limb(p, {-0.1f, 0.4f}, {-0.12f, foot - 0.07f - std::max(0.f, step)}, 0.075f), dark);
  // Only one foot is lifted at a time: a step of 0.1 raises the foot at -0.12 from 0.77 to 0.67
  // and leaves this one down, and a step of -0.1 does the reverse.
  on.put(limb(p, {0.1f, 0.4f}, {0.12f, foot - 0.07f - std::max(0.f, -step)}, 0.075f), dark);
  on.put(skirt(p, -0.24f, 0.5f, 0.19f, 0.3f), f.cloth);
  on.put(skirt(p, 0.1f, 0.16f, 0.2f, 0.21f), gold.mix(f.cloth, 0.3));
  // The arms swing against each other by the same step as the legs. With a step of 0.1 this hand
  // rises to 0.06 while the other sinks to 0.26, on the side of the lifted foot.
  const Point reach = f.pose == Figure::Strike ? Point{0.4f, -0.08f} : Point{0.36f, 0.16f - step};
  on.put(limb(p, {0.23f, -0.17f}, reach, 0.07f), f.cloth.mix(Color::WHITE, 0.12));
  on.put(limb(p, {-0.23f, -0.17f}, {-0.35f, 0.16f + step}, 0.07f), f.cloth.mix(Color::WHITE, 0.12));
  const Point head{0.02f * float(f.lookX), -0.46f};
  on.put(disc(on.p, head, 0.2f), turnsBack ? hair : skin);
  // A disc slightly larger than the head, cut off below a line at y = -0.54 that drops a little
  // towards the sides, so that the hair frames the face.
  if (!turnsBack) on.put(std::max(disc(on.p, head, 0.215f), on.p.y + 0.54f - 0.06f * std::abs(on.p.x)), hair);
  eyes(on, f, {head.x, head.y + 0.04f}, 0.14f, 0.025f, dark);
  if (f.hat) on.put(std::max(oval(on.p, {head.x, -0.6f}, 0.26f, 0.2f), on.p.y + 0.58f), gold);

  if (turnsBack)
    drawWings();
  else
    drawHeld();
}
void horned(Layers& on, const Figure& f) {
  // The wings come first whichever way it faces, so the body covers their roots from behind as
  // well.
  if (f.wings) wings(on, f.cloth);
  const float step = stepOf(f, 0.07f);
  const Point mirrored = onBothSides(on.p);
  const Colour darker = f.cloth.mix(dark, 0.35);
  // Folding the point would give both legs the same foot, so the sign is taken from the unfolded
  // on.p.x. With a step of 0.07 one foot is at 0.68 and the other at 0.82.
  on.put(limb(mirrored, {0.2f, 0.45f}, {0.24f, foot - 0.09f - (on.p.x > 0 ? step : -step)}, 0.1f), darker);  // legs
  const float swing = f.pose == Figure::Strike && on.p.x > 0 ? -0.5f : 0.f;
  on.put(limb(mirrored, {0.38f, 0.02f}, {0.52f, 0.38f + swing}, 0.1f), darker);                     // arms
  on.put(oval(on.p, {0, 0.18f}, 0.43f, 0.4f), f.cloth);                                             // the body
  if (f.lookY >= 0) on.put(oval(on.p, {0, 0.27f}, 0.24f, 0.24f), f.cloth.mix(Color::WHITE, 0.25));  // its belly
  // Put down before the head, whose disc then covers the roots of the horns.
  on.put(limb(mirrored, {0.17f, -0.5f}, {0.34f, -0.76f}, 0.055f), rgb(0xe6dcc4));                   // horns
  const Point head{0.06f * float(f.lookX), -0.3f};
  on.put(disc(on.p, head, 0.27f), f.cloth.mix(Color::WHITE, 0.08));
  eyes(on, f, {head.x, head.y}, 0.2f, 0.04f, rgb(0xffe28a));
}
void beast(Layers& on, const Figure& f) {
  const float step = stepOf(f, 0.07f);
  const bool isFromSide = f.lookX != 0;
  const float wide = isFromSide ? 1.f : 0.72f;
  // Multiplying x by -1 mirrors the whole beast, so only one direction has to be described. lookX
  // should be -1, 0 or 1, since a larger value would squeeze the figure too.
  const float ahead = isFromSide ? float(f.lookX) : 1.f;
  const Colour darker = f.cloth.mix(dark, 0.35);
  const Point p{on.p.x * ahead, on.p.y};               // from here on, the figure looks to the right
  // The feet stay on the ground and slide: the two legs with negative x move one way while the
  // other two move the opposite way.
  for (const float x : {-0.4f, -0.18f, 0.16f, 0.36f})  // legs
    on.put(limb(p, {x * wide, 0.42f}, {x * wide + (x < 0 ? step : -step), foot - 0.07f}, 0.07f), darker);
  on.put(limb(p, {-0.5f * wide, 0.2f}, {-0.74f * wide, -0.08f}, 0.05f), darker);  // the tail
  on.put(oval(p, {-0.04f, 0.28f}, 0.54f * wide, 0.26f), f.cloth);                 // the body
  const float lunge = f.pose == Figure::Strike ? 0.1f : 0;
  const Point head{(isFromSide ? 0.46f : 0.f) + lunge, (isFromSide ? 0.02f : 0.1f) + lunge};
  // Folded around the middle of the head instead of the picture, so the ears follow the head when
  // it is off centre or lunges.
  const Point mirrored = onBothSides({p.x - head.x, p.y});
  on.put(limb(mirrored, {0.14f, head.y - 0.18f}, {0.19f, head.y - 0.34f}, 0.055f), darker);  // ears
  on.put(disc(p, head, 0.24f), f.cloth.mix(Color::WHITE, 0.1));
  if (f.lookY < 0) return;  // its face is turned away
  on.put(oval(p, {head.x + (isFromSide ? 0.12f : 0), head.y + 0.11f}, 0.12f, 0.08f), f.cloth.mix(Color::WHITE, 0.35));  // the snout
  // eyes
  on.plain(std::hypot(std::abs(p.x - head.x - (isFromSide ? 0.06f : 0)) - 0.09f, p.y - head.y + 0.02f) - 0.032f, dark);
}
void ghost(Layers& on, const Figure& f) {
  const float sway = stepOf(f, 0.05f);
  // The wavy lower edge lies between 0.65 and 0.79, above the ground, so the ghost floats. A step
  // moves the waves by 2 radians, one way or the other.
  const float hem = 0.72f + 0.07f * std::cos(on.p.x * 18 + sway * 40);
  // Slants the ghost: nothing moves at y = -0.5, and the shift grows with the distance from there,
  // to about 0.06 at the hem.
  const Point p{on.p.x - sway * (on.p.y + 0.5f), on.p.y};
  // std::min joins the round head and the skirt, and std::max cuts both off at the hem. The skirt
  // reaches down to 0.9 so that the hem, not its own edge, ends the shape.
  on.put(std::max(std::min(disc(p, {0, -0.2f}, 0.4f), skirt(p, -0.2f, 0.9f, 0.37f, 0.46f)), p.y - hem), f.cloth.mix(Color::WHITE, 0.15));
  eyes(on, f, {0.05f * float(f.lookX), -0.2f}, 0.26f, 0.055f, rgb(0x241c28));
}
void snake(Layers& on, const Figure& f) {
  const float sway = stepOf(f, 0.05f);
  const float ahead = f.lookX ? float(f.lookX) : 1.f;
  const float lunge = f.pose == Figure::Strike ? 0.22f : 0;
  const Point p{on.p.x * ahead, on.p.y};  // from here on, the snake looks to the right
  on.put(limb(p, {-0.3f, 0.76f}, {-0.74f, 0.68f + sway}, 0.05f), f.cloth.mix(dark, 0.2));
  // The coils are stacked from the lowest to the highest in alternating shades; with equal shades
  // they would be harder to tell apart.
  on.put(oval(p, {0, 0.7f}, 0.5f, 0.15f), f.cloth.mix(dark, 0.12));
  on.put(oval(p, {0.02f, 0.53f}, 0.38f, 0.14f), f.cloth);
  on.put(oval(p, {0, 0.38f}, 0.26f, 0.12f), f.cloth.mix(dark, 0.12));
  // The lower end of the neck stays on the coils while its upper end takes the same lunge as the
  // head, which keeps the two joined during a Strike.
  on.put(limb(p, {-0.04f, 0.3f}, {0.06f + lunge, -0.06f}, 0.11f), f.cloth);
  const Point head{0.1f + lunge, -0.14f};
  on.put(oval(p, head, 0.24f, 0.17f), f.cloth.mix(Color::WHITE, 0.1));
  if (f.lookY >= 0) on.plain(std::hypot(std::abs(p.x - head.x - 0.06f) - 0.08f, p.y - head.y + 0.04f) - 0.03f, dark);
}
void bird(Layers& on, const Figure& f) {
  float beat = 0.04f;  // how far its wings are down
  // The step poses are two wing beats here: the tips of the upper wings go from -0.22 at rest down
  // to -0.04 or up to -0.40.
  if (f.pose == Figure::LeftStep) beat = 0.22f;
  if (f.pose == Figure::RightStep) beat = -0.14f;
  const Point mirrored = onBothSides(on.p);
  const Colour darker = f.cloth.mix(dark, 0.3);
  on.put(limb(mirrored, {0.16f, 0.06f}, {0.6f, 0.2f + beat}, 0.09f), darker);
  on.put(limb(mirrored, {0.16f, -0.04f}, {0.86f, -0.26f + beat}, 0.1f), darker);
  on.put(oval(on.p, {0, 0.1f}, 0.24f, 0.3f), f.cloth);
  on.put(limb(mirrored, {0.11f, -0.34f}, {0.18f, -0.52f}, 0.05f), darker);
  const Point head{0.04f * float(f.lookX), -0.22f};
  on.put(disc(on.p, head, 0.2f), f.cloth.mix(Color::WHITE, 0.1));
  eyes(on, f, head, 0.16f, 0.04f, rgb(0xffe28a));
}
void insect(Layers& on, const Figure& f) {
  const Point mirrored = onBothSides(on.p);
  const Colour darker = f.cloth.mix(dark, 0.4);
  const float stride = stepOf(f, 0.06f);
  // Gives the two sides opposite signs. Together with the change of sign for the middle leg, the
  // outer two legs of one side move with the middle leg of the other.
  const float step = on.p.x > 0 ? stride : -stride;
  for (int leg = 0; leg < 3; ++leg) {
    const float stepOfLeg = leg % 2 ? -step : step;  // legs that are opposite or beside each other step in turn
    const Point hip{0.2f, 0.3f + 0.12f * float(leg)};
    const Point knee{0.56f, hip.y - 0.16f};
    const Point claw{0.76f, 0.54f + 0.13f * float(leg) + stepOfLeg};
    on.put(limb(mirrored, hip, knee, 0.045f), darker);
    on.put(limb(mirrored, knee, claw, 0.04f), darker);
  }
  on.put(oval(on.p, {0, 0.36f}, 0.38f, 0.3f), f.cloth);
  if (f.lookY >= 0) on.put(limb(mirrored, {0.08f, 0.62f}, {0.14f, 0.76f}, 0.04f), rgb(0xe6dcc4));  // jaws, seen only from the front
  // Seen from behind, the head sits at the far, upper end of the body; from the front it is lower
  // and nearer to us.
  const Point head{0.05f * float(f.lookX), f.lookY < 0 ? 0.14f : 0.5f};
  on.put(disc(on.p, head, 0.19f), f.cloth.mix(Color::WHITE, 0.1));
  eyes(on, f, head, 0.17f, 0.04f, rgb(0xffe28a));
}
void golem(Layers& on, const Figure& f) {
  const float step = stepOf(f, 0.07f);
  const float raised = f.pose == Figure::Strike && on.p.x > 0 ? 0.4f : 0;
  // Shifts the point instead of the box, since box() takes no position. The mirrored point makes
  // pairs of limbs, on.p single blocks.
  const auto block = [](Point q, float x, float y, float w, float h) { return box({q.x - x, q.y - y}, w, h, 0.05f); };
  const Point mirrored = onBothSides(on.p);
  const Colour stone = f.cloth.mix(rgb(0x9a9488), 0.45);
  const Colour darker = stone.mix(dark, 0.3);
  on.put(block(mirrored, 0.19f, 0.66f - (on.p.x > 0 ? step : -step) / 2, 0.13f, 0.17f), darker);
  on.put(block(mirrored, 0.52f, 0.16f - raised, 0.12f, 0.28f), darker);
  on.put(block(on.p, 0, 0.14f, 0.38f, 0.36f), stone);
  on.put(block(on.p, 0, 0.2f, 0.2f, 0.14f), stone.mix(Color::WHITE, 0.15));
  const Point head{0.04f * float(f.lookX), -0.4f};
  on.put(block(on.p, head.x, head.y, 0.21f, 0.17f), stone.mix(Color::WHITE, 0.08));
  eyes(on, f, head, 0.18f, 0.04f, rgb(0x9fe8ff));
}
/// A dead figure is drawn as a standing one that is turned or pressed flat. This finds the point of the standing figure that belongs to a
/// point of the picture.
Point fallen(Figure::Kind kind, Point at) {
  switch (kind) {
    // A quarter turn that puts the head on the right: the head at (0, -0.46) shows up at (0.58,
    // 0.6) and the feet on the left. The broader kinds below use 0.36 instead of 0.6, which lays
    // them higher so that their side does not sink below the ground.
    case Figure::Person: return {at.y - 0.6f, 0.12f - at.x};
    case Figure::Horned:
    case Figure::Ghost:
    case Figure::Golem: return {at.y - 0.36f, 0.12f - at.x};
    // Halves the height and keeps the feet in place: y = 0.42 in the picture shows what stands at
    // y = 0 in the figure.
    default: return {at.x, foot - 2 * (foot - at.y)};  // the figure sinks down
  }
}
}  // namespace

SDL_Surface* drawFigure(const Figure& f, int side) {
  const float half = float(side) / 2;
  return paint(side, side, [&](float x, float y) {
    const Point at{x / half - 1, y / half - 1};
    const bool lies = f.pose == Figure::Dead;
    // Only the figure gets the moved point. `at` stays as it is, so that the shadow below lies
    // flat on the ground for a dead figure too.
    Layers on(lies ? fallen(f.kind, at) : at, half);
    switch (f.kind) {
      case Figure::Person: person(on, f); break;
      case Figure::Horned: horned(on, f); break;
      case Figure::Beast: beast(on, f); break;
      case Figure::Ghost: ghost(on, f); break;
      case Figure::Snake: snake(on, f); break;
      case Figure::Bird: bird(on, f); break;
      case Figure::Insect: insect(on, f); break;
      case Figure::Golem: golem(on, f); break;
    }
    // The shadow is at its full 0.4 up to 0.375 of the way out and fades to nothing at the edge.
    // Halfway out it is 0.4 * 0.8 = 0.32.
    const float shadow = 0.4f * clamp01(1.6f - 1.6f * std::hypot(at.x / (lies ? 0.8f : 0.5f), (at.y - foot) / 0.11f));
    return Ink(rgb(0)).with(shadow).under(on.ink);
  });
}

/// Feathers in three rows below an arched bone, the long ones behind; the tips are the lightest.
SDL_Surface* drawWings(Colour colour, int side) {
  struct Row {
    int feathers;
    float length, thick, light;
  };
  // The order matters, since later rows cover earlier ones. A row needs at least two feathers,
  // because t divides by their number less one.
  constexpr Row rows[] = {{11, 1, 0.062f, 0.0f}, {9, 0.66f, 0.055f, 0.16f}, {7, 0.36f, 0.05f, 0.34f}};
  constexpr Point shoulder{0.07f, 0.1f};
  constexpr Point wrist{0.46f, -0.56f};
  constexpr Point tip{0.74f, -0.66f};
  const auto boneAt = [&](float t) {  // the bone at t, from the shoulder at 0 to the tip at 1
    // The three weights add up to 1 and make a quadratic Bezier curve, which the wrist only pulls
    // towards itself: at t = 0.5 the bone is at about (0.43, -0.42).
    const float a = (1 - t) * (1 - t);
    const float b = 2 * t * (1 - t);
    const float c = t * t;
    return Point{a * shoulder.x + b * wrist.x + c * tip.x, a * shoulder.y + b * wrist.y + c * tip.y};
  };
  return paint(side, side, [&](float x, float y) {
    const float half = float(side) / 2;
    constexpr float room = 1.68f;  // leaves room for the tips
    // The fold at the middle draws both wings at once. As `room` shrinks the drawing, the scale
    // given to Layers is divided by it as well.
    const Point p{room * std::abs(x / half - 1), room * (y / half - 1) - 0.1f};
    Layers on(p, half / room);
    for (auto& row : rows)
      for (int i = 0; i < row.feathers; ++i) {
        const float t = float(i) / float(row.feathers - 1);
        // With y growing downwards, the feathers fan out from nearly straight down at the shoulder
        // to outwards and slightly up at the tip.
        const float angle = 1.75f - 2.05f * t;
        const float length = row.length * (0.5f + 0.42f * t);
        const Point from = boneAt(t);
        const Point to{from.x + length * std::cos(angle), from.y + length * std::sin(angle)};
        const float along = clamp01(((p.x - from.x) * std::cos(angle) + (p.y - from.y) * std::sin(angle)) / length);
        // A feather widens from 0.75 to 1.1 of its thickness at 0.7 of its length, then narrows to
        // about 0.56 at the end.
        const float thick = row.thick * (0.75f + 0.5f * along) * (1 - 0.55f * std::max(0.f, along - 0.7f) / 0.3f);
        const float distance = line(p, from, to);
        on.put(distance - thick, colour.mix(Color::WHITE, row.light + 0.3f * along));
        on.plain(distance - 0.004f, colour.mix(dark, 0.25).with(0.5));  // the feather's quill
      }
    // Twelve short limbs, each thinner than the last, follow the curve. They come after the
    // feathers to cover their roots.
    for (int i = 0; i < 12; ++i)
      on.put(limb(p, boneAt(float(i) / 12), boneAt(float(i + 1) / 12), 0.045f - 0.002f * float(i)), colour.mix(Color::WHITE, 0.6));
    return on.ink;
  });
}
float downToFace(Figure::Kind kind) {
  // Indexed by the value of Kind, so the order must match the enum and a new Kind needs an entry,
  // or the read goes past the end. A height y in the figure is about (1 + y) / 2 here: the eyes of
  // a Person at -0.42 give 0.29.
  constexpr float down[] = {0.29f, 0.34f, 0.54f, 0.38f, 0.46f, 0.4f, 0.68f, 0.32f};  // for each Kind, a share of the picture's height
  return down[kind];
}
