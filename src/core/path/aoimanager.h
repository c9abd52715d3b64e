#pragma once
#include <unordered_map>
#include <unordered_set>

#include "base/geometry.h"
#include "base/run.h"

/// Finds what is near a place of the map. Objects lie in the cells of a grid, so that a search looks only at the cells around.
///
/// An object's type is one bit or several: a search finds it if the mask has one of them. Its volume is the radius of its body: a shape
/// hits it if the two touch. Bodies larger than maxVolume count as having that radius. The answers are ids, in ascending order.
class AoiManager {
 public:
  using OnObject = std::function<void(i64 object)>;

  /// Makes a grid of gridCol by gridRow cells over a map of that width and height. Removes all objects.
  void initiailze(int gridCol, int gridRow, double width, double height);
  void finailize();
  void clear();

  i64 addObj(double x, double y, i64 type);
  void updateObj(i64 id, double x, double y);
  void setObjVolume(i64 id, double volume);
  void removeObj(i64 id);

  /// Calls enterFunc for each object that comes within rangeX to both sides and rangeY up and down, and leaveFunc for each that leaves. For
  /// objects that are there already, enterFunc is called at once.
  i64 addWatcher(double x, double y, double rangeX, double rangeY, i64 mask, OnObject enterFunc, OnObject leaveFunc);
  void updateWatcher(i64 watcher_id, double x, double y);
  void removeWatcher(i64 watcher_id);
  List queryObjs(i64 watcher_id) const;

  List querObjByRect(double x, double y, double width, double height, i64 mask, double maxVolume) const;  // x, y: the lower left corner
  List querObjByCircle(double x, double y, double radius, i64 mask, double maxVolume) const;
  /// Searches a band of that width, which goes from the point x, y along the vector dx, dy.
  List querObjBySkewRect(double x, double y, double dx, double dy, double width, i64 mask, double maxVolume) const;
  /// Searches a sector with its tip at x, y. The vector dx, dy is its middle line; `angle` is the whole angle, in degrees.
  List querObjBySector(double x, double y, double dx, double dy, double angle, i64 mask, double maxVolume) const;
  i64 queryNearestObject(double x, double y, double range, i64 mask) const;  // 0 if there is none

 private:
  struct Object {
    MapPoint at;
    i64 type = 0;
    double radius = 0;  // of its body
    size_t cell = 0;
  };
  struct Watcher {
    MapPoint at;
    double rangeX = 0, rangeY = 0;
    i64 mask = 0;
    OnObject enterFunc, leaveFunc;
    std::unordered_set<i64> inside{};  // the objects that it sees
    bool sees(const Object& o) const;
  };
  struct Change {
    i64 watcher, object;
    bool entered;
  };
  int column(double x) const;
  int row(double y) const;
  size_t cellOf(MapPoint p) const { return size_t(row(p.y)) * size_t(columns) + size_t(column(p.x)); }
  template <class F> void eachIn(const MapRect& area, i64 mask, F&& f) const;
  template <class Distance> List touching(const MapRect& bounds, i64 mask, double maxRadius, Distance&& distance) const;
  /// Brings up to date whether a watcher sees an object, and adds to `changes` if that has changed. o is null for an object that is gone.
  void look(i64 watcher_id, Watcher& w, i64 id, const Object* o, std::vector<Change>& changes);
  void lookFromAll(i64 id, const Object* o);
  void callWatchers(const std::vector<Change>& changes);

  int columns = 1, rows = 1;
  double width = 1, height = 1;
  std::vector<List> cells{1};
  std::unordered_map<i64, Object> objects;
  std::map<i64, Watcher> watchers;
  i64 lastId = 0;
};
