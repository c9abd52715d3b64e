#include "platform/draw/tiles.h"

#include <fstream>
#include <mutex>

#include "base/parts.h"
#include "platform/draw/pictures.h"
#include "platform/draw/rect.h"
#include "platform/draw/sampling.h"
#include "platform/os/files.h"
#include "platform/os/resourceloader.h"

using namespace sampling;

static const Service<Tiles> service{Life::Process, 29};

namespace {
/// A house is too large for one tile: beside its main tile, it has others. x and y lead from the foot of the main tile to that of `tile`.
struct PartOfHouse {
  int mainTile, tile, x, y;
};
constexpr PartOfHouse partsOfHouses[] = {{209, 208, -32, -16}, {209, 210, 32, -16},  {209, 211, 64, -32},
                                         {214, 212, -64, -32}, {214, 213, -32, -16}, {214, 215, 32, -16}};
constexpr std::string_view grassland = "grassland";
/// A kind of thing on the land, and the tiles of a set of pictures that can show it.
struct TilesOfThing {
  LandThing what;
  std::string_view set;
  std::vector<int> tiles;
  float scale;  // 1: as large as its picture
};
const std::vector<TilesOfThing>& thingsOnLand() {
  using enum LandThing;
  static const std::vector<TilesOfThing> all{{Tree, grassland, {252, 253, 254, 255, 248, 249}, 1.25f},
                                             {Fir, "snowplains", {244, 245, 246, 247}, 1.2f},
                                             {DeadTree, grassland, {244, 245, 246, 247}, 1.1f},
                                             {Cactus, "cave", {153, 145, 146}, 1.1f},
                                             {Pillar, "dungeon", {128, 129, 130, 131}, 1.25f},
                                             {Rock, "cave", {152, 153, 146, 147}, 1},
                                             {Bush, grassland, {120, 122, 123, 116, 117}, 1.1f},
                                             {Grass, grassland, {124, 125, 126}, 1},
                                             {Pebbles, grassland, {129}, 0.9f},
                                             {Hut, grassland, {209, 214}, 1},
                                             {SnowHut, "snowplains", {209, 214}, 1}};
  return all;
}

constexpr int floors = 8, floorWidth = 64, floorHeight = 32, floorPixels = floors * floorWidth * floorHeight;
struct InDiamond {
  int column, line, x, y;  // column, line: which diamond; x, y: the place in it
};
/// Finds the diamond that holds a pixel of the ground. Each cell of a grid has one diamond in its middle, and a quarter of another one at
/// each corner.
InDiamond diamondAt(int x, int y) {
  constexpr int width = floorWidth;
  constexpr int height = floorHeight;
  constexpr int halfWidth = width / 2;
  constexpr int halfHeight = height / 2;
  const auto cell = [](int v, int size) { return v >= 0 ? v / size : -((size - 1 - v) / size); };
  const int i = cell(x, width);
  const int j = cell(y, height);
  const int u = x - i * width;
  const int v = y - j * height;
  const float across = std::abs(float(u) + 0.5f - halfWidth) / halfWidth;
  const float down = std::abs(float(v) + 0.5f - halfHeight) / halfHeight;
  const bool isInMiddle = across + down <= 1;
  if (isInMiddle) return {.column = i * 2 + 1, .line = j * 2 + 1, .x = u, .y = v};
  const bool isRight = u >= halfWidth;
  const bool isLow = v >= halfHeight;
  return {.column = (i + isRight) * 2,
          .line = (j + isLow) * 2,
          .x = isRight ? u - halfWidth : u + halfWidth,
          .y = isLow ? v - halfHeight : v + halfHeight};
}
}  // namespace

struct Tiles::Land : GroundPictures {
  struct Piece {
    int x = 0, y = 0, width = 0, height = 0, footX = 0, footY = 0;
  };
  struct Set {
    std::map<int, Piece> pieces{};
    std::shared_ptr<SDL_Surface> picture{};
  };
  std::map<std::string, Set, std::less<>> sets;
  std::array<float, floorPixels> lights{};  // how light each pixel of the plain floors is
  mutable std::mutex mutex{};               // several threads draw pieces of ground at once
  mutable std::map<std::pair<const Piece*, float>, std::shared_ptr<SDL_Surface>> scaled{};
  void readLists(const std::filesystem::path& folder);  // finds out where the pieces are in the pictures of the sets
  template <class Do> bool eachPiece(const PlacedThing& thing, Do use) const;
  const SDL_Surface& scaledPiece(const SDL_Surface& from, const Piece& piece, float scale) const;
  static std::shared_ptr<SDL_Surface> scaledCopy(const SDL_Surface& from, const Piece& piece, float scale);
  static void draw(SDL_Surface* on, const SDL_Surface& picture, bool tall, int left, int top);
  void lightFloors();
  float lightOf(int floor, int x, int y) const;
  bool drawThing(SDL_Surface* on, const PlacedThing& thing) const override;
  std::optional<GroundArea> placeOf(const PlacedThing& thing) const override;
  float light(int x, int y) const override;
};

Tiles::Tiles() : folder(the<Files>().getWritablePath() / "art"), land(std::make_shared<Land>()) {}
void Tiles::Land::readLists(const std::filesystem::path& folder) {
  for (auto& kind : thingsOnLand()) {
    const auto [set, fresh] = sets.try_emplace(std::string(kind.set));
    if (!fresh) continue;  // many kinds share a set
    std::ifstream in(folder / text("tileset_%s.txt", kind.set));
    for (std::string line; std::getline(in, line);) {
      int n;
      Piece p;
      if (std::sscanf(line.c_str(), "tile=%d,%d,%d,%d,%d,%d,%d", &n, &p.x, &p.y, &p.width, &p.height, &p.footX, &p.footY) == 7)
        set->second.pieces[n] = p;
    }
  }
}
std::shared_ptr<const GroundPictures> Tiles::pictures() {
  if (state == Unknown) {
    state = std::filesystem::is_directory(folder / "tilesets") ? Coming : None;
    if (state == Coming) land->readLists(folder / "tilesetdefs");
  }
  if (state == Coming) read();
  return state == Here ? land : nullptr;
}
void Tiles::read() {
  auto& loader = the<ResourceLoader>();
  bool waits = false;
  for (auto& [name, set] : land->sets) {
    if (set.picture) continue;
    const std::string file = text("tilesets/tileset_%s.png", name);
    const std::string key = "art/" + file;
    const bool isReady = !the<Pictures>().worksInBackground || loader.readInBackground(key, folder / file, ResourceLoader::PRIORITY_MAP);
    if (!isReady) {
      waits = true;
      continue;
    }
    set.picture = {loader.takeOrRead(key, folder / file), SDL_FreeSurface};
    const bool isDamaged = !set.picture;
    if (isDamaged) {
      state = None;  // all things are drawn by code instead
      return;
    }
  }
  if (waits) return;
  land->lightFloors();
  state = Here;
}

/// Calls `use` for each piece that a thing consists of, with its set, its foot and its scale. Returns false if the thing has no picture.
template <class Do> bool Tiles::Land::eachPiece(const PlacedThing& thing, Do use) const {
  const auto kind = std::ranges::find(thingsOnLand(), thing.what, &TilesOfThing::what);
  if (kind == thingsOnLand().end()) return false;
  const Set& set = sets.find(kind->set)->second;
  const auto put = [&](int tile, float x, float y, float scale) {
    const auto piece = set.pieces.find(tile);
    if (piece == set.pieces.end()) return false;
    use(set, piece->second, thing.footX + x, thing.footY + y, scale);
    return true;
  };
  const auto anyNumber = size_t(thing.dice * 9973);  // dice is only from 0 to 1
  const int tile = kind->tiles[anyNumber % kind->tiles.size()];
  if (isHouse(thing.what)) {  // it isn't scaled, so that no joint shows between its tiles
    for (auto& part : partsOfHouses)
      if (part.mainTile == tile) put(part.tile, float(part.x), float(part.y), 1);
    return put(tile, 0, 0, 1);
  }
  constexpr float steps = 4;   // there are only a few sizes, as each is kept
  constexpr float usual = 70;  // the side of most things
  const float size = kind->scale * std::clamp(thing.side / usual, 0.8f, 1.25f);
  return put(tile, 0, 0, std::round(size * steps) / steps);
}
bool Tiles::Land::drawThing(SDL_Surface* on, const PlacedThing& thing) const {
  return eachPiece(thing, [&](const Set& set, const Piece& piece, float footX, float footY, float scale) {
    const float left = footX - float(piece.footX) * scale;
    const float top = footY - float(piece.footY) * scale;
    draw(on, scaledPiece(*set.picture, piece, scale), isTall(thing.what), int(std::floor(left)), int(std::floor(top)));
  });
}
std::optional<GroundArea> Tiles::Land::placeOf(const PlacedThing& thing) const {
  Rect all;
  eachPiece(thing, [&](const Set&, const Piece& p, float footX, float footY, float scale) {
    const Rect at{footX - float(p.footX) * scale, footY - float(p.footY) * scale, float(p.width) * scale, float(p.height) * scale};
    all = all.isEmpty() ? at : all | at;
  });
  if (all.isEmpty()) return {};
  return GroundArea{all.x, all.y, all.width, all.height};
}
/// The piece at that scale. It is made when it is first needed, and then kept.
const SDL_Surface& Tiles::Land::scaledPiece(const SDL_Surface& from, const Piece& piece, float scale) const {
  std::lock_guard lock(mutex);
  auto& kept = scaled[{&piece, scale}];
  if (!kept) kept = scaledCopy(from, piece, scale);
  return *kept;
}
/// Copies a piece at that scale, a little brighter. The pictures cut shadows off at their right edge, so shadows fade out there.
std::shared_ptr<SDL_Surface> Tiles::Land::scaledCopy(const SDL_Surface& from, const Piece& piece, float scale) {
  constexpr float gamma = 0.88f;                // below 1, which makes the piece brighter
  constexpr float fading = 24;                  // how many pixels before the edge shadows begin to fade
  constexpr std::uint32_t leastOfThings = 230;  // a pixel with a lower alpha belongs to a shadow
  const Source source{&from, piece.x, piece.y, piece.width, piece.height};
  const float width = float(piece.width) * scale;
  const float height = float(piece.height) * scale;
  std::shared_ptr<SDL_Surface> copy{blank(int(width), int(height)), SDL_FreeSurface};
  for (int j = 0; j < copy->h; ++j)
    for (int i = 0; i < copy->w; ++i) {
      const std::uint32_t c = pack(source.mean((float(i) + 0.5f) / scale, (float(j) + 0.5f) / scale, 1 / scale), gamma);
      std::uint32_t alpha = c >> 24;
      const bool isShadow = alpha < leastOfThings;
      if (isShadow) alpha = std::min(alpha, std::uint32_t((width - float(i)) * 255 / fading));
      row(copy.get(), j)[i] = (c & 0xffffff) | alpha << 24;
    }
  return copy;
}
void Tiles::Land::draw(SDL_Surface* on, const SDL_Surface& picture, bool tall, int left, int top) {
  for (int j = std::max(0, -top); j < picture.h && top + j < on->h; ++j)
    for (int i = std::max(0, -left); i < picture.w && left + i < on->w; ++i) {
      const std::uint32_t c = row(&picture, j)[i];
      const std::uint32_t alpha = c >> 24;
      std::uint32_t& ground = row(on, top + j)[left + i];
      if (alpha == 255)
        ground = tall ? c : (ground & 0xff000000) | (c & 0xffffff);  // the ground's alpha says how much of it belongs to tall things
      else if (alpha)
        cover(ground, Colour{std::uint8_t(c >> 16), std::uint8_t(c >> 8), std::uint8_t(c), std::uint8_t(alpha)}, tall, i, j);
    }
}
void Tiles::Land::lightFloors() {
  for (int floor = 0; floor < floors; ++floor)
    for (int y = 0; y < floorHeight; ++y)
      for (int x = 0; x < floorWidth; ++x) lights[size_t((floor * floorHeight + y) * floorWidth + x)] = lightOf(floor, x, y);
}
float Tiles::Land::lightOf(int floor, int x, int y) const {
  constexpr int firstFloor = 16;
  constexpr float usual = 76;                      // how light the floors are on average
  const auto& set = sets.find(grassland)->second;  // the floors are among its pieces
  const auto piece = set.pieces.find(firstFloor + floor);
  if (piece == set.pieces.end()) return 1;
  const auto& p = piece->second;
  const int sx = p.x + std::clamp(x, 0, p.width - 1);
  const int sy = p.y + std::clamp(y, 0, p.height - 1);
  if (sx >= set.picture->w || sy >= set.picture->h) return 1;
  const std::uint32_t c = row(set.picture.get(), sy)[sx];
  if (!(c >> 24)) return 1;
  constexpr float contrast = 0.55f;  // how much of the floor's light and dark spots is left
  return 1 - contrast + contrast * (0.3f * float(c >> 16 & 255) + 0.55f * float(c >> 8 & 255) + 0.15f * float(c & 255)) / usual;
}
/// How light the bare ground is at a pixel. The ground consists of diamonds side by side, each of which shows one of the plain floors by
/// chance.
float Tiles::Land::light(int x, int y) const {
  const InDiamond at = diamondAt(x, y);
  const unsigned dice = (unsigned(at.column) * 374761393u + unsigned(at.line) * 668265263u) >> 13;
  return lights[size_t((int(dice % floors) * floorHeight + at.y) * floorWidth + at.x)];
}
