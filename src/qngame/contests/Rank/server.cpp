#include "qngame/contests/Rank/server.h"

#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/rivals.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "qngame/dungeons/HeroTower/HeroTowerController.h"
#include "qngame/dungeons/YCTG/constData/YCTGConst.h"
#include "qngame/dungeons/YCTG/messages.h"
#include "qngame/growth/Fabao/messages.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/Item.h"

namespace {
i64 today(Session& s) { return s.server.calendar.openDay; }
/// A rival's combat power, about that of a player of the same level. The best rival has 300,000 on the first day, 12 million after a week,
/// and 60 million after two months.
i64 powerOf(const Rival& o, i64 day) {
  const i64 square = o.level(day) * o.level(day);
  return square * square / 1600;
}

/// A rival's stars in the heaven pass. The best rival has 100 on the first evening, and needs two months for the rest, since the later
/// levels ask for changes of class.
i64 starsOf(const Rival& o, i64 day) {
  constexpr i64 most = YCTGConst::difficulties * YCTGConst::STAGE_TOTAL_STAR_NUM;
  constexpr i64 eachDay = 13;
  return std::min(100 + eachDay * (day - 1), most) * (rivals + 1 - o.order) / rivals;
}

/// How high a rival has climbed in the hero tower. The best one reaches floor 188 in the end, each further one two floors less.
i64 floorsOf(const Rival& o, i64 day) { return Rival::reachedBy(day, std::max<i64>(0, 190 - 2 * o.order)); }

/// The value by which a rank list sorts: level, combat power, floors of the hero tower, or stars of the heaven pass.
i64 valueOf(const Rival& o, i64 type, i64 day) {
  if (type == RANK_TYPE_COMBAT_POWER) return powerOf(o, day);
  if (type == RANK_TYPE_MONSTER_TOWER) return floorsOf(o, day);
  if (type == RANK_TYPE_HEAVEN_PASS) return starsOf(o, day);
  return o.level(day);
}
i64 ownValue(Session& s, i64 type) {
  if (type == RANK_TYPE_COMBAT_POWER) return ServerPlayer(s).character(OfPlayer).fight;
  if (type == RANK_TYPE_MONSTER_TOWER) return moduleValue(s, MODULE_TYPE_MONSTER_TOWER, TOWER_HIGHEST);
  if (type == RANK_TYPE_HEAVEN_PASS) return moduleValue(s, MODULE_TYPE_HEAVEN_PASS, HEAVEN_PASS_STARS);
  return s.character.level;
}
/// The lowest value that is ranked.
i64 leastOf(i64 type) { return type == RANK_TYPE_MONSTER_TOWER ? 5 : 1; }
/// How many seconds the player needed for their highest floor. For players who climbed it before this was counted, it is the longest time
/// allowed.
i64 ownSeconds(Session& s, i64 type) {
  if (type != RANK_TYPE_MONSTER_TOWER) return 0;
  const i64 seconds = moduleValue(s, MODULE_TYPE_MONSTER_TOWER, TOWER_SECONDS);
  return seconds ? seconds : HeroTowerConst::mostSeconds;
}
i64 secondsOf(const Rival& o, i64 type) { return type == RANK_TYPE_MONSTER_TOWER ? 20 + o.order : 0; }
std::vector<RankEntry> standings(Session& s, i64 type, i64 day) {
  const auto& c = s.character;
  std::vector<RankEntry> all{{.playerId = c.id,
                              .name = c.name,
                              .profession = c.job,
                              .sex = c.sex,
                              .level = c.level,
                              .value = ownValue(s, type),
                              .value1 = ownSeconds(s, type)}};
  for (i64 order = 1; order <= rivals; ++order) {
    const auto o = rivalAt(order);
    all.push_back({.playerId = o.id,
                   .name = o.name,
                   .profession = o.job,
                   .sex = o.sex,
                   .level = o.level(day),
                   .value = valueOf(o, type, day),
                   .value1 = secondsOf(o, type)});
  }
  std::erase_if(all, [=](auto& entry) { return entry.value < leastOf(type); });
  // of two equal values, the quicker player comes first
  std::ranges::stable_sort(all, {}, [](auto& entry) { return std::pair(-entry.value, entry.value1); });
  for (size_t i = 0; i < all.size(); ++i) all[i].order = i64(i) + 1;
  return all;
}
const Answer<c2s::query_rank_info> ranks{[](Session& s, const c2s::query_rank_info& m) {
  s2c::rank_info info{.rank_type = m.rank_type};
  for (auto& e : standings(s, m.rank_type, today(s))) {
    if (e.order < m.first || e.order > m.last) continue;
    info.orders.push_back(e.order);
    info.player_ids.push_back(e.playerId);
    info.names.push_back(e.name);
    info.professions.push_back(e.profession);
    info.sexes.push_back(e.sex);
    info.levels.push_back(e.level);
    info.values.push_back(e.value);
    info.values1.push_back(e.value1);
  }
  s.send(info);
}};
RankEntry ownEntry(Session& s, i64 type, i64 day) {
  const auto all = standings(s, type, day);
  const auto me = std::ranges::find(all, s.character.id, &RankEntry::playerId);
  return me == all.end() ? RankEntry() : *me;
}
const Answer<c2s::query_my_rank_info> mine{[](Session& s, const c2s::query_my_rank_info& m) {
  const auto me = ownEntry(s, m.rank_type, today(s));
  s.send(s2c::my_rank_info{m.rank_type, me.order, me.value, me.value1});
}};
const Answer<c2s::query_player_info> role{[](Session& s, const c2s::query_player_info& m) {
  const auto o = findRival(m.role_id);
  if (!o) return;  // for example the player, whose data the client has
  // Rivals own nothing, so what they wear is made up: pieces that are better the higher the rival ranks, and the older the server is.
  const Wearer wearer{o->job, o->sex};
  const i64 reached = std::max<i64>(1, Rival::reachedBy(today(s), rivals + 1 - o->order));  // in percent: how far the rival has come
  const i64 levelNow = o->level(today(s));
  const i64 level = turnsByLevel(levelNow) * 10000 + levelNow;  // turns and level in one number, as required levels have them
  // The client waits for the id by which it has asked, though arenas have other ids for the same rival.
  s2c::other_role_info info{m.role_id, o->name, o->job, o->sex, level, powerOf(*o, today(s)), {}, {}, {}};
  s2c::S2C_MAGIC_WEAPON_INFO refined{m.role_id, {}};
  for (const ItemSort sort : {ITEM_SORT_NORMAL_EQUIPMENT, ITEM_SORT_MAGIC_WEAPON, ITEM_SORT_SXZB})
    for (i64 position = 1; position <= suitSize(sort); ++position) {
      const i64 stage = 1 + (reached + position) / 20;
      info.packages.push_back(*packageOf(sort));
      info.positions.push_back(position);
      info.item_types.push_back(sort == ITEM_SORT_NORMAL_EQUIPMENT ? bestPieceFor(wearer, position, level)
                                                                   : getTheLegendEquipIdByRules(sort, position, stage, wearer));
      if (sort == ITEM_SORT_MAGIC_WEAPON) refined.level.push_back(5 * stage + position);
    }
  s.send(refined);
  s.send(info);
}};
}  // namespace

i64 rankOf(Session& s, i64 type, i64 openDay) { return ownEntry(s, type, openDay).order; }
