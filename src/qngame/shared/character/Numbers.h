#pragma once
#include "base/base.h"

/// Integers by key; a key that was never set reads 0.
class Numbers {
 public:
  i64 operator[](i64 key) const;
  bool bit(i64 key, i64 n) const { return (*this)[key] >> (n - 1) & 1; }                 // the n-th flag in a value, from 1
  bool claimed(i64 key, i64 n) const { return hasRoomFor(n) && (*this)[key] >> n & 1; }  // whether prize n has been taken; bit 0 is unused
  /// The value after prize n has been taken. `whose` stands in the error if the value has no room for that prize.
  i64 withClaimed(i64 key, i64 n, std::string_view whose) const;
  bool has(i64 key) const;  // whether it was ever set, even to 0
  void set(i64 key, i64 value);
  size_t size() const { return values.size(); }
  auto begin() const { return values.begin(); }
  auto end() const { return values.end(); }

 private:
  static constexpr i64 claimsInOne = 31;  // prizes that a value has room for: more need another key
  static bool hasRoomFor(i64 n) { return n >= 1 && n <= claimsInOne; }
  std::vector<std::pair<i64, i64>> values;  // sorted by key
};
