/*
 * Collects the fills and pictures of a frame as strokes and repaints only the places where they
 * differ from the frame before. `begin()` starts the list, `fill()` and `draw()` add to it without
 * painting, and `end()` compares, repaints and shows the result. With a window, painting goes to
 * the texture `target`, which keeps its content between frames; without one it goes to a surface
 * in memory. Pictures are stored as textures by key, through `find()` and `keep()`, and old ones
 * are dropped when they take too much memory.
 */
#include "platform/canvas.h"

#include <SDL.h>
#include <SDL_image.h>

#include <cmath>

Canvas::Canvas(int width, int height, bool shown) : width(width), height(height) {
  const auto need = [](void* made, const char* what) {
    if (!made) throw Error(text("%s: %s", what, SDL_GetError()));
  };
  // SDL reads this hint when a texture is created, so it has to be set before the first one.
  SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
  if (shown) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw Error(text("no display: %s", SDL_GetError()));
    window = SDL_CreateWindow("2020", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, SDL_WINDOW_RESIZABLE);
    need(window, "window");
    renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC | SDL_RENDERER_TARGETTEXTURE);
    if (!renderer) renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE);
    need(renderer, "window");
    SDL_RenderSetLogicalSize(renderer, width, height);
    // What a window holds after it was presented is not defined. Repainting only parts needs a
    // picture that stays, and this is it.
    target = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, width, height);
    need(target, "window");
    SDL_SetTextureBlendMode(target, SDL_BLENDMODE_NONE);
  } else {
    memory = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_ARGB8888);
    need(memory, "picture");
    renderer = SDL_CreateSoftwareRenderer(memory);
    need(renderer, "picture");
  }
  SDL_SetRenderDrawBlendMode(renderer, SDL_BLENDMODE_BLEND);
}
// Strokes hold bare pointers to textures, so the list of the last frame has to go too. With it
// empty, every stroke of the next frame counts as changed.
void Canvas::forget() {
  for (auto& [key, t] : textures)
    if (t.texture) SDL_DestroyTexture(t.texture);
  textures.clear();
  bytes = 0;
  before.clear();
}
Canvas::~Canvas() {
  forget();
  if (target) SDL_DestroyTexture(target);
  // The textures are destroyed before their renderer, and the renderer before the surface or
  // window it draws on.
  SDL_DestroyRenderer(renderer);
  if (memory) SDL_FreeSurface(memory);
  if (window) SDL_DestroyWindow(window);
}

size_t Canvas::Hash::operator()(const Key& k) const {
  size_t h = std::hash<std::string_view>()(k.what);
  for (const unsigned n : {unsigned(k.kind), unsigned(k.width), unsigned(k.height),
                           unsigned(k.colour.r << 16 | k.colour.g << 8 | k.colour.b), unsigned(k.colour.a << 8 | k.shade)})
    h = (h ^ n) * 0x9E3779B97F4A7C15u;
  // Multiplying carries changes only towards the higher bits. This brings them down to the lower
  // ones as well.
  return h ^ h >> 32;
}
const Canvas::Texture* Canvas::find(const Key& key) {
  const auto at = textures.find(key);
  if (at == textures.end()) return nullptr;
  at->second.used = frame;
  return &at->second;
}
// Takes over `drawn` and frees it. Without a surface, or if converting it fails, the entry stays
// with no texture; `find()` then returns it and `draw()` skips it.
const Canvas::Texture& Canvas::keep(const Key& key, SDL_Surface* drawn) {
  Texture& t = textures.emplace(std::piecewise_construct, std::forward_as_tuple(key), std::forward_as_tuple()).first->second;
  t.used = frame;
  if (!drawn) return t;
  if (drawn->format->format != SDL_PIXELFORMAT_ARGB8888) {
    SDL_Surface* const same = SDL_ConvertSurfaceFormat(drawn, SDL_PIXELFORMAT_ARGB8888, 0);
    SDL_FreeSurface(std::exchange(drawn, same));
    if (!drawn) return t;
  }
  applyShade(*drawn, key.shade);
  t = {SDL_CreateTextureFromSurface(renderer, drawn), drawn->w, drawn->h, frame};
  SDL_SetTextureBlendMode(t.texture, SDL_BLENDMODE_BLEND);
  bytes += size_t(4 * t.width * t.height);
  SDL_FreeSurface(drawn);
  return t;
}
void Canvas::dropUnused() {
  constexpr size_t limit = 128 << 20;
  constexpr i64 recent = 60;
  if (bytes < limit) return;
  // Runs only from 128 MiB upwards. In frame 100 it drops textures last used in frame 40 or
  // earlier; entries without a texture stay, as they add nothing to `bytes`.
  std::erase_if(textures, [&](auto& entry) {
    auto& t = entry.second;
    if (!t.texture || t.used > frame - recent) return false;
    SDL_DestroyTexture(t.texture);
    bytes -= size_t(4 * t.width * t.height);
    return true;
  });
}

void Canvas::begin(Colour background) {
  ++frame;
  clipped = {0, 0, float(width), float(height)};
  now.clear();
  // Being the first stroke, the background is also the first thing that `replay()` paints in each
  // damaged place.
  fill(clipped, background);
}
void Canvas::fill(Rect r, Colour c) {
  const Rect seen = r & clipped;
  if (c.a && !seen.isEmpty()) now.push_back({nullptr, r, clipped, seen, c});
}
void Canvas::draw(const Texture& t, Rect to, const PictureLook& look) {
  if (!t.texture || !look.tint.a) return;
  Rect reach = to;
  if (look.rotation != 0) {
    // A turned picture reaches beyond its upright rectangle, at most by half its diagonal from the
    // middle. For 30 by 40 the diagonal is 50, so it grows by (50 - 30) / 2 = 10.
    reach = to.grown((std::hypot(to.width, to.height) - std::min(to.width, to.height)) / 2);
  } else {  // on whole pixels it stays sharp
    to = {std::round(to.x), std::round(to.y), std::round(to.width), std::round(to.height)};
    reach = to;
  }
  const Rect seen = reach & clipped;
  if (!seen.isEmpty()) now.push_back({t.texture, to, clipped, seen, look.tint, look.rotation, look.flipped, look.glowing});
}

/// The places where this frame differs from the one before. Mostly the same strokes come again, and a few of them are changed.
void Canvas::compare() {
  damaged.clear();
  if (now.size() == before.size()) {
    for (size_t i = 0; i < now.size(); ++i)
      if (!(now[i] == before[i])) damage(now[i].seen), damage(before[i].seen);
    return;
  }
  // With a different number of strokes, the equal ones at the start and at the end are left out.
  // If A B C becomes A X B C, only the place of X is damaged.
  const auto [a, b] = std::ranges::mismatch(now, before);
  auto endA = now.end(), endB = before.end();
  while (endA != a && endB != b && endA[-1] == endB[-1]) --endA, --endB;
  for (auto i = a; i != endA; ++i) damage(i->seen);
  for (auto i = b; i != endB; ++i) damage(i->seen);
}
void Canvas::damage(Rect r) {
  constexpr size_t most = 8;  // beyond that, one large place is cheaper
  // The extra 1 makes up for moving the corner back. From 2.6 with width 3.5 the right edge is
  // 6.1; 2 + 4 would miss it, 2 + 5 does not.
  r = {std::floor(r.x), std::floor(r.y), std::ceil(r.width) + 1, std::ceil(r.height) + 1};
  for (size_t i = 0; i < damaged.size();) {
    if ((damaged[i] & r).isEmpty() && damaged.size() < most) {
      ++i;
      continue;
    }
    r = r | damaged[i];
    damaged[i] = damaged.back();
    damaged.pop_back();
    // The joined place may now touch some that were already passed, so the search starts again.
    // The list thus holds at most eight places, and none overlap.
    i = 0;
  }
  damaged.push_back(r);
}
static SDL_Rect whole(Rect r) {
  const int x = int(std::floor(r.x)), y = int(std::floor(r.y));
  return {x, y, int(std::ceil(r.right())) - x, int(std::ceil(r.bottom())) - y};
}
void Canvas::replay(const Rect& part) {
  for (auto& s : now) {
    if ((s.seen & part).isEmpty()) continue;
    const SDL_Rect clip = whole(s.clip & part);
    SDL_RenderSetClipRect(renderer, &clip);
    put(s);
  }
}
void Canvas::put(const Stroke& s) {
  const SDL_FRect to{s.to.x, s.to.y, s.to.width, s.to.height};
  const auto [r, g, b, a] = s.tint;
  if (!s.texture) {
    SDL_SetRenderDrawColor(renderer, r, g, b, a);
    SDL_RenderFillRectF(renderer, &to);
    return;
  }
  // Tint and blending belong to the texture, which several strokes may share, so they are set for
  // each stroke.
  SDL_SetTextureColorMod(s.texture, r, g, b);
  SDL_SetTextureAlphaMod(s.texture, a);
  SDL_SetTextureBlendMode(s.texture, s.glowing ? SDL_BLENDMODE_ADD : SDL_BLENDMODE_BLEND);
  if (s.rotation == 0 && !s.flipped)
    SDL_RenderCopyF(renderer, s.texture, nullptr, &to);
  else
    SDL_RenderCopyExF(renderer, s.texture, nullptr, &to, s.rotation, nullptr, s.flipped ? SDL_FLIP_HORIZONTAL : SDL_FLIP_NONE);
}
void Canvas::end() {
  compare();
  redrawn = 0;
  // If nothing changed, nothing is painted or presented and the window keeps its picture.
  if (!damaged.empty()) {
    if (target) SDL_SetRenderTarget(renderer, target);
    for (auto& part : damaged) {
      replay(part);
      redrawn += double(part.width * part.height) / (width * height);
    }
    SDL_RenderSetClipRect(renderer, nullptr);
    present();
  }
  // This frame becomes the one to compare with, and `begin()` empties the other list.
  std::swap(now, before);
  dropUnused();
}
void Canvas::present() {
  if (target) {
    SDL_SetRenderTarget(renderer, nullptr);
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
    // Blackens the borders that remain when the window has another shape than the canvas.
    SDL_RenderClear(renderer);
    SDL_RenderCopy(renderer, target, nullptr, nullptr);
  }
  SDL_RenderPresent(renderer);
}
bool Canvas::save(const std::string& file, Rect part) {
  const SDL_Rect r{int(part.x), int(part.y), std::max(1, int(part.width)), std::max(1, int(part.height))};
  SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, r.w, r.h, 32, SDL_PIXELFORMAT_ARGB8888);
  if (!picture) return false;
  // Reads from `target`, which still holds the last finished frame after the window was presented.
  if (target) SDL_SetRenderTarget(renderer, target);
  const bool saved = SDL_RenderReadPixels(renderer, &r, SDL_PIXELFORMAT_ARGB8888, picture->pixels, picture->pitch) == 0 &&
                     IMG_SavePNG(picture, file.c_str()) == 0;
  if (target) SDL_SetRenderTarget(renderer, nullptr);
  SDL_FreeSurface(picture);
  return saved;
}
