/*
 * Describes changes of a widget over time as trees of constant nodes, and plays them back step by
 * step. An Action only points to its node, so copies share it, while a RunningAction holds the
 * progress of one run. Each call of step() hands a time span down the tree; what comes back is the
 * time left over, or nothing while the action still runs. Start values are read at the first step,
 * not when the action is built.
 */
#include "platform/widget/action.h"

#include "platform/widget/widget.h"

// The factories below fill the first fields by position, so their order matters.
struct Action::Node {
  Kind kind;
  // `to` is a target for Fade, Scale and MoveTo, a difference for Rotate and MoveBy, and a flag
  // for Show.
  double seconds = 0, to = 0, toY = 0;
  std::function<void()> fn{};
  std::vector<Action> parts{};
  int times = 1;
  bool smooth = false;
};
Action::Action(Node n) : node(std::make_shared<const Node>(std::move(n))) {}
Action Action::delay(double s) { return Action({Kind::Delay, s}); }
Action Action::fadeTo(double s, double opacity) { return Action({Kind::Fade, s, opacity}); }
Action Action::scaleTo(double s, double scale) { return Action({Kind::Scale, s, scale}); }
Action Action::rotateBy(double s, double degrees) { return Action({Kind::Rotate, s, degrees}); }
Action Action::moveBy(double s, double x, double y) { return Action({Kind::MoveBy, s, x, y}); }
Action Action::moveTo(double s, double x, double y) { return Action({Kind::MoveTo, s, x, y}); }
Action Action::call(std::function<void()> fn) { return Action({.kind = Kind::Call, .fn = std::move(fn)}); }
Action Action::show(bool visible) { return Action({.kind = Kind::Show, .to = double(visible)}); }
Action Action::sequence(std::vector<Action> steps) { return Action({.kind = Kind::Sequence, .parts = std::move(steps)}); }
Action Action::together(std::vector<Action> parts) { return Action({.kind = Kind::Together, .parts = std::move(parts)}); }
Action Action::repeat(Action action, int times) { return Action({.kind = Kind::Repeat, .parts = {std::move(action)}, .times = times}); }
Action Action::smooth() const {
  // Nodes are shared and constant, so the flag is set on a copy. It doesn't reach the node's
  // parts.
  Node n = *node;
  n.smooth = true;
  return Action(std::move(n));
}

RunningAction::RunningAction(Action a) : action(std::move(a)) {}

double RunningAction::startOf(Action::Kind kind, const Widget& w) {
  switch (kind) {
    case Action::Kind::Fade: return w.opacity;
    case Action::Kind::Scale: return w.scale;
    case Action::Kind::Rotate: return w.rotation;
    default: return w.x;  // for moves, whose y begin() keeps in fromY
  }
}
void RunningAction::begin(Widget& w) {
  const auto& n = *action.node;
  begun = true;
  elapsed = 0;
  finished = 0;
  inner.clear();
  // The parts read their own start values later, when their turn comes.
  for (auto& part : n.parts) inner.emplace_back(part);
  from = startOf(n.kind, w);
  fromY = w.y;
}
void RunningAction::apply(Widget& w, double share) {
  const auto& n = *action.node;
  // Slow at both ends: a share of 0.25 becomes 0.156, while 0, 0.5 and 1 stay as they are.
  if (n.smooth) share = share * share * (3 - 2 * share);
  const auto between = [share](double a, double b) { return float(a + (b - a) * share); };
  switch (n.kind) {
    case Action::Kind::Fade: w.opacity = between(from, n.to); break;
    case Action::Kind::Scale: w.scale = between(from, n.to); break;
    case Action::Kind::Rotate: w.rotation = between(from, from + n.to); break;
    case Action::Kind::MoveBy: w.setPosition(between(from, from + n.to), between(fromY, fromY + n.toY)); break;
    case Action::Kind::MoveTo: w.setPosition(between(from, n.to), between(fromY, n.toY)); break;
    default: break;
  }
}
std::optional<double> RunningAction::step(Widget& w, double delta) {
  if (!begun) begin(w);
  const auto& n = *action.node;
  switch (n.kind) {
    case Action::Kind::Call: n.fn(); return delta;
    case Action::Kind::Show: w.visible = n.to > 0; return delta;
    case Action::Kind::Sequence:
      // With two parts of 0.1 s and a delta of 0.15, the first returns 0.05, which the second uses
      // in the same call.
      for (; finished < inner.size(); ++finished) {
        const auto left = inner[finished].step(w, delta);
        if (!left) return {};
        delta = *left;
      }
      return delta;
    case Action::Kind::Together: {
      double least = delta;  // what the part that ends last has left
      // Parts that have ended are removed, so they aren't stepped again. If 0.3 and 0.1 are left
      // over, the result is 0.1.
      std::erase_if(inner, [&](RunningAction& part) {
        const auto left = part.step(w, delta);
        if (left) least = std::min(least, *left);
        return left.has_value();
      });
      return inner.empty() ? std::optional(least) : std::nullopt;
    }
    case Action::Kind::Repeat: {
      const auto left = inner[0].step(w, delta);
      if (!left) return {};
      ++finished;
      const bool isForever = !n.times;
      if (!isForever && int(finished) >= n.times) return left;
      // Makes the next step call begin() again, so a rotateBy goes on from the angle reached.
      inner[0].begun = false;
      return {};  // the next round begins with the next frame: an action that takes no time would go on for ever in this one
    }
    default:
      elapsed += delta;
      // Without a duration the end value is set at once, which also avoids dividing by zero.
      apply(w, n.seconds > 0 ? std::min(1.0, elapsed / n.seconds) : 1);
      return elapsed >= n.seconds ? std::optional(elapsed - n.seconds) : std::nullopt;
  }
}
