#pragma once
#include <unordered_set>

#include "base/run.h"
#include "platform/widget/editor.h"
#include "platform/widget/touches.h"

class Canvas;
/// Calls a widget's callback by way of Screen::calledWidget.
void callWidget(const Widget& widget, std::string_view event, const std::function<void()>& handler);
struct SDL_KeyboardEvent;
struct SDL_WindowEvent;

enum class MouseButton { Left = 1, Middle, Right };

constexpr int functionKey(int n) { return 0x40000039 + n; }           // F1 to F12
constexpr int pageUpKey = 0x4000004b, escapeKey = 27, enterKey = 13;  // escape is a phone's back key, too

/// All that the player sees and touches: the root of all widgets, in a window or without one. It draws only when something has changed.
class Screen {
 public:
  enum class Output { None, Window };
  explicit Screen(Output output, int width = 1280, int height = 720);
  ~Screen();
  Widget& getRoot() { return *root; }
  void frame(double delta);
  // Writes a PNG of the screen, or of one widget's place, into a folder that exists.
  bool savePicture(const std::string& file, Widget* only = nullptr);

  /// Handles the window's events; false once the player has closed it.
  bool takeEvents();
  // Called when the window is minimised or comes back, on a phone when the player turns to another program.
  std::function<void(bool hidden)> hiddenChanged;
  std::function<void(int key, bool down)> keyChanged;
  std::function<void()> windowResized;
  // Called for each click, and has to call `own`, the widget's own callback.
  std::function<void(Widget&, const Touches::Click& own)> clickedWidget;
  // Called for all other events of widgets, such as "Edited", and has to call `handler`, the widget's own callback.
  std::function<void(const Widget&, std::string_view event, const std::function<void()>& handler)> calledWidget;

  // For each touch, fillShown() first makes the rows that lists have put off since the last frame: the touch may be for one of them.
  void touchBegan(float x, float y, int finger = 0);
  void touchMoved(float x, float y, int finger = 0) {
    usedAt = age;
    fillShown();
    touches.moved(finger, x, y);
  }
  void touchEnded(float x, float y, int finger = 0) {
    fillShown();  // makes the rows that lists have put off: the finger may be on one of them
    touches.ended(finger, x, y);
  }
  void mouse(MouseButton button, bool down, float x, float y);
  void wheel(float x, float y, float steps) {
    usedAt = age;
    fillShown();
    touches.wheel(x, y, steps);
  }
  Widget* widgetAt(float x, float y) {
    fillShown();
    return touches.aim(x, y).widget;
  }
  Editor editor;
  /// Touches the middle of a widget, as a player would do it. Returns why that isn't possible, or an empty text.
  std::string click(Widget& widget);

  double getAge() const { return age; }                 // seconds since the screen was made, by the time of its frames
  size_t countMoving() const { return moving.size(); }  // widgets that an animation, an effect or a rolling list moves
  double getIdle() const { return age - usedAt; }       // seconds in which nobody has touched anything
  void change() { changed = true; }
  void animate(Widget& widget) { moving.insert(&widget); }
  void fillLater(Widget& widget);
  void forget(Widget& widget);
  void bury(std::unique_ptr<Widget> widget) { buried.push_back(std::move(widget)); }
  void reloadPictures();   // to be called after picture files have changed
  void findNewPictures();  // to be called after further picture files have come
  Canvas& getCanvas();

 private:
  void takeKey(const SDL_KeyboardEvent& e);
  bool takeWindowEvent(const SDL_WindowEvent& e);
  void callInputMethod();
  void setHidden(bool on);
  void animateWidgets(double delta);
  void fillShown();
  void fitWindow(double delta);
  void draw();

  Output output;
  int width, height;
  double age = 0;
  double touchedAt = -1;           // the screen's age when a finger came down last
  double usedAt = 0;               // the screen's age when the player last did anything
  std::unique_ptr<Canvas> canvas;  // made when first needed
  std::unordered_set<Widget*> moving;
  std::vector<Widget*> movingNow;  // a copy of `moving` for one frame, as that changes meanwhile
  std::vector<Widget*> unfilled;   // widgets that have called fillLater()
  std::vector<std::unique_ptr<Widget>> buried;
  bool changed = true, hidden = false;
  double untilResized = 0;           // seconds until the window's new size counts as its last
  double stretchedFor = 0;           // seconds for which the old picture has been stretched to the new size
  double completeFor = 0;            // seconds for which nothing has been left to load
  const Widget* inputBox = nullptr;  // the edit box that the input method writes into
  std::unordered_set<int> usedKeys;  // keys that are down and were used here, as for writing: keyChanged isn't called for them
  std::unique_ptr<Widget> root;
  Touches touches;
};
