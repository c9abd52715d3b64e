#include "qngame/world/Scene/view/RisingWords.h"

#include <cmath>
#include <ranges>

#include "platform/draw/font.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SeenMap.h"

using Place = Brush::Place;

// Pixels. start: how far above their place words begin; fading: over how many pixels damage numbers fade before their room ends.
static constexpr float start = 16, fading = 30;
static constexpr float nameHigh = 38;
static Place aboveName(const ActorVo& who) {
  const Place foot = footOf(who);
  const auto& title = the<HeadTitle>();
  if (who.isMainPlayerType() && !title.getWords().empty()) return {foot.x, foot.y - title.getHeight()};
  return {foot.x, foot.y - heightOf(who) - nameHigh};
}
template <class T> static void keep(std::vector<T>& all, T one) {
  constexpr size_t most = 80;  // if there are more, the oldest ones go
  if (all.size() >= most) all.erase(all.begin());
  all.push_back(std::move(one));
}

float RisingWords::Words::wide() const { return the<Fonts>().width(text, size); }
/// How far the words have risen at that time. Words that stay longer, and words with little room, rise more slowly.
float RisingWords::Words::rise(double time) const { return std::min(60.f, highest / 2) * float(time / std::max(1.0, life)); }

void RisingWords::say(const ActorVo& who, Writing what, double life) {
  Words said{std::move(what), aboveName(who), life};
  said.speaker = who.getId();
  said.highest = the<SceneNames>().roomAbove(lineOf(said), farthest);
  if (who.isDie() && said.highest <= 0) putBelow(who, said);
  add(std::move(said));
}
/// Moves the last words of a dead actor below its feet. Above it there is no room, mostly since its killer's name stands there.
void RisingWords::putBelow(const ActorVo& who, Words& said) {
  constexpr float nearest = 60, farthest = 140, step = 16;
  for (said.below = nearest; said.below < farthest; said.below += step) {
    said.at = placeOf(said, who);
    if (the<SceneNames>().roomAbove(lineOf(said), 1) > 0) return;
  }
}
Place RisingWords::placeOf(const Words& said, const ActorVo& who) {
  const Place foot = footOf(who);
  return said.below > 0 ? Place{foot.x, foot.y + said.below} : aboveName(who);
}
void RisingWords::showGain(const ActorVo& player, Writing what, double secondsUntilSeen) {
  const Place over = aboveName(player);
  Words gain{std::move(what), {over.x + aside, over.y}};
  gain.age = -secondsUntilSeen;
  gain.speaker = player.getId();
  gain.gained = true;
  add(std::move(gain));
}
void RisingWords::showDamage(const ActorVo& victim, Writing what, double strikesIn) {
  constexpr double life = 0.9;
  Words number{std::move(what), aboveName(victim), life};
  number.victim = victim.getId();
  keep(blows, {std::move(number), -strikesIn});
}

// ---- where there is room ----

/// Finds places for the damage numbers in the frame in which their blows strike: only now it is known what else is on the screen.
void RisingWords::placeBlows() {
  for (auto& blow : blows) {
    if (blow.age < 0) continue;
    if (const auto victim = the<SceneController>().getActorVo(blow.number.victim)) placeNumber(*victim, blow.number);
    blow.number.age = blow.age;
    add(std::move(blow.number));
  }
  std::erase_if(blows, [](auto& blow) { return blow.age >= 0; });
}
/// Adds words. If there are others in the same place, they make room upwards, and the newest words stand below.
void RisingWords::add(Words fresh) {
  constexpr float apart = 1.35f;
  float line = fresh.at.y - apart * float(fresh.size);  // above which older words must stand
  float left = fresh.at.x - fresh.wide() / 2, right = fresh.at.x + fresh.wide() / 2;
  for (auto& w : std::views::reverse(words)) {
    const float y = w.at.y - w.lift - w.rise(w.age - fresh.age), half = w.wide() / 2;
    const bool isBeside = w.at.x + half < left || w.at.x - half > right;
    const bool isFarAbove = y < line - 3 * float(fresh.size);
    const bool isBelow = y - apart * float(w.size) > fresh.at.y;  // for example at the actor's feet
    if (isBeside || isFarAbove || isBelow) continue;
    left = std::min(left, w.at.x - half);
    right = std::max(right, w.at.x + half);
    w.lift += std::max(0.f, y - line);
    if (fresh.victim) w.raised = w.lift;                   // at once, without a slide, since numbers are read at once
    if (!w.speaker && w.lift > w.highest) w.age = w.life;  // there is no more room for these words
    line = std::min(line, y) - apart * float(w.size);
  }
  keep(words, std::move(fresh));
}
Rect RisingWords::lineOf(const Words& w) {
  const float high = 1.2f * float(w.size), wide = w.wide();
  return {w.at.x - wide / 2, w.at.y - start - high, wide, high};
}
/// Places a damage number above the victim or, if there is no room, below: beside the victim, it would seem to belong to another. If a
/// monster has no room below it either, the number stands on the monster, so that it covers neither its name nor the player or a companion
/// in front of it.
void RisingWords::placeNumber(const ActorVo& victim, Words& number) {
  constexpr float enough = 24;
  const auto& names = the<SceneNames>();
  const Place foot = footOf(victim);
  number.foot = foot;
  number.at = aboveName(victim);
  number.highest = names.roomAbove(lineOf(number), farthest);
  const bool isNamedBelow = names.standsBelow(victim.getId());  // if so, a number above it would cover the player, too
  if (number.highest >= enough && !isNamedBelow) return;
  constexpr float name = 68;                                                   // height of a name with its life bar
  const float feet = victim.isMonster() && victim.getType() ? 2 * enough : 0;  // how far the feet of an elite or a boss reach down
  number.at = {foot.x, foot.y + start + std::max(isNamedBelow ? name : 0, feet)};
  number.highest = 2 * enough;
  const bool hasRoomBelow = names.roomAbove(lineOf(number), number.highest) >= number.highest;
  if (!victim.isMonster() || hasRoomBelow) return;
  // the number stands on the monster, just so low that it ends below the name
  const float nameAboveFoot = heightOf(victim) - names.loweredBy(victim.getId());
  number.at.y = foot.y + start - std::max(0.f, nameAboveFoot - number.highest - lineOf(number).height);
}
/// Moves the words for the player's gains beside the names of their companions.
void RisingWords::keepOffNames(float delta) {
  constexpr float nameWide = 76, usual = 110;  // pixels; usual: the width of most gains
  constexpr float high = 260;                  // up to how many pixels above the player's name a companion's name matters
  constexpr float quick = 8;                   // how quickly the words move aside: this share of the remaining way per second
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (!me) return;
  float wide = usual, wanted = 0;
  bool areGainsShown = false;
  for (auto& w : words)
    if (w.gained) {
      wide = std::max(wide, w.wide());
      areGainsShown = true;
    }
  const Place mine = aboveName(*me);
  for (auto& fellow : the<SceneController>().getActors()) {
    if (!fellow->isMine() || fellow->isMainPlayerType() || fellow->isHidden()) continue;
    const Place name = aboveName(*fellow);
    const float right = name.x - mine.x, room = (wide + nameWide) / 2 - std::abs(right);
    if (room > 0 && name.y < mine.y + nameHigh && name.y > mine.y - high) wanted = right < 0 ? room : -room;
  }
  aside += (wanted - aside) * (areGainsShown ? std::min(1.f, quick * delta) : 1);
}

// ---- as time passes ----

/// Lets words rise, and move along with their actors.
void RisingWords::pass(double seconds) {
  const auto isOver = [](auto& one) { return one.age > one.life; };
  for (auto& w : words) w.age += seconds;
  for (auto& blow : blows) blow.age += seconds;
  std::erase_if(words, isOver);
  std::erase_if(blows, isOver);
  keepOffNames(float(seconds));
  for (auto& w : words) {
    if (const auto who = the<SceneController>().getActorVo(w.speaker)) {
      w.at = placeOf(w, *who);
      w.at.x += w.gained ? aside : 0;
    }
    if (const auto who = the<SceneController>().getActorVo(w.victim)) {
      const Place foot = footOf(*who), lastFoot = std::exchange(w.foot, foot);
      w.at = {w.at.x + foot.x - lastFoot.x, w.at.y + foot.y - lastFoot.y};
    }
    constexpr float quick = 40;  // how quickly words make room for newer ones: this share of the remaining way per second
    w.raised += (w.lift - w.raised) * std::min(1.f, quick * float(seconds));
  }
}
void RisingWords::draw(Brush& brush) {
  placeBlows();
  for (auto& w : words)
    if (w.age >= 0 && !(w.gained && isCrowdedOut(w))) draw(brush, w);
}
/// Whether the words for a gain have to disappear. Words that a panel keeps from rising can't make room for others, so a gain ends as soon
/// as spoken words or a newer gain reach it.
bool RisingWords::isCrowdedOut(const Words& gain) const {
  const auto isHeldByPanel = [](const Words& w) { return topOf(w) > lineOf(w).y - w.risen(); };
  const float top = topOf(gain);
  return std::ranges::any_of(words, [&](auto& w) {
    const bool isBeside = std::abs(w.at.x - gain.at.x) >= (w.wide() + gain.wide()) / 2;
    if (isBeside) return false;
    const bool isNewer = &w > &gain;  // new words come last
    if (w.gained) return isNewer && isHeldByPanel(gain) && topOf(w) < top + lineOf(gain).height;
    return isHeldByPanel(w) && top < topOf(w) + lineOf(w).height;
  });
}
/// The upper edge of words. Spoken words and gains stay below panels, even if the panel has come later.
float RisingWords::topOf(const Words& w) {
  Rect line = lineOf(w);
  line.y -= w.risen();
  return w.speaker ? the<SceneNames>().belowPanels(line, w.risen()).y : line.y;
}
/// Draws the words. A damage number is larger at first, rises and fades; it ends if it has no room to rise.
void RisingWords::draw(Brush& brush, const Words& w) {
  constexpr double leap = 0.07;
  // words fade in the last third of their time; damage numbers also where their room ends
  const double byAge = 3 * (1 - w.age / w.life), byRoom = w.speaker ? 1.0 : double((w.highest - w.risen()) / fading);
  const double clearness = std::min({1.0, byAge, byRoom});
  if (clearness <= 0) return;
  const int size = !w.speaker && w.age < leap ? w.size * 4 / 3 : w.size;
  const float line = 1.2f * float(size), top = topOf(w) + lineOf(w).height - line;
  brush.faded(clearness).write(w.text, {.colour = w.colour, .size = size, .align = Align::Center, .edge = Skin::ink},
                               {w.at.x - 120, top, 240, line});
}
