#include "core/data/bits.h"

void bitNew::setNums(const List& given) {
  if (words.size() < given.size()) words.resize(given.size());
  for (size_t i = 0; i < given.size(); ++i) {
    const auto now = std::uint32_t(given[i]), before = std::exchange(words[i], now);
    if (!changed) continue;
    for (int bit = 31; bit >= 0; --bit)
      if ((now ^ before) >> bit & 1) changed(i64(32 * i) + bit + 1, now >> bit & 1);
  }
}
bool bitNew::getBits(i64 key) const {
  if (key < 1 || key > i64(32 * words.size())) return false;
  return words[size_t(key - 1) / 32] >> (key - 1) % 32 & 1;
}
