#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/tabs.h"
#include "give.h"
#include "localserver/bosses.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "othertables.h"
#include "platform/os/files.h"
#include "platform/widget/brush.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/FirstCharge/chongzhiController.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/messages.h"
#include "seen.h"
#include "veteran.h"

namespace {
using Lines = std::vector<std::string>;

struct Merges {
  i64 count = 0, day = 0;  // day: since the last merge, from 1
};
/// The player has eight turns; the server is ten days old and was never merged.
struct BossPages : Playing {
  BossPages() {
    login(Warrior, 300);
    takeSent();
  }

  void be(RoleAttribute what, i64 value) { server(s2c::role_attrib{false, {what}, {value}}); }
  void module(ModuleType type, i64 key, i64 value) { server(s2c::module_info{type, false, {key}, {value}}); }
  void sendState(i64 boss, i64 state) { server(s2c::battle_boss_flush{{boss}, {state}, {getMapIdByBossId(boss)}}); }
  i64 in(i64 seconds) { return i64(the<GameData>().getServerTime()) + seconds; }
  /// Makes it the server's openDay-th day.
  void setDay(i64 openDay, Merges merges = {}) {
    auto& calendar = getServer().calendar;
    calendar.openDay = openDay;
    calendar.mergeCount = merges.count;
    calendar.mergeDay = merges.day;
    getServer().sendCalendar();
    step(0.1);
  }
  void setClock(i64 date) {
    getServer().calendar.set(date);
    the<GameData>().setServerTime(Time::getTimeByString(date));
  }
  void show(std::string_view view, List jump = {}) {
    the<ViewManager>().close(view);
    auto* opened = the<ViewManager>().open(view);
    if (!opened) throw Error(::text("%s does not open", view));
    if (!jump.empty()) opened->jump(jump);
  }
  std::string plain(std::string_view view, std::string_view path) { return plainText(text(view, path)); }
  /// Whether the page of reincarnation says that the next turn opens something with this name.
  bool turnOpens(std::string_view name) {
    show("RoleMetemView");
    return plain("RoleMetemView", "opens").find(name) != std::string::npos;
  }
  template <class Request> size_t requests() { return sent<Request>().size(); }
};
i64 levelOf(i64 boss) { return getMonster(boss)->level; }
}  // namespace

/// The keeper's list shows only three floors at a time.
TEST_F(BossPages, theKeeperShowsTheFloorThatWasChosenInTheHall) {
  constexpr i64 keeperOfClassChange = 10326;
  const auto floors = getBossMapDataByBossType(FLBOSS);
  ASSERT_GT(floors.size(), 5u);
  for (auto& floor : floors) {
    the<BossSystemController>().setBossMapClickId(floor->mapId);
    dispatch(Event::NPCClicked{keeperOfClassChange});
    step(0.1);
    Widget& list = widget("NpcBossView", "floors");
    list.fill();
    const Rect sight = list.getWorldRect();
    const bool isShown = std::ranges::any_of(list.children, [&](auto& row) {
      const Rect at = row->getWorldRect();
      return row->child("select").visible && at.y >= sight.y && at.y + at.height <= sight.y + sight.height;
    });
    EXPECT_TRUE(isShown) << getScene(floor->mapId)->name;
    the<ViewManager>().close("NpcBossBaseView");
  }
}
TEST_F(BossPages, theHallClosesAtMidnightOnlyIfOtherMapsAreOpen) {
  setDay(17);
  show("BossPanelView");
  setDay(18);
  EXPECT_TRUE(isOpen("BossPanelView"));
  setDay(28);
  show("BossPanelView");
  setDay(29);  // opens further maps
  EXPECT_FALSE(isOpen("BossPanelView"));
}
/// Players who look for mounts or wings must not be led away from their hunt to a keeper who refuses them.
TEST_F(BossPages, waysLeadOnlyToKeepersWhoLetThePlayerIn) {
  constexpr i64 mounts = 60410102, wings = 60430031, hallOfClassChange = 73, hallOfRealms = 72;
  const auto leads = [](i64 thing, i64 hall) {
    return std::ranges::count(TransportUtil::openLinks(getItemData(thing)->bottom_id), hall) > 0;
  };
  EXPECT_FALSE(leads(mounts, hallOfClassChange));
  EXPECT_FALSE(leads(wings, hallOfRealms));
  be(ROLEATTRIB_TURNPOST_LEVEL, 1);
  EXPECT_TRUE(leads(mounts, hallOfClassChange));
  EXPECT_FALSE(leads(wings, hallOfRealms));
  be(ROLEATTRIB_JINGJIE_LEVEL, 1);
  EXPECT_TRUE(leads(wings, hallOfRealms));
}
TEST_F(BossPages, openWindowsShowThatBossesAreBack) {
  struct Case {
    std::string_view view, count;
    i64 map;
  };
  for (auto& [view, count, map] : {Case{"BossMapView", "openMapList.0.count", 104}, Case{"NpcBossView", "floors.0.bossList.0.num", 205}}) {
    constexpr i64 away = 10;
    for (i64 boss : getBossByMapId(map)) keepBossAway(session(), boss, away);
    step(0.2);
    show(view);
    step(0.2);
    const auto none = plain(view, count);
    EXPECT_TRUE(none.ends_with("0")) << none;
    step(away + 2);
    EXPECT_NE(plain(view, count), none) << view;
  }
}
/// The character hunts on while the page is open, and may reach the level meanwhile.
TEST_F(BossPages, aMapOpensWithTheLevelThatItAsks) {
  restart();
  getServer().character = Character();
  login(Warrior, 45);
  for (std::string_view view : {"BossMapView", "BossInfoView"}) {
    show(view);
    ASSERT_EQ(plain(view, "openMapList.0.condition"), "50级或VIP3");
  }
  step(1);  // by then the server has sent how many bosses are alive
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 5));
  step(1);
  for (std::string_view view : {"BossMapView", "BossInfoView"}) EXPECT_TRUE(widget(view, "openMapList.0.btnGoto").enabled) << view;
}
TEST_F(BossPages, aPersonalBossComesBackWithoutAMessage) {
  const i64 boss = getBossMapDataByBossType(GRBOSS).front()->monster_id;
  module(MODULE_TYPE_PERSSON_BOSS, boss, in(3));
  show("BossGRView", {levelOf(boss)});
  EXPECT_FALSE(widget("BossGRView", "btnChallenge").enabled);
  step(4);
  EXPECT_TRUE(widget("BossGRView", "btnChallenge").enabled);
  EXPECT_EQ(plain("BossGRView", "bossList.0.labTime"), "已刷新");
}

TEST_F(BossPages, rareBossesAreListedUpToTheNextTier) {
  constexpr i64 mapOfEighthTurn = 754;
  show("BossRareView");
  EXPECT_EQ(widget("BossRareView", "bossList").children.size(), 3 + getBossByMapId(mapOfEighthTurn).size())
      << "three tiers, for 6, 8 and 10 turns, and the bosses of the one that the player has reached";
  be(ROLEATTRIB_METEM_LEVEL, 1);
  show("BossRareView");
  EXPECT_EQ(plain("BossRareView", "condition2"), "主角等级6转") << "the first tier is shown, though it is still closed";
}
/// Players may go to a dead boss and wait for it. Only the way to a living one costs stamina.
TEST_F(BossPages, aDeadRareBossCostsNoStamina) {
  constexpr i64 map = 754, boss = 7540200, alive = 0;
  const struct {
    i64 stamina, revivesAt;
    bool mayEnter;
  } cases[] = {{100, alive, true}, {5, alive, false}, {5, in(100), true}};
  for (auto& [stamina, revivesAt, mayEnter] : cases) {
    module(MODULE_TYPE_BOSS_COMMON, BOSS_STAMINA, stamina);
    sendState(boss, revivesAt);
    show("BossRareView");
    EXPECT_EQ(widget("BossRareView", "timeBg").visible, revivesAt > 0);
    click("BossRareView", "btnChallenge");
    EXPECT_EQ(tipsSeen(*this), mayEnter ? Lines() : Lines{"体力不足"});
    List entered;
    for (auto& request : sent<c2s::enter_boss_map>()) entered.push_back(request.map_id);
    EXPECT_EQ(entered, mayEnter ? List{map} : List());
  }
}

TEST_F(BossPages, allLootOfABossIsInSight) {
  for (auto page : {"BossRareView", "BossKfView"}) {
    show(page);
    step(0.1);
    const Widget& drops = widget(page, "dropList");
    EXPECT_LE(drops.scrolling->content, drops.getRoom()) << page;
  }
}

TEST_F(BossPages, aButtonIsGreyWhileAPressOnlySaysWhatThePlayerLacks) {
  constexpr std::pair<std::string_view, std::string_view> buttons[] = {
      {"BossGRView", "btnChallenge"},        {"BossTqView", "img1.btnEnter"},  {"BossTqView", "img2.btnEnter"},
      {"BossHjView", "btnChallenge"},        {"BossRareView", "btnChallenge"}, {"BossHeJiView", "btnChallenge"},
      {"BossWelfareView", "menuList.0.btn"}, {"BossSyView", "btnChallenge"},   {"BossSGView", "btn_go"},
      {"BossSDQinView", "btnChallenge"},     {"BossShenYuanView", "btnGo"},    {"BossZhuZaiView", "btnGo"},
      {"BossHLQinView", "btnGoto"}};
  for (const bool isVeteran : {false, true}) {
    for (auto [page, button] : buttons) {
      SCOPED_TRACE(::text("%s %s, veteran: %s", page, button, isVeteran));
      if (isVeteran)
        loginVeteran(*this);
      else
        login(Warrior, 300);
      goToTown();
      show(page);
      step(0.2);
      dropTips(*this);
      const bool isGrey = widget(page, button).grey;
      click(page, button);
      step(0.3);
      EXPECT_EQ(!tipsSeen(*this).empty(), isGrey);
    }
  }
}
/// Players who have used up their challenges can still come to wait for a boss that has fallen.
TEST_F(BossPages, theButtonOfAHighDropBossFollowsItsFallAtOnce) {
  constexpr i64 boss = 3480200;
  module(MODULE_TYPE_TURNPOST, 1, 1);  // the player has finished the trial of the first class change
  module(MODULE_TYPE_HIGH_BOSS, HIGH_BOSS_USES, 3);
  show("BossHjView", {levelOf(boss)});
  step(0.1);
  for (const bool isAlive : {true, false, true}) {
    sendState(boss, isAlive ? BOSS_ALIVE : in(50));
    EXPECT_EQ(widget("BossHjView", "btnChallenge").grey, isAlive);
  }
}
TEST_F(BossPages, aHighDropBossSaysWhatThePlayerLacks) {
  constexpr i64 ordinary = 3480200, card = 3490200, vip = 3510200, higherVip = 3600200, highLevel = 3500200;
  struct Case {
    i64 boss;
    HighBossKey counter;  // the number that counts the player's challenges of such bosses
    i64 used = 0;         // how many they have used today; after three, none are left
    i64 backIn = 0;       // seconds until the boss revives; 0: it is alive
    std::string refusal;  // "": the player may enter
  };
  be(ROLEATTRIB_VIP_LEVEL, 1);
  module(MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, 0);
  module(MODULE_TYPE_TURNPOST, 1, 1);  // the player has finished the trial of the first class change
  const Case cases[] = {
      {.boss = ordinary, .counter = HIGH_BOSS_USES},
      {.boss = ordinary, .counter = HIGH_BOSS_USES, .used = 3, .refusal = "次数不足"},
      {.boss = ordinary, .counter = HIGH_BOSS_USES, .used = 3, .backIn = 50},  // to wait for an ordinary boss uses up no challenge
      {.boss = vip, .counter = HIGH_BOSS_VIP_USES},
      {.boss = vip, .counter = HIGH_BOSS_VIP_USES, .used = 3, .backIn = 50, .refusal = "今日次数不足"},
      {.boss = higherVip, .counter = HIGH_BOSS_VIP_USES, .refusal = "VIP等级不足，请前往充值"},
      {.boss = card, .counter = HIGH_BOSS_CARD_USES, .refusal = "开通月卡后可进入，是否前往开通？"},
      // the player lacks the month card, too, but reads only that no challenges are left
      {.boss = highLevel, .counter = HIGH_BOSS_CARD_USES, .used = 3, .refusal = "今日次数不足"},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(::text("%s %s", c.boss, c.refusal));
    module(MODULE_TYPE_HIGH_BOSS, c.counter, c.used);
    sendState(c.boss, c.backIn ? in(c.backIn) : 0);
    show("BossHjView", {levelOf(c.boss)});
    click("BossHjView", "btnChallenge");
    auto seen = tipsSeen(*this);
    if (the<ViewManager>().isOpened("QuestionView")) seen.push_back(plain("QuestionView", "lab"));
    the<ViewManager>().close("QuestionView");
    const bool mayEnter = c.refusal.empty();
    EXPECT_EQ(seen, mayEnter ? Lines() : Lines{c.refusal});
    EXPECT_EQ(requests<c2s::enter_high_boss>(), mayEnter);
  }
}
TEST_F(BossPages, theFreeMembershipOpensTheMapsForVips) {
  constexpr i64 ofVip2 = 3530200;
  be(ROLEATTRIB_VIP_LEVEL, 0);
  module(MODULE_TYPE_TURNPOST, 1, 1);  // the player has finished the trial of the first class change
  for (i64 level : {1, 2}) {
    module(MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, level);
    show("BossHjView", {levelOf(ofVip2)});
    click("BossHjView", "btnChallenge");
    EXPECT_EQ(requests<c2s::enter_high_boss>(), level == 2);
    the<ViewManager>().close("QuestionView");
  }
}
/// The window of the first payments would be no help: players who have had its gifts find no button there.
TEST_F(BossPages, aLackingVipLevelLeadsToThePayments) {
  constexpr i64 ofVip11 = 3720200;
  module(MODULE_TYPE_TURNPOST, 1, 1);  // the player has finished the trial of the first class change
  show("BossHjView", {levelOf(ofVip11)});
  click("BossHjView", "btnChallenge");
  click("QuestionView", "btnFirst");
  EXPECT_TRUE(isOpen("firstChargeBase")) << "the first payments bring gifts";
  for (auto& gift : table<FirstchargePrizeData>().all()) module(MODULE_TYPE_TOTAL_FIRST_CHARGE, gift.id, 1);
  show("BossHjView", {levelOf(ofVip11)});
  click("BossHjView", "btnChallenge");
  click("QuestionView", "btnFirst");
  EXPECT_TRUE(isOpen("RechargeBaseView"));
}

/// For three days after its opening, a server gives each player their own copy of some maps. There, the bosses are alive that others have
/// killed. After a merge, there are no copies.
TEST_F(BossPages, youngServersHaveCopiesWithLivingBosses) {
  constexpr i64 killedByOthers = 1040200, lastDayOfCopies = 3;
  const auto countAlive = [&] {
    show("BossMapView", {levelOf(killedByOthers)});
    step(0.1);  // the server sends that all bosses are alive
    server(s2c::sync_boss_survive_nums{{killedByOthers}, {0}});
    return plain("BossMapView", "openMapList.0.count");
  };
  constexpr std::string_view all = "10", allButOne = "9";
  setDay(lastDayOfCopies);
  EXPECT_EQ(countAlive(), all);
  setDay(lastDayOfCopies + 1);
  EXPECT_EQ(countAlive(), allButOne);
  setDay(lastDayOfCopies, {.count = 1, .day = 1});
  EXPECT_EQ(countAlive(), allButOne);
}
TEST_F(BossPages, aLinkToABossMarksTheWayToItsMap) {
  constexpr i64 boss = 1040200;
  setDay(3, {.count = 1, .day = 1});  // after a merge, the player has no copy of this map: the way leads to the map itself
  show("BossMapView", {levelOf(boss)});
  step(0.1);
  EXPECT_TRUE(widget("BossMapView", "openMapList.0.btnGoto").flashing);
  click("BossMapView", "openMapList.0.btnGoto");
  EXPECT_EQ(requests<c2s::teleport_event>(), 1u);
}

/// After a merge, the page shows the third ruler of a cross server. Both he and the third ruler at home are reached by the same teleport.
TEST_F(BossPages, theButtonLeadsToTheRulerOfItsRow) {
  constexpr i64 hallAtHome = 714, hallAbroad = 2064;
  setTurns(session(), OfPlayer, 31);
  setAttributes(session(), OfPlayer, {ROLEATTRIB_TURNPOST_LEVEL}, {12});
  const auto go = [&] {
    World(session()).enterMap(mainTown);
    show("BossZhuZaiView");  // selects the third ruler, the last one whom the player may fight
    click("BossZhuZaiView", "btnGo");
    step(0.5);
    return the<MainPlayData>().mapId;
  };
  setDay(30);
  EXPECT_EQ(go(), hallAtHome);
  setDay(30, {.count = 1, .day = 1});
  step(1);  // until the server has sent that the season of cross-server bosses has begun
  EXPECT_EQ(go(), hallAbroad);
}

/// While players have their own copy of a map, all its bosses are alive again at each visit.
TEST_F(BossPages, allBossesOfACopyAreAlive) {
  constexpr i64 map = 104, lastDayOfCopies = 3;
  for (i64 day : {lastDayOfCopies, lastDayOfCopies + 1}) {
    setDay(day);
    for (i64 boss : getBossByMapId(map)) bossKilled(session(), boss);
    World(session()).enterMap(map);
    EXPECT_EQ(World(session()).shareOfLifeLeft(getBossByMapId(map).front()) > 0, day == lastDayOfCopies) << day;
  }
}

TEST_F(BossPages, aLinkOpensOnlyItsOwnPage) {
  TransportUtil::go(SYS_JIZHANBOSS, 1, 2, 0);  // to the last elites that the player can reach
  EXPECT_TRUE(the<ViewManager>().isOpened("BossInfoView"));
  for (auto other : {"BossMapView", "BossHjView"}) EXPECT_FALSE(the<ViewManager>().isOpened(other));
  TransportUtil::go(SYS_JIZHANBOSS, 4);  // the window of the boss hall is still open
  EXPECT_TRUE(the<ViewManager>().isOpened("BossHjView"));
}
TEST_F(BossPages, linksToElitesLeadToTheStrongestInReach) {
  be(ROLEATTRIB_VIP_LEVEL, 0);
  module(MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, 0);
  module(MODULE_TYPE_TURNPOST, 1, 0);  // the player hasn't finished the trial of the first class change
  TransportUtil::go(SYS_JIZHANBOSS, 1, 2, 0);
  constexpr std::string_view fieldForSevenTurns = "熔岩洞东";  // those for eight turns also ask for the class change, or for a VIP level
  EXPECT_EQ(plain("BossInfoView", "openMapList.0.mapName"), fieldForSevenTurns);
}
/// The link 挑战BOSS in the tips of equipment names no boss. It mustn't lead to the first bosses of a list, which leave only the poorest
/// pieces.
TEST_F(BossPages, aWayThatNamesNoBossLeadsToTheStrongestInReach) {
  be(ROLEATTRIB_JINGJIE_LEVEL, 9);  // the third realm
  for (auto command : {"@use,3,39,1", "@use,3,39,1,1"}) {
    the<ViewManager>().close("BossPanelView");
    EXPECT_TRUE(TransportUtil::split_event_by_str(command));
    EXPECT_EQ(plain("BossMapView", "openMapList.0.mapName"), "熔岩洞东") << command << " doesn't lead to the field for seven turns";
  }
  EXPECT_TRUE(TransportUtil::split_event_by_str("@use,3,39,2,1"));
  EXPECT_EQ(plain("BossFieldView_1", "mapList.0.item1.btnName"), "境界大殿三重");
}
/// Bosses of the otherworld take their price as they fall, and leave nothing if the player can't pay. Only the red number warns of that.
TEST_F(BossPages, staminaThatPaysForNoBossIsRed) {
  const i64 price = getMonster(getBossByMapId(getBossMapDataByBossType(WINGBOSS).front()).front())->spend_value;
  for (i64 left : {price - 1, price}) {
    module(MODULE_TYPE_BOSS_COMMON, BOSS_OTHERWORLD_STAMINA, left);
    show("BossPage1");
    const std::string gauge = textOf("%s/%s", left, getYJTLData(myself()).maximum);
    EXPECT_TRUE(text("BossPage1", "resource").ends_with(Color::getNeedTxt(left == price, gauge))) << gauge;
  }
}
TEST_F(BossPages, elitesAreCountedByMap) {
  const auto& elite = BossSystemConst::ELITE_BOSS_INFO()[2];
  const i64 map = elite.mapIds[1];
  show("BossInfoView", {elite.look, map});
  server(s2c::sync_elite_survive_nums{map, {elite.look}, {7}});
  EXPECT_EQ(plain("BossInfoView", "openMapList.1.count"), "7");
}
TEST_F(BossPages, aLinkToAMapOfElitesLetsItsButtonFlash) {
  const auto& elite = BossSystemConst::ELITE_BOSS_INFO()[2];
  const List link{elite.look, elite.mapIds[1]};
  const auto isMapMarked = [this] { return widget("BossInfoView", "openMapList.1.btnGoto").flashing; };
  show("BossInfoView", link);
  click("BossInfoView", "bossList.2");
  EXPECT_TRUE(isMapMarked()) << "a touch on the chosen elite changes nothing";
  click("BossInfoView", "bossList.0");
  EXPECT_FALSE(isMapMarked());
}

/// Each day one boss of the divine domain is wanted. A box with the prize for it stands in the picture of its map.
TEST_F(BossPages, thePictureOfTheMapShowsItsBossesAndTheBox) {
  constexpr i64 wantedBoss = 8010201, firstMap = 1, nobody = 0;
  const auto setWanted = [&](i64 code) { module(MODULE_TYPE_TJ_BOX_DAILY, WANTED_BY_WINGS, code); };
  const auto setBox = [&](WantedBoxState state) { module(MODULE_TYPE_TJ_BOX_DAILY, WANTED_BOX + WANTED_BY_WINGS, state); };
  setWanted(wantedCode(firstMap, wantedBoss));
  show("BossSyView");
  sendState(wantedBoss, in(65));
  step(1);
  EXPECT_EQ(widget("BossSyView", "mapNode").children.size(), 5u);  // this map's bosses
  EXPECT_EQ(plain("BossSyView", "mapNode.1.refreshTime"), "00:01:04");

  const Widget& marker = widget("BossSyView", "mapNode.1");
  const Widget& box = widget("BossSyView", "boxItem");
  setBox(BOX_LOCKED);
  EXPECT_GT(*box.x, *marker.x) << "the box stands beside its boss";
  setBox(BOX_WAITS);
  EXPECT_TRUE(box.redDot);
  click("BossSyView", "boxItem");
  EXPECT_FALSE(box.isUsable()) << "a second press must wait for the answer";
  EXPECT_EQ(requests<c2s::take_monster_tj_box_prize>(), 1u);
  step(0.3);
  setBox(BOX_TAKEN);
  EXPECT_FALSE(box.enabled);
  setWanted(nobody);
  EXPECT_FALSE(box.visible);
}

/// Without a picture of the realm, the client draws its map there.
TEST_F(BossPages, anArtistsPictureOfTheRealmIsNotCovered) {
  show("BossSyView");
  Files::write(the<Files>().getWritablePath() / "package" / *widget("BossSyView", "imgBg").picture, "");
  the<Screen>().findNewPictures();
  Brush brush(the<Screen>().getCanvas(), {0, 0, 1280, 720});
  const Rect drawn = brush.drawAndMeasure([&] { widget("BossSyView", "mapNode").paint(brush); });
  EXPECT_TRUE(drawn.isEmpty());
}

TEST_F(BossPages, aLockedRealmOpensAfterItsBattle) {
  module(MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 6);
  const auto isBadgeLit = [] { return the<BossSystemController>().checkSyBossRed3(); };
  setDay(14);  // a day too early
  EXPECT_FALSE(isBadgeLit());
  show("BossLHView");
  EXPECT_FALSE(widget("BossLHView", "unlockBg").visible);
  EXPECT_EQ(plain("BossLHView", "none"), "开服第15天开放");
  setDay(20);
  EXPECT_TRUE(isBadgeLit());
  show("BossLHView");
  EXPECT_TRUE(widget("BossLHView", "unlockBg").visible);
  click("BossLHView", "unlockBg.unlockChallenge");
  step(1);  // until the curtains have closed
  EXPECT_EQ(requests<c2s::challenge_lunhui_fb>(), 1u);
  module(MODULE_TYPE_SAMSARA, SAMSARA_DREAM_OPEN, 1);
  EXPECT_FALSE(widget("BossLHView", "unlockBg").visible);
}

/// The tables of a server's owner may open all bosses of a page later than ours.
TEST_F(BossPages, closedPagesNameTheDayOnWhichTheyOpen) {
  const auto openLater = [](const std::string& name) {
    const auto sheet = the<Files>().read(::text("config/%s.tsv", name)).value();
    the<ConfigManager>().replace(name, rewriteCells(sheet, [](const Parts& header, size_t column, std::string_view cell) {
                                   return header[column].starts_with("req_start_days:") ? "900" : std::string(cell);
                                 }));
  };
  for (auto table : {"BossMapData", "HighBossData", "PersonalBossData"}) openLater(table);
  for (auto page : {"BossFieldView_1", "BossFieldView_3", "BossRareView", "BossHjView", "BossGRView"}) {
    show(page);
    EXPECT_EQ(text(page, "bossList"), "开服第900天开放") << page;
  }
}

TEST_F(BossPages, theRuinsSayThatTheyOpenAfterAMerge) {
  be(ROLEATTRIB_METEM_LEVEL, 24);  // enough for the ruins
  show("BossSGView");
  EXPECT_EQ(plain("BossSGView", "lab_req"), "合服后开放");
  click("BossSGView", "btn_go");
  EXPECT_EQ(tipsSeen(*this), Lines{"合服后开放"});
  show("BossHDView");  // its tasks are done in the ruins
  EXPECT_EQ(plain("BossHDView", "unlockBg.whenRuinsOpen"), "上古遗迹合服后开放");

  setDay(29, {.count = 1, .day = 1});
  show("BossHDView");
  EXPECT_EQ(plain("BossHDView", "unlockBg.whenRuinsOpen"), "");
  show("BossSGView");
  click("BossSGView", "btn_go");
  EXPECT_EQ(requests<c2s::enter_boss_map>(), 1u);
}
TEST_F(BossPages, aTurnAnnouncesTheRuinsOnlyAfterAMerge) {
  be(ROLEATTRIB_METEM_LEVEL, 23);  // 上古遗迹 needs the 24th turn, and a merged server
  EXPECT_FALSE(turnOpens("上古遗迹"));
  setDay(29, {.count = 1, .day = 1});
  EXPECT_TRUE(turnOpens("上古遗迹"));
}

TEST_F(BossPages, aTurnAnnouncesNothingThatOpensDaysLater) {
  be(ROLEATTRIB_METEM_LEVEL, 7);  // 屠龙神装 needs the eighth turn, and opens on the 15th day
  setDay(14);
  EXPECT_FALSE(turnOpens("屠龙神装"));
  setDay(15);
  EXPECT_TRUE(turnOpens("屠龙神装"));
}
TEST_F(BossPages, aTurnAnnouncesNothingThatAlsoNeedsALevel) {
  be(ROLEATTRIB_METEM_LEVEL, 0);
  EXPECT_TRUE(turnOpens("行会"));
  EXPECT_FALSE(turnOpens("行会委托"));
}
TEST_F(BossPages, aTurnAnnouncesNothingThatOpensAfterAMerge) {
  be(ROLEATTRIB_METEM_LEVEL, 2);  // 跨服BOSS needs the third turn, and a merged server
  setDay(30);
  step(1.5);
  EXPECT_FALSE(turnOpens("跨服BOSS"));
  setDay(30, {.count = 1, .day = 1});
  step(1.5);
  EXPECT_TRUE(turnOpens("跨服BOSS"));
}

TEST_F(BossPages, onlyThoseWhoHaveBeatenAnAbyssBossPayForIt) {
  show("BossShenYuanView");
  EXPECT_FALSE(widget("BossShenYuanView", "lab_Condition2").visible);
  click("BossShenYuanView", "btnGo");
  EXPECT_EQ(tipsSeen(*this), Lines());  // before a free fight, only the server checks the level

  module(MODULE_TYPE_BOSS_DATA, GUARDS_BEATEN, 1 << 1);  // the player has beaten the first boss
  show("BossShenYuanView");
  constexpr i64 scroll = 60021044;
  EXPECT_EQ(plain("BossShenYuanView", "lab_Condition2"), getItemName(scroll) + ": 0/1");
  click("BossShenYuanView", "btnGo");
  EXPECT_EQ(tipsSeen(*this), Lines{"等级不足"});  // the level counts first: this map asks for twelve turns, and the player has eight
  click("BossShenYuanView", "btnAdd");
  EXPECT_TRUE(the<ViewManager>().isOpened("QuickBuyView"));
}

TEST_F(BossPages, chaosOpensAfterNineTasks) {
  setDay(20, {.count = 1, .day = 5});
  struct Case {
    i64 task, state;
    std::string label;
    bool opens;
  };
  constexpr i64 unrewarded = 2;
  for (auto& c : {Case{0, 0, "完成上古任务0/9", false}, Case{9, unrewarded, "完成上古任务8/9", false},
                  Case{9, AncientTasks::rewarded, "单击解锁", true}}) {
    module(MODULE_TYPE_ANCIENT_BOSS, ANCIENT_TASK, c.task);
    module(MODULE_TYPE_ANCIENT_BOSS, ANCIENT_TASK_STATE, c.state);
    show("BossHDView");
    EXPECT_EQ(plain("BossHDView", "unlockBg.lab_open"), c.label);
    EXPECT_EQ(widget("BossHDView", "unlockBg.btn_unlock").enabled, c.opens);
  }
  click("BossHDView", "unlockBg.btn_unlock");
  EXPECT_EQ(requests<c2s::unlock_ancient_boss>(), 1u);
  module(MODULE_TYPE_ANCIENT_BOSS, ANCIENT_UNLOCKED, 1);
  EXPECT_FALSE(widget("BossHDView", "unlockBg").visible);
  constexpr i64 firstMapOfChaos = 721;
  const i64 topBoss = getBossByMapId(firstMapOfChaos).back();
  EXPECT_EQ(plain("BossHDView", "menu.0.head.labBossName"), ::text("%s[%s]", getMonster(topBoss)->name, levelOf(topBoss)));
}

TEST_F(BossPages, chaosLeadsToTheRareBosses) {
  setDay(20, {.count = 1, .day = 5});
  be(ROLEATTRIB_METEM_LEVEL, 30);
  module(MODULE_TYPE_ANCIENT_BOSS, ANCIENT_UNLOCKED, 1);
  constexpr i64 pageOfTheRuins = 2, tabOfChaos = 2;
  openAt("JunXianBaseView", List{pageOfTheRuins, tabOfChaos});
  click("BossHDView", "desc4");  // the last line about these maps is a link
  step(0.5);
  EXPECT_TRUE(isOpen("BossMapPage"));
  EXPECT_FALSE(isOpen("JunXianBaseView"));
}

/// The boss comes at 20:30.
TEST_F(BossPages, theTemplesPublicBossComesOnTuesdaysAndSaturdays) {
  constexpr i64 boss = 20050200;
  for (auto& [now, left] : {std::pair<i64, std::string>{20240603100000, "01天10时30分00秒"},  // a Monday
                            {20240604203000, "00时00分00秒"},                                 // Tuesday: it comes now
                            {20240604203001, "03天23时59分59秒"},                             // a second later: until Saturday
                            {20240609120000, "02天08时30分00秒"}}) {                          // Sunday: until Tuesday
    setClock(now);
    sendState(boss, BOSS_KILLED);
    show("BossSDQinView");
    click("BossSDQinView", "publicBoss");
    EXPECT_EQ(plain("BossSDQinView", "boss_head4.refreshTime"), left) << now;
  }
}

TEST_F(BossPages, theTempleBoxAsksForThreeKills) {
  struct Case {
    i64 taken, kills;
    size_t requests;  // how many requests a press sends; if it sends one, the button also shines
  };
  setDay(20);
  for (auto& c : {Case{0, 2, 0}, Case{0, 3, 1}, Case{3, 3, 0}}) {
    module(MODULE_TYPE_BOSS_DATA, TEMPLE_BOXES_TAKEN, c.taken);
    module(MODULE_TYPE_BOSS_DATA, TEMPLE_KILLS, c.kills);
    show("BossSDQinView");
    EXPECT_EQ(text("BossSDQinView", "pro_text"), ::text("(%s/3)", c.kills));
    EXPECT_EQ(effects("BossSDQinView", "btn_reward").size(), c.requests);
    click("BossSDQinView", "btn_reward");
    EXPECT_EQ(requests<c2s::take_temple_box>(), c.requests);
    the<ViewManager>().close("bossSDPreview");  // closes the list of the box's possible contents
  }
}

/// The player is in the third stage of samsara, and belongs to the camp of Han.
struct TombPages : BossPages {
  TombPages() {
    setDay(20, {.count = 1, .day = 10});             // the cross server, where the tombs are, opens after a merge
    module(MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 18);  // 18 is in the third stage
    constexpr i64 campOfHan = 102;
    server(s2c::kuafu_camps{{the<MainPlayData>().server_id}, {campOfHan}});
  }
  void choose(std::string_view page, size_t floor) {
    show(page);
    click(page, ::text("menu.%s", floor));
  }
};
/// A camp's first floor asks for the third stage of samsara, but players of other camps need the seventh.
TEST_F(TombPages, floorsOfOtherCampsNeedAHigherStage) {
  constexpr size_t firstFloor = 0;
  choose("BossHLHanView", firstFloor);
  EXPECT_EQ(plain("BossHLHanView", "condition"), "主角轮回3重");
  choose("BossHLQinView", firstFloor);
  EXPECT_EQ(plain("BossHLQinView", "condition"), "主角轮回7重");
  click("BossHLQinView", "btnGoto");
  EXPECT_EQ(tipsSeen(*this), Lines{"主角轮回7重可进入"});
}
TEST_F(TombPages, theEmperorsTombOpensWhenTheKeeperBeforeItFalls) {
  constexpr i64 keeper = 20860200;
  constexpr size_t emperorsTomb = 3;  // the last floor
  choose("BossHLHanView", emperorsTomb);
  EXPECT_EQ(plain("BossHLHanView", "condition"), "主角轮回7重");
  EXPECT_EQ(text("BossHLHanView", "btnGoto.lab"), "未开启");
  sendState(keeper, BOSS_KILLED);  // while the page is open
  EXPECT_EQ(text("BossHLHanView", "btnGoto.lab"), "已开启");
}

TEST_F(BossPages, aTombSaysWhatItsBossesTake) {
  setDay(20, {.count = 1, .day = 10});  // the cross server, where the tombs are, opens after a merge
  show("BossHLQinView");
  for (auto [floor, toll] : {std::pair(0, "击杀BOSS消耗5至15点体力"), {2, ""}}) {
    click("BossHLQinView", ::text("menu.%s", floor));
    EXPECT_EQ(plain("BossHLQinView", "toll"), toll);
  }
}

TEST_F(BossPages, onACrossServerPlayersFightForTheirHomeCamp) {
  setDay(20, {.count = 1, .day = 10});  // the cross server opens after a merge
  const i64 homeCamp = ask(Ask::getCamp{});
  EXPECT_TRUE(homeCamp);
  constexpr i64 villa = 2002;
  World(session()).goToCrossServer(villa);
  step(3);
  ASSERT_TRUE(the<GameData>().isKuaFu());
  EXPECT_EQ(ask(Ask::getCamp{the<GameData>().getKuaFuServerID()}), homeCamp);

  // Robbers come from another camp and another server. In both modes, they are the only people whom the player can attack. The server
  // makes them as mirrors, and all other people as players.
  for (i64 mode : {PK_MODE_CAMP, PK_MODE_SERVER}) {
    the<MainPlayData>().update(ROLEATTRIB_PK_MODE, mode);
    for (auto& being : session().character.temporary<WorldState>().beings) {
      if (!being.isPerson()) continue;
      const bool isRobber = being.isMirror();
      const bool canBeAttacked = the<TargetController>().checkIsTargetCanAttack(ActorVo(being.info));
      EXPECT_EQ(canBeAttacked, isRobber) << mode;
    }
  }
}

/// The dragon comes at 20:30. Once it is killed, the button leads to its box, which lies there until the next morning.
TEST_F(BossPages, theDragonVillaFollowsTheClock) {
  constexpr i64 dragon = 20020500;
  struct Case {
    i64 time, state;
    std::string line, button;
  };
  for (auto& c : {Case{20240603200000, BOSS_NOT_OUT, "00:30:00", "前往挑战"}, Case{20240603210000, BOSS_ALIVE, "已刷新", "前往挑战"},
                  Case{20240603210000, BOSS_KILLED, "23:30:00", "前往开启"}, Case{20240604090000, BOSS_KILLED, "11:30:00", "前往挑战"}}) {
    SCOPED_TRACE(::text("%s %s", c.time, c.state));
    setClock(c.time);
    sendState(dragon, c.state);
    show("BossKfView", {levelOf(dragon)});
    EXPECT_EQ(plain("BossKfView", "bossList.0.labTime"), c.line);
    EXPECT_EQ(text("BossKfView", "btnChallenge.lab"), c.button);
  }
}

TEST_F(BossPages, commandsLeadToABossInTheHall) {
  struct Case {
    std::string wayToPage;
    std::string_view view;
    i64 map;
  };
  for (auto& c : {Case{TransportUtil::wayTo(SYS_JIZHANBOSS, 2, 4), "BossShenYuanView", 953},
                  Case{TransportUtil::wayTo(SYS_JIZHANBOSS, 3, 1), "BossRareView", 755},
                  Case{TransportUtil::wayTo(SYS_JIZHANBOSS, 4), "BossHjView", 352}}) {
    const auto boss = getMonster(getBossByMapId(c.map).front());
    EXPECT_TRUE(TransportUtil::split_event_by_str(::text("%s,%s", c.wayToPage, boss->level)));
    EXPECT_EQ(text(c.view, "labMonsterName"), boss->name);
  }
}

TEST_F(BossPages, theHallLeadsToTheMapAndShowsTheDeadBoss) {
  constexpr i64 map = 754, boss = 7540200;
  ASSERT_TRUE(TransportUtil::go(SYS_JIZHANBOSS, 3, 1));  // the bosses of reincarnation
  click("BossRareView", "btnChallenge");
  step(1);
  EXPECT_EQ(the<MainPlayData>().mapId, map);
  EXPECT_FALSE(the<ViewManager>().getOpenedUI("BossPanelView"));
  bossKilled(session(), boss);
  step(0.2);
  show("BossRareView");
  EXPECT_TRUE(widget("BossRareView", "timeBg").visible);
}
