#include "qngame/shared/tips/WheelHand.h"

#include <cmath>
#include <numbers>

#include "core/ui/motion.h"
#include "platform/widget/brush.h"
#include "qngame/shared/tips/Gains.h"

void drawHand(W holder) {
  holder->paint = [holder](Brush& brush) {
    constexpr float side = 52;
    const float middle = holder->width / 2;
    const float reach = middle - side / 2;
    const double angle = double(holder->rotation) * std::numbers::pi / 180;
    const Rect at{middle + reach * float(std::sin(angle)) - side / 2, middle - reach * float(std::cos(angle)) - side / 2, side, side};
    brush.sign(Skin::Sign::Up, Skin::gold, at, {.rotation = holder->rotation});
  };
}
double turnHand(W holder, double angle, bool atOnce) {
  constexpr double round = 360, speed = 720;
  const double degrees = 3 * round + angle - std::fmod(double(holder->rotation), round);
  const double seconds = atOnce ? 0.01 : degrees / speed;
  holder->stopAllActions();
  spinToStop(holder, seconds, degrees);
  the<Gains>().waitFor(seconds);
  return seconds;
}
