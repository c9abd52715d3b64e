#pragma once
#include <unordered_map>

#include "platform/draw/bands.h"
#include "platform/draw/pixels.h"
#include "platform/draw/shade.h"

struct SDL_Renderer;
struct SDL_Texture;
struct SDL_Window;

/// Draws into a window or into memory, by the same calls. Each frame says all that it shows; only what differs from the frame before is
/// drawn. Pictures are kept under what they show for as long as they are in use. Its places are pixels of the picture, which has as many
/// as the window: `getScale` for each of the design.
class Canvas {
 public:
  Canvas(int width, int height, bool window);  // of the design
  ~Canvas();
  Canvas(const Canvas&) = delete;

  struct Texture {
    SDL_Texture* texture = nullptr;  // on the card, or
    SDL_Surface* pixels = nullptr;   // in memory
    int width = 0, height = 0;       // 0: there is no picture
    Rect kept;                       // the part of it that shows something
    i64 used = 0;
    bool opaque = false;
    std::vector<pixels::Streak> streaks{};  // where it isn't opaque
    size_t bytes() const { return 4 * size_t(kept.width) * size_t(kept.height); }
  };
  struct Key {
    std::string_view what{};  // a file, letters ...
    int kind = 0, width = 0, height = 0;
    int scale = 0;  // how fine it is drawn, where a size alone doesn't say it
    Colour colour{};
    Shade shade = SHADER_EFFECT_TYPE_NONE;
    bool operator==(const Key&) const = default;
  };
  /// Made when first asked for; empty when `make` gives nothing.
  template <class Make> const Texture& get(const Key& key, Make make) {
    if (const Texture* known = find(key)) return *known;
    return keep(key, make());
  }

  bool has(const Key& key) { return find(key); }

  void begin(Colour background);
  void end();
  void fill(Rect rect, Colour colour);
  void draw(const Texture& texture, Rect to, const PictureLook& look = {});
  void clip(Rect rect) { clipped = rect; }
  size_t countStrokes() const { return now.size(); }  // of this frame, until now
  Rect reachSince(size_t stroke) const;               // where the later ones are seen
  void present();                                     // once more all that is there: the window was covered
  void hold(bool on);                                 // the window keeps what it shows, whatever is drawn meanwhile
  bool isHeld() const { return held; }
  std::pair<float, float> placeOf(int x, int y) const;           // in the design, of a place in the window
  std::pair<float, float> placeOfShare(float x, float y) const;  // the same, where the window is 1 wide and 1 high
  void beginText(Rect box);                                      // an input method writes there, and offers its words beside it
  float getScale() const { return scale; }
  Rect getDesign() const { return {0, 0, float(designWidth), float(designHeight)}; }
  void setScale(float to);
  void fitWindow();  // after it got another size
  /// The window as the player has it; nothing while it fills the screen, nor without one.
  std::optional<std::pair<int, int>> getWindowSize() const;
  void setWindowSize(int width, int height);
  void showWindow();                             // once it has its size, or the player sees it grow; black until there is a picture
  bool hasRoomFor(int width, int height) const;  // the display
  void fitDisplay();                             // as large as looks well on it, in quarters of the design
  bool isFullScreen() const;
  void switchFullScreen();
  void forget();          // pictures have changed, or are lost
  void forgetUnseen();    // what the last frame didn't show: it can be read again
  void forgetMissing() {  // some that were missing have come
    std::erase_if(textures, [](auto& known) { return !known.second.width; });
  }
  void keepStill(size_t strokes);  // how the last frame looked after so many
  const Texture& getStill() const { return still; }
  void forgetFrame() { before.clear(); }              // the next one is drawn whole
  bool save(const std::string& file, Rect part);      // as PNG
  double getRedrawnShare() const { return redrawn; }  // how much of the picture the last frame drew

 private:
  struct Stroke {
    const Texture* texture;  // none: a plain colour
    Rect to, clip, seen;     // seen: what it can change
    Colour tint;
    float rotation = 0;
    bool flipped = false;
    enum How { Blend, Cover, Glow } how = Blend;
    bool operator==(const Stroke&) const = default;
  };
  struct Kept : Key {
    explicit Kept(const Key& key) : Key(key), text(key.what) { what = text; }
    Kept(const Kept&) = delete;
    const std::string text;
  };
  struct Hash {
    using is_transparent = void;
    size_t operator()(const Key& key) const;
  };
  const Texture* find(const Key& key);
  const Texture& keep(const Key& key, SDL_Surface* drawn);
  void drop(const Texture& texture);
  void dropUnused();
  void compare();
  void damage(Rect rect);
  void redraw(const Rect& part);
  void replay(const Rect& part) const;
  void put(const Stroke& stroke, const SDL_Rect& clip) const;
  void openCard();
  void openPicture();
  void closePicture();
  void swapHeld();
  void send(std::span<const Rect> parts);
  void sizeOfWindow(int& width, int& height) const;
  SDL_Rect placeInWindow(int windowWidth, int windowHeight) const;

  const int designWidth, designHeight;
  float scale = 1;
  int width, height;  // of the picture
  SDL_Window* window = nullptr;
  SDL_Surface* memory = nullptr;     // the picture, where no card draws it
  SDL_Renderer* renderer = nullptr;  // the card
  SDL_Texture* target = nullptr;     // the picture there
  int late = 0;                      // pictures in a row that the display has kept waiting
  std::unordered_map<Kept, Texture, Hash, std::equal_to<>> textures;
  std::vector<Texture> unused;  // soon to be freed
  Texture still;
  size_t bytes = 0;
  i64 frame = 0;
  Rect clipped;
  std::vector<Stroke> now, before;
  std::vector<Rect> damaged;
  Bands bands;
  double redrawn = 0;
  bool held = false;
  SDL_Surface* heldMemory = nullptr;  // what the window shows until then, of another size
  SDL_Texture* heldTarget = nullptr;
};
