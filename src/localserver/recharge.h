#pragma once
#include "localserver/gameserver.h"

/// Delivers what the player has paid for: the diamonds, and the tier, the card or the pack itself. `arrived` is the moment when the payment
/// came, if it had to wait for the player's next login.
void recharge(Session& session, i64 recharge, std::optional<double> arrived = {});
struct Payment {
  i64 recharge = 0, yuan = 0;
  i64 worth = 0;       // what the payment is worth in diamonds, even if it brings something else; payments are counted by this
  double ordered = 0;  // when the player touched the offer: what is sold may change with the day
};
/// For a payment that arrives after its offer has closed, or twice for what can be had once. The player gets its worth in diamonds instead,
/// unless such payments bring diamonds anyway.
void giveDiamondsFor(Session& session, const Payment& payment, std::string_view why = "活动已结束");
constexpr std::string_view paidTwice = "您已购买过该商品";
/// Delivers what a feature sells for money. It is called for each payment, no matter for what.
struct OnRecharge : Registered<OnRecharge> {
  explicit OnRecharge(void (*paid)(Session&, const Payment&)) : Registered(0), paid(paid) {}
  void (*paid)(Session&, const Payment&);
};
