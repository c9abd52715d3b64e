/*
 * Decides for client and server alike whether a prize for the first payments is locked, ready or
 * taken, from the sum paid and a number kept under the prize's id. The badge check builds on that,
 * while the button is offered as long as some prize isn't taken. A change of the kept numbers runs
 * onTaken(), which closes the popup once its prize is gone.
 */
#include "qngame/trade/FirstCharge/chongzhiController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"

static bool isTaken(const FirstchargePrizeData& prize) { return ask(Ask::IsgetSCAwardByType{prize.id}); }
// Prizes that aren't paid for yet count as left, too.
bool isAnyFirstGiftLeft() { return !std::ranges::all_of(table<FirstchargePrizeData>().all(), isTaken); }
static const Controller<chongzhiController> controller{124};
static const HudOffer offer{BUTTON_SC, SYS_FIRST_CHARGE, "首充", isAnyFirstGiftLeft};

Claim claimOf(const FirstchargePrizeData& prize, const PlayerFacts& player) {
  return claimOf(player.paid(DEPOSIT_YUAN) >= prize.req_rmb, player.numbers(MODULE_TYPE_TOTAL_FIRST_CHARGE)[prize.id] != 0);
}

chongzhiController::chongzhiController() {
  on<Event::ModuleInfoChange, MODULE_TYPE_TOTAL_FIRST_CHARGE, &chongzhiController::onTaken>();
  redDots<&chongzhiController::checkSCRed>(this);
}
void chongzhiController::onTaken() {
  constexpr i64 first = 1;  // the prize that the popup beside the button advertises
  if (ask(Ask::IsgetSCAwardByType{first})) ask(Ask::closeADView{BUTTON_SC});
}
bool chongzhiController::checkSCRed(i64 type) const {
  // An id without a row lights no badge.
  const auto prize = table<FirstchargePrizeData>().find(type);
  return prize && claimOf(*prize, myself()) == Claim::Ready;
}
