#pragma once
#include <cmath>
#include <numbers>

#include "core/ui/widget.h"
#include "platform/widget/brush.h"

/// The hand of a wheel of prizes: it goes round as far out as its holder reaches, and points to where the holder's rotation says.
inline void drawHand(W holder) {
  holder->paint = [holder](Brush& brush) {
    constexpr float side = 40;
    const float middle = holder->width / 2, reach = middle - side / 2;
    const double angle = double(holder->rotation) * std::numbers::pi / 180;
    const Rect at{middle + reach * float(std::sin(angle)) - side / 2, middle - reach * float(std::cos(angle)) - side / 2, side, side};
    brush.sign(Skin::Sign::Up, Skin::gold, at, {.rotation = holder->rotation});
  };
}
