#include "core/data/settings.h"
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
    const auto* const former = std::exchange(seen.map, &MapUtil::getMapConfigData(e.mapId));
    ground.emplace(*seen.map, *getScene(e.mapId));
    the<SceneNames>().forget();
    figures.forget();
    loot.forget();
    touches.letGo();
    the<GameScene>().layer(GameScene::BackEffects).destroyChildren();
    the<ResourceLoader>().clearScene();
    if (!the<Pictures>().worksInBackground) return;  // all pictures are there at once
    the<GameScene>().hold();                         // the last picture covers the new map until uncoverNewMap()
    arrivedAt = seen.time;
    const bool areActorsDrawn = seen.map == former;  // on the same map again, or one with the same ground
    lastIncomplete = areActorsDrawn ? std::nullopt : std::optional(seen.time);
  }
  bool isPlayerBehindHouse(const Ask::isBehindHouse&) {
    const auto* me = the<SceneController>().getMainPlayerSo();
    if (!me || !ground) return false;
    const Rect all = seen.figureOf(*me);
    const Rect chest{all.x + 0.4f * all.width, all.y + 0.4f * all.height, 0.2f * all.width, 0.2f * all.height};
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
    if (arrivedAt && seen.time - *arrivedAt > patience) uncoverNewMap();
    adaptToPopups(e.delta);
    lookAt(seen.placeOf(me->getPosition()));
    if (!the<ViewManager>().isFullScreenOpened()) somethingChanged();  // while the map is seen, each frame is drawn anew
    touches.follow();
  }

  /// Moves the map aside for popups and offers, as these come at the right, where the player may stand at the map's edge. Popups that still
  /// cover the fight become transparent.
  void adaptToPopups(double delta) {
    const float screen = the<GameScene>().getRoot().parent->width;
    float popupEdge = screen;  // the left edge of the leftmost popup or offer
    for (auto* view : the<ViewManager>().getTopViews()) {
      const auto& row = view->getRow();
      if (!view->isShow() || row.isModal()) continue;
      if (row.isPopup()) {
        popupEdge = std::min(popupEdge, view->root().getWorldRect().x);
        showFightThrough(view->root(), delta);
      }
      if (const auto* offer = row.comes == Comes::Beside ? view->root().find("tipNode") : nullptr)
        popupEdge = std::min(popupEdge, offer->getWorldRect().x);
    }
    constexpr float speed = 900;  // pixels a second
    const float goal = leastBeyondRight + screen - popupEdge;
    const float farthest = speed * float(delta);
    beyondRight += within(goal - beyondRight, -farthest, farthest);
  }
  /// Makes a popup that covers the player's target transparent, without a flicker between two targets.
  void showFightThrough(Widget& popup, double delta) {
    constexpr float clear = 0.72f, fading = 4, returning = 2;  // fading, returning: changes of the opacity in a second
    constexpr double patience = 1;
    float speed = 0;
    if (coversTarget(popup)) {
      coveredAt = seen.time;
      speed = -fading;
    } else if (seen.time - coveredAt > patience) {
      speed = returning;
    }
    popup.opacity = within(popup.opacity + speed * float(delta), clear, 1.f);
  }
  /// Whether the popup covers the player's target or its name, while the player watches the fight.
  bool coversTarget(const Widget& popup) const {
    constexpr float name = 35;
    auto& scene = the<SceneController>();
    const auto* target = scene.getActorSo(scene.getMainPlayerTargetId());
    if (!target || target->isDie() || the<ViewManager>().isWindowOpen()) return false;
    const Rect map = the<GameScene>().layer(GameScene::Actors).getWorldRect();
    const Rect figure = seen.figureOf(*target);
    const Rect shown{map.x + figure.x, map.y + figure.y - name, figure.width, figure.height + name};
    return !(shown & popup.getWorldRect()).isEmpty();
  }
  /// Keeps the player in the middle. At the map's edge, the player comes nearer to the edge of the screen, but never behind a panel.
  void lookAt(Place player) {
    // How many pixels may be seen beyond the map's edges, where panels cover the screen. At the right, it depends on popups: beyondRight.
    constexpr float beyondLeft = 380, beyondTop = 225, beyondBottom = 100;
    const Widget& screen = *the<GameScene>().getRoot().parent;
    const auto& map = *seen.map;
    const float width = float(map.mapWidth * map.tileWidth);
    const float height = float(map.mapHeight * map.tileHeight);
    // along one axis: the middle of the screen, so that at most `before` and `after` pixels are seen beyond the map's two edges
    const auto middleOf = [](float place, float shown, float size, float before, float after) {
      const float least = shown / 2 - before;
      return within(place, least, std::max(least, size + after - shown / 2));
    };
    seen.middle = onPixels({middleOf(player.x, screen.width, width, beyondLeft, beyondRight),
                            middleOf(player.y, screen.height, height, beyondTop, beyondBottom)});
    the<GameScene>().lookAt(seen.middle.x, seen.middle.y);
  }

  // ---- the ground ----

  /// Lets the last picture of the former map fade, which has covered the new one.
  void uncoverNewMap() {
    if (!arrivedAt) return;  // it is uncovered already
    arrivedAt.reset();
    the<GameScene>().letGo();
  }
  void drawMap(Brush& brush) {
    if (!ground) return;
    const bool isComplete = ground->draw(brush);
    if (!isComplete) lastIncomplete = seen.time;
    const bool haveActorsHadTime = !lastIncomplete || seen.time - *lastIncomplete >= timeForActors;
    if (haveActorsHadTime) uncoverNewMap();
    for (auto& tile : the<MapPictures>().getTiles())
      if (brush.sees(tile.at)) brush.drawFile(tile.name, tile.at);
  }
  /// Begins the frame of the scene, and draws what lies on the ground.
  void drawGroundThings(Brush& brush) {
    if (!ground) return;
    the<SceneNames>().beginFrame();
    if (showsWalls) ground->drawWalls(brush, enemyRed.with(0.35));
    seen.lookAround();
    seen.beasts.clear();  // drawFigure() fills it again
    drawFigures(brush, Posture::Lying);
    drawFires(brush);
    drawLootAndRings({brush, *ground, Turn::Under});
    const auto isInTheOpen = [this](Place to) { return !isAmongTrees(to); };
    the<SpellsUnderway>().draw(brush, SpellSide::Below, isInTheOpen);  // drawUpright() draws those among trees
  }
  void drawFires(Brush& brush) {
    for (auto& [id, cell] : the<SceneController>().getTraps()) {
      const Place at = seen.placeOf(seen.map->getPixelByGrid(cell));
      const double age = seen.time + 0.37 * double(id % 9);  // so that neighbouring fires don't flicker in step
      const Rect flames = brush.drawAndMeasure([&] { drawFire(brush, at, age); });
      if (!flames.isEmpty()) ground->drawInFrontOf(brush, flames, at.y);
    }
  }
  void drawLootAndRings(const GroundBrush& brush) {
    loot.draw(brush);
    drawRings(brush);
    touches.draw(brush);
  }
  /// How clearly the ring of the player's target is drawn. It fades in, since it would flicker below monsters that fall to the first blow.
  double targetLight() {
    constexpr double coming = 0.2;  // seconds
    const i64 now = the<SceneController>().getMainPlayerTargetId();
    const bool isNew = target.id != now;
    if (isNew) target.since = target.drawnAt;  // it has become the target at some time since the last drawing
    target.id = now;
    target.drawnAt = seen.time;
    return std::min(1.0, (seen.time - target.since) / coming);
  }
  /// Draws rings below the player and their target.
  void drawRings(const GroundBrush& brush) {
    auto& scene = the<SceneController>();
    const auto drawRing = [&](const ActorSo* a, Colour colour) {
      if (!a) return;
      constexpr float onFoot = 0.8f, mounted = 1.1f;  // the ring's width, as a share of the figure's
      brush.layRing(seen.placeOf(a->getPosition()), sideOf(*a) * (a->getRideState() ? mounted : onFoot), colour);
    };
    drawRing(scene.getActorSo(scene.getMainPlayerTargetId()), enemyRed.with(targetLight()));
    drawRing(scene.getMainPlayerSo(), friendGreen.with(0.6));
  }
  bool isAmongTrees(Place at) {
    constexpr float around = 130;  // pixels around a spell in which it can burst
    const Rect burst{at.x - around, at.y - around, 2 * around, 2 * around};
    return ground->isHidden(burst, burst.y);  // trees behind the spell count, too
  }

  // ---- actors ----

  void drawUpright(Brush& brush) {
    if (!ground) return;
    drawFigures(brush, Posture::Upright);
    // Spells among trees come after the figures: where a tree hides an actor, a rectangle of the tree is drawn again over that actor, and
    // would cover a part of the spell.
    the<SpellsUnderway>().draw(brush, SpellSide::Below, [this](Place to) { return isAmongTrees(to); });
    drawLootAndRings({brush, *ground, Turn::Through});  // once more, faintly, over the trees that hide them
    drawHidden(brush);
    if (the<Config>().showSoCenterPoint) drawCentres(brush);
  }
  void drawCentres(Brush& brush) {
    constexpr float size = 6;
    for (auto* a : seen.actors) {
      const Rect figure = seen.figureOf(*a);
      brush.fill({figure.x + (figure.width - size) / 2, figure.y + (figure.height - size) / 2, size, size}, Color::RED);
    }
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
    const Rect drawn = brush.drawAndMeasure([&] { figures.draw(brush, a); });
    if (drawn.isEmpty()) {
      const bool isBossWithoutPicture = a.isBoss() && brush.sees(seen.figureOf(a));
      if (isBossWithoutPicture) lastIncomplete = seen.time;  // a new map isn't shown without its bosses
      return;
    }
    if (a.isMonster()) seen.beasts.push_back({a.getId(), drawn});
    noteHeight(a, foot - drawn.y);
    ground->drawInFrontOf(brush, drawn, foot);
  }
  /// Notes how high a monster or an NPC reaches above its feet, so that its name stands right above it.
  static void noteHeight(const ActorSo& a, float height) {
    const bool hasNameAbove = a.isMonster() || a.getKind() == ACTOR_NPC;
    const bool stands = !a.isDie() && !a.isAttState();  // a blow reaches higher than the standing figure
    if (hasNameAbove && stands) the<SceneNames>().noteHeightInSquare(a.getBodyModelId(), height / (sideOf(a) * footLine));
  }
  /// Draws actors once more, faintly, over trees and houses that hide them: the player, the player's target, and all others except monsters
  /// and the dead.
  void drawHidden(Brush& brush) {
    const double light = targetLight();
    for (auto* a : seen.actors) {
      if (a->isMainPlayerType()) continue;
      const bool isSought = !a->isMonster() && !a->isDie();  // players look for these actors, since trees don't hide their names
      const bool isSoughtBehindTrees = isSought && ground->isHidden(seen.figureOf(*a), seen.placeOf(a->getPosition()).y);
      const bool isSummon = a->getKind() == ACTOR_SUMMON;  // summons are large and pale, and would seem to stand on the treetops
      const double share = isSummon ? 0.25 : 0.5;
      if (isSoughtBehindTrees)
        drawThrough(brush, *a, share);
      else if (a->getId() == target.id)
        drawThrough(brush, *a, share * light);
    }
    for (auto* a : seen.actors)  // last, so that a target in front of the player doesn't cover them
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
    double since = 0, drawnAt = 0;  // since when it has been the target, and when its ring was last drawn
  } target;                         // the player's target
  SceneFigures figures{seen};
  SceneLoot loot{seen, figures};
  SceneLabels labels{seen, figures, loot};
  SceneTouches touches{seen};
  static constexpr double timeForActors = 0.2;  // seconds in which the actors of a new map are drawn, so that they appear with it
  static constexpr float leastBeyondRight = 60;
  float beyondRight = leastBeyondRight;  // how many pixels may be seen beyond the map's right edge: more while popups cover it
  double coveredAt = 0;                  // when a popup last covered the player's target
  std::optional<double> arrivedAt;       // when the player came to a map that is still being drawn
  std::optional<double> lastIncomplete;  // when the actors, a piece of the visible ground, or a visible boss last had no picture yet
  bool showsWalls = false;
};
const Service<SceneView> service{Life::Game, 150};
}  // namespace
