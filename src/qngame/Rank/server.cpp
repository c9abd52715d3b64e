/*
 * Answers rank and role queries from computed rivals, since the local server has no other players.
 * The lists in a reply run in parallel: the same index in each belongs to the same rival or item.
 */
#include "localserver/gameserver.h"
#include "localserver/rivals.h"
#include "qngame/Rank/RankController.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/Item.h"

namespace {
const Answer<c2s::query_rank_info> ranks{[](Session& s, const c2s::query_rank_info& m) {
  s2c::rank_info info{m.rank_type, {}, {}, {}, {}, {}, {}, {}, {}};
  // The asked range is cut to 1 up to the number of rivals; if nothing is left, an empty list is
  // still sent.
  for (i64 order = std::max<i64>(1, m.first); order <= std::min(rivals, m.last); ++order) {
    const auto o = rivalAt(order);
    info.orders.push_back(order), info.player_ids.push_back(o.id), info.names.push_back(o.name), info.professions.push_back(o.job);
    info.sexes.push_back(o.sex), info.levels.push_back(o.level),
        info.values.push_back(o.level * (m.rank_type == RANK_TYPE_COMBAT_POWER ? 1200 : 1));
  }
  s.send(info);
}};
const Answer<c2s::query_my_rank_info> mine{[](Session& s, const c2s::query_my_rank_info& m) {
  s.send(s2c::my_rank_info{m.rank_type, 0, s.character.level});
}};
const Answer<c2s::query_role_info> role{[](Session& s, const c2s::query_role_info& m) {
  const auto o = findRival(m.role_id);
  // An id that is no rival's gets no reply at all.
  if (!o) return;
  s2c::other_role_info info{o->id, o->name, o->job, o->sex, o->level, o->level * 1200, {}, {}, {}};
  for (i64 position : {POSITION_WEAPON, POSITION_ARMOR}) {
    info.packages.push_back(PACKAGE_TYPE_EQUIP_NORMAL), info.positions.push_back(position);
    // The rival's order sets the gear, from 3 to 21 in steps of 2: order 14 gives 3 + 2 * 4 = 11.
    info.item_types.push_back(getTheLegendEquipIdByRules(ITEM_SORT_NORMAL_EQUIPMENT, position, 3 + 2 * (o->order % 10), {o->job, o->sex}));
  }
  s.send(info);
}};
}  // namespace
