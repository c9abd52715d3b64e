/*
 * Works out, from a player's facts, what can be done with the combo set: raise worn pieces,
 * exchange essence for pieces, or take surplus ones apart. Each constructor takes a snapshot that
 * the windows and badges read, so a new one has to be built after the facts change.
 */
#include "qngame/growth/CombineEquip/Combine.h"

#include "core/data/config.h"
#include "core/net/message.h"

i64 comboHarmToMonsters(const PlayerFacts& who) {
  struct CfgEtc {
    i64 nq_magic_add_monster_dmg;
  };
  const bool isActivated = who.numbers(MODULE_TYPE_LEGEND_ITEM)[LEGEND_ITEM_COMBO] == COMBO_ACTIVATED;
  return isActivated ? constants<CfgEtc>().nq_magic_add_monster_dmg : 0;
}

ComboRise::ComboRise(const Grower& who, const Kind&) {
  for (auto& [place, item] : who.player.package(PACKAGE_TYPE_HJZB)) {
    Piece piece{stepOfPlace(who, ITEM_SORT_HJZB, PACKAGE_TYPE_HJZB, place)};
    const Grower player{who.player};  // the badge depends on the player's level, the step on the hero's
    piece.isRed = stepOfPlace(player, ITEM_SORT_HJZB, PACKAGE_TYPE_HJZB, place).isReady();
    for (auto& demand : piece.demands) {
      if (!demand.levelText.empty()) demand.refusal = "英雄等级不足！";
      // Only the reason is replaced here. Money keeps the refusal it came with.
      if (demand.itemtype && !isMoney(demand.itemtype)) demand.refusal.why = "材料不足！";
    }
    // Level demands move to the front and the rest keep their order: material, money, level
    // becomes level, material, money.
    std::ranges::stable_partition(piece.demands, [](auto& demand) { return !demand.levelText.empty(); });
    steps.push_back(std::move(piece));
  }
  // Keeps the promise that steps is never empty, so a page has a step to show even with nothing
  // worn.
  if (steps.empty()) steps.emplace_back().refuses("尚未穿戴合击装备");
}

static Demand firstMaterial(const PlayerFacts& player, std::span<const i64> items, std::span<const i64> nums) {
  // An empty demand has no item type, which makes an offer not ready and a worn piece not
  // raisable.
  if (items.empty()) return {};
  return {items.front(), player.owned(items.front()), valueAt(nums, 0)};
}
/// What the worn piece of that level needs for its next one; nothing if no piece is worn there, or it has the highest level.
static Demand materialToRaise(const PlayerFacts& player, i64 place, i64 wornLevel) {
  if (!wornLevel) return {};
  constexpr Wearer everybody{};
  const i64 worn = getTheLegendEquipIdByRules(ITEM_SORT_HJZB, place, wornLevel, everybody);
  const auto upgrade = getItemUpgradeData(worn);
  return upgrade ? firstMaterial(player, upgrade->req_id, upgrade->req_num) : Demand{};
}
/// A second piece would only use up the essence for raising the first, unless the tables let pieces rise by further pieces.
bool ComboExchange::Offer::hasBadge() const {
  const bool canRise = rise.itemtype;
  return isReady() && (!worn || (canRise && isTakenByUpgrades(item_type)));
}
ComboExchange::ComboExchange(const PlayerFacts& player) {
  const WornSuit worn(player.package(PACKAGE_TYPE_HJZB), CombineEquipConst::places);
  for (i64 type : CombineEquipConst::DH_item_types) {
    const auto formula = getItemFormulaData(type);
    // A type without a formula is left out, so an offer's index need not match its place.
    if (!formula) continue;
    const i64 place = getEquipPosByItemType(type);
    const i64 wornLevel = worn.levelAt(place);
    Offer offer{.item_type = type,
                .worn = wornLevel,
                .material = firstMaterial(player, formula->req_id, formula->req_num),
                .rise = materialToRaise(player, place, wornLevel)};
    const Demand levelOfHero = stepOfFormula({player, OfHero}, type).levelAsked();
    // Otherwise canHeroWear keeps its default, which lets the offer be ready.
    if (!levelOfHero.met()) offer.canHeroWear = text("英雄%s可兑换", levelOfHero.levelText);
    offers.push_back(std::move(offer));
  }
}

ComboScrap::ComboScrap(const PlayerFacts& player) {
  const WornSuit worn(player.package(PACKAGE_TYPE_HJZB), CombineEquipConst::places);
  // With level 3 worn, pieces of levels 1 to 3 in that place are surplus and level 4 is not. An
  // empty place counts as level 0, so its pieces are kept.
  for (auto& [cell, item] : player.package(PACKAGE_TYPE_NORMAL))
    if (getNewItemType(item.item_type) == ITEM_SORT_HJZB &&
        getEquipLevelByItemType(item.item_type) <= worn.levelAt(getEquipPosByItemType(item.item_type)))
      pieces.push_back(item);
  for (size_t i = 0; i < yields.size(); ++i) held[i] = player.owned(yields[i]);
}
