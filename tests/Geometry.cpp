#include "base/geometry.h"

#include <gtest/gtest.h>

TEST(Geometry, bearings) {
  const struct {
    MapPoint to;
    double angle;
    MapPoint normal;
  } cases[] = {{{0, 2}, 0, {0, 1}},     {{1, 1}, 45, {0, 1}},     {{3, 0}, 90, {1, 0}},    {{1, -1}, 135, {1, 0}},
               {{0, -1}, 180, {0, -1}}, {{-1, -1}, 225, {0, -1}}, {{-2, 0}, 270, {-1, 0}}, {{-1, 1}, 315, {-1, 0}}};
  for (auto& c : cases) {
    EXPECT_DOUBLE_EQ(get_angle_from_2point({}, c.to), c.angle);
    EXPECT_EQ(get_normal(c.angle - 360), c.normal) << c.angle;
  }
}
TEST(Geometry, segmentsAgainstARectangle) {
  const MapRect square{0, 0, 10, 10};
  EXPECT_TRUE(is_segment_rect_intersect({-1, 5}, {11, 5}, square));
  EXPECT_TRUE(is_segment_rect_intersect({5, 5}, {6, 6}, square));
  EXPECT_TRUE(is_segment_rect_intersect({-1, 3}, {3, -1}, square));
  EXPECT_FALSE(is_segment_rect_intersect({-5, 2}, {-1, 3}, square));  // only its line goes on into it
  EXPECT_FALSE(is_segment_rect_intersect({-3, 2}, {2, -3}, square));  // passes the corner
}
