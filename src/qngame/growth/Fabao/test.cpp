/*
 * Plays through the magic weapons and the artifacts with a client and a local server. The fixtures
 * log in a warrior; the tests then put items into the server's belongings or send messages, let
 * time pass with step(), and compare widgets and facts. Some tests pass an S2C_MAGIC_WEAPON_INFO
 * directly to reach levels without paying for them.
 */
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/rivals.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/growth/Fabao/Fabao.h"
#include "qngame/growth/Fabao/FabaoController.h"
#include "qngame/growth/Fabao/Lingbao.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/WornSuit.h"

namespace {
struct FabaoOverview : Playing {
  FabaoOverview() { login(Warrior, 300); }
  // The stages fill the places from 1 upwards, and places beyond the list keep what they have:
  // wear({10}) replaces the first weapon alone.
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
  // Four pieces leave the fifth place empty, so its name has no stage and the skill stays grey.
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
  // Level 10 is still grade 0, which keeps the ordinary icon. Level 11 is grade 1 and asks for the
  // icon of stage 1 + 2 * 1 = 3, above the stage 1 of the starting weapon.
  server(s2c::S2C_MAGIC_WEAPON_INFO{the<MainPlayData>().playerId, {10}});  // eleven levels make a grade
  open(Open::FabaoView{});
  EXPECT_EQ(shown(), before);
  server(s2c::S2C_MAGIC_WEAPON_INFO{the<MainPlayData>().playerId, {11}});
  open(Open::FabaoView{});
  EXPECT_EQ(shown(), "item_21010030.png");
  click("FabaoView", "slots.0");
  EXPECT_EQ(widget("ItemTipView", "icon").picture, "item_21010030.png");
  the<ViewManager>().close("ItemTipView");
  wear({10});  // a weapon of stage 10 would look worse with the icon of stage 3
  EXPECT_EQ(shown(), "item_21010100.png");
  // FabaoGrade::of turns anything up to 0 into grade 0 and star 0, so the name is never looked up
  // with a negative index.
  server(s2c::S2C_MAGIC_WEAPON_INFO{the<MainPlayData>().playerId, {-greatestNumber}});  // an invalid level counts as the lowest grade
  the<ViewManager>().open("FabaoJinglanView");
  EXPECT_EQ(text("FabaoJinglanView", "eqlist.0.lab_level"), "下品+0");
}
TEST_F(FabaoOverview, lackingLevelIsNamedBeforeLackingMaterial) {
  wear({2});  // the next stage requires a level
  constexpr i64 shards = 60033001;
  // All shards go, so the material is lacking in both checks below. The first finds it as the only
  // obstacle; once the level is lowered as well, the level must be named instead.
  ASSERT_TRUE(Belongings(session()).take(shards, myself().owned(shards)));
  step(0.3);
  const auto refusal = [] { return FabaoCraft({myself()}, FabaoCraft::kinds[0]).steps.front().can(); };
  EXPECT_EQ(refusal().item, shards);
  EXPECT_EQ(refusal().why, "");  // the page then names the item itself
  the<MainPlayData>().updateAll({ROLEATTRIB_METEM_LEVEL}, {0});
  EXPECT_EQ(refusal().why, "需要1转");
}
TEST_F(FabaoOverview, refinementEndsWithTheHighestGrade) {
  constexpr i64 firstPlace = 1;
  const i64 highestLevel = std::ssize(getConfig("MagicWeaponAdditionData", firstPlace));  // the table has a row for each level
  // A table of 54 rows fits this: 54 = 4 * 11 + 10, the fifth name with ten stars.
  EXPECT_EQ(getlevelstr(highestLevel), "神品+10");
}
TEST_F(FabaoOverview, showsOtherPlayersToo) {
  const i64 other = rivalAt(1).id;
  the<RoleController>().queryRole(other);
  step(0.3);
  open(Open::FabaoView{other});
  EXPECT_NE(text("FabaoView", "slots.0.lab_eqname").find("阶·金"), std::string::npos);
  EXPECT_GT(the<FabaoController>().getJinglanLevel(1, other), 0);
  constexpr i64 highestGrade = 44;
  // Level 44 is grade 4 and asks for the icon of stage 1 + 2 * 4 = 9. The items of other players
  // have no item_id, so this checks that the slot and the tip still agree on the picture.
  server(s2c::S2C_MAGIC_WEAPON_INFO{other, {highestGrade}});
  open(Open::FabaoView{other});
  const std::string shown = widget("FabaoView", "slots.0.icon").child("icon").picture;
  click("FabaoView", "slots.0");
  EXPECT_EQ(widget("ItemTipView", "icon").picture, shown);
}

namespace {
struct Artifacts : Playing {
  static constexpr i64 first = 60271001, second = 60271002, essence = 60272001;
  Artifacts() { login(Warrior, 300); }
  // Works the steps out anew from the present facts. It returns a copy because the Lingbao ends
  // with the function, and the place must be one that exists.
  static const Lingbao::Treasure stepOf(i64 place) {
    const Lingbao now({myself()});
    return *std::ranges::find(now.steps, place, &Lingbao::Treasure::place);
  }
  void slayABoss() {
    constexpr i64 boss = 20700210, field = 105;
    World(session()).fight(field, std::array{Foes{boss}});
    step(0.3);
    World(session()).beatFoes(deadly);
    step(0.3);
  }
};
}  // namespace

TEST_F(Artifacts, areWokenAndRaisedAsFarAsTheDharmaAllows) {
  Belongings(session()).give(first, 1);
  Belongings(session()).give(essence, 100);
  Belongings(session()).give(Lingbao::arenaPoints, 1390);
  const i64 power = myself().character(OfPlayer).fight;
  the<ViewManager>().open("LingbaoView");
  const auto raise = [this](i64 place, int presses) {
    for (int press = 0; press < presses; ++press) send<c2s::up_lingbao>(place);
    step(0.3);
  };
  // The first request uses the item to wake the artifact. The two after it are refused, since
  // level 1 demands a dharma that isn't there yet, so the level stays 0.
  send<c2s::up_lingbao>(1);
  raise(1, 2);  // the dharma is still asleep
  EXPECT_EQ(myself().owned(first), 0);
  EXPECT_TRUE(stepOf(1).isAwake);
  EXPECT_EQ(stepOf(1).level, 0);
  raise(LINGBAO_DHARMA, 2);  // the first level is free, the second one takes all points
  // These two requests find no points left and must change nothing: the dharma stays at level 2.
  raise(LINGBAO_DHARMA, 2);
  EXPECT_EQ(stepOf(LINGBAO_DHARMA).level, 2);
  EXPECT_EQ(myself().owned(Lingbao::arenaPoints), 0);
  raise(1, 2);
  EXPECT_EQ(stepOf(1).level, 2);
  // The two levels cost 5 and 6 of the essence, which leaves 89.
  EXPECT_EQ(myself().owned(essence), 100 - 5 - 6);
  EXPECT_GT(myself().character(OfPlayer).fight, power);
}
TEST_F(Artifacts, comeWithTheFirstBossOfEachDay) {
  slayABoss();
  // The second boss of the same day must leave nothing, neither another copy of the first item nor
  // the second one.
  slayABoss();
  EXPECT_EQ(myself().owned(first), 1);
  EXPECT_EQ(myself().owned(second), 0);
  // Moves the server's calendar on by one day in seconds. The first item is still unused in the
  // bag, so the next boss has to leave the second one.
  getServer().calendar.ahead += 24 * 3600;
  slayABoss();
  EXPECT_EQ(myself().owned(second), 1);
}
