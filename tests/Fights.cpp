#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "seen.h"

/// Strength decides fights: what windows show of the player, and the level of the monster.
struct Fights : Playing {
  static constexpr i64 weakBoss = 1050200, lord = 7120200;  // of level 26, and beyond all levels
  void beNewcomer(i64 level) {
    login(Warrior, 1);
    EXPECT_TRUE(raiseLevels(session(), OfPlayer, level - 1));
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
/// At every level the same fight says what equipment is worth.
TEST_F(Fights, equipmentShortensThem) {
  constexpr i64 turn = 10000;
  for (auto [level, turns] : {std::pair(12, 0), {40, 0}, {75, 0}, {100, 3}, {120, 5}}) {
    restart();
    beNewcomer(level);
    setTurns(session(), OfPlayer, turns);
    Belongings own(session());
    for (auto& [cell, piece] : Package(own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL))) own.remove(piece, 1);
    tellFight(session());
    const auto chance = [&] { return odds(mightOf(session(), OfPlayer), mightOfMonster(stature(level, turns), 2)); };
    const double before = chance();
    for (i64 position = POSITION_WEAPON; position <= 10; ++position)
      own.put({.item_type = bestPieceFor(playerOf(session()), position, turns ? turn * turns : level),
               .grid = position,
               .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
    tellFight(session());
    EXPECT_GT(chance(), 2 * before) << level;
  }
}
TEST_F(Fights, theReadyCharacterMeetsItsMasters) {
  login(Warrior, 300);
  EXPECT_EQ(fell(weakBoss), 1);
  EXPECT_GT(fell(lord), 5);           // no dungeon asks for more than its door
  setTurns(session(), OfPlayer, 30);  // behind this one
  EXPECT_EQ(fell(lord), 0);
  EXPECT_GT(World(session()).lifeOfFoes(), 0.5);
}
TEST_F(Fights, whoIsFarTooWeakIsToldBeforeHeGoesIn) {
  constexpr i64 deepField = 128;  // for seven turns
  beNewcomer(150);
  setTurns(session(), OfPlayer, 7);
  const i64 home = the<MainPlayData>().mapId;
  send<c2s::enter_boss_map>(deepField);
  step(0.3);
  EXPECT_EQ(tipsSeen(*this).back(), "这里的首领远强于你，仍要前往请再点一次");
  EXPECT_EQ(the<MainPlayData>().mapId, home);
  send<c2s::enter_boss_map>(deepField);
  step(0.3);
  EXPECT_EQ(the<MainPlayData>().mapId, deepField);
}
/// Each attribute that tables give makes a difference to a blow, given or taken.
TEST_F(Fights, everyAttributeCounts) {
  using enum Attr;
  const auto harm = [](const Might& by, const Might& victim) {
    std::mt19937 dice;
    double sum = 0;
    for (int blows = 0; blows < 2000; ++blows) sum += double(by.strike(victim, 1, dice).damage);
    return sum;
  };
  Attributes usual;
  for (Attr a : {atk_min, def_min, mdef_min, max_hp}) usual[a] = 1000;
  for (Attr a : {atk_max, def_max, mdef_max}) usual[a] = 2000;
  const Might player{usual, Warrior}, monster{usual};
  const auto with = [&](Might who, Attr a, double value) { return who.has[a] += value, who; };
  for (Attr a : {holy_atk, boss_holy_atk, sp_atk, jx_atk, hx_atk_zj, critical_damage, mon_critical_damage})
    EXPECT_GT(harm(with(player, a, 500), monster), 1.02 * harm(player, monster)) << int(a);
  for (Attr a : {damage_deepen, boss_damage_deepen_percent, critical, mon_critical, rift_deepen, atk_inc, def_ign, atk_addition})
    EXPECT_GT(harm(with(with(player, a, 5000), mon_critical_damage, 500), monster), harm(with(player, mon_critical_damage, 500), monster))
        << int(a);
  EXPECT_GT(harm(with(player, lucky, 9), monster), harm(player, monster));
  for (Attr a : {pk_damage_deepen_percent, warr_sup}) EXPECT_GT(harm(with(player, a, 5000), player), harm(player, player)) << int(a);
  for (Attr a : {pk_damage_derate_percent, warr_res, atk_dec, damage_derate_percent, tenacity, def_addition})
    EXPECT_LT(harm(player, with(player, a, 5000)), harm(player, player)) << int(a);
  for (Attr a : {boss_damage_derate, def_addition, mdef_addition}) EXPECT_LT(harm(monster, with(player, a, 5000)), harm(monster, player));
  for (Attr a : {flee, boss_fixed_dmg_derate}) EXPECT_LT(harm(monster, with(player, a, 40)), harm(monster, player));
}
TEST_F(Fights, noStrengthIsTooMuch) {
  login(Warrior, 300);
  Attributes everything;
  for (size_t a = 0; a < attrCount; ++a) everything[Attr(a)] = 1e12;
  std::mt19937 dice;
  const Might strongest{everything, Warrior}, weakest{{}, Mage}, last = mightOfMonster(10000, 2);
  for (auto& by : {strongest, weakest, last})
    for (auto& victim : {strongest, weakest, last}) {
      const auto blow = by.strike(victim, 1, dice);
      EXPECT_TRUE(blow.damage > 0 || blow.type == DAMAGE_MISS) << blow.damage;
    }
}
