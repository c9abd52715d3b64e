#include "qngame/world/Scene/view/SceneLabels.h"

#include <cmath>

#include "core/ui/view.h"
#include "platform/widget/screen.h"
#include "platform/widget/touches.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Task/taskController.h"

namespace {
using Place = Brush::Place;
constexpr float barWide = 60, barHigh = 9, nameHigh = 22, statusWide = 22;

/// The buttons and framed areas on the screen.
std::vector<Rect> panelsOnScreen() {
  std::vector<Rect> found;
  const auto look = [&found](auto& self, const Widget& w, Rect seen) -> void {
    const Rect at = w.getWorldRect() & seen;
    if (!w.visible || at.isEmpty()) return;
    const bool isInvisible = w.kind == Widget::Kind::View && !w.framed;  // such a view only receives touches, for example during a fight
    const bool isButton = takesTouch(w) && !isInvisible;
    if (w.framed || isButton) return found.push_back(at);
    for (auto& child : w.children) self(self, *child, w.scrolling ? at : seen);
  };
  for (auto* view : the<ViewManager>().getTopViews())
    if (view->isShow()) look(look, view->root(), the<Screen>().getRoot().getWorldRect());
  return found;
}

// ---- labels of actors ----

/// The name of an actor with important notes: the lord of the dragon city, the player's own VIP level, the holder of a flag, and why a boss
/// or an elite is worth a fight, such as more prizes for the first victory or a task of the lord road.
std::string nameOf(const ActorSo& a) {
  std::string name = a.getName().toText();
  if ((a.isPlayerType() || a.isMirror()) && ask(Ask::isActivityRange{a.getId()})) return "神秘人";  // an event hides all names
  if (a.isPlayerType()) {
    const i64 member = a.getId() == the<MainPlayData>().playerId ? freeVipLevel(myself()) : 0;
    if (member) name = text("[福利VIP%s]%s", member, name);
    return ask(Ask::isLCHZ{a.getId()}) ? "[城主]" + name : name;
  }
  if (a.isMonster() && !a.getGuildName().empty()) return text("[%s]%s", a.getGuildName(), name);
  if (!a.isBoss() && !a.isJinyin()) return name;
  if (ask(Ask::hasFirstDrop{a.getId()})) name = "[首爆]" + name;
  if (ask(Ask::checkIsTargetMonster{a.getConfigID()})) name = "[目标]" + name;
  return name;
}
Colour colourOf(const ActorVo& a) {
  constexpr Colour monsters[] = {Skin::paper, rgb(0x6fb4ff), rgb(0xffa050)};
  constexpr Colour gatherBlue = rgb(0x7fd0e8);
  constexpr Colour outlawYellow = rgb(0xffe600);
  switch (a.getKind()) {
    case ACTOR_MONSTER: return monsters[within(a.getType(), 0, 2)];
    case ACTOR_NPC: return Skin::gold;
    case ACTOR_INTERACTIVE: return gatherBlue;
    default: break;
  }
  if (a.isMainPlayerType() || a.isMine()) return friendGreen;
  return a.HavaStatuBit(STATUS_YELLOWNAME) ? outlawYellow : Skin::paper;
}
void drawLife(Brush& brush, const ActorSo& a, i64 life, Place bottom) {
  constexpr float wide = barWide;
  constexpr float tall = 6;
  const float share = float(std::min(1.0, double(life) / double(a.getMaxHp())));
  const Rect bar{bottom.x - wide / 2, bottom.y - tall, wide, tall};
  brush.fill(bar.grown(1), Skin::ink.with(0.8));
  const bool isOwn = a.isMine() || a.isMainPlayerType();
  const bool isFoe = a.isDie() ? !isOwn : the<TargetController>().checkIsTargetCanAttack(a);  // the dead can't be attacked any more
  brush.fill({bar.x, bar.y, wide * share, tall}, isFoe ? enemyRed : friendGreen);
}
float widthOfStatuses(const ActorSo& a) { return statusWide * float(a.getShownStatuses().size()); }
/// Draws the icons of statuses, such as poison or a shield, in a row.
void drawStatuses(Brush& brush, const ActorSo& a, Place at) {
  constexpr float side = statusWide - 2;
  for (i64 status : a.getShownStatuses()) {
    brush.picture(std::string(getStatusData(status)->icon), {at.x, at.y, side, side});
    at.x += statusWide;
  }
}

/// The title of the player's realm, above their name.
struct Title {
  std::string words;
  Rect place{};
};
Title titleOver(Place foot) {
  const std::string words = the<HeadTitle>().getWords();
  if (words.empty()) return {};
  const float wide = SceneNames::widthOf(words);
  return {words, {foot.x - wide / 2, foot.y - the<HeadTitle>().getHeight(), wide, nameHigh}};
}

// ---- the order of names ----

/// The kind of monster for the player's main task; 0: none.
i64 getPrey() {
  const auto& tasks = the<taskController>();
  const i64 task = tasks.getMainTaskId();
  const auto goal = getTaskReqData(task);
  return goal.type == TASK_KILL && !tasks.getTaskIsFinish(task) ? goal.id : 0;
}
enum Claim { Target, Foe, Own, Other, Slight, Claims };
/// Which name comes first if there is no room for all: the name of the player's target, then the names of enemies and of the player's
/// companions. Other ordinary monsters have a name only while they are hurt, or if the main task asks for them.
std::optional<Claim> claimOf(const ActorSo& a, i64 target, i64 prey) {
  if (a.isMainPlayerType()) return {};
  if (a.getKind() == ACTOR_INTERACTIVE) return Slight;
  if (a.getId() == target) return Target;
  if (a.isMine()) return Own;
  const bool isPlain = a.isMonster() && a.getType() == 0;
  if (!isPlain) return the<TargetController>().checkIsTargetCanAttack(a) ? Foe : Other;
  return a.getHp() < a.getMaxHp() || a.getConfigID() == prey ? std::optional(Slight) : std::nullopt;
}
}  // namespace

/// Draws all labels. The player's own name and title stand in front of all others, so that players find themselves in a crowd.
void SceneLabels::draw(Brush& brush) {
  // panels are measured in the pixels of the layouts, and the canvas may have more
  const Brush layouts(the<Screen>().getCanvas(), the<Screen>().getRoot().getWorldRect());
  const auto onMap = [&](Rect panel) { return brush.fromScreen(layouts.toScreen(panel)); };
  for (const Rect panel : panelsOnScreen()) names.hideUnder(onMap(panel));
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (!me) {
    drawLootNames(brush);
    return drawOthers(brush);
  }
  constexpr bool important = true;
  const Label own = labelOf(*me, important);
  const Title title = titleOver(seen.placeOf(me->getPosition()));
  names.keepAllOff(own.overHead);
  names.keepAllOff(title.place);
  names.keepNumbersOff(seen.figureOf(*me));
  drawLootNames(brush);
  drawOthers(brush);
  if (isSeen(brush, *me)) drawLabel(brush, own, own.overHead);
  if (!title.words.empty()) names.write(brush, title.words, Skin::gold, {title.place.x + title.place.width / 2, title.place.y});
}

SceneLabels::Label SceneLabels::labelOf(const ActorSo& a, bool important) const {
  constexpr float leastWide = 66;
  const bool hasBar = a.getMaxHp() > 0 && (a.getHp() < a.getMaxHp() || important);
  const bool mayHaveTitle = a.isMainHero() && seen.time >= titleReturns;
  const std::string title = mayHaveTitle ? the<HeadTitle>().getWordsOfHero() : "";
  const std::string name = nameOf(a);
  const Rect at = seen.figureOf(a);
  const float wide = std::max({leastWide, SceneNames::widthOf(title) + 4, SceneNames::widthOf(name) + 4});
  const float high = (title.empty() ? 0 : nameHigh) + nameHigh + (hasBar ? barHigh : 0);
  const float bottom = seen.placeOf(a.getPosition()).y - heightOf(a) - 4;
  return {a, title, name, hasBar, {at.x + (at.width - wide) / 2, bottom - high, wide + widthOfStatuses(a), high}};
}
void SceneLabels::drawLabel(Brush& brush, const Label& label, Rect at) {
  const ActorSo& owner = label.owner;
  const float middle = at.x + (at.width - widthOfStatuses(owner)) / 2;
  constexpr float rightOfBar = barWide / 2 + 6;
  constexpr float aboveBottom = 12;
  drawStatuses(brush, owner, {middle + rightOfBar, at.bottom() - aboveBottom});
  if (label.hasBar) drawLife(brush, owner, figures.lifeOf(owner), {middle, at.bottom()});
  const bool hasTitle = !label.title.empty();
  if (hasTitle) names.write(brush, label.title, Skin::gold, {middle, at.y});
  names.write(brush, label.name, colourOf(owner), {middle, at.y + (hasTitle ? nameHigh : 0)});
}

void SceneLabels::drawOthers(Brush& brush) {
  const i64 target = the<SceneController>().getMainPlayerTargetId();
  const i64 prey = getPrey();
  auto all = seen.actors;
  std::ranges::sort(all, {}, &ActorSo::getId);  // in a fixed order, so that names keep their places while actors move about
  std::vector<const ActorSo*> byClaim[Claims];
  for (auto* a : all)
    if (const auto claim = claimOf(*a, target, prey)) byClaim[*claim].push_back(a);
  for (Claim claim : {Target, Foe, Own, Other, Slight})
    for (auto* a : byClaim[claim]) drawOther(brush, *a, claim != Slight);
  for (auto* a : seen.actors)
    if (a->getKind() == ACTOR_INTERACTIVE && ask(Ask::hasBoxTips{a->getId()})) drawBoxTips(brush, seen.figureOf(*a));
}
/// Draws the name and the life bar of another actor. No crowd hides those of the player's target, and panels may push them farther away.
/// `important` is false for ordinary monsters and things to gather: damage numbers may cover their names.
void SceneLabels::drawOther(Brush& brush, const ActorSo& a, bool important) {
  if (!isSeen(brush, a)) return;
  const bool isCompanion = a.isMine();  // the player's hero, pet, summon or cart
  if (isCompanion) names.keepNumbersOff(seen.figureOf(a));
  const Label label = labelOf(a, important);
  const bool isTarget = a.getId() == the<SceneController>().getMainPlayerTargetId();
  const float farthest = isTarget ? 130 : 80;  // farther away, nobody would know to whom the name belongs
  const Rect wanted = names.besidePanels(homeOf(label), seen.middle, farthest);
  // If a crowd leaves no room for all of the label, only the title is left out. It stays away for a while, as it would blink otherwise.
  const bool isTooLarge = !label.title.empty() && !names.hasRoom(wanted);
  if (isTooLarge) {
    constexpr double patience = 2;  // seconds
    titleReturns = seen.time + patience;
    return drawOther(brush, a, important);
  }
  const auto shown = names.settle(a.getId(), label.overHead, wanted, isTarget, seen.time);
  if (shown.opacity <= 0) return;
  Rect place = label.overHead;
  place.x += shown.fromHead.x;
  place.y += shown.fromHead.y;
  Brush faded = brush.faded(shown.opacity);
  drawLabel(faded, label, place);
  names.noteOwner(a.getId(), place);
  if (important) names.keepNumbersOff(place);
}
/// The place of a label if no other is in the way: over its owner's head, or below the owner's feet if it would otherwise cover the player.
/// If it would cover the player in both places, it stays over the head.
Rect SceneLabels::homeOf(const Label& label) {
  const ActorSo& owner = label.owner;
  const Rect over = label.overHead;
  const Rect under{over.x, seen.figureOf(owner).bottom(), over.width, over.height};
  const bool isBelow = names.chooseSide(owner.getId(), belongsBelow(label, under), seen.time);
  if (!isBelow) return over;
  if (owner.isMine()) return under;  // even if that covers the player: companions soon move on
  const bool coversPlayerThere = isBehindPlayer(owner) && liesOnPlayer(under);
  return coversPlayerThere ? over : under;
}
/// Whether a label should stand at `under`, below its owner's feet. It changes sides only after it has belonged there for a moment.
bool SceneLabels::belongsBelow(const Label& label, Rect under) const {
  const ActorSo& owner = label.owner;
  const bool isBelow = names.standsBelow(owner.getId());
  // While the player walks, the labels of others stay on their side: the player will soon have passed them.
  if (!owner.isMine() && the<SceneController>().getMainPlayerIsMoving()) return isBelow;
  // Labels of companions and NPCs that are below already stay there as long as they cover nobody.
  const bool isCompanionOrNpc = owner.isMine() || owner.getKind() == ACTOR_NPC;
  if (isBelow && isCompanionOrNpc && !liesOnPlayer(under) && !liesOnCompanion(under, owner.getId())) return true;
  // A label that covers the player belongs below, unless its owner is behind the player: there, it would cover the player even more.
  return liesOnPlayer(label.overHead) && !isBehindPlayer(owner);
}
static constexpr float slimmer = 16;  // by how many pixels a body is slimmer than its square, on each side
/// Whether a label would lie over the player's body, or over the player's own label above it.
bool SceneLabels::liesOnPlayer(Rect label) const {
  constexpr float ownLabel = nameHigh + barHigh;
  const auto* me = the<SceneController>().getMainPlayerSo();
  if (!me) return false;
  const Rect figure = seen.figureOf(*me);
  const Rect body{figure.x + slimmer, figure.y - ownLabel, figure.width - 2 * slimmer, figure.height + ownLabel};
  return !(label & body).isEmpty();
}
/// Whether a label would lie over the player's hero or pet, so that it seemed to be their name.
bool SceneLabels::liesOnCompanion(Rect label, i64 owner) const {
  return std::ranges::any_of(seen.actors, [&](const ActorSo* a) {
    return a->isMine() && a->getId() != owner && !(label & seen.figureOf(*a).grown(-slimmer)).isEmpty();
  });
}
bool SceneLabels::isBehindPlayer(const ActorSo& a) const {
  const auto* me = the<SceneController>().getMainPlayerSo();
  const float halfRow = float(seen.map->tileHeight) / 2;
  return me && seen.placeOf(a.getPosition()).y <= seen.placeOf(me->getPosition()).y - halfRow;
}

/// Draws the names of drops. They don't cover actors, and if there are many drops, only the better items have a name.
void SceneLabels::drawLootNames(Brush& brush) {
  constexpr float below = 17;
  constexpr size_t few = 8;
  constexpr i64 good = 3;
  const auto& drops = the<DropController>().getDrops();
  for (auto& [id, drop] : drops) {
    const Place at = seen.placeOf(drop.at);
    const i64 quality = getItemColor(drop.item_type);
    const bool hasName = loot.isLying(id) && (quality >= good || drops.size() <= few);
    const auto hides = [&](const ActorSo* a) { return !a->isDie() && seen.figureOf(*a).has(at.x, at.y + below + 10); };
    if (hasName && brush.sees(Rect{at.x, at.y}.grown(60)) && std::ranges::none_of(seen.actors, hides))
      names.writeOnGround(brush, getItemName(drop.item_type), SceneNames::colourOfItem(drop.item_type), {at.x, at.y + below});
  }
}
/// Draws a hopping arrow above the box, with an instruction.
void SceneLabels::drawBoxTips(Brush& brush, Rect box) {
  constexpr float side = 36, above = 28;
  const float middle = box.x + box.width / 2;
  const float hop = 8 * float(std::abs(std::sin(seen.time * 4)));
  const float top = box.y - above - side - hop;
  brush.sign(Skin::Sign::Arrow, Skin::gold, {middle - side / 2, top, side, side}, {.rotation = 90});
  names.write(brush, "点击开启", Skin::gold, {middle, top - 22});
}
