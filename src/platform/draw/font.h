#pragma once
#include <SDL_ttf.h>

#include <unordered_map>

#include "platform/draw/cutletters.h"
#include "platform/draw/letters.h"
#include "platform/os/mappedfile.h"

/// The client's typeface in any size: the owner's fonts/default.TTF, or a Chinese one of the system. Texts can be measured without a
/// screen. Titles have a typeface of their own if tools/art has fetched it and the owner has brought none.
class Fonts {
 public:
  Fonts();
  ~Fonts();
  Fonts(const Fonts&) = delete;
  float width(std::string_view text, int size);
  float width(std::string_view text, const LetterLook& look);  // also in a font that is made of pictures
  /// The size that letters of such a font have by themselves; 0 if the font is missing, or has no picture for a letter of this text.
  int sizeOf(PictureFont font, std::string_view text);
  std::string drawable(std::string_view text);  // the text without letters that the typeface lacks
  static int lineHeight(int size) { return size + size / 4; }
  SDL_Surface* draw(const std::string& text, const LetterLook& look);  // the caller frees it; null for blanks
  void forget() {                                                      // looks anew for files that were missing
    searched = false;
    pictureFonts.clear();
  }

 private:
  bool open(const std::filesystem::path& typeface);
  const CutLetters& lettersOf(PictureFont font);
  void openTitles();
  bool isTitle(std::string_view text);  // whether the typeface of titles is used for that text
  TTF_Font* of(int size);
  float advance(char32_t letter);  // a letter's width at a size of 1
  std::optional<MappedFile> file;  // the plain typeface
  bool isOwners = false;           // whether the owner has brought it
  std::map<PictureFont, CutLetters> pictureFonts;
  std::map<int, TTF_Font*> sizes;
  std::unordered_map<char32_t, float> advances;
  std::optional<MappedFile> titleFile;
  TTF_Font* titles = nullptr;  // one font for all sizes of titles: opening so large a typeface takes longer than drawing a title
  bool searched = false;       // whether the typeface of titles was looked for
};

/// Takes the next letter off the front of a text. A byte that is no UTF-8 counts as "?".
char32_t takeLetter(std::string_view& text);
size_t countLetters(std::string_view text);
