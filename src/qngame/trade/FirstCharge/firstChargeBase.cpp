/*
 * Shows one tier of the first payments at a time, with its awards and a button that claims them or
 * leads to the payments. updateView() fills the list of tiers and selects one; the selection runs
 * show(), which stores the prize that take() later works on. When the player's facts change, the
 * tiers and the shown prize are drawn again, so the button follows a payment or a claim.
 */
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/FirstCharge/chongzhiController.h"

namespace {
/// The prizes of the first payments. Players who haven't paid enough for a prize get from here to the page where they can pay.
class firstChargeBase : public BaseView {
  struct Tab {
    W self, lab;
  };
  struct {
    RowList<Tab, i64> tiers;
    W plinth, thing, weapon, des, paid, btnGet;
    AwardList awards;
  } ui = bound();
  // The prize on display, set by show(). take() relies on a tier having been selected.
  Found<FirstchargePrizeData> prize;

 public:
  firstChargeBase() {
    listen<&firstChargeBase::onFacts>();
    onClick<&firstChargeBase::take>(ui.btnGet);
    ui.tiers.onDraw([](Tab& tab, i64 type) {
      // Each tier has a badge of its own: type 2 gets 101690000 + 1000 * 2 = 101692000.
      constexpr i64 badges = 101690000, each = 1000;
      tab.lab->setText(text("充值%s元", table<FirstchargePrizeData>().find(type)->req_rmb));
      the<RedDotManager>().showRedDot(badges + each * type, tab.self);
    });
    ui.tiers.onSelect([this](i64 type) { show(type); });
  }
  void updateView() {
    std::vector<i64> types;
    for (auto& row : table<FirstchargePrizeData>().all()) types.push_back(row.id);
    ui.tiers.show(types);
    // Prefers the first prize that isn't taken, even if it still has to be paid for.
    ui.tiers.selectFirst([](i64 type) { return claimOf(*table<FirstchargePrizeData>().find(type), myself()) != Claim::Taken; });
  }

 private:
  void show(i64 type) {
    prize = table<FirstchargePrizeData>().find(type);
    auto items = awardsOf(prize->prize_item, prize->prize_num);
    const i64 best = nth(items, 1).item_type;
    const auto item = getItemData(best);
    // 0 means that there is no figure to show, as for a ring; the plinth is then visible instead.
    const i64 look = item ? item->animation : 0;
    addShowTimeAct(ui.weapon, look);
    ui.plinth->setVisible(!look);
    ui.thing->setPictureName(getItemIcon(best));
    ui.des->setText(getItemNameTxt(best));
    ui.awards.show(std::move(items), {.glows = prize->icon_effect});
    const i64 paid = myself().paid(DEPOSIT_YUAN);
    // Capped at the goal: 100 yuan paid towards a goal of 30 reads 30/30.
    ui.paid->setText(text("已充值：%s/%s元", std::min(paid, prize->req_rmb), prize->req_rmb));
    const Claim claim = claimOf(*prize, myself());
    showClaim(ui.btnGet, claim, {.ready = "领  取", .locked = "前往充值"});
    ui.btnGet->setEnabled(claim != Claim::Taken);  // before the prize is ready, the button leads to the payments
  }
  void take() {
    if (claimOf(*prize, myself()) == Claim::Ready) return request<c2s::take_first_charge_prize>(ui.btnGet, prize->id);
    TransportUtil::goToRecharge();
  }
  void onFacts(const Event::FactsChange&) {
    ui.tiers.redraw();
    // Before the first selection there is no prize to draw again.
    if (prize) show(prize->id);
  }
};
const View<firstChargeBase> view{{.style = Style::Modal, .sys_id = {SYS_FIRST_CHARGE}, .red_dot = 101690000}};
}  // namespace
