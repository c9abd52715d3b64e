/*
 * Draws the window of gift packs, whose tabs all share GiftPackView and differ in the page number
 * it gets through changPageIndex. New page numbers and changed facts both lead to refresh, which
 * rebuilds the list only if the packs differ. A purchase is remembered in asked until refresh
 * finds fewer of that pack left; only then is GiftPackBought dispatched.
 */
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/ways.h"
#include "qngame/trade/GiftPacks/GiftPacks.h"

namespace {
constexpr i64 membersPage = 103, secondMembersPage = 104;
struct GiftPackBaseView : TabView {
  /// The packs for members fill two pages. Their badge is lit on the first page that has some left.
  i64 redDotOf(i64 index) const override {
    constexpr i64 membersBadge = 101912000;
    // isgetVipXgLb2 adds 100 to the position, so 3 asks about page 103; this number and
    // membersPage must change together.
    constexpr i64 positionOfFirst = 3;  // that of membersPage
    const bool isFirstSoldOut = ask(Ask::isgetVipXgLb2{positionOfFirst});
    return index == tabOf(isFirstSoldOut ? secondMembersPage : membersPage) ? membersBadge : 0;
  }
};
// clang-format off
const TabWindow window{{.name = "GiftPackBaseView", .sys_id = {SYS_GIFT_PACKS}, .red_dot = 101910000}, Frame::Window, "特惠礼包", {
        {"成长", "GiftPackView"},
        {"狂热", "GiftPackView"},
        {"鼓舞", "GiftPackView"},
        {"振奋", "GiftPackView"},
        {"神装", "GiftPackView"},
        {.title = "英雄", .view = "GiftPackView", .numbers = {7}},
        {.title = "VIP", .view = "GiftPackView", .numbers = {membersPage}},
        {.title = "至尊", .view = "GiftPackView", .numbers = {secondMembersPage}}}, madeOf<GiftPackBaseView>};
// clang-format on

class GiftPackView : public BaseView {
  struct Line {
    W name, left, price, btnBuy;
    AwardList items;
  };
  struct {
    RowList<Line, GiftPack> packs;
  } ui = bound();

 public:
  GiftPackView() {
    listen<&GiftPackView::onChange, &GiftPackView::onWay>();
    ui.packs.onDraw([this](Line& line, const GiftPack& pack) {
      const auto& row = *pack.row;
      line.name->setText(std::string(row.name));
      line.items.show(awardsOf(row.item_types, row.item_nums));
      line.left->setText(text("限购：%s", setTextColorExp(text("%s/%s", pack.left, row.limit), pack.left > 0)));
      // Checked apart from pack.can, which names only the first obstacle: the price is coloured by
      // the player's money even when the membership level is what bars the purchase.
      const bool payable = myself().owned(row.price_type) >= row.price;
      line.price->setText(text("%s %s", setTextColorExp(getFormatNum2(row.price), payable), Money_Name(Money(row.price_type))));
      line.btnBuy->setText(pack.left ? "购  买" : "已售罄");
      line.btnBuy->setEnabled(pack.left > 0);
      const bool canBuyOrLacksMoney = pack.can || pack.can.money;  // the badge of members' packs is lit in both cases
      line.btnBuy->flash(row.req_vip && canBuyOrLacksMoney);
      // Grey is only a look here: a pack barred by the membership level stays enabled, so that a
      // click can tell the reason through refuse.
      line.btnBuy->grey = !canBuyOrLacksMoney;
      line.btnBuy->clicked = [this, pack, button = line.btnBuy] { buy(pack, button); };
    });
  }
  void updateView() { refresh(); }
  void changPageIndex(i64 number) override {
    page = number;
    refresh();
    ui.packs.scrollTo(0);
  }

 private:
  void buy(const GiftPack& pack, W button) {
    if (!pack.can) return refuse(pack.can);
    // Keeps the count from before the purchase, which refresh compares with the current one.
    asked = pack;
    request<c2s::buy_gift_pack>(button, pack.row->id);
  }
  void refresh() {
    auto packs = getGiftPacks(myself(), page);
    if (packs != ui.packs.data()) ui.packs.show(std::move(packs));
    // If 3 were left when the server was asked and 2 are left now, the purchase went through. A
    // refused one leaves the count at 3, and nothing is dispatched.
    const bool isBought = asked.row && packOf(myself(), *asked.row).left < asked.left;
    if (!isBought) return;
    const auto& bought = *asked.row;
    // Cleared before the dispatch, so that a listener that leads back to refresh can't cause a
    // second report. bought refers to the table's row and stays valid.
    asked = {};
    dispatch(Event::GiftPackBought{page, bought.item_types});
  }
  void onChange(const Event::FactsChange&) { refresh(); }
  /// Scrolls to the pack with the thing that the player came for: only four packs are in sight.
  void onWay(const Event::WayTaken& e) {
    const auto& packs = ui.packs.data();
    const auto sought = std::ranges::find_if(packs, [&](auto& pack) { return std::ranges::count(pack.row->item_types, e.item_type) > 0; });
    if (isShow() && sought != packs.end()) ui.packs.scrollInto(size_t(sought - packs.begin()));
  }
  i64 page = 1;
  GiftPack asked;  // the pack that the server was last asked for
};
const View<GiftPackView> view;
}  // namespace
