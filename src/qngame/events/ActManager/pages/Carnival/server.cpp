/*
 * Adds progress to the chains whose goal the player pursued, and points for each chain prize
 * taken.
 */
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/Carnival/Carnival.h"

namespace {
void count(ActDesk desk, ActGoal goal, i64 by) {
  i64 place = 0;
  for (auto& chain : desk.act.table<Carnival::Chain>("x_final_task")) {
    // Chains of other types count too, since a chain's key depends on its place in the whole
    // table, starting at 1.
    ++place;
    if (chain.req_type == goal) desk.raise(desk.act.keys[Carnival::Progress] + place, by);
  }
}
void bringPoints(ActDesk desk, const Deal& deal) {
  constexpr i64 forEachStep = 10;
  const bool isStep = deal.operation > Carnival::operationsOfChains;  // not a further prize, which the points themselves have brought
  if (isStep) desk.raise(desk.act.keys[Carnival::Points], forEachStep);
}
const ActServer steps{{"ActSubType_112"}, {.sold = bringPoints, .did = count}};
}  // namespace
