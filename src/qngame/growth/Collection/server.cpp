/*
 * Answers the requests to raise beast heads and their master, and gives heads to whoever kills a
 * boss. Both requests run alike: a fresh BeastHeads supplies the step, payStep takes its price,
 * the stored state changes, and updateAttributes comes last because the attribute givers below
 * read that new state.
 */
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "qngame/growth/Collection/BeastHeads.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
const Answer<c2s::raise_beast_head> raise{[](Session& s, const c2s::raise_beast_head& m) {
  const auto heads = BeastHeads({ServerPlayer(s)}).steps;
  if (!payStep(s, heads, m.place)) return;
  const auto& head = nth(heads, m.place);
  // A copy of the stored item in which only the star level changes. The level was read before
  // paying, so a head at 3 is put back with 4.
  Item raised = head.item;
  raised.exdata.set(ITEM_FIELD_DATA_GOD_STAR_LEVEL, head.level + 1);
  Belongings(s).put(raised);
  s.send(s2c::option_suc{OP_UP_SUC});
  updateAttributes(s);
}};
const Kept<s2c::collection_master> master{"collection_master"};
const OnEnter tellMaster{OnEnter::Features, [](Session& s) { s.send(s.character.part<s2c::collection_master>()); }};
const Answer<c2s::raise_collection_master> raiseMaster{[](Session& s, const c2s::raise_collection_master&) {
  if (!payStep(s, BeastHeads({ServerPlayer(s)}).master)) return;
  ++s.character.part<s2c::collection_master>().level;
  s.send(s.character.part<s2c::collection_master>());
  updateAttributes(s);
}};
/// What the master gives: attributes of the level, which taoists don't have, and a share of those of all heads.
const GivesAttributes attributesOfMaster{[](Session& s, bool hero) {
  Attributes all;
  if (hero) return all;
  const BeastHeads now({ServerPlayer(s)});
  const int job = int(s.character.job);
  for (auto& head : now.steps)
    if (const auto set = getAttributeData(head.attrId, job)) all = all + *set;
  // The share is a percentage of the sum: at 100 the master would add as much again as the heads
  // give. Scaling comes before the master's own attributes are added, so these count in full.
  all = all * (now.master.share / 100);
  if (const i64 id = now.master.attrId; id && hasAttributes(id, job)) all = all + *getAttributeData(id, job);
  return all;
}};
const GivesAttributes attributesOfHeads{[](Session& s, bool hero) {
  List ids;
  if (!hero)
    for (auto& head : BeastHeads({ServerPlayer(s)}).steps) ids.push_back(head.attrId);
  return ids;
}};

/// Each boss drops one head. They drop the twelve heads in turn, except those that already have all their stars.
struct LastHead {
  i64 place = 0;  // of the head that a boss left last
};
const Kept<LastHead> lastHead{"NextBeastHead"};
const OnKill headOfBoss{[](Session& s, i64 monster) {
  const SysId pageOfHeads{SYS_LEGEND_EQUIP, 1, 5, 1};
  const ServerPlayer player(s);
  if (!isBoss(monster) || !TransportUtil::is_open_sys(pageOfHeads, player)) return;
  auto heads = BeastHeads({player}).steps;
  std::erase_if(heads, [](auto& step) { return step.top; });
  if (heads.empty()) return;
  auto& last = s.character.part<LastHead>().place;
  // The search needs the heads in order of place, which erase_if preserves. With 2, 5 and 9 left
  // and 5 dropped last, 9 is next; after 9 nothing is greater, so it wraps to 2.
  const auto next = std::ranges::upper_bound(heads, last, {}, &Step::place);
  const auto& head = next == heads.end() ? heads.front() : *next;
  last = head.place;
  Belongings(s).give(head.item.item_type);
}};
const ReadyWith head{[](Session&, Belongings& own) { own.give(getTheLegendEquipIdByRules(ITEM_SORT_TOTEM, 1, 1, {}), 3); }};
}  // namespace
