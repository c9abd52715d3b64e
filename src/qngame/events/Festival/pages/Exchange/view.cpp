/*
 * Draws the festival's exchange pages from one model, FestivalExchange, which has already worked
 * out what each row costs, how often it can still be used and whether it is ready. On each page,
 * show hands the rows to a list, the list calls draw for each row, and draw gives the button a
 * click that either refuses with a reason or requests the row's operation. The rice ball page
 * stands alone. The others share one line layout: a base page draws it and asks virtual methods
 * for the details, a middle class adds pictures and the last prize, and two final pages supply
 * their own texts.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/pages/Exchange/FestivalExchange.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Tlby/messages.h"

namespace {
using Row = FestivalExchange::Row;
constexpr std::string_view green = "#00ff00", red = "#ff0000";
constexpr std::string_view colourOf(bool good) { return good ? green : red; }

/// Exchanges rice balls, the festival's food, for prizes.
class FestivalType05 : public ActPage<FestivalExchange> {
  struct Cell {
    W item, lab_req, lab_num, btn_lq;
  };
  struct {
    RowList<Cell, Row> stage_list;
    W lab_wbc, btn_buy;
  } ui = bound();

 public:
  FestivalType05() {
    ui.stage_list.onDraw([this](Cell& cell, const Row& row) { draw(cell, row); });
    ui.btn_buy->clicked = [this] { leadTo(getAct()["link"][1].text("")); };
  }

 private:
  void show(const FestivalExchange& now) override {
    constexpr i64 riceBall = 60610002;
    ui.stage_list.show(now.rows);
    ui.lab_wbc->setText(text("<font align=center>拥有汤圆：<font color=#00bd16>%s</font></font>", getAct().player->owned(riceBall)));
  }
  // Shows only the first material and the first prize of a row. A second material would still
  // count in the row's claim, but the player wouldn't see it here.
  void draw(Cell& cell, const Row& row) {
    const Goods& cost = nth(row.cost, 1);
    const i64 owned = nth(row.owned, 1);
    addGloabItemToNode(cell.item, nth(itemsOf(row.goods), 1), {.bgPath = ""});
    cell.lab_req->setText(
        text("需要：<font align='left'><img src=%s valign=center color=#ffffff width = 34 height=26></img>"
             "<font color=%s>%s/%s</font></font>",
             getItemIcon(cost.itemtype), colourOf(owned >= cost.num), owned, cost.num));
    // With a limit of 5 and 2 uses, this shows a green 3/5. After the fifth use it is a red 0/5.
    cell.lab_num->setText(
        text("每日限定：<font align='left'><font color=%s>%s/%s</font></font>", colourOf(row.left > 0), row.left, row.limit));
    cell.btn_lq->grey = row.left <= 0;
    cell.btn_lq->flash(isReady(row));
    // Captures copies, because row and cost are references that may be gone when the player
    // clicks. The counts checked are therefore those of the latest draw.
    cell.btn_lq->clicked = [this, button = cell.btn_lq, row, cost, owned] {
      if (row.left <= 0) return refuse("今日次数不足，无法兑换");
      if (owned < cost.num) return refuse(cost.itemtype);
      request(button, row.operation);
    };
  }
};
const ActView<FestivalType05> food;

/// Exchanges up to seven materials at once for each prize.
class FestivalType2_05 : public ActPage<FestivalExchange> {
  struct Material {
    // Joins a cost with the number that the player owns of it, so that one list row can show both.
    Goods need;
    i64 owned;
    bool operator==(const Material&) const = default;
  };
  struct Slot {
    W icon, lab_wordnum;
  };
  struct Line {
    RowList<Slot, Material> jzitem;
    W awarditem, lab_count, btn;
  };
  struct {
    RowList<Line, Row> itemList;
  } ui = bound();

 public:
  FestivalType2_05() {
    ui.itemList.onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }

 protected:
  void show(const FestivalExchange& now) override { ui.itemList.show(now.rows); }
  // Derived pages change these three details by overriding them, while draw itself stays private
  // to this class.
  virtual std::string_view whenShort() const { return "条件不足"; }  // shown if the player lacks materials
  virtual std::string_view sideOfCount() const { return "center"; }
  virtual bool restsWhenUsedUp() const { return false; }  // whether the button of a row that is used up is disabled

 private:
  void draw(Line& line, const Row& row) {
    // The inner list belongs to the line, so it gets its draw function here, before it is filled
    // below.
    line.jzitem.onDraw([](Slot& slot, const Material& material) {
      const auto& [need, owned] = material;
      addGloabItemToNode(slot.icon, {.item_type = need.itemtype}, {.bgPath = ""});
      slot.lab_wordnum->setText(text("<font align='center' color=%s>%s/%s</font>", colourOf(owned >= need.num), owned, need.num));
    });
    std::vector<Material> materials;
    // The constructor of FestivalExchange adds one owned count for each cost, in the same order,
    // so one index fits both lists.
    for (size_t i = 0; i < row.cost.size(); ++i) materials.push_back({row.cost[i], row.owned[i]});
    line.jzitem.show(std::move(materials));
    addGloabItemToNode(line.awarditem, nth(itemsOf(row.goods), 1));
    line.lab_count->setText(
        text("<font align=%s>还可兑换<font color=%s>%s</font>次</font>", sideOfCount(), colourOf(row.left > 0), row.left));
    // With no uses left, the button stays enabled on the plain page, so that a click can give the
    // reason. The picture pages disable it.
    line.btn->setEnabled(row.left > 0 || !restsWhenUsedUp());
    // Grey alone doesn't block clicks here: a player who lacks materials can still click and is
    // told why.
    line.btn->grey = row.left <= 0 || !row.isAffordable();
    line.btn->flash(isReady(row));
    line.btn->clicked = [this, button = line.btn, row] {
      // The limit is checked first, so a row that is used up gives this reason even if materials
      // are lacking too.
      if (row.left <= 0) return refuse("今日兑换次数不足");
      if (!row.isAffordable()) return refuse(std::string(whenShort()));
      request(button, row.operation);
    };
  }
};
const ActView<FestivalType2_05> materials;

/// Lights a picture for each row that is used up. All pictures together bring the last prize.
class LitPictures : public FestivalType2_05 {
  // Hides the base page's own ui, which is private there. The base methods go on using theirs.
  struct {
    std::array<W, 5> img;
    W all_count, all_btn;
  } ui = bound();
  // Holds no copy of the characters, so the text must outlive the page, as the literals passed by
  // the derived pages do.
  const std::string_view whileDark;

 protected:
  explicit LitPictures(std::string_view whileDark) : whileDark(whileDark) {}
  void show(const FestivalExchange& now) override {
    FestivalType2_05::show(now);
    const i64 all = std::ssize(now.rows);
    const i64 lit = now.usedUp();
    // Stops at the shorter of both lists. A sixth row would have no picture, but would still count
    // in the total below.
    for (size_t i = 0; i < ui.img.size() && i < now.rows.size(); ++i) {
      // The model never lets left fall below 0, so this test agrees with usedUp, which tests for 0
      // or less.
      const bool isLit = now.rows[i].left == 0;
      ui.img[i]->grey = !isLit;
    }
    ui.all_count->setText(text("<font align='center'>已点亮：<font color=%s>%s/%s</font></font>", colourOf(lit == all), lit, all));
    showDeal(ui.all_btn, now.lastPrize, {"领取大奖", "未达成", "已领取"}, std::string(whileDark));
  }

 private:
  std::string_view whenShort() const override { return "材料不足,无法领取"; }
  bool restsWhenUsedUp() const override { return true; }
};

/// Lights a Christmas tree. A popup shows each prize that the player has taken.
class FestivalType3_05 : public LitPictures {
 public:
  FestivalType3_05() : LitPictures("尚未全部点亮圣诞树") { listen<&FestivalType3_05::onPrize>(); }

 private:
  std::string_view sideOfCount() const override { return "left"; }
  void onPrize(const Event::PuzzleResult& e) {
    if (acceptResult()) open(Open::xunBaoAwardResult{.awards = e.awards});
  }
};
const ActView<FestivalType3_05> tree;

/// Lights the signs of five kinds of luck. The last prize is always visible beside them.
class FestivalType3_06 : public LitPictures {
  struct {
    AwardList awardList;
  } ui = bound();

 public:
  FestivalType3_06() : LitPictures("五福尚未集齐") {}

 private:
  void show(const FestivalExchange& now) override {
    LitPictures::show(now);
    ui.awardList.show(itemsOf(now.lastPrize.goods));
  }
};
const ActView<FestivalType3_06> luck;
}  // namespace
