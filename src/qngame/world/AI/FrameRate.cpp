#include "core/run/controller.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
/// Keeps the frames coming on weak phones. While they come too slowly, it hides more and more: first wings and titles, then effects and, a
/// few at a time, other actors. Later everything comes back in the opposite order.
class FrameRate : public Owner {
 public:
  FrameRate() { listen<&FrameRate::onEnter, &FrameRate::onFrame>(); }

 private:
  void onEnter(const Event::EnterGameEnd&) { isenter = true; }
  void onFrame(const Event::SceneFrame& e) {
    if (!isenter || e.delta <= 0) return;
    constexpr double longest = 0.1;  // seconds; a longer frame, as after a pause, only counts as this long
    prevDeltaTime = 0.1 * std::min(e.delta, longest) + 0.9 * prevDeltaTime;
    const double rate = 1 / prevDeltaTime;
    the<HudController>().udpateFps(i64(rate + 0.5));
    hideIfSlow(rate);
    showIfFast(rate, e.delta);
  }
  void showIfFast(double rate, double delta) {
    // Some screens never show more than thirty frames a second. There, a lower rate is enough if it lasts.
    constexpr double fastRate = 35, steadyRate = 25;  // frames a second
    constexpr double longEnough = 3;                  // seconds
    steadyFor = rate > steadyRate ? steadyFor + delta : 0;
    const bool isFast = rate > fastRate || steadyFor > longEnough;
    const bool isAnythingHidden = !areWingsShown;  // wings are hidden first, and come back last
    if (!isFast || !isAnythingHidden) return;
    steadyFor = 0;
    bringBack();
  }
  void hideIfSlow(double rate) {
    constexpr double slowRate = 18, fluentRate = 30;  // frames a second
    constexpr int patience = 10;                      // slow frames
    if (rate > fluentRate) profileFrame = 0;
    if (rate >= slowRate) return;
    ++profileFrame;
    if (profileFrame >= patience) hideMore();
  }
  void showWingsAndTitles(bool show) {
    areWingsShown = show;
    const bool hide = !show;                  // the next two functions hide with `true`, although their names say "show"
    the<SceneController>().showState6(hide);  // titles
    the<SceneController>().showState5(hide);  // wings
  }
  /// Hides the wings and titles or, if they are hidden already, all effects and up to two figures.
  void hideMore() {
    if (areWingsShown) return showWingsAndTitles(false);
    the<SceneController>().hideEffects(true);
    int hidden = 0;
    for (const auto kind : {ACTOR_HERO, ACTOR_SUMMON, ACTOR_PLAYER})
      if (hidden < 2) hidden += the<SceneController>().hideOneSo(kind);
  }
  /// Shows one figure of each kind again. Once all heroes are back, the effects follow, and then everything else.
  void bringBack() {
    auto& scene = the<SceneController>();
    scene.ShowOneSo(ACTOR_PLAYER);
    scene.ShowOneSo(ACTOR_SUMMON);
    const bool wasHeroHidden = scene.ShowOneSo(ACTOR_HERO);
    if (wasHeroHidden) return;
    const bool wereEffectsHidden = scene.hideEffects(false);
    if (wereEffectsHidden) return;
    showWingsAndTitles(true);
    for (const auto kind : {ACTOR_PLAYER, ACTOR_SUMMON})  // a town has more players than heroes, so some may still be hidden
      while (scene.ShowOneSo(kind)) {}
  }
  double prevDeltaTime = 0.016;  // the average length of the last frames, in seconds
  double steadyFor = 0;          // for how many seconds the frames have come fast enough
  int profileFrame = 0;          // counts the frames that were too slow
  bool isenter = false;          // whether the player is in the game
  bool areWingsShown = true;     // whether wings and titles are shown
};
const Service<FrameRate> service{Life::Game, 153};
}  // namespace
