#include "core/ui/gamescene.h"

#include <cmath>
#include <limits>

#include "platform/draw/canvas.h"
#include "platform/os/clock.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/brush.h"
#include "platform/widget/screen.h"

static const Service<GameScene> service{Life::Game, 60};

constexpr int behindAllViews = -1000, inFrontOfAllViews = 1000;

static Widget& addLayer(Widget& parent, std::string name) {
  return parent.add(std::make_unique<Widget>(Widget::Kind::Panel, std::move(name)));
}
GameScene::GameScene()
    : root(addLayer(the<Screen>().getRoot(), "sceneRootLayer")),
      sceneLayer(addLayer(root, "sceneLayer")),
      stillOfWorld(addLayer(root, "still")),
      stillOfScreen(addLayer(the<Screen>().getRoot(), "wholeStill")) {
  root.setOrder(behindAllViews);
  root.visible = false;
  layers = {&addLayer(sceneLayer, "ground"), &addLayer(sceneLayer, "backEffects"), &addLayer(sceneLayer, "actors"),
            &addLayer(sceneLayer, "frontEffects"), &addLayer(sceneLayer, "words")};
  stillOfScreen.setOrder(inFrontOfAllViews);
  for (Widget* picture : {&stillOfWorld, &stillOfScreen}) {
    picture->visible = false;
    picture->paint = [](Brush& brush) { brush.still(); };
  }
  Widget& touchLayer = addLayer(root, "sceneTouchLayer");
  touchLayer.setSize(the<Screen>().getRoot().width, the<Screen>().getRoot().height);
  // This layer is drawn last: all strokes until then belong to the game world.
  touchLayer.paint = [this](Brush&) { strokes = the<Screen>().getCanvas().countStrokes(); };
  touchLayer.touched = [this](const Touch& t) { touch(t); };
  touchLayer.setIntParam("ground", 1);  // for Touches: there is no button here
}
GameScene::~GameScene() {
  root.removeSelf();
  stillOfScreen.removeSelf();
}

void GameScene::lookAt(float x, float y) {
  const Widget& screen = the<Screen>().getRoot();
  const float scale = the<Screen>().getCanvas().getScale();
  const auto middleOf = [scale](float size) { return std::floor(size / 2 * scale) / scale; };  // rounded to a whole pixel
  sceneLayer.setPosition(middleOf(screen.width) - x, middleOf(screen.height) - y);
  root.visible = true;  // it is hidden while the player is on no map
}
static void fadeAway(Widget& picture, double after) {
  constexpr double takes = 0.45;
  picture.stopAllActions();
  picture.runAction(Action::sequence({Action::delay(after), Action::fadeOut(takes), Action::show(false)}));
}
/// Keeps the picture of the game world in sight. If there is none, as on the login page, it keeps the picture of the whole screen.
void GameScene::hold() {
  const bool keepsWholeScreen = !strokes || stillOfScreen.visible;  // an earlier picture of the whole screen covers the game world
  constexpr size_t allStrokes = std::numeric_limits<size_t>::max();
  const double now = the<Screen>().getAge();
  if (heldAt != now) {  // once a frame is enough, as keeping a picture takes long
    heldAt = now;
    the<Screen>().getCanvas().keepLastFrame(keepsWholeScreen ? allStrokes : strokes);
  }
  Widget& picture = keepsWholeScreen ? stillOfScreen : stillOfWorld;
  constexpr double longest = 1.5;  // seconds until the picture goes in any case, as the connection may be lost before the new map is ready
  picture.opacity = 1;
  picture.visible = true;
  fadeAway(picture, longest);
}
/// Lets the pictures fade that hold() has kept.
void GameScene::letGo() {
  constexpr double delay = 0;
  fadeAway(stillOfWorld, delay);
  fadeAway(stillOfScreen, delay);
}
bool GameScene::isHeld() const { return stillOfWorld.visible || stillOfScreen.visible; }
void GameScene::clear() {
  for (auto* layer : layers) layer->destroyChildren();
  the<ResourceLoader>().clearScene();
  root.visible = stillOfScreen.visible = false;
  strokes = 0;
  followed = false;
}

void GameScene::touch(const Touch& t) {
  constexpr double coolDown = 0.188;  // seconds from one touch to the next: a quicker one is ignored
  if (t.phase == Touch::Began) {
    const double now = the<Clock>().now();
    if (followed || (lastBegin >= 0 && now - lastBegin < coolDown)) return;
    lastBegin = now;
    followed = true;
  }
  if (!followed) return;
  const bool hasEnded = t.phase != Touch::Began && t.phase != Touch::Moved;
  if (hasEnded) followed = false;
  dispatch(Event::TouchEvent{t.phase, t.x - sceneLayer.x, t.y - sceneLayer.y});
}
