#include "qngame/world/Scene/view/RisingWords.h"

#include <cmath>
#include <ranges>

#include "platform/draw/font.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SeenMap.h"

using Place = Brush::Place;

// Pixels: words begin that far above their place, and fade on the last of their way up.
static constexpr float start = 16, fading = 30;
static constexpr float nameHigh = 38;
static Place aboveName(const ActorVo& who) {
  const Place foot = footOf(who);
  const auto& title = the<HeadTitle>();
  if (who.isMainPlayerType() && !title.getWords().empty()) return {foot.x, foot.y - title.getHeight()};
  return {foot.x, foot.y - heightOf(who) - nameHigh};
}
template <class T> static void keep(std::vector<T>& all, T one) {
  constexpr size_t most = 80;  // words at a time
  if (all.size() >= most) all.erase(all.begin());
  all.push_back(std::move(one));
}

float RisingWords::Words::wide() const { return the<Fonts>().width(text, size); }
/// How far the words have risen by then. Those that stay longer, and those with little room, rise more slowly.
float RisingWords::Words::rise(double time) const { return std::min(60.f, highest / 2) * float(time / std::max(1.0, life)); }

void RisingWords::say(const ActorVo& who, Writing what, double life) {
  Words told{std::move(what), aboveName(who), life, 0, who.getId()};
  told.highest = the<SceneNames>().roomAbove(lineOf(told), farthest);
  if (who.isDie() && told.highest <= 0) putBelow(who, told);
  add(std::move(told));
}
/// Puts the words of the fallen below their feet: above stands the name of whoever has felled them.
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

/// Numbers find room in the frame in which their blow strikes: only then it is known what else is on the screen.
void RisingWords::placeBlows() {
  for (auto& blow : blows) {
    if (blow.age < 0) continue;
    if (const auto who = the<SceneController>().getActorVo(blow.told.victim)) findRoom(*who, blow.told);
    blow.told.age = blow.age;
    add(std::move(blow.told));
  }
  std::erase_if(blows, [](auto& blow) { return blow.age >= 0; });
}
/// Words in one place stand one above the other, the newest below: the others make room for it upwards.
void RisingWords::add(Words told) {
  constexpr float apart = 1.35f;
  float line = told.at.y - apart * float(told.size);
  float left = told.at.x - told.wide() / 2, right = told.at.x + told.wide() / 2;
  for (auto& w : std::views::reverse(words)) {
    const float y = w.at.y - w.lift - w.rise(w.age - told.age), half = w.wide() / 2;
    if (w.at.x + half < left || w.at.x - half > right || y < line - 3 * float(told.size)) continue;
    if (y - apart * float(w.size) > told.at.y) continue;  // all of it stands below, such as at somebody's feet
    left = std::min(left, w.at.x - half);
    right = std::max(right, w.at.x + half);
    w.lift += std::max(0.f, y - line);
    if (told.victim) w.raised = w.lift;                    // at once, since numbers are read at once
    if (!w.speaker && w.lift > w.highest) w.age = w.life;  // no room is left for it
    line = std::min(line, y) - apart * float(w.size);
  }
  keep(words, std::move(told));
}
Rect RisingWords::lineOf(const Words& w) {
  const float high = 1.2f * float(w.size), wide = w.wide();
  return {w.at.x - wide / 2, w.at.y - start - high, wide, high};
}
/// A number stands above whoever was struck or, where there is no room, below: beside them it would be taken for another's. Where a monster
/// has no room below it either, the number stands on the monster, so that it covers neither its name nor the player or a companion before
/// it.
void RisingWords::findRoom(const ActorVo& who, Words& told) {
  constexpr float enough = 24;
  const Place foot = told.foot = footOf(who);
  told.at = aboveName(who);
  told.highest = the<SceneNames>().roomAbove(lineOf(told), farthest);
  const bool isNamedBelow = the<SceneNames>().standsBelow(who.getId());  // above is somebody else then, at the feet the life bar
  if (told.highest >= enough && !isNamedBelow) return;
  constexpr float name = 68;                                              // height of a name with its life bar
  const float large = who.isMonster() && who.getType() ? 2 * enough : 0;  // lower, since it would cover the feet of an elite or a boss
  told.at = {foot.x, foot.y + start + std::max(isNamedBelow ? name : 0, large)};
  told.highest = 2 * enough;
  if (!who.isMonster() || the<SceneNames>().roomAbove(lineOf(told), told.highest) >= told.highest) return;
  const float nameAt = heightOf(who) - the<SceneNames>().loweredBy(who.getId());
  told.at.y = foot.y + start - std::max(0.f, nameAt - told.highest - lineOf(told).height);  // from there it rises to the name
}
/// What the player gains rises beside the names of their companions.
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

/// Words rise, and move along with those whom they concern.
void RisingWords::pass(double seconds) {
  const auto grow = [&](auto& all) { std::erase_if(all, [&](auto& one) { return (one.age += seconds) > one.life; }); };
  grow(words);
  grow(blows);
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
/// Whether gained words disappear: below a panel none can make room for others, so they end where spoken words or newer gains reach them.
bool RisingWords::isCrowdedOut(const Words& gained) const {
  const auto isHeld = [](const Words& w) { return topOf(w) > lineOf(w).y - w.risen(); };
  const float top = topOf(gained);
  return std::ranges::any_of(words, [&](auto& w) {
    if (std::abs(w.at.x - gained.at.x) >= (w.wide() + gained.wide()) / 2) return false;
    if (w.gained) return &w > &gained && isHeld(gained) && topOf(w) < top + lineOf(gained).height;
    return isHeld(w) && top < topOf(w) + lineOf(w).height;
  });
}
/// The upper edge of words. Those that are said or gained stay below panels, also below one that has come meanwhile.
float RisingWords::topOf(const Words& w) {
  Rect line = lineOf(w);
  line.y -= w.risen();
  return w.speaker ? the<SceneNames>().belowPanels(line, w.risen()).y : line.y;
}
/// A number leaps out, rises and fades, and is gone where it has no room to rise.
void RisingWords::draw(Brush& brush, const Words& w) {
  constexpr double leap = 0.07;
  const double left = std::min({1.0, 3 * (1 - w.age / w.life), w.speaker ? 1.0 : double((w.highest - w.risen()) / fading)});
  if (left <= 0) return;
  const int size = !w.speaker && w.age < leap ? w.size * 4 / 3 : w.size;
  const float line = 1.2f * float(size), top = topOf(w) + lineOf(w).height - line;
  brush.faded(left).write(w.text, {.colour = w.colour, .size = size, .align = Align::Center, .edge = Skin::ink},
                          {w.at.x - 120, top, 240, line});
}
