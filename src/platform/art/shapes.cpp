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
  const float step = 2 * pi / float(rays), r = std::hypot(p.x, p.y), a = std::abs(std::remainder(std::atan2(p.x, -p.y), step));
  const float px = r * std::sin(a), py = r * std::cos(a);  // one half ray: from the tip (0, 1) to the notch
  const float nx = notch * std::sin(step / 2), ny = notch * std::cos(step / 2);
  return (px * (1 - ny) + (py - 1) * nx) / std::hypot(1 - ny, nx);
}
}  // namespace shapes
