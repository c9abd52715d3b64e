#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/contests/YaBiao/YaBiaoController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/world/CarAI/CarAIController.h"

namespace {
/// The carts that the player can take, or the cart that is under way.
class yabiaoBaseView : public BaseView {
  struct Cart {
    W look, name, cost, btnEnter;
    AwardList awards;
  };
  struct {
    RowList<Cart, const CarriageData*> carts;
  } ui = bound();

 public:
  yabiaoBaseView() {
    listen<&yabiaoBaseView::onFacts>();
    ui.carts.onDraw([this](Cart& row, const CarriageData* cart) { draw(row, *cart); });
  }
  void updateView() {
    const Escort now(myself());
    std::vector<const CarriageData*> carts;
    for (auto& cart : table<CarriageData>().all())
      if (!now.cart || now.cart->level == cart.level) carts.push_back(&cart);
    ui.carts.show(std::move(carts));
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void draw(Cart& row, const CarriageData& cart) {
    const Escort now(myself());
    row.name->setText(std::string(cart.name));
    row.look->setPictureName(text("escort_%s.png", cart.name));
    row.awards.show(now.prizeOf(cart));
    row.cost->setVisible(!now.cart);
    row.cost->setText(text("消耗次数：%s", setTextColorExp(text("%s/%s", cart.consume, now.left), cart.consume <= now.left)));
    row.btnEnter->setText(!now.cart ? "开始押镖" : the<CarAIController>().isAutoRuteNow() ? "停止护送" : "自动护送");
    row.btnEnter->clicked = guard([this, level = cart.level] { press(level); });
  }
  void press(i64 level) {
    const Escort now(myself());
    if (!now.cart) {
      the<YaBiaoController>().start(level);
      if (!now.canTake(level)) return;
    } else if (the<CarAIController>().isAutoRuteNow()) {
      the<CarAIController>().stopAutoRoute();
    } else {
      the<YaBiaoController>().goOn();
    }
    if (!the<CarAIController>().checkCarInRange()) closeOnArrival();  // closes the windows behind this one
    close();
  }
};
const View<yabiaoBaseView> carts;
}  // namespace
