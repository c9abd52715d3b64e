#pragma once
#include <random>

#include "core/net/wire.h"

/// A message that can be decoded, but mixes plausible values with some that no working server would send.
inline Bytes oddMessage(const MessageInfo& info, std::mt19937& random) {
  const auto value = [&]<class T>(auto& self, std::type_identity<T>) -> T {
    if constexpr (std::is_same_v<T, bool>) {
      return random() % 2;
    } else if constexpr (std::is_same_v<T, i64>) {
      constexpr i64 some[] = {-1, 0, 1, 2, 3, 5, 8, 11, 40, 101, 200, 1011070, 60020001, 1 << 30, greatestNumber, -greatestNumber};
      return some[random() % std::size(some)];
    } else if constexpr (std::is_convertible_v<std::string, T>) {
      return std::string(random() % 40, '<');
    } else {
      T list(random() % 14);
      for (auto& each : list) { each = self(self, std::type_identity<typename T::value_type>()); }
      return list;
    }
  };
  Bytes bytes;
  for (auto& field : info.fields) wire::withType(field, [&](auto type) { wire::put(bytes, value(value, type)); });
  return bytes;
}
