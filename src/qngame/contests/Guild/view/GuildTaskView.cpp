/*
 * Lists the day's commissions, each with a button that takes it, finishes it at once or claims its
 * prize, and offers star refreshes and help for others. show() fills the page from the facts and
 * the list calls draw() for its rows. A press goes to press(), which looks up the operation in the
 * same table that gave the button its name. While a commission runs, its row counts down, and the
 * end of the countdown refreshes the page.
 */
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/stars.h"
#include "qngame/contests/Guild/Commission.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"

namespace {
/// What a press on a commission's button does, and how the button names it.
struct Press {
  std::string_view name;
  i64 operation = 0;  // a CommissionOperation; 0: the button is disabled
};
// Indexed directly by the state of a commission, so the order here must follow that of the states.
constexpr Press presses[] = {
    {"接  取", GUILD_TASK_TAKE}, {"立即完成", GUILD_TASK_FINISH}, {"已完成"}, {"领取奖励", GUILD_TASK_CLAIM}};  // by CommissionState
/// The commissions of the day.
class GuildTaskView : public FactsView<Commissions> {
  struct Line {
    W bg, name, stars, desc, time, price, btnGo;
    AwardList awards;
  };
  struct {
    RowList<Line, Commission> tasks;
    W btnRefresh, refreshCost, helped, helpsLeft, btnHelp;
  } ui = bound();

 public:
  GuildTaskView() {
    ui.tasks.onDraw([this](Line& row, const Commission& task) { draw(row, task); });
    onClick<&GuildTaskView::refreshStars>(ui.btnRefresh);
    onClick<&GuildTaskView::help>(ui.btnHelp);
  }

 private:
  void show(const Commissions& now) override {
    ui.tasks.show(now.all);
    ui.btnRefresh->grey = !now.canRefresh;
    ui.refreshCost->setText(now.freeRefreshes ? text("免费%s次", now.freeRefreshes) : text("%s钻石", now.refreshPrice()));
    // Nothing is found if no commission has this type; the text is then left empty.
    const auto helped = table<GuildTaskData>().find(now.helpedType);
    ui.helped->setText(helped ? text("协助%s：%s%s星，行会贡献+%s", now.helped, helped->name, now.helpedStars, now.helpReward()) : "");
    ui.helpsLeft->setText(text("剩余%s次", now.helpsLeft));
    ui.btnHelp->grey = !now.canHelp;
    ui.btnHelp->flash(bool(now.canHelp));
  }
  void draw(Line& row, const Commission& task) {
    const auto data = table<GuildTaskData>().find(task.type);
    row.bg->setPictureName(std::string(data->bg));
    row.name->setText(std::string(data->name));
    row.desc->setText(std::string(data->desc));
    updataXingXing(row.stars, {.lit = task.stars, .count = mostCommissionStars, .side = 26, .of = task.type});
    row.awards.show(asWorn(task.prizes()));
    const bool isRunning = task.state == COMMISSION_UNDER_WAY;
    if (isRunning) {
      // If the time is up already, this is called while the row is being drawn, so it waits a moment before it draws the page anew.
      const auto onEnd = [this] { ending = after(0.1, [this] { refresh(false); }); };
      setItemRefreshTime(row.time, task.end, Time::getHMSByTime, guard(onEnd));
    } else {
      // The row may have counted down for a running commission before, and that countdown would
      // write over the text set next.
      stopRefreshTime(row.time);
      row.time->setText(task.state == COMMISSION_OFFERED ? text("需%s分钟", task.minutes()) : "");
    }
    row.price->setText(isRunning ? text("%s钻石", task.finishPrice) : "");
    row.btnGo->setEnabled(task.state != COMMISSION_CLAIMED);
    // Grey, but still enabled: the press arrives at press(), which tells the player why the
    // commission can't be taken.
    row.btnGo->grey = task.state == COMMISSION_OFFERED && !task.canTake;
    row.btnGo->flash(task.invites());
    row.btnGo->setText(std::string(presses[task.state].name));
    onClick<&GuildTaskView::press>(row.btnGo, row.btnGo, task);
  }
  void press(W button, Commission task) {
    if (task.state == COMMISSION_OFFERED && !task.canTake) return refuse(task.canTake);
    // Owning exactly the price is enough: with 30 diamonds, a price of 30 passes and 31 is
    // refused.
    if (task.finishPrice > myself().owned(Diamond)) return refuse(Diamond);
    request<c2s::guild_task>(button, presses[task.state].operation, task.type);
  }
  void refreshStars() { request<c2s::guild_task_refresh>(ui.btnRefresh, shown().canRefresh); }
  void help() { request<c2s::guild_task_help>(ui.btnHelp, shown().canHelp); }
  // Shared by all rows. One timer is enough, since a refresh isn't limited to the row that ended.
  Timer ending;
};
constexpr i64 badge = 101353000;
const View<GuildTaskView> page;
const Badges badges{[] { the<FactsController>().addBadge(badge, [] { return Commissions(myself()).invites(); }); }};
}  // namespace
