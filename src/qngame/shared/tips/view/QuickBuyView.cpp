/*
 * Lets the player buy a number of one item, and shows what an item bought for immediate use does.
 * updateView() fetches the offer, the stepper sets the count within it, and draw() derives the
 * price, the doubt and the button from both. draw() also runs when the player's facts change.
 * buy() checks the money again, sends the request and waits for the money to change.
 */
#include "core/data/config.h"
#include "core/ui/controls.h"
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/tips/tipViews.h"

namespace {
class QuickBuyView : public BaseView {
  struct {
    W icon, name, amount, cost, doubt, btnBuy;
  } ui = bound();

 public:
  QuickBuyView() {
    ui.amount->own<Stepper>().onChange([this](i64 wanted) {
      count = wanted;
      draw();
    });
    listen<&QuickBuyView::onFacts>();
    onClick<&QuickBuyView::buy>(ui.btnBuy);
  }
  void updateView(const Open::QuickBuyView& how) {
    offer = the<BagController>().getQuickBuy(how.item_type);
    ui.amount->own<Stepper>().show(how.count, 1, offer.left);
  }

 private:
  void onFacts(const Event::FactsChange&) { draw(); }
  void draw() {
    // The price is for the whole count: 5 pieces at 20 need 100. Too little money changes only how
    // the cost is shown. The button stays enabled, and buy() refuses.
    const bool payable = bool(check_req_money(offer.money, count * offer.price));
    ui.icon->setPictureName(getItemIcon(offer.item_type));
    ui.name->setText(getItemNameTxt(offer.item_type));
    ui.cost->setText(text("花费：%s %s", Color::getNeedTxt(payable, std::to_string(count * offer.price)), Money_Name(offer.money)));
    ui.doubt->setText(isOfNoUse(myself(), offer.item_type) ? Color::getRedTxt(ofNoUse) : "");
    ui.btnBuy->setEnabled(offer.left > 0);
    ui.btnBuy->setText(offer.left > 0 ? "购  买" : "已售罄");
  }
  /// Closes the window once the goods are paid. If it stayed open, players might think that nothing had happened, and buy once more.
  void buy() {
    if (const Can can = check_req_money(offer.money, count * offer.price); !can) return refuse(can);
    the<BagController>().quickBuy(offer.item_type, count);
    // The lambda holds its own copy of the currency, so it keeps watching the one that was paid
    // with, even if updateView() replaces the offer meanwhile.
    restUntilAnswer({ui.btnBuy}, ifChanges([money = offer.money] { return myself().owned(money); }, [this] { close(); }));
  }
  QuickBuyOffer offer;
  i64 count = 1;
};
const View<QuickBuyView> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::QuickBuyView{60020001, 5}};

struct QuickBuyData {
  i64 itemtype, auto_use;
};
}  // namespace

/// Only shows the effect of a purchase, or that the item is sold out. The purchase itself is another message.
void buyAndUserShow(i64 item_type) {
  const auto offer = the<BagController>().getQuickBuy(item_type);
  // A price of 0 counts as no offer, and nothing is shown.
  if (!offer.price) return;
  if (!offer.left) return the<TipController>().showTip("已售罄");
  const bool isUsed =
      std::ranges::any_of(table<QuickBuyData>().all(), [=](auto& row) { return row.itemtype == item_type && row.auto_use == 1; });
  // The effect is for one piece, and so is the check: a player who can't pay for one sees nothing.
  if (isUsed && check_req_money(offer.money, offer.price)) the<TipController>().showUserItemEffect(item_type, 1);
}
