#include "qngame/events/ActManager/pages/LoginGifts/LoginGifts.h"

namespace {
using Confs = std::vector<LoginGifts::Conf>;
using Gifts = std::vector<LoginGifts::Gift>;

/// In the hall each day's gifts are gone with the day.
Gifts hallGifts(const Act& act, const LoginGifts& all, i64 day, const Confs& confs) {
  constexpr i64 paidGifts = 10;                  // whose flags follow those of the free ones
  const bool ofToday = bool(act["hfStartDay"]);  // such a page asks for the gift alone, the others for day and gift
  Gifts gifts;
  for (auto& conf : confs) {
    const i64 tier = i64(gifts.size()) + 1, yuan = conf.req_recharge.value_or(0);
    const bool due = day == all.today && all.paid >= yuan;
    gifts.push_back(
        {act.prize(ofToday ? tier : day * 10 + tier, due, conf.list, act.keys[LoginGifts::Taken], day + (yuan ? paidGifts : 0)), yuan});
    gifts.back().missed = day < all.today && gifts.back().claim == Claim::Locked;
  }
  return gifts;
}

/// At a festival every day shows what can be had today: the day's gift, and the next one for coming often.
Gifts festivalGifts(const Act& act, const LoginGifts& all, const Confs& confs) {
  const i64 today = act.keys[LoginGifts::TakenToday], often = act.keys[LoginGifts::Rewarded], rewarded = act.number(often);
  Gifts gifts;
  for (size_t i = 0; i < confs.size(); ++i) {
    const i64 days = confs[i].req_days.value_or(0);
    const bool taken = days ? rewarded >= i64(i) : act.number(today) > 0;
    if (days && taken && i + 1 < confs.size()) continue;
    gifts.push_back({{.operation = days ? 0 : 1,
                      .claim = claimOf(all.logins >= days, taken),
                      .goods = confs[i].list,
                      .key = days ? often : today,
                      .value = days ? rewarded + 1 : 1},
                     0,
                     days});
    if (days) break;
  }
  return gifts;
}
}  // namespace

LoginGifts::LoginGifts(const Act& act)
    : today(act.day()),
      paid(act.player->paid(DEPOSIT_YUAN_TODAY)),
      logins(act.festival ? act.number(act.keys[Logins]) : 0),
      festival(act.festival) {
  for (auto& confs : act.table<Confs>("stageConf"))
    gifts.push_back(festival ? festivalGifts(act, *this, confs) : hallGifts(act, *this, i64(gifts.size()) + 1, confs));
}
const std::vector<LoginGifts::Gift>& LoginGifts::of(i64 day) const {
  static const std::vector<Gift> none;
  return day >= 1 && day <= i64(gifts.size()) ? gifts[size_t(day - 1)] : none;
}
bool LoginGifts::isRed(const Act& act) const {
  const bool rewarded = festival && act.number(act.keys[Rewarded]) > 0;  // for coming often only the first one is told
  return std::ranges::any_of(deals(), [&](auto& gift) { return isReady(gift) && !(gift.days && rewarded); });
}
