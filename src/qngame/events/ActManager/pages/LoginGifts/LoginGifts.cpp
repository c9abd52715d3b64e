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
/// A festival's next gift for many logins. In the table, these gifts follow the daily ones.
Gift giftForComing(const Act& act, const std::vector<Conf>& confs) {
  const i64 key = act.keys[LoginGifts::Rewarded], rewarded = act.number(key), place = std::min(rewarded + 1, std::ssize(confs) - 1);
  const Conf& conf = nth(confs, place + 1);
  const i64 days = conf.req_days.value();
  const bool reached = act.number(act.keys[LoginGifts::Logins]) >= days;
  return {{.claim = claimOf(reached, rewarded >= place), .goods = conf.list, .earned = true, .key = key, .value = rewarded + 1}, 0, days};
}
}  // namespace

LoginGifts::LoginGifts(const Act& act)
    : today(act.day()), paid(act.player->paid(DEPOSIT_YUAN_TODAY)), logins(act.festival ? act.number(act.keys[Logins]) : 0) {
  for (auto& confs : act.table<std::vector<Conf>>("stageConf")) {
    auto& ofDay = gifts.emplace_back();
    if (act.festival)
      ofDay = {giftOfToday(act, confs.front()), giftForComing(act, confs)};
    else
      for (auto& conf : confs) ofDay.push_back(hallGift(act, conf, std::ssize(gifts), std::ssize(ofDay) + 1));
  }
}
const std::vector<Gift>& LoginGifts::of(i64 day) const {
  static const std::vector<Gift> none;
  return hasPlace(gifts, day) ? nth(gifts, day) : none;
}
/// Gifts for many logins don't light the badge, except the first one.
bool LoginGifts::isRed(const Act& act) const {
  return std::ranges::any_of(deals(), [&](auto& gift) { return isReady(gift) && !(gift.days && act.number(act.keys[Rewarded])); });
}
