/*
 * Plays the voyage's pages through a local server: a test gives items or sets numbers, presses a
 * button, and reads the page's state anew from the act. The fixture logs in on opening day 1, and
 * its helpers step the game after each message so that the answer has arrived before anything is
 * checked.
 */
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/ActManager/ActManagerController.h"
#include "qngame/ActManager/pages/FireflyJar/FireflyJar.h"
#include "qngame/ActManager/pages/FogChart/FogChart.h"
#include "qngame/ActManager/pages/LanternPath/LanternPath.h"
#include "qngame/ActManager/pages/StarCompass/StarCompass.h"
#include "qngame/ActManager/pages/VoyageLog/VoyageLog.h"

namespace {
constexpr i64 glow = 60470001, oil = 60470002, oar = 60470003;

struct Voyage : Playing {
  Voyage() {
    login(Warrior, 300);
    getServer().calendar.openDay = 1;
    getServer().sendCalendar();
    step(0.1);
  }
  // The view has to be among the present acts, as the result of the search is used unchecked.
  const Act& act(std::string_view view) {
    const auto& acts = the<ActManagerController>().getActs();
    return *std::ranges::find(acts, view, &Act::view);
  }
  void give(i64 item, i64 num) { Belongings(session()).give(item, num), step(0.1); }
  i64 owned(i64 item) { return Belongings(session()).count(item); }
  // The index names the field of the act that holds the operation's index; "row_index" is used for
  // pressing one cell of a chart.
  void press(std::string_view view, i64 operation, std::string_view index = "new_index") {
    const Act& page = act(view);
    send<c2s::executeSpecialEvent>(page.script, page[index].number(), operation, std::string());
    step(0.1);
  }
};
}  // namespace

// The first press comes with no fireflies and must change nothing. Then each turn must cost
// exactly the price shown before it, and a press after the last star must cost nothing.
TEST_F(Voyage, theCompassBringsEachStarOnceAndNothingWithoutFireflies) {
  press("StarCompass", 0);
  EXPECT_EQ(StarCompass(act("StarCompass")).turns, 0);
  give(glow, 1000);
  for (i64 turn = 1; turn <= i64(StarCompass::size); ++turn) {
    // Read before the press, because the page may ask another price afterwards.
    const i64 before = owned(glow), price = StarCompass(act("StarCompass")).price;
    press("StarCompass", 0);
    EXPECT_EQ(StarCompass(act("StarCompass")).turns, turn);
    EXPECT_EQ(owned(glow), before - price);
  }
  const i64 rest = owned(glow);
  press("StarCompass", 0);
  EXPECT_EQ(owned(glow), rest);
}

TEST_F(Voyage, eachSeaHidesOneLighthouseThatLeadsToTheNext) {
  give(oar, 30);
  press("FogChart", 0);  // no way on before it is found
  // Every cell is pressed, so the lighthouse is found wherever it lies.
  for (i64 cell = 1; cell <= FogChart::size; ++cell) press("FogChart", cell, "row_index");
  const FogChart first(act("FogChart"));
  EXPECT_EQ(std::ranges::count(first.cells, FogChart::beacon), 1);
  press("FogChart", 1, "row_index");  // clear already
  // One oar for each cell and none for the rest: neither the early attempt to go on nor the press
  // on a cleared cell may cost any.
  EXPECT_EQ(owned(oar), 30 - FogChart::size);
  press("FogChart", 0);
  const FogChart next(act("FogChart"));
  // The next sea starts wholly covered and has another table row.
  EXPECT_EQ(next.fog(), FogChart::size);
  EXPECT_NE(next.conf, first.conf);
}

// Seven more than the last lantern asks are given, and just those seven must be left.
TEST_F(Voyage, oilBeyondTheLastLanternStaysInTheBag) {
  const i64 needed = LanternPath(act("LanternPath")).lanterns.back().oil;
  give(oil, needed + 7);
  press("LanternPath", LanternPath::Pour);
  EXPECT_TRUE(LanternPath(act("LanternPath")).isFull());
  EXPECT_EQ(owned(oil), 7);
}

TEST_F(Voyage, theJarKeepsTheTimeOfTheFireflyThatIsOnItsWay) {
  const FireflyJar jar(act("FireflyJar"));
  EXPECT_TRUE(jar.isFull());
  // Three and a half intervals ago, so three fireflies have come and the fourth is halfway.
  const i64 since = i64(act("FireflyJar").player->now()) - 3 * jar.seconds - jar.seconds / 2,
            key = act("FireflyJar").keys[FireflyJar::Since];
  setModule(session(), act("FireflyJar").module, key, since);
  step(0.1);
  press("FireflyJar", 1);
  EXPECT_EQ(owned(glow), 3);
  // The start moves by three whole intervals and not to the present, which keeps the half interval
  // already waited.
  EXPECT_EQ(act("FireflyJar").number(key), since + 3 * jar.seconds);
}

// One kill must raise both the nightly and the lasting goal; after the change of day only the
// lasting one still shows it.
TEST_F(Voyage, tonightsGoalsBeginAnewAndTheOthersGoOn) {
  const auto done = [this](bool daily) {
    const VoyageLog log(act("VoyageLog"));
    return std::ranges::find_if(log.goals, [&](auto& goal) { return goal.conf->feat == "kills" && goal.conf->daily == daily; })->done;
  };
  // Tells the kill to every listener in their order, without a fight.
  for (auto* kill : OnKill::inOrder()) kill->tell(session(), 1010001);
  step(0.1);
  EXPECT_EQ(done(true), 1);
  EXPECT_EQ(done(false), 1);
  getServer().calendar.openDay = 2;
  getServer().sendCalendar();
  step(0.1);
  EXPECT_EQ(done(true), 0);
  EXPECT_EQ(done(false), 1);
}
