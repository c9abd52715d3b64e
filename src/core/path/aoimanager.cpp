/*
 * Keeps objects in the cells of a grid, tells watchers when objects enter or leave their
 * rectangles, and answers searches by shape. Each object's id stands in exactly one cell, the one
 * recorded in the object, and eachIn() relies on this to go from cells to objects. Changes to
 * objects run through lookFromAll(), which first updates what every watcher sees and only then
 * calls their functions. The shape searches share touching(), which collects candidates from the
 * grid and keeps those near enough by the distance function of the shape.
 */
#include "core/path/aoimanager.h"

#include <cmath>
#include <numbers>

#include "base/parts.h"

static const Service<AoiManager> service{Life::Game, 60};

void AoiManager::initiailze(int gridCol, int gridRow, double w, double h) {
  // Written as !(w > 0) so that NaN is refused too.
  if (gridCol < 1 || gridRow < 1 || !(w > 0) || !(h > 0))
    throw Error(text("a map of the size %s x %s can't have a grid of %s x %s cells", w, h, gridCol, gridRow));
  columns = gridCol;
  rows = gridRow;
  width = w;
  height = h;
  clear();
}
void AoiManager::finailize() { initiailze(1, 1, 1, 1); }  // the smallest grid, without objects
// Watchers go as well, without a call of their leaveFunc. lastId keeps counting, so an id from
// before is never given to something new.
void AoiManager::clear() {
  objects.clear();
  watchers.clear();
  cells.assign(size_t(columns) * size_t(rows), {});
}

/// What lies beyond the map belongs to its outermost cells.
int AoiManager::column(double x) const { return int(std::clamp(x / width * columns, 0.0, columns - 1.0)); }
// With a height of 100 and 10 rows, y = 100 gives 10 and is clamped to row 9, and y = -5 goes to
// row 0. Clamping comes before the conversion to int, which couldn't hold very large values.
int AoiManager::row(double y) const { return int(std::clamp(y / height * rows, 0.0, rows - 1.0)); }

// Visits whole cells, so f also gets objects outside the area and has to measure for itself. f
// must not add, move or remove objects, as the loops run over the cells directly.
template <class F> void AoiManager::eachIn(const MapRect& area, i64 mask, F&& f) const {
  for (int r = row(area.y), lastRow = row(area.y + area.height); r <= lastRow; ++r)
    for (int c = column(area.x), lastColumn = column(area.x + area.width); c <= lastColumn; ++c)
      for (i64 id : cells[size_t(r) * size_t(columns) + size_t(c)])
        if (auto& o = objects.at(id); o.type & mask) f(id, o);
}

i64 AoiManager::addObj(double x, double y, i64 type) {
  // Objects and watchers draw from the same counter. The first id is 1, which leaves 0 free to
  // mean none.
  const i64 id = ++lastId;
  const auto& o = objects[id] = {.at = {x, y}, .type = type, .cell = cellOf({x, y})};
  cells[o.cell].push_back(id);
  lookFromAll(id, &o);
  return id;
}
void AoiManager::updateObj(i64 id, double x, double y) {
  const auto found = objects.find(id);
  if (found == objects.end()) return;
  auto& o = found->second;
  o.at = {x, y};
  if (const size_t cell = cellOf(o.at); cell != o.cell) {
    std::erase(cells[o.cell], id);
    cells[cell].push_back(id);
    o.cell = cell;
  }
  // Needed even if the cell is the same, since a watcher's range can end in the middle of a cell.
  lookFromAll(id, &o);
}
// Watchers needn't look again, because sees() compares only the object's centre with the range.
void AoiManager::setObjVolume(i64 id, double volume) {
  if (const auto o = objects.find(id); o != objects.end()) o->second.radius = volume;
}
void AoiManager::removeObj(i64 id) {
  const auto o = objects.find(id);
  if (o == objects.end()) return;
  std::erase(cells[o->second.cell], id);
  objects.erase(o);
  // Without an object nothing can be inside, so each watcher that saw it records a leave.
  constexpr const Object* gone = nullptr;
  lookFromAll(id, gone);
}

bool AoiManager::Watcher::sees(const Object& o) const {
  return o.type & mask && std::abs(o.at.x - at.x) <= rangeX && std::abs(o.at.y - at.y) <= rangeY;
}
void AoiManager::look(i64 watcher_id, Watcher& w, i64 id, const Object* o, std::vector<Change>& changes) {
  const bool isInside = o && w.sees(*o);
  // insert() and erase() tell whether the set really changed, so looking twice at the same object
  // reports it only once.
  const bool hasChanged = isInside ? w.inside.insert(id).second : w.inside.erase(id) > 0;
  if (hasChanged) changes.push_back({.watcher = watcher_id, .object = id, .entered = isInside});
}
void AoiManager::lookFromAll(i64 id, const Object* o) {
  std::vector<Change> changes;
  for (auto& [watcher_id, w] : watchers) look(watcher_id, w, id, o, changes);
  callWatchers(changes);
}
/// Calls the functions of the watchers. All changes are made by then, since these functions may change the grid themselves.
void AoiManager::callWatchers(const std::vector<Change>& changes) {
  for (auto& change : changes) {
    // Looked up anew for each change, since a function called earlier may have removed this
    // watcher.
    const auto w = watchers.find(change.watcher);
    if (w == watchers.end()) continue;
    // A copy, so that the function stays alive if it removes its own watcher while it runs.
    const auto fn = change.entered ? w->second.enterFunc : w->second.leaveFunc;
    if (fn) protect("area of interest", [&] { fn(change.object); });
  }
}

i64 AoiManager::addWatcher(double x, double y, double rangeX, double rangeY, i64 mask, OnObject enterFunc, OnObject leaveFunc) {
  const i64 id = ++lastId;
  watchers[id] = {{x, y}, rangeX, rangeY, mask, std::move(enterFunc), std::move(leaveFunc)};
  // Nothing is inside yet, so this reports all objects already in range. enterFunc can therefore
  // run before the caller has the id.
  updateWatcher(id, x, y);
  return id;
}
void AoiManager::updateWatcher(i64 watcher_id, double x, double y) {
  const auto found = watchers.find(watcher_id);
  if (found == watchers.end()) return;
  auto& w = found->second;
  w.at = {x, y};
  std::vector<Change> changes;
  // queryObjs() returns a copy, which is needed because look() erases from the set itself. at()
  // finds every id, as removeObj() takes an object out of these sets.
  for (i64 id : queryObjs(watcher_id))  // what it saw before may be out of sight now
    look(watcher_id, w, id, &objects.at(id), changes);
  eachIn({x - w.rangeX, y - w.rangeY, 2 * w.rangeX, 2 * w.rangeY}, w.mask,
         [&](i64 id, const Object& o) { look(watcher_id, w, id, &o, changes); });
  callWatchers(changes);
}
void AoiManager::removeWatcher(i64 watcher_id) { watchers.erase(watcher_id); }
List AoiManager::queryObjs(i64 watcher_id) const {
  const auto w = watchers.find(watcher_id);
  if (w == watchers.end()) return {};
  List ids(w->second.inside.begin(), w->second.inside.end());
  std::ranges::sort(ids);
  return ids;
}

/// The objects whose bodies touch a shape. `distance` says how far a place is from the shape, 0 inside. `bounds` is a rectangle around it.
template <class Distance> List AoiManager::touching(const MapRect& bounds, i64 mask, double maxRadius, Distance&& distance) const {
  constexpr double rounding = 1e-6;
  List ids;
  // The area grows by maxRadius on each side, because a body can touch the shape while its centre
  // lies outside: bounds from 10 to 14 with a radius of 3 are searched from 7 to 17.
  eachIn({bounds.x - maxRadius, bounds.y - maxRadius, bounds.width + 2 * maxRadius, bounds.height + 2 * maxRadius}, mask,
         [&](i64 id, const Object& o) {
           if (distance(o.at) <= std::min(o.radius, maxRadius) + rounding) ids.push_back(id);
         });
  std::ranges::sort(ids);
  return ids;
}
static MapRect around(double x, double y, double radius) { return {x - radius, y - radius, 2 * radius, 2 * radius}; }
/// How far v lies outside of the range; 0 inside.
static double beyond(double v, double from, double to) { return std::max({from - v, v - to, 0.0}); }

List AoiManager::querObjByRect(double x, double y, double w, double h, i64 mask, double maxVolume) const {
  // Beside an edge only one part counts; off a corner both do, so a place 3 to the right and 4
  // above it is 5 away.
  return touching({x, y, w, h}, mask, maxVolume, [&](MapPoint p) { return std::hypot(beyond(p.x, x, x + w), beyond(p.y, y, y + h)); });
}
List AoiManager::querObjByCircle(double x, double y, double radius, i64 mask, double maxVolume) const {
  return touching(around(x, y, radius), mask, maxVolume, [&](MapPoint p) { return std::max(std::hypot(p.x - x, p.y - y) - radius, 0.0); });
}

namespace {
/// The line from a point along a vector. It measures where places are, as seen from that point.
struct Axis {
  // A vector of length 0 keeps the direction (1, 0), which avoids dividing by zero.
  Axis(double x, double y, double dx, double dy) : x(x), y(y), length(std::hypot(dx, dy)) {
    if (length > 0) {
      ux = dx / length;
      uy = dy / length;
    }
  }
  struct Place {
    double ahead;  // negative for places behind the point
    double aside;  // never negative: both sides count alike
  };
  // Along (10, 0) from the origin, the place (3, -2) is 3 ahead and 2 aside.
  Place measure(MapPoint p) const { return {(p.x - x) * ux + (p.y - y) * uy, std::abs((p.y - y) * ux - (p.x - x) * uy)}; }
  double x, y, length, ux = 1, uy = 0;
};
/// The distance from a place to a sector; 0 inside. The place is measured from the sector's tip along its middle line.
double distanceToSector(Axis::Place place, double radius, double halfAngle) {
  const double away = std::hypot(place.ahead, place.aside);
  const double angleToMiddleLine = std::atan2(place.aside, place.ahead);  // never negative, as both sides count alike
  const double angleToEdge = angleToMiddleLine - halfAngle;
  const bool isBetweenEdges = angleToEdge <= 0;
  if (isBetweenEdges) return std::max(away - radius, 0.0);
  // At a right angle or more from the edge, the foot of the perpendicular would lie behind the
  // tip.
  const bool isTipNearest = angleToEdge >= std::numbers::pi / 2;
  if (isTipNearest) return away;
  // For a radius of 10 and a half angle of 45 degrees, a place 5 straight aside is 45 degrees past
  // the edge. It lies about 3.54 along the edge and 3.54 beside it, so its distance is 3.54.
  // Beyond the edge's end, beyond() adds the part past the radius.
  const double alongEdge = away * std::cos(angleToEdge);
  const double besideEdge = away * std::sin(angleToEdge);
  return std::hypot(beyond(alongEdge, 0, radius), besideEdge);
}
}  // namespace
List AoiManager::querObjBySkewRect(double x, double y, double dx, double dy, double w, i64 mask, double maxVolume) const {
  const Axis axis(x, y, dx, dy);
  // The band's far corners are hypot(length, w / 2) from the start, which never exceeds length + w
  // / 2, so the square holds the band in any direction.
  return touching(around(x, y, axis.length + w / 2), mask, maxVolume, [&](MapPoint p) {
    const auto place = axis.measure(p);
    return std::hypot(beyond(place.ahead, 0, axis.length), beyond(place.aside, 0, w / 2));
  });
}
List AoiManager::querObjBySector(double x, double y, double dx, double dy, double angle, i64 mask, double maxVolume) const {
  const Axis middle(x, y, dx, dy);
  // Half the angle in radians: 90 degrees give pi / 4. From 360 on it is pi, so every place is
  // between the edges and the sector is a full circle.
  const double halfAngle = std::min(angle, 360.0) / 360 * std::numbers::pi;
  return touching(around(x, y, middle.length), mask, maxVolume,
                  [&](MapPoint p) { return distanceToSector(middle.measure(p), middle.length, halfAngle); });
}
i64 AoiManager::queryNearestObject(double x, double y, double range, i64 mask) const {
  i64 nearest = 0;
  double distanceOfNearest = 0;
  eachIn(around(x, y, range), mask, [&](i64 id, const Object& o) {
    const double distance = std::hypot(o.at.x - x, o.at.y - y);
    // Of two objects equally far away, the one visited first stays. Distances go to the centres,
    // so the size of a body plays no part.
    const bool isNearest = !nearest || distance < distanceOfNearest;
    if (distance <= range && isNearest) {
      nearest = id;
      distanceOfNearest = distance;
    }
  });
  return nearest;
}
