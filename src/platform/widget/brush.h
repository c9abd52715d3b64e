#pragma once
#include "platform/art/figures.h"
#include "platform/art/skin.h"
#include "platform/draw/canvas.h"
#include "platform/draw/paintings.h"
#include "platform/draw/pictures.h"
#include "platform/draw/sprites.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/widget.h"

/// What is known of a picture that has no file: the first letters of the item that it shows, the words that it writes, whose face it is.
struct Emblem {
  std::string letters{};
  Colour quality = {0, 0, 0, 0};
  std::optional<Figure> face{};
  Painting painting{};  // in place of all that
};
class Brush;
struct Emblems {
  std::function<std::optional<Emblem>(const std::string& picture)> find;
  std::function<Painting(const std::string& picture)> scenery;
  std::function<bool(Brush& brush, const Widget& mark)> effect;  // draws what plays there; false: nothing is known of it
};

/// Draws on a widget, in its own pixels: what scales, fades or greys the widget does so with all that is drawn here.
///   holder->paint = [](Brush& brush) { brush.line({10, 10}, {90, 40}, 3, Color::GREEN); };
class Brush {
 public:
  struct Place {
    float x, y;
  };
  void fill(Rect at, Colour colour);
  void line(Place from, Place to, float width, Colour colour);
  void plate(Skin::Plate plate, Rect at, Colour colour = {0, 0, 0, 0});
  void sign(Skin::Sign sign, Colour colour, Rect at, const PictureLook& look = {});
  void picture(const std::string& name, Rect at, const PictureLook& look = {}, std::string_view words = {},
               const Widget* of = nullptr);  // while there is no file: words in its place, or the first letters of what stands beside it
  enum Fit { Stretched, Whole };             // over all of its place, or in the middle of it, and in its own shape
  bool file(const std::string& name, Rect at, const PictureLook& look = {}, Fit fit = Stretched);  // false: there is none
  Pictures::Size readNow(const std::string& file);  // where an empty place would be seen until it has come
  void fileInItsSize(const std::string& name, Place middle, const PictureLook& look = {});
  void made(std::string_view name, Rect at, const std::function<SDL_Surface*()>& make);  // a picture that code draws, kept by its name
  /// The same for what takes long: it is drawn beside the main thread, by what `prepare` gives. False until it is there.
  using Prepare = std::function<ResourceLoader::Make()>;
  bool later(const std::string& name, Rect at, ResourceLoader::Priority priority, const Prepare& prepare, const PictureLook& look = {});
  bool again(const std::string& name, Rect at);  // what that has drawn, while it is kept
  void figure(const Figure& figure, Rect at);
  void wings(Colour colour, Rect at);
  bool painting(const Painting& painting, Rect at, bool flipped = false, float rotation = 0);  // false: it isn't there, or not yet
  bool sprite(const Sprite& sprite, Sprites::Act act, double age, int direction, Place feet, float scale);  // the same
  void scene(const std::string& name, Rect at);  // a landscape that melts into its window, behind what the window is about
  void still();                                  // what the canvas has kept of a former frame, over all of the screen
  void ground(size_t mood, Rect at);             // of a window
  void lamp(Colour colour, Rect at);             // light that falls from its upper edge
  void stage(Rect at);                           // behind a figure
  void rays(Colour colour, Rect at);             // behind what is worth a moment
  void beam(Colour colour, Rect at);             // that stands on the ground
  void pool(Colour colour, Rect at);             // of light on the ground
  void glow(Colour colour, double strength, Rect at);
  void frame(Colour colour, Rect at);
  void block(const TextBlock& block, float x, float y);
  void write(std::string_view markup, TextStyle style, Rect at);  // in its place, smaller where it would not fit

  /// For what draws widgets: the brush of a place inside this one.
  Brush(Canvas& canvas, Rect place);
  Brush inside(const Widget& widget) const;
  Rect toScreen(Rect r) const { return {x + r.x * scale, y + r.y * scale, r.width * scale, r.height * scale}; }
  Rect fromScreen(Rect r) const { return {(r.x - x) / scale, (r.y - y) / scale, r.width / scale, r.height / scale}; }
  template <class Draw> Rect reachOf(Draw draw) const {  // where that is seen
    const size_t first = canvas.countStrokes();
    draw();
    return fromScreen(canvas.reachSince(first));
  }
  void clipTo(Rect at);
  void move(float dx, float dy) { x += dx * scale, y += dy * scale; }
  bool sees(Rect at) const { return !(toScreen(at) & clip).isEmpty(); }
  bool isOff() const { return shade == SHADER_EFFECT_TYPE_GRAY; }
  Brush unshaded() const {  // for what keeps its colours on a grey widget
    Brush b = *this;
    b.shade = SHADER_EFFECT_TYPE_NONE;
    return b;
  }
  Brush faded(double share) const {
    Brush b = *this;
    b.alpha *= float(share);
    return b;
  }
  Brush asLight(double strength) const {  // brightens what is there
    Brush b = faded(strength);
    b.glows = true;
    return b;
  }

 private:
  template <class Make> void put(const Canvas::Key& key, Rect at, const PictureLook& look, Make make);
  int pixels(float size) const { return int(size * detail + 0.5f); }  // of a picture that is made for this size
  /// False: it isn't there, nor will it be in a moment, until which its place stays empty.
  bool paintingOrNothing(const Painting& painting, Rect at, const PictureLook& look = {});
  bool medal(const std::optional<Emblem>& emblem, Rect at, std::string_view words);
  bool emblem(const std::string& picture, Rect at, const PictureLook& look, std::string_view words, bool isIcon);
  void scenery(const std::string& picture, Rect at, const PictureLook& look);
  void icon(const std::string& name, Rect at, const PictureLook& look, const Widget* of);
  void letters(const TextRun& run, float x, float y);
  Canvas& canvas;
  float x = 0, y = 0, scale = 1, alpha = 1;
  float detail = 1;  // the scale at which pictures are made: not each step of an animation gets its own
  Shade shade = SHADER_EFFECT_TYPE_NONE;
  bool glows = false;
  Rect clip;
};
