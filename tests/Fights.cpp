#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/combat.h"
#include "localserver/dungeon.h"
#include "localserver/growth.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Skill/SkillConsts.h"
#include "qngame/world/Skill/trained.h"
#include "seen.h"
#include "veteran.h"

/// Strength decides fights: the player's attributes, as windows show them, and the monster's level.
struct Fights : Playing {
  static constexpr i64 field = 105;         // the map of most fights here
  static constexpr i64 weakBoss = 1050200;  // a boss of level 26
  static constexpr i64 lastBoss = 7160200;  // the last boss of the game
  static constexpr double plainBlow = 1;    // for Might::strike(): the damage of a skill, as a multiple of a plain blow's
  enum Rank : i64 { Ordinary = 0, Elite, Boss };
  void beNewcomer(i64 level) {
    login(Warrior, 1);
    EXPECT_TRUE(raiseLevels(session(), OfPlayer, level - 1));
    step(1.1);
  }
  /// Puts on the best gear that the player may wear at this level or, if turns isn't 0, after this many turns of reincarnation.
  void dress(i64 level, i64 turns = 0) {
    const i64 reached = turns ? 10000 * turns : level;  // each turn counts as 10000 levels
    for (i64 position = POSITION_WEAPON; position <= POSITION_RING_R; ++position)
      Belongings(session()).put(
          {.item_type = bestPieceFor(playerOf(session()), position, reached), .grid = position, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
    updateAttributes(session());
  }
  /// Trains all skills to this level, and advances them as far as players usually have by then.
  void trainSkills(i64 level) {
    auto& c = session().character;
    for (auto& [skill, trained] : c.part<Skills>().known) {
      trained.level = level;
      c.part<Advances>().levels[skill] = level / 3;
    }
  }
  static void strikeNearest() { send<c2s::attack>(the<TargetController>().getNearestMonster(), MAGICMAGA_SLP, i64(0), i64(0)); }
  /// Fights a boss, and returns how many blows it took; 0 if the player has lost.
  int blowsToBeat(i64 boss) {
    World world(session());
    world.fight(field, std::array{Foes{boss}});
    world.healAll();
    for (int blows = 1; !world.isBeaten(); ++blows) {
      step(0.6);
      strikeNearest();
      step(0.05);
      if (!world.countFoes()) return blows;
    }
    return 0;
  }
};
/// A monster that doesn't exist must be an error. Otherwise, a wrong number in a table would make a fight that is won at once.
TEST_F(Fights, ofADungeonNeedAllTheirMonsters) {
  constexpr i64 cave = 401, boss = 4010200, unknown = 4010299;
  login(Warrior, 300);
  EXPECT_THROW((void)enterDungeon(session(), {.map = cave, .foes = {{boss}, {unknown}}}), Error);
  EXPECT_THROW((void)enterDungeon(session(), {.map = cave}), Error);
  EXPECT_NE(World(session()).getMap(), cave);
}
/// If a feature doesn't say what follows its dungeon, players must be led back, and not stand on an empty map.
TEST_F(Fights, ofADungeonLeadBackByDefault) {
  constexpr i64 cave = 708, guard = 7080001;
  login(Warrior, 300);
  ASSERT_TRUE(enterDungeon(session(), {.map = cave, .foes = {{guard}}}));
  World(session()).beatFoes(deadly);
  step(timeToFall + 0.5);
  EXPECT_NE(World(session()).getMap(), cave);
}
/// On a peaceful map without monsters, blows do no damage. In a duel they must, or it would never end.
TEST_F(Fights, aDuelWorksOnAnyMap) {
  constexpr i64 hall = 465;
  login(Warrior, 300);
  ASSERT_TRUE(enterDungeon(session(), {.map = hall, .rival = Mirror{.strength = 0.5}}));
  for (double seconds = 0; seconds < 60 && World(session()).getMap() == hall; seconds += 0.5) step(0.5);
  step(0.3);
  EXPECT_EQ(std::ranges::count(tipsSeen(*this), "挑战成功，对手已被击败"), 1);
}
/// In a dungeon with waves, each wave starts the next one. This must not bring back players who have left.
TEST_F(Fights, inWavesDoNotBringBackPlayersWhoLeft) {
  constexpr i64 cave = 708, guard = 7080001;
  for (const bool leaves : {false, true}) {
    restart();
    login(Warrior, 300);
    Can next = "not reached yet";
    const auto again = [&next](Session& s, const DungeonEnd&) {
      next = enterDungeon(s, {.map = cave, .foes = {{guard}}, .ended = leadBack});
    };
    ASSERT_TRUE(enterDungeon(session(), {.map = cave, .foes = {{guard}}, .ended = again}));
    World(session()).beatFoes(deadly);
    step(0.3);
    if (leaves) goToTown();
    step(timeToFall + 0.3);
    EXPECT_EQ(bool(next), !leaves) << next.why;
    EXPECT_EQ(World(session()).getMap(), leaves ? mainTown : cave);
  }
}
/// At any level, the best equipment must more than double the odds against a boss.
TEST_F(Fights, betterEquipmentDoublesTheOdds) {
  for (auto [level, turns] : {std::pair(12, 0), {40, 0}, {75, 0}, {100, 3}, {120, 5}}) {
    restart();
    beNewcomer(level);
    setTurns(session(), OfPlayer, turns);
    Belongings own(session());
    const Package worn = own.packages().at(PACKAGE_TYPE_EQUIP_NORMAL);  // a copy, since the package changes
    for (auto& [cell, piece] : worn) own.remove(piece, 1);
    updateAttributes(session());
    const auto chance = [&] { return odds(mightOf(session(), OfPlayer), mightOfMonster(stature(level, turns), Boss)); };
    const double before = chance();
    dress(level, turns);
    EXPECT_GT(chance(), 2 * before) << level;
  }
}
/// In the best gear of their level, players must be able to beat the bosses of that level, but not those that are meant for later.
TEST_F(Fights, bossesOfHigherLevelsAreTooStrong) {
  struct Stage {
    i64 level, turns;
  };
  constexpr std::pair<Stage, Stage> stages[] = {{{20, 0}, {50, 0}}, {{50, 0}, {95, 0}}, {{85, 1}, {105, 4}}, {{105, 3}, {135, 6}}};
  for (auto& [now, later] : stages) {
    restart();
    beNewcomer(now.level);
    setTurns(session(), OfPlayer, now.turns);
    dress(now.level, now.turns);
    const auto oddsAgainst = [&](const Stage& bosses) {  // above 1, the player wins
      constexpr double quicker = 2.3;                    // how many times a player strikes for each blow of a boss
      return quicker * odds(mightOf(session(), OfPlayer), mightOfMonster(stature(bosses.level, bosses.turns), Boss));
    };
    EXPECT_GT(oddsAgainst(now), 1) << now.level;
    EXPECT_LT(oddsAgainst(later), 1) << now.level;
  }
}
/// Even a character who has everything must find some bosses hard, and others too strong.
TEST_F(Fights, theReadyCharacterFindsStrongerBosses) {
  login(Warrior, 300);
  EXPECT_EQ(blowsToBeat(weakBoss), 1);
  EXPECT_GT(blowsToBeat(lastBoss), 5);  // in the player's own fights, no boss is stronger than their level and turns
  setTurns(session(), OfPlayer, 30);    // now the last boss has its full strength
  constexpr int playerHasFallen = 0;
  EXPECT_EQ(blowsToBeat(lastBoss), playerHasFallen);
  const double lifeLeftToBoss = World(session()).shareOfLifeLeft();
  EXPECT_GT(lifeLeftToBoss, 0.5);
}
/// These attributes were measured, for players who raise everything that windows offer. From the 13th turn of reincarnation on, the
/// players also took all that each day gives, in an hour a day. They must be able to beat the bosses of their turn, but not those of later
/// turns.
TEST_F(Fights, bossesOfEachTurnSuitItsPlayers) {
  using enum Attr;
  constexpr struct {
    i64 turns;
    double attack, life, defence;
  } grown[] = {
      {3, 1.6e4, 3.1e5, 1.2e4}, {8, 5.2e4, 9.9e5, 3.4e4}, {13, 2.4e5, 1.5e6, 1.0e5}, {24, 1.3e6, 7.4e6, 5.8e5}, {35, 4.7e6, 4.1e7, 2.5e6}};
  // If both sides only struck plain blows, the player would win with odds() above 1. Skills, potions and the hero let them win with 0.7.
  constexpr double beatable = 0.7, tooEasy = 30, easy = 5;
  for (size_t i = 0; i < std::size(grown); ++i) {
    const auto& [turns, attack, life, defence] = grown[i];
    Attributes has;
    has[max_hp] = life;
    for (Attr a : {atk_min, atk_max}) has[a] = attack;
    for (Attr a : {def_min, def_max, mdef_min, mdef_max}) has[a] = defence;
    const auto oddsAgainst = [&](Rank rank, i64 ofTurns) { return odds({has, Warrior}, mightOfMonster(stature(0, ofTurns), rank)); };
    EXPECT_GT(oddsAgainst(Boss, turns), beatable) << turns;
    EXPECT_LT(oddsAgainst(Boss, turns), tooEasy) << turns;
    EXPECT_GT(oddsAgainst(Ordinary, turns), easy) << turns;
    const bool hasLater = i + 1 < std::size(grown);
    if (hasLater) EXPECT_LT(oddsAgainst(Boss, grown[i + 1].turns), beatable) << turns;
  }
}
/// What players have raised by a certain turn of reincarnation.
struct Raised {
  i64 turns;
  double attack, life, defence;
  double force, absorbed;                   // the inner force, and the share of a blow that it absorbs
  double stolenLife;                        // the share of a blow that the player gains as life
  double critChance, critDamage, toBosses;  // the chance and the damage of critical blows, and further damage to bosses
  i64 skills;                               // the level of each skill

  Attributes attributes(bool hero) const {
    using enum Attr;
    Attributes has;
    has[max_hp] = life;
    has[max_sp] = force;
    has[sp_recover] = force / 30;
    has[sp_reduce] = absorbed;
    for (Attr a : {atk_min, atk_max, matk_min, matk_max, datk_min, datk_max}) has[a] = hero ? attack / 4 : attack;
    for (Attr a : {def_min, def_max, mdef_min, mdef_max}) has[a] = defence;
    has[suck_rate] = stolenLife;
    has[critical] = critChance;
    has[critical_damage] = critDamage;
    has[boss_holy_atk] = toBosses;
    return has;
  }
};
// clang-format off
constexpr Raised grownPlayers[] = {
    // turns  attack   life  defence  force  absorbed  stolenLife  critChance  critDamage  toBosses  skills
    {      5,  1.3e4, 2.7e5,   9.5e3, 2.1e3,        0,          0,        300,          0,    1.5e3,      3},
    {      8,  4.0e4, 5.2e5,   2.1e4, 4.9e3,     4579,        615,       1000,      6.5e4,    3.6e4,      6},
    {     24,  1.4e6, 2.5e7,   1.1e6, 1.6e5,    20682,        700,       5200,      2.5e5,    9.0e4,      9},
    {     33,  3.3e6, 1.0e8,   3.4e6, 5.1e5,    39474,        800,       7400,      5.4e5,    1.7e5,      9},
};
// clang-format on
/// Some bosses are adapted to the player. Whatever players have raised by a certain turn, such a boss must neither fall in seconds nor be
/// too strong.
TEST_F(Fights, anAdaptedBossIsAFairFight) {
  for (auto& stage : grownPlayers) {
    restart();
    login(Warrior, 300);
    for (const bool hero : {false, true}) session().character.part<Characters>().of(hero).attributes = stage.attributes(hero);
    trainSkills(stage.skills);
    constexpr int fights = 5;
    double seconds = 0, lost = 0;  // lost: the share of the player's life that was missing at the worst moment
    for (int n = 0; n < fights; ++n) {
      World world(session());
      world.fight(field, std::array{Foes{.monster = weakBoss, .odds = fairOdds}});
      world.healAll();
      session().character.temporary<WorldState>().force[OfPlayer] = Pool();  // full inner force
      double least = 1;
      for (; world.countFoes() && !world.isBeaten(); seconds += 0.25) {
        the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
        step(0.25);
        least = std::min(least, world.lifeOfPlayer());
      }
      lost += 1 - least;
    }
    EXPECT_GT(seconds / fights, 12) << stage.turns;
    EXPECT_LT(seconds / fights, 40) << stage.turns;
    EXPECT_GT(lost / fights, 0.15) << stage.turns;
    EXPECT_LT(lost / fights, 0.9) << stage.turns;
  }
}
/// Players train their skills earlier than anything else. If adapted bosses ignored skills, they would fall in seconds on the second
/// evening.
TEST_F(Fights, anAdaptedBossTakesSkillsIntoAccount) {
  login(Warrior, 300);
  const auto lifeOfBoss = [this] {
    World world(session());
    world.fight(field, std::array{Foes{.monster = weakBoss, .odds = fairOdds}});
    return world.wholeLifeOfFoes(weakBoss);
  };
  const double untrained = lifeOfBoss();
  trainSkills(9);
  EXPECT_GT(lifeOfBoss(), 1.8 * untrained);
}
/// A mage's shield must hold only as long as there is mana. If it held for ever, other jobs would have no chance.
TEST_F(Fights, aShieldHalvesDamageForAWhile) {
  login(Mage, 300);
  goToTown();
  auto& world = session().character.temporary<WorldState>();
  Combat combat(session());
  const auto lifeLost = [&](int blows) {
    const Pool full;  // each pool begins full
    World(session()).healAll();
    world.mana = full;
    for (Pool& force : world.force) force = full;
    for (; blows; --blows) combat.hurt(world.me, 0, world.me.info.max_hp / 10, DAMAGE_NORMAL);
    return 1 - World(session()).lifeOfPlayer();
  };
  const double few = lifeLost(3);
  const double many = lifeLost(9);
  combat.setStatus(session().character.id, STATUS_DAMAGE_DEC, 30);
  EXPECT_NEAR(lifeLost(3), few / 2, 0.03);
  EXPECT_GT(lifeLost(9), 0.7 * many);
}
TEST_F(Fights, aSlowdownEndsEvenIfItsMonsterWasGoneMeanwhile) {
  login(Mage, 300);
  auto& world = session().character.temporary<WorldState>();
  Combat combat(session());
  World(session()).fight(field, std::array{Foes{weakBoss}});
  const i64 id = world.beings.back().info.role_id;
  const auto monster = [&]() -> Being& { return *std::ranges::find(world.beings, id, [](auto& b) { return b.info.role_id; }); };
  constexpr double seconds = 3;
  combat.setStatus(id, STATUS_SLOW, seconds);
  monster().gone = true;  // as after its death; it comes back after a moment
  step(5);
  EXPECT_TRUE(monster().info.statuses.empty());
}
TEST_F(Fights, tooWeakPlayersAreWarnedBeforeTheyEnter) {
  constexpr i64 deepField = 128;  // this field opens with the seventh turn
  beNewcomer(150);
  setTurns(session(), OfPlayer, 7);
  goToTown();  // players must also be warned when they come from the town, whose own monsters suit everybody
  const i64 home = the<MainPlayData>().mapId;
  for (int press = 0; press < 2; ++press) send<c2s::enter_boss_map>(deepField);  // a double click
  step(1);
  EXPECT_EQ(tipsSeen(*this).back(), "这里的BOSS远强于你，仍要前往请再点一次");
  EXPECT_EQ(the<MainPlayData>().mapId, home);
  send<c2s::enter_boss_map>(deepField);
  step(0.3);
  EXPECT_EQ(the<MainPlayData>().mapId, deepField);
}
/// Experienced players have more than plain blows. If only plain blows counted, players would be warned of bosses that are easy for them.
TEST_F(Fights, noWarningComesBeforeAPersonalBoss) {
  using enum Attr;
  constexpr i64 personalBoss = 3810200;  // at least as strong as the player
  login(Taoist, 300);
  Attributes& has = session().character.part<Characters>().of(OfPlayer).attributes = {};  // the attributes of a player with 45 turns
  has[max_hp] = 6.8e7;
  has[max_sp] = 4e5;
  has[sp_recover] = 7.8e4;
  has[sp_reduce] = 3.6e4;
  has[datk_min] = 4e6;
  has[datk_max] = 8e6;
  for (Attr a : {def_min, def_max, mdef_min, mdef_max}) has[a] = 2.5e6;
  has[suck_rate] = 1150;
  has[critical] = 9185;
  has[critical_damage] = 1.9e6;
  has[damage_deepen] = 2700;
  has[damage_derate_percent] = 600;
  EXPECT_FALSE(World(session()).isHopeless(personalBoss));
}
TEST_F(Fights, aWarningAlsoComesIfOnlyTheGuardsAreBeatable) {
  constexpr i64 guard = 20020501, weakestLord = 20020200;
  beNewcomer(150);
  goToTown();
  const i64 home = the<MainPlayData>().mapId;
  for (i64 turns = 1; World(session()).isHopeless(guard); ++turns) {
    setTurns(session(), OfPlayer, turns);
    constexpr i64 anyLevel = 0;  // with turns, the level doesn't count
    dress(anyLevel, turns);
  }
  ASSERT_TRUE(World(session()).isHopeless(weakestLord));
  for (bool insists : {false, true}) {
    send<c2s::enter_kuafu_dragon_map>();
    step(4);
    EXPECT_EQ(the<MainPlayData>().mapId != home, insists);
  }
}
/// Something of each attribute that can matter in a blow.
static Attributes ofEverything() {
  using enum Attr;
  Attributes has;
  for (Attr a : {atk_min, matk_min, datk_min, def_min, mdef_min, max_sp, sp_reduce, holy_atk, boss_holy_atk, sp_atk, critical_damage,
                 mon_critical_damage, heart_beat_damage, deadly_percent, deadly_atk, rift_damage})
    has[a] = 1000;
  for (Attr a : {max_hp, atk_max, matk_max, datk_max, def_max, mdef_max}) has[a] = 2000;
  has[flee] = 20;
  has[lucky] = 5;
  constexpr size_t elements = 5;
  for (size_t first : {size_t(jx_atk), size_t(jx_atk_zj)})
    for (size_t element = first; element < first + elements; ++element) has[Attr(element)] = 50;
  return has;
}
/// The damage of many blows, with the same dice each time. A player also strikes together with a hero who is just as strong.
static double harm(const Might& by, const Might& victim) {
  dice().seed(1);
  const bool isPlayer = by.job != 0;
  double sum = 0;
  for (int blows = 0; blows < 200; ++blows) {
    const Blow own = by.strike(victim, Fights::plainBlow);
    const Blow& ofHero = own;
    sum += double(own.damage);
    if (isPlayer) sum += double(combine(by, own, ofHero, victim).damage);
  }
  return sum;
}
/// Each attribute that windows show must help the player in some fight, except a curse, which must harm them.
TEST_F(Fights, everyAttributeCounts) {
  using enum Attr;
  constexpr Attr outsideOfBlows[] = {max_mp,        mp_recover, hp_recover, suck_rate, suck_res,
                                     medicinal_adj, palsy_dk,   move_speed, max_np,    np_recover};
  const Attributes usual = ofEverything();
  const Might foes[] = {{usual}, {usual, Warrior}, {usual, Mage}, {usual, Taoist}};  // the first one is a monster
  // Adds up unlike things, since only whether the sum rises matters.
  const auto success = [](const Might& who, const Might& foe) {
    return harm(who, foe) - harm(foe, who) + who.life() + forceOf(who).most + forceOf(who).recovery + forceOf(who).share;
  };
  for (size_t a = 0; a < attrCount; ++a) {
    if (std::ranges::count(outsideOfBlows, Attr(a))) continue;
    double gained = 0;
    for (const i64 job : {Warrior, Mage, Taoist}) {
      const Might player{usual, job};
      Might better = player;
      better.has[Attr(a)] += 500;
      for (const Might& foe : foes) gained += success(better, foe) - success(player, foe);
    }
    EXPECT_GT(Attr(a) == curse ? -gained : gained, 0) << getAtttributeZMKey(Attr(a));
  }
}
/// Together, ten suits promise to ward off more than a whole blow, and to strike critically every time. An eleventh suit must still help.
TEST_F(Fights, everyFurtherSuitHelps) {
  using enum Attr;
  Attributes grown;
  grown[max_hp] = 1e6;
  grown[atk_min] = grown[atk_max] = 1e5;
  grown[max_sp] = 1e4;
  const Might monster = mightOfMonster(300, Boss);
  const auto harm = [&](const Attributes& has) {
    dice().seed(1);
    double sum = 0;
    for (int blows = 0; blows < 50; ++blows) sum += double(Might{has, Warrior}.strike(monster, plainBlow).damage);
    return sum;
  };
  const auto absorbed = [](const Attributes& has) { return forceOf({has}).share; };  // the share of each blow
  constexpr double ward = 5000, luck = 1500;
  for (int suits = 0; suits < 12; ++suits) {
    Attributes more = grown;
    more[sp_reduce] += ward;
    more[critical] += luck;
    EXPECT_GT(absorbed(more), absorbed(grown)) << suits;
    EXPECT_LT(absorbed(more), 0.9) << suits;
    EXPECT_GT(harm(more), harm(grown)) << suits;
    grown = more;
  }
}
TEST_F(Fights, aBlowStealsLifeForThePlayer) {
  constexpr i64 mild = 1020003;  // a monster that waits for the player's first blow
  beNewcomer(20);
  const auto lifeGained = [&](double suckRate) {  // by one blow
    World world(session());
    world.fight(field, std::array{Foes{mild}});
    world.healAll();
    world.hurtPlayer(i64(mightOf(session(), OfPlayer).life() / 2));
    step(0.6);
    session().character.part<Characters>().of(OfPlayer).attributes[Attr::suck_rate] = suckRate;
    const double before = world.lifeOfPlayer();
    strikeNearest();
    step(0.05);
    return world.lifeOfPlayer() - before;
  };
  constexpr double halfOfTheHarm = 5000;  // in 1/10000
  EXPECT_GT(lifeGained(halfOfTheHarm), lifeGained(0));
}
/// Suits let inner force absorb a share of each blow. Both newcomers and experienced players must have enough of it for that.
TEST_F(Fights, innerForceAbsorbsAShareOfABlow) {
  constexpr double nothing = 0, half = 5000;  // in ten-thousandths
  for (const auto [level, turns] : {std::pair(60, 0), {150, 5}, {300, 40}}) {
    restart();
    beNewcomer(level);
    setTurns(session(), OfPlayer, turns);
    updateAttributes(session());
    const auto lifeLost = [&](double share) {
      World world(session());
      world.fight(field, {});  // without an enemy
      world.healAll();
      session().character.part<Characters>().of(OfPlayer).attributes[Attr::sp_reduce] = share;
      const double before = world.lifeOfPlayer();
      world.hurtPlayer(i64(mightOf(session(), OfPlayer).life() / 100));
      return before - world.lifeOfPlayer();
    };
    EXPECT_LT(lifeLost(half), 0.8 * lifeLost(nothing)) << level;
  }
}
TEST_F(Fights, aWholeSetOfArtefactsStrikesByItself) {
  beNewcomer(20);
  const auto harmToBoss = [&] {
    World world(session());
    world.fight(field, std::array{Foes{weakBoss}});
    world.healAll();
    step(1.1);
    the<SceneController>().setMainPlayerTargetId(the<TargetController>().getNearestMonster());
    step(1.1);
    return 1 - world.shareOfLifeLeft();  // of the boss
  };
  EXPECT_EQ(harmToBoss(), 0);
  for (i64 place = 1; place <= suitSize(ITEM_SORT_ZZZB); ++place)
    Belongings(session()).put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_ZZZB, place, 1, playerOf(session())),
                               .grid = place,
                               .package_type = PACKAGE_TYPE_ZZZB});
  EXPECT_GT(harmToBoss(), 0);
}
TEST_F(Fights, theHerosRingStunsLikeThePlayers) {
  login(Mage, 300);                   // a mage's own skills don't stun
  setTurns(session(), OfPlayer, 60);  // so that the last boss survives many blows: it is only as strong as the player's level and turns
  Belongings own(session());
  const Item ring = own.packages().at(PACKAGE_TYPE_HERO_RING).at(1);
  own.remove(Item(own.packages().at(PACKAGE_TYPE_RING).at(1)), 1);
  const auto seesStunned = [&] {
    bool seen = false;
    for (int second = 0; second < 300 && !seen; ++second) {
      const bool isNextFight = second % 20 == 0;
      if (isNextFight) World(session()).fight(field, std::array{Foes{lastBoss}});
      step(1);
      seen = std::ranges::any_of(the<SceneController>().getActors(ACTOR_MONSTER), [](auto* m) { return m->HavaStatuBit(STATUS_STUN); });
    }
    return seen;
  };
  own.remove(ring, 1);
  EXPECT_FALSE(seesStunned());
  own.put(ring);
  EXPECT_TRUE(seesStunned());
}
/// However large attributes become, a blow must do damage: its number must not turn negative.
TEST_F(Fights, hugeAttributesDoNotOverflow) {
  login(Warrior, 300);
  Attributes everything;
  for (size_t a = 0; a < attrCount; ++a) everything[Attr(a)] = 1e12;
  const Might strongest{everything, Warrior};
  const Might weakest{{}, Mage};
  const Might giant = mightOfMonster(10000, Boss);
  for (auto& by : {strongest, weakest, giant})
    for (auto& victim : {strongest, weakest, giant}) {
      const auto blow = by.strike(victim, plainBlow);
      EXPECT_TRUE(blow.damage > 0 || blow.type == DAMAGE_MISS) << blow.damage;
    }
}
/// While a curtain hides the map that a player has just entered, nobody may strike the player.
TEST_F(Fights, nobodyIsStruckBehindTheCurtain) {
  login(Warrior, 60);
  auto& state = session().character.temporary<WorldState>();
  for (int fights = 0; fights < 10; ++fights) {
    World(session()).fight(field, std::array{Foes{.monster = weakBoss, .num = 5}});
    const i64 whole = state.me.info.hp;
    step(1.9);  // the curtain hides the map for two seconds
    EXPECT_EQ(state.me.info.hp, whole);
  }
}
TEST_F(Fights, ridersDismountToStrike) {
  loginVeteran(*this);
  goToTown();
  constexpr double untilMounted = 8;
  step(untilMounted);
  const auto rides = [] { return the<SceneController>().getMainPlayerSo()->getRideState(); };
  ASSERT_TRUE(rides());

  // The weak boss falls to the first blow. If the hero was quicker, the boss is dead and the player is on foot already.
  World world(session());
  world.fight(field, std::array{Foes{weakBoss}});
  step(0.1);
  const bool hasFallen = !world.countFoes();
  ASSERT_EQ(rides(), !hasFallen);
  strikeNearest();
  step(0.1);
  EXPECT_EQ(world.countFoes(), 0u) << "the player should strike on foot, since a blow from the saddle does nothing";
  EXPECT_FALSE(rides());

  world.hurtPlayer(deadly);
  step(untilMounted);
  EXPECT_FALSE(rides()) << "a player who has fallen should not mount";
}
TEST_F(Fights, aPlayerStandingAmongMonstersSurvivesForAWhile) {
  constexpr i64 elites = 104;  // a field with elites, to which a main task leads
  constexpr i64 level = 52;    // just above the level that the field asks for
  beNewcomer(level);
  dress(level);
  World(session()).enterMap(elites);
  double least = 1;
  for (double seconds = 0; seconds < 60; seconds += 0.5) {
    step(0.5);
    least = std::min(least, World(session()).lifeOfPlayer());
  }
  EXPECT_LT(least, 1);
  EXPECT_FALSE(World(session()).isBeaten());
}
/// The first bounties, tasks to kill bosses, already lead players to these maps, before the maps open for others. Players must survive
/// there.
TEST_F(Fights, playersSurviveTheMapsOfTheirBounties) {
  constexpr i64 level = 57;
  beNewcomer(level);
  dress(level);
  for (const i64 land : {166, 167, 111}) {
    World(session()).enterMap(land);
    World(session()).healAll();
    the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
    for (double seconds = 0; seconds < 60 && !World(session()).isBeaten(); seconds += 0.5) step(0.5);
    ASSERT_FALSE(World(session()).isBeaten()) << land;
  }
}
