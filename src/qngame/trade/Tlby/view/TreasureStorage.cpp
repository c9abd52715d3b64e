/*
 * Shows the treasure package in pages, takes items out of it singly or all at once, and recycles
 * the equipment that the player's settings allow. The data of the grid is also the source for
 * recycling: whatever show() has put there is what getRecyclable() goes through. Taking and
 * recycling only send requests; the page changes when an update of the package arrives. One class
 * serves two windows, which differ in name and style.
 */
#include "core/data/gamedata.h"
#include "core/ui/controls.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The storage where prizes of draws wait. The hunt and the activity hall each have a page for it, with a grid of their own.
class TreasureStorage : public BaseView {
  struct Cell {
    W self, icon;
  };
  struct {
    RowList<Cell, Item> CKList;
    PageDots dots;
    W btn_get, btnCz, btnZl, btnRecycle, btnlab, btn_front, btn_left;
  } ui = bound();
  // Updates of items can come in bursts, for example when everything is taken out. They are
  // gathered for 0.2 seconds, so that the grid isn't built again for each.
  Debounce refresh{this, 0.2, [this] { updateView(); }};

 public:
  TreasureStorage() {
    using Me = TreasureStorage;
    listen<&Me::onItems>();
    // The request expects the id of an item; 0 in its place asks for all of them.
    constexpr i64 all = 0;
    onClick<&Me::take>(ui.btn_get, all);
    onClick<&Me::recharge>(ui.btnCz);
    onClick<&Me::show>(ui.btnZl);
    onClick<&Me::recycle>(ui.btnRecycle);
    onClick<&Me::chooseLevel>(ui.btnlab);
    ui.CKList.onDraw([this](Cell& cell, const Item& item) { draw(cell, item); });
  }
  // The order matters: showLevel() looks through the grid to see whether anything can be recycled,
  // so show() must have filled it.
  void updateView() {
    show();
    showLevel();
  }

 private:
  void onItems(const Event::UpdateItemEnd& e) {
    if (e.package_type == PACKAGE_TYPE_TREASURE) refresh();
  }
  void show() {
    auto places = the<BagController>().sortTheXunBaoDataShow();
    ui.btn_get->redDot = !places.empty();
    ui.btn_get->grey = places.empty();
    constexpr size_t lines = 4;  // on each page
    const size_t inPage = lines * size_t(ui.CKList->columns);
    // Rounds up and keeps at least one page. With 5 columns a page has 20 places: 41 items give
    // (41 + 19) / 20 = 3 pages, and an empty storage gives one page.
    const size_t pages = std::max<size_t>(1, (places.size() + inPage - 1) / inPage);
    // Fills the last page up with empty places, so that each page is a full grid. An item_type of
    // 0 marks them for draw().
    places.resize(pages * inPage, {.item_type = 0});
    ui.CKList.show(std::move(places));
    bindPageButtons(ui.CKList, ui.btn_front, ui.btn_left, AtEnds::Rest, [this](i64 page, i64 all) { ui.dots.show(page, all); });
  }
  /// Two quick touches take an item out, one shows it.
  void draw(Cell& cell, const Item& item) {
    addGloabItemToNode(cell.icon, item, {.noEnable = true, .bgPath = "common_item_bg_1.png"});
    // Cleared before the return for empty places: a cell that is drawn again would otherwise still
    // take out the item it held before.
    cell.self->tapped = {};
    if (!item.item_type) return;  // an empty place
    the<BagController>().setItemState(cell.icon, item);
    // The item is captured by value, because the grid may have been filled anew by the time of the
    // touch.
    cell.self->tapped = [this, item](int times) {
      if (times == 2) return take(item.item_id);
      the<TipController>().showItemCommTips(item, {.rightBtnTxt = "取 出",
                                                   .rightCallBack = guard([this, item] { take(item.item_id); }),
                                                   .jumpCallFunc = guard([this] { getWindow().close(); })});
    };
  }
  void take(i64 id) { request<c2s::treasure_storage_get>(ui.btn_get, id); }
  void recharge() { TransportUtil::leave(getWindow(), TransportUtil::toRecharge); }

  /// Whether it is ordinary equipment that the player's settings allow to recycle, and that is no gain to anybody.
  static bool canRecycle(const Item& item) {
    if (!checkTheEquipIsFitByType(item.item_type, ITEM_SORT_NORMAL_EQUIPMENT, ITEM_SORT_NORMAL_EQUIPMENT_KZ)) return false;
    if (!isRecyclable(myself(), item.item_type)) return false;
    // These kinds are spared only the comparison of levels; the tests before and after it hold for
    // them too. For other equipment the chosen level is included: with a limit of 60, level 60 may
    // go and level 61 stays.
    const bool atAnyLevel = FORCE_RECYCLE(getNewItemType(item.item_type)) || judge_is_gj_equip(item.item_type);
    if (!atAnyLevel && getEquipLevelByItemType(item.item_type) > the<setController>().getRecycleValue(SET_TYPE_TLCK_RECYCLE)) return false;
    return !the<BagController>().isBetter(item) && !isWantedByCarrier(item);
  }
  List getRecyclable() const {  // ids
    List ids;
    for (auto& item : ui.CKList.data())
      if (canRecycle(item)) ids.push_back(item.item_id);
    return ids;
  }
  void recycle() {
    // The ids are worked out again on the click, since the grey of the button dates from the last
    // showLevel(). An empty list is refused here and not sent.
    const List ids = getRecyclable();
    if (ids.empty()) return refuse("没有可以回收的装备");
    request<c2s::equipment_recycling>(ui.btnRecycle, i64(PACKAGE_TYPE_TREASURE), ids);
  }
  void chooseLevel() {
    std::vector<std::string> labels;
    // The labels keep the order of the choices, because the tip reports only a place, which is
    // then looked up in the same list.
    for (auto& choice : recycleChoices()) labels.emplace_back(choice.label);
    the<TipController>().showGlobalSelectTip({.parent = ui.btnlab,
                                              .showTab = std::move(labels),
                                              .callFunc = guard([this](i64 place) {
                                                the<setController>().setSetValue(SET_TYPE_TLCK_RECYCLE, nth(recycleChoices(), place).value);
                                                // Another level changes which items qualify, so the
                                                // button's grey has to be decided again along with
                                                // the label. The grid itself stays as it is.
                                                showLevel();
                                              }),
                                              .offy = int(ui.btnlab->height)});
  }
  void showLevel() {
    ui.btnlab->setText(std::string(getSetShow(the<setController>().getValueByKey(SET_TYPE_TLCK_RECYCLE))));
    ui.btnRecycle->grey = getRecyclable().empty();
  }
};
// The first name is the one by which the tab of the hunt's window finds its page, so the two have
// to change together.
const View<TreasureStorage> ofTheHunt{{.name = "TlbyCangKuView"}}, ofTheHall{{.name = "ActSubType_QBCK", .style = Style::Modal}};
// Asks the package directly and not the grid, because the badge is also needed while neither
// window is open.
const Badges badges{[] { the<FactsController>().addBadge(101300000, [] { return !myself().package(PACKAGE_TYPE_TREASURE).empty(); }); }};
}  // namespace
