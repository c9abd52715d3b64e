/*
 * Lists prizes by number of fights, sells the pass that unlocks their bonus half, and sends
 * challenges to the first three ranks. The prize window keeps no progress of its own: it reads the
 * player's data again when facts change, so a claim or purchase shows once that event arrives. Its
 * lock button, and a claim that lacks the pass, both lead to the purchase window, which sums up
 * the bonuses and orders the product. The challenge window works from the controller's ranking,
 * which it requests on creation and looks up again at the click.
 */
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/trade/Privileges/tequanController.h"

/// The king pass: prizes by the number of all fights across servers. A purchase unlocks more of them.
namespace {
using namespace WZZFConst;
// Built anew from myself() at each call. Code that needs several answers from one state, such as
// show() and draw(), keeps the result in a local.
CrossArena mine() { return CrossArena(myself()); }
struct PrizeBox {
  i64 item_type;
};

class WZZFProveView : public BaseView {
  struct Row {
    W name, item_1, lock_item_1, lock_item_2, btn;
  };
  struct {
    RowList<Row, const WZZFPassPrize*> itemlist;
    W lab_tz_Count, btn_lock;
  } ui = bound();
  bool isclick = false;  // whether the player has looked at the purchase; its button then stops glowing

 public:
  WZZFProveView() {
    listen<&WZZFProveView::onFacts>();
    onClick<&WZZFProveView::offerPass>(ui.btn_lock);
    ui.itemlist.onDraw([this](Row& row, const WZZFPassPrize* prize) { draw(row, *prize); });
  }
  // Fills the list before searching it, because the search runs over the rows in their sorted
  // order. A change of facts calls show() alone, so the list doesn't jump to another row while the
  // player is reading it.
  void updateView() {
    show();
    const auto& rows = ui.itemlist.data();
    // Finds the first row with something to take; if there is none, the list goes to its top.
    const auto ready = std::ranges::find_if(rows, [now = mine()](auto* row) { return bool(now.canTakePassPrize(*row)); });
    ui.itemlist.scrollInto(ready == rows.end() ? 0 : size_t(ready - rows.begin()));
  }

 private:
  void onFacts(const Event::FactsChange&) { show(); }
  void show() {
    const auto now = mine();
    std::vector<const WZZFPassPrize*> rows;
    for (auto& row : now.getWZZZAwardData()) rows.push_back(&row);
    std::ranges::sort(rows, {}, [&](auto* row) {  // first what can be taken, then what isn't reached yet, last what is done
      // Here a row counts as done once its bonus is taken, whereas draw() also wants the free
      // prize taken. A row with just the free prize taken therefore stays among the open ones.
      const bool isDone = now.isgetlockTimesAward(row->id);
      const bool isReached = now.getTiaoZhanTimes() >= row->req_count;
      // False sorts before true. With 10 fights and rows for 5 (bonus taken), 10 and 20 fights,
      // the keys begin (true, false), (false, false) and (false, true), so the order is 10, 20, 5.
      // Equal groups go by id.
      return std::tuple(isDone, !isReached, row->id);
    });
    ui.itemlist.show(std::move(rows));
    ui.lab_tz_Count->setText(text("<font align=center>挑战次数：%s</font>", now.getTiaoZhanTimes()));
    const bool locked = !now.isactiveWZZM();
    ui.btn_lock->setEnabled(locked);
    ui.btn_lock->setText(locked ? "解锁战令" : "已解锁");
    constexpr i64 glow = 79389;
    // The flag belongs to the view object, so a newly constructed view glows again as long as the
    // pass is locked.
    const bool hasSeenPurchase = isclick;
    if (locked && !hasSeenPurchase)
      addEffect(ui.btn_lock, glow, {.x = -5, .scale = 0.67f});
    else
      removeEffect(ui.btn_lock, glow);
  }
  // Shows award number i, counted from 0, or hides the slot if the prize has fewer awards. The
  // check must come before awardsOf(...)[i], which would otherwise be indexed past its end.
  static void showPrize(W slot, std::span<const i64> types, std::span<const i64> nums, size_t i, bool taken, CellOptions how = {}) {
    slot->setVisible(i < types.size());
    if (i >= types.size()) return;
    auto& cell = addGloabItemToNode(slot, awardsOf(types, nums)[i], std::move(how));
    cell.showState(taken ? "common_ylq.png" : "");
  }
  void draw(Row& row, const WZZFPassPrize& prize) {
    const auto now = mine();
    // The two halves of a prize are tracked apart: the free award by one flag, the bonus awards by
    // another. The cells show each half's own state, and the button combines them.
    const bool isFreeTaken = now.isgetFreeTimesAward(prize.id);
    const bool isBonusTaken = now.isgetlockTimesAward(prize.id);
    const bool isReached = now.getTiaoZhanTimes() >= prize.req_count;
    const bool isDone = isFreeTaken && isBonusTaken;
    row.name->setText(text("<font align=center>%s场</font>", prize.req_count));
    showPrize(row.item_1, prize.free_awards_types, prize.free_awards_nums, 0, isFreeTaken);
    showPrize(row.lock_item_1, prize.lock_award_types, prize.lock_award_nums, 0, isBonusTaken, {.bgPath = ""});
    // A prize with a single bonus award has no index 1, so this second cell stays hidden.
    showPrize(row.lock_item_2, prize.lock_award_types, prize.lock_award_nums, 1, isBonusTaken, {.bgPath = ""});
    row.btn->setText(isFreeTaken ? "继续领取" : "领取");
    if (isDone) row.btn->setText("已领取");
    // The pass isn't asked for here. A player who has taken the free half can still press the
    // button without the pass, and take() then opens the offer.
    row.btn->setEnabled(isReached && !isDone);
    row.btn->flash(bool(now.canTakePassPrize(prize)));
    // The handler outlives this call, so it holds its own copies of the button and the prize
    // instead of references to the arguments.
    row.btn->clicked = [btn = row.btn, prize] { take(btn, prize); };
  }
  static void take(W btn, const WZZFPassPrize& prize) {
    const auto now = mine();
    // The pass matters from the second claim on: while the free prize is open, the claim goes
    // through the normal check, with or without the pass.
    const bool needsPass = now.isgetFreeTimesAward(prize.id) && !now.isactiveWZZM();
    if (needsPass) the<ViewManager>().open("WZZFProveLockView");
    // An empty Can replaces the local check, so that the request still goes out when the pass is
    // missing.
    const Can can = needsPass ? Can() : now.canTakePassPrize(prize);
    request<c2s::take_wzzz_prize>(btn, can, prize.id);  // also without the pass: the server then refuses, and says that the pass is missing
  }
  void offerPass() {
    // Must be set before show(), which reads it to decide whether the glow is removed.
    isclick = true;  // the player has seen the offer, so its button stops glowing
    the<ViewManager>().open("WZZFProveLockView");
    show();
  }
};
const View<WZZFProveView> pass{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// Shows all that the purchase gives, the best first.
class WZZFProveLockView : public BaseView {
  struct {
    AwardList unlockList;
    W btnBuy;
  } ui = bound();

 public:
  WZZFProveLockView() {
    listen<&WZZFProveLockView::onFacts>();
    onClick<&WZZFProveLockView::buy>(ui.btnBuy);
  }
  void updateView() {
    ui.unlockList.show(bonuses());
    ui.btnBuy->setEnabled(!mine().isactiveWZZM());
    // The price is looked up for the same product that buy() orders, so both follow the number of
    // merges.
    ui.btnBuy->setText(text("%s元解锁", getRecharge(passOnSale())->rmb));
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }  // after a merge, a dearer pass is on sale
  // Adds up the bonus awards of all rows by item type, then turns the sums into cells. Awards of 3
  // and 2 of one ordinary item give one cell with 5; two pieces of one equipment type give two
  // cells with 1 each.
  static std::vector<Item> bonuses() {
    std::map<i64, i64> sums;
    for (auto& row : mine().getWZZZAwardData())
      for (auto& award : awardsOf(row.lock_award_types, row.lock_award_nums)) sums[award.item_type] += award.item_num;
    std::vector<Item> all;
    for (auto [type, num] : sums) {
      const bool isEquipment = !isMoney(type) && getNewItemType(type) < NEW_ITEM_TYPE_ITEM;
      // each piece of equipment has a cell of its own
      const i64 inCell = isEquipment ? 1 : num;
      const i64 cells = isEquipment ? num : 1;
      all.insert(all.end(), size_t(cells), {.item_type = type, .item_num = inCell});
    }
    // A stable sort keeps items of equal worth in the order of the map, by ascending type, so
    // copies of one piece of equipment stay side by side.
    std::ranges::stable_sort(all, std::greater(), [](auto& item) { return worthOf(item.item_type); });
    return all;
  }
  /// Decides the order of the list: what players want most comes first.
  static int worthOf(i64 type) {
    constexpr i64 classChangePill = 60035101, samsaraPill = 60014004, bagOfYuanBao = 60012004;
    const ItemSort sort = getNewItemType(type);
    if (type == classChangePill) return 10;
    if (type == samsaraPill) return 9;
    if (type == bagOfYuanBao) return 8;
    // The tests by id come before the tests by kind, and the first match wins. An item from the
    // box table thus ranks 7 whatever its kind, unless it is one of the three ids above.
    if (table<PrizeBox>("BoxItemData").find(type)) return 7;
    if (type == Diamond) return 6;
    if (sort == ITEM_SORT_ZZZB) return 5;
    if (sort == ITEM_SORT_SXZB) return 4;
    if (judgeIsZsEquip(sort)) return 3;
    return sort == ITEM_SORT_MWZB ? 2 : 1;
  }
  /// The product that unlocks the pass: another one after each merge.
  static i64 passOnSale() { return WZZZ_REQ_VALUE + std::min(i64(table<WZZFPassPrize>().size()), myself().calendar().mergeCount); }
  void buy() {
    // The product number grows by one per merge and stops at the number of rows in the prize
    // table. With 5 rows, 2 merges give WZZZ_REQ_VALUE + 2, and 9 merges give WZZZ_REQ_VALUE + 5.
    ask(Ask::reqReCharge{passOnSale()});
    close();
  }
};
const View<WZZFProveLockView> lock{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// The first three of all servers, whom the player can challenge.
class WZZFTzKing : public BaseView {
  struct King {
    Leader leader;
    W tzBtn;
  };
  struct {
    RowList<King, i64> kings;
  } ui = bound();

 public:
  WZZFTzKing() {
    listen<&WZZFTzKing::onLists>();
    ui.kings.onDraw([this](King& row, i64 rank) {
      row.leader.show(rank);
      // The three rows are drawn even before the ranking has arrived; until a rank is in the list,
      // its button is disabled.
      row.tzBtn->setEnabled(the<WZZFController>().get_WZZF_rank_info().contains(rank));
      row.tzBtn->clicked = [this, rank] { challenge(rank); };
    });
    the<WZZFController>().askForPage(WZZFController::pageOfLeaders);
  }
  void updateView() { ui.kings.show({1, 2, 3}); }

 private:
  void onLists(const Event::ArenaListsChange&) { updateView(); }
  // Looks the rank up again at the click, since the list may have changed after drawing. The
  // refusals come before the request, so a refused challenge leaves the windows open.
  void challenge(i64 rank) {
    auto& tips = the<TipController>();
    const auto& kings = the<WZZFController>().get_WZZF_rank_info();
    const auto king = kings.find(rank);
    if (king == kings.end())
      return the<WZZFController>().askForPage(WZZFController::pageOfLeaders);  // the list was lost with the connection
    if (king->second.name == the<MainPlayData>().playerName) return tips.showTip("不可挑战自己");
    if (const Can can = mine().canMatch(); !can) return refuse(can);
    if (ask(Ask::isCarrigingCar{})) return tips.showTip("押镖状态无法匹配");
    sendToArena<c2s::arena_match>(Across, rank);
    close();
    WZZFController::closeWZZFView();
    closeOnArrival();  // closes the windows behind this one
  }
};
const View<WZZFTzKing> kings{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
