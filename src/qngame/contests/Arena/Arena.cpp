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
std::vector<SegmentPrize> Arena::segmentPrizesOf(std::string_view prizes, i64 ArenaLevelData::* step) const {
  std::vector<SegmentPrize> all;
  for (auto& row : levels())
    if (all.empty() || all.back().stage != row.*step) {
      const auto prize = table<ArenaPrize>(prizes).find(row.*step);
      all.push_back({row.*step, row.big_stage, row.req_score, prize ? prize->items() : std::vector<Item>()});
    }
  return all;
}

// ---- the king contest ----

/// Adds what only the king contest has: the star within the segment, and the segment's place in its big stage (duan).
Segment KingContest::getDuanWeiData(i64 score) const {
  constexpr i64 stars = 3;  // in each segment
  Segment s = Arena::getDuanWeiData(score);
  s.beginner = "青铜0星";
  if (!s.level) return s;
  s.star = (s.level - 1) % stars + 1;
  const i64 firstStage = std::ranges::find(levels(), s.big_stage, &ArenaLevelData::big_stage)->stage;
  s.duan = s.stage - firstStage + 1;
  return s;
}
std::vector<SegmentPrize> KingContest::segmentPrizes() const { return segmentPrizesOf("ArenaFirstStagePrizeData", &ArenaLevelData::stage); }

/// The present season (赛季): its number, and the seconds until it is settled and until it ends.
KingContest::Season KingContest::getSJAndLastTimeStamp() const {
  constexpr i64 week = 7 * Time::day;
  constexpr i64 fromSettlementToEnd = 2 * Time::hour;
  const auto calendar = who.calendar();
  const bool merged = calendar.mergeCount > 0;
  const i64 firstBegan = merged ? calendar.merge : calendar.open;
  const i64 number = seasonOn(merged ? who.mergeDay() : who.openDay());
  const double left = double(firstBegan + week * number) - who.now();
  return {.number = number, .left = std::floor(left), .untilSettlement = std::floor(left - fromSettlementToEnd)};
}
/// Whether the season is being settled: for ten minutes from 22:00 on its last day.
bool KingContest::isjinSai() const {
  if (getSJAndLastTimeStamp().untilSettlement > 0) return false;
  const double sinceTen = who.now() - Time::getZoreTime(who.now()) - 22 * Time::hour;
  return sinceTen >= 0 && sinceTen <= 10 * Time::minute;
}

struct ArenaStageData {
  i64 id, down_merge_times, up_merge_times, down_merge_days, up_merge_days;
};
/// A server has other prizes as it grows older. Each row of the table is a stage of its life: the columns down_... say when it begins, and
/// up_... when it ends, as a number of merges and the days since the last of them. Without merges, the days count from the server's
/// opening, and 0 days set no limit.
i64 KingContest::getSJStage() const {
  const std::pair mergesAndDays{who.calendar().mergeCount, who.mergeDay()};  // more merges count for more than any number of days
  const i64 daysSinceOpening = who.openDay();
  const auto hasBegun = [&](const ArenaStageData& stage) {
    if (stage.down_merge_times) return mergesAndDays >= std::pair{stage.down_merge_times, stage.down_merge_days};
    return !stage.down_merge_days || daysSinceOpening >= stage.down_merge_days;
  };
  const auto hasEnded = [&](const ArenaStageData& stage) {
    if (stage.up_merge_times) return mergesAndDays > std::pair{stage.up_merge_times, stage.up_merge_days};
    return stage.up_merge_days && daysSinceOpening > stage.up_merge_days;
  };
  const auto stages = table<ArenaStageData>().all();
  const auto now = std::ranges::find_if(stages, [&](auto& stage) { return hasBegun(stage) && !hasEnded(stage); });
  return now == stages.end() ? 1 : now - stages.begin() + 1;
}

// ---- the arena across servers ----

/// The prizes depend on how often the server was merged. The last list also serves all later merges.
template <class T> static std::span<const T> byMerges(std::string_view name, i64 merges) {
  const auto all = table<T>(name);
  const i64 last = all.size() ? all.lastKey() : 0;  // the key of the last list: all rows with the same key form one
  return all.group(std::min(merges + 1, last));
}
std::vector<SegmentPrize> CrossArena::segmentPrizes() const { return segmentPrizesOf("WZZFFirstPrize", &ArenaLevelData::big_stage); }
double CrossArena::getSJJSStamp() const {
  constexpr i64 sunday = 7, hour = 22;
  const double now = who.now();
  return Time::getZoreTime(now) + double(hour * Time::hour + Time::day * (sunday - Time::getweekday(now)));
}

std::span<const WZZFDayPrize> CrossArena::getDayAwardData() const {
  return byMerges<WZZFDayPrize>("WZZFDayPrize", who.calendar().mergeCount);
}
Claim CrossArena::dayPrize(i64 row) const {
  const auto rows = getDayAwardData();
  if (!hasPlace(rows, row)) return Claim::Locked;
  return claimOf(getDayTzCnt() >= nth(rows, row).req_times, who.numbers(MODULE_TYPE_ARENA).claimed(ARENA_DAY_PRIZES, row));
}
/// How many of the day's prizes the player has taken. They are taken in their order.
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
std::vector<Item> CrossArena::getVsAwardData(i64 result, i64 gain) const {
  const auto rows = byMerges<ArenaPrize>("WZZFBattlePrize", who.calendar().mergeCount);
  auto items = hasPlace(rows, result) ? nth(rows, result).items() : std::vector<Item>();
  for (auto& item : items)
    if (item.item_type == WZZFConst::scoreType) item.item_num = gain;
  return items;
}
std::span<const WZZFRankPrize> CrossArena::getRankAwardData() const {
  return byMerges<WZZFRankPrize>("WZZFRankPrize", who.calendar().mergeCount);
}

std::span<const WZZFPassPrize> CrossArena::getWZZZAwardData() const {
  return byMerges<WZZFPassPrize>("WZZFPassPrize", pass(KING_PASS_MERGES));
}
Can CrossArena::canTakePassPrize(const WZZFPassPrize& row) const {
  if (getTiaoZhanTimes() < row.req_count) return "挑战次数不足";
  if (!isgetFreeTimesAward(row.id)) return {};
  if (!isactiveWZZM()) return "解锁战令后可继续领取";
  return isgetlockTimesAward(row.id) ? "已领取" : Can();
}
bool CrossArena::checkWzzzRed() const {
  return std::ranges::any_of(getWZZZAwardData(), [this](auto& row) { return bool(canTakePassPrize(row)); });
}

std::unique_ptr<Arena> arenaOf(const PlayerFacts& who, bool across) {
  if (across) return std::make_unique<CrossArena>(who);
  return std::make_unique<KingContest>(who);
}
