/*
 * Draws the rebate days and two buttons, one that pays and one that takes a rebate. The
 * constructor wires what stays the same, with handlers that read the page's state when pressed.
 * show() sets what depends on the payment, and gives the take button a new handler each time.
 */
#include "qngame/events/ActManager/pages/HuntInvestment/HuntInvestment.h"

#include "qngame/events/ActManager/ActPage.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
/// The page 寻宝投资.
class ActSubType_22 : public ActPage<HuntInvestment> {
  using Day = HuntInvestment::Day;
  struct Cell {
    W self, title;
    AwardList awards;
  };
  struct {
    RowList<Cell, Day> stage_list;
    W head_pic, tzBtn, btn_lq, gotoBtn;
  } ui = bound();

 public:
  ActSubType_22() {
    ui.stage_list.onDraw([](Cell& cell, const Day& day) {
      cell.title->setText(text("第%s天返利", day.number));
      cell.awards.show(itemsOf(day.goods), {.taken = day.claim == Claim::Taken, .bgPath = "common_item_bg_1.png"});
      cell.self->redDot = isReady(day);
    });
    ui.gotoBtn->clicked = [] { TransportUtil::split_event_by_str(wayToHunts); };
    ui.tzBtn->clicked = [this] {
      // The server keeps the date of the first payment, so paying again wouldn't start the rebates
      // anew.
      if (shown().boughtOn) return refuse("您已完成投资");
      ask(Ask::reqReCharge{getAct()["req_chongzhi"].number(HuntInvestment::usualPayment)});
    };
  }

 private:
  static inline const std::string wayToHunts = TransportUtil::wayTo(SYS_TREASURE, 1);
  std::string getTimeText() const override {
    if (shown().boughtOn) return "";
    // A copy, so that its end can be moved to the end of the sale without touching the page's own
    // act. Without sold_days, that is seven days after begin.
    Act sale = getAct();
    sale.end = HuntInvestment::saleEnds(sale);
    return sale.getTimeText();
  }
  void pointAtSale(bool isOffered) {
    constexpr int finger = 79389;
    if (isOffered)
      addEffect(ui.tzBtn, finger, {.scale = 0.67f});
    else
      removeEffect(ui.tzBtn, finger);
  }
  void show(const HuntInvestment& now) override {
    ui.head_pic->setPictureName(std::string(getAct()["head_pic"].text("ui/jpg/open_server_act/act_22_text.png")));
    ui.stage_list.show(now.days);
    ui.tzBtn->setText(now.boughtOn ? "已投资"
                                   : text("%s元投资", getRecharge(getAct()["req_chongzhi"].number(HuntInvestment::usualPayment))->rmb));
    showWay(ui.gotoBtn, wayToHunts);
    ui.tzBtn->grey = now.boughtOn > 0;
    ui.tzBtn->flash(!now.boughtOn);
    pointAtSale(!now.boughtOn);
    const auto ready = std::ranges::find_if(now.days, isReady);
    const bool any = ready != now.days.end();
    // Rows count from 0 and days from 1: if day 3 is the first ready one, this scrolls to row 2,
    // while the button requests 3.
    if (any) ui.stage_list.scrollTo(size_t(ready - now.days.begin()));
    ui.btn_lq->grey = !any;
    ui.btn_lq->flash(any);
    // Captured by value, since ready points into now and the handler runs later.
    ui.btn_lq->clicked = [this, any, day = any ? ready->number : 0] {
      if (!any) return refuse("当前没有奖励可领取");
      request(ui.btn_lq, day);
    };
  }
};
const ActView<ActSubType_22> page;
}  // namespace
