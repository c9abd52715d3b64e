/*
 * Answers the requests that both arenas share: matching, fighting, skipping a fight, buying
 * challenges and taking segment prizes. The flag across in matchOf(s), set by the client's last
 * query, decides which arena a request is for. A match must come first: it stores the opponent,
 * the start request uses it up, and the end of the dungeon leads through finish to endAcross or
 * endAtHome.
 */
#include "qngame/contests/Arena/server.h"
#include "base/chance.h"
#include "localserver/goals.h"
#include "localserver/rivals.h"

using namespace arena;

namespace {
/// How many times in a row the player has won; ArenaWinsInARow keeps the highest number.
struct WinsInARow {
  i64 now = 0;
};
const Kept<WinsInARow> winsInARow{"ArenaWinsInARow"};
void countFight(Session& s, bool won) {
  auto& wins = s.character.part<WinsInARow>().now;
  wins = won ? wins + 1 : 0;
  // The larger number is stored, so a new row can't lower the record: after five wins, a defeat
  // and one more win, now is 1 and the goal stays at 5.
  setGoal(s, ArenaWinsInARow, std::max(wins, moduleValue(s, MODULE_TYPE_ACHIEVEMENT, ArenaWinsInARow)));
  if (!won) countGoal(s, ArenaDefeats);
}
void finish(Session& s, const Match& match, const DungeonEnd& end) {
  const bool won = hasWon(end, *match.opponent);
  countFight(s, won);
  if (match.across)
    endAcross(s, match, won);
  else
    endAtHome(s, match, won);
}
const Answer<c2s::arena_match> match{[](Session& s, const c2s::arena_match& m) {
  const i64 map = World(s).getMap();
  if (map == WZZFConst::WZZF_MAP || map == SuperKingRaceConst::SUPER_KING_MAP) return s.refuse("正在挑战中");
  // The id means different things: a place from 1 to 3 across servers, a king's id at home. 0 asks
  // for any opponent in both.
  const Can can = matchOf(s).across ? matchAcross(s, m.role_id) : matchAtHome(s, m.role_id);
  if (!can) s.refuse(can);
}};
const Answer<c2s::arene_start_battle> fight{[](Session& s, const c2s::arene_start_battle&) {
  constexpr double longest = 60;
  auto& match = matchOf(s);
  if (!match.opponent) return;
  const auto& other = *match.opponent;
  const Can begun = enterDungeon(s, {.map = match.across ? WZZFConst::WZZF_MAP : SuperKingRaceConst::SUPER_KING_MAP,
                                     .rival = Mirror{other.name, other.look, other.strength, other.clothes, other.weapon},
                                     .seconds = longest,
                                     .toLoot = 0,  // the windows of the result have a delay of their own
                                     .alwaysEnds = true,
                                     .ended = [match](Session& session, const DungeonEnd& end) { finish(session, match, end); }});
  if (!begun) return s.refuse(begun);
  // The callback holds its own copy of the match, so the running fight keeps its opponent, while a
  // repeated request finds none and does nothing. A refused entry returns earlier and keeps the
  // match for another try.
  match.opponent.reset();
  // Across servers, endAcross counts the fight once it is over.
  if (!match.across) spendChallenge(s);
}};
const Answer<c2s::arena_skip_battle> skip{[](Session& s, const c2s::arena_skip_battle&) { endDungeon(s); }};

const Answer<c2s::buy_arena_challenge_times> buy{[](Session& s, const c2s::buy_arena_challenge_times& m) {
  const ServerPlayer player(s);
  const bool across = matchOf(s).across;
  const auto now = arenaOf(player, across);
  if (const Can can = now->canBuy(m.count); !can) return s.refuse(can);
  if (!Belongings(s).spend(Diamond, now->getAllPrice(m.count))) return s.refuse(Diamond);
  if (across)
    setModule(s, MODULE_TYPE_ARENA, ARENA_BOUGHT, now->getHasBuyTimes() + m.count);
  else
    addBoughtChallenges(s, m.count);
}};
// Callers check the claim first; this only marks the prize as taken and hands it out.
void giveSegmentPrize(Session& s, bool across, const SegmentPrize& prize) {
  if (across) {
    setClaimed(s, MODULE_TYPE_ARENA, ARENA_SEGMENT_PRIZES, prize.stage);
  } else {
    auto& info = s.character.part<s2c::user_arena_info>();
    info.stage_prize_bit |= i64(1) << prize.stage;
    s.send(info);
  }
  giveAwards(s, prize.prizes);
}
const Answer<c2s::take_arena_stage_prize> segmentPrize{[](Session& s, const c2s::take_arena_stage_prize& m) {
  const ServerPlayer player(s);
  const bool across = matchOf(s).across;
  const auto now = arenaOf(player, across);
  const auto all = now->segmentPrizes();
  const auto prize = std::ranges::find(all, m.stage, &SegmentPrize::stage);
  if (prize == all.end() || !now->checkCanGet(m.stage)) return s.refuse("奖励不可领取");
  giveSegmentPrize(s, across, *prize);
}};
}  // namespace

/// scoreLeft: the score after a defeat, or 0 at the end of a season.
void arena::giveSegmentPrizes(Session& s, bool across, i64 scoreLeft) {
  const ServerPlayer player(s);
  const auto now = arenaOf(player, across);
  for (auto& prize : now->segmentPrizes()) {
    // With a score of 105 and 97 left, an unclaimed prize for 100 is given now, but one for 90 can
    // still be claimed later. Call this before lowering the score, which checkCanGet depends on.
    const bool losesSegment = prize.req_score > scoreLeft;
    if (losesSegment && now->checkCanGet(prize.stage)) giveSegmentPrize(s, across, prize);
  }
}

Opponent arena::opponentAt(i64 order) {
  const auto rival = rivalAt(order);
  // The king contest gets the order back from the id as id % 1000.
  return {.id = arenaIds + order, .look = lookOf({rival.job, rival.sex}), .name = rival.name};
}
Opponent arena::randomPlayer(i64 score) {
  auto other = opponentAt(upTo(rivals));
  other.score = std::max<i64>(0, score - 40 + below(80));
  other.strength = double(75 + below(35)) / 100;
  return other;
}
