/*
 * Checks the game's path search against a plain A* on three kinds of random maps. For each map it
 * picks twenty journeys, compares the total length of the ways found by both, repeats them to
 * count allocations, and then times a single journey. PlainSearch and lengthOf share the same step
 * costs, so their results can be subtracted directly. All maps and journeys draw from one
 * generator, so an additional draw anywhere changes everything after it.
 */
#include <queue>
#include <random>

#include "bench.h"
#include "core/path/astar.h"
#include "localserver/testclient.h"

namespace {
constexpr int Size = 1000;
// 99 / 70 is about 1.4143, close to the square root of 2, so whole numbers are enough and lengths
// can be compared exactly.
constexpr int Straight = 70, Diagonal = 99;  // the lengths of a step to the next cell
using Ground = std::vector<std::string>;

/// Rooms of 40 cells with a door or two to each neighbour.
Ground rooms(std::mt19937& random) {
  Ground ground(Size, std::string(Size, '.'));
  constexpr int Room = 40;
  for (int y = 0; y < Size; ++y)
    for (int x = 0; x < Size; ++x)
      if (x % Room == 0 || y % Room == 0) ground[size_t(y)][size_t(x)] = '#';
  for (int y = 0; y < Size; y += Room)
    for (int x = 0; x < Size; x += Room)
      for (int door = 0; door < 2; ++door) {
        // Gives 2 to 37, which keeps doors away from the corners where walls cross. Both draws may
        // hit the same cell, and then there is just one door.
        const int at = 2 + int(random() % (Room - 4));
        // Walls at x = 0 or y = 0 get no door, since nothing lies beyond them.
        if (y + at < Size && x) ground[size_t(y + at)][size_t(x)] = '.';
        if (x + at < Size && y) ground[size_t(y)][size_t(x + at)] = '.';
      }
  return ground;
}
/// Corridors two cells wide, with a loop here and there.
Ground maze(std::mt19937& random) {
  Ground ground(Size, std::string(Size, '#'));
  constexpr int Apart = 3;
  // 333 places in each direction. The last one begins at cell 996 and covers 997 too, so clear()
  // stays inside the map.
  constexpr int Count = Size / Apart;
  const auto clear = [&](int x, int y) {
    for (int dy = 0; dy < 2; ++dy)
      for (int dx = 0; dx < 2; ++dx) ground[size_t(y + dy)][size_t(x + dx)] = '.';
  };
  struct Place {
    int x, y;
  };
  // Used as a stack: digging goes on from the last place, and a dead end is popped to try again
  // from the one before. The maze is finished when even the first place has no step left.
  std::vector<Place> way{{0, 0}};  // from the beginning of the maze to where it is being dug
  clear(0, 0);
  while (!way.empty()) {
    const Place at = way.back();
    std::vector<Place> steps;  // those to places that are still rock, and now and then another one, which makes a loop
    for (const Place step : {Place{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
      const int x = at.x + step.x;
      const int y = at.y + step.y;
      if (x < 0 || y < 0 || x >= Count || y >= Count) continue;
      // The upper left cell speaks for the whole place, because passages between places never
      // touch such a cell.
      const bool isRock = ground[size_t(y * Apart)][size_t(x * Apart)] == '#';
      if (isRock || random() % 400 == 0) steps.push_back(step);
    }
    if (steps.empty()) {
      way.pop_back();
      continue;
    }
    const Place step = steps[random() % steps.size()];
    // Opens the wall between the two places. From place 0 to place 1 on the right, this clears
    // columns 1 and 2 and the next call 3 and 4, which joins them to columns 0 and 1.
    clear(at.x * Apart + step.x, at.y * Apart + step.y);
    clear((at.x + step.x) * Apart, (at.y + step.y) * Apart);
    way.push_back({at.x + step.x, at.y + step.y});
  }
  return ground;
}
/// Open ground with rocks of all sizes on a fifth of it.
Ground field(std::mt19937& random) {
  Ground ground(Size, std::string(Size, '.'));
  for (int rock = 0; rock < 2500; ++rock) {
    const int width = 2 + int(random() % 16);
    const int height = 2 + int(random() % 16);
    // Sizes run from 2 to 17, and the remainder keeps the whole rock inside the map. Rocks may
    // overlap, so their areas don't simply add up.
    const int left = int(random() % unsigned(Size - width));
    const int top = int(random() % unsigned(Size - height));
    for (int y = top; y < top + height; ++y)
      for (int x = left; x < left + width; ++x) ground[size_t(y)][size_t(x)] = '#';
  }
  return ground;
}

/// A plain A* search for comparison. It finds the same ways, but goes cell by cell.
class PlainSearch {
 public:
  explicit PlainSearch(const Ground& ground) : ground(ground), cost(Size * Size), from(Size * Size) {}
  // Returns the cost of the shortest way in units of Straight and Diagonal, or -1 if the target
  // can't be reached. The arrays keep their memory between calls, but every cost is reset first.
  int length(MapCell start, MapCell target) {
    std::ranges::fill(cost, std::numeric_limits<int>::max());
    open = {};
    // The cost on empty ground: for 5 cells across and 3 down, 70 * 5 + 29 * 3 = 437, the same as
    // three diagonal and two straight steps. It never exceeds the real cost, so the first time the
    // target is taken from the queue its way is the shortest.
    const auto estimate = [&](int x, int y) {
      const int dx = std::abs(int(target.x) - x);
      const int dy = std::abs(int(target.y) - y);
      return Straight * std::max(dx, dy) + (Diagonal - Straight) * std::min(dx, dy);
    };
    // Accepts a cell only if this way is strictly cheaper. An older entry for the cell stays in
    // the queue, as a priority_queue can't change it, and is skipped when it comes up.
    const auto reach = [&](int x, int y, int walked, int parent) {
      const size_t at = size_t(y * Size + x);
      if (cost[at] <= walked) return;
      cost[at] = walked;
      from[at] = parent;
      open.push({walked + estimate(x, y), int(at)});
    };
    reach(int(start.x), int(start.y), 0, -1);
    while (!open.empty()) {
      const auto [total, at] = open.top();
      open.pop();
      const int x = at % Size;
      const int y = at / Size;
      const int walked = cost[size_t(at)];
      if (x == target.x && y == target.y) return walked;
      if (total != walked + estimate(x, y)) continue;  // meanwhile, a shorter way to this cell was found
      // A diagonal step needs both cells beside it free as well, so ways don't cut the corners of
      // rocks.
      for (int dx = -1; dx <= 1; ++dx)
        for (int dy = -1; dy <= 1; ++dy)
          if ((dx || dy) && isFree(x + dx, y) && isFree(x, y + dy) && isFree(x + dx, y + dy))
            reach(x + dx, y + dy, walked + (dx && dy ? Diagonal : Straight), at);
    }
    return -1;
  }

 private:
  // The bounds are tested before the cell is read, so callers may ask about neighbours outside the
  // map.
  bool isFree(int x, int y) const { return x >= 0 && y >= 0 && x < Size && y < Size && ground[size_t(y)][size_t(x)] == '.'; }
  using Entry = std::pair<int, int>;
  // Only a reference, so the ground has to outlive the search.
  const Ground& ground;
  std::vector<int> cost, from;
  // std::greater puts the lowest estimated total on top. By default the queue would give the
  // highest.
  std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
};

// Counts each pair of neighbours in the path as one step, so it needs a path with every cell. With
// only the turns, a long straight leg would count as 70. A path of no or one cell has length 0.
int lengthOf(std::span<const MapCell> path) {
  int length = 0;
  for (size_t i = 1; i < path.size(); ++i) {
    const bool isDiagonal = path[i].x != path[i - 1].x && path[i].y != path[i - 1].y;
    length += isDiagonal ? Diagonal : Straight;
  }
  return length;
}

struct Journey {
  MapCell start, target;
};
/// Journeys between places that a way connects.
std::vector<Journey> journeysOn(const MapConfigData& map, std::mt19937& random) {
  const auto anyCell = [&] { return MapCell{i64(random() % Size), i64(random() % Size)}; };
  std::vector<Journey> journeys;
  while (journeys.size() < 20) {
    const MapCell start = anyCell();
    const MapCell target = anyCell();
    // Cells with the same group number are taken as connected, and 0 is left out. Other pairs are
    // drawn again, so the loop goes on until twenty fit.
    const int group = map.getGridGroup(start);
    if (group && group == map.getGridGroup(target)) journeys.push_back({start, target});
  }
  return journeys;
}

void paths(Measure& m) {
  // for the last two arguments of pathFind()
  constexpr i64 toTheTarget = 0;
  constexpr bool allCells = false, onlyTurns = true;
  TestClient client;
  // The fixed seed gives the same maps and journeys in every run, so results can be compared.
  std::mt19937 random(1);
  for (auto [name, ground] : {std::pair("rooms", rooms(random)), {"a maze", maze(random)}, {"a field of rocks", field(random)}}) {
    const MapConfigData map(48, 32, std::vector<std::string_view>(ground.begin(), ground.end()));
    PlainSearch plain(ground);
    const auto journeys = journeysOn(map, random);
    auto& search = the<AStar>();
    i64 longer = 0;
    for (auto& [start, target] : journeys)
      longer += lengthOf(search.pathFind(map, start, target, toTheTarget, allCells)) - plain.length(start, target);
    m.limit(text("%s: longer than the shortest ways", name), double(longer), 0, "");
    // The same journeys were just searched above, so memory that the search keeps for reuse has
    // already grown to the size they need. This second pass may allocate nothing.
    const size_t before = Measure::allocations();
    for (auto& [start, target] : journeys) search.pathFind(map, start, target, toTheTarget, allCells);
    m.limit("allocations", double(Measure::allocations() - before), 0, "");
    const auto [start, target] = journeys.front();  // the same one in each turn, since the best turn counts
    m.compare(
        text("%s of %s by %s cells, a way", name, Size, Size), [&] { search.pathFind(map, start, target, toTheTarget, onlyTurns); },
        "a plain A* over its cells", [&] { plain.length(start, target); }, {.mostTimesAsLong = 0.25});
  }
}
const Bench bench{"paths", paths};
}  // namespace
