/*
 * Plays whole days against a local server to check the login gifts, the title that is kept once
 * and the return of missed activities. Tests change the state by clicks, by messages or straight
 * through the session, and step() lets the results arrive before myself() and the widgets are
 * read. playOn() goes on to a later date, which hands out forgotten gifts, notes what was left out
 * and moves the gift day on.
 */
#include "core/ui/reddot.h"
#include "later.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/contests/Guild/Commission.h"
#include "qngame/contests/YaBiao/Escort.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/events/Fuli/LoginGiftDays.h"
#include "qngame/events/Fuli/MissedActivities.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/ExpTask/ExpTask.h"
#include "seen.h"

namespace {
constexpr i64 mountPill = 60021031, crystal = 60041003, title = 60360303;
struct Fuli : Playing {
  i64 count(i64 item) { return myself().owned(item); }
};
}  // namespace

TEST_F(Fuli, eachDayOfPlayBringsItsGiftsOnce) {
  login(Warrior, 100);
  TransportUtil::go(SYS_FULI, 3);
  const i64 before = count(mountPill);
  click("LoginGiftView", "gifts.0.btnGet");
  for (auto gift : {FreeGift, PaidGift}) send<c2s::take_login_gift>(gift);  // both are refused: one was taken, the other needs a payment
  step(0.3);
  EXPECT_EQ(count(mountPill), before + 10);
  EXPECT_FALSE(the<RedDotManager>().isRedById(loginGiftBadge));
  constexpr i64 thirtyYuan = 102;
  recharge(session(), thirtyYuan);
  step(0.3);
  EXPECT_TRUE(the<RedDotManager>().isRedById(loginGiftBadge));
  click("LoginGiftView", "gifts.1.btnGet");
  step(0.3);
  EXPECT_EQ(count(mountPill), before + 20);

  // bringNextGifts() finds today's date already in LOGIN_GIFT_DATE and returns before it raises
  // the day, so it stays at 1.
  auto& calendar = getServer().calendar;  // a merge on the same day brings no further gift
  calendar.mergeCount = calendar.mergeDay = 1;
  getServer().sendCalendar();
  step(0.3);
  EXPECT_EQ(LoginGiftDays(myself()).today, 1);

  playOn(*this, 20261229'120000);
  playOn(*this, 20261230'120000);
  EXPECT_EQ(LoginGiftDays(myself()).today, 3);
  // Counted only now, because going on to the 30th has already handed out the forgotten free gift
  // of day 2.
  const i64 crystals = count(crystal);
  playOn(*this, 20270301'120000);  // the gift of the third day was forgotten, and the days of absence don't count
  EXPECT_EQ(LoginGiftDays(myself()).today, 4);
  EXPECT_EQ(count(crystal), crystals + 1);
  EXPECT_EQ(LoginGiftDays(myself()).claimOf(3, FreeGift), Claim::Taken);
}
/// An owner may choose which of a day's gifts its tab shows.
TEST_F(Fuli, aTabShowsTheItemThatTheTableNames) {
  login(Warrior, 100);
  // The crystal stands only second in the paid gift, so the tab can show it only by way of
  // tab_item. The table must be replaced before the window opens and draws its tabs.
  the<ConfigManager>().replace("CumulativeLoginData",
                               ::text("id:i\ttab_item:i\ttab_text_resources:s\tprize_item:l\tprize_num:l\tprize_item2:l\tprize_num2:l\n"
                                      "1\t%s\t\t%s\t1\t%s,%s\t1,1",
                                      crystal, mountPill, mountPill, crystal));
  TransportUtil::go(SYS_FULI, 3);
  EXPECT_EQ(widget("LoginGiftView", "dayList.0.icon.icon").getIntParam("item_type"), crystal);
}
TEST_F(Fuli, loginGiftsEndWithTheLastOne) {
  login(Warrior, 100);
  const KeptNumbers numbers{MODULE_TYPE_FULI};
  constexpr i64 last = 15;
  numbers.set(session(), LOGIN_GIFT_DAY, last);
  step(0.1);
  TransportUtil::go(SYS_FULI, 3);
  EXPECT_TRUE(isOpen("LoginGiftView"));
  // The first new day raises the number from 15 to 16. The second leaves it there, since isOver is
  // then true. With the gift tab gone, tab number 3 leads to MissedView.
  playOn(*this, 20261229'120000);
  playOn(*this, 20261230'120000);
  EXPECT_EQ(LoginGiftDays(myself()).today, last + 1);
  TransportUtil::go(SYS_FULI, 3);
  EXPECT_FALSE(isOpen("LoginGiftView"));
}
TEST_F(Fuli, secondTitleBecomesYuanbao) {
  login(Warrior, 100);
  Belongings own(session());
  const i64 yuanbao = own.money(YuanBao);
  own.give(title, 2);
  EXPECT_EQ(own.count(title), 1);
  EXPECT_EQ(own.money(YuanBao), yuanbao + 10000);
}
TEST_F(Fuli, whatWasMissedComesBackForItsShareOfThePrice) {
  constexpr i64 escorts = 5, mounts = 7, mountDungeon = 401;
  login(Warrior, 300);
  EXPECT_TRUE(MissedActivities(myself()).all.empty()) << "a newcomer has missed nothing";
  // These counts must be in place before playOn(), since the numbers of missed times are worked
  // out from the facts of the day that ends.
  countToday(session(), escortsOfTheDay, 3);
  countToday(session(), commissionsOfTheDay, 5);
  countToday(session(), expTasksOfTheDay, 10);
  KeptNumbers(MODULE_TYPE_MATERIAL_BOSS).raise(session(), mountDungeon);
  playOn(*this, 20261229'120000);
  const auto missed = MissedActivities(myself()).all;
  EXPECT_FALSE(std::ranges::count(missed, escorts, [](auto& each) { return each.row->type; })) << "all escorts were made";
  EXPECT_TRUE(the<RedDotManager>().isRedById(missedBadge));
  TransportUtil::go(SYS_FULI, 6);
  // Everything before the mount dungeon in the list was done in full, so its row comes first: 2
  // times possible, 1 done, 1 left.
  EXPECT_EQ(text("MissedView", "activities.0.times"), "昨日未完成 1/2");
  step(0.6);
  EXPECT_FALSE(the<RedDotManager>().isRedById(missedBadge));
  const i64 pills = count(mountPill), diamonds = count(Diamond);
  // The first request sets the missed number to 0, so the second finds no such activity and is
  // refused. Prizes and price therefore count once.
  for (int press = 0; press < 2; ++press) {
    send<c2s::find_resource>(mounts, Diamond);
    step(0.2);
  }
  EXPECT_EQ(count(mountPill), pills + 10);
  // The price is for the missed share, rounded up: 50 diamonds for both times would give (50 * 1 +
  // 2 - 1) / 2 = 25.
  EXPECT_EQ(count(Diamond), diamonds - 25);

  // More than one day has passed since the 29th, so the times done then aren't subtracted. That
  // brings back the escorts, and also the mounts that were paid for.
  playOn(*this, 20270101'120000);  // on the days between, the player was away
  const auto types = [] {
    List all;
    for (auto& each : MissedActivities(myself()).all) all.push_back(each.row->type);
    return all;
  };
  EXPECT_EQ(types(), (List{1, 3, escorts, 7, 8, 9, 10, 11}));

  std::string prices = the<Files>().read("config/FindResourceData.tsv").value();
  constexpr std::string_view ofCommissions = "20000,60\t8,28,60015011";
  // Takes away the second price of the commissions. If the table no longer has this text, find()
  // gives npos and replace() throws, so the test can't go on with an unchanged table.
  prices.replace(prices.find(ofCommissions), ofCommissions.size(), "20000\t8,28,60015011");
  the<ConfigManager>().replace("FindResourceData", prices);
  EXPECT_EQ(types(), (List{1, escorts, 7, 8, 9, 10, 11})) << "only what has no price in diamonds can't be had back";
  // types() ran once with the new table, and its one failing row left one error. The exchange also
  // empties the list.
  EXPECT_EQ(std::exchange(errors(), {}).size(), 1u);
}
