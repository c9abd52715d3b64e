/*
 * Fills each window's widgets from the message that opens it or from the shared controllers, and
 * passes the player's presses on to those controllers or to the server. The map page and the vault
 * panel keep no copy of what they show: updateView() reads it anew, and their change events run it
 * again. The map page opens the preview for a single map. Other windows store from their message
 * just what a later press or the closing needs, such as the place to go to or a callback.
 */
#include "core/data/language.h"
#include "core/ui/sample.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/Treasure/TreasureController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

/// The windows of treasure maps: their appraisal, the way to the place, and the vault.
namespace {
using namespace TreasureConst;
i64 count(TreasureKey key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_TREASURE_MAP, key); }
// The row depends on the day since the server's start as well as on the item, so it is looked up
// anew at each use. It can be missing; callers test it before they read it.
Found<TreasureMapData> rowOf(i64 item) { return treasureMap(item, the<GameData>().getServerStartDay()); }

/// The page where players have maps appraised, and use them.
class TreasurePanel : public BaseView {
  struct Map {
    W picture, title, icon, num, btnShow, btnUse;
  };
  struct {
    // A row carries just the item type of its map. draw() derives the pictures, the texts and the
    // number owned from it.
    RowList<Map, i64> menuList;
    W unknown, cost_num, certainly_desc, gratis_count, btnEnter, btnHelp, getAccess;
  } ui = bound();

 public:
  TreasurePanel() {
    using Me = TreasurePanel;
    listen<&Me::onFacts>();
    onClick<&Me::appraise>(ui.btnEnter);
    onClick<&Me::help>(ui.btnHelp);
    onClick<&Me::showSources>(ui.getAccess);
    ui.menuList.onDraw([this](Map& row, i64 item) { draw(row, item); });
  }
  void updateView() {
    ui.menuList.show({maps.begin(), maps.end()});
    const i64 have = the<BagController>().getItemCount(unknownMap);
    const i64 today = count(TREASURE_TODAY);
    // A price of 0 means that the next appraisal is free; the last label then shows how many free
    // ones are left instead of the cost.
    const i64 price = priceOfNext(today);
    // The button only looks grey here, unlike btnUse, which is disabled. appraise() asks
    // canAppraise() again, so the state at the press counts and not the one at the last drawing.
    ui.btnEnter->grey = !canAppraise(myself());
    addGloabItemToNode(ui.unknown, {.item_type = unknownMap});
    ui.cost_num->setText(text("<font color=%s>: %s</font>", have ? "#34f421" : "#ff0000", have));
    // Counts down to the sure map: with PRECIOUS_COUNT at 10 and a luck of 7, say, the text
    // promises it within 3 more appraisals.
    ui.certainly_desc->setText(text("再鉴定<font color=#34f421>%s</font>次必定获得<font color=#ff0000>%s</font>",
                                    PRECIOUS_COUNT - count(TREASURE_LUCK), getItemName(bestMap)));
    ui.gratis_count->setText(
        price ? text("<font align=left>消耗元宝：<img src ='common_gold.png' color = #ffffff></img> <font color=%s>%s</font></font>",
                     the<MainPlayData>().has(YuanBao, price) ? "#34f421" : "#ff0000", price)
              : text("<font align='left'>今日免费次数：<font color=#34f421>%s</font></font>", GRATIS_COUNT - today));
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void draw(Map& row, i64 item) {
    const auto data = rowOf(item);
    const i64 owned = the<BagController>().getItemCount(item);
    // An item type that ends in 3 gets cangbaotu_img3.jpg and cangbaotu003.png. Two maps with the
    // same last digit would share their pictures.
    const i64 place = item % 10;  // pictures are named by the place of the map in `maps`
    row.picture->setPictureName(text("ui/jpg/cangbaotu/cangbaotu_img%s.jpg", place));
    row.title->setPictureName(text("cangbaotu00%s.png", place));
    row.title->setText(getItemName(item));
    row.num->setText(data ? text("<font align = left>%s</font>", data->desc) : "");
    addGloabItemToNode(row.icon, {.item_type = item, .item_num = owned}, {.bgPath = ""});
    row.btnShow->clicked = [item] { open(Open::TreasurePreview{item}); };
    row.btnUse->setEnabled(owned > 0);
    // Looks into the bag at the press, since the maps may have been used up after the row was
    // drawn. Of several stacks the first is used; with none, nothing happens.
    row.btnUse->clicked = [item] {
      const auto held = the<BagController>().getItemDataByTypeId(item);
      if (!held.empty()) the<BagController>().useItem(held.front());
    };
  }
  void appraise() { request<c2s::identifi_treasure_map>(ui.btnEnter, canAppraise(myself())); }
  void help() { the<TipController>().showTextTips(lang(479)); }
  void showSources() {
    constexpr i64 sourcesOfMaps = 10227;
    // The callback closes the window around this page, not the page alone.
    the<TipController>().showTipJumpView(
        {.parent = ui.getAccess, .id = sourcesOfMaps, .offx = 142, .offy = 35, .callFunc = guard([this] { getWindow().close(); })});
  }
};
const View<TreasurePanel> page;
const TabWindow window{{.name = "TreasureBaseView", .sys_id = {SYS_TLBY, 5}},
                       Frame::Window,
                       "藏 宝 图",
                       {{.title = "藏宝图", .view = "TreasurePanel", .titlePath = "ui/title/TreasurePanel.png"}}};

/// Shows the prizes that a kind of treasure map can bring.
class TreasurePreview : public BaseView {
  struct {
    AwardList awardList, awardList2;
  } ui = bound();

 public:
  void updateView(const Open::TreasurePreview& how) {
    const auto row = rowOf(how.item_type);
    // Without a row for this item and day, neither list is filled.
    if (!row) return;
    show(ui.awardList, row->preview1, row->jp_num);
    show(ui.awardList2, row->preview2, row->jp_num);
  }

 private:
  /// Shows these items, the first ones with a star.
  static void show(AwardList& list, std::span<const i64> types, i64 starred) {
    list.show(awardsOf(types));
    // With 2 starred of 5 items, cells 0 and 1 get the star. The index is cast so that the
    // comparison is signed: a number of 0 or less stars nothing, and one above the size stars
    // every cell.
    for (size_t i = 0; i < list.cells().size(); ++i) list.cells()[i]->own<ItemCell>().showState(i64(i) < starred ? "common_star.png" : "");
  }
};
const View<TreasurePreview> preview{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// Shows where a map leads, and sends the player there.
class TreasureGuideView : public BaseView {
  struct {
    W icon, place, btnGo;
  } ui = bound();
  // Kept from the message because go() needs the map, the position and the item only when the
  // button is pressed.
  s2c::open_treasure_map_flag where;

 public:
  TreasureGuideView() { onClick<&TreasureGuideView::go>(ui.btnGo); }
  void updateView(const Open::TreasureGuideView& how) {
    where = how.where;
    // A scene that isn't found leaves the name blank, but the coordinates still appear.
    const auto map = getScene(where.map_id);
    addGloabItemToNode(ui.icon, {.item_type = where.item_type});
    ui.place->setText(text("<font align=center>宝藏埋在<font color=#34f421>%s</font>（%s，%s）</font>", map ? map->name : "",
                           valueAt(where.pos, 0), valueAt(where.pos, 1)));
  }

 private:
  void go() {
    // Works on a copy, so a change to `where` during gotoXB() can't alter its arguments.
    const auto to = where;
    the<TreasureController>().gotoXB(to.map_id, {valueAt(to.pos, 0), valueAt(to.pos, 1)}, to.item_type);
  }
};
const View<TreasureGuideView> guide{{.order = UI_ORDER_TIP, .style = Style::Modal}};
const Sample buried{Open::TreasureGuideView{{.pos = {120, 86}}}};

/// The boxes of the vault where the player is.
class TreasureVaultPanel : public BaseView {
  struct Box {
    W icon, taken;
  };
  struct {
    RowList<Box, size_t> boxes;
    W price, autoBuy, btnOpen;
  } ui = bound();

 public:
  TreasureVaultPanel() {
    using Me = TreasureVaultPanel;
    listen<&Me::onVault, &Me::onMap>();
    onClick<&Me::openBox>(ui.btnOpen);
    onClick<&Me::toggle>(ui.autoBuy);
    // A row holds an index, and the box is read from the controller at drawing time, so the index
    // must stay below the size of the award data. updateView() therefore deals out fresh indexes
    // from 0 to size - 1 on every vault change.
    ui.boxes.onDraw([](Box& cell, size_t place) {
      const auto& box = vault().getAwardData()[place];
      addGloabItemToNode(cell.icon, box.item);
      cell.taken->setVisible(box.is_take);
    });
  }
  void updateView() {
    std::vector<size_t> places(vault().getAwardData().size());
    for (size_t i = 0; i < places.size(); ++i) places[i] = i;
    ui.boxes.show(std::move(places));
    // The optional has three cases: no value means that no box is left and disables the button, 0
    // means a free box, and any other number is the cost in diamonds.
    const auto price = vault().getConditionCount();
    ui.price->setText(describe(price));
    ui.btnOpen->setEnabled(price.has_value());
    ui.autoBuy->checked = vault().getIsAuToBuy();
  }

 private:
  static TreasureController& vault() { return the<TreasureController>(); }
  static std::string describe(std::optional<i64> price) {
    // This test must come first, as the next line dereferences the price. 0 then gives the text
    // for a free box, and 20 gives one with 20 diamonds.
    if (!price) return "宝箱已全部开启";
    return *price ? text("下一个宝箱：%s钻石", *price) : "下一个宝箱：免费";
  }
  void onVault(const Event::VaultChange&) { updateView(); }
  // The panel shows the vault of the current map, so it closes when the player leaves that map.
  void onMap(const Event::MapChange&) { close(); }
  void openBox() {
    constexpr double aMoment = 0.5;
    ui.btnOpen->rest(aMoment);  // a double click counts as one press
    const auto giveTimeToReadNextPrice = [this] { ui.btnOpen->rest(aMoment); };
    // openNextBox() receives this as a callback. If it is never run, the button has rested only
    // for the moment set above. The inner lambda is captured by copy because openBox() may have
    // returned before it is needed.
    const auto waitForAnswer = [this, giveTimeToReadNextPrice] { restUntilAnswer({ui.btnOpen}, giveTimeToReadNextPrice); };
    vault().openNextBox(this, waitForAnswer);
  }
  // The setting lives in the controller; the tick is taken from there in updateView().
  void toggle() { vault().setIsAuToBuy(!vault().getIsAuToBuy()); }
};
const View<TreasureVaultPanel> boxes{{.order = UI_ORDER_MAIN}};

/// Shows the map that an appraisal has brought.
class TreasureAwardShowView : public BaseView {
  struct {
    W posImg, name;
  } ui = bound();

 public:
  void updateView(const Open::TreasureAwardShowView& how) {
    const i64 type = how.map.itemtype;
    ui.posImg->setPictureName(getItemIcon(type));
    ui.posImg->loop(getColorEffectID(type));
    ui.name->setText(getItemNameTxt(type));
  }
};
const View<TreasureAwardShowView> appraised{{.order = UI_ORDER_TIP, .style = Style::Prop}};

/// Awards under a headline that the opener of the window chooses.
class TreasureAward : public BaseView {
  struct {
    W title, desc, title1, img1, btnEnter;
    AwardList awardList;
  } ui = bound();
  // Runs once when the window closes, whether by the button or otherwise; may be empty.
  std::function<void()> callfunc;

 public:
  TreasureAward() { onClick<&TreasureAward::close>(ui.btnEnter); }
  void updateView(const Open::TreasureAward& how) {
    callfunc = how.callfunc;
    ui.title->setText(how.title);
    ui.desc->setText(how.desc);
    ui.title1->setText(how.title1);
    ui.img1->setVisible(how.light);
    ui.awardList.show(how.isDouble ? eachInTwoHalves(how.awards) : how.awards, {.bgPath = ""});
    // The flag applies to the whole list: either all cells get the star or none does.
    const auto* mark = how.flag ? "common_star.png" : "";
    for (auto& cell : ui.awardList.cells()) cell->own<ItemCell>().showState(mark);
  }

 private:
  /// The awards as TreasureAward::isDouble asks for them: each appears twice, with half its number. Of an odd number, the larger half comes
  /// first.
  static std::vector<Item> eachInTwoHalves(const std::vector<Item>& awards) {
    auto halves = awards;
    // Adding 1 before the division rounds up: 5 becomes 3 here and 2 in the next loop, so the sum
    // stays 5. A single item becomes 1 and 0.
    for (auto& half : halves) half.item_num = (half.item_num + 1) / 2;
    // Goes through the untouched awards, both because the numbers in `halves` are already halved
    // and because push_back() would invalidate a loop over `halves` itself. All larger halves come
    // before the smaller ones: 5 and 4 give 3, 2, 2, 2.
    for (auto half : awards) {
      half.item_num /= 2;
      halves.push_back(half);
    }
    return halves;
  }
  void onClose() override {
    // Empties the member before the call, so the callback can't run twice, and one that is set
    // while it runs, by opening this window again, isn't wiped afterwards.
    if (const auto call = std::exchange(callfunc, {})) call();
  }
};
const View<TreasureAward> award{{.order = UI_ORDER_TIP, .style = Style::Modal, .stays = resultStays}};
const Sample all{
    Open::TreasureAward{.title = "满载而归", .desc = "宝库中的宝箱已全部开启", .awards = {{.item_type = 60012004, .item_num = 2}}}};

/// The prize from a box of the vault.
class TreasureResultView : public BaseView {
  struct {
    W awardItem, awardName, btnEnter;
  } ui = bound();
  i64 type = 0;

 public:
  TreasureResultView() { onClick<&TreasureResultView::take>(ui.btnEnter); }
  void updateView(const Open::TreasureResultView& how) {
    type = how.item.item_type;
    addGloabItemToNode(ui.awardItem, how.item, {.bgPath = "treasure_item.png"});
    ui.awardName->setText(getItemNameTxt(type));
  }

 private:
  void take() {
    // Copied before close(), so that nothing is read from the view once it is closed. The effect
    // starts only after the window has been told to close.
    const i64 got = type;
    close();
    the<TipController>().showGetEffect(got);
  }
};
const View<TreasureResultView> result{{.order = UI_ORDER_TIP, .style = Style::Modal, .stays = resultStays, .sound = 1}};
const Sample one{Open::TreasureResultView{{.item_type = 60012004, .item_num = 2}}};
}  // namespace
