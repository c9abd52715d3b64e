#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/earned.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/events/Fuli/LoginGiftDays.h"
#include "qngame/events/Fuli/MissedActivities.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
const KeptNumbers numbers{MODULE_TYPE_FULI};

/// Hands out one of the gifts of the day that `who` describes.
Can takeLoginGift(Session& s, const PlayerFacts& who, LoginGift gift) {
  const LoginGiftDays days(who);
  if (days.isOver || days.claimOf(days.today, gift) == Claim::Taken) return "已经领取过了";
  if (!days.isReady(gift)) return gift == PaidGift ? "今日充值后可领取" : "暂不可领取";
  numbers.claim(s, gift == PaidGift ? LOGIN_GIFTS_PAID : LOGIN_GIFTS_FREE, days.today);
  giveGoods(s, giftOf(*table<CumulativeLoginData>().find(days.today), gift));
  return {};
}
const Answer<c2s::take_login_gift> loginGift{[](Session& s, const c2s::take_login_gift& m) {
  s.refuseUnless(takeLoginGift(s, ServerPlayer(s), m.gift == PaidGift ? PaidGift : FreeGift));
}};
/// Whoever has forgotten a gift gets it once its day is over.
const LastMinute forgottenGifts{[](Session& s, const PlayerFacts& then) {
  const bool gotFree = bool(takeLoginGift(s, then, FreeGift));
  const bool gotPaid = bool(takeLoginGift(s, then, PaidGift));
  return gotFree || gotPaid;
}};
/// Brings the next day's gifts, unless the player couldn't take the last ones yet. A merge of the server also begins a day for its players,
/// but no second one on the same date.
void bringNextGifts(Session& s) {
  const i64 date = ServerPlayer(s).today();
  if (numbers.get(s, LOGIN_GIFT_DATE) == date) return;
  numbers.set(s, LOGIN_GIFT_DATE, date);
  const ServerPlayer player(s);
  const bool isFirst = !numbers.get(s, LOGIN_GIFT_DAY);
  const bool wasOpen = bool(TransportUtil::is_open_sys(SysId{SYS_FULI}, player));
  if (isFirst || (wasOpen && !LoginGiftDays(player).isOver)) numbers.raise(s, LOGIN_GIFT_DAY);
}
const OnDay nextGifts{OnDay::Events, bringNextGifts};
/// For players who had already played on the day when this feature came.
const OnEnter firstGifts{OnEnter::Features, [](Session& s) {
                           if (!numbers.get(s, LOGIN_GIFT_DAY)) bringNextGifts(s);
                         }};

/// Notes what the player left out yesterday. After a longer absence, that is everything.
const LastMinute missed{[](Session& s, const PlayerFacts& then) {
  const ServerPlayer now(s);
  const bool wasHereYesterday = Time::daysBetween(then.now(), now.now()) == 1;
  numbers.set(s, MISSED_DATE, now.today());
  for (auto& row : table<FindResourceData>().all()) {
    const auto times = timesOfDay(then, row.type);
    const i64 left = std::min(times.possible, row.times) - (wasHereYesterday ? times.done : 0);
    const bool wasOpen = then.character(OfPlayer).getAllLevel() >= row.req_level && then.openDay() >= row.req_start_days;
    numbers.set(s, MISSED_FIRST + row.type, wasOpen ? std::max<i64>(left, 0) : 0);
  }
  return false;  // nothing was handed out
}};
const Answer<c2s::find_resource> getBack{[](Session& s, const c2s::find_resource& m) {
  const MissedActivities missed{ServerPlayer(s)};
  const auto activity = std::ranges::find(missed.all, m.type, [](auto& each) { return each.row->type; });
  if (activity == missed.all.end()) return s.refuse("没有可找回的资源");
  const auto way = std::ranges::find(activity->ways, m.money, &MissedActivities::Way::money);
  if (way == activity->ways.end()) return s.refuse("没有可找回的资源");
  if (!Belongings(s).spend(way->money, way->price)) return s.refuse(way->money);
  numbers.set(s, MISSED_FIRST + m.type, 0);
  givePrizes(s, way->prize);
}};

/// Both gifts of some days hold the same title, of which a player needs only one.
constexpr i64 inPlaceOfTitle = 10000;
const UsedOnce titles{60360301, 60360399, [](Session&, i64) { return i64(1); }, YuanBao, inPlaceOfTitle};
}  // namespace
