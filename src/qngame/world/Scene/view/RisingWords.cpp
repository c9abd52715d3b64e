#include "qngame/world/Scene/view/RisingWords.h"

#include <cmath>
#include <ranges>

#include "platform/draw/font.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SeenMap.h"

using Place = Brush::Place;

// Pixels. startHeight: how far above their place words begin; fading: over how many pixels damage numbers fade before their room ends.
static constexpr float startHeight = 16, fading = 30;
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
float RisingWords::Words::rise(double time) const { return std::min(60.f, room / 2) * float(time / std::max(1.0, life)); }

void RisingWords::say(const ActorVo& who, Writing what, double life) {
  Words said{std::move(what), aboveName(who), life};
  said.owner = who.getId();
  said.room = the<SceneNames>().roomAbove(lineOf(said), farthest);
  const bool hasRoom = said.room > 0;
  if (who.isDie() && !hasRoom) putBelow(who, said);  // the words of the living stay above them, but don't rise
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
  gain.owner = player.getId();
  gain.gained = true;
  add(std::move(gain));
}
void RisingWords::showDamage(const ActorVo& victim, Writing what, double secondsToStrike) {
  constexpr double life = 0.9;
  Words number{std::move(what), aboveName(victim), life};
  number.victim = victim.getId();
  keep(blows, Blow{.number = std::move(number), .age = -secondsToStrike});  // the number appears at the age of 0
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
/// Adds words. Older words in the same place make room upwards, so that the newest words stand below.
void RisingWords::add(Words fresh) {
  const auto lineHeight = [](const Words& w) { return 1.35f * float(w.size); };
  // The place that must be free of older words. It grows with each older one that moves up, since those above have to make room for it.
  float left = fresh.at.x - fresh.wide() / 2;
  float right = fresh.at.x + fresh.wide() / 2;
  float top = fresh.at.y - lineHeight(fresh);
  const double delay = -fresh.age;  // seconds until the fresh words appear
  for (auto& older : std::views::reverse(words)) {
    const float bottom = older.at.y - older.lift - older.rise(older.age + delay);
    const float half = older.wide() / 2;
    const bool isBeside = older.at.x + half < left || older.at.x - half > right;
    const bool isFarAbove = bottom < top - 3 * float(fresh.size);
    const bool isBelow = bottom - lineHeight(older) > fresh.at.y;  // for example at the actor's feet
    if (isBeside || isFarAbove || isBelow) continue;

    older.lift += std::max(0.f, bottom - top);
    if (fresh.isDamage()) older.raised = older.lift;  // without a slide, since such a number must be readable at once
    const bool hasNoRoomLeft = older.isDamage() && older.lift > older.room;
    if (hasNoRoomLeft) older.age = older.life;  // ends these words

    left = std::min(left, older.at.x - half);
    right = std::max(right, older.at.x + half);
    top = std::min(top, bottom) - lineHeight(older);
  }
  keep(words, std::move(fresh));
}
Rect RisingWords::lineOf(const Words& w) {
  const float high = 1.2f * float(w.size);
  const float wide = w.wide();
  return {w.at.x - wide / 2, w.at.y - startHeight - high, wide, high};
}
/// Where a damage number begins below the victim: below its feet, and below its name if that stands there.
static Place belowFeet(const ActorVo& victim) {
  const Place foot = footOf(victim);
  const float name = the<SceneNames>().standsBelow(victim.getId()) ? 68.f : 0;  // the height of the name and the life bar
  const float feet = victim.isMonster() && victim.getType() ? 48.f : 0;         // how far the feet of an elite or a boss reach down
  return {foot.x, foot.y + startHeight + std::max(name, feet)};
}
/// Where a damage number begins on the monster, so that it ends just below the name. There, it covers nobody who stands in front of the
/// monster.
static Place onMonster(const ActorVo& monster, float room, float lineHeight) {
  const Place foot = footOf(monster);
  const float nameAboveFoot = heightOf(monster) - the<SceneNames>().loweredBy(monster.getId());
  return {foot.x, foot.y + startHeight - std::max(0.f, nameAboveFoot - room - lineHeight)};
}
/// Places a damage number above the victim, or below it if there is no room above. Beside the victim, it would seem to belong to another.
/// If a monster has no room below it either, the number stands on the monster.
void RisingWords::placeNumber(const ActorVo& victim, Words& number) {
  constexpr float leastRise = 24;  // pixels
  const auto& names = the<SceneNames>();
  number.foot = footOf(victim);

  number.at = aboveName(victim);
  number.room = names.roomAbove(lineOf(number), farthest);
  // A name stands below the victim if it would cover the player above. A number above would cover the player, too.
  const bool canStandAbove = number.room >= leastRise && !names.standsBelow(victim.getId());
  if (canStandAbove) return;

  number.room = 2 * leastRise;  // in both other places
  number.at = belowFeet(victim);
  const bool canStandBelow = names.roomAbove(lineOf(number), number.room) >= number.room;
  if (canStandBelow || !victim.isMonster()) return;

  number.at = onMonster(victim, number.room, lineOf(number).height);
}
/// How far beside the player words of this width have to rise, so that they don't cover a companion's name; below 0 for the left side.
static float wayAroundNames(const ActorVo& player, float width) {
  constexpr float nameWide = 76;  // pixels
  constexpr float reach = 260;    // names more than so many pixels above the player's own don't matter
  const Place mine = aboveName(player);
  float way = 0;
  for (auto& fellow : the<SceneController>().getActors()) {
    if (!fellow->isMine() || fellow->isMainPlayerType() || fellow->isHidden()) continue;
    const Place name = aboveName(*fellow);
    const bool isWhereTheyRise = name.y < mine.y + nameHigh && name.y > mine.y - reach;
    const float overlap = (width + nameWide) / 2 - std::abs(name.x - mine.x);
    const bool isInTheWay = isWhereTheyRise && overlap > 0;
    if (isInTheWay) way = name.x < mine.x ? overlap : -overlap;  // if there are several such names, only the last one counts
  }
  return way;
}
/// Moves the words for the player's gains beside the names of their companions.
void RisingWords::keepOffNames(float delta) {
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (!me) return;
  float widest = 110;  // pixels: the width of most gains
  bool areGainsShown = false;
  for (auto& w : words)
    if (w.gained) {
      widest = std::max(widest, w.wide());
      areGainsShown = true;
    }
  const float wanted = wayAroundNames(*me, widest);
  constexpr float quick = 8;  // shown words move aside quickly: in 0.01 seconds, they go 8 % of the way that is left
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
    if (const auto owner = the<SceneController>().getActorVo(w.owner)) {
      w.at = placeOf(w, *owner);
      if (w.gained) w.at.x += aside;
    }
    if (const auto victim = the<SceneController>().getActorVo(w.victim)) {  // the number moves as far as the victim has moved
      const Place foot = footOf(*victim);
      w.at = {w.at.x + foot.x - w.foot.x, w.at.y + foot.y - w.foot.y};
      w.foot = foot;
    }
    constexpr float quick = 40;  // words make room for newer ones quickly: in 0.01 seconds, they go 40 % of the way that is left
    w.raised += (w.lift - w.raised) * std::min(1.f, quick * float(seconds));
  }
}
void RisingWords::draw(Brush& brush) {
  placeBlows();
  for (auto& w : words) {
    if (w.age < 0) continue;  // these words appear later
    if (w.gained && isCrowdedOut(w)) continue;
    draw(brush, w);
  }
}
/// Whether the words for a gain aren't shown, since they and others would lie on each other. Words keep room between them, but a panel
/// pushes down those that have risen under it, perhaps onto others. Then gains give way to speech, and older gains to newer ones.
bool RisingWords::isCrowdedOut(const Words& gain) const {
  const auto isPushedDown = [](const Words& w) {
    const float topWithoutPanels = lineOf(w).y - w.risen();
    return topOf(w) > topWithoutPanels;
  };
  const auto bottomOf = [](const Words& w) { return topOf(w) + lineOf(w).height; };
  const auto isPushedOnto = [&](const Words& upper, const Words& lower) { return isPushedDown(upper) && bottomOf(upper) > topOf(lower); };
  const auto crowdsOut = [&](const Words& other) {
    const bool isBeside = std::abs(other.at.x - gain.at.x) >= (other.wide() + gain.wide()) / 2;
    if (isBeside || other.isDamage()) return false;  // panels don't push damage numbers
    const bool isSpeech = !other.gained;
    if (isSpeech) return isPushedOnto(other, gain);
    const bool isNewerGain = &other > &gain;  // new words come last, and older ones stand above them
    return isNewerGain && isPushedOnto(gain, other);
  };
  return std::ranges::any_of(words, crowdsOut);
}
/// The upper edge of words. All but damage numbers stay below panels, even if the panel has come later.
float RisingWords::topOf(const Words& w) {
  Rect line = lineOf(w);
  line.y -= w.risen();
  return w.isDamage() ? line.y : the<SceneNames>().belowPanels(line, w.risen()).y;
}
/// Draws the words. A damage number is larger at first, rises and fades; it ends if it has no room to rise.
void RisingWords::draw(Brush& brush, const Words& w) {
  constexpr double leap = 0.07;
  // words fade in the last third of their time; damage numbers also where their room ends
  const double byAge = 3 * (1 - w.age / w.life);
  const double byRoom = w.isDamage() ? double((w.room - w.risen()) / fading) : 1.0;
  const double clearness = std::min({1.0, byAge, byRoom});
  if (clearness <= 0) return;
  const int size = w.isDamage() && w.age < leap ? w.size * 4 / 3 : w.size;
  const float line = 1.2f * float(size);
  const float top = topOf(w) + lineOf(w).height - line;
  brush.faded(clearness).write(w.text, {.colour = w.colour, .size = size, .align = Align::Center, .edge = Skin::ink},
                               {w.at.x - 120, top, 240, line});
}
