#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/contests/YaBiao/YaBiaoController.h"
#include "qngame/shared/item/EquipController.h"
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
    row.awards.show(asWorn(now.prizeOf(cart)));
    row.cost->setVisible(!now.cart);
    row.cost->setText(text("消耗次数：%s", setTextColorExp(text("%s/%s", cart.consume, now.left), cart.consume <= now.left)));
    row.btnEnter->setText(now.cart ? "自动护送" : "开始押镖");
    if (now.cart && the<CarAIController>().isAutoRuteNow()) row.btnEnter->setText("停止护送");
    row.btnEnter->clicked = [this, grade = cart.level] { press(grade); };
  }
  /// Takes a cart if none is under way. Otherwise stops the cart that moves by itself, or lets it go on.
  void press(i64 grade) {
    const Escort now(myself());
    if (!now.cart && !now.canTake(grade)) return the<YaBiaoController>().start(grade);  // only shows why the cart can't be taken
    if (!now.cart) {
      the<YaBiaoController>().start(grade);
    } else if (the<CarAIController>().isAutoRuteNow()) {
      the<CarAIController>().stopAutoRoute();
    } else {
      the<YaBiaoController>().goOn();
    }
    // The player may have to travel to the cart first. On arrival, the windows behind this one close, too.
    if (!the<CarAIController>().checkCarInRange()) closeOnArrival();
    close();
  }
};
const View<yabiaoBaseView> carts;
}  // namespace
