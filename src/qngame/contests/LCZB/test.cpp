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
#include "qngame/shared/TargetTask/Targets.h"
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
  static constexpr i64 warBegins = 20261227'203000, warEnds = 20261227'210000;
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
    step(1.1);  // the server sends once a second which events have begun or ended
  }
  void joinWar() {
    at(warBegins);
    send<c2s::join_cross_dragon_city>();
    step(0.5);
  }
  void enterThroughHall() {
    at(warBegins);
    the<ViewManager>().open("LCZBBaseView");
    click("LCZBView", "btn_go");
    step(0.5);
  }
  void winAllFlags() { World(session()).beatFoes(1'000'000'000); }
  /// The player has won the war, and is the first lord since the merge of the servers.
  void endWarAsFirstLord() {
    const auto& me = the<MainPlayData>();
    const auto owned = [this](i64 item) { return Belongings(session()).count(item); };
    constexpr i64 robeOfLords = 60203017;
    const i64 robes = owned(robeOfLords);
    const i64 wings = owned(wingsOfFirstLord);
    at(warEnds);
    step(0.5);
    EXPECT_TRUE(the<ViewManager>().isOpened("LCZBView"));
    EXPECT_EQ(text("LCZBView", "s_guild_name"), ownGuild);
    EXPECT_TRUE(ask(Ask::isLCHZ{me.playerId}));
    EXPECT_EQ(text("LCZBView", "roleBg1.name"), me.playerName);
    EXPECT_EQ(ask(Ask::getFirstKingName{}), me.playerName);
    EXPECT_EQ(owned(wingsOfFirstLord), wings + 1);
    EXPECT_EQ(owned(robeOfLords), robes + 1);
    EXPECT_EQ(war.getRankNames().front(), me.playerName);
    const auto hasFireworks = [this] { return !effects("EffectLayer", "place").empty(); };
    EXPECT_TRUE(hasFireworks());
    step(4);
    EXPECT_FALSE(hasFireworks());
  }
  static constexpr std::string_view ownGuild = "龙腾四海";
  static constexpr i64 wingsOfFirstLord = 60430031;
  static constexpr double holdTime = 180;  // seconds after which a flag counts once more, or changes hands
  LCZBController& war = the<LCZBController>();
};
}  // namespace

TEST_F(DragonCity, theWarRunsFromItsStartToItsPrizes) {
  const auto& me = the<MainPlayData>();
  const auto holderOfFlag = [this] { return war.getQZHH(LCZBConst::LQ_TYPE[0]); };  // the guild that holds the first flag; null: none

  the<ViewManager>().open("LCZBBaseView");
  EXPECT_TRUE(text("LCZBView", "startTime").ends_with("(今晚)")) << text("LCZBView", "startTime");
  click("LCZBView", "btn_go");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"活动未开启"});

  at(warBegins);
  EXPECT_EQ(text("LCZBView", "startTime"), "活动进行中");
  click("LCZBView", "btn_go");
  step(0.5);
  ASSERT_EQ(me.mapId, LCZBConst::city);
  EXPECT_TRUE(the<ViewManager>().isOpened("mainLCZBPanel"));
  const auto fighters = the<SceneController>().getActors(ACTOR_MIRROR);
  const auto isFoe = [](auto* fighter) { return the<TargetController>().checkIsTargetCanAttack(*fighter); };
  EXPECT_TRUE(std::ranges::any_of(fighters, isFoe));
  EXPECT_FALSE(std::ranges::all_of(fighters, isFoe)) << "the player can attack their own guild";
  click("mainLCZBPanel", "flags.0");  // leads to the flag
  for (int seconds = 0; seconds < 300 && !holderOfFlag(); ++seconds) step(1);
  EXPECT_TRUE(holderOfFlag());
  winAllFlags();
  World(session()).beatPeople();
  step(1.1);
  EXPECT_EQ(holderOfFlag()->name, ownGuild);
  EXPECT_EQ(war.getGrRankInfo().front().id, me.playerId);

  endWarAsFirstLord();
  EXPECT_EQ(getTargetTaskPro(myself(), TARGET_SIEGES_WON), 1);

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
  auto& calendar = getServer().calendar;
  calendar.mergeDay = 7;
  joinWar();
  step(1.1);
  winAllFlags();
  World(session()).beatPeople();
  at(20261227'205955);  // the others fight on without the player
  const i64 before = Belongings(session()).count(wingsOfFirstLord);
  ++calendar.mergeDay;             // tomorrow, the page is gone
  playOn(*this, 20261228'090000);  // the player leaves now, and comes back tomorrow
  step(1.1);
  EXPECT_EQ(Belongings(session()).count(wingsOfFirstLord), before + 1);
}
/// A new server has its first war on its seventh day.
TEST_F(DragonCity, theFirstLordOfANewServerGetsThePrizesOfTheHall) {
  auto& calendar = getServer().calendar;
  calendar.mergeCount = calendar.mergeDay = 0;
  calendar.openDay = 7;
  joinWar();
  step(1.1);
  winAllFlags();
  World(session()).beatPeople();
  constexpr i64 onlyForTheFirstLord = 60035001;
  const i64 before = Belongings(session()).count(onlyForTheFirstLord);
  at(warEnds);
  step(0.5);
  EXPECT_EQ(ask(Ask::getFirstKingName{}), the<MainPlayData>().playerName);
  EXPECT_EQ(Belongings(session()).count(onlyForTheFirstLord), before + 100);
}
TEST_F(DragonCity, aWarBeforeAMergeMakesNobodyTheFirstLordAfterIt) {
  joinWar();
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
  calendar.openDay += 2;  // two days pass, but playOn() changes only the date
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
  at(warBegins);
  at(warEnds);
  EXPECT_NE(first(), before);
}
/// A flag must bring points to the guild that holds it. Players who leave the flags alone find the other guilds ahead of theirs.
TEST_F(DragonCity, flagsCountForTheirHolders) {
  const auto scoreOfOthers = [this] {
    i64 sum = 0;
    for (auto& guild : war.getHHRankInfo())
      if (guild.name != ownGuild) sum += guild.score;
    return sum;
  };
  const auto gainOfOthers = [&] {
    const i64 before = scoreOfOthers();
    getServer().calendar.ahead += holdTime;
    step(1.1);
    return scoreOfOthers() - before;
  };
  constexpr i64 scoreOfFlags = 450, mostFromOtherSources = 200;
  joinWar();
  step(2);
  EXPECT_GE(gainOfOthers(), scoreOfFlags);
  winAllFlags();
  step(1);
  EXPECT_LT(gainOfOthers(), mostFromOtherSources);
}
TEST_F(DragonCity, rivalsTakeUnguardedFlags) {
  constexpr int longest = 900;
  joinWar();
  const auto isRivals = [this](i64 flag) {
    const auto holder = war.getQZHH(flag);
    return holder && holder->name != ownGuild;
  };
  for (int second = 0; second < longest && std::ranges::none_of(LCZBConst::LQ_TYPE, isRivals); ++second) {
    ask(Ask::setAIState{AI_STATA_NONE});
    World(session()).healAll();
    step(1);
    getServer().calendar.ahead -= 1;  // the clock stands still: after `holdTime`, rivals would get the flags without a fight
  }
  EXPECT_TRUE(std::ranges::any_of(LCZBConst::LQ_TYPE, isRivals));
}
/// Players who come back to the war aren't shown the same news of a flag again.
TEST_F(DragonCity, aFlagThatChangesHandsIsAnnounced) {
  struct News : Owner {
    i64 flags = 0;  // how often the player's guild was said to have taken a flag
    News() { listen<&News::onNews>(); }
    void onNews(const Event::DragonCityNews& e) { flags += e.text.find("龙腾四海</font>夺下") != std::string::npos; }
  } news;
  const auto guildTakesFirstFlag = [this](std::string_view guild) {
    server(s2c::cdc_flag_info{.index = 1, .guild_id = 1'000'000, .name = std::string(guild)});
  };
  joinWar();
  winAllFlags();
  step(0.1);
  EXPECT_EQ(news.flags, 3);
  send<c2s::join_cross_dragon_city>();
  step(0.5);
  EXPECT_EQ(news.flags, 3) << "after coming again";
  line().cut();
  step(6);
  EXPECT_EQ(news.flags, 3) << "after a lost connection";

  guildTakesFirstFlag("天下无双");
  EXPECT_EQ(plainText(text("mainLCZBPanel", "notice")), "天下无双夺下龙旗！");

  dispatch(Event::SYNC_ACTIVITY_STATUS{LCZBConst::war, false});
  war.userInfoReset();  // the connection is lost between two wars
  guildTakesFirstFlag(ownGuild);
  EXPECT_EQ(news.flags, 4) << "in the next war it is news again";
}
/// A taken flag stands up again. The player's guild can't strike it until another guild has won it back.
TEST_F(DragonCity, aGuildCantStrikeItsOwnFlag) {
  joinWar();
  const auto place = table<BossPosition>().group(LCZBConst::city).front();
  World(session()).enterMap(LCZBConst::city, {place.x, place.y});
  step(0.5);
  const auto flag = [&] { return the<SceneController>().getMonsterByConfigId(place.monsterId); };
  const auto canStrike = [&] {
    EXPECT_TRUE(flag() && !flag()->isDie());
    return flag() && the<TargetController>().checkIsTargetCanAttack(*flag());
  };
  const auto holder = [&] { return war.getQZHH(place.monsterId)->name; };  // the guild that has taken the flag
  EXPECT_TRUE(canStrike());
  winAllFlags();
  step(0.1);
  EXPECT_TRUE(the<DropController>().getDrops().empty());  // drops would lie below players who are still fighting
  step(6);                                                // until the flag stands again
  EXPECT_EQ(holder(), ownGuild);
  EXPECT_FALSE(canStrike());
  World(session()).enterMap(LCZBConst::city, {place.x, place.y});
  step(0.5);
  EXPECT_FALSE(canStrike()) << "after coming again";

  Combat(session()).setStatus(flag()->getId(), STATUS_POISON, 8);
  step(2);
  EXPECT_EQ(flag()->getHp(), flag()->getMaxHp()) << "poison from the last fight must not harm the guild's own flag";

  getServer().calendar.ahead += holdTime;  // meanwhile another guild wins it back
  step(1);
  EXPECT_NE(holder(), ownGuild);
  EXPECT_TRUE(canStrike());
}
/// If a new name made the guild's own flags look like a rival's, the player could strike them down again and again, for 150 points each
/// time.
TEST_F(DragonCity, aRenamedGuildCantStrikeItsOwnFlag) {
  joinWar();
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
  enterThroughHall();
  std::set<i64> taken;
  for (int second = 0; second < 600 && taken.size() < LCZBConst::LQ_TYPE.size(); ++second) {
    World(session()).healAll();
    step(1);
    for (const i64 flag : LCZBConst::LQ_TYPE)
      if (const auto holder = war.getQZHH(flag); holder && holder->name == ownGuild) taken.insert(flag);
  }
  EXPECT_EQ(taken.size(), LCZBConst::LQ_TYPE.size());
}
/// Auto-battle must fight an enemy beside the player before it strikes a flag or walks to one.
TEST_F(DragonCity, autoBattleFightsEnemiesBesideThePlayerFirst) {
  struct Blows : Owner {
    double waited = 0;  // for how many seconds enemies have stood beside the player without a blow at any of them
    Blows() { listen<&Blows::onHurt>(); }
    void onHurt(const Event::Hurt& e) {
      const auto victim = the<SceneController>().getActorVo(e.role_id);
      if (e.attacker == the<MainPlayData>().playerId && victim && victim->isMirror()) waited = 0;
    }
  };
  constexpr i64 beside = 5;
  constexpr double patience = 2, moment = 0.1;
  const auto isEnemyBesidePlayer = [](auto* fighter) {
    const auto me = the<SceneController>().getMainPlayerVo();
    return me && cellsBetween(fighter->getGridPos(), me->getGridPos()) <= beside &&
           the<TargetController>().checkIsTargetCanAttack(*fighter);
  };
  enterThroughHall();
  step(4);
  Blows blows;
  double secondsBeside = 0, secondsIgnored = 0;
  for (double seconds = 0; seconds < 240; seconds += moment) {
    World(session()).healAll();
    step(moment);
    if (std::ranges::none_of(the<SceneController>().getActors(ACTOR_MIRROR), isEnemyBesidePlayer)) {
      blows.waited = 0;
      continue;
    }
    blows.waited += moment;
    secondsBeside += moment;
    if (blows.waited > patience) secondsIgnored += moment;
  }
  EXPECT_LT(secondsIgnored, secondsBeside / 10);
}
/// Enemies who come close to the player, the hero or the summon must strike, and not just run past.
TEST_F(DragonCity, enemiesStrikeWhomTheyPass) {
  struct Blows : Owner {
    // for each enemy: for how many seconds they have stood beside the player or a companion without a blow from either side
    std::map<i64, double> waited{};
    Blows() { listen<&Blows::onHurt>(); }
    void onHurt(const Event::Hurt& e) { waited[e.attacker] = waited[e.role_id] = 0; }
  };
  constexpr i64 beside = 3;
  constexpr double patience = 3, moment = 0.1;
  joinWar();
  step(2);
  Blows blows;
  const auto& scene = the<SceneController>();
  const auto isEnemyBesideUs = [&](const ActorVo& fighter) {
    if (!the<TargetController>().checkIsTargetCanAttack(fighter)) return false;
    return std::ranges::any_of(scene.getActors(), [&](auto& a) {
      const bool isOurs = a->isMainPlayerType() || a->isMine();
      return isOurs && !a->isDie() && cellsBetween(a->getGridPos(), fighter.getGridPos()) <= beside;
    });
  };
  double secondsBeside = 0, secondsIgnored = 0;
  for (int walk = 0; walk < 12; ++walk) {
    click("mainLCZBPanel", ::text("flags.%s", walk % 3));
    for (double seconds = 0; seconds < 12; seconds += moment) {
      World(session()).healAll();
      step(moment);
      for (auto* fighter : scene.getActors(ACTOR_MIRROR)) {
        double& waited = blows.waited[fighter->getId()];
        if (!isEnemyBesideUs(*fighter)) {
          waited = 0;
          continue;
        }
        waited += moment;
        secondsBeside += moment;
        if (waited > patience) secondsIgnored += moment;
      }
    }
  }
  EXPECT_GT(secondsBeside, 10);
  EXPECT_LT(secondsIgnored, 1);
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
  enterThroughHall();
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
  joinWar();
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
TEST_F(DragonCity, fallenRivalsSoonComeBackFromADistance) {
  constexpr int outOfReach = 10;  // cells: further away than anybody strikes, so that the rivals have to walk
  joinWar();
  World(session()).beatPeople();
  step(2);
  std::set<i64> known;
  for (int moment = 0; moment < 180; ++moment) {
    World(session()).healAll();
    step(0.1);
    for (auto* fighter : the<SceneController>().getActors(ACTOR_MIRROR)) {
      const bool hasJustCome = known.insert(fighter->getId()).second;
      if (hasJustCome) EXPECT_GT(cellsBetween(fighter->getGridPos(), World(session()).getCell()), outOfReach);
    }
  }
  EXPECT_FALSE(known.empty());
}
TEST_F(DragonCity, aFlagNeitherWalksNorStrikes) {
  joinWar();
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
  joinWar();
  ask(Ask::setAIState{AI_STATA_NONE});
  World world(session());
  const auto expectNotice = [&](const std::string& words) {
    step(0.1);
    const std::string notice = text("mainLCZBPanel", "notice");
    EXPECT_NE(notice.find(words), std::string::npos) << notice;
  };
  const auto expectOwnScoreAtLeaveButton = [&] {
    const auto ranks = war.getGrRankInfo();
    const auto own = std::ranges::find(ranks, the<MainPlayData>().playerId, &DragonCityRank::id);
    EXPECT_NE(text("HudLeaveView", "stateText").find(::text(" %s分", own->score)), std::string::npos);
  };
  const auto rivals = std::ssize(world.getPeople());
  world.beatPeople();
  expectNotice(::text("%s连斩", rivals));
  expectOwnScoreAtLeaveButton();

  step(15);  // until other rivals have come
  world.hurtPlayer(1'000'000'000'000);
  world.revive(REVIVE_HERE);
  const auto newRivals = std::ssize(world.getPeople());
  const bool isGodlike = newRivals % 8 == 0;  // each eighth victory of a streak has a text of its own
  world.beatPeople();
  expectNotice(isGodlike ? ::text("连斩%s人", newRivals) : ::text("%s连斩", newRivals));
  expectOwnScoreAtLeaveButton();
}
TEST_F(DragonCity, returningPlayersSeeTheCurrentScores) {
  joinWar();
  winAllFlags();
  step(0.5);
  restart();
  login(Warrior, 300);
  const auto& now = the<LCZBController>();
  EXPECT_EQ(now.getHHRankInfo().front().name, "龙腾四海");
  ASSERT_TRUE(now.getQZHH(LCZBConst::LQ_TYPE[0]));  // the client knows which guild holds the first flag
}
/// From the seventh day after a merge on, wars are held on Sundays, from 20:30 to 21:00.
TEST_F(DragonCity, theNextWarIsAnnounced) {
  getServer().calendar.mergeDay = 11;
  getServer().calendar.openDay = 39;
  const auto announcedAt = [this](i64 date) {
    at(date);  // also lets a second pass
    return getNextDragonCityWar().text;
  };
  EXPECT_EQ(announcedAt(20261227'205959), "已结束");  // it is 21:00 by the time that the text is read
  EXPECT_EQ(announcedAt(20261227'210100), "已结束");
  EXPECT_EQ(announcedAt(20261228'120000), "1月3日20时30分(6天后)");
  EXPECT_EQ(announcedAt(20270102'235900), "1月3日20时30分(1天后)");

  // The server's clock may be ahead of the client's: then the war ends a little before 21:00.
  at(20270103'205900);
  server(s2c::activity_status{LCZBConst::war, false});
  EXPECT_EQ(getNextDragonCityWar().text, "已结束");
}
TEST_F(DragonCity, theWarOfTheDayIsAnnouncedFromMidnightOn) {
  at(20270102'235957);
  the<ViewManager>().open("LCZBView");
  EXPECT_NE(text("LCZBView", "startTime").find("1天后"), std::string::npos);
  step(5);
  EXPECT_NE(text("LCZBView", "startTime").find("今晚"), std::string::npos);
}
/// The page must not name only the wars on Sundays.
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
  joinWar();
  line().cut();
  step(6);
  EXPECT_TRUE(isOpen("QuestionView")) << "the player reads why they are at home";
  EXPECT_EQ(the<MainPlayData>().mapId, LCZBConst::city);
  send<c2s::leave_map>();
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
TEST_F(DragonCity, beforeAMergeTheWarIsHeldOnTheSeventhDayAndOnSundays) {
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
  server(s2c::cdc_all_rank_info{.ids = {1, 2}, .scores = {5}, .names = {"甲"}});  // guild 2 has neither a score nor a name yet
  server(s2c::cdc_one_rank_info{3, 7});
  server(s2c::cdc_all_rank_info{.ids = {1}, .scores = {6}, .names = {"甲"}});
  ASSERT_EQ(war.getHHRankInfo().size(), 3u);  // a guild that the message leaves out stays on the board
  EXPECT_EQ(war.getHHRankInfo()[0].id, 3);
  server(s2c::cdc_one_urank_info{9, 1, "乙"});
  server(s2c::cdc_one_urank_info{9, 4, "丙"});
  EXPECT_EQ(war.getGrRankInfo()[0].name, "乙");  // a later message about a player only changes the score

  server(s2c::activity_status{LCZBConst::war, false});  // the war ends: its scores stay until those of the next war come
  EXPECT_EQ(war.getHHRankInfo().size(), 3u);
  server(s2c::cdc_all_rank_info{.ids = {2}, .scores = {1}, .names = {"丁"}});
  EXPECT_EQ(war.getHHRankInfo().size(), 1u);
}
/// Players who have only followed a war see who held its flags at the end. The next war begins without holders.
TEST_F(DragonCity, aWarBeginsWithFreeFlags) {
  const auto isFirstFlagTaken = [this] { return bool(war.getQZHH(LCZBConst::LQ_TYPE[0])); };
  at(warBegins);
  for (int seconds = 0; seconds < 200 && !isFirstFlagTaken(); ++seconds) step(1);
  ASSERT_TRUE(isFirstFlagTaken());
  at(warEnds);

  // The next war is held a week later. The server has to grow older, too, since at() changes only the date.
  getServer().calendar.openDay += 7;
  getServer().calendar.mergeDay += 7;
  at(20270103'203000);
  send<c2s::join_cross_dragon_city>();
  step(0.5);
  for (const i64 flag : LCZBConst::LQ_TYPE) EXPECT_FALSE(war.getQZHH(flag)) << flag;
}
TEST_F(DragonCity, playersWhoLeaveTheWarAreNotInvitedAgain) {
  goToTown();
  at(warBegins);
  ASSERT_TRUE(comes("guide_force_active"));
  enterThroughHall();
  ASSERT_EQ(the<MainPlayData>().mapId, LCZBConst::city);
  send<c2s::leave_map>();
  step(1);
  EXPECT_FALSE(comes("guide_force_active"));
}
TEST_F(DragonCity, playersWithoutAGuildAreLedToTheGuilds) {
  at(warBegins);
  server(s2c::guild_info{});
  the<ViewManager>().open("LCZBBaseView");
  click("LCZBView", "btn_go");
  step(0.3);
  EXPECT_TRUE(isOpen("GuildView"));
}
TEST_F(DragonCity, popupsWaitUntilThePlayerLeavesTheWar) {
  the<ViewManager>().closeAllTopUI();
  enterThroughHall();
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
