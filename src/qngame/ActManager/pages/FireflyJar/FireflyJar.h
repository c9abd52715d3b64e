#pragma once
#include "qngame/ActManager/Act.h"

/// Fireflies that come by themselves, one every few minutes, until the jar is full.
struct FireflyJar {
  enum Keys { Since };  // the moment from which on they are counted
  i64 seconds, size;    // for one; the jar's
  i64 since, caught;
  Deal take;

  explicit FireflyJar(const Act& act);
  std::vector<Deal> deals() const { return {take}; }
  bool isFull() const { return caught == size; }
  bool isRed(const Act&) const { return isFull(); }
  bool operator==(const FireflyJar&) const = default;
};
