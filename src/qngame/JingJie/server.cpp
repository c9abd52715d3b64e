/*
 * Plays the server's part for realms: it keeps both levels with the character, answers the two
 * requests to rise, and sends the levels on entering.
 */
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/tasks.h"
#include "qngame/JingJie/JingJieController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/GameConsts.h"

namespace {
struct Realms {
  i64 role = 0, hero = 0;
};
void tell(Session& s, bool hero, i64 level) { setAttributes(s, hero, {ROLEATTRIB_JINGJIE_LEVEL}, {level}); }
void raise(Session& s, bool hero) {
  auto& realms = s.character.part<Realms>();
  // A reference, so the increment below changes the stored level itself.
  i64& level = hero ? realms.hero : realms.role;
  const auto next = table<JingjieData>().find(level + 1);
  // The row is tested first, so nothing is taken at the top level; a failed payment leaves the
  // level as it was.
  if (!next || !Belongings(s).take(next->req_item_type, next->req_item_num)) return;
  // Sent ahead of option_suc, because the client reads the new level when success arrives.
  tell(s, hero, ++level);
  s.send(s2c::option_suc{hero ? OP_HERO_JINGJIE_SUC : OP_JINGJIE_SUC});
  taskProgress(s, TASK_REALM, 0);
}
const Answer<c2s::up_jing_jie_level> role{[](Session& s, const c2s::up_jing_jie_level&) { raise(s, false); }};
const Answer<c2s::hero_up_jing_jie_level> hero{[](Session& s, const c2s::hero_up_jing_jie_level&) { raise(s, true); }};
const OnEnter levels{30, [](Session& s) {
                       const auto& realms = s.character.part<Realms>();
                       tell(s, false, realms.role);
                       tell(s, true, realms.hero);
                     }};
}  // namespace
