/*
 * Lets texts into lanes of a widget and moves them across on two timers: `spawn` takes texts from
 * `waiting` through tryAdd(), and `roll` runs move() over those that fly. The two meet in
 * lineFull: tryAdd() takes a lane, and move() works out anew which lanes are still taken. Widgets
 * that have crossed go to `idle`, where newBullet() looks first. While lineFull is empty,
 * addContent() and resume() do nothing, so start() must come first.
 */
#include "core/ui/bulletscreen.h"

#include <cmath>

#include "base/chance.h"

void BulletScreen::start(const BulletScreenConfig& how, std::vector<std::string> texts) {
  // Must come before anything new is stored, since remove() also empties `all` and `waiting`.
  remove();
  config = how;
  config.speed = std::floor(config.speed);  // texts move by whole pixels
  if (config.isLoop) all = texts;
  waiting = std::move(texts);
  if (config.lineHeight <= 0) {
    idle.push_back(newBullet("高").removeFromParent());  // only to measure it
    config.lineHeight = idle.back()->getTextBlock().height;
  }
  // Only whole lanes count: a height of 100 with lanes of 30 gives 3.
  const int lines = config.lineCount > 0 ? config.lineCount : int(container.height / config.lineHeight);
  lineFull.assign(size_t(lines), false);
  container.clips = true;
  resume();
  addSome();
}
void BulletScreen::addContent(const std::string& text) {
  const bool isStarted = !lineFull.empty();
  if (!isStarted) return;
  waiting.push_back(text);
  if (config.isLoop) all.push_back(text);
  constexpr double untilOthersCome = 0.1;  // texts are often added several at once
  if (flying.empty() && !first) first = Timer(untilOthersCome, [this] { addSome(); }, 1);
}
void BulletScreen::stop() {
  spawn.stop();
  roll.stop();
  first.stop();
}
void BulletScreen::resume() {
  const bool isStarted = !lineFull.empty();
  if (!isStarted) return;
  if (!spawn) spawn = every(config.spawnDuration, [this] { addSome(); });
  if (!roll) roll = every(config.moveDuration, [this] { move(); });
}
void BulletScreen::remove() {
  stop();
  for (auto* bullet : flying) bullet->removeSelf();
  flying.clear();
  idle.clear();
  lineFull.clear();
  all.clear();
  waiting.clear();
}

Widget& BulletScreen::newBullet(const std::string& text) {
  std::unique_ptr<Widget> bullet;
  if (idle.empty()) {
    bullet = loadLayout("bulletLayer")->child("defaultBulletBase").clone();
  } else {
    // A used widget still has its old place and params, which tryAdd() sets anew.
    bullet = std::move(idle.back());
    idle.pop_back();
  }
  bullet->setText(text);
  const auto& block = bullet->getTextBlock();
  bullet->setSize(block.width, block.height);
  return container.add(std::move(bullet));
}
std::optional<size_t> BulletScreen::freeLane() {
  std::vector<size_t> free;
  for (size_t i = 0; i < lineFull.size(); ++i)
    if (!lineFull[i]) free.push_back(i);
  if (free.empty()) return {};
  return free[config.randomLine ? size_t(below(std::ssize(free))) : 0];
}
void BulletScreen::addSome() {
  for (int i = 0; i < config.atOnce; ++i) tryAdd();
}
void BulletScreen::tryAdd() {
  // In a loop the next round begins here. Without one `all` is empty, so nothing comes again.
  if (waiting.empty()) {
    const auto isFlying = [this](auto& text) { return std::ranges::any_of(flying, [&](auto* b) { return *b->text == text; }); };
    std::ranges::remove_copy_if(all, std::back_inserter(waiting), isFlying);  // no text is seen twice at once
  }
  if (waiting.empty()) return;
  const std::string text = std::move(waiting.front());
  waiting.erase(waiting.begin());
  const auto lane = freeLane();
  if (!lane) return;  // the text is dropped
  Widget& bullet = newBullet(text);
  constexpr float beyondRight = 50;  // a text from the right begins farther outside than one from the left
  const bool goesRight = config.direction == BulletScreenConfig::Left2Right;
  const float left = goesRight ? -bullet.width : container.width + beyondRight;
  const float middleOfLane = (float(*lane) + 0.5f) * config.lineHeight;
  bullet.setPosition(left, middleOfLane - bullet.height / 2);
  bullet.setIntParam("line", i64(*lane));
  // With latest = 2 the draw is 0, 1 or 2 seconds, and 2 seconds at 0.03 a move are 67 moves.
  bullet.setIntParam("rests", std::lround(double(below(config.latest + 1)) / config.moveDuration));  // for so many moves of the others
  lineFull[*lane] = true;
  flying.push_back(&bullet);
}
/// Moves a text on; false once it has left the widget.
bool BulletScreen::moveOn(Widget& bullet) {
  // A late text keeps its lane though it hasn't moved yet, or another could start on top of it.
  if (const i64 rests = bullet.getIntParam("rests")) {
    bullet.setIntParam("rests", rests - 1);
    nth(lineFull, bullet.getIntParam("line") + 1) = true;
    return true;
  }
  const float left = bullet.x + float(config.speed) * float(config.direction);
  const float right = left + bullet.width;
  const bool goesRight = config.direction == BulletScreenConfig::Left2Right;
  const bool isGone = goesRight ? left > container.width : right < 0;
  if (isGone) return false;
  // A text 120 wide that flies left into a widget of 600 starts at 650. At 4 pixels a move it
  // frees its lane after 43 moves, with its right edge at 598.
  const bool isStillEntering = goesRight ? left < 0 : right > container.width;
  if (isStillEntering) nth(lineFull, bullet.getIntParam("line") + 1) = true;  // move() has just marked all lanes as free
  bullet.x = left;
  return true;
}
void BulletScreen::move() {
  lineFull.assign(lineFull.size(), false);  // moveOn() marks the lanes where a text is still entering
  std::erase_if(flying, [this](Widget* bullet) {
    if (moveOn(*bullet)) return false;
    // The container hands the widget over to `idle`, and erase_if() then drops the plain pointer
    // from `flying`.
    idle.push_back(bullet->removeFromParent());
    return true;
  });
}
