#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TimedSale/TimedSale.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 限时特卖.
class ActSubType_52 : public ActPage<TimedSale> {
  using Ware = TimedSale::Ware;
  struct Cell {
    W name, sale_txt, old, left, btn;
    AwardList items;
  };
  struct {
    RowList<Cell, Ware> list;
  } ui = bound();

 public:
  ActSubType_52() {
    ui.list.onDraw([this](Cell& cell, const Ware& ware) {
      const auto& tier = *ware.tier;
      const bool rich = shown().diamonds >= tier.req_diamond;
      auto [whole, tenths] = getDiscountTab(double(tier.req_diamond), double(std::max<i64>(1, tier.old_req_diamond)));
      if (whole + tenths == "00") tenths = "1";  // a price of 0.0 tenths would look free
      cell.name->setText(tier.name);
      cell.items.show(itemsOf(ware.goods));
      cell.sale_txt->setText(text("%s.%s折", whole, tenths));
      cell.old->setText(text("原价%s", tier.old_req_diamond));
      if (ware.entitled) {
        const auto left = setTextColorExp(text("%s/%s", ware.left, tier.limit_buy), ware.left > 0);
        cell.left->setText(text("<font align=center>限购：%s</font>", left));
      } else {
        const auto sponsorship = text("赞助%s元", the<ShaChengZhaoLingController>().getSCZLRmbReq(*tier.zanzu_type));
        cell.left->setText(text("<font align=center>需求：%s</font>", Color::getRedTxt(sponsorship)));
      }
      const std::string price = text("%s钻石", tier.req_diamond);
      showDeal(cell.btn, ware, {price, price, "已售完"}, [this, link = tier.zanzu_jump_id.value_or(0)] { leadTo(link); });
      cell.btn->flash(isTempting(myself(), ware));
      if (!isReady(ware)) return;
      cell.btn->clicked = [button = cell.btn, rich, n = ware.operation] {
        if (!rich) return refuse(Diamond);
        ::request<c2s::buy_limited_time_sale_item>(button, n);
      };
    });
  }

 private:
  void show(const TimedSale& now) override {
    auto wares = now.wares;
    std::ranges::stable_partition(wares, [](auto& ware) { return ware.left > 0; });
    showInPlace(ui.list, std::move(wares), [](const Ware& ware) { return ware.operation / TimedSale::perSlot; });
  }
};
const ActView<ActSubType_52> page;
}  // namespace
