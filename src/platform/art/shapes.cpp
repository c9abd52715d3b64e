#include "platform/art/shapes.h"

namespace shapes {
float polygon(Point p, std::span<const Point> c) {
  float nearest = beyondAll;
  bool inside = false;
  for (size_t i = 0, j = c.size() - 1; i < c.size(); j = i++) {
    nearest = std::min(nearest, line(p, c[i], c[j]));
    // A point is inside if an odd number of sides lies to its right.
    const bool isBeside = (c[i].y > p.y) != (c[j].y > p.y);
    if (isBeside && p.x < (c[j].x - c[i].x) * (p.y - c[i].y) / (c[j].y - c[i].y) + c[i].x) inside = !inside;
  }
  return inside ? -nearest : nearest;
}
float star(Point p, int rays, float notch) {
  const float step = 2 * pi / float(rays);
  const float r = std::hypot(p.x, p.y);
  const float fromTip = std::abs(std::remainder(std::atan2(p.x, -p.y), step));  // the angle from the nearest tip
  // All half rays are alike, so the point is moved into the one between the upper tip and the next notch.
  const Point moved{r * std::sin(fromTip), r * std::cos(fromTip)};
  const Point tip{0, 1};
  const Point nextNotch{notch * std::sin(step / 2), notch * std::cos(step / 2)};
  // its distance from the line between tip and notch, below 0 inside the star
  return (moved.x * (tip.y - nextNotch.y) + (moved.y - tip.y) * nextNotch.x) / std::hypot(tip.y - nextNotch.y, nextNotch.x);
}
}  // namespace shapes
