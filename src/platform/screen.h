#pragma once
#include <unordered_set>

#include "base/run.h"
#include "platform/widget.h"

class Canvas;

constexpr int functionKey(int n) { return 0x40000039 + n; }  // F1 to F12
constexpr int pageUpKey = 0x4000004b;

/// What the player sees and touches: the root of all widgets, in a window or without one. It draws only when something changed.
class Screen {
 public:
  enum class Output { None, Window };
  explicit Screen(Output output, int width = 1280, int height = 720);
  ~Screen();
  Widget& getRoot() { return *root; }
  void frame(double delta);
  bool savePicture(const std::string& file, Widget* only = nullptr);  // a PNG of all, or of one widget's place

  /// Takes what the window has to say; false once the player closed it.
  bool takeEvents();
  std::function<void(bool hidden)> hiddenChanged;  // the player left for another program, or is back
  std::function<void(int key, bool down)> keyChanged;

  void touchBegan(float x, float y);
  void touchMoved(float x, float y);
  void touchEnded(float x, float y);
  void wheel(float x, float y, float steps);
  void type(const std::string& letters);  // into the edit box that was touched last
  void eraseLetter();
  std::function<void(Widget&)> clickedWidget;

  /// A touch on the middle of a widget, as a player would do it; why it can't be done, or nothing.
  std::string click(Widget& widget);
  Widget* widgetAt(float x, float y) { return hit(*root, x, y); }

  void change() { changed = true; }
  void animate(Widget& widget) { moving.insert(&widget); }
  void forget(Widget& widget);
  void bury(std::unique_ptr<Widget> widget) { buried.push_back(std::move(widget)); }
  bool isStill() const { return moving.empty(); }
  i64 getDrawnFrames() const { return drawn; }

 private:
  Widget* hit(Widget& widget, float x, float y);
  Widget* scrollerAt(Widget* widget);
  void press(Widget* widget, bool down);
  void move(double delta);
  Canvas& getCanvas();

  Output output;
  int width, height;
  std::unique_ptr<Canvas> canvas;  // made when first needed
  std::unordered_set<Widget*> moving;
  std::vector<Widget*> step;
  std::vector<std::unique_ptr<Widget>> buried;
  Widget *pressed = nullptr, *dragged = nullptr, *edited = nullptr;
  float touchX = 0, touchY = 0, lastX = 0, lastY = 0;
  bool changed = true, dragging = false;
  i64 drawn = 0;
  std::unique_ptr<Widget> root;  // last: its widgets know the screen while they go
};
