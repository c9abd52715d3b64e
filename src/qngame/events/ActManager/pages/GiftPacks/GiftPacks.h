#pragma once
#include "qngame/events/ActManager/Act.h"

/// Packs that are sold for diamonds, each a limited number of times.
struct GiftPacks {
  struct Conf {
    i64 index, req_diamond;
    /// req_count: how often the pack is sold, once if absent. The page shows it from the turn of reincarnation showLevel on, and if showSB
    /// names a place, only while a hot-blood piece is worn there.
    std::optional<i64> req_vip, req_count, showLevel, showSB;
    std::optional<bool> kfbm, fix_hero;  // kfbm: has a flag in its corner; fix_hero: equipment in it is for the hero
    std::optional<std::string> title;    // its name, shown if there is no picture of that
    std::vector<Goods> award;
  };
  struct Pack : Deal {
    const Conf* conf = nullptr;
    i64 left = 0;
    bool operator==(const Pack&) const = default;
  };
  enum Places { Bought };  // the number at keys[Bought] + index counts how often that pack was bought
  i64 diamonds;
  std::vector<Pack> packs;

  explicit GiftPacks(const Act& act);
  const auto& deals() const { return packs; }
  bool isOpen(const Act& act) const { return act.festival || std::ranges::any_of(packs, isReady); }
  bool isRed(const Act& act) const;
  bool operator==(const GiftPacks&) const = default;
};
