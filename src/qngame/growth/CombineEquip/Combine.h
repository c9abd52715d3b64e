#pragma once
#include "qngame/growth/CombineEquip/messages.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/WornSuit.h"

/// The combo set: ten pieces that strengthen both the player and the hero. The tables say what each piece is made of, and what raises it.
namespace CombineEquipConst {
constexpr i64 places = 10, topLevel = 15;
constexpr double EFFECT_SPEED = 1;  // seconds from one play of the combined skill's effect to the next
constexpr float EFFECT_SCALE = 0.6f;
constexpr i64 ITEM_ID = 60093001;  // the book that activates the combined skill of the player and the hero
constexpr std::array<i64, places> DH_item_types{1110010, 1120010, 1130010, 1140010, 1150010, 1160010, 1170010, 1180010, 1190010, 1200010};
constexpr std::array<std::string_view, places> EQUIP_NAME{"天枢", "天璇", "天玑", "天权", "玉衡", "开阳", "摇光", "洞明", "隐元", "北辰"};
}  // namespace CombineEquipConst
i64 comboHarmToMonsters(const PlayerFacts& who);  // what the book adds to the harm of a combined blow; 0: not read yet

struct ComboSet {
  std::vector<PieceStep> pieces;
  explicit ComboSet(const PlayerFacts& player)
      : pieces(stepsOfPlaces({player}, ITEM_SORT_HJZB, PACKAGE_TYPE_HJZB, CombineEquipConst::places)) {}
  bool operator==(const ComboSet&) const = default;
};

/// Raises worn pieces. Each step needs a level of the hero. If the level is too low, the refusal names it before the materials.
struct ComboRise {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"CombineUpLevel", 0, OfHero}}};
  struct Piece : PieceStep {
    bool isRed = false;  // whether a badge is lit, which depends on the player's level, not on the hero's
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> steps;  // never empty: if nothing is worn, a single step with place 0
  ComboRise(const Grower& who, const Kind&);
  bool operator==(const ComboRise&) const = default;
};

/// Makes pieces out of essence, also for places that are already filled.
struct ComboExchange {
  struct Offer {
    i64 item_type = 0;
    i64 worn = 0;       // the level of the piece that is worn in its place; 0: none
    Demand material{};  // what the offered piece is made of
    Demand rise{};      // what the worn piece needs for its next level
    Can canHeroWear{};  // refuses while the hero's level is too low
    bool isReady() const { return material.itemtype && material.met() && canHeroWear; }
    bool hasBadge() const;
    bool isSame(const Offer& o) const { return item_type == o.item_type; }
    bool operator==(const Offer&) const = default;
  };
  std::vector<Offer> offers;
  explicit ComboExchange(const PlayerFacts& player);
  bool operator==(const ComboExchange&) const = default;
  bool isRed() const { return std::ranges::any_of(offers, &Offer::hasBadge); }
};

/// Pieces in the bag that are no better than the worn ones, and the materials gained by taking them apart.
struct ComboScrap {
  static constexpr std::array<i64, 2> yields{60036101, 60036102};  // item types of the materials
  std::vector<Item> pieces;
  std::array<i64, 2> held{};  // how much of each material the player has
  explicit ComboScrap(const PlayerFacts& player);
  bool operator==(const ComboScrap&) const = default;
};
