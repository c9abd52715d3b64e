#include "core/data/time.h"
#include "core/ui/view.h"
#include "later.h"
#include "localserver/belongings.h"
#include "localserver/combat.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/contests/Guild/server.h"
#include "qngame/contests/LCZB/LCZBController.h"
#include "qngame/contests/LCZB/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Looks.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/orders.h"
#include "seen.h"

namespace {
/// 2026-12-27 is a Sunday. On merged servers the war is held then, at 20:30.
struct DragonCity : Playing {
  DragonCity() {
    getServer().calendar.mergeCount = 1;
    getServer().calendar.mergeDay = 4;
    getServer().calendar.openDay = 30;
    at(20261227'200000);
    login(Warrior, 300);
  }
  void at(i64 date) {
    getServer().calendar.set(date);
    getServer().sendCalendar();
    step(1.1);
  }
  void fight() {
    at(20261227'203000);
    send<c2s::join_cross_dragon_city>();
    step(0.5);
  }
  void fightByHall() {
    at(20261227'203000);
    the<ViewManager>().open("LCZBBaseView");
    click("LCZBView", "btn_go");
    step(0.5);
  }
  void winAllFlags() { World(session()).beatFoes(1'000'000'000); }
  static constexpr double flagStays = 180;  // seconds after which a flag counts once more, or changes hands
  LCZBController& war = the<LCZBController>();
};
}  // namespace

TEST_F(DragonCity, theWarRunsFromItsStartToItsPrizes) {
  the<ViewManager>().open("LCZBBaseView");
  EXPECT_TRUE(text("LCZBView", "startTime").ends_with("(今晚)")) << text("LCZBView", "startTime");
  click("LCZBView", "btn_go");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"活动未开启"});
  at(20261227'203000);
  EXPECT_EQ(text("LCZBView", "startTime"), "活动进行中");
  click("LCZBView", "btn_go");
  step(0.5);
  ASSERT_EQ(the<MainPlayData>().mapId, LCZBConst::city);
  size_t foes = 0;
  for (auto* fighter : the<SceneController>().getActors(ACTOR_MIRROR)) foes += the<TargetController>().checkIsTargetCanAttack(*fighter);
  EXPECT_TRUE(foes && foes < the<SceneController>().getActors(ACTOR_MIRROR).size());  // fighters don't attack their own guild
  EXPECT_TRUE(the<ViewManager>().isOpened("mainLCZBPanel"));
  click("mainLCZBPanel", "flags.0");  // leads to the flag
  for (int seconds = 0; seconds < 300 && !war.getQZHH(LCZBConst::LQ_TYPE[0]); ++seconds) step(1);
  EXPECT_TRUE(war.getQZHH(LCZBConst::LQ_TYPE[0]));
  winAllFlags();
  World(session()).beatPeople();
  step(1.1);
  EXPECT_EQ(war.getQZHH(LCZBConst::LQ_TYPE[0])->name, "龙腾四海");
  EXPECT_EQ(war.getGrRankInfo().front().id, the<MainPlayData>().playerId);
  constexpr i64 robeOfLords = 60203017, wingsOfFirstLord = 60430031;
  const i64 robes = Belongings(session()).count(robeOfLords), wings = Belongings(session()).count(wingsOfFirstLord);
  at(20261227'210000);
  step(0.5);
  EXPECT_TRUE(the<ViewManager>().isOpened("LCZBView"));
  EXPECT_EQ(text("LCZBView", "s_guild_name"), "龙腾四海");
  EXPECT_TRUE(ask(Ask::isLCHZ{the<MainPlayData>().playerId}));
  EXPECT_EQ(text("LCZBView", "roleBg1.name"), the<MainPlayData>().playerName);
  EXPECT_EQ(ask(Ask::getFirstKingName{}), the<MainPlayData>().playerName);
  EXPECT_EQ(Belongings(session()).count(wingsOfFirstLord), wings + 1);
  EXPECT_EQ(Belongings(session()).count(robeOfLords), robes + 1);
  EXPECT_EQ(war.getRankNames().front(), the<MainPlayData>().playerName);
  EXPECT_FALSE(effects("EffectLayer", "place").empty());  // fireworks
  step(4);
  EXPECT_TRUE(effects("EffectLayer", "place").empty());

  EXPECT_TRUE(renameGuild(session(), "风云再起"));
  step(0.2);
  EXPECT_EQ(war.getLcHHName(), "风云再起");

  getServer().calendar.mergeCount = 2;
  getServer().calendar.mergeDay = 1;
  getServer().sendCalendar();
  step(0.2);
  EXPECT_EQ(ask(Ask::getFirstKingName{}), "");  // the hall offers the first lord's prizes again
}
/// One of the prizes comes from a page of the activity hall, for the first lord after a merge. The lord must get it even if that page is
/// gone when the player comes back.
TEST_F(DragonCity, anAbsentLordGetsAllPrizes) {
  constexpr i64 wingsOfFirstLord = 60430031;
  auto& calendar = getServer().calendar;
  calendar.mergeDay = 7;
  fight();
  step(1.1);
  winAllFlags();
  World(session()).beatPeople();
  at(20261227'205955);  // the others fight on without the player
  const i64 before = Belongings(session()).count(wingsOfFirstLord);
  ++calendar.mergeDay;
  playOn(*this, 20261228'090000);
  step(1.1);
  EXPECT_EQ(Belongings(session()).count(wingsOfFirstLord), before + 1);
}
TEST_F(DragonCity, theLordOfAWarBeforeAMergeIsNotTheFirstAfterIt) {
  fight();
  auto& calendar = getServer().calendar;
  ++calendar.mergeCount;
  calendar.mergeDay = 1;
  playOn(*this, 20261228'090000);  // only now the player learns how the war has ended
  step(1.1);
  EXPECT_NE(the<LCZBController>().getLcHHName(), "虚位以待");
  EXPECT_EQ(ask(Ask::getFirstKingName{}), "");
}
TEST_F(DragonCity, aWarWithoutThePlayerHasALordToo) {
  ASSERT_EQ(war.getLcHHName(), "虚位以待");
  auto& calendar = getServer().calendar;
  calendar.openDay += 2;
  calendar.mergeDay += 2;
  playOn(*this, 20261229'190000);  // the player left before the war, and comes back long after it
  step(1.1);
  EXPECT_NE(the<LCZBController>().getLcHHName(), "虚位以待");
  EXPECT_NE(ask(Ask::getFirstKingName{}), "");
}
TEST_F(DragonCity, openRanksShowTheResultOfTheWar) {
  the<ViewManager>().open("LCZBAwardView");
  const auto first = [this] { return text("LCZBAwardView", "listView.0.name"); };
  const auto before = first();
  at(20261227'203000);  // the war begins
  at(20261227'210000);  // the war ends
  EXPECT_NE(first(), before);
}
/// A flag must bring points to the guild that holds it. Players who leave the flags alone find the other guilds ahead of theirs.
TEST_F(DragonCity, flagsCountForTheirHolders) {
  const auto scoreOfOthers = [this] {
    i64 sum = 0;
    for (auto& guild : war.getHHRankInfo())
      if (guild.name != "龙腾四海") sum += guild.score;
    return sum;
  };
  const auto gainOfOthers = [&] {
    const i64 before = scoreOfOthers();
    getServer().calendar.ahead += flagStays;
    step(1.1);
    return scoreOfOthers() - before;
  };
  constexpr i64 flags = 450, others = 200;  // others: the score that may come from other sources meanwhile
  fight();
  step(2);
  EXPECT_GE(gainOfOthers(), flags);
  winAllFlags();
  step(1);
  EXPECT_LT(gainOfOthers(), others);
}
TEST_F(DragonCity, rivalsTakeUnguardedFlags) {
  constexpr int longest = 900;
  fight();
  const auto isRivals = [this](i64 flag) {
    const auto holder = war.getQZHH(flag);
    return holder && holder->name != "龙腾四海";
  };
  for (int second = 0; second < longest && std::ranges::none_of(LCZBConst::LQ_TYPE, isRivals); ++second) {
    ask(Ask::setAIState{AI_STATA_NONE});
    World(session()).healAll();
    step(1);
    getServer().calendar.ahead -= 1;  // the clock stands still, so the rivals get no flag by waiting
  }
  EXPECT_TRUE(std::ranges::any_of(LCZBConst::LQ_TYPE, isRivals));
}
/// Players who come back to the war aren't shown the same news of a flag again.
TEST_F(DragonCity, aFlagThatChangesHandsIsAnnounced) {
  struct News : Owner {
    i64 flags = 0;
    News() { listen<&News::onNews>(); }
    void onNews(const Event::DragonCityNews& e) { flags += e.text.find("龙腾四海</font>夺下") != std::string::npos; }
  } news;
  fight();
  winAllFlags();
  step(0.1);
  EXPECT_EQ(news.flags, 3);
  send<c2s::join_cross_dragon_city>();
  step(0.5);
  EXPECT_EQ(news.flags, 3);
  line().cut();
  step(6);
  EXPECT_EQ(news.flags, 3);
  server(s2c::cdc_flag_info{1, 1'000'000, "天下无双"});
  EXPECT_EQ(plainText(text("mainLCZBPanel", "notice")), "天下无双夺下龙旗！");
  dispatch(Event::SYNC_ACTIVITY_STATUS{LCZBConst::war, false});
  war.userInfoReset();  // the connection is lost between two wars
  server(s2c::cdc_flag_info{1, 1'000'000, "龙腾四海"});
  EXPECT_EQ(news.flags, 4) << "in the next war it is news again";
}
/// The player's guild can't strike a flag that it has taken until another guild has won it back.
TEST_F(DragonCity, aTakenFlagStandsAgain) {
  fight();
  const auto place = table<BossPosition>().group(LCZBConst::city).front();
  World(session()).enterMap(LCZBConst::city, {place.x, place.y});
  step(0.5);
  const auto canStrike = [&] {
    const auto flag = the<SceneController>().getMonsterByConfigId(place.monsterId);
    EXPECT_TRUE(flag && !flag->isDie());
    return flag && the<TargetController>().checkIsTargetCanAttack(*flag);
  };
  EXPECT_TRUE(canStrike());
  winAllFlags();
  step(0.1);
  EXPECT_TRUE(the<DropController>().getDrops().empty());  // drops would lie below players who are still fighting
  step(6);
  EXPECT_FALSE(canStrike());
  EXPECT_EQ(war.getQZHH(place.monsterId)->name, "龙腾四海");
  World(session()).enterMap(LCZBConst::city, {place.x, place.y});
  step(0.5);
  EXPECT_FALSE(canStrike());  // the player can't strike it after coming again, either
  const auto flag = the<SceneController>().getMonsterByConfigId(place.monsterId);
  Combat(session()).setStatus(flag->getId(), STATUS_POISON, 8);  // the poison is left from the fight for the flag
  step(2);
  EXPECT_EQ(flag->getHp(), flag->getMaxHp());
  getServer().calendar.ahead += flagStays;
  step(1);
  EXPECT_TRUE(canStrike());
  EXPECT_NE(war.getQZHH(place.monsterId)->name, "龙腾四海");
}
/// A renamed guild must keep its flags. Otherwise the player could strike down the guild's own flag again and again, for 150 points each
/// time.
TEST_F(DragonCity, aRenamedGuildKeepsItsFlags) {
  fight();
  const auto place = table<BossPosition>().group(LCZBConst::city).front();
  World(session()).enterMap(LCZBConst::city, {place.x, place.y});
  ASSERT_TRUE(renameGuild(session(), "风云再起"));
  winAllFlags();
  step(6);
  const auto flag = the<SceneController>().getMonsterByConfigId(place.monsterId);
  ASSERT_TRUE(flag && !flag->isDie());
  EXPECT_EQ(war.getQZHH(place.monsterId)->name, "风云再起");
  EXPECT_FALSE(the<TargetController>().checkIsTargetCanAttack(*flag));
}
TEST_F(DragonCity, autoBattleTakesOneFlagAfterTheOther) {
  fightByHall();
  std::set<i64> taken;
  for (int second = 0; second < 600 && taken.size() < LCZBConst::LQ_TYPE.size(); ++second) {
    World(session()).healAll();
    step(1);
    for (const i64 flag : LCZBConst::LQ_TYPE)
      if (const auto holder = war.getQZHH(flag); holder && holder->name == "龙腾四海") taken.insert(flag);
  }
  EXPECT_EQ(taken.size(), LCZBConst::LQ_TYPE.size());
}
/// Auto-battle must fight an enemy beside the player before it strikes a flag or walks to one.
TEST_F(DragonCity, autoBattleFightsEnemiesBesideThePlayerFirst) {
  struct Blows : Owner {
    double since = 0;  // seconds since the player struck a fighter
    Blows() { listen<&Blows::onHurt>(); }
    void onHurt(const Event::Hurt& e) {
      const auto victim = the<SceneController>().getActorVo(e.role_id);
      if (e.attacker == the<MainPlayData>().playerId && victim && victim->isMirror()) since = 0;
    }
  };
  constexpr i64 beside = 5;
  constexpr double patience = 2, moment = 0.1;
  const auto isBeside = [](auto* fighter) {
    const auto me = the<SceneController>().getMainPlayerVo();
    return me && cellsBetween(fighter->getGridPos(), me->getGridPos()) <= beside &&
           the<TargetController>().checkIsTargetCanAttack(*fighter);
  };
  fightByHall();
  step(4);
  Blows blows;
  double met = 0, ignored = 0;
  for (double seconds = 0; seconds < 240; seconds += moment) {
    World(session()).healAll();
    step(moment);
    const bool meets = std::ranges::any_of(the<SceneController>().getActors(ACTOR_MIRROR), isBeside);
    blows.since = meets ? blows.since + moment : 0;
    met += meets * moment;
    ignored += (blows.since > patience) * moment;
  }
  EXPECT_LT(ignored, met / 10);
}
/// Enemies who come close to the player, the hero or the summon must strike, and not just run past.
TEST_F(DragonCity, enemiesStrikeWhomTheyPass) {
  struct Blows : Owner {
    // for each fighter: for how many seconds this one has stood beside the player or a companion without a blow from either side
    std::map<i64, double> since{};
    Blows() { listen<&Blows::onHurt>(); }
    void onHurt(const Event::Hurt& e) { since[e.attacker] = since[e.role_id] = 0; }
  };
  constexpr i64 beside = 3;
  constexpr double patience = 3, moment = 0.1;
  fight();
  step(2);
  Blows blows;
  const auto& scene = the<SceneController>();
  const auto isBeside = [&](const ActorVo& fighter) {
    return the<TargetController>().checkIsTargetCanAttack(fighter) && std::ranges::any_of(scene.getActors(), [&](auto& a) {
             return (a->isMainPlayerType() || a->isMine()) && !a->isDie() && cellsBetween(a->getGridPos(), fighter.getGridPos()) <= beside;
           });
  };
  double met = 0, ignored = 0;
  for (int walk = 0; walk < 12; ++walk) {
    click("mainLCZBPanel", ::text("flags.%s", walk % 3));
    for (double seconds = 0; seconds < 12; seconds += moment) {
      World(session()).healAll();
      step(moment);
      for (auto* fighter : scene.getActors(ACTOR_MIRROR)) {
        double& since = blows.since[fighter->getId()];
        since = isBeside(*fighter) ? since + moment : 0;
        met += (since > 0) * moment;
        ignored += (since > patience) * moment;
      }
    }
  }
  EXPECT_GT(met, 10);
  EXPECT_LT(ignored, 1);
}
TEST_F(DragonCity, aSweepHitsAllRivalsAround) {
  struct Struck : Owner {
    std::set<i64> all{};  // rivals that the player has struck
    Struck() { listen<&Struck::onHurt>(); }
    void onHurt(const Event::Hurt& e) {
      const auto victim = the<SceneController>().getActorVo(e.role_id);
      if (e.attacker == the<MainPlayData>().playerId && victim && victim->isMirror()) all.insert(e.role_id);
    }
  };
  fightByHall();
  step(4);
  Struck struck;
  size_t atOnce = 0;
  for (double seconds = 0; seconds < 1200 && atOnce < 2; seconds += 0.05) {
    World(session()).healAll();
    struck.all.clear();
    step(0.05);
    atOnce = struck.all.size();
  }
  EXPECT_GE(atOnce, 2u);
}
TEST_F(DragonCity, enemiesComeToEachFlag) {
  constexpr int patience = 30;  // seconds, in which two waves of enemies come
  fight();
  for (auto flag : {"flags.0", "flags.1", "flags.2"}) {
    click("mainLCZBPanel", flag);
    step(60);  // enough for the way to the flag
    for (int second = 0, alone = 0; second < 300; ++second) {
      World(session()).healAll();
      step(1);
      const bool meets = std::ranges::any_of(the<SceneController>().getActors(ACTOR_MIRROR),
                                             [](auto* fighter) { return the<TargetController>().checkIsTargetCanAttack(*fighter); });
      alone = meets ? 0 : alone + 1;
      ASSERT_LE(alone, patience) << flag << " " << second;
    }
  }
}
TEST_F(DragonCity, fallenRivalsSoonComeBackOnFoot) {
  fight();
  World(session()).beatPeople();
  step(2);
  std::set<i64> known;
  for (int moment = 0; moment < 180; ++moment) {
    World(session()).healAll();
    step(0.1);
    for (auto* fighter : the<SceneController>().getActors(ACTOR_MIRROR))
      if (known.insert(fighter->getId()).second) EXPECT_GT(cellsBetween(fighter->getGridPos(), World(session()).getCell()), 10);
  }
  EXPECT_FALSE(known.empty());
}
TEST_F(DragonCity, aFlagNeitherWalksNorStrikes) {
  fight();
  click("mainLCZBPanel", "flags.0");  // sends the player to the first flag
  const auto flag = [] { return the<SceneController>().getMonsterByConfigId(LCZBConst::LQ_TYPE[0]); };
  for (int seconds = 0; seconds < 60 && !flag(); ++seconds) step(1);
  ASSERT_TRUE(flag());
  World(session()).enterMap(LCZBConst::city, flag()->getGridPos());
  step(0.1);
  ASSERT_TRUE(flag());
  const auto at = flag()->getGridPos();
  for (int moment = 0; moment < 200; ++moment) {
    ask(Ask::setAIState{AI_STATA_NONE});  // the player only stands beside the flag
    World(session()).healAll();
    step(0.1);
    ASSERT_TRUE(flag());
    EXPECT_EQ(flag()->getGridPos(), at);
    EXPECT_EQ(the<SceneController>().getActorSo(flag()->getId())->getStatesConsts(), States::Idle);
  }
}
/// The notice counts the enemies that the player has beaten since their last fall. The score beside the leave button changes together with
/// the board.
TEST_F(DragonCity, aStreakEndsWithAFall) {
  fight();
  ask(Ask::setAIState{AI_STATA_NONE});
  World world(session());
  const auto notice = [&] {
    step(0.1);
    const auto ranks = war.getGrRankInfo();
    const auto own = std::ranges::find(ranks, the<MainPlayData>().playerId, &DragonCityRank::id);
    EXPECT_NE(text("HudLeaveView", "stateText").find(::text(" %s分", own->score)), std::string::npos);
    return text("mainLCZBPanel", "notice");
  };
  const auto rivals = std::ssize(world.getPeople());
  world.beatPeople();
  EXPECT_NE(notice().find(::text("%s连斩", rivals)), std::string::npos) << notice();
  step(15);  // until other rivals have come
  world.hurtPlayer(1'000'000'000'000);
  world.revive(REVIVE_HERE);
  const auto again = std::ssize(world.getPeople());
  const bool isGodlike = again % 8 == 0;  // each eighth victory of a streak has a text of its own
  world.beatPeople();
  EXPECT_NE(notice().find(isGodlike ? ::text("连斩%s人", again) : ::text("%s连斩", again)), std::string::npos) << notice();
}
TEST_F(DragonCity, returningPlayersSeeTheCurrentScores) {
  fight();
  winAllFlags();
  step(0.5);
  restart();
  login(Warrior, 300);
  const auto& now = the<LCZBController>();
  EXPECT_EQ(now.getHHRankInfo().front().name, "龙腾四海");
  ASSERT_TRUE(now.getQZHH(LCZBConst::LQ_TYPE[0]));
}
TEST_F(DragonCity, theNextWarIsAnnounced) {
  getServer().calendar.mergeDay = 11;  // after the sixth day, wars are held only on Sundays
  getServer().calendar.openDay = 39;
  struct Case {
    i64 date;
    std::string says;
  };
  for (auto& c : {Case{20261227'205959, "已结束"},  // the last second of the war
                  {20261227'210100, "已结束"},
                  {20261228'120000, "1月3日20时30分(6天后)"},
                  {20270102'235900, "1月3日20时30分(1天后)"}}) {
    at(c.date);
    EXPECT_EQ(getNextDragonCityWar().text, c.says) << c.date;
  }
  at(20270103'205900);
  server(s2c::activity_status{LCZBConst::war, false});  // the server's clock is a moment ahead of the client's
  EXPECT_EQ(getNextDragonCityWar().text, "已结束");
}
TEST_F(DragonCity, theWarOfTheDayIsAnnouncedFromMidnightOn) {
  at(20270102'235957);
  the<ViewManager>().open("LCZBView");
  EXPECT_NE(text("LCZBView", "startTime").find("1天后"), std::string::npos);
  step(5);
  EXPECT_NE(text("LCZBView", "startTime").find("今晚"), std::string::npos);
}
/// The page once named only the wars on Sundays.
TEST_F(DragonCity, theWarOfTheSixthDayAfterTheFirstMergeIsAnnounced) {
  auto& calendar = getServer().calendar;
  calendar.mergeDay = 3;
  calendar.openDay = 31;
  at(20261227'210100);
  EXPECT_EQ(getNextDragonCityWar().text, "12月30日20时30分(3天后)");
  calendar.mergeDay = 5;
  calendar.openDay = 33;
  at(20261229'120000);
  EXPECT_EQ(getNextDragonCityWar().text, "12月30日20时30分(1天后)");
  calendar.mergeDay = 6;
  calendar.openDay = 34;
  at(20261230'200000);
  EXPECT_TRUE(getNextDragonCityWar().isTonight) << getNextDragonCityWar().text;
  at(20261230'203000);
  EXPECT_EQ(getNextDragonCityWar().text, "活动进行中");
  send<c2s::join_cross_dragon_city>();
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, LCZBConst::city);
  at(20261230'210100);
  EXPECT_EQ(getNextDragonCityWar().text, "1月3日20时30分(4天后)");
}
/// The sixth day after a merge must have exactly one war, even if it is a Sunday, which also has the weekly war.
TEST_F(DragonCity, isHeldOnTheSixthDayAfterEachMerge) {
  for (const i64 merges : {1, 2, 3})
    for (const i64 date : {20261230, 20270103}) {  // a Wednesday, and a Sunday, when the weekly war is held, too
      const auto held =
          getActivityShowData(Activity_Type_Limit, {.curTime = Time::getTimeByString(date), .mergeDay = 6, .mergeCnt = merges});
      EXPECT_EQ(std::ranges::count(held, LCZBConst::war, [](auto& a) { return a->liveness_id; }), 1) << merges << ", " << date;
    }
}
/// If the connection is lost, the player must be able to fight on at home, where the war is held, too. Afterwards, the player must return
/// to where the journey to the other server began.
TEST_F(DragonCity, aVisitorFightsOnAtHomeAfterALostConnection) {
  constexpr i64 villa = 2002;
  const i64 home = the<MainPlayData>().mapId;
  World(session()).goToCrossServer(villa);
  step(6);
  ASSERT_EQ(the<MainPlayData>().mapId, villa);
  fight();
  line().cut();
  step(6);
  EXPECT_TRUE(isOpen("QuestionView")) << "the player reads why they are at home";
  EXPECT_EQ(the<MainPlayData>().mapId, LCZBConst::city);
  send<c2s::leave_map>();
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
/// On a server that has never been merged, the war is held on the seventh day, and then on Sundays.
TEST_F(DragonCity, beforeAMergeTheServersOwnGuildsFight) {
  auto& calendar = getServer().calendar;
  calendar.mergeCount = calendar.mergeDay = 0;
  calendar.openDay = 5;
  at(20261223'120000);
  EXPECT_EQ(getNextDragonCityWar().text, "12月25日20时30分(2天后)");
  calendar.openDay = 7;
  at(20261225'203000);
  EXPECT_EQ(getNextDragonCityWar().text, "活动进行中");
  the<ViewManager>().open("LCZBBaseView");
  click("LCZBView", "btn_go");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, LCZBConst::city);
  at(20261225'210000);
  EXPECT_EQ(getNextDragonCityWar().text, "12月27日20时30分(2天后)");
}
TEST_F(DragonCity, scoresCountForOneWar) {
  server(s2c::cdc_all_rank_info{{1, 2}, {5}, {"甲"}});
  server(s2c::cdc_one_rank_info{3, 7});
  server(s2c::cdc_all_rank_info{{1}, {6}, {"甲"}});
  ASSERT_EQ(war.getHHRankInfo().size(), 3u);  // a guild that the message leaves out stays on the board
  EXPECT_EQ(war.getHHRankInfo()[0].id, 3);
  server(s2c::cdc_one_urank_info{9, 1, "乙"});
  server(s2c::cdc_one_urank_info{9, 4, "丙"});
  EXPECT_EQ(war.getGrRankInfo()[0].name, "乙");  // a later message about a player only changes the score
  server(s2c::activity_status{LCZBConst::war, false});
  EXPECT_EQ(war.getHHRankInfo().size(), 3u);
  server(s2c::cdc_all_rank_info{{2}, {1}, {"丁"}});
  EXPECT_EQ(war.getHHRankInfo().size(), 1u);
}
/// Players who have only followed a war see who held its flags at the end. The next war begins without holders.
TEST_F(DragonCity, aWarBeginsWithFreeFlags) {
  at(20261227'203000);
  for (int seconds = 0; seconds < 200 && !war.getQZHH(LCZBConst::LQ_TYPE[0]); ++seconds) step(1);
  ASSERT_TRUE(war.getQZHH(LCZBConst::LQ_TYPE[0]));
  at(20261227'210000);
  getServer().calendar.openDay += 7;
  getServer().calendar.mergeDay += 7;
  at(20270103'203000);
  send<c2s::join_cross_dragon_city>();
  step(0.5);
  for (const i64 flag : LCZBConst::LQ_TYPE) EXPECT_FALSE(war.getQZHH(flag)) << flag;
}
TEST_F(DragonCity, playersWhoLeaveTheWarAreNotInvitedAgain) {
  goToTown();
  at(20261227'203000);
  ASSERT_TRUE(comes("guide_force_active"));
  fightByHall();
  ASSERT_EQ(the<MainPlayData>().mapId, LCZBConst::city);
  send<c2s::leave_map>();
  step(1);
  EXPECT_FALSE(comes("guide_force_active"));
}
TEST_F(DragonCity, playersWithoutAGuildAreLedToTheGuilds) {
  at(20261227'203000);
  server(s2c::guild_info{});
  the<ViewManager>().open("LCZBBaseView");
  click("LCZBView", "btn_go");
  step(0.3);
  EXPECT_TRUE(isOpen("guide_recommend_guild"));
}
TEST_F(DragonCity, popupsWaitUntilThePlayerLeavesTheWar) {
  the<ViewManager>().closeAllTopUI();
  fightByHall();
  ASSERT_EQ(the<MainPlayData>().mapId, LCZBConst::city);
  the<ViewManager>().open("JingLiFullView");
  for (int seconds = 0; seconds < 20; ++seconds) {
    World(session()).beatPeople();  // popups must wait even while nobody is left to strike the player
    step(1);
    ASSERT_FALSE(the<ViewManager>().isOpened("JingLiFullView")) << seconds;
  }
  World(session()).enterMap(mainTown, {84, 32});  // away from the bosses of a festival
  for (int seconds = 0; seconds < 20 && !the<ViewManager>().isOpened("JingLiFullView"); ++seconds) step(1);
  EXPECT_TRUE(the<ViewManager>().isOpened("JingLiFullView"));
}
TEST_F(DragonCity, lordsAndOfficersHaveSwordsAndDifferentFaces) {
  constexpr i64 sword = 1001001;
  std::set<std::string> faces;
  for (auto& officer : LCZBConst::DEFAULT_ROLE) {
    EXPECT_EQ(Looks::paintingOf(officer.weaponId).name, Looks::paintingOf(sword).name) << officer.weaponId;
    EXPECT_TRUE(faces.insert(Looks::paintingOf(officer.bodyId).name).second) << officer.bodyId;
  }
}
