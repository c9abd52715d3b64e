#pragma once
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "seen.h"

constexpr i64 badgeOf(i64 page) { return 100350000 + page; }  // page: the id of an act in the activity hall, as for go()
constexpr i64 oneMerge = 1;                                   // for beDay(): the server has been merged with others once
constexpr i64 anyMonster = 1030001;                           // for pages that count each kill, or drop something after it
constexpr i64 greatPayment = 107;  // recharge(session(), greatPayment) pays 648 yuan, the most that players can pay at once

/// The activity hall on any day that a test needs. The test logs in by itself, so that it can bring other tables before.
struct OwnersHall : Playing {
  ActManagerController& hall = the<ActManagerController>();
  /// Adds a row to the activity hall's table, like that of a page that comes back after a further merge.
  static void addPage(std::string_view row) {
    const std::string pages = the<Files>().read("config/ActHallData.tsv").value();
    the<ConfigManager>().replace("ActHallData", ::text("%s%s\n", pages, row));
  }
  /// Makes today that day since the server's opening or, after merges, since the last merge. The server begins the new day, but hands out
  /// no forgotten prizes, since no midnight has passed; see passDay().
  void beDay(i64 day, i64 merges = 0) {
    auto& calendar = getServer().calendar;
    (merges ? calendar.mergeDay : calendar.openDay) = day;
    calendar.mergeCount = merges;
    getServer().sendCalendar();
    step(0.1);
  }
  void passDay() {  // lets midnight pass
    auto& calendar = getServer().calendar;
    calendar.ahead += Time::day;
    ++calendar.openDay;
    if (calendar.mergeCount) ++calendar.mergeDay;
    getServer().sendCalendar();
    step(0.2);
  }
  void go(i64 page, int system = SYS_ACTIVITY) {  // page: the id of the act, as in jump commands
    TransportUtil::go(system, page);
    step(0.1);
  }
  i64 owned(i64 itemtype) {  // how many of an item, or how much money
    const Belongings own(session());
    return isMoney(itemtype) ? own.money(Money(itemtype)) : own.count(getMainPlayerEquip(itemtype));
  }
  i64 owned(const Goods& goods) { return owned(goods.itemtype); }
  void sendOperation(const Act& act, i64 operation) {  // as a press on that page does
    if (act.festival)
      send<c2s::exec_festival_event>(act.festival, act.index, operation);
    else
      send<c2s::executeSpecialEvent>(act.script, act.index, operation, std::string());
    step(0.1);
  }
  void giveCosts(const Act& act) {  // more than enough to pay for all deals of the page
    for (auto& deal : ActRules::of(act.view)->deals(act))
      for (auto& cost : deal.cost) Belongings(session()).give(cost.itemtype, 100 * cost.num);
    step(0.1);
  }
  std::optional<Deal> firstReady(const Act& act) {
    const auto deals = ActRules::of(act.view)->deals(act);
    const auto ready = std::ranges::find_if(deals, isReady);
    return ready == deals.end() ? std::nullopt : std::optional(*ready);
  }
};
/// The same for a player of level 300, who stands in the town.
struct Hall : OwnersHall {
  Hall() {
    login(Warrior, 300);
    goToTown();
  }
};
