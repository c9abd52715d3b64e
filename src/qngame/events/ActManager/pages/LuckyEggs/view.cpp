#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/LuckyEggs/LuckyEggs.h"
#include "qngame/shared/tips/Gains.h"

namespace {
/// The page 幸运砸蛋.
class ActSubType_20 : public ActPage<LuckyEggs> {
  struct Egg {
    W self, eggItem, egg_effect, itemParent;
  };
  struct Best {
    W icon;
  };
  struct {
    RowList<Egg, Goods> eggList;
    RowList<Best, Goods> bestAwardList;
    W releaseStr, btnReset;
  } ui = bound();
  Timer smashing;
  bool allBroken = false;
  int awaitedAnswers = 0;  // how many eggs have been touched whose prizes are still to come

 public:
  ActSubType_20() {
    ui.eggList.onDraw([this](Egg& row, const Goods& egg, size_t i) { draw(row, egg, i64(i) + 1); });
    ui.bestAwardList.onDraw(
        [](Best& row, const Goods& prize) { addGloabItemToNode(row.icon, itemOf(prize), {.bgPath = "common_item_high_bg_8.png"}); });
    ui.btnReset->clicked = [this] {
      constexpr i64 noEgg = 0;
      request(ui.btnReset, noEgg, {.index = newEggs});
    };
  }

 private:
  void show(const LuckyEggs& now) override {
    if (smashing || awaitedAnswers) return;  // an egg is just being smashed: smash() calls this again
    ui.eggList.show(now.eggs);
    ui.bestAwardList.show(getAct().table<Goods>("best_award_conf"));
    ui.releaseStr->setText(text("我的砸蛋次数:%s", setTextColorExp(text("%s次", now.smashes), now.smashes > 0)));
    const i64 broken = now.broken();
    if (allBroken && !broken) the<TipController>().showTip("金蛋重置成功");
    allBroken = broken == now.size;
    ui.btnReset->setEnabled(allBroken);
    ui.btnReset->flash(allBroken);
  }
  void draw(Egg& row, const Goods& egg, i64 place) {
    const bool broken = LuckyEggs::isBroken(egg);
    row.eggItem->setPictureName(broken ? "atw_pic_2.png" : "atw_pic_1.png");
    row.itemParent->setVisible(broken);
    if (broken) addGloabItemToNode(row.itemParent, itemOf(egg));
    const auto next = std::ranges::find_if_not(shown().eggs, LuckyEggs::isBroken);
    row.self->flash(shown().smashes > 0 && place == next - shown().eggs.begin() + 1);  // only the first whole egg flashes
    row.self->clicked = broken ? std::function<void()>() : [this, &row, place] { smash(row, place); };
  }
  /// Breaks an egg. Its prize appears after the answer, but not before the shell has fallen. If the player goes on to other eggs meanwhile,
  /// this doesn't put off the prizes of the first ones.
  void smash(Egg& row, i64 place) {
    constexpr int smashEffect = 78974;
    if (LuckyEggs::isBroken(nth(LuckyEggs(getAct()).eggs, place))) return;  // its prize is about to appear
    if (!shown().smashes) return offerRecharge("砸蛋次数不足，是否前往充值？");
    row.eggItem->setPictureName("atw_pic_2.png");
    row.egg_effect->effect(smashEffect);
    constexpr double secondsToBreak = 0.7;
    if (!smashing) smashing = after(secondsToBreak, [this] { show(shown()); });
    the<Gains>().waitFor(secondsToBreak);
    ++awaitedAnswers;
    request(row.self, place, {}, [this] {
      --awaitedAnswers;
      show(LuckyEggs(getAct()));  // shown() may not contain the answer yet
    });
  }
};
const ActView<ActSubType_20> page;
}  // namespace
