#pragma once
#include <unordered_map>

#include "platform/draw/bands.h"
#include "platform/draw/pixels.h"
#include "platform/draw/shade.h"

struct SDL_Renderer;
struct SDL_Texture;
struct SDL_Window;

/// Draws into a window or into memory, by the same calls. On a machine without a graphics card the frame is drawn in memory, and then
/// copied into the window. Each frame names everything that it shows, but only what differs from the frame before is drawn.
///
/// Pictures are kept by their Key. Once all of them together take too much memory, those that weren't shown lately are dropped.
///
/// Places are given in pixels of the frame, which has as many pixels as the window: getScale() of them for each pixel of the 1280x720
/// design.
class Canvas {
 public:
  Canvas(int width, int height, bool window);  // the size of the design; whether there is a window
  ~Canvas();
  Canvas(const Canvas&) = delete;

  struct Texture {
    SDL_Texture* texture = nullptr;  // the picture on the graphics card; null without a card
    SDL_Surface* pixels = nullptr;   // the picture in memory; null if a card draws
    int width = 0, height = 0;       // 0: there is no picture
    Rect kept;                       // the part that shows something: only that is in memory
    i64 used = 0;                    // the number of the last frame that showed it
    bool opaque = false;
    std::vector<pixels::Streak> streaks{};  // the parts of a picture that show something; none where all of it is opaque
    size_t bytes() const { return 4 * size_t(kept.width) * size_t(kept.height); }
  };
  struct Key {
    std::string_view what{};  // a file's name, a text ...
    int kind = 0, width = 0, height = 0;
    int scale = 0;  // how finely it is drawn, if width and height don't say that
    Colour colour{};
    Shade shade = SHADER_EFFECT_TYPE_NONE;
    bool operator==(const Key&) const = default;
  };
  /// The picture with that key. `make` draws it when it is first asked for; if that returns null, the picture has no size and shows
  /// nothing.
  template <class Make> const Texture& get(const Key& key, Make make) {
    if (const Texture* known = find(key)) return *known;
    return keep(key, make());
  }

  bool has(const Key& key) { return find(key); }

  void begin(Colour background);
  void end();
  void fill(Rect rect, Colour colour);
  void draw(const Texture& texture, Rect to, const PictureLook& look = {});
  void clip(Rect rect) { clipped = rect; }                // draws only on that part of the frame from now on
  size_t countStrokes() const { return strokes.size(); }  // strokes (calls of fill and draw) in this frame until now
  size_t getBytes() const { return bytes; }               // what all pictures take in memory together
  Rect reachSince(size_t stroke) const;                   // the part of the frame that strokes from that number on have changed
  void present();                                         // shows the whole picture again, after the window was covered
  void hold(bool on);                                     // true: the window stays as it is, whatever is drawn, until hold(false)
  bool isHeld() const { return held; }
  std::pair<float, float> placeOf(int x, int y) const;           // from a place in the window to the one in the design
  std::pair<float, float> placeOfShare(float x, float y) const;  // like placeOf(), for shares of the window's width and height
  void beginText(Rect box);  // for a box that the player writes in: an input method offers its words beside it
  float getScale() const { return scale; }
  Rect getDesign() const { return {0, 0, float(designWidth), float(designHeight)}; }
  void setScale(float to);
  void fitToWindow();  // makes frames as large as the window; to be called when the window has another size
  /// The size that the player gave the window, so that it has this size again at the next start. Nothing while the window is maximized,
  /// minimized or fills the screen, as the system chose its size then, or if there is no window.
  std::optional<std::pair<int, int>> getSizeToRemember() const;
  void setWindowSize(int width, int height);
  void showWindow();  // to be called once the window has its size, so that nobody sees it grow. It is black until the first picture
  bool hasRoomFor(int width, int height) const;  // whether a window of that size fits on the display
  void fitDisplay();                             // makes the window nearly as large as the display
  int getRefreshRate() const;                    // how many pictures a second are worth drawing
  bool isFullScreen() const;
  void switchFullScreen();
  void forget();          // drops all pictures, for when their files have changed
  void reopenRenderer();  // begins anew with a card that has lost everything, as a phone's may while the player is away
  void forgetUnseen();    // drops pictures that the last frame didn't show, to free memory
  void forgetMissing() {  // looks anew for pictures that were missing: some may have come
    std::erase_if(textures, [](auto& known) { return !known.second.width; });
  }
  void keepLastFrame(size_t strokeCount);  // keeps a picture of the last frame as it was after that many strokes; 0: keeps none
  const Texture& getKeptFrame() const { return keptFrame; }
  void forgetFrame() { lastStrokes.clear(); }         // the next frame is drawn as a whole
  bool save(const std::string& file, Rect part);      // saves that part of the frame as PNG
  double getRedrawnShare() const { return redrawn; }  // how much of the picture the last frame drew

 private:
  struct Stroke {
    const Texture* texture;  // null: the place is filled with a colour
    Rect to, clip, seen;     // seen: the part of the screen that it can change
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
  void sortOut(float most);
  void dropUnused();
  void compare();
  void damage(Rect rect);
  void redraw(const Rect& part);
  void replay(const Rect& part) const;
  void put(const Stroke& stroke, const SDL_Rect& clip) const;
  void openRenderer();
  void makeFramePicture();  // makes the picture into which frames are drawn: `memory` or `target`
  void freeFramePicture();
  bool hasFrameAside() const { return asideMemory || asideTarget; }
  void swapWithFrameAside();  // exchanges the frame's picture with the one that was put aside
  void send(std::span<const Rect> parts);
  void sendByCard();
  void getWindowSizeInPixels(int& width, int& height) const;
  SDL_Rect placeInWindow(int windowWidth, int windowHeight) const;

  const int designWidth, designHeight;
  float scale = 1;
  int width, height;  // the size of the frame in pixels
  SDL_Window* window = nullptr;
  SDL_Surface* memory = nullptr;     // the frame, where no card draws it
  SDL_Renderer* renderer = nullptr;  // the graphics card; null without one
  SDL_Texture* target = nullptr;     // the frame on the card
  int late = 0;                      // how many frames in a row the display has kept waiting
  std::unordered_map<Kept, Texture, Hash, std::equal_to<>> textures;
  std::vector<Texture> sortedOut;  // no longer in `textures`, but still in memory: a few of them are freed in each frame
  Texture keptFrame;               // by keepLastFrame()
  size_t bytes = 0;                // what all textures take together
  i64 frame = 0;                   // the number of frames until now
  Rect clipped;
  std::vector<Stroke> strokes, lastStrokes;  // of this frame, and of the one before
  std::vector<Rect> damaged;                 // the places where the two differ
  Bands bands;
  double redrawn = 0;
  bool held = false;
  // The frame that a held window goes on showing, put aside when the scale changes: in memory or on the card, as `memory` and `target`.
  SDL_Surface* asideMemory = nullptr;
  SDL_Texture* asideTarget = nullptr;
};
