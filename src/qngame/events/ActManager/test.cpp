#include <list>

#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/recharge.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "othertables.h"
#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"
#include "qngame/events/ActManager/pages/Chapters/Chapters.h"
#include "qngame/events/ActManager/pages/DiceBoard/DiceBoard.h"
#include "qngame/events/ActManager/pages/LuckySpin/LuckySpin.h"
#include "qngame/events/ActManager/pages/TargetPrizes/TargetPrizes.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/events/Festival/FestivalPart.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
struct HallPages : Hall {
  static bool isKept(const Goods& goods) {  // whether it can be counted in the bag; experience can't
    return goods.itemtype != TASK_PRIZE_TYPE_EXP && goods.itemtype != TASK_PRIZE_TYPE_HERO_EXP;
  }
  std::vector<std::pair<i64, i64>> takenOnOtherPages(const Act& page) {
    std::vector<std::pair<i64, i64>> taken;
    for (auto& act : hall.getActs())
      for (auto& deal : ActRules::of(act.view)->deals(act))
        if (act.badge != page.badge && deal.claim == Claim::Taken) taken.push_back({act.badge, deal.operation});
    return taken;
  }
  /// Some pages of festivals are only for players who have come back after a long time.
  void countAsReturned() { setModule(session(), festivalModule(ReturningPlayer::callingFriends), ReturningPlayer::Confirmed, 1); }
  void takeAll(const Act& act) {
    dropTips(*this);
    go(act.id, act.festival ? SYS_FESTIVAL_1 : SYS_ACTIVITY);
    EXPECT_TRUE(the<ViewManager>().isOpened(act.view));
    giveCosts(act);
    const auto takenElsewhere = takenOnOtherPages(act);
    constexpr int most = 100;
    int taken = 0;
    while (const auto deal = firstReady(act)) {
      ++taken;
      ASSERT_LE(taken, most) << "operation " << deal->operation << " can be taken again and again";
      const Goods& goods = deal->goods.front();
      const i64 before = owned(goods);
      sendOperation(act, deal->operation);
      if (isKept(goods)) EXPECT_EQ(owned(goods), before + goods.num) << "operation " << deal->operation;
    }
    EXPECT_EQ(takenOnOtherPages(act), takenElsewhere) << "two pages remember their prizes by the same number";
    auto refusals = tipsSeen(*this);
    std::erase(refusals, "战令等级成功提升");  // no refusal: the battle pass has reached a new level
    EXPECT_EQ(refusals, std::vector<std::string>());
  }
};
}  // namespace

/// This also tests future pages, which need no test of their own for this.
TEST_F(HallPages, eachPageOpensOnItsDaysAndPaysOnce) {
  World(session()).enterMap(mainTown);  // away from monsters
  std::set<i64> met;
  for (const i64 merges : {0, 1, 2})
    for (i64 day = 1; day <= 35; ++day) {
      beDay(day, merges);
      recharge(session(), greatPayment);
      countAsReturned();
      step(0.1);
      for (const Act& act : std::vector(hall.getActs())) {
        if (!act.open || !met.insert(act.badge).second) continue;
        SCOPED_TRACE(::text("%s on day %s after %s merges", act.view, day, merges));
        takeAll(act);
      }
    }
  for (auto& act : hall.getActs()) EXPECT_TRUE(met.contains(act.badge)) << act.view << " is never open";
}

/// The table of a page may lack what the page needs, and another page may have code that fails.
TEST_F(Playing, aFaultyPageClosesOnlyItself) {
  ASSERT_TRUE(changeTable("ActivityConf_900000116.table", "fixed_prize = {", "fixd_prize = {"));
  getServer().calendar.openDay = 1;
  login(Warrior, 300);
  the<ViewManager>().open("OpenServerActView");
  step(30);  // time for many badges and new pages
  const auto found = std::exchange(errors(), {});
  ASSERT_EQ(found.size(), 1u) << testing::PrintToString(found);
  EXPECT_TRUE(found[0].starts_with("ActTypeKFQF (ActivityConf_900000116.table, entry 5): fixed_prize is missing in {")) << found[0];
  const auto& acts = the<ActManagerController>().getActs();
  const auto isOpen = [&](std::string_view view) { return std::ranges::find(acts, view, &Act::view)->open; };
  EXPECT_FALSE(isOpen("ActTypeKFQF"));
  EXPECT_TRUE(isOpen("ActTypeMSXS") && isOpen("ActTypeQMTZ"));
}

TEST_F(HallPages, eachFestivalIsHeldAndItsPrizesCanBeTaken) {
  World(session()).enterMap(mainTown);  // away from monsters
  std::set<i64> held, known;
  for (i64 festival = 1; getFestivalTable(festival); ++festival) known.insert(festival);
  constexpr i64 week = 7;
  for (i64 day = 1; day <= week * std::ssize(known); ++day) {
    recharge(session(), greatPayment);
    countAsReturned();
    step(0.1);
    for (const Act& act : std::vector(hall.getActs())) {
      const bool isOfNewFestival = act.festival && !held.contains(act.festival);
      if (!act.open || !isOfNewFestival) continue;
      SCOPED_TRACE(::text("%s of festival %s", act.view, act.festival));
      takeAll(act);

      constexpr i64 forMergedServers = 2;  // the stage in which a page uses its tables for these
      setShared(session(), SystemType(SYSTEMDATA_TYPE_FESTIVAL_STAGE + act.festival), act.id, forMergedServers);
      step(0.1);
      takeAll(Act(*hall.findAct(act.badge)));
    }
    for (auto& act : hall.getActs())
      if (act.festival) held.insert(act.festival);
    getServer().calendar.ahead += Time::day;
    getServer().sendCalendar();
    step(0.1);
  }
  EXPECT_EQ(held, known);
}

/// Requests name the page and some of its buttons by numbers. Returns these numbers, by the field of the page's table that holds each.
static std::map<std::string_view, i64> numbersInRequests(const Act& act) {
  std::map<std::string_view, i64> numbers{{"its own", act.index}};
  for (auto* server : ActServer::inOrder()) {
    if (!server->serves(act)) continue;
    for (auto& answer : server->steps.answers) {
      const auto* number = std::get_if<RequestNumber>(&answer.operationOrNumber);
      const bool isOfButton = number && !number->field.empty();
      if (isOfButton) numbers[number->field] = number->of(act);
    }
  }
  return numbers;
}
/// If a button, such as the one for new eggs, had the same number as a page, players couldn't smash any egg.
TEST_F(Hall, pagesAndButtonsHaveDifferentNumbersInRequests) {
  struct Target {
    i64 festival, script, number;
    auto operator<=>(const Target&) const = default;
  };
  struct Owner {
    i64 badge;               // of the page
    std::string_view field;  // which of the page's numbers it is
    bool operator==(const Owner&) const = default;
  };
  std::map<Target, Owner> owners;
  for (const i64 merges : {0, 1}) {
    beDay(1, merges);
    for (const Act& act : std::vector(hall.getActs()))
      for (auto& [field, number] : numbersInRequests(act)) {
        EXPECT_TRUE(number) << act.title << " lacks " << field;
        const Owner owner{act.badge, field};
        const Owner& first = owners.try_emplace({act.festival, act.script, number}, owner).first->second;
        EXPECT_TRUE(first == owner) << act.title << ": " << number << " is also the number of page " << first.badge << ", " << first.field;
      }
  }
}

/// Each page must remember taken prizes under its own keys. Otherwise a player who has taken a prize on one page couldn't take a prize on
/// another page weeks later.
TEST_F(Hall, pagesRememberPrizesSeparately) {
  std::map<std::pair<i64, i64>, i64> firstUsers;  // by module and key: the badge of the first page that was found to use that number
  for (const i64 merges : {0, 1}) {               // before any merge, and on the day of the first one
    beDay(1, merges);
    for (const Act& act : std::vector(hall.getActs()))
      for (auto& deal : ActRules::of(act.view)->deals(act)) {
        const i64 module = deal.module ? deal.module : act.module;
        const i64 user = firstUsers.try_emplace(std::pair(module, deal.key), act.badge).first->second;
        EXPECT_EQ(user, act.badge) << act.title << ": number " << deal.key << " of module " << module;
      }
  }
}
/// Several pages may have the same view. If their numbers began at the same key, what was done on one page would also count on the other.
/// Only pages whose numbers are set back to 0 before they come again may share a key.
TEST_F(Hall, pagesWithTheSameViewCountSeparately) {
  std::map<std::tuple<std::string_view, i64, i64>, i64> firstUsers;  // by view, module and first key: the badge of the first such page
  for (const i64 merges : {0, 1}) {
    beDay(1, merges);
    for (const Act& act : std::vector(hall.getActs())) {
      const bool beginsAnew = act.festival || act["x_stage_cfg"];
      if (beginsAnew || act.keys.empty()) continue;
      const i64 user = firstUsers.try_emplace(std::tuple(act.view, act.module, act.keys[0]), act.badge).first->second;
      EXPECT_EQ(user, act.badge) << act.title;
    }
  }
}

namespace {
/// The player, but with one number changed.
struct ChangedPlayer : ServerPlayer {
  ChangedPlayer(Session& s, ModuleType module, i64 key, i64 value)
      : ServerPlayer(s), module(module), changed(ServerPlayer::numbers(module)) {
    changed.set(key, value);
  }
  const Numbers& numbers(ModuleType type) const override { return type == module ? changed : ServerPlayer::numbers(type); }
  ModuleType module;
  Numbers changed;
};
/// What the pages that store their numbers in this module offer the player, by badge.
std::map<i64, std::vector<Deal>> dealsByBadge(const PlayerFacts& player, ModuleType module) {
  std::map<i64, std::vector<Deal>> all;
  for (auto& act : getActs(player))
    if (act.module == module && !act.festival) all[act.badge] = ActRules::of(act.view)->deals(act);
  return all;
}
}  // namespace
/// A page may store a list of numbers from a key on. If the list reached the keys of the next page, progress on one page would also appear
/// on the other. So this changes each number that a page could use, and looks which pages show the change.
TEST_F(Hall, eachNumberBelongsToOnePage) {
  constexpr i64 longestList = 60, date = 20271231, flagsOf30Prizes = 0x7ffffffe;
  for (const i64 merges : {0, 1}) {
    beDay(1, merges);
    std::map<ModuleType, i64> highestKeys;
    for (auto& act : hall.getActs())
      for (const i64 key : act.keys) highestKeys[act.module] = std::max(highestKeys[act.module], key);
    for (auto& [module, highestKey] : highestKeys) {
      const auto before = dealsByBadge(ServerPlayer(session()), module);
      for (i64 key = 0; key <= highestKey + longestList; ++key)
        for (const i64 value : {date, flagsOf30Prizes}) {
          List changedPages;
          for (auto& [badge, deals] : dealsByBadge(ChangedPlayer(session(), module, key, value), module))
            if (deals != before.at(badge)) changedPages.push_back(badge);
          EXPECT_LE(changedPages.size(), 1u) << "number " << key << " of module " << int(module) << " = " << value << " changes the pages "
                                             << testing::PrintToString(changedPages);
        }
    }
  }
}

/// When a page comes back after a further merge, its row has other keys. Numbers that aren't stored relative to these keys would still have
/// their old values.
TEST_F(Hall, numbersOfAPageMoveWithItsKeys) {
  beDay(1);
  for (Act act : std::vector(hall.getActs())) {
    if (act.festival || act.keys.empty()) continue;
    const auto keysOfPrizes = [&act] {
      std::set<i64> all;
      for (auto& deal : ActRules::of(act.view)->deals(act)) {
        const bool isKeptWithTheAct = !deal.module || deal.module == act.module;  // numbers in other modules are emptied each midnight
        if (isKeptWithTheAct) all.insert(deal.key);
      }
      return all;
    };
    const auto before = keysOfPrizes();
    constexpr i64 elsewhere = 100000;
    List keys(act.keys.begin(), act.keys.end());
    for (i64& key : keys) key += elsewhere;
    act.keys = keys;
    for (const i64 key : keysOfPrizes()) EXPECT_FALSE(before.contains(key)) << act.title << ": " << key;
  }
}

/// A row with too few keys must not crash the game.
TEST(ActKeys, missingKeyIsAnError) {
  const List written{10, 20};
  const ActKeys keys = written;
  EXPECT_EQ(keys[1], 20);
  EXPECT_THROW(keys[2], Error);
}

/// The act's entry as it would be if the act came only once: its tables have no stages, but directly what is in the current stage.
static Value::Entries confWithoutStages(const Act& act) {
  auto conf = act.conf->entries();
  for (auto table : {"x_cfg", "award_cfg", "show_num_cfg", "reward_show"})
    if (const Value ofStage = act[table][act.stage]) conf.named[table] = ofStage;
  return conf;
}
/// A page that comes only once needs no stages in its table, even if all similar pages have them.
TEST_F(Hall, badgesOfPagesNeedNoStages) {
  beDay(8);
  std::list<Value> kept;  // a list, since a Value is remembered by its address
  for (Act act : std::vector(hall.getActs())) {
    if (act.festival || !act["x_stage_cfg"]) continue;
    act.conf = &kept.emplace_back(confWithoutStages(act));
    act.stage = 0;
    EXPECT_NO_THROW(ActRules::of(act.view)->isRed(act)) << act.title;
  }
}

TEST_F(Hall, linkFindsTodaysPageOrSaysThatNoneIsOpen) {
  beDay(8);
  dropTips(*this);
  go(68);  // the treasure hunt for merged servers, which has the same view as today's
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
  EXPECT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB"));
  go(24);  // the wheel for merged servers
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"活动未开启"});
}

/// The driver opens pages by name. Several acts share this page, and only one of them is open.
TEST_F(Hall, pageOpenedByNameShowsTheOpenAct) {
  constexpr i64 daysSinceMerge = 17, merges = 1;
  beDay(daysSinceMerge, merges);
  the<ViewManager>().open("ActSubType_23");
  click("ActSubType_23", "taskList.0.btnGet");
  step(0.2);
  EXPECT_EQ(text("ActSubType_23", "taskList.0.btnGet"), "已领取");
}
TEST_F(Hall, linksToClosedPagesAreHidden) {
  beDay(8);
  const auto isShown = [](int page) { return TransportUtil::checkCanShowGetWay(TransportUtil::wayTo(SYS_ACTIVITY, page)); };
  for (int ofSecondWeek : {14, 66}) EXPECT_TRUE(isShown(ofSecondWeek)) << ofSecondWeek;
  constexpr int shopOfFirstWeek = 8, giftsOfThirdWeek = 18;
  for (int closed : {shopOfFirstWeek, giftsOfThirdWeek}) EXPECT_FALSE(isShown(closed)) << closed;
}

TEST_F(Hall, linkToAnotherPageKeepsTheHallOpen) {
  beDay(1, oneMerge);
  go(26);
  click("ActSubType_26", "btnGet");  // leads to the treasure hunt, which is another page of the hall
  step(0.3);
  ASSERT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB"));
  EXPECT_TRUE(the<ViewManager>().getOpenedUI("ActSubTypeRXQB")->isShow());
}

TEST_F(Hall, aPageClosesWhenItsActEnds) {
  constexpr i64 payments = 10, pass = 12;  // the act of payments ends with day 7
  constexpr auto viewOfPayments = "ActSubType_2";
  beDay(7);
  go(payments);
  beDay(8);
  go(pass);
  EXPECT_FALSE(the<ViewManager>().isOpened(viewOfPayments));  // turning to another page would only hide it
}

TEST_F(Hall, monstersLeaveItemsForOpenPages) {
  constexpr i64 token = 60490011;  // the exchange of the fourth week needs it
  const auto hunt = [this](i64 day) {
    beDay(day);
    for (int kills = 0; kills < 500; ++kills)
      for (auto* kill : OnKill::inOrder()) kill->tell(session(), anyMonster);
    return owned(token);
  };
  EXPECT_EQ(hunt(21), 0);
  EXPECT_GT(hunt(22), 0);
}

TEST_F(Hall, aPressWithoutDiamondsShowsWhereToGetSome) {
  beDay(3, oneMerge);
  Belongings own(session());
  ASSERT_TRUE(own.spend(Diamond, own.money(Diamond)));
  constexpr i64 mysteryShop = 94;
  go(mysteryShop);
  for (const char* button : {"stage_list.0.btn_lq", "btnRefresh"}) {
    click("ActSubType_94", button);
    EXPECT_TRUE(isOpen("GetWayView")) << button;
    the<ViewManager>().close("GetWayView");
  }
}

TEST_F(Hall, buttonIsEnabledAgainAfterARefusal) {
  beDay(1, oneMerge);
  go(23);
  constexpr i64 taken = 10;
  constexpr i64 flagOfTheFirstDay = 1 << 1;
  // The server notes the prize as taken, but doesn't send that to the client.
  session().character.part<Modules>().player[MODULE_TYPE_MERGE_SRV_ALL].set(taken, flagOfTheFirstDay);
  click("ActSubType_23", "taskList.0.btnGet");
  EXPECT_FALSE(widget("ActSubType_23", "taskList.0.btnGet").isUsable());
  step(0.2);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"已经领取过了"});
  EXPECT_TRUE(widget("ActSubType_23", "taskList.0.btnGet").enabled);
}

TEST_F(Hall, badgesGoOutWhenNothingIsLeftToDo) {
  const auto isRed = [this](i64 page) {
    step(0.1);
    return hall.check_red_dot(badgeOf(page));
  };
  constexpr i64 passTasks = 13, dice = 110;
  constexpr i64 experience = 1;
  beDay(8);
  EXPECT_TRUE(isRed(passTasks));
  setModule(session(), MODULE_TYPE_CSZL, experience, 1000000);
  EXPECT_FALSE(isRed(passTasks)) << "the pass has no further level";
  beDay(22);
  EXPECT_TRUE(isRed(dice));
  constexpr i64 layer = 62, cell = 63;
  setModule(session(), MODULE_TYPE_FOURTH_WEEK_EVENT, layer, 99);
  setModule(session(), MODULE_TYPE_FOURTH_WEEK_EVENT, cell, DiceBoard::size);
  EXPECT_FALSE(isRed(dice)) << "the player has finished the last layer";
}

/// Until the server says which stage of an act is on, the client goes by the days in the act's table.
TEST_F(Hall, serverCanCloseAnActThatComesInStages) {
  constexpr i64 wheel = 118, stage = 0;
  beDay(9);
  const auto isOpen = [&](i64 sentStage) {
    setModule(session(), MODULE_TYPE_LUCKY_WHEEL, stage, sentStage);
    step(0.1);
    return hall.findAct(badgeOf(wheel))->open;
  };
  EXPECT_TRUE(hall.findAct(badgeOf(wheel))->open);
  EXPECT_FALSE(isOpen(0));
  EXPECT_TRUE(isOpen(1));
}

TEST_F(Hall, goalsShowTheRightValues) {
  constexpr i64 challenges = badgeOf(9);
  constexpr i64 chapters = badgeOf(76);
  beDay(7);
  const std::pair<std::string, i64> values[] = {{"英雄达到", characterOf(OfHero).level}, {"战力达到", characterOf(OfPlayer).fight}};
  const auto check = [&](const std::string& goal, i64 have) {
    for (auto& [words, value] : values)
      if (goal.starts_with(words)) EXPECT_EQ(have, value) << goal;
  };
  for (auto& [words, value] : values) EXPECT_GT(value, 0) << words;
  for (auto& row : TargetPrizes(*hall.findAct(challenges)).rows) check(row.conf->req_des, row.have);
  for (auto& row : Chapters(*hall.findAct(chapters)).rows) check(row.conf->req_des, row.have);
}

TEST_F(Hall, bossOfAnEventStaysAliveInTheBossHall) {
  constexpr i64 map = 414, boss = 3810200;
  EXPECT_TRUE(fightBoss(session(), map, boss));
  EXPECT_FALSE(fightBoss(session(), map, boss)) << "a second fight would end the first one, and its prize would be lost";
  for (int seconds = 0; seconds < 60 && World(session()).countFoes(); ++seconds) step(1);
  EXPECT_EQ(World(session()).countFoes(), 0);
  EXPECT_TRUE(bossStands(session(), boss));
  step(6);
  EXPECT_NE(World(session()).getMap(), map) << "the player is led back after the fight";
}

/// The pages that sell the pack and the pass are open on day 9. On day 15 they are over.
TEST_F(Hall, latePaymentBringsDiamonds) {
  constexpr i64 pack = 1303;
  constexpr i64 pass = 1001;
  constexpr i64 yuan = 98 + 68;
  Belongings own(session());
  const auto pay = [&] {
    const i64 before = own.money(Diamond);
    for (i64 id : {pack, pass}) recharge(session(), id);
    return own.money(Diamond) - before;
  };
  beDay(9);
  EXPECT_EQ(pay(), 0);
  beDay(15);
  EXPECT_EQ(pay(), 10 * yuan);
}

namespace {
constexpr i64 wheel = badgeOf(118);  // findAct() finds a page by its badge
constexpr i64 stageKey = 0;          // of the wheel's number that says which stage or round the server has chosen
/// The number of an event's round. Rounds count from 0 after each merge.
constexpr i64 numberOfRound(i64 merges, i64 round) { return (merges + 1) * 10000 + round; }
}  // namespace
/// The wheel's table has rounds only after merges.
TEST_F(Hall, roundWithoutATableIsClosed) {
  beDay(9);
  ASSERT_TRUE(hall.findAct(wheel)->open);
  setModule(session(), hall.findAct(wheel)->module, stageKey, numberOfRound(0, 0));
  step(0.1);
  EXPECT_FALSE(hall.findAct(wheel)->open);
}

/// Also after several merges, the activity hall must never have only the treasure draw.
TEST_F(Hall, hallHasSeveralPagesEachDay) {
  for (const i64 merges : {0, 1, 2, 5}) {
    const i64 dayBeforeNextMerge = merges ? 35 : 28;
    for (i64 day = 1; day <= dayBeforeNextMerge; ++day) {
      beDay(day, merges);
      const auto isOpenBesideTheDraw = [](auto& act) { return act.open && !act.festival && act.view != "ActSubTypeRXQB"; };
      EXPECT_GT(std::ranges::count_if(hall.getActs(), isOpenBesideTheDraw), 1) << "day " << day << " after " << merges << " merges";
    }
  }
}
TEST_F(Hall, laterMergesRepeatTheLastOneInTheTables) {
  const auto pages = [this](i64 day, i64 merges) {
    beDay(day, merges);
    List open;
    for (auto& act : hall.getActs())
      if (act.open && !act.festival) open.push_back(act.id);
    return open;
  };
  constexpr i64 lastInTables = 2, later = 7;
  for (const i64 day : {1, 6, 12}) EXPECT_EQ(pages(day, lastInTables), pages(day, later)) << day;
}
/// After the second merge, the wheel is open for five days from day 11 on, then closed for five days, and so on.
TEST_F(Hall, eventStartsAgainAfterItsPause) {
  constexpr i64 huntsForOneSpin = 7, firstDay = 11;
  const auto pass = [this](int days) {
    while (days--) passDay();
  };
  const auto isOpen = [&] { return hall.findAct(wheel)->open; };
  const auto spins = [&] { return LuckySpin(*hall.findAct(wheel)).spins; };
  beDay(firstDay, 2);
  countHunts(session(), huntsForOneSpin);
  pass(4);
  EXPECT_TRUE(isOpen());
  EXPECT_EQ(spins(), 1);
  pass(1);
  EXPECT_FALSE(isOpen());
  pass(5);
  EXPECT_TRUE(isOpen());
  EXPECT_EQ(spins(), 0);
}
/// The server may also send which round of an event it is. The wheel's rounds count from 0, and every second one is a pause.
TEST_F(Hall, theServerMayChooseTheRoundOfAnEvent) {
  constexpr i64 firstDayOfRound2 = 21, merges = 2;
  beDay(firstDayOfRound2, merges);
  const auto isOpenInRound = [&](i64 round) {
    setModule(session(), hall.findAct(wheel)->module, stageKey, numberOfRound(merges, round));
    step(0.1);
    return hall.findAct(wheel)->open;
  };
  EXPECT_FALSE(isOpenInRound(1));
  EXPECT_TRUE(isOpenInRound(2));
}

TEST_F(Hall, forgottenPrizesAreInTheBag) {
  constexpr i64 lastDay = 7, keysToTheHunt = 60021050;  // the last day of the activity hall's first week
  constexpr i64 pageOfChapters = badgeOf(76);
  beDay(lastDay - 1);
  passDay();  // hands out what was forgotten on earlier days
  const Chapters chapters(*hall.findAct(pageOfChapters));
  const auto countKeys = [this] { return Belongings(session()).count(keysToTheHunt); };
  const auto countPrizes = [&] {
    std::map<i64, i64> ofChapter;  // how many the player has of each chapter's prize
    for (auto& prize : chapters.prizes) ofChapter[prize.chapter] = owned(prize.goods.front());
    return ofChapter;
  };
  const i64 keysBefore = countKeys();
  auto before = countPrizes();

  passDay();
  EXPECT_EQ(tipsSeen(*this).back(), "未领取的活动奖励已发放");
  EXPECT_GT(countKeys(), keysBefore) << "the keys that the daily challenges had brought";
  auto after = countPrizes();
  for (auto& prize : chapters.prizes) {
    if (prize.forHero) continue;  // the hero gets another piece than the one in the table
    const auto isUnfinished = [&](auto& row) { return row.chapter == prize.chapter && row.claim == Claim::Locked; };
    const bool isFinished = std::ranges::none_of(chapters.rows, isUnfinished);
    const bool isPaid = after[prize.chapter] > before[prize.chapter];
    EXPECT_EQ(isPaid, isFinished) << prize.chapter;
  }

  passDay();
  EXPECT_EQ(countPrizes(), after) << "forgotten prizes come only once";
}

/// At midnight, players get the prizes that they have forgotten, and also those that become ready by that.
TEST_F(Hall, forgottenPrizesMakeTheNextOnesReady) {
  // In the treasury, the third prize is ready once the first two are taken.
  constexpr i64 thirdPrize = 60161001, enoughKills = 500, enoughHunts = 1;
  const auto countThird = [this] { return Belongings(session()).count(thirdPrize); };
  beDay(1, oneMerge);
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, ACT_GOAL_KILLS, enoughKills);
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, ACT_GOAL_HUNTS, enoughHunts);
  const i64 before = countThird();
  passDay();
  EXPECT_EQ(countThird(), before + 20);

  // The tasks of the battle pass raise its level, and each level has a prize.
  const auto pass = [this] { return *hall.findAct(badgeOf(usualPassPage)); };
  const auto level = [&] { return BattlePass(pass()).pass.level; };
  beDay(0, 0);  // the pages of the merge close before others open
  constexpr i64 lastDayOfThePass = 14;
  beDay(lastDayOfThePass);
  EXPECT_EQ(level(), 0);
  EXPECT_TRUE(firstReady(*hall.findAct(badgeOf(usualTasksPage))));
  passDay();
  EXPECT_GT(level(), 0);
  EXPECT_FALSE(firstReady(pass()));
}

TEST_F(Hall, lastDayOfAShopAnnouncesNoNewGoods) {
  struct Shop {
    i64 page;
    std::string_view view, timeLabel;
  };
  for (const i64 day : {6, 7}) {
    beDay(day, oneMerge);
    for (auto& [page, view, timeLabel] : {Shop{25, "ActSubType_25", "my_act_time"}, {94, "ActSubType_94", "refresh_time"}}) {
      go(page);
      EXPECT_EQ(text(view, timeLabel).find("商品") != std::string::npos, day < 7) << view;
    }
  }
}

TEST_F(Hall, closedPagesPayNothing) {
  constexpr i64 lastDay = 7;
  setTurns(session(), OfPlayer, 0);
  getServer().character.level = 20;  // too low for the activity hall
  beDay(lastDay);
  dropTips(*this);
  passDay();  // a player of the hall would now get forgotten prizes, and a tip would say so
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
}
