#pragma once
#include "base/parts.h"

/// All parts of a kind, in the order of their numbers. If two have the same number it throws an error that names a free one.
template <class T> const std::vector<const T*>& numbered() {
  auto& all = T::Registered::inOrder();
  const auto same = std::ranges::adjacent_find(all, {}, &T::order);
  if (same == all.end()) return all;
  const T& one = *same[0];
  const T& other = *same[1];
  int free = one.order;
  while (std::ranges::binary_search(all, free, {}, &T::order)) ++free;
  throw Error(text("%s and %s both have the number %s. Give one of them another, such as %s", one.name, other.name, one.order, free));
}
