#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/rivals.h"
#include "playing.h"
#include "qngame/growth/Fabao/Fabao.h"
#include "qngame/growth/Fabao/FabaoController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/WornSuit.h"

namespace {
struct FabaoOverview : Playing {
  FabaoOverview() { login(Warrior, 300); }
  void wear(std::initializer_list<i64> stages) {
    i64 place = 0;
    for (i64 stage : stages) {
      ++place;
      Belongings(session()).put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_MAGIC_WEAPON, place, stage),
                                 .grid = place,
                                 .package_type = PACKAGE_TYPE_MAGIC_WEAPON});
    }
    step(0.3);
  }
};
}  // namespace

TEST_F(FabaoOverview, fivePiecesActivateTheirSkill) {
  wear({3, 4, 4, 5});
  open(Open::FabaoView{});
  EXPECT_EQ(text("FabaoView", "slots.0.lab_eqname"), "3阶·金");
  EXPECT_EQ(text("FabaoView", "slots.4.lab_eqname"), "土");
  EXPECT_TRUE(widget("FabaoView", "btnSkill").grey);
  EXPECT_EQ(effects("FabaoView", "effectbg"), List());
  const double harm = blowFactorOfSuits(myself(), OfPlayer);
  wear({3, 4, 4, 5, 6});
  EXPECT_GT(blowFactorOfSuits(myself(), OfPlayer), harm);
  EXPECT_FALSE(widget("FabaoView", "btnSkill").grey);
  constexpr i64 glow = 78835;
  EXPECT_EQ(effects("FabaoView", "effectbg"), List{glow});
}
TEST_F(FabaoOverview, refinedWeaponLooksLikeAHigherOne) {
  open(Open::FabaoView{});
  const auto shown = [&] { return std::string(widget("FabaoView", "slots.0.icon").child("icon").picture); };
  const std::string before = shown();
  server(s2c::S2C_MAGIC_WEAPON_INFO{the<MainPlayData>().playerId, {10}});  // eleven levels make a grade
  open(Open::FabaoView{});
  EXPECT_EQ(shown(), before);
  server(s2c::S2C_MAGIC_WEAPON_INFO{the<MainPlayData>().playerId, {11}});
  open(Open::FabaoView{});
  EXPECT_EQ(shown(), "item_21010030.png");
  wear({10});  // a weapon of stage 10 would look worse with the icon of stage 3
  EXPECT_EQ(shown(), "item_21010100.png");
  server(s2c::S2C_MAGIC_WEAPON_INFO{the<MainPlayData>().playerId, {-greatestNumber}});  // an invalid level counts as the lowest grade
  the<ViewManager>().open("FabaoJinglanView");
  EXPECT_EQ(text("FabaoJinglanView", "eqlist.0.lab_level"), "下品+0");
}
TEST_F(FabaoOverview, refinementEndsWithTheHighestGrade) {
  constexpr i64 firstPlace = 1;
  const i64 highestLevel = std::ssize(getConfig("MagicWeaponAdditionData", firstPlace));  // the table has a row for each level
  EXPECT_EQ(getlevelstr(highestLevel), "神品+10");
}
TEST_F(FabaoOverview, showsOtherPlayersToo) {
  const i64 other = rivalAt(1).id;
  the<RoleController>().queryRole(other);
  step(0.3);
  open(Open::FabaoView{other});
  EXPECT_NE(text("FabaoView", "slots.0.lab_eqname").find("阶·金"), std::string::npos);
  EXPECT_GT(the<FabaoController>().getJinglanLevel(1, other), 0);
}
