/*
 * Stores packed flags by word and reports those that flip.
 */
#include "core/data/bits.h"

void bitNew::setNums(const List& given) {
  if (words.size() < given.size()) words.resize(given.size());
  for (size_t i = 0; i < given.size(); ++i) {
    const auto fresh = std::uint32_t(given[i]);
    // The word is stored before its calls, so a listener that asks getBits() sees this word's new
    // flags, but still the old ones of later words.
    const auto old = std::exchange(words[i], fresh);
    if (!changed) continue;
    for (int bit = 31; bit >= 0; --bit) {  // bits.h promises that the highest key of a word comes first
      const bool isOn = fresh >> bit & 1;
      const bool wasOn = old >> bit & 1;
      const i64 key = i64(32 * i) + bit + 1;
      if (isOn != wasOn) changed(key, isOn);
    }
  }
}
bool bitNew::getBits(i64 key) const {
  if (key < 1 || key > i64(32 * words.size())) return false;
  return words[size_t(key - 1) / 32] >> (key - 1) % 32 & 1;
}
