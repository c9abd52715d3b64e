#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
/// Celebrates each new turn of the player and the hero. Turns received at login aren't new.
class TurnController : public BaseController {
 public:
  TurnController() { listen<&TurnController::onPlayer, &TurnController::onHero>(); }
  void reset() override { known = {}; }

 private:
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_METEM_LEVEL) celebrateIfNew(OfPlayer, e.value);
  }
  void onHero(const Event::HeroDataUpdate& e) {
    if (e.key == ROLEATTRIB_METEM_LEVEL) celebrateIfNew(OfHero, e.value);
  }
  void celebrateIfNew(bool hero, i64 turns) {
    auto& before = known[hero];
    if (before && *before < turns) {
      shineOn(hero);
      constexpr i64 ofPlayer = 1, ofHero = 2;
      dispatch(Event::TIP_NOVIECE{TIP_TYPE_ZS_UP, hero ? ofHero : ofPlayer});
    }
    before = std::max(before.value_or(turns), turns);
  }
  /// Plays a light on the player or the hero on the map. While a window is open, its page plays that light.
  static void shineOn(bool hero) {
    constexpr double chest = 40;
    if (the<ViewManager>().isWindowOpen()) return;
    auto& scene = the<SceneController>();
    const auto heroes = scene.getAllHero();
    const auto own = std::ranges::find_if(heroes, &ActorVo::isMainHero);
    const ActorVo* who = hero && own != heroes.end() ? *own : scene.getMainPlayerSo();
    if (!who) return;
    const MapPoint foot = who->getPosition();
    MapUtil::showEffect(lightOfNewTurn, {foot.x, foot.y + chest});
  }
  std::array<std::optional<i64>, 2> known{};  // turns of the player, then of the hero
};
const Controller<TurnController> controller{9002};
}  // namespace
