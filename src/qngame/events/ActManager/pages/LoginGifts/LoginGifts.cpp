#include "qngame/events/ActManager/pages/LoginGifts/LoginGifts.h"

namespace {
using Conf = LoginGifts::Conf;
using Gift = LoginGifts::Gift;

/// Which day of the gifts is today: 1 is the first, and 0 the day before it. In the activity hall, the page's table says how many days of
/// the server or, with hfCnt, since its last merge pass before the first one.
i64 todayOf(const Act& act) {
  if (act.festival) return act.dayOfFestival();
  constexpr i64 twoWeeks = 14;
  const i64 daysBefore = act["startDay"].number(act["hfStartDay"].number(twoWeeks));
  const bool countsFromMerge = act["hfCnt"].number(0) > 0;
  return act.dayOfServer(countsFromMerge) - daysBefore;
}
/// How a request names a gift: by its place among the gifts of the day. On a new server, the page puts the day in front, as in 32 for the
/// second gift of the third day.
i64 operationOf(const Act& act, i64 day, i64 place) {
  const bool namesDay = act.view == "ActSubType_18";
  return namesDay ? day * 10 + place : place;
}
/// A gift in the activity hall, which can be taken only on its own day.
Gift hallGift(const Act& act, const Conf& conf, i64 day, i64 place, i64 today) {
  constexpr i64 ofSecondGifts = 10;  // flags from 10 on are for the second gift of each day, which mostly needs a payment
  const i64 yuan = conf.req_recharge.value_or(0);
  const i64 flag = place > 1 ? ofSecondGifts + day : day;
  const bool reached = day == today && act.player->paid(DEPOSIT_YUAN_TODAY) >= yuan;
  Gift gift{act.prize(operationOf(act, day, place), reached, conf.list, act.keys[LoginGifts::Taken], flag), yuan};
  if (day < today && gift.claim == Claim::Locked) gift.claim = Claim::Missed;
  return gift;
}

/// A festival's gift for today's login.
Gift giftOfToday(const Act& act, const Conf& conf) {
  const i64 key = act.keys[LoginGifts::TakenToday];
  return {{.operation = 1, .claim = claimOf(true, act.number(key) > 0), .goods = conf.list, .isPrize = true, .key = key, .value = 1}};
}
/// A festival's next gift for many logins; the last one once all are taken.
Gift giftForLogins(const Act& act, std::span<const Conf> gifts) {
  const i64 key = act.keys[LoginGifts::Rewarded];
  const i64 taken = act.number(key);
  const bool areAllTaken = taken >= std::ssize(gifts);
  const Conf& conf = nth(gifts, areAllTaken ? std::ssize(gifts) : taken + 1);
  const i64 days = conf.req_days.value();
  const bool reached = act.number(act.keys[LoginGifts::Logins]) >= days;
  constexpr i64 noPayment = 0;
  return {{.claim = claimOf(reached, areAllTaken), .goods = conf.list, .isPrize = true, .key = key, .value = taken + 1}, noPayment, days};
}
std::vector<Gift> festivalGifts(const Act& act, std::span<const Conf> ofDay) {
  std::vector<Gift> gifts;
  if (!ofDay.empty()) gifts.push_back(giftOfToday(act, ofDay.front()));
  if (ofDay.size() > 1) gifts.push_back(giftForLogins(act, ofDay.subspan(1)));
  return gifts;
}
}  // namespace

LoginGifts::LoginGifts(const Act& act)
    : today(todayOf(act)), paid(act.player->paid(DEPOSIT_YUAN_TODAY)), logins(act.festival ? act.number(act.keys[Logins]) : 0) {
  for (auto& confs : act.table<std::vector<Conf>>("stageConf")) {
    auto& ofDay = gifts.emplace_back();
    const i64 day = std::ssize(gifts);
    if (act.festival)
      ofDay = festivalGifts(act, confs);
    else
      for (auto& conf : confs) ofDay.push_back(hallGift(act, conf, day, std::ssize(ofDay) + 1, today));
  }
}
const std::vector<Gift>& LoginGifts::of(i64 day) const {
  static const std::vector<Gift> none;
  return hasPlace(gifts, day) ? nth(gifts, day) : none;
}
/// A gift that can be taken today lights the badge. But once the player has taken one of a festival's gifts for many logins, the others
/// don't light it any more.
bool LoginGifts::isRed(const Act& act) const {
  return std::ranges::any_of(deals(), [&](auto& gift) {
    const bool isForManyLogins = gift.days;
    if (isForManyLogins && act.number(act.keys[Rewarded]) != 0) return false;
    return isReady(gift);
  });
}
