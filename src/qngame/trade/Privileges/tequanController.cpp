/*
 * Answers other features' questions about sponsorship, cards, score and first-charge awards from
 * the module data that the client holds, and starts payments. It grants nothing itself:
 * reqReCharge looks up the offer and passes the order on, to the payment service or, without a
 * back end, to the server as a chat command. The lookup of offers at the end serves the server's
 * recharge() too.
 */
#include "qngame/trade/Privileges/tequanController.h"

#include "core/account/webutil.h"
#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/run/controller.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// The value is one of the Sponsorship states.
i64 sponsorship(i64 tier) { return the<MainPlayData>().getModuleData(MODULE_TYPE_SCZL, tier); }
i64 privilege(VipPrivilege key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_VIP_PRIVILEGE, key); }

/// Each tier of sponsorship brings the privilege of its number.
class tequanController : public BaseController {
 public:
  tequanController() {
    replies<&tequanController::isActiveZanZu, &tequanController::isHaveActSCZLTeQuan, &tequanController::isGetAllZanZu,
            &tequanController::getSCZLIsRed, &tequanController::isJhZkorYk, &tequanController::getFreeVipBossBlastCount,
            &tequanController::getVipScore, &tequanController::reqReCharge, &tequanController::IsgetSCAwardByType>(this);
  }

 private:
  bool isActiveZanZu(const Ask::isActiveZanZu& q) { return isSponsor(myself(), q.tier); }
  bool isHaveActSCZLTeQuan(const Ask::isHaveActSCZLTeQuan& q) {
    constexpr i64 canBeTried = 1;
    const i64 trialEnd = the<MainPlayData>().getModuleData(MODULE_TYPE_TRIALS, TRIAL_MEMBERSHIP);
    // Only privilege 1 can be on trial, and only while its end lies ahead in server time: with an
    // end of 1000, it holds at 999 and is over at 1000.
    const bool isOnTrial = q.privilege == canBeTried && double(trialEnd) > the<GameData>().getCurServerTime();
    // Both later states count, so taking the tier's award doesn't end the privilege.
    return isOnTrial || sponsorship(q.privilege) != SPONSORSHIP_NONE;
  }
  bool anyTier(Sponsorship state) {
    for (i64 tier = 1; tier <= sponsorshipTiers; ++tier)
      if (sponsorship(tier) == state) return true;
    return false;
  }
  // The player has all tiers when none is left in the state NONE, whether or not the awards were
  // taken.
  bool isGetAllZanZu(const Ask::isGetAllZanZu&) { return !anyTier(SPONSORSHIP_NONE); }
  // True while at least one bought tier still has its award waiting.
  bool getSCZLIsRed(const Ask::getSCZLIsRed&) { return anyTier(SPONSORSHIP_BOUGHT); }

  bool isJhZkorYk(const Ask::isJhZkorYk& q) { return hasCard(myself(), q.card); }
  i64 getFreeVipBossBlastCount(const Ask::getFreeVipBossBlastCount&) { return privilege(VIP_BOSS_BLAST_LEFT); }
  i64 getVipScore(const Ask::getVipScore&) { return privilege(VIP_SCORE); }

  bool IsgetSCAwardByType(const Ask::IsgetSCAwardByType& q) {
    return the<MainPlayData>().getModuleData(MODULE_TYPE_TOTAL_FIRST_CHARGE, q.type) != 0;
  }

  void reqReCharge(const Ask::reqReCharge& q) {
    const auto row = getRecharge(q.recharge);
    if (!row) return the<TipController>().showTip("该商品暂未开放");
    constexpr i64 commands = 1000;  // the channel for commands to a server that takes no real payments
    // The week card, for example, goes out as "@recharge 201".
    if (!the<Config>().hasBackEnd()) return send<c2s::talk>(commands, "", text("@recharge %s", q.recharge), 0);
    constexpr i64 cents = 100;
    // The amount is in cents, and the id is also sent in its two parts: 2003 at 98 yuan gives
    // amount 9800, attr1 20 and attr2 3.
    the<WebUtil>().requestPayGold({.item_id = std::to_string(q.recharge),
                                   .item_name = row->getTitle(),
                                   .amount = row->rmb * cents,
                                   .money_type = 1,
                                   .attr1 = row->type,
                                   .attr2 = placeOfRecharge(q.recharge),
                                   .gold = row->diamonds()});
  }
};
const Controller<tequanController> controller{12};
const HudOffer vip{BUTTON_VIPZC, SYS_VIP, "VIP专享"};
}  // namespace

i64 RechargeConfig::diamonds() const {
  constexpr i64 forYuan = 10;
  // Other types yield 0, which giveDiamondsFor() on the server takes as a sign that the payment
  // has brought no diamonds yet. A type added here therefore changes both. An offer of type 1 at
  // 10 yuan brings 100.
  static constexpr i64 withDiamonds[] = {1, 2, 11, 15};  // diamonds, cards and investments
  return std::ranges::count(withDiamonds, type) ? rmb * forYuan : 0;
}
// Id 201 splits into type 2 and place 1, the first row of that group. A place that the group lacks
// gives nullptr, so callers must test the result.
Found<RechargeConfig> getRecharge(i64 recharge) {
  const i64 place = placeOfRecharge(recharge);
  const auto rows = table<RechargeConfig>().group(typeOfRecharge(recharge));
  return hasPlace(rows, place) ? &nth(rows, place) : nullptr;
}
