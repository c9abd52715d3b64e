#pragma once
#include "platform/widget/widget.h"

/// The player's fingers on a tree of widgets. A touch belongs to the front-most widget that takes touches there, until the finger leaves
/// the screen or a list turns out to be dragged.
class Touches {
 public:
  explicit Touches(Widget& root) : root(root) {}
  void began(int finger, float x, float y);
  void moved(int finger, float x, float y);
  void ended(int finger, float x, float y);
  void wheel(float x, float y, float steps);
  void wait(double delta);  // time passes: held buttons repeat
  void forget(Widget& widget);
  Widget* widgetAt(float x, float y) { return hit(root, x, y); }
  bool areDown() const { return !fingers.empty(); }

  using Click = std::function<void()>;
  std::function<void(Widget&, const Click& own)> clicked;  // runs the widget's own

 private:
  struct Finger {
    int id;
    float startX, startY, x, y;
    Widget *pressed, *scroller;
    double held = 0, speed = 0;  // seconds; pixels a second along the list
    double still = 0;            // since it last moved
    int repeats = 0;
    bool dragging = false;
  };
  Finger* find(int id);
  Widget* hit(Widget& widget, float x, float y);
  void drag(Finger& finger, float x, float y);
  void click(Widget& widget, float x, float y);
  void tell(Widget* widget, Touch::Phase phase, float x, float y);
  Widget& root;
  std::vector<Finger> fingers;
  Widget* lastClicked = nullptr;
  double sinceClick = 0;
};

/// Whether a touch on it ends there.
bool takesTouch(const Widget& widget);
