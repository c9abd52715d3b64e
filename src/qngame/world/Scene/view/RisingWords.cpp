#include "qngame/world/Scene/view/RisingWords.h"

#include <cmath>
#include <ranges>

#include "platform/draw/font.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SeenMap.h"

using Place = Brush::Place;

// Pixels. start: how far above their place words begin; fading: on how much of their way they fade.
static constexpr float start = 16, fading = 30;
static constexpr float nameHigh = 38;
static Place aboveName(const ActorVo& who) {
  const Place foot = footOf(who);
  const auto& title = the<HeadTitle>();
  if (who.isMainPlayerType() && !title.getWords().empty()) return {foot.x, foot.y - title.getHeight()};
  return {foot.x, foot.y - heightOf(who) - nameHigh};
}
template <class T> static void keep(std::vector<T>& all, T one) {
  constexpr size_t most = 80;  // how many words can be shown at a time
  if (all.size() >= most) all.erase(all.begin());
  all.push_back(std::move(one));
}

float RisingWords::Words::wide() const { return the<Fonts>().width(text, size); }
/// How far the words have risen at that time. Words that stay longer, and words with little room, rise more slowly.
float RisingWords::Words::rise(double time) const { return std::min(60.f, highest / 2) * float(time / std::max(1.0, life)); }

void RisingWords::say(const ActorVo& who, Writing what, double life) {
  Words told{std::move(what), aboveName(who), life, 0, who.getId()};
  told.highest = the<SceneNames>().roomAbove(lineOf(told), farthest);
  if (who.isDie() && told.highest <= 0) putBelow(who, told);
  add(std::move(told));
}
/// Moves the last words of a dead actor below its feet: above it stands the name of the actor that has killed it.
void RisingWords::putBelow(const ActorVo& who, Words& told) {
  constexpr float nearest = 60, farthest = 140, step = 16;
  for (told.below = nearest; told.below < farthest; told.below += step) {
    told.at = placeOf(told, who);
    if (the<SceneNames>().roomAbove(lineOf(told), 1) > 0) return;
  }
}
Place RisingWords::placeOf(const Words& said, const ActorVo& who) {
  const Place foot = footOf(who);
  return said.below > 0 ? Place{foot.x, foot.y + said.below} : aboveName(who);
}
void RisingWords::gain(const ActorVo& player, Writing what, double isSeenIn) {
  const Place over = aboveName(player);
  Words told{std::move(what), {over.x + aside, over.y}, 1, -isSeenIn, player.getId()};
  told.gained = true;
  add(std::move(told));
}
void RisingWords::count(const ActorVo& victim, Writing what, double strikesIn) {
  constexpr double life = 0.9;
  Words told{std::move(what), aboveName(victim), life};
  told.victim = victim.getId();
  keep(blows, {std::move(told), -strikesIn});
}

// ---- where there is room ----

/// Finds places for the damage numbers in the frame in which their blows strike: only now it is known what else is on the screen.
void RisingWords::placeBlows() {
  for (auto& blow : blows) {
    if (blow.age < 0) continue;
    if (const auto who = the<SceneController>().getActorVo(blow.told.victim)) findRoom(*who, blow.told);
    blow.told.age = blow.age;
    add(std::move(blow.told));
  }
  std::erase_if(blows, [](auto& blow) { return blow.age >= 0; });
}
/// Adds words. If there are others in the same place, they make room upwards, and the newest words stand below.
void RisingWords::add(Words told) {
  constexpr float apart = 1.35f;
  float line = told.at.y - apart * float(told.size);
  float left = told.at.x - told.wide() / 2, right = told.at.x + told.wide() / 2;
  for (auto& w : std::views::reverse(words)) {
    const float y = w.at.y - w.lift - w.rise(w.age - told.age), half = w.wide() / 2;
    if (w.at.x + half < left || w.at.x - half > right || y < line - 3 * float(told.size)) continue;
    // these words stand completely below the new ones, for example at the actor's feet
    if (y - apart * float(w.size) > told.at.y) continue;
    left = std::min(left, w.at.x - half);
    right = std::max(right, w.at.x + half);
    w.lift += std::max(0.f, y - line);
    if (told.victim) w.raised = w.lift;                    // at once, without a slide, since numbers are read at once
    if (!w.speaker && w.lift > w.highest) w.age = w.life;  // there is no more room for these words
    line = std::min(line, y) - apart * float(w.size);
  }
  keep(words, std::move(told));
}
Rect RisingWords::lineOf(const Words& w) {
  const float high = 1.2f * float(w.size), wide = w.wide();
  return {w.at.x - wide / 2, w.at.y - start - high, wide, high};
}
/// Places a damage number above the victim or, if there is no room, below: beside the victim, it would seem to belong to another. If a
/// monster has no room below it either, the number stands on the monster, so that it covers neither its name nor the player or a companion
/// in front of it.
void RisingWords::findRoom(const ActorVo& who, Words& told) {
  constexpr float enough = 24;
  const Place foot = told.foot = footOf(who);
  told.at = aboveName(who);
  told.highest = the<SceneNames>().roomAbove(lineOf(told), farthest);
  // above the actor stands another one, and the life bar is at its feet
  const bool isNamedBelow = the<SceneNames>().standsBelow(who.getId());
  if (told.highest >= enough && !isNamedBelow) return;
  constexpr float name = 68;  // height of a name with its life bar
  // lower, so that the number doesn't cover the feet of an elite or a boss
  const float large = who.isMonster() && who.getType() ? 2 * enough : 0;
  told.at = {foot.x, foot.y + start + std::max(isNamedBelow ? name : 0, large)};
  told.highest = 2 * enough;
  if (!who.isMonster() || the<SceneNames>().roomAbove(lineOf(told), told.highest) >= told.highest) return;
  const float nameAt = heightOf(who) - the<SceneNames>().loweredBy(who.getId());
  told.at.y = foot.y + start - std::max(0.f, nameAt - told.highest - lineOf(told).height);  // the number rises from there to the name
}
/// Moves the words for the player's gains beside the names of their companions.
void RisingWords::keepOffNames(float delta) {
  constexpr float nameWide = 76, high = 260, quick = 8, usual = 110;
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (!me) return;
  float wide = usual, wanted = 0;
  bool isSeen = false;
  for (auto& w : words)
    if (w.gained) {
      wide = std::max(wide, w.wide());
      isSeen = true;
    }
  const Place mine = aboveName(*me);
  for (auto& fellow : the<SceneController>().getActors()) {
    if (!fellow->isMine() || fellow->isMainPlayerType() || fellow->isHidden()) continue;
    const Place name = aboveName(*fellow);
    const float right = name.x - mine.x, room = (wide + nameWide) / 2 - std::abs(right);
    if (room > 0 && name.y < mine.y + nameHigh && name.y > mine.y - high) wanted = right < 0 ? room : -room;
  }
  aside += (wanted - aside) * (isSeen ? std::min(1.f, quick * delta) : 1);
}

// ---- as time passes ----

/// Lets words rise, and move along with their actors.
void RisingWords::pass(double seconds) {
  const auto hasPassed = [&](auto& one) {
    one.age += seconds;
    return one.age > one.life;
  };
  std::erase_if(words, hasPassed);
  std::erase_if(blows, hasPassed);
  keepOffNames(float(seconds));
  for (auto& w : words) {
    if (const auto who = the<SceneController>().getActorVo(w.speaker)) {
      w.at = placeOf(w, *who);
      w.at.x += w.gained ? aside : 0;
    }
    if (const auto who = the<SceneController>().getActorVo(w.victim)) {
      const Place foot = footOf(*who), before = std::exchange(w.foot, foot);
      w.at = {w.at.x + foot.x - before.x, w.at.y + foot.y - before.y};
    }
    w.raised += (w.lift - w.raised) * std::min(1.f, 40 * float(seconds));
  }
}
void RisingWords::draw(Brush& brush) {
  placeBlows();
  for (auto& w : words)
    if (w.age >= 0 && !(w.gained && isCrowdedOut(w))) draw(brush, w);
}
/// Whether the words for a gain have to disappear: below a panel they can't make room for others, so they end where spoken words or newer
/// gains reach them.
bool RisingWords::isCrowdedOut(const Words& gained) const {
  const auto isHeld = [](const Words& w) { return topOf(w) > lineOf(w).y - w.risen(); };
  const float top = topOf(gained);
  return std::ranges::any_of(words, [&](auto& w) {
    if (std::abs(w.at.x - gained.at.x) >= (w.wide() + gained.wide()) / 2) return false;
    if (w.gained) return &w > &gained && isHeld(gained) && topOf(w) < top + lineOf(gained).height;
    return isHeld(w) && top < topOf(w) + lineOf(w).height;
  });
}
/// The upper edge of words. Spoken words and gains stay below panels, even if the panel has come later.
float RisingWords::topOf(const Words& w) {
  Rect line = lineOf(w);
  line.y -= w.risen();
  return w.speaker ? the<SceneNames>().belowPanels(line, w.risen()).y : line.y;
}
/// Draws the words. A damage number appears with a leap, rises and fades; it ends if it has no room to rise.
void RisingWords::draw(Brush& brush, const Words& w) {
  constexpr double leap = 0.07;
  const double left = std::min({1.0, 3 * (1 - w.age / w.life), w.speaker ? 1.0 : double((w.highest - w.risen()) / fading)});
  if (left <= 0) return;
  const int size = !w.speaker && w.age < leap ? w.size * 4 / 3 : w.size;
  const float line = 1.2f * float(size), top = topOf(w) + lineOf(w).height - line;
  brush.faded(left).write(w.text, {.colour = w.colour, .size = size, .align = Align::Center, .edge = Skin::ink},
                          {w.at.x - 120, top, 240, line});
}
