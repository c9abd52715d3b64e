#include "qngame/world/Scene/view/SceneNames.h"

#include <cmath>

#include "platform/draw/pictures.h"
#include "qngame/shared/item/ItemData.h"

namespace {
constexpr int size = 16;
constexpr float high = 20;
constexpr float figure = 80;  // height of the figure above a name that stands below its owner's feet
Rect moved(Rect r, Brush::Place by) { return {r.x + by.x, r.y + by.y, r.width, r.height}; }
auto coverOf(const std::vector<Rect>& all, Rect place) {
  return std::ranges::find_if(all, [&](Rect one) { return !(one & place).isEmpty(); });
}
const Service<SceneNames> service{Life::Game, 149};
}  // namespace

Colour SceneNames::colourOfItem(i64 item_type) { return Color::COLOR_ITEM[getItemColor(item_type)].mix(Skin::paper, 0.4); }
float SceneNames::widthOf(const std::string& name) {
  const auto letters = std::ranges::count_if(name, [](char c) { return c < 0; }) / 3;  // a Chinese character takes three bytes
  return float(size) * (float(letters) + 0.55f * float(std::ssize(name) - 3 * letters));
}
void SceneNames::write(Brush& brush, const std::string& name, Colour colour, Brush::Place top) {
  constexpr float room = 180;
  if (admit(name))
    brush.write(name, {.colour = colour, .size = size, .align = Align::Center, .edge = Skin::ink}, {top.x - room / 2, top.y, room, high});
}
void SceneNames::writeOnGround(Brush& brush, const std::string& name, Colour colour, Brush::Place top) {
  const float wide = widthOf(name) + 4;
  const Rect at{top.x - wide / 2, top.y, wide, high};
  if (!isFree(at)) return;
  taken.push_back(at);
  write(brush, name, colour, top);
}
i64 SceneNames::ownerAt(Brush::Place at) const {
  const auto found = std::ranges::find_if(owners, [at](auto& one) { return one.second.has(at.x, at.y); });
  return found == owners.end() ? 0 : found->first;
}
bool SceneNames::isUnderPanel(Rect place) const { return coverOf(panels, place) != panels.end(); }
bool SceneNames::isFree(Rect place) const { return coverOf(taken, place) == taken.end() && !isUnderPanel(place); }
Rect SceneNames::besidePanels(Rect place, Brush::Place middle, float farthest) const {
  constexpr float gap = 1;
  constexpr int most = 6;  // how many panels may stand one behind the other
  const auto wayTo = [&](Rect r) { return std::hypot(r.x - place.x, r.y - place.y); };
  Rect nearest = place;
  float way = farthest;
  const auto look = [&](auto& self, Rect r, int panelsLeft) -> void {
    if (wayTo(r) >= way) return;
    const auto over = coverOf(panels, r);
    if (over == panels.end()) {
      nearest = r;
      way = wayTo(r);
      return;
    }
    if (!panelsLeft) return;
    // right beside the panel, on its sides towards the middle of the screen
    const float besideX = place.x < middle.x ? over->right() + gap : over->x - gap - r.width;
    const float besideY = place.y < middle.y ? over->bottom() + gap : over->y - gap - r.height;
    self(self, {r.x, besideY, r.width, r.height}, panelsLeft - 1);
    self(self, {besideX, r.y, r.width, r.height}, panelsLeft - 1);
  };
  look(look, place, most);
  return nearest;
}
float SceneNames::roomAbove(Rect words, float most) const {
  const Rect way{words.x, words.y - most, words.width, words.height + most};
  float room = most;
  for (auto* all : {&panels, &noNumbers})
    for (const Rect& one : *all)
      if (!(one & way).isEmpty()) room = std::min(room, std::max(0.f, words.y - one.bottom()));
  return room;
}
Rect SceneNames::belowPanels(Rect words, float risen) const {
  constexpr float farthest = 90;
  constexpr int most = 3;  // how many panels may stand one below the other
  Rect lower = words;
  for (int n = 0; n < most; ++n)
    if (const auto over = coverOf(panels, lower); over != panels.end()) lower.y = over->bottom() + 1;
  return lower.y - words.y <= farthest + risen && !isUnderPanel(lower) ? lower : words;
}
/// Finds a place for a name; false if there is no room. If another actor only passes by, the name stays; it looks for another place after a
/// moment.
bool SceneNames::findRoom(Rect home, Settled& label, double now) const {
  constexpr float gap = 4;  // the pixels around its home that must also be free before the name returns there
  // Farther away, nobody would know to whom the name belongs.
  constexpr Brush::Place nearest[] = {{0, 0}, {0, -17}, {26, 0}, {-26, 0}, {26, -17}, {-26, -17}, {0, -34}};
  constexpr double patience = 0.8;
  const bool mayBeAtHome = isFree(home.grown(gap));
  if (mayBeAtHome) label.aside = {0, 0};
  if (mayBeAtHome || isFree(moved(home, label.aside))) label.free = now;
  if (now - label.free < patience) return true;
  const auto found = std::ranges::find_if(nearest, [&](Brush::Place by) { return isFree(moved(home, by)); });
  if (found == std::end(nearest)) return false;
  label.aside = *found;
  label.free = now;
  return true;
}
void SceneNames::noteFilled(i64 look, float shareOfSquare) {
  constexpr float least = 0.4f, tallest = 2;
  float& most = filled.try_emplace(look, least).first->second;
  most = std::clamp(shareOfSquare, most, tallest);  // never less than before: a figure seems lower while its picture is being made
}
float SceneNames::filledBy(i64 look) const {
  const auto known = filled.find(look);
  return known == filled.end() ? 1 : known->second;
}
/// Forgets actors that have left, as thousands come and go on a map in a night.
void SceneNames::forgetGone(double seenLast) {
  constexpr size_t crowd = 300;
  if (labels.size() < crowd) return;
  std::erase_if(labels, [&](auto& label) { return label.second.seen < seenLast; });
  std::erase_if(sides, [&](auto& side) { return !labels.contains(side.first); });
}
/// Moves a name towards its goal. If the way there is long, the name fades out, and then in again at its goal.
static void glide(SceneNames::Label& label, Brush::Place goal, bool isSeen, double seconds) {
  constexpr double speed = 10, fading = 5;
  constexpr float jump = 60;
  auto& [off, light] = label;
  if (light == 0) off = goal;
  const bool isFar = std::hypot(goal.x - off.x, goal.y - off.y) > jump;
  const float share = isFar ? 0 : float(std::min(1.0, speed * seconds));
  off.x += (goal.x - off.x) * share;
  off.y += (goal.y - off.y) * share;
  light = std::clamp(light + (isSeen && !isFar ? fading : -fading) * seconds, 0.0, 1.0);
}
SceneNames::Label SceneNames::settle(i64 owner, Rect overHead, Rect home, bool mustBeSeen, double now) {
  constexpr double outOfSight = 0.2, patience = 0.6;
  forgetGone(now - outOfSight);
  auto& label = labels[owner];
  const bool isCovered = isUnderPanel(home);  // covered by a panel, not by a crowd: all names return as soon as a window closes
  if (!findRoom(home, label, now)) {
    label.aside = {0, 0};
    if (!isCovered) label.crowded = now;
  }
  const bool isSeen = !isCovered && (mustBeSeen || now - label.crowded > patience);
  const Rect place = moved(home, label.aside);
  if (isSeen) taken.push_back(place);
  const bool isBelowFeet = home.y - overHead.y > figure;
  const Rect body{place.x, place.y - figure, place.width, figure};  // another name there would seem to be this owner's
  if (isSeen && isBelowFeet) taken.push_back(body);
  if (frame.now != now) frame = {now, now - frame.now};
  const double away = now - std::exchange(label.seen, now);
  if (away > outOfSight) label.shown.light = 0;
  const double passed = std::min(away, frame.passed);  // a name that comes into view fades in from now on
  glide(label.shown, {home.x - overHead.x + label.aside.x, home.y - overHead.y + label.aside.y}, isSeen, passed);
  return label.shown;
}
float SceneNames::loweredBy(i64 owner) const {
  const auto label = labels.find(owner);
  return label == labels.end() || standsBelow(owner) ? 0 : std::max(0.f, label->second.shown.off.y);
}
bool SceneNames::chooseSide(i64 owner, bool belongsBelow, double now) {
  constexpr double beforeDown = 0.5, beforeUp = 2;  // for how many seconds the name must have belonged on the other side
  constexpr double calm = 3;                        // seconds between two changes
  if (!belongsBelow && !sides.contains(owner)) return false;
  Side& side = sides.try_emplace(owner, Side{false, now}).first->second;
  if (belongsBelow == side.below) side.since = now;
  const bool hasWaited = now - side.since > (belongsBelow ? beforeDown : beforeUp);
  if (hasWaited && now - side.changed > calm) side = {belongsBelow, now, now};
  return side.below;
}
bool SceneNames::standsBelow(i64 owner) const {
  const auto side = sides.find(owner);
  return side != sides.end() && side->second.below;
}
/// Admits a name to this frame; false if it has to wait for a later one. Drawing letters takes time, so only a few new names of a crowd
/// appear in each frame.
bool SceneNames::admit(const std::string& name) {
  constexpr int most = 4;
  if (written.contains(name)) return true;
  if (the<Pictures>().worksInBackground) {
    ++fresh;
    if (fresh > most) return false;
  }
  written.insert(name);
  return true;
}
