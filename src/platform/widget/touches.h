#pragma once
#include "platform/widget/widget.h"

/// The player's fingers and his mouse's wheel on a tree of widgets. Who is meant at a place is asked in one way, `aim`, by all of them:
/// what is pressed, what a drag or the wheel scrolls, and whether a finger is still on what it pressed.
class Touches {
 public:
  explicit Touches(Widget& root) : root(root) {}
  void began(int finger, float x, float y);
  void moved(int finger, float x, float y);
  void ended(int finger, float x, float y);
  void letGo();  // all fingers, pressing nothing
  void wheel(float x, float y, float steps);
  void wait(double delta);  // time passes: held buttons repeat, taps are counted
  bool isBusy() const { return !fingers.empty() || taps.widget || last.left > 0 || meant.left > 0; }
  void forget(Widget& widget);
  void forgetLast() { last = {}, meant = {}; }  // the next touch has nothing to do with it

  struct Aim {
    Widget* widget = nullptr;   // the front-most that takes touches
    Widget* list = nullptr;     // the innermost that scrolls
    Widget* handled = nullptr;  // the list whose bar or arrow is there
  };
  Aim aim(float x, float y) const;

  using Click = std::function<void()>;
  std::function<void(Widget&, const Click& own)> clicked;  // runs the widget's own

 private:
  struct Finger {
    int id;
    float startX, startY, x, y;
    Widget *pressed, *list;     // list: the innermost where it began
    Widget* dragged = nullptr;  // the list that it moved last
    Widget* handled = nullptr;  // the list whose bar or arrow it holds
    bool drags = false, across = false, repeated = false;
    double untilRepeat = 0.5;
    double speed = 0, still = 0;  // pixels a second along the list; since it last moved
  };
  struct Taps {  // on a widget that counts them
    Widget* widget = nullptr;
    int count = 0;
    double left = 0;
  };
  struct Last {  // click, and what stands there since
    float x = 0, y = 0;
    double left = 0;                 // until a touch there has nothing to do with it
    const Widget* widget = nullptr;  // there now
    std::string text{};              // what it says
    bool calls = false;              // its light or badge
    double steady = 0;               // since it stands there and says so
    double sinceClick = 0;
  };
  struct Meant {  // by the last click, whatever it has brought there
    float x = 0, y = 0;
    double left = 0;
    std::string name{}, text{};
    i64 about = 0;
    bool isVeil = false;
  };
  Finger* find(int id);
  bool isPressed(const Widget& widget) const;
  Widget* findOn(const Widget& widget, float x, float y) const;
  bool isThere(const Widget& widget, float x, float y) const;
  bool isHasty(const Widget* widget, float x, float y);
  bool isAfterLast(float x, float y) const;
  bool isOutOfHabit(const Widget* widget, float x, float y) const;
  void watchLast();
  void leave(Finger& finger, float x, float y);
  void drag(Finger& finger, float x, float y);
  void dragBar(Finger& finger, float x, float y);
  void repeat(Finger& finger, double delta);
  void click(Widget& widget, float x, float y);
  void tap(Widget& widget);
  Widget& root;
  std::vector<Finger> fingers;
  Taps taps;
  Last last;
  Meant meant;
};

/// Whether a touch on it ends there.
bool takesTouch(const Widget& widget);
