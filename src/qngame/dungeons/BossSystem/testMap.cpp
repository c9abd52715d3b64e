/*
 * Plays the map window: a press on the land or on a row of its list must send the player there,
 * and the list must follow what lives on the map. The fixture logs in, enters the village and
 * opens the window, so each test starts with it open. A press that sends the player off closes the
 * window, and tests that need it again reopen it. Walks and refreshes take time, which the tests
 * grant with step before they look.
 */
#include "core/run/game.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/dungeon.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"

namespace {
/// The player opens the map of the village where new players begin.
struct MapOfTheLand : Playing {
  static constexpr i64 village = 101;
  MapOfTheLand() {
    login(Warrior, 300);
    // The fixed cell matters: the distances that the tests in the village expect are measured from
    // here.
    World(session()).enterMap(village, {45, 48});
    step(1);
    click("HudTopView", "map");
  }
  static MapCell playersCell() { return the<SceneController>().getMainPlayerVo()->getGridPos(); }
  /// Touches the picture of the land at a share of its width and height.
  void touchLand(float x, float y) {
    const Rect land = widget("mapBaseView", "land").getWorldRect();
    // For example, a land 400 wide that begins at x 100 is touched at 380 for a share of 0.7.
    the<Screen>().touchBegan(land.x + x * land.width, land.y + y * land.height);
    the<Screen>().touchEnded(land.x + x * land.width, land.y + y * land.height);
  }
  // Without the leading colons, the inner call would find the fixture's own text, which reads a
  // widget instead of filling in the row number.
  std::string nameInRow(int row) { return text("mapBaseView", ::text("list.%s.name", row)); }
};
}  // namespace

TEST_F(MapOfTheLand, showsWhereThePlayerWalks) {
  const Widget& me = widget("mapBaseView", "me");
  // A copy, while me is a reference and shows the sign's later positions.
  const float before = me.x;
  the<SceneController>().orderTo(village, {playersCell().x - 8, playersCell().y});
  step(0.3);
  EXPECT_LT(*me.x, before);
  EXPECT_GT(*me.x, before - 10) << "the sign jumps";
  step(5);
  EXPECT_LT(*me.x, before - 30);
}
TEST_F(MapOfTheLand, leadsToThePlaceThatThePlayerTouches) {
  const MapCell before = playersCell();
  touchLand(0.7f, 0.8f);
  EXPECT_FALSE(isOpen("mapBaseView"));
  step(15);
  EXPECT_GT(playersCell().x, before.x + 5);
  EXPECT_GT(playersCell().y, before.y + 5);
  // A touch on bare land ends in idleness at the goal, not in a hunt as with a monster's row.
  EXPECT_EQ(ask(Ask::getAIState{}), AI_STATA_NONE);
}
TEST_F(MapOfTheLand, leadsToNpcsAndFights) {
  ASSERT_EQ(nameInRow(3), "村长");
  click("mapBaseView", "list.3");
  step(5);
  EXPECT_TRUE(isOpen("NpcDefaultView")) << "the NPC doesn't speak";
  the<ViewManager>().close("NpcDefaultView");

  click("HudTopView", "map");
  ASSERT_EQ(nameInRow(0), "草蛇[5]");
  click("mapBaseView", "list.0");
  EXPECT_FALSE(isOpen("mapBaseView"));
  step(15);
  EXPECT_TRUE(isHunt(ask(Ask::getAIState{})));
}
/// In a dungeon, monsters come to the player instead of standing where the tables say.
TEST_F(MapOfTheLand, leadsToMonstersThatCameToThePlayer) {
  constexpr i64 dungeon = 401;
  World(session()).enterMap(dungeon);
  step(2);
  const MapCell before = playersCell();
  ASSERT_TRUE(nameInRow(1).starts_with("林间树妖"));
  click("mapBaseView", "list.1");
  step(3);
  constexpr i64 inSight = 10;
  // A walk to a place from the tables could lead farther off than this.
  EXPECT_LE(cellsBetween(playersCell(), before), inSight);
  click("HudTopView", "map");
  // The window is already open when the monsters fall, so its list must empty itself without being
  // reopened.
  World(session()).beatFoes(deadly);
  step(1.5);
  EXPECT_TRUE(widget("mapBaseView", "list").children.empty()) << "the fallen are still listed";
}
TEST_F(MapOfTheLand, leadsBackToAFightThatIsOutOfSight) {
  constexpr i64 hall = 712;
  World(session()).enterMap(hall);
  step(2);
  const MapCell fight = playersCell();
  touchLand(0.9f, 0.1f);
  step(15);
  // More than the 15 cells allowed below; otherwise the last check could pass without any walk
  // back.
  ASSERT_GT(cellsBetween(playersCell(), fight), 20);
  click("HudTopView", "map");
  click("mapBaseView", "list.0");
  step(15);
  constexpr i64 inSight = 15;  // the player fights from where the first monster comes into sight
  EXPECT_LE(cellsBetween(playersCell(), fight), inSight);
}
/// On a land for fights of the player's own, the table lists the foes of all these fights.
TEST_F(MapOfTheLand, leadsToTheFoeOfThePresentFight) {
  constexpr i64 tower = 436, guard = 4360502, caveOfFeast = 708, leaderOfWave = 7080005;
  for (auto [land, boss] : {std::pair{tower, guard}, {caveOfFeast, leaderOfWave}}) {
    ASSERT_TRUE(enterDungeon(session(), {.map = land, .foes = {{.monster = boss, .odds = fairOdds}}}));
    step(2);
    const MapCell fight = playersCell();
    the<ViewManager>().open("mapBaseView");
    // Only one foe was sent in, so a second row could only come from another fight in the table.
    ASSERT_EQ(widget("mapBaseView", "list").children.size(), 1u) << land;
    click("mapBaseView", "list.0");
    step(3);
    EXPECT_LE(cellsBetween(playersCell(), fight), 10) << land;
    World(session()).leave();
    step(1);
  }
}
TEST_F(MapOfTheLand, listsStonesBehindTheTownspeople) {
  goToTown();
  click("HudTopView", "map");
  step(0.2);
  EXPECT_EQ(text("mapBaseView", "list.0.state"), "前往对话");
  widget("mapBaseView", "list").scrollTo(std::numeric_limits<float>::max());
  step(0.2);
  // Row 0 belongs to a townsman, so this holds only when the children are just the rows near the
  // visible end.
  for (auto& row : widget("mapBaseView", "list").children) EXPECT_EQ(row->child("state").text, "前往该地图");
}
TEST_F(MapOfTheLand, countsBossesThatAreBack) {
  constexpr i64 temple = 104;  // ten bosses of the same name live here
  World(session()).enterMap(temple, {40, 40});
  step(1);
  EXPECT_EQ(text("mapBaseView", "list.0.state"), "已刷新 10/10");
  // Far longer than the 1.5 seconds that follow, so the boss can't revive before the count is
  // read.
  constexpr i64 oneOfThem = 1040203, seconds = 100;
  keepBossAway(session(), oneOfThem, seconds);
  step(1.5);
  EXPECT_EQ(text("mapBaseView", "list.0.state"), "已刷新 9/10");
}
