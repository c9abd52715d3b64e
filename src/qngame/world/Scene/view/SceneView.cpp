#include <cmath>
#include <ranges>

#include "core/path/findpath.h"
#include "core/path/mapconfigdata.h"
#include "core/run/game.h"
#include "core/ui/gamescene.h"
#include "core/ui/keyboard.h"
#include "core/ui/view.h"
#include "platform/art/ground.h"
#include "platform/draw/pictures.h"
#include "platform/widget/brush.h"
#include "platform/widget/screen.h"
#include "platform/widget/touches.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/HeadTitle.h"
#include "qngame/world/Scene/MapPictures.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Scene/view/MapGround.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"
#include "qngame/world/Task/taskController.h"

namespace {
constexpr Colour enemyRed = rgb(0xe8573f), friendGreen = rgb(0x8fdc6a), gatherBlue = rgb(0x7fd0e8);

Colour colourOf(const ActorVo& a) {
  constexpr Colour monsters[] = {Skin::paper, rgb(0x6fb4ff), rgb(0xffa050)};
  switch (a.getKind()) {
    case ACTOR_MONSTER: return monsters[std::clamp<i64>(a.getType(), 0, 2)];
    case ACTOR_NPC: return Skin::gold;
    case ACTOR_INTERACTIVE: return gatherBlue;
    default: return a.isMainPlayerType() || a.isMine() ? friendGreen : Skin::paper;
  }
}

/// Draws the map and all that is on it, keeps the player in the middle, and takes what a finger wants there.
class SceneView : public Owner {
 public:
  SceneView() {
    listen<&SceneView::onMap, &SceneView::onFrame, &SceneView::onHurt, &SceneView::onKilled, &SceneView::onDrop, &SceneView::onTouch,
           &SceneView::onKey>();
    auto& scene = the<GameScene>();
    scene.layer(GameScene::Ground).paint = [this](Brush& b) { drawMap(b); };
    scene.layer(GameScene::BackEffects).paint = [this](Brush& b) { drawGroundThings(b); };
    scene.layer(GameScene::Actors).paint = [this](Brush& b) { drawActors(b), drawNames(b); };
  }

 private:
  using Place = Brush::Place;
  /// On whole pixels of the screen, so that nothing trembles while the map moves below it.
  static Place onPixels(Place at) {
    const float scale = the<Screen>().getCanvas().getScale();
    return {std::round(at.x * scale) / scale, std::round(at.y * scale) / scale};
  }
  Place placeOf(MapPoint p) const {  // on the layers
    const auto at = map->flipped(p);
    return onPixels({float(at.x), float(at.y)});
  }

  void onMap(const Event::MapChange& e) {
    const auto* const former = std::exchange(map, &MapUtil::getMapConfigData(e.mapId));
    width = float(map->mapWidth * map->tileWidth), height = float(map->mapHeight * map->tileHeight);
    ground.emplace(*map, *getScene(e.mapId));
    following = false;
    names.forget(), struck.clear(), falls.clear(), rides.clear(), loot.clear();
    the<GameScene>().layer(GameScene::BackEffects).destroyChildren();
    the<ResourceLoader>().clearScene();
    if (!the<Pictures>().readAhead) return;  // all is there at once
    the<GameScene>().hold();
    arrivedAt = time;
    groundSeen = map == former ? time - posing : time;  // everybody there is drawn already
  }
  void onKey(const Event::DeveloperKey& e) {
    if (e.key == functionKey(1)) showsWalls = !showsWalls;
  }
  using Moments = std::unordered_map<i64, double>;  // by role
  void note(Moments& moments, i64 role, i64 by, double seen) const {
    std::erase_if(moments, [&](auto& moment) { return time - moment.second > seen; });
    moments[role] = time + the<SpellsUnderway>().strikesIn(by, role);
  }
  void onHurt(const Event::Hurt& e) {
    if (e.damage > 0) note(struck, e.role_id, e.attacker, flash);
  }
  void onKilled(const Event::Killed& e) {
    constexpr double longest = 5;  // and then it lies there
    note(falls, e.role_id, e.killer, longest);
  }
  void onDrop(const Event::DropAppeared& e) {
    std::erase_if(loot, [this](auto& known) { return time - known.second > jump; });
    double out = time;
    for (auto& [id, fall] : falls) out = std::max(out, fall);
    loot[e.drop] = out;
  }
  void onFrame(const Event::SceneFrame& e) {
    const auto me = the<SceneController>().getMainPlayerVo();
    if (!me) return;
    time += e.delta;
    noteRides();
    constexpr double patience = 1.2;
    if (arrivedAt && time - *arrivedAt > patience) showOn();
    makeRoomForPopup(e.delta);
    if (the<SceneController>().getMainPlayerIsMoving()) steppedAt = time;
    follow(placeOf(me->getPosition()));
    if (!the<ViewManager>().isFullScreenOpened()) somethingChanged();
    if (following && time >= followAgain) goTo({middle.x + finger.x, middle.y + finger.y});
  }

  /// Popups and offers come at the right, where the player may stand at the map's edge.
  void makeRoomForPopup(double delta) {
    constexpr float speed = 900;
    const float screen = the<GameScene>().getRoot().parent->width;
    float free = screen;
    for (auto* view : the<ViewManager>().getTopViews()) {
      const auto& row = view->getRow();
      if (!view->isShow() || row.isModal()) continue;
      if (row.isPopup()) free = std::min(free, view->root().getWorldRect().x);
      if (const auto* offer = row.comes == Comes::Beside ? view->root().find("tipNode") : nullptr)
        free = std::min(free, offer->getWorldRect().x);
    }
    const float way = speed * float(delta), wanted = leastAtRight + screen - free;
    atRight += std::clamp(wanted - atRight, -way, way);
  }
  /// Keeps the player in the middle. At the map's edge he leaves it, as far as no panel of the main screen would hide him.
  void follow(Place at) {
    constexpr float left = 380, top = 225, bottom = 100;
    const Widget& screen = *the<GameScene>().getRoot().parent;
    const auto within = [](float place, float seen, float size, float before, float after) {
      const float least = seen / 2 - before;
      return std::clamp(place, least, std::max(least, size + after - seen / 2));
    };
    middle = onPixels({within(at.x, screen.width, width, left, atRight), within(at.y, screen.height, height, top, bottom)});
    the<GameScene>().lookAt(middle.x, middle.y);
  }

  // ---- drawing ----

  void showOn() {
    if (std::exchange(arrivedAt, {})) the<GameScene>().showOn();
  }
  void drawMap(Brush& brush) {
    if (!ground || !ground->draw(brush)) groundSeen = time;
    if (time - groundSeen >= posing) showOn();
    for (auto& tile : the<MapPictures>().getTiles())
      if (brush.sees(tile.at)) brush.file(tile.name, tile.at);
  }
  void drawGroundThings(Brush& brush) {
    names.beginFrame();
    if (showsWalls) ground->drawWalls(brush, enemyRed.with(0.35));
    drawFires(brush);
    lookAround();
    drawAll(brush, Posture::Lying);
    drawFinds(brush, Turn::Under);
    the<SpellsUnderway>().draw(brush, SpellSide::Below, [this](Place to) { return !isAmongTrees(to); });
  }
  bool isAmongTrees(Place at) {
    constexpr float around = 130;  // as far as a spell bursts
    return ground->isHidden({at.x - around, at.y - around, 2 * around, 2 * around}, at.y - around);
  }
  void drawFires(Brush& brush) {
    for (auto& [id, cell] : the<SceneController>().getTraps()) {
      const Place at = placeOf(map->getPixelByGrid(cell));
      const Rect flames = brush.reachOf([&] { drawFire(brush, at, time + 0.37 * double(id % 9)); });
      if (!flames.isEmpty()) ground->hide(brush, flames, at.y);
    }
  }
  /// What a player looks for on the ground lies under the trees, and is seen through them in a second turn.
  enum class Turn { Under, Through };
  void drawFinds(Brush& brush, Turn turn) {
    if (!ground) return;
    drawDrops(brush, turn);
    drawRings(brush, turn);
  }
  template <class Draw> void lay(Brush& brush, Turn turn, Rect at, float foot, Draw draw) {
    constexpr double clear = 0.5, dim = 0.2;
    if (turn == Turn::Under) {
      draw(brush);
      ground->hide(brush, at, foot);
    } else if (ground->isHidden(at, foot)) {
      Brush through = brush.faded(ground->isBehindHouse(at, foot) ? dim : clear);
      draw(through);
    }
  }
  void layRing(Brush& brush, Turn turn, Place at, float side, Colour colour) {
    const Rect place{at.x - side / 2, at.y - side / 4, side, side / 2};
    lay(brush, turn, place, at.y, [&](Brush& b) { b.sign(Skin::Sign::Ring, colour, place); });
  }
  /// It jumps out once its owner is seen to fall, and lies there from 1 on.
  double fallOf(i64 drop) const {
    const auto out = loot.find(drop);
    return out == loot.end() ? 1 : (time - out->second) / jump;
  }
  void drawDrops(Brush& brush, Turn turn) {
    for (auto& [id, drop] : the<DropController>().getDrops()) {
      constexpr float side = 34;
      const auto at = placeOf(drop.at);
      const double age = fallOf(id);
      if (age < 0) continue;
      const float high = age < 1 ? 46 * float(std::sin(age * 3.14)) : 0;
      const Rect icon{at.x - side / 2, at.y - side / 2 - high, side, side};
      if (!brush.sees(icon.grown(60))) continue;
      const i64 quality = getItemColor(drop.item_type);
      constexpr i64 rare = 4;
      lay(brush, turn, icon, at.y, [&](Brush& b) {
        if (quality >= rare && age >= 1) b.beam(Color::COLOR_ITEM[quality].with(0.7), {at.x - 32, at.y - 130, 64, 146});
        b.picture(getItemIcon(drop.item_type), icon);
      });
    }
  }
  /// None is written over the player, and of a boss's spoils only the better ones.
  void drawDropNames(Brush& brush, Rect player) {
    constexpr float below = 17;
    constexpr size_t few = 8;
    constexpr i64 good = 3;
    const auto& drops = the<DropController>().getDrops();
    for (auto& [id, drop] : drops) {
      const auto at = placeOf(drop.at);
      const i64 quality = getItemColor(drop.item_type);
      const bool isTold = fallOf(id) >= 1 && (quality >= good || drops.size() <= few) && !player.has(at.x, at.y + below + 10);
      if (isTold && brush.sees(Rect{at.x, at.y}.grown(60)))
        names.writeOnGround(brush, getItemName(drop.item_type), Color::COLOR_ITEM[quality], {at.x, at.y + below});
    }
  }
  /// Under the player and whom he fights, and where he is sent.
  void drawRings(Brush& brush, Turn turn) {
    auto& scene = the<SceneController>();
    for (const auto& [a, colour] :
         {std::pair(scene.getActorSo(scene.getMainPlayerTargetId()), enemyRed), {scene.getMainPlayerSo(), friendGreen.with(0.6)}})
      if (a) layRing(brush, turn, placeOf(a->getPosition()), sideOf(*a) * (a->getRideState() ? 1.1f : 0.8f), colour);
    constexpr double seen = 0.5;
    if (const double age = time - tappedAt; age < seen) {  // where the finger sends the player
      const float side = 24 + 8 * float(std::round(4 * (1 - age / seen)));
      layRing(brush, turn, tapped, side, Skin::gold.with(1 - age / seen));
    }
  }
  void lookAround() {
    shown.clear();
    for (auto& a : the<SceneController>().getActors())
      if (!a->isHidden()) shown.push_back(a.get());
    std::ranges::stable_sort(shown, std::greater(), [](auto* a) { return std::pair(a->getPosition().y, !a->isMainPlayerType()); });
  }
  /// The player and his target are also seen through what stands before them, and his hero, his pets and what he gathers through trees.
  void drawActors(Brush& brush) {
    if (!ground) return;
    drawAll(brush, Posture::Upright);
    // Leaves over those behind them would cut squares out of a burst below.
    the<SpellsUnderway>().draw(brush, SpellSide::Below, [this](Place to) { return isAmongTrees(to); });
    drawFinds(brush, Turn::Through);
    const i64 target = the<SceneController>().getMainPlayerTargetId();
    for (auto* a : shown) {
      if (a->isMainPlayerType()) continue;
      const bool isSought = a->isMine() || a->getKind() == ACTOR_INTERACTIVE;
      const bool isLost = isSought && ground->isHidden(figureOf(*a), placeOf(a->getPosition()).y);
      if (a->getId() == target || isLost) drawThrough(brush, *a, 0.5);
    }
    for (auto* a : shown)  // after his target, which may stand before him
      if (a->isMainPlayerType()) drawThrough(brush, *a, 0.7);
  }
  /// Who has fallen lies below what he has lost.
  enum class Posture { Lying, Upright };
  void drawAll(Brush& brush, Posture posture) {
    if (!ground) return;
    for (auto* a : shown) {
      const bool isLying = a->isDie() && !a->isMainPlayerType() && !isAboutToFall(*a);
      if (isLying != (posture == Posture::Lying)) continue;
      const float foot = placeOf(a->getPosition()).y;
      const Rect seen = brush.reachOf([&] { drawActor(brush, *a); });
      if (a->isMonster() && !a->isDie() && !seen.isEmpty()) names.note(a->getBodyModelId(), (foot - seen.y) / (sideOf(*a) * footLine));
      if (!seen.isEmpty())
        ground->hide(brush, seen, foot);
      else if (a->isBoss() && brush.sees(figureOf(*a)))
        groundSeen = time;  // no land is shown without its boss
    }
  }
  void drawThrough(Brush& brush, const ActorSo& a, double share) {
    constexpr double walls = 0.15;  // dim more than leaves do
    Brush through = brush.faded(share - (ground->isBehindHouse(figureOf(a), placeOf(a.getPosition()).y) ? walls : 0));
    drawActor(through, a);
  }
  void drawActor(Brush& brush, const ActorSo& a) {
    const Rect at = figureOf(a);
    if (!brush.sees(at)) return;
    Brush figure = brush;
    const bool hops = actionOf(a) == Actions::Walk && !a.getRideState();
    figure.move(at.x, at.y - (hops ? 3 * std::abs(std::sin(float(time) * 11 + float(a.getId()))) : 0));
    if (a.getKind() == ACTOR_INTERACTIVE)
      drawThing(figure, a, at.width);
    else
      drawFigure(figure, a, at.width);
  }
  /// Who is struck flashes, and who hides can hardly be seen.
  void drawFigure(Brush& brush, const ActorSo& a, float side) const {
    Brush body = brush.faded(a.HavaStatuBit(STATUS_INVISIBLE) ? 0.4 : 1);
    drawChangingRide(body, a, side);
    const auto hit = struck.find(a.getId());
    if (hit == struck.end() || time < hit->second || time - hit->second > flash) return;
    Brush light = brush.asLight(1 - (time - hit->second) / flash);
    drawChangingRide(light, a, side);
  }
  /// Who mounts or gets off is seen to do so.
  void drawChangingRide(Brush& brush, const ActorSo& a, float side) const {
    ModelHow pose = poseOf(a);
    const auto ride = rides.find(a.getId());
    const double share = ride == rides.end() ? 1 : std::min(1.0, (time - ride->second.since) / mounting);
    Brush coming = brush.faded(share), going = brush.faded(1 - share);
    drawModel(coming, a.getBodyModelId(), side, pose);
    if (share == 1) return;
    pose.rideId = ride->second.former;
    drawModel(going, a.getBodyModelId(), side, pose);
  }
  void noteRides() {
    for (auto& a : the<SceneController>().getActors()) {
      auto& ride = rides.try_emplace(a->getId(), Ride{a->getRide()}).first->second;
      const double left = std::max(0., ride.since + mounting - time);  // who turns back halfway does so from there
      if (ride.now != a->getRide()) ride = {a->getRide(), ride.now, time - left};
    }
  }
  /// Most are herbs.
  static void drawThing(Brush& brush, const ActorSo& thing, float side) {
    const Rect at{0, 0, side, side};
    if (!brush.painting(standIn("thing", thing.getName().raw(), 0), at)) brush.made("herb", at, [side] { return drawHerb(int(side)); });
  }
  /// Of what somebody does. Those who only stand or walk don't do so in step.
  double ageOf(const ActorSo& a) const {
    const auto fall = falls.find(a.getId());
    if (a.isDie() && fall != falls.end() && time >= fall->second) return time - fall->second;
    return a.isAttState() ? a.getBlowAge() : time + 0.37 * double(a.getId() % 3);
  }
  /// What kills it is still on its way.
  bool isAboutToFall(const ActorSo& a) const {
    const auto fall = falls.find(a.getId());
    return fall != falls.end() && time < fall->second;
  }
  ModelHow poseOf(const ActorSo& a) const {
    return {.direction = a.getDirStateConst(),
            .action = isAboutToFall(a) ? Actions::Stand : actionOf(a),
            .age = ageOf(a),
            .weaponId = a.getWeaponModelId(),
            .wingId = the<SceneController>().areWingsHidden() ? 0 : a.getWingModelId(),
            .rideId = a.getRide(),
            .standsOut = a.isMainPlayerType()};
  }
  /// The monster that the main task sends the player to hunt; 0: none.
  static i64 getPrey() {
    const auto& tasks = the<taskController>();
    const i64 task = tasks.getMainTaskId();
    const auto wish = getTaskReqData(task);
    return wish.type == TASK_KILL && !tasks.getTaskIsFinish(task) ? wish.id : 0;
  }
  /// The player's own in front of all others, so that nobody loses himself in a crowd, then that of his target, and his enemies': others
  /// give way. Of ordinary monsters only those that are hurt, or wanted: nobody knows them by their looks.
  void drawNames(Brush& brush) {
    const i64 target = the<SceneController>().getMainPlayerTargetId(), prey = getPrey();
    const auto isPlain = [&](const ActorSo& a) { return a.isMonster() && a.getType() == 0 && a.getId() != target; };
    const auto* me = the<SceneController>().getMainPlayerSo();
    const Brush screen(the<Screen>().getCanvas(), the<Screen>().getRoot().getWorldRect());  // it may have more pixels than its design
    for (const Rect panel : panelsOnScreen()) names.hideUnder(brush.fromScreen(screen.toScreen(panel)));
    const std::string title = me ? the<HeadTitle>().getWords() : "";
    const Rect titled = title.empty() ? Rect() : placeOfTitle(*me, title);
    if (me) names.keepFree(labelOf(*me, nameOf(*me), true)), names.keepFree(titled), names.keepClear(figureOf(*me));
    drawDropNames(brush, me ? figureOf(*me) : Rect());
    auto named = shown;
    std::ranges::sort(named, {}, &ActorSo::getId);  // who has a place keeps it while they move about
    enum Claim { Target, Foe, Other, Claims };
    const auto claimOf = [&](const ActorSo& a) {
      return a.getId() == target ? Target : the<TargetController>().checkIsTargetCanAttack(a) ? Foe : Other;
    };
    std::vector<const ActorSo*> byClaim[Claims];
    for (auto* a : named)
      if (!isPlain(*a) && !a->isMainPlayerType() && a->getKind() != ACTOR_INTERACTIVE) byClaim[claimOf(*a)].push_back(a);
    for (auto& alike : byClaim)
      for (auto* a : alike) drawName(brush, *a, true);
    for (auto* a : named)
      if (a->getKind() == ACTOR_INTERACTIVE || (isPlain(*a) && (a->getHp() < a->getMaxHp() || a->getConfigID() == prey)))
        drawName(brush, *a, false);
    for (auto* a : shown)
      if (a->getKind() == ACTOR_INTERACTIVE && ask(Ask::hasBoxTips{a->getId()})) drawBoxTips(brush, figureOf(*a));
    if (me) {
      drawName(brush, *me, true);
      if (!title.empty()) names.write(brush, title, Skin::gold, {titled.x + titled.width / 2, titled.y});
    }
  }
  Rect placeOfTitle(const ActorSo& me, const std::string& title) const {
    const Place foot = placeOf(me.getPosition());
    const float wide = SceneNames::widthOf(title);
    return {foot.x - wide / 2, foot.y - the<HeadTitle>().getHeight(), wide, nameHigh};
  }
  /// An arrow that hops above it, and what to do.
  void drawBoxTips(Brush& brush, Rect box) {
    constexpr float side = 36, above = 28;
    const float middle = box.x + box.width / 2, hop = 8 * float(std::abs(std::sin(time * 4)));
    const float top = box.y - above - side - hop;
    brush.sign(Skin::Sign::Arrow, Skin::gold, {middle - side / 2, top, side, side}, {.rotation = 90});
    names.write(brush, "点击开启", Skin::gold, {middle, top - 22});
  }
  /// Its buttons and framed places.
  static std::vector<Rect> panelsOnScreen() {
    std::vector<Rect> found;
    const auto look = [&found](auto& self, const Widget& w, Rect seen) -> void {
      const Rect at = w.getWorldRect() & seen;
      if (!w.visible || at.isEmpty()) return;
      const bool onlyHears = w.kind == Widget::Kind::View && !w.framed;  // touches, as a fight's view does
      if (w.framed || (takesTouch(w) && !onlyHears)) return found.push_back(at);
      for (auto& child : w.children) self(self, *child, w.scrolling ? at : seen);
    };
    for (auto* view : the<ViewManager>().getTopViews())
      if (view->isShow()) look(look, view->root(), the<Screen>().getRoot().getWorldRect());
    return found;
  }
  bool liesOnPlayer(Rect name) const {
    const auto* me = the<SceneController>().getMainPlayerSo();
    if (!me) return false;
    const Rect figure = figureOf(*me), seen{figure.x + 16, figure.y - 31, figure.width - 32, figure.height + 31};
    return !(name & seen).isEmpty();
  }
  bool isBehindPlayer(const ActorVo& a) const {
    const auto* me = the<SceneController>().getMainPlayerSo();
    const float row = float(map->tileHeight) / 2;
    return me && placeOf(a.getPosition()).y <= placeOf(me->getPosition()).y - row;
  }
  static constexpr float barHigh = 9, nameHigh = 22, statusWide = 22;
  static float widthOfStatuses(const ActorSo& a) { return statusWide * float(a.getShownStatuses().size()); }
  /// Where somebody's name stands, and the bar of his life and his states, unless others are in the way.
  Rect labelOf(const ActorSo& a, const std::string& name, bool hasBar) const {
    constexpr float leastWide = 66;
    const Rect at = figureOf(a);
    const float wide = std::max(leastWide, SceneNames::widthOf(name) + 4), high = nameHigh + (hasBar ? barHigh : 0);
    const float bottom = placeOf(a.getPosition()).y - heightOf(a) - 4;
    return {at.x + (at.width - wide) / 2, bottom - high, wide + widthOfStatuses(a), high};
  }
  /// Over his head, or below his feet where it would lie on the player; that of his target always where it can be read.
  void drawName(Brush& brush, const ActorSo& a, bool important) {
    const Rect at = figureOf(a);
    if (!brush.sees(at) || a.isDie()) return;
    const bool hasBar = a.getMaxHp() > 0 && (a.getHp() < a.getMaxHp() || important);
    const std::string name = nameOf(a);
    const Rect over = labelOf(a, name, hasBar);
    if (a.isMainPlayerType()) return drawLabel(brush, a, name, over, hasBar);
    const bool isTarget = a.getId() == the<SceneController>().getMainPlayerTargetId();
    const Rect under{over.x, at.bottom(), over.width, over.height};
    const bool isBehind = isBehindPlayer(a), isBelow = names.isBelow(a.getId(), !isBehind && liesOnPlayer(over), time);
    const Rect home = isBelow && !(isBehind && liesOnPlayer(under)) ? under : over;
    const auto [off, light] = names.settle(a.getId(), over, isTarget ? names.besidePanels(home, middle) : home, isTarget, time);
    Brush faded = brush.faded(light);
    const Rect place{over.x + off.x, over.y + off.y, over.width, over.height};
    if (light > 0) drawLabel(faded, a, name, place, hasBar);
    if (light > 0 && (isTarget || a.isMine())) names.keepClear(place);
  }
  void drawLabel(Brush& brush, const ActorSo& a, const std::string& name, Rect at, bool hasBar) {
    const float middle = at.x + (at.width - widthOfStatuses(a)) / 2;
    drawStatuses(brush, a, {middle + 36, at.bottom() - 12});
    if (hasBar) drawLife(brush, a, {middle, at.bottom()});
    names.write(brush, name, colourOf(a), {middle, at.y});
  }
  static void drawLife(Brush& brush, const ActorSo& a, Place bottom) {
    constexpr float wide = 60, tall = 6;
    const float share = float(std::min(1.0, double(a.getHp()) / double(a.getMaxHp())));
    const Rect bar{bottom.x - wide / 2, bottom.y - tall, wide, tall};
    brush.fill(bar.grown(1), Skin::ink.with(0.8));
    brush.fill({bar.x, bar.y, wide * share, tall}, the<TargetController>().checkIsTargetCanAttack(a) ? enemyRed : friendGreen);
  }
  /// Poison, a shield and the like, in a row.
  static void drawStatuses(Brush& brush, const ActorSo& a, Place at) {
    constexpr float side = statusWide - 2;
    for (i64 status : a.getShownStatuses()) {
      brush.picture(std::string(getStatusData(status)->icon), {at.x, at.y, side, side});
      at.x += statusWide;
    }
  }
  /// The lord of the dragon city is known as such, a member by his level, and bosses by what makes them worth a fight: more prizes for the
  /// first victory, a goal of the lord road.
  static std::string nameOf(const ActorSo& a) {
    std::string name = a.getName().toText();
    if ((a.isPlayerType() || a.isMirror()) && ask(Ask::isActivityRange{a.getId()})) return "神秘人";
    if (a.isPlayerType()) {
      const i64 member = a.getId() == the<MainPlayData>().playerId ? freeVipLevel(myself()) : 0;
      if (member) name = text("[福利VIP%s]%s", member, name);
      return ask(Ask::isLCHZ{a.getId()}) ? "[城主]" + name : name;
    }
    if (!a.isBoss() && !a.isJinyin()) return name;
    if (ask(Ask::hasFirstDrop{a.getId()})) name = "[首爆]" + name;
    if (ask(Ask::checkIsTargetMonster{a.getConfigID()})) name = "[目标]" + name;
    return name;
  }
  Rect figureOf(const ActorVo& a) const {
    const float side = sideOf(a);
    const auto foot = placeOf(a.getPosition());
    return {foot.x - side / 2, foot.y - side * footLine, side, side};
  }
  /// Between two ways the player doesn't stop for the moment in which he is told the next one.
  Actions actionOf(const ActorSo& a) const {
    constexpr double moment = 0.08;
    if (a.isMainPlayerType() && a.getStatesConsts() == States::Idle && time - steppedAt < moment) return Actions::Walk;
    switch (a.getStatesConsts()) {
      case States::Move: return Actions::Walk;
      case States::Attack: return Actions::Attack;
      case States::Dead: return Actions::Die;
      default: return Actions::Stand;
    }
  }

  // ---- touches ----

  void onTouch(const Event::TouchEvent& e) {
    if (!map) return;
    finger = {e.x - middle.x, e.y - middle.y};
    if (e.phase == Touch::Began) {
      ask(Ask::setAIState{AI_STATA_NONE});
      following = !touchActor({e.x, e.y});
      if (!following) return;
      tapped = {e.x, e.y};
      tappedAt = time;
      goTo(tapped);
    } else if (e.phase != Touch::Moved) {
      following = false;
    }
  }
  /// The player walks on to the finger as long as it stays down.
  void goTo(Place at) {
    constexpr double pause = 0.4;
    followAgain = time + pause;
    the<SceneController>().mainPlayerMoveTo(0, besideNpc(map->flipped({at.x, at.y})));
  }
  /// The player doesn't come to stand upon an NPC, or right before or behind him, where one would hide the other.
  MapPoint besideNpc(MapPoint wanted) const {
    const auto& scene = the<SceneController>();
    const auto at = the<FindPath>().findNearestVilidPoint(wanted).value_or(wanted);
    const MapCell to = map->getGridByPixel(at);
    const auto npcs = scene.getActors(ACTOR_NPC);
    const auto isCrowded = [&](MapCell cell) {
      return std::ranges::any_of(npcs,
                                 [cell](auto* npc) { return npc->getGridPos().x == cell.x && cellsBetween(npc->getGridPos(), cell) <= 1; });
    };
    if (!isCrowded(to)) return at;
    const bool fromLeft = scene.getMainPlayerPosition().x < at.x;
    for (const auto side : {fromLeft ? DIRECTION_LEFT : DIRECTION_RIGHT, fromLeft ? DIRECTION_RIGHT : DIRECTION_LEFT})
      if (const auto beside = cellBeside(to, side); map->isTileCanWalk(beside.x, beside.y) && !isCrowded(beside))
        return map->getPixelByGrid(beside);
    return at;
  }
  bool touchActor(Place at) {
    lookAround();
    for (auto* a : std::views::reverse(shown)) {
      if (!figureOf(*a).has(at.x, at.y) || a->isMainPlayerType() || a->isMine() || a->isDie()) continue;
      auto& scene = the<SceneController>();
      if (a->getKind() == ACTOR_NPC)
        scene.playerGotoNpc(0, a->getConfigID(), a->getPosition());
      else if (a->getKind() == ACTOR_INTERACTIVE)
        scene.mainPlayerMoveTo(
            0, a->getPosition(), [id = a->getId()](bool) { send<c2s::active_mapinteractive>(id, i64(0)); }, a->getRange());
      else
        fight(a->getId());
      return true;
    }
    return false;
  }

  static void fight(i64 id) {
    the<SceneController>().setMainPlayerTargetId(id);
    if (the<TargetController>().checkIsTargetIdCanAttack(id)) ask(Ask::setAIState{.state = AI_STATA_KILLLTARGET, .targetId = id});
  }

  const MapConfigData* map = nullptr;
  std::optional<MapGround> ground;
  float width = 0, height = 0;
  std::vector<const ActorSo*> shown;  // in view, the farther first; good until anything else happens
  SceneNames& names = the<SceneNames>();
  static constexpr float footLine = 0.93f;
  static constexpr double flash = 0.16, jump = 0.4, mounting = 0.25;  // seconds
  static constexpr double posing = 0.2;                               // who stands on a new map is drawn meanwhile, and comes with the land
  Moments struck, falls, loot;
  struct Ride {
    i64 now, former = 0;
    double since = -1;
  };
  std::unordered_map<i64, Ride> rides;  // by role
  static constexpr float leastAtRight = 60;
  float atRight = leastAtRight;  // so much is seen beyond the map
  double time = 0, followAgain = 0, tappedAt = -1, steppedAt = -1;
  std::optional<double> arrivedAt;  // on a map that is still being drawn
  double groundSeen = 0;            // since then the ground in sight is whole
  bool following = false, showsWalls = false;
  Place middle{}, finger{};  // of the screen; from there to the finger
  Place tapped{};
};
const Service<SceneView> service{Life::Game, 150};
}  // namespace
