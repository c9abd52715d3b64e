#pragma once
#include "platform/art/figures.h"
#include "platform/art/skin.h"
#include "platform/draw/canvas.h"
#include "platform/draw/paintings.h"
#include "platform/draw/pictures.h"
#include "platform/draw/sprites.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/widget.h"

/// A substitute for a picture that has no file: the first letters of an item's name, the words that the picture would show, somebody's
/// face, or a painting.
struct Emblem {
  std::string letters{};
  Colour quality = {0, 0, 0, 0};
  std::optional<Figure> face{};
  Painting painting{};  // if there is one, it is drawn instead of the others
};
class Brush;
/// What the game itself shows in place of missing pictures: the platform can't include the game's code, so the game sets these functions.
struct Emblems {
  std::function<std::optional<Emblem>(const std::string& picture)> find;
  std::function<Painting(const std::string& picture)> scenery;
  /// Draws the effect that plays on the mark; false: it doesn't know that effect.
  std::function<bool(Brush& brush, const Widget& mark)> effect;
};

/// Draws on a widget. Places are given in the widget's own pixels. If the widget is scaled, faded or greyed, so is all that is drawn here.
///   holder->paint = [](Brush& brush) { brush.line({10, 10}, {90, 40}, 3, Color::GREEN); };
class Brush {
 public:
  struct Place {
    float x, y;
  };
  void fill(Rect at, Colour colour);
  void line(Place from, Place to, float width, Colour colour);
  void plate(Skin::Plate plate, Rect at, Colour colour = Skin::usualColour);
  void sign(Skin::Sign sign, Colour colour, Rect at, const PictureLook& look = {});
  /// Draws a picture of the layouts. While it has no file, its place shows `words`, or what its name says, or the first letters of the
  /// label beside `of`, the picture's widget.
  void picture(const std::string& name, Rect at, const PictureLook& look = {}, std::string_view words = {}, const Widget* of = nullptr);
  /// Stretched: fills its place. Whole: as large as fits into it, in the middle. Framed: like Whole, but an item lies in a frame that shows
  /// its quality.
  enum Fit { Stretched, Whole, Framed };
  bool drawFile(const std::string& name, Rect at, const PictureLook& look = {}, Fit fit = Stretched);  // false: there is no such file
  /// The size of the picture in that file: 0 if there is none or if it is damaged, nothing while it is still being read.
  std::optional<Pictures::Size> sizeOfFile(const std::string& name);
  Pictures::Size readNow(const std::string& file);  // reads the picture at once, for places that would look empty until it has come
  void drawFileInItsSize(const std::string& name, Place middle, const PictureLook& look = {});
  // A picture that `make` draws; it is kept by its name.
  void drawing(std::string_view name, Rect at, const std::function<SDL_Surface*()>& make);
  /// Like drawing(), for a picture that takes long: `prepare` returns the function that draws it, which runs beside the main thread. Shows
  /// nothing and returns false until the picture is here.
  using Prepare = std::function<ResourceLoader::Make()>;
  bool drawOnceMade(const std::string& name, Rect at, ResourceLoader::Priority priority, const Prepare& prepare,
                    const PictureLook& look = {});
  bool drawAgain(const std::string& name, Rect at);  // draws what drawOnceMade() has shown by that name; false if it is no longer kept
  void figure(const Figure& figure, Rect at);
  void wings(Colour colour, Rect at);
  bool painting(const Painting& painting, Rect at, bool flipped = false, float rotation = 0);  // false: the painting isn't here, or not yet
  // False: the sprite's pictures aren't here, or not yet.
  bool sprite(const Sprite& sprite, Sprites::Act act, double age, int direction, Place feet, float scale);
  void fadingScene(const std::string& name, Rect at);  // a landscape that fades into its window, behind all that stands there
  void still();                                        // the frame that Canvas::keepLastFrame has kept, on the whole screen
  void landscape(size_t mood, Rect at);                // the landscape on which a window's texts stand
  void lamp(Colour colour, Rect at);                   // light that falls from the upper edge
  void stage(Rect at);                                 // the disc behind a figure
  void rays(Colour colour, Rect at);                   // rays of light, as behind a success
  void beam(Colour colour, Rect at);                   // a beam of light that stands on the ground
  void pool(Colour colour, Rect at);                   // a pool of light on the ground
  void glow(Colour colour, double strength, Rect at);
  void frame(Colour colour, Rect at);
  void block(const TextBlock& block, float x, float y);
  void write(std::string_view markup, TextStyle style, Rect at);  // writes smaller where the text would not fit

  /// For code that draws whole widgets: makes a brush for the screen or a part of it. inside() then returns one for each widget.
  Brush(Canvas& canvas, Rect place);
  Brush inside(const Widget& widget) const;
  Rect toScreen(Rect r) const { return {x + r.x * scale, y + r.y * scale, r.width * scale, r.height * scale}; }
  Rect fromScreen(Rect r) const { return {(r.x - x) / scale, (r.y - y) / scale, r.width / scale, r.height / scale}; }
  template <class Draw> Rect drawAndMeasure(Draw draw) const {  // calls `draw`, and returns the place on which it has drawn
    const size_t first = canvas.countStrokes();
    draw();
    return fromScreen(canvas.reachSince(first));
  }
  void clipTo(Rect at);
  void move(float dx, float dy) {
    x += dx * scale;
    y += dy * scale;
  }
  bool sees(Rect at) const { return !(toScreen(at) & clip).isEmpty(); }
  bool isGrey() const { return shade == SHADER_EFFECT_TYPE_GRAY; }
  Brush unshaded() const {  // draws what keeps its colours on a grey widget
    Brush b = *this;
    b.shade = SHADER_EFFECT_TYPE_NONE;
    return b;
  }
  Brush faded(double share) const {
    Brush b = *this;
    b.alpha *= float(share);
    return b;
  }
  Brush asLight(double strength) const {  // draws light, which brightens what is behind it
    Brush b = faded(strength);
    b.glows = true;
    return b;
  }

 private:
  template <class Make> void put(const Canvas::Key& key, Rect at, const PictureLook& look, Make make);
  template <std::invocable Make> bool drawOnceMade(const std::string& name, Rect at, Make make, const PictureLook& look = {});
  int pixels(float size) const { return int(size * detail + 0.5f); }  // how many pixels a picture of that size needs
  bool drawPaintingOrWait(const Painting& painting, Rect at, const PictureLook& look = {});
  bool medal(const std::optional<Emblem>& emblem, Rect at, std::string_view words);
  bool emblem(const std::string& picture, Rect at, const PictureLook& look, std::string_view words, bool isIcon);
  void scenery(const std::string& picture, Rect at, const PictureLook& look);
  void drawMadeUpScenery(const std::string& land, Rect at, const PictureLook& look);  // a landscape made here; each name gives another one
  void icon(const std::string& name, Rect at, const PictureLook& look, const Widget* of);
  void letters(const TextRun& run, float x, float y);
  void lettersOfPictures(const TextRun& run, float x, float y);
  Canvas& canvas;
  float x = 0, y = 0, scale = 1, alpha = 1;
  float detail = 1;  // the scale at which pictures are made; an animation doesn't change it, or each of its steps would need new ones
  Shade shade = SHADER_EFFECT_TYPE_NONE;
  bool glows = false;
  Rect clip;
};
