/*
 * Offers today's packs one at a time. updateView picks the offer and notes how many packs were
 * bought by then, and fills in price, goods and the decoration for the player's job. show and
 * leave both rely on isOfferBought, which compares the current facts with that number: one swaps
 * the buy button for the bought mark, the other decides whether to ask before closing.
 */
#include "core/data/time.h"
#include "core/ui/motion.h"
#include "qngame/events/XianShiTeHui/XianShiTeHuiController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
/// Shows today's next pack. After a purchase, the window still shows the bought pack; when it is opened again, it offers the next one.
class XianShiTeHui : public FactsView<TodaysPacks> {
  struct Award {
    W icon, is_bm;
  };
  struct {
    W price, fightbg, fightvalue, skill_name, effectNode, btnGet, buyFlag, closeBtn, labTime;
    RowList<Award, LimitedPack::Goods> awardList;
  } ui = bound();
  // Points into the configured list and isn't owned here. It is null if today has no packs, in
  // which case updateView closes the window before anything reads it.
  const LimitedPack* offer = nullptr;
  size_t boughtBefore = 0;  // how many packs were bought before the window opened
  Timer clock = every(1, [this] { showTime(); });

 public:
  XianShiTeHui() {
    listen<&XianShiTeHui::onDay>();
    ui.awardList.onDraw([](Award& row, const LimitedPack::Goods& award) {
      addGloabItemToNode(row.icon, itemOf({award.itemtype, award.num}), {.bgPath = "common_item_high_bg_8.png"});
      row.is_bm->setVisible(award.must_buy.value_or(0) == 1);
    });
    // Reads offer at the time of the click, so it orders the pack that the latest updateView
    // chose.
    ui.btnGet->clicked = [this] { ask(Ask::reqReCharge{offer->recharge()}); };
    onClick<&XianShiTeHui::leave>(ui.closeBtn);
  }
  void updateView() {
    const TodaysPacks now(myself());
    offer = now.nextOrLast();
    // Set before FactsView::updateView, so that isOfferBought doesn't compare with the count from
    // an earlier opening.
    boughtBefore = now.bought;
    the<XianShiTeHuiController>().setXianShiBuyRed(false);  // puts out the badge
    FactsView::updateView();
    if (!offer) {
      the<TipController>().showTip("今日没有特惠礼包");
      return close();
    }
    showOffer();
    showBeside(showOfPack(myself().openDay(), now.placeOfOffer()));
  }

 private:
  // With three packs and one bought at opening, a second purchase makes 2 > 1 true. If all three
  // were bought before, 3 > 3 is false, but next() is null, so the last pack still shows as
  // bought.
  bool isOfferBought() const { return !shown().next() || shown().bought > boughtBefore; }
  void show(const TodaysPacks&) override {
    ui.buyFlag->setVisible(isOfferBought());
    ui.btnGet->setVisible(!isOfferBought());
  }
  void showOffer() {
    const auto goods = getRecharge(offer->recharge());
    ui.price->setText(text("%s元", goods ? goods->rmb : 0));
    ui.awardList.show(offer->gift);
    // Fills the countdown at once instead of leaving it to the clock's next tick.
    showTime();
  }
  void showBeside(const LimitedPackShow& show) {
    const auto fight = ofMyJob(show.fight);
    ui.fightbg->setVisible(fight.has_value());
    ui.fightvalue->setText(text("战力+%s", fight.value_or(0)));
    ui.skill_name->setPictureName(fight ? "" : ofMyJob(show.skill_name).value_or(""));
    const auto place = show.effectPos.value_or(std::vector<double>());
    // Without effectPos both offsets become 0, so they hold a value when the effect below
    // dereferences them.
    const PrizeFigure figure{.picture = show.path, .offx = valueAt(place, 0), .offy = valueAt(place, 1), .scale = show.scale};
    Widget& stage = showFigure(ui.effectNode, figure);
    if (show.path) runArrowAction({&stage}, {.x = 0, .y = 10});
    // effectPos counts upwards, so its second value is negated for the effect: 10 becomes -10.
    if (const auto effect = ofMyJob(show.effectID))
      addEffect({&stage}, *effect, {.x = float(*figure.offx - 5), .y = -float(*figure.offy), .scale = float(show.scale.value_or(1))});
  }
  /// The entry for the player's job, or the only one.
  template <class T> static std::optional<T> ofMyJob(const std::optional<std::vector<T>>& list) {
    if (!list || list->empty()) return {};
    // A list with one entry serves all jobs: for job index 3, min(3, 1) picks entry 1. The check
    // for an empty list must come first, or nth would be asked for entry 0.
    return nth(*list, std::min(jobIndex(the<MainPlayData>().job), i64(list->size())));
  }
  void showTime() { ui.labTime->setText(Time::getRemainTime2(Time::GetNextDayTime())); }
  void leave() {
    if (isOfferBought()) return close();
    constexpr bool escapeMeansYes = true;
    the<TipController>().showConfirm(
        this, {.text = "确定离开吗，错过了就再也买不到了哦！", .onFirst = [this] { close(); }, .leaves = escapeMeansYes});
  }
  // The offer belongs to the day that has ended, so the window closes without asking.
  void onDay(const Event::IsOtherDayChange&) { close(); }
};
const View<XianShiTeHui> view{{.style = Style::Modal, .sys_id = {SYS_LIMITED_PACKS}, .red_dot = 101730000}};
}  // namespace
