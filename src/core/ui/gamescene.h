#pragma once
#include "core/run/controller.h"
#include "platform/widget/widget.h"

namespace Event {
/// A finger on the game world, where no view lies. A second finger is ignored, and so is a tap that follows another one too quickly.
struct TouchEvent {
  Touch::Phase phase;
  float x, y;  // the place on the map's layers
};
}  // namespace Event

/// The game world on the screen, behind all views. It consists of layers that move together.
///   the<GameScene>().layer(GameScene::Actors).add(...)->setOrder(y);      a larger order stands in front
class GameScene {
 public:
  /// Actors holds figures with their names. Words holds the numbers that rise from blows, and speech.
  enum Layer { Ground, BackEffects, Actors, FrontEffects, Words, LayerCount };
  GameScene();
  ~GameScene();
  GameScene(const GameScene&) = delete;
  Widget& layer(Layer which) { return *layers[which]; }
  Widget& getRoot() { return root; }  // for effects that shake the whole world
  void lookAt(float x, float y);      // moves the layers so that this place comes to the middle of the screen
  void hold();                        // keeps the last picture in sight while another map is made ready
  void letGo();                       // the new map is ready: the last picture fades
  bool isHeld() const;                // whether anything of the last picture can still be seen
  void clear();                       // for a player who leaves the map: removes everything, and takes no touches any more

 private:
  void touch(const Touch& touch);
  Widget &root, &sceneLayer, &stillOfWorld, &stillOfScreen;
  std::array<Widget*, LayerCount> layers{};
  size_t strokes = 0;  // how many strokes of the last frame drew the game world; those of the views follow
  bool followed = false;
  double lastBegin = -1, heldAt = -1;
};
