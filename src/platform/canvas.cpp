#include "platform/canvas.h"

#include <SDL.h>
#include <SDL_image.h>

#include <cmath>

Canvas::Canvas(int width, int height, bool shown) : width(width), height(height) {
  const auto need = [](void* made, const char* what) {
    if (!made) throw Error(text("%s: %s", what, SDL_GetError()));
  };
  if (shown) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw Error(text("no display: %s", SDL_GetError()));
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    window = SDL_CreateWindow("2020", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, SDL_WINDOW_RESIZABLE);
    need(window, "window");
    renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC);
    if (!renderer) renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE);
    need(renderer, "window");
    SDL_RenderSetLogicalSize(renderer, width, height);
  } else {
    memory = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_ARGB8888);
    need(memory, "picture");
    renderer = SDL_CreateSoftwareRenderer(memory);
    need(renderer, "picture");
  }
  SDL_SetRenderDrawBlendMode(renderer, SDL_BLENDMODE_BLEND);
}
Canvas::~Canvas() {
  for (auto& [key, t] : textures)
    if (t.texture) SDL_DestroyTexture(t.texture);
  SDL_DestroyRenderer(renderer);
  if (memory) SDL_FreeSurface(memory);
  if (window) SDL_DestroyWindow(window);
}

const Canvas::Texture& Canvas::get(const std::string& key, const Make& make) {
  auto [at, fresh] = textures.try_emplace(key);
  Texture& t = at->second;
  t.used = frame;
  if (!fresh) return t;
  if (SDL_Surface* drawn = make()) {
    t = {SDL_CreateTextureFromSurface(renderer, drawn), drawn->w, drawn->h, frame};
    SDL_SetTextureBlendMode(t.texture, SDL_BLENDMODE_BLEND);
    bytes += size_t(4 * t.width * t.height);
    SDL_FreeSurface(drawn);
  }
  return t;
}
void Canvas::dropUnused() {
  constexpr size_t limit = 128 << 20;
  constexpr i64 recent = 60;
  if (bytes < limit) return;
  std::erase_if(textures, [&](auto& entry) {
    auto& t = entry.second;
    if (!t.texture || t.used > frame - recent) return false;
    SDL_DestroyTexture(t.texture);
    bytes -= size_t(4 * t.width * t.height);
    return true;
  });
}

void Canvas::begin(Colour c) {
  ++frame;
  clip({});
  SDL_SetRenderDrawColor(renderer, c.r, c.g, c.b, 255);
  SDL_RenderClear(renderer);
}
void Canvas::end() {
  SDL_RenderPresent(renderer);
  dropUnused();
}
static SDL_FRect frect(Rect r) { return {r.x, r.y, r.width, r.height}; }
void Canvas::fill(Rect rect, Colour c) {
  const SDL_FRect r = frect(rect);
  SDL_SetRenderDrawColor(renderer, c.r, c.g, c.b, c.a);
  SDL_RenderFillRectF(renderer, &r);
}
void Canvas::draw(const Texture& t, Rect to, const Look& look) {
  if (!t.texture || !look.tint.a) return;
  const SDL_FRect r = frect(to);
  SDL_SetTextureColorMod(t.texture, look.tint.r, look.tint.g, look.tint.b);
  SDL_SetTextureAlphaMod(t.texture, look.tint.a);
  if (look.rotation == 0 && !look.flipped)
    SDL_RenderCopyF(renderer, t.texture, nullptr, &r);
  else
    SDL_RenderCopyExF(renderer, t.texture, nullptr, &r, look.rotation, nullptr, look.flipped ? SDL_FLIP_HORIZONTAL : SDL_FLIP_NONE);
}
void Canvas::clip(std::optional<Rect> rect) {
  if (!rect) return void(SDL_RenderSetClipRect(renderer, nullptr));
  const SDL_Rect r{int(rect->x), int(rect->y), int(std::ceil(rect->width)), int(std::ceil(rect->height))};
  SDL_RenderSetClipRect(renderer, &r);
}
bool Canvas::save(const std::string& file, Rect part) {
  const SDL_Rect r{int(part.x), int(part.y), std::max(1, int(part.width)), std::max(1, int(part.height))};
  SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, r.w, r.h, 32, SDL_PIXELFORMAT_ARGB8888);
  if (!picture) return false;
  const bool saved = SDL_RenderReadPixels(renderer, &r, SDL_PIXELFORMAT_ARGB8888, picture->pixels, picture->pitch) == 0 &&
                     IMG_SavePNG(picture, file.c_str()) == 0;
  SDL_FreeSurface(picture);
  return saved;
}
