/*
 * Tests enhancement from the client's side: server messages and clicks go in, and shown texts,
 * effects and sent requests are checked. The Enhancement cases run once for the role and once for
 * the hero, with Side supplying what differs. ForgingCore checks when flags are judged, using
 * OtherRules to count the questions and set the answers. ForgedByTheServer plays against the local
 * server's own rules instead of handmade messages.
 */
#include <gtest/gtest.h>
#include "give.h"
#include "localserver/testclient.h"
#include "qngame/ForgingSystem/ForgingSystemController.h"
#include "qngame/ForgingSystem/OtherRules.h"
#include "qngame/shared/item/Cost.h"
#include "seen.h"

// What differs between role and hero: the view, the worn package, how levels arrive and which
// request is sent. The last function reduces the sent requests to their part numbers.
struct Side {
  const char* view;
  PackageType package;
  void (*levels)(TestClient&, List, i64);
  List (*asked)(TestClient&);
};
static const Side sides[] = {
    {"EnhancedView", PACKAGE_TYPE_EQUIP_NORMAL,
     [](TestClient& c, List l, i64 s) {
       c.server(s2c::addition_info{l, s});
     },
     [](TestClient& c) {
       List parts;
       for (auto& m : c.sent<c2s::addition_equip_level>()) parts.push_back(m.part);
       return parts;
     }},
    {"HeroEnhancedView", PACKAGE_TYPE_HERO_ZSZB,
     [](TestClient& c, List l, i64 s) {
       c.server(s2c::hero_addition_info{l, s});
     },
     [](TestClient& c) {
       List parts;
       for (auto& m : c.sent<c2s::hero_addition_equip_level>()) parts.push_back(m.part);
       return parts;
     }},
};

struct Enhancement : testing::TestWithParam<Side>, TestClient {
  const Side& side = GetParam();
  const std::string view = side.view;
  ForgingSystemController& forging = the<ForgingSystemController>();
  // The grid within a worn package is the part number, so an item at grid p is worn as part p.
  void wear(std::initializer_list<i64> parts) {
    for (i64 p : parts) give(*this, {.item_type = 1011010 + p, .grid = p, .package_type = side.package});
  }
  // Uses grid 1 each time, so a second call replaces the pile: stones(100) followed by stones(1)
  // leaves one stone.
  void stones(i64 n) { give(*this, {.item_type = enhancementStone, .item_num = n, .grid = 1}); }
  std::vector<std::string> tips() { return tipsSeen(*this); }
  // Every case of this fixture also fails if the client has recorded an error by its end.
  ~Enhancement() override { EXPECT_EQ(errors(), std::vector<std::string>()); }
};
INSTANTIATE_TEST_SUITE_P(Both, Enhancement, testing::ValuesIn(sides), [](auto& i) { return std::string(i.param.view); });

TEST_P(Enhancement, lowestPartFirstAndWhyNone) {
  EXPECT_EQ(forging.getMinCanEnhancedPart(side.package).refusal, Can("请先穿戴装备"));
  stones(100);
  wear({2, 3, 4});
  // Part 1 is lowest at 0 but not worn, so it is passed over. Parts 3 and 4 tie at level 3, and
  // the first of them is expected.
  side.levels(*this, {0, 5, 3, 3}, 0);
  EXPECT_EQ(forging.getMinCanEnhancedPart(side.package).part, 3);
  stones(1);
  // One stone is too few for part 2 at level 5, and the refusal names the missing item instead of
  // giving a text.
  EXPECT_EQ(forging.checkPartIsCanEnhanced(2, side.package), Can(enhancementStone));
  stones(100);
  // 200 is the highest level, so the refusal is about the level although there are stones enough.
  side.levels(*this, {0, 200, 200, 200}, 0);
  EXPECT_EQ(forging.checkPartIsCanEnhanced(2, side.package), Can("已满级"));
}
TEST_P(Enhancement, oneRequestUntilTheAnswerOrHalfASecond) {
  stones(100);
  wear({1, 2});
  the<ViewManager>().open(view);
  // The second click falls within the lock that the first one set, so a single request goes out.
  for (int i = 0; i < 2; ++i) click(view, "btnEnhanced");
  EXPECT_EQ(side.asked(*this), List{1});
  // Outlasts the half second lock, so the next click sends without any answer from the server.
  step(0.6);
  click(view, "btnEnhanced");
  // The result releases the lock at once, so the click after it needs no waiting.
  server(s2c::item_addtion_result{0});
  click(view, "btnEnhanced");
  // The first request was already taken by the check above; these two are the one after the wait
  // and the one after the result.
  EXPECT_EQ(side.asked(*this), (List{1, 1}));
  side.levels(*this, {1}, 0);
  EXPECT_EQ(text(view, "partList.0.level"), "+1");
  // Part 1 is now at 1 and part 2 still at 0, so the selection moves on to part 2, which is row 1.
  EXPECT_TRUE(widget(view, "partList.1.select").visible);
  EXPECT_EQ(effects(view, "partList.0"), List());  // the first message raises none
  side.levels(*this, {2}, 0);
  EXPECT_EQ(effects(view, "partList.0"), List{79488});
}
TEST_P(Enhancement, refusalsAreShownAndNothingIsSent) {
  the<ViewManager>().open(view);
  click(view, "btnEnhanced");
  click(view, "btnAutoEnhanced");
  // Level 5 on all parts is just enough for the button that enhances everything, so the next
  // refusal is about the missing equipment.
  side.levels(*this, List(10, 5), 0);
  click(view, "btnAutoEnhanced");
  wear({1});
  click(view, "btnEnhanced");
  // One tip per refused click, in order: nothing worn, a part below level 5, nothing worn, no
  // stones.
  EXPECT_EQ(tips(), (std::vector<std::string>{"请先穿戴装备", "全身装备强化+5开启", "请先穿戴装备", "强化石不足"}));
  stones(9);
  click(view, "btnAutoEnhanced");
  // This is the sole request of the whole test, which also proves that the refused clicks sent
  // nothing. Part 0 means everything worn.
  EXPECT_EQ(side.asked(*this), List{0});
}
TEST_P(Enhancement, columnsAtTheEnds) {
  the<ViewManager>().open(view);
  EXPECT_EQ(text(view, "title1"), "强化+0");
  // At level 0 the attribute names come from level 1 and the values are shown as zero.
  EXPECT_EQ(text(view, "attribute1"), "<font color='#b4b08f'>物理攻击：</font><font color='#dad9ca'>0-0</font><br/>");
  EXPECT_EQ(text(view, "successRate"), "<font align = center>成功率：<font color = #3ee418>100%</font></font>");
  side.levels(*this, List(10, 40), 0);
  EXPECT_EQ(text(view, "attribute1"),
            "<font color='#b4b08f'>物理攻击：</font><font color='#dad9ca'>322-643</font><br/>");  // band 2 and 19 steps
  // The rate belongs to the next attempt, to level 41 and so in band 3, while the attributes above
  // are still those of level 40 in band 2.
  EXPECT_EQ(text(view, "successRate"), "<font align = center>成功率：<font color = #3ee418>91%</font></font>");
  // At the top there is no next level: the right column says so, and the cost line falls back to
  // the stones owned.
  side.levels(*this, List(10, 200), 20);
  EXPECT_EQ(text(view, "title2"), "已满级");
  EXPECT_EQ(text(view, "condition"), "<font align = center>强化石：0</font>");
}
TEST_P(Enhancement, suit) {
  the<ViewManager>().open(view);
  click(view, "btnEnhancedSuit");
  EXPECT_EQ(text("EnhancedSuitView", "level1"), "Lv.0");
  List levels(10, 10);
  // A single part below the required level 10 keeps the suit from rising, and the count shows 9 of
  // 10.
  levels[9] = 9;
  side.levels(*this, levels, 0);
  EXPECT_NE(text("EnhancedSuitView", "condition").find("#ff0505>（9/10）"), std::string::npos);
  EXPECT_FALSE(widget("EnhancedSuitView", "btnUpLevel").enabled);
  side.levels(*this, List(10, 10), 0);
  click("EnhancedSuitView", "btnUpLevel");
  // Weighs the hero's request as 10, so one number shows both how many were sent and which kind: 1
  // for the role, 10 for the hero, 11 if both went out.
  EXPECT_EQ(sent<c2s::up_addition_suit>().size() + 10 * sent<c2s::hero_up_addition_suit>().size(),
            side.package == PACKAGE_TYPE_EQUIP_NORMAL ? 1 : 10);
  side.levels(*this, List(10, 200), 20);
  EXPECT_EQ(text("EnhancedSuitView", "labUp"), "已满级");
}

struct ForgingCore : testing::Test, TestClient {};
TEST_F(ForgingCore, aBurstJudgesPropsOnce) {
  auto& rules = the<OtherRules>();
  // The events are 0.1 seconds apart, less than the 0.2 second wait, so each one restarts it and
  // nothing is judged during the burst.
  for (int i = 0; i < 10; ++i) dispatch(Event::UpdateItemEnd{PACKAGE_TYPE_NORMAL}), step(0.1);
  EXPECT_EQ(rules.asked[1024], 0);
  // 0.1 seconds have passed since the last event, so this step completes the wait.
  step(0.2);
  EXPECT_EQ(rules.asked[1024], 1);
  dispatch(Event::UpdateItemEnd{PACKAGE_TYPE_NORMAL});
  // Leaving the scene cancels the judging that was just requested, so the count stays at 1.
  the<ForgingSystemController>().leaveScene();
  step(1);
  EXPECT_EQ(rules.asked[1024], 1);
}
TEST_F(ForgingCore, eachChangeJudgesItsFlags) {
  auto& rules = the<OtherRules>();
  // Makes OtherRules say yes to everything, so a flag that stays down was not judged.
  rules.answers = ~0u;
  // This attribute has no row in the trigger table, so no question may be asked.
  dispatch(Event::PlayerDataUpdate{ROLEATTRIB_VIP_LEVEL});
  EXPECT_TRUE(rules.asked.empty());
  // Money has a row for the hero's infusion alone, so the role's flag has to stay down.
  dispatch(Event::PlayerDataUpdate{ROLEATTRIB_MONEY});
  EXPECT_TRUE(the<ForgingSystemController>().checkHeroSpiritInjectRed());
  EXPECT_FALSE(the<ForgingSystemController>().checkSpiritInjectRed());
  the<ForgingSystemController>().leaveScene();
  EXPECT_FALSE(the<ForgingSystemController>().checkHeroSpiritInjectRed());
}
TEST_F(ForgingCore, zodiacLevelsMissingFromTheMessageAreZero) {
  // Two positions but one level: position 3 gets 7, and position 4 is left with 0.
  server(s2c::user_sx_addition_info{5, {3, 4}, {7}});
  EXPECT_EQ(the<ForgingSystemController>().getSxqhLevelByPos(5, 3), 7);
  EXPECT_EQ(the<ForgingSystemController>().getSxqhLevelByPos(5, 4), 0);
}

struct ForgedByTheServer : testing::Test, TestClient {};
TEST_F(ForgedByTheServer, aPressCostsStonesAndTenLevelsRaiseTheSuit) {
  login(Warrior, 300);
  auto& forging = the<ForgingSystemController>();
  const i64 before = Cost::item(enhancementStone, 1).have;
  the<ViewManager>().open("EnhancedView");
  click("EnhancedView", "btnEnhanced");
  step(0.1);
  // The first band succeeds at 100%, so the result is certain in spite of the dice.
  EXPECT_EQ(forging.getPartLevels(), (List{1, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
  EXPECT_EQ(before - Cost::item(enhancementStone, 1).have, forging.getEnhancedPartConfig(1)->req_num);
  // Each round raises all ten parts by one. Part 1 already had a level from the click, so after
  // round ten it stands at 11 and the others at 10. The suit requests before that are turned down.
  for (i64 level = 1; level <= 10; ++level) {
    send<c2s::addition_equip_level>(0);
    send<c2s::up_addition_suit>();
    step(0.1);
    // Compares a level with a truth value: 0 is expected up to round nine, and 1 at round ten.
    EXPECT_EQ(forging.getEnhancedSuitLevel(PACKAGE_TYPE_EQUIP_NORMAL), level == 10) << level;
  }
}
