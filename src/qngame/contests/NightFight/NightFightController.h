#pragma once
#include "core/net/message.h"
#include "core/run/controller.h"

namespace s2c {
struct passinoate_night_battle_rank_info {  // the places on the board, and the player's own place
  static constexpr MsgId id{10233};
  List ids{};
  std::vector<Written> names{};
  List scores{}, orders{}, kill_nums{};
  i64 user_score = 0, user_order = 0, user_num = 0;  // user_num: how many players have taken part
};
struct night_battle_end {};  // sent to those who fought until the end
}  // namespace s2c
namespace c2s {
struct query_passionate_night_battle_rank {
  i64 first, last;
};
}  // namespace c2s
namespace Event {
struct NightFightRankChange {};
}  // namespace Event

/// The prize for the places from `rank` on, until another row begins.
struct NightFightPrize {
  i64 rank;
  std::span<const i64> item_types, item_nums;
};
namespace NightFightConst {
constexpr i64 nightBattle = 17;            // the number of the activity
constexpr i64 nightMap = 561;              // the map where it is held
Found<NightFightPrize> prizeOf(i64 rank);  // the prize for this rank; nothing for rank 0
}  // namespace NightFightConst

struct NightFightEntry {
  i64 id = 0;
  Written name{};
  i64 score = 0, kill_num = 0;
};
/// The night battle, in which two sides of players fight each other: its board, and the result of the evening.
class NightFightController : public BaseController {
 public:
  NightFightController();
  void reset() override {
    rankData.clear();
    myRankData = {};
  }
  struct Mine {
    i64 score = 0, rank = 0;
  };
  // by rank; an answer replaces only the ranks that it names
  const std::map<i64, NightFightEntry>& getRankData() const { return rankData; }
  Mine getMyRankData() const { return myRankData; }

 private:
  void passinoate_night_battle_rank_info(const s2c::passinoate_night_battle_rank_info& m);
  void night_battle_end(const s2c::night_battle_end&);
  std::map<i64, NightFightEntry> rankData;
  Mine myRankData;
};
