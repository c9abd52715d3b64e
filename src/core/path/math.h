#pragma once
#include "core/path/mapgrid.h"

/// Plane geometry of the game world. Points are places in pixels with y upwards; the distances work in any unit that their points share.
/// A target's volume is the radius of its body: a shape hits what its edge reaches.
namespace Math {
double distanceWithNoSqrt(MapPoint a, MapPoint b);  // squared, to compare
double distanceWithNoSqrt(MapCell a, MapCell b);
double distance(MapPoint a, MapPoint b);

/// Eight sectors of 45 degrees; DIRECTION_NIL for one and the same place.
Direction getDirectionByPoint(MapPoint center, MapPoint target);
Direction getDirectionByPointForMonster(MapPoint center, MapPoint target);  // diagonal unless within half a degree of an axis
Direction getFourDirectionByPoint(MapPoint center, MapPoint target);        // one of the four diagonals
bool getIsXisNear(MapPoint center, MapPoint target);                        // near one of the axes

/// So far along the vector; without a direction the source itself.
MapPoint getTargetPtByDir(MapPoint dir, MapPoint source, double distance);
/// So far from the source towards the target, where that is farther away; nothing when it is not.
std::optional<MapPoint> getDistantPoint(MapPoint source, MapPoint target, double distance);
MapPoint getDistantPoint2(MapPoint source, MapPoint target, double distance);  // however far away the target is
MapPoint pointInFront(MapPoint origin, Direction facing, double distance);
/// In front of an actor, as its picture is drawn: diagonals are flatter than 45 degrees.
template <class So> MapPoint getSoDirPt(const So& so, double distance, bool isInLocal = false, bool needAddHorseHeight = false) {
  MapPoint origin = isInLocal ? MapPoint{} : so.getPosition();
  if (needAddHorseHeight) origin.y += so.getMountStandHeight();
  return pointInFront(origin, so.getDirStateConst(), distance);
}
MapPoint rotationVecter2(MapPoint vector, double angle);  // degrees, counter-clockwise

bool isInCircle(MapPoint center, MapPoint target, double radius, double volume);
/// Center and direction are the middles of two opposite sides.
bool isInRectangle(MapPoint center, MapPoint direction, MapPoint target, double width, double volume);
/// Half of the angle (degrees) to both sides of the direction point.
bool isInSector(MapPoint center, MapPoint direction, MapPoint target, double radius, double angle, double volume);

/// Cells apart, the larger of both ways; places count by their cells.
bool isInDistance(MapCell a, MapCell b, i64 cells);
bool isInDistance(MapPoint a, MapPoint b, i64 cells);
bool isInLine(MapPoint a, MapPoint b);   // cells in one row, column or diagonal
bool isOneGrid(MapPoint a, MapPoint b);  // cells that touch, or the same

double round(double decimal, int digits = 1);                // halves go up
bool isNumEqual(double a, double b);                         // to two decimals
double getFloorDecimal(double number, double decimals = 0);  // cut off, but up where a tenth of the last place or more is lost
double clamp(double value, double min, double max);          // max where they cross
}  // namespace Math

/// By whole degrees, without working them out.
namespace CosSinUtil {
double cos(double angle);
double sin(double angle);
}  // namespace CosSinUtil
