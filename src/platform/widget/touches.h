#pragma once
#include "platform/widget/widget.h"

/// The player's fingers and the mouse's wheel on a tree of widgets. For all of them, `aim` says what there is at a place: what a finger
/// presses, what a drag or the wheel scrolls, and whether a finger is still on what it has pressed.
class Touches {
 public:
  explicit Touches(Widget& root) : root(root) {}
  void began(int finger, float x, float y);
  void moved(int finger, float x, float y);
  void ended(int finger, float x, float y);
  void letGo();  // lifts all fingers, without a click
  void wheel(float x, float y, float steps);
  void passTime(double delta);  // repeats held buttons, and ends the counting of taps
  bool isBusy() const { return !fingers.empty() || taps.widget || series.secondsLeft > 0 || lastClick.habitSecondsLeft > 0; }
  void forget(Widget& widget);
  void forgetLast() {  // the next touch is judged as if it were the first one
    series = {};
    lastClick = {};
  }

  struct Aim {
    Widget* widget = nullptr;        // the front-most widget that takes touches
    Widget* list = nullptr;          // the innermost list that scrolls
    Widget* listOfHandle = nullptr;  // the list whose handle, its bar or an arrow, is there
  };
  Aim aim(float x, float y) const;

  using Click = std::function<void()>;
  std::function<void(Widget&, const Click& own)> clicked;  // called for each click, and has to call `own`, the widget's own callback

 private:
  struct Finger {
    int id;
    float startX, startY, x, y;
    Widget *pressed, *list;          // list: the innermost one where the finger came down
    Widget* dragged = nullptr;       // the list that it moved last
    Widget* listOfHandle = nullptr;  // the list whose bar or arrow it holds
    bool drags = false;              // whether it scrolls lists; it then presses nothing
    bool across = false;             // whether these scroll to the side
    bool isNoClick = false;          // whether lifting it is no click, as after a held button has repeated
    double untilRepeat = 0;          // seconds
    double speed = 0;                // pixels a second along the list
    double still = 0;                // seconds since it last moved
  };
  struct Taps {  // quick touches on a widget that counts them
    Widget* widget = nullptr;
    int count = 0;
    double secondsLeft = 0;  // in which another touch counts, too
  };
  struct Series {  // quick touches at one place
    float x = 0, y = 0;
    double secondsLeft = 0;          // in which another touch there belongs to the series, too
    const Widget* widget = nullptr;  // the widget that is there now
    std::string text{};              // that widget's text
    bool isLit = false;              // whether it flashes or has a badge
    double unchangedFor = 0;         // seconds for which widget, text and isLit have been the same
    double sinceClick = 0;           // seconds
  };
  struct LastClick {  // where it was, and on what, whatever has come there since
    float x = 0, y = 0;
    double habitSecondsLeft = 0;  // in which another touch there may be mere habit
    std::string layout{}, name{}, text{};
    i64 about = 0;
    bool isVeil = false;  // whether it was on the dark veil behind a window, which closes that window
  };
  Finger* find(int id);
  bool isPressed(const Widget& widget) const;
  bool takesNewFinger(const Widget& widget) const;
  Widget* findOn(const Widget& widget, float x, float y) const;
  bool isReachable(const Widget& widget, float x, float y) const;
  bool checkHaste(const Widget* widget, float x, float y);
  bool continuesSeries(float x, float y) const;
  bool mayBeHabit(const Widget* widget, float x, float y) const;
  void updatePlaceOfSeries();
  void rememberClick(const Widget& widget, float x, float y);
  void passTimeSinceClick(double delta);
  void passTimeOfTaps(double delta);
  void letGoOfPressed(Finger& finger, float x, float y);
  void beginDrag(Finger& finger, float x, float y);
  void drag(Finger& finger, float x, float y);
  void dragBar(Finger& finger, float x, float y);
  void repeat(Finger& finger, double delta);
  void click(Widget& widget, float x, float y);
  void countTap(Widget& widget);
  Widget& root;
  std::vector<Finger> fingers;
  Taps taps;
  Series series;
  LastClick lastClick;
};

/// Whether a widget takes touches: those behind it don't get them.
bool takesTouch(const Widget& widget);
