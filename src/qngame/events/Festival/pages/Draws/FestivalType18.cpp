/*
 * Lets the player drive a beast away for tokens and collect prizes for reaching enough drives.
 * Both kinds of press go out through request and differ by the operation: a number of drives, or
 * prizesFrom plus the number of the prize. The outcome comes back as PuzzleResult, while prices,
 * prizes and the bar are drawn in show from a BeastHunt.
 */
#include "core/ui/format.h"
#include "qngame/contests/LCZB/LCZBController.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/DrawPrize.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/pages/Draws/Draws.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The page 驱逐年兽 or 驱逐魔龙.
class FestivalType18 : public ActPage<BeastHunt> {
  struct Reward {
    W itemParent, flag, times_count;
  };
  struct {
    RowList<Reward, BeastHunt::Tier> times_award_list;
    AwardList best_award_list, preview_award_list;
    W all_times_count, pro, model;
    std::array<W, 2> btnDoType, lab_cost;
  } ui = bound();

 public:
  FestivalType18() {
    listen<&FestivalType18::onResult>();
    ui.times_award_list.onDraw([this](Reward& reward, const BeastHunt::Tier& tier) { draw(reward, tier); });
    // Binds the button's place, 0 or 1, and not its number of drives, which is looked up in the
    // act's counts at each press.
    for (size_t i = 0; i < ui.btnDoType.size(); ++i) onClick<&FestivalType18::driveBeastAway>(ui.btnDoType[i], i);
  }

 private:
  void show(const BeastHunt& now) override {
    if (const auto beast = getMonster(getAct()["monster_type"].number(0))) addModelInWidget(ui.model, beast->look);
    ui.times_award_list.show(now.tiers);
    ui.best_award_list.show(itemsOf(now.conf->best_prize));
    ui.preview_award_list.show(itemsOf(now.conf->prize_preview));
    ui.all_times_count->setText(text("%s", now.drives));
    // With prizes at 10 and 30 drives and 20 drives made, progress gives 18, halfway between the
    // marks 0.10 and 0.26.
    ui.pro->setProgress(now.progress(), 100);
    for (size_t i = 0; i < ui.btnDoType.size(); ++i) {
      const i64 times = now.counts->at(i);
      const i64 price = now.priceOf(times);
      const bool enough = now.owned >= price;
      ui.lab_cost[i]->setText(
          text("<font align=center>消耗:%s<img src ='%s'  valign = center color='#ffffff' width=45 height=45></img>%s</font>",
               getItemName(now.item), getItemIcon(now.item), setTextColorExp(text("%s/%s", now.owned, price), enough)));
      ui.btnDoType[i]->setText(text("驱逐%s次", times));
      ui.btnDoType[i]->flash(enough);
    }
  }
  void draw(Reward& reward, const BeastHunt::Tier& tier) {
    reward.flag->setVisible(tier.claim == Claim::Taken);
    reward.times_count->setText(text("%s", tier.times));
    CellOptions how;
    // Only a prize that is ready gets a click handler; the second prize, for instance, sends
    // operation 102.
    if (isReady(tier)) how.onClickFunc = [this, button = reward.itemParent, n = tier.operation] { request(button, n); };
    const auto items = itemsOf(tier.goods);
    // The cell shows just the first item of the prize, or an empty Item if it has none.
    addGloabItemToNode(reward.itemParent, items.empty() ? Item() : items.front(), how);
    reward.itemParent->flash(isReady(tier));
  }
  void driveBeastAway(size_t button) {
    if (!getAct().festival) return;  // if no festival has this page, it is empty
    const i64 times = shown().counts->at(button);
    if (shown().owned < shown().priceOf(times)) return refuse(shown().item);
    request(ui.btnDoType[button], times);
  }
  void onResult(const Event::PuzzleResult& e) {
    constexpr int perLine = 5, fireworks = 5;
    // The page for wishes listens for the same event, so nothing may be shown before this check.
    if (!acceptResult()) return;
    the<LCZBController>().randPlayFire(fireworks);
    showPrizesOf(e, perLine);
  }
};
const ActView<FestivalType18> page;
}  // namespace
