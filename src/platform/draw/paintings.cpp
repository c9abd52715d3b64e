#include "platform/draw/paintings.h"

#include "base/parts.h"
#include "base/texts.h"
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
      if (row(&s, y)[x] >> 24 > 100)
        left = std::min(left, x), right = std::max(right, x + 1), top = std::min(top, y), bottom = std::max(bottom, y + 1);
  if (right <= left) return {0, 0, float(s.w), float(s.h)};
  return {float(left), float(top), float(right - left), float(bottom - top)};
}
/// Where a line from top to bottom has as much of what can be seen at its left as at its right.
float middle(const SDL_Surface& s, const Part& of) {
  std::vector<int> seen(size_t(s.w));
  for (int y = int(of.y); y < std::min(s.h, int(of.y + of.height)); ++y)
    for (int x = 0; x < s.w; ++x) seen[size_t(x)] += row(&s, y)[x] >> 24 > 100;
  int left = std::accumulate(seen.begin(), seen.end(), 0) / 2;
  return float(std::ranges::find_if(seen, [&](int n) { return (left -= n) < 0; }) - seen.begin());
}

/// How a painting is cut for a square, or, of landscapes, for any place.
struct Cut {
  Part part;
  bool onBlack = false;  // its black is no colour
  bool fades = false;    // it ends where somebody's waist is
  float light = 0.92f;   // below 1 is brighter
};
Cut cutOf(const Painting& p, const SDL_Surface& s, float shape) {
  const auto is = [&](std::string_view folder) { return p.name.starts_with(folder); };
  const float w = float(s.w), h = float(s.h);
  if (is(smallIcons)) {
    const i64 n = toNumber(std::string_view(p.name).substr(smallIcons.size())).value_or(0);
    return {{float(n % iconsAcross * iconSide), float(n / iconsAcross * iconSide), iconSide, iconSide}, true, false, 0.85f};
  }
  if (is("attacks/")) return {{4, 4, w - 8, h - 8}, true, false, 0.85f};
  if (is("heads/")) return {{w / 8, h / 12, w * 0.75f, w * 0.75f}};
  if (is("story/")) {
    const float step = std::min(w / shape, h);
    return {{(w - step * shape) / 2, (h - step) / 2, step * shape, step}, false, false, 1};
  }
  const Part all = painted(s);
  const float side = std::max(all.width, all.height);
  const bool half = all.y + all.height >= h - 3;
  if (p.head) {
    const bool person = half && all.height > 0.9f * all.width;
    const float face = person ? std::min(all.width, all.height) * 0.62f : side * 0.92f;
    if (!person) return {{all.x + (all.width - face) / 2, all.y + (all.height - face) / 2, face, face}};
    const float x = middle(s, {all.x, all.y, all.width, face}) - face / 2;  // beside a weapon or a wing
    return {{std::clamp(x, all.x, all.x + all.width - face), all.y, face, face}};
  }
  if (is("items/")) return {{all.x - (side - all.width) / 2, all.y - (side - all.height) / 2, side, side}, false, false, 0.85f};
  return {{all.x - (side - all.width) / 2, all.y - (side - all.height), side, side}, false, half};
}
SDL_Surface* cutOut(const SDL_Surface& from, const Cut& cut, int width, int height) {
  constexpr float fading = 0.14f;  // of its height
  SDL_Surface* const to = blank(width, height);
  const Source source{&from, 0, 0, from.w, from.h};
  const float step = cut.part.height / float(height);
  for (int y = 0; y < to->h; ++y)
    for (int x = 0; x < to->w; ++x) {
      Light c = source.mean(cut.part.x + (float(x) + 0.5f) * cut.part.width / float(width), cut.part.y + (float(y) + 0.5f) * step, step);
      if (cut.fades) c = c * clamp01((float(height - y) - 0.5f) / (fading * float(height)));
      if (cut.onBlack && c.a > 0) {
        const float seen = clamp01((std::max({c.r, c.g, c.b}) - 0.02f) / 0.16f) * c.a;
        c = {c.r * seen / c.a, c.g * seen / c.a, c.b * seen / c.a, seen};
      }
      row(to, y)[x] = pack(c, cut.light);
    }
  return to;
}
std::string fileOf(const Painting& p) {
  if (p.name.starts_with(smallIcons)) return "icons.png";
  return p.name + (p.name.starts_with("story/") ? ".jpg" : ".png");
}
}  // namespace

Paintings::Paintings() : folder(the<Files>().getWritablePath() / "art") {}
bool Paintings::areHere() {
  if (!any) any = std::filesystem::is_directory(folder);
  return *any;
}

bool Paintings::isHere(const Painting& p) {
  if (!areHere() || !p) return false;
  const auto file = fileOf(p);
  if (missing.contains(file)) return false;
  if (icons && file == "icons.png") return true;
  if (!std::filesystem::exists(folder / file)) return missing.insert(file), false;
  return !the<Pictures>().readAhead || !the<ResourceLoader>().isComing("art/" + file, folder / file, ResourceLoader::PRIORITY_UI);
}
std::function<SDL_Surface*()> Paintings::drawing(const Painting& p, int width, int height) {
  const auto file = fileOf(p);
  const bool small = p.name.starts_with(smallIcons);
  const std::shared_ptr<SDL_Surface> whole =
      small && icons ? icons
                     : std::shared_ptr<SDL_Surface>(the<ResourceLoader>().takeOrRead("art/" + file, folder / file), SDL_FreeSurface);
  if (!whole) return missing.insert(file), [] { return nullptr; };
  if (small) icons = whole;
  return [=] { return cutOut(*whole, cutOf(p, *whole, float(width) / float(height)), width, height); };
}
