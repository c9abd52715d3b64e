#include "qngame/contests/Arena/Arena.h"

#include "core/data/time.h"
#include "qngame/shared/TargetTask/Targets.h"

static const TargetRule segment{TARGET_ARENA_STAGE, [](const PlayerFacts& who, i64, i64) { return KingContest(who).getMyDWData().stage; }};

i64 Arena::getAllPrice(i64 count) const {
  const auto all = prices();
  const i64 from = getHasBuyTimes();
  if (count < 1 || from < 0 || from > std::ssize(all) - count) return 0;
  i64 sum = 0;
  for (i64 price : all.subspan(size_t(from), size_t(count))) sum += price;
  return sum;
}
Segment Arena::getDuanWeiData(i64 score) const {
  const auto rows = levels();
  const auto next = std::ranges::upper_bound(rows, score, {}, &ArenaLevelData::req_score);
  if (next == rows.begin()) return {.next_score = next->req_score};
  const auto& row = next[-1];
  Segment s{.level = row.level, .stage = row.stage, .desc = row.desc, .big_stage = row.big_stage};
  s.next_score = next == rows.end() ? row.req_score : next->req_score;
  s.pre_score = next == rows.end() ? row.req_score - 1 : row.req_score;  // at the top the bar is full
  return s;
}

/// One prize for each segment or big stage (`step`), due at the score of its first level.
std::vector<FirstPrize> Arena::firstPrizesOf(std::string_view prizes, i64 ArenaLevelData::* step) const {
  std::vector<FirstPrize> all;
  for (auto& row : levels())
    if (all.empty() || all.back().stage != row.*step) {
      const auto prize = table<ArenaPrize>(prizes).find(row.*step);
      all.push_back({row.*step, row.big_stage, row.req_score, prize ? prize->items() : std::vector<Item>()});
    }
  return all;
}

// ---- the king contest ----

Segment KingContest::getDuanWeiData(i64 score) const {
  constexpr i64 stars = 3;
  Segment s = Arena::getDuanWeiData(score);
  if (!s.level) return s;
  s.star = (s.level - 1) % stars + 1;
  s.duan = s.stage - std::ranges::find(levels(), s.big_stage, &ArenaLevelData::big_stage)->stage + 1;
  return s;
}
std::vector<FirstPrize> KingContest::firstPrizes() const { return firstPrizesOf("ArenaFirstStagePrizeData", &ArenaLevelData::stage); }

KingContest::Season KingContest::getSJAndLastTimeStamp() const {
  constexpr i64 week = 7 * Time::day, settling = 2 * Time::hour;
  const auto calendar = who.calendar();
  const bool merged = calendar.mergeCount > 0;
  const i64 number = ((merged ? who.mergeDay() : who.openDay()) + 6) / 7;
  const double left = double((merged ? calendar.merge : calendar.open) + week * number) - who.now();
  return {number, std::floor(left), std::floor(left - settling)};
}
bool KingContest::isjinSai() const {
  if (getSJAndLastTimeStamp().untilSettlement > 0) return false;
  const double since = who.now() - Time::getZoreTime(who.now()) - 22 * Time::hour;
  return since >= 0 && since <= 600;
}

struct ArenaStageData {
  i64 id, down_merge_times, up_merge_times, down_merge_days, up_merge_days;
};
i64 KingContest::getSJStage() const {
  const i64 merges = who.calendar().mergeCount, sinceMerge = who.mergeDay(), sinceOpening = who.openDay();
  const auto has = [&](const ArenaStageData& row) {
    const bool begun = row.down_merge_times
                           ? row.down_merge_times < merges || (row.down_merge_times == merges && row.down_merge_days <= sinceMerge)
                           : !row.down_merge_days || row.down_merge_days <= sinceOpening;
    const bool lasts = row.up_merge_times ? row.up_merge_times > merges || (row.up_merge_times == merges && row.up_merge_days >= sinceMerge)
                                          : !row.up_merge_days || row.up_merge_days >= sinceOpening;
    return begun && lasts;
  };
  const auto rows = table<ArenaStageData>().all();
  const auto row = std::ranges::find_if(rows, has);
  return row == rows.end() ? 1 : row - rows.begin() + 1;
}

// ---- the arena across servers ----

/// The prizes depend on how often the server was merged. The last list also serves all later merges.
template <class T> static std::span<const T> byMerges(std::string_view name, i64 merges) {
  const auto all = table<T>(name);
  return all.group(std::min(merges + 1, i64(all.size())));
}
std::vector<FirstPrize> CrossArena::firstPrizes() const { return firstPrizesOf("WZZFFirstPrize", &ArenaLevelData::big_stage); }
double CrossArena::getSJJSStamp() const {
  const double now = who.now();
  return Time::getZoreTime(now) + double(22 * Time::hour + Time::day * (7 - Time::getweekday(now)));
}

std::span<const WZZFDayPrize> CrossArena::getDayAwardData() const {
  return byMerges<WZZFDayPrize>("WZZFDayPrize", who.calendar().mergeCount);
}
Claim CrossArena::dayPrize(i64 row) const {
  const auto rows = getDayAwardData();
  if (!hasPlace(rows, row)) return Claim::Locked;
  return claimOf(getDayTzCnt() >= nth(rows, row).req_times, who.numbers(MODULE_TYPE_ARENA).claimed(ARENA_DAY_PRIZES, row));
}
i64 CrossArena::getHasGetAwardMaxStage() const {
  i64 taken = 0;
  while (dayPrize(taken + 1) == Claim::Taken) ++taken;
  return taken;
}
bool CrossArena::checkDayRed() const {
  for (i64 row = 1; row <= i64(getDayAwardData().size()); ++row)
    if (dayPrize(row) == Claim::Ready) return true;
  return false;
}
std::vector<Item> CrossArena::getVsAwardData(i64 result, i64 score) const {
  const auto rows = byMerges<ArenaPrize>("WZZFBattlePrize", who.calendar().mergeCount);
  auto items = hasPlace(rows, result) ? nth(rows, result).items() : std::vector<Item>();
  for (auto& item : items)
    if (item.item_type == WZZFConst::scoreType) item.item_num = score;
  return items;
}
std::span<const WZZFRankPrize> CrossArena::getRankAwardData() const {
  return byMerges<WZZFRankPrize>("WZZFRankPrize", who.calendar().mergeCount);
}

std::span<const WZZFPassPrize> CrossArena::getWZZZAwardData() const {
  return byMerges<WZZFPassPrize>("WZZFPassPrize", pass(KING_PASS_MERGES));
}
bool CrossArena::hasPassPrize(const WZZFPassPrize& row) const {
  return getTiaoZhanTimes() >= row.req_count && (!isgetFreeTimesAward(row.id) || (isactiveWZZM() && !isgetlockTimesAward(row.id)));
}
bool CrossArena::checkWzzzRed() const {
  return std::ranges::any_of(getWZZZAwardData(), [this](auto& row) { return hasPassPrize(row); });
}

std::unique_ptr<Arena> arenaOf(const PlayerFacts& who, bool across) {
  if (across) return std::make_unique<CrossArena>(who);
  return std::make_unique<KingContest>(who);
}
