#include "qngame/world/Scene/view/SceneNames.h"

#include "platform/draw/pictures.h"

void SceneNames::write(Brush& brush, const std::string& name, Colour colour, Brush::Place top, bool important) {
  constexpr int size = 16;
  constexpr float high = 20, room = 180, apart = 4;
  const float wide = float(size * name.size()) / 3;  // a letter takes three bytes
  const Rect at{top.x - (wide + apart) / 2, top.y, wide + apart, high};
  if (!important && std::ranges::any_of(taken, [&](Rect other) { return !(other & at).isEmpty(); })) return;
  if (!mayWrite(name)) return;
  taken.push_back(at);
  brush.write(name, {.colour = colour, .size = size, .align = Align::Center, .edge = Skin::ink}, {top.x - room / 2, top.y, room, high});
}
float SceneNames::makeRoomFor(Rect bar) {
  constexpr float farthest = 44;  // from there it would seem to be somebody else's
  const auto crossed = [&](Rect at) { return std::ranges::find_if(taken, [&](Rect other) { return !(other & at).isEmpty(); }); };
  Rect at = bar;
  for (auto other = crossed(at); other != taken.end(); other = crossed(at)) at.y = other->y - bar.height;
  if (bar.y - at.y > farthest) at = bar;
  taken.push_back(at);
  return bar.y - at.y;
}
float SceneNames::slide(i64 owner, float rise, double now) {
  constexpr double speed = 160, outOfSight = 0.2;
  Rise& at = rises.try_emplace(owner, Rise{rise, now}).first->second;
  const double passed = now - std::exchange(at.seen, now);
  const float way = passed > outOfSight ? std::abs(rise - at.height) : float(speed * passed);
  return at.height += std::clamp(rise - at.height, -way, way);
}
float SceneNames::sink(i64 owner, bool wanted, double now) {
  constexpr double beforeDown = 0.5, beforeUp = 2, sliding = 0.2;
  if (!wanted && !sides.contains(owner)) return 0;
  Side& side = sides.try_emplace(owner, Side{false, now, now - sliding}).first->second;
  if (wanted == side.below) side.since = now;
  if (now - side.since > (wanted ? beforeDown : beforeUp)) side = {wanted, now, now};
  const float way = float(std::min(1.0, (now - side.changed) / sliding));
  return side.below ? way : 1 - way;
}
/// Letters take their time: where a crowd comes into view, a few names appear in each frame.
bool SceneNames::mayWrite(const std::string& name) {
  constexpr int most = 4;
  if (written.contains(name)) return true;
  if (the<Pictures>().readAhead && ++fresh > most) return false;
  return written.insert(name).second;
}
