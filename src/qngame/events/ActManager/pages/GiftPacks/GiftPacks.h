#pragma once
#include "qngame/events/ActManager/Act.h"

/// Packs that are sold for diamonds, each so many times.
struct GiftPacks {
  struct Conf {
    i64 index, req_diamond;
    std::optional<i64> req_vip, req_count, showLevel, showSB;  // from that turn of reincarnation on; while a piece is worn there
    std::optional<bool> kfbm, fix_hero;                        // with a flag in its corner; equipment is the hero's
    std::optional<std::string> title;                          // while there is no picture of it
    std::vector<Goods> award;
  };
  struct Pack : Deal {
    const Conf* conf = nullptr;
    i64 left = 0;
    bool operator==(const Pack&) const = default;
  };
  enum Places { Bought };  // the number before the first pack's
  i64 diamonds;
  std::vector<Pack> packs;

  explicit GiftPacks(const Act& act);
  const auto& deals() const { return packs; }
  bool isOpen(const Act& act) const { return act.festival || std::ranges::any_of(packs, isReady); }
  bool isRed(const Act& act) const;
  bool operator==(const GiftPacks&) const = default;
};
