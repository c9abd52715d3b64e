#include "core/ui/gamescene.h"

#include <cmath>

#include "platform/draw/canvas.h"
#include "platform/os/clock.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/brush.h"
#include "platform/widget/screen.h"

static const Service<GameScene> service{Life::Game, 60};

static Widget& addLayer(Widget& below, std::string name) {
  return below.add(std::make_unique<Widget>(Widget::Kind::Panel, std::move(name)));
}
GameScene::GameScene()
    : root(addLayer(the<Screen>().getRoot(), "sceneRootLayer")), sceneLayer(addLayer(root, "sceneLayer")), still(addLayer(root, "still")) {
  constexpr int behindAllViews = -1000;
  root.setOrder(behindAllViews);
  root.visible = false;
  for (std::string_view name : {"ground", "backEffects", "actors", "frontEffects", "names"})
    layers[sceneLayer.children.size() - 1] = &addLayer(sceneLayer, std::string(name));
  still.visible = false;
  still.paint = [](Brush& brush) { brush.still(); };
  Widget& touchLayer = addLayer(root, "sceneTouchLayer");
  touchLayer.setSize(the<Screen>().getRoot().width, the<Screen>().getRoot().height);
  touchLayer.paint = [this](Brush&) { strokes = the<Screen>().getCanvas().countStrokes(); };
  touchLayer.touched = [this](const Touch& t) { touch(t); };
}
GameScene::~GameScene() { root.removeSelf(); }

void GameScene::lookAt(float x, float y) {
  const Widget& screen = the<Screen>().getRoot();
  const float scale = the<Screen>().getCanvas().getScale();
  const auto middleOf = [scale](float size) { return std::floor(size / 2 * scale) / scale; };  // on a whole pixel
  sceneLayer.setPosition(middleOf(screen.width) - x, middleOf(screen.height) - y);
  root.visible = true;
}
void GameScene::hold() {
  the<Screen>().getCanvas().keepStill(strokes);
  still.stopAllActions();
  still.opacity = 1;
  still.visible = true;
}
void GameScene::showOn() {
  constexpr double takes = 0.45;
  still.runAction(Action::sequence({Action::fadeOut(takes), Action::show(false)}));
}
void GameScene::clear() {
  for (auto* layer : layers) layer->destroyChildren();
  the<ResourceLoader>().clearScene();
  root.visible = false;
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
