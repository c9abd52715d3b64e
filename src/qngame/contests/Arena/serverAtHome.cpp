#include "base/chance.h"
#include "core/data/time.h"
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
constexpr i64 recovery = Time::hour, lost = 10,
              won = 90;  // with ten fights a day, a player reaches the kings in the last days of the season

struct Contest {
  i64 season = 0, attacked = 0;  // attacked: the day on which somebody last challenged the player
  List kings{};                  // ids by place: the player's, another player's, or a robot's
  bool prizeDue = false;         // the prize of the last fight hasn't been given yet
  double paid = 0;               // when the last daily prize was given
  i64 nights = 0;                // how many midnights the season still had at that moment
};
const Kept<Contest> contest{"Contest"};
s2c::user_arena_info& infoOf(Session& s) { return s.character.part<s2c::user_arena_info>(); }
s2c::king_challenge_record& fightsOf(Session& s) { return s.character.part<s2c::king_challenge_record>(); }
List& kingsOf(Session& s) {
  auto& kings = s.character.part<Contest>().kings;
  if (kings.empty()) kings = {3001, 3002, 3003, 4, 5};
  return kings;
}
i64 placeOf(Session& s, i64 id) {
  const auto& kings = kingsOf(s);
  const auto at = std::ranges::find(kings, id);
  return at == kings.end() ? 0 : at - kings.begin() + 1;
}
/// The king with that id, whose last three digits are the opponent's number.
Opponent kingOf(Session& s, i64 id) {
  auto king = arena::opponentAt(id % 1000);
  king.id = id;
  king.place = placeOf(s, id);
  king.score = 5000 - 100 * king.place;
  king.strength = 1.05 - 0.03 * double(king.place);
  return king;
}
i64 powerOf(Session& s) { return ServerPlayer(s).character(OfPlayer).fight; }

void tellKings(Session& s) {
  s2c::king_rank_info all{};
  for (const i64 id : kingsOf(s)) {
    const bool own = id == s.character.id;
    const auto king = kingOf(s, id);
    all.ids.push_back(id);
    all.ranks.push_back(placeOf(s, id));
    all.combats.push_back(own ? powerOf(s) : king.combatOf(powerOf(s)));
    all.looks.push_back(own ? s.character.job * 10 + s.character.sex : king.look);
    all.names.push_back(own ? s.character.name : king.name);
  }
  s.send(all);
}
const Answer<c2s::query_arena_info> query{[](Session& s, const c2s::query_arena_info& m) {
  arena::matchOf(s).across = false;
  if (m.opt == ARENA_MINE) s.send(infoOf(s));
  if (m.opt == ARENA_SUPREME) tellKings(s);
  if (m.opt == ARENA_FIGHTS) s.send(fightsOf(s));
}};

void logFight(Session& s, const Opponent& other, bool attacked, i64 result, i64 change) {
  auto& all = fightsOf(s);
  arena::remember(all.types, attacked ? 1 : 2);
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

void announce(Session& s, const Opponent& other, i64 battle) {
  auto& match = arena::matchOf(s);
  match = {.opponent = other, .battle = battle};
  s.send(s2c::arena_match_info{other.look, other.name, other.score, other.place, battle == SUPREME, other.combatOf(powerOf(s))});
}
Can mayFight(Session& s) {
  const ServerPlayer player(s);
  return KingContest(player).canMatch();
}
const Answer<c2s::arena_revenge> revenge{[](Session& s, const c2s::arena_revenge& m) {
  const auto& all = fightsOf(s);
  const size_t at = size_t(m.order - 1);
  if (m.order < 1 || valueAt(all.results, at) != RESULT_FUCHOU) return s.refuse("没有可以复仇的对手");
  if (const Can can = mayFight(s); !can) return s.refuse(can);
  const double strength = double(all.combats[at]) / double(std::max<i64>(1, powerOf(s)));
  Opponent other{.look = all.looks[at], .name = all.targetNames[at].raw(), .score = all.targetScores[at], .strength = strength};
  for (const i64 id : kingsOf(s))  // the opponent may be a king by now, perhaps in the player's former place; robots don't count
    if (const auto king = arena::opponentAt(id % 1000); king.id == id && king.name == other.name) {
      other.id = id;
      other.place = placeOf(s, id);
    }
  announce(s, other, REVENGE);
  arena::matchOf(s).avenges = all.times[at];
}};
void payFight(Session& s) {
  if (!std::exchange(s.character.part<Contest>().prizeDue, false)) return;
  if (const auto row = table<ArenaPrize>("ArenaChallegePrizeData").find(1)) givePrizes(s, row->items());
}
const Answer<c2s::take_challenge_prize> prize{[](Session& s, const c2s::take_challenge_prize&) { payFight(s); }};
const Answer<c2s::enter_supreme_map> supreme{[](Session& s, const c2s::enter_supreme_map&) {
  const bool may = infoOf(s).score >= ZZDT_SCROLE || placeOf(s, s.character.id) || turnsOf(s, OfPlayer) >= WZDT_OPEN_LEVEL;
  if (!may) {
    if (World(s).getMap() == SUPER_KING_MAP) World(s).leave();  // the player has lost the right to be here, by a defeat or a new season
    return s.refuse(text("%s可挑战", ZZDT_DUANWEI_TIP));
  }
  if (!World(s).forbidsTravel()) World(s).enterMap(SUPREME_MAP);
}};

i64 loseScore(Session& s) {
  const i64 score = infoOf(s).score, loss = std::min(lost, score);
  arena::giveFirstPrizes(s, false, score - loss);
  infoOf(s).score -= loss;
  return loss;
}
/// An opponent who isn't a king: kings only fight players who challenge them.
Opponent passerBy(Session& s) {
  auto other = arena::someone(infoOf(s).score);
  while (placeOf(s, other.id)) other = arena::someone(infoOf(s).score);
  return other;
}
/// Once a day, when the player has been in the game for a while, another player challenges them and wins.
void beAttacked(Session& s) {
  auto& info = infoOf(s);
  auto other = passerBy(s);
  other.strength = double(101 + below(10)) / 100;  // absent players lose only to somebody stronger
  const i64 place = placeOf(s, s.character.id), loss = loseScore(s);
  if (place) {
    auto& kings = kingsOf(s);  // all kings from that place on move down by one
    kings.insert(kings.begin() + place - 1, other.id);
    kings.pop_back();
    info.drop_super_rank = place + 1;
  }
  logFight(s, other, false, RESULT_FUCHOU, loss);
  s.send(fightsOf(s));  // the player takes revenge by a row of this list
  s.send(info);
}

void recover(Session& s, double now) {
  auto& info = infoOf(s);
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
void live(Session& s) {
  const double now = s.server.calendar.now();
  recover(s, now);
  auto& contest = s.character.part<Contest>();
  const i64 today = Time::yyyymmdd(now);
  if (!infoOf(s).score || contest.attacked == today || now < s.character.temporary<Visit>().since + 10 * Time::minute) return;
  contest.attacked = today;
  beAttacked(s);
}
const OnTick tick{OnTick::Features, live};
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      s.character.temporary<Visit>().since = s.server.calendar.now();
                      auto& info = infoOf(s);
                      if (info.drop_super_rank == s2c::user_arena_info().drop_super_rank) info.drop_super_rank = 0;
                      if (!info.next_recover_time)  // all challenges are there, even if the limit was lower at the last login
                        info.remain_challenge_times = std::max(info.remain_challenge_times, CAN_HAVE_TIMES_LIMIT);
                      s.send(info);
                      payFight(s);  // the connection may have been lost before the player took the prize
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
  constexpr i64 firstKing = 100;
  const i64 place = placeOf(s, s.character.id), level = place ? firstKing + place : contest.getMyDWData().stage;
  const auto rows = table<PrizeRow>(prizes).group(contest.getSJStage());
  const auto row = std::ranges::find(rows, level, &PrizeRow::level);
  if (row == rows.end()) return {};
  givePrizes(s, itemsOf(row->prize_ids, row->prize_amouts));
  return row->name;
}
/// How many midnights of the season are to be paid: those while the player was away count, too.
i64 nightsToPay(Session& s, double seasonLeft) {
  auto& contest = s.character.part<Contest>();
  const double now = s.server.calendar.now(), last = std::exchange(contest.paid, now);
  const i64 left = std::exchange(contest.nights, i64(std::ceil(seasonLeft / Time::day)));
  return std::clamp<i64>(last ? Time::daysBetween(last, now) : 1, 1, std::max<i64>(1, left));
}
const OnDay day{OnDay::Prizes, [](Session& s) {
                  auto& info = infoOf(s);
                  info.has_buy_times = 0;
                  const ServerPlayer player(s);
                  const auto [number, left, _] = KingContest(player).getSJAndLastTimeStamp();
                  for (i64 nights = nightsToPay(s, left); nights > 0; --nights) award(s, "ArenaDailyPrizeData");
                  constexpr i64 perMerge = 1000;  // each merge starts again with season 1
                  const i64 season = (s.server.calendar.mergeCount + 1) * perMerge + number;
                  const i64 before = std::exchange(s.character.part<Contest>().season, season);
                  if (before && before != season && before != number) {  // earlier servers kept only the number
                    if (const auto name = award(s, "ArenaSerialPrizeData"); !name.empty())
                      s.send(s2c::server_tip{text("王者争霸赛季已结束，您位列%s，奖励已发放", name)});
                    arena::giveFirstPrizes(s, false);
                    info.score = info.drop_super_rank = 0;
                    s.character.part<Contest>().kings.clear();
                    fightsOf(s) = {};
                    s.send(s2c::arena_serial_reset{});
                  }
                  s.send(info);
                }};
}  // namespace

Can arena::matchAtHome(Session& s, i64 id) {
  if (const Can can = mayFight(s); !can) return can;
  const i64 place = placeOf(s, id);
  if (id && !place) return "该玩家已不在榜上";
  if (id == s.character.id) return "不可挑战自己";
  if (place && infoOf(s).score < ZZDT_SCROLE && !placeOf(s, s.character.id)) return text("%s可挑战", ZZDT_DUANWEI_TIP);
  announce(s, place ? kingOf(s, id) : passerBy(s), place ? SUPREME : CHALLENGE);
  return {};
}
void arena::spendChallenge(Session& s) {
  auto& info = infoOf(s);
  --info.remain_challenge_times;
  info.drop_super_rank = 0;
  if (!info.next_recover_time) info.next_recover_time = i64(s.server.calendar.now()) + recovery;
  s.send(info);
}
static void giveChallenges(Session& s, i64 count) {
  auto& info = infoOf(s);
  info.remain_challenge_times += count;
  if (info.remain_challenge_times >= CAN_HAVE_TIMES_LIMIT) info.next_recover_time = 0;
  s.send(info);
}
void arena::buyChallenges(Session& s, i64 count) {
  infoOf(s).has_buy_times += count;
  giveChallenges(s, count);
}
static const EntryBack challenge{SUPER_KING_MAP, [](Session& s) { giveChallenges(s, 1); }};
/// A player who beats a king gets the king's place, and the king gets the player's.
void arena::endAtHome(Session& s, const Match& match, bool victory) {
  auto& info = infoOf(s);
  const auto& other = *match.opponent;
  const i64 change = victory ? won : loseScore(s), own = placeOf(s, s.character.id);
  if (victory) info.score += change;
  const bool mayRise = own || info.score >= ZZDT_SCROLE;  // false if a new season has begun since the match was made
  if (victory && other.place && mayRise && (!own || own > other.place)) {
    auto& kings = kingsOf(s);
    nth(kings, other.place) = s.character.id;
    if (own) nth(kings, own) = other.id;
  }
  auto& fights = fightsOf(s);
  for (size_t i = 0; victory && i < fights.times.size(); ++i)
    if (fights.times[i] == match.avenges && fights.results[i] == RESULT_FUCHOU) fights.results[i] = RESULT_FUCHOUSUC;
  logFight(s, other, true, victory ? RESULT_VICTOR : RESULT_DEFEAT, change);
  s.character.part<Contest>().prizeDue = match.battle != REVENGE;
  s.send(info);
  tellKings(s);
  s.send(s2c::king_result{victory ? RESULT_VICTOR : RESULT_DEFEAT, info.score, other.score, victory ? change : 0, match.battle,
                          other.combatOf(powerOf(s))});
}
