/*
 * Turns the player's numbers and the table of days into a snapshot of each day's two claims, and
 * looks up the goods of a gift.
 */
#include "qngame/events/Fuli/LoginGiftDays.h"

#include "qngame/shared/world/TransportUtil.h"

std::vector<Goods> giftOf(const CumulativeLoginData& day, LoginGift gift) {
  return gift == PaidGift ? goodsIn(day.prize_item, day.prize_num) : goodsIn(day.prize_item2, day.prize_num2);
}
// A count of 0 or less is taken as day 1.
LoginGiftDays::LoginGiftDays(const PlayerFacts& who) : today(std::max<i64>(1, who.numbers(MODULE_TYPE_FULI)[LOGIN_GIFT_DAY])) {
  const auto& numbers = who.numbers(MODULE_TYPE_FULI);
  // After midnight, the server needs a moment to bring the next gifts.
  const bool hasBegun = numbers[LOGIN_GIFT_DATE] == who.today() && TransportUtil::is_open_sys(SysId{SYS_FULI}, who);
  const bool hasPaid = who.paid(DEPOSIT_YUAN_TODAY) > 0;
  for (auto& row : table<CumulativeLoginData>().all()) {
    // With today = 3, row 2 is past, row 4 is still to come, and row 3 counts as today only once
    // hasBegun holds.
    const bool isToday = hasBegun && row.id == today;
    // The order must follow LoginGift, which indexes this array. The :: is needed because the
    // member claimOf hides the free function.
    claims[row.id] = {::claimOf(isToday, numbers.claimed(LOGIN_GIFTS_FREE, row.id), row.id < today),
                      ::claimOf(isToday && hasPaid, numbers.claimed(LOGIN_GIFTS_PAID, row.id), row.id < today)};
  }
  // The map is sorted, so rbegin is the highest day: if that is 7, the gifts end when today is 8.
  isOver = today > claims.rbegin()->first;  // a table always has a row
}
