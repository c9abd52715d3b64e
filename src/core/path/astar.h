#pragma once
#include "core/path/resmanager.h"

/// Finds ways on the grid of a map. A way is the shortest one. It goes from cell to cell, also diagonally if both cells beside the step are
/// free. The search is a jump point search: it skips the cells where turning would gain nothing. It keeps its memory for the next search.
class AStar {
 public:
  /// The way from the start to the target, or to the first cell within `range` cells of it. Both ends are included; without a way it is
  /// empty. The result is valid until the next search. `isOptimize` leaves only the cells where the way turns.
  std::span<const MapCell> pathFind(const MapConfigData& map, MapCell start, MapCell target, i64 range, bool isOptimize);

  struct Walk {
    bool clear = false;
    MapPoint end;
  };
  /// Goes straight towards the end in steps of `stepDis` pixels, and stops `endRange` before it. If something is in the way, the walk ends
  /// before the obstacle, and `clear` is false.
  static Walk pathFindDirection(const MapConfigData& map, MapPoint start, MapPoint end, double endRange, double stepDis);
  /// The first free place on the straight line from start to end. `clear` is false if there is none.
  static Walk firstPoint(const MapConfigData& map, MapPoint start, MapPoint end, double stepDis);

 private:
  struct Cell {
    int x, y;
  };
  struct Node {
    std::uint32_t search = 0;  // the number of the search that has set `cost` and `from`
    int cost = 0;              // the length of the way from the start to this cell
    int from = 0;              // the index of the cell before it; -1: this is the start
  };
  struct Range {
    int low, high;
    bool contains(int n) const { return n >= low && n <= high; }
  };
  int indexOf(Cell c) const { return c.y * width + c.x; }
  Cell cellOf(int index) const { return {index % width, index / width}; }
  bool canReachGoal(MapCell start) const;
  bool isGoal(Cell c) const { return goalX.contains(c.x) && goalY.contains(c.y); }
  int estimate(Cell c) const;
  void reach(Cell c, int cost, int from);  // notes a way to the cell, if it is shorter than those before
  int stepsToStop(Cell from, int dx, int dy) const;
  void goStraight(Cell from, int dx, int dy, int cost, int parent);
  void goDiagonally(Cell from, int dx, int dy, int cost);
  void expand(Cell c);
  int search(Cell start);
  void collect(int last, bool isOptimize);

  const MapConfigData* map = nullptr;
  int width = 1;
  Range goalX{}, goalY{};  // the columns and rows of all cells where the way may end
  std::uint32_t searches = 0;
  std::vector<Node> nodes;
  std::vector<std::uint64_t> open;  // a heap of estimated length and cell
  std::vector<MapCell> path;
};
