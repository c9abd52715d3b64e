/*
 * Draws the voyage's goals as a list of rows. The constructor sets how a row is filled, and show
 * passes in a sorted copy of the goals whenever there is a new state.
 */
#include "qngame/ActManager/ActPage.h"
#include "qngame/ActManager/pages/VoyageLog/VoyageLog.h"

namespace {
class VoyageLogPage : public ActPage<VoyageLog> {
  struct Line {
    W name, bar, count, daily, take;
    AwardList awards;
  };
  struct {
    RowList<Line, VoyageLog::Goal> goals;
  } ui = bound();

 public:
  VoyageLogPage() {
    ui.goals.onDraw([this](Line& line, const VoyageLog::Goal& goal) {
      line.name->setText(goal.conf->name);
      // The count never passes the need, since VoyageLog caps it.
      line.bar->setProgress(double(goal.done), double(goal.conf->need));
      line.count->setText(text("%s/%s", goal.done, goal.conf->need));
      line.daily->setVisible(goal.conf->daily);
      line.awards.show(itemsOf(goal.goods));
      showDeal(line.take, goal);
    });
  }

 private:
  void show(const VoyageLog& now) override {
    // A copy, since sorting must not touch the state that was handed in.
    auto goals = now.goals;
    sortByClaim(goals, [](auto& goal) { return goal.claim; });
    ui.goals.show(std::move(goals));
  }
};
const ActView<VoyageLogPage> page{{.name = "VoyageLog", .layout = "VoyageLog"}};
}  // namespace
