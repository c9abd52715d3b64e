#include "qngame/dungeons/YCTG/YCTGController.h"

#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<YCTGController> controller{192};

/// The badge of the heaven pass is lit while the player can fight the next level or unlock the next difficulty, and while the grail is
/// full. Its two badges below, for prizes for stars and for the daily box, light it as well: see redDots() in the constructor.
static const Badges badges{[] {
  the<FactsController>().addBadge(100271000, [] {
    const HeavenPass pass(myself());
    const i64 nextLevel = pass.getTheAllStageLastSection();
    const auto next = table<HeavenPassData>().find(nextLevel);
    return pass.canRaiseDifficulty() || pass.isGrailFull() || (next && pass.canFight(*next));
  });
}};

YCTGController::YCTGController() {
  receive<&YCTGController::chall_pass_result>();
  redDots<&YCTGController::checkYCTGCanGetAward, &YCTGController::checkYCTGDayBoxAward>(this);
}

void YCTGController::enterFuben(i64 level, bool throughCurtain) {
  const auto request = [level] { sendPassRequest(HEAVEN_PASS_FIGHT, level); };
  if (throughCurtain)
    the<RiChangFuBenController>().showFubenEnterEffect({.func = request});
  else
    request();
}

/// Opens the window of a victory or a defeat, unless it is open already.
template <class Result> static void openUnlessOpen(const Result& result) {
  if (the<ViewManager>().getOpenedUI(reflect::typeName<Result>())) return;
  the<ViewManager>().close("DeadView");  // after a defeat, the result takes its place
  open(result);
}
/// Shows the result. When a boss falls for the first time, its prizes lie on the ground, so the result waits until the player has had time
/// to take them.
void YCTGController::chall_pass_result(const s2c::chall_pass_result& m) {
  constexpr double timeToLoot = 3;
  const auto row = table<HeavenPassData>().find(m.level);
  if (!row) return log_error(text("HeavenPassData has no level %s", m.level));
  if (!m.is_succ) return openUnlessOpen(Open::YCTGFail{m});
  Open::YCTGSuccess victory{m};
  if (m.is_first) {
    // Computed before the player gets them: the experience among them may raise the player's level, on which they depend.
    victory.awards = awardsOf(row->prize_types, row->prize_nums);
    for (auto& drop : asListed(m.drop_item_types, m.drop_item_nums)) victory.awards.push_back(drop);
  }
  if (!m.is_first || !row->isBoss()) return openUnlessOpen(victory);
  yctgResult = std::move(victory);
  presentation = after(timeToLoot, [this] { delayShowYCTGResult(); });
}
/// Shows the result that was put off until the loot was taken.
void YCTGController::delayShowYCTGResult() {
  if (const auto result = std::exchange(yctgResult, {})) openUnlessOpen(*result);
}

/// Whether the player has seen the newest tier of the grail, so that nothing has to remind them of it.
bool YCTGController::getCacheIsHaveRemind() {
  const i64 tierSeen = the<setController>().getValueByKey(SET_TYPE_YCTG_FLAG);
  const i64 newestTier = HeavenPass(myself()).getUnlockSWLevel();
  return tierSeen >= newestTier;
}
std::optional<std::string> YCTGController::getHookStrShow(i64 level) {
  const auto row = table<HeavenPassData>().find(level);
  if (!row) return {};
  constexpr bool whole = false;  // with one decimal, such as 12.3万
  return getFormatNum(row->exp_per_secs * 60, whole) + "经验";
}
void YCTGController::leaveFor(i64 req_type, BaseView& from) {
  TransportUtil::leave(from, YCTGConst::REQ_TYPE_TO_JUMPID(req_type), {"YCTGBaseView", "ChallengelBaseView"});
}
void YCTGController::showNotEnoughTips(const HeavenPassData& row, BaseView& from) {
  the<TipController>().showConfirm(&from, {.text = "<font color='#ff0000'>转职等级不足</font>,无法继续挑战天关！",
                                           .onSecond = [type = row.req_type, &from] { leaveFor(type, from); },
                                           .firstText = "取  消",
                                           .secondText = "前往转职"});
}
