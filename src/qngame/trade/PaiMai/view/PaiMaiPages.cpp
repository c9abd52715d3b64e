/*
 * Builds the pages of the auction window on top of one controller, which supplies the listings and
 * watch settings and takes purchases, sales and withdrawals. Pages read from it when shown and
 * again when an event reports a change; one-second timers only refresh remaining times. The
 * selling page opens two modal dialogs and hands them a listing or a bag item through an Open
 * value. Another dialog shows the notice that the controller has cached and clears it on closing.
 * The tab window at the end joins the pages by name.
 */
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "core/ui/sample.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/PaiMai/PaiMaiController.h"

/// The auction house: what is on sale, what the player sells, and what he wants to hear of.
namespace {
PaiMaiController& auction() { return the<PaiMaiController>(); }
i64 me() { return the<MainPlayData>().playerId; }
std::string timeLeft(const Listing& listing) {
  // The server's clock is subtracted, not the device's. A timeout of 1000 at server time 1005
  // would give -5 and is raised to 0.
  return Time::getHMSByTime(std::max(0.0, double(listing.timeout) - the<GameData>().getCurServerTime()));
}

void showGoods(W holder, const Item& item, const CellOptions& options = {}) {
  addGloabItemToNode(holder, item, options);
  // Empty places in the selling list pass a default Item; an item without a type has no bag state
  // to set.
  if (item.item_type) the<BagController>().setItemState(holder, item);
}

struct Kind {
  std::string_view name;
  bool (*passes)(i64 item_type);
};
// Each set of sorts yields its own function with the signature that Kind::passes needs. With
// several sorts, as for wings, all are handed to the check in one call.
template <ItemSort... Sorts> bool isOf(i64 item_type) { return checkTheEquipIsFitByType(item_type, Sorts...); }
// Position matters: chooseKind offers the names in this order and indexes the table with the
// answer. The broad kinds overlap the narrow ones, so one listing can appear under several
// choices.
constexpr Kind kinds[] = {{"全部", [](i64) { return true; }},
                          {"材料", isOf<NEW_ITEM_TYPE_ITEM>},
                          {"装备", [](i64 type) { return judge_is_equip(type); }},
                          {"基础装备", judge_is_gj_equip},
                          {"转生装备", judge_is_normal_equip},
                          {"生肖装备", isOf<ITEM_SORT_SXZB>},
                          {"翅膀装备", isOf<ITEM_SORT_WINGS, ITEM_SORT_WINGS_ZS, ITEM_SORT_WINGS_HS>},
                          {"坐骑装备", isOf<ITEM_SORT_HORSE, ITEM_SORT_HORSE_ZS, ITEM_SORT_HORSE_HS>},
                          {"六道装备", isOf<ITEM_SORT_SAMSARA>},
                          {"神魂装备", isOf<ITEM_SORT_PG_SH>},
                          {"魂骨装备", isOf<ITEM_SORT_BONE>}};

class PaiMaiPageChildView_1 : public BaseView {
  struct Row {
    W icon, name, price, curPrice, time, myDes, noticeFlag, btn_jingPai, jingPai, btn_buy;
  };
  struct {
    RowList<Row, i64> saleList;  // ids
    W s_gold_num, add_btn_gold, btnRefresh, sel, noItemShow;
  } ui = bound();
  // Points into the constant table and starts at the entry that passes everything, so show() needs
  // no null check.
  const Kind* kind = &kinds[0];
  Timer clock = every(1, [this] { ui.saleList.redraw(); });

 public:
  PaiMaiPageChildView_1() {
    using Me = PaiMaiPageChildView_1;
    listen<&Me::onListings, &Me::onPlayer>();
    onClick<&Me::refresh>(ui.btnRefresh);
    onClick<&Me::chooseKind>(ui.sel);
    onClick<&Me::recharge>(ui.add_btn_gold);
    // Rows hold ids because listings may vanish from the controller before the next redraw. A
    // missing id leaves the row untouched.
    ui.saleList.onDraw([this](Row& row, i64 id) {
      if (const auto found = auction().getIsOnSaleItemData().find(id); found != auction().getIsOnSaleItemData().end())
        draw(row, found->second);
    });
  }
  void updateView() {
    show();
    showMoney();
  }

 private:
  void onListings(const Event::ListingsChange&) { show(); }
  void onPlayer(const Event::PlayerDataUpdate&) { showMoney(); }
  void showMoney() { ui.s_gold_num->setText(getFormatNum(the<MainPlayData>().getPlayerMoneyByType(Diamond))); }
  /// What the player watches first, then what was listed last, then the cheapest.
  void show() {
    // Holds addresses inside the controller's map, valid for this call only; nothing here may
    // change the map before the ids are taken.
    std::vector<const Listing*> passing;
    for (auto& [id, listing] : auction().getIsOnSaleItemData())
      if (kind->passes(listing.item.item_type)) passing.push_back(&listing);
    // Tuples compare from left to right. Watched goods give false and come first; then the negated
    // timeout puts 900 before 800; then price 30 precedes 50. Full ties keep the order of the map.
    std::ranges::stable_sort(
        passing, {}, [](const Listing* l) { return std::tuple(!auction().checkIsMyNoticeItemType(l->item), -l->timeout, l->fixed_price); });
    std::vector<i64> ids;
    for (auto* listing : passing) ids.push_back(listing->item.item_id);
    // Read before ids is moved into the list on the next line.
    ui.noItemShow->setVisible(ids.empty());
    ui.saleList.show(std::move(ids));
  }
  void draw(Row& row, const Listing& listing) {
    showGoods(row.icon, listing.item);
    row.name->setText(getItemNameTxt(listing.item.item_type));
    row.price->setText(std::to_string(listing.fixed_price));
    row.curPrice->setText(std::to_string(nextBid(listing)));
    row.time->setText(timeLeft(listing));
    row.myDes->setVisible(listing.from_id == me());
    row.noticeFlag->setVisible(auction().checkIsMyNoticeItemType(listing.item));
    row.jingPai->setVisible(listing.owner_id == me());
    row.btn_jingPai->setVisible(listing.owner_id != me());
    // Captures the listing by value, because the press comes long after this draw. The bid is
    // worked out from that copy and so matches the current price shown in the row.
    row.btn_jingPai->clicked = [this, listing, button = row.btn_jingPai] { buy(listing, nextBid(listing), button); };
    row.btn_buy->clicked = [this, listing, button = row.btn_buy] { buy(listing, listing.fixed_price, button); };
  }
  // Checks run from cheapest to answer to the actual request: own goods and missing diamonds end
  // in a tip, and only then is the offer sent. The pressed button rests until the answer arrives,
  // which keeps a second press from sending the same offer again.
  void buy(const Listing& listing, i64 price, W button) {
    auto& tips = the<TipController>();
    if (listing.from_id == me()) return tips.showTip("无法购买自己的商品");
    if (!the<MainPlayData>().has(Diamond, price)) return tips.showTipsGetItem(Diamond);
    auction().buy(listing, price);
    restUntilAnswer({button});
  }
  void refresh() {
    show();
    ui.btnRefresh->rest(5);
    the<TipController>().showTip("成功刷新商品");
  }
  void chooseKind() {
    std::vector<std::string> names;
    for (auto& each : kinds) names.emplace_back(each.name);
    the<TipController>().showGlobalSelectTip({.parent = ui.sel,
                                              .showTab = std::move(names),
                                              .callFunc = guard([this](i64 n) {
                                                // Set before show(), which reads it to choose the
                                                // listings.
                                                kind = &nth(kinds, n);
                                                ui.sel->setText(std::string(kind->name));
                                                show();
                                              }),
                                              .offy = int(ui.sel->height)});
  }
  void recharge() { TransportUtil::split_event_by_str(TransportUtil::toRecharge); }
};
const View<PaiMaiPageChildView_1> onSale;

// Shows the player's own listings beside the goods in his bag. Every relevant event goes through
// updateView, which rebuilds both lists, so neither is patched piece by piece.
class PaiMaiPageChildView_2 : public BaseView {
  struct Slot {
    W self, itemParent, lab_name, lab_cur_price, lab_fixed_price, lab_time, noneState;
  };
  struct Cell {
    W self, icon;
  };
  struct {
    // Holds positions in own instead of listings, so that free places can be drawn and clicked
    // too.
    RowList<Slot, size_t> onList;
    RowList<Cell, Item> myItemList;
    W onListTitle;
  } ui = bound();
  // A snapshot that the draw and click handlers index by place. updateView must refill it before
  // it shows new places.
  std::vector<Listing> own;
  // Redraws from the snapshot without asking the controller again: an expired listing stays at
  // zero until an event brings a new list.
  Timer clock = every(1, [this] { ui.onList.redraw(); });

 public:
  PaiMaiPageChildView_2() {
    listen<&PaiMaiPageChildView_2::onListings, &PaiMaiPageChildView_2::onItems, &PaiMaiPageChildView_2::onBag>();
    ui.onList.onDraw([this](Slot& slot, size_t place) { draw(slot, place); });
    ui.onList.onClick([this](size_t place) {
      // Places beyond the snapshot are free. The test gives a hint there and also keeps own[place]
      // within bounds.
      if (place >= own.size()) return the<TipController>().showTip("双击右侧背包道具上架商品");
      open(Open::PaiMaiPageChildView_2_ChildTip_2{own[place]});
    });
    ui.myItemList.onDraw([](Cell& cell, const Item& item) {
      showGoods(cell.icon, item, {.noEnable = true});
      cell.self->grey = !auction().getIsCanAuctionItemData(item);
      // Keeps a copy of the item, as the tap comes after the draw. One tap shows details, more
      // than one goes straight to selling.
      cell.self->tapped = [item](int times) { times > 1 ? sell(item) : showTip(item); };
    });
  }
  void updateView() {
    own = auction().getMySaleItems();
    ui.onListTitle->setText(text("上架列表(%s/%s)", own.size(), CAN_SALE_MAX_GRID_NUM));
    // Covers all allowed places, or all listings if there are more. With a limit of 8 and 3
    // listings, places 0 to 2 are filled and 3 to 7 free; with 10 listings all 10 are shown.
    std::vector<size_t> places(std::max(own.size(), size_t(CAN_SALE_MAX_GRID_NUM)));
    for (size_t i = 0; i < places.size(); ++i) places[i] = i;
    ui.onList.show(std::move(places));
    std::vector<Item> bag;
    for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType()) bag.push_back(item);
    // Moves goods that can be sold to the front and keeps the bag's order within both groups. If
    // only B and D of A, B, C, D can be sold, the result is B, D, A, C. It works on copies, so the
    // bag itself keeps its order.
    std::ranges::stable_partition(bag, PaiMaiController::getIsCanAuctionItemData);
    ui.myItemList.show(std::move(bag));
  }

 private:
  void onListings(const Event::ListingsChange&) { updateView(); }
  void onItems(const Event::UpdateItemEnd& e) {
    if (e.package_type == PACKAGE_TYPE_NORMAL) updateView();
  }
  void onBag(const Event::BagMoudel_SynchroEnd& e) {  // whole, after a lost line
    if (e.package_type == PACKAGE_TYPE_NORMAL) updateView();
  }
  // Tests the item again although the cell was already greyed, since greyed cells keep their tap
  // handler and the button in the tip calls back later. Being static, it needs no living page.
  static void sell(const Item& item) {
    if (!auction().getIsCanAuctionItemData(item)) return the<TipController>().showTip("该道具无法上架");
    open(Open::PaiMaiPageChildView_2_ChildTip_1{item});
  }
  // Goods that can't be sold get plain details; the others get an extra button that leads to
  // sell().
  static void showTip(const Item& item) {
    if (!auction().getIsCanAuctionItemData(item)) return the<TipController>().showItemCommTips(item);
    the<TipController>().showItemCommTips(item, {.rightBtnTxt = "上  架", .rightCallBack = [item] { sell(item); }});
  }
  // Sets each text in both cases, because a place that held a listing before would otherwise keep
  // its old name and prices. own[place] is evaluated only when the place is filled.
  void draw(Slot& slot, size_t place) {
    const bool filled = place < own.size();
    slot.noneState->setVisible(!filled);
    showGoods(slot.itemParent, filled ? own[place].item : Item(), {.noEnable = true});
    slot.lab_name->setText(filled ? getItemNameTxt(own[place].item.item_type) : "");
    slot.lab_cur_price->setText(filled ? text("起拍 %s", own[place].low_price) : "");
    slot.lab_fixed_price->setText(filled ? text("一口价 %s", own[place].fixed_price) : "");
    slot.lab_time->setText(filled ? timeLeft(own[place]) : "");
  }
};
const View<PaiMaiPageChildView_2> selling;

/// Takes a listing back.
class PaiMaiPageChildView_2_ChildTip_2 : public BaseView {
  struct {
    W title, itemIcon, txt_jingpai_price, txt_yikoujia_price, lab_time, btn_ok, btn_cancel, closeBtn;
  } ui = bound();
  // A copy made on opening. Its timer reads the timeout from here, so the countdown runs on even
  // if the controller's list changes meanwhile.
  Listing listing;
  Timer clock = every(1, [this] { ui.lab_time->setText(timeLeft(listing)); });

 public:
  PaiMaiPageChildView_2_ChildTip_2() {
    using Me = PaiMaiPageChildView_2_ChildTip_2;
    onClick<&Me::takeBack>(ui.btn_ok);
    onClick<&Me::close>(ui.btn_cancel);
    onClick<&Me::close>(ui.closeBtn);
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
  // Closes without waiting for an answer; the selling page follows through its ListingsChange
  // event.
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
    W title, itemIcon, txt_price, txt_mergernum, txt_buynum, btn_ok, btn_cancel, closeBtn;
    // title_price sets the starting bid and title_has the fixed price; both use the same set of
    // controls.
    Price title_price, title_has;
  } ui = bound();
  Item item;
  // Holds only a neutral value until updateView builds the real one from the item's reference
  // price and stack.
  AskingPrice price{0, 1};

 public:
  PaiMaiPageChildView_2_ChildTip_1() {
    using Me = PaiMaiPageChildView_2_ChildTip_1;
    onClick<&Me::put>(ui.btn_ok);
    onClick<&Me::close>(ui.btn_cancel);
    onClick<&Me::close>(ui.closeBtn);
    onClick<&Me::stepLow>(ui.title_price.btn_add, 1);
    onClick<&Me::stepLow>(ui.title_price.btn_sub, -1);
    onClick<&Me::stepFixed>(ui.title_has.btn_add, 1);
    onClick<&Me::stepFixed>(ui.title_has.btn_sub, -1);
    ui.txt_buynum->own<Stepper>().onChange([this](i64 num) {
      price.setNum(num);
      show();
    });
    ui.txt_buynum->own<Stepper>().onEmpty([this] {
      the<TipController>().showTip("请输入数字");
      ui.btn_ok->rest(0.5);  // a touch that left the empty box sells nothing
    });
    // The slider reports a share, which AskingPrice turns into a price. show() then sets the
    // slider again from that price.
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
    // The count can be in either field, so the larger one wins: item_num 1 with a pile of 20 gives
    // 20, item_num 5 with a pile of 0 gives 5.
    price = AskingPrice(getItemPrice(item.item_type, 3), std::max(item.item_num, item.exdata[ITEM_FIELD_DATA_PILE_NUM]));
    ui.title->setText(getItemNameTxt(item.item_type));
    ui.txt_mergernum->setText(text("拥有：%s", price.stack));
    ui.txt_buynum->own<Stepper>().show(1, 1, price.stack);
    show();
  }

 private:
  // Prices are kept per piece and multiplied only for display. With low 60, fixed 200 and 5
  // pieces, the texts read 300 and 1000.
  void show() {
    // A copy carries the chosen number to the icon; item itself must stay whole, as put() hands it
    // on.
    Item sold = item;
    sold.item_num = price.num;
    addGloabItemToNode(ui.itemIcon, sold);
    ui.txt_price->setText(text("参考价：%s", price.reference * price.num));
    ui.title_price.txt_slider_price->setText(std::to_string(price.low * price.num));
    ui.title_has.txt_slider_price->setText(std::to_string(price.fixed * price.num));
    // The low price is measured against the fixed one, the fixed price against most(). At 60 of
    // 200 the first slider stands at 0.3, and raising the fixed price moves it back.
    ui.title_price.valueSlider->own<widgetSlider>().show(double(price.low), double(price.fixed));
    ui.title_has.valueSlider->own<widgetSlider>().show(double(price.fixed), double(price.most()));
    // The buttons go dead at the ends of 1 <= low <= fixed <= most(). At low 200 and fixed 200 the
    // low price can't rise until the fixed one does.
    ui.title_price.btn_add->setEnabled(price.low < price.fixed);
    ui.title_price.btn_sub->setEnabled(price.low > 1);
    ui.title_has.btn_add->setEnabled(price.fixed < price.most());
    ui.title_has.btn_sub->setEnabled(price.fixed > 1);
  }
  void stepLow(int by) {
    price.stepLow(by);
    show();
  }
  void stepFixed(int by) {
    price.stepFixed(by);
    show();
  }
  void put() {
    // Checked on confirming, as the number of listings may have changed while the dialog was open.
    // A refusal leaves the dialog open with the chosen prices.
    if (i64(auction().getMySaleItems().size()) >= CAN_SALE_MAX_GRID_NUM) return the<TipController>().showTip("已达到最大上架数量");
    auction().put(item, price);
    close();
  }
};
const View<PaiMaiPageChildView_2_ChildTip_1> listing{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const Sample listingSample{Open::PaiMaiPageChildView_2_ChildTip_1{{.item_type = 60012004, .item_num = 5}}};

// Lets the player switch notices for kinds of goods on and off, with items and equipment in
// separate lists.
class PaiMaiPageChildView_3 : public BaseView {
  struct Row {
    W name, imgSwitch;
  };
  struct {
    // The rows keep pointers to the entries of watchKinds(), which must therefore stay in place
    // while the page lives.
    RowList<Row, const WatchKind*> setList, setList2;
  } ui = bound();

 public:
  PaiMaiPageChildView_3() {
    listen<&PaiMaiPageChildView_3::onWatch, &PaiMaiPageChildView_3::onDay>();
    for (auto* list : {&ui.setList, &ui.setList2})
      list->onDraw([](Row& row, const WatchKind* kind) {
        row.name->setText(std::string(kind->name));
        row.imgSwitch->checked = auction().getPaiMaiNoticeValue(kind->key) == 1;
        // Reads the setting at the press, not at the draw, so it always flips the current state: 1
        // becomes off, any other value becomes on.
        row.imgSwitch->clicked = [key = kind->key] { auction().setNoticeValue(key, auction().getPaiMaiNoticeValue(key) != 1); };
      });
  }
  void updateView() {
    std::vector<const WatchKind*> items, equipment;
    // A kind appears once the server has reached its day: with req_days 3 it is absent on day 2
    // and present on day 3. Keys split the lists at 200, so 199 goes to items and 200 to
    // equipment.
    for (auto& kind : watchKinds())
      if (kind.req_days <= the<GameData>().getServerStartDay()) (kind.key < 200 ? items : equipment).push_back(&kind);
    ui.setList.show(std::move(items));
    ui.setList2.show(std::move(equipment));
  }

 private:
  void onWatch(const Event::WatchChange&) {
    // A changed setting alters only the switches, so a redraw is enough. A new day can add kinds
    // and needs the full rebuild in onDay.
    ui.setList.redraw();
    ui.setList2.redraw();
  }
  void onDay(const Event::IsOtherDayChange&) { updateView(); }
};
const View<PaiMaiPageChildView_3> watching;

/// Something that the player watches has come on sale.
class PaiMaiPageChildView_3_ChildTip_1 : public BaseView {
  struct {
    W name, itemBase, btnGo, closeBtn;
  } ui = bound();

 public:
  PaiMaiPageChildView_3_ChildTip_1() {
    onClick<&PaiMaiPageChildView_3_ChildTip_1::go>(ui.btnGo);
    onClick<&PaiMaiPageChildView_3_ChildTip_1::close>(ui.closeBtn);
  }
  void updateView() {
    const auto& notice = auction().getCacheNoticeItemData();
    // With no cached notice the dialog keeps its contents, and nothing is read through the empty
    // value.
    if (!notice) return;
    ui.name->setText(getItemNameTxt(notice->item.item_type));
    showGoods(ui.itemBase, notice->item);
  }

 private:
  // Both buttons end in close(), so clearing here covers either way out and a notice already seen
  // isn't kept.
  void onClose() override { auction().clearCacheNoticeItemData(); }
  void go() {
    close();
    TransportUtil::split_event_by_str("@use,3,38,9,1");
  }
};
const View<PaiMaiPageChildView_3_ChildTip_1> noticed{{.order = UI_ORDER_TIP, .style = Style::Modal}};

// The second string of each tab is the name of its page, matching classes such as
// PaiMaiPageChildView_2; a renamed class needs its entry changed too.
const TabWindow window{{.name = "PaiMaiPageView"},
                       Frame::Tabs,
                       "拍卖",
                       {{"钻石拍卖", "PaiMaiPageChildView_1"},
                        {"元宝拍卖", "mallPaiMaiView", 100125100},
                        {"上架", "PaiMaiPageChildView_2"},
                        {"关注", "PaiMaiPageChildView_3"}}};
}  // namespace
