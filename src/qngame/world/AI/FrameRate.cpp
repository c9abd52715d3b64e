#include "core/run/controller.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
/// Keeps the frames coming on weak phones. While they come too slowly, it hides more and more: first wings, titles and effects, then other
/// actors. Later these come back in the opposite order.
class FrameRate : public Owner {
 public:
  FrameRate() { listen<&FrameRate::onEnter, &FrameRate::onFrame>(); }

 private:
  void onEnter(const Event::EnterGameEnd&) { isenter = true; }
  void onFrame(const Event::SceneFrame& e) {
    if (!isenter || e.delta <= 0) return;
    constexpr double longest = 0.1;  // seconds; longer frames, as after a pause, don't count as slow
    prevDeltaTime = 0.1 * std::min(e.delta, longest) + 0.9 * prevDeltaTime;
    const double rate = 1 / prevDeltaTime;
    the<HudController>().udpateFps(i64(rate + 0.5));
    if (rate < 18 && ++profileFrame >= 10) leaveOut();
    if (rate > 30) profileFrame = 0;
    // fluent: frames a second, below thirty since some screens never show more; longEnough: seconds
    constexpr double fluent = 25, longEnough = 3;
    fluently = rate > fluent ? fluently + e.delta : 0;
    if (!shouwing && (rate > 35 || fluently > longEnough)) {
      fluently = 0;
      bringBack();
    }
  }
  void showWings(bool show) {
    shouwing = show;
    the<SceneController>().showState6(!show);
    the<SceneController>().showState5(!show);
  }
  void leaveOut() {
    if (shouwing) return showWings(false);
    the<SceneController>().hideEffects(true);
    int hidden = 0;
    for (const auto kind : {ACTOR_HERO, ACTOR_SUMMON, ACTOR_PLAYER})
      if (hidden < 2) hidden += the<SceneController>().hideOneSo(kind);
  }
  void bringBack() {
    // Brings back one figure of each kind. Only the last answer counts: while heroes come back, everything else waits.
    bool hero = false;
    for (const auto kind : {ACTOR_PLAYER, ACTOR_SUMMON, ACTOR_HERO}) hero = the<SceneController>().ShowOneSo(kind);
    if (hero || the<SceneController>().hideEffects(false)) return;
    showWings(true);
    for (const auto kind : {ACTOR_PLAYER, ACTOR_SUMMON})  // players come first, since a town has more of them than of heroes
      while (the<SceneController>().ShowOneSo(kind)) {}
  }
  double prevDeltaTime = 0.016;
  double fluently = 0;   // for how many seconds the frames have been fluent
  int profileFrame = 0;  // how many frames have been too slow
  bool isenter = false, shouwing = true;
};
const Service<FrameRate> service{Life::Game, 153};
}  // namespace
