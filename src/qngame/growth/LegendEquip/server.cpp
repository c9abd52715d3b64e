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
    if (!takeStep(s, piece)) return;
    Item raised = piece.item;
    raised.item_type = piece.made;
    raised.exdata.set(ITEM_FIELD_DATA_GOD_STAR_LEVEL, piece.star < godStars ? piece.star + 1 : 0);
    Belongings(s).put(raised);
    s.send(s2c::option_suc{OP_UP_SUC});
    return tellFight(s);
  }
  s.refuse("物品不存在");
}};

constexpr std::array<i64, 7> materials{60032001, 60032002, 60032003, 60032004, 60032006, 60036006, 60060011};
/// The material that a boss leaves this time. Shards of the god weapon only serve to forge it, so bosses leave none once it is worn.
i64 materialOf(Session& s, i64 turn) {
  constexpr i64 weaponShard = 60032002;
  List wanted(materials.begin(), materials.end());
  if (GodWeapon({ServerPlayer(s)}, GodWeapon::kinds[0]).steps.front().isWorn()) std::erase(wanted, weaponShard);
  return wanted[size_t(turn) % wanted.size()];
}

/// Each boss leaves a material for legend equipment, a different one each time, and an artifact of the first level. Artifacts come in
/// pairs, since two make the next level: a pair for the player, then one for the hero. If the player already has two, the boss leaves the
/// materials of the artifact instead, which take less room.
struct LegendSpoils {
  i64 next = 0;
};
const Kept<LegendSpoils> legendSpoils{"LegendSpoils"};
const OnKill spoils{[](Session& s, i64 monster) {
  constexpr i64 each = 10;
  Belongings own(s);
  if (!isBoss(monster)) return;
  const i64 turn = s.character.part<LegendSpoils>().next++;
  own.give(materialOf(s, turn), each);
  const i64 pair = turn / 2;
  const Wearer wearer = hasHero(s) && pair % 2 ? heroOf(s) : playerOf(s);
  const i64 artifact = getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, pair / 2 % suitSize(ITEM_SORT_ZZZB) + 1, 1, wearer);
  constexpr i64 most = 2;  // two artifacts make one of the next level
  i64 kept = own.count(artifact);
  if (const auto waiting = own.packages().find(PACKAGE_TYPE_BOSS_PRIZE_STORAGE); waiting != own.packages().end())  // outside the full bag
    kept += std::ranges::count_if(waiting->second, [=](auto& at) { return at.second.item_type == artifact; });
  if (kept < most) return own.give(artifact);
  const auto made = getItemFormulaData(artifact);
  own.give(made->req_id[0], made->req_num[0]);
}};

/// A ready-made character wears some pieces of each family, and has materials to raise them.
const ReadyWith pieces{[](Session& s, Belongings& own) {
  const auto wear = [&](ItemSort sort, i64 from, i64 to, i64 level, bool hero) {
    for (i64 place = from; place <= to; ++place)
      own.put({.item_type = getTheLegendEquipIdByRules(sort, place, level, hero ? heroOf(s) : playerOf(s)),
               .grid = place,
               .package_type = *packageOf(sort, hero)});
  };
  wear(ITEM_SORT_RXSZ, 1, 1, 1, OfPlayer);
  own.put({.item_type = 11110050, .grid = 11, .package_type = PACKAGE_TYPE_RXSZ});
  wear(ITEM_SORT_SPECIAL_RING, 1, 3, 1, OfPlayer);
  wear(ITEM_SORT_ZZZB, 1, 2, 1, OfPlayer);
  wear(ITEM_SORT_WARD_WINGS, 1, 2, 1, OfPlayer);
  wear(ITEM_SORT_WARD_HORSE, 1, 1, 1, OfPlayer);
  if (hasHero(s)) {
    wear(ITEM_SORT_HERO_SZ, 2, 2, 1, OfHero);
    wear(ITEM_SORT_SPECIAL_RING, 1, 1, 1, OfHero);
    wear(ITEM_SORT_ZZZB, 1, 1, 1, OfHero);
  }
  own.give(getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, 1, 1, playerOf(s)), 3);
  for (i64 material : materials) own.give(material, 60);
}};
}  // namespace
