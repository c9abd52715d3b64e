#pragma once
#include "localserver/gameserver.h"

/// What the character has paid for arrives: the diamonds, and the tier, the card or the pack itself.
void recharge(Session& session, i64 recharge);
struct Payment {
  i64 recharge = 0, yuan = 0, diamonds = 0;
};
/// A payment may arrive when its offer has closed. Then it brings the diamonds that it would have bought.
void payBack(Session& session, const Payment& payment);
/// What else counts payments.
struct OnRecharge : Registered<OnRecharge> {
  explicit OnRecharge(void (*paid)(Session&, const Payment&)) : Registered(0), paid(paid) {}
  void (*paid)(Session&, const Payment&);
};
