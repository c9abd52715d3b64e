#include "core/ui/format.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/BattlePass/PassPage.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
/// The page of a pass, such as 热血战令.
class ActSubType_1 : public PassPage<BattlePass> {
  using Prize = BattlePass::Prize;
  struct Line {
    W self, des, ItemParent, itemParent_1, itemParent_2, flag, flagPaid, zhezhao;
  };
  struct {
    RowList<Line, i64> awardList;  // a line for each level but the last
    Line max_show_item;            // the last level, which is always visible
    W show_item_2, lockText;
  } ui = bound();
  std::optional<bool> unlocked;  // whether the pass was unlocked when last shown; empty before the first time

 public:
  ActSubType_1() : PassPage(usualTasksPage) {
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
    const bool isFirstTime = !unlocked.has_value();
    if (isFirstTime) {
      const auto ready = std::ranges::find_if(now.prizes, isReady);
      const i64 wanted = ready == now.prizes.end() ? now.pass.level : ready->level;
      ui.awardList.scrollTo(size_t(std::clamp<i64>(wanted, 1, last - 1) - 1));
    }
    constexpr int opened = 79103;
    const bool wasUnlocked = unlocked.value_or(true);
    unlocked = now.unlocked;
    if (now.unlocked && !wasUnlocked) ui.show_item_2->effect(opened);
    ui.lockText->setText(now.unlocked ? "已解锁" : "点击解锁");
    ui.show_item_2->flash(!now.unlocked);
    showHead(now.pass);
  }
  void draw(Line& line, i64 level) {
    const Prize &free = nth(shown().prizes, 2 * level - 1), &paid = nth(shown().prizes, 2 * level);
    const auto put = [this](W node, const Prize& prize, size_t n) {
      node->setVisible(n < prize.goods.size());
      if (n >= prize.goods.size()) return;
      CellOptions how;
      if (isReady(prize)) how.onClickFunc = [this, node, operation = prize.operation] { request(node, operation); };
      addGloabItemToNode(node, itemsOf(prize.goods)[n], how);
    };
    put(line.ItemParent, free, 0);
    put(line.itemParent_1, paid, 0);
    put(line.itemParent_2, paid, 1);
    line.flag->setVisible(free.claim == Claim::Taken);
    line.flagPaid->setVisible(paid.claim == Claim::Taken);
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
  ActSubType_5() : PassPage(usualPassPage) {
    for (auto* list : {&ui.finalTaskList, &ui.dailyTaskList}) list->onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }

 private:
  void show(const PassTasks& now) override {
    std::vector<Row> steps, days;
    for (auto& row : now.rows) (row.daily ? days : steps).push_back(row);
    for (auto* rows : {&steps, &days}) sortByClaim(*rows, [](auto& row) { return row.claim; });
    ui.finalTaskList.show(std::move(steps));
    ui.dailyTaskList.show(std::move(days));
    showHead(now.pass);
  }
  void draw(Line& line, const Row& row) {
    line.desc->setText(row.desc + setTextColorExp(text("(%s/%s)", row.have, row.need), row.have >= row.need));
    if (!row.goods.empty()) addGloabItemToNode(line.awardBG, itemsOf(row.goods).front());
    showDeal(line.btnGet, row, {"领取", "前往", "已领取"}, [this, link = row.jump_id] { leadTo(link); });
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
    std::map<i64, i64> atOnce, all;
    for (auto& level : literal<std::vector<PassProgress::Level>>(conf["x_zl_cfg"])) {
      const bool comesAtOnce = level.req_exp <= conf["buy_give_exp"].number();
      const auto add = [&](const List& types, const List& nums) {
        for (size_t i = 0; i < types.size(); ++i) {
          all[types[i]] += valueAt(nums, i, 1);
          if (comesAtOnce) atOnce[types[i]] = all[types[i]];
        }
      };
      add(level.prize_types, level.prize_nums);
      add(level.cs_prize_types, level.cs_prize_nums);
    }
    ui.unlockList.show(listed(atOnce));
    ui.totalList.show(listed(all));
    const i64 recharge = conf["req_chongzhi"].number(BattlePass::usualPayment);
    ui.btnBuy->setText(text("%s元解锁", getRecharge(recharge)->rmb));
    ui.btnBuy->clicked = [this, recharge] {
      ask(Ask::reqReCharge{recharge});
      close();
    };
    ui.btnClose->clicked = [this] { close(); };
  }

 private:
  static std::vector<Item> listed(const std::map<i64, i64>& goods) {  // with the best item first
    std::vector<Item> items;
    for (auto& [type, num] : goods) items.push_back({.item_type = getMainPlayerEquip(type), .item_num = num});
    std::ranges::stable_sort(items, std::greater(), [](auto& item) { return getItemColor(item.item_type); });
    return items;
  }
};
const View<ActSubType_1_BuyTip> buy{{.order = UI_ORDER_TIP, .style = Style::Modal}};
}  // namespace
