#pragma once
#include <SDL_ttf.h>

#include <unordered_map>

#include "platform/draw/letters.h"
#include "platform/os/mappedfile.h"

/// The typeface of the client in any size, measured without a screen; titles have one of their own where tools/art has brought it.
class Fonts {
 public:
  Fonts();  // a Chinese font of the system
  ~Fonts();
  Fonts(const Fonts&) = delete;
  float width(std::string_view text, int size);
  std::string drawable(std::string_view text);  // without the letters that the typeface lacks
  static int lineHeight(int size) { return size + size / 4; }
  SDL_Surface* draw(const std::string& text, const LetterLook& look);  // the caller's; nothing for blanks
  void forget() { searched = false; }                                  // the typeface of titles may have come since

 private:
  bool isTitle(std::string_view text);  // which has a typeface of its own
  TTF_Font* of(int size);
  float advance(char32_t letter);  // in letters that are one pixel high
  const MappedFile file;           // of the plain typeface
  std::map<int, TTF_Font*> sizes;
  std::unordered_map<char32_t, float> advances;
  std::optional<MappedFile> titleFile;
  TTF_Font* titles = nullptr;  // one for all their sizes: opening so large a typeface takes longer than drawing a title
  bool searched = false;       // for that of titles
};

/// The next letter of a text, taken off its front. What is no UTF-8 counts as "?".
char32_t takeLetter(std::string_view& text);
size_t countLetters(std::string_view text);
