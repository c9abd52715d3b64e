#pragma once
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/GameConsts.h"

/// Two arenas share the client's requests. The server takes a request for the arena whose data the client asked for last.

constexpr ModuleType MODULE_TYPE_ARENA{107};
/// Keys of MODULE_TYPE_ARENA, the player's numbers in the arena across servers. Prizes that were taken are stored as bits.
enum ArenaKey : int {
  ARENA_DAY,
  ARENA_FOUGHT,  // fights of today
  ARENA_BOUGHT,  // challenges bought today
  ARENA_PURCHASES_LEFT,
  ARENA_MERGES,
  ARENA_SCORE,  // this number and the next two count for the season
  ARENA_MATCHES,
  ARENA_WINS,
  ARENA_DAY_PRIZES,
  ARENA_SEGMENT_PRIZES,
  ARENA_LAST_FIGHT,
  ARENA_HOME_FIGHTS,  // in the arena of the player's own server. This and the next one are DailyCounts, which take two numbers each
  ARENA_HOME_VICTORIES = 13,
};
/// Keys of MODULE_TYPE_WZZZ, the king pass. KING_PASS_MERGES holds how often the server was merged before the player bought the pass, which
/// chooses the list of prizes. KING_PASS_FREE and KING_PASS_BONUS hold the prizes that were taken, as bits.
enum KingPassKey : int { KING_PASS_MERGES, KING_PASS_UNLOCKED, KING_PASS_FIGHTS, KING_PASS_FREE, KING_PASS_BONUS = 5 };

constexpr i64 ANY_OPPONENT = 0;  // any suitable one
enum ArenaQuery : int { ARENA_MINE = 1, ARENA_SUPREME, ARENA_FIGHTS };

namespace s2c {
/// The king contest. These initial values stand until the server has sent the player's own.
struct user_arena_info {
  static constexpr MsgId id{46};
  i64 score = 0, remain_challenge_times = 10, has_buy_times = 0, next_recover_time = 0;
  i64 stage_prize_bit = 0;  // segments whose prize has been taken
  i64 drop_super_rank = 7;  // 0: nobody has taken the player's place; 1 to 5: the player's new place; higher: the player is off the list
};
struct king_rank_info {  // the supreme list
  List ids, ranks, combats, looks;
  std::vector<Written> names;
};
struct king_challenge_record {
  List types, results, userScores, targetScores, times, looks;
  std::vector<Written> targetNames;
  List scoreChange, myrankorder, targetrankorder, combats;
};
struct king_result {
  i64 result = 1, user_score = 0, target_score = 0, add_score = 0, battle_status = 1, target_combat = 0;
};
struct arena_match_info {
  static constexpr MsgId id{10246};
  i64 look = 0;
  Written name{};
  i64 score = 0, super_rank = 0;
  bool is_super_battle = false;
  i64 combat = 0;
};
struct arena_serial_reset {};  // a season has ended

/// The messages of the arena across servers.
struct arena_rank_info {
  static constexpr MsgId id{47};
  i64 rank_size = 0;
  List ranks{}, sids{}, scores{}, looks{};
  std::vector<Written> names{};
  i64 user_order = 0;
};
struct arena_challenge_record {
  static constexpr MsgId id{48};
  List results{}, self_scores{}, change_scores{}, times{}, target_scores{}, target_looks{};
  std::vector<Written> names{};
};
struct arena_result {
  static constexpr MsgId id{10238};
  i64 result = 2, target_look = 0;
  Written target_name{};
  i64 add_score = 0;
};
struct wzzf_match_succ {
  static constexpr MsgId id{10279};
  i64 look = 0, sid = 0, score = 0;
  i64 win_rate = 0;  // wins * 1000 + fights
  Written name{};
};
}  // namespace s2c

namespace c2s {
struct query_arena_info {  // asks for data of the king contest
  static constexpr MsgId id{10182};
  i64 opt;  // an ArenaQuery
};
struct query_arena_rank_info {  // requests ranks of the arena across servers; pages 0 and 1 are both the top
  i64 page;
};
struct query_arena_challenge_info {};
struct arena_match {
  i64 role_id;  // ANY_OPPONENT, a player on the supreme list or, across servers, a place from 1 to 3
};
struct arene_start_battle {
  static constexpr MsgId id{10189};
};
struct arena_skip_battle {};
struct arena_revenge {
  i64 order;
};
struct buy_arena_challenge_times {
  i64 count;
};
struct take_arena_stage_prize {
  i64 stage;
};
struct take_challenge_prize {};
struct take_arena_day_prize {
  i64 row;
};
struct take_wzzz_prize {
  i64 row;
};
struct enter_supreme_map {};
}  // namespace c2s

namespace Event {
struct ArenaListsChange {};  // the ranks or the fights of an arena have changed
}  // namespace Event

namespace ChatViewTips {
constexpr HudIcon jinji{20}, SuperKingRateTip{21};
}  // namespace ChatViewTips
