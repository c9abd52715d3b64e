#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/HuntTiers/HuntTiers.h"

namespace {
void count(ActDesk desk, ActGoal goal, i64 times) {
  if (goal == ACT_GOAL_HUNTS) desk.raise(desk.act.keys[HuntTiers::Hunts], times);
}
const ActServer merged{{"ActSubType_42"}, {.did = count}};
/// Each stage begins without hunts and without taken prizes. This page counts the treasure draws of the player, and the server of the
/// treasure draw raises that count.
void beginStage(ActDesk desk) {
  constexpr i64 words = 2;  // numbers with the flags of taken prizes
  const auto& keys = desk.act.keys;
  for (i64 key : {keys[HuntTiers::Hunts], keys[HuntTiers::MoreHunts]}) desk.set(key, 0);
  for (i64 word = 0; word < words; ++word) desk.set(keys[HuntTiers::Taken] + word, 0);
}
const ActServer staged{{"ActTypeRXQB"}, {.stage = beginStage}};
const Answer<c2s::take_rxqb_times_prize> take{
    [](Session& s, const c2s::take_rxqb_times_prize& m) { handDeal(s, "ActTypeRXQB", m.getIndex); }};
}  // namespace
