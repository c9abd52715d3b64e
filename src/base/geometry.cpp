#include "base/geometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

/// Returns true if a and b are farther apart than the distance, and false if they are within it.
bool check_dist(MapPoint a, MapPoint b, double distance) {
  return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y) > distance * distance;
}

double get_angle_from_2point(MapPoint from, MapPoint to) {
  const double angle = std::atan2(to.x - from.x, to.y - from.y) * 180 / std::numbers::pi;  // x comes first, so that 0 is up and 90 right
  return angle < 0 ? angle + 360 : angle;
}
/// Rounds the angle to one of four directions, and returns a step of length 1 in that direction. An angle of 0 is up, 90 right.
MapPoint get_normal(double angle) {
  double a = std::fmod(angle, 360);
  if (a < 0) a += 360;
  if (a > 45 && a <= 135) return {1, 0};    // right
  if (a > 135 && a <= 225) return {0, -1};  // down
  if (a > 225 && a <= 315) return {-1, 0};  // left
  return {0, 1};                            // up
}
bool is_segment_rect_intersect(MapPoint a, MapPoint b, const MapRect& rect) {
  if (rect.contains(a) || rect.contains(b)) return true;
  if (!rect.intersects({std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)})) return false;
  // On which side of the line through a and b a point lies: positive on one side, negative on the other, 0 on the line.
  const auto side = [&](MapPoint p) { return (a.y - b.y) * p.x + (b.x - a.x) * p.y + a.x * b.y - b.x * a.y; };
  const auto areParted = [&](MapPoint one, MapPoint other) {
    return std::min(side(one), side(other)) <= 0 && std::max(side(one), side(other)) >= 0;
  };
  // If the line goes through the rectangle, it parts the two ends of a diagonal.
  const double right = rect.x + rect.width;
  const double top = rect.y + rect.height;
  return areParted({rect.x, top}, {right, rect.y}) || areParted({rect.x, rect.y}, {right, top});
}
