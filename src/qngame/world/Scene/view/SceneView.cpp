#include "core/run/game.h"
#include "core/ui/gamescene.h"
#include "core/ui/keyboard.h"
#include "core/ui/view.h"
#include "platform/draw/pictures.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/MapPictures.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/MapGround.h"
#include "qngame/world/Scene/view/SceneLabels.h"
#include "qngame/world/Scene/view/SceneTouches.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

namespace {
/// Draws the map and everything on it, layer by layer, and keeps the player in the middle.
class SceneView : public Owner {
 public:
  SceneView() {
    listen<&SceneView::onMap, &SceneView::onFrame, &SceneView::onKey>();
    replies<&SceneView::isPlayerBehindHouse>(this);
    auto& scene = the<GameScene>();
    scene.layer(GameScene::Ground).paint = [this](Brush& b) { drawMap(b); };
    scene.layer(GameScene::BackEffects).paint = [this](Brush& b) { drawGroundThings(b); };
    scene.layer(GameScene::Actors).paint = [this](Brush& b) {
      drawUpright(b);
      labels.draw(b);
    };
  }

 private:
  using Place = Brush::Place;
  using Turn = GroundBrush::Turn;

  void onMap(const Event::MapChange& e) {
    const auto* const former = std::exchange(seen.document, &MapUtil::getMapConfigData(e.mapId));
    ground.emplace(*seen.document, *getScene(e.mapId));
    the<SceneNames>().forget();
    figures.forget();
    loot.forget();
    touches.letGo();
    the<GameScene>().layer(GameScene::BackEffects).destroyChildren();
    the<ResourceLoader>().clearScene();
    if (!the<Pictures>().readAhead) return;  // if pictures aren't loaded in advance, all of them are there at once
    the<GameScene>().hold();
    arrivedAt = seen.time;
    groundSeen = seen.document == former ? seen.time - posing : seen.time;  // on the same map, the actors are drawn already
  }
  bool isPlayerBehindHouse(const Ask::isBehindHouse&) {
    const auto* me = the<SceneController>().getMainPlayerSo();
    if (!me || !ground) return false;
    const Rect all = seen.figureOf(*me), chest{all.x + 0.4f * all.width, all.y + 0.4f * all.height, 0.2f * all.width, 0.2f * all.height};
    return ground->isBehindHouse(chest, seen.placeOf(me->getPosition()).y);
  }
  void onKey(const Event::DeveloperKey& e) {
    if (e.key == functionKey(1)) showsWalls = !showsWalls;
  }
  void onFrame(const Event::SceneFrame& e) {
    const auto me = the<SceneController>().getMainPlayerVo();
    if (!me) return;
    seen.time += e.delta;
    figures.noteMoves();
    constexpr double patience = 1.2;
    if (arrivedAt && seen.time - *arrivedAt > patience) showOn();
    makeRoomForPopup(e.delta);
    lookAt(seen.placeOf(me->getPosition()));
    if (!the<ViewManager>().isFullScreenOpened()) somethingChanged();
    touches.follow();
  }

  /// Moves the map aside for popups and offers. These come at the right, where the player may stand at the map's edge.
  void makeRoomForPopup(double delta) {
    constexpr float speed = 900;
    const float screen = the<GameScene>().getRoot().parent->width;
    float free = screen;
    for (auto* view : the<ViewManager>().getTopViews()) {
      const auto& row = view->getRow();
      if (!view->isShow() || row.isModal()) continue;
      if (row.isPopup()) {
        free = std::min(free, view->root().getWorldRect().x);
        showFightThrough(view->root(), delta);
      }
      if (const auto* offer = row.comes == Comes::Beside ? view->root().find("tipNode") : nullptr)
        free = std::min(free, offer->getWorldRect().x);
    }
    const float way = speed * float(delta), wanted = leastAtRight + screen - free;
    atRight += std::clamp(wanted - atRight, -way, way);
  }
  /// Makes a popup that covers the player's target transparent, without a flicker between two targets.
  void showFightThrough(Widget& popup, double delta) {
    constexpr float clear = 0.72f, fading = 4, returning = 2, name = 35;
    constexpr double patience = 1;
    auto& scene = the<SceneController>();
    const auto* target = scene.getActorSo(scene.getMainPlayerTargetId());
    bool covers = false;
    if (target && !target->isDie() && !the<ViewManager>().isReading()) {
      const Rect map = the<GameScene>().layer(GameScene::Actors).getWorldRect(), figure = seen.figureOf(*target);
      covers = !(Rect{map.x + figure.x, map.y + figure.y - name, figure.width, figure.height + name} & popup.getWorldRect()).isEmpty();
    }
    if (covers) coveredAt = seen.time;
    const float speed = covers ? -fading : seen.time - coveredAt > patience ? returning : 0;
    popup.opacity = std::clamp(popup.opacity + speed * float(delta), clear, 1.f);
  }
  /// Keeps the player in the middle. At the map's edge, the player comes nearer to the edge of the screen, but never behind a panel.
  void lookAt(Place player) {
    constexpr float left = 380, top = 225, bottom = 100;
    const Widget& screen = *the<GameScene>().getRoot().parent;
    const auto& map = *seen.document;
    const float width = float(map.mapWidth * map.tileWidth), height = float(map.mapHeight * map.tileHeight);
    const auto within = [](float place, float shown, float size, float before, float after) {
      const float least = shown / 2 - before;
      return std::clamp(place, least, std::max(least, size + after - shown / 2));
    };
    seen.middle = onPixels({within(player.x, screen.width, width, left, atRight), within(player.y, screen.height, height, top, bottom)});
    the<GameScene>().lookAt(seen.middle.x, seen.middle.y);
  }

  // ---- the ground ----

  void showOn() {
    if (std::exchange(arrivedAt, {})) the<GameScene>().showOn();
  }
  void drawMap(Brush& brush) {
    if (!ground) return;
    if (!ground->draw(brush)) groundSeen = seen.time;
    if (seen.time - groundSeen >= posing) showOn();
    for (auto& tile : the<MapPictures>().getTiles())
      if (brush.sees(tile.at)) brush.file(tile.name, tile.at);
  }
  void drawGroundThings(Brush& brush) {
    if (!ground) return;
    the<SceneNames>().beginFrame();
    if (showsWalls) ground->drawWalls(brush, enemyRed.with(0.35));
    seen.lookAround();
    seen.beasts.clear();
    drawFigures(brush, Posture::Lying);
    drawFires(brush);
    drawFinds({brush, *ground, Turn::Under});
    the<SpellsUnderway>().draw(brush, SpellSide::Below, [this](Place to) { return !isAmongTrees(to); });
  }
  void drawFires(Brush& brush) {
    for (auto& [id, cell] : the<SceneController>().getTraps()) {
      const Place at = seen.placeOf(seen.document->getPixelByGrid(cell));
      const Rect flames = brush.reachOf([&] { drawFire(brush, at, seen.time + 0.37 * double(id % 9)); });
      if (!flames.isEmpty()) ground->hide(brush, flames, at.y);
    }
  }
  void drawFinds(const GroundBrush& brush) {
    loot.draw(brush);
    drawRings(brush);
    touches.draw(brush);
  }
  /// How clearly the ring of the player's target is drawn. It fades in, since it would flicker below monsters that fall to the first blow.
  double targetLight() {
    constexpr double coming = 0.2;  // seconds
    const i64 now = the<SceneController>().getMainPlayerTargetId();
    const double before = std::exchange(target.seen, seen.time);
    if (std::exchange(target.id, now) != now) target.since = before;
    return std::min(1.0, (seen.time - target.since) / coming);
  }
  /// Draws rings below the player and their target.
  void drawRings(const GroundBrush& brush) {
    auto& scene = the<SceneController>();
    for (const auto& [a, colour] : {std::pair(scene.getActorSo(scene.getMainPlayerTargetId()), enemyRed.with(targetLight())),
                                    {scene.getMainPlayerSo(), friendGreen.with(0.6)}})
      if (a) brush.layRing(seen.placeOf(a->getPosition()), sideOf(*a) * (a->getRideState() ? 1.1f : 0.8f), colour);
  }
  bool isAmongTrees(Place at) {
    constexpr float around = 130;  // pixels around a spell in which it can burst
    return ground->isHidden({at.x - around, at.y - around, 2 * around, 2 * around}, at.y - around);
  }

  // ---- actors ----

  void drawUpright(Brush& brush) {
    if (!ground) return;
    drawFigures(brush, Posture::Upright);
    // Spells among trees are drawn last. Otherwise the leaves that cover actors behind them would cut squares out of the spells.
    the<SpellsUnderway>().draw(brush, SpellSide::Below, [this](Place to) { return isAmongTrees(to); });
    drawFinds({brush, *ground, Turn::Through});
    drawHidden(brush);
  }
  /// The order of actors: the dead are drawn first, so that their loot lies on them.
  enum class Posture { Lying, Upright };
  void drawFigures(Brush& brush, Posture posture) {
    if (posture == Posture::Lying)
      for (auto& [id, body] : figures.getBodies())
        if (figures.isFading(body.who)) drawFigure(brush, body.who);
    for (auto* a : seen.actors)
      if (figures.isLying(*a) == (posture == Posture::Lying)) drawFigure(brush, *a);
  }
  void drawFigure(Brush& brush, const ActorSo& a) {
    const float foot = seen.placeOf(a.getPosition()).y;
    const Rect drawn = brush.reachOf([&] { figures.draw(brush, a); });
    if (a.isMonster() && !drawn.isEmpty()) seen.beasts.push_back({a.getId(), drawn});
    // Not during a blow, which reaches higher than the standing figure.
    if ((a.isMonster() || a.getKind() == ACTOR_NPC) && !a.isDie() && !a.isAttState() && !drawn.isEmpty())
      the<SceneNames>().noteFilled(a.getBodyModelId(), (foot - drawn.y) / (sideOf(a) * footLine));
    if (!drawn.isEmpty())
      ground->hide(brush, drawn, foot);
    else if (a.isBoss() && brush.sees(seen.figureOf(a)))
      groundSeen = seen.time;  // so that the map isn't shown without its boss
  }
  /// Draws actors once more, faintly, over trees and houses that hide them: the player and their target over both; other people, and things
  /// to gather, over trees only.
  void drawHidden(Brush& brush) {
    const double light = targetLight();
    for (auto* a : seen.actors) {
      if (a->isMainPlayerType()) continue;
      const bool isSought = !a->isMonster() && !a->isDie();  // players look for these actors, whose names are always written
      const bool isLost = isSought && ground->isHidden(seen.figureOf(*a), seen.placeOf(a->getPosition()).y);
      const bool isBeast = a->getKind() == ACTOR_SUMMON;  // summons are large and pale, and would seem to stand on the treetops
      if (a->getId() == target.id || isLost) drawThrough(brush, *a, (isBeast ? 0.25 : 0.5) * (isLost ? 1 : light));
    }
    for (auto* a : seen.actors)  // after the target, since the target may stand before the player
      if (a->isMainPlayerType()) drawThrough(brush, *a, 0.7);
  }
  void drawThrough(Brush& brush, const ActorSo& a, double share) {
    constexpr double walls = 0.15;  // how much fainter people are behind houses than behind leaves
    const bool isBehindHouse = ground->isBehindHouse(seen.figureOf(a), seen.placeOf(a.getPosition()).y);
    Brush through = brush.faded(std::max(0., share - (isBehindHouse ? walls : 0)));
    figures.draw(through, a);
  }

  SeenMap seen;
  std::optional<MapGround> ground;
  struct {
    i64 id = 0;
    double since = 0, seen = 0;
  } target;  // the player's target
  SceneFigures figures{seen};
  SceneLoot loot{seen, figures};
  SceneLabels labels{seen, figures, loot};
  SceneTouches touches{seen};
  static constexpr double posing = 0.2;  // seconds in which the actors on a new map are drawn, so that they appear together with the map
  static constexpr float leastAtRight = 60;
  float atRight = leastAtRight;     // how many pixels are shown beyond the map's right edge
  double coveredAt = 0;             // when an offer last covered the player's target
  std::optional<double> arrivedAt;  // when the player came to a map that is still being drawn
  double groundSeen = 0;            // the time since which all visible ground has been drawn
  bool showsWalls = false;
};
const Service<SceneView> service{Life::Game, 150};
}  // namespace
