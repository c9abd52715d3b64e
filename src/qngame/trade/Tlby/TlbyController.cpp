/*
 * Turns the server's messages about the hunt into popups, events and a growing log of finds, and
 * decides when badges light. The constructor binds both sides: handlers to messages, checks to
 * badges. Handlers leave behind only the log and the current activity's id. The checks read
 * neither; they ask TreasureHunt or the bag afresh.
 */
#include "qngame/trade/Tlby/TlbyController.h"

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/shared/item/EquipController.h"

static const Controller<TlbyController> controller{208};

TlbyController::TlbyController() {
  using Me = TlbyController;
  receive<&Me::open_tlby_stage, &Me::xunbao_draw_result, &Me::xunbao_box_result, &Me::xunbao_times_result, &Me::sync_aty_xunbao_pool,
          &Me::fest_xunbao_result>();
  redDots<&Me::checkTlbyViewRed, &Me::checkTlmbViewRed, &Me::checkCkRed, &Me::rxdrRed, &Me::checkXBZZRed>(this);
}
void TlbyController::open_tlby_stage(const s2c::open_tlby_stage& m) { open(Open::TlbyOpenTip{m.new_stage}); }
void TlbyController::xunbao_draw_result(const s2c::xunbao_draw_result& m) {
  open(Open::TlbyAwardShowView{m});  // before the log gets the new finds: while they fly out, the window lists only the earlier ones
  const auto items = asListed(m.itemtypes, m.nums);
  log.insert(log.end(), items.begin(), items.end());
  // Sent once the log has grown, so that listeners reading it find the new items.
  dispatch(Event::HuntDrawn{});
}
void TlbyController::xunbao_times_result(const s2c::xunbao_times_result& m) {
  const auto tiers = TreasureHunt(myself()).tiers();
  // Tiers count from 1; without this check, nth() could be asked for a row that the open stage
  // lacks.
  if (!hasPlace(tiers, m.tier)) return;
  const auto& tier = nth(tiers, m.tier);
  open(Open::xunBaoAwardResult{.awards = awardsOf(tier.prize_types, tier.prize_nums)});
}
void TlbyController::insertXbAward(const Item& item) {
  constexpr int inLine = 4;
  open(Open::xunBaoAwardResult{.awards = {item}, .new_line_num = inLine, .joins = true});
}

TlbyController::ExtraPool TlbyController::getExtraPool() const {
  ExtraPool pool;
  for (auto* row : TreasureHunt(myself()).extraPools(actId)) {
    for (auto& item : awardsOf(row->item_types, row->item_nums)) pool.items.push_back(item);
    // Order matters little: a pool by date fills an empty link, an activity's pool overwrites it,
    // and a later pool by date leaves it alone.
    if (row->act || pool.link.empty()) pool.link = row->link;  // an activity's link is preferred to that of other prizes
  }
  return pool;
}

bool TlbyController::checkTlbyViewRed() const {
  const auto chapters = table<TlbyChapterData>().all();
  return std::ranges::any_of(chapters, [](auto& chapter) { return TreasureHunt(myself()).stateOf(chapter) == Claim::Ready; });
}
bool TlbyController::checkTlmbViewRed() const {
  const TreasureHunt hunt(myself());
  // Leftover tokens light nothing while no stage is open.
  return hunt.stage() && (hunt.getTlmbFree() || hunt.getTokens() > 0);
}
bool TlbyController::checkCkRed() const { return !the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_TREASURE).empty(); }
bool TlbyController::rxdrRed() const {
  const TreasureHunt hunt(myself());
  for (i64 tier = 1; tier <= i64(hunt.scores().size()); ++tier)
    if (hunt.scoreState(tier) == Claim::Ready) return true;
  return false;
}
bool TlbyController::checkXBZZRed() const {
  const TreasureHunt hunt(myself());
  // Only the first tier not yet taken counts; 0 means that none is left, and the badge stays dark.
  const i64 next = hunt.getNotHaveGetTLMBStage();
  return next && hunt.stateOf(next) == Claim::Ready;
}
