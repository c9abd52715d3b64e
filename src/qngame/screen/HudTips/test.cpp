#include "localserver/rumors.h"
#include "playing.h"
#include "qngame/screen/HudTips/Rumor.h"
#include "qngame/screen/HudTips/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/tips/TipController.h"

struct Rumors : Playing {};
constexpr i64 victoryOverABoss = 100001, guildsAlone = 90001, noRow = 7;  // ids in RumorConfig

TEST_F(Rumors, haveColoursAndTakeTheirValuesInOrder) {
  const std::vector<Written> values{"<b>甲", "1", "77", "屠龙刀", "5"};
  // The parts in braces are {text|colour|link...}. Links aren't shown, but use up values, too.
  EXPECT_EQ(rumorText("快看！{%s|8|1|1051|%s|%s|}获得{|%s|6|3|1051|%s|%s}，{去寻宝|1|2|29}", values),
            "快看！<font color='#b19f84'><lt>b>甲</font>获得<font color='#dc3dff'>屠龙刀</font>，<font color='#00ff00'>去寻宝</font>");
  EXPECT_EQ(rumorText("{坏了|", {}), "");
}
TEST_F(Rumors, showInThePlaceOfTheirKind) {
  login(Warrior, 1);  // newcomers get no other texts in this place
  server(s2c::rumor{victoryOverABoss, {"甲", "1", "77", "魔龙", ""}});
  EXPECT_TRUE(the<ViewManager>().isOpened("HudTextTips"));
  EXPECT_FALSE(the<ViewManager>().isOpened("HudRunTips"));
  server(s2c::rumor{RUMOR_TURN, {"甲", "1", "77", "3", ""}});
  EXPECT_NE(text("HudRunTips", "runNotice.runText").find("甲"), std::string::npos);
  for (const i64 notShown : {guildsAlone, noRow}) server(s2c::rumor{notShown, {}});  // such a rumour causes no error
}
/// A great find whose text has no row, or a row only for the chat, would be announced to nobody.
TEST_F(Rumors, thatNobodyCanReadAreAnError) {
  login();
  for (const i64 row : {noRow, guildsAlone, i64(100000)}) EXPECT_THROW(spread(session(), PlayerRumor(row), ""), Error) << row;
  for (const auto row : {RUMOR_TURN, RUMOR_GREAT_FIND, RUMOR_HERO_TURN}) spread(session(), row, "3");
}
TEST_F(Rumors, areNeverCutOffAtTheEdge) {
  login(Warrior, 1);
  /// Checks that each text in sight is whole, and returns how many there are.
  const auto countWhole = [] {
    size_t shown = 0;
    for (auto& place : the<ViewManager>().getOpenedUI("HudTextTips")->root().children)
      for (auto& notice : place->children)
        if (place->visible && notice->visible && notice->opacity > 0) {
          EXPECT_GT(place->y + notice->y, -0.5);
          ++shown;
        }
    return shown;
  };
  for (const double untilNextText : {5., 1., 9.5}) {  // a text stays for ten seconds
    server(s2c::rumor{victoryOverABoss, {"甲", "1", "77", "魔龙", ""}});
    step(untilNextText);
    EXPECT_GE(countWhole(), 1u);
    server(s2c::rumor{victoryOverABoss, {"乙", "1", "77", "魔龙", ""}});
    step(0.1);
    EXPECT_EQ(countWhole(), 2u) << untilNextText;
    step(4);  // the next text moves the first one away
    EXPECT_EQ(countWhole(), 1u) << untilNextText;
    step(10);  // until the second text is gone, too
  }
}
TEST_F(Rumors, combatPowerIsShownDuringAutoBattle) {
  login(Taoist, 300);  // the skill bar has a second line, which leaves the least room
  step(1);
  click("HudSkillView", "btnAuto");
  step(0.5);
  ASSERT_TRUE(widget("HudSkillView", "guaJi").isShown());
  the<TipController>().playerFightChange(1200, 100);
  step(1);
  EXPECT_TRUE(widget("HudFightChangeTips", "fight_panel").isShown());
  EXPECT_EQ(text("HudFightChangeTips", "fight_value"), "+1100");
  the<TipController>().playerFightChange(70, 50);  // in between, a piece of equipment was taken off
  step(0.5);
  EXPECT_EQ(text("HudFightChangeTips", "fight_value"), "+20");
}
TEST_F(Rumors, gainsThatComeTogetherAreListedTogether) {
  login(Warrior, 1);
  goToTown();
  step(1);
  const auto gain = [this](Attr which) {
    const double now = the<MainPlayData>().attributes[which];
    server(s2c::role_attributes{false, {i64(which)}, {i64(now) + 100}});
  };
  gain(Attr::max_hp);
  gain(Attr::max_sp);
  gain(Attr::max_mp);  // isn't listed
  step(0.3);
  const auto says = [this](std::string_view line, std::string_view name) {
    return text("HudAttrChangeTips", line).find(name) != std::string::npos;
  };
  EXPECT_TRUE(says("lines.0.addValue", "生命上限") && says("lines.1.addValue", "内力上限"));
  step(1);
  gain(Attr::max_sp);
  EXPECT_TRUE(says("lines.0.addValue", "内力上限"));
}
TEST_F(Rumors, attributesThatALoginBringsAreNoGain) {
  login(Warrior, 300);
  step(1);
  EXPECT_FALSE(isOpen("HudAttrChangeTips"));
}
