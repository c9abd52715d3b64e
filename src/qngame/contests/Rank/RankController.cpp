/*
 * Keeps the ranks that the server has sent, by rank type, together with the requests for them. A
 * query is noted before it is sent, so that it can be repeated after a lost connection. Answers
 * are merged into the stored list of their type, or replace it if it has been marked as outdated,
 * and then an event names the type that changed.
 */
#include "qngame/contests/Rank/RankController.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"

static const Controller<RankController> controller{53};

RankController::RankController() { receive<&RankController::rank_info, &RankController::my_rank_info>(); }
/// The lists stay until the server has sent them again. Otherwise open windows would be empty for a moment after a lost connection.
void RankController::userInfoReset() {
  for (auto& [type, list] : lists) outdated.insert(type);
}
void RankController::reset() {
  lists.clear();
  own.clear();
  outdated.clear();
  asked.clear();
  askedOwn.clear();
}
/// After a lost connection, requests again all ranks that windows may still show.
void RankController::reconnect() {
  for (auto& [type, places] : asked) send<c2s::query_rank_info>(type, places.first, places.second);
  for (const i64 type : askedOwn) send<c2s::query_my_rank_info>(type);
}

void RankController::rank_info(const s2c::rank_info& m) {
  auto& list = lists[m.rank_type];
  // erase() returns 1 only for a marked type, so just the first answer after the mark empties the
  // list, and later ones add to it.
  if (outdated.erase(m.rank_type)) list.clear();
  for (size_t i = 0; i < m.orders.size(); ++i) {
    // Each place is kept once: places 1 to 10 followed by an answer for 5 to 15 give 1 to 15, with
    // 5 to 10 renewed.
    std::erase_if(list, [&](auto& entry) { return entry.order == m.orders[i]; });
    list.push_back({m.orders[i], valueAt(m.player_ids, i), valueAt(m.names, i), valueAt(m.professions, i), valueAt(m.sexes, i),
                    valueAt(m.levels, i), valueAt(m.values, i), valueAt(m.values1, i)});
  }
  std::ranges::sort(list, {}, &RankEntry::order);
  dispatch(Event::RankDataChange2{m.rank_type});
}
void RankController::my_rank_info(const s2c::my_rank_info& m) {
  const auto& me = the<MainPlayData>();
  own[m.rank_type] = {m.order, me.playerId, me.playerName, me.job, me.sex, me.level, m.value, m.value1};
  dispatch(Event::MyRankChangge{m.rank_type});
}
void RankController::query_rank_info(i64 rank_type, i64 first, i64 last) {
  // A new range replaces the earlier one of this type, so reconnect() repeats only the latest.
  asked[rank_type] = {first, last};
  send<c2s::query_rank_info>(rank_type, first, last);
}
void RankController::query_my_rank_info(i64 rank_type) {
  askedOwn.insert(rank_type);
  send<c2s::query_my_rank_info>(rank_type);
}
const std::vector<RankEntry>& RankController::getRankData(i64 rank_type) const {
  // Static, because the caller gets a reference that must outlive this call.
  static const std::vector<RankEntry> none;
  const auto l = lists.find(rank_type);
  return l == lists.end() ? none : l->second;
}
RankEntry RankController::getMyRankData(i64 rank_type) const {
  const auto e = own.find(rank_type);
  return e == own.end() ? RankEntry() : e->second;
}
