#pragma once

/// Places of the game world; y grows upwards.
struct MapPoint {
  double x = 0, y = 0;
  bool operator==(const MapPoint&) const = default;
};
struct MapRect {
  double x = 0, y = 0, width = 0, height = 0;  // x, y: the lower left corner
  bool contains(MapPoint p) const { return p.x >= x && p.x <= x + width && p.y >= y && p.y <= y + height; }
  bool intersects(const MapRect& o) const { return x <= o.x + o.width && o.x <= x + width && y <= o.y + o.height && o.y <= y + height; }
};
bool check_dist(MapPoint a, MapPoint b, double distance);  // whether a and b are farther apart than that
double get_angle_from_2point(MapPoint from, MapPoint to);  // degrees: 0 is up, 90 right, 180 down, 270 left; 0 if both points are the same
MapPoint get_normal(double angle);                         // a step of length 1 up, right, down or left: whichever is nearest to the angle
bool is_segment_rect_intersect(MapPoint a, MapPoint b, const MapRect& rect);
