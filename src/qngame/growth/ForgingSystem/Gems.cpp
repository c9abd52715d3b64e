/*
 * Works out what can be done with the gems of worn pieces, and how much power they give. A Gems
 * reads three packages: the worn pieces, the gems in their slots and the shared storage. stateOf
 * combines the checks for inlaying, replacing and upgrading, and the badge asks it about the worn
 * places. The level sum of the gems decides the suit level, which in turn adds to the combat
 * power.
 */
#include "qngame/growth/ForgingSystem/Gems.h"

#include "core/data/config.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/ItemData.h"

static const Badges badges{[] { the<FactsController>().addBadge(100061400, [] { return Gems({myself()}).checkGemRed(); }); }};

i64 getGemExp(i64 level) {
  if (level < 1) return 0;
  // Level 3 passes the loop twice and gives 9.
  i64 worth = 1;
  while (--level > 0) worth *= 3;
  return worth;
}
i64 getGemCount(const Item& stored) { return std::max(stored.exdata[ITEM_FIELD_DATA_PILE_NUM], stored.item_num); }

// The packages are held by reference, so the player's facts must outlive this object.
Gems::Gems(const Grower& who)
    : worn(who.player.package(who.hero ? PACKAGE_TYPE_HERO_ZSZB : PACKAGE_TYPE_EQUIP_NORMAL)),
      gems(who.player.package(who.hero ? PACKAGE_TYPE_HERO_GEM : PACKAGE_TYPE_GEM)),
      storage(who.player.package(PACKAGE_TYPE_GEM_STORAGE)),
      job(who.data().job) {}

Found<Item> Gems::inlaid(i64 place, i64 slot) const {
  // Place 2, slot 3 has the key (2 - 1) * 6 + 3 = 9, and placeOfGem(9) leads back to place 2.
  const auto at = gems.find(getGemPos(place, slot));
  return at == gems.end() ? nullptr : &at->second;
}
std::vector<Item> Gems::getTheGemItemsByGemType(i64 type) const {
  std::vector<Item> found;
  for (auto& [cell, item] : storage)
    if (getGemTypeByItemType(item.item_type) == type) found.push_back(item);
  // Within one gem type, a higher item type means a higher level: 50020300 is type 2, level 3.
  std::ranges::stable_sort(found, std::greater(), &Item::item_type);
  return found;
}
Can Gems::canInlay(i64 place, i64 slot) const {
  if (const Can can = hasPiece(place); !can) return can;
  return getTheGemItemsByGemType(slot).empty() ? "暂无可装备魂石,请前往获取" : Can();
}
bool Gems::haveGemCanTHCheck(const Item& gem) const {
  const auto stored = getTheGemItemsByGemType(getGemTypeByItemType(gem.item_type));
  return !stored.empty() && stored.front().item_type > gem.item_type;  // the best gem comes first, and has the highest number
}
bool Gems::haveGemCanSJCheck(const Item& gem) const {
  const i64 level = getGemLvByItemType(gem.item_type);
  if (level >= GEM_MAX_LEVEL) return false;
  // The gem in the slot counts as material too. At level 2 it is worth 3, and level 3 takes 9, so
  // two stored gems of level 2 or six of level 1 suffice.
  i64 worth = getGemExp(level);
  for (auto& item : getTheGemItemsByGemType(getGemTypeByItemType(gem.item_type)))
    worth += getGemExp(getGemLvByItemType(item.item_type)) * getGemCount(item);
  return worth >= getGemExp(level + 1);
}

Gems::State Gems::stateOf(i64 place, i64 slot) const {
  const auto gem = inlaid(place, slot);
  if (!gem) return canInlay(place, slot) ? Inlay : None;
  // Checked before the upgrade, so a better stored gem is offered as a replacement and not counted
  // as material.
  if (haveGemCanTHCheck(*gem)) return Replace;
  return haveGemCanSJCheck(*gem) ? Upgrade : None;
}
Gems::State Gems::stateOf(i64 place) const {
  State most = None;
  // std::max picks the most urgent slot, which relies on the order of the values in State.
  for (i64 slot = 1; slot <= EQUIP_POS_MAX_GEM_NUM; ++slot) most = std::max(most, stateOf(place, slot));
  return most;
}
bool Gems::checkGemRed() const {
  return std::ranges::any_of(worn, [this](auto& piece) { return stateOf(piece.first) != None; });
}
bool Gems::hasOnlyTopGems(i64 place) const {
  for (i64 slot = 1; slot <= EQUIP_POS_MAX_GEM_NUM; ++slot)
    if (const auto gem = inlaid(place, slot); !gem || getGemLvByItemType(gem->item_type) < GEM_MAX_LEVEL) return false;
  return true;
}

i64 Gems::getTheGemAllLv() const {
  i64 sum = 0;
  // Counts gems even where no piece is worn, unlike getGemTotalFight.
  for (auto& [key, gem] : gems) sum += getGemLvByItemType(gem.item_type);
  return sum;
}
static const TargetRule total{TARGET_GEM_LEVELS, [](const PlayerFacts& who, i64, i64) { return Gems({who}).getTheGemAllLv(); }};
i64 Gems::getGemSuitLv() const {
  i64 level = 0;
  // Climbs one level at a time and stops at the first missing row or unmet sum, so suit levels
  // must be consecutive from 1. Below the first requirement the result is 0.
  while (const auto next = table<GemSuitData>().find(level + 1)) {
    if (next->req_total_level > getTheGemAllLv()) break;
    ++level;
  }
  return level;
}
i64 Gems::getGemTotalFight() const {
  const auto suit = table<GemSuitData>().find(getGemSuitLv());
  i64 power = suit ? fightCapacity(suit->attribute_id, int(job)) : 0;
  for (auto& [key, gem] : gems) {
    const auto row = getItemData(gem.item_type);
    const bool isInUse = worn.contains(placeOfGem(key));
    if (isInUse && row && !row->attribute_id.empty()) power += fightCapacity(row->attribute_id.front(), int(job));
  }
  return power;
}
