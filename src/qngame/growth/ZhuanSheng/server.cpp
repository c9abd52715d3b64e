/*
 * Keeps the turn counts of player and hero on the local server and answers requests for another
 * turn. The counts are filled in on first access. A request is paid first, then the new count is
 * stored and sent before attributes and skills are refreshed.
 */
#include "localserver/growth.h"
#include "localserver/rumors.h"
#include "localserver/steps.h"
#include "localserver/tasks.h"
#include "localserver/turns.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/world/Skill/trained.h"

namespace {
struct MetempsychosisData {
  i64 req_level;
};
struct Turns {
  i64 player = -1, hero = -1;  // how many have been made; -1: not known yet
};
const Kept<Turns> turns{"Turns"};
i64& storedTurns(Character& c, bool hero) {
  auto& turns = c.part<Turns>();
  // Both counts are filled in together, so a hero's count that is set first isn't overwritten
  // later.
  if (turns.player < 0) turns.player = turns.hero = turnsAtStart(c.level);
  return hero ? turns.hero : turns.player;
}
}  // namespace
i64 turnsOf(Character& c, bool hero) { return storedTurns(c, hero); }
i64 turnsByLevel(i64 level) {
  // If the rows required levels 80, 100 and 120, level 100 would give 2.
  return std::ranges::count_if(table<MetempsychosisData>().all(), [&](auto& turn) { return turn.req_level <= level; });
}
void setTurns(Session& s, bool hero, i64 turns) {
  storedTurns(s.character, hero) = turns;
  setAttributes(s, hero, {ROLEATTRIB_METEM_LEVEL}, {turns});
}

static const Answer<c2s::up_metem_level> rise{[](Session& s, const c2s::up_metem_level& m) {
  const ServerPlayer player(s);
  const i64 turns = player.character(m.hero).metemLevel;
  // Without the payment, nothing below runs.
  if (!payStep(s, Turn({player, m.hero}, Turn::kinds[m.hero]).steps.front())) return;
  setTurns(s, m.hero, turns + 1);
  updateAttributes(s);
  raisePractised(s);  // skills may have waited for this turn
  spread(s, m.hero ? RUMOR_HERO_TURN : RUMOR_TURN, std::to_string(turns + 1));
  if (!m.hero) countForTask(s, TASK_TURN);
}};
