/*
 * Paints the hand of a prize wheel and turns it to a prize. The two functions meet only in the
 * holder's rotation: turnHand() changes it by a chain of actions, and the paint function reads it
 * at each drawing. Gains waits for as long as the chain runs.
 */
#include "qngame/shared/tips/WheelHand.h"

#include <cmath>
#include <numbers>

#include "platform/widget/brush.h"
#include "qngame/shared/tips/Gains.h"

void drawHand(W holder) {
  holder->paint = [holder](Brush& brush) {
    constexpr float side = 52;
    const float middle = holder->width / 2;
    const float reach = middle - side / 2;
    const double angle = double(holder->rotation) * std::numbers::pi / 180;
    // Zero degrees is at the top, and 90 at the right.
    const Rect at{middle + reach * float(std::sin(angle)) - side / 2, middle - reach * float(std::cos(angle)) - side / 2, side, side};
    brush.sign(Skin::Sign::Up, Skin::gold, at, {.rotation = holder->rotation});
  };
}
/// A part of a turn: the hand goes at `speed` degrees a second as long as more than `left` degrees are left.
struct Stretch {
  double left, speed;
};
static std::span<const Stretch> stretchesOf(Turn how) {
  // Rows must descend to 0, or the hand stops short of the prize.
  static constexpr Stretch steady[] = {{0, 720}}, braking[] = {{300, 1200}, {200, 600}, {100, 300}, {0, 120}}, atOnce[] = {{0, 100'000}};
  if (how == Turn::Braking) return braking;
  return how == Turn::Steady ? steady : atOnce;
}
double turnHand(W holder, double angle, Turn how) {
  constexpr double round = 360;
  // Taking off the present rotation makes the angle absolute: from 90 to a prize at 45, it is 1080
  // + 45 - 90 = 1035 degrees.
  double left = 3 * round + angle - std::fmod(double(holder->rotation), round);
  double seconds = 0;
  std::vector<Action> parts;
  for (auto& stretch : stretchesOf(how)) {
    const double degrees = left - stretch.left;
    parts.push_back(Action::rotateBy(degrees / stretch.speed, degrees));
    seconds += degrees / stretch.speed;
    left = stretch.left;
  }
  holder->stopAllActions();
  holder->runAction(Action::sequence(std::move(parts)));
  the<Gains>().waitFor(seconds);
  return seconds;
}
