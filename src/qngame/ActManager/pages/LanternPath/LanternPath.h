#pragma once
#include "qngame/ActManager/Act.h"

/// Oil that is poured lights one lantern after the other. Each has a gift for everybody, and one for who has become the boat's owner.
struct LanternPath {
  struct Conf {
    i64 oil;  // that it takes in all
    std::vector<Goods> free, patron;
  };
  struct Patron {
    i64 diamonds;
    std::vector<Goods> goods;
  };
  struct Lantern {
    i64 number, oil;
    Deal free, patron;
    bool operator==(const Lantern&) const = default;
  };
  enum Keys { Poured, TakenFree, Owner, TakenPatron };
  enum Operations { Pour = 0, BecomeOwner = 50, PatronGifts = 100 };  // the free gifts are called by their lanterns
  static constexpr i64 oilItem = 60470002;
  i64 poured, oil;
  std::vector<Lantern> lanterns;
  Deal owner;

  explicit LanternPath(const Act& act);
  std::vector<Deal> deals() const;
  i64 lit() const;
  bool isFull() const { return lit() == i64(lanterns.size()); }
  bool isRed(const Act& act) const;
  bool operator==(const LanternPath&) const = default;
};
