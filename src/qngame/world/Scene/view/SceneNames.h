#pragma once
#include <unordered_set>

#include "platform/widget/brush.h"

/// Writes the names of what is on the map so that they can be read, and a crowd of them holds up no frame.
class SceneNames {
 public:
  void beginFrame() { taken.clear(), panels.clear(), fresh = 0; }
  void forget() { written.clear(), sides.clear(), labels.clear(); }
  void keepFree(Rect place) { taken.push_back(place); }    // for the player's own
  void hideUnder(Rect panel) { panels.push_back(panel); }  // of the screen: a name between buttons would only be in the way
  bool isUnderPanel(Rect place) const;
  /// Whether somebody's name stands below his feet. It changes its side only when that has been wanted for a while, so that it doesn't jump
  /// while somebody walks about.
  bool isBelow(i64 owner, bool wanted, double now);
  /// A name with its life bar: how far from over its owner's head, and how clearly it is seen.
  struct Label {
    Brush::Place off;
    double light;
  };
  /// It finds room beside the others, glides there and stays as long as it can. In a crowd that leaves none it fades until it has
  /// had room for a moment, unless it `mustBeSeen`.
  Label settle(i64 owner, Rect home, float below, bool mustBeSeen, double now);
  /// Below the middle of its upper edge. What lies on the ground gives way to whatever stands there.
  void write(Brush& brush, const std::string& name, Colour colour, Brush::Place top);
  void writeOnGround(Brush& brush, const std::string& name, Colour colour, Brush::Place top);
  static float widthOf(const std::string& name);

 private:
  bool mayWrite(const std::string& name);
  struct Side {
    bool below;
    double since;  // the other one is wanted
  };
  std::unordered_map<i64, Side> sides;
  struct Settled {
    Label shown;
    Brush::Place aside;    // where it has found room
    double seen, crowded;  // when last
  };
  bool isFree(Rect place) const;
  bool findRoom(Rect home, Brush::Place& aside) const;  // false: there is none
  std::unordered_map<i64, Settled> labels;
  std::vector<Rect> panels;
  std::vector<Rect> taken;  // by those of this frame
  std::unordered_set<std::string> written;
  int fresh = 0;  // how many of this frame were never written before
};
