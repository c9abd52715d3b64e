#include "core/data/gamedata.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Announces payments that have arrived while the player was away. Those who pay on the platform's own page put the game aside for it,
/// often for so long that the game needs a new connection or a new start: then they don't see their payment arrive.
class PaidWhileAway : public Owner {
 public:
  PaidWhileAway() {
    listen<&PaidWhileAway::onEntered>();
    on<Event::ModuleInfoChange, MODULE_TYPE_DEPOSIT, &PaidWhileAway::onPayment>();
  }

 private:
  static i64 unseenYuan() { return myself().paid(DEPOSIT_YUAN) - the<setController>().getValueByKey(SET_TYPE_PAID); }
  static void markAllAsSeen() { the<setController>().setSetValue(SET_TYPE_PAID, myself().paid(DEPOSIT_YUAN)); }
  void onEntered(const Event::EnterGameEnd&) {
    const bool hasMark = the<MainPlayData>().getModuleData(NEW_SET_MODE_TYPE_1).has(SET_TYPE_PAID);
    if (hasMark && unseenYuan() > 0) the<TipController>().showMessage({.text = text("您充值的%s元已到账", unseenYuan())});
    if (!hasMark || unseenYuan()) markAllAsSeen();
  }
  void onPayment() {
    const bool isPlayerPresent = the<GameData>().isInScene;
    if (isPlayerPresent && unseenYuan()) markAllAsSeen();
  }
};
const Service<PaidWhileAway> service{Life::Game, 222};
}  // namespace
