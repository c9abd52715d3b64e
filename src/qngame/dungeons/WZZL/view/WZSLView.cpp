/*
 * Draws the trial page from a LordTrial that is computed anew from the player's facts whenever it
 * is needed; the page keeps no copy. A change of facts runs updateView(), which redraws
 * everything, while the clock redraws just the fight button and its hint. Presses send a message
 * to the server or lead to another place, and the page shows a new state once the facts have
 * changed.
 */
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The page of the lord trial: the four tasks of a stage, its boss, and their prizes.
class WZSLView : public BaseView {
  struct Task {
    W imgIndex, desLab, numLab, flag, btnGet;
  };
  struct {
    RowList<Task, i64> taskList;
    W lab_lun, hpStr, bossName, bossEffect, btnFight, desStr, btnGetAll;
    AwardList awardlist;
  } ui = bound();
  // The hint counts down to the end of the boss's rest, and time passes without a change of facts,
  // so the button and the hint need a refresh of their own.
  Timer clock = every(1, [this] { showButton(); });

 public:
  WZSLView() {
    using Me = WZSLView;
    listen<&Me::onFacts>();
    onClick<&Me::fight>(ui.btnFight);
    onClick<&Me::takeStagePrize>(ui.btnGetAll);
    ui.taskList.onDraw([this](Task& row, i64 id) { draw(row, nth(trial().tasks, id)); });
  }
  void updateView() {
    const auto now = trial();
    const bool hasBegun = now.stage > 0;
    // A stage number beyond the last one is drawn as the last, so that the picture and the title
    // stay within the stages that exist.
    const i64 stage = std::min(now.stage, LordRoad::WZSL_MAX_STAGE);
    ui.lab_lun->setPictureName(text("wzsl_text_%s.png", stage));
    ui.lab_lun->setText(hasBegun ? text("第%s轮", toChineseNumber(stage)) : "");
    ui.taskList.show(hasBegun ? List{1, 2, 3, 4} : List());
    const auto row = now.row();  // nothing before the trial has begun
    ui.hpStr->setText(row ? text("血量：<font color='#00ff00'>%s</font>", now.bossHpstr()) : "");
    const bool isRunning = row && !now.isOver();
    ui.btnGetAll->setEnabled(isRunning);
    ui.btnGetAll->setText(textOfPrize(now));
    // Grey doesn't mean disabled: while the stage runs and its prize can't be taken yet, the
    // button is grey but still enabled.
    ui.btnGetAll->grey = !now.canTakeAll();
    ui.btnGetAll->flash(isRunning && now.canTakeAll());
    constexpr i64 firstStage = 1;
    // Before the trial begins, the first stage's prizes and boss serve as a preview.
    showPrizesAndBoss(row ? row : table<TrialStageData>().find(firstStage));
    showButton();
  }

 private:
  void showPrizesAndBoss(Found<TrialStageData> stage) {
    ui.awardlist.show(stage ? awardsOf(stage->prize_types, stage->prize_nums) : std::vector<Item>());
    const auto boss = stage ? getMonster(stage->boss_type) : Found<MonsterTypeData>();
    ui.bossName->setText(boss ? std::string(boss->name) : "");
    if (!boss) return;
    const auto at = BossSystemConst::MODEL_POS(boss->look);
    addModelInWidget(ui.bossEffect, boss->look, {.x = float(at.x), .y = float(at.y)});
  }
  static LordTrial trial() { return LordTrial(myself()); }
  static const char* textOfPrize(const LordTrial& now) {
    if (now.isOver()) return "已领完";
    return now.canTakeAll() ? "领取奖励" : "未达成";
  }
  static const char* textOfFight(const LordTrial& now) {
    const bool isBossBeaten = now.isTZBoss;
    if (isBossBeaten) return "已击杀";
    return now.bossRests ? "冷却中" : "挑 战";
  }
  void onFacts(const Event::FactsChange&) { updateView(); }
  void draw(Task& row, const LordTrial::Task& task) {
    row.imgIndex->setPictureName(text("wzsl_text_%s.png", LordRoad::WZSL_MAX_STAGE + task.id));  // the first pictures are for the stages
    row.imgIndex->setText(text("任务%s", toChineseNumber(task.id)));
    row.flag->setVisible(task.state == Claim::Taken);
    // Hiding the button of a task without a row also keeps the player from reaching press(), which
    // reads the row's jump_id without checking for the row.
    row.btnGet->setVisible(task.row && task.state != Claim::Taken);
    if (!task.row) return;
    const auto& data = *task.row;
    // a finished task stays finished, though the player may lose the rank that it asked for
    const i64 have = task.state == Claim::Taken ? data.req_value : task.cur_value;
    // A taken task that asks for 5 reads (5/5) and counts as reached, even if the current value
    // has dropped to 3.
    row.desLab->setText(textOf(data.des, data.named()) + setTextColorExp(text("(%s/%s)", have, data.req_value), have >= data.req_value));
    row.numLab->setText(text("奖励：%s*%s", getItemName(data.award_type), getFormatNum(data.award_num * AWARD_COUNT(data.award_type))));
    row.btnGet->setText(task.state == Claim::Ready ? "领取奖励" : "前 往");
    row.btnGet->flash(task.state == Claim::Ready);
    // Captures the id alone, because the task belongs to a LordTrial that is gone after this draw;
    // press() looks the task up again, with its state at that moment.
    row.btnGet->clicked = [this, id = task.id] { press(id); };
  }
  void press(i64 id) {
    const auto task = nth(trial().tasks, id);
    if (task.state == Claim::Ready) return send<c2s::take_lord_trial_prize>(id);
    TransportUtil::leave(getWindow(), task.row->jump_id);
  }

  void showButton() {
    const auto now = trial();
    ui.btnFight->setText(textOfFight(now));
    const bool isBossBeaten = now.isTZBoss;
    // If canFight() refuses for a reason other than these three, the button stays enabled though
    // grey, and a press makes fight() tell the reason.
    ui.btnFight->setEnabled(now.stage && !isBossBeaten && !now.bossRests);
    ui.btnFight->grey = !now.canFight();
    ui.btnFight->flash(bool(now.canFight()));
    ui.desStr->setText(getHint(now));
  }
  // The first case that applies wins: a beaten boss leaves the hint empty even if a rest is still
  // running, just as textOfFight() puts the defeat before the rest.
  static std::string getHint(const LordTrial& now) {
    if (!now.stage) return text("<font align=center>通过王者之路第%s章后开启</font>", toChineseNumber(LordRoad::WZSL_OPEN_STAGE));
    if (now.isTZBoss) return "";
    if (now.bossRests) return text("<font align=center color='#00ff00'>%s</font>", Time::getRemainTime10(double(now.nextTzStamp)));
    return text("<font align=center>%s</font>", now.canFight().why);
  }
  void fight() {
    if (const Can can = trial().canFight(); !can) return refuse(can);
    send<c2s::challenge_lord_trial_boss>();
    closeOnArrival();
  }
  void takeStagePrize() {
    constexpr i64 prizeOfStage = 0;  // any other number means the prize of that task
    request<c2s::take_lord_trial_prize>(ui.btnGetAll, trial().canTakeAll(), prizeOfStage);
  }
};
const View<WZSLView> page;
}  // namespace
