#include "base/texts.h"
#include "closeall.h"
#include "core/ask/corequestions.h"
#include "core/data/calendar.h"
#include "core/ui/sample.h"
#include "core/ui/tabs.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "noerrors.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "presses.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/Scene/orders.h"
#include "seen.h"
#include "veteran.h"

namespace {
struct Change {
  const char* name;
  void (*happen)(TestClient&);
  void (*before)(TestClient&) = nullptr;  // runs before the windows are opened
};
/// Lets time pass until the clock next shows that time.
void passTo(TestClient& c, i64 hour, i64 minute) {
  auto& calendar = c.getServer().calendar;
  double moment = Time::getZoreTime(calendar.now()) + double(hour * Time::hour + minute * Time::minute);
  if (moment < calendar.now()) moment += Time::day;
  calendar.ahead += moment - calendar.now();
  c.getServer().sendCalendar();
}
const Change changes[] = {
    {"midnight",
     [](TestClient& c) {
       auto& calendar = c.getServer().calendar;
       ++calendar.openDay;
       calendar.ahead += Time::day;
       c.getServer().sendCalendar();
     }},
    {"wealth",
     [](TestClient& c) {
       Belongings own(c.session());
       for (Money m : {YuanBao, Diamond, GoldCoin}) own.give(m, 1000000);
       for (auto* rules : GrowthRules::inOrder())
         for (auto* kind : rules->kinds)
           for (auto& step : rules->getSteps(myself(), *kind))
             for (auto& d : step.demands)
               if (d.itemtype && !isMoney(d.itemtype) && own.count(d.itemtype) < d.need)
                 own.give(d.itemtype, d.need - own.count(d.itemtype));
     }},
    {"poverty",
     [](TestClient& c) {
       emptyBag(c.session());
       Belongings own(c.session());
       for (Money m : {YuanBao, Diamond, GoldCoin}) (void)own.spend(m, own.money(m));
     }},
    {"payments",
     [](TestClient& c) {
       constexpr i64 some[] = {101, 107, 201, 202, 601, 602, 603, 1101, 1102, 1103, 2001, 2002};  // of several kinds
       for (i64 payment : some) recharge(c.session(), payment);
     }},
    {"an event begins", [](TestClient& c) { passTo(c, 20, 1); }, [](TestClient& c) { passTo(c, 19, 58); }},
    {"an event ends", [](TestClient& c) { passTo(c, 22, 1); }, [](TestClient& c) { passTo(c, 21, 58); }},
    {"a membership",
     [](TestClient& c) {
       const i64 level = moduleValue(c.session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL);
       setModule(c.session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, level + 1);
       updateAttributes(c.session());
     }},
    {"a level", [](TestClient& c) { (void)raiseLevels(c.session(), OfPlayer, 1); }},
    {"oblivion",  // all numbers that the server keeps for the player go back to 0
     [](TestClient& c) {
       for (auto& [type, numbers] : std::map(c.session().character.part<Modules>().player))
         for (auto [key, value] : Numbers(numbers))
           if (value) setModule(c.session(), ModuleType(type), key, 0);
     }},
};
/// A veteran who keeps windows open while something changes.
struct Watching : TestClient {
  static ViewManager& views() { return the<ViewManager>(); }  // not kept, since each run has another one
  void enter() {
    if (!getServer().getSessions().empty() && session().inGame && the<MainPlayData>().mapId == mainTown) return;
    restart();
    loginVeteran(*this);
    World(session()).enterMap(mainTown);
    step(1);
  }
  void openAnew(std::span<const std::string_view> names) {
    closeAll();
    for (auto name : names) openSample(name);
    step(0.2);
  }
  using Tabs = std::map<std::string_view, i64>;
  static TabView* tabsOf(std::string_view name) { return dynamic_cast<TabView*>(views().getOpenedUI(name)); }
  static Tabs getTabs() {
    Tabs chosen;
    for (auto& [name, row] : views().all())
      if (const auto* window = tabsOf(name)) chosen[name] = window->getPageIndex();
    return chosen;
  }
  void choose(const Tabs& tabs) {
    for (auto& [name, tab] : tabs)
      if (auto* window = tabsOf(name); window && tab && window->getPageIndex() != tab) window->selectPage(tab);
    step(0.2);
  }
  /// Windows that stay open during a change must look afterwards as if they were opened again.
  void expectFreshAfter(std::span<const std::string_view> names, const std::function<void()>& change) {
    openAnew(names);
    change();
    step(0.8);  // some news takes a moment to arrive
    std::map<std::string_view, std::vector<std::string>> keptOpen;
    for (auto name : names) keptOpen[name] = linesOf(name);

    const Tabs tabs = getTabs();
    openAnew(names);  // each window opens at the first tab with a badge, which may be another one now
    choose(tabs);
    choose(tabs);  // also the tabs of pages that the first call has opened

    for (auto name : names) {
      const auto openedAgain = linesOf(name);
      const bool isClosed = openedAgain.empty() || keptOpen[name].empty();  // by the change, or since the change keeps it from opening
      if (isClosed) continue;
      EXPECT_EQ(onlyIn(keptOpen[name], openedAgain), onlyIn(openedAgain, keptOpen[name]))
          << name << " shows the former state until it is opened again";
    }
  }
};
struct Fresh : testing::TestWithParam<Change>, Watching {};
struct Running : Fresh {};
struct Midnights : testing::TestWithParam<i64>, Watching {};
struct Rising : testing::Test, Watching {};
}  // namespace
static std::string nameOf(const testing::TestParamInfo<Change>& info) {
  std::string name = info.param.name;
  std::ranges::replace(name, ' ', '_');
  return name;
}
INSTANTIATE_TEST_SUITE_P(After, Fresh, testing::ValuesIn(changes), nameOf);
// All changes but the last, "oblivion": it never happens in a game, and leaves an account that contradicts itself.
INSTANTIATE_TEST_SUITE_P(After, Running, testing::ValuesIn(std::begin(changes), std::end(changes) - 1), nameOf);

/// Windows that may look different when they are opened again, and the reason.
static constexpr const char* different[] = {
    "HotUpdateView HotUpdateTips LoadingView LoginView GmView",                           // not part of the game itself
    "GainTips FloatingTips EffectLayer",                                                  // show what has just happened
    "HeroReSelectView PaiMaiPageView PaiMaiPageChildView_1 ActTypeQMCJ YCTGRankView",     // show what chance and other players bring
    "NightFightEnd NightFightEndBase",                                                    // too, until the battle is over
    "HeroEnlivenerTipView PetSkillView PetBigGiftBaseView PetBigGiftChildView",           // play scenes
    "TlbyAwardShowView SuperKingPPView SuperKingRaceScene SuperKingRaceFail WZZFPPView",  // change by themselves
    "FestivalType20_1 ActTypeKFQFReward LTimeTargetView2 JuLingZhuView",                  // also change by themselves
    "AchievementTarget ActTypeMRJH",  // begin at the first thing that the player can get
    "LyfmRewardView",                 // only opens while a run's experience waits to be claimed
    "RoleMetemView",                  // is a page of two windows, which are tested instead
    "LunhuiBaseView LunhuiRoleBaseView LunhuiHeroBaseView LunhuiView HeroLunhuiView",  // flash only until the player has looked at them
};
static bool mayLookDifferent(std::string_view name) {
  return std::ranges::any_of(different, [=](auto names) { return std::ranges::count(split2(names, " "), name) > 0; });
}

/// Windows that stay open must show later changes. Several windows are open at a time, so that the test is quick.
TEST_P(Fresh, anOpenWindowShowsTheCurrentState) {
  constexpr size_t many = 12;
  enter();
  std::vector<std::string_view> names;
  for (auto& [name, row] : views().all())
    if (!mayLookDifferent(name) && !row->onMain && row->comes == Comes::AtOnce) names.push_back(row->name);
  for (size_t first = 0; first < names.size(); first += many) {
    const auto some = std::span(names).subspan(first, std::min(many, names.size() - first));
    enter();
    if (GetParam().before) GetParam().before(*this);
    for (Money m : {YuanBao, Diamond, GoldCoin}) Belongings(session()).give(m, 1000000);  // the last change may have taken the money
    step(0.1);
    expectFreshAfter(some, [this] { GetParam().happen(*this); });
  }
  expectNoErrors(*this);
}

/// The hunt goes on behind an open window, and much opens to players on these levels.
TEST_F(Rising, pagesShowAtOnceWhatAHigherLevelBrings) {
  constexpr std::string_view pages[] = {"ActSubType_49", "ActSubType_116", "LegendSkillView"};
  constexpr i64 low = 45, high = 85;
  enter();
  setTurns(session(), OfPlayer, 0);
  setAttributes(session(), OfPlayer, {ROLEATTRIB_LEVEL}, {low});
  step(0.1);
  expectFreshAfter(pages, [&] { setAttributes(session(), OfPlayer, {ROLEATTRIB_LEVEL}, {high}); });
  for (auto page : pages) EXPECT_TRUE(views().isOpened(page)) << page;
  expectNoErrors(*this);
}

INSTANTIATE_TEST_SUITE_P(OfAServer, Midnights, testing::Values(0, 1), [](auto& i) { return i.param ? "merged" : "unmerged"; });
/// Pages of the activity hall that stay open over midnight must show the new day, if they still exist on that day.
TEST_P(Midnights, openPagesShowTheNewDay) {
  constexpr i64 weeks = 4;
  enter();
  auto& calendar = getServer().calendar;
  calendar.openDay = 1;
  calendar.mergeCount = calendar.mergeDay = GetParam();
  getServer().sendCalendar();
  step(0.1);
  for (i64 day = 1; day <= weeks * 7; ++day) {
    SCOPED_TRACE(::text("day %s", day));
    std::vector<std::string_view> pages;
    for (auto& act : the<ActManagerController>().getActs()) {
      const bool isOpenTomorrow = act.open && act.end > myself().now() + Time::day;
      if (isOpenTomorrow && !act.festival && !mayLookDifferent(act.view)) pages.push_back(act.view);
    }
    expectFreshAfter(pages, [&] {
      calendar.ahead += Time::day;
      ++calendar.openDay;
      if (calendar.mergeCount) ++calendar.mergeDay;
      getServer().sendCalendar();
    });
  }
  expectNoErrors(*this);
}

namespace {
/// Further changes for Running. Fresh keeps windows open during a change, but some of these open others, or lead out of the town.
const Change deeds[] = {
    {"a merge",
     [](TestClient& c) {
       auto& calendar = c.getServer().calendar;
       ++calendar.openDay;
       calendar.mergeDay = 1;
       ++calendar.mergeCount;
       calendar.ahead += Time::day;
       c.getServer().sendCalendar();
     }},
    {"a victory",
     [](TestClient& c) {
       constexpr i64 boss = 3810200;
       send<c2s::enter_personal_boss_map>(boss);
       c.step(1);
       World(c.session()).beatFoes(deadly);
       c.step(5);
     }},
    {"three days",
     [](TestClient& c) {
       for (int day = 0; day < 3; ++day) {
         auto& calendar = c.getServer().calendar;
         ++calendar.openDay;
         calendar.ahead += Time::day;
         c.getServer().sendCalendar();
         c.step(1);
       }
       c.step(Time::minute);  // until a new offer's button has stopped flashing
     }},
    {"an evening",  // the player presses all that flashes
     [](TestClient& c) {
       constexpr int most = 5;  // presses in a window
       for (auto& [name, row] : the<ViewManager>().all())
         for (int press = 0; press < most && !row->onMain && !mayLookDifferent(name) && openSample(name); ++press) {
           const Widget* lit = findLit(the<ViewManager>().getOpenedUI(name)->root());
           if (!lit || !lit->clicked) break;
           const auto run = lit->clicked;  // a copy, since the press may close the window
           run();
           c.step(0.2);
           closeAllBut(name);
         }
     }},
};
/// What players see in all windows and on the main screen.
using Seen = std::map<std::string_view, std::vector<std::string>>;
Seen look(TestClient& client) {
  constexpr std::string_view ofTheMoment[] = {"AutoConnectView", "DeadView", "WaitView", "pkListView",
                                              "HudSkillView"};  // counts down until each skill is ready again
  Seen seen;
  ask(Ask::setAIState{AI_STATA_NONE});  // a hunt would lead away from the town, where nobody fights
  World(client.session()).enterMap(mainTown);
  client.step(1);
  closeAll();
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (mayLookDifferent(name) || std::ranges::count(ofTheMoment, name)) continue;
    if (!row->onMain && (row->comes != Comes::AtOnce || !openSample(name))) continue;
    client.step(0.15);
    seen[row->name] = linesOf(name);
    closeAll();
  }
  return seen;
}
void expectSame(Seen used, const Seen& fresh) {
  for (auto& [name, lines] : fresh) {
    const std::string left = onlyIn(used[name], lines);
    const std::string missing = onlyIn(lines, used[name]);
    EXPECT_TRUE(left.empty() && missing.empty()) << name << " still shows:" << left << "\nand doesn't show:" << missing;
  }
}
}  // namespace

INSTANTIATE_TEST_SUITE_P(AfterTheDeed, Running, testing::ValuesIn(deeds), nameOf);
/// Whatever has changed while the client ran, it must show the same as a client that starts now.
TEST_P(Running, showsTheSameAsANewClient) {
  enter();
  look(*this);  // opens all windows, which might keep something of the former state
  if (GetParam().before) GetParam().before(*this);
  GetParam().happen(*this);
  step(3);
  const Seen used = look(*this);
  restart();
  login(getServer().character.job, getServer().character.level);
  step(3);
  Seen fresh = look(*this);
  for (auto view : {"GuildTaskView", "GuildView",  // where other members go on meanwhile
                    "TlbyMibaoView"})              // lists the finds since the login
    fresh.erase(view);
  expectSame(used, fresh);
  expectNoErrors(*this);
}

/// Pages that concern both, player and hero: skills that they cast together, attributes for each of them, and drops.
static constexpr std::string_view ofBoth[] = {"GodskillView",         "HeJiSkillView",           "JueXueView4",
                                              "PanGuShenLiView",      "HeroSoulBoneChildView_1", "HeroSoulBoneChildView_2",
                                              "HeroSoulBonePageView", "HeroMysteryView"};
struct OfOne : testing::TestWithParam<bool>, Watching {};
INSTANTIATE_TEST_SUITE_P(Of, OfOne, testing::Values(OfPlayer, OfHero), [](auto& i) { return i.param ? "theHero" : "thePlayer"; });
/// A page that strengthens only the player mustn't depend on the hero's job, and the reverse.
TEST_P(OfOne, pagesIgnoreTheOthersJob) {
  const bool hero = GetParam();
  enter();
  std::set<std::string_view> pages;
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds)
      if (kind->hero == hero) pages.insert(kind->view);
  for (auto& [name, row] : the<ViewManager>().all())
    if (hero && name.starts_with("Hero")) pages.insert(name);
  for (auto view : ofBoth) pages.erase(view);
  const auto lookAfterChange = [&](i64 job) {
    setAttributes(session(), !hero, {ROLEATTRIB_JOB}, {job});
    Seen seen = look(*this);
    std::erase_if(seen, [&](auto& view) { return !pages.contains(view.first); });
    return seen;
  };
  const Seen ofMage = lookAfterChange(Mage);
  const Seen ofTaoist = lookAfterChange(Taoist);
  EXPECT_GT(ofMage.size(), 20u);
  for (auto& [name, lines] : ofMage)
    EXPECT_EQ(onlyIn(lines, ofTaoist.at(name)), onlyIn(ofTaoist.at(name), lines)) << name << " depends on the job of the other one";
  expectNoErrors(*this);
}

namespace {
/// How a character comes into a client that has been used already.
struct Coming {
  const char* name;
  bool fromVeteran = false;  // the client showed the veteran before, and shows a newer character now; otherwise the reverse
  bool losesLine = false;    // the character changes during a lost connection, not by another login
};
struct Return : testing::TestWithParam<Coming>, TestClient {
  std::string veteran, newerMage;  // accounts
  void writeAccounts() {           // leaves the client in the game with the mage
    loginVeteran(*this);
    veteran = getServer().character.write();
    restart();
    getServer().character = Character();
    login(Mage, 150);
    newerMage = getServer().character.write();
  }
  void setCharacter(const std::string& account) { getServer().character = Character::read(account); }
  void loginWithCharacter() {
    login(getServer().character.job, getServer().character.level);
    step(1);
  }
  void changeCharacter(const std::string& account) {
    if (GetParam().losesLine) {
      line().cut();
      setCharacter(account);
      step(6);  // until the client has the connection again, and all data
    } else {
      ask(Ask::onBackLogin{});
      step(1);
      setCharacter(account);
      loginWithCharacter();
    }
  }
};
}  // namespace
INSTANTIATE_TEST_SUITE_P(Of, Return,
                         testing::Values(Coming{.name = "aVeteran"}, Coming{.name = "another", .fromVeteran = true},
                                         Coming{.name = "theLine", .losesLine = true}),
                         [](auto& i) { return i.param.name; });

/// After another login, or a lost connection, windows must show nothing of the former character or state.
TEST_P(Return, showsTheSameAsANewClient) {
  writeAccounts();
  const bool isVeteranFirst = GetParam().fromVeteran;  // otherwise the client goes on with the mage
  if (isVeteranFirst) {
    restart();
    setCharacter(veteran);
    loginWithCharacter();
  }
  look(*this);  // opens all windows, which might keep something of the first character
  changeCharacter(isVeteranFirst ? newerMage : veteran);
  const Seen inUsedClient = look(*this);

  restart();
  loginWithCharacter();
  expectSame(inUsedClient, look(*this));
  expectNoErrors(*this);
}
