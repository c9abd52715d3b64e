#pragma once
#include "base/parts.h"

/// All of a kind by number, where each belongs to one alone: throws when it is taken, and says which is free.
template <class T> const std::vector<const T*>& numbered() {
  auto& all = T::Registered::inOrder();
  const auto twice = std::ranges::adjacent_find(all, {}, &T::order);
  if (twice == all.end()) return all;
  int free = (*twice)->order;
  while (std::ranges::binary_search(all, free, {}, &T::order)) ++free;
  throw Error(text("%s and %s both have the number %s, %s is free", (*twice)->name, twice[1]->name, (*twice)->order, free));
}
