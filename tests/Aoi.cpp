/*
 * Checks the grid's searches and its watchers on a map of 1000 by 800. One test compares searches
 * of different shapes with hand-placed objects. The other moves objects and a watcher at random,
 * and compares three views of the same area: the set kept by the watcher's callbacks, the
 * watcher's own list and a plain rectangle search.
 */
#include <gtest/gtest.h>

#include <random>

#include "core/path/aoimanager.h"

struct Aoi : testing::Test {
  Aoi() { grid.initiailze(10, 8, 1000, 800); }
  ::Run run;
  // Members are initialized in the order of their declaration, so `run` must stay above the two
  // that are added to it.
  ErrorLog& errors = run.add<ErrorLog>();
  AoiManager& grid = run.add<AoiManager>();
};

TEST_F(Aoi, shapesHitWhatTheyTouch) {
  enum { Monster = 1, Player = 2, Both = Monster | Player };
  const i64 a = grid.addObj(100, 100, Monster);
  const i64 b = grid.addObj(150, 100, Monster);
  const i64 c = grid.addObj(100, 160, Player);
  const i64 big = grid.addObj(300, 100, Monster);
  // The body's centre is 200 away from (100, 100), so a circle of radius 100 touches it only if
  // its whole volume of 100 counts: 99 isn't enough.
  grid.setObjVolume(big, 100);
  struct Case {
    const char* name;
    List found, expected;
  };
  // The last parameter of a search is the largest volume that a body may count with.
  for (auto& [name, found, expected] : {
           Case{"rect", grid.querObjByRect(90, 90, 20, 80, Both, 0), {a, c}},
           Case{"rect, monsters", grid.querObjByRect(90, 90, 20, 80, Monster, 0), {a}},
           Case{"circle", grid.querObjByCircle(100, 100, 50, Both, 0), {a, b}},
           Case{"circle at the edge of a body", grid.querObjByCircle(100, 100, 100, Both, 100), {a, b, c, big}},
           Case{"no body counts for more", grid.querObjByCircle(100, 100, 100, Both, 99), {a, b, c}},
           Case{"band", grid.querObjBySkewRect(100, 100, 100, 0, 20, Both, 0), {a, b}},
           Case{"slanting band", grid.querObjBySkewRect(150, 100, -50, 60, 10, Both, 0), {b, c}},
           Case{"sector to the right", grid.querObjBySector(90, 100, 100, 0, 60, Both, 0), {a, b}},
           Case{"sector up", grid.querObjBySector(100, 90, 0, 100, 60, Both, 0), {a, c}},
           Case{"half a circle", grid.querObjBySector(120, 100, -100, 0, 180, Both, 0), {a, c}},
           Case{"beyond the map", grid.querObjByRect(-500, -500, 100, 100, Both, 0), {}},
       })
    EXPECT_EQ(found, expected) << name;
  // a and c are equally far away, at offsets of 10 and 30, and a wins the tie.
  EXPECT_EQ(grid.queryNearestObject(110, 130, 100, Both), a);
  EXPECT_EQ(grid.queryNearestObject(110, 130, 100, Player), c);
  EXPECT_EQ(grid.queryNearestObject(600, 600, 100, Both), 0);
}

TEST_F(Aoi, watchersAreNotifiedOfArrivalsAndDepartures) {
  constexpr i64 watched = 1, unwatched = 2;  // types
  std::set<i64> seen;
  const auto leave = [&](i64 id) {
    // Erasing fails for an object that never arrived or has already left, so each departure must
    // be notified exactly once.
    EXPECT_TRUE(seen.erase(id));
    if (id % 7 == 0) grid.removeObj(id);  // a watcher may change the grid during the notification
  };
  std::mt19937 random(1);
  const auto anywhere = [&] { return double(random() % 1100) - 50; };  // a coordinate on the map, or a little beyond its edge
  List ids;
  for (int i = 0; i < 100; ++i) ids.push_back(grid.addObj(anywhere(), anywhere(), i % 2 ? unwatched : watched));
  const i64 watcher = grid.addWatcher(500, 400, 200, 100, watched, [&](i64 id) { EXPECT_TRUE(seen.insert(id).second); }, leave);
  for (int i = 0; i < 2000; ++i) {
    // The ids of objects that `leave` has removed remain in the list, so moving them must neither
    // bring them back nor report an error.
    grid.updateObj(ids[random() % ids.size()], anywhere(), anywhere());
    if (i % 10 == 0) {
      const double x = anywhere();
      const double y = anywhere();
      grid.updateWatcher(watcher, x, y);
      // The watcher takes half its width and height, the search a corner and the full size.
      EXPECT_EQ(grid.queryObjs(watcher), grid.querObjByRect(x - 200, y - 100, 400, 200, watched, 0));
    }
    EXPECT_EQ(grid.queryObjs(watcher), List(seen.begin(), seen.end()));
  }
  grid.updateWatcher(watcher, 500, 400);
  // Puts a watched object in the middle, so that `seen` has something left to lose.
  grid.updateObj(ids[0], 500, 400);
  grid.removeWatcher(watcher);
  for (i64 id : ids) grid.removeObj(id);
  EXPECT_FALSE(seen.empty());  // a watcher that was removed isn't notified that all others have gone
  EXPECT_EQ(errors.reports, std::vector<std::string>());
}
