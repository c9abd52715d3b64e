#pragma once
#include <unordered_set>

#include "platform/widget/brush.h"

/// Writes the names of what is on the map so that they can be read, and a crowd of them holds up no frame.
class SceneNames {
 public:
  void beginFrame() { taken.clear(), fresh = 0; }
  void forget() { written.clear(), sides.clear(), rises.clear(); }
  void keepFree(Rect place) { taken.push_back(place); }  // for an important one that is written later, in front
  /// How much of the way from over its owner's head to below his feet a name has gone. It changes its side only when that has been wanted
  /// for a while, so that it doesn't jump while somebody walks about.
  float sink(i64 owner, bool wanted, double now);
  /// How far a life bar rises above the names and bars that it would cross; its place is taken then.
  float makeRoomFor(Rect bar);
  float slide(i64 owner, float rise, double now);  // on the way there
  /// Below the middle of its upper edge. One that isn't important gives way to those that stand there.
  void write(Brush& brush, const std::string& name, Colour colour, Brush::Place top, bool important);

 private:
  bool mayWrite(const std::string& name);
  struct Side {
    bool below;
    double since, changed;  // since: the other one is wanted
  };
  std::unordered_map<i64, Side> sides;
  struct Rise {
    float height;
    double seen;
  };
  std::unordered_map<i64, Rise> rises;
  std::vector<Rect> taken;  // by those of this frame
  std::unordered_set<std::string> written;
  int fresh = 0;  // how many of this frame were never written before
};
