/*
 * Shows the slots with their discounts, the luck and the countdown to the next goods. show()
 * redraws the page from a new MysteryShop, tick() renews only the countdown, and draw() fills a
 * single line. The same class serves the activity hall and the festival, which differ only in the
 * name given to the view.
 */
#include "qngame/events/ActManager/pages/MysteryShop/MysteryShop.h"

#include "core/data/time.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/shared/item/ItemData.h"

namespace {
/// The page 神秘商店.
class ActSubType_94 : public ActPage<MysteryShop> {
  using Slot = MysteryShop::Slot;
  struct Line {
    W itemBG, item_name, sale_txt, goldpic_1, goldpic_2, btn_lq;
  };
  struct {
    RowList<Line, Slot> stage_list;
    W refresh_time, pro, luck, refreshTimes, btnRefresh;
  } ui = bound();

 public:
  ActSubType_94() {
    ui.stage_list.onDraw([this](Line& line, const Slot& slot) { draw(line, slot); });
    onClick<&ActSubType_94::refreshGoods>(ui.btnRefresh);
    if (auto* rules = root().find("my_act_des")) rules->setAlign(Align::Center);
  }

 private:
  void show(const MysteryShop& now) override {
    const bool hasGoods = !now.slots.front().goods.empty();  // the server fills all slots at once
    ui.stage_list.show(hasGoods ? now.slots : std::vector<Slot>());
    ui.pro->setProgress(double(std::min(now.luck, now.enoughLuck)), double(now.enoughLuck));
    ui.luck->setText(text("%s/%s", now.luck, now.enoughLuck));
    ui.refreshTimes->setText(
        text("<font align=center>剩余刷新次数:%s</font>", setTextColorExp(text("%s", now.refreshesLeft), now.refreshesLeft > 0)));
    ui.btnRefresh->setText(text("%s钻石刷新", now.refreshPrice));
    // Only a lack of refreshes greys the button. A lack of diamonds is found at the click, when
    // refreshGoods() passes on the result of canRefresh().
    ui.btnRefresh->grey = !now.refreshesLeft;
  }
  void tick() override {
    const double next = shown().nextRefresh;
    // The countdown is hidden while no moment is stored, and also when the page ends before the
    // goods would be replaced.
    const bool comes = next > 0 && next < getAct().end;
    ui.refresh_time->setText(
        comes ? text("<font align=center>刷新商品时间:<font color=#00ff00>%s</font></font>", Time::getRemainTime7(next)) : "");
  }
  void draw(Line& line, const Slot& slot) {
    const bool lucky = isReady(slot) && shown().luck >= MysteryShop::enoughLuck;
    showDeal(line.btn_lq, slot, {lucky ? "10倍暴击" : "立即购买", "", "已购买"});
    line.btn_lq->flash(lucky);
    // This comes after the button has been drawn, because the lines below need an item, and nth()
    // would find none in an empty slot.
    if (slot.goods.empty()) return;
    const Item item = nth(itemsOf(slot.goods), 1);
    addGloabItemToNode(line.itemBG, item);
    line.item_name->setText(getItemNameTxt(item.item_type));
    // The discount is given in tenths of the full price: 75 percent becomes 7.5折, and 50 percent
    // becomes 5.0折.
    line.sale_txt->setText(text("%s.%s折", slot.percent / 10, slot.percent % 10));
    line.goldpic_1->setText(text("%s", slot.fullPrice));
    line.goldpic_2->setText(text("%s", slot.price));
    setTextColor(line.goldpic_2, shown().diamonds >= slot.price);
  }
  void refreshGoods() { request(ui.btnRefresh, shown().canRefresh(), MysteryShop::refreshGoods); }
};
const ActView<ActSubType_94> hall, festival{{.name = "FestivalType04"}};
}  // namespace
