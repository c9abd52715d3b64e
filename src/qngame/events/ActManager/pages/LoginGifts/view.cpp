#include "qngame/events/ActManager/pages/LoginGifts/LoginGifts.h"

#include <numeric>

#include "qngame/events/ActManager/ActPage.h"
#include "qngame/shared/tips/TipController.h"

namespace {
using Gift = LoginGifts::Gift;

const auto& freeGoods(const std::vector<Gift>& giftsOfDay) { return nth(giftsOfDay, 1).goods; }  // the free gift of a day is its first one
/// The item that a day's tab shows: one of the free gift, if possible one that not every day has.
const Goods& markOf(const LoginGifts& now, i64 day) {
  const auto& goods = freeGoods(now.of(day));
  const auto comesEachDay = [&](const Goods& item) {
    return std::ranges::all_of(now.gifts,
                               [&](auto& ofDay) { return std::ranges::count(freeGoods(ofDay), item.itemtype, &Goods::itemtype) > 0; });
  };
  const auto own = std::ranges::find_if_not(goods, comesEachDay);
  return own == goods.end() ? nth(goods, 1) : *own;
}

/// A page with a tab for each day, which lists that day's gifts.
class LoginPage : public ActPage<LoginGifts> {
  struct Day {
    W self, imgText, icon;
  };

 protected:
  struct Line {
    W mark, desc, btnGet, getFlag;
    AwardList awardList;
  };
  LoginPage() {
    ui.dayList.onDraw([this](Day& row, i64 day) {
      constexpr i64 otherPictures = 5;  // the days begin with picture 6
      row.imgText->setPictureName(text("atw_pic_%s.png", otherPictures + day));
      row.imgText->setText(text("第%s天", day));
      addGloabItemToNode(row.icon, itemOf(markOf(shown(), day)), {.noEnable = true});
      row.self->grey = isDark(day);
      row.self->redDot = day == shown().today && std::ranges::any_of(shown().deals(), isReady);
    });
    ui.dayList.onClick([this](i64 day) {
      if (const Can can = canLookAt(day); !can) return refuse(can);
      choose(day);
    });
    ui.taskList.onDraw([this](Line& line, const Gift& gift) {
      line.awardList.show(itemsOf(gift.goods));
      draw(line, gift);
    });
  }
  virtual bool isDark(i64 day) const = 0;
  virtual Can canLookAt(i64) const { return {}; }
  virtual void draw(Line& line, const Gift& gift) = 0;

 private:
  struct {
    RowList<Day, i64> dayList;
    RowList<Line, Gift> taskList;
  } ui = bound();

  void show(const LoginGifts& now) override {
    List days(now.gifts.size());
    std::iota(days.begin(), days.end(), 1);
    ui.dayList.show(std::move(days));
    const i64 day = std::max<i64>(1, now.today);  // before the first day, the page shows that one
    choose(day);
    ui.dayList.scrollInto(size_t(day - 1));
  }
  void choose(i64 day) {
    ui.dayList.select(day);
    ui.taskList.show(shown().of(day));
  }
};

/// The page in the activity hall, where the second gift of a day needs a payment.
class ActSubType_18 : public LoginPage {
  bool isDark(i64 day) const override { return day > shown().today; }
  Can canLookAt(i64 day) const override { return isDark(day) ? Can(text("再过%s天可领取", day - shown().today)) : Can(); }
  void draw(Line& line, const Gift& gift) override {
    const i64 lacking = gift.claim == Claim::Locked ? gift.yuan - shown().paid : 0;
    line.desc->setText(lacking > 0 ? text("<font align=center>再充值%s元可领取</font>", lacking) : "");
    showPaidDeal(line.btnGet, gift);
  }
};
const ActView<ActSubType_18> opened, merged{{.name = "ActSubType_23"}};

/// The page of a festival, where the second gift needs a number of logins.
class FestivalType01 : public LoginPage {
  bool isDark(i64 day) const override { return day != shown().today; }
  void draw(Line& line, const Gift& gift) override {
    const bool isForToday = !gift.days;  // any other gift needs a number of logins
    const std::string wanted = text("连登%s天领取", gift.days);
    const std::string logins = Color::getGreenTxt(text("%s/%s", shown().logins, gift.days));
    line.desc->setText(isForToday ? "" : text("<font align=center>登录天数:%s</font>", logins));
    showDeal(line.btnGet, gift, {.ready = isForToday ? "领取奖励" : wanted, .locked = wanted}, text("登录%s天可领取", gift.days));
    line.mark->setVisible(!isForToday);
    line.btnGet->setVisible(gift.claim != Claim::Taken);
    line.getFlag->setVisible(gift.claim == Claim::Taken);
  }
};
const ActView<FestivalType01> festival{{.layout = "ActSubType_18"}};
}  // namespace
