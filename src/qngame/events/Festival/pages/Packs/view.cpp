/*
 * Lets the player pick a day and shows the pack of that day with its price and state. A change of
 * the model fills the day list; then either a newly due day is selected, and the selection
 * callback draws its pack, or the pack of the day already selected is drawn again.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/Packs/DailyPacks.h"

namespace {
/// The page 每日特惠.
class FestivalType03 : public ActPage<DailyPacks> {
  using Pack = DailyPacks::Pack;
  struct Day {
    W lab;
  };
  struct {
    RowList<Day, i64> dayList;
    AwardList award_list;
    W pack, price_lab, btnBuy, lockFlag, buyFlag, award_bs;
  } ui = bound();
  i64 offered = 0;  // the day that the page has chosen by itself; until another day is due, the player's own choice stays

 public:
  FestivalType03() {
    ui.dayList.onDraw([](Day& row, i64 day) { row.lab->setText(text("第%s天", day)); });
    ui.dayList.onSelect([this](i64 day) { showPack(nth(shown().packs, day)); });
  }

 private:
  void show(const DailyPacks& now) override {
    List days;
    for (auto& pack : now.packs) days.push_back(pack.day);
    ui.dayList.show(std::move(days));
    ui.pack->setVisible(!now.packs.empty());
    if (now.packs.empty()) return;
    // Since offered starts at 0 and next is at least 1, the first show with packs selects a day.
    // If day 3 is bought on day 3, next stays 3 and the page doesn't jump; on day 4 it becomes 4,
    // if there is such a pack.
    if (const i64 next = now.next(); next != offered) {
      offered = next;
      return ui.dayList.select(next);  // also shows its pack
    }
    showPack(nth(now.packs, *ui.dayList.selected()));
  }
  void showPack(const Pack& pack) {
    const bool isRich = shown().diamonds >= pack.conf->req_diamond;
    ui.award_list.show(itemsOf(pack.goods));
    ui.price_lab->setText(
        text("<font align = center>购买价格：<img src ='common_diamond.png' valign = center  color='#ffffff'></img>%s</font>",
             setTextColorExp(text("%s", pack.conf->req_diamond), isRich)));
    ui.award_bs->setText(text("<font align=center>当前奖励倍数:<font color = '#f59a23'>%s</font></font>", pack.conf->multi_num));
    ui.lockFlag->setVisible(pack.claim == Claim::Locked);
    // A pack is locked for one of two reasons. If today is 3 and only pack 1 is bought, pack 4
    // names its day, while pack 3 asks for the one before it.
    ui.lockFlag->setText(pack.day > shown().today ? text("第%s天解锁", pack.day) : "需购买前一天礼包");
    ui.buyFlag->setVisible(pack.claim == Claim::Taken);
    ui.btnBuy->setVisible(isReady(pack));
    showDeal(ui.btnBuy, pack, {"购  买"});
    // The button is visible even if the player has too few diamonds, but then it doesn't flash.
    ui.btnBuy->flash(isReady(pack) && isRich);
  }
};
const ActView<FestivalType03> page;
}  // namespace
