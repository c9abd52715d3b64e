#include "platform/draw/font.h"

#include <SDL_ttf.h>

#include <filesystem>

#include "platform/art/shapes.h"
#include "platform/os/files.h"

static std::string systemFont() {
  for (const char* path : {"/usr/share/fonts/truetype/wqy/wqy-microhei.ttc", "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc"})
    if (std::filesystem::exists(path)) return path;
  throw Error("no Chinese font: install the package fonts-wqy-microhei");
}

Fonts::Fonts() : file(systemFont()) {
  if (file.getBytes().empty()) throw Error(text("font %s: can't be read", systemFont()));
  if (TTF_Init() != 0) throw Error(text("fonts: %s", TTF_GetError()));
}
Fonts::~Fonts() {
  for (auto& [size, font] : sizes) TTF_CloseFont(font);
  if (titles) TTF_CloseFont(titles);
  TTF_Quit();
}
/// Returns null if the file is no typeface.
static TTF_Font* openFont(const MappedFile& file, int size) {
  constexpr int closesIt = 1;
  const auto bytes = file.getBytes();
  TTF_Font* const font = TTF_OpenFontRW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), closesIt, size);
  if (!font) return nullptr;
  TTF_SetFontHinting(font, TTF_HINTING_LIGHT);
  TTF_SetFontKerning(font, 0);
  return font;
}
TTF_Font* Fonts::of(int size) {
  TTF_Font*& font = sizes[size];
  if (!font) font = openFont(file, size);
  if (!font) throw Error(text("font: %s", TTF_GetError()));
  return font;
}
/// A letter's width at a size of 1, measured at a large size. At small sizes SDL_ttf returns whole pixels, although it draws letters
/// between them, too: a number would come out too short by half a digit.
float Fonts::advance(char32_t letter) {
  constexpr int large = 1000;
  const auto [at, fresh] = advances.try_emplace(letter, 0.f);
  int wide = 0;
  if (fresh && TTF_GlyphMetrics32(of(large), letter, nullptr, nullptr, nullptr, nullptr, &wide) == 0) at->second = float(wide) / large;
  return at->second;
}
float Fonts::width(std::string_view text, int size) {
  float sum = 0;
  while (!text.empty()) sum += advance(takeLetter(text));
  return sum * float(size);
}
std::string Fonts::drawable(std::string_view text) {
  constexpr int any = 20;
  TTF_Font* const font = of(any);
  std::string kept;
  while (!text.empty()) {
    const std::string_view before = text;
    const char32_t letter = takeLetter(text);
    if (TTF_GlyphIsProvided32(font, letter) && advance(letter) > 0) kept += before.substr(0, before.size() - text.size());
  }
  return kept;
}
namespace {
/// Draws letters, of which only the alpha counts. They are made thicker here, not by SDL_ttf: its newer versions also move thicker letters
/// apart, so that they would no longer fit into their place.
SDL_Surface* write(TTF_Font* font, const std::string& text, int thicker) {
  const std::string withRoom = thicker ? text + ' ' : text;
  SDL_Surface* const letters = TTF_RenderUTF8_Blended(font, withRoom.c_str(), {255, 255, 255, 255});
  for (int y = 0; letters && y < letters->h; ++y) {
    auto* const line = shapes::row(letters, y);
    for (int done = 0; done < thicker; ++done)
      for (int x = letters->w - 1; x > 0; --x) line[x] = std::min((line[x] >> 24) + (line[x - 1] >> 24), 255u) << 24;
  }
  return letters;
}
/// How much of a pixel the letters cover, from 0 to 1; 0 beyond the edges of their picture.
double cover(const SDL_Surface* s, int x, int y) {
  if (!s || x < 0 || y < 0 || x >= s->w || y >= s->h) return 0;
  return double(shapes::row(s, y)[x] >> 24) / 255;
}
std::uint32_t over(Colour front, double covered, Colour back, double below) {  // front over back, neither of them multiplied by its alpha
  const double rest = below * (1 - covered), all = covered + rest;
  if (all <= 0) return 0;
  const Colour c = back.mix(front, covered / all);
  return std::uint32_t(all * 255 + 0.5) << 24 | std::uint32_t(c.r) << 16 | std::uint32_t(c.g) << 8 | c.b;
}
}  // namespace

/// Whether a text is written in the typeface of titles. Only Chinese letters are, since they are as wide there as in the plain typeface.
/// Numbers are easier to read in the plain one.
bool Fonts::isTitle(std::string_view text) {
  if (!searched) {
    searched = true;
    constexpr int any = 20;
    if (!titles) titles = openFont(titleFile.emplace(the<Files>().getWritablePath() / "art" / "title.ttf"), any);
  }
  if (!titles) return false;
  constexpr char32_t chinese = 0x2E80;
  while (!text.empty())
    if (const char32_t letter = takeLetter(text);
        letter != ' ' && letter != U'·' && (letter < chinese || !TTF_GlyphIsProvided32(titles, letter)))
      return false;
  return true;
}

SDL_Surface* Fonts::draw(const std::string& text, const LetterLook& look) {
  if (text.find_first_not_of(' ') == text.npos) return nullptr;
  const bool art = look.face == Face::Art;
  const bool title = art && isTitle(text);
  if (title) TTF_SetFontSize(titles, look.size);
  TTF_Font* const font = title ? titles : of(look.size);
  const int margin = look.margin(), thicker = art && !title ? look.size / 10 : 0;
  SDL_Surface* const letters = write(font, text, thicker);
  SDL_Surface* edge = nullptr;
  if (margin) {
    TTF_SetFontOutline(font, margin);
    edge = write(font, text, thicker);
    TTF_SetFontOutline(font, 0);
  }
  if (!letters) return nullptr;
  SDL_Surface* const out =
      SDL_CreateRGBSurfaceWithFormat(0, letters->w + 2 * margin + 1, letters->h + 2 * margin + 1, 32, SDL_PIXELFORMAT_ARGB8888);
  const Colour dark = look.edge.a ? look.edge : rgb(0x140c06), light = look.colour.mix({}, 0.7),
               deep = look.colour.mix(rgb(0x8a4408), 0.38);
  const double fatter = title ? std::clamp(look.size / 40.0, 0.5, 1.0) : 0;  // the strokes of the titles' typeface are thin
  const auto covered = [&](int x, int y) {
    const double own = cover(letters, x, y);
    if (!title || own >= 1) return own;
    return std::max(
        own, fatter * std::max({cover(letters, x - 1, y), cover(letters, x + 1, y), cover(letters, x, y - 1), cover(letters, x, y + 1)}));
  };
  for (int y = 0; out && y < out->h; ++y) {
    const double down = std::clamp((y - margin - letters->h * 0.2) / (letters->h * 0.65), 0.0, 1.0);
    const Colour ink = art ? light.mix(deep, down) : look.colour;
    auto* const line = shapes::row(out, y);
    for (int x = 0; x < out->w; ++x) {
      const double below = edge ? std::max(cover(edge, x, y), 0.5 * cover(edge, x - 1, y - 1)) : 0.7 * cover(letters, x - 1, y - 1);
      line[x] = over(ink, covered(x - margin, y - margin), dark, below);
    }
  }
  SDL_FreeSurface(edge);
  SDL_FreeSurface(letters);
  return out;
}

char32_t takeLetter(std::string_view& s) {
  const auto lead = std::uint8_t(s[0]);
  const size_t size = lead < 0x80 ? 1 : lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC2 ? 2 : 0;
  const auto bad = [&] {
    s.remove_prefix(1);
    return U'?';
  };
  if (!size || size > s.size()) return bad();
  char32_t letter = size == 1 ? lead : lead & (0x7F >> size);
  for (size_t i = 1; i < size; ++i) {
    if ((std::uint8_t(s[i]) & 0xC0) != 0x80) return bad();
    letter = letter << 6 | (std::uint8_t(s[i]) & 0x3F);
  }
  s.remove_prefix(size);
  return letter;
}
size_t countLetters(std::string_view text) {
  size_t n = 0;
  for (; !text.empty(); ++n) takeLetter(text);
  return n;
}
