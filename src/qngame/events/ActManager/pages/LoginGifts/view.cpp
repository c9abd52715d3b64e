#include "qngame/events/ActManager/pages/LoginGifts/LoginGifts.h"

#include <numeric>

#include "qngame/events/ActManager/ActPage.h"
#include "qngame/shared/tips/TipController.h"

namespace {
class ActSubType_18 : public ActPage<LoginGifts> {
  using Gift = LoginGifts::Gift;
  struct Day {
    W self, imgText;
  };
  struct Line {
    W desc, btnGet, getFlag;
    AwardList awardList;
  };
  struct {
    RowList<Day, i64> dayList;
    RowList<Line, Gift> taskList;
  } ui = bound();

 public:
  ActSubType_18() {
    ui.dayList.onDraw([this](Day& row, i64 day) {
      row.imgText->setPictureName(text("atw_pic_%s.png", day + 5));
      row.imgText->setText(text("第%s天", day));
      row.self->grey = shown().festival ? day != shown().today : day > shown().today;
      row.self->redDot = day == shown().today && std::ranges::any_of(shown().deals(), isReady);
    });
    ui.dayList.onClick([this](i64 day) { choose(day); });
    ui.taskList.onDraw([this](Line& line, const Gift& gift) { draw(line, gift); });
  }

 private:
  void show(const LoginGifts& now) override {
    List days(now.gifts.size());
    std::iota(days.begin(), days.end(), 1);
    ui.dayList.show(std::move(days));
    choose(now.today);
  }
  void choose(i64 day) {
    if (const i64 wait = day - shown().today; wait > 0 && !shown().festival) return refuse(text("再过%s天可领取", wait));
    ui.dayList.select(day);
    ui.taskList.show(shown().of(day));
  }
  void draw(Line& line, const Gift& gift) {
    line.awardList.show(itemsOf(gift.goods));
    const i64 lacking = gift.claim == Claim::Locked && !gift.missed ? gift.yuan - shown().paid : 0;
    line.desc->setText(gift.days     ? text("<font align=center>登录天数:%s/%s</font>", shown().logins, gift.days)
                       : lacking > 0 ? text("<font align=center>再充值%s元可领取</font>", lacking)
                                     : "");
    if (const std::string days = text("连登%s天领取", gift.days); gift.days)
      showDeal(line.btnGet, gift, {days, days, days}, [days = gift.days] { refuse(text("登录%s天可领取", days)); });
    else if (gift.missed)
      showDeal(line.btnGet, gift, {.locked = "已错过"});
    else
      showPaidDeal(line.btnGet, gift);
    const bool stamped = shown().festival && gift.claim == Claim::Taken;
    line.btnGet->setVisible(!stamped);
    line.getFlag->setVisible(stamped);
  }
};
const ActView<ActSubType_18> opened, merged{{.name = "ActSubType_23"}}, festival{{.name = "FestivalType01"}};
}  // namespace
