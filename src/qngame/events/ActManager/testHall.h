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

/// A player of level 300 in the town, with the activity hall on any day that a test needs.
struct Hall : Playing {
  Hall() {
    login(Warrior, 300);
    goToTown();
  }
  ActManagerController& hall = the<ActManagerController>();
  /// Adds a row to the activity hall's table, like that of a page that comes back after a further merge.
  static void addPage(std::string_view row) {
    const std::string pages = the<Files>().read("config/ActHallData.tsv").value();
    the<ConfigManager>().replace("ActHallData", ::text("%s%s\n", pages, row));
  }
  void beDay(i64 day, i64 merges = 0) {
    auto& calendar = getServer().calendar;
    (merges ? calendar.mergeDay : calendar.openDay) = day;
    calendar.mergeCount = merges;
    getServer().sendCalendar();
    step(0.1);
  }
  void passDay() {
    auto& calendar = getServer().calendar;
    calendar.ahead += Time::day;
    ++calendar.openDay;
    if (calendar.mergeCount) ++calendar.mergeDay;
    getServer().sendCalendar();
    step(0.2);
  }
  void go(i64 page, int system = SYS_ACTIVITY) {
    TransportUtil::split_event_by_str(::text("@use,3,%s,%s", system, page));
    step(0.1);
  }
  i64 owned(const Goods& goods) {
    const Belongings own(session());
    return goods.itemtype < 1000 ? own.money(Money(goods.itemtype)) : own.count(getMainPlayerEquip(goods.itemtype));
  }
  void ask(const Act& act, i64 operation) {
    if (act.festival)
      send<c2s::exec_festival_event>(act.festival, act.index, operation);
    else
      send<c2s::executeSpecialEvent>(act.script, act.index, operation, std::string());
    step(0.1);
  }
  void earn(const Act& act) {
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
