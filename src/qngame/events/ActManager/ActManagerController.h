#pragma once
#include "core/run/controller.h"
#include "qngame/events/ActManager/Act.h"

namespace s2c {
struct open_jp_result;
struct fest_pt_result;
struct rxqb_result;
struct gs_pray_prize;
}  // namespace s2c

/// Keeps all acts of this player and their badges. Both are worked out again when they are needed after a change.
class ActManagerController : public BaseController {
 public:
  ActManagerController();
  void reset() override;
  const std::vector<Act>& getActs();
  const Act* findAct(i64 badge);  // null if there is none now
  bool check_red_dot(i64 badge);  // whether the badge is lit: its page must be open, and the page's ActRules decide
  void setFirstClickTab(i64 badge);
  void addBadge(i64 badge);

 private:
  void open_jp_result(const s2c::open_jp_result& m);
  void fest_pt_result(const s2c::fest_pt_result& m);
  void rxqb_result(const s2c::rxqb_result& m);
  void gs_pray_prize(const s2c::gs_pray_prize& m);
  std::vector<Act> acts;
  std::vector<i64> seen;      // the badges of the pages that the player has opened since the login
  Timer prizeTimer;           // shows the prize of a draw once the wheel has stopped or the egg's shell has fallen
  i64 changesWhenListed = 0;  // how many changes the FactsController had counted when `acts` was worked out
};
