/*
 * Lists what is on sale, filtered by a chosen kind, and turns presses into bids or purchases. The
 * controller owns the listings: show() filters and sorts them into ids, and each row looks its
 * listing up again by id when it is drawn. Listing and player events trigger repaints, while a
 * timer redraws the rows so that the remaining times run down. The tab window at the end refers to
 * its pages by name.
 */
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/PaiMai/view/Goods.h"

/// The page with what others sell, and the window in which all pages of the auction house are tabs.
namespace {
i64 me() { return the<MainPlayData>().playerId; }
struct Kind {
  std::string_view name;
  // A plain function pointer, so captureless lambdas, template instances and existing functions
  // all fit into the constant table.
  bool (*passes)(i64 item_type);
};
template <ItemSort... Sorts> bool isOf(i64 item_type) { return checkTheEquipIsFitByType(item_type, Sorts...); }
// The menu in chooseKind takes its names from this table in this order and uses the chosen
// position to index it again. Each name must therefore stay in one entry with its test. The first
// entry passes everything and is the choice at the start.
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

/// The page with what others sell.
class PaiMaiPageChildView_1 : public BaseView {
  struct Row {
    W icon, name, price, curPrice, time, myDes, noticeFlag, btn_jingPai, jingPai, btn_buy;
  };
  struct {
    RowList<Row, i64> saleList;  // ids
    W s_gold_num, add_btn_gold, btnRefresh, sel, noItemShow;
  } ui = bound();
  const Kind* kind = &kinds[0];
  // Redraws rows without filtering or sorting again, so rows don't change places as time passes.
  // Declared after ui, hence destroyed before the list it uses.
  Timer clock = every(1, [this] { ui.saleList.redraw(); });

 public:
  PaiMaiPageChildView_1() {
    using Me = PaiMaiPageChildView_1;
    listen<&Me::onListings, &Me::onPlayer>();
    onClick<&Me::refresh>(ui.btnRefresh);
    onClick<&Me::chooseKind>(ui.sel);
    onClick<&Me::recharge>(ui.add_btn_gold);
    // An id can outlive its listing between two calls of show(). The lookup then finds nothing and
    // the row is left as it is, where a stored pointer would dangle.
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
  // Belongs to the page and not to a row, so after one purchase it holds back the buttons of all
  // rows.
  Timer pause;
  void onListings(const Event::ListingsChange&) { show(); }
  void onPlayer(const Event::PlayerDataUpdate&) { showMoney(); }
  void showMoney() { ui.s_gold_num->setText(getFormatNum(the<MainPlayData>().getPlayerMoneyByType(Diamond))); }
  /// Shows goods that the player watches before all others, then the latest listings first, then the cheapest.
  void show() {
    // Pointers into the controller's map spare copying listings while sorting. They are used only
    // within this call; the list keeps ids.
    std::vector<const Listing*> passing;
    for (auto& [id, listing] : auction().getIsOnSaleItemData())
      if (kind->passes(listing.item.item_type)) passing.push_back(&listing);
    // False sorts before true, hence the negated watch test; the minus puts later timeouts first.
    // A watched listing with timeout 100 precedes an unwatched one with 900. Among unwatched ones,
    // (900, price 30) comes before (900, price 50), and both before (800, price 10).
    std::ranges::stable_sort(
        passing, {}, [](const Listing* l) { return std::tuple(!auction().checkIsMyNoticeItemType(l->item), -l->timeout, l->fixed_price); });
    // The draw handler searches the map by these ids, so a listing's map key must equal its
    // item_id.
    std::vector<i64> ids;
    for (auto* listing : passing) ids.push_back(listing->item.item_id);
    // Must come before the move below, after which ids can no longer be relied on.
    ui.noItemShow->setVisible(ids.empty());
    ui.saleList.show(std::move(ids));
  }
  void draw(Row& row, const Listing& listing) {
    const bool isSeller = listing.from_id == me();
    const bool isHighestBidder = listing.owner_id == me();
    const auto showTip = [item = listing.item] { the<TipController>().showItemCommTips(item, {.isShowCompire = true}); };
    showGoods(row.icon, listing.item, {.bgPath = "common_item_bg_1.png", .onClickFunc = showTip});
    row.name->setText(getItemNameTxt(listing.item.item_type));
    row.price->setText(std::to_string(listing.fixed_price));
    row.curPrice->setText(std::to_string(nextBid(listing)));
    row.time->setText(timeLeft(listing));
    row.myDes->setVisible(isSeller);
    row.noticeFlag->setVisible(auction().checkIsMyNoticeItemType(listing.item));
    row.jingPai->setVisible(isHighestBidder);
    row.btn_jingPai->setVisible(!isHighestBidder);
    for (W button : {row.btn_jingPai, row.btn_buy}) button->grey = isSeller;
    // The handlers keep a copy of the listing as drawn, so a press offers the price that the row
    // showed at its last draw.
    row.btn_jingPai->clicked = [this, listing, button = row.btn_jingPai] { buy(listing, nextBid(listing), button); };
    row.btn_buy->clicked = [this, listing, button = row.btn_buy] { buy(listing, listing.fixed_price, button); };
  }
  // Both refusals return before anything is sent and before the pause starts: with 150 diamonds
  // for a price of 200 the player gets a tip and may press another row at once.
  void buy(const Listing& listing, i64 price, W button) {
    if (pause) return;  // a second quick press would buy what has moved under the finger
    auto& tips = the<TipController>();
    if (listing.from_id == me()) return tips.showTip("无法购买自己的商品");
    if (!the<MainPlayData>().has(Diamond, price)) return tips.showTipsGetItem(Diamond);
    auction().buy(listing, price);
    restUntilAnswer({button});
    const auto nothing = [] {};  // only the time counts
    pause = after(1, nothing);
  }
  /// Asks nothing of the server, which sends each change of the listings by itself.
  void refresh() {
    show();
    ui.btnRefresh->rest(5);
    the<TipController>().showTip("成功刷新商品");
  }
  void chooseKind() {
    std::vector<std::string> names;
    for (auto& each : kinds) names.emplace_back(each.name);
    // The callback runs after chooseKind has returned and uses the page, hence the guard around
    // it. It must set kind before calling show(), which filters by it.
    the<TipController>().showGlobalSelectTip({.parent = ui.sel,
                                              .showTab = std::move(names),
                                              .callFunc = guard([this](i64 n) {
                                                kind = &nth(kinds, n);
                                                ui.sel->setText(std::string(kind->name));
                                                show();
                                              }),
                                              .offy = int(ui.sel->height)});
  }
  void recharge() { TransportUtil::goToRecharge(); }
};
const View<PaiMaiPageChildView_1> onSale;

// The view strings repeat page class names such as PaiMaiPageChildView_1; rename both together.
const TabWindow window{{.name = "PaiMaiPageView"},
                       Frame::Tabs,
                       "拍卖",
                       {{.title = "钻石拍卖", .view = "PaiMaiPageChildView_1", .titlePath = "ui/title/PaiMaiPageView.png"},
                        {.title = "元宝拍卖", .view = "mallPaiMaiView", .red_dot = 100125100, .titlePath = "ui/title/shoptitle5.png"},
                        {"上架", "PaiMaiPageChildView_2"},
                        {"关注", "PaiMaiPageChildView_3"}}};
}  // namespace
