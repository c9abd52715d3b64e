#pragma once
#include "platform/canvas.h"
#include "platform/skin.h"

/// What stands on the icon of an item whose picture is missing.
struct Emblem {
  std::string letters;
  Colour quality = rgb(0x8a6d3c);
};
/// Knows the emblem of a picture's name; filled by whoever knows items.
struct Emblems {
  std::function<std::optional<Emblem>(const std::string& picture)> find;
};

/// Draws a tree of widgets.
class Painter {
 public:
  explicit Painter(Canvas& canvas) : canvas(canvas) {}
  void draw(Widget& root);

 private:
  struct Pen {  // where and how the widget's parent is drawn
    float x = 0, y = 0, scale = 1, alpha = 1;
    bool grey = false;
    Rect clip;
    Rect operator()(Rect r) const { return {x + r.x * scale, y + r.y * scale, r.width * scale, r.height * scale}; }
  };
  void walk(Widget& w, const Pen& pen);
  void face(Widget& w, const Pen& pen, Rect at);
  void view(Widget& w, const Pen& pen, Rect at);
  void button(Widget& w, const Pen& pen, Rect at);
  void progress(Widget& w, const Pen& pen, Rect at);
  void effects(Widget& w, const Pen& pen, Rect at);
  void scrollBar(const Widget& w, const Pen& pen, Rect at);
  void plate(Skin::Plate plate, Rect at, const Pen& pen);
  void sign(Skin::Sign sign, Colour colour, Rect at, const Pen& pen);
  void picture(const std::string& name, Rect at, const Pen& pen, const Canvas::Look& look);
  bool file(const std::string& name, Rect at, const Canvas::Look& look);
  void icon(const std::string& name, Rect at, const Pen& pen);
  void block(const TextBlock& block, float x, float y, const Pen& pen);
  void letters(const std::string& letters, int size, Rect at, Colour colour, const Pen& pen);
  void centred(std::string_view markup, TextStyle style, Rect at, const Pen& pen);
  Canvas& canvas;
};
