#include "base/geometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

bool check_dist(MapPoint a, MapPoint b, double distance) {
  return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y) > distance * distance;
}

double get_angle_from_2point(MapPoint from, MapPoint to) {
  const double angle = std::atan2(to.x - from.x, to.y - from.y) * 180 / std::numbers::pi;
  return angle < 0 ? angle + 360 : angle;
}
MapPoint get_normal(double angle) {
  double a = std::fmod(angle, 360);
  if (a < 0) a += 360;
  if (a > 45 && a <= 135) return {1, 0};
  if (a > 135 && a <= 225) return {0, -1};
  if (a > 225 && a <= 315) return {-1, 0};
  return {0, 1};
}
bool is_segment_rect_intersect(MapPoint a, MapPoint b, const MapRect& rect) {
  if (rect.contains(a) || rect.contains(b)) return true;
  if (!rect.intersects({std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)})) return false;
  const auto side = [&](double x, double y) { return (a.y - b.y) * x + (b.x - a.x) * y + a.x * b.y - b.x * a.y; };
  const auto parts = [](double one, double other) { return std::min(one, other) <= 0 && std::max(one, other) >= 0; };
  // If a line goes through the rectangle, the two ends of one diagonal lie on different sides of it.
  const double right = rect.x + rect.width, top = rect.y + rect.height;
  return parts(side(rect.x, top), side(right, rect.y)) || parts(side(rect.x, rect.y), side(right, top));
}
