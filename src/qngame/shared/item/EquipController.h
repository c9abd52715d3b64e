#pragma once
#include "qngame/shared/item/BagController.h"

/// What requirements ask of a character, and which pieces make a suit.

/// Whether a character reaches a requirement level.
struct LevelCheck {
  bool met = true;
  i64 held = 0;        // the own value in the form of the requirement: a stage of class change or turns and level
  std::string need{};  // "2转80级"
  explicit operator bool() const { return met; }
  std::string refusal() const { return text("需要%s", need); }
  std::string opensAt() const { return text("%s开启", need); }
};
std::string getReqLevelStr(i64 req_level);                            // "2转80级", "3阶"
LevelCheck check_level(i64 req_level);                                // the player
LevelCheck check_level(i64 req_level, const CharacterData& who);      // the player or the hero
LevelCheck check_req_level(i64 req_level, i64 own_level);             // any requirement level
std::string levelCondition(i64 req_level, const CharacterData& who);  // what one has of it, in green or red; nothing where none is asked
Can check_req_id(std::span<const i64> items, std::span<const i64> counts);
Can check_req_id(i64 item_type, i64 count);
Can check_req_money(Money money, i64 amount);

bool checkEquipBelong(const Item& item, const CharacterData& who);  // made for this job and sex
Can CheckCanEquipOn(const Item& item, const CharacterData& who);    // and the level is reached

std::vector<Item> getItemsByEquipType(ItemSort sort);  // in the bag
inline i64 adaptationEquipJob(i64 item_type) { return getMainPlayerEquip(item_type); }
std::vector<Item> asWorn(std::vector<Item> items);  // the same, for a list of prizes
std::vector<Item> awardsOf(std::span<const i64> types, std::span<const i64> nums = {});

/// The worn pieces of an item's suit.
struct SuitRequest {
  i64 item_type = 0;
  const Package* equipData = nullptr;  // what is worn; the player's package of that sort without it
  std::vector<i64> posNum{};           // the suit's positions; all of the sort without it
  i64 job = 0;
  i64 suitlv = 0;  // counted from this level on; the item's own without it
  int col = 1;     // pieces a line
};
struct SuitShow {
  std::string text;
  i64 have = 0, max = 0;
  bool complete() const { return have >= max; }
};
SuitShow getTheSuitShowInfo(const SuitRequest& request);
