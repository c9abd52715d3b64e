#pragma once
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

/// Steps by which players raise something with a press: a piece of gear, a mount, a skill. What a step costs, asks and gives is worked out
/// here, without a window, so that the page, its badge and the local server judge alike.

/// Who grows: the player, or the hero.
struct Grower {
  const PlayerFacts& player;
  bool hero = false;
  const CharacterData& data() const { return player.character(hero); }
  Wearer wearer() const { return {data().job, data().sex}; }
  Found<Item> worn(PackageType package, i64 position) const;
};

/// One thing that a step takes or asks.
struct Demand {
  i64 itemtype = 0;  // an item type or a Money; 0: something that is only required, not paid
  i64 have = 0, need = 0;
  Can refusal{};
  std::string level{};  // "2转80级" where a level is asked
  i64 level_held = 0;   // what the character has, as LevelCheck::held
  i64 itself = 0;       // how many of them are the rising piece itself, which counts, but isn't taken
  bool isPower = false;
  bool met() const { return have >= need; }
  i64 paid() const { return need - itself; }
  bool operator==(const Demand&) const = default;
  std::string text() const;  // "12/20" or the level; green if it is met, else red
};

/// The refusal when an item is lacking: the player reads the words and, below them, the ways to get it.
Can lackOf(i64 itemtype, std::string words);

struct Step {
  i64 place = 0, level = 0;       // place: which step of its page, from 1 on; level: the one before the step
  i64 now = 0, next = 0;          // attribute ids; now: before the step; next: after it
  bool top = false;               // whether the highest level is reached
  bool recommended = true;        // false: the step can be taken, but no badge and no flashing button calls for it
  std::vector<Demand> demands{};  // the first one that isn't met says why the step is refused
  bool operator==(const Step&) const = default;

  void pays(const Grower& who, i64 itemtype, i64 num, std::string words = {});  // words: said when it is lacking, above the ways to get it
  void asks(const Grower& who, i64 req_level, Can refusal);
  void asksPower(const Grower& who, i64 power, Can refusal);  // combat power
  void saysWhatIsLacking();                                   // refuses by naming the lacking item, not in the page's own words
  void refuses(Can why) { demands.push_back({.need = 1, .refusal = std::move(why)}); }  // the step can't be taken at all, for this reason
  void ends(Can why) {
    top = true;
    refuses(std::move(why));
  }
  Can can() const;
  bool isReady() const { return bool(can()); }
  bool invites() const { return recommended && isReady(); }
  const Demand& cost(size_t n = 0) const;  // the n-th item that the step takes, from 0; empty, like the next three, if there is none
  const Demand& price() const;             // the money that the step takes
  const Demand& levelAsked() const;
  const Demand& powerAsked() const;
  bool isSame(const Step& o) const { return place == o.place; }
};

/// One window of a growth page: the player's, the hero's, or one of several that share a class.
struct GrowthKind {
  std::string_view view;
  i64 badge = 0;  // a row of RedDotConfig
  bool hero = false;
};

/// The step from a piece to the next one, as its row of ItemUpgradeData says. If it takes further pieces of the same type, the demand also
/// counts the rising piece itself, so it is one higher than what is taken.
Step stepOfPiece(const Grower& who, const Item& worn);
/// The step that makes an item by its formula, `times` of them at once.
Step stepOfFormula(const Grower& who, i64 itemtype, i64 times = 1);
