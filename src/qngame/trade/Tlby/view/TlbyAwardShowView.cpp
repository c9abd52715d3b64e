#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PrizeFlight.h"
#include "qngame/trade/Tlby/TlbyController.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

namespace {
/// Opens a chest from which the prizes of a draw fly out. A rare prize is shown alone until the player touches it.
class TlbyAwardShowView : public BaseView {
  struct Spotlight {
    W self, itemBase;
  };
  struct {
    W normal, chest, img_MB2, btnOne, btnTen, one, ten, timesCount, spGetDes, posImg;
    std::array<W, 21> slot_;  // the last one is for a prize that comes alone
    Spotlight img_MB;
    FindList msg;
  } ui = bound();
  PrizeFlight flight{ui.chest, ui.posImg, ui.slot_, {.middle = 20, .landsFirst = true}};
  bool isfirst = true;  // whether the chest is still closed; after another draw it stays open

 public:
  TlbyAwardShowView() {
    using Me = TlbyAwardShowView;
    listen<&Me::onDrawn, &Me::onExtra, &Me::onFacts>();
    onClick<&Me::resume>(ui.img_MB.self);
    onClick<&Me::leave>(ui.img_MB2);
    onClick<&Me::drawPrizes>(ui.btnOne, i64(1));
    onClick<&Me::drawPrizes>(ui.btnTen, TlbyConst::drawsAtOnce);
    flight.onEnd = [this] { showFinds(); };
    flight.onRare = [this](const Item& item) {
      // A touch on the item goes to the panel behind it, which lets the other prizes fly on.
      addGloabItemToNode(ui.img_MB.itemBase, item, {.noEnable = true});
      showRare(true);
    };
  }
  void updateView(const Open::TlbyAwardShowView& how) {
    const auto items = asListed(how.result.itemtypes, how.result.nums);
    std::vector<PrizeFlight::Prize> won;
    for (size_t i = 0; i < items.size(); ++i) won.push_back({items[i], valueAt(how.result.super, i) == 1});
    showRare(false);
    showFinds();  // the earlier finds; the new ones are added when they have flown out
    ui.msg->setVisible(!ui.msg.data().empty());
    showCosts();
    constexpr double opening = 0.5;
    const bool isChestClosed = std::exchange(isfirst, false);
    if (isChestClosed)
      flight.start(std::move(won), opening);
    else
      flight.showAll(std::move(won));
  }

 private:
  void showFinds() {
    ui.msg.show(ownFinds());
    ui.msg->setVisible(true);
  }
  void showRare(bool isShown) {
    ui.img_MB.self->setVisible(isShown);
    ui.normal->setVisible(!isShown);
  }
  void resume() {
    showRare(false);
    flight.resume();
  }
  void leave() {
    if (flight.hasLanded()) close();
  }
  void drawPrizes(i64 times) {
    const bool isHuntOpen = the<ViewManager>().getOpenedUI("TlbyMibaoView");  // the page below may have been closed meanwhile
    if (!isHuntOpen) return close();
    for (W button : {ui.btnOne, ui.btnTen}) button->rest(1);  // a double click counts once, also if a question comes before the draw
    requestDraws(this, times, [this] { restWhileDrawing({ui.btnOne, ui.btnTen}); });
  }

  void onFacts(const Event::FactsChange&) { showCosts(); }
  void showCosts() {
    ui.one->setText(priceLabel(1));
    ui.ten->setText(priceLabel(TlbyConst::drawsAtOnce));
    ui.timesCount->setText(certainLabel());
  }
  void onDrawn(const Event::HuntDrawn&) {
    if (flight.hasEnded()) showFinds();  // otherwise the end of the flight shows them
    ui.spGetDes->setText("");            // what a festival had added to the draw before
  }
  void onExtra(const Event::HuntExtra& e) {
    ui.spGetDes->setText(text("<font align=center>本次寻宝额外获得:%s*%s</font>", getItemName(e.item.item_type), e.item.item_num));
  }
};
const View<TlbyAwardShowView> view{{.order = UI_ORDER_TIP, .style = Style::Modal}};
}  // namespace
