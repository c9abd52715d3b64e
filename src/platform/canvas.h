#pragma once
#include <list>

#include "platform/widget.h"

struct SDL_Renderer;
struct SDL_Surface;
struct SDL_Texture;
struct SDL_Window;

/// Draws into a window or into memory, at the same calls. Textures are kept under their names while they are in use.
class Canvas {
 public:
  Canvas(int width, int height, bool window);
  ~Canvas();
  Canvas(const Canvas&) = delete;

  struct Texture {
    SDL_Texture* texture = nullptr;
    int width = 0, height = 0;
    i64 used = 0;
  };
  using Make = std::function<SDL_Surface*()>;
  const Texture& get(const std::string& key, const Make& make);  // made when first asked for; empty when `make` gives nothing

  struct Look {
    Colour tint{};
    float rotation = 0;
    bool flipped = false;
  };
  void begin(Colour background);
  void end();
  void fill(Rect rect, Colour colour);
  void draw(const Texture& texture, Rect to, const Look& look);
  void clip(std::optional<Rect> rect);
  bool save(const std::string& file, Rect part);  // as PNG

 private:
  void dropUnused();
  int width, height;
  SDL_Window* window = nullptr;
  SDL_Surface* memory = nullptr;
  SDL_Renderer* renderer = nullptr;
  std::unordered_map<std::string, Texture> textures;
  size_t bytes = 0;
  i64 frame = 0;
};
