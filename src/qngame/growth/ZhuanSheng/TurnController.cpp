#include "core/run/controller.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Celebrates each turn of the player and of the hero. What they come with is no news.
class TurnController : public BaseController {
 public:
  TurnController() { listen<&TurnController::onPlayer, &TurnController::onHero>(); }
  void reset() override { known = {}; }

 private:
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_METEM_LEVEL) celebrate(OfPlayer, e.value);
  }
  void onHero(const Event::HeroDataUpdate& e) {
    if (e.key == ROLEATTRIB_METEM_LEVEL) celebrate(OfHero, e.value);
  }
  void celebrate(bool hero, i64 turns) {
    auto& before = known[hero];
    if (before && *before < turns) {
      constexpr i64 reborn = 79865;
      the<TipController>().showEffect(reborn);
      dispatch(Event::TIP_NOVIECE{TIP_TYPE_ZS_UP, hero ? 2 : 1});
    }
    before = std::max(before.value_or(turns), turns);
  }
  std::array<std::optional<i64>, 2> known{};  // by whether it is the hero's
};
const Controller<TurnController> controller{9002};
}  // namespace
