#pragma once
#include "qngame/events/ActManager/Act.h"

/// Gifts for each day that the player comes: one for nothing, and one for a payment of that day or for a number of days.
struct LoginGifts {
  struct Conf {
    std::vector<Goods> list;
    std::optional<i64> req_recharge, req_days;
  };
  struct Gift : Deal {
    i64 yuan = 0, days = 0;  // that it takes
    bool missed = false;
    bool operator==(const Gift&) const = default;
  };
  enum HallPlaces { Taken };                             // a flag for each day's free gift, then one for each paid one
  enum FestivalPlaces { Logins, TakenToday, Rewarded };  // the last: how many of those for coming often
  i64 today, paid, logins;
  std::vector<std::vector<Gift>> gifts;  // by day

  explicit LoginGifts(const Act& act);
  const std::vector<Gift>& deals() const { return of(today); }
  const std::vector<Gift>& of(i64 day) const;  // none before the first day and after the last
  bool isRed(const Act& act) const;
  bool operator==(const LoginGifts&) const = default;
};
