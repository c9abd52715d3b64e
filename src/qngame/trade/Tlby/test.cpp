/*
 * Plays the treasure hunt as a logged-in player would and checks what the windows, the storage,
 * the bag and the wallet hold afterwards. The tests press widgets or send requests, let time pass
 * with step(), and then compare data of the client, such as hunt() and BagController, with numbers
 * worked out beforehand. A situation that would take long to reach is written straight into the
 * session, the calendar or the config tables. Requests and animations need a step() before their
 * effect can be checked, so the lengths of the steps are part of what is tested.
 */
#include <set>

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "heldline.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "othertables.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/Tlby/TlbyController.h"
#include "seen.h"

namespace {
// Each test starts with a Warrior who has just logged in. Several tests rely on the free draw
// being unused and the storage being empty at that point.
struct TreasureHunts : Playing {
  TreasureHunts() {
    login(Warrior, 300);
    step(0.2);
  }
  // Builds a new TreasureHunt at each call, so a check after step() reads the player's present
  // data instead of a state kept from before.
  static TreasureHunt hunt() { return TreasureHunt(myself()); }
  // Writes pairs of key and value for one module straight into the session, without earning them
  // by play. The step at the end gives the change time to take effect before the test goes on.
  void set(ModuleType type, std::initializer_list<std::pair<i64, i64>> values) {
    for (auto [key, value] : values) setModule(session(), type, key, value);
    step(0.1);
  }
  // Counts entries of the storage, not the amounts in them. Twenty single draws give twenty
  // entries.
  size_t stored() { return the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_TREASURE).size(); }
  // Moves the clock and the day count together, so that both describe the same moment. From day 21
  // to day 22 the clock goes one day ahead; a smaller day moves it back, which
  // anAddedStageDoesNotEndTheCurrentOne needs in its second round. The difference has to be taken
  // before openDay is overwritten, or it would be zero.
  void goToDay(i64 day) {
    auto& calendar = getServer().calendar;
    calendar.ahead += double((day - calendar.openDay) * Time::day);
    calendar.openDay = day;
    getServer().sendCalendar();
    step(0.2);
  }
  // Includes the current day: on day 21, the last of a stage, the result is 1, and on the first
  // day of a week it is 7.
  static i64 daysLeft() { return Time::daysBetween(the<GameData>().getCurServerTime(), hunt().getTlmbOverTime()); }
};
}  // namespace

// Takes the free draw first and then a batch of twenty with seven tokens. The thirteen missing
// ones cost 13000 diamonds, thus 1000 apiece.
TEST_F(TreasureHunts, drawsCostTokensAfterTheFreeOne) {
  ASSERT_TRUE(hunt().stage());
  the<ViewManager>().open("TlbyMibaoView");
  // Read before the free draw, so that the same number proves first that this draw cost nothing
  // and later what the batch cost.
  const i64 diamonds = Belongings(session()).money(Diamond);
  click("TlbyMibaoView", "btnOne");
  step(1.2);
  EXPECT_EQ(stored(), 1u);
  EXPECT_EQ(Belongings(session()).money(Diamond), diamonds);
  // The award window is modal and would otherwise stand over the page whose button is pressed
  // next.
  the<ViewManager>().close("TlbyAwardShowView");
  constexpr i64 tokens = 7, priceOfOthers = 13000;  // twenty draws need thirteen more
  Belongings(session()).give(TlbyConst::TLBY_TLL, tokens);
  Belongings(session()).give(Diamond, 20000);
  step(0.2);
  click("TlbyMibaoView", "btnTen");  // in spite of its name, this button draws twenty times
  EXPECT_NE(text("QuestionView", "lab").find("13000钻石"), std::string::npos);
  // The tick has to be set before the answer is given, because the answer closes the matter and
  // takes the tick along as the player's consent to later purchases.
  click("QuestionView", "check");
  click("QuestionView", "btnFirst");
  step(1.1);
  EXPECT_TRUE(widget("TlbyMibaoView", "btn_bq").checked);  // from now on, missing tokens are bought without a question
  // 20000 diamonds were added and 13000 paid, so 7000 more than at the start remain.
  EXPECT_EQ(Belongings(session()).money(Diamond), diamonds + 20000 - priceOfOthers);
  EXPECT_EQ(hunt().getTokens(), 0);
  // One free draw and one batch of twenty make 21, in the counter as well as in the list of finds.
  EXPECT_EQ(hunt()[HUNT_DRAWS], 21);
  EXPECT_EQ(the<TlbyController>().getTlbyAwardList().size(), 21u);
}
// The twenty tokens pay for the batch in full. If the batch took the free draw as its first,
// getTlmbFree() would be false afterwards.
TEST_F(TreasureHunts, twentyDrawsDoNotUseTheFreeOne) {
  Belongings(session()).give(TlbyConst::TLBY_TLL, 20);
  send<c2s::xlmb_draw>(i64(20));
  step(0.3);
  EXPECT_EQ(hunt()[HUNT_DRAWS], 20);
  EXPECT_TRUE(hunt().getTlmbFree());
}
TEST_F(TreasureHunts, nothingIsPaidIfTheTableHasNoPrizes) {
  // Empties the cells of the columns whose names begin with pool_types and copies the others. The
  // stage itself thus remains, and only its prizes are gone.
  const auto withoutPrizes = [](const Parts& header, size_t column, std::string_view cell) {
    return std::string(header[column].starts_with("pool_types") ? "{}" : cell);
  };
  the<ConfigManager>().replace("TlbyStageData", rewriteCells(the<Files>().read("config/TlbyStageData.tsv").value(), withoutPrizes));
  Belongings(session()).give(TlbyConst::TLBY_TLL, 20);
  // Tries both ways to pay: the single draw would use up the free one, the batch would use up the
  // twenty tokens. Neither may be touched when no prize can be given.
  for (const i64 draws : {1, 20}) send<c2s::xlmb_draw>(draws);
  step(0.3);
  EXPECT_TRUE(hunt().getTlmbFree());
  EXPECT_EQ(Belongings(session()).count(TlbyConst::TLBY_TLL), 20);
  // std::exchange takes the errors out and leaves an empty list behind. One entry is expected,
  // although two requests were sent.
  EXPECT_EQ(std::exchange(errors(), {}).size(), 1u) << "the log should name the fault";
}
// The free draw and seven tokens could pay for all three presses, so a lack of tokens can't be the
// reason why just one draw is counted.
TEST_F(TreasureHunts, aSecondPressOnASlowConnectionDrawsNothing) {
  Belongings(session()).give(TlbyConst::TLBY_TLL, 7);
  the<ViewManager>().open("TlbyMibaoView");
  step(0.2);
  Widget& button = widget("TlbyMibaoView", "btnOne");
  {
    // The inner block limits the life of this object. The presses fall within it, and the step
    // after the block gives the delayed traffic time to arrive before the draws are counted.
    const HeldLine line;
    for (int again = 0; again < 3; ++again) {
      the<Screen>().click(button);
      // The presses lie two seconds apart, longer than the one second for which the award window
      // rests its own buttons. A mere pause of that length would not hold them back.
      step(2);
    }
  }
  step(0.5);
  EXPECT_EQ(hunt()[HUNT_DRAWS], 1);
}
TEST_F(TreasureHunts, findsAreListedAfterTheirFlight) {
  send<c2s::xlmb_draw>(i64(1));
  // The chest takes half a second to open, so after 0.3 seconds no prize has flown out and the
  // list must still be empty.
  step(0.3);
  const auto& list = widget("TlbyAwardShowView", "msg");
  EXPECT_TRUE(list.children.empty());
  step(1);
  if (widget("TlbyAwardShowView", "img_MB").visible) {  // a rare prize, which stays until a touch on it
    click("TlbyAwardShowView", "img_MB");
    step(0.5);
  }
  EXPECT_EQ(list.children.size(), 1u);
}
// Goes through both ways to dismiss a rare prize. The guarantee is set to one draw below its limit
// in each round, so the next draw has to bring the rare prize.
TEST_F(TreasureHunts, aRarePrizeStaysUntilATouchOnItOrEscape) {
  for (const bool byKey : {false, true}) {
    set(MODULE_TYPE_XUNBAO_BLACK_DATA, {{huntGuarantee, TlbyConst::TLMB_BAO_DI_TIMES - 1}});
    // The free draw pays for the first round; the second one needs this token.
    Belongings(session()).give(TlbyConst::TLBY_TLL, 1);
    send<c2s::xlmb_draw>(i64(1));
    step(1.5);
    const auto& rare = widget("TlbyAwardShowView", "img_MB");
    ASSERT_TRUE(rare.visible);
    EXPECT_FALSE(widget("TlbyAwardShowView", "chest").isShown()) << "the chest would shine through the prize";
    if (byKey)
      dispatch(Event::KeyReleased{escapeKey});
    else
      click("TlbyAwardShowView", "img_MB");
    step(0.5);
    EXPECT_FALSE(rare.visible);
    // The item is shown with noEnable, so a touch passes to the panel behind it. Without that, the
    // touch would open the item's description instead of letting the flight go on.
    EXPECT_FALSE(the<ViewManager>().isOpened("ItemTipView"));
  }
}
/// The table names the prize as a piece without a job. Such a piece could never be raised.
TEST_F(TreasureHunts, theRarePrizeFitsThePlayersJob) {
  set(MODULE_TYPE_XUNBAO_BLACK_DATA, {{huntGuarantee, TlbyConst::TLMB_BAO_DI_TIMES - 1}});
  send<c2s::xlmb_draw>(i64(1));
  step(0.3);
  ASSERT_EQ(stored(), 1u);
  const auto& found = the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_TREASURE).begin()->second;
  // Compares names because the type numbers may differ: the table holds the piece without a job,
  // the player receives the one of the same name for Warriors.
  EXPECT_EQ(getItemName(found.item_type), getItemName(hunt().row()->up_item_type));
  EXPECT_EQ(getJobByItemType(found.item_type), Warrior);
}
// Reduces the stage to a single mage's piece, both in the pool and among the wishes. With nothing
// else to win, the test doesn't depend on chance, and it covers both paths by which equipment
// reaches a player.
TEST_F(TreasureHunts, equipmentIsFoundAsThePlayersJobWearsIt) {
  constexpr i64 ofMages = 1012050, ofWarriors = 1011050;
  the<ConfigManager>().replace("TlbyStageData",
                               ::text("stage:i\tend_day:i\tup_item_type:i\tpool_types:l\tpool_nums:l\tpreview_types:l\tpreview_nums:l\t"
                                      "wish_types:l\twish_nums:l\n%s\t7\t%s\t%s\t1\t\t\t%s\t1\n",
                                      hunt().stage(), ofMages, ofMages, ofMages));
  send<c2s::xlmb_draw>(i64(1));
  step(0.3);
  ASSERT_EQ(stored(), 1u);
  EXPECT_EQ(the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_TREASURE).begin()->second.item_type, ofWarriors);
  set(MODULE_TYPE_XBXT_DATA, {{HUNT_DRAWS, TlbyConst::XBXY_COUNT}});
  // The wish is judged by the difference, so a piece that the player already has doesn't disturb
  // the result. The draws set just before are enough for one wish.
  const i64 before = the<BagController>().getItemCount(ofWarriors);
  send<c2s::take_xycj_prize>();
  step(0.3);
  EXPECT_EQ(the<BagController>().getItemCount(ofWarriors), before + 1);
}
TEST_F(TreasureHunts, aDoubleTouchTakesAPrizeFromTheStorage) {
  for (int n = 0; n < 2; ++n) {
    send<c2s::xlmb_draw>(i64(1));
    Belongings(session()).give(TlbyConst::TLBY_TLL, 1);  // pays for the second draw; the first one is free
    step(0.1);
  }
  ASSERT_EQ(stored(), 2u);
  the<ViewManager>().close("TlbyAwardShowView");
  the<ViewManager>().open("TlbyCangKuView");
  // Presses the first cell the given number of times, 0.1 seconds apart, and then waits half a
  // second. The wait lets the run of touches end, so that the next call starts a new one, and
  // gives the request time to be answered.
  const auto touch = [&](int times) {
    for (; times; --times) {
      click("TlbyCangKuView", "CKList.0");
      step(0.1);
    }
    step(0.5);
  };
  touch(2);
  EXPECT_EQ(stored(), 1u);
  EXPECT_FALSE(the<ViewManager>().isOpened("ItemTipView"));
  touch(3);  // only two touches take a prize out; any other number shows it
  EXPECT_EQ(stored(), 1u);
  // Three touches have opened the description. Its right button takes the prize out, which empties
  // the storage.
  click("ItemTipView", "btnRight");
  step(0.5);
  EXPECT_EQ(stored(), 0u);
}
TEST_F(TreasureHunts, tiersAndWishesAreTakenOnce) {
  constexpr int draws = 45, wishes = 2, tiers = 2;  // 45 draws are enough for two wishes and two tiers
  set(MODULE_TYPE_XBXT_DATA, {{HUNT_DRAWS, draws}});
  EXPECT_EQ(hunt().wishesLeft(), wishes);
  EXPECT_TRUE(the<TlbyController>().checkXBZZRed());
  the<ViewManager>().open("xunBaoBZView");
  // Counts the flags that are visible on the wheel, whose eight prizes are numbered from 1. The
  // window shows the flag of a new wish when the arrow has stopped, so this count lags behind the
  // server for a while.
  const auto grantedOnWheel = [this] {
    i64 prizes = 0;
    for (int n = 1; n <= 8; ++n) prizes += widget("TlbyBoxView", ::text("prize_%s.flag", n)).visible;
    return prizes;
  };
  // The same count for the page below the wheel. It too must not betray the result while the arrow
  // still turns.
  const auto grantedInList = [this] {
    i64 prizes = 0;
    for (int n = 0; n < 8; ++n) prizes += widget("xunBaoBZView", ::text("wish_%s.isget", n + 1)).visible;
    return prizes;
  };
  click("xunBaoBZView", "btn_xy");  // makes the first wish, and shows the wheel
  step(0.5);
  EXPECT_EQ(grantedOnWheel(), 0);  // nothing is shown while the arrow turns
  EXPECT_EQ(grantedInList(), 0);
  step(3);  // until the arrow has stopped
  EXPECT_EQ(grantedOnWheel(), 1);
  // Makes the second wish from the wheel itself. The button was disabled during the turn, so this
  // press works only after the step of three seconds.
  click("TlbyBoxView", "btnEnter");
  step(3);
  EXPECT_EQ(grantedOnWheel(), wishes);
  EXPECT_FALSE(widget("TlbyBoxView", "btnEnter").enabled);
  the<ViewManager>().close("TlbyBoxView");
  step(0.5);
  EXPECT_EQ(grantedInList(), wishes);
  // Throws away the tips seen so far, because the check below compares the whole list with one
  // single tip.
  dropTips(*this);
  // Both wishes are used up, so this third press has to be refused: the count stays at 2 and a tip
  // says that there are too few draws.
  click("xunBaoBZView", "btn_xy");
  EXPECT_EQ(hunt().gethasXyCount(), wishes);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"寻宝次数不足"});
  the<ViewManager>().close("xunBaoBZView");

  the<ViewManager>().open("XunBaoZZView");
  // Presses once more than there are prizes. Presses 1 and 2 open the result window and press 3
  // must not; closing the window after each press keeps an old one from passing for a new one.
  for (int press = 1; press <= tiers + 1; ++press) {
    click("XunBaoZZView", "btn");
    step(0.2);
    const bool isPrizeLeft = press <= tiers;
    EXPECT_EQ(the<ViewManager>().isOpened("xunBaoAwardResult"), isPrizeLeft) << press;
    the<ViewManager>().close("xunBaoAwardResult");
  }
  // Tiers 1 and 2 are taken, so the next one open is tier 3.
  EXPECT_EQ(hunt().getNotHaveGetTLMBStage(), tiers + 1);
}
TEST_F(TreasureHunts, addedPrizesCanBeDrawn) {
  auto& calendar = getServer().calendar;
  calendar.mergeCount = 1;
  calendar.mergeDay = 3;  // on this day, TlbyExtraData begins to add prizes
  getServer().sendCalendar();
  // Pays for the 20 batches of 20 draws below. So many draws make it very likely that each added
  // prize turns up.
  Belongings(session()).give(TlbyConst::TLBY_TLL, 400);
  for (int n = 0; n < 20; ++n) {
    send<c2s::xlmb_draw>(i64(20));
    step(0.05);
  }
  const auto extra = the<TlbyController>().getExtraPool().items;
  // With an empty pool the loop below would check nothing and the test would pass without proof.
  ASSERT_FALSE(extra.empty());
  for (auto& prize : extra)
    EXPECT_TRUE(std::ranges::any_of(the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_TREASURE), [&](auto& found) {
      return found.second.item_type == prize.item_type;
    })) << prize.item_type;
}
TEST_F(TreasureHunts, activitiesAndFestivalsAddPrizes) {
  // Sets the days since the merge and returns the number of prizes added on that day. The test
  // calls it with a day that has an activity and again with one that has none, to see the prizes
  // come and go.
  const auto extraOn = [this](i64 day) {
    getServer().calendar.mergeCount = 1;
    getServer().calendar.mergeDay = day;
    getServer().sendCalendar();
    step(0.1);
    return the<TlbyController>().getExtraPool().items.size();
  };
  constexpr i64 ofActivity = 8, ofNothing = 20;  // days since the merge: on one, an activity adds two prizes; on the other, nothing does
  ASSERT_EQ(extraOn(ofActivity), 2u);
  the<ViewManager>().open("TlbyMibaoView");
  click("TlbyMibaoView", "link_act");
  step(0.2);
  EXPECT_TRUE(the<ViewManager>().isOpened("ActSubType_42"));
  Belongings(session()).give(TlbyConst::TLBY_TLL, 20);
  send<c2s::xlmb_draw>(i64(20));
  step(0.3);
  // The window wraps this sentence in a font tag, so the check searches for it instead of
  // comparing the whole text.
  constexpr std::string_view giftOfFestival = "本次寻宝额外获得:坐骑丹*1";
  EXPECT_NE(text("TlbyAwardShowView", "spGetDes").find(giftOfFestival), std::string::npos);
  EXPECT_EQ(extraOn(ofNothing), 0u);
}
/// When a stage ends at midnight, an open window must show the prizes of the next one. Otherwise players would see other prizes than they
/// can win.
TEST_F(TreasureHunts, anOpenWindowShowsTheNextStagesPrizes) {
  auto& calendar = getServer().calendar;
  // Two seconds before midnight on the last day of a stage. The two steps of 0.2 seconds leave the
  // window open well before the change, and the step of four seconds leads past it.
  calendar.set(20261227'235958);
  calendar.openDay = 14;
  getServer().sendCalendar();
  step(0.2);
  the<ViewManager>().open("TlbyMibaoView");
  step(0.2);
  const auto before = linesOf("TlbyMibaoView");
  step(4);  // past midnight
  const auto now = linesOf("TlbyMibaoView");
  EXPECT_NE(now, before);
  the<ViewManager>().close("TlbyMibaoView");
  // A window opened after midnight serves as the measure: the one that stayed open must have shown
  // the same lines.
  the<ViewManager>().open("TlbyMibaoView");
  step(0.2);
  EXPECT_EQ(now, linesOf("TlbyMibaoView"));
}
// The last stage ends on day 21 and returns for days 22 to 28 under the same number. Since the
// number doesn't change, the test checks separately that draws and taken tiers start afresh.
TEST_F(TreasureHunts, theLastStageComesAgainEachWeek) {
  goToDay(21);
  EXPECT_EQ(daysLeft(), 1);
  const i64 last = hunt().stage();
  constexpr i64 firstTierTaken = 1 << 1;  // each tier has a bit
  set(MODULE_TYPE_XBXT_DATA, {{HUNT_DRAWS, 10}, {HUNT_TIERS, firstTierTaken}});
  ASSERT_EQ(hunt().stateOf(1), Claim::Taken);
  goToDay(22);
  EXPECT_EQ(daysLeft(), 7);
  EXPECT_EQ(hunt().stage(), last);
  // Locked, not Taken or Ready: both the bit of the tier and the ten draws of the previous week
  // are gone.
  EXPECT_EQ(hunt().stateOf(1), Claim::Locked);
  set(MODULE_TYPE_XBXT_DATA, {{HUNT_DRAWS, 10}});
  // Within the same week nothing is reset. Ten draws are still there on day 27, and they open the
  // first tier, whose prize can be taken again. Two days remain, 27 and 28.
  goToDay(27);
  EXPECT_EQ(daysLeft(), 2);
  EXPECT_EQ(hunt().stateOf(1), Claim::Ready);
}
/// Accounts hold their stage by its number. So a new stage gets the next free number, even if it takes place before others. An end_day
/// from 1000 on is for merged servers, and has no turn here.
TEST_F(TreasureHunts, anAddedStageHasItsTurn) {
  the<ConfigManager>().replace(
      "TlbyStageData",
      "stage:i\tend_day:i\tup_item_type:i\tpool_types:l\tpool_nums:l\tpreview_types:l\tpreview_nums:l\twish_types:l\t"
      "wish_nums:l\n1\t7\t11010010\n2\t1007\t11010010\n3\t14\t11010010\n4\t10\t11010010\n");
  constexpr i64 first = 1, added = 4, last = 3;
  // The order follows end_day, not the rows: stage 1 runs to day 7, stage 4 from day 8 to 10,
  // stage 3 from day 11 to 14. On day 15 stage 3 starts again, and stage 2 with its 1007 is passed
  // over.
  for (auto [day, stage] : {std::pair{7, first}, {8, added}, {11, last}, {15, last}}) {  // the last one comes again after its end
    goToDay(day);
    EXPECT_EQ(hunt().stage(), stage) << day;
  }
}
/// The last stage of the table is repeated week by week. If an update adds another stage meanwhile, the week goes on to its end, and its
/// draws count. The countdown must not stand at zero.
TEST_F(TreasureHunts, anAddedStageDoesNotEndTheCurrentOne) {
  constexpr i64 dayOfUpdate = 24, endOfWeek = 28, endOfNextWeek = 35, addedStage = 7, draws = 55;
  const std::string rows = the<Files>().read("config/TlbyStageData.tsv").value();
  // The added stage ends either together with the running week or one week later. In both cases
  // its turn must come on day 29 and last seven days.
  for (const i64 endOfAdded : {endOfWeek, endOfNextWeek}) {
    SCOPED_TRACE(endOfAdded);
    // Takes the added row out again before the calendar goes back to day 24. Otherwise the second
    // round would start with the stage that it is about to add.
    the<ConfigManager>().replace("TlbyStageData", rows);
    goToDay(dayOfUpdate);
    // Days 24 to 28, with the current one counted.
    ASSERT_EQ(daysLeft(), 5);
    const i64 currentStage = hunt().stage();
    set(MODULE_TYPE_XBXT_DATA, {{HUNT_DRAWS, draws}});
    const std::string addedRow = ::text("%s\t%s\t5\t1\t11010010\n", addedStage, endOfAdded);  // its pool holds a single thing
    the<ConfigManager>().replace("TlbyStageData", rows + addedRow);

    // A new day makes the stage be worked out again with the longer table. The number and the 55
    // draws must survive this, and the countdown goes from 5 to 4.
    goToDay(dayOfUpdate + 1);
    EXPECT_EQ(daysLeft(), 4);
    EXPECT_EQ(hunt().stage(), currentStage);
    EXPECT_EQ(hunt()[HUNT_DRAWS], draws);

    goToDay(endOfWeek + 1);
    EXPECT_EQ(daysLeft(), 7);
    EXPECT_EQ(hunt().stage(), addedStage);
  }
}
TEST_F(TreasureHunts, withoutAStageThereIsNothingToPress) {
  set(MODULE_TYPE_XBXT_DATA, {{HUNT_STAGE, 0}});
  // The pages must open without a stage, where the hunt has no row in the table to read from.
  for (auto view : {"TlbyMibaoView", "TlbyDaren", "XunBaoZZView", "xunBaoBZView"}) EXPECT_TRUE(the<ViewManager>().open(view)) << view;
  for (auto button : {"btn", "btnPreview"}) EXPECT_FALSE(widget("XunBaoZZView", button).visible) << button;
  EXPECT_FALSE(the<TlbyController>().checkTlmbViewRed());
}
/// The list stands behind the chest. It must not name prizes that are still to fly out.
TEST_F(TreasureHunts, findsAreListedOnceTheChestHasClosed) {
  the<ViewManager>().open("TlbyMibaoView");
  click("TlbyMibaoView", "btnOne");
  step(1.2);
  ASSERT_TRUE(isOpen("TlbyAwardShowView"));
  // The reference is kept over the closing of the chest, so both checks look at the same list:
  // empty behind the chest, filled after it.
  const auto& finds = widget("TlbyMibaoView", "msg").children;
  EXPECT_TRUE(finds.empty());
  the<ViewManager>().close("TlbyAwardShowView");
  step(0.5);
  EXPECT_FALSE(finds.empty());
}
TEST_F(TreasureHunts, aStageMayNameThePiecesThatRaiseTheScore) {
  const i64 usual = hunt().bonuses().front().add_score;
  the<ConfigManager>().replace(
      "TlbyStageData",
      ::text("stage:i\tend_day:i\tup_item_type:i\tpool_types:l\tpool_nums:l\tpreview_types:l\tpreview_nums:l\twish_types:l\t"
             "wish_nums:l\taddi_equip:v\tanimation:v\n%s\t7\t11010010\t\t\t\t\t\t\t{{pos=11,add_score=35}}\t{79918,0.5}\n",
             hunt().stage()));
  // Makes sure that 35 can only come from the new row. If the usual bonus were 35 as well, the
  // check of the page would prove nothing.
  EXPECT_NE(usual, 35);
  EXPECT_EQ(hunt().bonuses().size(), 1u);
  EXPECT_TRUE(the<ViewManager>().open("TlbyDaren"));
  EXPECT_EQ(text("TlbyDaren", "showAdd"), "+35%");
}
TEST_F(TreasureHunts, theWayToAHigherScoreLeadsToBossesWithinReach) {
  the<ViewManager>().open("TlbyDaren");
  // A new player has no score yet, so the button of the first row leads to the bosses instead of
  // taking a prize.
  click("TlbyDaren", "tiers.0.btnGet");
  step(0.5);
  ASSERT_TRUE(isOpen("BossMapView"));
  const Widget& way = widget("BossMapView", "openMapList.0.btnGoto");
  EXPECT_TRUE(way.enabled);
  EXPECT_TRUE(way.flashing) << "the page shows its first bosses, not those to which the way leads";
}
TEST_F(TreasureHunts, aLandWithoutBossesLeavesTheWayToOthersOpen) {
  const auto way = [] { return ask(Ask::getWayToBosses{.look = 0}); };
  const std::string before = way();  // to the strongest bosses, which live on another land
  constexpr std::string_view bossesOfOneLand = "1040200-1040209";
  std::string lands = the<Files>().read("config/TuijianbossData.tsv").value();
  // If the range were no longer in the table, find would return npos and replace would throw, so
  // the test can't pass with an unchanged table by accident.
  lands.replace(lands.find(bossesOfOneLand), bossesOfOneLand.size(), "{}");
  the<ConfigManager>().replace("TuijianbossData", lands);
  EXPECT_EQ(way(), before);
}
TEST_F(TreasureHunts, bossKillsOfAllPlayersOpenChapters) {
  ASSERT_EQ(hunt().getTlbyCurStage(), 1);
  const auto first = table<TlbyChapterData>().find(1);
  const auto monsters = table<MonsterTypeData>().all();
  constexpr i64 bossType = 2;
  const i64 boss = std::ranges::find(monsters, bossType, &MonsterTypeData::type)->id;
  // Reports as many kills as the first chapter asks for, without a fight. Each listener is told in
  // the order of inOrder(), as one kill may have several effects: here it advances the chapter and
  // also gives score.
  for (i64 n = 0; n < first->count; ++n)
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), boss);
  step(0.3);
  EXPECT_EQ(hunt().getTlbyCurStage(), 2);
  EXPECT_GT(hunt().rxdrScore(), 0);
  EXPECT_TRUE(comes("TlbyOpenTip"));
  step(65);  // the popup stays for a minute
  EXPECT_FALSE(isOpen("TlbyOpenTip")) << "it covers the hunt of a player who is away";
  the<ViewManager>().open("TlbyView");
  click("TlbyView", "btnJump");
  step(0.2);
  EXPECT_EQ(hunt().stateOf(*first), Claim::Taken);
  // The entries count from 0, so this is the eighth chapter, far beyond the second one that has
  // just opened. Of the tips, the latest is the one that this press has caused.
  click("TlbyView", "menuList.7");
  EXPECT_EQ(tipsSeen(*this).back(), "前置目标尚未达成");
}
TEST_F(TreasureHunts, prizesMoveFromTheStorageToTheBag) {
  goToTown();  // where no loot comes into the bag meanwhile
  for (i64 n = 0; n < 20; ++n) {
    // Gives the free draw back before each round, so that twenty single draws need no tokens.
    setModule(session(), MODULE_TYPE_XBXT_DATA, HUNT_FREE_USED, 0);
    send<c2s::xlmb_draw>(i64(1));
    step(0.05);
  }
  step(0.3);
  ASSERT_EQ(stored(), 20u);
  the<ViewManager>().close("TlbyAwardShowView");
  the<ViewManager>().open("TlbyCangKuView");
  const Widget& takeAll = widget("TlbyCangKuView", "btn_get");
  EXPECT_FALSE(takeAll.grey);
  const Wealth before = wealthOf(session());  // counts what lies in the storage, too
  click("TlbyCangKuView", "btn_get");
  step(0.5);
  // Moving must neither lose nor double anything: the sum over storage and bag is the same before
  // and after.
  EXPECT_EQ(wealthOf(session()), before);
  EXPECT_EQ(stored(), 0u);
  EXPECT_TRUE(takeAll.grey);
  std::set<i64> things;
  // insert() reports false for a type that is already in the set, which means a second heap of the
  // same thing. Equipment is left out, since its pieces don't share a heap.
  for (auto& [cell, item] : the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_NORMAL))
    if (!judge_is_equip(item)) EXPECT_TRUE(things.insert(item.item_type).second) << item.item_type << " lies in two heaps";
}
