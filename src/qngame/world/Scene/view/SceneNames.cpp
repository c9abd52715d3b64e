#include "qngame/world/Scene/view/SceneNames.h"

#include "platform/draw/pictures.h"

namespace {
constexpr int size = 16;
constexpr float high = 20, figure = 80;  // on whose name stands below him no other is written: it would be taken for his
Rect moved(Rect r, Brush::Place by) { return {r.x + by.x, r.y + by.y, r.width, r.height}; }
}  // namespace

float SceneNames::widthOf(const std::string& name) {
  const auto letters = std::ranges::count_if(name, [](char c) { return c < 0; }) / 3;  // a Chinese one takes three bytes
  return float(size) * (float(letters) + 0.55f * float(std::ssize(name) - 3 * letters));
}
void SceneNames::write(Brush& brush, const std::string& name, Colour colour, Brush::Place top) {
  constexpr float room = 180;
  if (mayWrite(name))
    brush.write(name, {.colour = colour, .size = size, .align = Align::Center, .edge = Skin::ink}, {top.x - room / 2, top.y, room, high});
}
void SceneNames::writeOnGround(Brush& brush, const std::string& name, Colour colour, Brush::Place top) {
  const float wide = widthOf(name) + 4;
  const Rect at{top.x - wide / 2, top.y, wide, high};
  if (!isFree(at)) return;
  taken.push_back(at);
  write(brush, name, colour, top);
}
bool SceneNames::isUnderPanel(Rect place) const {
  return std::ranges::any_of(panels, [&](Rect panel) { return !(panel & place).isEmpty(); });
}
bool SceneNames::isFree(Rect place) const {
  return std::ranges::all_of(taken, [&](Rect other) { return (other & place).isEmpty(); });
}
bool SceneNames::findRoom(Rect home, Brush::Place& aside) const {
  constexpr float gap = 4;  // before it goes back
  // Farther off nobody would know whose it is.
  constexpr Brush::Place nearest[] = {{0, 0}, {0, -17}, {26, 0}, {-26, 0}, {0, -34}};
  if (isFree(home.grown(gap)))
    aside = {0, 0};
  else if (!isFree(moved(home, aside))) {
    const auto found = std::ranges::find_if(nearest, [&](Brush::Place by) { return isFree(moved(home, by)); });
    if (found == std::end(nearest)) return false;
    aside = *found;
  }
  return true;
}
SceneNames::Label SceneNames::settle(i64 owner, Rect home, float below, bool mustBeSeen, double now) {
  constexpr double speed = 10, fading = 5, outOfSight = 0.2, patience = 0.6;
  auto& label = labels.try_emplace(owner, Settled{{}, {0, 0}, -1, -1}).first->second;
  const bool hasRoom = findRoom(home, label.aside);
  if (!hasRoom) label.aside = {0, 0}, label.crowded = now;
  const bool isSeen = !isUnderPanel(home) && (mustBeSeen || now - label.crowded > patience);
  if (isSeen) taken.push_back(moved(home, label.aside));
  if (isSeen && below > 0) taken.push_back({home.x + label.aside.x, home.y + label.aside.y - figure, home.width, figure});
  const double passed = now - std::exchange(label.seen, now);
  auto& [off, light] = label.shown;
  if (passed > outOfSight) off = {label.aside.x, label.aside.y + below}, light = 0;
  const float share = float(std::min(1.0, speed * passed));
  off.x += (label.aside.x - off.x) * share, off.y += (label.aside.y + below - off.y) * share;
  light = std::clamp(light + (isSeen ? fading : -fading) * passed, 0.0, 1.0);
  return label.shown;
}
bool SceneNames::isBelow(i64 owner, bool wanted, double now) {
  constexpr double beforeDown = 0.5, beforeUp = 2;
  if (!wanted && !sides.contains(owner)) return false;
  Side& side = sides.try_emplace(owner, Side{false, now}).first->second;
  if (wanted == side.below) side.since = now;
  if (now - side.since > (wanted ? beforeDown : beforeUp)) side = {wanted, now};
  return side.below;
}
/// Letters take their time: where a crowd comes into view, a few names appear in each frame.
bool SceneNames::mayWrite(const std::string& name) {
  constexpr int most = 4;
  if (written.contains(name)) return true;
  if (the<Pictures>().readAhead && ++fresh > most) return false;
  return written.insert(name).second;
}
