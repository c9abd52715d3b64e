#include "core/ask/corequestions.h"
#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/population.h"
#include "localserver/recharge.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/growth/ChangeJob/messages.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/messages.h"
#include "seen.h"
#include "veteran.h"

namespace {
struct Merges {
  i64 count = 0, day = 0;  // day: since the last merge, from 1
};
struct Boss : Playing {
  MainPlayData& player = the<MainPlayData>();
  BossSystemController& bosses = the<BossSystemController>();

  void set(ModuleType type, const List& keys, const List& values) {
    server(s2c::module_info{.type = type, .whole = false, .keys = keys, .values = values});
    step(0.05);
  }
  void sendState(i64 boss, i64 state) { server(s2c::battle_boss_flush{{boss}, {state}, {getMapIdByBossId(boss)}}); }
  /// Sends which maps of MAP_OPEN_DATA() have been announced to the player: only the one with this key.
  void sendAnnounced(i64 key) { set(MODULE_TYPE_MAPOPEN, {key}, {1}); }
  static constexpr i64 mapOfFirstTurn = 4, mapOfFirstRealm = 5;  // two of these keys
  struct Growth {
    i64 turns = 0, level = 0, stage = 0;  // turns: of reincarnation; stage: of class change
  };
  void be(const Growth& now) {
    server(
        s2c::role_attrib{false, {ROLEATTRIB_LEVEL, ROLEATTRIB_METEM_LEVEL, ROLEATTRIB_TURNPOST_LEVEL}, {now.level, now.turns, now.stage}});
  }
  void setDay(i64 day, Merges merges = {}, i64 hhmmss = 120000) {
    const double today = Time::getTimeByString(20240105000000);
    const double now = Time::getTimeByString(20240105000000 + hhmmss);
    server(s2c::server_info{.time = i64(now),
                            .open_time = i64(today) - (day - 1) * Time::day,
                            .merge_count = merges.count,
                            .merge_time = merges.count ? i64(today) - (merges.day - 1) * Time::day : 0,
                            .cross_time = 0,
                            .cross_merge_count = 0,
                            .cross_server = 0});
  }
  i64 now() const { return i64(the<GameData>().getCurServerTime()); }
};

constexpr i64 bossOfVip3 = 1, bossOfMonthCard = 3;  // tiers of privileged bosses
List idsOf(const BossMaps& maps) {
  List ids;
  for (auto& map : maps) ids.push_back(map->mapId);
  return ids;
}
}  // namespace

TEST_F(Boss, aTempleBoxAsksForKills) {
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_BOSS_DATA, TEMPLE_KILLS, BossSystemConst::SD_s_max_count + 1);
  for (int times = 0; times < 2; ++times) send<c2s::take_temple_box>();
  step(0.3);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_BOSS_DATA, TEMPLE_BOXES_TAKEN), 1);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_BOSS_DATA, TEMPLE_KILLS), 1);
}
TEST_F(Boss, theTemplesTokenGivesStrength) {
  login(Warrior, 300);
  goToTown();
  const i64 token = AncientTasks::prize;  // the boxes of the temple also hold it
  const i64 before = getSlData().current;
  Belongings(session()).give(token, 3);
  step(0.1);
  the<BagController>().useItem(the<BagController>().getItemDataByTypeId(token).front(), 3);
  step(0.3);
  EXPECT_EQ(getSlData().current, before + 3);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.3);
  EXPECT_EQ(getSlData().current, before + 3) << "midnight fills up what is lacking and takes nothing away";
}
TEST_F(Boss, bossesHaveTheStateThatTheServerSent) {
  setDay(5);
  constexpr i64 hall = 753, returning = 7530200, killed = 7530201, alive = 7530202, unmentioned = 7530203;
  constexpr i64 longAgo = 9000;  // this time has passed, but the boss is away until the server says that it is back
  EXPECT_EQ(bosses.getBossRefreshTime(returning), BOSS_ALIVE);
  // the server leaves out states and maps at the end; they count as 0
  server(s2c::battle_boss_flush{{returning, killed, alive}, {longAgo, BOSS_KILLED}, {hall}});
  EXPECT_EQ(bosses.getBossRefreshTime(returning), longAgo);
  EXPECT_EQ(bosses.getBossRefreshTime(killed), BOSS_KILLED);
  EXPECT_EQ(bosses.getRefashBossNum(List{returning, killed, alive, unmentioned}), 2);

  server(s2c::mirror_map_state{{returning}, {BOSS_ALIVE}});  // counts while the player is on their own copy of the map
  EXPECT_EQ(bosses.getBossRefreshTime(returning), BOSS_ALIVE);
  bosses.clearMirroMonsterTime();  // the player has left that copy
  EXPECT_EQ(bosses.getBossRefreshTime(returning), longAgo);
}
TEST_F(Boss, personalBossesComeBackAtTheirOwnTime) {
  setDay(5);
  constexpr i64 fallen = 3810200, back = 3820200;
  set(MODULE_TYPE_PERSSON_BOSS, {fallen, back}, {now() + 50, now() - 50});
  sendState(back, BOSS_KILLED);  // only another player's boss has been killed
  EXPECT_EQ(bosses.getBossRefreshTime(fallen), now() + 50);
  EXPECT_TRUE(bosses.checkGRBossIsLive(back));
  step(60);
  EXPECT_EQ(bosses.getBossRefreshTime(fallen), BOSS_ALIVE);
}
TEST_F(Boss, elitesAreCountedByTheirLooks) {
  constexpr i64 field = 104, look = 1014, otherLook = 1015;
  server(s2c::sync_elite_survive_nums{field, {look, otherLook}, {20, 18}});
  server(s2c::sync_elite_survive_nums{field, {look}, {7}});
  EXPECT_EQ(bosses.getMapJinYingNum(field, look), 7);
  EXPECT_EQ(bosses.getMapJinYingNum(field, otherLook), 18);
}

TEST_F(Boss, pagesListTheMapsThatAreOpen) {
  be({.turns = 16, .level = 1});
  constexpr bool season = true, noSeason = false;  // of cross-server bosses
  const struct {
    BossType kind;
    i64 day;
    bool isSeason;
    List firstMaps;  // more may follow; but if this is empty, the page must be, too
  } pages[] = {
      {ZHU_ZAI_BOSS, 15, noSeason, {394, 395, 396, 397, 398, 712, 713, 714, 715, 716}},
      {ZHU_ZAI_BOSS, 15, season, {712, 713, 2064, 2065, 2066}},  // 712 and 713 are open on all servers
      {WINGBOSS, 2, noSeason, {}},                               // these bosses come on the third day
      {ZQBOSS, 9, season, {2201, 2202}},                         // cross-server bosses
      {ZQBOSS, 5, season, {901, 902}},                           // on day 5, the cross-server bosses are still to come
      {HLBOSS, 30, season, {}},                                  // these bosses only come after a merge
  };
  for (auto& [kind, day, isSeason, firstMaps] : pages) {
    setDay(day);
    server(s2c::activity_status{crossServerSeason, isSeason});
    List maps = idsOf(getBossMapDataByBossType(kind));
    if (!firstMaps.empty()) maps.resize(std::min(maps.size(), firstMaps.size()));
    EXPECT_EQ(maps, firstMaps) << kind << " on day " << day;
  }
}
TEST_F(Boss, mapsKnowTheirBosses) {
  setDay(30);  // old enough for all high-drop maps, but one of them is always hidden
  server(s2c::activity_status{crossServerSeason, true});
  constexpr i64 hidden = 599, personal = 381, field = 125, dragons = 718, ruins = 720, withoutBosses = 4;
  EXPECT_FALSE(getMapDataByMapId(hidden));
  EXPECT_EQ(getBossByMapId(personal), List{3810200});
  EXPECT_EQ(getBossByMapId(field).size(), 12u);
  EXPECT_EQ(getBossByMapId(dragons), getBossByMapId(ruins)) << "both maps name the same group of bosses";
  EXPECT_EQ(getBossByMapId(withoutBosses), List());
}

/// checkEnterBossMap() says what the player lacks first. checkEnterBossMapLevel() names all requirements at once, but not the price.
TEST_F(Boss, mapsAdmitWhoeverMeetsTheirRequirements) {
  struct Case {
    i64 map;
    Growth who;
    i64 vip;
    std::string refusal, ofLevel;  // the answers of both functions; empty: the player may enter
  };
  setDay(30);
  set(MODULE_TYPE_BOSS_COMMON, {BOSS_STAMINA, BOSS_TOKENS}, {14, 100});
  for (auto& [map, who, vip, refusal, ofLevel] : {
           Case{4, {.level = 1}, 0, "未找到地图数据", "未找到地图数据"},
           Case{107, {.level = 59}, 2, "60级或VIP3", "60级或VIP3"},
           Case{107, {.level = 50}, 3, "", ""},
           Case{107, {.level = 60}, 0, "", ""},
           Case{177, {.turns = 10, .stage = 2}, 0, "等级不足", "11转且转职2阶或VIP4"},
           Case{177, {.turns = 11, .stage = 1}, 0, "转职等级不足", "11转且转职2阶或VIP4"},
           Case{177, {.turns = 11, .stage = 2}, 0, "", ""},
           Case{177, {.turns = 10, .stage = 1}, 4, "", ""},
           Case{951, {.turns = 11, .stage = 4}, 0, "等级不足", "12转且转职4阶"},
           Case{951, {.turns = 12, .stage = 4}, 0, "深渊卷轴不足", ""},
           Case{753, {.turns = 6}, 0, "", ""},  // the map takes 10 of 14 stamina
           Case{764, {.turns = 28}, 0, "体力不足", ""},
           Case{232, {.level = 1, .stage = 3}, 0, "合击套装1阶可进入", "合击套装1阶可进入"},
           Case{269, {.turns = 50, .stage = 9}, 0, "境界2重或青铜令", "境界2重或青铜令"},
           Case{2080, {.turns = 50, .stage = 9}, 0, "主角轮回3重可进入", "主角轮回3重可进入"},
           Case{721, {.turns = 50, .stage = 9}, 0, "神力3阶可进入", "神力3阶可进入"},
           Case{385, {.turns = 2}, 0, "激活周卡可进入", "激活周卡可进入"},
       }) {
    be(who);
    set(MODULE_TYPE_VIP_PRIVILEGE, {VIP_FREE_LEVEL}, {vip});
    EXPECT_EQ(checkEnterBossMap(map).why, refusal) << map;
    EXPECT_EQ(checkEnterBossMapLevel(map).why, ofLevel) << map;
  }
}
TEST_F(Boss, theAbyssTakesAScroll) {
  constexpr i64 abyss = 951;
  setDay(30);
  set(MODULE_TYPE_BOSS_COMMON, {BOSS_STAMINA, BOSS_TOKENS}, {14, 100});
  be({.turns = 12, .stage = 4});  // meets the requirements of the abyss, but has no scroll
  const auto needScrolls = [&](i64 number) { server(s2c::sync_need_item_type{{abyss}, {number}}); };
  needScrolls(0);
  EXPECT_TRUE(checkEnterBossMap(abyss));
  needScrolls(1);
  EXPECT_FALSE(checkEnterBossMap(abyss));
  set(MODULE_TYPE_BOSS_DATA, {abyss}, {now() + 60});  // an earlier scroll is still valid for a minute
  EXPECT_TRUE(checkEnterBossMap(abyss));
}

TEST_F(Boss, theServerChecksTheRequirementsOfThePages) {
  constexpr i64 abyss = 951, highDrops = 372, hall = 753;
  getServer().calendar.openDay = 60;  // by then, all these maps are open
  login(Warrior, 100);
  dropTips(*this);
  const i64 start = player.mapId;
  const i64 wayToAbyss = getMapDataByMapId(abyss)->active_teleport_id;
  using Tips = std::vector<std::string>;
  const auto refusal = [&] {
    step(0.2);
    EXPECT_EQ(player.mapId, start);
    return tipsSeen(*this);
  };
  send<c2s::teleport_event>(wayToAbyss);
  EXPECT_EQ(refusal(), Tips{"12转且转职4阶"});
  send<c2s::enter_boss_map>(abyss);
  EXPECT_EQ(refusal(), Tips{"12转且转职4阶"});
  send<c2s::enter_high_boss>(highDrops);
  EXPECT_EQ(refusal().size(), 1u);
  send<c2s::enter_privilege_boss>(bossOfMonthCard);
  EXPECT_EQ(refusal(), Tips{"未开通月卡"});

  setTurns(session(), OfPlayer, 12);
  setAttributes(session(), OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {4});
  send<c2s::enter_boss_map>(hall);
  step(0.2);
  EXPECT_EQ(player.mapId, hall);
}
TEST_F(Boss, paymentsOpenThePromisedMaps) {
  constexpr i64 thirtyYuan = 102;
  constexpr i64 monthCard = 202;
  constexpr i64 mapOfVips = 351;
  constexpr i64 mapsOfCards[] = {349, 350};
  login(Warrior, 1);
  setTurns(session(), OfPlayer, 2);
  const auto letsIn = [this](i64 map) {
    // twice: the first request only brings a warning that the bosses are strong
    for (int request = 0; request < 2; ++request) {
      send<c2s::enter_high_boss>(map);
      step(0.6);
    }
    return player.mapId == map;
  };
  EXPECT_FALSE(letsIn(mapOfVips));
  recharge(session(), thirtyYuan);
  EXPECT_TRUE(letsIn(mapOfVips));
  for (i64 map : mapsOfCards) EXPECT_FALSE(letsIn(map));
  const auto getsToBossOfVip3 = [this] {
    send<c2s::enter_privilege_boss>(bossOfVip3);
    step(0.2);
    return player.mapId == getMapIdByBossId(BossSystemConst::X_CFG(bossOfVip3).monster_id);
  };
  EXPECT_FALSE(getsToBossOfVip3());
  recharge(session(), monthCard);  // the player has now paid enough for VIP3, too
  for (i64 map : mapsOfCards) EXPECT_TRUE(letsIn(map)) << map;
  EXPECT_TRUE(getsToBossOfVip3());
}
TEST_F(Boss, aRevivedBossAppearsAtOnce) {
  constexpr i64 hall = 753;
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_SCZL, BOSS_REVIVER, 1);
  for (i64 map : {hall, getBossMapConfig(GRBOSS).front()->mapId}) {
    World(session()).enterMap(map);
    step(1);
    const i64 boss = getBossByMapId(map).front();
    World(session()).beatFoes(deadly);
    step(3);
    EXPECT_EQ(World(session()).shareOfLifeLeft(boss), 0) << map;
    send<c2s::reborn_monster>(map, boss);
    step(1);
    EXPECT_GT(World(session()).shareOfLifeLeft(boss), 0) << map;
  }
}
TEST_F(Boss, theMainScreenShowsNoFightAfterAVictory) {
  login(Warrior, 300);
  World(session()).enterMap(getBossMapDataByBossType(GRBOSS).front()->mapId);
  step(3);
  EXPECT_TRUE(widget("HudSkillView", "guaJi").isShown());
  EXPECT_EQ(text("HudSkillView", "btnAuto"), "停止");
  World(session()).beatFoes(deadly);
  step(30);  // by now the drops are picked up, and no other enemy comes
  EXPECT_FALSE(widget("HudSkillView", "guaJi").isShown());
  EXPECT_EQ(text("HudSkillView", "btnAuto"), "挂机");
}
TEST_F(Boss, afterAVictoryAutoBattleLeadsToTheField) {
  login(Warrior, 300);
  World(session()).enterMap(getBossMapDataByBossType(GRBOSS).front()->mapId);
  step(3);
  World(session()).beatFoes(deadly);
  step(30);  // by now no other enemy comes
  click("HudSkillView", "btnAuto");
  click("QuestionView", "btnFirst");  // there is nobody left to fight here: yes, go to the field
  step(3);
  EXPECT_EQ(the<MainPlayData>().mapId, fieldForLevel(300, turnsOf(session(), OfPlayer))->mapid);
}
TEST_F(Boss, leavingAPersonalBossBringsAQuestionOnlyIfLootWouldBeLost) {
  const i64 land = getBossMapDataByBossType(GRBOSS).front()->mapId;
  login(Warrior, 300);
  World(session()).enterMap(land);
  step(1);
  EXPECT_FALSE(widget("HudLeaveView", "state").visible);
  Belongings own(session());
  constexpr i64 sword = 1011090;
  while (own.hasRoomFor(sword)) own.give(sword, 1);  // before the boss falls: the character picks up its equipment within a second
  step(0.5);
  World(session()).beatFoes(deadly);
  step(1.2);
  EXPECT_TRUE(widget("HudLeaveView", "state").visible);
  EXPECT_EQ(text("HudLeaveView", "stateText"), "首领已击败");
  click("HudLeaveView", "btnLeave");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, land) << "the player left without a question, and the drops are lost";
  the<ViewManager>().close("QuestionView");
  emptyBag(session());
  step(0.5);
  click("HudLeaveView", "btnLeave");
  step(0.5);
  EXPECT_NE(the<MainPlayData>().mapId, land);  // the player left without a question, since all drops fit into the bag
}
TEST_F(Boss, aVictoryIsShownAfterTheBossHasFallen) {
  const auto land = getBossMapDataByBossType(GRBOSS).front();
  login(Warrior, 300);
  the<ViewManager>().close("GainTips");  // opens again with the boss's loot
  World(session()).enterMap(land->mapId);
  step(1);
  const auto expectVictory = [this](bool isShown) {
    EXPECT_EQ(text("HudLeaveView", "stateText") == "首领已击败", isShown);
    EXPECT_EQ(isOpen("GainTips"), isShown);
    EXPECT_EQ(widget("HudRebornView", "btnReborn").visible, isShown);  // revives the boss
  };
  World(session()).beatFoes(deadly);
  step(0.3);  // the boss is still falling
  expectVictory(false);
  step(0.6);  // now it lies there
  expectVictory(true);
}
TEST_F(Boss, aResultDoesNotReturnAfterALongFight) {
  login(Warrior, 300);
  World(session()).enterMap(getBossMapDataByBossType(GBBOSS).front()->mapId);
  step(1);
  World(session()).beatFoes(deadly);
  step(0.5);
  goToTown();
  the<HudController>().setEngaged(false);  // the hunter may fight a boss who visits the town: popups wait meanwhile
  EXPECT_TRUE(comes("TipsGBBossSuc"));
  the<HudController>().setEngaged(true);  // the next fight hides the result
  step(40);                               // longer than the result waits
  the<HudController>().setEngaged(false);
  EXPECT_FALSE(comes("TipsGBBossSuc"));
}
TEST_F(Boss, leavingAfterAVictoryTakesTheLootAlong) {
  constexpr i64 land = 354;
  login(Warrior, 300);
  World(session()).enterMap(land);
  step(1);
  World(session()).beatFoes(deadly);
  const auto lying = session().character.temporary<WorldState>().drops;
  ASSERT_FALSE(lying.empty());
  auto expected = wealthOf(session());
  for (auto& drop : lying) expected[drop.info.item_type] += drop.info.count;
  step(0.1);
  click("HudLeaveView", "btnLeave");
  step(0.1);
  ASSERT_NE(the<MainPlayData>().mapId, land);
  auto wealth = wealthOf(session());
  for (auto& drop : lying) EXPECT_GE(wealth[drop.info.item_type], expected[drop.info.item_type]) << drop.info.item_type;
}
TEST_F(Boss, noWayLeadsBackToABeatenBoss) {
  constexpr i64 land = 354, drillGround = 527;
  login(Warrior, 300);
  for (const bool isBeaten : {false, true}) {
    World(session()).enterMap(land);
    step(1);
    if (isBeaten) World(session()).beatFoes(deadly);
    step(1.2);
    World(session()).enterMap(drillGround);
    step(1);
    World(session()).leave();
    step(0.5);
    EXPECT_EQ(the<MainPlayData>().mapId == land, !isBeaten) << "only a land whose boss is alive is worth going back to";
  }
}
/// Nothing is left to do on the map of a beaten boss. A player who went from there to the cross server comes back to their last field.
TEST_F(Boss, aVictorReturnsFromTheCrossServerToTheirField) {
  constexpr i64 land = 354, villa = 2002;
  login(Warrior, 300);
  World(session()).enterField();
  step(1);
  const i64 field = the<MainPlayData>().mapId;
  World(session()).enterMap(land);
  step(1);
  World(session()).beatFoes(deadly);
  step(1.2);
  World(session()).goToCrossServer(villa);
  step(3);
  ASSERT_EQ(the<MainPlayData>().mapId, villa);
  ask(Ask::queryLeaveServer{});
  step(3);
  EXPECT_EQ(the<MainPlayData>().mapId, field);
}
TEST_F(Boss, anEventOfTheTownLeadsBackToTheFieldOfBosses) {
  constexpr i64 field = 164, paidFor = 354, event = 560;
  getServer().calendar.set(20261228'200100);
  login(Warrior, 300);
  for (const i64 land : {field, paidFor}) {
    for (const i64 map : {land, mainTown, event}) {
      World(session()).enterMap(map);
      step(1);
    }
    ASSERT_EQ(the<MainPlayData>().mapId, event);
    World(session()).leave();
    step(0.5);
    EXPECT_EQ(the<MainPlayData>().mapId, field) << "back to the last field with free entry, since paidFor would have to be paid again";
  }
}
TEST_F(Boss, leavingInscriptionsBringsNoQuestion) {
  constexpr i64 sword = 1011090, inscription = 3052001;
  login(Warrior, 300);
  for (const i64 drop : {sword, inscription}) {
    World(session()).enterMap(getBossMapDataByBossType(GRBOSS).front()->mapId);
    for (Belongings own(session()); own.hasRoomFor(sword);) own.give(sword);
    step(1);
    server(s2c::fight_state{.isOver = true});
    server(s2c::drop_info{.drop_id = 1, .item_type = drop, .count = 1, .pos_x = 10, .pos_y = 10, .owner_id = session().character.id});
    ASSERT_FALSE(the<BagController>().hasRoomFor(drop));
    click("HudLeaveView", "btnLeave");
    EXPECT_EQ(isOpen("QuestionView"), drop == sword) << "inscriptions aren't lost: they wait with the bosses' prizes";
    the<ViewManager>().close("QuestionView");
  }
}
TEST_F(Boss, aReconnectedPlayerStaysOnlyWithALivingBoss) {
  const i64 land = getBossMapDataByBossType(GRBOSS).front()->mapId;
  constexpr double reconnecting = 6;
  login(Warrior, 300);
  for (bool won : {false, true}) {
    World(session()).enterMap(land);
    step(0.3);
    if (won) World(session()).beatFoes(deadly);
    line().cut();
    step(reconnecting);
    EXPECT_EQ(the<MainPlayData>().mapId == land, !won);
  }
  errors().clear();
}
TEST_F(Boss, bossesOfAMembershipSuitNewMembers) {
  login(Warrior, 1);
  for (i64 tier : BossSystemConst::PRIVILEGED_TIERS) {
    const i64 boss = BossSystemConst::X_CFG(tier).monster_id;
    World(session()).enterMap(getMapIdByBossId(boss));
    EXPECT_FALSE(World(session()).isHopeless(boss)) << tier;
  }
}
/// Beginners come to these halls, so the boss nearest to the entrance must be one of the weakest.
TEST_F(Boss, theFirstBossOfARealmHallIsAmongItsWeakest) {
  login(Warrior, 300);
  for (auto& hall : getBossMapConfig(JJBOSS)) {
    World(session()).enterMap(hall->mapId);
    const MapCell door = World(session()).getCell();
    const auto places = table<BossPosition>().group(hall->mapId);
    const auto levelOf = [](auto& place) { return getMonster(place.monsterId)->level; };
    const auto first = std::ranges::min_element(places, {}, [&](auto& place) { return cellsBetween({place.x, place.y}, door); });
    EXPECT_EQ(levelOf(*first), levelOf(*std::ranges::min_element(places, {}, levelOf))) << hall->mapId;
  }
}
/// Some maps ask for a suit or for samsara, and not for a level. Then the bosses' own levels decide how strong they are.
TEST_F(Boss, laterBossesAreStronger) {
  login(Warrior, 300);
  const auto strengthOf = [this](i64 boss) { return Population(session()).toughnessOn(getMapIdByBossId(boss), *getMonster(boss)).stature; };
  constexpr std::pair<i64, i64> ladders[] = {{10020200, 10020300},   // the first and the last boss of a shrine
                                             {10060200, 10160200},   // the first bosses of a lower and of a higher shrine
                                             {20860200, 20870200}};  // a tomb's keeper, and the boss behind the keeper
  for (auto [lower, higher] : ladders) EXPECT_LT(strengthOf(lower), strengthOf(higher)) << higher;
}
TEST_F(Boss, bossStatesOfAPrivateMapEndWhenThePlayerLeaves) {
  constexpr i64 boss = 7530202, elsewhere = 104;
  login();
  sendState(boss, now() + 99);
  server(s2c::mirror_map_state{{boss}, {BOSS_ALIVE}});
  EXPECT_EQ(bosses.getBossRefreshTime(boss), BOSS_ALIVE);
  World(session()).enterMap(elsewhere);
  step(0.5);
  EXPECT_GT(bosses.getBossRefreshTime(boss), BOSS_ALIVE);  // the time from sendState() counts again
}
TEST_F(Boss, theBadgeOfPersonalBossesIsLitAgainWhenOneIsBack) {
  login(Warrior, 300);
  EXPECT_TRUE(bosses.checkGrBossRed());
  List all, backAt;  // one boss comes back after another
  for (auto& map : getBossMapDataByBossType(GRBOSS)) {
    all.push_back(map->monster_id);
    backAt.push_back(now() + 30 + std::ssize(all));
  }
  set(MODULE_TYPE_PERSSON_BOSS, all, backAt);
  EXPECT_FALSE(bosses.checkGrBossRed());
  step(40);
  EXPECT_TRUE(bosses.checkGrBossRed());
}
TEST_F(Boss, aPrivilegedBossIsFoughtOnceADay) {
  login(Warrior, 300);
  dropTips(*this);
  const auto challenge = [this] {
    the<ViewManager>().open("BossTqView");
    click("BossTqView", "img1.btnEnter");
    step(0.5);
    return tipsSeen(*this);
  };
  EXPECT_TRUE(bosses.checkTqBossRed());
  EXPECT_EQ(challenge(), std::vector<std::string>());
  EXPECT_FALSE(bosses.checkTqBossRed());  // the other boss needs a month card
  EXPECT_EQ(the<MainPlayData>().mapId, getMapIdByBossId(BossSystemConst::X_CFG(bossOfVip3).monster_id));
  EXPECT_EQ(challenge(), std::vector<std::string>{"挑战次数不足"});
  EXPECT_NE(text("BossTqView", "img1.condition1").find(">0次"), std::string::npos);
}
TEST_F(Boss, mapsAreOpenOnTheirDaysAndForTheirLevels) {
  struct Case {
    i64 map, day, turns;
    bool open;
  };
  // After day 3, map 762 is closed to players who have grown too strong for it. Map 217 opens on day 3.
  for (auto& c : {Case{762, 3, 40, true}, Case{762, 4, 40, false}, Case{762, 4, 33, true}, Case{217, 2, 1, false}, Case{217, 3, 1, true}}) {
    setDay(c.day);
    be({.turns = c.turns});
    EXPECT_EQ(checkMapIsOpen(c.map), c.open) << c.map << " on day " << c.day;
  }
  constexpr i64 tomb = 2080;  // opens on the eighth day of merged servers
  setDay(50, {.count = 1, .day = 7});
  EXPECT_FALSE(checkMapIsOpen(tomb));
  setDay(50, {.count = 1, .day = 8});
  EXPECT_TRUE(checkMapIsOpen(tomb));
}

TEST_F(Boss, aSponsorshipCanReplaceTheLevelThatAFieldAsksFor) {
  constexpr i64 field = 104, tier = 3;
  be({.level = 60});
  BossMapData map = *getMapDataByMapId(field);
  map.req_level = 200000;  // twenty turns
  map.req_data = tier;
  EXPECT_FALSE(checkEnterBossMapLevel(map));
  set(MODULE_TYPE_SCZL, {tier}, {1});
  EXPECT_TRUE(checkEnterBossMapLevel(map));
}
TEST_F(Boss, gaugesGrowWithThePlayer) {
  be({.turns = 3});
  EXPECT_EQ(getTlData().maximum, 100);   // stamina
  EXPECT_EQ(getTzlData().maximum, 115);  // challenge tokens
  constexpr i64 highestSponsorship = 5;
  set(MODULE_TYPE_SCZL, {highestSponsorship}, {1});
  set(MODULE_TYPE_SAMSARA, {SAMSARA_DREAM_OPEN}, {1});
  set(MODULE_TYPE_GOD_POWER, {GOD_POWER_LEVEL}, {11});
  EXPECT_EQ(getTlData().maximum, 120);   // stamina
  EXPECT_EQ(getYJTLData().maximum, 90);  // stamina for the otherworlds
  EXPECT_EQ(getSlData().maximum, 44);    // strength for the ancient ruins
}

TEST_F(Boss, furtherChallengesFollowTheDailyOnes) {
  constexpr i64 highDropsForEverybody = 348, highDropsForCardHolders = 350;
  const auto map = getMapDataByMapId(highDropsForEverybody);
  for (i64 further : {0, 1}) {
    set(MODULE_TYPE_HIGH_BOSS, {HIGH_BOSS_USES, HIGH_BOSS_MORE_USES}, {map->total_times, further});
    EXPECT_EQ(getHighBossCount(*map).left(), further);
    EXPECT_TRUE(getHighBossCount(*getMapDataByMapId(highDropsForCardHolders)).left()) << "these bosses are counted separately";
  }
}
TEST_F(Boss, aScrollBringsAFurtherChallenge) {
  login(Warrior, 300);
  constexpr i64 highDropsForEverybody = 348, scroll = 60021052, noParameter = 0;
  const auto left = [] { return getHighBossCount(*getMapDataByMapId(highDropsForEverybody)).left(); };
  const i64 before = left();
  Belongings(session()).give(scroll);
  step(0.2);
  send<c2s::use_item>(the<BagController>().getItemsById(scroll).front(), i64(1), noParameter);
  step(0.2);
  EXPECT_EQ(left(), before + 1);
}

TEST_F(Boss, staminaComesBackUpToThePlayersLimit) {
  login(Warrior, 300);
  const auto stamina = [] { return getTlData(); };
  EXPECT_EQ(stamina().current, stamina().maximum);
  setModule(session(), MODULE_TYPE_BOSS_COMMON, BOSS_STAMINA, stamina().maximum - 2);
  step(0.2);
  constexpr double untilNextPoint = 10 * Time::minute;
  getServer().calendar.ahead += untilNextPoint + 1;
  step(0.2);
  EXPECT_EQ(stamina().current, stamina().maximum - 1);
  getServer().calendar.ahead += 10 * untilNextPoint;
  step(0.2);
  EXPECT_EQ(stamina().current, stamina().maximum);
}

TEST_F(Boss, waitingForABossCostsNothing) {
  login(Warrior, 300);
  constexpr i64 hall = 753;
  const i64 stamina = getTlData().current;
  for (i64 boss : getBossByMapId(hall)) bossKilled(session(), boss);
  send<c2s::enter_boss_map>(hall);
  step(0.2);
  EXPECT_EQ(the<MainPlayData>().mapId, hall);
  EXPECT_EQ(getTlData().current, stamina);
  goToTown();
  keepBossAway(session(), getBossByMapId(hall).front(), 0);  // one boss is back
  step(0.2);
  send<c2s::enter_boss_map>(hall);
  step(0.2);
  const i64 left = getTlData().current;
  EXPECT_LT(left, stamina);
  send<c2s::enter_boss_map>(hall);  // the player chooses this boss again, or another one on the same map
  step(0.2);
  EXPECT_EQ(getTlData().current, left);
}
TEST_F(Boss, waitingForAHighDropBossTakesNoChallenge) {
  login(Warrior, 300);
  constexpr i64 land = 348;  // the only map of a high-drop boss that asks for neither a VIP level nor a card
  setModule(session(), MODULE_TYPE_HIGH_BOSS, HIGH_BOSS_USES, getHighBossCount(*getMapDataByMapId(land)).allowed);
  for (const bool isDead : {false, true}) {
    if (isDead) keepBossAway(session(), getMapDataByMapId(land)->monster_id, 60);
    send<c2s::enter_high_boss>(land);
    step(0.2);
    EXPECT_EQ(the<MainPlayData>().mapId == land, isDead);
  }
}
/// Waiting for a dead boss is free, so the boss's return must use up a challenge. Otherwise players who come a minute early could beat such
/// bosses all day.
TEST_F(Boss, aHighDropBossCostsAChallengeOnceItIsBack) {
  login(Warrior, 300);
  constexpr i64 land = 354;
  const auto map = getMapDataByMapId(land);
  const auto waitForBoss = [&] {
    bossKilled(session(), map->monster_id);
    World(session()).enterMap(land);
    step(0.2);
    keepBossAway(session(), map->monster_id, 0);
    step(0.2);
  };
  for (i64 left = getHighBossCount(*map).left(); left; --left) {
    EXPECT_EQ(getHighBossCount(*map).left(), left);
    waitForBoss();
    send<c2s::enter_high_boss>(land);  // the player wants to begin before the boss has appeared
    step(0.2);
    EXPECT_EQ(player.mapId, land);
  }
  waitForBoss();
  EXPECT_NE(player.mapId, land) << "no challenge is left";
}
/// Players who come to a dead high-drop boss use up no challenge. If they could wait for it in a dungeon and then return, they would beat
/// it for free.
TEST_F(Boss, noDungeonLeadsBackToAHighDropBossThatWasDead) {
  login(Warrior, 300);
  constexpr i64 land = 354, dungeon = 382;
  const i64 boss = getMapDataByMapId(land)->monster_id;
  for (const bool isDead : {false, true}) {
    if (isDead) keepBossAway(session(), boss, 60);
    World(session()).enterMap(land);
    step(0.2);
    World(session()).enterMap(dungeon);
    if (isDead) keepBossAway(session(), boss, 0);  // the boss is back
    step(0.2);
    World(session()).leave();
    step(0.2);
    EXPECT_EQ(player.mapId == land, !isDead) << "only a player who has paid returns to the boss";
  }
}
TEST_F(Boss, nobodyWaitsAllNightForABoss) {
  constexpr i64 land = 712;
  login(Warrior, 300);
  const auto visitWhileBossIsAway = [&](i64 seconds) {
    keepBossAway(session(), getBossByMapId(land).front(), seconds);
    World(session()).enterMap(land);
    step(0.5);
  };
  const auto staysDuringAutoBattle = [&] {
    ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
    step(90);
    return the<MainPlayData>().mapId == land;
  };
  visitWhileBossIsAway(1500);
  EXPECT_EQ(text("HudLeaveView", "stateText"), "");
  EXPECT_TRUE(staysDuringAutoBattle());
  visitWhileBossIsAway(80000);
  EXPECT_EQ(text("HudLeaveView", "stateText"), "首领已击败");
  EXPECT_FALSE(staysDuringAutoBattle());
}
TEST_F(Boss, theAbyssTakesNoScrollWhileItsGuardIsDead) {
  constexpr i64 abyss = 951;
  const auto map = getMapDataByMapId(abyss);
  login(Warrior, 300);
  setTurns(session(), OfPlayer, 12);
  setAttributes(session(), OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {4});
  setModule(session(), MODULE_TYPE_BOSS_DATA, GUARDS_BEATEN, 1 << 1);  // the player has beaten the first boss
  Belongings own(session());
  own.give(map->req_itemtype, 1);
  const i64 scrolls = own.count(map->req_itemtype);
  const i64 guard = getBossByMapId(abyss).front();
  const auto enter = [&] {
    World(session()).enterMap(mainTown);
    step(0.2);
    send<c2s::teleport_event>(map->active_teleport_id);
    step(0.2);
    EXPECT_EQ(the<MainPlayData>().mapId, abyss);
  };
  bossKilled(session(), guard);
  enter();
  EXPECT_EQ(own.count(map->req_itemtype), scrolls);
  keepBossAway(session(), guard, 0);  // the guard is back at once
  enter();
  EXPECT_EQ(own.count(map->req_itemtype), scrolls - 1);
  EXPECT_TRUE(isUsedItemTime(abyss));
  bossKilled(session(), guard);
  step(0.2);
  EXPECT_FALSE(isUsedItemTime(abyss));  // otherwise the page would promise a free way to a dead boss
}
TEST_F(Boss, bossesOfTheVillaRestAfterAFight) {
  login(Warrior, 300);
  for (auto& boss : BossSystemConst::BOSS_KF_LIST()) {
    bossKilled(session(), boss.monster_id);
    EXPECT_FALSE(bossStands(session(), boss.monster_id)) << boss.monster_id;
  }
}
TEST_F(Boss, theWayToABossEndsTheHunt) {
  login(Warrior, 300);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  constexpr double delay = 0.5;
  constexpr MapCell anywhere{1, 1};
  the<BossSystemController>().delayToFindBoss(the<MainPlayData>().mapId, anywhere.x, anywhere.y, [] {}, delay);
  step(0.3);
  EXPECT_FALSE(the<AIController>().isNoAI());
  step(0.4);
  EXPECT_TRUE(the<AIController>().isNoAI());
}
TEST_F(Boss, theWantedBossIsInReachAndAnnouncedOnItsMap) {
  login(Warrior, 300);
  setTurns(session(), OfPlayer, 30);
  getServer().calendar.ahead += Time::day;  // the next wanted bosses are chosen by the player's turns
  getServer().sendCalendar();
  step(0.5);
  const auto isAnnouncedOn = [this](i64 map) {
    World(session()).enterMap(map);
    step(1);
    const bool isAnnounced = isOpen("WantedTaskPreview");
    step(8);  // until the announcement has closed
    return isAnnounced;
  };
  for (i64 series : wantedSeries) {
    const i64 map = landOfWanted(series, moduleValue(session(), MODULE_TYPE_TJ_BOX_DAILY, series));
    const i64 landBefore = map - 1;
    EXPECT_TRUE(checkMapIsOpen(map) && checkEnterBossMapLevel(map)) << map;
    EXPECT_TRUE(isAnnouncedOn(map)) << map;
    EXPECT_FALSE(isAnnouncedOn(landBefore)) << map;
  }
}

TEST_F(Boss, theWantedBossLeavesOneBoxADay) {
  login(Warrior, 300);
  const i64 wanted = moduleValue(session(), MODULE_TYPE_TJ_BOX_DAILY, WANTED_BY_WINGS);
  const List there = getBossByMapId(landOfWanted(WANTED_BY_WINGS, wanted));
  const auto boss = std::ranges::find_if(there, [&](i64 id) { return bosses.getWantedState(id).has_value(); });
  ASSERT_NE(boss, there.end());
  bossKilled(session(), *boss);
  send<c2s::take_monster_tj_box_prize>(WANTED_BY_WINGS);
  step(0.3);
  EXPECT_EQ(bosses.getWantedState(*boss), BOX_TAKEN);
  bossKilled(session(), *boss);
  EXPECT_EQ(bosses.getWantedState(*boss), BOX_TAKEN) << "a second kill on the same day brings no box";
}

TEST_F(Boss, onlyChosenBossesBringANotice) {
  setDay(10);
  be({.turns = 8});
  set(MODULE_TYPE_BOSS_COMMON, {BOSS_STAMINA, BOSS_TOKENS}, {100, 100});
  const auto lit = [&](BossType kind) { return bosses.checkRedByBossType(kind); };
  constexpr i64 hall = 753, chosen = 7530202, other = 7530201;  // two bosses of this hall
  constexpr i64 switchedOn = 2;                                 // any value but BOSS_NOTICE_OFF switches a notice on
  EXPECT_FALSE(lit(ZSBOSS));                                    // the notice is off until the player switches it on
  set(MODULE_TYPE_BOSS_NOTICE, {chosen}, {switchedOn});
  EXPECT_TRUE(lit(ZSBOSS));
  EXPECT_TRUE(bosses.check_is_show_noticRed(ZSBOSS, chosen));
  sendState(chosen, now() + 99);
  EXPECT_FALSE(lit(ZSBOSS));
  sendState(chosen, BOSS_ALIVE);
  EXPECT_TRUE(lit(ZSBOSS));
  set(MODULE_TYPE_BOSS_NOTICE, {chosen, other}, {switchedOn, switchedOn});
  server(s2c::battle_boss_flush{{other, chosen}, {now() + 99, now() + 99}, {hall, hall}});
  EXPECT_FALSE(lit(ZSBOSS)) << "both bosses of the map are dead";
  sendState(chosen, BOSS_ALIVE);
  set(MODULE_TYPE_BOSS_COMMON, {BOSS_STAMINA}, {3});  // too little
  EXPECT_FALSE(lit(ZSBOSS));
}

TEST_F(Boss, theBadgeOfPersonalBossesIsLitWhileThePlayerHasTokens) {
  login(Warrior, 300);
  constexpr i64 token = 60110112;
  const auto lit = [&] {
    step(0.2);
    return bosses.checkGrBossRed();
  };
  Belongings own(session());
  EXPECT_TRUE(lit());
  EXPECT_TRUE(own.take(token, own.count(token)));
  EXPECT_FALSE(lit());
  own.give(token, 20);
  EXPECT_TRUE(lit());
  // the player no longer wants to be reminded of these bosses
  for (auto& map : getBossMapDataByBossType(GRBOSS)) ask(Ask::setMonsterNotice{map->monster_id, false});
  EXPECT_FALSE(lit());
}
TEST_F(Boss, aTokenLeadsToPersonalBossesEvenIfOnlyThoseForMembersCall) {
  login(Warrior, 300);
  for (auto& map : getBossMapDataByBossType(GRBOSS)) ask(Ask::setMonsterNotice{map->monster_id, false});
  step(1);
  constexpr i64 token = 60110112, personal = 100221000, forMembers = 100222000;
  ASSERT_FALSE(the<RedDotManager>().isRedById(personal));
  ASSERT_TRUE(the<RedDotManager>().isRedById(forMembers));
  the<BagController>().useItem({.item_type = token});
  EXPECT_TRUE(the<ViewManager>().isOpened("BossGRView"));
}
TEST_F(Boss, theNoticeOfTheHardestHighDropBossIsSwitchedOnOnce) {
  setDay(10);
  be({.turns = 3});
  server(s2c::role_attrib{false, {ROLEATTRIB_VIP_LEVEL}, {1}});  // the map of the hardest boss asks for VIP 1 and 4 turns
  set(MODULE_TYPE_BOSS_NOTICE, {}, {});                          // the player hasn't chosen any notices yet
  sent<c2s::set_module_data>();                                  // forgets the earlier ones
  be({.turns = 4});                                              // the player reaches the first map above the ones for beginners
  constexpr i64 hardest = 3520200;
  const auto choices = sent<c2s::set_module_data>();
  EXPECT_EQ(choices.size(), getHighBossData().size());
  for (auto& choice : choices) EXPECT_EQ(choice.values, List{choice.keys[0] == hardest ? BOSS_NOTICE_ON : BOSS_NOTICE_OFF});
  be({.turns = 5});
  EXPECT_TRUE(sent<c2s::set_module_data>().empty());
}
TEST_F(Boss, aBossLeavesGearForItsOwnersJob) {
  constexpr i64 boss = 3480200, sword = 1011090, staff = 1012090;  // in the table, this boss drops the sword
  login(Mage, 100);
  const Belongings own(session());
  const i64 swords = own.count(sword);
  const i64 staffs = own.count(staff);
  bossKilled(session(), boss);
  EXPECT_EQ(own.count(staff), staffs + 1);
  EXPECT_EQ(own.count(sword), swords);
}
/// At a login, the client receives the player's notices first, and their membership later. The membership opens the map of a harder boss,
/// but the client must not choose notices anew because of that.
TEST_F(Boss, chosenNoticesStayAfterALogin) {
  constexpr i64 recommended = 3520200, other = 3480200;
  setDay(10);
  be({.turns = 4});
  const auto countNoticesSetAtLogin = [&] {
    set(MODULE_TYPE_VIP_PRIVILEGE, {VIP_FREE_LEVEL}, {1});
    dispatch(Event::FirstEnterGameEnd{});
    return sent<c2s::set_module_data>().size();
  };
  set(MODULE_TYPE_BOSS_NOTICE, {}, {});  // the player hasn't chosen any notices yet: the client chooses one for each boss
  EXPECT_EQ(countNoticesSetAtLogin(), getHighBossData().size());
  set(MODULE_TYPE_VIP_PRIVILEGE, {VIP_FREE_LEVEL}, {0});
  set(MODULE_TYPE_BOSS_NOTICE, {recommended, other}, {BOSS_NOTICE_ON, BOSS_NOTICE_ON});
  EXPECT_EQ(countNoticesSetAtLogin(), 0u);
}

TEST_F(Boss, aTourVisitsEachBossOnceARound) {
  constexpr i64 field = 104, bossOfAnotherMap = 7530200, withoutBosses = 1;
  player.mapId = field;
  const List all = getBossByMapId(field);
  const List two{all[3], all[7]};
  List way;
  for (int i = 0; i < 3; ++i) {
    const auto next = bosses.findNeerByRoleBoss(two);
    ASSERT_TRUE(next);
    way.push_back(next->monster_id);
    bosses.setHaveReachIndex(next->monster_id);
  }
  EXPECT_EQ(way, (List{two[0], two[1], two[0]}));
  EXPECT_EQ(bosses.findNeerByRoleBoss(List{bossOfAnotherMap})->monster_id, 0) << "there are bosses here, but not this one";
  player.mapId = withoutBosses;
  EXPECT_FALSE(bosses.findNeerByRoleBoss(two));
}

TEST_F(Boss, aSponsorshipLetsThePlayerReviveBosses) {
  player.mapId = 104;  // a field with bosses
  bosses.dealTheBossReborn();
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"赞助98元开启复活BOSS功能"});
  set(MODULE_TYPE_SCZL, {BOSS_REVIVER}, {1});
  constexpr i64 mapWithoutBosses = 4;
  bosses.dealTheBossReborn(mapWithoutBosses);
  EXPECT_FALSE(the<ViewManager>().isOpened("QuestionView"));
  for (i64 used : {2, 3}) {  // of the three revivals that a sponsor has each day
    set(MODULE_TYPE_SCZL, {BOSSES_REVIVED_TODAY}, {used});
    bosses.dealTheBossReborn();
    EXPECT_NE(text("QuestionView", "lab").find(::text("%s次", 3 - used)), std::string::npos);
    click("QuestionView", "btnFirst");
    EXPECT_EQ(sent<c2s::reborn_monster>().size(), used < 3 ? 1u : 0u);
  }
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"今日已无复活BOSS次数"});
}

/// The villa's lord comes at 20:30. Once he is killed, his box lies there until 8:30 in the morning. Each player can take it once.
TEST_F(Boss, theVillasBoxWaitsFromTheKillToTheReset) {
  const i64 lord = BossSystemConst::BOSS_KF_LIST()[0].monster_id;
  constexpr i64 morning = 70000, afterReset = 90000, evening = 204500;  // as hhmmss, on 2024-01-05
  constexpr i64 never = 0;
  const i64 thisEvening = i64(Time::getTimeByString(20240105204000));
  // no box lies there at this time, but it counts for the next night
  const i64 afterYesterdaysReset = i64(Time::getTimeByString(20240104090000));
  struct Case {
    i64 now, lordsState, lastTaken;  // lastTaken: when the player took a box for the last time
    bool liesThere = false, isTaken = false;
  };
  for (auto& c : {Case{.now = morning, .lordsState = BOSS_KILLED, .lastTaken = afterYesterdaysReset, .liesThere = true, .isTaken = true},
                  Case{.now = morning, .lordsState = BOSS_KILLED, .lastTaken = never, .liesThere = true},
                  Case{.now = afterReset, .lordsState = BOSS_KILLED, .lastTaken = never},
                  Case{.now = evening, .lordsState = BOSS_KILLED, .lastTaken = afterYesterdaysReset, .liesThere = true},
                  Case{.now = evening, .lordsState = BOSS_KILLED, .lastTaken = thisEvening, .liesThere = true, .isTaken = true},
                  Case{.now = evening, .lordsState = BOSS_ALIVE, .lastTaken = never}}) {
    constexpr Merges none;
    setDay(30, none, c.now);
    sendState(lord, c.lordsState);
    set(MODULE_TYPE_BOSS_DATA, {VILLA_BOX_GATHERED}, {c.lastTaken});
    EXPECT_EQ(bosses.isHaveShowShenLongBox(1), c.liesThere) << c.now;
    EXPECT_EQ(bosses.isHaveGetShenLongBox(1), c.isTaken) << c.now;
  }
}

TEST_F(Boss, playersWhoHurtThePublicBossAreRanked) {
  constexpr i64 temple = 2005, me = 3, rival = 2, stranger = 9;
  player.playerId = me;
  server(
      s2c::temple_camp_rank_info{.ids = {1, rival, me, 4}, .scores = {50, 70, 60, 10}, .names = {"甲", "乙", "丙", "丁"}, .mapId = temple});
  EXPECT_EQ(bosses.getMyPublicOrder(temple), 2);
  // the ranks of another fight
  server(s2c::temple_camp_rank_info{.ids = {rival, me}, .scores = {5, 4}, .names = {"乙", "丙"}, .mapId = temple});
  server(s2c::temple_camp_personal_rank_info{.id = me, .score = 9, .mapId = temple});
  server(s2c::temple_camp_personal_rank_info{.id = stranger, .score = 99, .mapId = temple});  // not listed, since the name is missing
  EXPECT_EQ(bosses.getMyPublicOrder(temple), 1);
  EXPECT_EQ(bosses.getPublicRankData(temple).size(), 2u);
}

/// When the window opens, the player may have left the boss's map. It must name that boss all the same.
TEST_F(Boss, aPrizeNamesItsBossAndShowsTheBestFirst) {
  constexpr i64 gear = 4010010, box = 60016403, elsewhere = 0;
  const auto map = getBossMapDataByBossType(GBBOSS).front();
  player.mapId = map->mapId;
  const List numbers{1, 200};  // none for the box: the server may leave out numbers at the end
  server(s2c::high_boss_prize{.item_types = {gear, Diamond, box}, .item_nums = numbers, .is_owner_prize = true});
  player.mapId = elsewhere;
  ASSERT_TRUE(comes("TipsGBBossSuc"));
  EXPECT_NE(text("TipsGBBossSuc", "owner").find(getMonster(map->monster_id)->name), std::string::npos);
  EXPECT_EQ(text("TipsGBBossSuc", "awardList.1.count"), "200");  // the diamonds come after the box, and before the gear
}

/// One map opens at 6 turns of reincarnation. The next one opens at 11 turns, but not before the server's third day.
TEST_F(Boss, newMapsAreAnnouncedOnce) {
  const auto announces = [this](std::string_view turns) {
    return comes("MapOpenView") && text("MapOpenView", "condition").find(turns) != std::string::npos;
  };
  setDay(2);
  be({.turns = 11});
  step(0.1);
  EXPECT_FALSE(isOpen("MapOpenView")) << "the server hasn't sent yet which maps were announced";
  sendAnnounced(mapOfFirstTurn);
  ASSERT_TRUE(announces("6转"));
  the<ViewManager>().close("MapOpenView");

  be({.turns = 12});
  step(0.5);
  EXPECT_FALSE(isOpen("MapOpenView")) << "no further map has opened";

  setDay(3);
  be({.turns = 13});
  EXPECT_TRUE(announces("11转"));
}

TEST_F(Boss, onlyTheLastOfSeveralNewMapsIsAnnounced) {
  setDay(5);
  sendAnnounced(mapOfFirstTurn);
  for (i64 turns : {6, 11, 14}) be({.turns = turns});
  ASSERT_TRUE(comes("MapOpenView"));
  EXPECT_NE(text("MapOpenView", "condition").find("14转"), std::string::npos);
  the<ViewManager>().close("MapOpenView");
  EXPECT_FALSE(comes("MapOpenView"));
}

TEST_F(Boss, theNoticeOfANewMapLeadsToItsPage) {
  setDay(3);  // the map of the first turn is announced only in the server's first week
  be({.turns = 1});
  sendAnnounced(mapOfFirstRealm);  // only this map has been announced so far, and not yet that of the first turn
  ASSERT_TRUE(comes("MapOpenView"));
  click("MapOpenView", "btnGoto");
  EXPECT_EQ(text("BossFieldView_2", "mapList.0.item1.btnName"), "生肖圣殿一层");
}

TEST_F(Boss, aMapIsNotAnnouncedToPlayersOnIt) {
  player.mapId = 104;
  bosses.openMapOpenView(104);
  EXPECT_FALSE(comes("MapOpenView"));
  bosses.openMapOpenView(105);
  EXPECT_TRUE(comes("MapOpenView"));
}

TEST_F(Boss, aNewRareMapNeedsOnlyItsRow) {
  std::string lands = the<Files>().read("config/BossMapData.tsv").value();
  lands.replace(lands.find("\n754\t"), 5, "\n799\t");
  the<ConfigManager>().replace("BossMapData", lands);
  EXPECT_EQ(BossSystemConst::BOSS_VIEW_GROUP(ZSBOSS).at(1), List{799});
}
TEST_F(Boss, everythingOnThePagesExists) {
  using namespace BossSystemConst;
  const auto exists = [](i64 map) { return table<BossMapData>().find(map) && !getBossByMapId(map).empty(); };
  for (auto [kind, camp] : {std::pair(ZSBOSS, 0), {HJBOSS, 0}, {SDBOSS, 101}, {SDBOSS, 102}, {SDBOSS, 103}}) {
    EXPECT_FALSE(BOSS_VIEW_GROUP(kind, camp).empty());
    for (auto& tier : BOSS_VIEW_GROUP(kind, camp))
      for (i64 map : tier) EXPECT_TRUE(exists(map)) << map;
  }
  for (auto& camp : HL_BOSS_INFO())
    for (i64 map : camp.mapIds) EXPECT_TRUE(exists(map) && BOSS_HL_LIST(map).x) << map;
  EXPECT_GT(ELITE_BOSS_INFO().size(), 50u);
  for (auto& elite : ELITE_BOSS_INFO()) EXPECT_FALSE(elite.ELITE_BOSS_REWARD.empty()) << elite.title_name;
  for (auto& boss : BOSS_KF_LIST()) EXPECT_TRUE(table<MonsterTypeData>().find(boss.monster_id));
  for (i64 tier : {1, 2, 3}) EXPECT_TRUE(table<MonsterTypeData>().find(X_CFG(tier).monster_id));
  for (auto& map : MAP_OPEN_DATA()) EXPECT_TRUE(exists(map.mapId)) << map.mapId;
  for (i64 kind = 1; kind <= SDBOSS; ++kind) {
    const i64 teleport = BOSS_TYPE_TO_TELEPORT_ID(BossType(kind));
    EXPECT_TRUE(!teleport || getActivityTeleport(teleport)) << kind;
  }
}

TEST_F(Boss, everyTabOfTheHallsOpensByItsCommand) {
  setDay(20);
  be({.turns = 30});
  auto& views = the<ViewManager>();
  // The views in the tabs of a page. A page without tabs counts as a page with one tab: itself.
  const auto tabsOf = [&](std::string_view page) {
    std::vector<std::string_view> tabs;
    const ViewRow* row = views.rowOf(page);
    if (row && row->tabs)
      for (auto& tab : row->tabs->pages) tabs.push_back(tab.view);
    else if (row)
      tabs.push_back(page);
    return tabs;
  };
  for (auto window : {"BossPanelView", "kuafuBaseView", "JunXianBaseView", "BossOwnView"}) {
    const ViewRow& row = *views.rowOf(window);
    for (size_t page = 0; page < row.tabs->pages.size(); ++page) {
      const auto tabs = tabsOf(row.tabs->pages[page].view);
      const List& numbers = row.tabs->pages[page].numbers;
      for (size_t tab = 0; tab < tabs.size(); ++tab) {
        EXPECT_TRUE(TransportUtil::go(row.sys_id[0], numbers.empty() ? page + 1 : numbers[0], tab + 1));
        EXPECT_TRUE(views.isOpened(tabs[tab])) << window << " " << page << " " << tab;
      }
    }
    bosses.closeBossPanelView();
    EXPECT_FALSE(views.isOpened(window));
  }
}
TEST_F(Boss, theWayToAFieldBossLeadsToItsPage) {
  setDay(20);
  be({.turns = 30});
  constexpr i64 level = 150;
  bosses.gotoBossPanel(YWBOSS, {level});
  EXPECT_TRUE(isOpen("BossMapView"));
}
TEST_F(Boss, beforeTheMergeCrossServerLinksLeadToTheTemple) {
  setDay(20);
  be({.turns = 30});
  EXPECT_TRUE(TransportUtil::go(SYS_KUAFU_BOSS));  // the link of the achievement for cross-server bosses
  EXPECT_TRUE(the<ViewManager>().isOpened("BossPage4"));
}
TEST_F(Boss, theCampTabsBeginWithThePlayersCamp) {
  setDay(20);
  be({.turns = 30});
  the<ViewManager>().open("BossPage4");
  EXPECT_EQ(text("BossPage4", "fengye.0.lab"), "大秦(本服)");
  EXPECT_EQ(text("BossPage4", "fengye.1.lab"), "大汉");
  EXPECT_TRUE(the<ViewManager>().isOpened("BossSDQinView"));
}

TEST_F(Boss, theHallStaysOpenDuringAWarning) {
  login(Warrior, 1);
  constexpr i64 toLevel78 = 30'000'000;  // enough for the hall, which opens at level 50
  gainExperience(session(), toLevel78);
  setTurns(session(), OfPlayer, 8);
  getServer().calendar.openDay = 60;
  getServer().sendCalendar();
  step(1);
  TransportUtil::go(SYS_JIZHANBOSS, 3, 1);  // the bosses of reincarnation
  const i64 home = player.mapId;
  click("BossRareView", "btnChallenge");  // the first press only brings a warning that the boss is strong
  step(0.5);
  EXPECT_EQ(player.mapId, home);
  EXPECT_TRUE(isOpen("BossPanelView"));
  click("BossRareView", "btnChallenge");
  step(0.5);
  EXPECT_NE(player.mapId, home);
  EXPECT_FALSE(the<ViewManager>().isOpened("BossPanelView"));
}
TEST_F(Boss, aHighDropBossLeavesAllThatItsPageShows) {
  login(Mage, 300);
  server(s2c::module_info{MODULE_TYPE_TURNPOST, false, {1}, {1}});  // the player has finished the trial of the first class change
  the<ViewManager>().open("BossHjView");
  std::vector<std::string> promised;
  for (auto& line : linesOf("BossHjView"))
    if (line.find("dropList") != line.npos && line.find("[item_") != line.npos) promised.push_back(line.substr(line.find('[')));
  EXPECT_EQ(promised.size(), 9u);
  Wealth before = wealthOf(session());
  click("BossHjView", "btnChallenge");
  step(0.5);
  World(session()).beatFoes(deadly);
  step(0.1);
  std::set<std::string> won;
  for (auto [type, num] : wealthOf(session()))
    if (num > before[type]) won.insert(::text("[%s]", getItemIcon(type)));
  for (auto& picture : promised) EXPECT_TRUE(won.contains(picture)) << picture;
}
TEST_F(Boss, theHallLeadsToABossWhoseReturnIsAnnounced) {
  login(Warrior, 300);
  server(s2c::module_info{MODULE_TYPE_TURNPOST, false, {1}, {1}});  // the player has finished the trial of the first class change
  the<ViewManager>().open("BossPanelView");
  constexpr std::string_view tabOfHighDrops = "fengye.3";
  click("BossPanelView", tabOfHighDrops);
  click("BossHjView", "btnChallenge");
  step(0.5);
  const i64 map = player.mapId;
  const i64 boss = getMapDataByMapId(map)->monster_id;
  EXPECT_EQ(getMapDataByMapId(map)->kind(), GBBOSS);
  EXPECT_FALSE(the<ViewManager>().isOpened("BossPanelView"));
  EXPECT_TRUE(bosses.checkRedByBossType(GBBOSS));

  World(session()).beatFoes(deadly);
  step(0.1);
  EXPECT_TRUE(comes("TipsGBBossSuc"));
  constexpr double rest = 2 * Time::hour;
  EXPECT_GT(double(bosses.getBossRefreshTime(boss)), double(now()) + rest - Time::minute);
  EXPECT_FALSE(bosses.checkRedByBossType(GBBOSS));

  getServer().calendar.ahead += rest;
  step(2);
  EXPECT_EQ(bosses.getBossRefreshTime(boss), BOSS_ALIVE);
  constexpr i64 ofTheFields = 1040200;
  for (i64 state : {now() + 9, i64(BOSS_ALIVE)}) sendState(ofTheFields, state);  // a boss of another kind doesn't change the notice
  step(2);
  EXPECT_TRUE(the<ViewManager>().isOpened("TipGBBoss"));
}
TEST_F(Boss, theVillasLordComesBackAtHisHour) {
  login(Warrior, 300);
  const i64 lord = BossSystemConst::BOSS_KF_LIST()[0].monster_id;
  bossKilled(session(), lord);
  step(0.1);
  EXPECT_EQ(bosses.getBossRefreshTime(lord), BOSS_KILLED);
  getServer().calendar.ahead += Time::day / 2;
  step(0.1);
  EXPECT_EQ(bosses.getBossRefreshTime(lord), BOSS_ALIVE);
}

/// kill() runs all that follows the death of a boss, without a fight and wherever the player is.
struct BossFalls : Boss {
  BossFalls() { login(Warrior, 300); }
  void kill(i64 boss) {
    bossKilled(session(), boss);
    for (auto* follows : OnKill::inOrder()) follows->tell(session(), boss);
    step(0.2);
  }
};
TEST_F(BossFalls, everyTenthBossOfTheHallsLeavesASkin) {
  constexpr std::pair<i64, i64> cases[] = {{2050300, 60410102}, {2680300, 60430031}};  // class change: mounts; realms: wings
  for (auto& [boss, skin] : cases) {
    Belongings own(session());
    for (int n = 1; n < 10; ++n) kill(boss);
    EXPECT_EQ(own.count(skin), 0) << boss;
    kill(boss);
    EXPECT_EQ(own.count(skin), 1) << boss;
  }
}
TEST_F(BossFalls, ofTheTempleCountForTheWeek) {
  kill(getBossByMapId(*getBossMapConfig(SDBOSS).front()).front());
  kill(getBossMapConfig(GRBOSS).front()->monster_id);  // a personal boss doesn't
  EXPECT_EQ(getTargetTaskPro(myself(), TARGET_TEMPLE_BOSSES), 1);
}
TEST_F(BossFalls, aSponsorshipAlsoRevivesPersonalBosses) {
  setModule(session(), MODULE_TYPE_SCZL, BOSS_REVIVER, 1);
  const i64 boss = getBossMapConfig(GRBOSS).front()->monster_id;
  World(session()).enterMap(getMapIdByBossId(boss));
  step(0.5);
  World(session()).beatFoes(deadly);
  step(1);  // until the player has seen the boss fall
  EXPECT_GT(bosses.getBossRefreshTime(boss), now());
  EXPECT_TRUE(widget("HudRebornView", "btnReborn").visible);
  click("HudRebornView", "btnReborn");
  click("QuestionView", "btnFirst");
  step(0.3);
  EXPECT_EQ(bosses.getBossRefreshTime(boss), BOSS_ALIVE);
  EXPECT_FALSE(widget("HudRebornView", "btnReborn").visible);
}
TEST_F(BossFalls, theBestDeadBossIsOfferedForRevival) {
  setModule(session(), MODULE_TYPE_SCZL, BOSS_REVIVER, 1);
  for (auto [land, best] : {std::pair(801, 8010204), {2070, 20700210}}) {  // the last of five bosses, and a dragon beside ten generals
    World(session()).enterMap(land);
    step(0.5);
    World(session()).beatFoes(deadly);
    step(1);
    click("HudRebornView", "btnReborn");
    EXPECT_NE(text("QuestionView", "lab").find(getMonster(best)->name), std::string::npos) << land;
    click("QuestionView", "btnSecond");
  }
}
TEST_F(BossFalls, aPersonalBossComesOnlyForAScroll) {
  const auto map = getBossMapConfig(GRBOSS).front();
  Belongings(session()).give(map->req_itemtype, 10);
  const auto visit = [&] {
    send<c2s::enter_personal_boss_map>(map->monster_id);
    step(0.1);  // only briefly, since the boss soon falls
  };
  const auto stands = [&] { return World(session()).shareOfLifeLeft(map->monster_id) > 0; };
  visit();
  ASSERT_TRUE(stands());
  EXPECT_TRUE(isUsedItemTime(map->mapId));
  World(session()).beatFoes(deadly);
  step(0.2);
  EXPECT_FALSE(isUsedItemTime(map->mapId));  // otherwise the page would promise a free way to a dead boss
  getServer().calendar.ahead += Time::day / 2;
  step(30);
  EXPECT_FALSE(stands());
  const i64 scrolls = Belongings(session()).count(map->req_itemtype);
  visit();
  EXPECT_TRUE(stands());
  EXPECT_LT(Belongings(session()).count(map->req_itemtype), scrolls);
}
/// The lord comes at 20:30. If nobody kills him, he stays until 8:30 in the morning.
TEST_F(BossFalls, theVillasLordLeavesABoxForEveryPlayer) {
  constexpr i64 villa = 2002, treasure = 60037014;
  const i64 lord = BossSystemConst::BOSS_KF_LIST()[0].monster_id;
  const auto stateAfterSettingClock = [&](i64 time) {
    getServer().calendar.set(time);
    getServer().sendCalendar();
    step(1.2);
    return bosses.getBossRefreshTime(lord);
  };
  EXPECT_EQ(stateAfterSettingClock(20270105'080000), BOSS_ALIVE);
  EXPECT_EQ(stateAfterSettingClock(20270105'090000), BOSS_NOT_OUT);
  EXPECT_EQ(stateAfterSettingClock(20270105'210000), BOSS_ALIVE);

  const auto openBoxes = [&] {  // all that stand in the villa; returns how many there were
    size_t opened = 0;
    for (auto* source : Gathering::inOrder())
      for (auto& box : source->things(session(), villa)) {
        source->gathered(session(), box.config);
        ++opened;
      }
    step(0.2);
    return opened;
  };
  EXPECT_EQ(openBoxes(), 0u);
  kill(lord);
  // the other bosses of the villa are away, so only the box can light the badge
  for (i64 n = 2; n <= 4; ++n) sendState(nth(BossSystemConst::BOSS_KF_LIST(), n).monster_id, now() + 99);
  EXPECT_TRUE(bosses.checkShangGuBossRed());
  EXPECT_EQ(openBoxes(), 1u);
  EXPECT_FALSE(bosses.checkShangGuBossRed());
  EXPECT_EQ(openBoxes(), 0u);
  EXPECT_EQ(the<BagController>().getItemCount(treasure), 3);
  the<ViewManager>().open("BossKfView");
  EXPECT_NE(text("BossKfView", "kill").find(player.playerName.raw()), std::string::npos);
}
TEST_F(BossFalls, thePageLeadsToTheVillasBoxAndOpensIt) {
  constexpr i64 villa = 2002, treasure = 60037014;
  auto& calendar = getServer().calendar;
  calendar.set(20270105'210000);  // in the evening, the villa's lord is there
  calendar.openDay = 60;
  calendar.mergeCount = 2;  // only merged servers have the villa
  calendar.mergeDay = 20;
  getServer().sendCalendar();
  step(1.2);
  kill(BossSystemConst::BOSS_KF_LIST()[0].monster_id);
  constexpr MapCell besideTheBox{78, 93};
  World(session()).enterMap(villa, besideTheBox);
  World(session()).beatFoes(deadly);  // the villa's other bosses and their guards
  step(1);
  the<ViewManager>().open("BossKfView");
  EXPECT_EQ(text("BossKfView", "btnChallenge.lab"), "前往开启");
  click("BossKfView", "btnChallenge");
  for (int seconds = 0; seconds < 20 && !the<BagController>().getItemCount(treasure); ++seconds) step(1);
  EXPECT_EQ(the<BagController>().getItemCount(treasure), 3);
}
TEST_F(BossFalls, anyPlayerCanBeatAPublicBoss) {
  constexpr i64 temple = 2006, boss = 20060200;
  getServer().calendar.set(20270105'203100);
  getServer().sendCalendar();
  send<c2s::enter_boss_map>(temple);
  const i64 diamonds = Belongings(session()).money(Diamond);
  step(1);
  ASSERT_EQ(player.mapId, temple) << "a public boss suits everybody, so nobody is warned";
  ASSERT_TRUE(bossStands(session(), boss));
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  const i64 life = the<SceneController>().getActorVo(the<TargetController>().getNearestMonsterById(boss))->getMaxHp();
  for (int seconds = 0; seconds < 60 && bossStands(session(), boss); ++seconds) step(1);
  EXPECT_FALSE(bossStands(session(), boss));
  EXPECT_NEAR(double(bosses.getPublicRankData(temple).front().score), double(life), 1) << "the life that the player has taken";
  EXPECT_GT(Belongings(session()).money(Diamond), diamonds);
}
/// Nobody may enter while the boss is dead: the player would stand there alone, and nothing would lead out.
TEST_F(BossFalls, nobodyEntersThePersonalMapOfADeadBoss) {
  constexpr i64 boss = 3810200, land = 381;
  constexpr i64 halfAnHour = 1800, isBack = -1;
  for (const bool rests : {true, false}) {
    keepBossAway(session(), boss, rests ? halfAnHour : isBack);
    step(1.1);
    send<c2s::enter_personal_boss_map>(boss);
    step(0.5);
    EXPECT_EQ(player.mapId == land, !rests);
  }
}
/// Players may come to the temple before the boss does, and are led out only after its fall.
TEST_F(BossFalls, earlyVisitorsOfAPublicBossMayStay) {
  constexpr i64 temple = 2006, boss = 20060200;
  const auto stands = [&] { return bossStands(session(), boss); };
  getServer().calendar.set(20270105'202800);  // the boss comes at 20:30
  getServer().sendCalendar();
  send<c2s::enter_boss_map>(temple);
  step(1);
  // The boss of the last evening must be gone. If it still stood there, this would beat it, and the player would be led out too early.
  World(session()).beatFoes(deadly);
  the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
  step(110);
  EXPECT_FALSE(stands()) << "it is just before 20:30";
  step(20);
  EXPECT_EQ(player.mapId, temple);

  for (int seconds = 0; seconds < 60 && stands(); ++seconds) step(1);  // auto-battle beats the boss
  EXPECT_FALSE(stands());
  step(70);
  EXPECT_NE(player.mapId, temple) << "the next boss is days away: the player is led out";
}
TEST_F(BossFalls, aPublicBossCannotBeRevived) {
  setModule(session(), MODULE_TYPE_SCZL, BOSS_REVIVER, 1);
  constexpr i64 temple = 2006, boss = 20060200;
  World(session()).enterMap(temple);
  step(0.5);
  World(session()).beatFoes(deadly);
  step(0.2);
  ASSERT_FALSE(bossStands(session(), boss));
  EXPECT_FALSE(widget("HudRebornView", "btnReborn").visible);
  send<c2s::reborn_monster>(temple, boss);
  step(0.3);
  EXPECT_FALSE(bossStands(session(), boss));
  EXPECT_EQ(getRevives().used, 0);
}
TEST_F(BossFalls, rivalsHurtAPublicBossOnlyAfterItHasAppeared) {
  constexpr i64 temple = 2006, boss = 20060200;
  constexpr int waits = 70;
  keepBossAway(session(), boss, waits);
  send<c2s::enter_boss_map>(temple);
  step(waits + 2);
  ASSERT_TRUE(bossStands(session(), boss));
  ASSERT_GT(bosses.getPublicRankData(temple).size(), 1u);
  for (auto& rank : bosses.getPublicRankData(temple))
    if (rank.id != player.playerId) EXPECT_LT(double(rank.score), World(session()).wholeLifeOfFoes(boss) / 10);
}
/// A stone in each field says when its monsters are back: the first line is for elites, the second for bosses, the third for their leaders.
TEST_F(BossFalls, bossesReviveWhenTheStoneOfTheirFieldSays) {
  struct FieldNpcData {
    i64 mapId;
    const Value* desc_list;
  };
  for (auto& stone : table<FieldNpcData>().all()) {
    if (table<BossMapData>().find(stone.mapId)->kind() != YWBOSS) continue;
    const auto [lowest, highest] = std::ranges::minmax(getBossByMapId(stone.mapId));  // a boss and, if the field has any, a leader
    for (i64 boss : {lowest, highest}) {
      kill(boss);
      const i64 line = boss / 100 % 100;  // these digits of the id are 2 for a boss and 3 for a leader
      const bool isMentioned = line <= std::ssize(stone.desc_list->list());
      if (!isMentioned) continue;  // some stones don't have the line for leaders
      constexpr i64 time = 3;      // its place in the line, from 1
      const auto says = (*stone.desc_list)[line][time].text("");
      EXPECT_EQ(::text("%s分钟", std::lround((double(bosses.getBossRefreshTime(boss)) - now()) / Time::minute)), says) << boss;
    }
  }
}
/// This boss returns at a fixed hour, so the server sends a state instead of a time.
TEST_F(BossFalls, theKeeperOfTheTombIsOnlyMarkedAsKilled) {
  constexpr i64 keeperOfTheTomb = 20860200;
  kill(keeperOfTheTomb);
  EXPECT_EQ(bosses.getBossRefreshTime(keeperOfTheTomb), BOSS_KILLED);
}
TEST_F(BossFalls, eachFloorOfTheAbyssRemembersThatItsBossWasBeaten) {
  constexpr i64 secondFloor = 952;
  kill(getBossByMapId(secondFloor).front());
  EXPECT_TRUE(bosses.getShenYuanBossInfo(2));
  EXPECT_FALSE(bosses.getShenYuanBossInfo(1));
}
TEST_F(BossFalls, nineVictoriesInTheRuinsLetThePlayerOpenTheChaos) {
  constexpr i64 ruins = 720;
  const i64 boss = getBossByMapId(ruins).front();  // the same boss counts each time
  World(session()).enterMap(ruins);
  kill(boss);
  step(1);
  EXPECT_EQ(text("HudLeaveView", "stateText"), "上古任务 1/9 击败BOSS");
  for (int victories = 1; victories < 9; ++victories) kill(boss);
  EXPECT_TRUE(bosses.checkSGBossRed());
  send<c2s::unlock_ancient_boss>();
  step(0.5);
  EXPECT_FALSE(bosses.checkSGBossRed());
  EXPECT_EQ(the<BagController>().getItemCount(AncientTasks::prize), 1);
}
TEST_F(BossFalls, aPublicBossReturnsAtHalfPastEight) {
  constexpr i64 publicBoss = 20050200;
  kill(publicBoss);
  const double back = double(bosses.getBossRefreshTime(publicBoss));
  const double midnight = Time::getZoreTime(back);
  EXPECT_EQ(Time::getHMSByTime(back - midnight), "20:30:00");
}
/// The otherworlds, the ruins and the tomb take strength for each boss. If the player hasn't enough of it, the boss drops nothing.
TEST_F(BossFalls, someBossesTakeStrengthForTheirLoot) {
  struct Realm {
    i64 boss;
    ModuleType module;
    i64 key, takes;
  };
  constexpr Realm realms[] = {{8010200, MODULE_TYPE_BOSS_COMMON, BOSS_OTHERWORLD_STAMINA, 10},
                              {7180200, MODULE_TYPE_ANCIENT_BOSS, ANCIENT_STRENGTH, 3},
                              {7210220, MODULE_TYPE_ANCIENT_BOSS, ANCIENT_STRENGTH, 10},
                              {20800200, MODULE_TYPE_BOSS_COMMON, BOSS_STAMINA, 5},
                              {7530200, MODULE_TYPE_BOSS_COMMON, BOSS_STAMINA, 0}};  // the player pays for this boss when they enter
  for (auto& realm : realms) {
    setModule(session(), realm.module, realm.key, realm.takes);
    EXPECT_TRUE(payForSpoils(session(), realm.boss)) << realm.boss;
    EXPECT_EQ(moduleValue(session(), realm.module, realm.key), 0) << realm.boss;
    const bool isFree = realm.takes == 0;
    EXPECT_EQ(payForSpoils(session(), realm.boss), isFree) << realm.boss;
  }
}
TEST_F(BossFalls, bossesOfTheOtherworldLeaveNothingToTheWeak) {
  const auto countDrops = [this](i64 strength) {
    setModule(session(), MODULE_TYPE_BOSS_COMMON, BOSS_OTHERWORLD_STAMINA, strength);
    constexpr i64 otherworld = 801;
    World(session()).enterMap(otherworld);
    step(0.5);
    World(session()).beatFoes(deadly);
    step(0.5);
    return the<DropController>().getDrops().size();
  };
  constexpr i64 tooLittle = 9, enoughForAll = 50;
  const size_t dropsOfOthers = countDrops(tooLittle);  // only the other monsters drop something
  getServer().calendar.ahead += 1900;                  // the bosses are back
  step(1);
  constexpr size_t bossesThere = 5, leastDropsOfEach = 5;
  EXPECT_GT(countDrops(enoughForAll), dropsOfOthers + bossesThere * leastDropsOfEach);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_BOSS_COMMON, BOSS_OTHERWORLD_STAMINA), 0);
}
TEST_F(BossFalls, theTombTakesItsFeeOnlyOnce) {
  setModule(session(), MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 60);
  constexpr i64 fee = 10000;
  const i64 money = player.getPlayerMoneyByType(YuanBao);
  for (i64 floor : {2080, 2081}) {
    send<c2s::npc_teleport>(floor);
    step(2);
    EXPECT_EQ(player.mapId, floor);
    EXPECT_EQ(player.getPlayerMoneyByType(YuanBao), money - fee);
  }
  ASSERT_TRUE(Belongings(session()).spend(YuanBao, money - fee));
  step(0.5);
  dropTips(*this);
  the<ViewManager>().open("BossHLQinView");
  click("BossHLQinView", "btnGoto");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{}) << "players inside have paid already";
}
TEST_F(BossFalls, aPrivilegedBossComesOncePerChallenge) {
  constexpr i64 boss = 3910200;
  send<c2s::enter_privilege_boss>(bossOfVip3);
  step(0.1);
  EXPECT_GT(World(session()).shareOfLifeLeft(boss), 0);  // checked at once, since this character soon beats it
  step(0.2);
  EXPECT_EQ(player.mapId, getMapIdByBossId(boss));
  kill(boss);
  World(session()).enterMap(player.mapId);
  EXPECT_EQ(World(session()).shareOfLifeLeft(boss), 0);
}
/// A privileged boss can be challenged once a day. Players who were led to another fight would lose it.
TEST_F(BossFalls, noOtherChallengeEndsAFightWithAPrivilegedBoss) {
  constexpr i64 boss = 3910200;
  send<c2s::enter_privilege_boss>(bossOfVip3);
  step(0.1);
  dropTips(*this);
  constexpr i64 firstStage = 1;
  send<c2s::enter_zz_chall_fb>(firstStage);
  step(0.1);
  EXPECT_GT(World(session()).shareOfLifeLeft(boss), 0);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"当前场景无法直接跳转场景，请先退出"});
  World(session()).beatFoes(deadly);
  send<c2s::enter_zz_chall_fb>(firstStage);
  step(0.1);
  EXPECT_NE(World(session()).getMap(), getMapIdByBossId(boss));
}
TEST_F(BossFalls, aDeadBossIsStillDeadForReturningPlayers) {
  constexpr i64 map = 754, boss = 7540200;
  World world(session());
  world.enterMap(map);
  EXPECT_GT(world.shareOfLifeLeft(boss), 0);
  kill(boss);
  world.enterMap(map);
  EXPECT_EQ(world.shareOfLifeLeft(boss), 0);
}
/// With a week card or a month card, the bosses for its holders stand on top of the list, even those for later turns. The page must choose
/// one that the player may already fight.
TEST_F(Boss, cardHoldersAreShownABossThatTheyMayFight) {
  constexpr i64 weekCard = 201, monthCard = 202;
  login(Warrior, 79);  // may fight the first personal boss, but not yet the second one, which asks for level 80
  for (const i64 card : {weekCard, monthCard}) recharge(session(), card);
  step(0.2);
  the<ViewManager>().open("BossGRView");
  const i64 town = the<MainPlayData>().mapId;
  click("BossGRView", "btnChallenge");
  step(1);
  EXPECT_NE(the<MainPlayData>().mapId, town);
}
