#pragma once
#include "core/path/mapgrid.h"

/// Plane geometry of the game world. Points are places in pixels with y upwards; the distances work in any unit that their points share.
/// Targets are circles: a shape hits a target as soon as it touches it.
namespace Math {
double distanceWithNoSqrt(MapPoint a, MapPoint b);  // the square of the distance: enough to compare, and quicker
double distanceWithNoSqrt(MapCell a, MapCell b);
double distance(MapPoint a, MapPoint b);

/// One of eight directions, each for a sector of 45 degrees; DIRECTION_NIL if both places are the same.
Direction getDirectionByPoint(MapPoint center, MapPoint target);
Direction getDirectionByPointForMonster(MapPoint center, MapPoint target);  // diagonal unless within half a degree of an axis
Direction getFourDirectionByPoint(MapPoint center, MapPoint target);        // one of the four diagonals
bool getIsXisNear(MapPoint center, MapPoint target);                        // whether the direction is near an axis, not diagonal

/// The place at that distance from the source, in the direction of the vector `dir`; the source itself if `dir` is zero.
MapPoint getTargetPtByDir(MapPoint dir, MapPoint source, double distance);
/// The place at that distance from the source towards the target; nothing if the target is nearer than that.
std::optional<MapPoint> getDistantPoint(MapPoint source, MapPoint target, double distance);
MapPoint getDistantPoint2(MapPoint source, MapPoint target, double distance);  // like getDistantPoint(), but may lie beyond the target
MapPoint pointInFront(MapPoint origin, Direction facing, double distance);
/// The place at that distance in front of an actor, as its picture is drawn: diagonals are flatter than 45 degrees.
template <class So> MapPoint getSoDirPt(const So& so, double distance, bool isInLocal = false, bool needAddHorseHeight = false) {
  MapPoint origin = isInLocal ? MapPoint{} : so.getPosition();
  if (needAddHorseHeight) origin.y += so.getMountStandHeight();
  return pointInFront(origin, so.getDirStateConst(), distance);
}
MapPoint rotationVecter2(MapPoint vector, double angle);  // degrees, counter-clockwise

bool isInCircle(MapPoint center, MapPoint target, double radius, double targetRadius);
/// Whether the target is in a rectangle of that width, which lies along the line between the two points.
bool isInRectangle(MapPoint from, MapPoint to, MapPoint target, double width, double targetRadius);
/// Whether the target is in a sector, which reaches half of the angle (degrees) to both sides of the line from center to onAxis.
/// targetRadius lengthens the sector, but doesn't widen it.
bool isInSector(MapPoint center, MapPoint onAxis, MapPoint target, double radius, double angle, double targetRadius);

/// Whether the cells of a and b are at most that many cells apart, both across and up.
bool isInDistance(MapCell a, MapCell b, i64 cells);
bool isInDistance(MapPoint a, MapPoint b, i64 cells);
bool isInLine(MapPoint a, MapPoint b);   // whether their cells lie in one row, column or diagonal
bool isOneGrid(MapPoint a, MapPoint b);  // whether their cells touch, or are the same

double round(double decimal, int digits = 1);  // halves go up
bool isNumEqual(double a, double b);           // whether they differ by less than 0.01
/// Rounds up to that many decimals, unless the rest is less than a tenth of the last one. With 0 decimals it changes nothing.
double getFloorDecimal(double number, double decimals = 0);
double clamp(double value, double min, double max);  // max if min is greater
}  // namespace Math

/// Cosine and sine of an angle in degrees, from tables: the angle is rounded to a whole degree.
namespace CosSinUtil {
double cos(double angle);
double sin(double angle);
}  // namespace CosSinUtil
