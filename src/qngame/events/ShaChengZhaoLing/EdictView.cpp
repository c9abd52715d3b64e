/*
 * Draws a modal window with a tab for each of five stages and the goals of the selected one. New
 * facts arrive in show(), which either redraws the stage being looked at or selects the one that
 * has just opened. Selecting a tab leads to showStage(), which fills the list, and draw() then
 * sets up each row. A press on a row's button either takes the player to the goal or asks the
 * server for the prize.
 */
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "qngame/events/ShaChengZhaoLing/Edicts.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
class EdictView : public FactsView<Edicts> {
  using Goal = Edicts::Goal;
  struct Stage {
    W self, name;
  };
  struct Row {
    W icon, name, desc, award, btnGet;
  };
  struct {
    RowList<Stage, i64> stages;
    RowList<Row, Goal> goals;
    W hint;
  } ui = bound();
  i64 newest = 0;  // the last open stage when the window was last drawn

 public:
  EdictView() {
    ui.stages.onDraw([this](Stage& tab, i64 stage) {
      tab.name->setText(nameOf(stage));
      // hasPrize() counts only the open stage, so no other tab can get the dot.
      tab.self->redDot = stage == shown().open && shown().hasPrize();
    });
    ui.stages.onSelect([this](i64 stage) { showStage(stage); });
    ui.goals.onDraw([this](Row& row, const Goal& goal) { draw(row, goal); });
  }
  void updateView() {
    // open is at least 1, so 0 can't match it and show() selects the open stage.
    newest = 0;  // each opening shows the stage that the player is at
    FactsView::updateView();
  }

 private:
  static std::string nameOf(i64 stage) { return text("第%s诏", toChineseNumber(stage)); }
  void show(const Edicts& now) override {
    ui.stages.show({1, 2, 3, 4, 5});
    ui.stages.redraw();
    // If the last prize of stage 1 is taken, open goes from 1 to 2 and the window moves on;
    // otherwise the player's own choice of tab is kept.
    if (std::exchange(newest, now.open) == now.open)
      showStage(*ui.stages.selected());
    else
      ui.stages.select(now.open);
  }
  void showStage(i64 stage) {
    // With stage 2 open, stage 4 is closed and its hint names stage 3. Once stage 5 is open its
    // hint is hidden, as nothing follows.
    const bool isClosed = stage > shown().open;
    ui.hint->setText(isClosed ? text("领完%s的全部奖励后开启", nameOf(stage - 1)) : "领完全部奖励即可开启下一诏");
    ui.hint->setVisible(isClosed || stage < Edicts::stages);
    // A copy, so sorting leaves the order in the shared facts alone.
    auto goals = nth(shown().goals, stage);
    sortByClaim(goals, [](auto& goal) { return goal.claim; });
    ui.goals.show(std::move(goals));
  }
  void draw(Row& row, const Goal& goal) {
    const auto& what = *goal.row;
    row.icon->setPictureName(std::string(what.icon));
    row.name->setText(std::string(what.name));
    const bool isReached = goal.done >= what.condition;
    row.desc->setText(text("%s %s", what.desc, setTextColorExp(text("(%s/%s)", goal.done, what.condition), isReached)));
    addGloabItemToNode(row.award, itemOf(nth(goodsIn(what.prize_type, what.prize_item_num), 1)));
    const bool hasWay = !isReached && goal.claim == Claim::Locked && TransportUtil::leadsAnywhere(goal.link);
    // A goal can be reached but locked while its stage is still closed.
    showClaim(row.btnGet, goal.claim, {.locked = hasWay ? "前  往" : isReached ? "未开启" : "未达成"});
    if (hasWay) row.btnGet->setEnabled(true);
    row.btnGet->grey = false;
    if (hasWay) showWay(row.btnGet, goal.link);
    // The handler outlives this call, so it keeps copies of the numbers instead of a reference to
    // the goal.
    row.btnGet->clicked = [this, hasWay, button = row.btnGet, link = goal.link, stage = what.stage, target = what.target] {
      if (hasWay) return TransportUtil::leave(*this, link, {"ShaChengZhaoLingView"});
      request<c2s::take_edict_task_prize>(button, stage, target);
    };
  }
};
const View<EdictView> view{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const Badges badges{[] { the<FactsController>().addBadge(100810000, [] { return Edicts(myself()).hasPrize(); }); }};
}  // namespace
