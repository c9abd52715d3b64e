#include <regex>

#include "localserver/belongings.h"
#include "localserver/serverplayer.h"
#include "noerrors.h"
#include "othertables.h"
#include "qngame/events/ActManager/server.h"
#include "seen.h"
#include "veteran.h"

namespace {
/// Pages with prizes that have no goal in the tables of events, and the reason.
const std::map<std::string_view, std::string_view> withoutGoals{{"ActSubType_18", "the login is enough"},
                                                                {"ActSubType_23", "the login is enough"},
                                                                {"FestivalType01", "the login is enough"},
                                                                {"TuLongZhiZunAct", "its goals stand in a sheet"}};
/// Pages where the same request may bring something again, and the reason.
const std::map<std::string_view, std::string_view> goOn{{"ActSubType_125", "its extra prizes come one after the other"}};

/// A client that asks for everything on all pages of the activity hall and of the festival, whatever the pages show.
struct EventOffers : testing::Test, TestClient {
  /// Brings the tables of all events, with this number in each of the fields.
  static void changeTables(std::string_view fields, i64 number) {
    const std::regex wanted(::text(R"(\b(%s)(\s*=\s*)\d+)", fields));
    for (auto& [name, path] : the<Files>().byName("config", ".table"))
      if (name.starts_with("ActivityConf") || name.starts_with("Festival"))
        bringTable(name + ".table", std::regex_replace(the<Files>().read(path).value(), wanted, ::text("$1$02%s", number)));
  }
  /// Visits all offers of each page on the first day on which it is open, on servers of all ages.
  template <class F> void visitOffers(F visit) {
    std::set<i64> met;
    ServerCalendar& calendar = getServer().calendar;
    for (const i64 merges : {0, 1, 2})
      for (i64 day = 1; day <= 35; ++day) {
        (merges ? calendar.mergeDay : calendar.openDay) = day;
        calendar.mergeCount = merges;
        getServer().sendCalendar();
        step(0.1);
        const ServerPlayer player(session());
        for (auto& act : getActsOpenTo(player)) {
          if (!met.insert(act.badge).second) continue;
          for (auto& deal : ActRules::of(act.view)->deals(act)) {
            SCOPED_TRACE(::text("%s %s, offer %s", act.view, act.title, deal.operation));
            visit(act, deal);
          }
        }
      }
    constexpr size_t many = 50;
    EXPECT_GT(met.size(), many);
  }
  /// Asks for the offer, as a player who can pay for it. Returns whether that brings anything.
  bool brings(const Act& act, const Deal& deal) {
    Belongings own(session(), Belongings::Silent);
    for (auto& [type, num] : deal.cost) isMoney(type) ? own.give(Money(type), num) : own.give(type, num);
    const Wealth before = wealthOf(session());
    handDeal(session(), act.view, deal.operation);
    return wealthOf(session()) != before;
  }
};
}  // namespace

/// If all goals are out of reach, nobody may get a prize for them.
TEST_F(EventOffers, needTheirGoals) {
  constexpr i64 outOfReach = 1000000000;
  changeTables(
      "req_(?:value1?|count|exp|gold|recharge|rmb|diamond|score|times|days?|total_days|vip|xb_times|xun_bao_times|chongzhi|charge|"
      "cost_diamond)",
      outOfReach);
  loginVeteran(*this);
  visitOffers([this](const Act& act, const Deal& deal) {
    if (deal.cost.empty() && !withoutGoals.contains(act.view))
      EXPECT_FALSE(brings(act, deal)) << "a prize comes before its goal is reached";
  });
  expectNoErrors(*this);
}
/// What is limited to one can't be had twice.
TEST_F(EventOffers, endAtTheirLimit) {
  changeTables("limit|limit_exchange|limitNum|limit_buy|exchange_times|count|cost_count|req_count", 1);
  loginVeteran(*this);
  int had = 0;
  visitOffers([&](const Act& act, const Deal& deal) {
    if (goOn.contains(act.view) || !brings(act, deal)) return;
    ++had;
    EXPECT_FALSE(brings(act, deal)) << "the tables allow this once, but it can be had twice";
  });
  constexpr int many = 100;
  EXPECT_GT(had, many);
  expectNoErrors(*this);
}
