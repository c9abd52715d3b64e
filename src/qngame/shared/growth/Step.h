#pragma once
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// Whatever is raised by a press: a piece, a mount, a grid. What a press costs, asks and gives is worked out here, without a window, so
/// that the page, its badge and the local server judge alike.

/// Who grows: the player, or the hero.
struct Grower {
  const PlayerFacts& player;
  bool hero = false;
  const CharacterData& data() const { return player.who(hero); }
  Wearer wearer() const { return {data().job, data().sex}; }
  Found<Item> worn(PackageType package, i64 position) const;
};

/// One thing that a step takes or asks.
struct Demand {
  i64 itemtype = 0;  // an item, or money under its number; 0: nothing that is paid
  i64 have = 0, need = 0;
  Can refusal{};
  std::string level{};  // "2转80级" where a level is asked
  i64 level_held = 0;   // and the own one, in the same form
  i64 itself = 0;       // of these, how many are the piece that rises: counted, but not paid
  bool isPower = false;
  bool met() const { return have >= need; }
  i64 paid() const { return need - itself; }
  bool operator==(const Demand&) const = default;
  std::string text() const;  // "12/20" or the level, green or red
};

/// An item is lacking: the page's own words for it, above the ways to get it.
Can lackOf(i64 itemtype, std::string words);

struct Step {
  i64 place = 0, level = 0;       // which one of the page's, and how far it is
  i64 now = 0, next = 0;          // attributes before and after
  bool top = false;               // there is no next level
  bool wanted = true;             // else it can be made, but nothing calls to it
  std::vector<Demand> demands{};  // in the order in which they refuse
  bool operator==(const Step&) const = default;

  void pays(const Grower& who, i64 itemtype, i64 num, std::string words = {});  // of a lack, which leads to the ways to get it
  void asks(const Grower& who, i64 req_level, Can refusal);
  void asksPower(const Grower& who, i64 power, Can refusal);                            // combat power
  void saysWhatIsLacking();                                                             // rather than what can't be done
  void refuses(Can why) { demands.push_back({.need = 1, .refusal = std::move(why)}); }  // whatever is there
  void ends(Can why) {
    top = true;
    refuses(std::move(why));
  }
  Can can() const;
  bool isReady() const { return bool(can()); }
  bool invites() const { return wanted && isReady(); }
  const Demand& cost(size_t n = 0) const;  // the n-th item that it takes; an empty demand without it, like the others
  const Demand& price() const;             // the money
  const Demand& levelAsked() const;
  const Demand& powerAsked() const;
  bool isSame(const Step& o) const { return place == o.place; }
};

/// What every page's record says of itself: one row for the player, one for the hero, one for each twin.
struct GrowthKind {
  std::string_view view;
  i64 badge = 0;  // a row of RedDotConfig
  bool hero = false;
};

/// The step of a piece to the next one, as upgrade rows have it. Every family of pieces that grows so takes this. Pieces that eat their
/// likes ask for one more than they take: the piece itself, worn or not.
Step stepOfPiece(const Grower& who, const Item& worn);
/// Making an item by its formula, so many at once.
Step stepOfFormula(const Grower& who, i64 itemtype, i64 times = 1);
