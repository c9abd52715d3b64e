#include "localserver/recharge.h"

#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/character/vip.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
/// Sets the score of the player's membership, and the level that follows from it.
void setVipScore(Session& s, i64 score) {
  setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_SCORE, score);
  setAttributes(s, OfPlayer, {ROLEATTRIB_VIP_LEVEL}, {vipLevelOf(score)});
}
/// New characters that begin at a higher level count as if they had paid for membership level 5. Others keep their score, but its level is
/// computed anew, as an update may have changed the table of levels.
const OnEnter vip{OnEnter::Growth, [](Session& s) {
                    const bool isNew = !s.character.part<Modules>().player[MODULE_TYPE_VIP_PRIVILEGE].has(VIP_SCORE);
                    constexpr i64 readyLevel = 5;
                    const i64 scoreAtStart = turnsAtStart(s.character.level) ? table<VipPrivilegeData>().find(readyLevel)->deposit : 0;
                    setVipScore(s, isNew ? scoreAtStart : moduleValue(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_SCORE));
                  }};

/// A card that is bought again runs on from its old end.
void extendCard(Session& s, VipPrivilege endKey, i64 days) {
  const i64 start = std::max(i64(s.server.calendar.now()), moduleValue(s, MODULE_TYPE_VIP_PRIVILEGE, endKey));
  setModule(s, MODULE_TYPE_VIP_PRIVILEGE, endKey, start + days * Time::day);
}
/// Announces to players that their card has ended; if they were away at that time, once they are back.
const OnTick cards{OnTick::Features, [](Session& s) {
                     for (const auto& [endKey, name] : {std::pair(VIP_WEEK_CARD_END, "周卡"), {VIP_MONTH_CARD_END, "月卡"}}) {
                       const i64 end = moduleValue(s, MODULE_TYPE_VIP_PRIVILEGE, endKey);
                       if (!end || double(end) > s.server.calendar.now()) continue;
                       setModule(s, MODULE_TYPE_VIP_PRIVILEGE, endKey, 0);
                       s.send(s2c::server_tip{text("您的%s已到期", name)});
                     }
                   }};

/// Adds a payment to the sums that the player has paid.
void countDeposit(Session& s, const Payment& payment) {
  const bool isFirstOfDay = !moduleValue(s, MODULE_TYPE_DEPOSIT, DEPOSIT_YUAN_TODAY);
  if (isFirstOfDay) countGoal(s, PaymentDays);
  const auto raise = [&](Deposit sum, i64 by) { setModule(s, MODULE_TYPE_DEPOSIT, sum, moduleValue(s, MODULE_TYPE_DEPOSIT, sum) + by); };
  raise(DEPOSIT_DIAMONDS, payment.worth);
  raise(DEPOSIT_DIAMONDS_TODAY, payment.worth);
  raise(DEPOSIT_YUAN, payment.yuan);
  raise(DEPOSIT_YUAN_TODAY, payment.yuan);
}
const OnRecharge card{[](Session& s, const Payment& payment) {
  constexpr i64 cards = 2;  // a type of payment
  if (typeOfRecharge(payment.recharge) != cards) return;
  if (placeOfRecharge(payment.recharge) == WEEK_CARD) return extendCard(s, VIP_WEEK_CARD_END, 7);
  extendCard(s, VIP_MONTH_CARD_END, 30);
}};
}  // namespace

void giveDiamondsFor(Session& s, const Payment& payment, std::string_view why) {
  const bool hasBroughtDiamonds = getRecharge(payment.recharge)->diamonds() != 0;
  if (hasBroughtDiamonds) return;
  Belongings(s).give(Diamond, payment.worth);
  s.send(s2c::server_tip{text("%s，您的付款已换成%s钻石", why, payment.worth)});
}
void recharge(Session& s, i64 id, std::optional<double> arrived) {
  const auto goods = getRecharge(id);
  if (!goods) return;
  // Seconds from the player's order to the payment's arrival. What arrives right after midnight was for an offer of the day before.
  constexpr double onTheWay = 2;
  constexpr i64 diamondsPerYuan = 10, vipScorePerYuan = 100;
  const Payment payment{.recharge = id,
                        .yuan = goods->rmb,
                        .worth = goods->rmb * diamondsPerYuan,
                        .ordered = arrived.value_or(s.server.calendar.now()) - onTheWay};
  countDeposit(s, payment);
  if (const i64 diamonds = goods->diamonds()) Belongings(s).give(Diamond, diamonds);
  setVipScore(s, moduleValue(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_SCORE) + goods->rmb * vipScorePerYuan);
  OnRecharge::callEach("a payment", [&](auto& step) { step.paid(s, payment); });
}
