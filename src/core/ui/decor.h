#pragma once
#include "core/ui/widget.h"

/// Small things that several windows draw in the same way.

/// A part of a progress bar. It stands for the values up to `end`, and takes `share` of the bar's length; the shares of all parts make 1.
struct Section {
  double end, share;
};
double filledPart(std::span<const Section> sections, double value);  // how much of the bar the value fills, from 0 to 1
/// Shows progress over several sections, each of which has a bar of its own.
void setSectionProValue(std::span<const W> bars, std::span<const double> ends, double value);
/// Fills a bar, whose colour depends on how full it is.
void setSegmentProgress(W bar, double value, double maximum);

/// Points on a map. Lines join them as far as the player has come.
struct MapPoints {
  struct Place {
    float x, y;
  };
  std::vector<Place> places;
  size_t reached = 0;
  std::string lit = "map_point.png", unlit = "map_point_gray.png";
  float side = 30;
  Colour colour;       // of the lines, and of the light on reached points if there is any
  float light = 0;     // how large it is, in pixels
  std::string line{};  // a picture of a line upwards, 27 pixels wide, which is drawn between reached points if its file exists
};
void connectLine(W holder, const MapPoints& points);

/// Darkens all of a widget except the hole, and takes all touches.
Widget& createClipNode(W over, Rect hole, std::function<void()> clicked = {});

/// Shows or removes the mark for "looking for other players", at the widget's upper left.
void setMatchIconViisble(W node, bool on);
