/*
 * Keeps the list of this player's acts, lights their badges and passes on the server's replies to
 * draws. The list is cached under the change count of the FactsController, so whatever alters an
 * act or `seen` has to raise that count, as reset() and setFirstClickTab() do. Badges and links
 * then read the same list through getActs().
 */
#include "qngame/events/ActManager/ActManagerController.h"

#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"

static const Controller<ActManagerController> controller{93};
static const HudOffer offer{BUTTON_KFHD, SYS_ACTIVITY, "活动大厅"};

namespace {
struct Pages {
  Pages() { replies<&Pages::isPageClosed>(this); }
  /// Whether a link leads to a page that isn't open, and no page with the same view is open either.
  bool isPageClosed(const Ask::isPageClosed& q) {
    if (q.system != SYS_ACTIVITY) return false;
    const auto& acts = the<ActManagerController>().getActs();
    const auto named = std::ranges::find_if(acts, [&](auto& act) { return act.id == q.page && !act.festival; });
    // An unknown id counts as closed. If ids 1 and 2 share a view and only 2 is open, a link to 1
    // still isn't closed.
    return named == acts.end() ||
           std::ranges::none_of(acts, [&](auto& act) { return act.open && !act.festival && act.view == named->view; });
  }
};
const Service<Pages> pages{Life::Game, 213};
}  // namespace

ActManagerController::ActManagerController() {
  receive<&ActManagerController::open_jp_result, &ActManagerController::gs_pray_prize, &ActManagerController::rxqb_result,
          &ActManagerController::fest_pt_result>();
}
void ActManagerController::reset() {
  seen.clear();
  // Without this, a prize still waiting for its animation would pop up after the reset.
  prizeTimer.stop();
  the<FactsController>().change();
}

const std::vector<Act>& ActManagerController::getActs() {
  const i64 changes = the<FactsController>().getChanges();
  if (changesWhenListed == changes) return acts;
  // This replaces the contents of `acts`, so pointers from findAct() and references to single acts
  // must not be kept across a change. The flags for `seen` are set afterwards, because the free
  // function doesn't know them.
  acts = ::getActs(myself());
  for (auto& act : acts) act.seen = std::ranges::find(seen, act.badge) != seen.end();
  changesWhenListed = changes;
  return acts;
}
const Act* ActManagerController::findAct(i64 badge) {
  const auto& all = getActs();
  const auto at = std::ranges::find(all, badge, &Act::badge);
  return at == all.end() ? nullptr : &*at;
}
/// Notes that the player has opened the page with that badge.
void ActManagerController::setFirstClickTab(i64 badge) {
  // Leaving early keeps `seen` free of duplicates and spares a new listing each time the same page
  // is opened again.
  if (std::ranges::find(seen, badge) != seen.end()) return;
  seen.push_back(badge);
  the<FactsController>().change();
}

void ActManagerController::open_jp_result(const s2c::open_jp_result& m) {
  constexpr int digEffect = 79171, toTheLeft = -100;
  constexpr double wheelTurns = 2, shellBreaks = 0.8;
  const Item won = itemOf({valueAt(m.itemtype, 0), valueAt(m.itemnum, 0, 1)});
  const Open::ActSubType_20_bestTip prize{won.item_type, won.item_num};
  switch (m.sourcetype) {
    case ITEM_GET_THIRD_WEEK_OPEN_FU_DAI_PRIZE:
    case ITEM_GET_MERGE_EVENT_USE_QDLB: return open(prize);
    case ITEM_GET_THIRD_WEEK_LUCKY_EGG_PRIZE:
    // The lambda holds its own copy of the prize, since `m` may be gone when the timer fires. The
    // timer is a member so that reset() can stop it.
    case ITEM_GET_MERGR_1_WEEK_5_EGG: prizeTimer = after(shellBreaks, [prize] { open(prize); }); return;
    // the best prize of a mine's floor: it isn't shown here, since it stays in its cell until the player takes it
    case ITEM_GET_MERGR_FOURTH_WEEK_QMWB_PRIZE: return the<TipController>().showEffect(digEffect, toTheLeft);
    case ITEM_GET_LUCKY_SPIN: prizeTimer = after(wheelTurns, [prize] { open(prize); }); return;
    default: return;
  }
}

void ActManagerController::gs_pray_prize(const s2c::gs_pray_prize& m) { open(Open::ActTypeKFQFReward{m.itemtypes, m.nums}); }
void ActManagerController::rxqb_result(const s2c::rxqb_result& m) { dispatch(Event::TreasureDrawn{itemsOf(goodsIn(m.itemtypes, m.nums))}); }
void ActManagerController::fest_pt_result(const s2c::fest_pt_result& m) {
  dispatch(Event::PuzzleResult{m.index, itemsOf(goodsIn(m.itemtypes, m.nums))});
}

void ActManagerController::addBadge(i64 badge) {
  // The badge number is captured rather than an Act pointer, which the next listing would
  // invalidate.
  the<FactsController>().addBadge(badge, [this, badge] { return check_red_dot(badge); });
}
bool ActManagerController::check_red_dot(i64 badge) {
  const Act* act = findAct(badge);
  if (!act || !act->open) return false;
  // ActRules::of() can't be null here, since the free getActs() leaves an act open only if its
  // view has rules. An act with `news` is lit until it is seen; from then on, its rules alone
  // decide.
  return (act->news && !act->seen) || ActRules::of(act->view)->isRed(*act);
}
