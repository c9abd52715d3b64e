#include "core/ui/bulletscreen.h"

#include <cmath>

#include "base/chance.h"

void BulletScreen::start(const BulletScreenConfig& how, std::vector<std::string> texts) {
  remove();
  config = how;
  config.speed = std::floor(config.speed);
  if (config.isLoop) all = texts;
  waiting = std::move(texts);
  if (config.lineHeight <= 0) {
    idle.push_back(newBullet("高").removeFromParent());
    config.lineHeight = idle.back()->getTextBlock().height;
  }
  const int lines = config.lineCount > 0 ? config.lineCount : int(container.height / config.lineHeight);
  lineFull.assign(size_t(lines), false);
  container.clips = true;
  resume();
  tryAdd();
}
void BulletScreen::addContent(const std::string& text) {
  if (lineFull.empty()) return;
  waiting.push_back(text);
  if (config.isLoop) all.push_back(text);
}
void BulletScreen::stop() {
  spawn.stop();
  roll.stop();
}
void BulletScreen::resume() {
  if (lineFull.empty()) return;
  if (!spawn) spawn = every(config.spawnDuration, [this] { tryAdd(); });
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
void BulletScreen::tryAdd() {
  if (waiting.empty() && flying.empty()) waiting = all;  // so that no text is seen twice at once
  if (waiting.empty()) return;
  const std::string text = std::move(waiting.front());
  waiting.erase(waiting.begin());
  const auto lane = freeLane();
  if (!lane) return;
  constexpr float beside = 50;
  Widget& bullet = newBullet(text);
  bullet.setPosition(config.direction == BulletScreenConfig::Left2Right ? -bullet.width : container.width + beside,
                     (float(*lane) + 0.5f) * config.lineHeight - bullet.height / 2);
  bullet.setIntParam("line", i64(*lane));
  lineFull[*lane] = true;
  flying.push_back(&bullet);
}
/// Moves a text on; false once it has left the widget.
bool BulletScreen::moveOne(Widget& bullet) {
  const float x = bullet.x + float(config.speed) * float(config.direction), tail = x + bullet.width;
  const bool right = config.direction == BulletScreenConfig::Left2Right;
  if (right ? x > container.width : tail < 0) return false;
  if (right ? x < 0 : tail > container.width) nth(lineFull, bullet.getIntParam("line") + 1) = true;
  bullet.x = x;
  return true;
}
void BulletScreen::move() {
  lineFull.assign(lineFull.size(), false);
  std::erase_if(flying, [this](Widget* bullet) {
    if (moveOne(*bullet)) return false;
    idle.push_back(bullet->removeFromParent());
    return true;
  });
}
