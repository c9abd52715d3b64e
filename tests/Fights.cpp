#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Skill/SkillConsts.h"

/// Strength decides fights: what windows show of the player, and the level of the monster.
struct Fights : Playing {
  static constexpr i64 weakBoss = 1050200, lord = 7120200;  // of level 26, and beyond all levels
  void beNewcomer(i64 level) {
    login(Warrior, 1);
    EXPECT_TRUE(raiseLevels(session(), false, level - 1));
    step(1.1);
  }
  /// How many blows the boss takes; 0: the player falls.
  int fell(i64 boss) {
    World world(session());
    world.fight(105, std::array{Foes{boss}});
    world.healAll();
    for (int blows = 1; !world.isBeaten(); ++blows) {
      step(0.6);
      send<c2s::attack>(the<TargetController>().getNearestMonster(), i64(MAGICMAGA_SLP), i64(0), i64(0));
      step(0.05);
      if (!world.countFoes()) return blows;
    }
    return 0;
  }
};
TEST_F(Fights, aBetterWeaponShortensThem) {
  beNewcomer(40);
  const int before = fell(weakBoss);
  Belongings(session()).put({.item_type = bestPieceFor(playerOf(session()), POSITION_WEAPON, 8),
                             .grid = POSITION_WEAPON,
                             .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  tellFight(session());
  const int after = fell(weakBoss);
  EXPECT_GT(after, 0);
  EXPECT_LT(after, 0.7 * before);
}
TEST_F(Fights, theReadyCharacterMeetsItsMasters) {
  login(Warrior, 300);
  EXPECT_EQ(fell(weakBoss), 1);
  EXPECT_GT(fell(lord), 5);        // no dungeon asks for more than its door
  setTurns(session(), false, 30);  // behind this one
  EXPECT_EQ(fell(lord), 0);
  EXPECT_GT(World(session()).lifeOfFoes(), 0.5);
}
TEST_F(Fights, noStrengthIsTooMuch) {
  login(Warrior, 300);
  Attributes everything;
  for (size_t a = 0; a < attrCount; ++a) everything[Attr(a)] = 1e12;
  std::mt19937 dice;
  const Might strongest = mightOf(everything, Warrior), weakest = mightOf({}, Mage), last = mightOfMonster(1'000'000, 2);
  for (auto& by : {strongest, weakest, last})
    for (auto& victim : {strongest, weakest, last}) {
      const auto blow = by.strike(victim, 1, dice);
      EXPECT_TRUE(blow.damage > 0 || blow.type == DAMAGE_MISS) << blow.damage;
    }
}
