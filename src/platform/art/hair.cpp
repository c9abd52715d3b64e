#include "platform/art/skin.h"
#include "platform/art/things.h"

/// Makes a painted head fit into this world: binds up its hair, with a man's crown or a woman's pins.
namespace Skin {
using namespace things;
namespace {
void crown(Layers& on, Colour hair) {
  const Point p = on.p;
  const double strands = .5 + .5 * std::sin(p.x * 16 + std::sin(p.y * 5));
  on.put(limb(p, {-1.2f, -.34f}, {1.25f, -.5f}, .055f), brass);
  on.put(oval(p, {0, -.86f}, .52f, .5f), hair.mix(ivory, .1 * strands + .16 * clamp01(-p.x - p.y - 1)));
  static const std::vector<Point> band{{-.58f, -.04f}, {-.44f, -.62f}, {-.2f, -.7f}, {0, -.86f}, {.2f, -.7f}, {.44f, -.62f}, {.58f, -.04f}};
  on.put(polygon(p, band) - .03f, rounded(brass, p.x * 1.2f));
  on.plain(std::abs(polygon(p, band) + .07f) - .018f, brass.mix(dark, .55));
  ball(on, {0, -.36f}, .14f, jade);
  ball(on, {1.27f, -.5f}, .1f, jade);
}
void pins(Layers& on, Colour hair) {
  const Point p = on.p;
  const double strands = .5 + .5 * std::sin(p.x * 14 - p.y * 7);
  for (const Point knot : {Point{-.5f, -.42f}, Point{.5f, -.42f}, Point{0, -.66f}})
    on.put(oval(p, knot, .56f, .52f), hair.mix(ivory, .09 * strands + .14 * clamp01(knot.y - p.y)));
  on.put(limb(p, {-1.3f, -.62f}, {1.2f, -.2f}, .045f), brass);
  constexpr float fifth = 1.257f;  // of a circle, for a flower of five rubies
  for (int k = 0; k < 5; ++k) ball(on, {-.62f + .17f * std::cos(float(k) * fifth), -.5f + .17f * std::sin(float(k) * fifth)}, .13f, ruby);
  ball(on, {-.62f, -.5f}, .09f, brass);
  // a chain that hangs from the pin's end, with jade at the bottom
  for (int k = 0; k < 3; ++k) ball(on, {1.2f, -.1f + .19f * float(k)}, .06f, brass);
  ball(on, {1.2f, -.1f + .19f * 3}, .1f, jade);
}

struct Hair {
  int top, middle;  // its upper edge, and the column in its middle
  Colour colour;
};
/// Looks for the hair from that row on.
Hair findHair(const SDL_Surface& head, int from) {
  constexpr int wide = 50;  // pixels: narrower things aren't hair
  constexpr int deep = 16;  // how many rows of the hair are looked at
  const auto isSolid = [&](int x, int y) { return row(&head, y)[x] >> 24 > 200; };
  const auto widthAt = [&](int y) {
    int n = 0;
    for (int x = 0; x < head.w; ++x) n += isSolid(x, y);
    return n;
  };
  int top = from;
  while (top < head.h / 2 && widthAt(top) < wide) ++top;  // a staff or a sword may reach higher
  int sumOfX = 0, count = 0;                              // of all pixels of the hair
  Colour darkest = ivory;
  for (int y = top; y < top + deep; ++y)
    for (int x = 0; x < head.w; ++x)
      if (isSolid(x, y)) {
        sumOfX += x;
        ++count;
        const Colour c = rgb(row(&head, y)[x] & 0xffffff);
        if (c.r + c.g + c.b < darkest.r + darkest.g + darkest.b) darkest = c;
      }
  const int middle = count ? sumOfX / count : head.w / 2;
  return {top, middle, darkest};
}
}  // namespace

SDL_Surface* bindHair(const SDL_Surface& head, bool woman) {
  constexpr int above = 56;  // room for the crown or the pins
  SDL_Surface* const s = blank(head.w, head.h + above);
  for (int y = 0; y < head.h; ++y) std::copy_n(row(&head, y), head.w, row(s, y + above));
  const auto [top, middle, colour] = findHair(*s, above);

  constexpr float unit = 42;  // pixels for a length of 1 in crown() and pins()
  constexpr int reach = int(1.5f * unit);
  const int origin = top + 10;  // the row where y is 0 in crown() and pins(): they sit a little deep in the hair
  for (int y = 0; y < std::min(s->h, top + int(unit)); ++y)
    for (int x = std::max(0, middle - reach); x < std::min(s->w, middle + reach); ++x) {
      const Point p{(float(x) + .5f - float(middle)) / unit, (float(y) + .5f - float(origin)) / unit};
      Layers on(p, unit);
      if (woman)
        pins(on, colour);
      else
        crown(on, colour);
      if (on.ink.a <= 0) continue;
      std::uint32_t& to = row(s, y)[x];
      const Ink before = rgb(to & 0xffffff).with(double(to >> 24) / 255);
      to = pixel(before.under(on.ink), x, y);
    }
  return s;
}
}  // namespace Skin
