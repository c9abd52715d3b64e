/*
 * Turns a number picked on a stepper into an order for arena challenges, paid in diamonds. The
 * window's state is count: choose() sets it and shows the price of that many beside the player's
 * diamonds, and buy() orders just that many. When facts change, choose() runs again with the same
 * count, so that price and money follow. After an order, the window waits for the number of bought
 * challenges to change.
 */
#include "core/ui/controls.h"
#include "qngame/contests/Arena/views.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"

namespace {
/// Sells more challenges. Each further one of a day has its own price.
class ArenaBuy : public BaseView {
  struct {
    W descBase, lab_buy_req, amount, comsum_num, money_num, s_btn_buy, s_btn_cacel;
  } ui = bound();
  const bool across;
  const std::unique_ptr<Arena> arena;
  i64 count = 1;

 public:
  explicit ArenaBuy(bool across) : across(across), arena(arenaOf(myself(), across)) {
    listen<&ArenaBuy::onFacts>();
    ui.amount->own<Stepper>().onChange([this](i64 wanted) { choose(wanted); });
    onClick<&ArenaBuy::buy>(ui.s_btn_buy);
    onClick<&ArenaBuy::close>(ui.s_btn_cacel);
  }
  void updateView(const Open::ArenaBuy& how) {
    ui.descBase->setText(text("<font align='center'>确定花费钻石购买<font color = '#fc8f13'>%s</font>挑战次数</font>", how.arena));
    ui.lab_buy_req->setText(text("<font align='center'>剩余：<font color='#43e428'>%s次</font></font>", arena->getCanBuyReleaseTimes()));
    // The limit from mostToBuy() is set here and not when facts change, so buy() asks canBuy()
    // about the count again.
    ui.amount->own<Stepper>().show(1, 1, arena->mostToBuy());
  }

 private:
  void onFacts(const Event::FactsChange&) { choose(count); }
  void choose(i64 wanted) {
    count = wanted;
    const i64 price = arena->getAllPrice(count);
    const i64 money = arena->who.owned(Diamond);
    // Red marks a price that the player can't pay. With 50 diamonds, a price of 50 still has the
    // normal colour.
    ui.comsum_num->setText(text("<font color=%s>%s</font>", money >= price ? "#dbd9cb" : "#cf1717", price));
    ui.money_num->setText(std::to_string(money));
  }
  /// Buys the challenges, and closes the window when they have come. If it stayed open, players on a slow connection would think that
  /// nothing had happened, and buy again.
  void buy() {
    if (const Can can = arena->canBuy(count); !can) return refuse(can);
    // A lack of diamonds also closes this window, with nothing sent.
    if (arena->who.owned(Diamond) < arena->getAllPrice(count)) {
      the<TipController>().showTip(text("%s不足", Money_Name(Diamond)));
      return close();
    }
    sendToArena<c2s::buy_arena_challenge_times>(across, count);
    restUntilAnswer({ui.s_btn_buy}, ifChanges([this] { return arena->getHasBuyTimes(); }, [this] { close(); }));
  }
};
const View<ArenaBuy, AtHome> home{
    {.name = "SuperKingRaceBuyView", .layout = "ArenaBuy", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const View<ArenaBuy, Across> across{{.name = "WZZFBuyView", .layout = "ArenaBuy", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
