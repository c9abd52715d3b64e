#include "core/data/time.h"
#include "later.h"
#include "localserver/activities.h"
#include "playing.h"
#include "presses.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/ActivityData.h"
#include "seen.h"

namespace {
constexpr i64 temple = 12, passionPoints = 16, dragonCity = 18, kings = 20, passionPointsOfWeekdays = 59;

struct Activities : Playing {
  /// The activities that are on at that moment. The server has been open for ten days; 2026-12-23 is a Wednesday.
  std::vector<i64> runningAt(i64 date) {
    getServer().calendar.set(date);
    getServer().sendCalendar();
    step(0.1);
    std::vector<i64> running;
    for (i64 id : {temple, passionPoints, dragonCity, kings, passionPointsOfWeekdays})
      if (ask(Ask::getActIsOpen{id})) running.push_back(id);
    return running;
  }
};
}  // namespace

/// At a login, features ask which activities are held before the server has sent them again: they mustn't get the answer of the evening
/// before.
TEST_F(Activities, areOverTheNextMorning) {
  constexpr i64 nightBattle = 17;
  static bool held;
  const OnEnter asks{OnEnter::Features, [](Session& s) { held = isHeld(s, nightBattle); }};
  getServer().calendar.set(20261224'200500);
  login();
  step(1.1);
  ASSERT_TRUE(held);
  playOn(*this, 20261225'090000);
  EXPECT_FALSE(held);
}
TEST_F(Activities, showThePrizesOfThePresentTime) {
  constexpr i64 idOfTemple = 6;
  login();
  auto& tables = the<ConfigManager>();
  tables.replace("ActivitySettleData", "id:i\tmatter_id:i\n6\t9\n");
  tables.replace("ActivityMatterData", "matter_id:i+\tsince:i\tprize_item:l\n9\t20261224\t1\n9\t20261222\t2\n9\t20270101\t3\n");
  const auto prizesOn = [&](i64 date) {
    runningAt(date);
    return getActDataByLivenId(Activity_Type_Limit, idOfTemple)->prize_item;
  };
  EXPECT_EQ(prizesOn(20261221'120000), List({60060003, 60100002})) << "those of its row";
  EXPECT_EQ(prizesOn(20261223'120000), List{2});
  EXPECT_EQ(prizesOn(20261225'120000), List{1});
}
TEST_F(Activities, canBeEndedByEitherNumber) {
  constexpr i64 nightBattle = 17, idOfItsRow = 60;  // nightBattle is a liveness_id
  for (const i64 number : {nightBattle, idOfItsRow}) {
    restart();
    getServer().character = {};
    getServer().calendar.set(20261224'200500);
    login();
    ASSERT_TRUE(isHeld(session(), nightBattle));
    endEarly(session(), number);
    step(1.1);
    EXPECT_FALSE(isHeld(session(), nightBattle)) << number;
  }
}
TEST_F(Activities, beginAndEndByTheClock) {
  using Ids = std::vector<i64>;
  getServer().calendar.set(20261223'200500);
  login();
  EXPECT_TRUE(ask(Ask::getActIsOpen{passionPointsOfWeekdays}));  // the activity began before the login
  struct Case {
    i64 date;
    Ids running;
  };
  for (auto& c : {Case{20261223'095959, {}},
                  {20261223'140000, {temple, kings}},
                  {20261223'143000, {kings}},
                  {20261223'200000, {passionPoints, kings, passionPointsOfWeekdays}},
                  {20261223'201500, {kings}},
                  {20261224'200500, {kings}},  // a Thursday, which has no passion points
                  {20261227'204000, {dragonCity, kings}}})
    EXPECT_EQ(runningAt(c.date), c.running) << c.date;
  getServer().calendar.mergeCount = 1;
  getServer().calendar.mergeDay = 10;  // now several servers fight for the city: another row of the table, but the same activity
  EXPECT_EQ(runningAt(20261227'204100), (Ids{dragonCity, kings}));
}
/// A page that is open shows at once that an activity has begun or ended, even if its record stays the same.
TEST_F(Activities, updateOpenPages) {
  login();
  the<ViewManager>().open("MedalView");
  for (const bool held : {true, false}) {
    widget("MedalView", "medalDesc").setText("");
    server(s2c::activity_status{passionPointsOfWeekdays, held});
    EXPECT_NE(text("MedalView", "medalDesc"), "") << held;
  }
}
/// A player who has missed the announcement must find what is on at the top of the list, even if it begins while the list is open.
TEST_F(Activities, areListedFirstWhileTheyAreOn) {
  getServer().calendar.set(20261223'195900);
  login(Warrior, 300);
  the<ViewManager>().open("activehallBaseView");
  step(0.3);
  const auto first = [this] { return text("DailyEventsView", "events.0.name"); };
  EXPECT_EQ(first(), "跨服王者");  // it goes on all day
  runningAt(20261223'200001);
  step(0.3);
  EXPECT_EQ(first(), "激情泡点");
}
/// A player without a turn of reincarnation must read at once that some activities are still closed, without being led away from the hunt.
TEST_F(Activities, sendNobodyToAClosedEvent) {
  getServer().calendar.set(20261227'120000);  // a Sunday, the day of 龙城争霸; 钻石盛宴 begins at noon
  login(Warrior, 79);
  /// Presses the button beside an activity, and returns what the player then reads.
  const auto go = [this](std::string_view name) {
    the<ViewManager>().open("activehallBaseView");
    step(0.3);
    Widget& events = widget("DailyEventsView", "events");
    unrollLists(events);
    const auto row = std::ranges::find_if(events.children, [&](auto& r) { return *r->child("name").text == name; });
    if (row == events.children.end()) throw Error(::text("%s isn't listed", name));
    (*row)->child("btnGo").clicked();
    step(0.5);
    return tipsSeen(*this);
  };
  const i64 home = the<MainPlayData>().mapId;
  for (const auto& [closed, refusal] : {std::pair("龙城争霸", "龙城争霸4转开启"), {"玛雅神殿", "玛雅神殿1转开启"}}) {
    EXPECT_EQ(go(closed).at(0), refusal);
    EXPECT_EQ(the<MainPlayData>().mapId, home) << closed;
  }
  EXPECT_EQ(go("钻石盛宴"), std::vector<std::string>());
  EXPECT_NE(the<MainPlayData>().mapId, home);
}
