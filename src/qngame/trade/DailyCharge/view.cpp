/*
 * Draws the prizes for what the player pays in a day, and leads from each row either to a claim or
 * to the page for paying. show() receives a DailyCharge, sorts a copy of its prizes by claim and
 * gives them to the row list, whose drawing callback fills each row.
 */
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/DailyCharge/DailyCharge.h"

namespace {
class DailyChargeView : public FactsView<DailyCharge> {
  using Prize = DailyCharge::Prize;
  struct Line {
    W what, paid, btnGet;
    AwardList awards;
  };
  struct {
    RowList<Line, Prize> prizes;
  } ui = bound();

 public:
  DailyChargeView() {
    ui.prizes.onDraw([this](Line& row, const Prize& prize) {
      const i64 value = prize.row->value;
      row.what->setText(value ? text("今日充值%s元", value) : "每日免费");
      // Capped at the price: with 70 yuan paid, a prize for 50 shows 50/50.
      row.paid->setText(value ? text("%s/%s", std::min(shown().paid, value), value) : "");
      row.awards.show(itemsOf(goodsIn(prize.row->prize_item, prize.row->prize_num)), {.glows = prize.row->icon_effect});
      showClaim(row.btnGet, prize.claim, {.locked = "前往充值"});
      row.btnGet->setEnabled(prize.claim != Claim::Taken);
      // The button keeps the claim as it was at this drawing; the server works it out anew before
      // it gives anything.
      row.btnGet->clicked = [button = row.btnGet, id = prize.row->id, claim = prize.claim] {
        if (claim == Claim::Ready)
          request<c2s::take_daily_charge>(button, id);
        else
          TransportUtil::goToRecharge();
      };
    });
  }

 private:
  void show(const DailyCharge& now) override {
    auto prizes = now.prizes;
    sortByClaim(prizes, [](auto& prize) { return prize.claim; });
    ui.prizes.show(std::move(prizes));
  }
};
const View<DailyChargeView> view;
constexpr i64 badge = 101124000;
// The free prize counts too: 0 paid >= 0 makes it ready until it's taken.
const Badges badges{[] {
  the<FactsController>().addBadge(
      badge, [] { return std::ranges::count(DailyCharge(myself()).prizes, Claim::Ready, &DailyCharge::Prize::claim) > 0; });
}};
}  // namespace
