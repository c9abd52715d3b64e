#include "core/ui/gamescene.h"

#include <cmath>
#include <limits>

#include "platform/draw/canvas.h"
#include "platform/os/clock.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/brush.h"
#include "platform/widget/screen.h"

static const Service<GameScene> service{Life::Game, 60};

constexpr int behindAllViews = -1000, beforeAllViews = 1000;

static Widget& addLayer(Widget& below, std::string name) {
  return below.add(std::make_unique<Widget>(Widget::Kind::Panel, std::move(name)));
}
GameScene::GameScene()
    : root(addLayer(the<Screen>().getRoot(), "sceneRootLayer")),
      sceneLayer(addLayer(root, "sceneLayer")),
      still(addLayer(root, "still")),
      wholeStill(addLayer(the<Screen>().getRoot(), "wholeStill")) {
  root.setOrder(behindAllViews);
  root.visible = false;
  for (std::string_view name : {"ground", "backEffects", "actors", "frontEffects", "words"})
    layers[sceneLayer.children.size() - 1] = &addLayer(sceneLayer, std::string(name));
  wholeStill.setOrder(beforeAllViews);
  for (Widget* picture : {&still, &wholeStill}) {
    picture->visible = false;
    picture->paint = [](Brush& brush) { brush.still(); };
  }
  Widget& touchLayer = addLayer(root, "sceneTouchLayer");
  touchLayer.setSize(the<Screen>().getRoot().width, the<Screen>().getRoot().height);
  touchLayer.paint = [this](Brush&) { strokes = the<Screen>().getCanvas().countStrokes(); };
  touchLayer.touched = [this](const Touch& t) { touch(t); };
  touchLayer.setIntParam("ground", 1);
}
GameScene::~GameScene() {
  root.removeSelf();
  wholeStill.removeSelf();
}

void GameScene::lookAt(float x, float y) {
  const Widget& screen = the<Screen>().getRoot();
  const float scale = the<Screen>().getCanvas().getScale();
  const auto middleOf = [scale](float size) { return std::floor(size / 2 * scale) / scale; };  // rounded to a whole pixel
  sceneLayer.setPosition(middleOf(screen.width) - x, middleOf(screen.height) - y);
  root.visible = true;
}
static void fadeAway(Widget& picture, double after) {
  constexpr double takes = 0.45;
  picture.stopAllActions();
  picture.runAction(Action::sequence({Action::delay(after), Action::fadeOut(takes), Action::show(false)}));
}
/// Keeps the picture of the game world in sight. If there is none, as on the login page, it keeps the picture of the whole screen.
void GameScene::hold() {
  const bool whole = !strokes || wholeStill.visible;
  const double now = the<Screen>().getAge();  // once a frame is enough, as keeping a picture takes long
  if (std::exchange(heldAt, now) != now) the<Screen>().getCanvas().keepStill(whole ? std::numeric_limits<size_t>::max() : strokes);
  Widget& picture = whole ? wholeStill : still;
  constexpr double longest = 1.5;  // seconds until the picture goes in any case, as the connection may be lost before the new map is ready
  picture.opacity = 1;
  picture.visible = true;
  fadeAway(picture, longest);
}
void GameScene::showOn() {
  fadeAway(still, 0);
  fadeAway(wholeStill, 0);
}
bool GameScene::isHeld() const { return still.visible || wholeStill.visible; }
void GameScene::clear() {
  for (auto* layer : layers) layer->destroyChildren();
  the<ResourceLoader>().clearScene();
  root.visible = wholeStill.visible = false;
  strokes = 0;
  followed = false;
}

void GameScene::touch(const Touch& t) {
  constexpr double coolDown = 0.188;
  if (t.phase == Touch::Began) {
    const double now = the<Clock>().now();
    if (followed || (lastBegin >= 0 && now - lastBegin < coolDown)) return;
    lastBegin = now;
    followed = true;
  }
  if (!followed) return;
  if (t.phase != Touch::Moved) followed = t.phase == Touch::Began;
  dispatch(Event::TouchEvent{t.phase, t.x - sceneLayer.x, t.y - sceneLayer.y});
}
