#include "qngame/world/Scene/view/SceneNames.h"

#include <cmath>

#include "platform/draw/pictures.h"
#include "qngame/shared/item/ItemData.h"

namespace {
constexpr int size = 16;
constexpr float high = 20;
constexpr float figureHeight = 80;  // height of the figure above a name that stands below its owner's feet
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
  if (!mayAppearNow(name)) return;
  constexpr float room = 180;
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
  struct Candidate {
    Rect at;
    int panelsLeft;
  };
  std::vector<Candidate> candidates{{place, most}};
  Rect nearest = place;
  float shortest = farthest;
  while (!candidates.empty()) {
    const auto [at, panelsLeft] = candidates.back();
    candidates.pop_back();
    const float way = std::hypot(at.x - place.x, at.y - place.y);
    if (way >= shortest) continue;
    const auto panel = coverOf(panels, at);
    if (panel == panels.end()) {
      nearest = at;
      shortest = way;
    } else if (panelsLeft) {  // tries both sides of the panel that lie towards the middle of the screen
      const float besideX = place.x < middle.x ? panel->right() + gap : panel->x - gap - at.width;
      const float besideY = place.y < middle.y ? panel->bottom() + gap : panel->y - gap - at.height;
      candidates.push_back({{besideX, at.y, at.width, at.height}, panelsLeft - 1});
      candidates.push_back({{at.x, besideY, at.width, at.height}, panelsLeft - 1});
    }
  }
  return nearest;
}
float SceneNames::roomAbove(Rect words, float most) const {
  const Rect way{words.x, words.y - most, words.width, words.height + most};
  float room = most;
  for (auto* all : {&panels, &keptClear})
    for (const Rect& one : *all)
      if (!(one & way).isEmpty()) room = std::min(room, std::max(0.f, words.y - one.bottom()));
  return room;
}
Rect SceneNames::belowPanels(Rect words, float risen) const {
  constexpr float farthest = 90;  // below the place from where the words have risen
  constexpr int most = 3;         // how many panels may stand one below the other
  Rect lower = words;
  for (int n = 0; n < most; ++n) {
    const auto over = coverOf(panels, lower);
    if (over == panels.end()) break;
    lower.y = over->bottom() + 1;
  }
  const bool isReadable = !isUnderPanel(lower);
  const bool isNear = lower.y - words.y <= farthest + risen;
  return isReadable && isNear ? lower : words;
}
/// How far from its home a name finds room; nothing if there is none. Farther away, nobody would know to whom the name belongs.
std::optional<Brush::Place> SceneNames::wayToRoom(Rect home) const {
  constexpr Brush::Place nearest[] = {{0, 0}, {0, -17}, {26, 0}, {-26, 0}, {26, -17}, {-26, -17}, {0, -34}};
  const auto found = std::ranges::find_if(nearest, [&](Brush::Place by) { return isFree(moved(home, by)); });
  return found == std::end(nearest) ? std::nullopt : std::optional(*found);
}
/// Finds a place for a name; false if there is no room.
bool SceneNames::findRoom(Rect home, Settled& label, double now) const {
  constexpr float gap = 4;  // the pixels around its home that must also be free before the name returns there
  if (isFree(home.grown(gap))) {
    label.aside = {0, 0};
    label.lastFree = now;
    return true;
  }
  const bool isFreeWhereItIs = isFree(moved(home, label.aside));
  if (isFreeWhereItIs) {
    label.lastFree = now;
    return true;
  }
  constexpr double patience = 0.8;
  const bool mayBePassing = now - label.lastFree < patience;  // the actor that covers the name: until it is gone, the name stays
  if (mayBePassing) return true;
  const auto found = wayToRoom(home);
  if (!found) return false;
  label.aside = *found;
  label.lastFree = now;
  return true;
}
void SceneNames::noteHeightInSquare(i64 look, float height) {
  constexpr float least = 0.4f, tallest = 2;
  float& noted = heights.try_emplace(look, least).first->second;
  noted = within(height, noted, tallest);  // never less than before: a figure seems lower while its picture is being made
}
float SceneNames::getHeightInSquare(i64 look) const {
  const auto known = heights.find(look);
  constexpr float whole = 1;
  return known == heights.end() ? whole : known->second;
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
  auto& [fromHead, opacity] = label;
  const bool isFadedOut = opacity == 0;
  if (isFadedOut) fromHead = goal;
  const bool isFar = std::hypot(goal.x - fromHead.x, goal.y - fromHead.y) > jump;
  const float share = isFar ? 0 : float(std::min(1.0, speed * seconds));  // of the way; a far name first fades out where it is
  fromHead.x += (goal.x - fromHead.x) * share;
  fromHead.y += (goal.y - fromHead.y) * share;
  opacity = within(opacity + (isSeen && !isFar ? fading : -fading) * seconds, 0.0, 1.0);
}
/// Finds room for a name, and returns whether it is shown. A name that a crowd has left no room stays away until there has been room for a
/// moment. Names that a panel covers return as soon as it closes.
bool SceneNames::decideWhetherShown(Rect home, Settled& label, bool mustBeSeen, double now) const {
  constexpr double patience = 0.6;
  const bool hasRoom = findRoom(home, label, now);
  if (!hasRoom) label.aside = {0, 0};
  if (isUnderPanel(home)) return false;
  if (!hasRoom) label.crowded = now;
  return mustBeSeen || now - label.crowded > patience;
}
/// A name glides once in each frame, for the frame's time, even if it was out of sight for longer. If it is placed again in the same frame,
/// this returns 0.
double SceneNames::secondsToGlide(Settled& label, double now) {
  const bool isFirstOfFrame = frame.now != now;
  if (isFirstOfFrame) frame = {.now = now, .passed = now - frame.now};
  const double sinceLastPlaced = now - std::exchange(label.seen, now);
  return std::min(sinceLastPlaced, frame.passed);
}
SceneNames::Label SceneNames::settle(i64 owner, Rect overHead, Rect home, bool mustBeSeen, double now) {
  constexpr double outOfSight = 0.2;  // after so many seconds without being placed, a name counts as new
  forgetGone(now - outOfSight);
  auto& label = labels[owner];
  const bool isShown = decideWhetherShown(home, label, mustBeSeen, now);
  if (isShown) {
    const Rect place = moved(home, label.aside);
    taken.push_back(place);
    const bool isBelowFeet = home.y - overHead.y > figureHeight;
    const Rect body{place.x, place.y - figureHeight, place.width, figureHeight};
    if (isBelowFeet) taken.push_back(body);  // another name there would seem to be this owner's
  }
  const bool isNew = now - label.seen > outOfSight;
  if (isNew) label.shown.opacity = 0;  // fades in from now on
  const Brush::Place goal{home.x - overHead.x + label.aside.x, home.y - overHead.y + label.aside.y};
  glide(label.shown, goal, isShown, secondsToGlide(label, now));
  return label.shown;
}
float SceneNames::loweredBy(i64 owner) const {
  const auto label = labels.find(owner);
  if (label == labels.end() || standsBelow(owner)) return 0;  // no panel has pushed down a name that belongs at its owner's feet
  return std::max(0.f, label->second.shown.fromHead.y);
}
bool SceneNames::chooseSide(i64 owner, bool belongsBelow, double now) {
  constexpr double beforeDown = 0.5, beforeUp = 2;  // for how many seconds the name must have belonged on the other side
  constexpr double calm = 3;                        // seconds between two changes
  if (!belongsBelow && !sides.contains(owner)) return false;
  Side& side = sides.try_emplace(owner, Side{.below = false, .lastFitting = now}).first->second;
  if (belongsBelow == side.below) side.lastFitting = now;
  const bool hasWaited = now - side.lastFitting > (belongsBelow ? beforeDown : beforeUp);
  if (hasWaited && now - side.changed > calm) side = {.below = belongsBelow, .lastFitting = now, .changed = now};
  return side.below;
}
bool SceneNames::standsBelow(i64 owner) const {
  const auto side = sides.find(owner);
  return side != sides.end() && side->second.below;
}
/// Whether the name may be written in this frame. Drawing letters for the first time is slow, so only a few new names appear in each frame.
/// A picture that is to be saved shows all names at once.
bool SceneNames::mayAppearNow(const std::string& name) {
  constexpr int mostNewNames = 4;
  if (written.contains(name)) return true;
  const bool mayAppearLater = the<Pictures>().worksInBackground;
  if (mayAppearLater && ++newNames > mostNewNames) return false;
  written.insert(name);
  return true;
}
