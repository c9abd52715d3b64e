#include "base/chance.h"
#include "core/data/time.h"
#include "localserver/earned.h"
#include "localserver/recharge.h"
#include "qngame/contests/Arena/server.h"
#include "qngame/shared/character/globalMessages.h"

using namespace WZZFConst;
using arena::Match;
using arena::Opponent;

/// The arena across servers: all players begin a season at score 0, and rise until it ends.
namespace {
const Kept<s2c::arena_challenge_record> arenaRecords{"arena_challenge_record"};
constexpr i64 ownServer = 1, firstOtherServer = 2, otherServers = 12;
constexpr i64 listed = 60;  // how many other players are ranked at most
constexpr i64 scoreWon = 20, scoreLost = 8;
constexpr std::array<i64, 3> extraForBeating{10, 6, 3};  // extra score for beating the first, second or third of the ranking

const KeptNumbers numbers{MODULE_TYPE_ARENA};
const KeptNumbers king{MODULE_TYPE_WZZZ};
s2c::arena_challenge_record& fightsOf(Session& s) { return s.character.part<s2c::arena_challenge_record>(); }

/// How much of the week's fighting time is over, as a share: the arena is open from 10:00 to 22:00.
double seasonPassed(Session& s) {
  constexpr double opensAt = 10 * Time::hour;
  constexpr double openFor = 12 * Time::hour;
  constexpr double days = 7;
  const double now = s.server.calendar.now();
  const double passedToday = (now - Time::getZoreTime(now) - opensAt) / openFor;
  return (double(Time::getweekday(now) - 1) + within(passedToday, 0., 1.)) / days;
}
constexpr double wholeSeason = 1;
/// The player at this place among all others. Their scores grow with partOfSeason, the share of the season that is over: from 0 to 1.
Opponent rankedAt(i64 place, double partOfSeason) {
  constexpr i64 best = 1500, step = 23;
  constexpr i64 merged = 100000;  // servers that were merged have numbers from here on
  auto player = arena::opponentAt(place);
  player.server = merged + firstOtherServer + place * 5 % otherServers;
  player.score = i64(double(best - step * (place - 1)) * partOfSeason);
  player.strength = std::max(0.75, 1.12 - 0.02 * double(place));
  return player;
}
/// How many other players have at least this score.
i64 countOthersFrom(i64 score, double partOfSeason) {
  i64 count = 0;
  while (count < listed && rankedAt(count + 1, partOfSeason).score >= score) ++count;
  return count;
}
/// The player's place; 0 if the score is too low for one.
i64 ownPlace(Session& s, double partOfSeason) {
  const i64 score = numbers.get(s, ARENA_SCORE);
  return score < REQ_RANK_SCORE ? 0 : countOthersFrom(score, partOfSeason) + 1;
}
/// The opponent at that rank, in a list where the player has the rank `own`; 0: the player isn't in it.
Opponent otherAt(i64 rank, i64 own, double partOfSeason) {
  const bool isBelowOwn = own && rank > own;
  return rankedAt(isBelowOwn ? rank - 1 : rank, partOfSeason);
}
void sendRanks(Session& s, i64 page) {
  const double partOfSeason = seasonPassed(s);
  const i64 own = ownPlace(s, partOfSeason);
  const i64 size = countOthersFrom(REQ_RANK_SCORE, partOfSeason) + (own > 0);
  s2c::arena_rank_info all{.rank_size = size, .user_order = own};
  const i64 first = (std::max<i64>(1, page) - 1) * RANK_PAGE_NUM + 1;
  for (i64 rank = first; rank < first + RANK_PAGE_NUM && rank <= size; ++rank) {
    auto player = otherAt(rank, own, partOfSeason);
    if (rank == own)
      player = {.look = lookOf(playerOf(s)), .server = ownServer, .name = s.character.name, .score = numbers.get(s, ARENA_SCORE)};
    all.ranks.push_back(rank);
    all.sids.push_back(player.server);
    all.scores.push_back(player.score);
    all.looks.push_back(player.look);
    all.names.push_back(player.name);
  }
  s.send(all);
}
const Answer<c2s::query_arena_rank_info> ranks{[](Session& s, const c2s::query_arena_rank_info& m) {
  arena::matchOf(s).across = true;  // from now on, requests that both arenas share are for this one
  sendRanks(s, m.page);
}};
const Answer<c2s::query_arena_challenge_info> fights{[](Session& s, const c2s::query_arena_challenge_info&) { s.send(fightsOf(s)); }};

const Answer<c2s::take_arena_day_prize> dayPrize{[](Session& s, const c2s::take_arena_day_prize& m) {
  const ServerPlayer player(s);
  const CrossArena arena(player);
  if (arena.dayPrize(m.row) != Claim::Ready) return s.refuse("奖励不可领取");
  numbers.claim(s, ARENA_DAY_PRIZES, m.row);
  const auto& row = nth(arena.getDayAwardData(), m.row);
  giveAwards(s, row.prize_ids, row.prize_amouts);
}};
const Earned ofTheDay{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) {
  const CrossArena arena(player);
  const auto rows = arena.getDayAwardData();
  for (i64 row = 1; row <= std::ssize(rows); ++row)
    if (arena.dayPrize(row) == Claim::Ready)
      all.push_back(
          {.offer = text("fights across servers %s", row), .goods = goodsIn(nth(rows, row).prize_ids, nth(rows, row).prize_amouts)});
}};
const Answer<c2s::take_wzzz_prize> passPrize{[](Session& s, const c2s::take_wzzz_prize& m) {
  const ServerPlayer player(s);
  const CrossArena arena(player);
  const auto rows = arena.getWZZZAwardData();
  const auto row = std::ranges::find(rows, m.row, &WZZFPassPrize::id);
  if (row == rows.end()) return s.refuse("没有这个奖励");
  if (const Can can = arena.canTakePassPrize(*row); !can) return s.refuse(can);
  const bool hasFree = !arena.isgetFreeTimesAward(m.row);
  const bool hasBonus = arena.isactiveWZZM() && !arena.isgetlockTimesAward(m.row);
  if (hasFree) {
    king.claim(s, KING_PASS_FREE, m.row);
    giveAwards(s, row->free_awards_types, row->free_awards_nums);
  }
  if (hasBonus) {
    king.claim(s, KING_PASS_BONUS, m.row);
    giveAwards(s, row->lock_award_types, row->lock_award_nums);
  }
}};
const OnRecharge pass{[](Session& s, const Payment& payment) {
  if (!isKingPass(payment.recharge)) return;
  if (king.get(s, KING_PASS_UNLOCKED)) return giveDiamondsFor(s, payment, paidTwice);
  king.set(s, KING_PASS_UNLOCKED, 1);
}};

/// Challenges that were paid for stay until they are used, also over midnight: players can buy some when the arena has closed for the day.
i64 boughtAndLeft(Session& s) {
  const ServerPlayer player(s);
  const CrossArena arena(player);
  return within(arena.getReleaseTiaoZhanTimes(), 0, arena.getHasBuyTimes());
}
struct Weeks {
  i64 monday = 0;  // the day on which the season began
};
const Kept<Weeks> weeks{"Weeks"};
void endSeason(Session& s) {
  const ServerPlayer player(s);
  const auto rows = CrossArena(player).getRankAwardData();
  const i64 place = ownPlace(s, wholeSeason);
  const auto row = std::ranges::find_if(rows, [&](auto& prize) { return place && place <= prize.last; });
  if (row != rows.end()) {
    giveAwards(s, row->award_types, row->award_nums);
    s.send(s2c::server_tip{text("跨服竞技赛季已结束，您位列第%s名，奖励已发放", place)});
  }
  arena::giveSegmentPrizes(s, Across);
  for (const i64 key : {ARENA_SCORE, ARENA_MATCHES, ARENA_WINS}) numbers.set(s, key, 0);
}
/// Until the player buys the pass, its prizes follow the number of merges. Older versions of the server kept the list from the player's
/// first fight, so each login corrects it.
void followMerges(Session& s) {
  if (!king.get(s, KING_PASS_UNLOCKED)) king.set(s, KING_PASS_MERGES, s.server.calendar.mergeCount);
}
const OnEnter passOnSale{OnEnter::Features, followMerges};
const OnDay day{OnDay::Events, [](Session& s) {
                  const double now = s.server.calendar.now();
                  const i64 monday = Time::yyyymmdd(now - double(Time::day * (Time::getweekday(now) - 1)));
                  const i64 before = std::exchange(s.character.part<Weeks>().monday, monday);
                  if (before && before != monday) endSeason(s);
                  const i64 kept = boughtAndLeft(s);  // depends on yesterday's fights, which are cleared next
                  for (const i64 key : {ARENA_FOUGHT, ARENA_DAY_PRIZES}) numbers.set(s, key, 0);
                  numbers.set(s, ARENA_BOUGHT, kept);
                  numbers.set(s, ARENA_DAY, Time::yyyymmdd(now));
                  numbers.set(s, ARENA_PURCHASES_LEFT, FREE_BUY_TIMES - kept);
                  numbers.set(s, ARENA_MERGES, s.server.calendar.mergeCount);
                  followMerges(s);
                }};
/// Whether the player can challenge whoever has that place in the ranking. `own` is the player's own place.
Can canChallenge(const CrossArena& arena, i64 place, i64 own) {
  constexpr i64 canBeChallenged = i64(extraForBeating.size());  // the first three of the ranking
  if (place < 1 || place > canBeChallenged) return "没有这个对手";
  return place == own ? Can("不可挑战自己") : arena.mayChallengeKings();
}
Opponent anyOpponent(i64 score) {
  auto other = arena::randomPlayer(score);
  other.server = firstOtherServer + below(otherServers);
  return other;
}
void logFight(Session& s, const Opponent& other, i64 result, i64 change) {
  auto& all = fightsOf(s);
  arena::remember(all.results, result);
  arena::remember(all.self_scores, numbers.get(s, ARENA_SCORE));
  arena::remember(all.change_scores, change);
  arena::remember(all.times, i64(s.server.calendar.now()));
  arena::remember(all.target_scores, other.score);
  arena::remember(all.target_looks, other.look);
  arena::remember(all.names, other.name);
}
void givePrizesOfFight(Session& s, i64 result) {
  const ServerPlayer player(s);
  constexpr i64 anyScore = 0;
  auto prizes = CrossArena(player).getVsAwardData(result, anyScore);
  std::erase_if(prizes, [](auto& prize) { return prize.item_type == scoreType; });  // the player has the score already
  giveAwards(s, prizes);
}
}  // namespace

/// Finds an opponent, or challenges one of the first in the ranking. place: that of the challenged player; 0: any suitable opponent.
Can arena::matchAcross(Session& s, i64 place) {
  if (const Can may = World(s).mayGo(); !may) return may;
  const ServerPlayer player(s);
  const CrossArena arena(player);
  if (const Can can = arena.canMatch(); !can) return can;
  const bool isChallenge = place != 0;
  const double partOfSeason = seasonPassed(s);
  const i64 own = ownPlace(s, partOfSeason);
  if (isChallenge)
    if (const Can can = canChallenge(arena, place, own); !can) return can;
  auto other = isChallenge ? otherAt(place, own, partOfSeason) : anyOpponent(arena.getMyScroe());
  other.place = place;
  // a made-up record of the opponent
  const i64 fights = 20 + below(30);
  const i64 wins = fights / 3 + below(fights / 2);
  matchOf(s) = {.opponent = other, .across = true};
  const i64 record = wins * 1000 + fights;  // the message holds both in one number
  s.send(s2c::wzzf_match_succ{.look = other.look, .sid = other.server, .score = other.score, .win_rate = record, .name = other.name});
  return {};
}
void arena::endAcross(Session& s, const Match& match, bool won) {
  const auto& other = *match.opponent;
  const i64 score = numbers.get(s, ARENA_SCORE);
  const i64 extra = other.place ? nth(extraForBeating, other.place) : 0;
  const i64 change = won ? scoreWon + extra : -std::min(scoreLost, score);
  // A defeat may take the score below what an unclaimed prize requires: such prizes are handed out first.
  giveSegmentPrizes(s, Across, score + change);
  for (const i64 key : {ARENA_FOUGHT, ARENA_MATCHES}) numbers.raise(s, key);
  if (won) numbers.raise(s, ARENA_WINS);
  numbers.raise(s, ARENA_SCORE, change);
  numbers.set(s, ARENA_LAST_FIGHT, i64(s.server.calendar.now()));
  king.raise(s, KING_PASS_FIGHTS);

  const i64 result = won ? RESULT_VICTOR : RESULT_DEFEAT;
  logFight(s, other, result, change);
  givePrizesOfFight(s, result);
  s.send(s2c::arena_result{result, other.look, other.name, std::max<i64>(0, change)});
}
