/*
 * Lists the current acts, flags those whose badge was already seen, and answers red dot checks
 * from that list. Changes to the seen badges are reported to FactsController, whose change count
 * tells getActs() when to rebuild.
 */
#include "qngame/ActManager/ActManagerController.h"

#include "qngame/shared/world/TransportUtil.h"

static const Module<ActManagerController> module{93};
static const HudOffer offer{MOUDLE_KFHD, SYS_ACTIVITY, "开服活动"};

void ActManagerController::reset() {
  seen.clear();
  the<FactsController>().change();
}

const std::vector<Act>& ActManagerController::getActs() {
  const i64 changes = the<FactsController>().getChanges();
  // A rebuild overwrites `acts`, so a pointer from findAct() is good only until then.
  if (listed == changes) return acts;
  acts = ::getActs(myself());
  for (auto& act : acts) act.seen = std::ranges::find(seen, act.badge) != seen.end();
  listed = changes;
  return acts;
}
const Act* ActManagerController::findAct(i64 badge) {
  const auto& all = getActs();
  const auto at = std::ranges::find(all, badge, &Act::badge);
  return at == all.end() ? nullptr : &*at;
}
void ActManagerController::setFirstClickTab(i64 badge) {
  // A repeated click reports no change.
  if (std::ranges::find(seen, badge) != seen.end()) return;
  seen.push_back(badge);
  the<FactsController>().change();
}

void ActManagerController::addBadge(i64 badge) {
  the<FactsController>().addBadge(badge, [this, badge] { return check_red_dot(badge); });
}
bool ActManagerController::check_red_dot(i64 badge) {
  const Act* act = findAct(badge);
  // A badge without an act, or with a closed one, gets no dot.
  return act && act->open && ActRules::of(act->view)->isRed(*act);
}
