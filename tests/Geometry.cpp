#include "base/geometry.h"
#include "core/path/findpath.h"
#include "core/path/math.h"

#include <gtest/gtest.h>

TEST(Geometry, anglesCountClockwiseFromTheTop) {
  const struct {
    MapPoint to;
    double angle;
    MapPoint nearestStep;  // up, right, down or left
  } cases[] = {{{0, 2}, 0, {0, 1}},     {{1, 1}, 45, {0, 1}},     {{3, 0}, 90, {1, 0}},    {{1, -1}, 135, {1, 0}},
               {{0, -1}, 180, {0, -1}}, {{-1, -1}, 225, {0, -1}}, {{-2, 0}, 270, {-1, 0}}, {{-1, 1}, 315, {-1, 0}}};
  for (auto& c : cases) {
    EXPECT_DOUBLE_EQ(get_angle_from_2point({}, c.to), c.angle);
    const double sameAngleBelow0 = c.angle - 360;
    EXPECT_EQ(get_normal(sameAngleBelow0), c.nearestStep) << c.angle;
  }
}
TEST(Geometry, aSegmentCrossesARectangleOnlyWithinItsEnds) {
  const MapRect square{0, 0, 10, 10};
  EXPECT_TRUE(is_segment_rect_intersect({-1, 5}, {11, 5}, square));
  EXPECT_TRUE(is_segment_rect_intersect({5, 5}, {6, 6}, square));
  EXPECT_TRUE(is_segment_rect_intersect({-1, 3}, {3, -1}, square));
  EXPECT_FALSE(is_segment_rect_intersect({-5, 2}, {-1, 3}, square));  // ends before the square; only the line beyond its end would reach it
  EXPECT_FALSE(is_segment_rect_intersect({-3, 2}, {2, -3}, square));  // passes by the corner
}

TEST(Geometry, aPointLiesInOneOfEightOrFourDirections) {
  const struct {
    MapPoint to;
    Direction ofEight;
    Direction ofMonster;  // diagonal, unless the point lies very close to an axis
    Direction ofFour;     // always diagonal
  } cases[] = {{{0, 0}, DIRECTION_NIL, DIRECTION_NIL, DIRECTION_NIL},
               {{1, 2}, DIRECTION_RIGHT_UP, DIRECTION_RIGHT_UP, DIRECTION_RIGHT_UP},
               {{2, 5}, DIRECTION_UP, DIRECTION_RIGHT_UP, DIRECTION_RIGHT_UP},
               {{5, 2}, DIRECTION_RIGHT, DIRECTION_RIGHT_UP, DIRECTION_RIGHT_UP},
               {{-5, -2}, DIRECTION_LEFT, DIRECTION_LEFT_DOWN, DIRECTION_LEFT_DOWN},
               {{-1, 2}, DIRECTION_LEFT_UP, DIRECTION_LEFT_UP, DIRECTION_LEFT_UP},
               {{1, -2}, DIRECTION_RIGHT_DOWN, DIRECTION_RIGHT_DOWN, DIRECTION_RIGHT_DOWN},
               {{0, 3}, DIRECTION_UP, DIRECTION_UP, DIRECTION_LEFT_UP},
               {{3, 0}, DIRECTION_RIGHT, DIRECTION_RIGHT, DIRECTION_RIGHT_DOWN},
               {{0, -5}, DIRECTION_DOWN, DIRECTION_DOWN, DIRECTION_LEFT_DOWN},
               {{1, 100}, DIRECTION_UP, DIRECTION_RIGHT_UP, DIRECTION_RIGHT_UP},
               {{1, 200}, DIRECTION_UP, DIRECTION_UP, DIRECTION_RIGHT_UP},
               {{200, -1}, DIRECTION_RIGHT, DIRECTION_RIGHT, DIRECTION_RIGHT_DOWN}};
  for (auto& c : cases) {
    SCOPED_TRACE(textOf("%s,%s", c.to.x, c.to.y));
    EXPECT_EQ(Math::getDirectionByPoint({}, c.to), c.ofEight);
    EXPECT_EQ(Math::getDirectionByPointForMonster({}, c.to), c.ofMonster);
    EXPECT_EQ(Math::getFourDirectionByPoint({}, c.to), c.ofFour);
    const bool isDiagonal = c.ofEight == c.ofFour && c.ofEight != DIRECTION_NIL;
    EXPECT_EQ(Math::getIsXisNear({}, c.to), !isDiagonal);
  }
}
TEST(Geometry, placesAreFoundAlongALine) {
  const auto expectNear = [](MapPoint p, double x, double y) { EXPECT_LT(Math::distance(p, {x, y}), 1e-9) << p.x << "," << p.y; };
  EXPECT_EQ(Math::distanceWithNoSqrt(MapPoint{1, 1}, {4, 5}), 25);
  EXPECT_FALSE(Math::getDistantPoint({}, {3, 4}, 5));               // (3, 4) is no farther away than that
  expectNear(*Math::getDistantPoint({1, 0}, {-5, -8}, 5), -2, -4);  // 5 from the start, on the way to the target
  expectNear(Math::getDistantPoint2({}, {3, 4}, 10), 6, 8);         // 10 from the start, which may be beyond the target
  expectNear(Math::getDistantPoint2({2, 2}, {2, 2}, 10), 2, 2);
  // 5 beyond the target
  expectNear(Math::getExtendPt({}, {3, 4}, 5, {.ignoreMapRegion = true, .distanceWithTargetPt = true}).point, 6, 8);
  expectNear(Math::rotationVecter2({2, 0}, 90), 0, 2);
  expectNear(Math::pointInFront({1, 1}, DIRECTION_LEFT, 4), -3, 1);
  // Diagonals are flatter than 45 degrees, as the pictures of figures are drawn.
  EXPECT_NEAR(Math::pointInFront({}, DIRECTION_RIGHT_DOWN, 1).y, -0.4384, 1e-4);
  EXPECT_THROW(Math::pointInFront({}, DIRECTION_NIL, 1), Error);
}
TEST(Geometry, shapesContainPoints) {
  // The last number is how far the body at the point reaches: it is enough if the body touches the shape.
  EXPECT_TRUE(Math::isInCircle({}, {11.9, 0}, 10, 2));
  EXPECT_FALSE(Math::isInCircle({}, {12, 0}, 10, 2));
  EXPECT_TRUE(Math::isInRectangle({}, {0, 10}, {2, 10}, 4, 0));  // the point is on the rectangle's corner
  EXPECT_FALSE(Math::isInRectangle({}, {0, 10}, {2.1, 5}, 4, 0));
  EXPECT_TRUE(Math::isInRectangle({}, {0, 10}, {0, 13}, 4, 3));
  const auto off = [](double degrees) { return Math::rotationVecter2({9, 0}, degrees); };
  // A sector of 10 degrees reaches 5 to each side, and a little farther, since isInSector() rounds.
  EXPECT_TRUE(Math::isInSector({}, {5, 0}, off(5.5), 10, 10, 0));
  EXPECT_FALSE(Math::isInSector({}, {5, 0}, off(6), 10, 10, 0));
  EXPECT_TRUE(Math::isInSector({}, {5, 0}, {12, 0}, 10, 10, 2));
  EXPECT_FALSE(Math::isInSector({}, {5, 0}, {12.1, 0}, 10, 10, 2));
  EXPECT_TRUE(Math::isInSector({}, {}, {1, 0}, 10, 180, 0));  // a sector without a direction: every point counts as 90 degrees off
  EXPECT_FALSE(Math::isInSector({}, {}, {1, 0}, 10, 179, 0));
}
TEST(Geometry, distancesCountInCells) {  // a cell is 48 pixels wide and 32 high
  EXPECT_TRUE(Math::isInDistance(MapCell{0, 0}, {3, -3}, 3));
  EXPECT_FALSE(Math::isInDistance(MapCell{0, 0}, {4, 0}, 3));
  EXPECT_TRUE(Math::isInDistance(MapPoint{47, 0}, {49, 0}, 1));
  EXPECT_FALSE(Math::isInDistance(MapPoint{47, 0}, {96, 0}, 1));  // hardly more than a cell's width, but two cells apart
  EXPECT_TRUE(Math::isOneGrid({47, 31}, {48, 32}));
  EXPECT_TRUE(Math::isInLine({0, 0}, {-96, 64}));
  EXPECT_FALSE(Math::isInLine({0, 0}, {96, 32}));
}
TEST(Geometry, numbersAreRoundedAndCompared) {
  EXPECT_DOUBLE_EQ(Math::round(2.25), 2.3);
  EXPECT_DOUBLE_EQ(Math::round(-2.25), -2.2);
  EXPECT_DOUBLE_EQ(Math::round(2.5, 0), 3);
  EXPECT_TRUE(Math::isNumEqual(1, 1.009));
  EXPECT_FALSE(Math::isNumEqual(1, 1.02));
}
TEST(Geometry, theUpperBoundCountsIfTheLowerOneIsGreater) {
  constexpr double lower = 10, upper = 3;
  EXPECT_EQ(Math::clamp(5, lower, upper), upper);
}
/// In spite of its name, getFloorDecimal() rounds up if at least a tenth of the last decimal is left over.
TEST(Geometry, decimalsAreMostlyRoundedUp) {
  const auto expectRounded = [](double number, double decimals, double rounded) {
    EXPECT_NEAR(Math::getFloorDecimal(number, decimals), rounded, 1e-9) << number;
  };
  expectRounded(1.234, 2, 1.24);
  expectRounded(1.2301, 2, 1.23);
  expectRounded(-1.234, 2, -1.23);
  expectRounded(0, 2, 0);
  expectRounded(1.55, 1.7, 1.6);  // only the whole part of 1.7 counts
  expectRounded(1.55, -1, 1.55);  // a number without decimals to keep stays as it is
}
TEST(Geometry, anglesAreRoundedToWholeDegrees) {
  EXPECT_EQ(CosSinUtil::cos(359.5), 1);
  EXPECT_EQ(CosSinUtil::cos(-0.6), CosSinUtil::cos(359));
  EXPECT_EQ(CosSinUtil::sin(-90), -1);
}
