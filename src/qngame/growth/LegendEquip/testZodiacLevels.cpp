#include <set>

#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/growth/LegendEquip/ZodiacLevels.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Success.h"
#include "seen.h"

namespace {
struct ZodiacLevelsPage : Playing {
  static constexpr i64 turnsOfSeventh = 14;
  static constexpr i64 fifth = 8011050, sixth = 8011060, seventh = 8011070;  // levels of the piece for the first sign
  ZodiacLevelsPage() {
    login(Warrior, 300);
    setTurns(session(), OfPlayer, turnsOfSeventh);
    step(0.3);
  }
  void wearAll(i64 level) {
    for (i64 sign = 1; sign <= 12; ++sign)
      Belongings(session()).put(
          {.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, sign, level), .grid = sign, .package_type = PACKAGE_TYPE_SXZB});
    constexpr i64 essence = 60036101;
    Belongings(session()).give(essence, 900);  // for the pieces of the next level
    step(1);
    for (auto view : {"ShengXiaoActive", "ShengXiao"}) the<ViewManager>().close(view);  // they have opened for the new pieces
  }
};
}  // namespace

TEST_F(ZodiacLevelsPage, levelOpensWithTheWholeSetBelowIt) {
  EXPECT_EQ(ZodiacLevels({myself()}).levels.size(), 1u);
  the<ViewManager>().open("SXSynthesis");
  EXPECT_TRUE(widget("SXSynthesis", "btnGo").visible);
  dropTips(*this);
  click("SXSynthesis", "itemlist.0.btn");
  step(0.3);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"穿戴整套5阶生肖后解锁"});

  wearAll(6);
  EXPECT_EQ(ZodiacLevels({myself()}).levels.size(), 3u);  // levels 6 and 7, and the closed level 8
  EXPECT_FALSE(widget("SXSynthesis", "btnGo").visible);
  click("SXSynthesis", "equipList.1");
  click("SXSynthesis", "itemlist.0.btn");
  step(0.3);
  EXPECT_EQ(the<BagController>().getHasWearEquipByPos(1, PACKAGE_TYPE_SXZB)->item_type, seventh);
  click("SXSynthesis", "itemlist.0.btn");  // no better than the worn piece
  EXPECT_TRUE(the<ViewManager>().isOpened("QuestionView"));
}

/// A newly made piece is worn at once, so the player must be able to wear it.
TEST_F(ZodiacLevelsPage, pieceCanBeMadeOnceItCanBeWorn) {
  wearAll(6);
  const auto turnTo = [&](i64 turns) {
    setTurns(session(), OfPlayer, turns);
    step(1);
  };
  turnTo(turnsOfSeventh - 1);
  EXPECT_FALSE(ZodiacLevels({myself()}).isRed());
  the<ViewManager>().open("SXSynthesis");
  click("SXSynthesis", "equipList.1");
  const auto wornAfterAPress = [&] {
    dropTips(*this);
    click("SXSynthesis", "itemlist.0.btn");
    step(0.3);
    return the<BagController>().getHasWearEquipByPos(1, PACKAGE_TYPE_SXZB)->item_type;
  };
  EXPECT_FALSE(widget("SXSynthesis", "itemlist.0.btn").flashing);
  EXPECT_EQ(wornAfterAPress(), sixth);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"等级不足，无法合成"});
  turnTo(turnsOfSeventh);
  EXPECT_TRUE(ZodiacLevels({myself()}).isRed());
  EXPECT_TRUE(widget("SXSynthesis", "itemlist.0.btn").flashing);
  EXPECT_EQ(wornAfterAPress(), seventh);
  EXPECT_EQ(effects("SXSynthesis", "itemlist.0.itemnode"), List{successBurst});
}

/// The page opens at the first level with a piece to make. Late in the game, the list must scroll to show that level.
TEST_F(ZodiacLevelsPage, levelInWhichThePageOpensIsInSight) {
  constexpr i64 turnsOfHighest = 60, highest = 15;
  setTurns(session(), OfPlayer, turnsOfHighest);
  wearAll(highest - 1);
  the<ViewManager>().open("SXSynthesis");
  const auto& rows = widget("SXSynthesis", "equipList").children;
  const auto chosen = std::ranges::find_if(rows, [](auto& row) { return row->child("select").visible; });
  ASSERT_NE(chosen, rows.end());
  EXPECT_EQ((*chosen)->child("labname").text, "15阶生肖");
}

TEST_F(ZodiacLevelsPage, makingAndWearingNeedTheSameLevel) {
  const auto expectLevelOfWearing = [](i64 piece, i64 levelOfMaking) {
    if (getNewItemType(piece) == ITEM_SORT_SXZB) EXPECT_EQ(levelOfMaking, getItemData(piece)->level_require) << piece;
  };
  for (auto& made : table<ItemFormulaData>().all()) expectLevelOfWearing(made.itemtype, made.req_level);
  for (auto& raised : table<ItemUpgradeData>().all()) expectLevelOfWearing(raised.target_itemtype, raised.req_level);
}

/// If the piece stayed in the bag, the page would offer it again, and players would pay for more of them.
TEST_F(ZodiacLevelsPage, pieceIsWornAtOnceEvenWithAFullBag) {
  constexpr i64 common = 1011030;
  wearAll(5);
  Belongings own(session());
  while (own.freeCell()) own.give(common);
  step(1);
  the<ViewManager>().open("SXSynthesis");
  click("SXSynthesis", "itemlist.0.btn");
  step(0.3);
  EXPECT_EQ(the<BagController>().getHasWearEquipByPos(1, PACKAGE_TYPE_SXZB)->item_type, sixth);
  EXPECT_EQ(the<BagController>().getItemCount(fifth, PACKAGE_TYPE_BOSS_PRIZE_STORAGE), 1);  // the replaced piece waits outside the bag
}

TEST_F(ZodiacLevelsPage, missingSetLeadsToItsBosses) {
  the<ViewManager>().open("SXSynthesis");
  click("SXSynthesis", "btnGo");
  ASSERT_TRUE(the<ViewManager>().isOpened("BossFieldView_2"));
  EXPECT_NE(text("BossFieldView_2", "labMonsterName").find("生肖"), std::string::npos);
}

TEST_F(ZodiacLevelsPage, bossesDropAllTwelveSigns) {
  constexpr i64 overlord = 1160300, field = 105;
  std::set<i64> signs;
  for (int times = 0; times < 400; ++times) {
    World(session()).fight(field, std::array{Foes{overlord}});
    World(session()).beatFoes(deadly);
    for (auto& drop : session().character.temporary<WorldState>().drops)
      if (getNewItemType(drop.info.item_type) == ITEM_SORT_SXZB) signs.insert(getEquipPosByItemType(drop.info.item_type));
  }
  EXPECT_EQ(signs.size(), 12u);
}
