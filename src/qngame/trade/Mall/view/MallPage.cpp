#include "core/data/config.h"
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"
#include "qngame/trade/Mall/BlackMarket.h"

namespace {
/// The window's tabs are the rows of MallData, and behind them the auction. Commands name a page by its id.
struct newMallBaseView : TabView {
  static constexpr i64 auctionNumber = 9;  // how commands name the auction
  static auto pages() { return table<MallData>().all(); }
  std::vector<Tab> getTabs() const override {
    std::vector<Tab> tabs;
    for (auto& page : pages())
      tabs.push_back({.title = page.title,
                      .view = page.id == blackMarketPage ? "BlackMarketView" : "mallPageView",
                      .red_dot = page.red_dot,
                      .sys_id = SysId(page.sys_id.begin(), page.sys_id.end()),
                      .numbers = {page.id}});
    tabs.push_back({.title = "拍卖", .view = "PaiMaiPageView", .numbers = {auctionNumber}});
    return tabs;
  }
};
const TabWindow window{
    {.name = "newMallBaseView", .sys_id = {SYS_MALL}, .red_dot = 100120000}, Frame::Window, "商    城", {}, madeOf<newMallBaseView>};

/// The goods of one page. As mallPaiMaiView it shows the yuanbao auction, and is a tab of the auction's window.
class MallPage : public BaseView {
  struct Card {
    W icon, name, price, limit, btnBuy, tag;
  };
  struct {
    W purse, none;
    RowList<Card, MallGoods> goods;
  } ui = bound();

 public:
  MallPage() {
    listen<&MallPage::onChange, &MallPage::onWay>();
    ui.goods.onDraw([](Card& card, const MallGoods& goods) { draw(card, goods); });
  }
  void updateView() { refresh(); }

 protected:
  /// Scrolls to the first goods that glow, as they may stand far below thirty others.
  void show(i64 pageId) {
    page = pageId;
    refresh();
    const auto& goods = ui.goods.data();
    const auto glowing = std::ranges::find_if(goods, glows);
    ui.goods.scrollTo(0);
    if (glowing != goods.end()) ui.goods.scrollInto(size_t(glowing - goods.begin()));
  }

 private:
  static void draw(Card& card, const MallGoods& goods) {
    const auto& row = *goods.row;
    const Item item{.item_type = row.itemFor(myself()), .item_num = row.item_nums};
    addGloabItemToNode(card.icon, item);
    the<BagController>().setItemState(card.icon, item);
    card.name->setText(getItemNameTxt(item.item_type));
    const bool payable = myself().owned(row.price_type) >= row.price_nums;
    card.price->setText(text("%s %s", setTextColorExp(getFormatNum2(row.price_nums), payable), Money_Name(Money(row.price_type))));
    card.limit->setText(!row.limit_nums ? "" : text("%s限购：%s", row.reset ? "今日" : "", goods.left));
    card.tag->setText(row.must_buy_tag ? "必买" : row.rich_item ? "珍品" : "");
    card.btnBuy->setText(goods.left ? "购  买" : "已售罄");
    card.btnBuy->setEnabled(goods.left > 0);
    card.btnBuy->flash(glows(goods));
    card.btnBuy->grey = !goods.can.why.empty();  // not grey if only money is lacking: a press then shows where to get some
    card.btnBuy->clicked = [goods] {
      if (!goods.can) return refuse(goods.can);
      open(Open::MallBuyView{goods.row->id_type, goods.row->id});
    };
  }
  void refresh() {
    auto goods = getGoods(myself(), page);
    ui.none->setVisible(goods.empty());
    if (goods.empty()) ui.none->setText(whyEmpty());
    Purse purse;
    for (auto& g : goods) purse[g.row->price_type] = myself().owned(g.row->price_type);
    ui.purse->setText(purseText(purse));
    // The measures decide what a piece would add, and so which pieces have an arrow.
    const Measures before = std::exchange(measures, the<FactsController>().getMeasures());
    if (goods != ui.goods.data() || before != measures) ui.goods.show(std::move(goods));
  }
  std::string whyEmpty() const {
    const auto rows = table<MallItemData>().group(page);
    const auto first = std::ranges::min_element(rows, {}, &MallItemData::open_day);
    const bool opensLater = first != rows.end() && first->open_day > myself().openDay();
    return opensLater ? text("开服第%s天上架", first->open_day) : "暂时没有商品";
  }
  void onChange(const Event::FactsChange&) { refresh(); }
  /// Scrolls to the thing that the player came for, as it may stand far below thirty others. If it is sold for several kinds of money, it
  /// is shown for the one that buys most of it. Of gems that aren't sold, another level is shown.
  void onWay(const Event::WayTaken& e) {
    const auto& goods = ui.goods.data();
    const bool isSold = std::ranges::any_of(goods, [&](auto& g) { return g.row->itemFor(myself()) == e.item_type; });
    const auto isSought = [&](i64 type) { return isSold ? type == e.item_type : areSameGem(type, e.item_type); };
    const auto affordable = [&](const MallGoods& g) -> i64 {  // how many the player could pay for; -1 for other things
      const auto& row = *g.row;
      if (!isSought(row.itemFor(myself()))) return -1;
      return myself().owned(row.price_type) / std::max<i64>(1, row.price_nums / row.item_nums);
    };
    const auto best = std::ranges::max_element(goods, {}, affordable);
    if (isShow() && best != goods.end() && isSought(best->row->itemFor(myself()))) ui.goods.scrollInto(size_t(best - goods.begin()));
  }
  static bool areSameGem(i64 type, i64 other) {  // whether they differ in nothing but their level
    constexpr i64 perKind = 10000;
    return getNewItemType(type) == ITEM_SORT_GEM && type / perKind == other / perKind;
  }
  i64 page = auctionPage;
  Measures measures;
};
const View<MallPage> yuanbaoAuction{{.name = "mallPaiMaiView", .layout = "mallPageView"}};

class PageOfMall : public MallPage {
  void changPageIndex(i64 number) override { show(number); }
};
const View<PageOfMall> ofTheMall{{.name = "mallPageView"}};

/// Why an item would be of no use to the player and the hero now; "" if it is of use.
std::string whyUselessNow(const Item& item) {
  if (isOfNoUse(myself(), item.item_type)) return ofNoUse;
  if (!judge_is_equip(item) || isBetterNow(item)) return "";
  return wearableNow(item).package ? "战力不高于已穿戴的装备" : whyNobodyWears(item).why;
}

class MallBuyView : public BaseView {
  struct {
    W icon, name, amount, cost, doubt, btnBuy;
  } ui = bound();

 public:
  MallBuyView() {
    listen<&MallBuyView::onChange>();
    ui.amount->own<Stepper>().onChange([this](i64 wanted) { choose(wanted); });
    onClick<&MallBuyView::buy>(ui.btnBuy);
  }
  void updateView(const Open::MallBuyView& how) {
    count = 1;
    show(how.page, how.id);
  }

 private:
  void onChange(const Event::FactsChange&) {
    if (goods.row) show(goods.row->id_type, goods.row->id);
  }
  void show(i64 page, i64 id) {
    const auto found = findGoods(myself(), page, id);
    if (!found || !found->left) return close();
    goods = *found;
    ui.icon->setPictureName(getItemIcon(goods.row->itemFor(myself())));
    ui.name->setText(text("%s×%s", getItemNameTxt(goods.row->itemFor(myself())), goods.row->item_nums));
    ui.doubt->setText(Color::getRedTxt(whyUselessNow({.item_type = goods.row->itemFor(myself())})));
    const i64 affordable = myself().owned(goods.row->price_type) / std::max<i64>(1, goods.row->price_nums);
    ui.amount->own<Stepper>().show(count, 1, within(affordable, 1, goods.left));
  }
  void choose(i64 wanted) {
    count = wanted;
    ui.cost->setText(text("花费：%s %s", getFormatNum2(count * goods.row->price_nums), Money_Name(Money(goods.row->price_type))));
  }
  /// The popup closes only once the goods are bought. If it closed at once, players on a slow connection would think that nothing was
  /// bought, and buy again.
  void buy() {
    send<c2s::mall_buy>(goods.row->id_type, goods.row->id, count);
    const auto wealth = [money = goods.row->price_type, item = goods.row->itemFor(myself())] {
      return std::pair(myself().owned(money), myself().owned(item));  // not only the money, since goods may cost nothing
    };
    restUntilAnswer({ui.btnBuy}, ifChanges(wealth, [this] { close(); }));
  }
  MallGoods goods;
  i64 count = 1;
};
const View<MallBuyView> view{{.layout = "QuickBuyView", .order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
