/*
 * Builds small widget trees from layout text, attaches a shared control or effect, and then plays
 * the user: clicks, touches, typed keys and passing time. Results are read back from the widgets
 * themselves, their text, picture, position or marks, so the layouts must use the child names that
 * the controls look for. Animations move only as step advances the clock, which lets a test look
 * at them halfway. Tests that need a character log in first.
 */
#include <gtest/gtest.h>

#include "core/ui/controls.h"
#include "core/ui/decor.h"
#include "core/ui/motion.h"
#include "core/ui/stars.h"
#include "localserver/testclient.h"
#include "platform/widget/layout.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Skill/SkillController.h"

/// Parts that many windows use, such as steppers, sliders and stars.
struct Shapes : testing::Test, TestClient {
  // Hangs the parsed layout below the screen's root, which keeps it, and arranges it at once,
  // since touches and world positions need finished coordinates.
  Widget& put(std::string_view layout) {
    Widget& w = the<Screen>().getRoot().add(parseLayout("test.ui", layout));
    arrange(w);
    return w;
  }
  // An empty answer from click means that the press went through; anything else fails the test and
  // is printed.
  void press(Widget& w) { EXPECT_EQ(the<Screen>().click(w), ""); }
  // Hidden children are left out, so the list is what the player sees.
  static std::vector<std::string> pictures(const Widget& row) {
    std::vector<std::string> all;
    for (auto& star : row.children)
      if (star->visible) all.push_back(star->picture);
    return all;
  }
};
using Names = std::vector<std::string>;

TEST_F(Shapes, aStepperStaysWithinItsLimits) {
  Widget& panel = put("panel 200x50\n  button btnLess 0,0 40x40\n  label num 50,0 80x30\n  button btnMore 140,0 40x40");
  auto& amount = panel.own<Stepper>();
  List reported;
  amount.onChange([&](i64 n) { reported.push_back(n); });
  // The 9 is cut to the maximum of 3 and reported as such, so the list begins with 3 before the
  // two presses add 2 and 1.
  amount.show(9, 1, 3);
  EXPECT_FALSE(panel.child("btnMore").enabled);
  press(panel.child("btnLess"));
  press(panel.child("btnLess"));
  EXPECT_FALSE(panel.child("btnLess").enabled);
  EXPECT_EQ(reported, (List{3, 2, 1}));
  // Here the maximum lies below the minimum, and the minimum wins.
  amount.show(1, 1, 0);  // the player can't have any, but 1 is still shown
  EXPECT_EQ(panel.child("num").text, "1");
}
TEST_F(Shapes, aStepperFollowsATypedNumberUpToItsLimit) {
  Widget& panel = put("panel 200x50\n  button btnLess 0,0 40x40\n  edit num 50,0 80x30 digits\n  button btnMore 140,0 40x40");
  auto& amount = panel.own<Stepper>();
  auto& editor = the<Screen>().editor;
  // Types one key, redraws the stepper with its own value, and returns what the box shows next to
  // what counts. The redraw must not overwrite a number that is half typed.
  const auto type = [&](const char* digit) {
    editor.type(digit);
    amount.show(amount.getValue(), 5, 50);  // the page is drawn again meanwhile, as gold comes in
    return ::text("%s for %s", *panel.child("num").text, amount.getValue());
  };
  amount.show(10, 5, 50);
  editor.begin(&panel.child("num"));
  EXPECT_EQ(type("a"), "10 for 10") << "a letter can be typed where a number belongs";
  // The first digit replaces the old 10 instead of being added to it. As 2 is below the minimum of
  // 5, the box keeps 2 while 5 counts.
  EXPECT_EQ(type("2"), "2 for 5") << "the box has changed what the player is still typing";
  EXPECT_EQ(type("7"), "27 for 27");
  // Another 0 would make 270. That is above the limit, so box and value both become 50; unlike a
  // number that is too small, it can't grow into a valid one.
  EXPECT_EQ(type("0"), "50 for 50") << "the player reads another amount than is paid for";
  editor.press(Editor::Key::Back);
  editor.press(Editor::Key::Back);
  EXPECT_EQ(type("3"), "3 for 5");
  EXPECT_EQ(type("0"), "30 for 30");
  editor.press(Editor::Key::Back);
  editor.press(Editor::Key::Back);
  EXPECT_EQ(amount.getValue(), 5) << "an empty box should count as the least amount";
  // Leaving the box ends the tolerance for unfinished input: the value that counts is written into
  // it.
  editor.begin(nullptr);
  EXPECT_EQ(panel.child("num").text, "5");
}
TEST_F(Shapes, aSliderReportsTheShareUnderTheFinger) {
  auto& slider = put("panel 332x40").own<widgetSlider>();
  double share = -1;
  slider.onProChange([&](double s) { share = s; });
  constexpr double value = 150, maximum = 100;
  slider.show(value, maximum);
  EXPECT_FLOAT_EQ(slider.root().child("slider_pro").value, 1) << "a value above the maximum should fill the slider";
  auto& screen = the<Screen>();
  // The panel is 332 wide, so 166 is its middle. A finger far outside, at 900, gives a full share
  // and not more.
  screen.touchBegan(166, 20);
  EXPECT_NEAR(share, 0.5, 0.01);
  screen.touchMoved(900, 20);
  EXPECT_EQ(share, 1);
  screen.touchEnded(900, 20);
  slider.show(50, 100);
  // Taken after show, because the knob has moved to the middle by then.
  const Rect knob = slider.root().child("slBtn").getWorldRect();
  screen.touchBegan(knob.x + 2, 20);
  EXPECT_FLOAT_EQ(float(share), 0.5) << "a touch on the knob's edge should move nothing";
  // The grip on the knob is kept, so the distance moved decides, not the position. The 30 units
  // add 0.1, which means the knob's way is 300 long although the panel measures 332.
  screen.touchMoved(knob.x + 2 + 30, 20);
  EXPECT_FLOAT_EQ(float(share), 0.6f) << "the knob should move as far as the finger";
  screen.touchEnded(knob.x + 2 + 30, 20);
  slider.setTouchable(false);
  // Had this touch counted, the share would have dropped towards 0; instead the last report stays.
  screen.touchBegan(20, 20);
  screen.touchEnded(20, 20);
  EXPECT_FLOAT_EQ(float(share), 0.6f);
}

TEST_F(Shapes, starsAreLitByLevelAndTier) {
  Widget& row = put("row 300x30 gap=4");
  updataXingXing({&row}, {.lit = 2, .count = 4, .litPicture = "l", .unlitPicture = "u", .raisedEffect = 5});
  EXPECT_EQ(pictures(row), Names({"l", "l", "u", "u"}));
  EXPECT_TRUE(row.children[0]->getEffects().empty());
  // The same row is used again with other numbers. Effect 5 belongs on the last lit star, now the
  // third, and the second, which was the last one before, has none.
  updataXingXing({&row}, {.lit = 3, .count = 3, .litPicture = "l", .unlitPicture = "u", .raisedEffect = 5});
  EXPECT_EQ(pictures(row), Names({"l", "l", "l"}));
  EXPECT_TRUE(row.children[1]->getEffects().empty());
  EXPECT_EQ(row.children[2]->getEffects(), List{5});

  // Each further tier paints over the stars of the one below. Level 4 is a full round of three
  // plus one, so the first star shows picture 2 and the others still 1. Levels past the last tier,
  // such as 99, show it complete.
  constexpr i64 starsOfATier = 3;
  static constexpr StarLook tiers[] = {{"0"}, {"1"}, {"2"}};
  const std::pair<i64, Names> cases[] = {
      {0, {"0", "0", "0"}}, {2, {"1", "1", "0"}}, {3, {"1", "1", "1"}}, {4, {"2", "1", "1"}}, {99, {"2", "2", "2"}}};
  for (auto& [level, expected] : cases) {
    updataXingXing({&row}, starsOfTier(level, starsOfATier, tiers));
    EXPECT_EQ(pictures(row), expected) << level;
  }
}

TEST_F(Shapes, combatPowerShowsItsRiseAndCountsUp) {
  Widget& holder = put("panel 300x56");
  auto& fight = holder.own<widgetFightValue>();
  // The rise is the difference of the two values, 200 here. A next value below the present one
  // hides number and arrow.
  fight.updateFight({.showFightValue = 1000, .nextFightValue = 1200});
  EXPECT_EQ(holder.child("_addFightValue").text, "200");
  EXPECT_TRUE(holder.child("_upArrowImg").visible);
  fight.updateFight({.showFightValue = 1000, .nextFightValue = 900});
  EXPECT_FALSE(holder.child("_addFightValue").visible);
  // Counting starts from the 1000 shown before, so half a second later the number has to lie
  // strictly between the two.
  fight.updateFight({.showFightValue = 2500, .isDoAction = true});
  step(0.5);
  const i64 between = std::stoll(*holder.child("_fightValue").text);
  EXPECT_TRUE(between > 1000 && between < 2500) << between;
  step(1);
  EXPECT_EQ(holder.child("_fightValue").text, "2500");
}
TEST_F(Shapes, combatPowerCountsTheShareOfEachSet) {
  constexpr i64 attributes = 1001011001;
  constexpr double half = 5000;  // in ten thousandths; a set of attributes without such a share counts in full
  // The first set counts half and the second, which has no share in the list, counts fully: 1/2 +
  // 1 = 3/2. Multiplying before dividing avoids losing a half to whole numbers too early.
  EXPECT_EQ(getFightByAttrIds(List{attributes, attributes}, std::vector{half}), fightCapacity(attributes) * 3 / 2);
}

TEST_F(Shapes, theFirstUnmetNeedIsTheReasonForARefusal) {
  constexpr bool isMet = true;
  Needs needs;
  needs.add(isMet, "等级：80级", "");
  EXPECT_TRUE(needs.can());
  needs.add(!isMet, "战力：1000", "战力不足");
  // This need, for an item the player lacks, is unmet too, but it comes second, so it adds a line
  // to the text without changing the reason.
  needs.add(Can(i64(60035001)), "境界丹 0/2");
  EXPECT_EQ(needs.can(), Can("战力不足"));
  EXPECT_EQ(plainText(needs.text()), "等级：80级\n战力：1000\n境界丹 0/2\n");
}

TEST_F(Shapes, awardsSuitTheirCharacter) {
  login(Warrior);
  constexpr i64 level = 3, pill = 60035001, unknown = 99999999;
  // Both weapons have the same sort, place and level and differ only in the profession. If they
  // were the same item, the check below would prove nothing, hence the ASSERT_NE.
  const i64 mine = getTheLegendEquipIdByRules(ITEM_SORT_NORMAL_EQUIPMENT, POSITION_WEAPON, level, {Warrior, Male});
  const i64 other = getTheLegendEquipIdByRules(ITEM_SORT_NORMAL_EQUIPMENT, POSITION_WEAPON, level, {Mage, Male});
  ASSERT_NE(mine, other);
  const Award awards[] = {{.id = pill, .type = TASK_PRIZE_TYPE_ITEM, .num = 2},
                          {.id = mine, .type = TASK_PRIZE_TYPE_ITEM_PROF},
                          {.id = other, .type = TASK_PRIZE_TYPE_ITEM_PROF},
                          {.id = unknown, .type = TASK_PRIZE_TYPE_ITEM_PROF},
                          {.type = TASK_PRIZE_TYPE_EXP, .num = 3}};
  // Of the five awards, the mage's weapon and the unknown item drop out, and the order of the
  // others is kept. The size is asserted before the list is indexed.
  const auto kept = filterAwards(awards);
  ASSERT_EQ(kept.size(), 3u);
  const auto items = getAwardTable(kept);
  EXPECT_EQ(std::pair(items[0].item_type, items[0].item_num), std::pair(pill, i64(2)));
  EXPECT_EQ(items[1].item_type, mine);
  EXPECT_EQ(items[2].item_num, 3 * AWARD_COUNT(TASK_PRIZE_TYPE_EXP));  // awards of experience grow with the player's level
}
TEST_F(Shapes, aButtonShowsWhetherItsPrizeCanBeClaimed) {
  constexpr bool reached = true, taken = true;
  Widget& button = put("button 100x40");
  // Reached but not yet taken is the one state here in which the button both works and flashes.
  showClaim({&button}, claimOf(reached, !taken));
  EXPECT_TRUE(button.enabled && button.flashing);
  showClaim({&button}, claimOf(reached, taken));
  EXPECT_EQ(button.text, "已领取");
  EXPECT_FALSE(button.enabled || button.flashing);
}
/// Lists of prizes must begin with those that the player can claim, and end with those that were taken.
TEST_F(Shapes, prizesThatCanBeClaimedComeFirst) {
  std::vector<Claim> rows{Claim::Taken, Claim::Locked, Claim::Ready};
  sortByClaim(rows, [](Claim c) { return c; });
  EXPECT_EQ(rows, (std::vector{Claim::Ready, Claim::Locked, Claim::Taken}));

  struct Row {
    Claim claim;
    int id;
  };
  std::vector<Row> byNumber{{Claim::Ready, 3}, {Claim::Taken, 1}, {Claim::Ready, 2}, {Claim::Locked, 0}};
  // The claim decides first and the id only among equals: the ready rows 3 and 2 become 2, 3, and
  // the locked row follows them in spite of its lower id 0.
  sortByClaim(byNumber, &Row::claim, &Row::id);
  std::vector<int> order;
  for (auto& row : byNumber) order.push_back(row.id);
  EXPECT_EQ(order, (std::vector{2, 3, 0, 1}));
}

TEST_F(Shapes, animationsEndInTheRightPlace) {
  Widget& w = put("panel 100,100 50x50");
  runArrowAction({&w}, {.x = 0, .y = 10});
  step(0.35);
  EXPECT_NE(w.y, 100);
  bool done = false;
  // Begins while the arrow's movement still has the widget out of place. The shake must end at the
  // original 100, not at the spot where it began.
  shakeStart({&w}, {.seconds = 0.5, .done = [&] { done = true; }});
  step(0.25);
  EXPECT_FALSE(done);
  step(0.5);
  EXPECT_TRUE(done);
  EXPECT_EQ(std::pair(float(w.x), float(w.y)), std::pair(100.f, 100.f));
  // Starts 60 lower and rises, so at half time y is about 130. Starting it again from there must
  // not take 130 for the place to end at.
  appear({&w}, 0.6, 60);
  step(0.3);
  EXPECT_NEAR(w.y, 130, 5);
  appear({&w}, 0.6, 60);  // a page that is shown anew
  step(0.7);
  EXPECT_EQ(std::pair(float(w.y), double(w.opacity)), std::pair(100.f, 1.0));
  constexpr double second = 1, wholeTurn = 360;
  runRotation({&w}, second, 90);
  step(2);
  EXPECT_FLOAT_EQ(w.rotation, 90);
  // Turns on from the present 90. With even speed it would have gone half a turn at half time, but
  // more than two thirds are asked for. The angle ends at 450 and isn't brought back below 360.
  spinToStop({&w}, second, wholeTurn);
  step(0.5);
  EXPECT_GT(w.rotation, 90 + wholeTurn * 2 / 3) << "a wheel should turn quickly at first, and then slow down";
  step(1);
  EXPECT_NEAR(w.rotation, 90 + wholeTurn, 0.01);
}
TEST_F(Shapes, pagesGlideByAndPointsShowWhichIsOpen) {
  struct {
    RowList<PageDot, i64> list;
    W back, next;
    PageDots dots;
  } ui;
  Widget& page =
      put("panel 400x200\n  list list 0,0 100x50 across paged\n    panel row 100x50\n  button back 0,60 40x40\n  button next 60,60 40x40\n"
          "  row dots 0,120 300x20\n    picture dot 14x14");
  // The fields are paired with the widgets of the same names in the layout, so names on both sides
  // have to agree.
  bindWidgets(&ui, reflect::fields<decltype(ui)>, page);
  ui.list.show({1, 2, 3, 4});
  i64 open = 0;
  constexpr double back = 0.2;
  // The function is called right away for the first page, so the points are drawn before any
  // button is pressed.
  bindPageButtons(ui.list, ui.back, ui.next, AtEnds::Rest, [&](i64 n, i64 pages) { ui.dots.show(open = n, pages); }, back);
  EXPECT_EQ(ui.dots.data(), (Names{"page_dot_open.png", "page_dot.png", "page_dot.png", "page_dot.png"}));
  press(*ui.next);
  step(0.2);
  EXPECT_GT(ui.list->scrolling->offset, 10);
  EXPECT_EQ(open, 1);
  // Each row is as wide as the list, so page n lies at offset 100 * n. The second press counts
  // from the page being headed for, not from the offset reached so far, and so ends at 200.
  press(*ui.next);  // before the first press has come to its end
  step(0.7);
  EXPECT_EQ(ui.list->scrolling->offset, 200);
  EXPECT_EQ(ui.dots.data(), (Names{"page_dot.png", "page_dot.png", "page_dot_open.png", "page_dot.png"}));
  press(*ui.back);
  step(0.3);
  EXPECT_EQ(ui.list->scrolling->offset, 100);
}
TEST_F(Shapes, aFigureBesidePrizesStandsWhereItsTableWants) {
  Widget& node = put("holder 200x200");
  // Reads a row as the game's tables write it and returns the figure's widget. The next call takes
  // that figure away again, so a result must be checked before show is called once more.
  const auto show = [&](std::string_view row, double middle = 0) -> const Widget& {
    PrizeFigure figure;
    literals::read(figure, readLiteral(row, "T"));
    return *showFigure({&node}, figure, middle).getMarks().front();
  };
  const auto placeOf = [](const Widget& w) { return std::pair(float(w.x), float(w.y)); };
  constexpr i64 glow = 79151;
  const Widget& effect = show("{effectid = 79151, offx = 10, offy = 20, scale = 0.5}");
  EXPECT_EQ(effect.playing->id, glow);
  // The table counts offy upwards while a widget's y grows downwards, so 20 becomes -20.
  EXPECT_EQ(placeOf(effect), std::pair(10.f, -20.f));
  EXPECT_EQ(effect.scale, 0.5);
  // With a middle given, y is middle minus offy: 220 - 200 = 20. A row without offy stays at 0 and
  // ignores the middle.
  EXPECT_EQ(placeOf(show("{effect = 79151, offy = 200}", 220)), std::pair(0.f, 20.f));
  EXPECT_EQ(placeOf(show("{effect = 79151}", 220)), std::pair(0.f, 0.f));
  EXPECT_EQ(show("{picture = 'box.png'}").picture, "box.png");
  EXPECT_EQ(node.getMarks().size(), 1u) << "the last figure is still there";
  EXPECT_EQ(show("{show_item = 60035001}").picture, getItemIcon(60035001)) << "a pill has no look";
}
TEST_F(Shapes, aPictureFliesIntoAWidgetElsewhere) {
  Widget& page = put("panel 100,50 400x300\n  panel inner 20,10 200x200\n    picture icon 0,0 40x40\n  panel slot 300,200 80x80");
  // The scale and the nesting make world and local positions differ, so a flight that mixed them
  // up would miss the slot.
  page.scale = 0.5;
  Widget& icon = page.child("icon");
  bool done = false;
  const Rect to = page.child("slot").getWorldRect();
  // Waiting and flying take 0.8 seconds together: at 0.25 the icon still rests, at 0.75 it is on
  // its way, and at 0.85 it has arrived.
  flyInto(icon, to, [&] { done = true; }, {.wait = 0.3, .takes = 0.5});
  step(0.25);
  EXPECT_EQ(icon.x, 0) << "it should wait";
  step(0.5);
  EXPECT_FALSE(done);
  step(0.1);
  EXPECT_TRUE(done);
  const Rect at = icon.getWorldRect();  // it has shrunk to a point
  EXPECT_NEAR(at.x, to.x + to.width / 2, 1);
  EXPECT_NEAR(at.y, to.y + to.height / 2, 1);
}
TEST_F(Shapes, aBarFillsOnceForEachNewLevel) {
  Widget& bar = put("progress 100x10");
  std::vector<float> seen;
  int ended = 0;
  // Two rounds start from empty and the last one stops at 30. The function done runs once for the
  // whole effect, not once per round.
  playProEffect({&bar}, {.times = 2, .value = 30, .maximum = 100, .speed = 0.1, .done = [&] { ++ended; }});
  for (int i = 0; i < 30; ++i) {
    step(0.05);
    seen.push_back(bar.value);
  }
  EXPECT_EQ(std::ranges::count(seen, 0.f), 2);  // the bar has begun anew for each of the two levels
  EXPECT_EQ(seen.back(), 30);
  EXPECT_EQ(ended, 1);
}
TEST_F(Shapes, onlyOneSiblingIsFramed) {
  Widget& v = put("panel 200x50\n  panel a 50x50\n  panel b 60,0 50x50");
  // Framing b takes the frame from its sibling a, and framing it a second time doesn't add another
  // mark.
  for (const char* name : {"a", "b", "b"}) addSelect({&v.child(name)});
  EXPECT_FALSE(v.child("a").findMark("select"));
  EXPECT_EQ(v.child("b").getMarks().size(), 1u);
}
TEST_F(Shapes, sectionsOfDifferentLengthFillOneBar) {
  const Section sections[] = {{.end = 10, .share = 0.2}, {.end = 30, .share = 0.3}, {.end = 60, .share = 0.5}};
  // The first section is full and gives 0.2. The value 20 is halfway from 10 to 30, which gives
  // half of 0.3, so the sum is 0.35.
  EXPECT_DOUBLE_EQ(filledPart(sections, 20), 0.35);
  EXPECT_DOUBLE_EQ(filledPart(sections, 60), 1);
  EXPECT_DOUBLE_EQ(filledPart(sections, 0), 0);
}
TEST_F(Shapes, aSkillIsGreyUntilThePlayerHasIt) {
  login(Warrior);
  // Taken from the warrior's own list, so the test doesn't depend on a fixed skill number; the
  // login has to come first.
  const i64 id = the<SkillController>().getShrotCutList().begin()->second.id;
  Widget& holder = put("panel 360x84");
  auto& skill = holder.own<widgetSkill>();
  constexpr bool isOwned = false;
  skill.updateSkill(id, 1, isOwned);
  EXPECT_TRUE(holder.child("skill_icon").grey);
  EXPECT_TRUE(holder.child("skill_icon").picture->ends_with("_s.png"));
  EXPECT_TRUE(plainText(*holder.child("skill_des").text).starts_with(::text("%s·Lv1\n", getSkillData(id)->name)));
  constexpr i64 noSkill = 0;
  // The widget is used again for an empty place, and the text of the skill before it must go.
  skill.updateSkill(noSkill);
  EXPECT_EQ(holder.child("skill_des").text, "");
}
