#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "localserver/serverplayer.h"
#include "localserver/spoils.h"
#include "localserver/world.h"
#include "qngame/dungeons/BossWanted/BossWanted.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The id of the wanted boss that this monster stands for; 0: none, or the player has killed it before.
i64 unbeatenWanted(Session& s, i64 monster) {
  const auto row = getMonster(monster);
  const i64 boss = row && row->first_kill == 1 ? wantedIdOf(row->look) : 0;
  return isWantedKilled(ServerPlayer(s), boss) ? 0 : boss;
}
/// Uses up one of what is left under this key. Returns false if nothing is left.
bool useUp(Session& s, ModuleType type, i64 key) {
  const i64 left = moduleValue(s, type, key);
  if (left <= 0) return false;
  setModule(s, type, key, left - 1);
  return true;
}
/// Gives more loot for the first kill of a wanted boss, as often as the player's membership allows, and for any boss that drops treasure
/// while the player has big or super drops left.
const MoreLoot drops{[](Session& s, i64 monster) {
  if (!isBoss(monster)) return false;
  if (unbeatenWanted(s, monster) && useUp(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT)) {
    constexpr i64 lastPicture = 5;  // also celebrates all later first kills
    const i64 killedBefore = std::ssize(getWantedBosses()) - std::ssize(WantedList(ServerPlayer(s)).unbeaten);
    const MapCell at = World(s).getCell();
    s.send(s2c::trigger_monster_wanted_drop{std::min(killedBefore + 1, lastPicture), at.x, at.y});
    return true;
  }
  if (!leavesTreasure(s, monster)) return false;
  if (useUp(s, MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_FREE)) return true;
  if (useUp(s, MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_BOUGHT)) return true;
  return SuperDrops(ServerPlayer(s)).isActive && useUp(s, MODULE_TYPE_CBTQ, SUPER_DROPS_LEFT);
}};
/// Gives one free big drop each day; one of the payments gives several.
const OnDay daily{OnDay::Counts, [](Session& s) { setModule(s, MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_FREE, 1); }};
const OnRecharge bought{[](Session& s, const Payment& payment) {
  constexpr i64 yuan = 98, brings = 5;
  if (payment.yuan == yuan)
    setModule(s, MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_BOUGHT, moduleValue(s, MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_BOUGHT) + brings);
}};
const OnKill firstKill{[](Session& s, i64 monster) {
  if (const i64 boss = unbeatenWanted(s, monster)) setClaimed(s, MODULE_TYPE_MONSTER_WANTED, wordOf(boss), flagOf(boss));
}};
const Answer<c2s::take_monster_wanted_prize> reward{[](Session& s, const c2s::take_monster_wanted_prize& m) {
  const ServerPlayer player(s);
  const auto groups = WantedList(player).groups;
  if (!hasPlace(groups, m.group) || nth(groups, m.group) != Claim::Ready) return s.refuse("没有可领取的奖励");
  setClaimed(s, MODULE_TYPE_MONSTER_WANTED, WANTED_GROUPS_TAKEN, m.group);
  giveGoods(s, getWantedGroup(m.group).award);
}};

/// Gives a tier of the privilege. The first tier that a player takes starts the privilege.
const Answer<c2s::take_cbtq_prize> tier{[](Session& s, const c2s::take_cbtq_prize& m) {
  const ServerPlayer player(s);
  if (const Can open = TransportUtil::is_open_sys({SYS_BOSSBLAST}, player); !open) return s.refuse(open);
  const auto row = table<SuperPrivilegeData>().find(m.tier);
  if (!row || nth(SuperDropTiers(player).taken, m.tier)) return s.refuse("已经领取过了");
  setClaimed(s, MODULE_TYPE_CBTQ, SUPER_DROPS_TAKEN, m.tier);
  giveAwards(s, row->prize_types, row->prize_nums);
  if (row->big_bang_times) Belongings(s).give(superDropItem, row->big_bang_times);
  if (SuperDrops(player).isActive) return;
  setModule(s, MODULE_TYPE_CBTQ, SUPER_DROPS_ACTIVE, 1);
  s.send(s2c::option_suc{OP_ACT_BLAST_TQ});
}};
}  // namespace
