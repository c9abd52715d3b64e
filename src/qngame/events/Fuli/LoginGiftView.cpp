#include "platform/draw/pictures.h"
#include "qngame/events/Fuli/LoginGiftDays.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
bool hasGift(const LoginGiftDays& now) { return now.isReady(FreeGift) || now.isReady(PaidGift); }

class LoginGiftView : public FactsView<LoginGiftDays> {
  struct Day {
    W self, name, icon, state;
  };
  struct Gift {
    W title, btnGet;
    AwardList awards;
  };
  struct {
    RowList<Day, i64> dayList;
    RowList<Gift, LoginGift> gifts;
    W figure;
  } ui = bound();

 public:
  LoginGiftView() {
    ui.dayList.onDraw([this](Day& row, i64 day) {
      const bool isToday = day == shown().today;
      const auto& gifts = *table<CumulativeLoginData>().find(day);
      row.name->setPictureName(std::string(gifts.tab_text_resources));
      row.name->setText(text("第%s天", day));
      addGloabItemToNode(row.icon, itemOnTab(gifts), {.noEnable = true});
      row.state->setText(isToday ? "今日" : day < shown().today ? "已领取" : "");
      row.self->redDot = isToday && hasGift(shown());
    });
    ui.dayList.onSelect([this](i64 day) {
      ui.gifts.show({FreeGift, PaidGift});
      showFigureOf(*table<CumulativeLoginData>().find(day));
    });
    ui.gifts.onDraw([this](Gift& row, LoginGift gift) { draw(row, *ui.dayList.selected(), gift); });
  }

 private:
  i64 shownDay = 0;  // the day that was today when the page last turned to it

  void show(const LoginGiftDays& now) override {
    List days;
    for (auto& [day, claims] : now.claims) days.push_back(day);
    const auto next = now.claims.lower_bound(now.today);  // today, unless the table lacks it
    const i64 day = next == now.claims.end() ? days.back() : next->first;
    ui.dayList.show(std::move(days));
    ui.gifts.redraw();
    // The page turns to each new day only once. After that, it stays at the day that the player has chosen.
    if (std::exchange(shownDay, day) == day) return;
    ui.dayList.select(day);
    ui.dayList.scrollInto(ui.dayList.indexOf(day));
  }
  /// The item that the table names for the day's tab, as many as the free gift has of it.
  static Item itemOnTab(const CumulativeLoginData& day) {
    const auto gift = giftOf(day, FreeGift);
    const auto inGift = std::ranges::find(gift, day.tab_item, &Goods::itemtype);
    return itemOf(inGift == gift.end() ? Goods{day.tab_item, 1} : *inGift);
  }
  /// Shows the day's large picture and effect beside its gifts. The place stays empty until the owner brings their files.
  void showFigureOf(const CumulativeLoginData& day) {
    const std::string picture(day.show_resources);
    Widget& stage = showFigure(ui.figure, the<Pictures>().has(picture) ? PrizeFigure{.picture = picture} : PrizeFigure());
    if (hasPictures(day.show_effects)) addEffect({&stage}, day.show_effects);
  }
  void draw(Gift& row, i64 day, LoginGift gift) {
    row.title->setText(gift == FreeGift ? "登录游戏即可领取" : "当日充值任意金额即可领取");
    row.awards.show(itemsOf(giftOf(*table<CumulativeLoginData>().find(day), gift)));
    const Claim claim = shown().claimOf(day, gift);
    const bool lacksPayment = gift == PaidGift && day == shown().today && claim == Claim::Locked;
    const i64 daysToCome = day - shown().today;
    const std::string locked = daysToCome ? text("%s天后可领", daysToCome) : "暂不可领";  // if the server hasn't brought today's gifts yet
    showClaim(row.btnGet, claim, {.locked = lacksPayment ? "前往充值" : std::string_view(locked)});
    if (lacksPayment) row.btnGet->setEnabled(true);
    row.btnGet->clicked = [button = row.btnGet, gift, lacksPayment] {
      if (lacksPayment)
        TransportUtil::goToRecharge();
      else
        request<c2s::take_login_gift>(button, gift);
    };
  }
};
const View<LoginGiftView> view;
const Badges badges{[] { the<FactsController>().addBadge(loginGiftBadge, [] { return hasGift(LoginGiftDays(myself())); }); }};
}  // namespace
