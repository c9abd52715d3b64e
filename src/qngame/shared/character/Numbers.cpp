/*
 * Keeps the pairs in a vector sorted by key. Reads and writes find their place by binary search,
 * and set() inserts just there, so the order that the search relies on holds.
 */
#include "qngame/shared/character/Numbers.h"

static auto findPlace(auto& values, i64 key) {
  return std::ranges::lower_bound(values, key, {}, [](auto& v) { return v.first; });
}
i64 Numbers::operator[](i64 key) const {
  const auto i = findPlace(values, key);
  return i != values.end() && i->first == key ? i->second : 0;
}
i64 Numbers::withClaimed(i64 key, i64 n, std::string_view whose) const {
  if (!hasRoomFor(n))  // the prize would always read as not taken, and could be taken for ever
    throw Error(text("%s: key %s can only remember prizes 1 to %s, not %s", whose, key, claimsInOne, n));
  // Flags set before stay: with n = 3, a stored 2 becomes 2 | 8 = 10.
  return (*this)[key] | i64(1) << n;
}
bool Numbers::has(i64 key) const {
  const auto i = findPlace(values, key);
  return i != values.end() && i->first == key;
}
void Numbers::set(i64 key, i64 value) {
  const auto i = findPlace(values, key);
  if (i != values.end() && i->first == key)
    i->second = value;
  else
    values.insert(i, {key, value});
}
