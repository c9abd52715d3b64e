#include "core/path/math.h"

#include <cmath>
#include <numbers>

constexpr double Degree = std::numbers::pi / 180;

double Math::distanceWithNoSqrt(MapPoint a, MapPoint b) { return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y); }
double Math::distanceWithNoSqrt(MapCell a, MapCell b) {
  return distanceWithNoSqrt(MapPoint{double(a.x), double(a.y)}, {double(b.x), double(b.y)});
}
double Math::distance(MapPoint a, MapPoint b) { return std::sqrt(distanceWithNoSqrt(a, b)); }

/// Up, down, right or left if the target lies within `nearAxis` degrees of that axis, else the diagonal between them.
static Direction directionOf(MapPoint center, MapPoint target, double nearAxis) {
  const double dx = target.x - center.x;
  const double dy = target.y - center.y;
  if (dx == 0 && dy == 0) return DIRECTION_NIL;
  const double offUpright = std::atan2(std::abs(dx), std::abs(dy)) / Degree;
  if (offUpright <= nearAxis) return dy > 0 ? DIRECTION_UP : DIRECTION_DOWN;
  if (offUpright >= 90 - nearAxis) return dx > 0 ? DIRECTION_RIGHT : DIRECTION_LEFT;
  return Math::getFourDirectionByPoint(center, target);
}
Direction Math::getDirectionByPoint(MapPoint center, MapPoint target) { return directionOf(center, target, 22.5); }
Direction Math::getDirectionByPointForMonster(MapPoint center, MapPoint target) { return directionOf(center, target, 0.5); }
/// Points in pixels have a greater y the higher up they lie.
Direction Math::getFourDirectionByPoint(MapPoint center, MapPoint target) {
  if (center == target) return DIRECTION_NIL;
  if (target.x > center.x) return target.y > center.y ? DIRECTION_RIGHT_UP : DIRECTION_RIGHT_DOWN;
  return target.y > center.y ? DIRECTION_LEFT_UP : DIRECTION_LEFT_DOWN;
}
/// Whether the direction is near an axis: up, down, left or right, and not diagonal.
bool Math::getIsXisNear(MapPoint center, MapPoint target) {
  const Direction direction = getDirectionByPoint(center, target);
  const bool isUpright = direction == DIRECTION_UP || direction == DIRECTION_DOWN;
  const bool isLevel = direction == DIRECTION_LEFT || direction == DIRECTION_RIGHT;
  return direction == DIRECTION_NIL || isUpright || isLevel;
}

MapPoint Math::getTargetPtByDir(MapPoint dir, MapPoint source, double distance) {
  const double length = std::hypot(dir.x, dir.y);
  return length > 0 ? MapPoint{source.x + dir.x * distance / length, source.y + dir.y * distance / length} : source;
}
/// The point on the way to the target that is `distance` away from the source; nothing if the target is nearer.
std::optional<MapPoint> Math::getDistantPoint(MapPoint source, MapPoint target, double distance) {
  if (Math::distance(source, target) <= distance) return {};
  return getDistantPoint2(source, target, distance);
}
/// The point that is `distance` away from the source in the direction of the target. It may lie beyond the target.
MapPoint Math::getDistantPoint2(MapPoint source, MapPoint target, double distance) {
  return getTargetPtByDir({target.x - source.x, target.y - source.y}, source, distance);
}
MapPoint Math::pointInFront(MapPoint origin, Direction facing, double distance) {
  constexpr double offUpright = 64 * Degree;  // of diagonals, which are drawn flatter than 45 degrees
  const double wide = std::sin(offUpright) * distance;
  const double high = std::cos(offUpright) * distance;
  switch (facing) {
    case DIRECTION_UP: return {origin.x, origin.y + distance};
    case DIRECTION_RIGHT_UP: return {origin.x + wide, origin.y + high};
    case DIRECTION_RIGHT: return {origin.x + distance, origin.y};
    case DIRECTION_RIGHT_DOWN: return {origin.x + wide, origin.y - high};
    case DIRECTION_DOWN: return {origin.x, origin.y - distance};
    case DIRECTION_LEFT_DOWN: return {origin.x - wide, origin.y - high};
    case DIRECTION_LEFT: return {origin.x - distance, origin.y};
    case DIRECTION_LEFT_UP: return {origin.x - wide, origin.y + high};
    case DIRECTION_NIL: break;
  }
  throw Error("wrong direction!");
}
MapPoint Math::rotationVecter2(MapPoint v, double angle) {
  const double c = std::cos(angle * Degree);
  const double s = std::sin(angle * Degree);
  return {v.x * c - v.y * s, v.y * c + v.x * s};
}

/// The target is a circle, too. It counts as soon as any part of it is in the other circle.
bool Math::isInCircle(MapPoint center, MapPoint target, double radius, double targetRadius) {
  const double farthest = radius + targetRadius;
  return farthest * farthest > distanceWithNoSqrt(center, target);
}
/// The target is a circle. It counts as soon as any part of it is in the rectangle.
bool Math::isInRectangle(MapPoint from, MapPoint to, MapPoint target, double width, double targetRadius) {
  const MapPoint middle{(from.x + to.x) / 2, (from.y + to.y) / 2};
  const double axis = std::atan2(to.y - from.y, to.x - from.x) / Degree;
  const MapPoint along = rotationVecter2({target.x - middle.x, target.y - middle.y}, -axis);
  const double outsideX = std::max(std::abs(along.x) - distance(from, to) / 2, 0.0);
  const double outsideY = std::max(std::abs(along.y) - width / 2, 0.0);
  return outsideX * outsideX + outsideY * outsideY <= targetRadius * targetRadius;
}
bool Math::isInSector(MapPoint center, MapPoint onAxis, MapPoint target, double radius, double angle, double targetRadius) {
  if (center == target) return true;
  const double toTarget = distance(center, target);
  const double toAxisPoint = distance(center, onAxis);
  if (toTarget > radius + targetRadius) return false;
  const double divisor = 2 * toTarget * toAxisPoint;
  const double cosine =
      divisor > 0.00001 ? (toTarget * toTarget + toAxisPoint * toAxisPoint - distanceWithNoSqrt(target, onAxis)) / divisor : 0;
  const double rounded = std::round(cosine * 100) / 100;  // so a target close to the axis also counts in a very narrow sector
  return angle / 2 >= std::acos(rounded) / Degree;
}

static MapCell cellOf(MapPoint p) {
  return {i64(std::floor(p.x / BattleConsts::GRID_LENGTH_W)), i64(std::floor(p.y / BattleConsts::GRID_LENGTH_H))};
}
bool Math::isInDistance(MapCell a, MapCell b, i64 cells) { return std::abs(a.x - b.x) <= cells && std::abs(a.y - b.y) <= cells; }
bool Math::isInDistance(MapPoint a, MapPoint b, i64 cells) { return isInDistance(cellOf(a), cellOf(b), cells); }
bool Math::isInLine(MapPoint a, MapPoint b) {
  const i64 dx = std::abs(cellOf(a).x - cellOf(b).x);
  const i64 dy = std::abs(cellOf(a).y - cellOf(b).y);
  return dx == 0 || dy == 0 || dx == dy;
}
bool Math::isOneGrid(MapPoint a, MapPoint b) { return isInDistance(a, b, 1); }

double Math::round(double decimal, int digits) { return std::floor(decimal * std::pow(10, digits) + 0.5) * std::pow(0.1, digits); }
bool Math::isNumEqual(double a, double b) { return std::abs(a - b) < 0.01; }
/// In spite of its name, rounds up to that many decimals, unless the rest is less than a tenth of the last one. Without decimals, returns
/// the number as it is.
double Math::getFloorDecimal(double number, double decimals) {
  const double places = std::floor(decimals);
  if (places <= 0) return number;
  const double unit = 1 / std::pow(10, places);
  const double tenthOfUnit = 1 / std::pow(10, places + 1);
  const double lost = number - std::floor(number / unit) * unit;
  return number - lost + (lost >= tenthOfUnit ? unit : 0);
}
double Math::clamp(double value, double min, double max) { return std::min(std::max(value, min), max); }

/// The function's values for all whole degrees.
static std::array<double, 360> valuesByDegree(double (*function)(double)) {
  std::array<double, 360> values;
  for (size_t degree = 0; degree < 360; ++degree) values[degree] = function(double(degree) * Degree);
  return values;
}
static size_t wholeDegree(double angle) {
  const double turned = std::fmod(std::floor(angle + 0.5), 360);
  return size_t(turned < 0 ? turned + 360 : turned);
}
static const std::array COS_VALUE = valuesByDegree(std::cos), SIN_VALUE = valuesByDegree(std::sin);
double CosSinUtil::cos(double angle) { return COS_VALUE[wholeDegree(angle)]; }
double CosSinUtil::sin(double angle) { return SIN_VALUE[wholeDegree(angle)]; }
