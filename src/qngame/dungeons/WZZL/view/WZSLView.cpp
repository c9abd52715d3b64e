#include "core/data/language.h"
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
constexpr std::string_view tasksFirst = "完成试炼任务后可挑战试炼BOSS";

/// A stage of the lord trial: four tasks, the boss behind them, and what both bring.
class WZSLView : public BaseView {
  struct Task {
    W imgIndex, desLab, numLab, flag, btnGet;
  };
  struct {
    RowList<Task, i64> taskList;
    W lab_lun, hpStr, bossName, bossEffect, btnFight, desStr, btnGetAll, btnHelp;
    AwardList awardlist;
  } ui = bound();
  Timer clock = every(1, [this] { showButton(); });

 public:
  WZSLView() {
    using Me = WZSLView;
    listen<&Me::onFacts>();
    onClick<&Me::fight>(ui.btnFight);
    onClick<&Me::takeAll>(ui.btnGetAll);
    onClick<&Me::help>(ui.btnHelp);
    ui.taskList.onDraw([this](Task& row, i64 id) { draw(row, trial().tasks[size_t(id - 1)]); });
  }
  void updateView() {
    const auto now = trial();
    const i64 shown = std::min(now.stage, LordRoad::WZSL_MAX_STAGE);
    ui.lab_lun->setPictureName(text("wzsl_text_%s.png", shown));
    ui.lab_lun->setText(shown ? text("第%s轮", toChineseNumber(shown)) : "");
    ui.taskList.show(now.stage ? List{1, 2, 3, 4} : List());
    const auto row = now.row();
    ui.btnGetAll->setEnabled(row && !now.isOver());
    ui.btnGetAll->setText(now.isOver() ? "已领完" : "领取奖励");
    ui.btnGetAll->flash(row && !now.isOver() && now.isTZBoss && now.finish_all_task);
    ui.awardlist.show(row ? itemsOf(row->prize_types, row->prize_nums) : std::vector<Item>());
    const auto boss = row ? getMonster(row->boss_type) : Found<MonsterTypeData>();
    ui.hpStr->setText(boss ? text("血量：<font color='#00ff00'>%s</font>", now.bossHpstr()) : "");
    ui.bossName->setText(boss ? std::string(boss->name) : "");
    if (boss) {
      const auto at = BossSystemConst::MODEL_POS(boss->look);
      addModelInWidget(ui.bossEffect, boss->look, {.x = float(at.x), .y = float(at.y)});
    }
    showButton();
  }

 private:
  static LordTrial trial() { return LordTrial(myself()); }
  void onFacts(const Event::FactsChange&) { updateView(); }
  void draw(Task& row, const LordTrial::Task& task) {
    row.imgIndex->setPictureName(text("wzsl_text_%s.png", task.id + 3));
    row.imgIndex->setText(text("任务%s", toChineseNumber(task.id)));
    row.flag->setVisible(task.state == Claim::Taken);
    row.btnGet->setVisible(task.row && task.state != Claim::Taken);
    if (!task.row) return;
    const auto& data = *task.row;
    row.desLab->setText(textOf(data.des, data.req_value) +
                        setTextColorExp(text("(%s/%s)", task.cur_value, data.req_value), task.cur_value >= data.req_value));
    row.numLab->setText(text("奖励：%s*%s", getItemName(data.award_type), getFormatNum(data.award_num * AWARD_COUNT(data.award_type))));
    row.btnGet->setText(task.state == Claim::Ready ? "领取奖励" : "前 往");
    row.btnGet->flash(task.state == Claim::Ready);
    row.btnGet->clicked = [this, id = task.id] { press(id); };
  }
  void press(i64 id) {
    const auto task = trial().tasks[size_t(id - 1)];
    if (task.state == Claim::Ready) return send<c2s::take_lord_trial_prize>(id);
    getWindow().close();
    TransportUtil::jump(task.row->jump_id);
  }

  bool isCooling(const LordTrial& now) const { return myself().now() < double(now.nextTzStamp); }
  void showButton() {
    const auto now = trial();
    const bool cools = now.finish_all_task && isCooling(now), ready = now.stage && !now.isTZBoss && now.finish_all_task && !cools;
    ui.btnFight->setText(now.isTZBoss ? "已击杀" : cools ? "冷却中" : "挑 战");
    ui.btnFight->setEnabled(now.stage && !now.isTZBoss && !cools);
    ui.btnFight->flash(ready);
    ui.desStr->setText(!now.stage ? text("<font align=center>通过王者之路第%s章后开启</font>", toChineseNumber(LordRoad::WZSL_OPEN_STAGE))
                       : now.isTZBoss         ? ""
                       : !now.finish_all_task ? text("<font align=center>%s</font>", tasksFirst)
                       : cools ? text("<font align=center color='#00ff00'>%s</font>", Time::getRemainTime10(double(now.nextTzStamp)))
                               : "");
  }
  void fight() {
    const auto now = trial();
    auto& tips = the<TipController>();
    if (now.isTZBoss) return tips.showTip("已击杀");
    if (!now.finish_all_task) return tips.showTip(std::string(tasksFirst));
    if (isCooling(now)) return tips.showTip("冷却中");
    send<c2s::challenge_lord_trial_boss>();
    getWindow().close();
  }
  void takeAll() {
    const auto now = trial();
    if (!now.isTZBoss) return the<TipController>().showTip("击败试炼BOSS后可领取");
    if (!now.finish_all_task) return the<TipController>().showTip("完成试炼任务后挑战试炼BOSS可领取");
    send<c2s::take_lord_trial_prize>(i64(0));
  }
  void help() { the<TipController>().showTextTips(lang(559)); }
};
const View<WZSLView> page;

/// The events of the day: when, what for, and the way there.
class DailyEventsView : public BaseView {
  struct Line {
    W icon, name, time, desc, btnGo;
    AwardList awards;
  };
  struct {
    RowList<Line, Activity> events;
  } ui = bound();

 public:
  DailyEventsView() {
    ui.events.onDraw([this](Line& row, const Activity& event) {
      row.icon->setPictureName(std::string(event->name));
      row.name->setText(std::string(event->name));
      row.time->setText(std::string(event->time_desc));
      row.desc->setText(std::string(event->desc));
      row.awards.show(itemsOf(event->prize_item));
      row.btnGo->clicked = [this, link = event->jump] {
        getWindow().close();
        TransportUtil::jump(link);
      };
    });
  }
  void updateView() {
    std::vector<Activity> shown;  // one that is held twice a day says so itself
    for (auto& event : getActivityShowData(Activity_Type_Limit))
      if (TransportUtil::isWay(event->jump) && std::ranges::none_of(shown, [&](auto& other) { return other->name == event->name; }))
        shown.push_back(event);
    ui.events.show(std::move(shown));
  }
};
const View<DailyEventsView> events;

/// Ways to become stronger.
class GetStrongerView : public BaseView {
  struct Way {
    W icon, name, btnGo;
  };
  struct {
    RowList<Way, i64> ways;  // links
  } ui = bound();

 public:
  GetStrongerView() {
    ui.ways.onDraw([this](Way& row, i64 link) {
      const auto data = TransportUtil::linkOf(link);
      row.icon->setPictureName(data ? std::string(data->icon) : "");
      row.name->setText(data ? std::string(data->name) : "");
      row.btnGo->clicked = [this, link] {
        getWindow().close();
        TransportUtil::jump(link);
      };
    });
  }
  void updateView() {
    std::vector<i64> links{5000010, 5054, 15000001, 1000004, 22001, 22022, 39000021, 65000003, 81000003, 7000001};
    std::erase_if(links, [](i64 link) {
      const auto data = TransportUtil::linkOf(link);
      return !data || !TransportUtil::checkCanShowGetWay(data->jump_id);
    });
    ui.ways.show(std::move(links));
  }
};
const View<GetStrongerView> stronger;

/// Commands name its pages 1, 3 and 5.
class DailyWindow : public TabView {
  i64 tabOf(i64 number) const override { return (number + 1) / 2; }
};
std::string whyNoTrial() {
  const bool open = LordRoad(myself()).checkSysOpen_WZSL();
  return open ? "" : text("完成王者之路第%s章开启", toChineseNumber(LordRoad::WZSL_OPEN_STAGE));
}
const TabWindow window{
    {.name = "activehallBaseView", .sys_id = {SYS_DAILY}, .red_dot = 101340000},
    Frame::Window,
    "日常活动",
    {{"限时活动", "DailyEventsView"}, {"变强", "GetStrongerView"}, {"王者试炼", "WZSLView", 101345000, {SYS_DAILY, 5}, {}, whyNoTrial}},
    madeOf<DailyWindow>};
}  // namespace
