#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/growth/JueXue/JueXueController.h"
#include "qngame/shared/item/BagController.h"

TEST(ArtsRules, tenLevelsAreATier) {
  EXPECT_EQ(getLvstr(0), (TierStar{0, 0}));
  EXPECT_EQ(getLvstr(10), (TierStar{1, 10}));
  EXPECT_EQ(getLvstr(11), (TierStar{2, 1}));
  EXPECT_EQ(getLvstr(20), (TierStar{2, 10}));
}

namespace {
struct Arts : Playing {
  Arts() { login(Warrior, 300); }
  JueXueController& arts = the<JueXueController>();
  static const ArtsLines& lines() { return myself().told<ArtsLines>(); }
};
}  // namespace
TEST_F(Arts, essenceComesFromItemsAndPaysForLevels) {
  constexpr i64 line = 2;
  EXPECT_TRUE(arts.checkJueXueRed(line));  // the first level takes no essence
  the<ViewManager>().open("JueXueView");
  EXPECT_EQ(text("JueXueView", "curAtrrList.0.attrvalue"), "0");  // the attributes of the first level, with the value 0
  const i64 strength = the<MainPlayData>().fight;
  const i64 ofHero = the<MainHeroData>().fight;
  send<c2s::up_god_weapon_level>(line);
  step(0.5);
  EXPECT_EQ(lines().levels[line], 1);
  EXPECT_GT(the<MainPlayData>().fight, strength);
  EXPECT_GT(the<MainHeroData>().fight, ofHero);
  EXPECT_FALSE(arts.checkJueXueRed(line));
  EXPECT_EQ(stepOfArts({myself()}, line).can(), Can(JueXueConst::JH_GET_ID(line)));  // the missing essence is reported first

  Belongings(session(), Belongings::Silent).give(JueXueConst::JH_GET_ID(line), 15);
  Belongings(session()).tellAll();  // sends the whole bag, whose items no popup announces or offers
  step(0.5);
  the<ViewManager>().close("JueXueView");
  openAt("JueXueBaseView", List{line});
  click("JueXueView", "btn_up");  // offers to use the essence in the bag
  the<ViewManager>().close("GainTips");
  click("QuestionView", "btnFirst");
  step(0.5);
  EXPECT_EQ(lines().essence[line], 15000);
  EXPECT_EQ(plainText(text("GainTips", "line_1.lab")), "金刚精华 +15000");  // the amount of essence, not the number of items
  send<c2s::up_god_weapon_level>(line);
  step(0.5);
  EXPECT_EQ(lines().levels[line], 2);
  EXPECT_EQ(lines().essence[line], 1000);
}
/// A level costs the same essence in each line, so it must also bring about as much combat power in each.
TEST_F(Arts, allLinesAreWorthTheirEssence) {
  const auto worth = [](i64 line, i64 level) {
    return fightCapacity(nth(table<GodWeaponData>().group(line), level).attribute_id, Warrior);
  };
  for (i64 line = 2; line <= JueXueConst::JUEXUE_NUM; ++line)
    for (const i64 level : {1, 20, 45, 60}) EXPECT_GT(worth(line, level), worth(1, level) / 3) << line << ", level " << level;
}
/// A player who stays on one map fights the same boss again and again, but needs essence for all lines.
TEST_F(Arts, oneBossLeavesEssenceForEveryLine) {
  constexpr i64 bossOfAField = 1560200;
  const auto owned = [this](i64 line) { return Belongings(session()).count(JueXueConst::JH_GET_ID(line)); };
  std::map<i64, i64> before;
  for (i64 line = 1; line <= JueXueConst::JUEXUE_NUM; ++line) before[line] = owned(line);
  for (i64 fights = 0; fights < JueXueConst::JUEXUE_NUM; ++fights)
    for (auto* kill : OnKill::inOrder()) kill->tell(session(), bossOfAField);
  for (auto [line, had] : before) EXPECT_GT(owned(line), had) << line;
}
/// A player with two books of a skill learns it from the first one. The second one must not be used up for nothing.
TEST_F(Arts, skillStrengthensItsLineOnce) {
  send<c2s::up_god_weapon_level>(1);  // at level 0, a line has no attributes that the skill could raise
  const i64 book = JueXueConst::JXSKILL_REQ_ITEM(1);
  Belongings(session()).give(book, 2);
  step(0.5);
  const i64 strength = the<MainPlayData>().fight;

  openAt("JueXueBaseView", List{1});
  EXPECT_TRUE(widget("JueXueView", "btnSkill").redDot);
  click("JueXueView", "btnSkill");
  click("JueXueSkillView", "btn");  // uses a book
  step(0.5);
  EXPECT_FALSE(widget("JueXueView", "btnSkill").redDot);
  the<BagController>().useItem(the<BagController>().getItemDataByTypeId(book).front());
  step(0.5);

  EXPECT_GT(the<MainPlayData>().fight, strength);
  EXPECT_EQ(the<BagController>().getItemCount(book), 1);
}
TEST_F(Arts, onlyNewStarsBurst) {
  for (auto [line, level] : {std::pair(1, 2), {2, 8}}) session().send(s2c::shenbing_level_info{.type = line, .level = level, .data = 0});
  step(0.2);
  openAt("JueXueBaseView", List{1});
  step(0.2);
  const auto bursts = [this] {
    constexpr i64 burst = 79854;
    size_t all = 0;
    for (auto& star : widget("JueXueView", "stars").children) all += size_t(std::ranges::count(star->getEffects(), burst));
    return all;
  };
  the<ViewManager>().getOpenedUI("JueXueBaseView")->jump(List{2});
  EXPECT_EQ(bursts(), 0u);
  session().send(s2c::shenbing_level_info{.type = 2, .level = 9, .data = 0});
  step(0.2);
  EXPECT_EQ(bursts(), 1u);
}
