#pragma once
#include "qngame/shared/item/BagController.h"

/// Whether characters meet requirements, and which pieces make a suit.

/// Whether a character reaches a required level (ReqLevel).
struct LevelCheck {
  bool met = true;
  i64 held = 0;        // what the character has, in the form of the requirement: a stage of class change, or turns and level
  std::string need{};  // "2转80级"
  i64 asked = 0;       // the required level that this is about, as in tables
  explicit operator bool() const { return met; }
  std::string heldAndNeed() const;  // "8转300级/2转80级", "2阶/3阶"
  std::string refusal() const { return text("需要%s", need); }
  std::string opensAt() const { return text("%s开启", need); }
};
std::string getReqLevelStr(i64 req_level);                        // "2转80级", "3阶"
LevelCheck check_level(i64 req_level);                            // checks the player
LevelCheck check_level(i64 req_level, const CharacterData& who);  // checks the player or the hero
LevelCheck check_req_level(i64 req_level, i64 own_level);         // checks a level that the caller gives
/// The own and the required level, green if it is reached, else red; "" if none is required.
std::string levelCondition(i64 req_level, const CharacterData& who);
Can check_req_id(std::span<const i64> items, std::span<const i64> counts);
Can check_req_id(i64 item_type, i64 count);
Can check_req_money(Money money, i64 amount);

bool checkEquipBelong(const Item& item, const CharacterData& who);  // whether it is made for that character's job and sex
Can CheckCanEquipOn(const Item& item, const CharacterData& who);    // whether that character may wear it, by job, sex and level

std::vector<Item> getItemsByEquipType(ItemSort sort);                                   // equipment of that sort in the bag
inline i64 adaptationEquipJob(i64 item_type) { return getMainPlayerEquip(item_type); }  // the same piece in the player's form
std::vector<Item> asWorn(std::vector<Item> items);  // prizes in the form for the player, or for the hero if only heroes wear them
/// The awards that a table lists, as giveAwards() gives them: equipment for the player's job, and as much experience as suits their level.
std::vector<Item> awardsOf(std::vector<Item> listed);
std::vector<Item> awardsOf(std::span<const i64> types, std::span<const i64> nums = {});

/// Which pieces of an item's suit to count.
struct SuitRequest {
  i64 item_type = 0;
  const Package* equipData = nullptr;  // the worn pieces; null: those of the player
  std::vector<i64> posNum{};           // the positions that belong to the suit; empty: all of that sort
  i64 job = 0;
  i64 suitlv = 0;                           // the least level of pieces that count; 0: the item's own
  int col = 1;                              // how many pieces stand in a line of the text
  std::string_view wornColour = "#46b038";  // of the names of worn pieces
  std::string afterTitle{};                 // words behind the title
};
struct SuitShow {
  std::string text;
  i64 have = 0, max = 0;
  bool complete() const { return have >= max; }
};
SuitShow getTheSuitShowInfo(const SuitRequest& request);
