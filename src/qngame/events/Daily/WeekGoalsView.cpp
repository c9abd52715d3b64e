/*
 * Draws the page of the weekly goals and chests, and adds the badge that tells of prizes to take.
 * The constructor sets how rows are drawn, and show() fills and orders them whenever it gets a
 * WeekGoals. A press changes nothing here: it sends a request, and the server checks the claim
 * again before it pays.
 */
#include "core/ui/format.h"
#include "qngame/events/Daily/WeekGoals.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/FittingAwards.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
class WeekGoalsView : public FactsView<WeekGoals> {
  using Goal = WeekGoals::Goal;
  using Chest = WeekGoals::Chest;
  struct GoalRow {
    W icon, kind, title, progress, gain, btnGet;
    FittingAwards awards;
  };
  struct ChestRow {
    FittingAwards awards;
    W need, btnGet;
  };
  struct {
    W points;
    RowList<ChestRow, Chest> chests;
    RowList<GoalRow, Goal> goals;
  } ui = bound();

 public:
  WeekGoalsView() {
    ui.chests.onDraw([](ChestRow& row, const Chest& chest) {
      row.awards.show(awardsOf(chest.row->prize_ids, chest.row->prize_amounts));
      row.need->setText(text("活跃度%s", chest.row->req_active));
      showClaim(row.btnGet, chest.claim);
      // Copies the id, since the reference to the chest is only sure to be valid during this call.
      row.btnGet->clicked = [button = row.btnGet, id = chest.row->id] { request<c2s::take_week_chest>(button, id); };
    });
    ui.goals.onDraw([this](GoalRow& row, const Goal& goal) { draw(row, goal); });
  }

 private:
  void show(const WeekGoals& now) override {
    ui.points->setText(text("本周活跃度 %s", now.points));
    ui.chests.show(now.chests);
    auto goals = now.goals;
    // Among goals in the same state, those whose link can't be followed yet come last.
    std::ranges::stable_partition(goals, [](auto& goal) { return !goal.first->link || canFollow(*goal.first->link); });
    sortByClaim(goals, [](auto& goal) { return goal.claim; });
    ui.goals.show(std::move(goals));
  }
  // What concerns the whole goal, such as icon, link and description, comes from its first stage;
  // title, prizes and points come from the present one.
  void draw(GoalRow& row, const Goal& goal) {
    const auto& stage = *goal.stage;
    row.icon->setPictureName(text("week_goal_%s.png", goal.first->icon.value_or(0)));
    row.kind->setText(std::string(goal.first->icon_label));
    row.title->setText(std::string(stage.title));
    row.progress->setText(progressOf(goal));
    row.awards.show(awardsOf(stage.prize_ids, stage.prize_amouts));
    row.gain->setText(text("活跃度+%s", stage.prize_active));
    // Only a locked goal leads elsewhere, even if the player can't follow the link yet: the press
    // then tells when that page opens.
    const bool hasWay = goal.claim == Claim::Locked && goal.first->link && TransportUtil::leadsAnywhere(*goal.first->link);
    showClaim(row.btnGet, goal.claim, {.locked = hasWay ? "前  往" : "未达成"});
    if (hasWay) row.btnGet->setEnabled(true);
    row.btnGet->grey = false;
    if (hasWay) showWay(row.btnGet, *goal.first->link);
    // The link is dereferenced only if hasWay, which was settled at drawing and includes that
    // there is one.
    row.btnGet->clicked = [this, hasWay, button = row.btnGet, link = goal.first->link, id = goal.first->id] {
      if (hasWay) return TransportUtil::leave(getWindow(), *link);
      request<c2s::take_week_goal>(button, id);
    };
  }
  /// "击杀钻石BOSS 2/3次" for a text such as "击杀钻石BOSS%s次"; a text without a place for the number gets it at its end.
  static std::string progressOf(const Goal& goal) {
    // Brings its own space, so that 2 of 3 reads well both within the text and at its end.
    const std::string done = text(" %s/%s", goal.done, goal.stage->condition);
    const auto parts = split2(goal.first->condition_desc, "%s");
    return text("%s%s%s", parts[0], done, parts.size() > 1 ? parts[1] : "");
  }
};
const View<WeekGoalsView> view;
// Builds its own WeekGoals from the player's facts, so the badge doesn't need the page to be open.
const Badges badges{[] { the<FactsController>().addBadge(weekGoalsBadge, [] { return WeekGoals(myself()).hasPrize(); }); }};
}  // namespace
