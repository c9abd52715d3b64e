/*
 * Shows the day's goals with their progress, and the two gifts for completed days. show() fills
 * the lists and the gift buttons from one DailyTargets, and draw() writes the line of a goal.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/Targets/DailyTargets.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 每日目标.
class FestivalType15 : public ActPage<DailyTargets> {
  using Row = DailyTargets::Row;
  struct Line {
    W taskStr, flag, btnGo;
  };
  struct {
    RowList<Line, Row> taskList;
    AwardList ezitem, allitem;
    W btn_get1, btn_get2, lab_getcount;
  } ui = bound();

 public:
  FestivalType15() {
    ui.taskList.onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }

 private:
  void show(const DailyTargets& now) override {
    // Sorted as a copy, because the state itself is const and keeps the table's order. The goal's
    // id is the second criterion after the claim.
    auto rows = now.rows;
    sortByClaim(rows, &Row::claim, [](auto& row) { return row.conf->id; });
    ui.taskList.show(std::move(rows));
    ui.ezitem.show(itemsOf(now.dayGift.goods));
    ui.allitem.show(itemsOf(now.extraGift.goods));
    // The count is red until it reaches the needed days: 2/3 is red, 3/3 and 4/3 are green.
    ui.lab_getcount->setText(text("<font align=center>连续完成天数：<font color=%s>%s/%s</font></font>",
                                  now.days >= now.needed ? "#00ff00" : "#ff0000", now.days, now.needed));
    for (auto [button, gift] : {std::pair(ui.btn_get1, &now.dayGift), {ui.btn_get2, &now.extraGift}})
      showDeal(button, *gift, {"领取奖励", "领取奖励", "已领取"});
  }
  void draw(Line& line, const Row& row) {
    line.taskStr->setText(text("%s<br/>(<font color=%s>%s/%s</font>)", row.conf->des,
                               row.have >= row.conf->req_value ? "#00ff00" : "#ff0000", row.have, row.conf->req_value));
    // The mark for a taken prize replaces the button. Until then, the same button serves to claim
    // the prize or to go to the goal.
    const bool taken = row.claim == Claim::Taken;
    line.flag->setVisible(taken);
    line.btnGo->setVisible(!taken);
    showGoal(line.btnGo, row, {"领取奖励", "前往"}, row.conf->jump_id);
  }
};
const ActView<FestivalType15> page;
}  // namespace
