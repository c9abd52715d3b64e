#include "base/chance.h"
#include "core/data/time.h"
#include "localserver/goals.h"
#include "localserver/turns.h"
#include "qngame/contests/Arena/server.h"
#include "qngame/shared/character/globalMessages.h"

using namespace SuperKingRaceConst;
using arena::Match;
using arena::Opponent;

/// The king contest: scores, the supreme places, seasons, and other players who challenge the player.
namespace {
const Kept<s2c::user_arena_info> arenaInfo{"user_arena_info"};
const Kept<s2c::king_challenge_record> kingRecords{"king_challenge_record"};
constexpr i64 recovery = Time::hour;  // after which a used challenge comes back
constexpr i64 scoreLost = 10;
constexpr i64 scoreWon = 90;  // with ten fights a day, a player reaches the kings in the last days of the season

struct Contest {
  i64 season = 0;         // see seasonKey()
  i64 attacked = 0;       // the day on which somebody last challenged the player
  List kings{};           // ids by place: the player's, another player's, or a robot's
  bool prizeDue = false;  // the prize of the last fight hasn't been given yet
  double paid = 0;        // when the last daily prize was given
  i64 nights = 0;         // how many midnights the season still had at that moment
};
const Kept<Contest> contest{"Contest"};
s2c::user_arena_info& infoOf(Session& s) { return s.character.part<s2c::user_arena_info>(); }
s2c::king_challenge_record& fightsOf(Session& s) { return s.character.part<s2c::king_challenge_record>(); }
List& kingsOf(Session& s) {
  auto& kings = s.character.part<Contest>().kings;
  if (kings.empty()) kings = {3001, 3002, 3003, 4, 5};  // three players and two robots
  return kings;
}
i64 placeOf(Session& s, i64 id) {
  const auto& kings = kingsOf(s);
  const auto at = std::ranges::find(kings, id);
  return at == kings.end() ? 0 : at - kings.begin() + 1;
}
struct ArenaRobotClientData {
  static constexpr std::string_view mayLack[] = {"weapon_look", "clothes_look"};
  i64 id, look, weapon_look, clothes_look;
  std::string_view name;
};
constexpr i64 orderOf(i64 id) { return id % 1000; }  // the place of a player or robot among all others, for opponentAt()
Opponent kingOf(Session& s, i64 id) {
  auto king = arena::opponentAt(orderOf(id));
  if (const auto robot = table<ArenaRobotClientData>().find(id)) {
    king.name = std::string(robot->name);
    king.look = robot->look;
    king.clothes = robot->clothes_look;
    king.weapon = robot->weapon_look;
  }
  king.id = id;
  king.place = placeOf(s, id);
  king.score = 5000 - 100 * king.place;
  king.strength = 1.05 - 0.03 * double(king.place);
  return king;
}
i64 powerOf(Session& s) { return ServerPlayer(s).character(OfPlayer).fight; }

void sendKings(Session& s) {
  s2c::king_rank_info all{};
  for (const i64 id : kingsOf(s)) {
    const bool own = id == s.character.id;
    const auto king = kingOf(s, id);
    all.ids.push_back(id);
    all.ranks.push_back(placeOf(s, id));
    all.combats.push_back(own ? powerOf(s) : king.combatOf(powerOf(s)));
    all.looks.push_back(own ? lookOf(playerOf(s)) : king.look);
    all.names.push_back(own ? s.character.name : king.name);
  }
  s.send(all);
}
const Answer<c2s::query_arena_info> query{[](Session& s, const c2s::query_arena_info& m) {
  arena::matchOf(s).across = false;  // from now on, requests that both arenas share are for this one
  if (m.opt == ARENA_MINE) s.send(infoOf(s));
  if (m.opt == ARENA_SUPREME) sendKings(s);
  if (m.opt == ARENA_FIGHTS) s.send(fightsOf(s));
}};

void logFight(Session& s, const Opponent& other, i64 result, i64 change) {
  const bool wasAttacked = result == RESULT_FUCHOU;  // the player has lost against an attacker, and may take revenge
  auto& all = fightsOf(s);
  arena::remember(all.types, wasAttacked ? OPPONENT_ATTACKED : PLAYER_ATTACKED);
  arena::remember(all.results, result);
  arena::remember(all.userScores, infoOf(s).score);
  arena::remember(all.targetScores, other.score);
  arena::remember(all.times, i64(s.server.calendar.now()));
  arena::remember(all.looks, other.look);
  arena::remember(all.targetNames, other.name);
  arena::remember(all.scoreChange, change);
  arena::remember(all.myrankorder, placeOf(s, s.character.id));
  arena::remember(all.targetrankorder, other.place);
  arena::remember(all.combats, other.combatOf(powerOf(s)));
}

/// Makes a match against that opponent, and shows it to the player.
void setOpponent(Session& s, const Opponent& other, i64 battle) {
  arena::matchOf(s) = {.opponent = other, .battle = battle};
  s.send(s2c::arena_match_info{other.look, other.name, other.score, other.place, battle == SUPREME, other.combatOf(powerOf(s))});
}
Can mayFight(Session& s) {
  if (const Can may = World(s).mayGo(); !may) return may;
  const ServerPlayer player(s);
  return KingContest(player).canMatch();
}
/// The opponent of an earlier fight may be a king by now. Records of fights have no ids, so the name decides who it is.
void setIdAndPlaceIfKing(Session& s, Opponent& other) {
  for (const i64 id : kingsOf(s)) {
    const auto rival = arena::opponentAt(orderOf(id));
    const bool isOtherPlayer = rival.id == id;  // a king can also be a robot, or the player
    if (!isOtherPlayer || rival.name != other.name) continue;
    other.id = id;
    other.place = placeOf(s, id);
  }
}
const Answer<c2s::arena_revenge> revenge{[](Session& s, const c2s::arena_revenge& m) {
  const auto& all = fightsOf(s);
  const size_t at = size_t(m.order - 1);
  if (m.order < 1 || valueAt(all.results, at) != RESULT_FUCHOU) return s.refuse("没有可以复仇的对手");
  if (const Can can = mayFight(s); !can) return s.refuse(can);
  const double strength = double(all.combats[at]) / double(std::max<i64>(1, powerOf(s)));
  Opponent other{.look = all.looks[at], .name = all.targetNames[at].raw(), .score = all.targetScores[at], .strength = strength};
  setIdAndPlaceIfKing(s, other);
  setOpponent(s, other, REVENGE);
  arena::matchOf(s).timeOfAvengedFight = all.times[at];
}};
void givePrizeOfFight(Session& s) {
  const bool isDue = std::exchange(s.character.part<Contest>().prizeDue, false);
  if (!isDue) return;
  constexpr i64 onlyRow = 1;
  if (const auto row = table<ArenaPrize>("ArenaChallegePrizeData").find(onlyRow)) giveAwards(s, row->items());
}
const Answer<c2s::take_challenge_prize> prize{[](Session& s, const c2s::take_challenge_prize&) { givePrizeOfFight(s); }};
Can mayChallengeKings(Session& s) { return KingContest(ServerPlayer(s)).mayChallengeKings(placeOf(s, s.character.id) != 0); }
/// The hall of kings is open to those who can challenge kings. Players with many turns of reincarnation may look around there, too.
const Answer<c2s::enter_supreme_map> supreme{[](Session& s, const c2s::enter_supreme_map&) {
  if (const Can can = mayChallengeKings(s); !can && turnsOf(s, OfPlayer) < WZDT_OPEN_LEVEL) {
    if (World(s).getMap() == SUPER_KING_MAP) World(s).leave();  // the fight is over, and the hall is closed to the player now
    return s.refuse(can);
  }
  if (!World(s).refusesTravel()) World(s).enterMap(SUPREME_MAP);
}};

/// Returns how much score the player has gained.
i64 addScoreOfVictory(Session& s) {
  infoOf(s).score += scoreWon;
  return scoreWon;
}
/// Returns how much score the player has lost.
i64 takeScoreOfDefeat(Session& s) {
  const i64 score = infoOf(s).score;
  const i64 loss = std::min(scoreLost, score);
  arena::giveSegmentPrizes(s, AtHome, score - loss);  // with the lower score, the player couldn't take them any more
  infoOf(s).score -= loss;
  return loss;
}
/// An opponent who isn't a king: kings only fight players who challenge them.
Opponent passerBy(Session& s) {
  auto other = arena::randomPlayer(infoOf(s).score);
  while (placeOf(s, other.id)) other = arena::randomPlayer(infoOf(s).score);
  return other;
}
/// Another player challenges the player, and wins.
void beAttacked(Session& s) {
  auto& info = infoOf(s);
  auto other = passerBy(s);
  other.strength = double(101 + below(10)) / 100;  // players who don't fight themselves only lose to somebody stronger
  const i64 place = placeOf(s, s.character.id);
  const i64 loss = takeScoreOfDefeat(s);
  if (place) {
    auto& kings = kingsOf(s);  // all kings from that place on move down by one
    kings.insert(kings.begin() + place - 1, other.id);
    kings.pop_back();
    info.drop_super_rank = place + 1;
  }
  logFight(s, other, RESULT_FUCHOU, loss);
  s.send(fightsOf(s));  // the player takes revenge by a row of this list
  s.send(info);
}

void recoverChallenges(Session& s, double now) {
  auto& info = infoOf(s);
  // A fight while the computer's clock was months ahead would put off the next challenge for as long. It comes back at once instead.
  const bool wasClockAhead = double(info.next_recover_time) > now + double(recovery);
  if (wasClockAhead) info.next_recover_time = i64(now);
  if (!info.next_recover_time || now < double(info.next_recover_time)) return;
  while (info.remain_challenge_times < CAN_HAVE_TIMES_LIMIT && now >= double(info.next_recover_time)) {
    ++info.remain_challenge_times;
    info.next_recover_time += recovery;
  }
  if (info.remain_challenge_times >= CAN_HAVE_TIMES_LIMIT) info.next_recover_time = 0;
  s.send(info);
}
struct Visit {
  double since = 0;
};
/// Once a day, when the player has been in the game for ten minutes, somebody attacks.
void beAttackedDaily(Session& s, double now) {
  auto& contest = s.character.part<Contest>();
  const i64 today = Time::yyyymmdd(now);
  const bool canLose = infoOf(s).score;
  if (!canLose || contest.attacked == today) return;
  if (now < s.character.temporary<Visit>().since + 10 * Time::minute) return;
  contest.attacked = today;
  beAttacked(s);
}
const OnTick tick{OnTick::Features, [](Session& s) {
                    const double now = s.server.calendar.now();
                    recoverChallenges(s, now);
                    beAttackedDaily(s, now);
                  }};
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      s.character.temporary<Visit>().since = s.server.calendar.now();
                      auto& info = infoOf(s);
                      // New accounts still have the initial value. To the client, it would mean that nothing was sent yet.
                      const i64 initial = s2c::user_arena_info().drop_super_rank;
                      if (info.drop_super_rank == initial) info.drop_super_rank = 0;
                      const bool areAllThere = !info.next_recover_time;  // no challenge was missing; the limit may have risen since
                      if (areAllThere) info.remain_challenge_times = std::max(info.remain_challenge_times, CAN_HAVE_TIMES_LIMIT);
                      s.send(info);
                      givePrizeOfFight(s);  // the connection may have been lost before the player took the prize
                    }};

struct PrizeRow {
  i64 level;
  std::string_view name;
  std::span<const i64> prize_ids, prize_amouts;
};
/// Gives the prize for the player's place or segment, and returns its name; "" if there is no prize.
std::string_view award(Session& s, std::string_view prizes) {
  const ServerPlayer player(s);
  const KingContest contest(player);
  const i64 place = placeOf(s, s.character.id);
  const i64 placeOrSegment = place ? levelBeforeKings + place : contest.getMyDWData().stage;
  const auto rows = table<PrizeRow>(prizes).group(contest.getSJStage());  // the prizes for a server of this age
  const auto row = std::ranges::find(rows, placeOrSegment, &PrizeRow::level);
  if (row == rows.end()) return {};
  giveAwards(s, row->prize_ids, row->prize_amouts);
  return row->name;
}
/// Gives a daily prize for each midnight since the last payment, also for those at which the player was away. Only the season of the last
/// payment counts: if it has ended since, later midnights give nothing. secondsLeft: until the present season ends.
void payNights(Session& s, double secondsLeft) {
  auto& contest = s.character.part<Contest>();
  const double now = s.server.calendar.now();
  const i64 passed = Time::daysBetween(contest.paid, now);
  const i64 stillToCome = contest.nights;                           // in the season, at the last payment; 0 before the first one
  const i64 due = std::max<i64>(1, std::min(passed, stillToCome));  // at least one, since this runs on each new day
  contest.paid = now;
  contest.nights = i64(std::ceil(secondsLeft / Time::day));
  for (i64 night = 0; night < due; ++night) award(s, "ArenaDailyPrizeData");
}
struct ArenaCareerPrizeData {
  i64 id, begin_rank, end_rank;
  std::span<const i64> prize_ids, prize_amouts;
};
void awardKing(Session& s) {
  const i64 place = placeOf(s, s.character.id);
  for (auto& row : table<ArenaCareerPrizeData>().all())
    if (place >= row.begin_rank && place <= row.end_rank) giveAwards(s, row.prize_ids, row.prize_amouts);
}
/// Each merge starts again with season 1, so the number of merges belongs to the season's key.
i64 seasonKey(Session& s, i64 number) { return (s.server.calendar.mergeCount + 1) * 1000 + number; }
void endSeason(Session& s) {
  const auto name = award(s, "ArenaSerialPrizeData");
  if (!name.empty()) s.send(s2c::server_tip{text("王者争霸赛季已结束，您位列%s，奖励已发放", name)});
  awardKing(s);
  arena::giveSegmentPrizes(s, AtHome);
  infoOf(s).score = infoOf(s).drop_super_rank = 0;
  s.character.part<Contest>().kings.clear();
  fightsOf(s) = {};
  s.send(s2c::arena_serial_reset{});
}
/// Also runs at the first login after a day on which the player was away, so a season that has ended meanwhile is paid then.
const OnDay day{OnDay::Prizes, [](Session& s) {
                  infoOf(s).has_buy_times = 0;
                  const ServerPlayer player(s);
                  const auto season = KingContest(player).getSJAndLastTimeStamp();
                  payNights(s, season.left);
                  const i64 key = seasonKey(s, season.number);
                  const i64 before = std::exchange(s.character.part<Contest>().season, key);
                  const bool goesOn = before == key || before == season.number;  // older versions kept only the season's number
                  if (before && !goesOn) endSeason(s);
                  s.send(infoOf(s));
                }};
Can challengeKing(Session& s, i64 king) {
  if (!placeOf(s, king)) return "该玩家已不在榜上";
  if (king == s.character.id) return "不可挑战自己";
  if (const Can can = mayChallengeKings(s); !can) return can;
  setOpponent(s, kingOf(s, king), SUPREME);
  return {};
}
}  // namespace

/// Finds the opponent for the next fight: the king with this id or, if it is 0, a passer-by.
Can arena::matchAtHome(Session& s, i64 king) {
  if (const Can can = mayFight(s); !can) return can;
  if (king) return challengeKing(s, king);
  setOpponent(s, passerBy(s), CHALLENGE);
  return {};
}
void arena::spendChallenge(Session& s) {
  auto& info = infoOf(s);
  --info.remain_challenge_times;
  info.drop_super_rank = 0;  // a new fight ends the notice of a lost place
  if (!info.next_recover_time) info.next_recover_time = i64(s.server.calendar.now()) + recovery;
  s.send(info);
}
static void giveChallenges(Session& s, i64 count) {
  auto& info = infoOf(s);
  info.remain_challenge_times += count;
  if (info.remain_challenge_times >= CAN_HAVE_TIMES_LIMIT) info.next_recover_time = 0;
  s.send(info);
}
void arena::addBoughtChallenges(Session& s, i64 count) {
  infoOf(s).has_buy_times += count;
  giveChallenges(s, count);
}
static const EntryBack challenge{SUPER_KING_MAP, [](Session& s) { giveChallenges(s, 1); }};
/// The player has beaten a king and gets the king's place, unless their own is better. The king gets the player's place or, if the player
/// had none, leaves the list.
static void takePlaceOf(Session& s, const Opponent& king) {
  const i64 own = placeOf(s, s.character.id);
  if (own && own <= king.place) return;
  if (!own && infoOf(s).score < ZZDT_SCROLE) return;  // a new season has begun since the match was made
  auto& kings = kingsOf(s);
  nth(kings, king.place) = s.character.id;
  if (own) nth(kings, own) = king.id;
}
static void markAvenged(Session& s, i64 time) {
  auto& fights = fightsOf(s);
  for (size_t i = 0; i < fights.times.size(); ++i)
    if (fights.times[i] == time && fights.results[i] == RESULT_FUCHOU) fights.results[i] = RESULT_FUCHOUSUC;
}
static const CountedGoal victories{202};
/// The first victory and the fifth fight of a day bring a prize at once. A revenge brings none.
static void countForToday(Session& s, bool won) {
  constexpr DailyCount fights{MODULE_TYPE_ARENA, ARENA_HOME_FIGHTS};
  constexpr DailyCount victoriesToday{MODULE_TYPE_ARENA, ARENA_HOME_VICTORIES};
  const auto countUpTo = [&s](const DailyCount& what, i64 enough, std::string_view prizes) {
    countToday(s, what);
    constexpr i64 onlyRow = 1;
    const bool isDue = moduleValue(s, what.type, what.count) == enough;
    if (const auto row = table<ArenaPrize>(prizes).find(onlyRow); row && isDue) giveAwards(s, row->items());
  };
  countUpTo(fights, 5, "ArenaFiveChallegePrizeData");
  if (!won) return;
  countUpTo(victoriesToday, 1, "ArenaFirstWinPrizeData");
  countGoal(s, victories);
}
void arena::endAtHome(Session& s, const Match& match, bool won) {
  auto& info = infoOf(s);
  const auto& other = *match.opponent;
  const i64 change = won ? addScoreOfVictory(s) : takeScoreOfDefeat(s);
  if (won && other.place) takePlaceOf(s, other);
  if (won) markAvenged(s, match.timeOfAvengedFight);
  const i64 result = won ? RESULT_VICTOR : RESULT_DEFEAT;
  logFight(s, other, result, change);
  s.character.part<Contest>().prizeDue = match.battle != REVENGE;  // a revenge gives no prize
  if (match.battle != REVENGE) countForToday(s, won);
  s.send(info);
  sendKings(s);
  s.send(s2c::king_result{.result = result,
                          .user_score = info.score,
                          .target_score = other.score,
                          .add_score = won ? change : 0,
                          .battle_status = match.battle,
                          .target_combat = other.combatOf(powerOf(s))});
}
