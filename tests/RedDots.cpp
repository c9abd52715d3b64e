#include <gtest/gtest.h>
#include "core/ask/gates.h"
#include "core/data/gamedata.h"
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/screen/Hud/view/namedIcon.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
/// The badges for these tests: 100 and 101 are children of 10, which is a child of 1. Badge 20 needs two merges, level 50,
/// and that system 5,1 is open.
constexpr auto tree =
    "id:i\tparent_id:i?\tsys_id:l\tmergetCnt:i?\tlimitLevel:i?\n"
    "1\n10\t1\n100\t10\n101\t10\n20\t\t5,1\t2\t50\n";
/// Opens system 5,1 at level 60.
constexpr auto systemAtLevel60 = "id:i\tname:s\treq_level:i\topen_day:i\tclose_day:i\n501\t三\t60\t0\t0";

struct RedDots : testing::Test, TestClient {
  RedDots() {
    the<ConfigManager>().replace("RedDotConfig", tree);
    dots.emplace();
    for (i64 id : {10, 100, 101, 20})
      dots->addCheck(id, [this, id] {
        ++asked[id];
        return lit[id];
      });
  }
  Widget& add() { return the<Screen>().getRoot().add(std::make_unique<Widget>()); }
  std::optional<RedDotManager> dots;
  std::map<i64, bool> lit;
  std::map<i64, int> asked;
};
/// A feature with a check that rows of CheckFunction name, and another one that no row names.
struct Rules {
  explicit Rules(i64 pills) : pills(pills) {}
  i64 pills;
  void add() { redDots<&Rules::hasPills>(this); }
  void addUnknown() { redDots<&Rules::isOdd>(this); }

 private:
  bool hasPills(i64 wanted) const { return pills >= wanted; }
  bool isOdd() { return pills % 2; }
};
}  // namespace

TEST_F(RedDots, aBadgeIsLitByItsOwnCheckOrByItsChildren) {
  const auto set = [&](i64 id, bool on) {
    lit[id] = on;
    dots->update();
  };
  // 100 and 101 are children of 10, which is a child of 1
  for (i64 id : {100, 101, 10}) set(id, true);
  for (i64 id : {100, 10}) set(id, false);
  EXPECT_TRUE(dots->isRedById(1) && dots->isRedById(10));
  EXPECT_FALSE(dots->isRedById(100) || dots->isRedById(999));
  dots->set_no_check(101, true);  // from now on, the badge stays as it is
  set(101, false);
  EXPECT_TRUE(dots->isRedById(1));
  dots->set_no_check(101, false);
  dots->update();
  EXPECT_FALSE(dots->isRedById(1) || dots->isRedById(10));
}

TEST_F(RedDots, checksRunOnlyIfTheirConditionsAreMet) {
  the<ConfigManager>().replace("SystemOpenData", systemAtLevel60);
  constexpr i64 badge = 20;
  lit[badge] = true;
  const auto checkRunsAt = [&](i64 level, i64 merges) {
    the<MainPlayData>().level = level;
    the<GameData>().setCalendar({.mergeCount = merges});
    dots->update();
    return std::exchange(asked[badge], 0) > 0;
  };
  EXPECT_FALSE(checkRunsAt(49, 2));  // the badge needs level 50
  EXPECT_FALSE(checkRunsAt(59, 2));  // its system opens at level 60
  EXPECT_FALSE(checkRunsAt(60, 1));  // it needs two merges
  EXPECT_TRUE(checkRunsAt(60, 2));
  EXPECT_TRUE(dots->isRedById(badge));
  EXPECT_FALSE(checkRunsAt(59, 2));
  EXPECT_FALSE(dots->isRedById(badge));
}

TEST_F(RedDots, aSlowOrFailingCheckDelaysNoOther) {
  constexpr i64 first = 1000, slow = 1020, failing = 1040, last = 1089;
  the<ConfigManager>().replace("RedDotConfig", std::string(tree) + "1000-1089\t1\n");
  dots.emplace();
  std::map<i64, int> runs;
  for (i64 id = first; id <= last; ++id)
    dots->addCheck(id, [&runs, id] {
      ++runs[id];
      if (id == slow) the<Clock>().step(0.004);
      if (id == failing) throw Error("no data");
      return false;
    });
  for (int tick = 0; tick < 100; ++tick) dots->update();
  EXPECT_EQ(runs.size(), 90u);
  EXPECT_GT(runs[last], 10 * runs[slow]);
  EXPECT_GE(runs[slow], 1);
  EXPECT_EQ(std::exchange(errors(), {}), std::vector<std::string>{"red dot 1040: no data"});
}

TEST_F(RedDots, eachWidgetShowsOneBadge) {
  Widget& a = add();
  Widget& b = add();
  lit[100] = true;
  dots->update();
  dots->bandRedDot(100, {&a});
  dots->bandRedDot(100, {&b});  // another widget already shows this badge
  dots->bandRedDot(101, {&a});  // this widget already shows another badge
  EXPECT_TRUE(a.redDot);
  EXPECT_FALSE(b.redDot);
  a.removeSelf();
  dots->bandRedDot(100, {&b});
  EXPECT_TRUE(b.redDot);
  dots->showRedDot(101, {&b});  // unlike bandRedDot(), replaces the badge that the widget has shown
  EXPECT_FALSE(b.redDot);
  step(0.1);  // the badges must not touch the widget that was removed
}

/// Some badges have no row in RedDotConfig, but belong to one that has. The feature itself switches them by updateChildState().
TEST_F(RedDots, aFeatureSwitchesBadgesWithoutRows) {
  constexpr i64 parent = 10, child = 1;
  constexpr bool isLit = true;
  Widget& a = add();
  dots->updateChildState(parent, child, isLit);
  dots->bandRedDotToParent(parent, child, {&a});
  EXPECT_TRUE(a.redDot);
  EXPECT_FALSE(dots->isRedById(parent));      // a badge without a row doesn't light its parent
  dots->unBandRedDotToParent(parent, child);  // also forgets that the badge was lit
  EXPECT_FALSE(a.redDot);
  dots->bandRedDotToParent(parent, child, {&a});
  EXPECT_FALSE(a.redDot);
}
/// RedDotLook can move a badge on its widget, or replace it by an effect.
TEST_F(RedDots, aTableMovesBadgesOrReplacesThemByAnEffect) {
  the<ConfigManager>().replace("RedDotLook",
                               "id:i\tx:i?\ty:i?\tis_left:i\timage:s\tnot_show:i\teffect:i\tredAndEffect:i\toffX:i\toffY:i\n"
                               "100\t50\t20\t0\t\t0\t0\t0\t0\t0\n101\t\t\t1\t\t0\t99905\t0\t0\t0");
  Widget& a = add();
  Widget& b = add();
  a.setSize(100, 60);
  b.setSize(100, 60);
  dots->bandRedDot(100, {&a});
  dots->bandRedDot(101, {&b});
  lit[100] = lit[101] = true;
  dots->update();
  EXPECT_TRUE(a.redDot);
  EXPECT_EQ(a.dotLook->place, (DotPlace{.toTheLeft = 50, .down = 40}));
  EXPECT_FALSE(b.redDot);
  EXPECT_EQ(b.getEffects(), List{99905});
  lit[101] = false;
  dots->update();
  EXPECT_EQ(b.getEffects(), List());
}

/// Without a row in RedDotLook, what a badge's own row says about its look counts.
TEST_F(RedDots, aBadgesOwnRowCanSayHowItLooks) {
  the<ConfigManager>().replace("RedDotConfig",
                               "id:i\tx:i?\ty:i?\timage:s?\teffect:i?\teffectid:i?\tredAndEffect:i?\toffX:i?\n"
                               "7\t50\t20\ta.png\n8\t\t\t\t1\t\t1\n9\t\t\t\t1\t5\t\t15\n");
  dots.emplace();
  std::vector<Widget*> shown;
  for (i64 id : {7, 8, 9}) {
    Widget& w = *shown.emplace_back(&add());
    w.setSize(100, 60);
    dots->addCheck(id, [] { return true; });
    dots->bandRedDot(id, {&w});
  }
  dots->update();
  EXPECT_EQ(shown[0]->dotLook, (DotLook{.picture = "a.png", .place = DotPlace{.toTheLeft = 50, .down = 40}}));
  EXPECT_TRUE(shown[0]->redDot && shown[1]->redDot && !shown[2]->redDot);
  EXPECT_EQ(shown[1]->getEffects(), List{99905});  // the usual one, with the badge
  EXPECT_EQ(shown[2]->getEffects(), List{5});
}

TEST_F(RedDots, aMethodRunsTheChecksOfTheTable) {
  the<ConfigManager>().replace("SystemOpenData", systemAtLevel60);
  the<ConfigManager>().replace("CheckFunction",
                               "check:s\tasks:s\twith:i?\tgate:l\tdots:l\n"
                               "first\tRules::hasPills\t1\t\t800\n"             // one pill lights badge 800
                               "second\tRules::hasPills\t2\t5,1\t800,1001\n");  // two pills light both badges, once system 5,1 is open
  the<MainPlayData>().level = 59;
  RedDotManager& dots = the<RedDotManager>();
  Rules rules(2);
  rules.add();
  rules.addUnknown();
  EXPECT_EQ(std::exchange(errors(), {}),
            std::vector<std::string>{"red dots: no row of CheckFunction names Rules::isOdd in its column asks"});
  const auto lookAgain = [&] {
    for (int tick = 0; tick < 100; ++tick) dots.update();
  };
  lookAgain();
  EXPECT_TRUE(dots.isRedById(800) && dots.isRedByCheck("first"));
  EXPECT_FALSE(dots.isRedById(1001) || dots.isRedByCheck("second"));  // the second check waits for system 5,1, which opens at level 60
  the<MainPlayData>().level = 60;
  lookAgain();
  EXPECT_TRUE(dots.isRedById(1001));
  rules.pills = 1;
  lookAgain();
  EXPECT_TRUE(dots.isRedById(800));  // lit by the first check alone
  EXPECT_FALSE(dots.isRedById(1001));
}
TEST_F(RedDots, aBadgeCanNameTheCheckThatLightsIt) {
  constexpr i64 own = 1, sameCheck = 2, byMethod = 3, unknownCheck = 4;
  the<ConfigManager>().replace("RedDotConfig",
                               "id:i\tparent_id:i?\tcheckfunc:s?\n1\n2\t\tbyFeature\n3\t\tbyController\n4\t\tcheckOfAnotherGame\n");
  the<ConfigManager>().replace("CheckFunction",
                               "check:s\tasks:s\twith:i?\tgate:l\tdots:l\nbyFeature\t\t\t\t1\nbyController\tRules::hasPills\n");
  dots.emplace();
  bool hasWork = false;
  dots->addCheck(own, [&] { return hasWork; });
  dots->answer("Rules::hasPills", [&](i64) { return hasWork; });
  for (const bool now : {true, false}) {
    hasWork = now;
    for (int tick = 0; tick < 5; ++tick) dots->update();
    for (i64 badge : {own, sameCheck, byMethod}) EXPECT_EQ(dots->isRedById(badge), now) << badge;
    EXPECT_FALSE(dots->isRedById(unknownCheck));
  }
}

namespace {
struct CheckFunction {
  std::string_view check;
};
struct RedDotConfig {
  i64 id, parent_id;
};
/// The windows that are open, and how many messages the client has sent since the last call.
std::string windowsAndMessages(TestClient& client) {
  std::string all;
  for (auto& [name, row] : the<ViewManager>().all())
    if (the<ViewManager>().isOpened(name)) all += text("%s ", name);
  return all + text("%s messages", client.takeSent().size());
}
std::vector<Tab> tabsOf(const ViewRow& window) { return window.tabs ? window.tabs->pages : std::vector<Tab>(); }
/// The parent of each badge in RedDotConfig; 0 if it has none.
std::map<i64, i64> parentsOfBadges() {
  std::map<i64, i64> parents;
  for (auto& row : table<RedDotConfig>().all()) parents[row.id] = row.parent_id;
  return parents;
}
constexpr i64 menu = 2;  // the badge of the folded menu on the main screen
}  // namespace
/// The checks of badges run all the time, so they must neither open windows nor send messages.
TEST(AllRedDots, checksChangeNothing) {
  for (i64 level : {1, 300})
    for (i64 merges : {0, 2}) {
      SCOPED_TRACE(text("level %s, %s merges", level, merges));
      TestClient client;
      client.login(Warrior, level);
      // opens all systems
      the<ConfigManager>().replace("SystemOpenData", "id:i\tname:s\treq_level:i\topen_day:i\tclose_day:i\n1\t一\t0\t0\t0");
      auto dates = the<GameData>().getCalendar();
      dates.mergeCount = merges;
      dates.merge = merges ? dates.open : 0;
      the<GameData>().setCalendar(dates);
      client.takeSent();
      const std::string before = windowsAndMessages(client);
      for (auto& row : table<CheckFunction>().all()) {
        const bool lit = the<RedDotManager>().isRedByCheck(row.check);
        EXPECT_EQ(the<RedDotManager>().isRedByCheck(row.check), lit) << row.check;
      }
      EXPECT_EQ(windowsAndMessages(client), before);
      EXPECT_EQ(client.errors(), std::vector<std::string>());
    }
}
/// Each badge of a window or tab must have a row in RedDotConfig, and no two windows may share a badge.
TEST(AllRedDots, badgesOfWindowsHaveARow) {
  TestClient client;
  const Sheet& tree = the<ConfigManager>().sheet("RedDotConfig");
  std::map<i64, std::string_view> owners;
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (row->red_dot) {
      EXPECT_TRUE(tree.group(row->red_dot).count) << name << " has a badge that isn't in RedDotConfig: " << row->red_dot;
      const auto [owner, isFirst] = owners.emplace(row->red_dot, name);
      EXPECT_TRUE(isFirst) << name << " and " << owner->second << " have the same badge: " << row->red_dot;
    }
    for (auto& tab : tabsOf(*row))
      EXPECT_TRUE(!tab.red_dot || tree.group(tab.red_dot).count) << name << " has a tab whose badge isn't in RedDotConfig: " << tab.red_dot;
  }
}
/// A badge is never lit if neither it nor a badge below it has a check. Players would miss what they could do. Only the badges in `quiet`
/// need no check.
TEST(AllRedDots, badgesOfWindowsHaveACheck) {
  TestClient client;
  const auto& dots = the<RedDotManager>();
  std::map<i64, std::vector<i64>> below;
  for (auto& row : table<RedDotConfig>().all()) below[row.parent_id].push_back(row.id);
  const std::function<bool(i64)> canBeLit = [&](i64 id) { return dots.hasCheck(id) || std::ranges::any_of(below[id], canBeLit); };
  const std::set<i64> quiet{1001, 1003,             // beast gods can't be raised
                            100322000,              // these places are always open
                            101122000, 101123000};  // these pages only sell things
  const auto& views = the<ViewManager>().all();
  for (auto& [name, row] : views) {
    const auto isFine = [&](i64 badge) { return !badge || canBeLit(badge) || quiet.contains(badge); };
    EXPECT_TRUE(isFine(row->red_dot)) << name << " has a badge that is never lit: " << row->red_dot;
    for (auto& tab : tabsOf(*row))
      EXPECT_TRUE(!views.contains(tab.view) || isFine(tab.red_dot)) << name << " has a tab whose badge is never lit: " << tab.red_dot;
  }
}
/// A lit badge that isn't shown anywhere may still light the menu: the player opens the menu, and finds nothing to do.
TEST(AllRedDots, badgesWithACheckAreShown) {
  TestClient client;
  // Lit while prizes wait in the storage. A button in the activity hall shows it, and the treasure hunt's window has a badge of its own.
  constexpr i64 prizesWait = 101300000;
  std::set<i64> shown{4, 4800, prizesWait};  // the main screen itself shows 4 and 4800
  std::set<i64> inMenu{prizesWait};
  for (auto& [name, row] : the<ViewManager>().all()) {
    std::set<i64> badges{row->red_dot};
    for (auto& tab : tabsOf(*row)) badges.insert(tab.red_dot);
    const bool hasMenuButton = row->sys_id.size() == 1;
    if (hasMenuButton) inMenu.insert(badges.begin(), badges.end());
    shown.merge(badges);
  }
  auto parents = parentsOfBadges();
  /// The badge that the player sees when this one is lit: itself, or the nearest one above it that is shown; 0 if there is none.
  const auto seenFor = [&](i64 badge) {
    while (badge && !shown.contains(badge)) badge = parents[badge];
    return badge;
  };
  /// Whether the badge lights the menu, but neither itself nor any badge on the way up is in the menu.
  const auto lightsEmptyMenu = [&](i64 badge) {
    while (badge && badge != menu && !inMenu.contains(badge)) badge = parents[badge];
    return badge == menu;
  };
  for (auto& row : table<RedDotConfig>().all()) {
    if (!the<RedDotManager>().hasCheck(row.id)) continue;
    const i64 seen = seenFor(row.id);
    EXPECT_TRUE(seen) << row.id << " can be lit, but is the red_dot of no View or tab";
    EXPECT_FALSE(lightsEmptyMenu(seen))
        << row.id << " lights the menu, where no window has it: give the window a sys_id of one number, or the badge no parent";
  }
}
/// Offers have buttons outside of the menu. If their badges lit the menu, players would open it and find nothing.
TEST(AllRedDots, offersDontLightTheFoldedMenu) {
  TestClient client;
  auto parents = parentsOfBadges();
  int offers = 0;
  for (auto* offer : HudOffer::inOrder())
    for (auto& [name, row] : the<ViewManager>().all()) {
      if (row->sys_id != SysId{offer->system}) continue;
      i64 root = row->red_dot;
      while (parents[root]) root = parents[root];
      EXPECT_NE(root, menu) << name << " is an offer, but its badge lights the menu";
      ++offers;
    }
  EXPECT_GT(offers, 10);
}
TEST(AllRedDots, closedSystemsHaveNoLitBadge) {
  TestClient client;
  client.login(Warrior, 1);
  // The player rises above level 80 without a turn of reincarnation. They could pay for a step of samsara, which is still closed.
  gainExperience(client.session(), 50000000);
  Belongings(client.session()).give(YuanBao, 100000);
  client.step(20);
  size_t closed = 0;
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (row->sys_id.size() != 1 || !ask(Ask::isSystemClosed{row->sys_id})) continue;
    EXPECT_FALSE(hasLitBadge(*row)) << name << " is closed, but has a lit badge";
    ++closed;
  }
  EXPECT_GT(closed, 3u);
  EXPECT_EQ(client.errors(), std::vector<std::string>());
}
