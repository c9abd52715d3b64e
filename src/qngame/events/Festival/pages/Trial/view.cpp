/*
 * Shows the rules and possible prizes of the trial, and lets the player enter. show() fills in
 * what changes only with the state, while tick() rewrites the line with the remaining free time or
 * trials.
 */
#include "core/data/time.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/Trial/FestivalTrial.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 节日试炼.
class FestivalType17 : public ActPage<FestivalTrial> {
  struct Rule {
    W desc;
  };
  struct {
    RowList<Rule, std::string> descList;
    AwardList dropList;
    W nextTime, btn_tiaozhan, chonzhi_btn;
  } ui = bound();

 public:
  FestivalType17() {
    ui.descList.onDraw([](Rule& rule, const std::string& words) { rule.desc->setText(words); });
    onClick<&FestivalType17::enter>(ui.btn_tiaozhan);
    ui.chonzhi_btn->clicked = [this] {
      constexpr i64 recharge = 12000004;
      leadTo(recharge);
    };
  }

 private:
  void show(const FestivalTrial& now) override {
    ui.descList.show(getAct().table<std::string>("desc_list"));
    ui.dropList.show(itemsOf(getAct().table<Goods>("reward_list")), {.bgPath = ""});
    ui.btn_tiaozhan->grey = !now.canEnter();
    ui.btn_tiaozhan->flash(bool(now.canEnter()));
  }
  void tick() override {
    const FestivalTrial& now = shown();
    // Whether trials are free was settled when this state was built, but the clock runs on. The
    // difference can therefore fall below 0 before a new state arrives, and max() then shows zero
    // time.
    ui.nextTime->setText(now.free ? text("<font align = center color='#41db21'>%s<font color='#d1ba99'>内免费进入</font></font>",
                                         Time::getHMSByTime(std::max(0., now.freeUntil - getAct().player->now())))
                                  : text("<font align = center>挑战次数：<font color= %s>%s次</font></font>",
                                         now.left > 0 ? "#3ce50e" : "#ff0505", now.left));
  }
  void enter() {
    // Checked here too, so that a touch without any trials left gives the reason and sends no
    // request.
    if (const Can can = shown().canEnter(); !can) return refuse(can);
    constexpr i64 toFight = 0;  // the page's only operation
    request(ui.btn_tiaozhan, toFight);
    closeOnArrival();
  }
};
const ActView<FestivalType17> page;
}  // namespace
