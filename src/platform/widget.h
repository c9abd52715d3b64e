#pragma once
#include <typeindex>

#include "platform/action.h"
#include "platform/richtext.h"

struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  bool has(float px, float py) const { return px >= x && py >= y && px < x + width && py < y + height; }
  Rect operator&(const Rect& o) const {
    const float l = std::max(x, o.x), t = std::max(y, o.y);
    return {l, t, std::max(0.f, std::min(x + width, o.x + o.width) - l), std::max(0.f, std::min(y + height, o.y + o.height) - t)};
  }
};

/// Tells the screen that something looks different from now on.
void somethingChanged();

/// A value that the screen shows: giving it another one draws the next frame anew.
template <class T> class Shown {
 public:
  Shown(T v = {}) : value(std::move(v)) {}
  Shown& operator=(T v) {
    if (!(value == v)) value = std::move(v), somethingChanged();
    return *this;
  }
  operator const T&() const { return value; }
  const T& operator*() const { return value; }
  const T* operator->() const { return &value; }
  friend bool operator==(const Shown& a, const T& b) requires(!std::is_arithmetic_v<T>) { return a.value == b; }

 private:
  T value;
};

/// A node of a view's layout: a panel, a picture, a label, a button ... Places are those of the upper left corner in the parent.
class Widget {
 public:
  enum class Kind : std::uint8_t { View, Panel, Row, Column, Picture, Label, Button, Check, Progress, Edit, List, Scroll, Holder };
  Widget();
  ~Widget();
  Widget(const Widget&) = delete;

  Kind kind = Kind::Panel;
  std::string name, layout;  // layout: the file that it comes from
  Shown<std::string> text, picture;
  Shown<float> x, y, width, height, scale = 1, opacity = 1, rotation;
  Shown<bool> visible = true, enabled = true, grey = false, flashing = false, flipped = false, redDot = false;
  Shown<bool> checked = false;        // of a check box
  Shown<float> value, maximum = 100;  // of a progress bar
  Shown<TextStyle> style;
  Shown<Colour> background = Colour{0, 0, 0, 0};
  bool swallows = false, clips = false, framed = false, bitmapFont = false;
  int gap = 0, columns = 1;  // how a row, column, list or page grid places what it holds
  std::map<std::string, i64, std::less<>> params;

  Widget* parent = nullptr;
  std::vector<std::unique_ptr<Widget>> children;  // the later in front
  std::function<void()> clicked;
  std::function<void(const std::string& value)> elementClicked;  // on a part of a text that can be touched
  std::function<void(const std::string& text)> edited;

  Widget* find(std::string_view wanted);   // anywhere below, nearest first
  Widget& child(std::string_view wanted);  // throws naming layout and widget
  Widget& add(std::unique_ptr<Widget> child);
  std::unique_ptr<Widget> removeFromParent();
  void removeSelf();  // gone at once, freed with the end of the frame: its own click may ask for it
  void destroyChildren();
  std::unique_ptr<Widget> clone() const;

  /// What belongs to a widget and ends with it, one object of each type: node->own<Countdown>(). Its constructor gets the widget.
  template <class T> T& own() {
    auto& object = owned[typeid(T)];
    if (!object) object = std::make_shared<T>(*this);
    return *static_cast<T*>(object.get());
  }

  void setText(std::string t) { text = std::move(t); }
  void setPictureName(std::string p) { picture = std::move(p); }
  void setVisible(bool v) { visible = v; }
  void setEnabled(bool e) { enabled = e; }
  void setPosition(float px, float py) { x = px, y = py; }
  void setSize(float w, float h) { width = w, height = h; }
  void setColour(Colour c) { style = TextStyle{c, style->size, style->align}; }
  void flash(bool on) { flashing = on; }
  i64 getIntParam(std::string_view key, i64 otherwise = 0) const;

  Rect getWorldRect() const;  // on the screen, in design pixels
  bool isShown() const;       // itself and all above it
  const TextBlock& getTextBlock();

  void runAction(Action action);
  void stopAllActions();
  /// A burst once, or a glow until the next call; 0 is none.
  void effect(int id);
  void loop(int id);
  struct Effect {
    int id = 0;
    double age = 0;
    bool loops = false;
  };
  const std::vector<Effect>& getEffects() const { return effects; }
  bool animate(double delta);  // false when nothing is left to move

  /// Of a list or scroll view: how far its content is moved, and who wants to know.
  struct Scrolling {
    float offset = 0, content = 0, speed = 0;
    bool across = false, locked = false;
    std::function<void()> scrolled{};
  };
  std::unique_ptr<Scrolling> scrolling;
  void scrollTo(float offset);

 private:
  bool stopped = false;
  bool sizedByText = false;  // a label without a size takes that of its text
  friend class LayoutReader;
  friend void arrange(Widget&);
  struct TextCache;
  std::unique_ptr<TextCache> laidOut;
  std::vector<RunningAction> actions;
  std::vector<Effect> effects;
  std::map<std::type_index, std::shared_ptr<void>> owned;
};

/// Gives rows, columns and labels that have no size of their own their places.
void arrange(Widget& widget);
/// "Button" and so on, as the driver prints them.
std::string_view kindName(Widget::Kind kind);
