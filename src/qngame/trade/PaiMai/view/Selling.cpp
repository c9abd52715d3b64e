/*
 * Shows the player's listings in one list and the bag in another. A double touch on a bag item
 * opens the popup that lists it, and a touch on a filled slot opens the one that takes the listing
 * back. Each popup gets its item or listing through its Open message and keeps a copy. The popups
 * never touch the page: they call auction(), and the page rebuilds both lists when ListingsChange
 * or UpdateItemEnd arrives.
 */
#include "core/ui/controls.h"
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/PaiMai/view/Goods.h"

/// What the player sells: their listings, their bag, and the popups that put an item on sale or take it back.
namespace {
class PaiMaiPageChildView_2 : public BaseView {
  struct Slot {
    W self, itemParent, lab_name, lab_cur_price, lab_fixed_price, lab_time, noneState;
  };
  struct Cell {
    W self, icon;
  };
  struct {
    // Its rows are place numbers rather than listings, so that free slots can be drawn too; draw()
    // looks the listing up in own.
    RowList<Slot, size_t> onList;
    RowList<Cell, Item> myItemList;
    W onListTitle;
  } ui = bound();
  // The listings as of the last updateView(). Places below own.size() are filled, those from there
  // on are free, and both draw() and the click handler rely on this.
  std::vector<Listing> own;
  // Redraws the slots each second so that the time left counts down; the listings aren't fetched
  // again for it.
  Timer clock = every(1, [this] { ui.onList.redraw(); });

 public:
  PaiMaiPageChildView_2() {
    listen<&PaiMaiPageChildView_2::onListings, &PaiMaiPageChildView_2::onItems>();
    ui.onList.onDraw([this](Slot& slot, size_t place) { draw(slot, place); });
    ui.onList.onClick([this](size_t place) {
      if (place >= own.size()) return the<TipController>().showTip("双击右侧背包道具上架商品");
      open(Open::PaiMaiPageChildView_2_ChildTip_2{own[place]});
    });
    ui.myItemList.onDraw([](Cell& cell, const Item& item) {
      showGoods(cell.icon, item, {.noEnable = true});
      const bool isEmpty = !item.item_type;
      // Items that can't be auctioned are grey, while empty cells keep their normal look.
      cell.self->grey = !isEmpty && !auction().getIsCanAuctionItemData(item);
      // Cleared before the return for empty cells, or a cell that held an item earlier would still
      // react with that item.
      cell.self->tapped = {};
      if (isEmpty) return;
      // Captures a copy of the item, since the handler runs long after the reference given to
      // onDraw has ended.
      cell.self->tapped = [item](int times) {
        if (times > 1)
          sell(item);
        else
          showTip(item);
      };
    });
  }
  void updateView() {
    own = auction().getMySaleItems();
    ui.onListTitle->setText(text("上架列表(%s/%s)", own.size(), CAN_SALE_MAX_GRID_NUM));
    // Makes one row for each slot, or more if there are more listings than slots, so none is
    // hidden. With 3 listings, rows 0 to 2 are filled and the others are free.
    std::vector<size_t> places(std::max(own.size(), size_t(CAN_SALE_MAX_GRID_NUM)));
    for (size_t i = 0; i < places.size(); ++i) places[i] = i;
    ui.onList.show(std::move(places));
    std::vector<Item> bag;
    for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType()) bag.push_back(item);
    // Moves what can be auctioned to the front; being stable, it keeps the bag's order within both
    // groups.
    std::ranges::stable_partition(bag, PaiMaiController::getIsCanAuctionItemData);
    // Fills up with empty cells, which onDraw recognises by item_type 0. This comes after the
    // sorting so that they stay at the end, and std::max keeps a bag larger than the capacity from
    // being cut off.
    bag.resize(std::max(bag.size(), size_t(the<BagController>().getClientCapacity())), {.item_type = 0});
    ui.myItemList.show(std::move(bag));
  }

 private:
  void onListings(const Event::ListingsChange&) { updateView(); }
  void onItems(const Event::UpdateItemEnd& e) {
    if (e.package_type == PACKAGE_TYPE_NORMAL) updateView();
  }
  // Checks the item again, because grey cells react to a double touch as well and must end in a
  // tip instead of the popup.
  static void sell(const Item& item) {
    if (!auction().getIsCanAuctionItemData(item)) return the<TipController>().showTip("该道具无法上架");
    open(Open::PaiMaiPageChildView_2_ChildTip_1{item});
  }
  // Adds the button for selling only to items that can be auctioned; the others get the plain
  // tips.
  static void showTip(const Item& item) {
    if (!auction().getIsCanAuctionItemData(item)) return the<TipController>().showItemCommTips(item);
    the<TipController>().showItemCommTips(item, {.rightBtnTxt = "上  架", .rightCallBack = [item] { sell(item); }});
  }
  static std::string nameOf(const Item& item) {
    return Color::getItemNameTxt(the<BagController>().getEquipNameByItemData(item), getItemColor(item.item_type));
  }
  // Sets each widget for free slots too, since a slot that showed a listing may have to show none
  // after the next update.
  void draw(Slot& slot, size_t place) {
    const bool filled = place < own.size();
    slot.noneState->setVisible(!filled);
    showGoods(slot.itemParent, filled ? own[place].item : Item(), {.noEnable = true});
    slot.lab_name->setText(filled ? nameOf(own[place].item) : "");
    slot.lab_cur_price->setText(filled ? text("起拍 %s", own[place].low_price) : "");
    slot.lab_fixed_price->setText(filled ? text("一口价 %s", own[place].fixed_price) : "");
    slot.lab_time->setText(filled ? timeLeft(own[place]) : "");
  }
};
const View<PaiMaiPageChildView_2> selling;

/// Takes a listing back.
class PaiMaiPageChildView_2_ChildTip_2 : public BaseView {
  struct {
    W title, itemIcon, txt_jingpai_price, txt_yikoujia_price, lab_time, btn_ok, btn_cancel;
  } ui = bound();
  Listing listing;
  Timer clock = every(1, [this] { ui.lab_time->setText(timeLeft(listing)); });

 public:
  PaiMaiPageChildView_2_ChildTip_2() {
    using Me = PaiMaiPageChildView_2_ChildTip_2;
    onClick<&Me::takeBack>(ui.btn_ok);
    onClick<&Me::close>(ui.btn_cancel);
  }
  void updateView(const Open::PaiMaiPageChildView_2_ChildTip_2& how) {
    listing = how.listing;
    ui.title->setText(getItemNameTxt(listing.item.item_type));
    addGloabItemToNode(ui.itemIcon, listing.item);
    ui.txt_jingpai_price->setText(std::to_string(listing.low_price));
    ui.txt_yikoujia_price->setText(std::to_string(listing.fixed_price));
    ui.lab_time->setText(timeLeft(listing));
  }

 private:
  // Names the listing by its item_id and closes at once, without waiting for an answer.
  void takeBack() {
    auction().cancel(listing.item.item_id);
    close();
  }
};
const View<PaiMaiPageChildView_2_ChildTip_2> delisting{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const Sample delistingSample{
    Open::PaiMaiPageChildView_2_ChildTip_2{{.item = {.item_type = 60012004, .item_num = 5}, .low_price = 60, .fixed_price = 200}}};

/// Puts an item of the bag on sale.
class PaiMaiPageChildView_2_ChildTip_1 : public BaseView {
  struct Price {
    W txt_slider_price, valueSlider, btn_add, btn_sub;
  };
  struct {
    W title, itemIcon, txt_price, txt_mergernum, txt_buynum, btn_ok, btn_cancel;
    // title_price is the line of the starting price, title_has that of the fixed price.
    Price title_price, title_has;
  } ui = bound();
  Item item;
  // The single state behind all controls: the number to sell and both prices per piece. Each
  // handler changes it and then calls show(), which draws everything from it. The initial value
  // only lasts until updateView().
  AskingPrice price{0, 1};

 public:
  PaiMaiPageChildView_2_ChildTip_1() {
    using Me = PaiMaiPageChildView_2_ChildTip_1;
    onClick<&Me::put>(ui.btn_ok);
    onClick<&Me::close>(ui.btn_cancel);
    onClick<&Me::stepStartingPrice>(ui.title_price.btn_add, 1);
    onClick<&Me::stepStartingPrice>(ui.title_price.btn_sub, -1);
    onClick<&Me::stepFixedPrice>(ui.title_has.btn_add, 1);
    onClick<&Me::stepFixedPrice>(ui.title_has.btn_sub, -1);
    ui.txt_buynum->own<Stepper>().onChange([this](i64 num) {
      price.setNum(num);
      show();
    });
    ui.txt_buynum->own<Stepper>().onEmpty([this] {
      the<TipController>().showTip("请输入数字");
      ui.btn_ok->rest(0.5);  // the touch that ended the input may lie on this button, and mustn't sell anything
    });
    ui.title_price.valueSlider->own<widgetSlider>().onProChange([this](double share) {
      price.setLowShare(share);
      show();
    });
    ui.title_has.valueSlider->own<widgetSlider>().onProChange([this](double share) {
      price.setFixedShare(share);
      show();
    });
  }
  void updateView(const Open::PaiMaiPageChildView_2_ChildTip_1& how) {
    item = how.item;
    // Takes the larger of the two counts as the stack: with an item_num of 1 and a pile number of
    // 20, the player can sell up to 20.
    price = AskingPrice(getItemPrice(item.item_type, PRICE_COINS), std::max(item.item_num, item.exdata[ITEM_FIELD_DATA_PILE_NUM]));
    ui.title->setText(getItemNameTxt(item.item_type));
    ui.txt_mergernum->setText(text("拥有：%s", price.stack));
    ui.txt_buynum->own<Stepper>().show(1, 1, price.stack);
    show();
  }

 private:
  void show() {
    // Changes the number on a copy, as put() still needs the item as it was given; the chosen
    // number travels in price.
    Item sold = item;
    sold.item_num = price.num;
    addGloabItemToNode(ui.itemIcon, sold);
    ui.txt_price->setText(text("参考价：%s%s", coinOf(Diamond), price.reference * price.num));
    // The starting price can go no higher than the fixed one, so a change of the second also moves
    // the end of the first slider. That is why both lines are drawn each time.
    showPrice(ui.title_price, price.low, price.fixed);   // where bids start
    showPrice(ui.title_has, price.fixed, price.most());  // for buyers who take it at once
  }
  /// value: the price of one piece. most: the highest price that the player can choose for it.
  void showPrice(const Price& line, i64 value, i64 most) {
    // The label shows the total, while slider and buttons work on the price of one piece: at 12
    // for each of 5 pieces it reads 60, and the slider stands at 12.
    line.txt_slider_price->setText(std::to_string(value * price.num));
    line.valueSlider->own<widgetSlider>().show(double(value), double(most));
    // With a highest price of 40, the plus button rests at 40 and the minus button at 1.
    line.btn_add->setEnabled(value < most);
    line.btn_sub->setEnabled(value > 1);
  }
  void stepStartingPrice(int by) {
    price.stepLow(by);
    show();
  }
  void stepFixedPrice(int by) {
    price.stepFixed(by);
    show();
  }
  void put() {
    // With all slots taken, the popup stays open after the tip, so the chosen number and prices
    // aren't lost.
    if (i64(auction().getMySaleItems().size()) >= CAN_SALE_MAX_GRID_NUM) return the<TipController>().showTip("已达到最大上架数量");
    auction().put(item, price);
    close();
  }
};
const View<PaiMaiPageChildView_2_ChildTip_1> listing{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const Sample listingSample{Open::PaiMaiPageChildView_2_ChildTip_1{{.item_type = 60012004, .item_num = 5}}};
}  // namespace
