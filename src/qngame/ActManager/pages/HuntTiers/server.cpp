/*
 * Adds hunts to the act's count as they are done, leaving other goals alone, and hands out a
 * tier's prize when its own message asks for it.
 */
#include "qngame/ActManager/server.h"
#include "qngame/ActManager/messages.h"
#include "qngame/ActManager/pages/HuntTiers/HuntTiers.h"

namespace {
void count(ActDesk desk, ActGoal goal, i64 times) {
  if (goal == ACT_GOAL_HUNTS) desk.raise(desk.act.keys[HuntTiers::Hunts], times);
}
const ActServer steps{{"ActTypeRXQB", "ActSubType_42"}, {.did = count}};
const Answer<c2s::take_rxqb_times_prize> take{
    [](Session& s, const c2s::take_rxqb_times_prize& m) { handDeal(s, "ActTypeRXQB", m.getIndex); }};
}  // namespace
