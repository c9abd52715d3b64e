#pragma once
#include "core/run/controller.h"
#include "platform/widget/widget.h"

namespace Event {
/// A finger on the game world, where no view lies. A second one is not heard, nor a tap that follows another within a blink.
struct TouchEvent {
  Touch::Phase phase;
  float x, y;  // on the layers of the map
};
}  // namespace Event

/// The game world on the screen, behind all views: layers that move together.
///   the<GameScene>().layer(GameScene::Actors).add(...)->setOrder(y);      the larger in front
class GameScene {
 public:
  /// Actors stand with their names. Words are the numbers of blows, and speech.
  enum Layer { Ground, BackEffects, Actors, FrontEffects, Words, LayerCount };
  GameScene();
  ~GameScene();
  GameScene(const GameScene&) = delete;
  Widget& layer(Layer which) { return *layers[which]; }
  Widget& getRoot() { return root; }  // to shake all of it
  void lookAt(float x, float y);      // this place of the layers comes to the middle of the screen
  void hold();                        // keeps the last picture in sight while another map is made ready
  void showOn();                      // the new map is ready: the last picture fades
  bool isHeld() const;                // something of the last picture is still seen
  void clear();                       // the player leaves the map: nothing is there, and nothing takes touches

 private:
  void touch(const Touch& touch);
  Widget &root, &sceneLayer, &still, &wholeStill;
  std::array<Widget*, LayerCount> layers{};
  size_t strokes = 0;  // how many strokes drew the world in the last frame, before the views
  bool followed = false;
  double lastBegin = -1, heldAt = -1;
};
