#include "platform/draw/paintings.h"

#include <cmath>

#include "base/parts.h"
#include "base/texts.h"
#include "platform/art/skin.h"
#include "platform/draw/pictures.h"
#include "platform/draw/sampling.h"
#include "platform/os/files.h"
#include "platform/os/resourceloader.h"

using namespace sampling;

static const Service<Paintings> service{Life::Process, 27};

namespace {
constexpr std::string_view smallIcons = "icons/";
constexpr int iconSide = 32, iconsAcross = 8;

/// A part of a painting; it may reach beyond its edges.
struct Part {
  float x, y, width, height;
};
/// The smallest part that holds all that can be seen.
Part painted(const SDL_Surface& s) {
  int left = s.w, right = 0, top = s.h, bottom = 0;
  for (int y = 0; y < s.h; ++y)
    for (int x = 0; x < s.w; ++x)
      if (row(&s, y)[x] >> 24 > 100) {
        left = std::min(left, x);
        right = std::max(right, x + 1);
        top = std::min(top, y);
        bottom = std::max(bottom, y + 1);
      }
  if (right <= left) return {0, 0, float(s.w), float(s.h)};
  return {float(left), float(top), float(right - left), float(bottom - top)};
}
/// The column that has as much of the picture on its left as on its right.
float middle(const SDL_Surface& s, const Part& of) {
  std::vector<int> seen(size_t(s.w));
  for (int y = int(of.y); y < std::min(s.h, int(of.y + of.height)); ++y)
    for (int x = 0; x < s.w; ++x) seen[size_t(x)] += row(&s, y)[x] >> 24 > 100;
  int left = std::accumulate(seen.begin(), seen.end(), 0) / 2;
  size_t column = 0;
  for (; column < seen.size() && seen[column] <= left; ++column) left -= seen[column];
  return float(column);
}

/// Whether the painting ends at somebody's waist. If it ended at their feet, these would take less room at the lower edge.
bool endsAtEdge(const SDL_Surface& s, const Part& of) {
  constexpr int rows = 4;
  constexpr float feet = 0.15f;  // share of the width
  int seen = 0;
  for (int y = std::max(0, s.h - rows); y < s.h; ++y)
    for (int x = 0; x < s.w; ++x) seen += row(&s, y)[x] >> 24 > 100;
  return float(seen) > feet * rows * of.width;
}

struct Tone;
/// Which part of a painting is shown, and how. The part is square, but that of a landscape can have any shape.
struct Cut {
  Part part;
  bool onBlack = false;              // whether its black background becomes transparent
  bool fades = false;                // whether its lower edge fades, as it ends at somebody's waist
  float light = 0.92f;               // below 1 is brighter
  bool left = false, right = false;  // whether the painting is cut off at its left, or at its right; that side then fades
  bool leafy = false;                // whether such a side ends in leaves, not in a straight line: for trees
  const Tone* cloth = nullptr;       // a colour for what somebody wears
  float collar = 0;                  // where these clothes begin: 0 is the upper edge, 1 the lower one
};
/// Squares around faces that the rules below don't find, such as one below a banner or beside a wing; trees are shown as a whole. Place and
/// side are shares of the painting's height.
struct Face {
  std::string_view painting;
  float x, y, side;
};
constexpr Face faces[] = {{"portraits/orcs/sovereign", 0.4f, 0.32f, 0.42f},
                          {"portraits/monsters/gryphon", 0.27f, 0.17f, 0.45f},
                          {"portraits/drakes/inferno", 0.19f, 0.21f, 0.46f},
                          {"portraits/woses/ancient-wose", 0, 0, 1},
                          {"portraits/woses/wose", -0.06f, 0, 1}};

Cut cutOf(const Painting& p, const SDL_Surface& s, float shape) {
  const auto is = [&](std::string_view folder) { return p.name.starts_with(folder); };
  const float w = float(s.w), h = float(s.h);
  if (is(smallIcons)) {
    const i64 n = toNumber(std::string_view(p.name).substr(smallIcons.size())).value_or(0);
    return {{float(n % iconsAcross * iconSide), float(n / iconsAcross * iconSide), iconSide, iconSide}, true, false, 0.85f};
  }
  if (is("attacks/")) return {{4, 4, w - 8, h - 8}, true, false, 0.85f};
  if (is("story/")) {
    const float step = std::min(w / shape, h);
    return {{(w - step * shape) / 2, (h - step) / 2, step * shape, step}, false, false, 1};
  }
  const Part all = painted(s);
  const float side = std::max(all.width, all.height);
  const bool bust = is("heads/"), half = bust || endsAtEdge(s, all);
  if (bust && p.head) return {{all.x + all.width / 8, all.y, all.width * 0.75f, all.width * 0.75f}, false, true};
  if (p.head) {
    for (auto& f : faces)
      if (is(f.painting)) return {{f.x * h, f.y * h, f.side * h, f.side * h}};
    const bool person = half && all.height > 0.9f * all.width;
    const float face = person ? std::min(all.width, all.height) * 0.62f : side * 0.92f;
    if (!person) return {{all.x + (all.width - face) / 2, all.y + (all.height - face) / 2, face, face}};
    const float x = middle(s, {all.x, all.y, all.width, face}) - face / 2;  // a weapon or a wing may take room beside the face
    return {{std::clamp(x, all.x, all.x + all.width - face), all.y, face, face}};
  }
  if (is("items/")) return {{all.x - (side - all.width) / 2, all.y - (side - all.height) / 2, side, side}, false, false, 0.85f};
  const Part standing{all.x - (side - all.width) / 2, all.y - (side - all.height), side, side};
  if (is("animals/")) return {standing, false, false, 0.92f};  // animals are shown as a whole, and nothing fades
  return {standing, false, half, 0.92f, all.x<3, all.x + all.width> w - 3, is("portraits/woses/")};
}
/// A colour that a painting's name can end with, after "@" or "+".
struct Tone {
  std::string_view name;
  float grey;
  float r, g, b;
};
constexpr Tone tones[] = {{"white", 0.9f, 1.5f, 1.52f, 1.6f}, {"grey", 0.9f, 0.85f, 0.88f, 0.92f}, {"fire", 0, 1.5f, 0.95f, 0.72f},
                          {"gold", 0.5f, 1.6f, 1.2f, 0.6f},   {"dark", 0.6f, 0.62f, 0.6f, 0.8f},   {"jade", 0.7f, 0.7f, 1.35f, 1.1f},
                          {"blue", 0.7f, 0.7f, 1.05f, 1.7f},  {"black", 0.7f, 0.3f, 0.25f, 0.28f}};
/// After "@" stands the colour of the whole painting, after "+" that of somebody's clothes.
const Tone* toneBehind(char sign, std::string_view name) {
  const size_t at = name.find(sign);
  const auto tone = at == name.npos ? std::end(tones) : std::ranges::find(tones, name.substr(at + 1), &Tone::name);
  return tone == std::end(tones) ? nullptr : tone;
}
Light toned(const Light& c, const Tone& t) {
  const float grey = 0.3f * c.r + 0.59f * c.g + 0.11f * c.b;
  const auto one = [&](float v, float by) { return std::min(c.a, (v + (grey - v) * t.grey) * by); };
  return {one(c.r, t.r), one(c.g, t.g), one(c.b, t.b), c.a};
}
/// Gives cloth and metal another colour, but not skin. They can't be told apart for certain: what may be either takes some of the colour.
Light dyed(const Light& c, const Tone& t, float below) {
  constexpr float soft = 0.08f;
  const auto isMore = [](float one, float other, float by) { return clamp01((one / (other + 0.001f) - by) * 10); };
  const float red = isMore(c.r, c.g, 1.02f), yellow = isMore(c.g, c.b, 0.98f), light = isMore(c.r, c.a, 0.32f);
  const float share = clamp01(below / soft) * (1 - red * yellow * light);
  Light all = c * (1 - share);
  all += toned(c, t) * share;
  return all;
}
/// Returns the picture twice as large. New pixels are mixed along edges, not across them, so that slanted edges stay smooth.
std::shared_ptr<SDL_Surface> doubled(const Source& from) {
  const int w = from.width, h = from.height;
  std::vector<Light> all(size_t(4 * w * h));
  const auto out = [&](int x, int y) -> Light& { return all[size_t(std::clamp(y, 0, 2 * h - 1) * 2 * w + std::clamp(x, 0, 2 * w - 1))]; };
  const auto apart = [](const Light& a, const Light& b) {
    const float r = a.r - b.r, g = a.g - b.g, c = a.b - b.b, alpha = a.a - b.a;
    return 0.0004f + r * r + g * g + c * c + alpha * alpha;
  };
  // Mixes either a with b, or c with d: the two that differ less.
  const auto along = [&](const Light& a, const Light& b, const Light& c, const Light& d) {
    const float one = apart(a, b), other = apart(c, d), share = other * other / (one * one + other * other);
    Light sum = a * (share / 2);
    sum += b * (share / 2);
    sum += c * ((1 - share) / 2);
    sum += d * ((1 - share) / 2);
    return sum;
  };
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) out(2 * x, 2 * y) = from.at(x, y);
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x)
      out(2 * x + 1, 2 * y + 1) = along(from.at(x, y), from.at(x + 1, y + 1), from.at(x + 1, y), from.at(x, y + 1));
  for (int y = 0; y < 2 * h; ++y)
    for (int x = (y + 1) % 2; x < 2 * w; x += 2) out(x, y) = along(out(x - 1, y), out(x + 1, y), out(x, y - 1), out(x, y + 1));
  SDL_Surface* const s = blank(2 * w, 2 * h);
  for (int y = 0; y < s->h; ++y)
    for (int x = 0; x < s->w; ++x) row(s, y)[x] = pack(out(x, y), 1);
  return {s, SDL_FreeSurface};
}
/// Cuts a part out of a painting and gives it this size. cutSharp() doubles small paintings first.
SDL_Surface* cutOut(const SDL_Surface& from, const Cut& cut, const Tone* tone, int width, int height);
SDL_Surface* cutSharp(const SDL_Surface& from, Cut cut, const Tone* tone, int width, int height) {
  constexpr float coarse = 0.8f;
  std::shared_ptr<SDL_Surface> grown;
  for (int times = 0; times < 2 && cut.part.height / float(height) < coarse; ++times) {
    const SDL_Surface& whole = grown ? *grown : from;
    const int left = std::max(0, int(cut.part.x)), top = std::max(0, int(cut.part.y));
    const int right = std::min(whole.w, int(std::ceil(cut.part.x + cut.part.width))),
              bottom = std::min(whole.h, int(std::ceil(cut.part.y + cut.part.height)));
    if (right <= left || bottom <= top) break;
    grown = doubled({&whole, left, top, right - left, bottom - top});
    cut.part = {2 * (cut.part.x - float(left)) - 0.5f, 2 * (cut.part.y - float(top)) - 0.5f, 2 * cut.part.width, 2 * cut.part.height};
  }
  return cutOut(grown ? *grown : from, cut, tone, width, height);
}
/// How far from the side of a picture a tree's leaves end: from 0 to 2 times the width of the soft edge. `down` is how far below the
/// picture's upper edge that is, as a share of its height.
float ragged(float down) { return 1 + 0.6f * std::sin(17 * down + 1) + 0.4f * std::sin(41 * down); }
SDL_Surface* cutOut(const SDL_Surface& from, const Cut& cut, const Tone* tone, int width, int height) {
  constexpr float fading = 0.14f;  // share of the height
  SDL_Surface* const to = blank(width, height);
  const Source source{&from, 0, 0, from.w, from.h};
  const float step = cut.part.height / float(height);
  for (int y = 0; y < to->h; ++y)
    for (int x = 0; x < to->w; ++x) {
      Light c = source.mean(cut.part.x + (float(x) + 0.5f) * cut.part.width / float(width), cut.part.y + (float(y) + 0.5f) * step, step);
      if (cut.fades) c = c * clamp01((float(height - y) - 0.5f) / (fading * float(height)));
      const float across = cut.part.x + (float(x) + 0.5f) * step, soft = fading / 2 * cut.part.height;
      const float edge = cut.leafy ? soft * ragged((float(y) + 0.5f) / float(height)) : 0;
      if (cut.left) c = c * clamp01((across - edge) / soft);
      if (cut.right) c = c * clamp01((float(from.w) - across - edge) / soft);
      if (cut.onBlack && c.a > 0) {
        const float seen = clamp01((std::max({c.r, c.g, c.b}) - 0.02f) / 0.16f) * c.a;
        c = {c.r * seen / c.a, c.g * seen / c.a, c.b * seen / c.a, seen};
      }
      if (tone) c = toned(c, *tone);
      if (cut.cloth) c = dyed(c, *cut.cloth, (float(y) + 0.5f) / float(height) - cut.collar);
      row(to, y)[x] = pack(c, cut.light);
    }
  return to;
}
std::string fileOf(const Painting& p) {
  if (p.name.starts_with(smallIcons)) return "icons.png";
  return p.name.substr(0, p.name.find('@')) + (p.name.starts_with("story/") ? ".jpg" : ".png");
}
/// Makes a landscape a background: dark enough for texts, and fading towards its edges, most of all the lower one. Where the sky is bright,
/// the window's own background can be seen through it.
void melt(SDL_Surface& s) {
  const float w = float(s.w), h = float(s.h), across = std::min(w * 0.22f, h * 0.5f);
  const auto soft = [](float depth) {
    const float t = clamp01(depth);
    return t * t * (3 - 2 * t);
  };
  for (int y = 0; y < s.h; ++y) {
    const float down = float(y) + 0.5f, rows = soft(down / (0.2f * h)) * soft((h - down) / (0.34f * h));
    for (int x = 0; x < s.w; ++x) {
      const float at = float(x) + 0.5f, corner = std::hypot(2 * at / w - 1, 2 * down / h - 1);
      std::uint32_t& c = row(&s, y)[x];
      const std::uint32_t r = c >> 16 & 255, g = c >> 8 & 255, b = c & 255;
      const float bright = float(r + 2 * g + b) / 1020, sky = 0.8f * soft((bright - 0.5f) / 0.35f);
      const float seen = rows * soft(at / across) * soft((w - at) / across) * soft((1.35f - corner) / 0.5f) * (1 - sky);
      // light: 256 leaves a colour as it is.
      const auto light = std::uint32_t(225 - 80 * bright), alpha = std::uint32_t(float(c >> 24) * seen);
      c = alpha << 24 | (r * light >> 8) << 16 | (g * light >> 8) << 8 | b * light >> 8;
    }
  }
}
}  // namespace

Paintings::Paintings() : folder(the<Files>().getWritablePath() / "art") {}
bool Paintings::areHere() {
  if (!any) any = std::filesystem::is_directory(folder);
  return *any;
}

bool Paintings::isHere(const Painting& p) {
  if (p.isDrawn()) return true;
  if (!areHere() || !p) return false;
  const auto file = fileOf(p);
  if (missing.contains(file)) return false;
  if (icons && file == "icons.png") return true;
  if (!std::filesystem::exists(folder / file)) {
    missing.insert(file);
    return false;
  }
  return !the<Pictures>().readAhead || !the<ResourceLoader>().isComing("art/" + file, folder / file, ResourceLoader::PRIORITY_UI);
}
bool Paintings::isAwaited(const Painting& p) {
  return p && the<Pictures>().readAhead && (p.isDrawn() || (areHere() && !missing.contains(fileOf(p))));
}
std::function<SDL_Surface*()> Paintings::drawing(const Painting& p, int width, int height) {
  if (p.isDrawn()) return [=] { return Skin::drawThing(std::string_view(p.name).substr(6), width, height); };
  const auto file = fileOf(p);
  const bool small = p.name.starts_with(smallIcons);
  const std::shared_ptr<SDL_Surface> whole =
      small && icons ? icons
                     : std::shared_ptr<SDL_Surface>(the<ResourceLoader>().takeOrRead("art/" + file, folder / file), SDL_FreeSurface);
  if (!whole) return missing.insert(file), [] { return nullptr; };
  if (small) icons = whole;
  return [=] {
    const bool man = p.name.find("@crown") != p.name.npos;
    const std::shared_ptr<SDL_Surface> bound(man || p.name.find("@pins") != p.name.npos ? Skin::bindHair(*whole, !man) : nullptr,
                                             SDL_FreeSurface);
    const SDL_Surface& from = bound ? *bound : *whole;
    Cut cut = cutOf(p, from, float(width) / float(height));
    constexpr float collar = 0.68f;  // where clothes begin in a bust, as a share of its height
    cut.cloth = toneBehind('+', p.name);
    cut.collar = (collar * float(from.h) - cut.part.y) / cut.part.height;
    SDL_Surface* const drawn = cutSharp(from, cut, toneBehind('@', p.name), width, height);
    if (p.melts) melt(*drawn);
    return drawn;
  };
}
