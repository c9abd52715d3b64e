/*
 * Sells fortune sticks by one or five and shows what they brought. A press checks the tokens,
 * sends the number of sticks and rests the buttons; the answer arrives as SticksDrawn, which
 * refreshes the log and opens the award window. That window is a view of its own, which gets the
 * prizes through Open::FestivalType14_award and reveals them one by one with a timer.
 */
#include "core/ui/format.h"
#include "core/ui/sample.h"
#include "qngame/events/Festival/FestivalController.h"
#include "qngame/events/Festival/pages/Draws/DrawParts.h"
#include "qngame/events/Festival/pages/Draws/Draws.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemData.h"

namespace {
DrawLog getOwnPrizes() { return the<FestivalController>().getMyRrecord14(); }

/// The page 祈福灵签.
class FestivalType14 : public ActPage<FortuneSticks> {
  struct {
    W parts, lab_req1, lab_req2, btnGo1, btnGo11, btnGo2, btnGo12;
  } ui = bound();
  DrawParts parts{
      *ui.parts,
      {.type = RECORD_TYPE_FESTIVAL_1, .maxLines = 21, .showsCounts = true, .secondTab = "我的记录", .ofSecondTab = getOwnPrizes}};

 public:
  FestivalType14() {
    listen<&FestivalType14::onDrawn>();
    for (W button : {ui.btnGo1, ui.btnGo11}) onClick<&FestivalType14::draw>(button, FortuneSticks::one);
    for (W button : {ui.btnGo2, ui.btnGo12}) onClick<&FestivalType14::draw>(button, FortuneSticks::five);
  }
  void onShow() override { parts.onShow(); }

 private:
  void show(const FortuneSticks& now) override {
    parts.show(getAct());
    // Each stick is priced by its own number. With 3 sticks drawn, five more are numbers 4 to 8;
    // if a stick costs 1 up to number 5 and 2 after that, the sum is 2 * 1 + 3 * 2 = 8.
    showPrice(ui.lab_req1, ui.btnGo1, now.priceOf(now.one));
    showPrice(ui.lab_req2, ui.btnGo2, now.priceOf(now.five));
  }
  void showPrice(W label, W button, i64 price) {
    const bool enough = shown().owned >= price;
    label->setText(text("<font align=center><img src ='%s'  valign = center color='#ffffff' width=26 height=26></img>%s</font>",
                        getItemIcon(shown().item), setTextColorExp(text("%s/%s", shown().owned, price), enough)));
    button->flash(enough);
  }
  void draw(i64 times) {
    if (!getAct().festival) return;  // no festival with this page is on, so there is nothing to draw
    if (shown().owned < shown().priceOf(times)) return refuse(shown().item);
    // The number of sticks doubles as the operation, so it has to be one that the server answers:
    // 1 or 5.
    send<c2s::exec_festival_event>(getAct().festival, getAct().index, times);
    restUntilAnswer({ui.btnGo1, ui.btnGo11, ui.btnGo2, ui.btnGo12});
  }
  void onDrawn(const Event::SticksDrawn& e) {
    parts.showLog();
    // The log is refreshed even if the page is hidden, but no window pops up then.
    if (isShow()) open(Open::FestivalType14_award{e.awards});
  }
};
const ActView<FestivalType14> page;

/// Shows the prizes of the drawn sticks, which come down one after the other.
class FestivalType14_award : public BaseView {
  struct {
    std::array<W, 5> aitem, aeffect;
  } ui = bound();
  Timer revealing;

 public:
  void updateView(const Open::FestivalType14_award& how) {
    // Hides all five slots, as a draw may fill fewer of them than the one before.
    for (auto& slots : {ui.aitem, ui.aeffect})
      for (W slot : slots) slot->setVisible(false);
    const size_t count = std::min(how.awards.size(), ui.aitem.size());
    for (size_t i = 0; i < count; ++i) addGloabItemToNode(ui.aitem[i], how.awards[i]);
    reveal(0, count);
  }

 private:
  // Shows slot i and calls itself for the next one after the pause, until count is reached. An
  // empty draw stops at once.
  void reveal(size_t i, size_t count) {
    constexpr double pause = 0.1;
    constexpr float middle = 582, apart = 150, drop = 10, large = 4;
    constexpr int burst = 79488;
    if (i >= count) return;
    const W item = ui.aitem[i];
    const W light = ui.aeffect[i];
    // Centres the row on middle: two prizes stand at 507 and 657, five from 282 to 882.
    const float x = middle - float(count - 1) * apart / 2 + float(i) * apart;
    // The height comes from the light, because the item's own height changes during its fall.
    const float y = light->y;
    for (W slot : {item, light}) slot->setVisible(true);
    light->setPosition(x, y);
    item->setPosition(x, y - drop);
    item->scale = large;
    item->opacity = 0;
    item->stopAllActions();
    item->runAction(Action::sequence({Action::together({Action::moveTo(pause, x, y), Action::fadeIn(pause), Action::scaleTo(pause, 1)}),
                                      Action::call([light] { addEffect(light, burst, {.once = true}); })}));
    revealing = after(pause, [this, i, count] { reveal(i + 1, count); });
  }
};
const View<FestivalType14_award> award{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::FestivalType14_award{{{.item_type = 60021031, .item_num = 5}, {.item_type = 60035001, .item_num = 1}}}};
}  // namespace
