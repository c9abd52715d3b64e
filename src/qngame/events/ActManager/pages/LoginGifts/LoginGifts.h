#pragma once
#include "qngame/events/ActManager/Act.h"

/// Each day has two gifts for logging in. One is free, the other needs a payment on that day or a number of logins.
struct LoginGifts {
  struct Conf {
    std::vector<Goods> list;
    std::optional<i64> req_recharge, req_days;
  };
  struct Gift : Deal {
    i64 yuan = 0, days = 0;  // what the gift needs; yuan: a payment; days: logins on so many days
    bool operator==(const Gift&) const = default;
  };
  enum HallPlaces { Taken };  // the number that has a bit for each taken gift: first for the free gift of each day, then for the paid ones
  enum FestivalPlaces { Logins, TakenToday, Rewarded };  // Rewarded: how many gifts for many logins the player has taken
  i64 today, paid, logins;
  std::vector<std::vector<Gift>> gifts;  // the gifts of each day

  explicit LoginGifts(const Act& act);
  const std::vector<Gift>& deals() const { return of(today); }
  const std::vector<Gift>& of(i64 day) const;  // empty before the first day and after the last
  bool isRed(const Act& act) const;
  bool operator==(const LoginGifts&) const = default;
};
