/*
 * Shows the puzzle being lit, its prizes and what the next part costs. One button serves both for
 * lighting a part and for taking the big prize. A result from the server first puts a frame on its
 * part, and holds back the redraw until the timer has run out; then the page is drawn again and
 * the winnings are shown.
 */
#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "qngame/ActManager/ActPage.h"
#include "qngame/ActManager/DrawPrize.h"
#include "qngame/ActManager/messages.h"
#include "qngame/ActManager/pages/Jigsaw/Jigsaw.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
class ActSubType_95 : public ActPage<Jigsaw> {
  struct {
    std::array<W, 8> part;
    W itemBig, doneMark, cost, btnDo, btnGet;
    AwardList awards;
  } ui = bound();
  Timer choosing;

 public:
  ActSubType_95() {
    listen<&ActSubType_95::onResult>();
    onClick<&ActSubType_95::go>(ui.btnDo);
    ui.btnGet->clicked = [this] {
      the<TipController>().showTipJumpView({.parent = ui.btnGet, .id = getAct()["jump_id"].number(), .offx = 400});
    };
  }

 private:
  void show(const Jigsaw& now) override {
    // The new model may come in while the frame is still up. Drawing it now would give away the
    // part too early; onResult draws it when the wait is over.
    if (choosing) return;
    addGloabItemToNode(ui.itemBig, itemsOf({&now.conf().items, 1}).front());
    ui.doneMark->setVisible(now.done);
    ui.awards.show(itemsOf(now.conf().items2));
    for (i64 n = 1; n <= now.parts; ++n) {
      W part = ui.part[size_t(n - 1)];
      // After the last puzzle the count may run past the list, and the last picture stays: with
      // three puzzles, a current of 4 still shows the third.
      part->setPictureName(
          text("ui/jpg/open_server_act/ptdl_%s_%s_%s.png", getAct().id, std::min(now.current, std::ssize(*now.puzzles)), n));
      // Part n has bit n, and bit 0 isn't used: a lit of 6 leaves parts 1 and 2 in colour. When
      // everything is done no part is grey, whatever the bits say.
      part->grey = !now.done && !(now.lit >> n & 1);
    }
    const Goods& cost = now.conf().cost_items;
    ui.cost->setText(text("<font align='center'>消耗%s：%s</font>", getItemName(cost.itemtype),
                          setTextColorExp(text("%s/%s", now.owned, cost.num), now.owned >= cost.num)));
    ui.btnDo->setText(now.isWhole() ? "领取大奖" : "点亮拼图");
    ui.btnDo->setEnabled(true);
    ui.btnDo->flash(now.isRed(getAct()));
  }
  void go() {
    const Goods& cost = shown().conf().cost_items;
    // A whole puzzle costs nothing more, so the price is asked for only while parts are missing.
    if (!shown().isWhole() && shown().owned < cost.num) return refuse(cost.itemtype);
    if (shown().done) return refuse("您已完成所有拼图");
    request(ui.btnDo, shown().isWhole() ? 0 : 1);
  }
  /// A frame wanders over the parts and stays on the one that is lit.
  void onResult(const Event::PuzzleResult& e) {
    if (!takesResult()) return;
    constexpr double wanders = 1.2;
    if (e.part >= 1 && e.part <= Jigsaw::parts) addSelect(ui.part[size_t(e.part - 1)]);
    // A result without a part, e.part 0, waits just a moment and has no frame, but takes the same
    // way to the end.
    choosing = after(e.part ? wanders : 0.01, [this, e] {
      // Has to come before show, which returns at once while the timer is running.
      choosing.stop();
      if (e.part >= 1 && e.part <= Jigsaw::parts) removeSelect(ui.part[size_t(e.part - 1)]);
      show(shown());
      showWon(e);
    });
  }
};
// The same page serves a second act, under the name given here.
const ActView<ActSubType_95> hall, festival{{.name = "FestivalType06"}};
}  // namespace
