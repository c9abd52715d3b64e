/*
 * Measures and draws text with one font file, which is opened once for each size asked for.
 * width() takes letters off the text with takeLetter() and adds up their advances, which are kept
 * per size. draw() hands the whole string to SDL_ttf and uses the same opened font.
 */
#include "platform/font.h"

#include <SDL_ttf.h>

#include <filesystem>

static std::string systemFont() {
  for (const char* path : {"/usr/share/fonts/truetype/wqy/wqy-microhei.ttc", "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc"})
    if (std::filesystem::exists(path)) return path;
  throw Error("no Chinese font: install the package fonts-wqy-microhei");
}

Fonts::Fonts(const std::string& given) : file(given.empty() ? systemFont() : given) {
  if (TTF_Init() != 0) throw Error(text("fonts: %s", TTF_GetError()));
}
// Fonts must be closed while SDL_ttf is still running, so TTF_Quit() comes last.
Fonts::~Fonts() {
  for (auto& [size, s] : sizes) TTF_CloseFont(s.font);
  TTF_Quit();
}
Fonts::Size& Fonts::of(int size) {
  Size& s = sizes[size];
  if (s.font) return s;
  s.font = TTF_OpenFont(file.c_str(), size);
  if (!s.font) throw Error(text("font %s: %s", file, TTF_GetError()));
  TTF_SetFontHinting(s.font, TTF_HINTING_LIGHT);
  // width() adds up single letters, so kerning between pairs would make drawn text differ from its
  // measured width.
  TTF_SetFontKerning(s.font, 0);
  return s;
}
int Fonts::advance(Size& s, char32_t letter) {
  const auto [at, fresh] = s.advances.try_emplace(letter, 0);
  if (fresh) TTF_GlyphMetrics32(s.font, letter, nullptr, nullptr, nullptr, nullptr, &at->second);
  return at->second;
}
int Fonts::width(std::string_view text, int size) {
  Size& s = of(size);
  int sum = 0;
  while (!text.empty()) sum += advance(s, takeLetter(text));
  return sum;
}
SDL_Surface* Fonts::draw(const std::string& text, int size, int outline) {
  TTF_Font* font = of(size).font;
  TTF_SetFontOutline(font, outline);
  SDL_Surface* drawn = TTF_RenderUTF8_Blended(font, text.c_str(), {255, 255, 255, 255});
  TTF_SetFontOutline(font, 0);
  return drawn;
}

// The text must not be empty. A bad sequence costs just one byte, so a good letter after a broken
// one is still read.
char32_t takeLetter(std::string_view& s) {
  const auto lead = std::uint8_t(s[0]);
  // 0x80 to 0xC1 can't begin a letter: they are continuation bytes or overlong forms.
  const size_t size = lead < 0x80 ? 1 : lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC2 ? 2 : 0;
  const auto bad = [&] { return s.remove_prefix(1), U'?'; };
  if (!size || size > s.size()) return bad();
  // The shift leaves the payload bits of the lead byte. E4 B8 AD has size 3, so E4 & 0x0F gives 4,
  // then 0x138, then 0x4E2D.
  char32_t letter = size == 1 ? lead : lead & (0x7F >> size);
  for (size_t i = 1; i < size; ++i) {
    if ((std::uint8_t(s[i]) & 0xC0) != 0x80) return bad();
    letter = letter << 6 | (std::uint8_t(s[i]) & 0x3F);
  }
  s.remove_prefix(size);
  return letter;
}
