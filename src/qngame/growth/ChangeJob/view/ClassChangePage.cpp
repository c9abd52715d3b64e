/*
 * Fills the part of the class change page that is the same for the player and the hero. The
 * constructor asks for the module's data and sets up both lists. Each show() then redraws title,
 * figure, stages, attributes, awards and tasks from one ClassChange and its Step. The virtual
 * methods let the derived page choose the strip of stages, the pictures, the gains and where a
 * task leads, while `kind.hero` decides the smaller differences here. A click on a task ends
 * either in leadTo() or in a commit followed by a new query.
 */
#include "qngame/growth/ChangeJob/view/ClassChangePage.h"

#include "core/ui/format.h"
#include "platform/draw/font.h"
#include "qngame/growth/ChangeJob/view/StageWords.h"
#include "qngame/shared/TargetTask/TargetTaskController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

ClassChangePage::ClassChangePage() {
  raisesBy(ui.btn_up);
  the<GlobalController>().queryModuleInfo(kind.module);
  constexpr i64 usualWays = 10217;
  // The step is read at the moment of the click, so the sources fit the item that the current
  // stage costs.
  ui.getPic->clicked = [this] { showSourcesOf(ui.getPic, getStep().cost().itemtype, usualWays); };
  ui.stageList.onDraw([this](StageRow& row, i64 stage) { drawStage(row, stage); });
  ui.stageList.onClick([this](i64 stage) {
    if (isClosed(stage)) the<TipController>().showTip("未完成上级转职");
  });
  ui.taskList.onDraw([this](TaskRow& row, const Task& task) { drawTask(row, task); });
  if (kind.hero)
    ui.taskList.onClick([this](const Task& task) {
      const bool isOpen = !task.committed && !task.isReached();
      // An empty button is enough here: only the hero's page gets this handler, and its leadTo()
      // ignores the argument.
      if (isOpen) leadTo(task, {});
    });
  // the figure wears a dragon pattern (龙纹), which may change while the page is open
  on<Event::UpdateItemEnd, PACKAGE_TYPE_LWZB, &ClassChangePage::showFigure>();
  on<Event::UpdateItemEnd, PACKAGE_TYPE_HERO_LWZB, &ClassChangePage::showFigure>();
}
void ClassChangePage::show(const ClassChange& now, const Step& step) {
  showTitle(ui.imgCurName, job(), now.stage);
  showFigure();
  showStages(now);
  showAttributes(step);
  ui.awards.show(getAwards());
  showTasks(now, step);
}
void ClassChangePage::showFigure() {
  RoleShow figure = roleShowOf(characterOf(kind.hero).playerId);
  figure.wingId = 0;
  addRoleShowOnView(ui.modelNode, figure);
}

void ClassChangePage::showStages(const ClassChange& now) {
  const auto [first, count] = getStrip();
  List stages;
  // The strip may reach beyond the last stage, so the loop also stops at `top`. A strip from 5
  // with 11 places ends at 15, or earlier if `top` is lower.
  for (i64 stage = first; stage < first + count && stage <= now.top; ++stage) stages.push_back(stage);
  ui.stageList.show(std::move(stages));
  // `reached` takes the new stage before the comparison. It is empty at first, so the first call
  // scrolls even at stage 0.
  if (std::exchange(reached, now.stage) == now.stage) return;  // scrolls only for a new stage: the player may be looking at later ones
  // Stage 0 has no row of its own, so the list scrolls to stage 1 instead. A stage that isn't
  // listed is skipped.
  if (const auto at = ui.stageList.indexOf(std::max<i64>(now.stage, 1)); at < ui.stageList.data().size()) ui.stageList.scrollInto(at);
}
void ClassChangePage::drawStage(StageRow& row, i64 stage) {
  const bool isReached = stage == shown().stage;
  row.select->setVisible(isReached);
  row.back->grey = row.name->grey = isClosed(stage);
  row.name->setText(text("%s阶", numberOfStage(stage)));
  const auto look = getStageLook(stage);
  row.back->setPictureName(look.back);
  row.back->elsePicture = isReached ? "tab_on.png" : "btn_tab.png";
  row.name->lettering = look.name;
}

void ClassChangePage::showAttributes(const Step& step) {
  ui.attrBG->setText(step.top ? "本级属性" : "下级属性");
  // A nextAttrId of 0 falls back to the attributes of the reached stage.
  ui.playerAttrStr->setText(attributesOf(step.nextAttrId ? step.nextAttrId : step.attrId, job()) + getGains(step));
  ui.attrs->scrollTo(0);
  // unlike the attributes above, the power is that of the reached stage; before the first stage, that of the first
  const i64 power = fightCapacity(step.attrId ? step.attrId : step.nextAttrId, int(job()));
  ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = power, .hideBg = true});
}

/// Tasks that can be committed come first, finished ones last.
static int orderOf(const ClassChange::Task& task) {
  // This check must come first: a reached task that still waits for its commit would otherwise get
  // 2 and sink to the end.
  if (task.isReadyToCommit()) return 0;
  return task.isReached() || task.committed ? 2 : 1;
}
void ClassChangePage::showTasks(const ClassChange& now, const Step& step) {
  const bool isOpen = !step.top && now.locked.empty();
  ui.lock->setText(now.locked);
  auto tasks = isOpen ? now.tasks : std::vector<Task>();
  // The sort works on a copy and is stable, so tasks of the same rank keep their given order. The
  // hero's tasks aren't sorted at all.
  if (!kind.hero) std::ranges::stable_sort(tasks, {}, orderOf);
  ui.taskList.show(std::move(tasks));

  // The hero's page keeps the default mayRise(), so its button shows even with open tasks. The
  // player's page waits until each task is committed.
  const bool offersRise = isOpen && mayRise();
  ui.costStr->setText(offersRise ? costOf(step) : "");
  // At the last stage the hero's page keeps the button, disabled and with other words, where the
  // player's page shows `finish`.
  ui.btn_up->setVisible(offersRise || (step.top && kind.hero));
  ui.finish->setVisible(step.top && !kind.hero);
  ui.btn_up->setText(step.top ? "已满级" : "转  职");
  if (step.top) ui.btn_up->setEnabled(false);
}
/// The hero's change takes items, the player's takes money.
std::string ClassChangePage::costOf(const Step& step) const {
  if (kind.hero) return text("消耗%s:%s", getItemName(step.cost().itemtype), step.cost().text());
  const Demand& price = step.price();
  return text("消耗%s:%s%s", getItemName(price.itemtype), coinOf(price.itemtype), price.text({.number = getFormatNum}));
}
void ClassChangePage::drawTask(TaskRow& row, const Task& task) {
  const bool done = task.committed || task.isReached();
  // A committed task never shows less than it needed: with 3 of 10 on record, it still counts as
  // 10.
  const i64 have = task.committed ? std::max(task.have, task.need) : task.have;
  const auto progress = the<TargetTaskController>().getTheHaveValueDes({.req_type = task.type, .req_value = task.need, .haveValue = have});
  constexpr size_t mostOnOwnLine = 11;  // letters; the progress stands behind longer words, and below others
  // On the player's page, 11 letters put the progress on a second line, and 12 keep it directly
  // behind the words.
  const bool isBelow = !kind.hero && countLetters(task.words) <= mostOnOwnLine;
  row.taskStr->setText(text("%s%s(%s)", task.words, kind.hero ? " " : isBelow ? "<br/>" : "", setTextColorExp(progress, done)));
  row.flag->setVisible(task.committed);
  row.btnGo->setVisible(!task.committed);
  row.btnGo->setText(done ? "完成" : "点击前往");
  if (!kind.hero) row.btnGo->setPictureName(done ? "common_btn_big.png" : "common_btn_small.png");
  const bool leadsAtOnce = kind.hero && !done;  // the buttons for the player's own tasks open a list of ways instead
  for (W button : {row.btnGo, row.self}) {
    // Clears what an earlier drawing of this row may have left, also when no way is shown below.
    button->grey = false;
    if (leadsAtOnce) showWay(button, task.jump);
  }
  row.btnGo->flash(task.isReadyToCommit());
  // The handler keeps its own copy of the task, because the next showTasks() replaces the list's
  // data.
  row.btnGo->clicked = [this, task, button = row.btnGo] { commitOrLead(task, button); };
}
void ClassChangePage::commitOrLead(const Task& task, W button) {
  if (!task.isReached()) return leadTo(task, button);
  // The task is named by its own index, not by its row, since the player's list is sorted.
  request<c2s::commit_zz_task>(button, task.index);
  the<GlobalController>().queryModuleInfo(kind.module);
}
