/*
 * Shows the offers of the black market with the player's money, and sends purchases and refreshes
 * to the server. show() fills the list, which has draw() fill each card, and the button of a card
 * leads to buy(). Both buy() and refresh() first test whether the player may go on, then hand
 * their request to a question as its confirmCall.
 */
#include "core/ui/format.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/Cost.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/Mall/BlackMarket.h"

namespace {
class BlackMarketView : public FactsView<BlackMarket> {
  struct Card {
    W icon, name, price, before, btnBuy;
  };
  struct {
    W left, btnRefresh, purse;
    RowList<Card, BlackMarket::Offer> goods;
  } ui = bound();

 public:
  BlackMarketView() {
    ui.goods.onDraw([this](Card& card, const BlackMarket::Offer& offer) { draw(card, offer); });
    onClick<&BlackMarketView::refresh>(ui.btnRefresh);
  }

 private:
  void show(const BlackMarket& now) override {
    ui.goods.show(now.offers);
    ui.purse->setText(purseText(now.purse));
    ui.btnRefresh->redDot = !now.refreshed;
    // With 2 free refreshes left the label counts them; at 0 it names the price in diamonds
    // instead.
    ui.left->setText(now.free ? text("今日免费刷新：%s次", now.free) : text("刷新花费：%s钻石", now.price));
  }
  void draw(Card& card, const BlackMarket::Offer& offer) {
    const auto& row = *offer.row;
    const auto money = Money(row.price_type);
    addGloabItemToNode(card.icon, {.item_type = row.itemFor(myself()), .item_num = row.item_nums});
    card.name->setText(getItemNameTxt(row.itemFor(myself())));
    card.price->setText(text("%s %s", setTextColorExp(getFormatNum2(offer.price), offer.isPayable), Money_Name(money)));
    // The row holds the price before the discount, while offer.price is what the player is asked
    // for and what decides the colour above.
    card.before->setText(text("原价：%s", getFormatNum2(row.price_nums)));
    card.btnBuy->setText(offer.isSold ? "已售罄" : "购  买");
    card.btnBuy->setEnabled(!offer.isSold);
    // The offer is captured by value, so a press concerns what this card showed when it was drawn.
    card.btnBuy->clicked = [this, offer, button = card.btnBuy] { buy(offer, button); };
  }
  void buy(const BlackMarket::Offer& offer, W button) {
    const auto& row = *offer.row;
    const auto money = Money(row.price_type);
    // The button is disabled only for sold offers, so a press without enough money ends here,
    // before any question.
    if (!offer.isPayable) return refuse(Can(money));
    const auto call = [this, offer, button] {  // the offers may have changed at midnight, during the question
      // The request names only a place. Without this comparison, a late confirmation could buy
      // another offer that now stands there.
      if (std::ranges::count(shown().offers, offer)) request<c2s::buy_on_black_market>(button, offer.place);
    };
    the<TipController>().showOnceAgainToday(
        this, {.des = text("<font align=center>确定花费<font color='#43e428'>%s%s</font>购买%s%s吗？</font>", offer.price,
                           Money_Name(money), getItemNameTxt(row.itemFor(myself())), row.item_nums > 1 ? text("×%s", row.item_nums) : ""),
               .key = text("BlackMarket%s", i64(money)),  // players who silence the question for yuanbao are still asked for diamonds
               .confirmCall = call});
  }
  void refresh() {
    const auto& now = shown();
    if (!now.canRefresh) return refuse(now.canRefresh);
    const auto call = [this] { request<c2s::refresh_black_market>(ui.btnRefresh); };
    // A refresh that costs nothing is sent at once, with no question.
    if (!now.price) return call();
    the<TipController>().showOnceAgainToday(
        this, {.des = text("<font align=center>免费次数已用完，确定花费<font color='#43e428'>%s钻石</font>刷新吗？</font>", now.price),
               .key = "BlackMarketRefresh",
               .confirmCall = call});
  }
};
const View<BlackMarketView> view;
}  // namespace
