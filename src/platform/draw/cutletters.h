#pragma once
#include <SDL.h>

#include <memory>

#include "platform/draw/letters.h"

/// The letters of a font that is made of pictures: rectangles of one picture. Its file has the text form of BMFont, with lines such as
/// "char id=48 x=0 y=0 width=20 height=30 xoffset=0 yoffset=2 xadvance=21 page=0".
class CutLetters {
 public:
  explicit CutLetters(const PictureFontFile& font);  // of the file fonts/NAME.fnt; there are no letters if it is missing or damaged
  bool has(std::string_view text) const;             // whether there is a picture for each letter
  float width(std::string_view text) const;
  int getSize() const { return lineHeight * 4 / 5; }  // the size of letters for which Fonts has lines of this height
  SDL_Surface* draw(std::string_view text) const;     // the caller frees it

 private:
  struct Letter {
    SDL_Rect from{};                     // its place in the picture
    int right = 0, down = 0, width = 0;  // where it is drawn, from the place that the text has reached, and how far the text goes on then
  };
  void read(std::string_view line);
  void copy(const Letter& letter, SDL_Surface& to, int begin) const;
  int toNext(const Letter& letter) const { return std::max(1, letter.width + spacing); }  // from its beginning to that of the next one
  std::map<char32_t, Letter> letters;
  std::shared_ptr<const SDL_Surface> picture;
  int lineHeight = 0, spacing = 0;
};
