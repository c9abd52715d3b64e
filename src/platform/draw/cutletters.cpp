/*
 * Reads a font whose letters are rectangles of one picture, and measures and draws texts with it.
 * The constructor passes each line of the font's file to read(), which fills `letters`; from then
 * on they stay unchanged. has() must be true for a text before width() or draw() gets it, as both
 * look its letters up with at(), which throws for an unknown one. Both also advance by toNext(),
 * so that the surface fits the letters placed on it.
 */
#include "platform/draw/cutletters.h"

#include "base/log.h"
#include "base/texts.h"
#include "platform/art/shapes.h"
#include "platform/draw/font.h"
#include "platform/draw/pictures.h"
#include "platform/os/files.h"

/// The value of a key in a line such as "char id=48 x=0"; empty if the line lacks the key.
static std::string_view valueOf(std::string_view line, std::string_view key) {
  for (size_t at = line.find(key); at != line.npos; at = line.find(key, at + 1)) {
    const size_t end = at + key.size();
    // Skips a key that is only part of a longer word: "x" is not found in "xoffset=2", nor
    // "height" in "lineHeight=30".
    const bool isWhole = at > 0 && line[at - 1] == ' ' && end < line.size() && line[end] == '=';
    if (!isWhole) continue;
    const auto value = line.substr(end + 1);
    if (value.starts_with('"')) return value.substr(1, value.find('"', 1) - 1);
    // Lines are split at "\n" alone, so one with a Windows ending still has its "\r".
    return value.substr(0, value.find_first_of(" \r"));
  }
  return {};
}
static int numberOf(std::string_view line, std::string_view key) { return int(toNumber(valueOf(line, key)).value_or(0)); }

static constexpr int widest = 500;  // pixels: no letter is wider or higher

CutLetters::CutLetters(const PictureFontFile& font) : spacing(font.spacing) {
  const std::string file = text("fonts/%s.fnt", font.name);
  const auto content = the<Files>().read(file);
  if (!content) return;
  // The order of lines matters: read() skips each "char" that comes before the picture is there.
  for (auto line : split(*content, "\n")) read(line);
  // getSize() is 0 for a line height of 1, as 1 * 4 / 5 rounds down, and Fonts::width() divides by
  // it.
  if (picture && getSize() > 0 && lineHeight <= widest && !letters.empty()) return;
  log_error(text("%s: needs the text form of BMFont, with common, page and char, and the picture that it names", file));
  letters.clear();
}
void CutLetters::read(std::string_view line) {
  if (line.starts_with("common ")) lineHeight = numberOf(line, "lineHeight");
  if (line.starts_with("page ") && !picture) picture = the<Pictures>().share(text("fonts/%s", valueOf(line, "file")));
  if (!line.starts_with("char ") || !picture) return;
  const SDL_Rect from{numberOf(line, "x"), numberOf(line, "y"), numberOf(line, "width"), numberOf(line, "height")};
  const SDL_Rect all{0, 0, picture->w, picture->h};
  SDL_Rect common;
  // Letters without an area, such as a space, pass, since they copy no pixels. Others must lie
  // wholly inside, as copy() reads the picture unchecked: x=250 with width=20 fails in a picture
  // 256 wide.
  const bool isInside = from.w <= 0 || from.h <= 0 || (SDL_IntersectRect(&from, &all, &common) && SDL_RectEquals(&from, &common));
  if (!isInside) return log_error(text("a font's letter lies outside of its picture: %s", line));
  letters[char32_t(numberOf(line, "id"))] = {.from = from,
                                             .right = numberOf(line, "xoffset"),
                                             .down = numberOf(line, "yoffset"),
                                             .width = std::clamp(numberOf(line, "xadvance"), 0, widest)};
}
bool CutLetters::has(std::string_view text) const {
  while (!text.empty())
    if (!letters.contains(takeLetter(text))) return false;
  return true;
}
float CutLetters::width(std::string_view text) const {
  int sum = 0;
  while (!text.empty()) {
    const Letter& letter = letters.at(takeLetter(text));
    const bool isLast = text.empty();
    // The last letter has no spacing after it: two letters of width 21 with a spacing of -2 take
    // 19 + 21 = 40 pixels.
    sum += isLast ? letter.width : toNext(letter);
  }
  return float(sum);
}
/// Copies a letter to its place in a text. Where it overlaps the one before, the more opaque pixel stays.
void CutLetters::copy(const Letter& letter, SDL_Surface& to, int begin) const {
  for (int y = 0; y < letter.from.h; ++y) {
    const int down = y + letter.down;
    // Offsets may move a letter partly off the surface; what lies beyond is cut off.
    if (down < 0 || down >= to.h) continue;
    const auto* const source = shapes::row(picture.get(), letter.from.y + y) + letter.from.x;
    auto* const target = shapes::row(&to, down);
    for (int x = 0; x < letter.from.w; ++x) {
      const int right = begin + letter.right + x;
      if (right >= 0 && right < to.w) target[right] = std::max(target[right], source[x]);  // the highest bits are those of the alpha
    }
  }
}
SDL_Surface* CutLetters::draw(std::string_view text) const {
  SDL_Surface* const drawn = shapes::blank(int(width(text)), lineHeight);
  int begin = 0;
  while (!text.empty()) {
    const Letter& letter = letters.at(takeLetter(text));
    copy(letter, *drawn, begin);
    begin += toNext(letter);
  }
  return drawn;
}
