#pragma once
#include "qngame/events/ActManager/Act.h"

/// Gifts for logging in, two on each day: a free one, and one that takes a payment on that day or a number of logins.
struct LoginGifts {
  struct Conf {
    std::vector<Goods> list;
    std::optional<i64> req_recharge, req_days;
  };
  struct Gift : Deal {
    i64 yuan = 0, days = 0;  // the payment, or the number of logins, that it takes
    bool missed = false;
    bool operator==(const Gift&) const = default;
  };
  enum HallPlaces { Taken };                             // a flag for each day's free gift, then one for each paid one
  enum FestivalPlaces { Logins, TakenToday, Rewarded };  // Rewarded: how many gifts for many logins were taken
  i64 today, paid, logins;
  std::vector<std::vector<Gift>> gifts;  // those of each day

  explicit LoginGifts(const Act& act);
  const std::vector<Gift>& deals() const { return of(today); }
  const std::vector<Gift>& of(i64 day) const;  // none before the first day and after the last
  bool isRed(const Act& act) const;
  bool operator==(const LoginGifts&) const = default;
};
