#include "platform/art/ground.h"

#include <utility>

#include "platform/art/shapes.h"

using namespace shapes;

namespace {
struct Colours {
  Colour ground, worn, top, wall, road, stone, shallow, deep;
  float high;  // the height in cells of the rocks that stand in the way; 0: low undergrowth instead of rocks
};
// clang-format off
constexpr Colours looks[] = {  // for each GroundLook
    // ground       worn           top            wall           road           stone          shallow        deep
    {rgb(0x66793f), rgb(0x86784c), rgb(0x35492a), rgb(0x2a2b22), rgb(0x94835a), rgb(0x77705f), rgb(0x5f8f86), rgb(0x27505e), 0},
    {rgb(0x86734e), rgb(0x93855a), rgb(0x66513a), rgb(0x3a2e22), rgb(0xa8966c), rgb(0x86745a), rgb(0x7c8064), rgb(0x3f4f48), .7f},
    {rgb(0x6c6a66), rgb(0x7c7466), rgb(0x484b52), rgb(0x2a2b30), rgb(0x8e8470), rgb(0x77757a), rgb(0x4d6468), rgb(0x1d2f38), .7f},
    {rgb(0x8a7d5c), rgb(0x9a8a62), rgb(0x6d5b41), rgb(0x41362a), rgb(0xae9c72), rgb(0x8b7a5e), rgb(0x63a8a2), rgb(0x1d5872), .7f},
    {rgb(0x8d979e), rgb(0x9fa5a6), rgb(0x6d7f88), rgb(0x3b464d), rgb(0x8b8880), rgb(0x6d7780), rgb(0x9cc0cc), rgb(0x4f7f98), 0},
    {rgb(0x55484a), rgb(0x66514a), rgb(0x37292c), rgb(0x1f1719), rgb(0x77635a), rgb(0x584a4a), rgb(0xe8842a), rgb(0xa82c10), .7f},
    {rgb(0x52683a), rgb(0x6a6440), rgb(0x2c3f24), rgb(0x22251c), rgb(0x80714a), rgb(0x666452), rgb(0x4a6b58), rgb(0x1a332f), 0},
    {rgb(0x76716a), rgb(0x877c69), rgb(0x52663a), rgb(0x2a2b30), rgb(0x938872), rgb(0x77757a), rgb(0x5f8f86), rgb(0x27505e), 0},
    {rgb(0x76716a), rgb(0x877c69), rgb(0x52663a), rgb(0x2a2b30), rgb(0x938872), rgb(0x77757a), rgb(0x5f8f86), rgb(0x27505e), 0},
};
// clang-format on
static_assert(std::size(looks) == groundLooks);

float hash(int x, int y) {
  unsigned h = unsigned(x) * 374761393u + unsigned(y) * 668265263u;
  h = (h ^ (h >> 13)) * 1274126177u;
  return float((h ^ (h >> 16)) & 0xffff) / 65535;
}
float smooth(float t) { return t * t * (3 - 2 * t); }
/// A value between those of a cell's four corners: the nearer a corner, the more its value counts.
template <class At> float blend(float x, float y, At at) {
  const float left = std::floor(x);
  const float top = std::floor(y);
  const float u = smooth(x - left);
  const float v = smooth(y - top);
  const int i = int(left);
  const int j = int(top);
  const float upper = at(i, j) + (at(i + 1, j) - at(i, j)) * u;
  const float lower = at(i, j + 1) + (at(i + 1, j + 1) - at(i, j + 1)) * u;
  return upper + (lower - upper) * v;
}
float noise(float x, float y) { return blend(x, y, hash); }

using enum LandThing;
struct Growths {
  LandThing tall, low, small;  // tall and low ones grow where nobody can walk, small ones on the open ground
  Colour leaves;
  LandThing alone;  // what stands alone in a small wild place
};
constexpr Growths grown[] = {
    // for each GroundLook
    {Tree, Bush, Grass, rgb(0x56753f), Hut},        {Rock, Bush, Grass, rgb(0x7d7a48), Hut},
    {Pillar, Rock, Pebbles, rgb(0x7a7e86), Pillar}, {Cactus, Rock, Grass, rgb(0x6f8a4e), Cactus},
    {Fir, Rock, Pebbles, rgb(0x7f9aa0), SnowHut},   {DeadTree, Rock, Pebbles, rgb(0x55403f), DeadTree},
    {Tree, Bush, Bush, rgb(0x4a6a38), Tree},        {Hut, Bush, Pebbles, rgb(0x56753f), Tree},
    {Rock, Bush, Pebbles, rgb(0x56753f), Rock},  // a town that is fought for: nothing may hide the fighters
};
static_assert(std::size(grown) == groundLooks);
void drawPost(Layers& on, Colour wood) {
  on.put(box({on.p.x, on.p.y - 0.1f}, 0.2f, 0.8f, 0.1f), wood);
  on.put(oval(on.p, {0, -0.7f}, 0.24f, 0.15f), wood.mix(rgb(0xffffff), 0.25));
}
/// Draws hewn stones that have fallen from a wall. Like the stones in the wall, each has a light top and a dark face.
void drawRubble(Layers& on, Colour stone) {
  struct Block {
    float x, y, wide;
  };
  constexpr Block blocks[] = {
      {0.55f, 0.1f, 0.2f}, {-0.1f, 0.2f, 0.3f}, {-0.62f, 0.42f, 0.22f}, {0.38f, 0.5f, 0.27f}, {-0.15f, 0.74f, 0.2f}};
  for (const auto& [x, y, wide] : blocks) {
    const float lean = 0.5f * (x + 0.1f);
    const float dx = on.p.x - x;
    const float dy = on.p.y - y;
    const float tall = wide * 0.5f;
    const Point at{dx + lean * dy, dy - 0.5f * lean * dx};
    on.plain(box({at.x, at.y - tall}, wide, tall, 0.04f), stone.mix(rgb(0x000000), 0.45));
    on.plain(box(at, wide, tall, 0.04f), stone);
  }
}
/// The colours of the materials that things of a land are made of.
struct Stuff {
  Colour leaves, rock, stone, timber;
};
/// Draws one pixel of a thing.
void draw(Layers& on, LandThing what, const Stuff& of) {
  constexpr Colour wood = rgb(0x4a3a2c);
  const auto& [leaves, rock, stone, timber] = of;  // leaves: also the colour of dead wood, cacti and pillars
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
        const float down = p.y - top;
        const float high = 0.75f;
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
      on.put(oval(p, {0.3f, 0.5f}, 0.5f, 0.36f), rock);
      on.put(oval(p, {-0.18f, 0.34f}, 0.55f, 0.52f), rock);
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
      on.put(oval(p, {-0.35f, 0.6f}, 0.3f, 0.2f), rock);
      on.put(oval(p, {0.35f, 0.75f}, 0.22f, 0.15f), rock);
      break;
    case Post: drawPost(on, timber); break;
    case Rubble: drawRubble(on, stone); break;
  }
}
GroundArea placeOf(const PlacedThing& thing) {
  constexpr float foot = 0.93f;  // how far down in its square a thing touches the ground, as a share of the height
  return {std::floor(thing.footX - thing.side / 2), std::floor(thing.footY - thing.side * foot), thing.side, thing.side};
}
void drawByCode(SDL_Surface* on, const PlacedThing& thing, const Stuff& of) {
  const GroundArea at = placeOf(thing);
  const int left = int(at.x);
  const int top = int(at.y);
  const int size = int(thing.side);
  const float turned = thing.dice < 0.5f ? -1 : 1;
  for (int j = std::max(0, -top); j < size && top + j < on->h; ++j)
    for (int i = std::max(0, -left); i < size && left + i < on->w; ++i) {
      Layers layers({turned * (2 * (float(i) + 0.5f) / thing.side - 1), 2 * (float(j) + 0.5f) / thing.side - 1}, thing.side / 2);
      draw(layers, thing.what, of);
      if (layers.ink.a <= 0) continue;
      cover(row(on, top + j)[left + i], layers.ink, isTall(thing.what), i, j);
    }
}
constexpr int largeCell = 24;  // pixels: where cells are narrower, trees would only be dots, so none grow
bool isPaved(GroundLook look) { return look == GroundLook::Town || look == GroundLook::Siege; }
bool isWild(const Ground& g, int x, int y) { return g.at(x, y) == Terrain::Wild; }
bool isBridge(const Ground& g, int x, int y) { return g.at(x, y) == Terrain::Bridge; }
/// A few wild cells that are surrounded by other ground, with room for one thing.
struct Patch {
  int left, right, top, bottom;
};
/// The patch to which a cell belongs. Nothing if the cell isn't wild, or belongs to a larger wilderness.
std::optional<Patch> patchAt(const Ground& g, int x, int y) {
  constexpr int most = 3;  // from a patch's first cell to its last: it has up to four in each direction
  Patch p{x, x, y, y};
  if (!isWild(g, x, y)) return {};
  while (p.right - p.left < most && isWild(g, p.left - 1, y)) --p.left;
  while (p.right - p.left < most && isWild(g, p.right + 1, y)) ++p.right;
  while (p.bottom - p.top < most && isWild(g, x, p.top - 1)) --p.top;
  while (p.bottom - p.top < most && isWild(g, x, p.bottom + 1)) ++p.bottom;
  for (int i = p.left - 1; i <= p.right + 1; ++i)
    for (int j = p.top - 1; j <= p.bottom + 1; ++j) {
      const bool isInside = i >= p.left && i <= p.right && j >= p.top && j <= p.bottom;
      if (isWild(g, i, j) != isInside) return {};
    }
  return p;
}
/// The colour of bridges: among ashes and in old halls they are dark.
Colour timberOf(const Ground& g) {
  return g.look == GroundLook::Ashes || g.look == GroundLook::Stone ? looks[size_t(g.look)].stone : rgb(0x7a5f40);
}
/// Whether a bridge leads from left to right, judged by which of its sides is longer.
bool leadsSideways(const Ground& g, int column, int row) {
  int left = column;
  int right = column;
  int top = row;
  int bottom = row;
  while (isBridge(g, left, row)) --left;
  while (isBridge(g, right, row)) ++right;
  while (isBridge(g, column, top)) --top;
  while (isBridge(g, column, bottom)) ++bottom;
  return (right - left) * g.cellWidth > (bottom - top) * g.cellHeight;
}
/// How many cells it is from one pillar or house to the next, as they stand in rows; 0 for what grows.
int spacingOf(LandThing what) {
  if (what == Pillar) return 3;
  return what == Hut ? 5 : 0;
}
/// The share of the wild cells on which a tall thing stands, such as a tree or a pillar.
float shareOfTallThings(GroundLook look, bool woods) {
  if (look == GroundLook::Forest) return 0.4f;
  return woods ? 0.45f : 0.35f;
}
/// The share of the open cells with grass, pebbles or the like.
float shareOfSmallThings(GroundLook look, LandThing small) {
  if (isPaved(look)) return 0;
  return small == Pebbles ? 0.025f : 0.07f;
}
/// Decides what grows or is built on the land.
struct Planting {
  const Ground& g;
  const Growths& look = grown[size_t(g.look)];
  const Colours& colours = looks[size_t(g.look)];
  const bool woods = colours.high == 0;      // wild cells are woods; otherwise they are rocks
  const int spacing = spacingOf(look.tall);  // 0: tall things don't stand in rows
  const bool isThicket = woods && !spacing;  // where woods are narrow, they are a thicket with a few trees
  const float width = float(g.cellWidth), height = float(g.cellHeight);
  const float shareOfTall = shareOfTallThings(g.look, woods), shareOfLow = woods ? 0.55f : 0.16f;  // of the wild cells
  const float shareOfSmall = shareOfSmallThings(g.look, look.small);                               // of the open cells
  const float sparse = 0.3f;  // the share of a thicket's cells on which a tree stands

  /// Whether a cell is wild, and all others up to `reach` cells beside it and `up` cells above it.
  bool isDeepInside(int x, int y, int reach, int up) const {
    for (int i = -reach; i <= reach; ++i)
      for (int j = -up; j <= 0; ++j)
        if (!isWild(g, x + i, y + j)) return false;
    return true;
  }
  PlacedThing growthOn(const Patch& p, float dice, float otherDice) const {
    const bool isRoomy = p.right - p.left >= 2 && p.bottom - p.top >= 2;
    return {.what = isRoomy && dice < 0.7f ? look.alone : look.tall,
            .footX = (float(p.left + p.right + 1) / 2 - float(g.left)) * width,
            .footY = (float(p.bottom - g.top) + 0.7f) * height,
            .side = width * (isRoomy ? 1.5f : 1),
            .dice = otherDice};
  }
  /// Broken stones at the foot of a wall's ends.
  std::optional<PlacedThing> rubble(int x, int y, float dice) const {
    constexpr int thick = 3;
    const auto goesOn = [&](int dx, int dy) { return g.at(x + dx, y + dy) == Terrain::Wall; };
    const bool endsRight = !goesOn(1, 0);
    const bool endsLeft = !goesOn(-1, 0);
    const bool isFoot = !goesOn(0, 1);
    if (!isFoot || (!endsRight && !endsLeft)) return {};
    const int aside = endsRight ? 1 : -1;
    const bool isCorner = goesOn(-thick * aside, 0) && goesOn(0, -thick);  // where two walls meet, nothing has broken off
    if (isCorner) return {};
    const float footX = float(x - g.left) + 0.5f + 0.5f * float(aside);
    const float footY = float(y - g.top) + 1.2f;
    return {{Rubble, footX * width, footY * height, width * (0.8f + 0.5f * dice), dice}};
  }
  /// Posts at the corners of a bridge, and some along its sides.
  std::optional<PlacedThing> post(int x, int y, float dice) const {
    constexpr int apart = 3;  // cells from one post along the side to the next
    const bool isSideways = leadsSideways(g, x, y);
    const int aside = !isBridge(g, x + 1, y) - !isBridge(g, x - 1, y);  // 1 at the right edge of the bridge, -1 at the left one
    const int down = !isBridge(g, x, y + 1) - !isBridge(g, x, y - 1);   // 1 at the lower edge of the bridge, -1 at the upper one
    const auto goesOn = [&](int far) { return isSideways ? isBridge(g, x + far, y) : isBridge(g, x, y + far); };
    const bool isCorner = aside && down;
    const bool isAtSide = isSideways ? down != 0 : aside != 0;
    const bool isFarFromCorners = goesOn(2) && goesOn(-2);
    const bool isBetweenCorners = isAtSide && isFarFromCorners && (isSideways ? x : y) % apart == 0;
    if (!isCorner && !isBetweenCorners) return {};
    const float footX = float(x - g.left) + 0.5f + 0.42f * float(aside);
    const float footY = float(y - g.top) + 0.64f + 0.52f * float(down);
    return {{Post, footX * width, footY * height, width * 0.75f, dice}};
  }
  // Whether a thing of that kind grows or is built in a cell. Tall things need the most room around them.
  bool hasTallThing(int x, int y, float dice) const {
    const bool isItsTurn = spacing ? x % spacing == 0 && y % spacing == 0 : dice < shareOfTall;
    return isItsTurn && isDeepInside(x, y, 1, isThicket ? 2 : 3);
  }
  bool hasTreeOfThicket(int x, int y, float dice) const { return isThicket && dice < sparse && isDeepInside(x, y, 0, 1); }
  bool hasLowThing(int x, int y, float dice) const {
    if (isThicket) return isWild(g, x, y);
    const int reach = woods ? 0 : 1;  // among rocks, low things need room at their sides, too
    const int up = 1;
    return dice > 1 - shareOfLow && isDeepInside(x, y, reach, up);
  }
  bool hasSmallThing(int x, int y, float dice) const {
    // The thing stands near the lower edge of its cell. If there were water in the cell below, its bank could reach up to the thing.
    const bool hasRoom = g.at(x, y) == Terrain::Open && g.at(x, y + 1) == Terrain::Open;
    return dice > 1 - shareOfSmall && hasRoom;
  }
  /// The thing that grows or is built in a cell, if there is one.
  std::optional<PlacedThing> at(int x, int y) const {
    const float dice = hash(x * 3 + 1, y * 5 + 2);                        // from 0 to 1, by chance
    const float otherDice = spacing ? 0.5f : hash(x * 7 + 5, y * 3 + 1);  // what is built in rows stands in the middle of its cell
    const float footX = (float(x - g.left) + 0.25f + 0.5f * otherDice) * width;
    const float footY = float(y - g.top) * height;
    if (g.at(x, y) == Terrain::Wall) return rubble(x, y, dice);
    if (g.at(x, y) == Terrain::Bridge) return post(x, y, dice);
    if (const auto patch = patchAt(g, x, y)) {
      const bool isItsFoot = y == patch->bottom && x == (patch->left + patch->right) / 2;  // the only cell of the patch with a thing
      if (!isItsFoot) return {};
      return growthOn(*patch, dice, otherDice);
    }
    // down: how far below the cell's upper edge the thing stands, in cells; size: its width, in cells
    const auto put = [&](LandThing what, float down, float size) {
      return std::optional(PlacedThing{what, footX, footY + height * down, width * size, dice});
    };
    if (hasTallThing(x, y, dice)) return put(look.tall, 0, 1.3f + 0.6f * otherDice);
    if (hasTreeOfThicket(x, y, dice)) return put(look.tall, 0, 1.3f);
    if (hasLowThing(x, y, dice)) return put(look.low, woods ? 0.5f : 0, (woods ? 0.9f : 0.6f) + 0.3f * otherDice);
    if (hasSmallThing(x, y, dice)) return put(look.small, 0.7f, 0.3f + 0.2f * otherDice);
    return {};
  }
};
/// A pixel's alpha says how much of it belongs to tall things. This sets all of them to 0, and returns what they were.
std::vector<std::uint8_t> takeAlpha(SDL_Surface* on) {
  std::vector<std::uint8_t> taken;
  taken.reserve(size_t(on->w * on->h));
  for (int y = 0; y < on->h; ++y)
    for (std::uint32_t& pixel : std::span(row(on, y), size_t(on->w))) {
      taken.push_back(std::uint8_t(pixel >> 24));
      pixel &= 0xffffff;
    }
  return taken;
}
/// Makes the picture's alpha say what is seen of one thing. `thing` is that thing's own alpha. Until now, the picture has the alpha of all
/// nearer things, which hide parts of it.
void leaveVisiblePart(SDL_Surface* on, std::span<const std::uint8_t> thing) {
  const auto nearer = takeAlpha(on);
  for (size_t i = 0; i < thing.size(); ++i)
    row(on, int(i) / on->w)[int(i) % on->w] |= std::uint32_t(thing[i] * (255 - nearer[i]) / 255) << 24;
}
/// Draws all things of the ground. If g.only is set, the picture's alpha then shows what is seen of the thing in that cell.
void addGrowths(SDL_Surface* on, const Ground& g) {
  const Planting planting{g};
  const Colours& colours = planting.colours;
  const Stuff stuff{
      .leaves = planting.look.leaves, .rock = colours.ground.mix(colours.top, 0.35), .stone = colours.stone, .timber = timberOf(g)};
  // How far outside of the picture there are cells whose things may reach into it. Fetched pictures reach farther than drawn ones.
  const int aside = g.pictures ? 4 : 2;
  const int above = g.pictures ? 2 : 1;
  const int below = g.pictures ? 9 : 4;
  const auto draw = [&](const PlacedThing& thing) {
    const bool hasPicture = g.pictures && g.pictures->drawThing(on, thing);
    if (!hasPicture) drawByCode(on, thing, stuff);
  };
  std::vector<std::uint8_t> wanted;  // the alpha of the thing in the cell g.only
  for (int y = g.top - above; y < g.top + g.rows + below; ++y)
    for (int x = g.left - aside; x < g.left + g.columns + aside; ++x) {
      const auto thing = planting.at(x, y);
      if (!thing) continue;
      const bool isWanted = g.only == Ground::Cell{x, y};
      if (!isWanted) {
        draw(*thing);
        continue;
      }
      takeAlpha(on);  // forgets the things behind the wanted one
      draw(*thing);
      wanted = takeAlpha(on);
    }
  if (g.only) leaveVisiblePart(on, wanted);
}
/// Adds the texture of painted ground, but only as light and dark, so that each land keeps its colours. It takes a picture whose alpha says
/// how much of each pixel is earth, and leaves it opaque.
void addGrain(SDL_Surface* on, const Ground& g) {
  for (int y = 0; y < on->h; ++y)
    for (int x = 0; x < on->w; ++x) {
      std::uint32_t& to = row(on, y)[x];
      const float grain = g.pictures->light(x + g.left * g.cellWidth, y + g.top * g.cellHeight) - 1;
      const float earth = float(to >> 24) / 255;
      to = pixel(Ink(rgb(to & 0xffffff)).lit(1 + grain * earth), x, y);
    }
}
/// The stone at a place of a wall or a pavement. Stones lie in rows, of which every second one is shifted by half a stone, and some are a
/// little lighter than others.
struct Stone {
  Stone(float x, float y, float wide, float tall) {
    const float line = std::floor(y / tall);
    const float across = x / wide + (int(line) % 2 ? 0.5f : 0);
    const float column = std::floor(across);
    const float u = (across - column) * wide;
    const float v = y - line * tall;
    toMiddle = {wide / 2 - u, tall / 2 - v};
    edge = std::min({u, wide - u, v, tall - v});
    tone = hash(int(column), int(line));
  }
  Point toMiddle;
  float edge;  // how far it is to a joint
  float tone;  // how light the stone is, from 0 to 1
};
float paving(float x, float y) {
  const Stone flag(x, y, 56, 34);
  return (0.93f + 0.14f * flag.tone) * (0.8f + 0.2f * clamp01(flag.edge / 1.6f));
}
/// The bare land: worn ground and roads, water with its shores, and what stands in the way as walls with a top, or as undergrowth.
class Land {
 public:
  explicit Land(const Ground& g) : g(g) {
    for (int y = -border; y < g.rows + border; ++y)
      for (int x = -border; x < g.columns + border; ++x) {
        const int column = g.left + x;
        const int row = g.top + y;
        const Terrain c = g.at(column, row);
        wild.add(c == Terrain::Wild && !patchAt(g, column, row));
        road.add(c == Terrain::Road || isLanding(column, row, Where::AtBridgeEnds));  // roads run on over the ends of bridges
        cliff.add(c == Terrain::Cliff);
        wall.add(c == Terrain::Wall);
        bridge.add(c == Terrain::Bridge);
        sidewaysBridge.add(c == Terrain::Bridge && leadsSideways(g, column, row));
        const bool isBridgeOverWater = c == Terrain::Bridge && !isLanding(column, row, Where::Anywhere);
        water.add(c == Terrain::Water || isBridgeOverWater);
        deep.add(c == Terrain::Water || c == Terrain::Cliff || c == Terrain::Wall ? depthAt(column, row) : 0);
      }
  }
  /// The colour of a pixel. Its alpha says how much of it is earth.
  Ink at(float x, float y) const {
    const Place p{x, y, x + float(g.left) * width, y + float(g.top) * height};
    if (const auto built = masonry(p)) return *built;
    const float inWater = water.any ? inside(water, p, 0) : -1;  // above 0 in the water; on land, the lower the farther the water is
    if (isIn(bridge, x, y)) return planks(p, inWater);
    const bool isFrontOfBridge = isIn(sidewaysBridge, x, y - height * 0.16f);
    if (isFrontOfBridge) return Ink(timberOf(g)).lit(0.4f).with(0.3f);
    // Shadows fall downwards and to the right, so the wall or the bridge that throws one is found above or to the left.
    const bool isInShadowOfWall = wall.any && (inWall(x, y - rampart * 0.5f) > 0 || inWall(x - rampart * 0.4f, y - 4) > 0);
    const float shade = isInShadowOfWall ? 0.68f : 1;
    if (inWater <= 0) return dry(p, inWater).lit(shade);
    const bool isInShadowOfBridge = isIn(bridge, x, y - height * 0.5f);
    return wet(p, inWater).lit(isInShadowOfBridge ? 0.55f : shade);
  }

 private:
  struct Place {
    float x, y, worldX, worldY;
    // Random numbers that change slowly from place to place: two from 0 to 1, and how far outlines are moved there, in cells.
    float rough = noise(worldX / 34, worldY / 26), fine = noise(worldX / 9, worldY / 7);
    float sway = 0.9f * (noise(worldX / 61 + 9, worldY / 47) - 0.5f), swing = 0.9f * (noise(worldX / 53, worldY / 59 + 7) - 0.5f);
  };
  struct Field {  // a number from 0 to 1 for each cell, such as 1 for all cells with water
    std::vector<float> cells;
    bool any = false;
    void add(float value) {
      cells.push_back(value);
      any |= value > 0;
    }
  };
  /// Returns a function that returns the field's number for a cell.
  auto valuesOf(const Field& field) const {
    return [this, &field](int i, int j) { return field.cells[size_t((j + border) * stride + i + border)]; };
  }
  enum class Where { Anywhere, AtBridgeEnds };
  /// Whether a bridge meets the ground at this cell, be it the bridge's last cell or the first one beside it. A bridge also meets the
  /// ground at its sides, but only its ends count with AtBridgeEnds.
  bool isLanding(int x, int y, Where where) const {
    const bool onBridge = isBridge(g, x, y);
    const auto isLandingTowards = [&](int dx, int dy) {
      const int i = x + dx;
      const int j = y + dy;
      const bool leadsOntoOrOffBridge = isBridge(g, i, j) != onBridge;
      if (!g.isFree(i, j) || !leadsOntoOrOffBridge) return false;
      if (where == Where::Anywhere) return true;
      const bool isSidewaysBridge = onBridge ? leadsSideways(g, x, y) : leadsSideways(g, i, j);
      const bool isStepSideways = dx != 0;
      return isStepSideways == isSidewaysBridge;  // such a step leads over the bridge's end, any other over its side
    };
    if (!g.isFree(x, y)) return false;
    return isLandingTowards(-1, 0) || isLandingTowards(1, 0) || isLandingTowards(0, -1) || isLandingTowards(0, 1);
  }
  /// How deep a cell lies in ground of its kind: 0 at the edge, 1 at four cells from it or more.
  float depthAt(int column, int row) const {
    constexpr int most = 4;
    const auto isSame = [&](int x, int y) { return g.at(x, y) == g.at(column, row) || g.at(x, y) == Terrain::Bridge; };
    const auto isSameAround = [&](int far) {  // slantwise, the ground may change one cell earlier
      const int slant = far - 1;
      for (const int side : {-1, 1}) {
        if (!isSame(column + side * far, row) || !isSame(column, row + side * far)) return false;
        if (!isSame(column + side * slant, row - slant) || !isSame(column + side * slant, row + slant)) return false;
      }
      return true;
    };
    int far = 0;
    while (far < most && isSameAround(far + 1)) ++far;
    return float(far) / most;
  }
  float depth(const Place& p) const { return blend(p.x / width - 0.5f + p.sway, p.y / height - 0.5f + p.swing, valuesOf(deep)); }
  /// Above 0 inside the ground that `field` describes. What counts is the point `down` pixels below the place.
  float inside(const Field& field, const Place& p, float down) const {
    constexpr float atOutline = 0.62f, frayed = 0.24f;  // the field's value at the outline, and by how much less it may be on rough ground
    return blend(p.x / width - 0.5f + p.sway, (p.y + down) / height - 0.5f + p.swing, valuesOf(field)) - atOutline + frayed * p.rough;
  }
  bool isIn(const Field& field, float x, float y) const {
    return field.any && valuesOf(field)(int(std::floor(x / width)), int(std::floor(y / height))) > 0;
  }
  /// Open ground: earth, roads and shores.
  Ink earth(const Place& p, float inWater) const {
    const float wide = noise(p.worldX / 260, p.worldY / 200);
    const float stones = g.look == GroundLook::Stone || isPaved(g.look) ? paving(p.worldX, p.worldY) : 1;
    Ink ground = Ink(colours.ground).mix(colours.worn, clamp01(wide * 1.8f - 0.5f));
    if (road.any) ground = ground.mix(colours.road, 0.85f * smooth(clamp01(0.5f + 2.2f * inside(road, p, 0))));
    ground = ground.lit((0.94f + 0.08f * p.rough + 0.05f * p.fine) * stones);
    return inWater > -0.4f ? shore(ground, 1 + inWater / 0.4f) : ground;
  }
  /// Ground that isn't under water: cliffs, and open ground in their shadow. On wild ground, some lands have rocks, the others undergrowth.
  Ink dry(const Place& p, float inWater) const {
    if (cliff.any && inside(cliff, p, 0) > 0) return cliffFace(p);
    const bool hasRocks = rockHeight > 0;
    if (const auto rock = hasRocks ? rocks(p) : std::nullopt) return *rock;
    Ink ground = earth(p, inWater);
    if (cliff.any) ground = ground.lit(1 - 0.4f * clamp01(inside(cliff, p, -height * 0.6f) / 0.25f + 0.4f));
    return hasRocks ? inShadowOfRocks(ground, p) : withUndergrowth(ground, p);
  }
  /// The upper or the front side of rocks; nothing beside them.
  std::optional<Ink> rocks(const Place& p) const {
    const float top = inside(wild, p, rockHeight);  // above 0 on the upper side
    if (top > 0) {
      const float rim = clamp01(1 - top / 0.16f);
      return Ink(colours.top).lit(0.84f + 0.22f * p.rough + 0.12f * p.fine + 0.2f * rim);
    }
    const float front = inside(wild, p, 0);  // above 0 on the front side
    if (front > 0) return Ink(colours.wall).lit(1.25f - 0.6f * clamp01(front / 0.5f) + 0.15f * p.fine);
    return {};
  }
  Ink inShadowOfRocks(const Ink& ground, const Place& p) const {
    return ground.lit(1 - 0.32f * clamp01(inside(wild, p, -rockHeight * 0.6f) / 0.25f + 0.4f));
  }
  Ink withUndergrowth(const Ink& ground, const Place& p) const {
    return ground.mix(colours.top, 0.75f * smooth(clamp01(0.35f + inside(wild, p, 0) + 0.3f * (p.fine - 0.5f))));
  }
  /// Ground beside water or lava. `near` is 1 at the edge of the water.
  Ink shore(const Ink& ground, float near) const {
    if (isLava) return ground.mix(colours.deep, 0.55f * near * near);  // the ground glows
    const bool isBeach = g.look == GroundLook::Sand;
    if (!isBeach) return ground.mix(colours.wall, 0.4f * near * near);   // wet ground is nearly as dark as rocks
    const Ink drySand = ground.mix(colours.road, clamp01(near * 1.5f));  // as light as a road
    return drySand.lit(1 - 0.22f * smooth(clamp01(near * 3 - 2)));       // the last part before the water is wet, and so darker
  }
  // drift: a random number that changes slowly from place to place, and bends the patterns on lava, ice and water
  Ink lava(const Place& p, float drift) const {
    const float crust = noise(p.worldX / 46 + 2 * drift, p.worldY / 30);
    const float vein = 1 - clamp01(std::abs(crust - 0.5f) * 5);
    return Ink(colours.wall).mix(colours.deep, 0.35f + 0.5f * p.rough).mix(colours.shallow, vein * (0.5f + 0.5f * p.fine));
  }
  /// Ice with cracks, white along the shore.
  Ink frozen(const Ink& water, const Place& p, float inWater, float drift) const {
    const float crack = clamp01(1 - std::abs(noise(p.worldX / 70 + 3 * drift, p.worldY / 50) - 0.5f) * 40);
    return water.lit(0.95f + 0.1f * p.rough).mix(rgb(0xe4f0f4), 0.5f * crack + 0.5f * clamp01(1 - inWater / 0.1f));
  }
  /// Water with crests of waves, and foam along the shore.
  Ink moving(const Ink& water, const Place& p, float inWater, float drift) const {
    const float crest = clamp01((noise(p.worldX / 44 + 4 * drift, p.worldY / 7) - 0.72f) * 4);
    const float foam = g.look == GroundLook::Sand ? clamp01(1 - std::abs(inWater - 0.05f) / 0.05f) : 0.35f * clamp01(1 - inWater / 0.06f);
    return water.lit(0.94f + 0.1f * p.rough).mix(rgb(0xdcecec), 0.22f * crest + 0.6f * foam);
  }
  /// Water, ice or lava, and the bank above it. As in at(), the alpha says how much of the pixel is earth.
  Ink wet(const Place& p, float inWater) const {
    const float bank = g.look == GroundLook::Sand ? 0 : height * 0.4f;  // how much of the bank is seen, as the water lies lower
    const bool isOnBank = bank > 0 && inside(water, p, -bank) <= 0;
    const float earthOfBank = isLava ? 0.3f : 1;
    constexpr float noEarth = 0;
    if (isOnBank) return Ink(colours.wall).lit(1.1f + 0.5f * p.fine).with(earthOfBank);
    const float drift = noise(p.worldX / 90 + 3, p.worldY / 60);
    if (isLava) return lava(p, drift).with(noEarth);
    const Ink plain = Ink(colours.shallow).mix(colours.deep, clamp01(1.1f * depth(p) + 0.25f * (drift - 0.3f)));
    const bool isFrozen = g.look == GroundLook::Snow;
    return (isFrozen ? frozen(plain, p, inWater, drift) : moving(plain, p, inWater, drift)).with(noEarth);
  }
  /// The face of a cliff: blocks of many sizes, a light edge where the higher ground ends, and the dark inside of the mountain.
  Ink cliffFace(const Place& p) const {
    constexpr float edgeWidth = 7;                               // in pixels
    const bool isLightEdge = inside(cliff, p, -edgeWidth) <= 0;  // the higher ground is only that far above this place
    if (isLightEdge) return Ink(colours.stone).lit(1.35f + 0.2f * p.fine).with(0.6f);
    const float x = p.worldX / 30 + p.sway;
    const float y = p.worldY / 40 + p.swing;
    // Each block lies around a point of its own. Between two blocks, where both points are equally near, is a crack.
    float nearest = beyondAll;
    float second = beyondAll;
    float tone = 0;
    for (int j = int(std::floor(y)) - 1, last = j + 2; j <= last; ++j)
      for (int i = int(std::floor(x)) - 1, end = i + 2; i <= end; ++i) {
        const float far = length(x - float(i) - hash(i, j), y - float(j) - hash(j + 7, i));
        if (far < nearest) {
          second = std::exchange(nearest, far);
          tone = hash(i + 3, j + 5);
        } else {
          second = std::min(second, far);
        }
      }
    const float crack = clamp01((second - nearest) / 0.12f);
    const float light = y - std::floor(y);
    return Ink(colours.stone)
        .mix(colours.wall, 0.55f * tone + 0.1f * light)
        .lit((0.55f + 0.45f * crack) * (0.85f + 0.2f * p.fine) * dim(p))
        .with(0.5f);
  }
  float dim(const Place& p) const { return 1 - 0.8f * smooth(clamp01(depth(p) * 1.5f - 0.3f)); }
  /// Above 0 within a wall, whose corners are worn.
  float inWall(float x, float y) const { return blend(x / width - 0.5f, y / height - 0.5f, valuesOf(wall)) - 0.5f; }
  /// Whether a wall still has its stone at a place. The edge of a wall runs around most of its stones, as if each had stayed or fallen as a
  /// whole. Only where cells are narrower than a stone, the edge cuts through stones.
  bool isStanding(const Stone& s, float x, float y) const {
    // Looks at a point nearer to the stone's middle. With 1 instead of 0.6, all places of a stone would have the same answer.
    const float towardsMiddle = width < largeCell ? 0 : 0.6f;
    const float worn = 0.16f * (s.tone - 0.5f);  // differs from stone to stone
    return inWall(x + towardsMiddle * s.toMiddle.x, y + towardsMiddle * s.toMiddle.y) > worn;
  }
  static constexpr float stoneWide = 26, stoneTall = 11;
  /// Whether the upper side of a wall is seen at that distance from the place.
  bool isOnWall(const Place& p, float dx, float dy) const {
    // The upper side lies above the ground that the wall stands on. At the back it is drawn lower than at the front, so that the wall hides
    // little of the ground behind it.
    const float aboveFront = rampart;
    const float aboveBack = height * 0.22f;
    const Stone s(p.worldX + dx, p.worldY + dy, stoneWide, 2 * stoneTall);
    return isStanding(s, p.x + dx, p.y + dy + aboveFront) && isStanding(s, p.x + dx, p.y + dy + aboveBack);
  }
  /// The stones of a wall; nothing beside it.
  std::optional<Ink> masonry(const Place& p) const {
    if (!wall.any) return {};
    const auto ink = [&](const Stone& s, float light) {
      const float joint = 0.75f + 0.25f * clamp01(s.edge / 1.4f);
      return Ink(colours.stone).lit((0.9f + 0.2f * s.tone) * light * joint * (0.92f + 0.16f * p.rough)).with(0.4f);
    };
    if (isOnWall(p, 0, 0)) {
      const bool isEdge = !isOnWall(p, 0, 4) || !isOnWall(p, 0, -4) || !isOnWall(p, 4, 0) || !isOnWall(p, -4, 0);
      return ink(Stone(p.worldX, p.worldY, stoneWide, 2 * stoneTall), isEdge ? 1.4f : 1.1f * dim(p));
    }
    const Stone stone(p.worldX, p.worldY, stoneWide, stoneTall);
    const bool isFrontSide = isStanding(stone, p.x, p.y) && !isStanding(stone, p.x, p.y + rampart);
    if (!isFrontSide) return {};
    return ink(stone, 0.62f);
  }
  /// How far it is from a place to the edges of its bridge. Where the bridge goes on beyond the cell, the room counts as a whole cell: only
  /// edges that are nearer matter.
  struct Room {
    float left, right, up, down;
  };
  Room roomOnBridge(float x, float y) const {
    const int i = int(std::floor(x / width));
    const int j = int(std::floor(y / height));
    // how far the point is from the left and the upper edge of this cell
    const float toLeft = x - float(i) * width;
    const float toTop = y - float(j) * height;
    const auto goesOn = [&, at = valuesOf(bridge)](int dx, int dy) { return at(i + dx, j + dy) > 0; };
    return {.left = goesOn(-1, 0) ? width : toLeft,
            .right = goesOn(1, 0) ? width : width - toLeft,
            .up = goesOn(0, -1) ? height : toTop,
            .down = goesOn(0, 1) ? height : height - toTop};
  }
  /// Boards across the way, between two beams. Earth has been trodden onto the last ones.
  Ink planks(const Place& p, float inWater) const {
    constexpr float board = 13;
    const float beam = height * 0.22f;
    const bool isSideways = isIn(sidewaysBridge, p.x, p.y);
    const Room room = roomOnBridge(p.x, p.y);
    const float toLeftOrRight = std::min(room.left, room.right);
    const float toUpperOrLower = std::min(room.up, room.down);
    const float toSide = isSideways ? toUpperOrLower : toLeftOrRight;
    const float toEnd = isSideways ? toLeftOrRight : toUpperOrLower;
    const float along = isSideways ? p.worldX : p.worldY;
    const float number = std::floor(along / board);
    const bool isBeam = toSide < beam;
    const bool isGap = along - number * board < 1.6f;
    const float ofBeam = 0.62f + 0.1f * p.fine;
    const float ofBoard = (0.9f + 0.25f * hash(int(number), isSideways ? 3 : 7)) * (isGap ? 0.55f : 1) * (0.94f + 0.12f * p.fine);
    const float light = isBeam ? ofBeam : ofBoard;
    const Ink plank = Ink(timberOf(g)).lit(light).with(0.3f);
    const float trodden = clamp01(1.4f - toEnd / (0.4f * height) + 1.2f * (p.fine - 0.5f));
    return trodden > 0 && inWater <= 0 ? plank.mix(dry(p, inWater), smooth(trodden)) : plank;
  }
  // How many cells beyond the picture are looked at. Outlines reach into neighbouring cells: the smaller the cells, the farther.
  static constexpr int border = 4;
  const Ground& g;
  const Colours& colours = looks[size_t(g.look)];
  const bool isLava = g.look == GroundLook::Ashes;
  const float width = float(g.cellWidth), height = float(g.cellHeight);     // of a cell
  const float rockHeight = height * colours.high, rampart = height * 0.7f;  // rampart: the height of walls
  const int stride = g.columns + 2 * border;
  Field wild, road, cliff, wall, bridge, sidewaysBridge, water, deep;  // sidewaysBridge: only bridges that lead from left to right
};
using Picture = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;
Picture stretched(const Picture& from, int width, int height) {
  Picture to(blank(width, height), SDL_FreeSurface);
  SDL_SoftStretchLinear(from.get(), nullptr, to.get(), nullptr);
  return to;
}
/// Paints the bare land at half its size, which is quicker, and stretches it, which looks soft.
/// isAlphaForEarth: whether the alpha of each pixel says how much of it is earth, as addGrain() needs it. Otherwise all pixels are solid.
Picture paintLand(const Ground& g, bool isAlphaForEarth) {
  constexpr int coarse = 2;  // so many pixels of the land are one pixel of the small picture, across and down
  const Land land(g);
  const auto inkAt = [&](float x, float y) {
    Ink ink = land.at(x * coarse, y * coarse);
    if (!isAlphaForEarth) ink.a = 255;
    return ink;
  };
  const Picture small(paint(g.columns * g.cellWidth / coarse, g.rows * g.cellHeight / coarse, inkAt), SDL_FreeSurface);
  return stretched(small, small->w * coarse, small->h * coarse);
}
}  // namespace

SDL_Surface* drawGround(const Ground& g) {
  const bool showsDetails = g.cellWidth >= largeCell;
  const bool hasGrain = showsDetails && g.pictures;
  Picture ground = paintLand(g, hasGrain);
  if (hasGrain) addGrain(ground.get(), g);
  if (showsDetails) addGrowths(ground.get(), g);
  if (g.scale != 1) ground = stretched(ground, int(std::lround(float(ground->w) * g.scale)), int(std::lround(float(ground->h) * g.scale)));
  return ground.release();
}
std::vector<TallThing> findTall(const Ground& g) {
  std::vector<TallThing> all;
  if (g.cellWidth < largeCell) return all;  // the land is drawn too small for trees
  const Planting planting{g};
  for (int y = g.top; y < g.top + g.rows; ++y)
    for (int x = g.left; x < g.left + g.columns; ++x) {
      const auto thing = planting.at(x, y);
      if (!thing || !isTall(thing->what)) continue;
      const auto painted = g.pictures ? g.pictures->placeOf(*thing) : std::nullopt;
      GroundArea at = painted.value_or(placeOf(*thing));
      at.x += float(g.left * g.cellWidth);
      at.y += float(g.top * g.cellHeight);
      all.push_back({thing->what, {x, y}, at});
    }
  return all;
}

Colour plainGround(GroundLook look) { return looks[size_t(look)].ground; }
SDL_Surface* drawHerb(int side) {
  constexpr Colour leaves = rgb(0x6fae4a);
  constexpr Colour petals = rgb(0x9fe6f4);
  constexpr Colour heart = rgb(0xf4dc7a);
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
