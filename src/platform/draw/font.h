#pragma once
#include <SDL_ttf.h>

#include <unordered_map>

#include "platform/draw/letters.h"
#include "platform/os/mappedfile.h"

/// The client's typeface in any size. Texts can be measured without a screen. Titles have a typeface of their own if tools/art has fetched
/// it.
class Fonts {
 public:
  Fonts();  // takes a Chinese font of the system
  ~Fonts();
  Fonts(const Fonts&) = delete;
  float width(std::string_view text, int size);
  std::string drawable(std::string_view text);  // the text without letters that the typeface lacks
  static int lineHeight(int size) { return size + size / 4; }
  SDL_Surface* draw(const std::string& text, const LetterLook& look);  // the caller frees it; null for blanks
  void forget() { searched = false; }                                  // looks anew for the typeface of titles

 private:
  void openTitles();
  bool isTitle(std::string_view text);  // whether the typeface of titles is used for that text
  TTF_Font* of(int size);
  float advance(char32_t letter);  // a letter's width at a size of 1
  const MappedFile file;           // the plain typeface
  std::map<int, TTF_Font*> sizes;
  std::unordered_map<char32_t, float> advances;
  std::optional<MappedFile> titleFile;
  TTF_Font* titles = nullptr;  // one font for all sizes of titles: opening so large a typeface takes longer than drawing a title
  bool searched = false;       // whether the typeface of titles was looked for
};

/// Takes the next letter off the front of a text. A byte that is no UTF-8 counts as "?".
char32_t takeLetter(std::string_view& text);
size_t countLetters(std::string_view text);
