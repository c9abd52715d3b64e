/*
 * Server side of wanted bosses and of the super drop tiers. A first kill sets the boss's flag and
 * announces a drop at the player's cell; the two requests check a group or a tier, mark it as
 * taken and then give its goods.
 */
#include "qngame/ActManager/server.h"
#include "localserver/belongings.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/BossWanted/BossWanted.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"

namespace {
const OnKill firstKill{[](Session& s, i64 monster) {
  const auto row = getMonster(monster);
  // 0 covers both an unknown monster and one without a first kill reward. The wanted id goes by
  // look, so monsters that share a look share one entry.
  const i64 boss = row && row->first_kill == 1 ? wantedIdOf(row->look) : 0;
  const ServerPlayer player(s);
  if (!boss || isWantedKilled(player, boss)) return;
  setClaimed(s, MODULE_TYPE_MONSTER_WANTED, wordOf(boss), flagOf(boss));
  const i64 left = moduleValue(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT);
  if (left > 0) setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT, left - 1);
  constexpr i64 pictures = 5;
  // Sent with a cap: 7 killed bosses are told as 5.
  const i64 times = std::ranges::count(WantedList(player).killed, true);
  const MapCell at = World(s).getCell();
  s.send(s2c::trigger_monster_wanted_drop{std::min(times, pictures), at.x, at.y});
}};
const Answer<c2s::take_monster_wanted_prize> reward{[](Session& s, const c2s::take_monster_wanted_prize& m) {
  const ServerPlayer player(s);
  const auto groups = WantedList(player).groups;
  // Groups count from 1 and the list from 0; the range is tested first, so the index is only used
  // within it.
  if (m.group < 1 || m.group > i64(groups.size()) || groups[size_t(m.group - 1)] != Claim::Ready) return s.refuse("没有可领取的奖励");
  setClaimed(s, MODULE_TYPE_MONSTER_WANTED, WANTED_GROUPS_TAKEN, m.group);
  giveGoods(s, getWantedGroup(m.group).award);
}};

/// The first tier brings the privilege itself.
const Answer<c2s::take_cbtq_prize> tier{[](Session& s, const c2s::take_cbtq_prize& m) {
  const ServerPlayer player(s);
  const SuperDrops now(player);
  const auto row = table<SuperPrivilegeData>().find(m.tier);
  // The row is looked up first, so an unknown tier is refused before it can index the taken flags.
  if (!row || now.taken[size_t(m.tier - 1)]) return s.refuse("已经领取过了");
  setClaimed(s, MODULE_TYPE_CBTQ, SUPER_DROPS_TAKEN, m.tier);
  for (auto& item : itemsOf(row->prize_types, row->prize_nums)) Belongings(s).give(item.item_type, item.item_num);
  if (row->big_bang_times) Belongings(s).give(superDropItem, row->big_bang_times);
  // Whichever tier is claimed first switches the privilege on and tells the client; later ones
  // stop here.
  if (now.isActive) return;
  setModule(s, MODULE_TYPE_CBTQ, SUPER_DROPS_ACTIVE, 1);
  s.send(s2c::option_suc{OP_ACT_BLAST_TQ});
}};
}  // namespace
