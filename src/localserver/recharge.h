#pragma once
#include "localserver/gameserver.h"

/// What the character has paid for arrives: the diamonds, and the tier, the card or the pack itself.
void recharge(Session& session, i64 recharge, std::optional<double> ordered = {});  // now, unless it had to wait for him
struct Payment {
  i64 recharge = 0, yuan = 0;
  i64 worth = 0;       // in diamonds, also where it brings something else: all that counts payments counts each of them
  double ordered = 0;  // the moment of his touch: what is sold may change with the day
};
/// A payment may arrive when its offer has closed, or twice for what is had once. Then it brings the diamonds it would have bought.
void payBack(Session& session, const Payment& payment, std::string_view why = "活动已结束");
constexpr std::string_view paidTwice = "您已购买过该商品";
/// What else counts payments.
struct OnRecharge : Registered<OnRecharge> {
  explicit OnRecharge(void (*paid)(Session&, const Payment&)) : Registered(0), paid(paid) {}
  void (*paid)(Session&, const Payment&);
};
