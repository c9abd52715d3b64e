/*
 * Shows a shop whose goods are gathered in a cart and bought together, the cheaper the fuller the
 * cart is. The page is drawn from a CrazyShopping, which holds the slots, sums and permissions
 * worked out from the act. Presses only send requests: the cart and the prices change when show
 * gets a new state. The time text counts down to the next goods, or to the act's end if that comes
 * first.
 */
#include "core/data/time.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/CrazyShopping/CrazyShopping.h"
#include "qngame/shared/item/ItemData.h"

namespace {
constexpr std::string_view diamond = "<img src ='common_diamond.png' valign = center align = left color='#ffffff'></img>";
/// The page 疯狂购物.
class ActSubType_25 : public ActPage<CrazyShopping> {
  using Slot = CrazyShopping::Slot;
  struct Line {
    W item, item_name, price, btn, bought;
  };
  struct {
    RowList<Line, Slot> list;
    AwardList cart;
    W discount, oldPrice, line, price, refreshes, btnBuy, btn_flash;
  } ui = bound();

 public:
  ActSubType_25() {
    ui.list.onDraw([this](Line& line, const Slot& slot, size_t i) {
      const Item item = nth(itemsOf(slot.goods), 1);
      addGloabItemToNode(line.item, item);
      line.item_name->setText(getItemNameTxt(item.item_type));
      line.price->setText(text("价格：%s%s", diamond, Color::getColorTxt("#00bd16", text("%s", slot.price))));
      line.btn->setVisible(!slot.bought);
      line.bought->setVisible(slot.bought);
      line.btn->setText(slot.inCart ? "取消加入" : "加入购物车");
      // The place sent to the server counts from 1, while i counts from 0. The handler keeps the
      // values of this drawing, so a row has to be drawn again after its slot changes, or the next
      // press would repeat the last request instead of undoing it.
      line.btn->clicked = [this, btn = line.btn, place = i64(i) + 1, putsIn = !slot.inCart] { putInOrTakeOut(btn, place, putsIn); };
    });
    ui.line->background = Color::parseStr("#ff0000");
    onClick<&ActSubType_25::buy>(ui.btnBuy);
    onClick<&ActSubType_25::refreshGoods>(ui.btn_flash);
  }

 private:
  void show(const CrazyShopping& now) override {
    ui.list.show(now.slots);
    std::vector<Item> cart;
    for (auto& slot : now.slots)
      if (slot.inCart) cart.push_back(nth(itemsOf(slot.goods), 1));
    constexpr size_t places = 6;
    ui.cart.show(std::move(cart), {}, places);
    // The percentage is written in tenths: 95 gives 9 and 5, thus 9.5折, and 90 gives 9.0折. At 100
    // the text is cleared, which also removes the discount of an earlier cart.
    ui.discount->setText(now.percent < 100 ? text("%s.%s折", now.percent / 10, now.percent % 10) : "");
    ui.oldPrice->setText(text("原价：%s%s", diamond, now.sum));
    // The line through the old price is as wide as its text, so it can be measured only after the
    // text is set.
    ui.line->width = ui.oldPrice->getTextBlock().width;
    ui.price->setText(text("现价：%s%s", diamond, setTextColorExp(text("%s", now.price), now.diamonds >= now.price)));
    ui.refreshes->setText(text("剩余刷新次数:%s", now.refreshes));
    ui.btnBuy->grey = !now.canBuy().why.empty();  // not grey if only diamonds are lacking: a press then shows where to get some
    ui.btn_flash->grey = !now.canRefresh();
    for (W part : {ui.btn_flash, ui.refreshes}) part->setVisible(newGoodsOfShop.isIn(getAct()));
  }
  std::string getTimeText() const override {
    const double next = timeOfNextGoods();
    if (next >= getAct().end) return getAct().getTimeText();  // no new goods come before the shop closes
    return "商品更新：" + Color::getGreenTxt(Time::getHMSByTime(next - Time::now()));
  }
  /// When the shop gets new goods.
  double timeOfNextGoods() const {
    // Returns the first moment that isn't past. This is the nearest one only as long as the list
    // runs from early to late.
    for (auto& moment : CrazyShopping::renewalsOf(getAct()))
      if (const double at = Time::getTimeStampByStr(moment.text()); at >= Time::now()) return at;
    // All of today's moments are past, so the first one of tomorrow counts: with a flushTime of
    // 100000, at 11:00 the next goods are 23 hours away.
    return Time::getTimeStampByStr(getAct()["flushTime"][1].text()) + Time::day;
  }
  void putInOrTakeOut(W button, i64 place, bool putsIn) { request(button, place, {.index = cartOfShop, .text = putsIn ? "1" : "0"}); }
  void buy() {
    constexpr i64 buyCart = 0;  // an operation
    request(ui.btnBuy, shown().canBuy(), buyCart);
  }
  void refreshGoods() {
    constexpr i64 noOperation = 0;  // the server only needs the number
    request(ui.btn_flash, shown().canRefresh(), noOperation, {.index = newGoodsOfShop});
  }
};
const ActView<ActSubType_25> page;
}  // namespace
