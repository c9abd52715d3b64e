/*
 * Sets up the recharge window with its four tabs and fills two of them, the diamonds and the
 * cards. Both lists hold only offer ids from offersOf(), and a row looks its offer up with
 * getRecharge() whenever it is drawn. A buy button changes nothing here: it passes the offer's id
 * on with Ask::reqReCharge. Whether a card runs is read from the player's numbers at each draw, so
 * the card rows are redrawn by a timer and on FactsChange.
 */
#include "core/data/config.h"
#include "core/data/time.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
// clang-format off
const TabWindow window{{.name = "RechargeBaseView", .sys_id = {SYS_VIP}, .red_dot = 101120000}, Frame::Window, "充    值", {
        {"VIP", "VIPView", 101121000},
        {"充值", "RechargeView", 101122000},
        {"特权卡", "PrivilegeCardView", 101123000},
        {"天天返利", "DailyChargeView", 101124000}}};
// clang-format on

/// The ids of all offers of a type in RechargeConfig. A payment names the offer by its id.
List offersOf(i64 type) {
  List offers;
  // Counts places from 1 until getRecharge() finds nothing, so the places of a type must follow
  // each other without a gap: with 1, 2 and 4, the list would end after 2. A type without offers
  // gives an empty list.
  for (i64 place = 1; getRecharge(rechargeId(type, place)); ++place) offers.push_back(rechargeId(type, place));
  return offers;
}

class RechargeView : public BaseView {
  struct Offer {
    W gem, name, btnBuy;
  };
  struct {
    RowList<Offer, i64> offers;
  } ui = bound();

 public:
  RechargeView() {
    constexpr i64 diamonds = 1;
    ui.offers.onDraw([](Offer& row, i64 offer) {
      // Needs no null check, as offersOf() lists only ids that getRecharge() has found.
      const auto goods = getRecharge(offer);
      row.gem->setPictureName(text("recharge_%s.png", placeOfRecharge(offer)));
      row.name->setText(goods->getTitle());
      row.btnBuy->setText(text("%s元", goods->rmb));
      row.btnBuy->clicked = [offer] { ask(Ask::reqReCharge{offer}); };
    });
    ui.offers.show(offersOf(diamonds));
  }
};
const View<RechargeView> recharge;

struct CardBoss {
  i64 req_level, req_privilege;
};
/// The lowest level at which a card (WEEK_CARD or MONTH_CARD) opens one of its bosses.
i64 levelOfBosses(i64 card) {
  // Stays at the maximum if neither table has a boss for this card, and getReqLevelStr() would
  // then be given that number.
  i64 lowest = std::numeric_limits<i64>::max();
  for (auto bosses : {"PersonalBossData", "HighBossData"})
    for (auto& boss : table<CardBoss>(bosses).all())
      if (boss.req_privilege == card) lowest = std::min(lowest, boss.req_level);
  return lowest;
}

/// The week card and the month card.
class PrivilegeCardView : public BaseView {
  struct Card {
    W seal, name, diamonds, what, pet, until, btnBuy;
  };
  struct {
    RowList<Card, i64> cards;
  } ui = bound();
  Timer clock = every(1, [this] { ui.cards.redraw(); });  // the last day is counted down by the minute

 public:
  PrivilegeCardView() {
    listen<&PrivilegeCardView::onChange>();
    ui.cards.onDraw([](Card& card, i64 offer) {
      const auto goods = getRecharge(offer);
      const i64 place = placeOfRecharge(offer);
      const bool week = place == WEEK_CARD;
      const i64 end = myself().numbers(MODULE_TYPE_VIP_PRIVILEGE)[week ? VIP_WEEK_CARD_END : VIP_MONTH_CARD_END];
      // Zero or less once the end has passed, which shows the card as not active and offers to
      // open it. With an end of 1000, a player at 940 has 60 left and is offered a renewal
      // instead.
      const double left = double(end) - myself().now();
      card.name->setText(goods->getTitle());
      card.seal->setPictureName(week ? "privilege_card_week.png" : "privilege_card_month.png");
      card.diamonds->setText(text("立即获得%s钻石", goods->diamonds()));
      card.what->setText(text("%s天内可挑战%s专属BOSS（%s起）", week ? 7 : 30, goods->getTitle(), getReqLevelStr(levelOfBosses(place))));
      card.pet->setText(week ? "战宠阵亡后可自动出战" : "");
      card.until->setText(left > 0 ? text("<font color=#34f421>剩余%s</font>", Time::getRemainTime10(double(end))) : "未开通");
      card.btnBuy->setText(text("%s元%s", goods->rmb, left > 0 ? "续期" : "开通"));
      card.btnBuy->clicked = [offer] { ask(Ask::reqReCharge{offer}); };
    });
  }
  void updateView() {
    constexpr i64 cards = 2;
    ui.cards.show(offersOf(cards));
  }

 private:
  void onChange(const Event::FactsChange&) { ui.cards.redraw(); }
};
const View<PrivilegeCardView> cards;
}  // namespace
