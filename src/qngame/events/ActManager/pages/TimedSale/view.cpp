/*
 * Shows the wares that the slots of the sale offer now, and sends purchases. show() sorts a copy
 * of the wares and gives it to the list, which has draw() fill each cell. There, showDeal() sets
 * up the button first and the lines after it adjust the result, so their order matters.
 */
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TimedSale/TimedSale.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"
#include "qngame/shared/item/FittingAwards.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 限时特卖.
class ActSubType_52 : public ActPage<TimedSale> {
  using Ware = TimedSale::Ware;
  struct Cell {
    W name, sale_txt, old, left, btn;
    FittingAwards items;
  };
  struct {
    RowList<Cell, Ware> list;
  } ui = bound();

 public:
  ActSubType_52() {
    ui.list.onDraw([this](Cell& cell, const Ware& ware) { draw(cell, ware); });
  }

 private:
  void draw(Cell& cell, const Ware& ware) {
    const auto& tier = *ware.tier;
    cell.name->setText(tier.name);
    constexpr size_t sideBySide = 2;
    cell.items.show(itemsOf(ware.goods), {.bgPath = ""}, sideBySide);
    cell.sale_txt->setText(discountOf(tier));
    cell.old->setText(text("原价%s", tier.old_req_diamond));
    cell.left->setText(text("<font align=center>%s</font>", limitOf(ware)));
    const std::string price = text("%s%s", coinOf(Diamond), tier.req_diamond);
    const i64 toSponsorship = tier.zanzu_jump_id.value_or(0);  // for wares that only sponsors can buy
    showDeal(cell.btn, ware, {price, price, "已售完"}, [toSponsorship] { TransportUtil::jump(toSponsorship); });
    cell.btn->grey = false;
    if (ware.claim == Claim::Locked) showWay(cell.btn, toSponsorship);
    cell.btn->flash(isTempting(myself(), ware));
    if (!isReady(ware)) return;
    // The button doesn't send the request that showDeal() has given it, since this sale has a message of its own.
    const bool isAffordable = shown().diamonds >= tier.req_diamond;
    // The handler runs after draw() has returned, so it keeps copies instead of references to the
    // cell and the ware.
    cell.btn->clicked = [button = cell.btn, isAffordable, n = ware.operation] {
      if (!isAffordable) return refuse(Diamond);
      ::request<c2s::buy_limited_time_sale_item>(button, n);
    };
  }
  static std::string discountOf(const TimedSale::Tier& tier) {
    // An old price of 0 is passed as 1, so that it can't become a divisor.
    auto [whole, tenths] = getDiscountTab(double(tier.req_diamond), double(std::max<i64>(1, tier.old_req_diamond)));
    if (whole + tenths == "00") tenths = "1";  // a price of 0.0 tenths would look free
    return text("%s.%s折", whole, tenths);
  }
  /// How many the player can still buy, or the sponsorship that the player lacks.
  static std::string limitOf(const Ware& ware) {
    if (ware.entitled)
      return text("限购：%s", setTextColorExp(text("%s/%s", ware.left, ware.tier->limit_buy), ware.left > 0, "#00bd16", "#ff0000"));
    // wareOf() clears entitled only for a tier with a nonzero zanzu_type, so the optional holds a
    // value here.
    const i64 yuan = the<ShaChengZhaoLingController>().getSCZLRmbReq(*ware.tier->zanzu_type);
    return text("需求：%s", Color::getRedTxt(text("赞助%s元", yuan)));
  }
  void show(const TimedSale& now) override {
    auto wares = now.wares;
    // false sorts before true, so sold-out wares go last: orders 1 (sold out), 2 and 3 are shown
    // as 2, 3, 1.
    std::ranges::stable_sort(wares, {}, [](auto& ware) { return std::pair(ware.left <= 0, TimedSale::orderOf(ware)); });
    // The slot identifies a ware across updates: when number 301 sells out and 302 follows, both
    // give slot 3, so the new tier takes the place of the old one.
    showInPlace(ui.list, std::move(wares), TimedSale::slotOf);
  }
};
const ActView<ActSubType_52> page;
}  // namespace
