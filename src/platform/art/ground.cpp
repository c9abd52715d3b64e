#include "platform/art/ground.h"

#include "platform/art/shapes.h"

using namespace shapes;

namespace {
struct Colours {
  Colour ground, worn, top, wall;
  float high = 0.7f;  // what stands in the way, in cells: a rock, or undergrowth that is no higher than the ground
};
constexpr Colours looks[] = {
    // by GroundLook
    {rgb(0x66793f), rgb(0x86784c), rgb(0x35492a), rgb(0x2a2b22), 0}, {rgb(0x86734e), rgb(0x93855a), rgb(0x66513a), rgb(0x3a2e22)},
    {rgb(0x6c6a66), rgb(0x7c7466), rgb(0x484b52), rgb(0x2a2b30)},    {rgb(0x8a7d5c), rgb(0x9a8a62), rgb(0x6d5b41), rgb(0x41362a)},
    {rgb(0x8d979e), rgb(0x9fa5a6), rgb(0x6d7f88), rgb(0x3b464d), 0}, {rgb(0x55484a), rgb(0x66514a), rgb(0x37292c), rgb(0x1f1719)},
    {rgb(0x52683a), rgb(0x6a6440), rgb(0x2c3f24), rgb(0x22251c), 0}, {rgb(0x76716a), rgb(0x877c69), rgb(0x52663a), rgb(0x2a2b30), 0},
    {rgb(0x76716a), rgb(0x877c69), rgb(0x52663a), rgb(0x2a2b30), 0},
};
static_assert(std::size(looks) == groundLooks);

float hash(int x, int y) {
  unsigned h = unsigned(x) * 374761393u + unsigned(y) * 668265263u;
  h = (h ^ (h >> 13)) * 1274126177u;
  return float((h ^ (h >> 16)) & 0xffff) / 65535;
}
float smooth(float t) { return t * t * (3 - 2 * t); }
/// Between the values of the four corners.
template <class At> float blend(float x, float y, At at) {
  const float left = std::floor(x), top = std::floor(y), u = smooth(x - left), v = smooth(y - top);
  const int i = int(left), j = int(top);
  const float upper = at(i, j) + (at(i + 1, j) - at(i, j)) * u, lower = at(i, j + 1) + (at(i + 1, j + 1) - at(i, j + 1)) * u;
  return upper + (lower - upper) * v;
}
float noise(float x, float y) { return blend(x, y, hash); }

using enum Growth;
struct Growths {
  Growth tall, low, small;  // on what stands in the way, the last one on the ground
  Colour leaves;
  Growth alone;  // fills a small place by itself
};
constexpr Growths grown[] = {
    // by GroundLook
    {Tree, Bush, Grass, rgb(0x56753f), Hut},        {Rock, Bush, Grass, rgb(0x7d7a48), Hut},
    {Pillar, Rock, Pebbles, rgb(0x7a7e86), Pillar}, {Cactus, Rock, Grass, rgb(0x6f8a4e), Cactus},
    {Fir, Rock, Pebbles, rgb(0x7f9aa0), SnowHut},   {DeadTree, Rock, Pebbles, rgb(0x55403f), DeadTree},
    {Tree, Bush, Bush, rgb(0x4a6a38), Tree},        {Hut, Bush, Pebbles, rgb(0x56753f), Tree},
    {Rock, Bush, Pebbles, rgb(0x56753f), Rock},  // a town that is fought for: nothing hides who fights
};
static_assert(std::size(grown) == groundLooks);
void draw(Layers& on, Growth what, Colour leaves, Colour stone) {
  constexpr Colour wood = rgb(0x4a3a2c);
  const Point p = on.p;
  on.plain(oval(p, {0.05f, 0.86f}, 0.55f, 0.12f), Colour{0, 0, 0, 70});
  switch (what) {
    case Tree:
      on.put(limb(p, {0, 0.85f}, {0, 0.1f}, 0.09f), wood);
      for (const Point at : {Point{-0.4f, 0}, {0.4f, 0.02f}, {0, 0.14f}, {0, -0.42f}}) on.put(disc(p, at, 0.44f), leaves);
      break;
    case Fir:
      on.put(limb(p, {0, 0.85f}, {0, 0.5f}, 0.08f), wood);
      for (const float top : {-0.1f, -0.5f, -0.9f}) {
        const float down = p.y - top, high = 0.75f;
        on.put(std::max(std::abs(p.x) * 0.85f - down * 0.5f * (1 - 0.25f * top), down - high), leaves);
      }
      break;
    case DeadTree:
      on.put(limb(p, {0, 0.85f}, {0.04f, -0.15f}, 0.09f), leaves);
      on.put(limb(p, {0, 0.3f}, {-0.5f, -0.3f}, 0.05f), leaves);
      on.put(limb(p, {0.04f, 0}, {0.5f, -0.55f}, 0.05f), leaves);
      on.put(limb(p, {0.04f, -0.15f}, {-0.14f, -0.85f}, 0.045f), leaves);
      break;
    case Cactus:
      on.put(limb(p, {-0.5f, 0.15f}, {-0.5f, -0.25f}, 0.12f), leaves);
      on.put(limb(p, {0.5f, 0}, {0.5f, -0.4f}, 0.12f), leaves);
      on.put(limb(p, {-0.5f, 0.2f}, {0.5f, 0.05f}, 0.1f), leaves);
      on.put(limb(p, {0, 0.75f}, {0, -0.65f}, 0.17f), leaves);
      break;
    case Pillar:
      on.put(box({p.x, p.y - 0.1f}, 0.2f, 0.7f, 0.05f), leaves);
      on.put(box({p.x, p.y - 0.8f}, 0.34f, 0.1f, 0.04f), leaves);
      on.put(box({p.x, p.y + 0.66f}, 0.34f, 0.1f, 0.04f), leaves);
      break;
    case Rock:
      on.put(oval(p, {0.3f, 0.5f}, 0.5f, 0.36f), stone);
      on.put(oval(p, {-0.18f, 0.34f}, 0.55f, 0.52f), stone);
      break;
    case Bush:
      for (const Point at : {Point{-0.45f, 0.5f}, {0.45f, 0.52f}, {0, 0.35f}}) on.put(disc(p, at, 0.38f), leaves);
      break;
    case Grass:
      for (const float lean : {-0.5f, -0.2f, 0.15f, 0.5f})
        on.put(limb(p, {lean * 0.4f, 0.8f}, {lean, std::abs(lean) - 0.2f}, 0.05f), leaves);
      break;
    case Hut:
    case SnowHut:
      on.put(box({p.x, p.y - 0.35f}, 0.62f, 0.5f, 0.03f), wood);
      on.put(std::max(std::abs(p.x) * 0.7f + std::abs(p.y + 0.1f) - 0.62f, p.y - 0.1f), what == Hut ? rgb(0x7d6a4a) : rgb(0xc4d0d6));
      break;
    case Pebbles:
      on.put(oval(p, {-0.35f, 0.6f}, 0.3f, 0.2f), stone);
      on.put(oval(p, {0.35f, 0.75f}, 0.22f, 0.15f), stone);
      break;
  }
}
GroundArea placeOf(const Grown& g) { return {std::floor(g.footX - g.side / 2), std::floor(g.footY - g.side * 0.93f), g.side, g.side}; }
void stand(SDL_Surface* on, const Grown& thing, const Growths& look, Colour stone) {
  const GroundArea at = placeOf(thing);
  const int left = int(at.x), top = int(at.y), size = int(thing.side);
  for (int j = std::max(0, -top); j < size && top + j < on->h; ++j)
    for (int i = std::max(0, -left); i < size && left + i < on->w; ++i) {
      Layers layers({2 * (float(i) + 0.5f) / thing.side - 1, 2 * (float(j) + 0.5f) / thing.side - 1}, thing.side / 2);
      draw(layers, thing.what, look.leaves, stone);
      if (layers.ink.a <= 0) continue;
      cover(row(on, top + j)[left + i], layers.ink, isTall(thing.what), i, j);
    }
}
bool isPaved(GroundLook look) { return look == GroundLook::Town || look == GroundLook::Siege; }
/// A few cells in one's way with free ground all around: room for one thing.
struct Patch {
  int left, right, top, bottom;
};
std::optional<Patch> patchAt(const Ground& g, int x, int y) {
  constexpr int most = 3;
  Patch p{x, x, y, y};
  if (g.isFree(x, y)) return {};
  while (p.right - p.left < most && !g.isFree(p.left - 1, y)) --p.left;
  while (p.right - p.left < most && !g.isFree(p.right + 1, y)) ++p.right;
  while (p.bottom - p.top < most && !g.isFree(x, p.top - 1)) --p.top;
  while (p.bottom - p.top < most && !g.isFree(x, p.bottom + 1)) ++p.bottom;
  for (int i = p.left - 1; i <= p.right + 1; ++i)
    for (int j = p.top - 1; j <= p.bottom + 1; ++j)
      if (g.isFree(i, j) == (i >= p.left && i <= p.right && j >= p.top && j <= p.bottom)) return {};
  return p;
}
/// Knows what grows or is built on the land.
struct Planting {
  const Ground& g;
  const Growths& look = grown[size_t(g.look)];
  const Colours& colours = looks[size_t(g.look)];
  const bool woods = colours.high == 0;
  const int apart = look.tall == Pillar ? 3 : look.tall == Hut ? 5 : 0;  // of what people have built, in rows
  const bool isWild = woods && !apart;                                   // where it is narrow, a thicket with a few trees
  const float width = float(g.cellWidth), height = float(g.cellHeight);
  // How many of the cells bear which.
  const float tall = g.look == GroundLook::Forest ? 0.75f : woods ? 0.45f : 0.35f;
  const float low = woods ? 0.55f : 0.16f, sparse = 0.3f;
  const float small = isPaved(g.look) ? 0 : look.small == Pebbles ? 0.025f : 0.07f;

  /// Whether nobody can walk there, nor so many cells to both sides and up.
  bool isDeepInside(int x, int y, int reach, int up) const {
    for (int i = -reach; i <= reach; ++i)
      for (int j = -up; j <= 0; ++j)
        if (g.isFree(x + i, y + j)) return false;
    return true;
  }
  Grown inside(const Patch& p, float dice, float other) const {
    const bool roomy = p.right - p.left >= 2 && p.bottom - p.top >= 2;
    const float middle = (float(p.left + p.right + 1) / 2 - float(g.left)) * width;
    return {roomy && dice < 0.7f ? look.alone : look.tall, middle, (float(p.bottom - g.top) + 0.7f) * height, width * (roomy ? 1.5f : 1),
            other};
  }
  std::optional<Grown> at(int x, int y) const {
    const float dice = hash(x * 3 + 1, y * 5 + 2), other = apart ? 0.5f : hash(x * 7 + 5, y * 3 + 1);
    const float footX = (float(x - g.left) + 0.25f + 0.5f * other) * width, footY = float(y - g.top) * height;
    if (const auto patch = patchAt(g, x, y)) {
      if (y == patch->bottom && x == (patch->left + patch->right) / 2) return inside(*patch, dice, other);
    } else if ((apart ? x % apart == 0 && y % apart == 0 : dice < tall) && isDeepInside(x, y, 1, isWild ? 2 : 3))
      return {{look.tall, footX, footY, width * (1.3f + 0.6f * other), dice}};
    else if (isWild && dice < sparse && isDeepInside(x, y, 0, 1))
      return {{look.tall, footX, footY, width * 1.3f, dice}};
    else if (isWild ? !g.isFree(x, y) : dice > 1 - low && isDeepInside(x, y, woods ? 0 : 1, 1))
      return {{look.low, footX, footY + (woods ? height * 0.5f : 0), width * ((woods ? 0.9f : 0.6f) + 0.3f * other), dice}};
    else if (dice > 1 - small && g.isFree(x, y) && g.isFree(x, y + 1))
      return {{look.small, footX, footY + height * 0.7f, width * (0.3f + 0.2f * other), dice}};
    return {};
  }
};
/// A pixel's alpha says how much of it is tall. This takes all of it away.
std::vector<std::uint8_t> takeTall(SDL_Surface* on) {
  std::vector<std::uint8_t> taken;
  taken.reserve(size_t(on->w * on->h));
  for (int y = 0; y < on->h; ++y)
    for (std::uint32_t& pixel : std::span(row(on, y), size_t(on->w))) taken.push_back(std::uint8_t(pixel >> 24)), pixel &= 0xffffff;
  return taken;
}
void addGrowths(SDL_Surface* on, const Ground& g) {
  const Planting planting{g};
  const Colour stone = planting.colours.ground.mix(planting.colours.top, 0.35);
  const int aside = g.pictures ? 4 : 2, above = g.pictures ? 2 : 1, below = g.pictures ? 9 : 4;  // from there something may reach in
  std::vector<std::uint8_t> wanted;
  for (int y = g.top - above; y < g.top + g.rows + below; ++y)
    for (int x = g.left - aside; x < g.left + g.columns + aside; ++x) {
      const auto thing = planting.at(x, y);
      if (!thing) continue;
      const bool isWanted = g.only == Ground::Cell{x, y};
      if (isWanted) takeTall(on);
      if (!g.pictures || !g.pictures->stand(on, *thing)) stand(on, *thing, planting.look, stone);
      if (isWanted) wanted = takeTall(on);
    }
  if (!g.only) return;
  const auto nearer = takeTall(on);
  for (size_t i = 0; i < wanted.size(); ++i)
    row(on, int(i) / on->w)[int(i) % on->w] |= std::uint32_t(wanted[i] * (255 - nearer[i]) / 255) << 24;
}
/// The texture of real ground as light and dark, so that each land keeps its colours.
void addGrain(SDL_Surface* on, const Ground& g) {
  for (int y = 0; y < on->h; ++y)
    for (int x = 0; x < on->w; ++x) {
      std::uint32_t& to = row(on, y)[x];
      to = pixel(Ink(rgb(to & 0xffffff)).lit(g.pictures->light(x + g.left * g.cellWidth, y + g.top * g.cellHeight)), x, y);
    }
}
/// Flagstones, each a little lighter or darker than the next, with dark joints.
float paving(float x, float y) {
  constexpr float wide = 56, tall = 34, joint = 1.6f;
  const float line = std::floor(y / tall), across = x / wide + (int(line) % 2 ? 0.5f : 0), column = std::floor(across);
  const float u = (across - column) * wide, v = y - line * tall, edge = std::min({u, wide - u, v, tall - v});
  return (0.93f + 0.14f * hash(int(column), int(line))) * (0.8f + 0.2f * clamp01(edge / joint));
}
/// The bare land: worn ground, and what stands in the way as walls with a top, or as undergrowth.
class Land {
 public:
  explicit Land(const Ground& g) : g(g) {
    for (int y = -border; y < g.rows + border; ++y)
      for (int x = -border; x < g.columns + border; ++x)
        solid.push_back(g.isFree(g.left + x, g.top + y) || patchAt(g, g.left + x, g.top + y) ? 0.f : 1.f);
  }
  Ink at(float x, float y) const {
    const float worldX = x + float(g.left) * width, worldY = y + float(g.top) * height;
    const float rough = noise(worldX / 34, worldY / 26), fine = noise(worldX / 9, worldY / 7), wide = noise(worldX / 260, worldY / 200);
    const float sway = 0.9f * (noise(worldX / 61 + 9, worldY / 47) - 0.5f), swing = 0.9f * (noise(worldX / 53, worldY / 59 + 7) - 0.5f);
    const auto inside = [&](float down) {  // above 0 in what stands in the way
      const auto corner = [this](int i, int j) { return solid[size_t((j + border) * stride + i + border)]; };
      return blend(x / width - 0.5f + sway, (y + down) / height - 0.5f + swing, corner) - 0.62f + 0.24f * rough;
    };
    const float stones = g.look == GroundLook::Stone || isPaved(g.look) ? paving(worldX, worldY) : 1;
    const Ink ground =
        Ink(colours.ground).mix(colours.worn, clamp01(wide * 1.8f - 0.5f)).lit((0.94f + 0.08f * rough + 0.05f * fine) * stones);
    const float top = inside(high);
    if (high == 0) return ground.mix(colours.top, 0.75f * smooth(clamp01(0.35f + top + 0.3f * (fine - 0.5f))));  // its plants mark the edge
    if (top > 0) {
      const float rim = clamp01(1 - top / 0.16f);
      return Ink(colours.top).lit(0.84f + 0.22f * rough + 0.12f * fine + 0.2f * rim);
    }
    if (const float foot = inside(0); foot > 0) return Ink(colours.wall).lit(1.25f - 0.6f * clamp01(foot / 0.5f) + 0.15f * fine);
    const float shadow = clamp01(inside(-high * 0.6f) / 0.25f + 0.4f);
    return ground.lit(1 - 0.32f * shadow);
  }

 private:
  static constexpr int border = 2;  // outlines reach into the cells beside
  const Ground& g;
  const Colours& colours = looks[size_t(g.look)];
  const float width = float(g.cellWidth), height = float(g.cellHeight), high = height * colours.high;
  const int stride = g.columns + 2 * border;
  std::vector<float> solid;  // 1 where nobody can walk
};
using Picture = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;
Picture stretched(const Picture& from, int width, int height) {
  Picture to(blank(width, height), SDL_FreeSurface);
  SDL_SoftStretchLinear(from.get(), nullptr, to.get(), nullptr);
  return to;
}
}  // namespace

constexpr int large = 24;  // cells: on a smaller map trees would only be dots

SDL_Surface* drawGround(const Ground& g) {
  const Land land(g);
  const auto inkAt = [&](float x, float y) { return land.at(x * 2, y * 2); };  // half as large: quicker, and soft
  const Picture half(paint(g.columns * g.cellWidth / 2, g.rows * g.cellHeight / 2, inkAt), SDL_FreeSurface);
  Picture whole = stretched(half, half->w * 2, half->h * 2);
  if (g.cellWidth >= large && g.pictures) addGrain(whole.get(), g);
  if (g.cellWidth >= large) addGrowths(whole.get(), g);
  if (g.scale != 1) whole = stretched(whole, int(std::lround(float(whole->w) * g.scale)), int(std::lround(float(whole->h) * g.scale)));
  return whole.release();
}
std::vector<Tall> findTall(const Ground& g) {
  std::vector<Tall> all;
  if (g.cellWidth < large) return all;
  const Planting planting{g};
  for (int y = g.top; y < g.top + g.rows; ++y)
    for (int x = g.left; x < g.left + g.columns; ++x) {
      const auto thing = planting.at(x, y);
      if (!thing || !isTall(thing->what)) continue;
      GroundArea at = (g.pictures ? g.pictures->placeOf(*thing) : std::nullopt).value_or(placeOf(*thing));
      at.x += float(g.left * g.cellWidth), at.y += float(g.top * g.cellHeight);
      all.push_back({thing->what, {x, y}, at});
    }
  return all;
}

Colour plainGround(GroundLook look) { return looks[size_t(look)].ground; }
SDL_Surface* drawHerb(int side) {
  constexpr Colour leaves = rgb(0x6fae4a), petals = rgb(0x9fe6f4), heart = rgb(0xf4dc7a);
  return paint(side, side, [&](float x, float y) {
    const Point p{2 * x / float(side) - 1, 2 * y / float(side) - 1};
    Layers on(p, float(side) / 2);
    on.plain(oval(p, {0, 0.84f}, 0.6f, 0.13f), Colour{0, 0, 0, 90});
    for (const Point tip : {Point{-0.75f, 0.35f}, {0.75f, 0.35f}, {-0.45f, 0}, {0.45f, 0}}) on.put(limb(p, {0, 0.8f}, tip, 0.11f), leaves);
    for (const Point flower : {Point{-0.42f, -0.25f}, {0.45f, -0.2f}, {0, -0.6f}}) {
      on.put(limb(p, {0, 0.8f}, flower, 0.04f), leaves);
      for (const Point petal : {Point{-0.15f, 0}, {0.15f, 0}, {0, -0.15f}, {0, 0.15f}})
        on.put(disc(p, {flower.x + petal.x, flower.y + petal.y}, 0.13f), petals);
      on.put(disc(p, flower, 0.09f), heart);
    }
    return on.ink;
  });
}
