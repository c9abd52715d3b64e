/*
 * Plays the hero tower from the client against a local server. A test stores some progress, clicks
 * through the pages or sends a message, lets time pass in steps, and then compares widgets,
 * progress or the player's level with what it expects. Fights are won by beating the foes directly
 * in the server's world, and some results are sent by hand, so that a test can reach a victory or
 * a defeat without playing it. Because messages and timers need time to run, a check belongs after
 * a step that is long enough for the reply it depends on.
 */
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/contests/Rank/RankController.h"
#include "qngame/dungeons/HeroTower/HeroTowerController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"
#include "seen.h"

namespace {
constexpr double untilResult = 3.2;  // the result comes three seconds after a victory, so that the player can pick up the loot

struct Tower : Playing {
  Tower() { login(Warrior, 300); }
  struct Progress {
    i64 highest = 0, entriesUsed = 0, beatenLayer = 0;  // as in TowerProgress
  };
  // Writes all three numbers each time, so a field left out goes back to 0: set({.highest = 20})
  // also gives back the entries used today. The loops that sweep many times rely on this. The time
  // for the highest floor is left as it was.
  void set(const Progress& now) {
    for (auto [key, value] :
         {std::pair<i64, i64>{TOWER_HIGHEST, now.highest}, {TOWER_SECRET_USED, now.entriesUsed}, {TOWER_SECRET_KILLED, now.beatenLayer}})
      setModule(session(), MODULE_TYPE_MONSTER_TOWER, key, value);
    // The pages and TowerProgress(myself()) read the client's facts, so the change needs a moment
    // to get there from the server.
    step(0.1);
  }
  void winFight() {
    // The limit of 400 blows, 0.05 seconds apart, ends the loop after 20 seconds even if a foe
    // doesn't fall. That is well within the 180 seconds of a floor, so the time can't run out
    // first.
    for (int blows = 0; blows < 400 && World(session()).countFoes(); ++blows) {
      constexpr i64 damage = 5000;
      World(session()).beatFoes(damage);
      step(0.05);
    }
    // The victory counts only after the last foe has fallen, so the progress and the result
    // message are not there right after the last blow.
    step(timeToFall + 0.3);
  }
};
}  // namespace

TEST_F(Tower, thePageShowsTheNextThreeFloorsAndEndsWithTheLast) {
  const i64 top = i64(table<MonsterTowerData>().size());
  // Each triple holds the highest floor passed, the floor in the first row, and the row that is
  // marked. With top - 2 floors passed, the rows start at top - 2 and the next floor, top - 1, is
  // in row 1. With all passed, no row is marked, hence -1.
  for (auto [highest, first, marked] : {std::array<i64, 3>{0, 1, 0}, {top - 2, top - 2, 1}, {top, top - 2, -1}}) {
    set({.highest = highest});
    the<ViewManager>().open("HeroTowerView");
    EXPECT_EQ(text("HeroTowerView", "floors.0.lab"), ::text("第%s层", first));
    for (i64 row = 0; row < 3; ++row) EXPECT_EQ(widget("HeroTowerView", ::text("floors.%s.select", row)).visible, row == marked) << highest;
    EXPECT_EQ(text("HeroTowerView", "btnChallenge"), highest == top ? "已通关" : "挑  战");
    the<ViewManager>().close("HeroTowerView");
  }
}
TEST_F(Tower, theBadgeIsLitWhileTheNextFloorIsWithinReach) {
  constexpr i64 badge = 100272000;
  // Counts the floors whose requirement this player meets. Past the last floor the check returns
  // nothing, which value_or turns into false, so the loop ends there too.
  i64 reached = 0;
  while (checkLevelCanChallenge(myself(), reached + 1).value_or(false)) ++reached;
  // With 0 the first case below would store -1 as the highest floor.
  ASSERT_GT(reached, 0);
  // After reached - 1 the next floor is the last one within reach. After reached, the next floor
  // asks for too much or doesn't exist.
  for (auto [highest, isLit] : {std::pair(reached - 1, true), {reached, false}}) {
    set({.highest = highest, .entriesUsed = 2});  // none are left, so the secret area doesn't light the badge
    step(1);
    the<ViewManager>().openNow("HeroTowerView");
    EXPECT_EQ(the<RedDotManager>().isRedById(badge), isLit) << highest;
    EXPECT_EQ(widget("HeroTowerView", "btnChallenge").flashing, isLit) << highest;
  }
}
TEST_F(Tower, theResultShowsTheExperienceThatThePlayerGot) {
  constexpr i64 listed = 1'000'000;
  // A table with a single floor makes the prize a known amount of experience, whatever the real
  // table holds.
  the<ConfigManager>().replace(
      "MonsterTowerData",
      ::text("level:i\treq_type:i\treq_value:i\tprize_types:l\tprize_nums:l\n1\t1\t84\t%s\t%s\n", TASK_PRIZE_TYPE_EXP, listed));
  set({.highest = 0});
  // Both numbers are taken before the fight, because the prize raises the level.
  const i64 level = session().character.level;
  const i64 received = getAwardNum(TASK_PRIZE_TYPE_EXP, listed);
  send<c2s::enter_monster_tower>();
  step(1);
  winFight();
  step(untilResult);
  EXPECT_GT(session().character.level, level);
  // The amount may stand anywhere within a line, so the lines are searched for the formatted
  // number instead of being compared as a whole.
  const auto shows = [&](auto& line) { return line.find(getFormatNum(received)) != line.npos; };
  EXPECT_TRUE(std::ranges::any_of(linesOf("DungeonResultView"), shows)) << received;
}
TEST_F(Tower, eachFloorLeadsToTheNextOrOut) {
  const i64 home = the<MainPlayData>().mapId;
  the<ViewManager>().open("HeroTowerView");
  click("HeroTowerView", "btnChallenge");
  step(1);
  ASSERT_EQ(the<MainPlayData>().mapId, HeroTowerConst::towerMap);
  winFight();
  step(untilResult);
  // Takes half of the full life, so the check for more than 0.9 can only hold if the next floor
  // begins with the life restored.
  World(session()).hurtPlayer(i64(mightOf(session(), OfPlayer).life() / 2));
  click("DungeonResultView", "btnNext");
  step(0.3);
  EXPECT_GT(World(session()).lifeOfPlayer(), 0.9);  // otherwise the player would lose more life on each floor
  winFight();
  step(untilResult);
  // The second victory counts only if the button has really begun a fight for floor 2.
  EXPECT_EQ(TowerProgress(myself()).highest, 2);
  click("DungeonResultView", "btnExit");
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, home);
}
/// A pill gives the experience of a number of monsters of the player's level. If that number is too high, the pills of the upper floors
/// raise a player by forty levels.
TEST_F(Tower, allFloorsTogetherBringAFewLevels) {
  // The prizes are given directly, without fights or requirements, so only their total matters
  // here.
  const i64 before = session().character.level;
  for (auto& floor : table<MonsterTowerData>().all()) giveAwards(session(), floor.prize_types, floor.prize_nums);
  step(0.5);
  auto& bag = the<BagController>();
  // Experience that comes as pills counts only once they are used. A pill that no floor gives has
  // a count of 0 and is passed over, which also keeps at(0) from reaching into an empty list.
  for (const i64 pill : {60011902, 60011903, 60011904, 60011905})
    if (const i64 num = bag.getItemCount(pill)) {
      bag.useItem(bag.getItemDataByTypeId(pill).at(0), num);
      step(0.5);
    }
  EXPECT_GT(session().character.level, before);
  // Together with the line above this allows a gain of 1 to 19 levels.
  EXPECT_LT(session().character.level, before + 20);
}
TEST_F(Tower, theCharacterStandsStillWhileTheResultIsOpen) {
  send<c2s::enter_monster_tower>();
  step(1);
  // Without an order to act by itself the character would stand still anyway, and the test would
  // prove nothing.
  ask(Ask::setAIState{AI_STATA_ALL_MAP_HUNTER});
  winFight();
  // Much longer than untilResult, so the window is open by then and the character has had time to
  // come to rest.
  step(10);
  ASSERT_TRUE(isOpen("DungeonResultView"));
  const auto place = the<SceneController>().getMainPlayerPosition();
  step(3);
  EXPECT_EQ(the<SceneController>().getMainPlayerPosition(), place);
}
TEST_F(Tower, theFightBeginsWithTheCurtainAndLastsAWhile) {
  the<ViewManager>().open("HeroTowerView");
  click("HeroTowerView", "btnChallenge");
  while (the<ViewManager>().isOpened("FubenEnterEffect")) step(0.1);
  // The guard must be there as soon as the curtain is gone, so that the player doesn't wait in an
  // empty map.
  EXPECT_EQ(World(session()).countFoes(), 1);
  const auto life = [this] { return World(session()).shareOfLifeLeft(); };
  // Waits for the first hit, but at most 50 steps of 0.1 seconds. A character that never gets to
  // its enemy then fails the next check instead of blocking the test.
  for (int tenths = 0; tenths < 50 && life() == 1; ++tenths) step(0.1);  // until the character has reached its enemy
  EXPECT_LT(life(), 1);
  step(1.5);
  // A guard without fairOdds would fall at once. Here more than a fifth of its life must be left
  // 1.5 seconds after the first hit was noticed.
  EXPECT_GT(life(), 0.2);
}
TEST_F(Tower, aDefeatLeadsToAnotherTry) {
  const i64 top = i64(table<MonsterTowerData>().size());
  set({.highest = 20});
  // Only the map is entered and no fight begins, so the message below is the only result that
  // arrives.
  World(session()).enterMap(HeroTowerConst::towerMap);
  step(0.3);
  server(s2c::chall_mt_result{.level = top, .is_succ = false});  // another try is offered even where no further floor follows
  step(1.3);  // after a defeat there is no loot, so the result comes sooner than untilResult
  EXPECT_EQ(text("DungeonResultView", "bottom"), "提升实力后再来挑战");
  EXPECT_TRUE(widget("DungeonResultView", "missed").visible) << "the prizes below it weren't won";
  EXPECT_EQ(text("DungeonResultView", "btnNext"), "再次挑战");
  EXPECT_TRUE(widget("DungeonResultView", "btnNext").visible);
}
TEST_F(Tower, aVictoryOnTheLastFloorIsCelebrated) {
  const i64 top = i64(table<MonsterTowerData>().size());
  set({.highest = 20});
  // Fetches the rank for floor 20, so that the client holds an outdated one when the victory
  // comes.
  the<RankController>().query_my_rank_info(RANK_TYPE_MONSTER_TOWER);
  World(session()).enterMap(HeroTowerConst::towerMap);
  step(0.3);
  set({.highest = top});  // the client knows only the former rank, and must ask for the new one
  server(s2c::chall_mt_result{.level = top, .is_succ = true});
  step(untilResult);
  EXPECT_FALSE(widget("DungeonResultView", "missed").visible);
  EXPECT_NE(text("DungeonResultView", "bottom").find("第1名</font>登顶英雄塔"), std::string::npos) << text("DungeonResultView", "bottom");
  // The button would lead to floor top + 1, which doesn't exist.
  EXPECT_FALSE(widget("DungeonResultView", "btnNext").visible);
}
TEST_F(Tower, theRankListShowsTheTimeForTheHighestFloor) {
  set({.highest = 9});
  send<c2s::enter_monster_tower>();
  step(0.3);
  winFight();
  the<ViewManager>().open("HeroTowerView");
  step(0.3);
  // In this ranking value is the floor and value1 the seconds. The server stores at least 1
  // second, so 0 would mean that the time didn't get here.
  const i64 seconds = the<RankController>().getMyRankData(RANK_TYPE_MONSTER_TOWER).value1;
  EXPECT_GT(seconds, 0);
  EXPECT_LT(seconds, HeroTowerConst::mostSeconds);
  EXPECT_EQ(text("HeroTowerView", "myRank.time"), ::text("%s秒", seconds));
  const auto& ranks = the<RankController>().getRankData(RANK_TYPE_MONSTER_TOWER);
  // Higher floors come first, and among equal floors the shorter time: floor 12 in 40 seconds,
  // floor 12 in 50 seconds, then floor 11.
  EXPECT_TRUE(std::ranges::is_sorted(ranks, {}, [](auto& entry) { return std::pair(-entry.value, entry.value1); }));
}
TEST_F(Tower, aBeatenBossOfTheSecretAreaCanBeSwept) {
  set({.highest = 45, .beatenLayer = 1});
  the<ViewManager>().open("HeroMysteryView");
  // The page opens at the deepest open layer: 45 / 20 gives 2. Only layer 1 is beaten, so layer 2
  // offers a fight and not a sweep.
  EXPECT_EQ(text("HeroMysteryView", "btnChallenge"), "挑  战");  // the button for layer 2
  click("HeroMysteryView", "btnRight");
  click("HeroMysteryView", "btnChallenge");
  // Layer 3 needs 3 * 20 = 60 floors. The click is answered with this tip and begins no fight.
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"通关英雄塔60层可挑战"});
  click("HeroMysteryView", "btnLeft");
  click("HeroMysteryView", "btnChallenge");
  step(1);
  ASSERT_EQ(the<MainPlayData>().mapId, HeroTowerConst::secretMap);
  winFight();
  // In the secret area the fight ends for the server only after the time to loot, and only then is
  // the layer stored as beaten.
  step(timeToLoot);
  EXPECT_EQ(TowerProgress(myself()).beatenLayer, 2);
  click("DungeonResultView", "btnExit");
  step(0.3);
  EXPECT_EQ(text("HeroMysteryView", "btnChallenge"), "一键扫荡");
  click("HeroMysteryView", "btnChallenge");
  step(0.5);
  // The fight used one of the day's two entries and the sweep the other.
  EXPECT_EQ(TowerProgress(myself()).entriesLeft(), 0);
}
TEST_F(Tower, aPaymentAllowsOneMoreFight) {
  set({.highest = 45, .beatenLayer = 1});
  const i64 before = TowerProgress(myself()).entriesLeft();
  the<ViewManager>().open("HeroMysteryView");
  click("HeroMysteryView", "btnAdd");
  click("ShaChengZhaoLingView", "btnCharge");
  step(1);
  // The sponsorship raises the entries of a day from 2 to 3. None were used, so the entries left
  // grow by the same one.
  EXPECT_EQ(TowerProgress(myself()).entriesLeft(), before + 1);
}
TEST_F(Tower, sweepsBringAllItemsOnTheBossesPage) {
  constexpr i64 layer = 1;
  // A sweep brings three different items. If twelve were shown, it would miss a certain one with a
  // chance of 9 in 12, and sixty sweeps in a row would do so about 3 times in 100 million. Setting
  // the progress each time gives the entries back.
  for (int day = 0; day < 60; ++day) {  // enough sweeps for each item to come by chance
    set({.highest = 20, .beatenLayer = layer});
    send<c2s::sd_mt_secret_area>(layer);
    step(0.1);
  }
  const auto shown = getDropShowData(HeroTowerConst::X_SA_BOSS_LIST[0]);
  for (i64 item : shown->drop_show_item) EXPECT_GT(myself().owned(item), 0) << item;
}
TEST_F(Tower, deeperBossesLeaveMoreAndSayHowMuch) {
  constexpr i64 essence = HeroTowerConst::essences.front();
  /// How much essence the page promises for the boss of a layer.
  const auto promisedOn = [&](i64 layer) {
    set({.highest = 200, .beatenLayer = 10});
    the<ViewManager>().open("HeroMysteryView");  // at layer 10
    // From layer 10 it takes 10 - layer clicks to the left: nine for layer 1, none for layer 10.
    for (i64 n = layer; n < 10; ++n) click("HeroMysteryView", "btnLeft");
    // The list of the first boss serves for each layer, so the essence must have the same place in
    // the lists of both layers tested.
    const auto drops = getDropShowData(HeroTowerConst::X_SA_BOSS_LIST[0])->drop_show_item;
    const auto place = std::ranges::find(drops, essence) - drops.begin();
    const std::string count = text("HeroMysteryView", ::text("dropList.%s.gloabItem.count", place));
    the<ViewManager>().close("HeroMysteryView");
    return count;
  };
  /// How much essence the result of a sweep shows; nothing if the boss has only dropped other items.
  const auto sweep = [&](i64 layer) {
    set({.highest = 200, .beatenLayer = 10});
    send<c2s::sd_mt_secret_area>(layer);
    step(0.1);
    std::optional<std::string> count;
    // A result has at most three awards. Their widgets don't tell the item type, so the essence is
    // recognised by its icon.
    for (int n = 0; isOpen("DungeonResultView") && n < 3; ++n)
      if (*widget("DungeonResultView", ::text("awards.%s.gloabItem.icon", n)).picture == getItemIcon(essence))
        count = text("DungeonResultView", ::text("awards.%s.gloabItem.count", n));
    the<ViewManager>().close("DungeonResultView");
    return count;
  };
  for (i64 layer : {1, 10}) {
    // dropCount gives the layer's number for an essence: 1 on layer 1 and 10 on layer 10.
    const std::string expected = layer == 1 ? "" : std::to_string(layer);  // a single item is shown without a number
    EXPECT_EQ(promisedOn(layer), expected);
    std::optional<std::string> won;
    while (!won) won = sweep(layer);
    EXPECT_EQ(*won, expected);
  }
}
TEST_F(Tower, itemsWithoutRoomInTheBagAreReportedTogether) {
  std::vector<List> reported;
  the<HeroTowerController>().quick_pick([&](const List& types, const List& nums) { reported = {types, nums}; });
  // The items come out by type, not in the order of arrival: 5 once and 7 twice, which makes {5,
  // 7} and {1, 2}.
  for (i64 item : {7, 5, 7}) server(s2c::pick_item_mail{item});
  // The report waits until a second has passed since the last item: after 0.9 seconds there is
  // none yet, after 1.2 there is.
  step(0.9);
  EXPECT_TRUE(reported.empty());
  step(0.3);
  EXPECT_EQ(reported, (std::vector<List>{{5, 7}, {1, 2}}));
}
