#pragma once
#include <unordered_map>

#include "base/base.h"

typedef struct _TTF_Font TTF_Font;
struct SDL_Surface;

/// The one typeface of the client in any size, measured without a screen.
class Fonts {
 public:
  explicit Fonts(const std::string& file);  // empty: a Chinese font of the system
  ~Fonts();
  Fonts(const Fonts&) = delete;
  int width(std::string_view text, int size);
  int lineHeight(int size) const { return size + size / 4; }
  SDL_Surface* draw(const std::string& text, int size, int outline);  // white on nothing; the caller's

 private:
  struct Size {
    TTF_Font* font = nullptr;
    std::unordered_map<char32_t, int> advances;
  };
  Size& of(int size);
  int advance(Size& size, char32_t letter);
  std::string file;
  std::map<int, Size> sizes;
};

/// The next letter of a text, taken off its front. What is no UTF-8 counts as "?".
char32_t takeLetter(std::string_view& text);
