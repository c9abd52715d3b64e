#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "qngame/growth/LegendEquip/GodWeapon.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/EquipData.h"

namespace {
const Answer<c2s::up_god_equip_star> raiseStar{[](Session& s, const c2s::up_god_equip_star& m) {
  const ServerPlayer player(s);
  for (auto& kind : GodWeapon::kinds) {
    const auto piece = GodWeapon({player, kind.hero}, kind).steps.front();
    if (kind.package != m.package_type || piece.item.item_id != m.item_id || !m.item_id) continue;
    if (!payStep(s, piece)) return;
    Item raised = piece.item;
    raised.item_type = piece.made;
    const bool becomesNextPiece = piece.star >= godStars;
    raised.exdata.set(ITEM_FIELD_DATA_GOD_STAR_LEVEL, becomesNextPiece ? 0 : piece.star + 1);
    Belongings(s).put(raised);
    s.send(s2c::option_suc{OP_UP_SUC});
    return updateAttributes(s);
  }
  s.refuse("物品不存在");
}};

constexpr std::array<i64, 7> materials{60032001, 60032002, 60032003, 60032004, 60032006, 60036006, 60060011};
/// Shards of the god weapon only serve to forge it, so bosses drop none once it is worn.
i64 nextMaterial(Session& s, i64 bossesBefore) {
  constexpr i64 weaponShard = 60032002;
  List wanted(materials.begin(), materials.end());
  if (GodWeapon({ServerPlayer(s)}, GodWeapon::kinds[0]).steps.front().isWorn()) std::erase(wanted, weaponShard);
  return wanted[size_t(bossesBefore) % wanted.size()];
}

struct LegendSpoils {
  i64 next = 0;  // how many bosses have left something so far
};
const Kept<LegendSpoils> legendSpoils{"LegendSpoils"};
/// Artifacts come in pairs, since two make the next level: for each place a pair for the player, then one for the hero.
i64 nextArtifact(Session& s, i64 bossesBefore) {
  const i64 pair = bossesBefore / 2;
  const bool isForHero = hasHero(s) && pair % 2 == 1;
  const i64 place = pair / 2 % suitSize(ITEM_SORT_ZZZB) + 1;
  return getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, place, 1, isForHero ? heroOf(s) : playerOf(s));
}
/// How many pieces of that type lie in the storage that takes loot while the bag is full.
i64 countStored(const Belongings& own, i64 item_type) {
  const auto storage = own.packages().find(PACKAGE_TYPE_BOSS_PRIZE_STORAGE);
  if (storage == own.packages().end()) return 0;
  return std::ranges::count_if(storage->second, [=](auto& cell) { return cell.second.item_type == item_type; });
}
/// Each boss drops a material for legend equipment and an artifact of the first level, both in a fixed order.
const OnKill spoils{[](Session& s, i64 monster) {
  constexpr i64 each = 10;
  Belongings own(s);
  if (!isBoss(monster)) return;
  const i64 bossesBefore = s.character.part<LegendSpoils>().next++;
  own.give(nextMaterial(s, bossesBefore), each);
  const i64 artifact = nextArtifact(s, bossesBefore);
  constexpr i64 most = 2;  // two artifacts make one of the next level
  if (own.count(artifact) + countStored(own, artifact) < most) return own.give(artifact);
  const auto formula = getItemFormulaData(artifact);  // gives the material of a third artifact instead, which takes less room
  own.give(nth(formula->req_id, 1), nth(formula->req_num, 1));
}};

/// A ready-made character wears some pieces of each family, and has materials to raise them.
const ReadyWith pieces{[](Session& s, Belongings& own) {
  constexpr i64 supreme = 11110050;                                      // the first supreme piece
  const auto wear = [&](ItemSort sort, const List& places, bool hero) {  // pieces of the first level
    for (i64 place : places)
      own.put({.item_type = getTheLegendEquipIdByRules(sort, place, 1, hero ? heroOf(s) : playerOf(s)),
               .grid = place,
               .package_type = *packageOf(sort, hero)});
  };
  wear(ITEM_SORT_RXSZ, {1}, OfPlayer);
  own.put({.item_type = supreme, .grid = getEquipPosByItemType(supreme), .package_type = PACKAGE_TYPE_RXSZ});
  wear(ITEM_SORT_SPECIAL_RING, {1, 2, 3}, OfPlayer);
  wear(ITEM_SORT_ZZZB, {1, 2}, OfPlayer);
  wear(ITEM_SORT_WARD_WINGS, {1, 2}, OfPlayer);
  wear(ITEM_SORT_WARD_HORSE, {1}, OfPlayer);
  if (hasHero(s)) {
    wear(ITEM_SORT_HERO_SZ, {2}, OfHero);
    wear(ITEM_SORT_SPECIAL_RING, {1}, OfHero);
    wear(ITEM_SORT_ZZZB, {1}, OfHero);
  }
  own.give(getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, 1, 1, playerOf(s)), 3);
  for (i64 material : materials) own.give(material, 60);
}};
}  // namespace
