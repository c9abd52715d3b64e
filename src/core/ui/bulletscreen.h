#pragma once
#include "core/ui/composite.h"

/// How short texts fly across a widget.
struct BulletScreenConfig {
  enum Direction { Right2Left = -1, Left2Right = 1 } direction = Right2Left;
  double speed = 4;                                 // whole pixels each time they move
  double spawnDuration = 0.5, moveDuration = 0.03;  // seconds from text to text and from move to move
  bool isLoop = false;                              // when all were shown they come again
  bool randomLine = false;                          // any free lane, not always the uppermost
  float lineHeight = 0;                             // 0: that of a text
  int lineCount = 0;                                // 0: as many as fit
};
/// Texts that fly across a widget in lanes. One that finds no free lane when its turn comes is lost.
///   ui.place->own<BulletScreen>().start({}, texts);
class BulletScreen : public Owner {
 public:
  explicit BulletScreen(Widget& container) : container(container) {}
  void start(const BulletScreenConfig& config, std::vector<std::string> texts = {});  // takes away the texts that fly already
  void addContent(const std::string& text);
  void stop();  // all stay where they are
  void resume();
  void remove();

 private:
  Widget& newBullet(const std::string& text);
  std::optional<size_t> freeLane();
  void tryAdd();
  void move();
  bool moveOne(Widget& bullet);

  Widget& container;
  BulletScreenConfig config;
  std::vector<std::string> all, waiting;  // all: for the next round
  std::vector<bool> lineFull;
  std::vector<Widget*> flying;
  std::vector<std::unique_ptr<Widget>> idle;
  Timer spawn, roll;
};
