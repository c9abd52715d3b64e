/*
 * Shows the goods of a flash sale and, above them, the next extra prize for what the player has
 * spent. Both are deals: showDeal ties a button to its deal, and the claim within it decides
 * whether the prize is ready, taken or still to be earned. A new state passes through show, which
 * sorts the slots and has them drawn one by one.
 */
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/FlashSale/FlashSale.h"

namespace {
/// The page 限时秒杀.
class ActSubType_125 : public ActPage<FlashSale> {
  using Slot = FlashSale::Slot;
  struct Line {
    W itemBG, sale_txt, goldpic_1, goldpic_2, btn_lq;
  };
  struct {
    W extra, lq_icon, lq_text, flag, btnGet;
    RowList<Line, Slot> list;
  } ui = bound();

 public:
  ActSubType_125() {
    ui.list.onDraw([this](Line& line, const Slot& slot) { draw(line, slot); });
  }

 private:
  void show(const FlashSale& now) override {
    auto slots = now.slots;
    // Slots that can be bought come first, and the others keep their order behind them. The
    // sorting needs a copy, since the state itself is constant and its order is that of the
    // places.
    std::ranges::stable_partition(slots, isReady);
    showInPlace(ui.list, std::move(slots), &Slot::operation);
    // The table may have no extra prizes; extra is then null and must not be read.
    ui.extra->setVisible(bool(now.extra));
    if (now.extra) showExtra(now);
  }
  void showExtra(const FlashSale& now) {
    addGloabItemToNode(ui.lq_icon, nth(itemsOf(now.extraDeal.goods), 1));
    ui.lq_icon->redDot = isReady(now.extraDeal);
    ui.flag->setVisible(now.extraDeal.claim == Claim::Taken);
    ui.btnGet->setVisible(isReady(now.extraDeal));
    showDeal(ui.btnGet, now.extraDeal);
    ui.lq_text->setText(stateOfExtra(now));
  }
  static std::string stateOfExtra(const FlashSale& now) {
    if (isReady(now.extraDeal)) return "可领取";
    if (now.extraDeal.claim == Claim::Taken) return "奖励已领完";
    // Reached only while the prize is neither ready nor taken, so the difference is what is still
    // missing: 300 spent of 500 leaves 200.
    return text("秒杀再消费%s钻石可领取", Color::getGreenTxt(text("%s", now.extra->req_cost_diamond - now.spent)));
  }
  void draw(Line& line, const Slot& slot) {
    addGloabItemToNode(line.itemBG, nth(itemsOf(slot.goods), 1));
    const auto [whole, tenths] = getDiscountTab(double(slot.conf->req_diamond), double(slot.conf->price));
    line.sale_txt->setText(text("%s.%s折", whole, tenths));
    line.goldpic_1->setText(text("%s", slot.conf->price));
    line.goldpic_2->setText(text("%s", slot.conf->req_diamond));
    // A slot knows its price but not the player's diamonds, so these are read from the state on
    // show.
    const bool rich = shown().diamonds >= slot.conf->req_diamond;
    setTextColor(line.goldpic_2, rich);
    showDeal(line.btn_lq, slot, {"秒 杀", "", "已购买"});
    // The same test makes the act red in isRed, so a slot that causes the red mark also flashes
    // here.
    line.btn_lq->flash(isTempting(myself(), slot));
  }
};
const ActView<ActSubType_125> page;
}  // namespace
