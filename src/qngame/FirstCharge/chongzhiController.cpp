/*
 * Decides whether a first charge prize can be claimed, and lights a red dot for each one that is
 * ready.
 */
#include "qngame/FirstCharge/chongzhiController.h"

#include "core/ui/reddot.h"

static const Module<chongzhiController> module{124};

// Compares the yuan paid with the prize's demand; any number other than 0 under the prize's id
// means it was taken.
Claim claimOf(const FirstchargePrizeData& prize, const PlayerFacts& player) {
  return claimOf(player.paid(DEPOSIT_YUAN) >= prize.req_rmb, player.numbers(MODULE_TYPE_TOTAL_FIRST_CHARGE)[prize.id] != 0);
}

chongzhiController::chongzhiController() { redDots<&chongzhiController::checkSCRed>(this); }
bool chongzhiController::checkSCRed(i64 type) const {
  const auto prize = table<FirstchargePrizeData>().find(type);
  return prize && claimOf(*prize, myself()) == Claim::Ready;
}
