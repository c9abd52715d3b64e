/*
 * Logs in a level 100 mage and checks how changes to gear, items, gold, settings and ranks come
 * back to the client. A test that changes something acts through a controller, a sent message or
 * the server's session, then calls step(0.2) so that messages can travel both ways, and only then
 * reads the client's state. Values for comparison are read before the action.
 */
#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/contests/Rank/RankController.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Skill/SkillController.h"
#include "seen.h"

/// What the player owns, and each change of it from the press to the server and back.
struct Owning : Playing {
  Owning() { login(Mage, 100); }
  BagController& bag = the<BagController>();
  // If the player owns no such item, at throws and the test ends at once.
  Item first(i64 item_type) { return bag.getItemDataByTypeId(item_type).at(0); }
  i64 money(Money m) { return the<MainPlayData>().getPlayerMoneyByType(m); }
};

TEST_F(Owning, theReadyCharacterOwnsEverything) {
  EXPECT_EQ(the<MainPlayData>().job, Mage);
  EXPECT_TRUE(the<MainHeroData>().exists());
  EXPECT_EQ(bag.getItemDatasByPackageType(PACKAGE_TYPE_EQUIP_NORMAL).size(), 10u);
  EXPECT_EQ(bag.getItemDatasByPackageType(PACKAGE_TYPE_HERO_ZSZB).size(), 10u);
  constexpr i64 firstSkillOfMages = 20001, thirdSkillOfMages = 20003;
  constexpr i64 thirdSlot = 3;  // of the bar with skills
  EXPECT_TRUE(the<SkillController>().getSkillInfo(firstSkillOfMages));
  EXPECT_EQ(the<SkillController>().getHaveSetSkill(thirdSkillOfMages), thirdSlot);
  EXPECT_GT(money(YuanBao), 0);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>());
  for (auto package : {PACKAGE_TYPE_EQUIP_NORMAL, PACKAGE_TYPE_HERO_ZSZB})
    for (auto& [position, item] : bag.getItemDatasByPackageType(package)) EXPECT_TRUE(getItemData(item.item_type)) << item.item_type;
}
TEST_F(Owning, putOnGearSwapsPlacesWithTheFormerPiece) {
  goToTown();  // nobody hunts in the town, so the player finds nothing meanwhile
  // This and the worn piece are copies, so the ids and cells from before the swap remain for
  // comparison.
  const Item better = first(1012090);
  const Item worn = *bag.getHasWearEquipByPos(POSITION_WEAPON);
  const i64 power = the<MainPlayData>().fight;
  bag.equipPutOn(better);
  step(0.2);
  EXPECT_EQ(bag.getHasWearEquipByPos(POSITION_WEAPON)->item_id, better.item_id);
  EXPECT_EQ(bag.getItemDataByItemId(worn.item_id)->grid, better.grid);
  EXPECT_GT(the<MainPlayData>().fight, power);
  bag.equipPutOff(*bag.getHasWearEquipByPos(POSITION_WEAPON));
  step(0.2);
  EXPECT_FALSE(bag.getHasWearEquipByPos(POSITION_WEAPON));
  EXPECT_FALSE(the<ViewManager>().isOpened("GainTips"));  // the player has gained nothing
}
TEST_F(Owning, soldThingsBecomeGold) {
  constexpr i64 stones = 60020001;
  const i64 had = bag.getItemCount(stones);
  const i64 coins = money(GoldCoin);
  bag.sell(first(stones), 99);
  step(0.2);
  EXPECT_EQ(bag.getItemCount(stones), had - 99);
  EXPECT_EQ(money(GoldCoin), coins + 99 * getItemData(stones)->price_money);
}
TEST_F(Owning, anItemWithoutARecipeCannotBeMade) {
  constexpr i64 withoutRecipe = 5, stones = 60020001, num = 1;
  // Sent as a bare message, so that no window can hold the request back before the server judges
  // it.
  send<c2s::item_formula>(withoutRecipe, List{first(stones).item_id}, num, OfPlayer);
  step(0.2);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"未找到合成配置"});
}
TEST_F(Owning, anUnknownItemIsReportedAndNotGiven) {
  constexpr i64 mistyped = 60035099;
  Belongings(session()).give(mistyped, 3);
  step(0.2);
  EXPECT_EQ(bag.getItemCount(mistyped), 0);
  // Taking the errors out also leaves the client's list empty, since errors that remain would fail
  // the test.
  EXPECT_NE(std::exchange(errors(), {}).at(0).find("60035099"), std::string::npos);
}
TEST_F(Owning, settingsAndRanksAreSentBack) {
  auto& settings = the<setController>();
  constexpr i64 upToLevel5 = 3;  // the number of this choice
  settings.setSetValue(SET_TYPE_MUSIC, 0);
  settings.setSetValue(SET_TYPE_TLCK_RECYCLE, upToLevel5);
  step(0.2);
  // Drops the client's own copy; otherwise the checks after the query could pass without the
  // server having stored anything. The 0 shows that the copy is gone.
  the<MainPlayData>().forget();
  EXPECT_EQ(settings.getRecycleValue(SET_TYPE_TLCK_RECYCLE), 0);
  the<GlobalController>().queryModuleInfo(NEW_SET_MODE_TYPE_1);
  step(0.2);
  EXPECT_FALSE(settings.isPlayMusic());
  // The setting holds the number of the choice, 3, but this getter returns the level that it
  // stands for, 5.
  EXPECT_EQ(settings.getRecycleValue(SET_TYPE_TLCK_RECYCLE), 5);
  // The later places are asked for first: both answers must still join into one list of 15 with
  // the highest values in front.
  the<RankController>().query_rank_info(RANK_TYPE_LEVEL, 11, 15);
  the<RankController>().query_rank_info(RANK_TYPE_LEVEL, 1, 10);
  step(0.2);
  const auto& ranks = the<RankController>().getRankData(RANK_TYPE_LEVEL);
  ASSERT_EQ(ranks.size(), 15u);
  EXPECT_TRUE(std::ranges::is_sorted(ranks, std::greater(), &RankEntry::value));
}
