#include <gtest/gtest.h>

#include <deque>
#include <filesystem>
#include <regex>
#include <set>

#include "closeall.h"
#include "core/ui/sample.h"
#include "core/ui/tabs.h"
#include "localserver/belongings.h"
#include "localserver/testclient.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "noerrors.h"
#include "platform/os/files.h"
#include "platform/widget/screen.h"
#include "presses.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/shared/world/ways.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "seen.h"
#include "veteran.h"

namespace {
/// Views that open without a press, and what opens them.
const std::map<std::string_view, std::string_view> byEvent{
    {"ActSubType_20_bestTip", "a draw brings the best prize"},
    {"ActSubType_65_child_1", "a prize group that lets the player choose; no event has one now"},
    {"ActTypeKFQFReward", "a blessing has brought something"},
    {"AutoConnectView", "the line is lost"},
    {"BeastGodBaseView", "nothing: its pages have no contents yet"},
    {"BeastGodQHView", "nothing: no contents yet"},
    {"BeastGodView", "nothing: no contents yet"},
    {"ChangeJobReachView", "the last goal of a class change is reached"},
    {"ChangeJobSucView", "a class change"},
    {"ChangeTipView", "something better is found"},
    {"RaisedTipView", "a piece was fused, or an artifact raised"},
    {"DeadView", "the player's death"},
    {"DungeonResultView", "the end of a dungeon"},
    {"ExpFubenResultView", "a run of the day before"},
    {"FestivalType14_award", "a stick is drawn"},
    {"FestivalType20_1", "the riddles of the evening begin"},
    {"GmView", "a developer's key"},
    {"HeroEnlivenerUpView", "a new stage of the martial spirit"},
    {"HeroJinjiSHView", "a jump command to the guards, whose places have never been open"},
    {"HeroSHActiveView", "a suit of guards is complete"},
    {"HeroSelectView", "the hero's system opens"},
    {"HeroTowerBaseView", "nothing: players have the tower in the window of challenges"},
    {"HudAttrChangeTips", "an attribute rises while no window is open"},
    {"HotUpdateTips", "an update"},
    {"HotUpdateView", "an update"},
    {"HudRunTips", "news of the server"},
    {"HudTextTips", "news of the server"},
    {"JiaoChangResultView", "the player leaves the drill ground"},
    {"JingLiFullView", "drill points come near their limit"},
    {"LZSkillEffectView", "an effect that is shown over everything"},
    {"LegendTuLongCL", "a hero's first dragon-slayer piece"},
    {"LegendTuLongQuickCC", "a dragon-slayer piece takes on another"},
    {"LegendTuLongSuc", "a dragon-slayer piece is made"},
    {"LoadingView", "a long wait"},
    {"LoginView", "the start"},
    {"LunhuiSucView", "a new stage of samsara"},
    {"LyfmResultView", "the end of the trial"},
    {"LyfmRewardView", "the end of the trial"},
    {"MapOpenView", "a new boss map"},
    {"MingWenGetTips", "luck with an inscription"},
    {"MingWenSelfSelectionView", "a gift is used"},
    {"MingWenSuitActView", "a suit of inscriptions is complete"},
    {"NightFightEnd", "the night battle ends"},
    {"NightFightEndBase", "the night battle ends"},
    {"PaiMaiPageChildView_2_ChildTip_2", "a touch on what the player sells"},
    {"PassionPointResultView", "the hour of passion ends"},
    {"RXQBAwardTip", "a treasure draw brings something rare"},
    {"ShengXiaoActive", "a suit of the zodiac is complete"},
    {"PetFirstActTip", "what makes a holy beast appear is found"},
    {"PetUpTipView", "a pet rises"},
    {"SourceTipView", "something is gained"},
    {"WaitView", "the way to another server, which only strong players can take"},
    {"skillAdvSucView", "nothing: the popup of what is better now shows an advance"},
    {"StatusBar", "a touch on a fighter's status"},
    {"SuperKingPPView", "a match is found"},
    {"SuperKingRaceBuyView", "all matches of the day are used"},
    {"SuperKingRaceFail", "a defeat"},
    {"SuperKingRaceJJView", "a new segment"},
    {"SuperKingRaceScene", "a match begins"},
    {"SuperKingRaceSuc", "a match ends"},
    {"TextResultView", "the quiz in the town ends"},
    {"TipGBBoss", "a boss is back"},
    {"TipProgressView", "mining and the like"},
    {"TipsGBBossSuc", "a boss falls"},
    {"TlbyBoxView", "a wish of the hunt"},
    {"TlbyOpenTip", "a chapter of the hunt opens"},
    {"TopicRank", "the quiz"},
    {"TopicResultBaseView", "the quiz ends"},
    {"TopicResultView", "the quiz ends"},
    {"TreasureAward", "the last box of the vault"},
    {"TreasureAwardShowView", "a treasure map is identified"},
    {"TreasureBoxView", "a box is used"},
    {"TreasureGuideView", "a treasure map is used"},
    {"TreasureResultView", "a box of the vault"},
    {"TreasureVaultPanel", "the player enters the vault"},
    {"TuiSongTipView", "links that help with a goal"},
    {"VipActive", "a VIP level's gift"},
    {"WZZFJJView", "a new segment"},
    {"WZZFPPView", "a match is found"},
    {"WZZFSucView", "a match ends"},
    {"WZZFTzKing", "the player is among the best"},
    {"WantedTaskPreview", "a map with a wanted boss"},
    {"WidgetKinds", "developers, by its name"},
    {"WingSynthesis2", "nothing: the hero's wings have the page in their window"},
    {"YCTGBaseView", "nothing: players have the pass in the window of challenges"},
    {"YCTGExpBottleFly", "a new stage of the grail"},
    {"YCTGFail", "a stage of the pass is lost"},
    {"YCTGSuccess", "a stage of the pass is won"},
    {"baseDbPicView", "nothing: a picture alone"},
    {"bossRewardPlane", "a map with bosses of the bounty"},
    {"guide_bossSY_view", "the feast of bosses begins"},
    {"guide_bubble_tip", "a system opens"},
    {"guide_byhy_get_tip", "a membership on trial begins"},
    {"guide_byhy_lost_tip", "a membership on trial ends"},
    {"guide_cssj_view", "a main task"},
    {"guide_equip_gift_tip", "a main task"},
    {"guide_force_active", "an event of the day begins"},
    {"guide_force_hero", "the hero is chosen"},
    {"guide_force_open", "a system opens"},
    {"guide_map_open", "a main task"},
    {"guide_recommend_guild", "a main task"},
    {"guide_petYD_view", "the login, once something has been paid"},
    {"guide_pet_skill", "the player is back from their first pet's page"},
    {"guide_redPacket_view", "a main task"},
    {"guide_sgboss_view", "bosses of all servers"},
    {"guide_shouchong_view", "the login, until something has been paid"},
    {"guide_ssz_view", "the god suit opens"},
    {"mainSDPublicBossPanel", "the open floor of the temple, which warns weak players"},
    {"guide_text_tip", "a main task"},
    {"guide_top_message", "a main task"},
    {"guide_vipzc_view", "a VIP level's gift"},
    {"CityQuizView", "the schoolmaster's questions"},
    {"xunBaoAwardResult", "a treasure that is dug out"},
    {"guide_wanfa_push", "something new comes soon"},
    {"guide_xsty_tip", "a weapon on trial ends"},
    {"guild_cs_view", "a main task"},
    {"mainLCZBPanel", "the player is in the dragon city"},
    {"pkListView", "a map where players fight over the boss, once it admits them"},
    {"pkGuide", "the first attack by another player"},
    {"zhuanshengTip", "the first turn is near"},
};
/// Windows without a closing button, and how they close.
const std::map<std::string_view, std::string_view> withoutCross{
    {"DeadView", "the player comes back to life"},
    {"FubenEnterEffect", "by itself"},
    {"HeroJinjiSHView", "its button leads back"},
    {"LegendVipUpgradeTip", "its button"},
    {"QuestionView", "each of its answers"},
    {"SuperKingPPView", "the match begins"},
    {"TitleFlyView", "by itself"},
    {"TlbyAwardShowView", "a touch"},
    {"WaitView", "the server answers"},
    {"XunbaoMoneyView", "with the window that it belongs to"},
    {"YCTGUnlockView", "its button leads back"},
    {"ride_huanActive", "by itself"},
};
constexpr std::string_view ofTests[] = {"Big",    "Bigger",       "Busy",      "Faulty",      "First",  "Fourth",
                                        "Greedy", "Lasting",      "Numbered",  "PartsWindow", "Second", "SelfRebuild",
                                        "Shared", "SingleWindow", "TestPages", "TestWindow",  "Third"};

/// All texts in the tables that match the first brackets of `shape`, a regular expression.
std::set<std::string> inTables(const char* shape) {
  std::set<std::string> all;
  const std::regex wanted(shape);
  for (auto& file : std::filesystem::directory_iterator(the<Files>().find("config/CfgEtc.tsv")->parent_path())) {
    const std::string table = Files::readAt(file.path()).value_or("");
    for (std::sregex_iterator at(table.begin(), table.end(), wanted), end; at != end; ++at) all.insert((*at)[1]);
  }
  return all;
}
std::set<std::string> commandsInTables() { return inTables("(@use,[13](, *[0-9]+)+)"); }

/// Presses every button in a view, then in all views that this has opened, and so on.
struct Ways : testing::Test, TestClient {
  /// Notes each view that opens.
  struct ViewNotes : Owner {
    Ways& ways;
    explicit ViewNotes(Ways& ways) : ways(ways) { listen<&ViewNotes::onOpened>(); }
    void onOpened(const Event::UIOpenEnd& e) {
      ways.addFound(e.name);
      const bool isPage = e.ui->getParent();
      if (isPage) return;
      if (e.row.isWindow()) ways.openedLast = e.name;
      if (e.name != ways.viewToPress && !ways.hasWayOut(*e.ui)) ways.windowsWithoutExit.insert(e.name);
    }
  };
  std::set<std::string_view> found;               // views that players can reach
  std::deque<std::string_view> next;              // found views whose buttons haven't been pressed yet
  std::string_view viewToPress;                   // the view whose buttons are pressed now
  std::string_view openedLast;                    // the window that opened last
  std::set<std::string> openedBehind;             // windows that opened behind another window
  std::set<std::string_view> windowsWithoutExit;  // windows that opened and that the player could not close

  static bool hasWayOut(BaseView& view) {
    const auto& row = view.getRow();
    if (!row.isWindow() || row.stays) return true;
    if (row.style == Style::Prop)
      return view.root().clicked || view.root().width < the<Screen>().getRoot().width;  // a touch on or beside the view closes it
    const Widget* const cross = closeButton(view.root());
    return cross && cross->visible && cross->enabled;
  }
  /// Notes that players can reach a view and its pages. walk() will press their buttons.
  void addFound(std::string_view view) {
    const auto* row = the<ViewManager>().rowOf(view);
    if (!row || found.contains(row->name)) return;
    found.insert(row->name);
    next.push_back(row->name);
    if (row->tabs)
      for (auto& tab : row->tabs->pages) addFound(tab.view);
  }
  /// Opens the view, or leaves it open, and closes everything else except the main screen.
  BaseView* openAlone(std::string_view view) {
    auto& views = the<ViewManager>();
    viewToPress = view;
    if (!the<GameData>().isInScene) login(Warrior, 999);
    if (isActivityMap(the<MainPlayData>().mapId)) World(session()).leave();  // otherwise the fight on this map would hold the player up
    closeAllBut(view);
    if (!the<HudController>().getOpenState()) the<HudController>().OpenMenu();
    return views.isOpened(view) ? views.getOpenedUI(view) : openSample(view);
  }
  /// Whether the view lies over the window that it has just opened. Only a view with an order above 0 can do so: if a view with the usual
  /// order, 0, is in front, the new window has already closed.
  static bool liesOverWhatItOpened(std::string_view view) {
    const auto* const front = the<ViewManager>().getFrontWindow();
    return front && front->getName() == view && front->getRow().order > 0;
  }
  void pressAll(std::string_view view) {
    Presses presses(eachOnce);
    while (auto* open = openAlone(view)) {
      unrollLists(open->root());
      const auto press = presses.next(*open);
      if (!press) return;
      openedLast = {};
      press->run();
      const bool hasOpened = !openedLast.empty() && openedLast != view;
      if (hasOpened && liesOverWhatItOpened(view)) openedBehind.insert(::text("%s behind %s", openedLast, view));
      step(0.1);
    }
  }
  /// Presses everything in the views that were found, and in those that open meanwhile.
  void walk() {
    for (; !next.empty(); next.pop_front()) pressAll(next.front());
  }
  void useItems() {
    const auto bag = the<BagController>().getItemDatasByPackageType(PACKAGE_TYPE_NORMAL);
    for (auto& [grid, item] : bag) {
      openAlone("HudTopView");
      the<BagController>().useItem(item);
      step(0.1);
    }
  }
  /// Presses the buttons that the main screen shows only at times.
  void pressNoticesAndOffers() {
    for (auto* notice : HudNotice::inOrder()) {
      addFound(notice->getWay());
      openAlone("HudTopView");
      the<HudController>().OnTipIconClicked(notice->icon);
      step(0.1);
    }
    for (auto* offer : HudOffer::inOrder()) TransportUtil::go(offer->system);  // opens that system
  }
  void followCommands() {
    for (auto& command : commandsInTables()) {
      openAlone("HudTopView");
      TransportUtil::split_event_by_str(command);
    }
  }
  void talkToNpcs() {
    for (auto npc : table<NpcData>().all()) {
      openAlone("HudTopView");
      dispatch(Event::NPCClicked{npc.id});
      step(0.1);
    }
  }
};
}  // namespace

TEST_F(Ways, leadToEveryView) {
  the<ConfigManager>().replace("SystemOpenData",
                               "id:i\tname:s\treq_level:i\topen_day:i\tclose_day:i\n1\t一\t0\t0\t0");  // opens all systems
  getServer().calendar.mergeCount = getServer().calendar.mergeDay = 1;                                 // the server has been merged, too
  login(Warrior, 999);
  ViewNotes notes(*this);
  for (i64 card : {ROLE_CHANGE_NAME_ITEM_TYPE, GUILD_CHANGE_NAME_ITEM_TYPE}) Belongings(session()).give(card, 1);
  step(0.1);
  useItems();
  for (auto& [name, row] : the<ViewManager>().all())
    if (row->onMain) addFound(name);
  walk();
  pressNoticesAndOffers();
  followCommands();
  talkToNpcs();
  for (auto& page : inTables("view = \"(\\w+)\"")) addFound(page);  // the pages of festivals
  for (auto table : {"ActHallData", "FestivalPageData"})
    for (auto row : getConfig(table)) addFound(std::string_view(row["view"]));
  walk();

  for (auto& [name, row] : the<ViewManager>().all())
    if (std::ranges::find(ofTests, name) == std::end(ofTests))
      EXPECT_TRUE(found.contains(name) || byEvent.contains(name))
          << name << ": no press leads players to this view. If something else opens it, add it to `byEvent`";
  EXPECT_EQ(openedBehind, std::set<std::string>());
  for (auto& name : windowsWithoutExit)
    EXPECT_TRUE(withoutCross.contains(name)) << name
                                             << ": players can't close this window. If it ends in another way, add it to `withoutCross`";
  expectNoErrors(*this);
}

/// Every link must lead to a window, or to an NPC who opens one. It needn't work each day, since some pages only exist for a week.
TEST_F(Ways, linksLeadSomewhere) {
  login(Warrior, 999);
  const auto showsOnlyTheMainScreen = [] {
    return std::ranges::all_of(the<ViewManager>().getTopViews(), [](auto* top) { return top->getRow().onMain; });
  };
  std::map<i64, bool> arrives;  // by the link
  for (const i64 day : {5, 10}) {
    getServer().calendar.openDay = day;
    getServer().sendCalendar();
    for (const auto row : getConfig("JumplinkData")) {
      const i64 link = row["id"];
      if (!canFollow(link) || arrives[link]) continue;
      openAlone("HudTopView");
      dropTips(*this);
      TransportUtil::jump(link);
      for (int tenths = 0; tenths < 100 && showsOnlyTheMainScreen(); ++tenths) step(0.1);
      const bool isRefused = !tipsSeen(*this).empty();
      arrives[link] = !isRefused && !showsOnlyTheMainScreen();
    }
  }
  EXPECT_GT(arrives.size(), 100u);
  for (auto [link, does] : arrives) EXPECT_TRUE(does) << link << " leads players nowhere: " << TransportUtil::linkOf(link)->name;
  expectNoErrors(*this);  // for example, an error for a link to a tab that doesn't exist
}
/// If a link is shown to players, the page to which it leads must not refuse them.
TEST_F(Ways, linksAreOpenToPlayersWhoSeeThem) {
  for (const i64 level : {20, 38, 60, 70, 80}) {
    restart();
    login(Warrior, level);
    setTurns(session(), OfPlayer, 0);
    step(0.1);
    for (const auto row : getConfig("JumplinkData")) {
      const i64 link = row["id"];
      if (TransportUtil::gateOfLink(link).empty() || !TransportUtil::isOpenLink(link)) continue;
      openAlone("HudTopView");
      dropTips(*this);
      TransportUtil::jump(link);
      step(0.1);
      EXPECT_EQ(tipsSeen(*this), std::vector<std::string>())
          << TransportUtil::linkOf(link)->name << " is offered to players, but refuses them at level " << level;
    }
  }
}
/// Players rise while a window is open, since the hunt goes on behind it.
TEST_F(Ways, aGreyButtonGetsItsColoursAsSoonAsItsWayOpens) {
  constexpr i64 low = 45, high = 82;
  constexpr std::pair<std::string_view, std::string_view> buttons[] = {
      {"ShengXiao", "btnGo"}, {"MingWenView", "btn_getWay"}, {"ActSubType_22", "gotoBtn"}};
  login(Warrior, low);
  for (auto [view, name] : buttons) {
    server(s2c::role_attrib{false, {ROLEATTRIB_LEVEL}, {low}});
    step(0.1);
    auto* page = openAlone(view);
    ASSERT_TRUE(page) << view;
    const Widget& button = page->root().child(name);
    EXPECT_TRUE(button.grey) << view;
    server(s2c::role_attrib{false, {ROLEATTRIB_LEVEL}, {high}});
    step(0.1);
    ASSERT_EQ(the<ViewManager>().getOpenedUI(view), page);
    EXPECT_FALSE(button.grey) << view;
  }
  expectNoErrors(*this);
}

/// Links to something closed aren't shown. But commands in other tables are always shown, so they must lead to something open.
TEST_F(Ways, noCommandLeadsToSomethingClosed) {
  getServer().calendar.openDay = 30;
  getServer().calendar.mergeCount = getServer().calendar.mergeDay = 1;
  login(Warrior, 500);
  std::set<std::string> links;
  for (const auto row : getConfig("JumplinkData")) links.insert(std::string(std::string_view(row["jump_id"])));
  for (const auto row : getConfig("BossTips")) links.insert(std::string(std::string_view(row["jump_link"])));
  int followed = 0;
  for (auto& command : commandsInTables()) {
    if (links.contains(command) && !TransportUtil::checkCanShowGetWay(command)) continue;
    ++followed;
    openAlone("HudTopView");
    dropTips(*this);
    TransportUtil::split_event_by_str(command);
    step(0.1);
    for (auto& tip : tipsSeen(*this))
      EXPECT_EQ(tip.find("暂未开启"), tip.npos) << command << " leads players to something that is closed: " << tip;
  }
  EXPECT_GT(followed, 80);
  expectNoErrors(*this);
}

/// Everything that pages sell for real money must have a row in RechargeConfig. Otherwise nobody can pay for it.
TEST_F(Ways, whatTablesSellCanBePaidFor) {
  login();
  const auto named = inTables("(?:req_chongzhi|chongzhi_type|recharge_index) = ([0-9]+)");
  EXPECT_FALSE(named.empty());
  for (auto& recharge : named) EXPECT_TRUE(getRecharge(std::stoll(recharge))) << "RechargeConfig has no offer " << recharge;
}

/// The goals of pages must be of a kind that is counted. Otherwise nobody ever reaches them.
TEST_F(Ways, goalsOfPagesAreCounted) {
  const auto named = inTables("req_type = ([0-9]+)");
  EXPECT_GT(named.size(), 10u);
  for (auto& text : named) {
    const i64 type = std::stoll(text);
    EXPECT_TRUE(isMeasured(type) || (type >= ACT_GOAL_KILLS && type < ACT_GOALS_END))
        << type << ": players never reach such a goal, as no TargetRule or ActGoal counts it";
  }
}

/// A goal's button must lead to the place where players can reach the goal, even on days when pages of the activity hall are closed.
TEST_F(Ways, goalsOfTablesLeadSomewhere) {
  login(Warrior, 999);
  for (const i64 merges : {0, 1}) {
    getServer().calendar.mergeCount = merges;
    getServer().calendar.mergeDay = merges ? 8 : 0;
    getServer().sendCalendar();
    for (auto& link : inTables("jump_id = ([0-9]{5,})")) {
      openAlone("HudTopView");
      dropTips(*this);
      EXPECT_TRUE(TransportUtil::jump(std::stoll(link))) << "a goal has the link " << link << ", which leads nowhere";
      step(0.1);
      EXPECT_EQ(tipsSeen(*this), std::vector<std::string>()) << "a goal has the link " << link << ", which refuses players";
    }
  }
}

/// Goals that count enhancements must lead to the page for enhancing, even if the player lacks its stones and other tabs have badges.
TEST_F(Ways, goalsOfEnhancementLeadToIt) {
  constexpr i64 stone = 60020001;
  login(Warrior, 300);
  Belongings own(session());
  ASSERT_TRUE(own.take(stone, own.count(stone)));
  std::set<i64> links;
  for (const auto* name : {"UpMedalLevelData", "LegendTaskData", "AchievementTaskData"})
    for (const auto row : getConfig(name))
      if (i64(row["req_type"]) == TARGET_ENHANCEMENTS) links.insert(i64(row["jump_id"]));
  EXPECT_FALSE(links.empty());
  for (auto& chapter : getLordRoadConf())
    for (auto& task : chapter.tasks)
      if (task.req_type == TARGET_ENHANCEMENTS) links.insert(task.jumps.begin(), task.jumps.end());
  for (const i64 link : links) {
    openAlone("HudTopView");
    step(1);  // until the badges have been checked again
    TransportUtil::jump(link);
    step(0.1);
    EXPECT_TRUE(the<ViewManager>().isOpened("EnhancedView")) << TransportUtil::linkOf(link)->name;
  }
}

/// Finds the frames that mark a chosen row or button. Other views inside of this one are left out.
static void findMarks(Widget& w, std::vector<Widget*>& marks) {
  if (w.name.starts_with("select")) marks.push_back(&w);
  for (auto& c : w.children)
    if (c->kind != Widget::Kind::View) findMarks(*c, marks);
}
/// For each frame that marks a chosen row or button, whether it is visible.
static std::vector<bool> choiceIn(Widget& view) {
  std::vector<Widget*> marks;
  findMarks(view, marks);
  std::vector<bool> visible;
  for (auto* mark : marks) visible.push_back(mark->visible);
  return visible;
}
/// Hunting gives coins and strength all the time. That must not change the player's choice on a page.
TEST_F(Ways, gainsDoNotChangeThePlayersChoice) {
  loginVeteran(*this);
  auto& views = the<ViewManager>();
  const auto marksAnotherChoice = [](const Widget* mark) { return !mark->visible && mark->parent->clicked && mark->parent->visible; };
  i64 coins = 1000000, power = 10000000;
  int compared = 0;
  for (auto& [name, row] : views.all()) {
    auto* view = openAlone(name);
    step(0.1);  // until the lists have rows
    if (!view || row->onMain || views.getOpenedUI(name) != view) continue;
    std::vector<Widget*> marks;
    findMarks(view->root(), marks);
    const auto other = std::ranges::find_if(marks, marksAnotherChoice);
    if (other == marks.end()) continue;
    (*other)->parent->clicked();
    step(0.1);
    if (views.getOpenedUI(name) != view) continue;
    const auto before = choiceIn(view->root());
    server(s2c::role_attrib{false, {ROLEATTRIB_MONEY, ROLEATTRIB_COMBAT_POWER}, {++coins, ++power}});
    step(1.1);
    if (views.getOpenedUI(name) != view) continue;
    EXPECT_EQ(choiceIn(view->root()), before) << name << " forgets what the player has chosen";
    ++compared;
  }
  EXPECT_GT(compared, 120);
  expectNoErrors(*this);
}
/// Finds the visible lists that have more rows than they show. Lists in the rows of such a list are left out: they come and go with the
/// rows.
static void findLists(Widget& w, std::vector<Widget*>& lists) {
  if (w.scrolling && !w.scrolling->paged && w.scrolling->content > w.getRoom()) {
    lists.push_back(&w);
    return;
  }
  for (auto& c : w.children)
    if (c->visible) findLists(*c, lists);
}
/// A list that the player has scrolled must stay where it is when the player's combat power rises.
TEST_F(Ways, gainsDoNotScrollLists) {
  login(Warrior, 300);
  i64 power = 10000000;
  int compared = 0;
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (row->onMain) continue;
    auto* view = openAlone(name);
    if (!view) continue;
    step(0.1);
    std::vector<Widget*> lists;
    if (the<ViewManager>().isOpened(name)) findLists(view->root(), lists);
    if (lists.empty()) continue;
    std::vector<float> before, after;
    for (auto* list : lists) {
      list->scrollTo((list->scrolling->content - list->getRoom()) / 2);
      before.push_back(list->scrolling->offset);
    }
    server(s2c::role_attrib{false, {ROLEATTRIB_COMBAT_POWER}, {++power}});
    step(0.6);
    if (the<ViewManager>().getOpenedUI(name) != view) continue;
    for (auto* list : lists) after.push_back(list->scrolling->offset);
    EXPECT_EQ(after, before) << name << " has a list that scrolls by itself";
    ++compared;
  }
  EXPECT_GT(compared, 80);
  expectNoErrors(*this);
}

static void expectKnownItems(std::string_view view, const Widget& w) {
  if (!w.visible) return;
  EXPECT_EQ(w.text->find("找不到"), std::string::npos) << view << " speaks of an unknown item, in the widget " << w.name;
  for (auto& c : w.children) expectKnownItems(view, *c);
}
/// Players who own nothing yet must see empty places, and no texts about unknown items.
TEST_F(Ways, aNewcomersPagesNameNothingUnknown) {
  login(Warrior, 1);
  for (auto& [name, row] : the<ViewManager>().all())
    if (auto* view = openAlone(name)) expectKnownItems(name, view->root());
  expectNoErrors(*this);
}
