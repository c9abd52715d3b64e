#include "core/ui/format.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/BattlePass/PassPage.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
/// The page of a pass, such as 热血战令.
class ActSubType_1 : public PassPage<BattlePass> {
  using Prize = BattlePass::Prize;
  struct Line {
    W self, des, ItemParent, itemParent_1, itemParent_2, zhezhao;
  };
  struct {
    RowList<Line, i64> awardList;  // a line for each level but the last
    Line max_show_item;            // the last level, which is always visible
    W show_item_2, lockText;
  } ui = bound();
  i64 levelInSight = 0;    // the level to which the list was scrolled last; 0: it wasn't yet
  bool wasLocked = false;  // whether the page has last shown the pass as locked

 public:
  ActSubType_1() : PassPage(tasksPageOf) {
    ui.awardList.onDraw([this](Line& line, i64 level) { draw(line, level); });
    ui.show_item_2->clicked = [this] {
      if (!shown().unlocked) open(Open::ActSubType_1_BuyTip{getAct().id, getAct().festival}, this);
    };
  }

 private:
  void show(const BattlePass& now) override {
    const i64 last = std::ssize(*now.pass.levels);
    List levels;
    for (i64 level = 1; level < last; ++level) levels.push_back(level);
    ui.awardList.show(std::move(levels));
    draw(ui.max_show_item, last);
    scrollToPrize(now);
    showLock(!now.unlocked);
    showHead(now.pass);
  }
  /// Scrolls to the first prize that can be taken; without one, to the level that the player has reached. While the page is open, the list
  /// moves only if that is another level than before, and only as far as it must: nothing jumps away below the finger.
  void scrollToPrize(const BattlePass& now) {
    const auto ready = std::ranges::find_if(now.prizes, isReady);
    const i64 lastInList = std::ssize(*now.pass.levels) - 1;  // the last level of all stands beside the list
    const i64 level = within(ready == now.prizes.end() ? now.pass.level : ready->level, 1, lastInList);
    const i64 before = std::exchange(levelInSight, level);
    const size_t row = size_t(level) - 1;
    if (!before) return ui.awardList.scrollTo(row);
    if (level != before) ui.awardList.scrollInto(row);
  }
  /// While the pass is locked, an effect invites the player to unlock it. Until the owner brings its pictures, a frame flashes instead,
  /// since a stand-in would cover the words.
  void showLock(bool isLocked) {
    constexpr int inviting = 79102, opening = 79103;
    const bool opensNow = std::exchange(wasLocked, isLocked) && !isLocked;
    if (opensNow) ui.show_item_2->effect(opening);
    ui.lockText->setVisible(isLocked);
    ui.show_item_2->grey = isLocked;
    ui.show_item_2->loop(isLocked ? ifPictured(inviting) : 0);
    ui.show_item_2->flash(isLocked && !hasPictures(inviting));
  }
  void draw(Line& line, i64 level) {
    const Prize& free = nth(shown().prizes, 2 * level - 1);
    const Prize& paid = nth(shown().prizes, 2 * level);
    const auto put = [this](W node, const Prize& prize, size_t n) {
      node->setVisible(n < prize.goods.size());
      if (n >= prize.goods.size()) return;
      CellOptions how{.taken = prize.claim == Claim::Taken};
      if (isReady(prize)) how.onClickFunc = [this, node, operation = prize.operation] { request(node, operation); };
      addGloabItemToNode(node, itemsOf(prize.goods)[n], how);
    };
    put(line.ItemParent, free, 0);
    put(line.itemParent_1, paid, 0);
    put(line.itemParent_2, paid, 1);
    line.zhezhao->setVisible(level > shown().pass.level);
    line.self->redDot = isReady(free) || isReady(paid);
    line.des->setText(text("%s级奖励", level));
  }
};

/// The page 战令任务, with the tasks of a pass.
class ActSubType_5 : public PassPage<PassTasks> {
  using Row = PassTasks::Row;
  struct Line {
    W desc, awardBG, btnGet;
  };
  struct {
    RowList<Line, Row> finalTaskList, dailyTaskList;
  } ui = bound();

 public:
  ActSubType_5() : PassPage(passPageOf) {
    for (auto* list : {&ui.finalTaskList, &ui.dailyTaskList}) list->onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }

 private:
  void show(const PassTasks& now) override {
    std::vector<Row> steps, days;
    for (auto& row : now.rows) (row.daily ? days : steps).push_back(row);
    for (auto* rows : {&steps, &days}) sortByClaim(*rows, &Row::claim, &Row::operation);  // operations have the order of the tasks' numbers
    ui.finalTaskList.show(std::move(steps));
    ui.dailyTaskList.show(std::move(days));
    showHead(now.pass);
  }
  void draw(Line& line, const Row& row) {
    line.desc->setText(row.desc + setTextColorExp(text("(%s/%s)", row.have, row.need), row.have >= row.need));
    if (!row.goods.empty()) addGloabItemToNode(line.awardBG, nth(itemsOf(row.goods), 1));
    showGoal(line.btnGet, row, {"领取", "前往", "已领取"}, row.jump_id);
  }
};
const ActView<ActSubType_1> pass, festivalPass{{.name = "FestivalType10"}};
const ActView<ActSubType_5> tasks, festivalTasks{{.name = "FestivalType12"}};

/// Sells the paid half of a pass, and lists what it brings at once and in total.
class ActSubType_1_BuyTip : public BaseView {
  struct {
    AwardList unlockList, totalList;
    W btnBuy, btnClose;
  } ui = bound();

 public:
  void updateView(const Open::ActSubType_1_BuyTip& how) {
    const Value& conf = confOfPage(how.page, how.festival);
    const auto& levels = literal<std::vector<PassProgress::Level>>(conf["x_zl_cfg"]);
    const i64 comesWithPass = conf["buy_give_exp"].number();
    const i64 unlimited = std::numeric_limits<i64>::max();
    auto atOnce = prizesOf(levels, comesWithPass);
    atOnce.push_back({.item_type = BattlePass::comesAtOnce.itemtype, .item_num = BattlePass::comesAtOnce.num});
    ui.unlockList.show(std::move(atOnce));
    ui.totalList.show(prizesOf(levels, unlimited));
    const i64 recharge = conf["req_chongzhi"].number(BattlePass::usualPayment);
    ui.btnBuy->setText(text("%s元解锁", getRecharge(recharge)->rmb));
    ui.btnBuy->clicked = [this, recharge] {
      ask(Ask::reqReCharge{recharge});
      close();
    };
    ui.btnClose->clicked = [this] { close(); };
  }

 private:
  /// What the levels that are reached with this experience bring together, with the best item first.
  static std::vector<Item> prizesOf(const std::vector<PassProgress::Level>& levels, i64 exp) {
    std::map<i64, i64> amounts;  // by the type of item
    const auto add = [&](const List& types, const List& nums) {
      for (auto& item : itemsOf(goodsIn(types, nums))) amounts[item.item_type] += item.item_num;
    };
    for (auto& level : levels) {
      if (level.req_exp > exp) continue;
      add(level.prize_types, level.prize_nums);
      add(level.cs_prize_types.value_or(List()), level.cs_prize_nums.value_or(List()));
    }
    std::vector<Item> items;
    for (auto& [type, amount] : amounts) items.push_back({.item_type = type, .item_num = amount});
    std::ranges::stable_sort(items, std::greater(), [](auto& item) { return getItemColor(item.item_type); });
    return items;
  }
};
const View<ActSubType_1_BuyTip> buy{{.order = UI_ORDER_TIP, .style = Style::Modal}};
}  // namespace
