/*
 * Plays the crafting pages as a user would and checks what they show, what the client sends and
 * how the character's power changes. EnhancementPage runs each of its tests for the player and for
 * the hero, and the tests write the server's messages by hand with server() and give(). Forged
 * logs in to a session whose own code answers, so levels, stones and luck really change there.
 * Reading sent messages also clears them, so a second read counts only what came in between. Pages
 * and answers need time, which step() lets pass before a result is checked.
 */
#include "core/ui/reddot.h"
#include "give.h"
#include "heldline.h"
#include "localserver/belongings.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/ForgingSystem/Blessing.h"
#include "qngame/growth/ForgingSystem/Enhancement.h"
#include "qngame/growth/ForgingSystem/ForgingSystemController.h"
#include "qngame/growth/ForgingSystem/Fusion.h"
#include "qngame/growth/ForgingSystem/Infusion.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/Attempts.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/Cost.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"
#include "seen.h"
#include "veteran.h"

constexpr i64 allPlaces = 0;  // instead of a place in addition_equip_level
/// What differs between the pages of the player and the hero.
struct Side {
  // Also the key by which now() finds the craft's kind, so it has to equal the view of one entry
  // in Enhancement::kinds.
  const char* view;
  PackageType package;
  void (*sendLevels)(TestClient&, List places, i64 suit);  // as the server does
  List (*takeAskedPlaces)(TestClient&);                    // the places that the client has asked to enhance since the last call
};
// The two sides use different message types, which can't be picked at run time, so each entry
// wraps its own in lambdas. They must not capture anything, or they would no longer convert to
// function pointers.
static const Side sides[] = {
    {"EnhancedView", PACKAGE_TYPE_EQUIP_NORMAL, [](TestClient& c, List l, i64 s) { c.server(s2c::addition_info{l, s}); },
     [](TestClient& c) {
       // Keeps the order in which the requests were sent. A request for all places at once shows
       // up as a single 0.
       List parts;
       for (auto& m : c.sent<c2s::addition_equip_level>()) parts.push_back(m.part);
       return parts;
     }},
    {"HeroEnhancedView", PACKAGE_TYPE_HERO_ZSZB, [](TestClient& c, List l, i64 s) { c.server(s2c::hero_addition_info{l, s}); },
     [](TestClient& c) {
       List parts;
       for (auto& m : c.sent<c2s::hero_addition_equip_level>()) parts.push_back(m.part);
       return parts;
     }},
};

// Levels, answers and used-up stones have to be sent by the test itself, since a click changes
// nothing but what the client sends. A list shorter than ten leaves the remaining places at level
// 0.
struct EnhancementPage : testing::TestWithParam<Side>, TestClient {
  const Side& side = GetParam();
  const std::string view = side.view;
  // Calculated anew from what the client knows at that moment, so call it again after each change
  // instead of keeping the result. The search isn't checked: a view without a kind would
  // dereference the end.
  Enhancement now() {
    const auto& kind = *std::ranges::find(Enhancement::kinds, side.view, &GrowthKind::view);
    return Enhancement({myself(), kind.hero}, kind);
  }
  void sendLevels(const List& places, i64 suit = 0) { side.sendLevels(*this, places, suit); }
  // Sent together with places at level 200, so that neither the places nor the suit have anything
  // left to raise.
  static constexpr i64 highestSuit = 20;
  void wear(std::initializer_list<i64> parts) {
    for (i64 p : parts)  // the pages go by the place of a piece, so any type will do
      give(*this, {.item_type = 1011010 + p, .grid = p, .package_type = side.package});
  }
  // Writes to the same grid each time, so a later call replaces the number rather than adding to
  // it. The tests count on this when they go down from 100 stones to 0.
  void setStones(i64 n) { give(*this, {.item_type = enhancementStone, .item_num = n, .grid = 1}); }
  std::vector<std::string> tips() { return tipsSeen(*this); }
  // Runs after each test of this fixture, so an error that was logged along the way fails the test
  // even if its own checks pass.
  ~EnhancementPage() override { EXPECT_EQ(errors(), std::vector<std::string>()); }
};
// Names each run after its view, so that a failure tells whether the player's or the hero's page
// broke.
INSTANTIATE_TEST_SUITE_P(Both, EnhancementPage, testing::ValuesIn(sides), [](auto& i) { return std::string(i.param.view); });

TEST_P(EnhancementPage, lowestPartComesFirst) {
  EXPECT_EQ(now().bestToRaise().can(), Can("请先穿戴装备"));
  setStones(100);
  wear({2, 3, 4});
  // Place 1 has the lowest level, 0, but nothing is worn there, so it is passed over. Places 3 and
  // 4 tie at 3, and the first of them wins.
  sendLevels({0, 5, 3, 3});
  EXPECT_EQ(now().bestToRaise().place, 3);
}
TEST_P(EnhancementPage, partsNeedStonesUntilTheirTopLevel) {
  constexpr i64 top = 200;
  const auto partInPlace2 = [this] { return now().steps[1]; };
  wear({2, 3, 4});
  setStones(1);
  // Place 2 is at level 5, where a single stone doesn't pay for an attempt.
  sendLevels({0, 5, 3, 3});
  EXPECT_EQ(partInPlace2().can(), Can(enhancementStone));
  setStones(100);
  sendLevels({0, top, top, top});
  EXPECT_EQ(partInPlace2().can(), Can("已满级"));
  setStones(0);
  // Place 2 is at its top, while 3 and 4 are one and two levels below. The answer has to be the
  // lack of stones: "已满级" would mean that the finished place 2 had been picked.
  sendLevels({0, top, top - 1, top - 2});
  EXPECT_EQ(now().bestToRaise().can(), Can(enhancementStone)) << "a part below its top should come first";
}
TEST_P(EnhancementPage, buttonWaitsForTheAnswer) {
  setStones(100);
  wear({1, 2});
  the<ViewManager>().open(view);
  click(view, "btnEnhanced");
  EXPECT_FALSE(widget(view, "btnEnhanced").isUsable());
  EXPECT_EQ(side.takeAskedPlaces(*this), List{1});

  // A failure leaves the levels as they are. Both worn places are still at 0, so the second press
  // asks for place 1 again.
  constexpr i64 failed = 0;
  server(s2c::item_addtion_result{failed});
  server(s2c::module_info{MODULE_TYPE_YSBK_POS, false, {}, {}});  // the client asks for this after each press, to learn when it is answered
  click(view, "btnEnhanced");
  EXPECT_EQ(side.takeAskedPlaces(*this), List{1}) << "after the answer, the button works again";
}
TEST_P(EnhancementPage, aRaisedPieceStaysInSightBeforeTheNextOneIsChosen) {
  setStones(100);
  wear({1, 2});
  the<ViewManager>().open(view);
  click(view, "btnEnhanced");
  // Place 1 is now at 1 and place 2 at 0, so place 2 is next. Both texts are read before any time
  // passes, while the raised piece must still be the one on display; within 0.6 seconds the choice
  // moves on.
  sendLevels({1});
  EXPECT_EQ(text(view, "partList.0.level"), "+1");
  EXPECT_EQ(text(view, "enhancedPart.level"), "+1");
  step(0.6);
  EXPECT_TRUE(widget(view, "partList.1.select").visible);
}
TEST_P(EnhancementPage, aRaisedPieceLightsUp) {
  constexpr i64 lightOfSuccess = 79488;
  setStones(100);
  wear({1, 2});
  the<ViewManager>().open(view);
  // Goes from nothing to level 1, which looks like a rise but isn't one. Only the change from 1 to
  // 2 further down may light the piece.
  sendLevels({1});
  step(0.6);
  EXPECT_EQ(effects(view, "partList.0"), List()) << "the first levels that the client receives are old ones";
  sendLevels({2});
  EXPECT_EQ(effects(view, "partList.0"), List{lightOfSuccess});
}
TEST_P(EnhancementPage, leastEnhancedPartIsInSightUntilThePlayerScrolls) {
  const auto offset = [this] { return float(widget(view, "partList").scrolling->offset); };
  setStones(100);
  wear({1, 2, 3, 4, 5, 6, 7, 8, 9, 10});
  // Only the tenth place is behind, and it lies outside the visible part of the list, so the page
  // has to scroll to reach it.
  sendLevels({9, 9, 9, 9, 9, 9, 9, 9, 9, 8});
  the<ViewManager>().open(view);
  step(0.1);
  EXPECT_GT(offset(), 0);
  // Stands for the player's own scrolling. From here on the page must leave the list alone,
  // although the tenth place is still the lowest.
  widget(view, "partList").scrollTo(0);
  setStones(99);  // any change makes the page show its parts again
  step(0.1);
  EXPECT_EQ(offset(), 0);
}
TEST_P(EnhancementPage, chosenPlaceStaysWithoutStones) {
  setStones(2);
  wear({1, 2});
  the<ViewManager>().open(view);
  click(view, "partList.1");
  click(view, "btnEnhanced");
  setStones(1);  // an attempt takes two
  // Place 2 has risen to 1 and place 1 is lower with 0, so the choice would normally move there.
  // One stone pays for no attempt, so it stays with the place that the player has clicked. Indexes
  // in partList start at 0: partList.1 is place 2.
  sendLevels({0, 1});
  EXPECT_TRUE(widget(view, "partList.1.select").visible);
}
TEST_P(EnhancementPage, refusalsAreShownAndNothingIsSent) {
  the<ViewManager>().open(view);
  // Expects one tip for each click, so a button that was refused twice, or for two reasons at
  // once, fails the comparison.
  const auto refusal = [this](const char* button) {
    click(view, button);
    return tips();
  };
  EXPECT_EQ(refusal("btnEnhanced"), std::vector<std::string>{"请先穿戴装备"});
  EXPECT_EQ(refusal("btnAutoEnhanced"), std::vector<std::string>{"全身装备强化+5开启"});
  // Opens the button for all places, so that its next refusal is about worn pieces. This shows the
  // order of its conditions: first level 5 everywhere, then something worn.
  sendLevels(List(10, 5));
  EXPECT_EQ(refusal("btnAutoEnhanced"), std::vector<std::string>{"请先穿戴装备"});
  wear({1});
  step(0.1);
  EXPECT_EQ(refusal("btnEnhanced"), std::vector<std::string>{"强化石不足"});
  setStones(9);
  click(view, "btnAutoEnhanced");
  EXPECT_EQ(side.takeAskedPlaces(*this), List{allPlaces});
}
TEST_P(EnhancementPage, showsTheAttributesAndTheChanceOfTheLevel) {
  constexpr size_t places = 10;
  the<ViewManager>().open(view);
  EXPECT_EQ(text(view, "title1"), "强化+0");
  EXPECT_EQ(text(view, "attribute1"), "<font color='#b4b08f'>物理攻击：</font><font color='#dad9ca'>0-0</font>");
  EXPECT_EQ(text(view, "successRate"), "<font align = center>成功率：<font color = #3ee418>100%</font></font>");

  // Each row of ItemAdditionData holds for twenty levels: the second one from 21 to 40.
  sendLevels(List(places, 40));
  EXPECT_EQ(text(view, "attribute1"), "<font color='#b4b08f'>物理攻击：</font><font color='#dad9ca'>322-643</font>");
  EXPECT_EQ(text(view, "successRate"), "<font align = center>成功率：<font color = #3ee418>91%</font></font>");

  constexpr i64 highestLevel = 200;
  // The suit goes to its end as well, so that the page has no next step of either kind to show.
  sendLevels(List(places, highestLevel), highestSuit);
  EXPECT_EQ(text(view, "title2"), "已满级");
  EXPECT_EQ(text(view, "condition"), "强化石：0");
}
TEST_P(EnhancementPage, suitNeedsTenPlaces) {
  the<ViewManager>().open(view);
  click(view, "btnEnhancedSuit");
  const bool isHero = side.package == PACKAGE_TYPE_HERO_ZSZB;
  const std::string suit = isHero ? "HeroEnhancedSuitView" : "EnhancedSuitView";
  EXPECT_EQ(text(suit, "level1"), "Lv.0");
  // Parentheses make ten entries of 10, where braces would make a list of two. With the last one
  // lowered to 9, nine of ten places count towards the suit.
  List levels(10, 10);
  levels[9] = 9;
  const auto show = [&](const List& places, i64 suitLevel) {
    sendLevels(places, suitLevel);
    step(0.1);
  };
  show(levels, 0);
  EXPECT_NE(text(suit, "condition").find("#ff0505>（9/10）"), std::string::npos);
  EXPECT_TRUE(widget(suit, "btnUpLevel").grey);
  dropTips(*this);
  // The button is grey but still takes the click, because it has to tell the player what is
  // missing.
  click(suit, "btnUpLevel");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"强化装备数量不足"});
  show(List(10, 10), 0);
  click(suit, "btnUpLevel");
  // Nothing is worn in this test: the enhancement suit goes by the levels of the places alone.
  // Both message types are counted, so a page that sends the other side's request fails too.
  EXPECT_EQ(sent<c2s::up_addition_suit>().size(), isHero ? 0 : 1);
  EXPECT_EQ(sent<c2s::hero_up_addition_suit>().size(), isHero ? 1 : 0);
  show(List(10, 200), highestSuit);
  EXPECT_EQ(text(suit, "btnUpLevel"), "已满级");
}

namespace {
struct Forged : Playing {
  Forged() { login(Warrior, 300); }
  ForgingSystemController& forging = the<ForgingSystemController>();
  // Returns a copy, so tests can change it and put it back with Belongings. Only call it while a
  // weapon is worn, since the result of the search is dereferenced unchecked.
  Item weapon() { return *the<BagController>().getHasWearEquipByPos(POSITION_WEAPON); }
  size_t newBlessings() { return sent<c2s::weapon_lucky>().size(); }  // how many the client has asked for since the last call
};
}  // namespace
TEST_F(Forged, infusionSuitNeedsTenWornPieces) {
  server(s2c::spirit_etc{the<MainPlayData>().playerId, List(10, 80)});
  // All ten places have level 80, but only nine still hold a piece. Unlike the enhancement suit,
  // this one must then stay where it is, and the page must not even ask.
  the<BagController>().equipPutOff(weapon());
  step(0.3);
  the<ViewManager>().open("SpiritSuitView");
  click("SpiritSuitView", "btnUpLevel");
  EXPECT_TRUE(sent<c2s::active_infuse_level_attr>().empty());
}
/// A suit rises without stones, so its page must have a badge even if the player has no stones left.
TEST_F(Forged, suitThatCanRiseLightsItsPagesBadge) {
  // Without stones no single place can rise, so a badge can only come from a suit.
  emptyBag(session());
  constexpr i64 pages[] = {100061110, 100062110, 100061120, 100062120};
  const auto litAt = [&](i64 level) {  // how many pages have a badge if all places have this level
    server(s2c::addition_info{List(10, level)});
    server(s2c::hero_addition_info{List(10, level)});
    server(s2c::spirit_etc{the<MainPlayData>().playerId, List(10, level)});
    server(s2c::hero_spirit_etc{the<MainPlayData>().playerId, List(10, level)});
    step(1);
    return std::ranges::count_if(pages, [](i64 page) { return the<RedDotManager>().isRedById(page); });
  };
  EXPECT_EQ(litAt(9), 0);
  EXPECT_EQ(litAt(10), std::ssize(pages));
}
/// A week of hunting brings stones for hundreds of levels. Players must be able to spend them by holding the button.
TEST_F(Forged, heldButtonRaisesOn) {
  // Far more than three seconds can use up, so that the button never stops for lack of stones or
  // money.
  Belongings(session()).give(spiritStone, 1000);
  Belongings(session()).give(enhancementStone, 1000);
  Belongings(session()).give(YuanBao, 1000000);
  for (auto [view, button] : {std::pair{"SpiritInjectionView", "btn_spirte_injection"}, {"EnhancedView", "btnEnhanced"}}) {
    the<ViewManager>().open(view);
    step(0.5);
    const Rect at = widget(view, button).getWorldRect();
    const float x = at.x + at.width / 2;
    const float y = at.y + at.height / 2;
    // Pressing and releasing separately leaves time in between, in which the button has to repeat
    // by itself. More than ten requests in three seconds also means that each answer must free it
    // again quickly.
    the<Screen>().touchBegan(x, y);
    step(3);
    the<Screen>().touchEnded(x, y);
    the<ViewManager>().close(view);
  }
  EXPECT_GT(sent<c2s::infuse_sp>().size(), 10u);
  EXPECT_GT(sent<c2s::addition_equip_level>().size(), 10u);
}
/// Elsewhere, a touch on a piece's picture opens its tip, which offers to take the piece off. Here, it must only choose the piece.
TEST_F(Forged, touchOnAPictureChoosesThePiece) {
  the<ViewManager>().open("SpiritInjectionView");
  step(0.5);
  // If the fourth piece were chosen from the start, the last check would prove nothing.
  ASSERT_FALSE(widget("SpiritInjectionView", "lv1.3.select").visible);
  const Rect at = widget("SpiritInjectionView", "lv1.3.img_icon").getWorldRect();
  the<Screen>().touchBegan(at.x + at.width / 2, at.y + at.height / 2);
  the<Screen>().touchEnded(at.x + at.width / 2, at.y + at.height / 2);
  step(0.1);
  EXPECT_FALSE(isOpen("ItemTipView"));
  EXPECT_TRUE(widget("SpiritInjectionView", "lv1.3.select").visible);
}
TEST_F(Forged, chosenPieceIsInfusedUntilAnotherIsChosen) {
  Belongings(session()).give(spiritStone, 1000);
  Belongings(session()).give(YuanBao, 1000000);
  the<ViewManager>().open("SpiritInjectionView");
  step(0.5);
  // The other pieces stay at 0 meanwhile, so a page that moves on to the lowest one, as
  // enhancement does, would never reach +3 here.
  for (int presses = 0; presses < 3; ++presses) {
    click("SpiritInjectionView", "btn_spirte_injection");
    step(1);
  }
  EXPECT_EQ(text("SpiritInjectionView", "rlab1"), "注灵+3");
  click("SpiritInjectionView", "lv1.3");
  click("SpiritInjectionView", "btn_spirte_injection");
  step(1);
  EXPECT_EQ(text("SpiritInjectionView", "rlab1"), "注灵+1");
}
TEST_F(Forged, pieceToInfuseIsInSight) {
  List levels(10, 5);
  // The tenth place is the lowest, so the list has to open scrolled down.
  levels.back() = 1;
  server(s2c::spirit_etc{the<MainPlayData>().playerId, levels});
  the<ViewManager>().open("SpiritInjectionView");
  step(0.5);
  EXPECT_GT(widget("SpiritInjectionView", "lv1").scrolling->offset, 0);
}
// Searches the whole tree below the widget, because the effect may hang on a child instead of the
// widget itself.
static bool shines(const Widget& w) {
  return !w.getEffects().empty() || std::ranges::any_of(w.children, [](auto& c) { return shines(*c); });
}
TEST_F(Forged, successLightsOnlyTheRaisedPiece) {
  Belongings(session()).give(spiritStone, 1000);
  Belongings(session()).give(YuanBao, 1000000);
  the<ViewManager>().open("SpiritInjectionView");
  step(0.5);
  for (const bool looksAway : {false, true}) {
    click("SpiritInjectionView", "btn_spirte_injection");
    // The large picture now shows the fourth piece, while the answer is about the first choice. A
    // light there would credit the wrong piece.
    if (looksAway) click("SpiritInjectionView", "lv1.3");  // before the answer arrives
    step(0.2);
    EXPECT_EQ(shines(widget("SpiritInjectionView", "enhancedPart")), !looksAway);
    step(2);
  }
  EXPECT_EQ(sent<c2s::infuse_sp>().size(), 2u);
}
TEST_F(Forged, zodiacLevelsAreKeptByPlayerAndPosition) {
  constexpr i64 player = 5;
  // The list of levels is shorter than that of positions, so a lookup must check the length before
  // it reads. The player's and the hero's levels are also kept apart, even for the same id.
  server(s2c::user_sx_addition_info{.role_id = player, .poss = {3, 4}, .levels = {7}});
  EXPECT_EQ(forging.getSxqhLevelByPos(player, 3), 7);
  EXPECT_EQ(forging.getSxqhLevelByPos(player, 4), 0);  // the message names no level for it
  EXPECT_EQ(forging.getHeroSxqhLevelByPos(player, 3), 0);
}
TEST_F(Forged, tenLevelsOfAllPlacesRaiseTheSuit) {
  step(0.5);
  const i64 power = the<MainPlayData>().fight;
  // Each request raises all ten places by one, and attempts at these low levels don't fail, so ten
  // requests bring them all to 10. The suit is asked for right after the tenth, since before it
  // the server would refuse.
  for (i64 level = 1; level <= 10; ++level) {
    send<c2s::addition_equip_level>(allPlaces);
    if (level == 10) send<c2s::up_addition_suit>();
    step(0.1);
  }
  EXPECT_EQ(myself().told<s2c::addition_info>().level, List(10, 10));
  EXPECT_EQ(myself().told<s2c::addition_info>().suit_level, 1);
  EXPECT_GT(the<MainPlayData>().fight, power);
}
TEST_F(Forged, fusionNeedsCopiesThatWereNeverFused) {
  // A lambda and not a variable, because the step and its copies change with each fusion and each
  // change of the belongings.
  const auto fusion = [] { return Fusion({myself()}, Fusion::kinds[0]).steps.front(); };  // the next one of the weapon
  const i64 type = weapon().item_type;
  const i64 power = the<MainPlayData>().fight;
  const i64 worth = the<BagController>().getEquipAllFightValue(weapon());
  ASSERT_EQ(fusion().copies.size(), 2u);
  // The session starts with two spare copies of the worn weapon. This fusion uses up one, which is
  // why one is counted below.
  send<c2s::item_merge>(weapon().item_id, List{fusion().copies.front()});
  step(0.1);
  EXPECT_EQ(weapon().exdata[ITEM_FIELD_DATA_MERGED_LEVEL], 1);
  EXPECT_EQ(the<BagController>().getEquipAllFightValue(weapon()), worth * 110 / 100);  // a fusion adds a tenth
  EXPECT_GT(the<MainPlayData>().fight, power);
  EXPECT_EQ(the<BagController>().getItemCount(type), 1);

  Item otherCopy = *the<BagController>().getItemDataByItemId(fusion().copies.front());
  otherCopy.exdata.set(ITEM_FIELD_DATA_MERGED_LEVEL, 1);  // now it has been fused itself
  Belongings(session()).put(otherCopy);
  step(0.1);
  EXPECT_EQ(fusion().can().why, "材料不足");
  dropTips(*this);
  // Sends the request past the page, with the id of a copy that no longer qualifies. The server
  // compares each id with its own list of copies and has to refuse by itself.
  send<c2s::item_merge>(weapon().item_id, List{otherCopy.item_id});
  step(0.1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"材料不足"});
}
/// Behind the window, players would find this popup only after they have closed the window.
TEST_F(Forged, fusedPieceIsShownInFrontOfTheWindow) {
  TransportUtil::go(SYS_DUANZAO, 1, 2);
  for (const bool isAnswered : {true, false}) {
    Item piece = weapon();
    // New copies for each round, as the fusion of the previous round has used some up.
    Belongings(session()).give(piece.item_type, 2);
    step(0.5);
    click("EquipmentFusionView", "btnFusion");
    step(0.3);
    ASSERT_TRUE(isOpen("RaisedTipView"));
    if (isAnswered)
      click("RaisedTipView", "btnOk");
    else
      step(11);
    EXPECT_FALSE(isOpen("RaisedTipView")) << "it must not cover the page for long";
  }
}
TEST_F(Forged, previewOfAFusionCantBeTakenOff) {
  // The two cells differ only by a digit in their names. The preview shows a piece that the player
  // doesn't have yet, so its tip has nothing to take off.
  constexpr std::string_view wornPiece = "equipItem1", preview = "equipItem";
  const auto offersToTakeOff = [this](std::string_view cell) {
    click("EquipmentFusionView", cell);
    const bool offered = widget("ItemTipView", "btnRight").visible;
    the<ViewManager>().close("ItemTipView");
    return offered;
  };
  the<ViewManager>().open("EquipmentFusionView");
  EXPECT_TRUE(offersToTakeOff(wornPiece));
  EXPECT_FALSE(offersToTakeOff(preview));
}
TEST_F(Forged, fusionPageSaysWhyItIsEmpty) {
  // Taken before the loop below removes everything, since weapon() needs a worn weapon.
  Item best = weapon();
  best.exdata.set(ITEM_FIELD_DATA_MERGED_LEVEL, Fusion::maxLevel);
  Belongings own(session());
  // Loops over a copy of the package, because remove() changes the original on the way.
  for (auto& [place, piece] : Package(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL))) own.remove(piece, 1);
  step(0.1);
  the<ViewManager>().open("EquipmentFusionView");
  EXPECT_EQ(text("EquipmentFusionView", "lab4"), "暂无可融合装备\n二转及以上的装备可以融合");
  own.put(best);
  step(0.1);
  EXPECT_EQ(text("EquipmentFusionView", "lab4"), "可融合的装备都已融合至最高级");
}
TEST_F(Forged, automaticBlessingStopsAtAQuestionAndWithoutOil) {
  const auto setLuck = [&](i64 luck) {
    Item blessed = weapon();
    blessed.exdata.set(ITEM_FIELD_DATA_EXPIRE_LUCKY, luck);
    Belongings(session()).put(blessed);
    step(0.1);
  };
  the<ViewManager>().open("LuckyView");
  setLuck(6);  // the lowest luck at which the page asks before a blessing
  click("LuckyView", "btnAuto");
  step(1.2);
  EXPECT_EQ(newBlessings(), 0u);
  EXPECT_EQ(text("LuckyView", "btnAuto"), "自动祝福");
  // Closing the page has to take its open question along, or the question would be left without
  // the page that asked it.
  the<ViewManager>().close("LuckyView");
  EXPECT_FALSE(the<ViewManager>().isOpened("QuestionView"));

  the<ViewManager>().open("LuckyView");
  setLuck(0);
  // Leaves exactly one oil. At luck 0 a blessing always rises, since no roll is below 0, so the
  // one blessing brings the luck to 1 and the next attempt finds no oil.
  ASSERT_TRUE(Belongings(session()).take(BAG_ITEM_TYPE_ID_ZFY, the<BagController>().getItemCount(BAG_ITEM_TYPE_ID_ZFY) - 1));
  click("LuckyView", "btnAuto");
  step(1.2);
  EXPECT_EQ(newBlessings(), 1u);
  EXPECT_EQ(weapon().exdata[ITEM_FIELD_DATA_EXPIRE_LUCKY], 1);
  EXPECT_EQ(the<MainPlayData>().attributes[Attr::lucky], 1);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"祝福油不足"});
}
TEST_F(Forged, luckCountsInAWeaponsPower) {
  const auto worth = [this] { return the<BagController>().getEquipAllFightValue(weapon()); };
  // Has the type of the weapon but none of its extra data, so the two differ by the luck alone.
  const Item plain = {.item_type = weapon().item_type};
  const i64 before = worth();
  const i64 power = the<MainPlayData>().fight;
  the<ViewManager>().open("LuckyView");
  // The luck is 0 here, so this blessing can't fail and the test needs no second try.
  click("LuckyView", "btnEnter");
  step(0.1);
  ASSERT_EQ(weapon().exdata[ITEM_FIELD_DATA_EXPIRE_LUCKY], 1);
  EXPECT_GT(worth(), before);
  EXPECT_EQ(worth() - before, the<MainPlayData>().fight - power);
  EXPECT_EQ(powerGainOf(plain), before - worth());  // the plain weapon is weaker by that much
  open(Open::ItemTipView{weapon()});
  EXPECT_NE(text("ItemTipView", "facts").find("幸运："), std::string::npos);  // the tip names the luck as a source of power
}
TEST_F(Forged, unchangedLuckIsReportedAsAFailure) {
  constexpr i64 luck = 5;  // luck of 5 can rise, fall or stay
  the<ViewManager>().open("LuckyView");
  // Five rolls of ten raise a luck of 5. Of the other half, a third lowers it, so it rises in 1/2,
  // falls in 1/6 and stays in 1/3 of the blessings. The loop sets the luck back to 5 and adds an
  // oil each round until it stays, about three rounds on average.
  do {
    Item blessed = weapon();
    blessed.exdata.set(ITEM_FIELD_DATA_EXPIRE_LUCKY, luck);
    Belongings(session()).put(blessed);
    Belongings(session()).give(BAG_ITEM_TYPE_ID_ZFY, 1);
    step(3);  // until the last light has gone out
    click("LuckyView", "btnEnter");
    step(0.1);
  } while (weapon().exdata[ITEM_FIELD_DATA_EXPIRE_LUCKY] != luck);
  EXPECT_EQ(effects("EffectLayer", "place"), List{failedAttempt});
}
/// On a slow connection, as in a tunnel, further presses must not raise all pieces again.
TEST_F(Forged, pressingAgainOnASlowConnectionCostsNothing) {
  Belongings(session()).give(enhancementStone, 100000);
  server(s2c::addition_info{List(10, 50)});  // all ten places at level 50: the button needs level 5 in each
  the<ViewManager>().open("EnhancedView");
  step(0.3);
  {
    // Answers are held back while this object lives. The braces end that before the requests are
    // counted.
    const HeldLine line;
    for (int again = 0; again < 3; ++again) {
      the<Screen>().click(widget("EnhancedView", "btnAutoEnhanced"));
      step(0.5);
    }
  }
  EXPECT_EQ(sent<c2s::addition_equip_level>().size(), 1u);
}
/// On a slow connection, the oil must not be used up unseen, without the question that warns before luck can fall.
TEST_F(Forged, automaticBlessingWaitsForEachAnswer) {
  the<ViewManager>().open("LuckyView");
  click("LuckyView", "btnAuto");
  {
    const HeldLine line;
    step(10);
    EXPECT_TRUE(isOpen("WaitView"));
  }
  // Also clears the count, so the check after step(1) sees only blessings that were asked for once
  // the line was free.
  EXPECT_EQ(newBlessings(), 1u);
  step(1);
  EXPECT_GE(newBlessings(), 1u) << "once the answer is there, the blessing must go on";
}
TEST_F(Forged, raisingAllFailsOnlyIfNothingRises) {
  // Refers to the list that the server itself keeps. Assigning to it resets the levels between
  // presses without any message to the client, which is told about level 160 separately below.
  auto& levels = session().character.part<s2c::addition_info>().level;
  Belongings(session()).give(enhancementStone, 100000);
  server(s2c::addition_info{List(10, 160)});
  the<ViewManager>().open("EnhancedView");
  i64 risen = 0;
  const auto haveSomeRisen = [&risen] { return risen > 0 && risen < 10; };  // of the ten pieces, but not all
  // With two successes in three, all ten rise in only about 2 of 100 presses, and none almost
  // never. Twenty presses are therefore practically sure to bring a mixed result.
  for (int presses = 0; presses < 20 && !haveSomeRisen(); ++presses) {
    levels = List(10, 160);  // at this level two of three attempts succeed
    step(3);                 // until the last light has gone out
    click("EnhancedView", "btnAutoEnhanced");
    step(0.1);
    risen = std::ranges::count(levels, 161);
  }
  EXPECT_GT(risen, 0);
  EXPECT_FALSE(isOpen("EffectLayer")) << "some pieces have risen, so nothing may report a failure";
}
TEST_F(Forged, automaticBlessingStopsBehindAnotherTab) {
  TransportUtil::go(SYS_DUANZAO, 1, 1, 4);  // to the luck of weapons
  click("LuckyView", "btnAuto");
  step(1.2);
  EXPECT_GT(newBlessings(), 0u);
  TransportUtil::go(SYS_DUANZAO, 1, 1, 1);  // to enhancement, another tab of the same window
  // The page stays open and is only hidden, so closing it can't be what stops the blessings.
  EXPECT_FALSE(the<ViewManager>().getOpenedUI("LuckyView")->isShow());
  step(1.2);
  EXPECT_EQ(newBlessings(), 0u);
}
/// On the page of enhancement, the word 失败 would say that an enhancement has failed.
TEST_F(Forged, aBlessingFailsOnlyOnItsOwnPage) {
  const auto setLuck = [this](i64 luck) {
    Item blessed = weapon();
    blessed.exdata.set(ITEM_FIELD_DATA_EXPIRE_LUCKY, luck);
    Belongings(session()).put(blessed);
    step(0.1);
  };
  TransportUtil::go(SYS_DUANZAO, 1, 1, 4);
  for (const bool isOnPage : {true, false}) {
    // Raises the luck first, and the pause lets the light of that rise go out. Then the drop from
    // 5 to 4 is the only thing that could report a failure.
    setLuck(5);
    step(3);
    if (!isOnPage) TransportUtil::go(SYS_DUANZAO, 1, 1, 1);
    setLuck(4);
    EXPECT_EQ(effects("EffectLayer", "place"), isOnPage ? List{failedAttempt} : List());
  }
}
/// Every twenty levels, another row of the table begins. A piece must not lose anything there.
TEST_F(Forged, enhancementTakesNothingAway) {
  const i64 levels = 20 * std::ssize(getConfig("ItemAdditionData"));  // each row is valid for twenty levels
  for (const i64 job : {Warrior, Mage, Taoist})
    for (i64 place = 1; place <= 10; ++place) {
      Attributes before;
      for (i64 level = 1; level <= levels; ++level) {
        // Compares each level with the one before it, attribute by attribute. The critical steps
        // are those between rows, such as from 20 to 21.
        const Attributes now = Enhancement::attributesOf(place, level, job);
        for (size_t i = 0; i < attrCount; ++i) EXPECT_GE(now[Attr(i)], before[Attr(i)]) << job << ' ' << place << ' ' << level;
        before = now;
      }
    }
}
TEST_F(Forged, newWeaponOffersItsBlessing) {
  const auto isShown = [] { return std::ranges::count(the<HudController>().tipIcons(), ChatViewTips::equip_lucky) > 0; };
  constexpr i64 levelInBag = 9;  // the player wears a weapon of level 7
  // Needs such a weapon in the bag already, as front() has no answer for an empty list.
  const auto better = the<BagController>().getItemDataByTypeId(pieceFor(playerOf(session()), POSITION_WEAPON, levelInBag)).front();
  EXPECT_FALSE(isShown());
  the<BagController>().equipPutOn(better);
  step(0.1);
  EXPECT_TRUE(isShown());
  // Opening the page is enough to take the hint away; the weapon hasn't been blessed yet.
  the<ViewManager>().open("LuckyView");
  step(0.1);
  EXPECT_FALSE(isShown());
}
