/*
 * Plays through the skill pages with a client and a server session, and checks the skill tables
 * behind them. Most tests prepare a state by giving items, writing to the session's character or
 * feeding server messages to the client, then press or drag widgets, and compare what the page,
 * the client's data and the session hold. A call of step() lets time pass between an action and
 * its check. Tests that change only the client's facts leave the session's character as it was.
 */
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/LegendSkill/LegendSkillController.h"
#include "qngame/growth/LegendSkill/SkillSteps.h"
#include "qngame/growth/Meridian/messages.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Skill/trained.h"
#include "seen.h"

namespace {
// Each test starts with a fresh warrior of level 300 and no popups. Tests that need another level
// must restart and log in again.
struct SkillPages : Playing {
  SkillPages() {
    login(Warrior, 300);
    closePopups();
  }
  SkillController& skills = the<SkillController>();
  void give(i64 item, i64 num) {
    Belongings(session()).give(item, num);
    step(0.1);
  }
  // An unknown skill counts as level 0, so that tests can compare levels without asking first
  // whether the skill is learned.
  i64 levelOf(i64 skill) const {
    const auto known = skills.getSkillInfo(skill);
    return known ? known->level : 0;
  }
  /// Drags a finger from the middle of one widget to the middle of another. If `to` is empty, it ends beside the bar.
  void drag(std::string_view from, std::string_view to) {
    const auto middle = [&](std::string_view path) {
      const Rect at = widget("LegendSkillSetView", path).getWorldRect();
      return std::pair(at.x + at.width / 2, at.y + at.height / 2);
    };
    const auto [x, y] = middle(from);
    // Without a target the finger goes 300 down from where it began, which has to be clear of the
    // bar for the drop to empty a place.
    const auto [toX, toY] = to.empty() ? std::pair(x, y + 300) : middle(to);
    auto& screen = the<Screen>();
    screen.touchBegan(x, y);
    // The halfway point makes the drag two movements, as a real finger would send several before
    // it lifts.
    screen.touchMoved((x + toX) / 2, (y + toY) / 2);
    screen.touchMoved(toX, toY);
    screen.touchEnded(toX, toY);
    step(0.1);
  }
  // Maps each place on the bar, counted from 1, to the id of its skill or item. Places missing
  // from the client's list are missing here too.
  std::map<i64, i64> bar() const {
    std::map<i64, i64> all;
    for (auto& [slot, thing] : skills.getShrotCutList()) all[slot] = thing.id;
    return all;
  }
};
}  // namespace

/// If a skill's effects end before its last level, players would pay for further levels that weaken it.
TEST_F(SkillPages, skillsOfTheTablesAreListedAndGetStronger) {
  std::set<i64> listed;
  for (i64 job : {Warrior, Mage, Taoist})
    for (auto& page : {LegendSkillConst::getSkillIDs(job), LegendSkillConst::getGODSkillIDs(job), LegendSkillConst::HeroskillIdTab(job)})
      listed.insert(page.begin(), page.end());
  // New entries begin at level 0 and power 0, so a skill's first row must be level 1 and worth
  // more than nothing. Both tables share this map: a skill found in both would fail when its
  // levels start again.
  std::map<i64, std::pair<i64, i64>> before;  // level and combat power
  for (const auto name : {"UserMagicData", "HeroMagicData"})
    for (const auto row : getConfig(name)) {
      const i64 skill = row["id"];
      const i64 level = row["magic_level"];
      EXPECT_TRUE(listed.contains(skill)) << name << " " << skill << ": LegendSkillConst.cpp lists it nowhere";
      auto& [last, power] = before[skill];
      // Catches gaps and rows out of order: after level 1, a row of level 3 fails because 2 is
      // expected.
      EXPECT_EQ(level, last + 1) << name << " " << skill;
      // Looks the row up by position and then compares its level, so a gap in MagicTypeData is
      // noticed as well. The assertion ends the test, because the lines below read the row.
      const auto does = getConfig("MagicTypeData", skill).nth(level);
      ASSERT_TRUE(does && i64(does["level"]) == level) << "MagicTypeData has no level " << level << " of " << skill;
      EXPECT_GT(i64(does["combat_power"]), power) << "MagicTypeData " << skill << " " << level << " is worth no more than the level before";
      last = level;
      power = does["combat_power"];
    }
}
TEST_F(SkillPages, godSkillIsLearnedFromABookAndThenRaised) {
  // Twenty of the power items pay for just one rise, from level 1 to 2, which is why none may be
  // left at the end.
  constexpr i64 axe = 11002, bookOfAxe = 60090022, bookOfMages = 60090024, power = 60036801;
  setTurns(session(), OfPlayer, 20);
  give(bookOfAxe, 2);
  give(bookOfMages, 1);
  give(power, 20);
  // Drops earlier tips first, so that the single tip counted after a reading comes from that
  // reading.
  const auto read = [&](i64 book) {
    dropTips(*this);
    the<BagController>().useItem(the<BagController>().getItemDataByTypeId(book).front());
    step(0.1);
  };
  EXPECT_TRUE(the<LegendSkillController>().checkSkillCanUp(axe));
  read(bookOfAxe);
  EXPECT_EQ(levelOf(axe), 1);
  EXPECT_TRUE(skills.getHaveSetSkill(axe)) << "a new skill must stand on the bar";
  EXPECT_EQ(getTargetTaskPro(myself(), TARGET_GOD_SKILLS), 1);
  read(bookOfAxe);
  EXPECT_EQ(tipsSeen(*this).size(), 1u) << "a tip must say that the skill is already learned";
  read(bookOfMages);
  EXPECT_EQ(tipsSeen(*this).size(), 1u) << "a tip must say that the book is for another job";
  // Two were given. The first reading used one up, and the refused second reading must leave the
  // other.
  EXPECT_EQ(Belongings(session()).count(bookOfAxe), 1);
  the<ViewManager>().close("MapOpenView");  // the new turns of reincarnation have opened it
  the<ViewManager>().open("GodskillView");
  click("GodskillView", "uplevelBtn");
  step(0.1);
  EXPECT_EQ(levelOf(axe), 2);
  EXPECT_EQ(Belongings(session()).count(power), 0);
}
TEST_F(SkillPages, nextGodSkillIsChosenWhenOneCannotRise) {
  setTurns(session(), OfPlayer, 20);
  // Only books are given and nothing to raise a skill with. Once the first skill is learned it
  // can't rise further, while the other book still makes its skill ready.
  for (const i64 book : {60090021, 60090022}) give(book, 1);
  the<ViewManager>().close("MapOpenView");  // the new turns of reincarnation have opened it
  the<ViewManager>().open("GodskillView");
  click("GodskillView", "uplevelBtn");
  step(1);
  // Compares only the beginning, because the page writes the level after the name.
  EXPECT_TRUE(plainText(text("GodskillView", "lab_skillName")).starts_with("开山神斧"));
}
TEST_F(SkillPages, skillIsAdvancedUntilItsItemsAreLacking) {
  EXPECT_EQ(getTargetTaskPro(myself(), TARGET_SKILL_LEVELS), 5);  // five of the eight skills count, each at level 1
  the<HudController>().OpenMenu();                                // players come to the page through this menu
  TransportUtil::go(SYS_SKILL, 1, 2);
  ASSERT_TRUE(isOpen("SkillAdvenceView"));
  Belongings bag(session());
  // Takes the cost of the first skill's next advance and gives just that much, so that the first
  // click succeeds and the second one lacks items.
  const Demand cost = SkillAdvances({myself()}).steps.front().cost();
  give(cost.itemtype, cost.need);
  click("SkillAdvenceView", "uplevelBtn");
  step(0.2);
  // Ends the test if the view doesn't come, since the next lines read its texts.
  ASSERT_TRUE(comes("ChangeTipView"));
  EXPECT_TRUE(text("ChangeTipView", "name").starts_with("精妙之"));
  // The result window and the main screen must both show the mark of the new advance.
  for (auto [view, mark] : {std::pair("ChangeTipView", "mark"), {"HudSkillView", "skills.0.tag"}}) EXPECT_EQ(text(view, mark), "精妙");
  EXPECT_FALSE(isOpen("LegendSkillBaseView"));  // a success closes the window
  EXPECT_EQ(getTargetTaskPro(myself(), TARGET_SKILL_ADVANCES), 1);
  the<ViewManager>().close("ChangeTipView");
  TransportUtil::go(SYS_SKILL, 1, 2);
  click("SkillAdvenceView", "uplevelBtn");
  EXPECT_TRUE(isOpen("FurnacePropFusion2")) << "the workshop makes the missing items";
  // The second click must lead to the workshop without sending a request, so the count stays at
  // the one from the first click.
  EXPECT_TRUE(sent<c2s::advance_magic>().size() == 1u);
}
TEST_F(SkillPages, skillThatCanAdvanceIsInSight) {
  constexpr i64 tooManyAdvances = 4, oneAdvance = 1;  // a skill can have three
  const auto steps = SkillAdvances({myself()}).steps;
  Advances all;
  // All skills are put beyond their last advance first; the next line then takes back the last
  // one.
  for (auto& step : steps) all.levels[step.place] = tooManyAdvances;
  all.levels[steps.back().place] = oneAdvance;  // only the last skill of the list can still advance
  // Changes what the client knows and not the session's character, which is enough here because
  // the test sends no request.
  the<FactsController>().keep(all);
  // The steps are built again, because the copy above was taken before the new advances were kept.
  const Demand cost = SkillAdvances({myself()}).steps.back().cost();
  give(cost.itemtype, cost.need);
  the<ViewManager>().open("SkillAdvenceView");
  step(0.1);
  EXPECT_TRUE(widget("SkillAdvenceView", "uplevelBtn").flashing);
  // The chosen skill is the last row, so the list must have scrolled down to bring it into view.
  EXPECT_GT(widget("SkillAdvenceView", "skill_item_list").scrolling->offset, 0);
}
TEST_F(SkillPages, unlearnedSkillSaysThatItMustBeLearned) {
  goToTown();  // where no fight makes the server send the skills again
  const Demand material = SkillAdvances({myself()}).steps.front().cost();
  give(material.itemtype, material.need);
  the<FactsController>().keep(Skills{});  // the player has learned no skill
  step(0.2);
  // A skill that isn't learned still counts as ready when its items are there. Only the click
  // tells the player what is missing.
  EXPECT_TRUE(the<LegendSkillController>().check_skill_advence_red());
  the<ViewManager>().open("SkillAdvenceView");
  EXPECT_TRUE(widget("SkillAdvenceView", "uplevelBtn").flashing);
  dropTips(*this);
  click("SkillAdvenceView", "uplevelBtn");
  // The whole list is compared, so a second tip would fail the test too.
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"请先学习基础技能"});
}
TEST_F(SkillPages, skillsAndItemsAreDraggedOnTheBar) {
  TransportUtil::go(SYS_SKILL, 1, 5);
  ASSERT_TRUE(isOpen("LegendSkillSetView"));
  const i64 first = bar().at(1);
  const i64 second = bar().at(2);
  // Widgets are counted from 0 and places from 1: slots.0 is place 1 and slots.7 is place 8.
  // Dragging along the bar moves the skill, so its old place must become empty.
  drag("slots.0.icon", "slots.7.icon");
  EXPECT_FALSE(bar().contains(1));
  EXPECT_EQ(bar().at(8), first);
  constexpr i64 firstItem = 60015201;
  drag("itemPgv.0.icon", "slots.1.icon");  // replaces the skill in that place
  EXPECT_EQ(bar().at(2), firstItem);
  // The list's second skill is the one that the item has just pushed off place 2. It must still be
  // in the list and go back on the bar from there.
  drag("skillPgv.1.icon", "slots.0.icon");
  EXPECT_EQ(bar().at(1), second);
  drag("slots.0.icon", "slots.0.icon");  // a drag that ends where it began changes nothing
  drag("skillPgv.2.icon", "skillPgv.2.icon");
  EXPECT_EQ(bar().at(1), second);
  // Dropping something beside the bar takes it off, and the reset below must bring the first skill
  // back.
  drag("slots.0.icon", "");
  EXPECT_FALSE(bar().contains(1));
  click("LegendSkillSetView", "resetKeyBtn");
  step(0.1);
  EXPECT_EQ(bar().at(1), first);
}
// Tries a drag with a second finger resting on another icon, once with the thumb down before the
// drag and once with it coming down during the drag. Neither may disturb the drag or leave a
// picture behind.
TEST_F(SkillPages, restingThumbDragsNothing) {
  the<ViewManager>().open("LegendSkillSetView");
  const auto placeOf = [this](std::string_view path) { return widget("LegendSkillSetView", path).getWorldRect(); };
  const Rect thumb = placeOf("skillPgv.2.icon");
  const Rect first = placeOf("slots.0.icon");
  const Rect ninth = placeOf("slots.8.icon");
  const Widget& page = the<ViewManager>().getOpenedUI("LegendSkillSetView")->root();
  // The picture below the finger is added as a child of the page. The same count after each drag
  // shows that it was removed.
  const size_t parts = page.children.size();
  auto& screen = the<Screen>();
  constexpr int secondFinger = 1;
  const auto restThumb = [&] { screen.touchBegan(thumb.x + 9, thumb.y + 9, secondFinger); };
  const auto beginDrag = [&](const Rect& from) {
    screen.touchBegan(from.x + 9, from.y + 9);
    // Moves 81 pixels to the right, from 9 to 90, which is beyond the page's threshold of 24, so
    // the drag has really begun.
    screen.touchMoved(from.x + 90, from.y + 9);
  };
  const auto endDrag = [&](const Rect& to) {
    screen.touchMoved(to.x + 9, to.y + 9);
    screen.touchEnded(to.x + 9, to.y + 9);
    // The thumb lifts last, when the drag is over, and must not drop anything of its own.
    screen.touchEnded(thumb.x + 9, thumb.y + 9, secondFinger);
    step(2);
    EXPECT_EQ(page.children.size(), parts);
  };
  const i64 firstSkill = bar().at(1);
  // The thumb touches first but doesn't move, so the page has no picture yet and the next finger
  // may take over.
  restThumb();
  beginDrag(first);
  endDrag(ninth);
  EXPECT_EQ(bar().at(9), firstSkill);

  // Now the picture exists before the thumb comes down, so the page must ignore the thumb's touch.
  beginDrag(ninth);
  restThumb();
  endDrag(first);
  EXPECT_EQ(bar().at(1), firstSkill);
}
TEST_F(SkillPages, practisedSkillRisesWithThePlayersLevel) {
  constexpr i64 thrust = 10002;  // its second level needs player level 15
  // The fixture has logged in a player of level 300, who is past the limit tested here.
  restart();
  login(Warrior, 14);
  // The practice already suffices, so only the player's level holds the skill back. Reaching level
  // 15 must raise it without a click.
  session().character.part<Skills>().known.at(thrust).exp = 1000;
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 1));
  step(0.2);
  EXPECT_EQ(the<SkillController>().getSkillInfo(thrust)->level, 2);
  // The practice left over is kept: 1000 - 400 = 600.
  EXPECT_EQ(the<SkillController>().getSkillInfo(thrust)->exp, 600);  // the level has cost 400
  EXPECT_FALSE(the<LegendSkillController>().check_skill_red());      // no button is left to press
}
TEST_F(SkillPages, unknownSkillOfANewerServerIsIgnored) {
  constexpr i64 unknown = 999999;
  server(s2c::skill_update{.hero = OfPlayer, .magic_type = unknown, .level = 1, .exp = 0});
  // Puts the unknown skill on place 1 as well, because the page opened below looks up the name and
  // icon of each skill on the bar.
  server(s2c::short_cuts{.slots = {1}, .types = {SKILL_BOX}, .ids = {unknown}});
  the<ViewManager>().open("LegendSkillSetView");
  step(0.1);
  EXPECT_TRUE(isOpen("LegendSkillSetView"));
}

TEST_F(SkillPages, heroTrainsWithPillsAndCastsSelectedSkills) {
  constexpr i64 pill = 60063001;
  const auto sumOfLevels = [&] {
    i64 sum = 0;
    for (i64 skill : LegendSkillConst::HeroskillIdTab(the<MainHeroData>().job)) sum += skills.getHeroSkillInfo(skill)->level;
    return sum;
  };
  const i64 untrained = sumOfLevels();
  give(pill, 2);
  the<BagController>().useAll(pill);
  step(0.1);
  // Two pills must give at least two levels in all, whichever skills they train.
  EXPECT_GE(sumOfLevels(), untrained + 2);  // or more, as the hero also learns in fights
  EXPECT_EQ(myself().owned(pill), 0);

  const double harmWithAllSkills = blowFactorOfHero(session());
  the<ViewManager>().open("heroSkillView");
  click("heroSkillView", "skill_item_list.1.switch_btn");
  step(0.1);
  EXPECT_FALSE(widget("heroSkillView", "skill_item_list.1.switch_btn").checked);
  // Measured after the switch has gone to the server and back, with one attacking skill fewer for
  // the hero to cast.
  const double harmWithoutOne = blowFactorOfHero(session());
  EXPECT_LT(harmWithoutOne, harmWithAllSkills);

  const double sufferedWithShield = harmToHero(session());
  // The factor scales the harm that the hero suffers: below 1 the shield absorbs some of it, and
  // switching the shield off must raise it.
  EXPECT_LT(sufferedWithShield, 1) << "the hero's fourth skill must be a shield";
  click("heroSkillView", "skill_item_list.3.switch_btn");
  step(0.1);
  EXPECT_GT(harmToHero(session()), sufferedWithShield);
  EXPECT_EQ(blowFactorOfHero(session()), harmWithoutOne) << "the shield does no harm to others";
}
TEST_F(SkillPages, pillsRaiseOnlySkillsThatCanRise) {
  constexpr i64 pill = 60060001, highest = 3;  // highest: the last level before an advance
  give(pill, 2);
  const List all = LegendSkillConst::getSkillIDs(the<MainPlayData>().job);
  // All skills stand at the level where practice alone doesn't help, except the last one, so the
  // pill has just one skill to train.
  for (i64 skill : all) session().character.part<Skills>().known[skill] = {.level = highest};
  session().character.part<Skills>().known[all.back()].level = 1;
  const auto usePill = [&] {
    the<BagController>().useItem(the<BagController>().getItemDataByTypeId(pill).front());
    step(0.1);
  };
  usePill();
  EXPECT_EQ(myself().owned(pill), 1);
  const auto& last = session().character.part<Skills>().known.at(all.back());
  // The pill's practice may be too little for a level or may be used up by one, so either sign of
  // progress counts.
  EXPECT_TRUE(last.level > 1 || last.exp > 0);
  session().character.part<Skills>().known[all.back()].level = highest;
  usePill();
  EXPECT_EQ(myself().owned(pill), 1) << "no skill can rise any more, so the pill must stay";
}
/// The page leads to a skill that can rise, but a second change must not take away what the player reads.
TEST_F(SkillPages, onlyTheFirstChangeOfTheHerosSkillsMovesTheChoice) {
  const List all = LegendSkillConst::HeroskillIdTab(the<MainHeroData>().job);
  the<ViewManager>().open("heroSkillView");
  // Row 2 becomes ready first and draws the choice. Row 1 follows and stands higher in the list,
  // yet row 2 must stay selected.
  for (const size_t changed : {2, 1}) {
    server(s2c::skill_update{.hero = OfHero, .magic_type = all[changed], .level = 1, .exp = 1'000'000});
    EXPECT_TRUE(the<LegendSkillController>().checkIsCanUpHeroSkill(all[changed]));
    EXPECT_TRUE(widget("heroSkillView", "skill_item_list.2.select").visible);
  }
}
/// At its highest level, practice makes a skill no better, so its bar is hidden.
TEST_F(SkillPages, practiceIsShownWhileItCounts) {
  constexpr i64 slash = 10001;
  the<ViewManager>().open("LegendSkillView");
  const Widget& bar = widget("LegendSkillView", "skill_item_list.0.skill_pro");
  // Levels run from 1 without gaps, so the number of rows is also the highest level.
  const i64 top = i64(getConfig("UserMagicData", slash).size());
  for (const i64 level : {i64(1), top}) {
    server(s2c::skill_update{.hero = OfPlayer, .magic_type = slash, .level = level, .exp = 5});
    // The bar must show at level 1 and be hidden at the highest level, though the practice is 5
    // both times.
    EXPECT_EQ(bar.visible, level < top) << level;
  }
}
TEST_F(SkillPages, heroSkillsNeedMeridians) {
  const i64 skill = LegendSkillConst::HeroskillIdTab(the<MainHeroData>().job).front();
  // The practice is ample, so the missing meridians are the only thing that keeps the skill from
  // rising.
  server(s2c::skill_update{.hero = OfHero, .magic_type = skill, .level = 3, .exp = 1'000'000});
  EXPECT_FALSE(the<LegendSkillController>().checkIsCanUpHeroSkill(skill));
  the<ViewManager>().open("heroSkillView");
  EXPECT_EQ(text("heroSkillView", "skill_item_list.0.labSkillStatus"), "需要1阶经脉连锁") << "a full bar would make the player buy pills";
  // Once the first set of meridians is reported, the same skill can rise and the open page must
  // drop its notice.
  server(s2c::meridians_suit_info{1});
  EXPECT_TRUE(the<LegendSkillController>().checkIsCanUpHeroSkill(skill));
  step(0.1);
  EXPECT_EQ(text("heroSkillView", "skill_item_list.0.labSkillStatus"), "");
}
/// The hero's skills are practised on at their last level. Their bars must neither begin anew there nor end up at 2200500/4800.
TEST_F(SkillPages, barOfAHeroSkillAtItsLastLevelIsFull) {
  const i64 skill = LegendSkillConst::HeroskillIdTab(the<MainHeroData>().job).front();
  const auto levels = getHeroSkillData(skill);
  const i64 top = i64(levels.size());
  const i64 most = levels[top]->req_exp;
  the<ViewManager>().open("heroSkillView");
  for (i64 practice : {0, 1'000'000}) {
    // Leaves the hero only this skill, so that the kill below has no other to train.
    session().character.part<HeroSkills>().known = {{skill, {.level = top, .exp = practice}}};
    constexpr i64 anyMonster = 10005;
    for (auto* rule : OnKill::inOrder()) rule->tell(session(), anyMonster);  // each kill trains a skill, and sends it to the client
    step(0.1);
    // Both without practice and with far too much, the bar must read as full. The global ::text
    // formats a string; the fixture's own text reads a widget.
    EXPECT_EQ(text("heroSkillView", "skill_item_list.0.skill_pro"), ::text("%s/%s", most, most)) << practice;
  }
}
