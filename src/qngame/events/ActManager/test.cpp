#include <list>

#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/recharge.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "qngame/events/ActManager/pages/BattlePass/BattlePass.h"
#include "qngame/events/ActManager/pages/Chapters/Chapters.h"
#include "qngame/events/ActManager/pages/DiceBoard/DiceBoard.h"
#include "qngame/events/ActManager/pages/LuckySpin/LuckySpin.h"
#include "qngame/events/ActManager/pages/TargetPrizes/TargetPrizes.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/testHall.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
struct HallPages : Hall {
  static bool isKept(const Goods& goods) {  // whether it can be counted in the bag; experience can't
    constexpr i64 heroExperience = 28;
    return goods.itemtype != TASK_PRIZE_TYPE_EXP && goods.itemtype != heroExperience;
  }
  /// The prizes that were taken on all other pages.
  std::vector<std::pair<i64, i64>> takenBeside(const Act& page) {
    std::vector<std::pair<i64, i64>> taken;
    for (auto& act : hall.getActs())
      for (auto& deal : ActRules::of(act.view)->deals(act))
        if (act.badge != page.badge && deal.claim == Claim::Taken) taken.push_back({act.badge, deal.operation});
    return taken;
  }
  void takeAll(const Act& act) {
    tipsSeen(*this);
    go(act.id, act.festival ? SYS_FESTIVAL_1 : SYS_ACTIVITY);
    EXPECT_TRUE(the<ViewManager>().isOpened(act.view));
    giveCosts(act);
    const auto beside = takenBeside(act);
    for (int most = 100; const auto deal = firstReady(act); --most) {
      ASSERT_GT(most, 0) << "operation " << deal->operation << " can be taken again and again";
      const i64 before = owned(deal->goods.front());
      sendOperation(act, deal->operation);
      if (isKept(deal->goods.front()))
        EXPECT_EQ(owned(deal->goods.front()), before + deal->goods.front().num) << "operation " << deal->operation;
    }
    EXPECT_EQ(takenBeside(act), beside) << "two pages remember their prizes by the same number";
    auto refusals = tipsSeen(*this);
    std::erase(refusals, "战令等级成功提升");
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
      step(0.1);
      for (const Act& act : std::vector(hall.getActs())) {
        if (!act.open || !met.insert(act.badge).second) continue;
        SCOPED_TRACE(::text("%s on day %s after %s merges", act.view, day, merges));
        takeAll(act);
      }
    }
  for (auto& act : hall.getActs()) EXPECT_TRUE(met.contains(act.badge)) << act.view << " is never open";
}

TEST_F(HallPages, festivalsFollowEachOtherAndPay) {
  World(session()).enterMap(mainTown);  // away from monsters
  std::set<i64> held, known;
  for (i64 festival = 1; getFestivalTable(festival); ++festival) known.insert(festival);
  constexpr i64 week = 7;
  for (i64 day = 1; day <= week * std::ssize(known); ++day) {
    recharge(session(), greatPayment);
    step(0.1);
    for (const Act& act : std::vector(hall.getActs())) {
      if (!act.festival || !act.open || held.contains(act.festival)) continue;
      SCOPED_TRACE(::text("%s of festival %s", act.view, act.festival));
      takeAll(act);
      setShared(session(), SystemType(SYSTEMDATA_TYPE_FESTIVAL_STAGE + act.festival), act.id, 2);  // uses its tables for merged servers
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

/// Some buttons send another number than their page. When the button for new eggs had the same number as the page, players couldn't smash
/// any egg.
TEST_F(Hall, pagesHaveTheirOwnNumbersOnTheServer) {
  std::map<std::array<i64, 3>, std::pair<i64, std::string_view>> known;
  for (const i64 merges : {0, 1}) {
    beDay(1, merges);
    for (const Act& act : std::vector(hall.getActs())) {
      std::map<std::string_view, i64> numbers{{"its own", act.index}};
      for (auto* server : ActServer::inOrder()) {
        if (!server->serves(act)) continue;
        for (auto& answer : server->steps.answers) {
          const auto* field = std::get_if<std::string_view>(&answer.to);
          if (!field || *field == "new_index" || *field == "type") continue;  // these two fields hold the page's own number
          numbers[*field] = act[*field].number(0);
        }
      }
      for (auto& [field, number] : numbers) {
        const std::pair owner{act.badge, field};
        EXPECT_TRUE(number) << act.title << " lacks " << field;
        EXPECT_EQ(known.emplace(std::array{act.festival, act.script, number}, owner).first->second, owner) << act.title << ": " << number;
      }
    }
  }
}

/// Each page must remember taken prizes under its own keys. Otherwise a player who has taken a prize on one page couldn't take a prize on
/// another page weeks later.
TEST_F(Hall, pagesRememberPrizesSeparately) {
  std::map<std::pair<i64, i64>, i64> prizes;                        // by module and key: the badge of the page that uses them
  std::map<std::tuple<std::string_view, i64, i64>, i64> firstKeys;  // by view, module and first key: the badge
  for (const i64 merges : {0, 1}) {                                 // before any merge, and on the day of the first one
    beDay(1, merges);
    for (const Act& act : std::vector(hall.getActs())) {
      const bool beginsAnew = act.festival || act["x_stage_cfg"];
      if (!beginsAnew && !act.keys.empty())
        EXPECT_EQ(firstKeys.emplace(std::tuple(act.view, act.module, act.keys[0]), act.badge).first->second, act.badge) << act.title;
      for (auto& deal : ActRules::of(act.view)->deals(act)) {
        const i64 module = deal.module ? deal.module : act.module;
        const i64 first = prizes.emplace(std::pair(module, deal.key), act.badge).first->second;
        EXPECT_EQ(first, act.badge) << act.title << ": number " << deal.key << " of module " << module;
      }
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
}  // namespace
/// A page may store a list of numbers from a key on. If the list reached the keys of the next page, progress on one page would also appear
/// on the other.
TEST_F(Hall, eachNumberBelongsToOnePage) {
  for (const i64 merges : {0, 1}) {
    beDay(1, merges);
    const auto dealsOf = [](const PlayerFacts& player, ModuleType module) {
      std::map<i64, std::vector<Deal>> all;
      for (auto& act : getActs(player))
        if (act.module == module && !act.festival) all[act.badge] = ActRules::of(act.view)->deals(act);
      return all;
    };
    std::map<ModuleType, i64> last;
    for (auto& act : hall.getActs())
      for (const i64 key : act.keys) last[act.module] = std::max(last[act.module], key);
    constexpr i64 longestList = 60;
    for (auto& [module, key] : last) {
      const auto before = dealsOf(ServerPlayer(session()), module);
      for (i64 n = 0; n <= key + longestList; ++n)
        for (const i64 value : {20271231, 0x7ffffffe}) {  // a date, and the flags of 30 prizes
          auto changed = dealsOf(ChangedPlayer(session(), module, n, value), module);
          std::erase_if(changed, [&](auto& page) { return page.second == before.at(page.first); });
          std::string names;
          for (auto& [badge, deals] : changed) names += ::text(" %s", badge);
          EXPECT_LE(changed.size(), 1u) << "number " << n << " of module " << int(module) << " = " << value << ":" << names;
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
      for (auto& deal : ActRules::of(act.view)->deals(act))
        if (!deal.module || deal.module == act.module) all.insert(deal.key);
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

/// A row with too few keys once crashed the game.
TEST(ActKeys, missingKeyIsAnError) {
  const List written{10, 20};
  const ActKeys keys = written;
  EXPECT_EQ(keys[1], 20);
  EXPECT_THROW(keys[2], Error);
}

/// A page that comes only once needs no stages in its table, even if all similar pages have them.
TEST_F(Hall, badgesOfPagesNeedNoStages) {
  beDay(8);
  std::list<Value> kept;  // a list, since a Value is remembered by its address
  for (Act act : std::vector(hall.getActs())) {
    if (act.festival || !act["x_stage_cfg"]) continue;
    auto conf = act.conf->entries();
    for (auto table : {"x_cfg", "awards", "prizes", "show_num_cfg", "wares"})
      if (const Value ofStage = act[table][act.stage]) conf.named[table] = ofStage;
    act.conf = &kept.emplace_back(std::move(conf));
    act.stage = 0;
    EXPECT_NO_THROW(ActRules::of(act.view)->isRed(act)) << act.title;
  }
}

TEST_F(Hall, linkFindsTodaysPageOrSaysThatNoneIsOpen) {
  beDay(8);
  tipsSeen(*this);
  go(68);  // the treasure hunt for merged servers, which has the same view as today's
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
  EXPECT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB"));
  go(24);  // the wheel for merged servers
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"活动未开启"});
}

/// The driver opens pages by name. Several acts share this page, and only one of them is open.
TEST_F(Hall, pageOpenedByNameShowsTheOpenAct) {
  beDay(17, 1);
  the<ViewManager>().open("ActSubType_23");
  click("ActSubType_23", "taskList.0.btnGet");
  step(0.2);
  EXPECT_EQ(text("ActSubType_23", "taskList.0.btnGet"), "已领取");
}
TEST_F(Hall, linksToClosedPagesAreHidden) {
  beDay(8);
  EXPECT_TRUE(TransportUtil::checkCanShowGetWay("@use,3,35,14"));
  EXPECT_TRUE(TransportUtil::checkCanShowGetWay("@use,3,35,66"));
  for (auto closed : {"@use,3,35,8", "@use,3,35,18"}) EXPECT_FALSE(TransportUtil::checkCanShowGetWay(closed)) << closed;
}

TEST_F(Hall, linkToAnotherPageKeepsTheHallOpen) {
  beDay(1, 1);
  go(26);
  click("ActSubType_26", "btnGet");
  step(0.3);
  ASSERT_TRUE(the<ViewManager>().isOpened("ActSubTypeRXQB"));
  EXPECT_TRUE(the<ViewManager>().getOpenedUI("ActSubTypeRXQB")->isShow());
}

TEST_F(Hall, pageOfAnActThatEndsCloses) {
  constexpr i64 payments = 10, pass = 12;
  beDay(7);
  go(payments);
  beDay(8);
  go(pass);
  EXPECT_FALSE(the<ViewManager>().isOpened("ActSubType_2"));  // turning to another page would only hide it
}

TEST_F(Hall, monstersLeaveItemsForOpenPages) {
  constexpr i64 token = 60490011;  // the exchange of the fourth week needs it
  const auto hunt = [this](i64 day) {
    beDay(day);
    for (int kills = 0; kills < 500; ++kills)
      for (auto* kill : OnKill::inOrder()) kill->tell(session(), anyMonster);
    return owned({token, 1});
  };
  EXPECT_EQ(hunt(21), 0);
  EXPECT_GT(hunt(22), 0);
}

TEST_F(Hall, buttonIsEnabledAgainAfterARefusal) {
  beDay(1, 1);
  go(23);
  constexpr i64 taken = 10, flagOfTheFirstDay = 1 << 1;  // the server notes the prize as taken without sending that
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
  constexpr i64 passTasks = 13, payments = 69, dice = 110;
  constexpr i64 experience = 1;
  beDay(8);
  EXPECT_TRUE(isRed(passTasks));
  setModule(session(), MODULE_TYPE_CSZL, experience, 1000000);
  EXPECT_FALSE(isRed(passTasks)) << "the pass has no further level";
  recharge(session(), greatPayment);
  EXPECT_TRUE(isRed(payments));
  go(payments);
  EXPECT_FALSE(isRed(payments)) << "its badge goes out after the first look";
  beDay(22);
  EXPECT_TRUE(isRed(dice));
  constexpr i64 layer = 62, cell = 63;
  setModule(session(), MODULE_TYPE_FOURTH_WEEK_EVENT, layer, 99);
  setModule(session(), MODULE_TYPE_FOURTH_WEEK_EVENT, cell, DiceBoard::size);
  EXPECT_FALSE(isRed(dice)) << "the player has finished the last layer";
}

TEST_F(Hall, goalsShowTheRightValues) {
  constexpr i64 challenges = badgeOf(9), chapters = badgeOf(76);
  const std::pair<std::string, i64> values[] = {{"英雄达到", characterOf(OfHero).level}, {"战力达到", characterOf(OfPlayer).fight}};
  beDay(7);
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
  constexpr i64 pack = 1303, pass = 1001, yuan = 98 + 68;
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

TEST_F(Hall, roundWithoutATableIsClosed) {
  constexpr i64 wheel = badgeOf(118), stageKey = 0, firstRound = 10000;
  beDay(9);
  ASSERT_TRUE(hall.findAct(wheel)->open);
  setModule(session(), hall.findAct(wheel)->module, stageKey, firstRound);
  step(0.1);
  EXPECT_FALSE(hall.findAct(wheel)->open);
}

/// After the second merge, the activity hall once had only the treasure draw for eleven days.
TEST_F(Hall, hallHasSeveralPagesEachDay) {
  for (const i64 merges : {0, 1, 2, 5})
    for (i64 day = 1; day <= (merges ? 35 : 28); ++day) {
      beDay(day, merges);
      EXPECT_GT(std::ranges::count_if(hall.getActs(), [](auto& act) { return act.open && !act.festival && act.view != "ActSubTypeRXQB"; }),
                1)
          << "day " << day << " after " << merges << " merges";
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
  for (const i64 day : {1, 6, 12}) EXPECT_EQ(pages(day, 2), pages(day, 7)) << day;
}
TEST_F(Hall, eventStartsAgainAfterItsPause) {
  constexpr i64 wheel = badgeOf(118), hunts = 7, firstDay = 11, roundsOfTheSecondMerge = 30000;
  const auto pass = [this](int days) {
    while (days--) passDay();
  };
  const auto isOpen = [&] { return hall.findAct(wheel)->open; };
  const auto spins = [&] { return LuckySpin(*hall.findAct(wheel)).spins; };
  beDay(firstDay, 2);
  countHunts(session(), hunts);
  pass(4);
  EXPECT_TRUE(isOpen());
  EXPECT_EQ(spins(), 1);
  pass(1);
  EXPECT_FALSE(isOpen());
  pass(5);
  EXPECT_TRUE(isOpen());
  EXPECT_EQ(spins(), 0);
  for (const auto& [round, open] : {std::pair(1, false), {2, true}}) {  // the server may also send the number of the round
    setModule(session(), hall.findAct(wheel)->module, 0, roundsOfTheSecondMerge + round);
    step(0.1);
    EXPECT_EQ(isOpen(), open) << round;
  }
}

TEST_F(Hall, forgottenPrizesAreInTheBag) {
  constexpr i64 lastDay = 7, keysToTheHunt = 60021050;  // the last day of the activity hall's first week
  beDay(lastDay - 1);
  passDay();
  const auto keys = [this] { return Belongings(session()).count(keysToTheHunt); };
  const i64 before = keys();
  const Chapters chapters(*hall.findAct(badgeOf(76)));
  std::map<i64, i64> had;  // how many the player had of each chapter's prize
  for (auto& prize : chapters.prizes) had[prize.chapter] = owned(prize.goods.front());
  passDay();
  EXPECT_GT(keys(), before) << "the keys that the daily challenges had brought";
  for (auto& prize : chapters.prizes) {
    if (prize.forHero) continue;  // the hero gets another piece than the one in the table
    const auto isOpen = [&](auto& row) { return row.chapter == prize.chapter && row.claim == Claim::Locked; };
    EXPECT_EQ(owned(prize.goods.front()) > had[prize.chapter], std::ranges::none_of(chapters.rows, isOpen)) << prize.chapter;
  }
  EXPECT_EQ(tipsSeen(*this).back(), "未领取的活动奖励已发放");
  const auto ofChapters = [&] {
    List all;
    for (auto& prize : chapters.prizes) all.push_back(owned(prize.goods.front()));
    return all;
  };
  const List once = ofChapters();
  passDay();
  EXPECT_EQ(ofChapters(), once);
}

TEST_F(Hall, forgottenPrizesMakeTheNextOnesReady) {
  constexpr i64 feathers = 60161001, kills = 500, pass = 12, tasks = 13;
  beDay(1, 1);
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, ACT_GOAL_KILLS, kills);
  setModule(session(), MODULE_TYPE_MERGE_SRV_PER_DAY, ACT_GOAL_HUNTS, 1);
  const i64 before = Belongings(session()).count(feathers);
  passDay();
  EXPECT_EQ(Belongings(session()).count(feathers), before + 20) << "the treasury's third prize, ready when the first two are taken";

  beDay(0, 0);  // the pages of the merge close before others open
  beDay(14);
  const auto level = [&] { return BattlePass(*hall.findAct(badgeOf(pass))).pass.level; };
  EXPECT_EQ(level(), 0);
  EXPECT_TRUE(firstReady(*hall.findAct(badgeOf(tasks))));
  passDay();
  EXPECT_GT(level(), 0);
  EXPECT_FALSE(firstReady(*hall.findAct(badgeOf(pass)))) << "the prizes of the pass that its tasks had made ready";
}

TEST_F(Hall, lastDayOfAShopAnnouncesNoNewGoods) {
  struct Shop {
    i64 page;
    std::string_view view, timeLabel;
  };
  for (const i64 day : {6, 7}) {
    beDay(day, 1);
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
  tipsSeen(*this);
  passDay();
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
}
