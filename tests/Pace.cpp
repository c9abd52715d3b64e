#include <cmath>

#include "closeall.h"
#include "core/ui/tabs.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/recharge.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "playing.h"
#include "presses.h"
#include "qngame/growth/MingWen/Inscriptions.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/FirstCharge/messages.h"
#include "qngame/world/AI/AIController.h"

namespace {
bool isOpenSystem(const SysId& system) { return bool(TransportUtil::is_open_sys(system)); }
/// Whether the player can open a page, either directly or as a tab of a window.
bool isReachable(std::string_view view) {
  auto& views = the<ViewManager>().all();
  const auto row = views.find(view);
  if (row == views.end() || !isOpenSystem(row->second->sys_id)) return false;
  bool isTab = false;
  for (auto& [name, window] : views)
    for (auto& tab : window->tabs ? window->tabs->pages : std::vector<Tab>()) {
      if (tab.view != view) continue;
      isTab = true;
      if (isOpenSystem(tab.sys_id) && isReachable(name)) return true;
    }
  return !isTab;
}
}  // namespace

/// How quickly players rise without any payment: they hunt in the field of their level, wear the best gear that they find, and press
/// whatever flashes.
struct Pace : Playing {
  static constexpr i64 ironBear = 1560002;     // an ordinary monster of the last field
  static constexpr double killsAnHour = 2050;  // of a player who hunts in the last field
  double strength(bool hero) {
    const Might might = mightOf(session(), hero);
    return std::sqrt(might.life() * might.attack());
  }
  /// Enters the game at that level, in the usual gear for it.
  void begin(i64 level) {
    login(Warrior, 1);
    ASSERT_TRUE(raiseLevels(session(), OfPlayer, level - 1));
    wearOrdinary(level);
  }
  /// Puts on the best ordinary gear for a player of that level. wholeLevel: turns * 10000 + level
  void wearOrdinary(i64 wholeLevel) {
    for (i64 position = POSITION_WEAPON; position <= POSITION_RING_R; ++position)
      Belongings(session()).put({.item_type = bestPieceFor(playerOf(session()), position, wholeLevel),
                                 .grid = position,
                                 .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
    updateAttributes(session());
  }
  /// The player's odds against a boss of their own level.
  double oddsAgainstBoss() {
    constexpr i64 boss = 2;
    const i64 level = session().character.level;
    const i64 turns = turnsOf(session(), OfPlayer);
    return odds(mightOf(session(), OfPlayer), mightOfMonster(stature(level, turns), boss));
  }
  /// The experience that the player gains by killing that monster once.
  double experienceFor(i64 monster) {
    const i64 before = the<MainPlayData>().exp;
    for (auto* follows : OnKill::inOrder()) follows->tell(session(), monster);
    step(0.1);
    return double(the<MainPlayData>().exp - before);
  }
  void chooseHero() {
    setHeroLook(session(), lookOf({Mage, Female}));
    for (auto* next : OnHero::inOrder()) next->tell(session());
  }
  /// Puts on everything in the bag that is better than what the player or the hero wears.
  void wearFinds() {
    Belongings own(session());
    const ServerPlayer player(session());
    for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_NORMAL)))
      for (bool hero : {false, true}) {
        if (hero && !hasHero(session())) continue;
        const auto package = packageFor(item.item_type, hero);
        const i64 place = getEquipPosByItemType(item.item_type);
        const bool isGear = judge_is_equip(item) && package && place > 0;
        if (!isGear || !CheckCanEquipOn(item, player.character(hero))) continue;
        const auto worn = Grower{player, hero}.worn(*package, place);
        if (worn && getEquipLevelByItemType(worn->item_type) >= getEquipLevelByItemType(item.item_type)) continue;
        own.move(item.item_id, *package, place);
        break;
      }
    updateAttributes(session());
  }
  /// Recycles the gear in the bag. Of gear that the player can't recycle yet, three pieces of each type stay.
  void recycleRest() {
    constexpr int mostAlike = 3;
    Belongings own(session());
    const ServerPlayer player(session());
    std::vector<Item> gone;
    std::map<i64, int> kept;  // how many pieces, by item type
    for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_NORMAL))) {
      if (!judge_is_equip(item)) continue;
      if (!isRecyclable(player, item.item_type) && kept[item.item_type] < mostAlike) {
        ++kept[item.item_type];
        continue;
      }
      gone.push_back(item);
      own.remove(item, item.item_num);
    }
    for (auto& item : getRecycleAward(player, gone)) own.give(item.item_type, item.item_num);
  }
  void hunt(int minutes) {
    World(session()).enterField();
    for (; minutes; --minutes) {
      the<AIController>().setAIState(AI_STATA_KILLLMONSTER);
      step(60);
      wearFinds();
      recycleRest();
    }
    goToTown();
    closeAll();
  }
  /// Puts the inscriptions in the bag into the free holes of the player's gear.
  void inscribe() {
    const Inscriptions now({ServerPlayer(session())}, ofRole);
    auto inscription = now.bag.begin();
    for (auto& piece : now.all)
      for (auto& hole : piece.holes) {
        const bool isFree = hole.open && !hole.item.item_type;
        if (!isFree || inscription == now.bag.end()) continue;
        send<c2s::inlaid_mwzb>(piece.index, hole.hole, inscription->item_id);
        ++inscription;
      }
    step(0.1);
  }
  /// Presses the button that flashes on a page until none does. No press may make the player `most` times as strong, or stronger.
  void press(const GrowthKind& kind, double most) {
    constexpr int presses = 60;
    for (int n = 0; n < presses; ++n) {
      auto* page = the<ViewManager>().open(kind.view);
      Widget* button = page ? findLit(page->root()) : nullptr;
      if (!button) break;
      const double before = strength(kind.hero);
      button->clicked();
      step(0.15);
      wearFinds();
      EXPECT_LT(strength(kind.hero), most * before)
          << kind.view << " makes the player too strong by a single press, at level " << session().character.level;
    }
    closeAll();
  }
};
/// After a night of hunting, players have many more levels, but no further turns of reincarnation. The monsters of their field must not be
/// too strong.
TEST_F(Pace, theFieldOfALevelIsNotTooHard) {
  login(Warrior, 1);
  for (i64 turns = 0; turns <= 9; ++turns) {
    const i64 firstLevel = turns ? 70 + 10 * turns : 10;  // turn n is made at level 70 + 10 * n
    for (i64 level = firstLevel; level < 300; level += 10) {
      constexpr i64 noTurns = 0;  // fields ask for a level only
      const double monsters = stature(fieldForLevel(level, turns)->level_req, noTurns);
      EXPECT_LE(monsters, stature(level, turns)) << "the field is too hard for level " << level << " with turns " << turns;
    }
  }
}
/// From the first equipment to the eighth turn, bosses of the player's own level must remain a fight, and no single press may change that.
TEST_F(Pace, bossesRemainAFairFight) {
  constexpr i64 firstLevel = 60, lastTurn = 8, levelForHero = 70;
  // most: how many times as strong a single press may make the player
  // hardest, easiest: limits for oddsAgainstBoss(), which at level 130 vary from 0.68 to 0.9 by chance alone
  constexpr double most = 2, hardest = 0.6, easiest = 10;
  begin(firstLevel);
  for (int rounds = 0; turnsOf(session(), OfPlayer) < lastTurn && rounds < 12; ++rounds) {
    hunt(30);
    if (session().character.level >= levelForHero && !hasHero(session())) chooseHero();
    inscribe();
    for (auto* rules : GrowthRules::inOrder())
      for (auto* kind : rules->kinds)
        if (isReachable(kind->view)) press(*kind, most);
    const double chance = oddsAgainstBoss();
    EXPECT_GT(chance, hardest) << "bosses are too hard at level " << session().character.level;
    EXPECT_LT(chance, easiest) << "bosses are too easy at level " << session().character.level;
  }
  EXPECT_GE(turnsOf(session(), OfPlayer), lastTurn);
}
/// Players can fight elites and quick bosses in the boss hall, and bosses of the heaven pass, at any time. These must give more experience
/// than the last field, but not so much that players reach the last level within days.
TEST_F(Pace, elitesAndQuickBossesGiveAFairAmount) {
  constexpr i64 elite = 3310001, quickBoss = 3310200, bossOfThePass = 6010010;
  constexpr i64 level = 430;
  begin(level);
  goToTown();
  const double usual = experienceFor(ironBear);
  EXPECT_NEAR(experienceFor(elite) / usual, 10, 1);
  for (const i64 boss : {quickBoss, bossOfThePass}) EXPECT_NEAR(experienceFor(boss) / usual, 19, 2) << boss;
}
/// If players hunt in the last field for half of each day, the thirtieth turn must take days, and the last turn weeks. The experience from
/// bosses, events and memberships isn't counted here.
TEST_F(Pace, theLastTurnTakesWeeks) {
  struct LevelExpData {
    i64 level, exp;
  };
  constexpr i64 firstLevel = 160, levelForTurn30 = 370, levelForLastTurn = 710;
  begin(firstLevel);
  goToTown();
  const double experienceADay = 12 * killsAnHour * experienceFor(ironBear);
  const auto daysTo = [&](i64 level) {
    double all = 0;
    for (auto& row : table<LevelExpData>().all())
      if (row.level >= firstLevel && row.level < level) all += double(row.exp);
    return all / experienceADay;
  };
  EXPECT_GT(daysTo(levelForTurn30), 3);
  EXPECT_LT(daysTo(levelForTurn30), 5);
  EXPECT_GT(daysTo(levelForLastTurn), 30);
  EXPECT_LT(daysTo(levelForLastTurn), 50);
}
/// After a night away, the grail, which collects experience over time, must hold about an hour's worth of hunting. That is a reason to come
/// back, and none to stay away.
TEST_F(Pace, theGrailPaysForANightAway) {
  struct HeavenPassData {
    i64 exp_per_secs;
  };
  constexpr i64 level = 160;
  begin(level);
  goToTown();
  const double anHourOfHunting = killsAnHour * experienceFor(ironBear);
  for (auto& stage : table<HeavenPassData>().all()) {
    const double aNightOfTheGrail = 12 * Time::hour * double(stage.exp_per_secs);
    EXPECT_GT(aNightOfTheGrail, anHourOfHunting / 2);
    EXPECT_LT(aNightOfTheGrail, 4 * anHourOfHunting);
  }
}
/// Bosses also drop zodiac pieces that are meant for much stronger players. None that the player can put on may decide all fights.
TEST_F(Pace, noZodiacPieceMakesThePlayerTooStrong) {
  constexpr double most = 1.4;  // compared with a player in ordinary equipment
  constexpr i64 grades = 20;
  constexpr i64 level = 90;
  begin(level);
  goToTown();
  for (const i64 turns : {1, 2, 4, 8, 16, 30}) {
    setTurns(session(), OfPlayer, turns);
    wearOrdinary(turns * 10000);  // the best gear that asks for no more than these turns
    const double before = strength(OfPlayer);
    i64 highest = 0;  // the best grade that the player can put on
    for (i64 grade = 1; grade <= grades; ++grade) {
      const i64 type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, 1, grade);
      const Item piece{.item_type = type, .grid = 1, .package_type = PACKAGE_TYPE_SXZB};
      if (!mayWear(ServerPlayer(session()), OfPlayer, piece)) continue;
      Belongings(session()).put(piece);
      highest = grade;
    }
    updateAttributes(session());
    EXPECT_GT(highest, 0) << "players can't put on any zodiac piece with turns " << turns;
    EXPECT_LT(strength(OfPlayer) / before, most)
        << "a zodiac piece makes the player too strong: grade " << highest << " with turns " << turns;
    Belongings own(session());
    own.remove(Package(own.packages().at(PACKAGE_TYPE_SXZB)).at(1), 1);
  }
}
/// The gifts for the first payment must make a difference, but must not make all fights easy.
TEST_F(Pace, theFirstPaymentHelpsButDecidesNoFight) {
  constexpr i64 level = 60;
  begin(level);
  const double before = oddsAgainstBoss();
  constexpr i64 offerFor98Yuan = 104, boxOfStones = 60017003;  // offerFor98Yuan: a row of RechargeConfig
  recharge(session(), offerFor98Yuan);
  for (const i64 tier : {1, 2}) send<c2s::take_first_charge_prize>(tier);
  step(0.2);
  for (auto& [cell, item] : Package(Belongings(session()).packages().at(PACKAGE_TYPE_NORMAL)))
    if (item.item_type == boxOfStones) send<c2s::use_item>(item.item_id, item.item_num, 0);
  step(0.2);
  wearFinds();
  the<ViewManager>().open("ForgingGem");
  click("ForgingGem", "btnRight");  // puts the stones into a piece of gear
  step(0.2);
  EXPECT_GT(oddsAgainstBoss(), 1.2 * before);
  EXPECT_LT(oddsAgainstBoss(), 4 * before);
}
