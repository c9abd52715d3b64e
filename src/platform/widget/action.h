#pragma once
#include "base/base.h"

class Widget;

/// What a widget does over time: Action::sequence({Action::scaleTo(0.1, 1.1), Action::scaleTo(0.1, 1)}).
class Action {
 public:
  static Action delay(double seconds);
  static Action fadeTo(double seconds, double opacity);
  static Action fadeIn(double seconds) { return fadeTo(seconds, 1); }
  static Action fadeOut(double seconds) { return fadeTo(seconds, 0); }
  static Action scaleTo(double seconds, double scale);
  static Action rotateBy(double seconds, double degrees);
  static Action moveBy(double seconds, double x, double y);
  static Action moveTo(double seconds, double x, double y);
  static Action show(bool visible);
  static Action call(std::function<void()> fn);
  static Action sequence(std::vector<Action> steps);
  static Action together(std::vector<Action> parts);
  static Action repeat(Action action, int times);
  static Action repeatForever(Action action) { return repeat(std::move(action), 0); }
  Action smooth() const;  // begins and ends gently

 private:
  friend class RunningAction;
  enum class Kind { Delay, Fade, Scale, Rotate, MoveBy, MoveTo, Show, Call, Sequence, Together, Repeat };
  struct Node;
  explicit Action(Node node);
  std::shared_ptr<const Node> node;
};

/// An action while it runs on a widget.
class RunningAction {
 public:
  explicit RunningAction(Action action);
  /// Moves on by `delta` seconds. Returns nothing while the action runs; when it ends, the part of `delta` that it didn't need.
  std::optional<double> step(Widget& widget, double delta);

 private:
  static double startOf(Action::Kind kind, const Widget& widget);
  void begin(Widget& widget);
  void apply(Widget& widget, double share);
  Action action;
  bool begun = false;
  double elapsed = 0;
  double from = 0, fromY = 0;  // the value that changes, as it was when the action began; for a movement x and y
  size_t finished = 0;         // how many parts of a sequence, or rounds of a repeated action, have ended
  std::vector<RunningAction> inner;
};
