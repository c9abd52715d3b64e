/*
 * Tests of the page that shows another player, reached by a touch in a ranking or by the player's
 * id. The fixture logs in a warrior of level 300 and goes to town, so each test can start with a
 * lookup. Some tests change the server's calendar or send an answer of their own to bring about
 * the state they need.
 */
#include "localserver/rivals.h"
#include "playing.h"
#include "qngame/contests/Rank/RankController.h"
#include "qngame/growth/Hero/OtherPlayer.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/CalSuit.h"
#include "seen.h"

namespace {
constexpr std::string_view page = "otherHeroBaseView";
struct OtherPlayers : Playing {
  OtherPlayers() {
    login(Warrior, 300);
    goToTown();
  }
  static const std::vector<RankEntry>& ranks() { return the<RankController>().getRankData(RANK_TYPE_HEAVEN_PASS); }
};
}  // namespace

TEST_F(OtherPlayers, areShownByATouchInARanking) {
  the<ViewManager>().open("YCTGRankView");
  step(0.3);
  click("YCTGRankView", "s_leftBtnList.0");
  step(0.3);
  ASSERT_TRUE(isOpen(page));
  EXPECT_EQ(text(page, "playName"), ranks().at(0).name.toText());
  for (const char* side : {"left", "right"})
    for (int place = 0; place < 5; ++place)
      EXPECT_GT(widget(page, ::text("%s.%s.icon.icon", side, place)).getIntParam("item_type"), 0) << side << place;

  click(page, "left.0");
  // The suit in the tip must be counted over the other player's pieces, so those are handed to
  // getBaseSuit together with the touched type.
  const auto& theirs = the<RoleController>().getTheNeedViewEquipData(ranks().at(0).playerId, PACKAGE_TYPE_EQUIP_NORMAL);
  const i64 touched = widget(page, "left.0.icon.icon").getIntParam("item_type");
  EXPECT_EQ(text("ItemTipView", "suits.blocks.0.suitDesc"), getBaseSuit(touched, &theirs).text) << "counts the player's own pieces";
  the<ViewManager>().close("ItemTipView");

  // The page must still lead on to its other windows after the connection was lost and made again.
  line().cut();
  step(6);  // until the client is connected again
  click(page, "btnZodiac");
  EXPECT_TRUE(isOpen("ShengXiao"));
  the<ViewManager>().close("ShengXiao");
  click(page, "btnFabao");
  EXPECT_TRUE(isOpen("FabaoView"));
}
TEST_F(OtherPlayers, whomTheServerDoesNotKnowHaveAnEmptyPage) {
  constexpr i64 nobody = 77;
  lookAtPlayer(nobody);
  step(1.5);
  EXPECT_TRUE(widget(page, "none").visible);
  EXPECT_FALSE(widget(page, "known").visible);
  the<ViewManager>().close(page);

  lookAtPlayer(the<MainPlayData>().playerId);
  EXPECT_FALSE(isOpen(page)) << "players see themselves on their own pages";
}
/// In arenas, the same players have other ids.
TEST_F(OtherPlayers, areTheSameInArenas) {
  const auto best = rivalAt(1);
  const auto lookAt = [this](i64 id) {
    lookAtPlayer(id);
    step(0.3);
    return linesOf(page);
  };
  const auto seen = lookAt(best.id);
  EXPECT_EQ(text(page, "playName"), best.name);
  // In arenas a rival's id is arenaIds plus their order. All lines of the page must equal those
  // found under the usual id.
  EXPECT_EQ(lookAt(arenaIds + best.order), seen);
}
TEST_F(OtherPlayers, riseAtMidnightWhileTheirPageIsOpen) {
  lookAtPlayer(rivalAt(1).id);
  step(0.3);
  const std::string before = text(page, "level");
  auto& calendar = getServer().calendar;
  // The day and the clock move on together, and the calendar is then sent as at midnight. The open
  // page must refresh without another lookup.
  ++calendar.openDay;
  calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.3);
  EXPECT_NE(text(page, "level"), before);
}
/// A mage's empty places must show a mage's pieces, also to a warrior.
TEST_F(OtherPlayers, emptyZodiacPlacesAreForTheirJob) {
  constexpr i64 id = 2002, first = 8012010;
  server(s2c::other_role_info{id, "甲", Mage, Male, 30000, 1000, {PACKAGE_TYPE_SXZB}, {1}, {first}});
  lookAtPlayer(id);
  server(s2c::other_role_info{id, "甲", Mage, Male, 30000, 1000, {PACKAGE_TYPE_SXZB}, {1}, {first}});
  click(page, "btnZodiac");
  // The signs count from 0, so this is the second place. It is empty, as the answer fills place 1
  // alone.
  click("ShengXiao", "signs.1");
  EXPECT_NE(text("ItemTipView", "facts").find(JOB_NAME(Mage)), std::string::npos) << text("ItemTipView", "facts");
}
TEST_F(OtherPlayers, wearSomethingFromTheFirstDayOn) {
  // The first day is the edge case, as rivals change with the days.
  getServer().calendar.openDay = 1;
  getServer().sendCalendar();
  constexpr i64 position = 1;
  for (i64 order = 1; order <= rivals; ++order) {
    the<RoleController>().queryRole(rivalAt(order).id);
    step(0.1);
    EXPECT_TRUE(the<RoleController>().getTheNeedViewEquipData(rivalAt(order).id, PACKAGE_TYPE_EQUIP_NORMAL).contains(position)) << order;
  }
}
