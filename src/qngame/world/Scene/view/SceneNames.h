#pragma once
#include <unordered_set>

#include "platform/widget/brush.h"

/// Writes the names of what is on the map so that they can be read, and a crowd of them holds up no frame. It knows what is free to be
/// written on, also for whatever rises over a fight.
class SceneNames {
 public:
  void beginFrame() { taken.clear(), panels.clear(), dear.clear(), owners.clear(), fresh = 0; }
  void forget() { written.clear(), sides.clear(), labels.clear(); }
  void keepFree(Rect place) { taken.push_back(place), dear.push_back(place); }  // of names and numbers
  void keepClear(Rect place) { dear.push_back(place); }                         // of numbers alone
  void hideUnder(Rect panel) { panels.push_back(panel); }  // of the screen: a name between buttons would only be in the way
  bool isUnderPanel(Rect place) const;
  /// The nearest place that no panel covers, towards the middle of the screen; the same one where that is too far.
  Rect besidePanels(Rect place, Brush::Place middle, float farthest) const;
  /// How far words may rise from here, at most so far, until they reach a panel or what is kept clear of them.
  float roomAbove(Rect words, float most) const;
  /// Where words that have risen so far can be read, unless that is too far off from where they began.
  Rect belowPanels(Rect words, float risen = 0) const;
  /// Whether somebody's name stands below his feet. It changes its side only when that has been wanted for a while, so that it doesn't jump
  /// while somebody walks about.
  bool isBelow(i64 owner, bool wanted, double now);
  bool standsBelow(i64 owner) const;  // as it was last settled
  /// A name with its life bar: how far from over its owner's head, and how clearly it is seen.
  struct Label {
    Brush::Place off;
    double light;
  };
  /// It wants to stand at `home`, over his head or below his feet. It finds room beside the others, glides there and stays as long as it
  /// can; for a longer way it fades. In a crowd that leaves none it fades until it has had room for a moment, unless it `mustBeSeen`.
  Label settle(i64 owner, Rect overHead, Rect home, bool mustBeSeen, double now);
  void noteOwner(i64 owner, Rect place) { owners.emplace_back(owner, place); }
  i64 ownerAt(Brush::Place at) const;  // whose name is read there; 0: nobody's
  float loweredBy(i64 owner) const;    // how far a panel keeps his name below its place over his head
  /// How much of their square those of a look fill, from the feet up: some fly low, and their names with them.
  void noteFilled(i64 look, float share);
  float filledBy(i64 look) const;
  /// Below the middle of its upper edge. What lies on the ground gives way to whatever stands there.
  void write(Brush& brush, const std::string& name, Colour colour, Brush::Place top);
  void writeOnGround(Brush& brush, const std::string& name, Colour colour, Brush::Place top);
  static Colour colourOfItem(i64 item_type);  // lighter than in windows: the ground is dark
  static float widthOf(const std::string& name);

 private:
  bool mayWrite(const std::string& name);
  struct Side {
    bool below;
    double since;  // the other one is wanted
    double changed = std::numeric_limits<double>::lowest();
  };
  std::unordered_map<i64, Side> sides;
  struct Settled {
    Label shown;
    Brush::Place aside;          // where it has found room
    double seen, crowded, free;  // when last; free: of others
  };
  bool isFree(Rect place) const;
  bool findRoom(Rect home, Settled& label, double now) const;  // false: there is none
  void forgetGone(double seenLast);
  std::unordered_map<i64, Settled> labels;
  struct {
    double now = -1, passed = 0;  // since the one before
  } frame;
  std::vector<std::pair<i64, Rect>> owners;
  std::unordered_map<i64, float> filled;  // by look
  std::vector<Rect> panels;
  std::vector<Rect> taken;  // by those of this frame
  std::vector<Rect> dear;   // what no number covers
  std::unordered_set<std::string> written;
  int fresh = 0;  // how many of this frame were never written before
};
