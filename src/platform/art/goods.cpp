#include "platform/art/things.h"

/// What lies in a bag and is given as a prize, in the colour of its kind.
namespace Skin::things {
namespace {
constexpr float pi = 3.14159265f;
constexpr Colour lacquer = rgb(0xa82a20), porcelain = rgb(0xe6ecec), paper = rgb(0xecd9a8), leaf = rgb(0x3f8a42), rice = rgb(0xfaf4e6);

Point from(Point p, Point middle) { return {p.x - middle.x, p.y - middle.y}; }
/// Lit from the upper left, with a spark on it.
void ball(Layers& on, Point at, float r, Colour c) {
  const Point q{(on.p.x - at.x) / r, (on.p.y - at.y) / r};
  const float light = clamp01(1 - std::hypot(q.x + .35f, q.y + .4f) / 1.15f), shade = clamp01(q.x * .45f + q.y * .75f);
  on.put(disc(on.p, at, r), c.mix(ivory, .6 * light * light).mix(dark, .5 * shade));
  on.plain(oval(on.p, {at.x - .36f * r, at.y - .42f * r}, .2f * r, .12f * r), ivory);
}
/// Light around something, strongest in its middle.
void shine(Layers& on, Point at, float r, Colour c, double strength) {
  const float far = std::hypot(on.p.x - at.x, on.p.y - at.y) / r;
  on.ink = on.ink.under(Ink(c).with(float(strength) * std::exp(-far * far * 4.5f) * clamp01((1 - std::hypot(on.p.x, on.p.y)) * 6)));
}
/// A cut stone with so many sides; each of its faces has its own light.
void cutStone(Layers& on, Point at, float r, int sides, Colour c) {
  const Point q = from(on.p, at);
  const float sector = 2 * pi / float(sides), angle = std::atan2(q.y, q.x), face = std::floor(angle / sector + .5f) * sector;
  const float out = std::hypot(q.x, q.y) * std::cos(angle - face), lit = .5f + .5f * std::cos(face + 2.2f);
  on.put(out - r, c.mix(dark, .5 - .5 * lit).mix(ivory, .35 * lit * lit));
  on.plain(out - r * .58f, c.mix(ivory, .2 + .25 * clamp01(-(q.x + q.y) / r)));
  on.plain(path(q, {{-.34f * r, -.1f * r}, {-.1f * r, -.36f * r}}) - .06f * r, ivory);
}
void sparks(Layers& on, int count) {
  constexpr Point places[] = {{.74f, -.72f}, {-.8f, -.5f}, {.82f, .3f}, {-.7f, .66f}};
  for (int k = 0; k < count; ++k) {
    const Point q = from(on.p, places[k]);
    on.plain(std::sqrt(std::abs(q.x)) + std::sqrt(std::abs(q.y)) - .42f, ivory);
  }
}

void gem(Layers& on, const Look& look) {  // each second grade has more faces, from the sixth on it is set in gold
  constexpr int sides[] = {4, 4, 5, 5, 6, 6, 8, 8, 10, 12};
  const float r = .46f + .022f * float(look.grade);
  shine(on, {0, 0}, 1, look.colour, .5);
  if (look.grade >= 6) {
    for (int k = 0; k < 8; ++k) ball(on, {.8f * std::cos(float(k) * pi / 4), .8f * std::sin(float(k) * pi / 4)}, .1f, brass);
    on.put(disc(on.p, {0, 0}, r + .12f), rounded(brass, on.p.y));
  }
  cutStone(on, {0, 0}, r, sides[std::clamp(look.grade, 1, 10) - 1], look.colour);
  sparks(on, (look.grade - 1) / 3);
}
void gems(Layers& on, const Look& look) {  // a heap that grows
  constexpr Point heap[] = {{0, .42f},  {-.46f, .5f},  {.46f, .5f},  {-.24f, .06f}, {.26f, .06f},
                            {0, -.34f}, {-.66f, .12f}, {.68f, .12f}, {-.4f, -.32f}, {.42f, -.34f}};
  shine(on, {0, .2f}, 1.1f, look.colour, .5);
  for (int k = std::clamp(look.grade, 1, 10); k-- > 0;) cutStone(on, heap[k], look.grade < 3 ? .42f : .3f, 6 + k % 2 * 2, look.colour);
}
void pill(Layers& on, const Look& look) {  // in a dish of porcelain
  constexpr Point heap[] = {{0, .02f}, {-.36f, .1f}, {.36f, .1f}, {-.18f, -.3f}, {.2f, -.3f}};
  const int count = std::min(5, (look.grade + 2) / 2);
  shine(on, {0, -.1f}, 1, look.colour, .5);
  on.put(oval(on.p, {0, .34f}, .86f, .24f), porcelain.mix(dark, .35));
  for (int k = count; k-- > 0;) ball(on, count == 1 ? Point{0, -.1f} : heap[k], count == 1 ? .46f : .3f, look.colour);
  on.put(std::max(oval(on.p, {0, .34f}, .86f, .5f), .36f - on.p.y), rounded(porcelain, (on.p.y - .5f) * 2));
  on.plain(std::max(std::abs(oval(on.p, {0, .3f}, .86f, .36f)) - .03f, .4f - on.p.y), look.colour.mix(dark, .2));
}
void vial(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(std::min(oval(p, {0, .3f}, .56f, .58f), block(p, {0, -.36f}, .2f, .3f, .06f)), rounded(porcelain, (p.y - .2f) * .9f));
  on.plain(std::max(oval(p, {0, .3f}, .52f, .54f), std::abs(p.y - .3f) - .26f), look.colour.mix(dark, clamp01(p.x * .5f + .1f)));
  on.plain(std::abs(std::abs(p.y - .3f) - .3f) - .02f + (std::abs(p.x) > .5f ? 1.f : 0.f), brass);
  on.put(block(p, {0, -.64f}, .26f, .09f, .05f), rounded(brass, (p.y + .64f) / .09f));
  on.put(block(p, {0, -.82f}, .16f, .12f, .07f), lacquer);
  on.plain(oval(p, {-.26f, .1f}, .06f, .16f), ivory);
}
void gourd(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(limb(p, {0, -.72f}, {.14f, -.94f}, .07f), leaf);
  ball(on, {0, -.36f}, .34f, look.colour);
  ball(on, {0, .36f}, .54f, look.colour);
  on.put(block(p, {0, -.08f}, .3f, .07f, .05f), lacquer);
  on.put(path(p, {{.24f, -.06f}, {.5f, .14f}, {.46f, .5f}}) - .035f, lacquer);
  on.put(limb(p, {.46f, .5f}, {.44f, .78f}, .07f), ruby);
}
void spirit(Layers& on, const Look& look) {  // a flame that holds a light
  const Point p = on.p;
  shine(on, {0, .1f}, 1.05f, look.colour, .7);
  const auto flame = [&](float size) {
    const float y = (p.y - .3f) / size, bend = .22f * std::sin(y * 2.4f) * size, x = (p.x - bend) / size;
    return (std::hypot(x, std::max(y, 0.f)) - .62f * std::pow(clamp01((y + 1.24f) / 1.24f), 1.3f) + std::max(0.f, -1.16f - y)) * size;
  };
  on.put(flame(1), look.colour.mix(dark, .25));
  on.plain(flame(.72f), look.colour.mix(ivory, .25));
  on.plain(flame(.42f), look.colour.mix(ivory, .8));
  for (const Point spark : {Point{-.6f, -.3f}, Point{.62f, -.1f}, Point{.5f, -.62f}})
    on.plain(disc(p, spark, .06f), look.colour.mix(ivory, .5));
}
void purse(Layers& on, const Look& look) {
  const Point p = on.p, side{std::abs(p.x), p.y};
  const Colour silk = look.colour.mix(dark, .12);
  on.put(std::min(block(p, {0, -.6f}, .3f, .2f, .1f), oval(side, {.3f, -.74f}, .2f, .14f)), rounded(silk, (p.y + .6f) * 2));
  on.put(std::min(oval(p, {0, .28f}, .72f, .58f), block(p, {0, -.1f}, .3f, .3f, .2f)), rounded(silk, (p.y - .2f) * 1.1f));
  for (const float x : {.2f, .44f}) on.plain(path(side, {{x * .5f, -.3f}, {x, .2f}, {x * .9f, .7f}}) - .012f, silk.mix(dark, .4));
  on.put(block(p, {0, -.38f}, .34f, .07f, .05f), rounded(brass, (p.y + .38f) / .07f));
  on.put(disc(p, {0, .3f}, .27f), rounded(brass, (p.y - .3f) / .27f));
  on.plain(block(p, {0, .3f}, .09f, .09f, .01f), silk.mix(dark, .3));
  on.put(path(p, {{.3f, -.36f}, {.52f, -.14f}, {.5f, .1f}}) - .03f, brass);
}
void crystal(Layers& on, const Look& look) {
  struct Column {
    float x, foot, top, half, lean;
  };
  constexpr Column all[] = {
      {-.5f, .62f, -.1f, .2f, -.3f}, {.52f, .62f, .02f, .18f, .32f}, {.24f, .66f, -.5f, .2f, .12f}, {-.14f, .72f, -.84f, .26f, -.06f}};
  shine(on, {0, .1f}, 1.1f, look.colour, .5);
  for (auto& c : all) {
    const float x = on.p.x - c.x - c.lean * (c.foot - on.p.y), tip = (on.p.y - c.top) * .9f;
    const float d = std::max({std::abs(x) - c.half, on.p.y - c.foot, (std::abs(x) - tip) * .7f});
    on.put(d, x < -.2f * c.half ? look.colour.mix(ivory, .45) : x < .45f * c.half ? look.colour : look.colour.mix(dark, .4));
  }
  on.put(oval(on.p, {0, .74f}, .82f, .16f), rgb(0x5a5048));
}
void pearl(Layers& on, const Look& look) {  // on a stand of clouds
  const Point side{std::abs(on.p.x), on.p.y};
  shine(on, {0, -.16f}, 1.1f, look.colour, .75);
  for (const Point c : {Point{.62f, .56f}, Point{.34f, .68f}, Point{0, .74f}})
    on.put(disc(side, c, .2f), rounded(brass, (on.p.y - c.y) / .2f));
  ball(on, {0, -.12f}, .6f, look.colour);
}
void ring(Layers& on, const Look& look) {  // a disc of jade, on a cord
  const Point p{on.p.x, on.p.y - .14f};
  const float r = std::hypot(p.x, p.y), angle = std::atan2(p.y, p.x);
  on.put(limb(on.p, {0, -.96f}, {0, -.3f}, .035f), lacquer);
  on.put(std::abs(r - .46f) - .24f, look.colour.mix(ivory, .3 * clamp01(-(p.x + p.y))).mix(dark, .4 * clamp01(p.x + p.y)));
  on.plain(std::abs(r - .46f - .06f * std::sin(6 * angle)) - .022f, look.colour.mix(ivory, .65));
  for (const float edge : {.25f, .67f}) on.plain(std::abs(r - edge) - .02f, look.colour.mix(dark, .45));
  on.put(block(on.p, {0, -.52f}, .09f, .07f, .04f), brass);
}
void band(Layers& on, const Look& look) {  // for a finger, with a stone
  const Point p = on.p;
  shine(on, {0, -.4f}, .8f, look.colour, .6);
  const float ring = oval(p, {0, .24f}, .62f, .56f);
  on.put(std::abs(ring) - .11f, rounded(brass, (p.y - .24f) * 1.2f).mix(ivory, .4 * clamp01(-p.x - .2f)));
  on.plain(std::abs(ring + .02f) - .018f, brass.mix(dark, .5));
  const Point side{std::abs(p.x), p.y};
  on.put(limb(side, {.34f, -.16f}, {.2f, -.42f}, .08f), brass);
  on.put(disc(p, {0, -.46f}, .38f), rounded(brass, (p.y + .46f) * 2));
  cutStone(on, {0, -.46f}, .3f, 6 + look.which % 3 * 2, look.colour);
}
void ingot(Layers& on, const Look& look) {
  const Point p = on.p, side{std::abs(p.x), p.y};
  static const std::vector<Point> boat{{0, .06f}, {.46f, .04f}, {.92f, -.3f}, {.84f, .24f}, {.5f, .62f}, {0, .66f}};
  on.put(oval(p, {0, -.04f}, .44f, .42f), rounded(look.colour.mix(ivory, .2), p.y * 2));
  on.put(polygon(side, boat) - .04f, rounded(look.colour, (p.y - .3f) * 1.8f));
  on.plain(path(side, {{.1f, .14f}, {.48f, .12f}, {.84f, -.16f}}) - .02f, ivory.mix(look.colour, .3));
}
void seal(Layers& on, const Look& look) {
  const Point p = on.p, side{std::abs(p.x), p.y};
  on.put(path(p, {{0, -.5f}, {.5f, -.36f}, {.62f, -.02f}}) - .035f, ruby);
  on.put(block(p, {0, -.32f}, .26f, .3f, .1f), rounded(look.colour.mix(ivory, .15), (p.y + .3f) * 2));
  on.put(block(p, {0, -.58f}, .34f, .13f, .06f), rounded(look.colour.mix(ivory, .1), (p.y + .58f) * 5));
  on.plain(disc(side, {.14f, -.34f}, .045f), dark);
  on.put(block(p, {0, .04f}, .56f, .14f, .05f), rounded(look.colour, (p.y - .04f) * 3));
  on.put(block(p, {0, .44f}, .68f, .32f, .05f), rounded(look.colour, (p.y - .44f) * 1.4f));
  on.plain(std::max(std::abs(block(p, {0, .42f}, .5f, .18f, .02f)) - .02f, -1.f), brass);
  on.plain(path(side, {{.0f, .3f}, {.3f, .3f}, {.3f, .54f}, {.12f, .54f}, {.12f, .42f}}) - .025f, brass);
  on.put(block(p, {0, .8f}, .7f, .07f, .03f), ruby);
}
void talisman(Layers& on, const Look& look) {  // written with cinnabar on a strip of paper
  const Point p{on.p.x + .08f * std::sin(on.p.y * 3), on.p.y};
  shine(on, {0, 0}, 1.05f, look.colour, .55);
  on.put(block(p, {0, 0}, .42f, .9f, .03f), paper.mix(look.colour, .3).mix(dark, .18 * clamp01(p.x + .3f)));
  const Colour script = look.colour.mix(lacquer, .35).mix(dark, .3);
  on.plain(std::abs(block(p, {0, 0}, .34f, .82f, .02f)) - .014f, script);
  on.plain(disc(p, {0, -.6f}, .1f), script);
  const auto bend = [&](int step) { return .22f * std::sin(float(step * step + look.which * 7)); };  // each has its own letters
  Point last{0, -.48f};
  for (int step = 1; step <= 6; ++step) {
    const Point next{step == 6 ? 0 : bend(step), -.48f + .17f * float(step)};
    on.plain(line(p, last, next) - .035f, script);
    last = next;
  }
  for (const int step : {look.which % 3, 3 + look.which % 4})
    on.plain(line(p, {-.22f, -.36f + .17f * float(step)}, {.22f, -.36f + .17f * float(step)}) - .03f, script);
}
/// A stone with a sign that glows; of nine signs `which`.
void rune(Layers& on, const Look& look) {
  const Point p = on.p;
  static const std::vector<Point> slab{{-.5f, -.82f}, {.34f, -.9f}, {.7f, -.4f}, {.62f, .66f}, {.1f, .9f}, {-.6f, .7f}, {-.74f, -.2f}};
  on.put(polygon(p, slab) - .04f, rgb(0x5c6470).mix(dark, .25 + .2 * std::sin(p.x * 7 + p.y * 4)));
  const float sign = std::min({path(p, {{-.3f, -.46f}, {.3f, -.46f}, {.0f, .0f}, {.32f, .46f}, {-.3f, .46f}}),
                               path(p, {{-.34f, .02f}, {.34f, .02f}}), line(p, {0, -.64f}, {0, -.46f})});
  on.plain(sign - .13f, look.colour.with(.4));
  on.plain(sign - .055f, look.colour.mix(ivory, .45));
}
void token(Layers& on, const Look& look) {
  const Point p = on.p, side{std::abs(p.x), p.y};
  static const std::vector<Point> plate{{0, -.74f}, {.36f, -.56f}, {.44f, -.1f}, {.38f, .42f}, {0, .6f}};
  on.put(limb(p, {0, .56f}, {0, .98f}, .09f), ruby);
  on.put(polygon(side, plate) - .06f, rounded(brass, p.y));
  on.put(polygon(side, plate) + .05f, look.colour.mix(dark, .3));
  on.plain(std::min({path(p, {{-.2f, -.26f}, {0, -.42f}, {.2f, -.26f}}), path(p, {{-.12f, -.1f}, {.14f, -.1f}, {.02f, .26f}}),
                     line(p, {0, .06f}, {-.1f, .2f})}) -
               .04f,
           brass.mix(ivory, .3));
  on.put(std::abs(disc(p, {0, -.84f}, .1f)) - .035f, brass);
}
void medallion(Layers& on, const Look& look) {
  const Point side{std::abs(on.p.x), on.p.y};
  for (const Point leaf : {Point{.62f, .5f}, Point{.78f, .2f}, Point{.8f, -.14f}, Point{.7f, -.46f}})
    on.put(oval(side, leaf, .11f, .2f), rounded(brass, (on.p.y - leaf.y) * 4));
  on.put(disc(on.p, {0, 0}, .58f), rounded(brass, on.p.y * 1.5f));
  on.put(disc(on.p, {0, 0}, .46f), look.colour.mix(dark, .25));
  static const std::vector<Point> star{{0, -.34f}, {.09f, -.12f}, {.33f, -.11f}, {.14f, .05f}, {.21f, .28f}, {0, .15f}};
  on.put(polygon(side, star), ivory.mix(brass, .3));
}
void ticket(Layers& on, const Look& look) {
  const Point p{on.p.x * .97f + on.p.y * .24f, on.p.y * .97f - on.p.x * .24f};
  on.put(notched(p, .86f, .48f, .14f), rounded(look.colour, p.y));
  on.plain(std::abs(notched(p, .74f, .36f, .12f)) - .02f, brass);
  on.put(disc(p, {-.3f, 0}, .2f), brass);
  for (const float y : {-.14f, 0.f, .14f}) on.plain(line(p, {.06f, y}, {.52f, y}) - .03f, ivory);
}
void envelope(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(block(p, {0, 0}, .6f, .86f, .08f), rounded(lacquer.mix(ruby, .4), p.y * .7f));
  on.put(std::max(oval(p, {0, -.72f}, .74f, .44f), std::max(std::abs(p.x) - .6f, -.86f - p.y)), ruby);
  on.plain(std::abs(block(p, {0, .04f}, .5f, .74f, .04f)) - .015f, brass);
  on.put(disc(p, {0, -.26f}, .22f), rounded(brass, (p.y + .26f) * 3));
  cutStone(on, {0, .34f}, .18f + .02f * float(look.grade), 6, look.colour);
}
void egg(Layers& on, const Look& look) {
  const float wide = .58f - .16f * clamp01(-on.p.y), d = oval(on.p, {0, .06f}, wide, .78f);
  shine(on, {0, 0}, 1.1f, look.colour, .6);
  const float shell = .5f + .5f * std::sin(on.p.x * 9 + 2 * std::sin(on.p.y * 6)) * std::sin(on.p.y * 9);
  on.put(d, look.colour.mix(ivory, .35).mix(dark, .45 * clamp01(on.p.x * .6f + on.p.y * .7f)));
  on.plain(std::max(d + .05f, .78f - shell), look.colour.mix(dark, .35));
  on.plain(oval(on.p, {-.2f, -.34f}, .1f, .2f), ivory);
  for (const float x : {-.56f, 0.f, .56f}) on.put(oval(on.p, {x, .8f}, .36f, .14f), rgb(0xb08a4c));
}
void mirror(Layers& on, const Look& look) {
  const Point p{on.p.x, on.p.y + .1f};
  const float r = std::hypot(p.x, p.y);
  on.put(limb(on.p, {0, .6f}, {0, .94f}, .1f), lacquer);
  on.put(r - .8f, rounded(brass, p.y));
  on.plain(std::abs(r - .69f - .03f * std::cos(16 * std::atan2(p.x, p.y))) - .025f, brass.mix(dark, .5));
  on.put(r - .58f, look.colour.mix(ivory, .55 * clamp01(.6f - (p.x + p.y))).mix(dark, .3 * clamp01(p.x + p.y)));
  on.plain(std::max(std::abs(p.x + p.y + .2f) - .07f, r - .5f), ivory.with(.6));
}
/// 0: a great one, 1: a small one with a handle
void bell(Layers& on, const Look& look) {
  const Point p = on.p;
  const float half = .34f + .16f * (p.y + .5f) + .12f * clamp01((p.y - .3f) * 2.5f);
  on.put(look.which ? limb(p, {0, -.94f}, {0, -.5f}, .09f) : std::abs(disc(p, {0, -.7f}, .16f)) - .06f, look.which ? wood : brass);
  on.put(disc(p, {0, .68f}, .13f), brass.mix(dark, .3));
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
  for (const float x : {.18f, .38f, .56f}) on.plain(std::max(std::abs(oval(p, {0, 0}, x, .56f)) - .012f, -9.f), look.colour.mix(dark, .45));
  for (const float y : {-.58f, .58f}) on.put(block(p, {0, y}, .34f, .09f, .04f), rounded(brass, (p.y - y) / .09f));
}
void ribbon(Layers& on, const Look& look) {
  for (int k = 2; k >= 0; --k) {
    const float phase = float(k) * 1.3f, y = .5f * std::sin(on.p.x * 3.2f + phase) * (1 - .2f * float(k)) + .14f * float(k - 1);
    on.put(std::max(std::abs(on.p.y - y) * .62f - .13f, std::abs(on.p.x) - .9f),
           look.colour.mix(ivory, .3 * std::cos(on.p.x * 3.2f + phase)).mix(dark, .14 * k));
  }
}
void fan(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(limb(p, {0, .4f}, {0, .96f}, .07f), wood);
  on.put(oval(p, {0, -.2f}, .72f, .72f) + .05f * std::cos(14 * std::atan2(p.x, -p.y - .3f)),
         look.colour.mix(dark, .2 + .2 * std::sin(9 * std::atan2(p.x, .7f - p.y) * 3)));
  for (int k = -3; k <= 3; ++k)
    on.plain(line(p, {0, .5f}, {.22f * float(k), -.74f + .05f * float(k * k)}) - .015f, look.colour.mix(ivory, .5));
}
/// The stars of the Dipper and its companions; the one `which` is meant shines.
void dipper(Layers& on, const Look& look) {
  constexpr Point stars[] = {{.62f, -.42f}, {.58f, .04f},  {.2f, .12f},  {.14f, -.3f}, {-.2f, -.32f},
                             {-.42f, -.1f}, {-.66f, .08f}, {-.34f, .5f}, {.3f, .58f},  {.04f, -.68f}};
  on.put(disc(on.p, {0, 0}, .94f), rgb(0x1d2a52).mix(dark, .4 * clamp01(on.p.y + .4f)));
  on.plain(std::abs(disc(on.p, {0, 0}, .9f)) - .03f, brass);
  for (size_t k = 0; k + 1 < 7; ++k) on.plain(line(on.p, stars[k], stars[k + 1]) - .018f, look.colour.with(.6));
  on.plain(line(on.p, stars[3], stars[0]) - .018f, look.colour.with(.6));
  for (auto& s : stars) on.plain(disc(on.p, s, .065f), ivory.mix(look.colour, .3));
  const Point own = stars[size_t(std::clamp(look.which, 1, 10) - 1)], q = from(on.p, own);
  shine(on, own, .5f, look.colour, 1);
  on.plain(std::sqrt(std::abs(q.x)) + std::sqrt(std::abs(q.y)) - .62f, ivory);
}
void taiji(Layers& on, const Look& look) {
  const Point p = on.p;
  const float r = std::hypot(p.x, p.y);
  shine(on, {0, 0}, 1.1f, look.colour, .7);
  const bool light = std::hypot(p.x, p.y + .36f) < .36f || (p.x < 0 && std::hypot(p.x, p.y - .36f) >= .36f);
  on.put(r - .78f, brass);
  on.plain(r - .72f, light ? look.colour.mix(ivory, .6) : look.colour.mix(dark, .55));
  on.plain(disc(p, {0, -.36f}, .12f), look.colour.mix(dark, .55));
  on.plain(disc(p, {0, .36f}, .12f), look.colour.mix(ivory, .6));
}
void jar(Layers& on, const Look& look) {  // of wine
  const Point p = on.p;
  on.put(std::min(oval(p, {0, .22f}, .74f, .66f), block(p, {0, -.4f}, .36f, .2f, .06f)), rounded(look.colour.mix(dark, .25), p.y));
  on.put(std::min(oval(p, {0, -.6f}, .46f, .22f), block(p, {0, -.46f}, .4f, .1f, .04f)), lacquer.mix(ruby, .4));
  on.put(block(p, {0, -.36f}, .42f, .045f, .03f), brass);
  on.put((std::abs(p.x) + std::abs(p.y - .24f) - .42f) * .7f, paper);
  on.plain(std::abs(disc(p, {0, .24f}, .13f)) - .035f, lacquer);
}
void banner(Layers& on, const Look& look) {
  const Point p = on.p;
  on.put(limb(p, {-.62f, -.86f}, {-.62f, .94f}, .06f), wood);
  on.put(oval(p, {-.62f, -.9f}, .09f, .1f), brass);
  const float wave = .07f * std::sin(p.x * 5), top = -.72f + wave, foot = .42f + wave + .2f * std::abs(p.x - .1f);
  const float flag = std::max({-.58f - p.x, p.x - .86f, top - p.y, p.y - foot});
  on.put(flag, look.colour.mix(dark, .12 + .2 * std::sin(p.x * 5 + 1)));
  on.plain(std::abs(flag + .08f) - .022f, brass);
  on.put(disc(p, {.12f, -.16f + wave}, .24f), rounded(brass, p.y * 3 + .5f));
  on.plain(path(p, {{.0f, -.24f + wave}, {.24f, -.24f + wave}, {.06f, -.06f + wave}, {.24f, -.04f + wave}}) - .03f, lacquer);
}
/// Food of the festivals. 0: rice in leaves, 1: balls in a bowl, 2: green dumplings
void food(Layers& on, const Look& look) {
  const Point p = on.p;
  if (look.which == 0) {
    static const std::vector<Point> corners{{0, -.74f}, {.82f, .56f}, {.1f, .78f}, {-.82f, .5f}};
    on.put(polygon(p, corners) - .08f, leaf.mix(ivory, .18 * std::sin((p.x + p.y) * 22)).mix(dark, .4 * clamp01(p.x)));
    on.plain(line(p, {0, -.74f}, {.1f, .78f}) - .02f, leaf.mix(dark, .5));
    on.put(path(p, {{-.56f, .14f}, {.06f, .3f}, {.56f, .14f}}) - .045f, paper);
    on.put(path(p, {{-.36f, -.16f}, {.04f, -.04f}, {.34f, -.2f}}) - .04f, paper);
    return;
  }
  constexpr Point balls[] = {{0, -.32f}, {-.4f, -.1f}, {.4f, -.1f}, {0, .06f}};
  const Colour dough = look.which == 1 ? rice : rgb(0x6aa84a);
  if (look.which == 1) on.put(oval(p, {0, .06f}, .86f, .26f), porcelain.mix(dark, .3));
  for (const Point b : balls) ball(on, look.which == 1 ? b : Point{b.x * 1.1f, b.y * 1.3f + .2f}, look.which == 1 ? .28f : .38f, dough);
  if (look.which == 1) {
    on.put(std::max(oval(p, {0, .06f}, .86f, .72f), .1f - p.y), rounded(look.colour.mix(ivory, .15), p.y * 1.2f));
    on.plain(std::max(std::abs(oval(p, {0, .06f}, .8f, .4f)) - .025f, .16f - p.y), ivory);
  }
}
constexpr Thing all[] = {{"gem", gem},
                         {"gems", gems},
                         {"pill", pill},
                         {"vial", vial},
                         {"gourd", gourd},
                         {"spirit", spirit},
                         {"purse", purse},
                         {"crystal", crystal},
                         {"pearl", pearl},
                         {"ring", ring},
                         {"band", band},
                         {"ingot", ingot},
                         {"seal", seal},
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
                         {"egg", egg},
                         {"mirror", mirror},
                         {"bell", bell},
                         {"handbell", bell, 1},
                         {"lantern", lantern},
                         {"ribbon", ribbon},
                         {"fan", fan},
                         {"taiji", taiji},
                         {"jar", jar},
                         {"banner", banner},
                         {"leaf-rice", food},
                         {"dumplings", food, 1},
                         {"green-dumplings", food, 2},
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

std::span<const Thing> goods() { return all; }
}  // namespace Skin::things
