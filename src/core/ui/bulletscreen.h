#pragma once
#include "core/ui/composite.h"

/// How short texts fly across a widget.
struct BulletScreenConfig {
  enum Direction { Right2Left = -1, Left2Right = 1 } direction = Right2Left;
  double speed = 4;                                 // pixels that a text moves at once, rounded down
  double spawnDuration = 0.5, moveDuration = 0.03;  // seconds; spawnDuration: between two texts; moveDuration: between two moves
  int atOnce = 1;                                   // how many texts come together, each in a lane of its own
  int latest = 0;                                   // by how many seconds each of them may be late, by chance
  bool isLoop = false;                              // whether the texts come again once all were shown
  bool randomLine = false;                          // whether a text takes any free lane, not always the uppermost
  float lineHeight = 0;                             // 0: as high as a text
  int lineCount = 0;                                // 0: as many as fit
};
/// Texts that fly across a widget in lanes. A text that finds no free lane when its turn comes is dropped.
///   ui.place->own<BulletScreen>().start({}, texts);
class BulletScreen : public Owner {
 public:
  explicit BulletScreen(Widget& container) : container(container) {}
  void start(const BulletScreenConfig& config, std::vector<std::string> texts = {});  // takes away the texts that fly already
  void addContent(const std::string& text);
  void stop();  // the texts stay where they are
  void resume();
  void remove();

 private:
  Widget& newBullet(const std::string& text);
  std::optional<size_t> freeLane();
  void addSome();
  void tryAdd();
  void move();
  bool moveOn(Widget& bullet);

  Widget& container;
  BulletScreenConfig config;
  std::vector<std::string> all, waiting;  // all: what comes again in the next round
  std::vector<bool> lineFull;             // for each lane, whether the text that entered it last is still partly outside
  std::vector<Widget*> flying;
  std::vector<std::unique_ptr<Widget>> idle;  // widgets that have flown across, to be used again
  Timer spawn, roll;                          // spawn: lets in the next texts; roll: moves all texts
  Timer first;                                // lets in texts soon after they were added, as there were none before
};
