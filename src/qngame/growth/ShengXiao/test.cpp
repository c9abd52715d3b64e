#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/growth/ShengXiao/messages.h"
#include "qngame/shared/item/BagController.h"

namespace {
struct ShengXiaoTest : Playing, testing::WithParamInterface<bool> {
  const bool hero = GetParam();
  ShengXiaoTest() { login(Warrior, 300); }
  void put(i64 sign, i64 level) {
    Belongings(session()).put(
        {.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, sign, level, hero ? heroOf(session()) : playerOf(session())),
         .grid = sign,
         .package_type = zodiacPackage(hero)});
    step(0.3);
  }
};
}  // namespace
INSTANTIATE_TEST_SUITE_P(Both, ShengXiaoTest, testing::Bool());

TEST_P(ShengXiaoTest, firstPiecesAndWholeSuitsAreCelebrated) {
  auto& views = the<ViewManager>();
  EXPECT_FALSE(views.isOpened("ShengXiao"));
  const std::string page = hero ? "ShengXiaoEquipView2" : "ShengXiaoEquipView";
  views.open(page);
  click(page, "lv_list.2");
  click(page, "btnFusion");
  step(0.3);
  const auto& worn = the<BagController>().getItemDatasByPackageType(zodiacPackage(hero));
  ASSERT_TRUE(worn.contains(3));
  EXPECT_EQ(getJobByItemType(worn.at(3).item_type), characterOf(hero).job);
  EXPECT_TRUE(views.isOpened("ShengXiao"));
  EXPECT_TRUE(widget("ShengXiao", "signs.2.sxzbtag").visible);  // the piece is still flying to its place
  step(1);
  EXPECT_FALSE(widget("ShengXiao", "signs.2.sxzbtag").visible);

  // Of the twelve signs, 3, 6, 9 and 12 were empty at the start. 3 has just been filled.
  for (i64 sign : {6, 9}) put(sign, 1);
  EXPECT_FALSE(views.isOpened("ShengXiaoActive"));
  put(12, 2);                                       // makes the suit whole
  EXPECT_FALSE(views.isOpened("ShengXiaoActive"));  // its last piece is still flying
  step(0.6);
  EXPECT_NE(text("ShengXiaoActive", "lab_title").find("生肖套装·一阶"), std::string::npos);
  views.close("ShengXiaoActive");
  put(12, 3);  // doesn't raise the suit, which has the level of its lowest piece
  step(1);
  EXPECT_FALSE(views.isOpened("ShengXiaoActive"));
}

/// While the player looks at other signs, hunting goes on and brings essence: the list must not jump back.
TEST_P(ShengXiaoTest, listStaysWhereThePlayerLooks) {
  const std::string page = hero ? "ShengXiaoEquipView2" : "ShengXiaoEquipView";
  constexpr i64 essence = 60036101;
  constexpr float further = 200;
  the<ViewManager>().open(page);
  step(0.3);
  auto& list = widget(page, "lv_list");
  list.scrollTo(further);
  Belongings(session()).give(essence, 5);
  step(0.5);
  EXPECT_EQ(list.scrolling->offset, further);
}
TEST_P(ShengXiaoTest, leastEnhancedPieceIsInSight) {
  constexpr i64 signs = 12;
  const std::string page = hero ? "sxqhHeroView" : "sxqhRoleView";
  List enhanced;
  for (i64 sign = 1; sign <= signs; ++sign) {
    put(sign, 1);
    if (sign < signs) enhanced.push_back(sign);
  }
  const i64 me = the<MainPlayData>().playerId;
  const List levels(enhanced.size(), 1);
  if (hero)
    server(s2c::hero_sx_addition_info{me, enhanced, levels});
  else
    server(s2c::user_sx_addition_info{me, enhanced, levels});
  the<ViewManager>().open(page);
  EXPECT_GT(widget(page, "lv1").scrolling->offset, 0);
}
