#include "qngame/events/ActManager/pages/LoginGifts/LoginGifts.h"

namespace {
using Conf = LoginGifts::Conf;
using Gift = LoginGifts::Gift;

/// A gift in the activity hall, which can be taken only on its own day.
Gift hallGift(const Act& act, const Conf& conf, i64 day, i64 place) {
  constexpr i64 ofPayments = 10;  // flags from 10 on are for gifts that need a payment
  const i64 yuan = conf.req_recharge.value_or(0), flag = yuan ? ofPayments + day : day;
  const i64 operation = act["hfStartDay"] ? place : day * 10 + place;  // some pages send only the number of the gift, others also its day
  const bool reached = day == act.day() && act.player->paid(DEPOSIT_YUAN_TODAY) >= yuan;
  Gift gift{act.prize(operation, reached, conf.list, act.keys[LoginGifts::Taken], flag), yuan};
  gift.missed = day < act.day() && gift.claim == Claim::Locked;
  return gift;
}

/// A festival's gift for today's login.
Gift giftOfToday(const Act& act, const Conf& conf) {
  const i64 key = act.keys[LoginGifts::TakenToday];
  return {{.operation = 1, .claim = claimOf(true, act.number(key) > 0), .goods = conf.list, .earned = true, .key = key, .value = 1}};
}
/// A festival's next gift for many logins, or else the last one. In the table, these gifts follow the one for today's login.
Gift giftForLogins(const Act& act, const std::vector<Conf>& confs) {
  const i64 key = act.keys[LoginGifts::Rewarded], rewarded = act.number(key), all = std::ssize(confs) - 1;
  const i64 next = std::min(rewarded + 1, all);
  const Conf& conf = nth(confs, next + 1);
  const i64 days = conf.req_days.value();
  const bool reached = act.number(act.keys[LoginGifts::Logins]) >= days;
  constexpr i64 noPayment = 0;
  return {{.claim = claimOf(reached, rewarded >= next), .goods = conf.list, .earned = true, .key = key, .value = rewarded + 1},
          noPayment,
          days};
}
}  // namespace

LoginGifts::LoginGifts(const Act& act)
    : today(act.day()), paid(act.player->paid(DEPOSIT_YUAN_TODAY)), logins(act.festival ? act.number(act.keys[Logins]) : 0) {
  for (auto& confs : act.table<std::vector<Conf>>("stageConf")) {
    auto& ofDay = gifts.emplace_back();
    const i64 day = std::ssize(gifts);
    if (act.festival)
      ofDay = {giftOfToday(act, confs.front()), giftForLogins(act, confs)};
    else
      for (auto& conf : confs) ofDay.push_back(hallGift(act, conf, day, std::ssize(ofDay) + 1));
  }
}
const std::vector<Gift>& LoginGifts::of(i64 day) const {
  static const std::vector<Gift> none;
  return hasPlace(gifts, day) ? nth(gifts, day) : none;
}
/// Of a festival's gifts for many logins, only the first one lights the badge.
bool LoginGifts::isRed(const Act& act) const {
  return std::ranges::any_of(deals(), [&](auto& gift) {
    const bool isLaterOne = gift.days && act.number(act.keys[Rewarded]) != 0;
    return isReady(gift) && !isLaterOne;
  });
}
