#include "platform/draw/canvas.h"

#include <SDL.h>
#include <SDL_image.h>

#include <cmath>
#include <numbers>

#include "platform/art/shapes.h"
#include "platform/art/skin.h"

constexpr const char* nameOfGame = "游戏世界";  // in the desktop's lists of windows and programs

/// Whether OpenGL runs without a graphics card, as a program that imitates one. The client's own drawing is many times quicker then.
static bool imitatesCard(SDL_Renderer* renderer) {
  SDL_RendererInfo info{};
  SDL_GetRendererInfo(renderer, &info);
  if (!std::string_view(info.name).starts_with("opengl")) return false;
  constexpr unsigned cardName = 0x1F01;
  using GetString = const char* (*)(unsigned);
  const auto get = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
  const char* const name = get ? get(cardName) : nullptr;
  if (!name) return false;
  for (const char* known : {"llvmpipe", "softpipe", "SwiftShader", "Software Rasterizer"})
    if (std::string_view(name).find(known) != std::string_view::npos) return true;
  return false;
}

/// Whether somebody has set SDL_RENDER_DRIVER. That driver is used even without a graphics card: so any machine can show how the game looks
/// with one.
static bool isDriverNamed() { return SDL_GetHint(SDL_HINT_RENDER_DRIVER) != nullptr; }
/// Whether there can be a graphics card. To start OpenGL only to learn that there is none would take time.
static bool mayHaveCard() {
#ifdef __LINUX__  // SDL defines this, but not for phones
  std::error_code none;
  return std::filesystem::exists("/dev/dri", none) || std::filesystem::exists("/dev/nvidia0", none);
#else
  return true;
#endif
}
static void expectMade(const void* thing, const char* what) {
  if (!thing) throw Error(text("%s: %s", what, SDL_GetError()));
}
static void giveIcon(SDL_Window* window) {
  SDL_Surface* const icon = Skin::drawThing("taiji", 128, 128);
  SDL_SetWindowIcon(window, icon);
  SDL_FreeSurface(icon);
}

/// Sets what SDL reads when it opens the window and the renderer.
static void setHints() {
  SDL_SetHint(SDL_HINT_APP_NAME, nameOfGame);
  SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
  SDL_SetHint("SDL_WINDOWS_DPI_AWARENESS", "permonitorv2");
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that brings the window to the front also counts in the game
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // otherwise the phone's back button ends the game without asking
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");  // a phone that is held upright would show the game as a narrow strip
  // Keeps KDE from ending the shadows and previews of all windows while the game runs.
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");  // shows the words that an input method offers
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
#ifdef __LINUX__
  // Newer versions of SDL prefer Wayland's own protocol, by which a window can only show what OpenGL draws: that is slow without a card.
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland");
#endif
}
Canvas::Canvas(int width, int height, bool shown) : designWidth(width), designHeight(height), width(width), height(height) {
  setHints();
  if (!shown) {
    makeFramePicture();
    return;
  }
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw Error(text("no display: %s", SDL_GetError()));
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  if (driver == "offscreen") throw Error("no display can be opened");  // SDL would draw, but nobody would see it
  // On Wayland, SDL has to bring its picture to the window by OpenGL.
  if (driver != "wayland") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
  window = SDL_CreateWindow(nameOfGame, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                            SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN);
  expectMade(window, "window");
  giveIcon(window);
  SDL_StopTextInput();  // off until a player begins to write
  if (isDriverNamed() || mayHaveCard()) openRenderer();
  fitToWindow();
}
void Canvas::openRenderer() {
  // If X refuses OpenGL, as on the display of another machine, its error would end the client: SDL asks for OpenGL once before it handles
  // errors.
  using Handler = int (*)(void* display, void* error);
  const auto setErrorHandler = reinterpret_cast<Handler (*)(Handler)>(SDL_LoadFunction(SDL_LoadObject("libX11.so.6"), "XSetErrorHandler"));
  const Handler ignoreError = [](void*, void*) { return 0; };
  const Handler usualHandler = setErrorHandler ? setErrorHandler(ignoreError) : nullptr;
  renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED | SDL_RENDERER_PRESENTVSYNC | SDL_RENDERER_TARGETTEXTURE);
  if (setErrorHandler) setErrorHandler(usualHandler);

  const bool isSlow = renderer && !isDriverNamed() && imitatesCard(renderer);
  if (isSlow) SDL_DestroyRenderer(std::exchange(renderer, nullptr));  // without a renderer, the client itself draws
}
void Canvas::makeFramePicture() {
  if (renderer) {
    target = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, width, height);
    expectMade(target, "window");
    SDL_SetTextureBlendMode(target, SDL_BLENDMODE_NONE);
  } else {
    memory = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_ARGB8888);
    expectMade(memory, "picture");
    SDL_SetSurfaceBlendMode(memory, SDL_BLENDMODE_NONE);
  }
}
void Canvas::freeFramePicture() {
  if (target) SDL_DestroyTexture(std::exchange(target, nullptr));
  if (memory) SDL_FreeSurface(std::exchange(memory, nullptr));
}
void Canvas::setScale(float to) {
  if (to == scale) return;
  forget();  // all pictures have to be drawn anew, at the new scale
  // A held window goes on showing the frame from before the first change of the scale, so that frame is put aside instead of freed.
  if (held && !hasFrameAside()) swapWithFrameAside();
  freeFramePicture();
  scale = to;
  // Rounded up, so that nothing is cut off.
  width = int(std::ceil(float(designWidth) * scale));
  height = int(std::ceil(float(designHeight) * scale));
  makeFramePicture();
}
/// The scale grows in steps, so that neighbouring widgets meet on whole pixels.
constexpr float scaleStep = 1 / 32.f;
void Canvas::fitToWindow() {
  // mostByHand: the largest scale without a card. A larger picture would take longer than a frame, so it is stretched instead.
  constexpr float least = 0.25f, mostByHand = 2;
  if (!window) return;
  int w = 0, h = 0;
  getWindowSizeInPixels(w, h);
  const float fit = std::min(float(w) / float(designWidth), float(h) / float(designHeight));
  setScale(std::clamp(std::floor(fit / scaleStep) * scaleStep, least, renderer ? 4.f : mostByHand));
}
std::optional<std::pair<int, int>> Canvas::getSizeToRemember() const {
  const bool hasSizeOfPlayer = window && !isFullScreen() && !(SDL_GetWindowFlags(window) & (SDL_WINDOW_MAXIMIZED | SDL_WINDOW_MINIMIZED));
  if (!hasSizeOfPlayer) return {};
  std::pair<int, int> size;
  SDL_GetWindowSize(window, &size.first, &size.second);
  return size;
}
void Canvas::setWindowSize(int w, int h) {
  if (!window) return;
  SDL_SetWindowSize(window, w, h);
  SDL_SetWindowPosition(window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
  fitToWindow();
}
void Canvas::showWindow() {
  if (window) SDL_ShowWindow(window);
  begin({0, 0, 0, 255});  // shows black until the first picture
  end();
}
static SDL_Rect displayRoom() {
  SDL_Rect room{};
  SDL_GetDisplayUsableBounds(0, &room);
  return room;
}
bool Canvas::hasRoomFor(int w, int h) const {
  const SDL_Rect room = window ? displayRoom() : SDL_Rect{};
  return w <= room.w && h <= room.h;
}
void Canvas::fitDisplay() {
  constexpr float share = 0.92f;  // how much of the display the window may take: its frame needs room, too
  const SDL_Rect room = window ? displayRoom() : SDL_Rect{};
  if (room.w <= 0) return;
  const float fit = std::min(float(room.w) / float(designWidth), float(room.h) / float(designHeight)) * share;
  // At sizes such as 1.25 and 1.5, more edges of widgets lie on whole pixels and look sharp. A small display can't spare the room for that.
  constexpr float quarter = 0.25f;
  const float step = fit < 1 ? scaleStep : quarter;
  const float size = std::floor(fit / step) * step;  // 1: as large as the design
  setWindowSize(int(std::ceil(float(designWidth) * size)), int(std::ceil(float(designHeight) * size)));
}
int Canvas::getRefreshRate() const {
  constexpr int usual = 60;
  if (!renderer) return usual;  // the processor draws, and has enough to do
  SDL_DisplayMode mode{};       // its rate stays 0 if the display doesn't say it
  SDL_GetCurrentDisplayMode(std::max(0, SDL_GetWindowDisplayIndex(window)), &mode);
  return std::max(usual, mode.refresh_rate);
}
bool Canvas::isFullScreen() const { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN; }
void Canvas::switchFullScreen() {
  if (window) SDL_SetWindowFullscreen(window, isFullScreen() ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}
/// The window's size in pixels. The renderer isn't asked for it, as it would return the size of what it draws into at the moment.
void Canvas::getWindowSizeInPixels(int& w, int& h) const {
  if (renderer) {
    SDL_GetWindowSizeInPixels(window, &w, &h);
  } else if (const SDL_Surface* const shown = SDL_GetWindowSurface(window)) {
    w = shown->w;
    h = shown->h;
  }
}
void Canvas::forget() {
  for (auto& [key, t] : textures) drop(t);
  for (auto& t : sortedOut) drop(t);
  drop(std::exchange(keptFrame, {}));  // what keepLastFrame() has drawn
  textures.clear();
  sortedOut.clear();
  lastStrokes.clear();
}
void Canvas::reopenRenderer() {
  forget();
  if (!renderer) return;
  freeFramePicture();
  asideTarget = nullptr;  // it ends with the renderer
  SDL_DestroyRenderer(renderer);
  openRenderer();
  makeFramePicture();
}
void Canvas::forgetUnseen() {
  std::erase_if(textures, [&](auto& known) {
    if (known.second.used == frame) return false;
    drop(known.second);
    return true;
  });
  for (auto& t : sortedOut) drop(t);  // those that dropUnused() has left for later frames
  sortedOut.clear();
}
Canvas::~Canvas() {
  forget();
  if (asideTarget) SDL_DestroyTexture(asideTarget);
  SDL_FreeSurface(asideMemory);
  freeFramePicture();
  if (renderer) SDL_DestroyRenderer(renderer);
  if (window) SDL_DestroyWindow(window);
}

size_t Canvas::Hash::operator()(const Key& k) const {
  size_t h = std::hash<std::string_view>()(k.what);
  for (const unsigned n : {unsigned(k.kind), unsigned(k.width), unsigned(k.height), unsigned(k.scale),
                           unsigned(k.colour.r << 16 | k.colour.g << 8 | k.colour.b), unsigned(k.colour.a << 8 | k.shade)})
    h = (h ^ n) * 0x9E3779B97F4A7C15u;
  return h ^ h >> 32;
}
const Canvas::Texture* Canvas::find(const Key& key) {
  const auto at = textures.find(key);
  if (at == textures.end()) return nullptr;
  at->second.used = frame;
  return &at->second;
}
static bool isOpaque(const SDL_Surface& s) {
  for (int y = 0; y < s.h; ++y) {
    const std::uint32_t* const line = shapes::row(&s, y);
    if (!std::all_of(line, line + s.w, [](std::uint32_t pixel) { return pixel >> 24 == 255; })) return false;
  }
  return true;
}
/// The smallest part that holds everything that isn't transparent; one pixel if all of the picture is.
static Rect partSeen(const SDL_Surface& s) {
  int left = s.w;
  int right = 0;
  int top = s.h;
  int bottom = 0;
  for (int y = 0; y < s.h; ++y) {
    const std::uint32_t* const line = shapes::row(&s, y);
    const auto isSeen = [](std::uint32_t pixel) { return pixel >> 24 != 0; };
    const int first = int(std::find_if(line, line + s.w, isSeen) - line);
    if (first == s.w) continue;
    int end = s.w;
    while (!isSeen(line[end - 1])) --end;
    left = std::min(left, first);
    right = std::max(right, end);
    top = std::min(top, y);
    bottom = y + 1;
  }
  return right ? Rect{float(left), float(top), float(right - left), float(bottom - top)} : Rect{0, 0, 1, 1};
}
/// Cuts a picture down to a part. The part stays in the same memory, as new memory would cost more time than all the rest.
static void cutTo(SDL_Surface& s, const Rect& part) {
  const int x = int(part.x);
  const int y = int(part.y);
  const int width = int(part.width);
  const int height = int(part.height);
  if (width == s.w && height == s.h) return;
  auto* const first = static_cast<std::uint32_t*>(s.pixels);
  for (int row = 0; row < height; ++row) std::copy_n(shapes::row(&s, y + row) + x, width, first + row * width);
  s.w = width;
  s.h = height;
  s.pitch = 4 * width;
  s.pixels = SDL_SIMDRealloc(s.pixels, size_t(s.pitch) * size_t(height));
  SDL_SetClipRect(&s, nullptr);
}
/// Returns the picture with the kind of pixels that all kept pictures have, and frees the given one if it has others. Null if that fails.
static SDL_Surface* withUsualPixels(SDL_Surface* drawn) {
  if (!drawn || drawn->format->format == SDL_PIXELFORMAT_ARGB8888) return drawn;
  SDL_Surface* const converted = SDL_ConvertSurfaceFormat(drawn, SDL_PIXELFORMAT_ARGB8888, 0);
  SDL_FreeSurface(drawn);
  return converted;
}
const Canvas::Texture& Canvas::keep(const Key& key, SDL_Surface* drawn) {
  const auto entry = textures.emplace(std::piecewise_construct, std::forward_as_tuple(key), std::forward_as_tuple()).first;
  Texture& t = entry->second;
  t.used = frame;
  SDL_Surface* const picture = withUsualPixels(drawn);
  if (!picture) return t;
  applyShade(*picture, key.shade);
  t = {.width = picture->w, .height = picture->h, .kept = partSeen(*picture), .used = frame, .opaque = isOpaque(*picture)};
  cutTo(*picture, t.kept);
  if (renderer) {
    t.texture = SDL_CreateTextureFromSurface(renderer, picture);
    SDL_FreeSurface(picture);
  } else {
    t.pixels = picture;
    if (!t.opaque) t.streaks = pixels::findStreaks(*picture);
  }
  bytes += t.bytes();
  return t;
}
void Canvas::drop(const Texture& t) {
  if (t.texture) SDL_DestroyTexture(t.texture);
  SDL_FreeSurface(t.pixels);
  bytes -= t.bytes();
}
/// Returns the number of a frame: pictures that were last used in it or earlier have to be freed, so that the others take no more than
/// `most` bytes. -1: no picture has to be freed.
static i64 lastToGo(const auto& textures, float most) {
  std::vector<std::pair<i64, float>> sizes;
  for (auto& [key, t] : textures) sizes.emplace_back(t.used, float(t.bytes()));
  std::ranges::sort(sizes, std::greater());
  float kept = 0;
  for (auto& [used, size] : sizes) {
    kept += size;
    if (kept > most) return used;
  }
  return -1;
}
/// Sorts out the pictures that were shown longest ago, so that the others take no more than `most` bytes. Those shown lately stay anyway.
void Canvas::sortOut(float most) {
  constexpr i64 recent = 60;  // frames
  const i64 last = std::min(frame - recent, lastToGo(textures, most));
  std::erase_if(textures, [&](auto& entry) {
    auto& t = entry.second;
    const bool isMissing = !t.width;  // it takes no memory
    if (isMissing || t.used > last) return false;
    sortedOut.push_back(std::move(t));
    return true;
  });
}
/// Once all pictures take too much memory, sorts some of them out. Frees a few of these in each frame.
void Canvas::dropUnused() {
  const float larger = scale < 1 ? scale : scale * scale;  // pictures grow in width and height; small windows get more room than that
  // in bytes
  const float full = larger * (48 << 20);
  const float overfull = larger * (64 << 20);
  const auto isOverfull = [&] { return float(bytes) >= overfull; };
  const bool isFull = float(bytes) >= full;
  const bool isFreeing = !sortedOut.empty();  // `bytes` still counts these pictures, which will soon be gone
  if ((isFull && !isFreeing) || isOverfull()) sortOut(0.75f * full);
  constexpr int freedInAFrame = 8;  // to free hundreds at once would delay the frame; more are freed only while memory is overfull
  for (int freed = 0; !sortedOut.empty() && (freed < freedInAFrame || isOverfull()); ++freed) {
    drop(sortedOut.back());
    sortedOut.pop_back();
  }
}

void Canvas::begin(Colour background) {
  ++frame;
  if (!memory && !target) makeFramePicture();  // made only now, as the window's size could change until the first frame
  clipped = {0, 0, float(width), float(height)};
  strokes.clear();
  fill(clipped, background);
}
void Canvas::fill(Rect r, Colour c) {
  const Rect seen = r & clipped;
  if (!c.a || seen.isEmpty()) return;
  const auto least = [](float v) { return std::max(1.f, std::trunc(v)); };  // a card might not draw a thinner line at all
  const Rect place{std::trunc(r.x), std::trunc(r.y), least(r.width), least(r.height)};
  strokes.push_back({.texture = nullptr, .to = place, .clip = clipped, .seen = seen, .tint = c});
}
/// Where the kept part of a picture lies while the whole picture lies at `to`.
static Rect placeOfKept(const Canvas::Texture& t, Rect to, const PictureLook& look) {
  const float across = to.width / float(t.width);
  const float down = to.height / float(t.height);
  const float left = look.flipped ? float(t.width) - t.kept.right() : t.kept.x;
  Rect part{to.x + across * left, to.y + down * t.kept.y, across * t.kept.width, down * t.kept.height};
  if (look.rotation == 0) return part;
  const float angle = look.rotation * std::numbers::pi_v<float> / 180;
  const float cos = std::cos(angle);
  const float sin = std::sin(angle);
  const float x = part.x + part.width / 2 - to.x - to.width / 2;
  const float y = part.y + part.height / 2 - to.y - to.height / 2;
  // The part turns around the middle of the whole picture.
  part.x += cos * x - sin * y - x;
  part.y += sin * x + cos * y - y;
  return part;
}
void Canvas::draw(const Texture& t, Rect to, const PictureLook& look) {
  if (!t.width || !look.tint.a) return;
  const auto whole = [](float v) { return std::floor(v + 0.5f); };  // std::round would leave a gap between neighbours at 0
  const bool isTurned = look.rotation != 0;
  Rect part, reach;  // reach: a rectangle around the part, even if it is turned
  if (isTurned) {
    part = placeOfKept(t, to, look);
    reach = part.grown((std::hypot(part.width, part.height) - std::min(part.width, part.height)) / 2);
  } else {  // a picture stays sharp on whole pixels
    const Rect exact = placeOfKept(t, {whole(to.x), whole(to.y), whole(to.width), whole(to.height)}, look);
    part = {whole(exact.x), whole(exact.y), whole(exact.right()) - whole(exact.x), whole(exact.bottom()) - whole(exact.y)};
    reach = part;
  }
  const Rect seen = reach & clipped;
  if (seen.isEmpty()) return;
  auto how = Stroke::Blend;
  if (t.opaque && look.tint.a == 255 && !isTurned) how = Stroke::Cover;
  if (look.glowing) how = Stroke::Glow;
  strokes.push_back({.texture = &t,
                     .to = part,
                     .clip = clipped,
                     .seen = seen,
                     .tint = look.tint,
                     .rotation = look.rotation,
                     .flipped = look.flipped,
                     .how = how});
}

Rect Canvas::reachSince(size_t stroke) const {
  Rect all;
  for (; stroke < strokes.size(); ++stroke) all = all.isEmpty() ? strokes[stroke].seen : all | strokes[stroke].seen;
  return all;
}

/// Finds the places where this frame differs from the one before. Mostly it has the same strokes, except that a few have changed, come
/// or gone.
void Canvas::compare() {
  constexpr size_t ahead = 16;  // strokes that may come or go together; if more do, all after them count as changed
  damaged.clear();
  const size_t count = strokes.size();
  const size_t lastCount = lastStrokes.size();
  size_t i = 0, j = 0;  // where the comparison stands: in this frame, and in the one before
  const auto isSame = [&](size_t moreNow, size_t moreBefore) {
    const size_t now = i + moreNow;
    const size_t before = j + moreBefore;
    return now < count && before < lastCount && strokes[now] == lastStrokes[before];
  };
  struct Difference {
    size_t now, before;  // how many strokes only this frame has here, and how many only the one before
  };
  const auto findDifference = [&]() -> Difference {
    for (size_t n = 1; n <= ahead; ++n) {
      if (isSame(n, n)) return {n, n};  // n strokes have changed
      if (isSame(n, 0)) return {n, 0};  // n strokes have come
      if (isSame(0, n)) return {0, n};  // n strokes have gone
    }
    return {i < count ? 1u : 0u, j < lastCount ? 1u : 0u};
  };
  while (i < count || j < lastCount) {
    if (isSame(0, 0)) {
      ++i;
      ++j;
      continue;
    }
    const Difference different = findDifference();
    for (size_t n = 0; n < different.now; ++n) damage(strokes[i++].seen);
    for (size_t n = 0; n < different.before; ++n) damage(lastStrokes[j++].seen);
  }
}
/// Notes a place that has to be drawn again. Places near each other are joined. Once there are too many, a new one is joined with the place
/// where that wastes the fewest pixels.
void Canvas::damage(Rect r) {
  constexpr size_t most = 16;     // places
  constexpr float little = 2000;  // pixels that joined places may draw without need
  const auto area = [](Rect a) { return a.width * a.height; };
  r = {std::floor(r.x), std::floor(r.y), std::ceil(r.width) + 1, std::ceil(r.height) + 1};
  while (!damaged.empty()) {
    const auto waste = [&](Rect other) { return area(r | other) - area(r) - area(other); };
    const auto best = std::ranges::min_element(damaged, {}, waste);
    if (waste(*best) > little && damaged.size() < most) break;
    r = r | *best;
    *best = damaged.back();
    damaged.pop_back();
  }
  damaged.push_back(r);
}
static SDL_Rect whole(Rect r) {
  const int x = int(std::floor(r.x));
  const int y = int(std::floor(r.y));
  return {x, y, int(std::ceil(r.right())) - x, int(std::ceil(r.bottom())) - y};
}
/// Draws a part of the frame. In memory, several cores share a large one.
void Canvas::redraw(const Rect& part) {
  constexpr float worth = 200000;  // pixels: a smaller part is drawn by one core
  constexpr int count = 24;        // more bands than cores, as some bands take longer than others
  if (!memory || part.width * part.height < worth) return replay(part);
  const float height = std::ceil(part.height / count);
  bands.draw(count, [&](int band) { replay(part & Rect{part.x, part.y + float(band) * height, part.width, height}); });
}
void Canvas::replay(const Rect& part) const {
  for (auto& s : strokes) {
    if ((s.seen & part).isEmpty()) continue;
    const SDL_Rect clip = whole(s.clip & part);
    put(s, clip);
  }
}
void Canvas::put(const Stroke& s, const SDL_Rect& clip) const {
  if (memory) {
    if (!s.texture) return pixels::fill(*memory, clip, s.to, s.tint);
    const PictureLook look{.tint = s.tint, .rotation = s.rotation, .flipped = s.flipped, .glowing = s.how == Stroke::Glow};
    return pixels::draw(*memory, clip, *s.texture->pixels, s.to, look, s.how == Stroke::Cover, s.texture->streaks);
  }
  SDL_RenderSetClipRect(renderer, &clip);
  const SDL_FRect to{s.to.x, s.to.y, s.to.width, s.to.height};
  const auto [r, g, b, a] = s.tint;
  if (!s.texture) {
    SDL_SetRenderDrawBlendMode(renderer, a == 255 ? SDL_BLENDMODE_NONE : SDL_BLENDMODE_BLEND);
    SDL_SetRenderDrawColor(renderer, r, g, b, a);
    SDL_RenderFillRectF(renderer, &to);
    return;
  }
  SDL_Texture* const picture = s.texture->texture;
  SDL_SetTextureColorMod(picture, r, g, b);
  SDL_SetTextureAlphaMod(picture, a);
  constexpr SDL_BlendMode modes[] = {SDL_BLENDMODE_BLEND, SDL_BLENDMODE_NONE, SDL_BLENDMODE_ADD};  // in the order of Stroke::How
  SDL_SetTextureBlendMode(picture, modes[s.how]);
  if (s.rotation == 0 && !s.flipped)
    SDL_RenderCopyF(renderer, picture, nullptr, &to);
  else
    SDL_RenderCopyExF(renderer, picture, nullptr, &to, s.rotation, nullptr, s.flipped ? SDL_FLIP_HORIZONTAL : SDL_FLIP_NONE);
}
void Canvas::keepLastFrame(size_t strokeCount) {
  if (!strokeCount || lastStrokes.empty()) return drop(std::exchange(keptFrame, {}));
  // The strokes are drawn into a new picture, which takes the place of the frame's own meanwhile.
  SDL_Surface* const frameMemory = std::exchange(memory, nullptr);
  SDL_Texture* const frameTarget = std::exchange(target, nullptr);
  makeFramePicture();
  if (target) SDL_SetRenderTarget(renderer, target);
  for (auto& s : std::span(lastStrokes).first(std::min(strokeCount, lastStrokes.size()))) put(s, whole(s.clip));
  if (target) SDL_SetRenderTarget(renderer, nullptr);
  drop(keptFrame);  // only now: the last frame may have shown the old one
  keptFrame = {.texture = std::exchange(target, frameTarget),
               .pixels = std::exchange(memory, frameMemory),
               .width = width,
               .height = height,
               .kept = {0, 0, float(width), float(height)},
               .used = frame,
               .opaque = true};
  bytes += keptFrame.bytes();
}
void Canvas::end() {
  compare();
  redrawn = 0;
  if (!damaged.empty()) {
    if (target) SDL_SetRenderTarget(renderer, target);
    for (auto& part : damaged) {
      redraw(part);
      redrawn += double(part.width * part.height) / (width * height);
    }
    if (renderer) SDL_RenderSetClipRect(renderer, nullptr);
    if (!held) send(damaged);  // after hold(true), the window goes on showing an earlier picture
  }
  std::swap(strokes, lastStrokes);
  dropUnused();
}
void Canvas::present() {
  if (!frame) return;
  const Rect all{0, 0, float(width), float(height)};
  // If a frame was put aside, the held window goes on showing that one. It takes the place of the newest frame while send() runs.
  const bool showsFrameAside = hasFrameAside();
  if (showsFrameAside) swapWithFrameAside();
  send({&all, 1});
  if (showsFrameAside) swapWithFrameAside();
}
void Canvas::swapWithFrameAside() {
  std::swap(memory, asideMemory);
  std::swap(target, asideTarget);
}
void Canvas::hold(bool on) {
  held = on;
  if (on) return;
  if (asideTarget) SDL_DestroyTexture(std::exchange(asideTarget, nullptr));
  SDL_FreeSurface(std::exchange(asideMemory, nullptr));
  present();
}
/// Copies the picture into the window, where it may be stretched: smoothly if both have the same sort of pixels.
static void copyInto(SDL_Surface& window, SDL_Rect place, SDL_Surface& picture) {
  const bool hasSamePixels = window.format->BytesPerPixel == 4 && window.format->Rmask == picture.format->Rmask;
  // The window's pixels as a surface of the picture's format, which stretching needs.
  SDL_Surface* const same =
      hasSamePixels ? SDL_CreateRGBSurfaceWithFormatFrom(window.pixels, window.w, window.h, 32, window.pitch, picture.format->format)
                    : nullptr;
  const bool fits = place.w == picture.w && place.h == picture.h;  // mostly true, and copying is many times as quick as stretching
  const bool isStretched = same && !fits && SDL_SoftStretchLinear(&picture, nullptr, same, &place) == 0;
  if (!isStretched) SDL_BlitScaled(&picture, nullptr, same ? same : &window, &place);
  SDL_FreeSurface(same);
}
void Canvas::sendByCard() {
  SDL_SetRenderTarget(renderer, nullptr);
  int w = 0, h = 0;
  getWindowSizeInPixels(w, h);
  const SDL_Rect to = placeInWindow(w, h);
  SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
  SDL_RenderClear(renderer);
  SDL_RenderCopy(renderer, target, nullptr, &to);
  constexpr Uint64 unseen = 500;  // milliseconds: if a picture takes longer, nobody sees the window
  const Uint64 begun = SDL_GetTicks64();
  SDL_RenderPresent(renderer);
  // While the window is covered or the screen is dark, a desktop may take only one picture a second. The game must go on meanwhile, as a
  // hunt may be under way: it no longer waits for the desktop.
  late = SDL_GetTicks64() - begun > unseen ? late + 1 : 0;
  if (late == 2) SDL_RenderSetVSync(renderer, 0);  // a single late frame may be the driver's first
}
/// Shows these parts of a picture that isn't stretched. place: where the whole picture lies in the window.
static void sendParts(SDL_Window* window, SDL_Rect place, SDL_Surface* picture, std::span<const Rect> parts) {
  SDL_Surface* const shown = SDL_GetWindowSurface(window);
  std::vector<SDL_Rect> sent;
  const SDL_Rect all{0, 0, picture->w, picture->h};
  for (auto& part : parts) {
    SDL_Rect r = whole(part);
    if (!SDL_IntersectRect(&r, &all, &r)) continue;
    SDL_Rect to{r.x + place.x, r.y + place.y, r.w, r.h};
    SDL_BlitSurface(picture, &r, shown, &to);
    sent.push_back(to);
  }
  SDL_UpdateWindowSurfaceRects(window, sent.data(), int(sent.size()));
}
/// Brings the picture into the window: with a card as a whole, otherwise only the parts that have changed.
void Canvas::send(std::span<const Rect> parts) {
  if (target) return sendByCard();
  SDL_Surface* const shown = window ? SDL_GetWindowSurface(window) : nullptr;
  if (!shown) return;
  const SDL_Rect place = placeInWindow(shown->w, shown->h);
  const bool isStretched = place.w != width || place.h != height;
  const bool isAll = parts.size() == 1 && parts[0].width >= float(width) && parts[0].height >= float(height);
  if (!isStretched && !isAll) return sendParts(window, place, memory, parts);
  const bool hasBars = place.w < shown->w || place.h < shown->h;  // black ones, beside the picture or above and below it
  if (hasBars) SDL_FillRect(shown, nullptr, 0);
  copyInto(*shown, place, *memory);
  SDL_UpdateWindowSurface(window);
}
/// Where the picture lies in the window: in the middle, and as large as the window allows.
SDL_Rect Canvas::placeInWindow(int windowWidth, int windowHeight) const {
  const float largest = std::min(float(windowWidth) / float(designWidth), float(windowHeight) / float(designHeight));
  const bool isStretched = largest < scale || largest >= scale + scaleStep;  // not for less than a step, as that would only blur it
  const int w = isStretched ? int(std::lround(float(designWidth) * largest)) : width;
  const int h = isStretched ? int(std::lround(float(designHeight) * largest)) : height;
  return {(windowWidth - w) / 2, (windowHeight - h) / 2, std::max(1, w), std::max(1, h)};
}
std::pair<float, float> Canvas::placeOf(int x, int y) const {
  if (!window) return {float(x), float(y)};
  int w = 0, h = 0;
  SDL_GetWindowSize(window, &w, &h);
  const SDL_Rect at = placeInWindow(w, h);
  return {float((x - at.x) * designWidth) / float(at.w), float((y - at.y) * designHeight) / float(at.h)};
}
/// For a box that the player writes in: an input method offers its words beside it.
void Canvas::beginText(Rect r) {
  int w = 0, h = 0;
  SDL_GetWindowSize(window, &w, &h);
  const SDL_Rect at = placeInWindow(w, h);
  const float by = float(at.w) / float(designWidth);
  const SDL_Rect box{at.x + int(r.x * by), at.y + int(r.y * by), int(r.width * by), int(r.height * by)};
  SDL_SetTextInputRect(&box);
  SDL_StartTextInput();
}
std::pair<float, float> Canvas::placeOfShare(float shareX, float shareY) const {
  int w = designWidth;
  int h = designHeight;
  if (window) SDL_GetWindowSize(window, &w, &h);
  return placeOf(int(shareX * float(w)), int(shareY * float(h)));
}
bool Canvas::save(const std::string& file, Rect part) {
  const SDL_Rect r{int(part.x * scale), int(part.y * scale), std::max(1, int(part.width * scale)), std::max(1, int(part.height * scale))};
  SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, r.w, r.h, 32, SDL_PIXELFORMAT_ARGB8888);
  if (!picture) return false;
  if (target) SDL_SetRenderTarget(renderer, target);
  const bool copied = memory ? SDL_BlitSurface(memory, &r, picture, nullptr) == 0
                             : SDL_RenderReadPixels(renderer, &r, SDL_PIXELFORMAT_ARGB8888, picture->pixels, picture->pitch) == 0;
  if (target) SDL_SetRenderTarget(renderer, nullptr);
  const bool saved = copied && IMG_SavePNG(picture, file.c_str()) == 0;
  SDL_FreeSurface(picture);
  return saved;
}
