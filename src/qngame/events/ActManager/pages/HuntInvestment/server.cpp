#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "qngame/events/ActManager/pages/HuntInvestment/HuntInvestment.h"

/// Who orders on its last day has it, though the payment may arrive on the next one.
static const OnRecharge invest{[](Session& s, const Payment& payment) {
  const ServerPlayerAt then(s, payment.ordered);
  for (auto& act : getActs(then))
    if (act.open && act.view == "ActSubType_22" && payment.recharge == act["req_chongzhi"].number() && !HuntInvestment(act).bought)
      ActDesk{s, act}.set(act.keys[HuntInvestment::Bought], Time::yyyymmdd(then.now()));
}};
