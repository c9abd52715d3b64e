#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/growth/ChangeJob/ChangeJobController.h"
#include "qngame/shared/TargetTask/TargetTaskController.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct CfgEtc {
  i64 zz_yz_rate, boss_default_phy_power;
};
std::string attributesOf(i64 id, i64 job) {
  const auto lines = [&](AttrGroup group, std::string_view name, std::string_view value) {
    const std::string all = getTheAttrFormatStr(id, {.job = int(job), .group = group, .colorName = name, .colorValue = value});
    return all.empty() || all.ends_with("<br/>") ? all : all + "<br/>";
  };
  return lines(AttrGroup::Normal, "#aeaa8a", "#c8c6ba") + lines(AttrGroup::Special, "#cf44e8", "#1ccd39");
}
/// What a stage brings beside its attributes, over the stamina and its recovery that there were.
std::string gainsOf(const TurnPostData& row, i64 stamina, i64 recovery) {
  std::string words;
  if (row.drop_inc > 0) words += text("<font color='#cf44e8'>打怪爆率：</font><font color='#1ccd39'>%.2f%%</font><br/>", dropsMore(row));
  if (row.phy_limit > stamina) words += text("<font color='#e8da05'>体力上限：+%s</font><br/>", row.phy_limit - stamina);
  if (row.phy_cd_reduce > recovery) words += text("<font color='#e8da05'>体力恢复：+%s%%</font><br/>", row.phy_cd_reduce - recovery);
  return words;
}
void showTitle(W title, i64 job, i64 stage) {
  const auto [picture, effect] = ChangeJobController::getTitleImgByType(job, stage);
  title->setPictureName(effect ? "" : picture);
  title->setText(stage ? text("转职·%s阶", stage) : "尚未转职");
  title->loop(int(effect));
}

/// The next stage of the class change: its tasks, its price and what it brings.
class ChangeJobView : public GrowthPage<ClassChange> {
  using Task = ClassChange::Task;
  struct StageRow {
    W back, select, name;
  };
  struct TaskRow {
    W taskStr, flag, btnGo;
  };
  struct {
    W imgCurName, modelNode, fightBG, btnGet, goToZhuanShen, getPic, attrBG, attrs, playerAttrStr, skill_des, lock, costStr, btn_up;
    RowList<StageRow, i64> stageList;
    RowList<TaskRow, Task> taskList;
    AwardList awards;
  } ui = bound();
  std::optional<ClassChange> change;

 public:
  ChangeJobView() {
    using Me = ChangeJobView;
    raises(ui.btn_up);
    onClick<&Me::takeReward>(ui.btnGet);
    ui.getPic->clicked = [this] { showSources(ui.getPic, 10217); };
    ui.goToZhuanShen->clicked = [] { TransportUtil::split_event_by_str("@use,3,1,3"); };
    ui.goToZhuanShen->setVisible(!kind.hero);
    ui.btnGet->setVisible(kind.hero);
    ui.stageList.onDraw([this](StageRow& row, i64 stage) { drawStage(row, stage); });
    ui.stageList.onClick([this](i64 stage) {
      if (!kind.hero && stage > change->stage + 1) the<TipController>().showTip("未完成上级转职");
    });
    ui.taskList.onDraw([this](TaskRow& row, const Task& task) { drawTask(row, task); });
    on<Event::UpdateItemEnd, PACKAGE_TYPE_LWZB, &Me::showFigure>();
    on<Event::UpdateItemEnd, PACKAGE_TYPE_HERO_LWZB, &Me::showFigure>();
  }

 private:
  void show(const ClassChange& now, const Step& step) override {
    change = now;
    showTitle(ui.imgCurName, characterOf(kind.hero).job, now.stage);
    showFigure();
    ui.stageList.show(getStages());
    if (const auto at = ui.stageList.indexOf(std::max<i64>(now.stage, 1)); at < ui.stageList.data().size()) ui.stageList.scrollInto(at);
    showAttributes(step);
    showAwards();
    showTasks(step);
  }
  void showFigure() { showRole(ui.modelNode, characterOf(kind.hero).playerId); }

  /// Those around the current one.
  List getStages() const {
    const i64 stage = change->stage, top = change->top;
    constexpr i64 ofPlayer = 4, ofHero = 11;
    i64 first = std::clamp<i64>(stage - 6, 0, 4) + 1, count = ofHero;
    if (!kind.hero) first = std::clamp<i64>(stage == 13 ? 12 : stage, 1, std::max<i64>(top - ofPlayer + 1, 1)), count = ofPlayer;
    List stages;
    for (i64 s = first; s < first + count && s <= top; ++s) stages.push_back(s);
    return stages;
  }
  void drawStage(StageRow& row, i64 stage) {
    row.select->setVisible(stage == change->stage);
    const bool closed = !kind.hero && stage > change->stage + 1;
    row.back->grey = row.name->grey = closed;
    row.name->setText(text("%s阶", toChineseNumber(stage)));
  }

  void showAttributes(const Step& step) {
    const i64 job = characterOf(kind.hero).job, shown = step.next ? step.next : step.now;
    const auto rows = table<TurnPostData>();
    std::string words = attributesOf(shown, job);
    if (!kind.hero) {
      const auto now = rows.find(std::max<i64>(change->stage, 1));
      words += step.top ? gainsOf(*now, 0, 0) : gainsOf(*rows.find(change->stage + 1), now->phy_limit, now->phy_cd_reduce);
    }
    ui.attrBG->setText(step.top ? "本级属性" : "下级属性");
    ui.playerAttrStr->setText(words);
    ui.attrs->scrollTo(0);
    ui.fightBG->own<widgetFightValue>().updateFight(
        {.showFightValue = fightCapacity(step.now ? step.now : step.next, int(job)), .hideBg = true});
    ui.skill_des->setText(kind.hero
                              ? ""
                              : text("[防御压制] %s<br/>[转职制裁] %s", ChangeJobConst::ZHICAI_TXT_FORMAT(constants<CfgEtc>().zz_yz_rate),
                                     ChangeJobConst::ZHICAI_TXT_FORMAT2));
  }
  /// The player's come with the stage, the hero's are taken.
  void showAwards() {
    std::vector<Item> awards;
    if (kind.hero) {
      const auto& reward = change->reward;
      const auto& who = the<MainHeroData>();
      if (reward.item) awards.push_back({.item_type = getMainPlayerEquip(reward.item, {who.job, who.sex})});
      ui.btnGet->setText(reward.refusal.empty()       ? "立即领取"
                         : reward.refusal == "已满级" ? reward.refusal
                                                      : text("%s阶领取", reward.stage));
      ui.btnGet->flash(reward.refusal.empty());
      ui.btnGet->wake();
    } else if (const auto row = table<TurnPostData>().find(std::min(change->stage + 1, change->top))) {
      for (i64 type : row->award_item_types) awards.push_back({.item_type = type});
    }
    ui.awards.show(std::move(awards));
  }
  void takeReward() {
    if (!change->reward.refusal.empty()) return the<TipController>().showTip(change->reward.refusal);
    ui.btnGet->rest();
    send<c2s::hero_take_lw_equip>();
  }

  void showTasks(const Step& step) {
    const bool open = !step.top && change->locked.empty();
    ui.lock->setText(change->locked);
    auto tasks = open ? change->tasks : std::vector<Task>();
    std::ranges::stable_sort(tasks, {}, [](const Task& t) { return t.isWaiting() ? 0 : t.isReached() || t.committed ? 2 : 1; });
    ui.taskList.show(std::move(tasks));
    const bool mayRise = open && (kind.hero || std::ranges::all_of(change->tasks, &Task::committed));
    const Demand& price = kind.hero ? step.cost() : step.price();
    ui.costStr->setText(mayRise ? text("消耗%s：%s", getItemName(price.itemtype), price.text()) : "");
    ui.btn_up->setVisible(mayRise || step.top);
    ui.btn_up->setText(step.top ? "已满级" : "转  职");
    if (step.top) ui.btn_up->setEnabled(false);
  }
  void drawTask(TaskRow& row, const Task& task) {
    const bool done = task.committed || task.isReached();
    const i64 have = task.committed ? std::max(task.have, task.need) : task.have;
    const auto progress =
        the<TargetTaskController>().getTheHaveValueDes({.req_type = task.type, .req_value = task.need, .haveValue = have});
    row.taskStr->setText(text("%s<br/>(%s)", task.words, setTextColorExp(progress, done)));
    row.flag->setVisible(task.committed);
    row.btnGo->setVisible(!task.committed);
    row.btnGo->setText(done ? "完成" : "点击前往");
    row.btnGo->setEnabled(true);
    row.btnGo->flash(task.isWaiting());
    row.btnGo->clicked = [this, task, button = row.btnGo] { go(task, button); };
  }
  void go(const Task& task, W button) {
    if (task.isReached()) {
      button->rest();
      return send<c2s::commit_zz_task>(task.index);
    }
    constexpr i64 secondTrial = 202;
    if (kind.hero) {
      getWindow().close();
      TransportUtil::jump(task.jump);
    } else if (task.type == secondTrial && change->stage == 1) {
      getWindow().close();
      send<c2s::enter_zz_chall_fb>(2);
    } else {
      showSources(button, task.jump);
    }
  }
  void raise(const Step&) override {
    if (kind.hero)
      send<c2s::hero_finish_turn_post>();
    else
      send<c2s::finish_turn_post>();
  }
};
const GrowthPages<ChangeJobView> pages;
const TabWindow window{
    {.name = "HeroChangeJobBaseView", .sys_id = {SYS_CHANGE_JOB, 1, 2}}, Frame::Window, "英    雄", {{"转职", "HeroChangeJobView"}}};

class ChangeJobSucView : public BaseView {
  struct {
    W title_pic, attrStr, btn_ck;
  } ui = bound();

 public:
  ChangeJobSucView() { onClick<&ChangeJobSucView::close>(ui.btn_ck); }
  void updateView(const Open::ChangeJobSucView& how) {
    const auto& risen = ClassChange::kinds[how.isHero];
    const i64 stage = std::max<i64>(myself().numbers(risen.module)[TURNPOST_STAGE], 1);
    showTitle(ui.title_pic, characterOf(how.isHero).job, stage);
    const auto row = table<TurnPostData>().find(stage), before = table<TurnPostData>().find(stage - 1);
    if (!row) return;
    ui.attrStr->setText(
        attributesOf(row->attr_id, the<MainPlayData>().job) +
        gainsOf(*row, before ? before->phy_limit : constants<CfgEtc>().boss_default_phy_power, before ? before->phy_cd_reduce : 0));
  }
};
const View<ChangeJobSucView> success{{.order = UI_ORDER_TIP, .style = Style::Modal}};

/// Closes by itself.
class ChangeJobReachView : public BaseView {
  struct {
    W model, reachStr, btn_ck;
  } ui = bound();

 public:
  ChangeJobReachView() {
    onClick<&ChangeJobReachView::lead>(ui.btn_ck);
    root().clicked = [this] { lead(); };
  }
  void updateView() {
    const auto row = table<TurnPostData>().find(myself().numbers(MODULE_TYPE_TURNPOST)[TURNPOST_STAGE] + 1);
    if (!row) return;
    if (const auto award = getItemData(row->award_item)) addEffect(ui.model, showEffectOf(award->animation), {.scale = 0.8f});
    ui.reachStr->setText(text("转职%s目标全部达成<font color='#00ff00'>(4/4)</font>", changeNumShow(row->level)));
  }

 private:
  void lead() {
    close();
    TransportUtil::split_event_by_str("@use,1,76");
  }
};
const View<ChangeJobReachView> reached{{.order = UI_ORDER_TIP, .style = Style::None, .comes = Comes::InTurn, .stays = 5}};
}  // namespace
