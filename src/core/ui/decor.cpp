/*
 * Turns game values into bar fills and sets paint callbacks on widgets. The bar helpers act at
 * once on the widgets they get, while the map lines and the dark mask are drawn later, by lambdas
 * that hold copies of what they need. A later change to the caller's data or to the widget's size
 * therefore shows only after another call.
 */
#include "core/ui/decor.h"

#include <cmath>
#include <numbers>

#include "platform/widget/brush.h"

double filledPart(std::span<const Section> sections, double value) {
  double filled = 0, begin = 0;
  for (auto& s : sections) {
    // With sections {10, 0.5} and {30, 0.5}, 20 gives 0.5 + 10 / 20 * 0.5 = 0.75. Ends must ascend
    // from above 0.
    if (value < s.end) return filled + std::max(0.0, value - begin) / (s.end - begin) * s.share;
    filled += s.share;
    begin = s.end;
  }
  return 1;
}
void setSectionProValue(std::span<const W> bars, std::span<const double> ends, double value) {
  double begin = 0;
  for (size_t i = 0; i < std::min(bars.size(), ends.size()); ++i) {
    // With ends 10 and 30, 20 fills the first bar 10 of 10 and the second 10 of 20. Ends must not
    // descend, since std::clamp needs ordered bounds.
    bars[i]->setProgress(std::clamp(value - begin, 0.0, ends[i] - begin), ends[i] - begin);
    bars[i]->setVisible(true);
    begin = ends[i];
  }
}
void setSegmentProgress(W bar, double value, double maximum) {
  // Rounding up lets 30.2% count as 31, above the lower limit. A maximum of 0 counts as empty.
  const double percent = maximum > 0 ? std::ceil(value / maximum * 100) : 0;
  std::string picture = "a_common_hp2.png";  // the bar's colour, by how full it is
  if (percent <= 70) picture = "a_common_sp.png";
  if (percent <= 30) picture = "a_common_hp.png";
  bar->setPictureName(picture);
  bar->setProgress(value, maximum);
}

static void drawLine(Brush& brush, const MapPoints& points, const MapPoints::Place& from, const MapPoints::Place& to) {
  constexpr float thick = 6, pictureWidth = 27;
  const float across = to.x - from.x, down = to.y - from.y;
  const float length = std::hypot(across, down);
  const Rect upright{(from.x + to.x - pictureWidth) / 2, (from.y + to.y - length) / 2, pictureWidth, length};
  // The angle is measured from upwards, as y grows downwards: a line to the right gives 90.
  const float turned = std::atan2(across, -down) * 180 / std::numbers::pi_v<float>;
  if (points.line.empty() || !brush.drawFile(points.line, upright, {.rotation = turned}))
    brush.line({from.x, from.y}, {to.x, to.y}, thick, points.colour);
}
/// Draws the points of a map, and lines between those that the player has reached.
void connectLine(W holder, const MapPoints& points) {
  holder->paint = [points](Brush& brush) {
    // Keeps the line loop within the places if more are reported as reached.
    const size_t reached = std::min(points.reached, points.places.size());
    for (size_t i = 1; i < reached; ++i) drawLine(brush, points, points.places[i - 1], points.places[i]);
    for (size_t i = 0; i < points.places.size(); ++i) {
      const auto& p = points.places[i];
      if (i < reached && points.light > 0)
        brush.pool(points.colour, {p.x - points.light / 2, p.y - points.light / 2, points.light, points.light});
      brush.picture(i < points.reached ? points.lit : points.unlit,
                    {p.x - points.side / 2, p.y - points.side / 2, points.side, points.side});
    }
  };
  somethingChanged();
}

Widget& createClipNode(W over, Rect hole, std::function<void()> clicked) {
  Widget& mask = over->add(std::make_unique<Widget>(Widget::Kind::Panel, "clipMask"));
  mask.setSize(over->width, over->height);
  mask.swallows = true;  // also takes the touches in the hole
  mask.clicked = std::move(clicked);
  mask.paint = [hole, width = float(over->width), height = float(over->height)](Brush& brush) {
    constexpr Colour dark{0, 0, 0, 200};
    // The four strips don't overlap, as the translucent colour would look darker where two met.
    brush.fill({0, 0, width, hole.y}, dark);
    brush.fill({0, hole.bottom(), width, height - hole.bottom()}, dark);
    brush.fill({0, hole.y, hole.x, hole.height}, dark);
    brush.fill({hole.right(), hole.y, width - hole.right(), hole.height}, dark);
  };
  return mask;
}

void setMatchIconViisble(W node, bool on) {
  if (!on) return node->removeMark("matching");
  Widget& m = node->mark("matching");
  m.setPictureName("img_matching.png");
  m.setSize(36, 36);
  m.order = 100;
}
