#pragma once
#include <unordered_set>

#include "platform/widget/brush.h"

/// Writes the names of actors and things on the map where they can be read. The new names of a crowd are spread over several frames, so
/// that no frame takes long. It also knows where words have room to rise over a fight.
class SceneNames {
 public:
  void beginFrame() {
    taken.clear();
    panels.clear();
    keptClear.clear();
    owners.clear();
    newNames = 0;
  }
  void forget() {
    written.clear();
    sides.clear();
    labels.clear();
  }
  void keepAllOff(Rect place) {  // names and numbers stay off this place
    taken.push_back(place);
    keptClear.push_back(place);
  }
  void keepNumbersOff(Rect place) { keptClear.push_back(place); }  // only numbers stay off this place
  void hideUnder(Rect panel) { panels.push_back(panel); }          // names that this panel of the main screen would cover aren't written
  bool isUnderPanel(Rect place) const;
  /// The nearest place that no panel covers, towards the middle of the screen; `place` itself if that is too far.
  Rect besidePanels(Rect place, Brush::Place middle, float farthest) const;
  /// How far words may rise from here, at most `most`, until they reach a panel or a place that is kept clear.
  float roomAbove(Rect words, float most) const;
  /// Where words that have risen that far can be read: below the panels that cover them, unless that is too far from where they began.
  Rect belowPanels(Rect words, float risen = 0) const;
  /// Chooses whether an actor's name stands over its head or below its feet; returns true for below. The name changes sides only after it
  /// has belonged on the other side for a while, so that it doesn't jump while people walk about.
  bool chooseSide(i64 owner, bool belongsBelow, double now);
  bool standsBelow(i64 owner) const;  // the last result of chooseSide()
  /// Where a name with its life bar is drawn: how far from its place over the owner's head, and how clearly.
  struct Label {
    Brush::Place fromHead;
    double opacity;
  };
  bool hasRoom(Rect home) const { return wayToRoom(home).has_value(); }  // for a name, there or close by
  /// Places a name. Its `home` is over its owner's head or below the feet. It finds room beside other names, glides there and stays as long
  /// as it can; over a longer way it fades out and in again. If a crowd leaves no room, it fades out until there has been room for a
  /// moment; with `mustBeSeen`, it stays.
  Label settle(i64 owner, Rect overHead, Rect home, bool mustBeSeen, double now);
  void noteOwner(i64 owner, Rect place) { owners.emplace_back(owner, place); }
  i64 ownerAt(Brush::Place at) const;  // the actor whose name is at this place; 0: none
  float loweredBy(i64 owner) const;    // how many pixels a panel keeps the name below its place over the owner's head
  /// How high figures of this look reach within the square of their picture: 1 is up to its upper edge. Names stand right above them.
  void noteHeightInSquare(i64 look, float height);
  float getHeightInSquare(i64 look) const;
  /// `top` is the middle of the name's upper edge. writeOnGround() leaves a name out where something else is written.
  void write(Brush& brush, const std::string& name, Colour colour, Brush::Place top);
  void writeOnGround(Brush& brush, const std::string& name, Colour colour, Brush::Place top);
  static Colour colourOfItem(i64 item_type);  // lighter than in windows, since the ground is dark
  static float widthOf(const std::string& name);

 private:
  bool mayAppearNow(const std::string& name);
  struct Side {
    bool below;
    double lastFitting;  // when the name last stood on the side where it belongs
    double changed = std::numeric_limits<double>::lowest();
  };
  std::unordered_map<i64, Side> sides;
  struct Settled {
    Label shown{};
    Brush::Place aside{};  // how far from its home the name has found room
    double seen = -1;      // when the name was last placed
    double crowded = -1;   // when it last found no room
    double lastFree = -1;  // when it last had its place to itself
  };
  bool isFree(Rect place) const;
  std::optional<Brush::Place> wayToRoom(Rect home) const;
  bool findRoom(Rect home, Settled& label, double now) const;  // false if there is no room
  bool decideWhetherShown(Rect home, Settled& label, bool mustBeSeen, double now) const;
  double secondsToGlide(Settled& label, double now);
  void forgetGone(double seenLast);
  std::unordered_map<i64, Settled> labels;
  struct {
    double now = -1, passed = 0;  // passed: seconds since the frame before
  } frame;
  std::vector<std::pair<i64, Rect>> owners;
  std::unordered_map<i64, float> heights;  // by look; see getHeightInSquare()
  std::vector<Rect> panels;
  std::vector<Rect> taken;      // the places of the names in this frame
  std::vector<Rect> keptClear;  // where no number may be written
  std::unordered_set<std::string> written;
  int newNames = 0;  // how many names have asked to be written for the first time in this frame
};
