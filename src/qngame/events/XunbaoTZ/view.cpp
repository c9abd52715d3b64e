/*
 * Draws three pages from the records Investments and HuntGifts: cards for the regular plans, the
 * last plan day by day, and the gifts for draws, whose page has buttons that open the other two. A
 * page's show() fills the widgets from a new record, and later redraws read that record through
 * shown() or from the rows. Clicks don't change the record themselves: they ask for a payment or
 * send a request. Days count from 1, as in nth(days, day), in the requests and on the server. A
 * timer on each page keeps the remaining time current.
 */
#include "core/data/language.h"
#include "core/data/time.h"
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "qngame/events/XunbaoTZ/HuntShowcase.h"
#include "qngame/events/XunbaoTZ/XunbaoTZController.h"
#include "qngame/shared/character/Days.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "qngame/trade/Tlby/TreasureHunt.h"

namespace {
// clang-format off
const TabWindow window{{.name = "XunbaoTzBaseView", .sys_id = {SYS_XUNBAOTZ}, .red_dot = 100830000}, Frame::Window, "尊贵特权", {
    {.title = "寻宝有礼", .view = "XunbaoTzView3", .red_dot = 100830000, .titlePath = "ui/title/xunbaoTzTitle3.png"}}};
// clang-format on

std::string timeLeft(double end) { return Time::getRemainTime9(std::max(end, Time::now())); }
/// Buys a plan that is on offer.
void buy(const Plan& plan) {
  // Callers must check isBought first. For a bought plan, isOpen means that it is still running,
  // so this would order a second payment, which brings diamonds but no second plan.
  if (plan.isOpen) return ask(Ask::reqReCharge{plan.conf->chongzhi_type});
  // A page can stay open past the last day of sale, so an unbought plan may no longer be on offer
  // when the button is touched.
  the<TipController>().showTip("该投资已结束");
}

/// The regular plans, each on a card of its own.
class XunbaoTzView1 : public FactsView<Investments> {
  struct Card {
    W title, icon, lab_fl, lab_getDiamond, lab_time, btnBuy;
    AwardList awards;
  };
  struct {
    W actbg, lab_des;
    RowList<Card, Plan> tzlist;
  } ui = bound();
  // Redraws the cards for their countdowns. Sorting happens in show(), not here.
  Timer clock = every(1, [this] { ui.tzlist.redraw(); });

 public:
  XunbaoTzView1() {
    constexpr i64 rules = 539;
    ui.lab_des->setText(lang(rules));
    ui.tzlist.onDraw([this](Card& card, const Plan& plan) { draw(card, plan); });
  }

 private:
  void show(const Investments& now) override {
    auto plans = now.getTzListData();
    // For example, two unbought plans give (false, true, 1) and (false, true, 2). Once plan 2 is
    // bought, it gives (false, false, 2) and comes first; once its rebate of today is taken, it
    // gives (true, false, 2) and comes last.
    const auto isTaken = [](const Plan& p) { return nth(p.days, p.day) == Claim::Taken; };
    // plans that the player has bought come first, but those whose rebate of today was taken come last
    std::ranges::stable_sort(plans, {}, [&](auto& p) { return std::tuple(isTaken(p), !p.isBought, p.conf->id); });
    constexpr int forSeveral = 1, forOne = 4;  // the backgrounds for several plans and for a single one
    // This has to read the size before the list is moved away below. An empty list gets the
    // background for a single plan, too.
    ui.actbg->setPictureName(text("ui/jpg/xunbaoTz/st_xunbaoTz_bg%s.jpg", plans.size() > 1 ? forSeveral : forOne));
    // The id tells which card belongs to which plan, so a purchase doesn't move the cards of an
    // open page despite the new sort order.
    showInPlace(ui.tzlist, std::move(plans), [](const Plan& plan) { return plan.conf->id; });
  }
  void draw(Card& card, const Plan& plan) {
    const auto& conf = *plan.conf;
    // An unbought plan has day 1, so its card advertises the first rebate. A bought one on its
    // third day shows the award of day 3.
    const Claim today = nth(plan.days, plan.day);
    card.title->setPictureName(text("xunbaoTz_title%s.png", conf.id));
    card.title->setText(getRecharge(conf.chongzhi_type)->getTitle());
    card.icon->setPictureName(text("ui/jpg/xunbaoTz/st_xunbaoTz_icon%s.png", conf.id));
    card.lab_fl->setText(text("%s倍返利", conf.fl_num));
    card.lab_getDiamond->setText(text("立得%s钻石", conf.vip_diamond));
    card.awards.show(itemsOf(nth(conf.list, plan.day).award), {.bgPath = ""});
    const i64 left = i64(plan.days.size()) - std::ranges::count(plan.days, Claim::Taken);
    // A bought plan counts the rebates not yet taken. Before that, the time runs to the end of the
    // last day of sale.
    card.lab_time->setText(plan.isBought
                               ? text("剩余%s天", Color::getGreenTxt(text("%s", left)))
                               : "剩余时间：" + Color::getGreenTxt(timeLeft(endOfOpenDay(conf.max_limit_open_start_day, myself()))));
    // An unbought plan has no rebate ready, but its button must still work, since it buys the
    // plan. So nothing but a taken rebate disables it.
    card.btnBuy->setEnabled(today != Claim::Taken);
    card.btnBuy->flash(today == Claim::Ready);
    card.btnBuy->setText(buttonText(plan));
    card.btnBuy->lettering = buttonPicture(plan);
    // The handler holds copies, as it runs long after the references passed to draw() have served
    // their purpose.
    card.btnBuy->clicked = [plan, today, button = card.btnBuy] {
      if (!plan.isBought) return buy(plan);
      if (today == Claim::Ready) request<c2s::take_investment_prize>(button, plan.conf->id, plan.day);
    };
  }
  static std::string buttonPicture(const Plan& plan) {
    if (!plan.isBought) return plan.conf->btn_img;
    return nth(plan.days, plan.day) == Claim::Taken ? "xunbaoTz_btn5.png" : "xunbaoTz_btn4.png";
  }
  // Taken is tested before isBought because a plan with a taken rebate is bought as well and would
  // otherwise still offer the reward.
  static std::string buttonText(const Plan& plan) {
    if (nth(plan.days, plan.day) == Claim::Taken) return "已领取";
    if (plan.isBought) return "领取奖励";
    return text("%s元投资", getRecharge(plan.conf->chongzhi_type)->rmb);
  }
};
const View<XunbaoTzView1> regular{{.style = Style::Modal}};

/// The last plan, with all its days.
class XunbaoTzView2 : public FactsView<Investments> {
  struct Day {
    W dayName;
    AwardList awards;
  };
  struct {
    W price, my_act_time, btn_lq, tzBtn, gotoBtn;
    RowList<Day, i64> stage_list;
  } ui = bound();
  Timer clock = every(1, [this] { showTime(); });

 public:
  XunbaoTzView2() {
    // The rows carry just the number of the day. Claim and award are looked up in the current
    // record when a row is drawn.
    ui.stage_list.onDraw([this](Day& row, i64 day) {
      const Claim claim = nth(plan().days, day);
      row.dayName->setText(text("第%s天返利", day));
      row.dayName->redDot = claim == Claim::Ready;
      row.awards.show(itemsOf(nth(plan().conf->list, day).award), {.taken = claim == Claim::Taken, .bgPath = "common_item_bg_1.png"});
    });
    onClick<&XunbaoTzView2::collect>(ui.btn_lq);
    onClick<&XunbaoTzView2::invest>(ui.tzBtn);
    ui.gotoBtn->clicked = [] { TransportUtil::go(SYS_TREASURE, 1); };
  }
  void updateView() {
    FactsView::updateView();
    const auto due = std::ranges::find(plan().days, Claim::Ready);
    // Scrolls to the first rebate that is ready, or to the top if there is none. With days 1 and 2
    // taken and day 3 ready, the difference is 2, the index of the third row.
    ui.stage_list.scrollInto(due == plan().days.end() ? 0 : size_t(due - plan().days.begin()));
  }

 private:
  // Refers into the shown record, so the reference must not be kept while that record may change.
  // Throws a TableError if the table has no plans.
  const Plan& plan() const { return shown().last(); }
  void show(const Investments& now) override {
    constexpr int finger = 79389;
    const Plan& plan = now.last();  // this page shows no other
    List days;
    for (i64 day = 1; day <= i64(plan.days.size()); ++day) days.push_back(day);
    ui.stage_list.show(days);
    // Grey, but not disabled: a touch still reaches collect(), which tells the player why there is
    // nothing to take. The same goes for tzBtn and invest().
    ui.btn_lq->grey = !plan.hasPrize();
    ui.btn_lq->flash(plan.hasPrize());
    ui.tzBtn->grey = plan.isBought;
    if (plan.isBought)
      removeEffect(ui.tzBtn, finger);
    else
      addEffect(ui.tzBtn, finger, {.scale = 0.67f, .z = 8});
    ui.price->setText(plan.isBought ? "已投资" : text("%s元", getRecharge(plan.conf->chongzhi_type)->rmb));
    // Sets the time at once instead of leaving it to the next tick of the clock.
    showTime();
  }
  void showTime() {
    ui.my_act_time->setVisible(!plan().isBought);
    // timeLeft() never takes an end earlier than now, so the countdown stops at zero when the sale
    // is over.
    ui.my_act_time->setText("剩余" + timeLeft(endOfOpenDay(plan().conf->max_limit_open_start_day, myself())));
  }
  void collect() {
    auto& tips = the<TipController>();
    if (!plan().isBought) return tips.showTip("当前未投资");
    if (!plan().hasPrize()) return tips.showTip("当前没有奖励可领取");
    const Plan due = plan();  // a copy, since each answer changes the record
    // The server pays one day per request. If the player comes on day 3 having taken nothing,
    // indexes 0 to 2 are ready, and requests for days 1, 2 and 3 go out.
    for (size_t i = 0; i < due.days.size(); ++i)
      if (due.days[i] == Claim::Ready) send<c2s::take_investment_prize>(due.conf->id, i64(i) + 1);
    restUntilAnswer({ui.btn_lq});
  }
  void invest() {
    // This must come before buy(), which would accept a bought plan while it is running.
    if (plan().isBought) return the<TipController>().showTip("您已完成投资");
    buy(plan());
  }
};
const View<XunbaoTzView2> last{{.style = Style::Modal}};

/// Gifts for treasure draws, and buttons that lead to the plans.
class XunbaoTzView3 : public FactsView<HuntGifts> {
  struct Row {
    W score, btnGet, flag;
    AwardList awards;
  };
  struct {
    W my_act_time, s_act_des, img_Desc, node_effct, btn_go, btnPlans, btnLast;
    AwardList showItems;
    RowList<Row, HuntGifts::Gift> list;
  } ui = bound();
  // Besides the countdown, this updates the buttons, whose plans can go off sale while the page is
  // open.
  Timer clock = every(1, [this] { showOffers(); });

 public:
  XunbaoTzView3() {
    constexpr i64 rules = 540;
    ui.s_act_des->setText(lang(rules));
    ui.list.onDraw([this](Row& row, const HuntGifts::Gift& gift) { draw(row, gift); });
    constexpr i64 treasureHunt = 8000001;
    ui.btn_go->clicked = [] { TransportUtil::jump(treasureHunt); };
    ui.btnPlans->clicked = [] { the<ViewManager>().open("XunbaoTzView1"); };
    ui.btnLast->clicked = [] { the<ViewManager>().open("XunbaoTzView2"); };
    constexpr i64 regularRebate = 102491000, lastRebate = 102492000;  // badges
    the<RedDotManager>().bandRedDot(regularRebate, ui.btnPlans);
    the<RedDotManager>().bandRedDot(lastRebate, ui.btnLast);
  }

 private:
  void show(const HuntGifts& now) override {
    ui.list.show(now.listed());
    const auto& best = entryOrEmpty<std::vector<Goods>>("XunbaoTZ", "XBYL_SHOW_ITEMS", now.stage());
    const auto& showcase = entryOrEmpty<HuntShowcase>("XunbaoTZ", "XUNBAOTOULI_SHOW", now.stage());
    ui.showItems.show(itemsOf(best));
    ui.img_Desc->setPictureName(showcase.word2.value_or(""));
    // The icon of the first item stands in when the showcase has nothing of its own. Otherwise the
    // empty name removes an icon set for an earlier stage.
    ui.node_effct->setPictureName(showcase.isEmpty() && !best.empty() ? getItemIcon(best.front().itemtype) : "");
    // Called for an empty showcase, too, since it replaces what an earlier stage has shown.
    showcase.show(ui.node_effct);
    showOffers();
  }
  /// Shows how long the gifts last, and the buttons for the regular plans and the last one while these have something to offer.
  void showOffers() {
    auto& offers = the<XunbaoTZController>();
    ui.btnPlans->setVisible(offers.checkTzCanOpen1());
    // The last plan pays for missed days even when it is over. If it has 7 days and the player
    // comes on day 10 with rebates left, checkTzCanOpen2() is false, but checkXbTzRed2() keeps the
    // button. Regular plans need no such test, as they pay nothing once they are over.
    ui.btnLast->setVisible(offers.checkTzCanOpen2() || offers.checkXbTzRed2());
    const auto* period = shown().period;
    // Without a period there is no end to count down to, so the old text is cleared. The buttons
    // for the plans don't depend on the gifts and were set before.
    if (!period) return ui.my_act_time->setText("");
    constexpr i64 always = 9999;
    const i64 lastDay = period->max_limit_open_start_day;
    const bool isEndless = lastDay >= always;  // then the gifts start again with each stage of the hunt
    // A period whose last day is 7 ends with the server's seventh day. One whose last day is 9999
    // or more has no useful end of its own, so the end of the hunt's stage is shown.
    const double end = isEndless ? TreasureHunt(myself()).getTlmbOverTime() : endOfOpenDay(lastDay, myself());
    ui.my_act_time->setText(Color::getGreenTxt(timeLeft(end)));
  }
  void draw(Row& row, const HuntGifts::Gift& gift) {
    const i64 draws = shown().draws;
    const i64 times = gift.conf->times;
    // With 5 draws, a gift for 10 shows 5/10 in the second colour. From 10 draws on, it has the
    // first one.
    row.score->setText(text("寻宝%s次", Color::getColorTxt(draws >= times ? "#0fe23c" : "#f20f0f", text("%s/%s", draws, times))));
    row.awards.show(itemsOf(gift.conf->award));
    row.btnGet->setVisible(gift.claim != Claim::Taken);
    row.btnGet->setText(gift.claim == Claim::Ready ? "领取奖励" : "未达成");
    row.btnGet->flash(gift.claim == Claim::Ready);
    row.btnGet->grey = gift.claim == Claim::Locked;
    row.flag->setVisible(gift.claim == Claim::Taken);
    // canTake() holds the reason for a refusal when draws are missing. The server tests the same
    // condition again on its own record.
    row.btnGet->clicked = [gift, button = row.btnGet] { request<c2s::take_hunt_treasure_gift>(button, gift.canTake(), gift.conf->id); };
  }
};
const View<XunbaoTzView3> gifts;
}  // namespace
