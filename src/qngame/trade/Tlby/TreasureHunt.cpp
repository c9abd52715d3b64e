/*
 * Works out from the tables and the player's facts which stage should run and until when, which
 * extra prizes are in the pool, and what can be claimed, wished for or opened. Nothing is cached
 * here: answers are computed from `who` when asked. stageByCalendar() relies on endOf(), which
 * moves the last stage's end on by weeks. Claims first establish whether the goal is reached, then
 * let claimOf() combine that with the mark for prizes taken.
 */
#include "qngame/trade/Tlby/TreasureHunt.h"

#include "core/data/literal.h"
#include "core/data/time.h"

using namespace TlbyConst;

// An end of 0 means no stage and stays 0. A past end moves on by whole weeks: 17 days late gives
// floor(17 / 7) = 2, so 3 weeks are added and the new end is 4 days ahead. An end that is exactly
// now moves on a full week.
double TreasureHunt::nextWeeklyEnd(double end) const {
  constexpr double week = 7 * Time::day;
  if (!end || end > who.now()) return end;
  const double weeksSince = std::floor((who.now() - end) / week);
  return end + week * (weeksSince + 1);
}
double TreasureHunt::endOf(i64 stage) const {
  const auto row = table<TlbyStageData>().find(stage);
  if (!row) return 0;
  const auto calendar = who.calendar();
  const bool merged = row->isForMerged();
  const double firstDay = Time::getZoreTime(double(merged ? calendar.merge : calendar.open));
  // An end_day of 1007 means 7 days, counted from the merge instead of the opening.
  const double end = firstDay + double(row->daysToEnd() * Time::day);
  // Compared within one kind only: the 1000 in a merged stage's end_day would otherwise make it
  // later than any unmerged stage, which then would not repeat.
  const auto isLater = [&](auto& other) { return other.isForMerged() == merged && other.end_day > row->end_day; };
  const bool isLastStage = std::ranges::none_of(table<TlbyStageData>().all(), isLater);
  return isLastStage ? nextWeeklyEnd(end) : end;  // the last stage is repeated each week
}
/// The stage that ends next, of those for servers like this one, merged or not.
i64 TreasureHunt::stageByCalendar() const {
  const bool merged = who.calendar().mergeCount > 0;
  const TlbyStageData* soonest = nullptr;
  for (auto& row : table<TlbyStageData>().all()) {
    // The last stage of a kind is not skipped here, since endOf() puts its end after now. So 0
    // comes back only if the table has no stage of this kind.
    if (row.isForMerged() != merged || endOf(row.stage) <= who.now()) continue;
    // Comparing end_day, not the actual end, keeps the repeated last stage behind the others that
    // still run.
    if (!soonest || row.end_day < soonest->end_day) soonest = &row;
  }
  return soonest ? soonest->stage : 0;
}

bool TlbyExtraData::isOpenOn(i64 merges, i64 day) const {
  const bool comesWithActivity = act != 0;
  if (comesWithActivity) return false;
  // Pairs compare merges first, then days: {2, 1} is later than {1, 30}. The closing day below
  // still counts as open.
  const bool hasBegun = std::pair{merges, day} >= std::pair{merge_times, merge_day};
  if (!hasBegun) return false;
  if (!close_merge_times) return true;                       // it never ends
  if (!close_merge_day) return merges <= close_merge_times;  // it lasts until the merge after that
  return std::pair{merges, day} <= std::pair{close_merge_times, close_merge_day};
}
std::vector<const TlbyExtraData*> TreasureHunt::extraPools(i64 act) const {
  const i64 merges = who.calendar().mergeCount;
  const i64 day = merges ? who.mergeDay() : who.openDay();
  std::vector<const TlbyExtraData*> pools;
  bool hasOneByDate = false;
  for (auto& row : table<TlbyExtraData>().all()) {
    // An act of 0 must match nothing here, because pools that come by date carry 0 as well.
    const bool isOfActivity = act && row.act == act;
    const bool isFirstByDate = !hasOneByDate && row.isOpenOn(merges, day);  // of the pools that come by date, only one is added
    if (isFirstByDate) hasOneByDate = true;
    if (isOfActivity || isFirstByDate) pools.push_back(&row);
  }
  return pools;
}

i64 TreasureHunt::lacks(i64 draws) const {
  // The free draw covers a single draw only. With 5 tokens, 20 draws lack 15, whether or not it is
  // left.
  const bool isFree = draws == 1 && getTlmbFree();
  return isFree ? 0 : std::max<i64>(draws - getTokens(), 0);
}
i64 TreasureHunt::untilCertain() const {
  // After 37 draws without a divine piece, 63 remain; the result stays at least 1.
  return std::max<i64>(1, TLMB_BAO_DI_TIMES - who.numbers(MODULE_TYPE_XUNBAO_BLACK_DATA)[huntGuarantee]);
}
Claim TreasureHunt::stateOf(i64 tier) const {
  const auto all = tiers();
  if (!hasPlace(all, tier)) return Claim::Locked;
  return claimOf((*this)[HUNT_DRAWS] >= nth(all, tier).req_times, who.numbers(MODULE_TYPE_XBXT_DATA).claimed(HUNT_TIERS, tier));
}
i64 TreasureHunt::getNotHaveGetTLMBStage() const {
  for (i64 tier = 1; tier <= i64(tiers().size()); ++tier)
    if (stateOf(tier) != Claim::Taken) return tier;
  return 0;
}
i64 TreasureHunt::gethasXyCount() const {
  i64 wishes = 0;
  for (i64 prize = 1; prize <= XY_MAX_COUNT; ++prize) wishes += isWished(prize);
  return wishes;
}
i64 TreasureHunt::wishesLeft() const {
  const i64 most = row() ? std::min<i64>(std::ssize(row()->wish_types), XY_MAX_COUNT) : 0;
  // Only full sets of draws earn a wish: 70 / 20 gives 3, and with 1 made, 2 are left. A stage
  // with fewer prizes caps this.
  const i64 earned = std::min((*this)[HUNT_DRAWS] / XBXY_COUNT, most);
  return std::max<i64>(earned - gethasXyCount(), 0);
}

Claim TreasureHunt::scoreState(i64 tier) const {
  const auto all = scores();
  if (!hasPlace(all, tier)) return Claim::Locked;
  return claimOf(rxdrScore() >= nth(all, tier).req_score, who.numbers(MODULE_TYPE_RXDR_DATA).claimed(HUNT_SCORE_TIERS, tier));
}
std::span<const Bonus> TreasureHunt::bonuses() const {
  static constexpr Bonus usual[] = {{1, 10}, {2, 10}, {11, 15}, {12, 15}, {14, 20}, {15, 30}};
  const auto open = row();
  // A stage's own list replaces the usual one entirely; nothing is merged.
  const bool hasOwn = open && !open->addi_equip->list().empty();
  return hasOwn ? std::span<const Bonus>(literal<std::vector<Bonus>>(*open->addi_equip)) : usual;
}
i64 TreasureHunt::scoreBonus() const {
  i64 percent = 0;
  // With the usual list, pieces worn at 1 and 15 give 10 + 30 = 40 percent.
  for (auto& bonus : bonuses()) percent += isWorn(bonus.pos) ? bonus.add_score : 0;
  return percent;
}

i64 TreasureHunt::killsOf(const TlbyChapterData& chapter) const {
  // The shared counter belongs to the newest chapter alone. Earlier chapters report their full
  // count, so their prizes stay claimable when it restarts.
  if (chapter.chapter == getTlbyCurStage()) return who.shared(SYSTEMDATA_TYPE_TLBY_DATA)[chapterKills];
  return chapter.chapter < getTlbyCurStage() ? chapter.count : 0;
}
Claim TreasureHunt::stateOf(const TlbyChapterData& chapter) const {
  const bool reached = chapter.chapter <= getTlbyCurStage() && killsOf(chapter) >= chapter.count;
  return claimOf(reached, who.numbers(MODULE_TYPE_FOREVER_FLAG).claimed(chapterPrizes, chapter.chapter));
}
Can TreasureHunt::mayOpen(const TlbyChapterData& chapter) const {
  const i64 newest = getTlbyCurStage();  // of the open chapters; 0: none is open yet
  const bool isOpen = chapter.chapter <= newest;
  if (isOpen) return {};
  const auto isNewestDone = [&] {
    const auto row = table<TlbyChapterData>().find(newest);
    return killsOf(*row) >= row->count;
  };
  // The kills are looked up only if a chapter is open; before that, just chapter 1 can have its
  // turn.
  const bool isItsTurn = newest ? isNewestDone() : chapter.chapter == 1;
  if (!isItsTurn) return "前置目标尚未达成";
  if (who.openDay() < chapter.open_days) return text("开服%s天开启", chapter.open_days);
  return {};
}
