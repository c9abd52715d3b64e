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
  bool isHeld = false;
  for (auto& [name, window] : views)
    for (auto& tab : window->tabs ? window->tabs->pages : std::vector<Tab>())
      if (tab.view == view) {
        isHeld = true;
        if (isOpenSystem(tab.sys_id) && isReachable(name)) return true;
      }
  return !isHeld;
}
}  // namespace

/// How quickly players rise without any payment: they hunt in the field of their level, wear the best gear that they find, and press
/// whatever flashes.
struct Pace : Playing {
  double strength(bool hero) {
    const Might might = mightOf(session(), hero);
    return std::sqrt(might.life() * might.attack());
  }
  /// Starts at that level, in the usual gear for it.
  void begin(i64 level) {
    login(Warrior, 1);
    ASSERT_TRUE(raiseLevels(session(), OfPlayer, level - 1));
    wearOrdinary(level);
  }
  void wearOrdinary(i64 level) {
    for (i64 position = POSITION_WEAPON; position <= 10; ++position)
      Belongings(session()).put(
          {.item_type = bestPieceFor(playerOf(session()), position, level), .grid = position, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
    tellFight(session());
  }
  double oddsAgainstBoss() {
    const i64 level = session().character.level, turns = turnsOf(session(), OfPlayer);
    return odds(mightOf(session(), OfPlayer), mightOfMonster(stature(level, turns), 2));
  }
  void wearFinds() {
    Belongings own(session());
    const ServerPlayer player(session());
    for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_NORMAL)))
      for (bool hero : {false, true}) {
        const auto package = packageFor(item.item_type, hero);
        const i64 place = getEquipPosByItemType(item.item_type);
        if (!judge_is_equip(item) || !package || place <= 0 || (hero && !hasHero(session())) ||
            !CheckCanEquipOn(item, player.character(hero)))
          continue;
        const auto worn = Grower{player, hero}.worn(*package, place);
        if (worn && getEquipLevelByItemType(worn->item_type) >= getEquipLevelByItemType(item.item_type)) continue;
        own.move(item.item_id, *package, place);
        break;
      }
    tellFight(session());
  }
  void recycleRest() {
    Belongings own(session());
    const ServerPlayer player(session());
    std::vector<Item> gone;
    std::map<i64, int> alike;
    for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_NORMAL)))
      if (judge_is_equip(item) && (isRecyclable(player, item.item_type) || ++alike[item.item_type] > 3)) {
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
    closeAllBut();
  }
  void inscribe() {
    const Inscriptions now({ServerPlayer(session())}, ofRole);
    auto word = now.bag.begin();
    for (auto& piece : now.all)
      for (auto& hole : piece.holes)
        if (hole.open && !hole.item.item_type && word != now.bag.end()) send<c2s::inlaid_mwzb>(piece.index, hole.hole, word++->item_id);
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
    closeAllBut();
  }
};
/// After a night of hunting, players have many more levels, but no further turns of reincarnation. The monsters of their field must not be
/// too strong.
TEST_F(Pace, leadsNobodyToTooStrongMonsters) {
  login(Warrior, 1);
  for (i64 turns = 0; turns <= 9; ++turns)
    for (i64 level = turns ? 70 + 10 * turns : 10; level < 300; level += 10)
      EXPECT_LE(stature(fieldForLevel(level, turns)->level_req, 0), stature(level, turns)) << level << ", turns " << turns;
}
/// From the first equipment to the eighth turn, bosses of the player's own level must remain a fight, and no single press may change that.
TEST_F(Pace, keepsBossesAFairFight) {
  constexpr i64 begins = 60, ends = 8, firstHero = 70;
  // hardest, easiest: limits for oddsAgainstBoss(), which at level 130 vary from 0.68 to 0.9 by chance alone
  constexpr double most = 2, hardest = 0.6, easiest = 10;
  begin(begins);
  for (int rounds = 0; turnsOf(session(), OfPlayer) < ends && rounds < 12; ++rounds) {
    hunt(30);
    if (session().character.level >= firstHero && !hasHero(session())) {
      setHeroLook(session(), Mage * 10 + Female);
      for (auto* next : OnHero::inOrder()) next->tell(session());
    }
    inscribe();
    for (auto* rules : GrowthRules::inOrder())
      for (auto* kind : rules->kinds)
        if (isReachable(kind->view)) press(*kind, most);
    const double chance = oddsAgainstBoss();
    EXPECT_GT(chance, hardest) << session().character.level;
    EXPECT_LT(chance, easiest) << session().character.level;
  }
  EXPECT_GE(turnsOf(session(), OfPlayer), ends);
}
/// Players can fight elites and quick bosses in the boss hall, and bosses of the heaven pass, at any time. These must give more experience
/// than the last field, but not so much that players reach the last level within days.
TEST_F(Pace, elitesAndQuickBossesGiveAFairAmount) {
  constexpr i64 ironBear = 1560002, dragon = 3310001, itsBoss = 3310200, bossOfThePass = 6010010;
  begin(430);
  goToTown();
  const auto lessonOf = [this](i64 monster) {
    const i64 before = the<MainPlayData>().exp;
    for (auto* follows : OnKill::inOrder()) follows->tell(session(), monster);
    step(0.1);
    return double(the<MainPlayData>().exp - before);
  };
  const double usual = lessonOf(ironBear);
  EXPECT_NEAR(lessonOf(dragon) / usual, 10, 1);
  for (const i64 boss : {itsBoss, bossOfThePass}) EXPECT_NEAR(lessonOf(boss) / usual, 19, 2) << boss;
}
/// If players hunt in the last field for half of each day, the thirtieth turn must take days, and the last turn weeks. Bosses, events and
/// memberships shorten that by a third.
TEST_F(Pace, lastsForWeeks) {
  struct LevelExpData {
    i64 level, exp;
  };
  constexpr i64 begins = 160, thirtyTurns = 370, allTurns = 710, ironBear = 1560002;
  constexpr double killsADay = 12 * 2050;
  begin(begins);
  goToTown();
  const i64 before = the<MainPlayData>().exp;
  for (auto* follows : OnKill::inOrder()) follows->tell(session(), ironBear);
  step(0.1);
  const double aDay = killsADay * double(the<MainPlayData>().exp - before);
  const auto daysTo = [&](i64 level) {
    double all = 0;
    for (auto& row : table<LevelExpData>().all())
      if (row.level >= begins && row.level < level) all += double(row.exp);
    return all / aDay;
  };
  EXPECT_GT(daysTo(thirtyTurns), 3);
  EXPECT_LT(daysTo(thirtyTurns), 5);
  EXPECT_GT(daysTo(allTurns), 30);
  EXPECT_LT(daysTo(allTurns), 50);
}
/// After a night away, the grail, which collects experience over time, must hold about an hour's worth of hunting. That is a reason to come
/// back, and none to stay away.
TEST_F(Pace, paysForANightAway) {
  struct HeavenPassData {
    i64 exp_per_secs;
  };
  constexpr i64 begins = 160, ironBear = 1560002;
  constexpr double killsAnHour = 2050;
  begin(begins);
  goToTown();
  const i64 before = the<MainPlayData>().exp;
  for (auto* follows : OnKill::inOrder()) follows->tell(session(), ironBear);
  step(0.1);
  const double anHour = killsAnHour * double(the<MainPlayData>().exp - before);
  for (auto& row : table<HeavenPassData>().all()) {
    const double night = 12 * Time::hour * double(row.exp_per_secs);
    EXPECT_GT(night, anHour / 2);
    EXPECT_LT(night, 4 * anHour);
  }
}
/// Bosses drop zodiac pieces for much stronger players. A piece that the player can put on must make a difference, but must not decide all
/// fights.
TEST_F(Pace, noZodiacPieceDoublesThePlayersStrength) {
  constexpr double most = 1.4;  // compared with a player in ordinary equipment
  constexpr i64 level = 90, turn = 10000, grades = 20;
  begin(level);
  goToTown();
  for (const i64 turns : {1, 2, 4, 8, 16, 30}) {
    setTurns(session(), OfPlayer, turns);
    wearOrdinary(turn * turns);
    const double before = strength(OfPlayer);
    i64 highest = 0;
    for (i64 grade = 1; grade <= grades; ++grade)
      if (const Item piece{.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, 1, grade), .grid = 1, .package_type = PACKAGE_TYPE_SXZB};
          mayWear(ServerPlayer(session()), OfPlayer, piece)) {
        Belongings(session()).put(piece);
        highest = grade;
      }
    tellFight(session());
    EXPECT_GT(highest, 0) << turns;
    EXPECT_LT(strength(OfPlayer) / before, most)
        << "a zodiac piece makes the player too strong: grade " << highest << " with turns " << turns;
    Belongings own(session());
    own.remove(Package(own.packages().at(PACKAGE_TYPE_SXZB)).at(1), 1);
  }
}
/// The gifts for the first payment must make a difference, but must not make all fights easy.
TEST_F(Pace, isNotBought) {
  begin(60);
  const double before = oddsAgainstBoss();
  constexpr i64 recharged = 104, boxOfStones = 60017003;
  recharge(session(), recharged);
  for (const i64 tier : {1, 2}) send<c2s::take_first_charge_prize>(tier);
  step(0.2);
  for (auto& [cell, item] : Package(Belongings(session()).packages().at(PACKAGE_TYPE_NORMAL)))
    if (item.item_type == boxOfStones) send<c2s::use_item>(item.item_id, item.item_num, 0);
  step(0.2);
  wearFinds();
  the<ViewManager>().open("ForgingGem");
  click("ForgingGem", "btnRight");
  step(0.2);
  EXPECT_GT(oddsAgainstBoss(), 1.2 * before);
  EXPECT_LT(oddsAgainstBoss(), 4 * before);
}
