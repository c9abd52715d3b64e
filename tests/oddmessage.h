#pragma once
#include <random>

#include "core/net/wire.h"

/// A value for a message's field: a plausible one, or one that no working server would send.
template <class T> T oddValue(std::mt19937& random) {
  if constexpr (std::is_same_v<T, bool>) {
    return random() % 2;
  } else if constexpr (std::is_same_v<T, i64>) {
    constexpr i64 some[] = {-1, 0, 1, 2, 3, 5, 8, 11, 40, 101, 200, 1011070, 60020001, 1 << 30, greatestNumber, -greatestNumber};
    return some[random() % std::size(some)];
  } else if constexpr (std::is_convertible_v<std::string, T>) {
    return std::string(random() % 40, '<');
  } else {
    T list(random() % 14);
    for (auto& each : list) { each = oddValue<typename T::value_type>(random); }
    return list;
  }
}
/// A message that can be decoded, but has odd values.
inline Bytes oddMessage(const MessageInfo& info, std::mt19937& random) {
  Bytes bytes;
  for (auto& field : info.fields) wire::withType(field, [&]<class T>(std::type_identity<T>) { wire::put(bytes, oddValue<T>(random)); });
  return bytes;
}
