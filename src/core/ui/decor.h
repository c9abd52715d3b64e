#pragma once
#include "core/ui/widget.h"

/// Small things that several windows draw in the same way.

/// Progress over sections of unequal length on one bar: each section's end, and its share of the bar.
struct Section {
  double end, share;
};
double shareOfSections(std::span<const Section> sections, double value);  // 0 to 1
/// The same with a bar for each section.
void setSectionProValue(std::span<const W> bars, std::span<const double> ends, double value);
/// A bar whose colour tells how full it is.
void setSegmentProgress(W bar, double value, double maximum);

/// Points joined by lines as far as the player has come.
struct MapPoints {
  struct Place {
    float x, y;
  };
  std::vector<Place> places;
  size_t reached = 0;
  std::string lit = "map_point.png", unlit = "map_point_gray.png";
  float side = 30;
};
void connectLine(W holder, const MapPoints& points);

/// Darkens a widget but for one place, and takes all touches.
Widget& createClipNode(W over, Rect hole, std::function<void()> clicked = {});

/// Shows or removes the mark for "looking for other players", at the widget's upper left.
void setMatchIconViisble(W node, bool on);
