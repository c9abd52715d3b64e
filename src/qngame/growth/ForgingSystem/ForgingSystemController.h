#pragma once
#include "core/run/controller.h"
#include "qngame/growth/ForgingSystem/messages.h"

/// Receives the server's messages about forging. The rules of each craft are in a file of its own (Enhancement.h, Infusion.h, ...), which
/// its page, its badge and the local server share.
class ForgingSystemController : public BaseController {
 public:
  ForgingSystemController();
  void reset() override { known = {}; }

  i64 getSxqhLevelByPos(i64 role_id, i64 pos) const;
  i64 getHeroSxqhLevelByPos(i64 role_id, i64 pos) const;

 private:
  void addition_info(const s2c::addition_info& m);
  void hero_addition_info(const s2c::hero_addition_info& m);
  void item_addtion_result(const s2c::item_addtion_result& m) { dispatch(Event::EnhancedResult{m.result}); }
  void spirit_etc(const s2c::spirit_etc& m);
  void hero_spirit_etc(const s2c::hero_spirit_etc& m);
  void item_merge_succ(const s2c::item_merge_succ&);
  void user_sx_addition_info(const s2c::user_sx_addition_info& m);
  void hero_sx_addition_info(const s2c::hero_sx_addition_info& m);
  struct {  // levels of this player and of others, by player id
    std::map<i64, s2c::user_sx_addition_info> zodiac;
    std::map<i64, s2c::hero_sx_addition_info> heroZodiac;
  } known;
};
