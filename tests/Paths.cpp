/*
 * Tests the search on cells and the ways of players in pixels, on small maps drawn as text. On
 * random ground, plainLength() finds the shortest length and lengthOf() measures the path of the
 * real search, so the two must agree in length but may differ in route. The tests of players' ways
 * give find their map with initMap() before they ask for a way, then check its points, its jumps
 * and whether it was found and reached.
 */
#include <random>

#include "core/path/astar.h"
#include "core/path/findpath.h"
#include "core/path/math.h"
#include "localserver/testclient.h"

namespace {
using Rows = std::vector<std::string_view>;
MapConfigData drawn(const Rows& rows) { return MapConfigData(48, 32, rows); }
MapPoint at(const MapConfigData& map, i64 x, i64 y) { return map.getPixelByGrid({x, y}); }

struct Paths : testing::Test {
  TestClient client;
  FindPath& find = the<FindPath>();
};

/// The length of a step to a neighbour, in the unit of the search.
int lengthOfStep(i64 dx, i64 dy) {
  const bool isDiagonal = dx && dy;
  // 70 times the root of 2 is 98.99, so whole numbers are close enough and sums can be compared
  // exactly.
  return isDiagonal ? 99 : 70;
}
/// Whether a step to a neighbour leads past no obstacle: for a diagonal step, both cells beside it must be free, too.
bool isFreeStep(const MapConfigData& map, MapCell from, i64 dx, i64 dy) {
  // For a straight step, one of these cells is from itself (the second if dy is 0). So no straight
  // step leaves a blocked cell, while a diagonal one doesn't look at from.
  return map.isTileCanWalk(from.x + dx, from.y) && map.isTileCanWalk(from.x, from.y + dy) && map.isTileCanWalk(from.x + dx, from.y + dy);
}
/// The length of the shortest way, found by a simple search; -1 if there is no way.
int plainLength(const MapConfigData& map, MapCell start, MapCell target) {
  std::map<std::pair<i64, i64>, int> shortest{{{start.x, start.y}, 0}};  // the length of the shortest known way to each cell
  std::set<std::tuple<int, i64, i64>> open{{0, start.x, start.y}};
  while (!open.empty()) {
    const auto [length, x, y] = *open.begin();
    open.erase(open.begin());
    // The set is sorted by length and steps only add to it, so the first arrival is the shortest.
    if (x == target.x && y == target.y) return length;
    if (shortest[{x, y}] < length) continue;  // a shorter way to this cell was found meanwhile
    for (i64 dx = -1; dx <= 1; ++dx)
      for (i64 dy = -1; dy <= 1; ++dy) {
        if (!isFreeStep(map, {x, y}, dx, dy)) continue;
        const int newLength = length + lengthOfStep(dx, dy);
        const auto known = shortest.find({x + dx, y + dy});
        // This also rejects dx = dy = 0, which would come back to the same cell with 70 more.
        if (known != shortest.end() && known->second <= newLength) continue;
        shortest[{x + dx, y + dy}] = newLength;
        open.insert({newLength, x + dx, y + dy});
      }
  }
  return -1;
}
/// The length of a path; -1 if it is empty, has gaps or leads through an obstacle.
int lengthOf(const MapConfigData& map, std::span<const MapCell> path) {
  // A path of one cell has length 0, which is also what plainLength() gives when start and target
  // are the same.
  int length = path.empty() ? -1 : 0;
  for (size_t i = 1; i < path.size(); ++i) {
    const i64 dx = path[i].x - path[i - 1].x;
    const i64 dy = path[i].y - path[i - 1].y;
    const bool isStep = std::max(std::abs(dx), std::abs(dy)) == 1;
    if (!isStep || !isFreeStep(map, path[i - 1], dx, dy)) return -1;
    length += lengthOfStep(dx, dy);
  }
  return length;
}
// for the last two arguments of pathFind()
constexpr i64 toTheTarget = 0;
constexpr bool allCells = false, onlyTurns = true;
}  // namespace

TEST_F(Paths, aSearchFindsTheShortestWayOnAnyGround) {
  // The seed is fixed and the standard defines the numbers of mt19937, so each run draws the same
  // maps and a reported round can be repeated.
  std::mt19937 random(7);
  const auto number = [&](int below) { return int(random() % unsigned(below)); };
  for (int round = 0; round < 400; ++round) {
    const int width = 3 + number(80);
    const int height = 3 + number(20);
    const int walls = number(60);
    std::vector<std::string> ground(size_t(height), std::string(size_t(width), '.'));
    for (auto& row : ground)
      for (auto& cell : row)
        if (number(100) < walls) cell = '#';
    const auto map = drawn({ground.begin(), ground.end()});
    const MapCell start{number(width), number(height)};
    const MapCell target{number(width), number(height)};
    // From a blocked start, plainLength() could take diagonal steps only, while pathFind() can
    // walk away from such a cell. The last test covers that.
    if (!map.isTileCanWalk(start.x, start.y)) continue;
    const auto path = the<AStar>().pathFind(map, start, target, toTheTarget, allCells);
    EXPECT_EQ(lengthOf(map, path), plainLength(map, start, target)) << round;
    EXPECT_TRUE(path.empty() || (path.front() == start && path.back() == target)) << round;
  }
}
TEST_F(Paths, aSearchCanStopNearTheTargetAndReturnOnlyTheTurns) {
  const auto map = drawn({"..........",  //
                          "....###...",  //
                          "....#.#...",  //
                          "....###...",  //
                          ".........."});
  auto& search = the<AStar>();
  EXPECT_TRUE(search.pathFind(map, {0, 2}, {5, 2}, toTheTarget, allCells).empty());  // the target is behind walls
  constexpr i64 cellsBefore = 2;
  const auto near = search.pathFind(map, {0, 2}, {5, 2}, cellsBefore, allCells);
  // Columns 0 to 3 are walked; column 3 is two cells before column 5.
  EXPECT_EQ(near.size(), 4U);
  EXPECT_EQ(near.back(), (MapCell{3, 2}));
  const auto turns = search.pathFind(map, {0, 2}, {9, 2}, toTheTarget, onlyTurns);
  // These are (0,2), (2,0), (7,0) and (9,2), or the same by way of row 4: both ends count as
  // turns, too.
  EXPECT_EQ(turns.size(), 4U);
  EXPECT_TRUE(search.pathFind(map, {-1, 2}, {5, 2}, toTheTarget, allCells).empty());  // the start is outside of the map
  EXPECT_TRUE(search.pathFind(map, {0, 2}, {50, 2}, toTheTarget, allCells).empty());  // the target is outside of the map
  EXPECT_EQ(search.pathFind(map, {5, 2}, {5, 2}, toTheTarget, allCells).size(), 1U);
}

TEST_F(Paths, thePlayerWalksStraightOrAroundObstacles) {
  const auto map = drawn({"........",  //
                          "...##...",  //
                          "...##...",  //
                          "........"});
  find.initMap(map);
  const MapPoint left = at(map, 0, 1);
  const MapPoint right = at(map, 7, 1);
  const MapPoint wall = at(map, 3, 1);
  EXPECT_FALSE(find.areaFindPath(left, left).found);
  EXPECT_EQ(find.areaFindPath(left, {left.x + 1, left.y}).path.size(), 2U);  // both points are in the same cell
  EXPECT_EQ(find.areaFindPath(left, at(map, 2, 3)).path, (Path{{left}, {at(map, 2, 3)}}));

  const MapPoint exact{right.x + 3, right.y - 5};
  const auto around = find.areaFindPath(left, exact);
  EXPECT_TRUE(around.found && around.reached);
  EXPECT_GT(around.path.size(), 2U);
  EXPECT_EQ(around.path.front().point, left);
  EXPECT_EQ(around.path.back().point, exact);
  for (size_t i = 1; i < around.path.size(); ++i) EXPECT_FALSE(find.findNotValidPoint(around.path[i - 1].point, around.path[i].point)) << i;

  const auto blocked = find.areaFindPath(left, wall);
  EXPECT_FALSE(blocked.found);
  // Although found is false, the path still leads to the last free cell before the wall.
  EXPECT_EQ(map.getGridByPixel(blocked.path.back().point), (MapCell{2, 1}));
  EXPECT_TRUE(find.findNotValidPoint(left, right));
  // Cells are 48 pixels wide, so column 3 begins at 144 and 143 is the last pixel of column 2.
  EXPECT_FALSE(find.findLastValidPoint({143, wall.y}, right).leavesStart);  // this point is directly before the wall
  EXPECT_EQ(find.findNearestVilidPoint(left), left);
  // The diagonal neighbours (2,0) and (4,0) are free as well, so the expected point also fixes the
  // order among them.
  EXPECT_EQ(find.findNearestVilidPoint(wall), at(map, 2, 2));  // diagonal neighbours come first
}

TEST_F(Paths, jumpsConnectSeparatePlaces) {
  const std::string row = "........######........######..........";
  const auto map = drawn({row, row, row, row});
  EXPECT_EQ(map.maxGroup(), 3);
  find.initMap(map);
  const MapPoint start = at(map, 1, 3);
  const MapPoint target = at(map, 35, 0);
  const auto way = find.areaFindPath(start, target);
  EXPECT_TRUE(way.reached);
  EXPECT_EQ(std::ranges::count(way.path, true, &PathPoint::isJump), 2);
  for (size_t i = 1; i < way.path.size(); ++i) {
    const MapPoint from = way.path[i - 1].point;
    const MapPoint to = way.path[i].point;
    // isJump stands at the point where a jump ends, so point i tells how the leg from i - 1 is
    // made: a jump is limited by its length, a walk by obstacles.
    const bool canDo = way.path[i].isJump ? Math::distance(from, to) <= BattleConsts::ROLE_JUMP_LENGTH : !find.findNotValidPoint(from, to);
    EXPECT_TRUE(canDo) << i;
  }
  constexpr bool refuseJump = true;
  EXPECT_FALSE(find.areaFindPath(start, target, refuseJump).reached);
  EXPECT_EQ(find.areaFindPath(at(map, 7, 0), at(map, 14, 0)).path,
            (Path{{at(map, 7, 0)}, {at(map, 14, 0), true}}));  // as far as a player can jump
}
TEST_F(Paths, aWayEndsBeforeAGapThatIsTooWideToJump) {
  // The first wall takes a jump from column 5 to 10. The second would need one from 15 to 27,
  // which is 12 * 48 = 576 pixels.
  const auto map = drawn({"......####......###########......"});
  find.initMap(map);
  const MapPoint start = at(map, 0, 0);
  const MapPoint target = at(map, 30, 0);
  const auto way = find.areaFindPath(start, target);
  EXPECT_TRUE(way.found);
  EXPECT_FALSE(way.reached);
  EXPECT_EQ(map.getGridByPixel(way.path.back().point), (MapCell{15, 0}));
  EXPECT_EQ(std::ranges::count(way.path, true, &PathPoint::isJump), 1);
}
TEST_F(Paths, aPlayerOnABlockedCellCanWalkAway) {
  const auto map = drawn({"......", ".##...", "......"});
  // The start (1,1) is a wall, and so is (2,1) beside it, so the search must leave by another
  // side.
  EXPECT_EQ(the<AStar>().pathFind(map, {1, 1}, {5, 1}, toTheTarget, allCells).back(), (MapCell{5, 1}));
  find.initMap(map);
  EXPECT_TRUE(find.areaFindPath(at(map, 1, 1), at(map, 5, 2)).reached);
}
