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
    W left, btnRefresh;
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
    ui.btnRefresh->redDot = !now.refreshed;
    ui.left->setText(now.free ? text("今日免费刷新：%s次", now.free) : text("刷新花费：%s钻石", now.price));
  }
  void draw(Card& card, const BlackMarket::Offer& offer) {
    const auto& row = *offer.row;
    const auto money = Money(row.price_type);
    addGloabItemToNode(card.icon, {.item_type = row.item_type, .item_num = row.item_nums});
    card.name->setText(getItemNameTxt(row.item_type));
    card.price->setText(
        text("%s %s", setTextColorExp(getFormatNum2(offer.price), myself().owned(money) >= offer.price), Money_Name(money)));
    card.before->setText(text("原价：%s", getFormatNum2(row.price_nums)));
    card.btnBuy->setText(offer.isSold ? "已售罄" : "购  买");
    card.btnBuy->setEnabled(!offer.isSold);
    card.btnBuy->clicked = [offer, money, button = card.btnBuy] {
      if (myself().owned(money) < offer.price) return refuse(Can(money));
      request<c2s::buy_on_black_market>(button, offer.place);
    };
  }
  void refresh() {
    if (!shown().canRefresh) return refuse(shown().canRefresh);
    request<c2s::refresh_black_market>(ui.btnRefresh);
  }
};
const View<BlackMarketView> view;
}  // namespace
