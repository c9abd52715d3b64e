#include "platform/draw/font.h"

#include <SDL_ttf.h>

#include <filesystem>

#include "base/log.h"
#include "platform/art/shapes.h"
#include "platform/os/files.h"

static std::string systemFont() {
  for (const char* path : {"/usr/share/fonts/truetype/wqy/wqy-microhei.ttc", "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc"})
    if (std::filesystem::exists(path)) return path;
  throw Error("no Chinese font: install the package fonts-wqy-microhei, or bring assets/fonts/default.TTF");
}
static constexpr int anySize = 20;  // for what doesn't depend on the size

Fonts::Fonts() {
  if (TTF_Init() != 0) throw Error(text("fonts: %s", TTF_GetError()));
  const auto owners = the<Files>().find("fonts/default.TTF");
  isOwners = owners && open(*owners);
  if (isOwners) return;
  if (owners) log_error(text("fonts/default.TTF is no typeface: %s", TTF_GetError()));
  const std::string system = systemFont();
  if (!open(system)) throw Error(text("font %s: %s", system, TTF_GetError()));
}
Fonts::~Fonts() {
  for (auto& [size, font] : sizes) TTF_CloseFont(font);
  if (titles) TTF_CloseFont(titles);
  TTF_Quit();
}
/// Returns null if the file is no typeface.
static TTF_Font* openFont(const MappedFile& file, int size) {
  constexpr int closesStream = 1;
  const auto bytes = file.getBytes();
  TTF_Font* const font = TTF_OpenFontRW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), closesStream, size);
  if (!font) return nullptr;
  TTF_SetFontHinting(font, TTF_HINTING_LIGHT);
  TTF_SetFontKerning(font, 0);
  return font;
}
bool Fonts::open(const std::filesystem::path& typeface) {
  TTF_Font* const font = openFont(file.emplace(typeface), anySize);
  if (font) sizes[anySize] = font;
  return font;
}
TTF_Font* Fonts::of(int size) {
  TTF_Font*& font = sizes[size];
  if (!font) font = openFont(*file, size);
  if (!font) throw Error(text("font: %s", TTF_GetError()));
  return font;
}
/// A letter's width at a size of 1, measured at a large size. At small sizes SDL_ttf returns whole pixels, although it draws letters
/// between them, too: a number would come out too short by half a digit.
float Fonts::advance(char32_t letter) {
  constexpr int large = 1000;
  const auto [known, fresh] = advances.try_emplace(letter, 0.f);
  if (!fresh) return known->second;
  int wide = 0;
  if (TTF_GlyphMetrics32(of(large), letter, nullptr, nullptr, nullptr, nullptr, &wide) == 0) known->second = float(wide) / large;
  return known->second;
}
float Fonts::width(std::string_view text, int size) {
  float sum = 0;
  while (!text.empty()) sum += advance(takeLetter(text));
  return sum * float(size);
}
const CutLetters& Fonts::lettersOf(PictureFont font) {
  return pictureFonts.try_emplace(font, pictureFontFiles[size_t(font)]).first->second;
}
int Fonts::sizeOf(PictureFont font, std::string_view text) {
  if (font == PictureFont::None || !lettersOf(font).has(text)) return 0;
  return lettersOf(font).getSize();
}
float Fonts::width(std::string_view text, const LetterLook& look) {
  if (look.font == PictureFont::None) return width(text, look.size);
  const CutLetters& letters = lettersOf(look.font);
  return letters.width(text) * float(look.size) / float(letters.getSize());
}
std::string Fonts::drawable(std::string_view text) {
  TTF_Font* const font = of(anySize);
  std::string kept;
  while (!text.empty()) {
    const std::string_view rest = text;
    const char32_t letter = takeLetter(text);
    const std::string_view bytes = rest.substr(0, rest.size() - text.size());
    if (TTF_GlyphIsProvided32(font, letter) && advance(letter) > 0) kept += bytes;
  }
  return kept;
}
namespace {
/// Draws letters, of which only the alpha counts. `widening` is how many pixels wider their strokes get. SDL_ttf could do that, too, but
/// its newer versions also move such letters apart, so that they would no longer fit into their place.
SDL_Surface* write(TTF_Font* font, const std::string& text, int widening) {
  const std::string withRoom = widening ? text + ' ' : text;  // the last letter grows to the right, too
  SDL_Surface* const letters = TTF_RenderUTF8_Blended(font, withRoom.c_str(), {255, 255, 255, 255});
  for (int y = 0; letters && y < letters->h; ++y) {
    auto* const line = shapes::row(letters, y);
    for (int done = 0; done < widening; ++done)
      for (int x = letters->w - 1; x > 0; --x) line[x] = std::min((line[x] >> 24) + (line[x - 1] >> 24), 255u) << 24;
  }
  return letters;
}
/// How much of a pixel the letters cover, from 0 to 1; 0 beyond the edges of their picture.
double cover(const SDL_Surface* s, int x, int y) {
  if (!s || x < 0 || y < 0 || x >= s->w || y >= s->h) return 0;
  return double(shapes::row(s, y)[x] >> 24) / 255;
}
/// Like cover(), but for bolder letters: a pixel right beside a stroke is covered, too, by the share `bold`.
double coverBold(const SDL_Surface* s, int x, int y, double bold) {
  const double own = cover(s, x, y);
  if (bold <= 0 || own >= 1) return own;
  return std::max(own, bold * std::max({cover(s, x - 1, y), cover(s, x + 1, y), cover(s, x, y - 1), cover(s, x, y + 1)}));
}
std::uint32_t over(Colour front, double covered, Colour back, double below) {  // front over back, neither of them multiplied by its alpha
  const double rest = below * (1 - covered);
  const double all = covered + rest;
  if (all <= 0) return 0;
  const Colour c = back.mix(front, covered / all);
  return std::uint32_t(all * 255 + 0.5) << 24 | std::uint32_t(c.r) << 16 | std::uint32_t(c.g) << 8 | c.b;
}
/// Colours letters, and puts them in front of their outline and its shadow; without an outline, only in front of their own shadow.
/// `bold`: from 0 to 1, how much bolder their strokes get.
SDL_Surface* colourLetters(const SDL_Surface& letters, const SDL_Surface* outline, const LetterLook& look, double bold) {
  const int margin = look.margin();
  SDL_Surface* const out =
      SDL_CreateRGBSurfaceWithFormat(0, letters.w + 2 * margin + 1, letters.h + 2 * margin + 1, 32, SDL_PIXELFORMAT_ARGB8888);
  // the colours at the two ends of Face::Art
  const Colour upper = look.colour.mix(Color::WHITE, 0.7);
  const Colour lower = look.colour.mix(rgb(0x8a4408), 0.38);
  const Colour dark = look.edge.a ? look.edge : rgb(0x140c06);
  // How much of a pixel is covered by what lies behind the letters. A shadow lies one pixel further to the right and down.
  const auto coverBehind = [&](int x, int y) {
    constexpr double shadowOfLetters = 0.7, shadowOfOutline = 0.5;         // how dark they are
    if (!outline) return shadowOfLetters * cover(&letters, x - 1, y - 1);  // letters that need no outline have no margin
    return std::max(cover(outline, x, y), shadowOfOutline * cover(outline, x - 1, y - 1));
  };
  for (int y = 0; out && y < out->h; ++y) {
    const double shareOfLower = std::clamp((y - margin - letters.h * 0.2) / (letters.h * 0.65), 0.0, 1.0);
    const Colour ink = look.face == Face::Art ? upper.mix(lower, shareOfLower) : look.colour;
    auto* const line = shapes::row(out, y);
    for (int x = 0; x < out->w; ++x) line[x] = over(ink, coverBold(&letters, x - margin, y - margin, bold), dark, coverBehind(x, y));
  }
  return out;
}
}  // namespace

void Fonts::openTitles() {
  searched = true;
  if (!titles && !isOwners) titles = openFont(titleFile.emplace(the<Files>().getWritablePath() / "art" / "title.ttf"), anySize);
}
/// Whether a text is written in the typeface of titles. Only Chinese letters are, since they are as wide there as in the plain typeface.
/// Numbers are easier to read in the plain one.
bool Fonts::isTitle(std::string_view text) {
  if (!searched) openTitles();
  if (!titles) return false;
  constexpr char32_t firstChinese = 0x2E80;
  while (!text.empty()) {
    const char32_t letter = takeLetter(text);
    if (letter == ' ' || letter == U'·') continue;
    if (letter < firstChinese || !TTF_GlyphIsProvided32(titles, letter)) return false;
  }
  return true;
}

SDL_Surface* Fonts::draw(const std::string& text, const LetterLook& look) {
  if (text.find_first_not_of(' ') == text.npos) return nullptr;
  if (look.font != PictureFont::None) return lettersOf(look.font).draw(text);
  const bool isArt = look.face == Face::Art;
  const bool inTitles = isArt && isTitle(text);  // whether it is drawn in the typeface of titles
  if (inTitles) TTF_SetFontSize(titles, look.size);
  TTF_Font* const font = inTitles ? titles : of(look.size);
  // Art letters get bolder strokes: in the plain typeface by some pixels, in that of titles by a part of a pixel.
  const int boldPixels = isArt && !inTitles ? look.size / 10 : 0;
  const double boldPart = inTitles ? std::clamp(look.size / 40.0, 0.5, 1.0) : 0;
  const int margin = look.margin();
  SDL_Surface* const letters = write(font, text, boldPixels);
  SDL_Surface* outline = nullptr;
  if (margin) {
    TTF_SetFontOutline(font, margin);
    outline = write(font, text, boldPixels);
    TTF_SetFontOutline(font, 0);
  }
  if (!letters) return nullptr;
  SDL_Surface* const coloured = colourLetters(*letters, outline, look, boldPart);
  SDL_FreeSurface(outline);
  SDL_FreeSurface(letters);
  return coloured;
}

/// How many bytes a letter of UTF-8 has, by the first one; 0 if no letter begins with that.
static size_t sizeOfLetter(std::uint8_t lead) {
  if (lead < 0x80) return 1;
  if (lead < 0xC2) return 0;
  if (lead < 0xE0) return 2;
  return lead < 0xF0 ? 3 : 4;
}
char32_t takeLetter(std::string_view& s) {
  const auto lead = std::uint8_t(s[0]);
  const size_t size = sizeOfLetter(lead);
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
