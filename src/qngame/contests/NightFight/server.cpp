/*
 * Runs the server's side of the night battle: assigns the sides, answers requests to join and for
 * the board, and pays the prizes. The Battlefield object holds the board and calls back settle and
 * sideOf.
 */
#include "core/data/time.h"
#include "localserver/activities.h"
#include "localserver/battlefield.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "qngame/contests/NightFight/NightFightController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/world/NpcView/messages.h"

namespace {
using namespace NightFightConst;
// Declared early because night refers to settle, and settle reads night.
void settle(Session& s, double when, bool wasThere);
constexpr std::string_view guardians = "守护者", assassins = "刺客";
/// Which side a fighter is on. It changes with each battle. They are held on Tuesday, Thursday, Saturday and, until servers are merged, on
/// Sunday.
std::string sideOf(Session& s, i64 fighter) {
  const auto& calendar = s.server.calendar;
  const i64 weekday = Time::getweekday(calendar.now());
  // From Monday to Sunday the difference stays the same, and it grows by 7 with the next week, so
  // this number rises by exactly 1.
  const i64 week = (Time::dayNumber(calendar.now()) - weekday) / 7;
  const i64 battlesAWeek = calendar.mergeCount ? 3 : 4;
  const i64 battleOfWeek = (weekday - 1) / 2;  // Tuesday 0, Thursday 1, Saturday 2, Sunday 3
  // Numbers the battles without gaps, so that the parity below flips each time: Sunday of week w
  // is 4w + 3, the next Tuesday 4w + 4. With three battles a week, Saturday is 3w + 2 and Tuesday
  // 3w + 3.
  const i64 battle = week * battlesAWeek + battleOfWeek;
  return std::string((fighter + battle) % 2 ? guardians : assassins);
}
const Battlefield night{nightBattle, nightMap, {.ended = settle, .sideOf = sideOf, .defenders = guardians}};

// Pays first, then chooses the message. Those who were absent, or return when another battle is
// running, get a tip instead of the window, and without a rank nothing.
void settle(Session& s, double, bool wasThere) {
  const i64 rank = Battlefield::rankOf(night.getRanks(s), s.character.id);
  if (const auto prize = prizeOf(rank)) giveAwards(s, prize->item_types, prize->item_nums);
  const bool hasNextBegun = isHeld(s, nightBattle);  // if so, the window of results would show the next battle's board
  if (wasThere && !hasNextBegun) return s.send(s2c::night_battle_end{});
  if (rank) s.send(s2c::server_tip{text("激情夜战已结束，您位列第%s名，奖励已发放", rank)});
}
void sendRanks(Session& s, i64 first, i64 last) {
  const auto all = night.getRanks(s);
  const i64 own = Battlefield::rankOf(all, s.character.id);
  // The player's own place comes from the whole board, even if it lies outside the ranks asked
  // for. Rank 0 means not on the board, and skips the lookup.
  s2c::passinoate_night_battle_rank_info info{.user_score = own ? nth(all, own).score : 0, .user_order = own, .user_num = std::ssize(all)};
  // Clamps the request to the board: 0 to 20 on a board of 7 gives 1 to 7.
  for (i64 rank = std::max<i64>(1, first); rank <= std::min<i64>(last, std::ssize(all)); ++rank) {
    const auto& fighter = nth(all, rank);
    info.ids.push_back(fighter.id);
    info.names.push_back(fighter.name);
    info.scores.push_back(fighter.score);
    info.orders.push_back(rank);
    info.kill_nums.push_back(fighter.kills);
  }
  s.send(info);
}
const Answer<c2s::join_night_battle> join{[](Session& s, const c2s::join_night_battle&) {
  // A refused attempt neither counts towards the goals nor names a side.
  if (!night.join(s)) return;
  countEvent(s, NightBattles);
  s.send(s2c::server_tip{text("本场你是%s，绿色血条者是同伴", sideOf(s, s.character.id))});
}};
const Answer<c2s::query_passionate_night_battle_rank> ranks{
    [](Session& s, const c2s::query_passionate_night_battle_rank& m) { sendRanks(s, m.first, m.last); }};
}  // namespace
