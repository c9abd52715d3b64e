#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/PackChains/PackChains.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 每日特惠 or 每日抢购, which sells the packs of each day.
class ActTypeMRJH : public ActPage<PackChains> {
  using Row = PackChains::Row;
  using Day = PackChains::Day;
  struct Tab {
    W self, name;
  };
  struct Line {
    W item, mark, sale_txt, goldpic_1, goldpic_2, reqVip, locked, btn_lq;
  };
  struct {
    RowList<Tab, const Day*> dayList;
    RowList<Line, Row> list;
  } ui = bound();

 public:
  ActTypeMRJH() {
    ui.dayList.onDraw([this](Tab& tab, const Day* day) {
      tab.name->setText(day->titleName);
      tab.self->redDot = shown().hasOffer(day->index);
    });
    ui.dayList.onSelect([this](const Day* day) {
      choose(*day);
      const auto& rows = ui.list.data();
      const auto next = std::ranges::find_if(rows, [](auto& row) { return row.claim != Claim::Taken; });
      if (next != rows.end()) ui.list.scrollTo(size_t(next - rows.begin()));
    });
    ui.list.onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }
  void jump(std::span<const i64> path) override {  // selects the day with that index
    if (!path.empty()) ui.dayList.selectFirst([day = path[0]](const Day* d) { return d->index == day; });
  }

 private:
  void show(const PackChains& now) override {
    ui.dayList.show(now.days);
    if (now.days.empty()) ui.list.show({});  // after midnight, yesterday's packs must go
    if (const auto chosen = ui.dayList.selected())
      choose(**chosen);
    else if (!now.days.empty())
      ui.dayList.selectFirst([&](const Day* day) { return now.hasOffer(day->index); });
  }
  void choose(const Day& day) { ui.list.show(shown().offersOf(day)); }
  void draw(Line& line, const Row& row) {
    const PackChains::Pack& pack = *row.conf;
    addGloabItemToNode(line.item, nth(itemsOf(row.goods), 1), {.showName = shown().onlyToday});  // the other page has no room for names
    line.mark->setPictureName(pack.xgNum ? text("mrjh_item_tag%s.png", *pack.xgNum == 1 ? 1 : 2) : "");
    const i64 worth = pack.old_price ? pack.old_price : pack.req_diamond;  // some tables have the worth of a gift in req_diamond
    line.goldpic_1->setText(text("原价%s", worth));
    line.locked->setVisible(!row.unlocked);
    line.reqVip->setText(conditionOf(row));  // also while the pack is locked: players should know it before they buy what unlocks the pack
    if (row.gift) {
      line.sale_txt->setText("赠送");
      line.goldpic_2->setText("免费");
      showClaim(line.btn_lq, row.claim, {"领 取", "领 取", "已领取"});
    } else {
      const auto [whole, tenths] = getDiscountTab(double(pack.req_diamond), double(std::max<i64>(1, pack.old_price)));
      const bool isNearlyFree = whole == "0" && tenths == "0";  // a mark would say 0.0折
      line.sale_txt->setText(isNearlyFree ? "" : text("%s.%s折", whole, tenths));
      const bool isAffordable = shown().diamonds >= pack.req_diamond;
      line.goldpic_2->setText(text("现价%s钻石", setTextColorExp(text("%s", pack.req_diamond), isAffordable)));
      showClaim(line.btn_lq, row.claim, {"购 买", "购 买", "已购买"});
    }
    line.btn_lq->setEnabled(row.claim != Claim::Taken);  // even without the VIP level or sponsorship: buy() explains what is missing
    line.btn_lq->setVisible(row.unlocked);
    line.btn_lq->flash(row.tempting);
    line.btn_lq->clicked = [this, btn = line.btn_lq, row] { buy(btn, row); };
  }
  static std::string conditionOf(const Row& row) {
    if (const i64 sponsor = row.conf->req_zzhl_type.value_or(0))
      return setTextColorExp(text("赞助%s元专享", priceOf(sponsor)), row.entitled);
    if (const i64 vip = row.conf->req_vip.value_or(0)) return setTextColorExp(text("VIP需求:%s", vip), row.entitled);
    return "";
  }
  static i64 priceOf(i64 sponsorship) { return the<ShaChengZhaoLingController>().getSCZLRmbReq(sponsorship); }
  void buy(W button, const Row& row) {
    const bool isRefused = showWhatIsMissing(row);
    if (isRefused) return;
    const bool isUseless = std::ranges::all_of(row.goods, [](auto& part) { return isOfNoUse(myself(), part.itemtype); });
    if (isUseless && !row.gift)
      the<TipController>().showConfirm(
          this, {.text = "该礼包中的物品对您已无用，确定购买吗？", .onFirst = [this, button, row] { buyIfStillThere(button, row); }});
    else
      request(button, row.operation);
  }
  /// If the player can't have the pack yet, shows why and how to change that, and returns true.
  bool showWhatIsMissing(const Row& row) {
    auto& tips = the<TipController>();
    const i64 sponsor = row.conf->req_zzhl_type.value_or(0);
    if (the<BagController>().pakageIsFull())
      refuse("你背包已满，请整理");
    else if (the<MainPlayData>().vipLevel < row.conf->req_vip.value_or(0))
      tips.showVipNotEnough(this);
    else if (sponsor && !row.entitled)
      tips.showConfirm(this, {.text = text("<font color = #00ff00>赞助%s元</font>后开放购买,是否前往赞助？", priceOf(sponsor)),
                              .onFirst = [sponsor] { TransportUtil::go(SYS_SCZL, sponsor); },
                              .firstText = "前往赞助"});
    else if (!row.gift && shown().diamonds < row.conf->req_diamond)
      tips.showCZTips(this);
    else
      return false;
    return true;
  }
  /// Buys the pack unless midnight has replaced it by another one while the player was asked.
  void buyIfStillThere(W button, const Row& row) {
    const bool isStillThere = std::ranges::any_of(ui.list.data(), [&](auto& other) { return other.isSame(row); });
    if (!isStillThere) return refuse("该商品已下架");
    request(button, row.operation);
  }
};
const ActView<ActTypeMRJH> daily, third{{.name = "ActSubType_21", .layout = "ActSubType_21"}};
}  // namespace
