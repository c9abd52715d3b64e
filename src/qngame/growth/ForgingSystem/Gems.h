#pragma once
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/shared/growth/Step.h"

/// Soul stones are gems in the slots of worn pieces. Each piece has six slots, and slot n takes gems of type n. Gems that aren't in use lie
/// outside the bag, in a storage that the player and the hero share. It is never full.
constexpr i64 EQUIP_POS_MAX_GEM_NUM = 6, GEM_MAX_LEVEL = 10;
constexpr i64 getGemTypeByItemType(i64 item_type) { return item_type % 1000000 / 10000; }
constexpr i64 getGemLvByItemType(i64 item_type) { return item_type % 10000 / 100; }
constexpr i64 getGemItemTypeByRule(i64 type, i64 level) { return 50000000 + type * 10000 + level * 100; }
constexpr i64 getGemPos(i64 place, i64 slot) { return (place - 1) * EQUIP_POS_MAX_GEM_NUM + slot; }  // key of the gem in its package
constexpr i64 placeOfGem(i64 key) { return (key - 1) / EQUIP_POS_MAX_GEM_NUM + 1; }
i64 getGemExp(i64 level);  // how many gems of level 1 a gem of that level is worth; three gems make one of the next level
i64 getGemCount(const Item& stored);

class Gems {
 public:
  explicit Gems(const Grower& who);
  /// What can be done with a slot or a place. Higher values are more urgent.
  enum State { None, Upgrade, Replace, Inlay };
  State stateOf(i64 place, i64 slot) const;
  State stateOf(i64 place) const;
  bool checkGemRed() const;              // whether something can be done with the gems of any worn piece
  bool hasOnlyTopGems(i64 place) const;  // whether every slot holds a gem of the highest level

  Can hasPiece(i64 place) const { return worn.contains(place) ? Can() : "请先穿戴装备"; }
  Can canInlay(i64 place, i64 slot) const;  // whether a piece is worn there, and a gem for its slot is stored
  Found<Item> inlaid(i64 place, i64 slot) const;
  std::vector<Item> getTheGemItemsByGemType(i64 type) const;  // stored gems of that type, the best first
  bool haveGemCanTHCheck(const Item& gem) const;              // whether a better gem of its type is stored
  bool haveGemCanSJCheck(const Item& gem) const;              // whether the stored gems of its type suffice to raise it

  i64 getTheGemAllLv() const;    // the levels of all gems in slots, added up
  i64 getGemSuitLv() const;      // the level of the suit that this sum has reached
  i64 getGemTotalFight() const;  // combat power of all gems in use and of their suit

  const Package& worn;

 private:
  const Package &gems, &storage;
  i64 job;
};
struct GemSuitData {
  i64 suit_level, req_total_level, attribute_id;
};
