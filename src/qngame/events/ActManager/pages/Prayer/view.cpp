/*
 * Draws the blessing page, with one row for the player and one for the hero, and two popups. Each
 * update of the page's data redraws both rows and gives their buttons new handlers; a press then
 * either refuses with a reason or plays an effect and requests the row's operation. The reward
 * popup turns lists of types and amounts back into items and reveals them one by one, driven by a
 * timer and a counter. The other popup lists the daily blessings by VIP level.
 */
#include "core/data/config.h"
#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "core/ui/sample.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Prayer/Prayer.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemData.h"

namespace {
/// The page 开服祈福.
class ActTypeKFQF : public ActPage<Prayer> {
  using Row = Prayer::Row;
  struct Line {
    W btnQF, timeDes, awardNum, levelLab;
  };
  struct {
    Line item_1, item_2;
    W btnVip, effectBG;
  } ui = bound();

 public:
  ActTypeKFQF() {
    runArrowAction(ui.effectBG, {.x = 0, .y = 10, .time = 2, .pause = 0});
    ui.btnVip->clicked = [this] {
      constexpr i64 hero = 2;  // the table has the list for VIP levels in the hero's entry
      const auto& conf = literal<Prayer::Conf>((*getAct().conf)[hero]);
      // An entry without vip_times opens the popup with an empty list, which KfqfVipTip handles.
      open(Open::KfqfVipTip{conf.vip_times.value_or(List())}, this);
    };
  }

 private:
  void show(const Prayer& now) override {
    draw(ui.item_1, now.rows[0], OfPlayer);
    draw(ui.item_2, now.rows[1], OfHero);
  }
  static constexpr const char* noHero = "尚未拥有英雄";
  // The first obstacle decides the answer: a locked row, then one that isn't ready, then too few
  // diamonds. An empty result lets the request through.
  Can canPray(const Row& row, bool hero) const {
    if (row.claim == Claim::Locked) return noHero;
    if (!isReady(row)) return hero ? "今日英雄祈福次数不足" : "今日角色祈福次数不足";
    if (shown().diamonds < row.price) return Diamond;
    return {};
  }
  void draw(Line& line, const Row& row, bool hero) {
    const bool rich = shown().diamonds >= row.price;
    const std::string left = Color::getColorTxt(row.left > 0 ? "#3ce50e" : "#ff0000", std::to_string(row.left));
    const std::string price = setTextColorExp(std::to_string(row.price), rich);
    constexpr std::string_view brown = "#9f7c5d";
    line.timeDes->setText(
        Color::getColorTxt(brown, text("消耗<img src='common_diamond.png' valign = center></img>%s 今日还可祈福%s次", price, left)));
    line.awardNum->setText(text("%s", row.experience));
    line.levelLab->setText(text("<font align=center>%s</font>",
                                row.claim == Claim::Locked ? noHero : text("可提升至<font color='#04ad1c'>%s</font>级", row.reaches)));
    showDeal(line.btnQF, row, {"祈 福", "祈 福", "祈 福"});
    const Can can = canPray(row, hero);
    line.btnQF->flash(bool(can));
    line.btnQF->setEnabled(true);  // so that a press shows what is lacking
    // Grey depends on readiness alone. If only diamonds are lacking, the button keeps its colour
    // but doesn't flash, and a press names the reason.
    line.btnQF->grey = !isReady(row);
    // The handler outlives this call, so it copies the row and the verdict instead of keeping
    // references. The next draw() replaces both.
    line.btnQF->clicked = [this, can, row, button = line.btnQF] {
      if (!can) return refuse(can);
      pray(button, row);
    };
  }
  void pray(W button, const Row& row) {
    constexpr int blessing = 79186;
    addEffect(ui.effectBG, blessing, {.scale = 1.9f, .once = true});
    request(button, row.operation, {}, [button, rest = double(row.rest)] { button->rest(rest); });
  }
};
const ActView<ActTypeKFQF> page;

/// Shows what the last blessing has brought.
class ActTypeKFQFReward : public BaseView {
  struct Cell {
    W icon;
  };
  struct {
    RowList<Cell, Item> itemparent;
    W lab1;
  } ui = bound();
  Timer untilHint;  // shows the hint that a touch closes the window; before that, touches don't close it
  Timer next;       // shows one item after the other
  size_t seen = 0;  // how many items are visible so far

 public:
  ActTypeKFQFReward() {
    ui.itemparent.onDraw([this](Cell& cell, const Item& item, size_t i) {
      constexpr int burst = 79488;
      addGloabItemToNode(cell.icon, item);
      // With two items, both are hidden while seen is 0; at 1 the first appears, at 2 the second.
      // Each step redraws the list, so the burst is limited to the newest item, or earlier ones
      // would play it again.
      cell.icon->setVisible(i < seen);
      if (i + 1 == seen) cell.icon->effect(burst);
    });
  }
  void updateView(const Open::ActTypeKFQFReward& how) {
    constexpr double pause = 0.05;
    std::vector<Item> items;
    for (size_t i = 0; i < how.itemtypes.size(); ++i) {
      constexpr i64 most = 1'000'000'000'000'000;  // a limit, so that a faulty message can't make the product overflow
      const i64 unit = unitOf(how.itemtypes[i]);
      // The limit applies before the multiplication. With a unit of 10'000, at most
      // 100'000'000'000 units pass, so the product stays within 10^15. The unit must not be 0.
      const i64 units = within(valueAt(how.nums, i, 1), 0, most / unit);
      items.push_back({.item_type = how.itemtypes[i], .item_num = units * unit});
    }
    // Counted before the vector is moved into the list.
    const size_t all = items.size();
    // Reset before show(), so that a reused popup doesn't draw new items as already revealed.
    seen = 0;
    ui.itemparent.show(std::move(items));
    next = Timer(pause, guard([this] {
                   ++seen;
                   ui.itemparent.redraw();
                 }),
                 int(all));
    ui.lab1->setVisible(false);
    // Waits for the last item and half a second more: 0.6 seconds for two items.
    untilHint = after(pause * double(all) + 0.5, [this] { ui.lab1->setVisible(true); });
  }

 private:
  /// Experience is sent in large units, other items one by one.
  static i64 unitOf(i64 item_type) {
    // Must be the same unit by which sendExperience() divides, for the same character; otherwise
    // the popup shows a wrong amount.
    if (item_type == TASK_PRIZE_TYPE_EXP) return Prayer::experiencePerUnit(characterOf(OfPlayer));
    if (item_type == TASK_PRIZE_TYPE_HERO_EXP) return Prayer::experiencePerUnit(characterOf(OfHero));
    return 1;
  }
  void onBeside() override {
    if (!untilHint) close();  // only once the hint says that a touch closes the popup
  }
};
const View<ActTypeKFQFReward> reward{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample rewardSample{Open::ActTypeKFQFReward{.itemtypes = {60021031, 60035001}, .nums = {5, 10}}};

/// Lists the number of blessings for each VIP level.
class KfqfVipTip : public BaseView {
  struct Line {
    W lab;
  };
  struct {
    W curVip;
    RowList<Line, i64> vippg;
  } ui = bound();

 public:
  void updateView(const Open::KfqfVipTip& how) {
    const i64 vip = the<MainPlayData>().vipLevel;
    ui.curVip->setText(text("您的当前等级: %s", vip));
    ui.vippg.onDraw([vip](Line& line, i64 times, size_t level) {
      line.lab->setText(text("<font color=%s>VIP%s:每日钻石祈福%s次</font>", i64(level) <= vip ? "#ffdf3f" : "#7b7975", i64(level), times));
    });
    ui.vippg.show(how.times);
    // Scrolls to the level after the player's own, or to the last row: with six entries, VIP 2
    // gives index 3 and VIP 5 gives 5. The check for an empty list keeps size() - 1 from wrapping
    // around.
    if (!how.times.empty()) ui.vippg.scrollTo(std::min(size_t(vip) + 1, how.times.size() - 1));
  }
};
const View<KfqfVipTip> vip{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample vipSample{Open::KfqfVipTip{.times = {10, 11, 12, 13, 14, 15}}};
}  // namespace
