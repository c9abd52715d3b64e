#pragma once
#include "core/ui/widget.h"

/// Motions and marks that draw the eye to a widget. They end with the widget. A further call of the same kind replaces a motion, unless it
/// asks for exactly the same motion, which then goes on. To show that pressing a button brings something, use button->flash(true).

struct Swing {
  float x = 10, y = 0;  // how far it swings to both sides of its place: first to the right, and up
  double time = 0.3, pause = 0.05;
};
void runArrowAction(W node, const Swing& swing = {});

struct ArrowLook {
  std::string picture = "zhishi.png", text{};
  float x = 0, y = 0, rotation = 0;
  bool left = false, upAndDown = false;  // left: it stands left of the widget; upAndDown: it swings up and down
};
void addArrow(W node, const ArrowLook& look = {});
void removeArrow(W node);

void pulseShow(W node);                  // appears while it grows, and fades out
void runFlash(W node, double time = 1);  // fades out and in
/// Fades in while it rises to its place from `rise` pixels below.
void appear(W node, double seconds, float rise = 0);
/// Flies to a place on the screen, and shrinks away, or to the share of its size that `arrivesAt` names:
///   flyInto(*icon, slot->getWorldRect(), [slot] { slot->effect(99992); }, {.wait = 0.3, .takes = 0.5});
struct Flight {
  double wait = 0, takes = 0.7;  // seconds before it flies, and until it is there
  float arrivesAt = 0;
};
void flyInto(Widget& node, const Rect& to, std::function<void()> done, const Flight& flight = {});
void runRotation(W node, double seconds, double degrees, std::function<void()> done = {});  // turns by that many degrees
/// Motions whose speed changes evenly: turnToStop() begins fast and ends at rest, moveOff() begins at rest and gets ever faster.
Action turnToStop(double seconds, double degrees);
Action moveOff(double seconds, double x, double y);
/// Like runRotation, but as a wheel turns: first fast, then slower.
void spinToStop(W node, double seconds, double degrees, std::function<void()> done = {});

/// Puts a frame around the chosen one of several siblings, and takes it from the others.
void addSelect(W node, const std::string& picture = "select.png");
void removeSelect(W node);

struct Shake {
  int most = 20;  // pixels that it moves at most
  double seconds = 1;
  std::function<void()> done{};
};
void shakeStart(W node, const Shake& shake = {});
void shakeStop(W node);  // puts the widget back in its place; ends a swing, too

/// Lets the number of a label flicker for a moment, a little above the old one, and then shows the result.
void runText(W label, i64 result);
/// A gain such as "+12000" pops up, stays for a moment and goes.
void popGain(W label, i64 value, std::function<void()> done = {});

/// A bar that runs full `times` times before it stops at its value, as for several levels that were gained at once.
struct FillUp {
  i64 times = 0;
  double value = 0, maximum = 100, start = 0;
  double speed = 0.1;  // share of the maximum by which it grows in a frame
  std::function<void()> done{};
  W label{};  // shows "30/100", if given
};
void playProEffect(W bar, const FillUp& fill);
void stopProEffect(W bar);  // to be called before the bar shows something else
