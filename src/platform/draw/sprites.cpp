#include "platform/draw/sprites.h"

#include <fstream>

#include "base/parts.h"
#include "platform/draw/finery.h"
#include "platform/draw/pictures.h"
#include "platform/draw/sampling.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"

using namespace sampling;

static const Service<Sprites> service{Life::Process, 28};
constexpr size_t headLayer = 5;  // the place of the head among a person's layers

Sprites::Sprites() : folder(the<Files>().getWritablePath() / "art") {}

void Sprites::Motion::add(const std::string& line) {
  int frame, side;
  Piece p;
  if (std::sscanf(line.c_str(), "%d,%d,%d,%d,%d,%d,%d,%d", &frame, &side, &p.x, &p.y, &p.width, &p.height, &p.footX, &p.footY) != 8) return;
  if (frame < 0 || frame >= mostFrames || side < 0 || side >= 8) return;
  if (size_t(frame) >= pieces.size()) pieces.resize(size_t(frame) + 1);
  pieces[size_t(frame)][size_t(side)] = p;
  constexpr int mostVariants = 6;  // the sides in a sheet are either up to 6 variants, or the 8 directions of a figure that turns
  if (side >= mostVariants) turns = true;
}
/// Reads the description of a sheet: its image, and where in that image the pictures of each motion are.
void Sprites::parse(Sheet& sheet, const std::string& file) const {
  std::ifstream in(folder / file);
  Motion* motion = nullptr;
  Piece strip;  // the next of several pieces side by side, for sheets that don't list each piece
  for (std::string line; std::getline(in, line);) {
    while (!line.empty() && (line.back() == '\r' || line.back() == ' ')) line.pop_back();
    const std::string value = line.substr(std::min(line.find('=') + 1, line.size()));
    if (line.starts_with("INCLUDE ")) {
      parse(sheet, line.substr(8));
    } else if (line.starts_with("image=")) {
      sheet.image = value;
    } else if (line.starts_with('[')) {
      motion = &sheet.motions[line.substr(1, line.size() - 2)];
    } else if (line.starts_with("render_size=")) {
      std::sscanf(value.c_str(), "%d,%d", &strip.width, &strip.height);
    } else if (line.starts_with("render_offset=")) {
      std::sscanf(value.c_str(), "%d,%d", &strip.footX, &strip.footY);
    } else if (motion && strip.width && line.starts_with("frames=")) {
      for (int n = std::clamp(std::atoi(value.c_str()), 0, mostFrames); n > 0; --n) {
        motion->pieces.push_back({strip});
        strip.x += strip.width;
      }
    } else if (motion && line.starts_with("duration=")) {
      motion->duration = std::max(0.05, std::atof(value.c_str()) / 1000);
    } else if (motion && line.starts_with("type=")) {
      motion->backAndForth = value == "back_forth";
    } else if (motion && line.starts_with("frame=")) {
      motion->add(value);
    }
  }
}
Sprites::Sheet& Sprites::sheetOf(const std::string& name) {
  const auto [at, fresh] = sheets.try_emplace(name);
  if (fresh) parse(at->second, text("animations/%s.txt", name));
  return at->second;
}
/// The sheet's motion for an act. If it has none, the figure stands; the sheet of a spell has only one motion, for all acts.
const Sprites::Motion* Sprites::motionOf(const Sheet& sheet, Act act) {
  static constexpr std::string_view names[] = {"stance", "run", "swing", "die"};
  static constexpr std::string_view spell = "power";
  for (auto name : {names[act], names[Stand], spell})
    if (const auto m = sheet.motions.find(name); m != sheet.motions.end() && !m->second.pieces.empty()) return &m->second;
  return nullptr;
}
Sprites::Piece Sprites::pieceOf(const std::string& name, Pose pose) {
  const auto* motion = motionOf(sheetOf(name), pose.act);
  if (!motion) return {};
  const size_t number = std::min(size_t(pose.number), motion->pieces.size() - 1);
  const size_t side = motion->turns ? size_t(pose.direction) : 0;  // what doesn't turn looks the same from all sides
  return motion->pieces[number][side];
}

/// Has a sheet's picture read beside the main thread. Returns whether it is there.
bool Sprites::readSheet(Sheet& sheet, ResourceLoader::Priority priority) {
  sheet.used = the<Clock>().now();
  if (sheet.picture) return true;
  if (sheet.image.empty()) return false;
  const std::string name = "art/" + sheet.image;
  if (the<Pictures>().worksInBackground && !the<ResourceLoader>().readInBackground(name, folder / sheet.image, priority)) return false;
  dropUnused();
  sheet.picture = {the<ResourceLoader>().takeOrRead(name, folder / sheet.image), SDL_FreeSurface};
  if (!sheet.picture) sheet.image.clear();  // a damaged file isn't read again
  return sheet.picture != nullptr;
}
bool Sprites::readSheets(const Sprite& sprite, ResourceLoader::Priority priority) {
  bool all = true;
  for (auto& layer : sprite.layers)  // asks for each sheet, even if one is missing already, so that all of them are read at the same time
    if (!layer.sheet.empty() && !readSheet(sheetOf(layer.sheet), priority)) all = false;
  return all;
}
/// Drops the pictures of sheets that were used longest ago, once all of them take too much memory. The others stay, since a fight needs the
/// same sheets again and again.
void Sprites::dropUnused() {
  constexpr double recent = 1;    // seconds
  constexpr int most = 12 << 20;  // bytes
  std::vector<Sheet*> read;
  for (auto& [name, sheet] : sheets)
    if (sheet.picture) read.push_back(&sheet);
  std::ranges::sort(read, std::greater(), &Sheet::used);
  int total = 0;
  for (Sheet* sheet : read) {
    total += sheet->picture->h * sheet->picture->pitch;
    if (total > most && sheet->used < the<Clock>().now() - recent) sheet->picture.reset();
  }
}

/// Which of its `count` pictures a motion shows after `passed` pictures, if it begins again and again.
static int pictureInTurn(i64 passed, int count, bool backAndForth) {
  if (!backAndForth || count == 1) return int(passed % count);
  const int thereAndBack = 2 * count - 2;
  const int place = int(passed % thereAndBack);
  return place < count ? place : thereAndBack - place;
}
std::optional<Sprites::Pose> Sprites::poseAt(const Sprite& sprite, Act act, double age, int direction) {
  const Motion* motion = nullptr;  // of the first layer that has one: all layers move alike
  for (auto& layer : sprite.layers) {
    if (layer.sheet.empty()) continue;
    const auto& sheet = sheetOf(layer.sheet);
    if (sheet.image.empty()) return {};  // without one of its sheets, the figure would lack a part
    if (!motion) motion = motionOf(sheet, act);
  }
  if (!motion) return {};
  constexpr double slowly = 3;  // how many times as slowly a standing figure moves: it only breathes
  const double duration = motion->duration * (act == Stand ? slowly : 1);
  const int count = int(motion->pieces.size());
  const i64 passed = i64(age / duration * count);                                      // pictures since the act began
  if (act == Die) return Pose{act, int(std::min<i64>(passed, count - 1)), direction};  // the last picture stays
  return Pose{act, pictureInTurn(passed, count, motion->backAndForth), direction};
}
double Sprites::durationOf(const Sprite& sprite, Act act) {
  const auto* motion = sprite ? motionOf(sheetOf(sprite.layers.front().sheet), act) : nullptr;
  return motion ? motion->duration : 0;
}
/// Whether a crown is drawn: only persons whose head is a layer of its own can wear one.
bool Sprites::isCrowned(const Sprite& sprite) { return sprite.crown.a && sprite.person && sprite.layers.size() > headLayer; }
Rect Sprites::placeOf(const Sprite& sprite, Pose pose) {
  Rect all{0, 0, 0, 0};
  for (auto& layer : sprite.layers) {
    const Piece p = layer.sheet.empty() ? Piece{} : pieceOf(layer.sheet, pose);
    if (!p.width) continue;
    const Rect at{-float(p.footX), -float(p.footY), float(p.width), float(p.height)};
    all = all.isEmpty() ? at : all | at;
  }
  if (isCrowned(sprite)) {
    all.y -= finery::crownTall;
    all.height += finery::crownTall;
  }
  return all.isEmpty() ? all : all.grown(1);
}
std::string Sprites::nameOf(const Sprite& sprite) {
  std::string name = "sprite";
  const auto add = [&name](Colour c) {
    name += ' ';
    name += std::to_string(c.a ? c.r << 16 | c.g << 8 | c.b : 0);
  };
  for (const Colour c : {sprite.rim, sprite.pelt, sprite.crown}) add(c);
  for (auto& l : sprite.layers) {
    name += ' ';
    name += l.sheet;
    add(l.tint);
  }
  return name;
}

namespace {
/// Dyes a colour. Half of the dye goes on the colour itself, which keeps the look of the painting, and half on its grey: a pure red
/// couldn't become blue otherwise.
Light tinted(const Light& c, Colour tint) {
  if (!tint.a || c.a <= 0) return c;
  constexpr float ofItself = 0.55f, ofGrey = 0.45f, brighter = 1.12f;
  const float strength = float(tint.a) / 255;
  const float mean = (float(tint.r) + float(tint.g) + float(tint.b)) / 3;
  const float grey = 0.3f * c.r + 0.55f * c.g + 0.15f * c.b;  // as bright as the colour
  const auto dye = [&](float painted, std::uint8_t wanted) {
    const float dyed = (painted * ofItself + grey * ofGrey) * float(wanted) / mean * brighter;
    return std::min(c.a, painted + (dyed - painted) * strength);
  };
  return {dye(c.r, tint.r), dye(c.g, tint.g), dye(c.b, tint.b), c.a};
}
/// Makes glaring colours paler. Jewels are painted in such colours, which look like a fault of the picture at this size.
Light calmed(Light c) {
  const float most = std::max({c.r, c.g, c.b});
  const float others = c.r + c.g + c.b - most;
  const bool isDark = most < 0.5f * c.a;
  const bool isPale = others > 0.3f * most;
  if (isDark || isPale) return c;
  const float least = 0.38f * most;
  return {std::max(c.r, least), std::max(c.g, least), std::max(c.b, least), c.a};
}
bool isShadow(const Light& c) { return c.a < 0.7f && c.r + c.g + c.b < 0.02f; }

/// The part of a sheet that one layer of a figure shows.
struct Cut {
  std::shared_ptr<SDL_Surface> sheet;  // keeps the picture in memory while it is used
  Source source;
  float left, top;  // where the corner of the whole figure lies in this layer
  Colour tint{255, 255, 255, 0};
};
/// All layers of a figure, from back to front, and its size before it is scaled.
struct Cuts {
  std::vector<Cut> layers{};
  float width = 0, height = 0;
  bool madeOfLight = false;  // as Sprite::light: fire, lightning and the like. Pelt and rim are as in Sprite, too
  Colour pelt{};
  Colour rim{};
};
/// Lays all layers over each other, at the size of the finished picture.
std::vector<Light> blend(const Cuts& cuts, int width, int height) {
  // how much of a sheet one pixel covers
  const float across = cuts.width / float(width);
  const float down = cuts.height / float(height);
  std::vector<Light> all(size_t(width * height));
  for (auto& [sheet, source, left, top, tint] : cuts.layers)
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        const float sx = (float(x) + 0.5f) * across + left;
        const float sy = (float(y) + 0.5f) * down + top;
        if (sx < -1 || sy < -1 || sx > float(source.width) + 1 || sy > float(source.height) + 1) continue;
        const Light painted = source.mean(sx, sy, across);
        const Light c = tinted(cuts.madeOfLight ? painted : calmed(painted), tint);
        Light& soFar = all[size_t(y * width + x)];
        if (cuts.madeOfLight || !isShadow(c))
          soFar = soFar.under(c);
        else if (soFar.a < c.a)  // each layer holds the shadow of the whole figure: the darkest counts, not their sum
          soFar = c;
      }
  return all;
}
/// Fills up a pixel with the rim's colour, until it is as opaque as the rim.
Light rimmed(Light c, Colour rim) {
  const float missing = std::max(0.f, float(rim.a) / 255 - c.a);  // how much opacity, from 0 to 1
  const float by = missing / 255;                                 // the rim has values up to 255, Light has values up to 1
  c += {float(rim.r) * by, float(rim.g) * by, float(rim.b) * by, 255 * by};
  return c;
}
SDL_Surface* draw(const Cuts& cuts, int width, int height) {
  std::vector<Light> all = blend(cuts, width, height);
  if (cuts.pelt.a) finery::growFur(all, width, height, cuts.pelt);
  const auto solid = [&](int x, int y) {  // how much of that pixel the figure covers
    if (x < 0 || y < 0 || x >= width || y >= height) return 0.f;
    const Light& c = all[size_t(y * width + x)];
    return isShadow(c) ? 0.f : c.a;
  };
  constexpr float gamma = 0.74f, edge = 0.6f;  // edge: a pixel that is covered less lies beside the figure
  SDL_Surface* const to = blank(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      Light c = all[size_t(y * width + x)];
      const bool isBeside = solid(x, y) < edge && std::max({solid(x - 1, y), solid(x + 1, y), solid(x, y - 1), solid(x, y + 1)}) > edge;
      if (isBeside && !cuts.madeOfLight) c = rimmed(c, cuts.rim);
      row(to, y)[x] = pack(c, gamma);
    }
  return to;
}
/// The layers from back to front. By themselves, those of a person begin with the weapon and end with the shield, as is right for somebody
/// who looks to the left or down the screen.
std::vector<size_t> orderOf(const Sprite& sprite, int direction) {
  constexpr int up = 2, right = 4, downRight = 5;
  std::vector<size_t> order(sprite.layers.size());
  std::iota(order.begin(), order.end(), size_t(0));
  if (!sprite.person) return order;
  if (direction >= up && direction <= right) std::swap(order.front(), order.back());       // the weapon's side is the nearer one
  if (direction == downRight) std::rotate(order.begin(), order.begin() + 1, order.end());  // weapon and shield are both in front
  return order;
}
/// A crown that stands on the middle of the hair.
Cut crownOn(const Cut& head, Colour colour) {
  const auto crown = finery::crown(colour);
  const Point hair = finery::topOf(head.source);                // where the crown stands, in the head's picture
  const Point foot{float(crown->w) / 2, float(crown->h)};       // the same point in the crown's picture
  const Point toCorner{head.left - hair.x, head.top - hair.y};  // from that point to the corner of the whole figure
  return {.sheet = crown, .source = {crown.get(), 0, 0, crown->w, crown->h}, .left = foot.x + toCorner.x, .top = foot.y + toCorner.y};
}
}  // namespace
std::function<SDL_Surface*()> Sprites::drawing(const Sprite& sprite, Pose pose, int width, int height) {
  const Rect place = placeOf(sprite, pose);
  Cuts cuts{.width = place.width, .height = place.height, .madeOfLight = sprite.light, .pelt = sprite.pelt, .rim = sprite.rim};
  std::optional<Cut> head;
  for (const size_t i : orderOf(sprite, pose.direction)) {
    auto& layer = sprite.layers[i];
    if (layer.sheet.empty()) continue;
    const Piece p = pieceOf(layer.sheet, pose);
    if (!p.width) continue;
    const auto picture = sheetOf(layer.sheet).picture;
    if (!picture) continue;
    cuts.layers.push_back({.sheet = picture,
                           .source = {picture.get(), p.x, p.y, p.width, p.height},
                           .left = place.x + float(p.footX),
                           .top = place.y + float(p.footY),
                           .tint = layer.tint});
    if (i == headLayer) head = cuts.layers.back();
  }
  if (head && isCrowned(sprite)) cuts.layers.push_back(crownOn(*head, sprite.crown));
  return [cuts = std::move(cuts), width, height] { return draw(cuts, width, height); };
}
