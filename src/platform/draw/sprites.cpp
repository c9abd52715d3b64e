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

void Sprites::parse(Sheet& sheet, const std::string& file) const {
  std::ifstream in(folder / file);
  Motion* motion = nullptr;
  constexpr int most = 100;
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
      for (int n = std::clamp(std::atoi(value.c_str()), 0, most); n > 0; --n, strip.x += strip.width) { motion->pieces.push_back({strip}); }
    } else if (motion && line.starts_with("duration=")) {
      motion->duration = std::max(0.05, std::atof(value.c_str()) / 1000);
    } else if (motion && line.starts_with("type=")) {
      motion->backAndForth = value == "back_forth";
    } else if (motion && line.starts_with("frame=")) {
      int frame, side;
      Piece p;
      if (std::sscanf(value.c_str(), "%d,%d,%d,%d,%d,%d,%d,%d", &frame, &side, &p.x, &p.y, &p.width, &p.height, &p.footX, &p.footY) != 8)
        continue;
      if (frame < 0 || frame >= most || side < 0 || side >= 8) { continue; }
      if (size_t(frame) >= motion->pieces.size()) { motion->pieces.resize(size_t(frame) + 1); }
      motion->pieces[size_t(frame)][size_t(side)] = p;
      constexpr int variants = 6;  // a sheet with more sides than this shows directions, one with fewer shows variants
      motion->turns |= side >= variants;
    }
  }
}
Sprites::Sheet& Sprites::sheetOf(const std::string& name) {
  const auto [at, fresh] = sheets.try_emplace(name);
  if (fresh) { parse(at->second, text("animations/%s.txt", name)); }
  return at->second;
}
const Sprites::Motion* Sprites::motionOf(const Sheet& sheet, Act act) {
  static constexpr std::string_view names[] = {"stance", "run", "swing", "die"}, spell = "power";
  for (auto name : {names[act], names[Stand], spell})
    if (const auto m = sheet.motions.find(name); m != sheet.motions.end() && !m->second.pieces.empty()) return &m->second;
  return nullptr;
}
Sprites::Piece Sprites::pieceOf(const std::string& name, Pose pose) {
  const auto* m = motionOf(sheetOf(name), pose.act);
  return m ? m->pieces[std::min(size_t(pose.number), m->pieces.size() - 1)][m->turns ? size_t(pose.direction) : 0] : Piece{};
}

/// Whether a sheet's picture is there. It is read beside the main thread; until then, drawn figures stand in.
bool Sprites::isRead(Sheet& sheet, ResourceLoader::Priority priority) {
  sheet.used = the<Clock>().now();
  if (sheet.picture) return true;
  if (sheet.image.empty()) return false;
  const std::string name = "art/" + sheet.image;
  if (the<Pictures>().readAhead && the<ResourceLoader>().isComing(name, folder / sheet.image, priority)) return false;
  dropUnused();
  sheet.picture = {the<ResourceLoader>().takeOrRead(name, folder / sheet.image), SDL_FreeSurface};
  if (!sheet.picture) sheet.image.clear();
  return sheet.picture != nullptr;
}
bool Sprites::areRead(const Sprite& sprite, ResourceLoader::Priority priority) {
  bool all = true;
  for (auto& layer : sprite.layers) all &= layer.sheet.empty() || isRead(sheetOf(layer.sheet), priority);
  return all;
}
/// Drops the pictures of sheets that were used longest ago. Finished poses are kept elsewhere, but a fight needs the same sheets again and
/// again.
void Sprites::dropUnused() {
  constexpr double recent = 1;
  constexpr int most = 12 << 20;  // bytes
  std::vector<Sheet*> read;
  for (auto& [name, sheet] : sheets)
    if (sheet.picture) read.push_back(&sheet);
  std::ranges::sort(read, std::greater(), &Sheet::used);
  int kept = 0;
  for (Sheet* sheet : read)
    if ((kept += sheet->picture->h * sheet->picture->pitch) > most && sheet->used < the<Clock>().now() - recent) sheet->picture.reset();
}

std::optional<Sprites::Pose> Sprites::poseAt(const Sprite& sprite, Act act, double age, int direction) {
  const Motion* first = nullptr;
  for (auto& layer : sprite.layers) {
    if (layer.sheet.empty()) continue;
    const auto& sheet = sheetOf(layer.sheet);
    if (sheet.image.empty()) return {};
    if (!first) first = motionOf(sheet, act);
  }
  if (!first) return {};
  constexpr double slowly = 3;  // how many times as slowly a standing figure moves: it only breathes
  const int count = int(first->pieces.size());
  const i64 i = i64(age / (first->duration * (act == Stand ? slowly : 1)) * count);
  Pose pose{act, 0, direction};
  if (act == Die) {
    pose.number = int(std::min<i64>(i, count - 1));
  } else if (first->backAndForth && count > 1) {
    const int round = 2 * count - 2, j = int(i % round);
    pose.number = j < count ? j : round - j;
  } else {
    pose.number = int(i % count);
  }
  return pose;
}
double Sprites::durationOf(const Sprite& sprite, Act act) {
  const auto* m = sprite ? motionOf(sheetOf(sprite.layers.front().sheet), act) : nullptr;
  return m ? m->duration : 0;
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
/// Tints a mix of the colour and its grey: the colour keeps the look of the painting, and the grey lets pure colours change, too.
Light tinted(const Light& c, Colour t) {
  if (!t.a || c.a <= 0) return c;
  const float share = float(t.a) / 255, mean = (float(t.r) + float(t.g) + float(t.b)) / 3, grey = 0.3f * c.r + 0.55f * c.g + 0.15f * c.b;
  const auto one = [&](float v, std::uint8_t k) {
    const float full = (v * 0.55f + grey * 0.45f) * float(k) / mean * 1.12f;
    return std::min(c.a, v + (full - v) * share);
  };
  return {one(c.r, t.r), one(c.g, t.g), one(c.b, t.b), c.a};
}
/// Makes glaring colours paler. Jewels are painted in such colours, which look like a fault of the picture at this size.
Light calmed(Light c) {
  constexpr float bare = 0.3f, bright = 0.5f, white = 0.38f;
  const float most = std::max({c.r, c.g, c.b}), least = white * most;
  if (most < bright * c.a || c.r + c.g + c.b - most > bare * most) return c;
  return {std::max(c.r, least), std::max(c.g, least), std::max(c.b, least), c.a};
}
bool isShadow(const Light& c) { return c.a < 0.7f && c.r + c.g + c.b < 0.02f; }

struct Cut {
  std::shared_ptr<SDL_Surface> sheet;  // keeps the picture in memory while it is used
  Source source;
  float left, top;  // where the corner of the whole figure lies in this layer
  Colour tint;
};
/// All layers of a figure, from back to front, and its size before it is scaled.
struct Cuts {
  std::vector<Cut> layers{};
  float width = 0, height = 0;
  bool light = false;
  Colour pelt{};
  Colour rim{};
};
std::vector<Light> blend(const Cuts& cuts, int width, int height) {
  const float step = cuts.width / float(width), down = cuts.height / float(height);
  std::vector<Light> all(size_t(width * height));
  for (auto& [sheet, source, left, top, tint] : cuts.layers)
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) {
        const float sx = (float(x) + 0.5f) * step + left, sy = (float(y) + 0.5f) * down + top;
        if (sx < -1 || sy < -1 || sx > float(source.width) + 1 || sy > float(source.height) + 1) continue;
        const Light c = tinted(cuts.light ? source.mean(sx, sy, step) : calmed(source.mean(sx, sy, step)), tint);
        Light& under = all[size_t(y * width + x)];
        if (cuts.light || !isShadow(c))
          under = under.under(c);
        else if (under.a < c.a)  // each layer holds the shadow of the whole figure: the darkest counts, not their sum
          under = c;
      }
  return all;
}
/// Fills up a pixel that isn't opaque with the rim's colour.
Light rimmed(Light c, Colour rim) {
  const float more = std::max(0.f, float(rim.a) / 255 - c.a) / 255;
  c += {float(rim.r) * more, float(rim.g) * more, float(rim.b) * more, 255 * more};
  return c;
}
SDL_Surface* draw(const Cuts& cuts, int width, int height) {
  std::vector<Light> all = blend(cuts, width, height);
  if (cuts.pelt.a) finery::growFur(all, width, height, cuts.pelt);
  const auto solid = [&](int x, int y) {
    if (x < 0 || y < 0 || x >= width || y >= height) return 0.f;
    const Light& c = all[size_t(y * width + x)];
    return isShadow(c) ? 0.f : c.a;
  };
  constexpr float gamma = 0.74f, edge = 0.6f;
  SDL_Surface* const to = blank(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      Light c = all[size_t(y * width + x)];
      const bool rim = solid(x, y) < edge && std::max({solid(x - 1, y), solid(x + 1, y), solid(x, y - 1), solid(x, y + 1)}) > edge;
      if (rim && !cuts.light) c = rimmed(c, cuts.rim);
      row(to, y)[x] = pack(c, gamma);
    }
  return to;
}
}  // namespace
std::function<SDL_Surface*()> Sprites::drawing(const Sprite& sprite, Pose pose, int width, int height) {
  const Rect place = placeOf(sprite, pose);
  std::vector<size_t> order(sprite.layers.size());
  for (size_t i = 0; i < order.size(); ++i) order[i] = i;
  if (sprite.person && pose.direction >= 2 && pose.direction <= 4) std::swap(order.front(), order.back());
  if (sprite.person && pose.direction == 5) std::rotate(order.begin(), order.begin() + 1, order.end());
  Cuts cuts{.width = place.width, .height = place.height, .light = sprite.light, .pelt = sprite.pelt, .rim = sprite.rim};
  std::optional<Cut> head;
  for (const size_t i : order) {
    auto& layer = sprite.layers[i];
    const Piece p = layer.sheet.empty() ? Piece{} : pieceOf(layer.sheet, pose);
    const auto picture = p.width ? sheetOf(layer.sheet).picture : nullptr;
    if (!picture) continue;
    cuts.layers.push_back(
        {picture, {picture.get(), p.x, p.y, p.width, p.height}, place.x + float(p.footX), place.y + float(p.footY), layer.tint});
    if (i == headLayer) head = cuts.layers.back();
  }
  if (head && isCrowned(sprite)) {
    const auto crown = finery::crown(sprite.crown);
    const Point hair = finery::topOf(head->source);
    cuts.layers.push_back({crown,
                           {crown.get(), 0, 0, crown->w, crown->h},
                           head->left - hair.x + float(crown->w) / 2,
                           head->top - hair.y + float(crown->h),
                           {255, 255, 255, 0}});
  }
  return [cuts = std::move(cuts), width, height] { return draw(cuts, width, height); };
}
