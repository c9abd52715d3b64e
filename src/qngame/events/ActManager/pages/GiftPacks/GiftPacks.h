#pragma once
#include "qngame/events/ActManager/Act.h"

/// Packs that are sold for diamonds. Each can be bought a limited number of times.
struct GiftPacks {
  struct Conf {
    i64 index, req_diamond;
    std::optional<i64> req_vip;
    std::optional<i64> req_count;      // how often a player can buy the pack; once if absent
    std::optional<i64> showLevel;      // the turn of reincarnation from which the page lists it
    std::optional<i64> showSB;         // the page lists it only while a hot-blood piece is worn in this place
    std::optional<bool> kfbm;          // whether it has a flag in its corner
    std::optional<bool> fix_hero;      // whether its equipment is for the hero
    std::optional<std::string> title;  // its name, shown if there is no picture of the name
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
