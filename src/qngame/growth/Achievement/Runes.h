#pragma once
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/RuneData.h"

/// Runes strengthen the player who wears them. Floors of the heaven pass open their slots. Runes that aren't worn lie in a storage.

constexpr std::array<std::string_view, runeKinds> runeKindNames{"青龙", "白虎", "朱雀", "玄武"};
i64 attributeIdOfRune(i64 item_type);  // the id of the attributes that the rune gives; 0: none

/// Open: no stored rune is better than what the slot holds, which may be nothing.
enum class RuneSlotState { Locked, Open, CanWear, CanReplace };
struct RuneSlot {
  i64 slot = 0, req_layer = 0;  // req_layer: how many floors of the heaven pass open the slot
  RuneSlotState state{};
  Item worn{};       // without an item_type if the slot is empty
  i64 proposal = 0;  // item_id of the stored rune to put into this slot; 0: none
  bool operator==(const RuneSlot&) const = default;
};
struct RuneSet {
  i64 kind;
  std::vector<RuneSlot> slots;
  RuneSet(const PlayerFacts& who, i64 kind);
  bool canImprove() const;
  bool operator==(const RuneSet&) const = default;
};

/// The worn runes, and what the next level of each costs.
struct RuneLevels {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"RuneUpLevelView", 100303005}}};
  struct Rune : Step {
    Item item{};
    bool operator==(const Rune&) const = default;
  };
  std::vector<Rune> steps;  // never empty: if no rune is worn, a single step with place 0
  static constexpr i64 placeOf(i64 kind, i64 slot) { return kind * 10 + slot; }
  static constexpr i64 kindAt(i64 place) { return place / 10; }
  static constexpr i64 slotAt(i64 place) { return place % 10; }
  explicit RuneLevels(const Grower& who, const Kind& kind = kinds[0]);
  bool operator==(const RuneLevels&) const = default;
};

/// Runes that can be made.
struct RuneExchange {
  struct Entry {
    i64 itemtype = 0;  // the variant for the player's job and sex
    Found<ItemFormulaData> formula{};
    i64 gold = 0, material = 0;  // how much of them the player has
    bool isBetter = false;       // whether it is better than the rune in its slot
    bool isWanted = false;       // whether its slot is open and the player has no rune as good for it
    bool hasGold() const { return gold >= formula->spend_money; }
    bool hasMaterial() const { return formula->req_id.empty() || formula->req_num.empty() || material >= formula->req_num[0]; }
    bool canMake() const { return hasGold() && hasMaterial(); }
    bool hasBadge() const { return canMake() && isWanted; }  // an unwanted rune would only use up tokens
    bool operator==(const Entry&) const = default;
  };
  std::vector<Entry> entries;
  explicit RuneExchange(const PlayerFacts& who);
  bool operator==(const RuneExchange&) const = default;
};

/// Recycling of stored runes. The player's setting says which are ticked: 1 none, 2 the lowest quality, 3 the next one as well ...
bool checkRuneCanRecyle(const PlayerFacts& who, i64 item_type);  // whether its slot holds a rune that is at least as good
bool checkRuneCanSelected(const PlayerFacts& who, i64 item_type, i64 setting);
i64 getRecycleSetting(const PlayerFacts& who);
bool canRecycleRunes(const PlayerFacts& who);
