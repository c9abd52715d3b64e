/*
 * Shows what a draw has won. At first the chest opens, and flyNext sends the things to their slots
 * one by one on a timer. A special one sets no timer, so the chain rests until resume is called by
 * a touch. Later results in the same window skip the chest and fly all at once. The first landing
 * sets isCanClick, which allows the window to be closed.
 */
#include "base/geometry.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/Tlby/TlbyController.h"
#include "qngame/Tlby/view/huntDraw.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

namespace {
/// A chest opens and what was won flies out; what is special waits for a touch.
class TlbyAwardShowView : public BaseView {
  struct Spotlight {
    W self, itemBase;
  };
  struct {
    W chest, img_MB2, btnOne, btnTen, one, ten, timesCount, spGetDes, posImg;
    std::array<W, 20> slot_;
    Spotlight img_MB;
    FindList msg;
  } ui = bound();
  struct Won {
    Item item;
    bool isSuper;
  };
  std::vector<Won> won;
  std::array<MapPoint, 20> homes;  // of the slots
  size_t flyIndex = 0;
  bool isfirst = true, isCanClick = false;
  Timer flight;
  static constexpr double opens = 0.5, flies = 0.18, pause = 0.05;

 public:
  TlbyAwardShowView() {
    using Me = TlbyAwardShowView;
    listen<&Me::onDrawn, &Me::onExtra, &Me::onFacts>();
    onClick<&Me::resume>(ui.img_MB.self);
    onClick<&Me::leave>(ui.img_MB2);
    onClick<&Me::draw>(ui.btnOne, i64(1));
    onClick<&Me::draw>(ui.btnTen, i64(20));
    // Kept before anything flies, because fly() moves the slots to the chest and needs the way
    // back.
    for (size_t i = 0; i < homes.size(); ++i) homes[i] = {ui.slot_[i]->x, ui.slot_[i]->y};
  }
  void updateView(const Open::TlbyAwardShowView& how) {
    const auto items = itemsOf(how.result.itemtypes, how.result.nums);
    won.clear();
    for (size_t i = 0; i < std::min(items.size(), ui.slot_.size()); ++i) won.push_back({items[i], valueAt(how.result.super, i) == 1});
    // Has to be read before flyIndex is reset: a result that comes while the first things are
    // still in the air is no longer the first.
    isfirst = !isCanClick && !flyIndex;
    flyIndex = 0;
    for (auto& slot : ui.slot_) slot->setVisible(false);
    ui.img_MB.self->setVisible(false);
    ui.chest->setVisible(isfirst);
    ui.chest->setPictureName("ui/jpg/tlby/tlby_box_n.png");
    // Fills the labels now instead of at the next change of facts.
    onFacts({});
    if (isfirst)
      flight = after(opens, [this] {
        ui.chest->setPictureName("ui/jpg/tlby/tlby_box_s.png");
        flyNext();
      });
    else
      while (flyIndex < won.size()) fly();
  }

 private:
  /// From the chest to its slot. A single thing lands in the middle.
  void fly() {
    const auto& now = won[flyIndex];
    const size_t place = won.size() == 1 ? 9 : flyIndex;
    const W slot = ui.slot_[place];
    ++flyIndex;
    addGloabItemToNode(slot, now.item, {.showName = true});
    slot->setVisible(true);
    // A slot may still be moving from the draw before, and that move would pull it away from its
    // new start.
    slot->stopAllActions();
    slot->setPosition(ui.posImg->x, ui.posImg->y);
    slot->runAction(
        Action::sequence({Action::moveTo(flies, homes[place].x, homes[place].y), Action::call(guard([this] { isCanClick = true; }))}));
    if (now.isSuper) show(now.item);
  }
  void flyNext() {
    if (flyIndex >= won.size()) return ui.chest->setVisible(false);
    // Read before fly(), which moves flyIndex on to the next thing.
    const bool waits = won[flyIndex].isSuper;
    fly();
    // The next one leaves 0.23 after this one, when this one has landed.
    if (!waits) flight = after(flies + pause, [this] { flyNext(); });
  }
  void show(const Item& item) {
    addGloabItemToNode(ui.img_MB.itemBase, item);
    ui.img_MB.self->setVisible(true);
  }
  void resume() {
    ui.img_MB.self->setVisible(false);
    // In later results everything has flown already, so the touch just hides the spotlight.
    if (isfirst) flyNext();
  }
  void leave() {
    // Without winnings nothing ever lands, and isCanClick alone would keep the window open for
    // good.
    if (isCanClick || won.empty()) close();
  }
  void draw(i64 draws) {
    // Without the hunt page the buttons draw nothing and close this window.
    if (!the<ViewManager>().getOpenedUI("TlbyMibaoView")) return close();
    for (W button : {ui.btnOne, ui.btnTen}) button->rest(1);
    drawHunt(draws);
  }

  void onFacts(const Event::FactsChange&) {
    ui.one->setText(drawLabel(1));
    ui.ten->setText(drawLabel(20));
    ui.timesCount->setText(certainLabel());
  }
  void onDrawn(const Event::HuntDrawn&) {
    ui.msg.show(ownFinds());
    // Removes the extra of the draw before, so a HuntExtra must come after its HuntDrawn to stay
    // visible.
    ui.spGetDes->setText("");
  }
  void onExtra(const Event::HuntExtra& e) {
    ui.spGetDes->setText(text("<font align=center>本次寻宝额外获得:%s*%s</font>", getItemName(e.item.item_type), e.item.item_num));
  }
};
const View<TlbyAwardShowView> view{{.order = UI_ORDER_TIP, .style = Style::Modal}};
}  // namespace
