#pragma once

#include "base/typeindex.h"
#include "platform/draw/rect.h"
#include "platform/draw/richtext.h"
#include "platform/draw/shade.h"
#include "platform/widget/action.h"
#include "platform/widget/shown.h"

class Brush;

struct Scrolling {      // how a list or scroll view is scrolled
  float offset = 0;     // how far it is scrolled, in pixels
  float content = 0;    // how long all of it is, in pixels
  float speed = 0;      // pixels a second at which it rolls on
  bool across = false;  // whether it scrolls to the side, instead of up and down
  bool paged = false;   // whether it comes to rest only on whole pages
  bool locked = false;  // whether the player can't scroll it
  bool arrows = false;  // whether arrows instead of a bar show where it goes on
  std::function<void()> scrolled{};
};
struct Editing {         // the state of an edit box
  std::string hint{};    // shown while it is empty
  size_t limit = 100;    // the most letters that it takes
  bool digits = false;   // whether it takes only digits
  bool secret = false;   // whether it shows a star for each letter
  size_t caret = 0;      // the place of the caret, in bytes
  bool focused = false;  // whether the player writes into it
  bool chosen = false;   // whether the whole text is marked, so that the next letter replaces it
};

/// The place of a red dot's middle, in pixels from the upper right corner of its widget.
struct DotPlace {
  float toTheLeft, down;
  bool operator==(const DotPlace&) const = default;
};
/// What the table of badges says about the look of one of them.
struct DotLook {
  std::string picture{};            // "": the usual one
  bool needsFile = false;           // whether nothing is shown while the file of the picture is missing
  bool isPale = false;              // whether the dot is drawn faintly, because others matter more
  std::optional<DotPlace> place{};  // without it, the layout says where the dot is
  bool operator==(const DotLook&) const = default;
};

/// The properties that a copy of a widget takes over.
struct WidgetLook {
  /// A new kind also needs its name in kindName(), a word for layouts in layout.cpp, and a function in painter.cpp that draws it.
  enum class Kind : std::uint8_t {
    View,
    Panel,
    Row,
    Column,
    Picture,
    Label,
    Button,
    Check,
    Progress,
    Edit,
    List,
    Scroll,
    Holder,
    Effect,
    Model
  };
  Kind kind = Kind::Panel;
  std::string name, layout;          // layout: the file that it comes from
  Shown<std::string> text, picture;  // a picture's text stands in for it while its file is missing
  /// The picture that is shown while the file of `picture` is missing; "" shows nothing then. Without it, the client draws a stand-in.
  Shown<std::optional<std::string>> elsePicture;
  Shown<std::string> lettering;  // a picture that replaces the words of `text`, once its file is there
  Shown<float> x, y, width, height, scale = 1, opacity = 1, rotation;
  Shown<bool> visible = true, enabled = true, grey = false, flipped = false;
  Shown<bool> flashing = false, redDot = false;
  Shown<std::string> flashPicture;   // the frame that flashes; "" is the usual one
  std::optional<DotPlace> dotPlace;  // without it, the red dot is in the upper right corner
  Shown<DotLook> dotLook;
  Shown<bool> checked = false;        // for a check box or a tab
  Shown<float> value, maximum = 100;  // for a progress bar
  Shown<TextStyle> style;
  std::optional<Colour> chosenColour;  // of the text, while a widget `select` beside this one is visible
  Shown<Colour> background = Colour{0, 0, 0, 0};
  Shown<Shade> shade = SHADER_EFFECT_TYPE_NONE;
  bool swallows = false;                       // touches that no child takes end here: what lies behind doesn't get them
  bool clips = false;                          // what lies outside of it is hidden
  bool framed = false;                         // it has the frame of a window or panel
  bool autoWidth = false, autoHeight = false;  // whether it is as large as its text, its picture or what it places
  bool scrolls = false;                        // a text that is too wide moves to and fro, instead of shrinking
  bool repeats = false;                        // a finger that stays on it clicks again and again
  int gap = 0, columns = 1;                    // how a row, column, list or page grid places what it holds; gap: pixels between two widgets
  int order = 0;                               // its place among its siblings: those with a larger number stand in front
  std::map<std::string, i64, std::less<>> params;  // the numbers that the layout gives by a name, as in help=348

  std::optional<Scrolling> scrolling;
  std::optional<Editing> editing;
};

struct Touch {
  enum Phase { Began, Moved, Ended, Leaved } phase;  // leaved: the finger slid off, or the list took over
  float x, y;                                        // the place in the widget
};

/// A node of a view's layout: a panel, a picture, a label, a button ... Places are those of the upper left corner in the parent.
class Widget : public WidgetLook {
 public:
  Widget();
  explicit Widget(Kind kind, std::string name = {});
  ~Widget();
  Widget(const Widget&) = delete;

  Widget* parent = nullptr;
  std::vector<std::unique_ptr<Widget>> children;  // the later ones stand in front
  std::function<void()> clicked;
  std::function<void(int times)> tapped;  // called instead of `clicked` after a series of quick touches, with their number
  std::function<void(const Touch&)> touched;
  std::function<void(const std::string& value)> elementClicked;  // called for a part of the text that can be touched, with its value
  std::function<void(const std::string& text)> edited;           // called at each change of an edit box
  std::function<void(const std::string& text)> entered;          // called when the player has finished writing into it
  std::function<void(Brush&)> paint;                             // draws what no kind of widget can

  Widget* find(std::string_view wanted);   // anywhere below, nearest first
  Widget& child(std::string_view wanted);  // like find(), but throws if there is none, naming layout and widget
  Widget& add(std::unique_ptr<Widget> child);
  std::unique_ptr<Widget> removeFromParent();
  void removeSelf();  // the widget disappears at once, but is freed only at the end of the frame: its own click may ask for this
  void destroyChildren();
  /// Has `make` add the children when they are first needed: for a frame that shows the widget, a touch or a search by name. If this is
  /// called again before that, only the later `make` runs. For a widget that nobody looks at, none runs.
  void fillLater(std::function<void()> make);
  void fill();  // makes the children now, if fillLater() has left them to later
  bool isFilled() const { return !makeChildren; }
  std::unique_ptr<Widget> clone() const;  // a copy with its looks and children, but without callbacks and marks
  void setOrder(int order);

  /// Marks are widgets that are put on another one and are no part of its layout: a frame, an arrow, an effect, a badge. They take no
  /// touches, rows and columns leave them where they are, and copies don't have them.
  Widget& mark(std::string_view name, Kind kind = Kind::Picture);     // the mark of that name, which is made if there is none
  Widget& addMark(std::string_view name, Kind kind = Kind::Picture);  // a further mark, even if there is one of that name
  Widget* findMark(std::string_view name);
  void removeMark(std::string_view name);
  const std::vector<std::unique_ptr<Widget>>& getMarks() const { return marks; }

  /// An object that belongs to the widget and ends with it, one of each type: node->own<Countdown>(). Its constructor gets the widget.
  template <class T> T& own() {
    auto& object = owned[typeKey<T>()];
    if (!object) object = std::make_shared<T>(*this);
    return *static_cast<T*>(object.get());
  }
  template <class T> void disown() { owned.erase(typeKey<T>()); }

  void setText(std::string t) { text = std::move(t); }
  void setText(const std::same_as<Written> auto& words) { text = words.toText(); }
  void setPictureName(std::string p) { (kind == Kind::Label ? lettering : picture) = std::move(p); }  // a label's replaces its words
  void setVisible(bool v) { visible = v; }
  void setEnabled(bool e) {  // while the button rests, this counts from when it wakes up
    if (resting > 0)
      wakesEnabled = e;
    else
      enabled = e;
  }
  void setPosition(float px, float py) {
    x = px;
    y = py;
  }
  void setSize(float w, float h) {
    width = w;
    height = h;
  }
  template <class F> void restyle(F change) {
    TextStyle s = *style;
    change(s);
    style = s;
  }
  void setColour(Colour c) {
    restyle([c](TextStyle& s) { s.colour = c; });
  }
  void setFontSize(int size) {
    restyle([size](TextStyle& s) { s.size = size; });
  }
  void setFont(PictureFont font) {
    restyle([font](TextStyle& s) { s.font = font; });
  }
  void setAlign(Align align) {
    restyle([align](TextStyle& s) { s.align = align; });
  }
  void setProgress(double now, double of) {
    value = float(now);
    maximum = float(of);
  }
  /// The widget ignores touches until wake() is called, but at most for that many seconds: for a button that waits for the server's answer.
  void rest(double seconds);
  void wake();
  void flash(bool on);  // shows a frame that comes and fades over and over, where something can be had
  i64 getIntParam(std::string_view key, i64 otherwise = 0) const;
  void setIntParam(std::string_view key, i64 value) { params.insert_or_assign(std::string(key), value); }

  Rect getWorldRect() const;  // its place on the screen, in design pixels
  bool isShown() const;       // whether it and all its parents are visible
  bool isUsable() const;      // whether it and all its parents are enabled, and none of them rests
  bool isWithin(const Widget& outer) const;
  const TextBlock& getTextBlock();  // the laid-out text, or the picture that replaces it
  bool isLettered() const;          // whether a picture replaces the text
  bool hasWords() const { return !text->empty() || isLettered(); }
  static constexpr float titleHeight = 46, headingHeight = 38;  // of a window's title and a framed panel's heading, in pixels
  float getTextShift();                                         // how far a text that moves to and fro is moved to the left, in pixels
  float getTextMargin() const { return kind == Kind::Button ? 6 : 0; }

  void runAction(Action action);
  void stopAllActions();
  bool isActing() const { return !actions.empty(); }

  /// effect() plays an effect once, loop() until its next call; 0 is no effect. Figures.h has effects with a place or an end of their own.
  void effect(int id);
  void loop(int id);
  std::vector<i64> getEffects() const;  // the numbers of the effects that play on the widget
  struct Playing {                      // an effect that plays
    i64 id = 0;
    bool loops = false;
    double age = 0;
    std::function<void()> ended{};
    bool add = false;                     // whether it is drawn as light, which brightens what lies behind it
    static constexpr double burst = 0.8;  // seconds of a single play
  };
  Widget& play(Playing effect);
  std::optional<Playing> playing;

  /// Scrolls a list or scroll view to that distance from its beginning.
  void scrollTo(float offset);
  float getRoom() const { return scrolling->across ? width : height; }  // how much of a list is visible, in pixels of its length
  i64 getPageIndex() const;                                             // the open page of a page grid, from 0
  void showPage(i64 page);

  bool animate(double delta);                // false when nothing is left to move
  static constexpr double flashCycle = 0.9;  // seconds
  double getFlashAge() const;                // seconds since the cycle began; the same for all widgets, so that they flash together

 private:
  TextStyle getShownStyle() const;
  bool isChosen() const;
  TextBlock layOutLettering(float width, float height) const;
  bool redrawMovingText(double delta);  // for a text that is wider than its label; false if it stands still
  bool rollOn(double delta);            // scrolls a list further; false when it rests
  bool playOn(double delta);            // plays an effect further; false when it needs no more steps
  struct TextCache;
  std::unique_ptr<TextCache> laidOut;
  std::vector<RunningAction> actions;
  bool stopped = false;      // stopAllActions() was called while the actions were running
  double resting = 0;        // seconds until it wakes up by itself
  bool wakesEnabled = true;  // whether it is enabled once it is awake
  std::function<void()> makeChildren;
  std::vector<std::unique_ptr<Widget>> marks;
  std::map<TypeKey, std::shared_ptr<void>> owned;
};

/// Works out the places and sizes that a layout leaves open: those of texts, rows and columns and what they hold, and scroll views.
void arrange(Widget& widget);
/// "button" and so on, as layouts name them.
std::string_view kindName(Widget::Kind kind);
