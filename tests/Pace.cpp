#include <cmath>

#include "closeall.h"
#include "core/ui/tabs.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/turns.h"
#include "playing.h"
#include "presses.h"
#include "qngame/contests/Rank/RankController.h"
#include "qngame/contests/Rank/server.h"
#include "qngame/growth/MingWen/Inscriptions.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/AI/AIController.h"

namespace {
bool isOpenSystem(const SysId& system) { return bool(TransportUtil::is_open_sys(system)); }
/// By way of some window that holds it.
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

/// Somebody is given nothing: he hunts where his level leads, wears what is better, recycles the rest, and presses whatever calls.
struct Pace : Playing {
  double strength(bool hero) {
    const Might might = mightOf(session(), hero);
    return std::sqrt(might.life() * might.attack());
  }
  void wearFinds() {
    Belongings own(session());
    const ServerPlayer player(session());
    for (auto& [cell, item] : Package(own.packages().at(PACKAGE_TYPE_NORMAL)))
      for (bool hero : {false, true}) {
        const auto package = packageFor(item.item_type, hero);
        const i64 place = getEquipPosByItemType(item.item_type);
        if (!judge_is_equip(item) || !package || place <= 0 || (hero && !hasHero(session())) || !CheckCanEquipOn(item, player.who(hero)))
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
      if (judge_is_equip(item) && (isRecyclable(player, item.item_type) || ++alike[item.item_type] > 3))
        gone.push_back(item), own.remove(item, item.item_num);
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
  /// What calls on a page, as long as it does; no press may do more than so much.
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
      EXPECT_LT(strength(kind.hero), most * before) << kind.view << " at level " << session().character.level;
    }
    closeAllBut();
  }
};
/// From the first equipment on the bosses behind his door stay worth a fight, and no single press changes what he is. An hour a day wins
/// the races of the first week.
TEST_F(Pace, isThatOfTheGame) {
  constexpr i64 begins = 60, ends = 8, firstHero = 70;
  constexpr double most = 2, hardest = 0.7, easiest = 20;
  login(Warrior, 1);
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, begins - 1));
  for (i64 position = POSITION_WEAPON; position <= 10; ++position)
    Belongings(session()).put(
        {.item_type = bestPieceFor(playerOf(session()), position, begins), .grid = position, .package_type = PACKAGE_TYPE_EQUIP_NORMAL});
  tellFight(session());
  for (int halfHours = 0; halfHours < 14; ++halfHours) {
    hunt(30);
    if (session().character.level >= firstHero && !hasHero(session())) {
      setHeroLook(session(), Mage * 10 + Female);
      for (auto* next : OnHero::inOrder()) next->tell(session());
    }
    inscribe();
    for (auto* rules : GrowthRules::inOrder())
      for (auto* kind : rules->kinds)
        if (isReachable(kind->view)) press(*kind, most);
    const i64 level = session().character.level, turns = turnsOf(session(), OfPlayer);
    const double chance = odds(mightOf(session(), OfPlayer), mightOfMonster(stature(level, turns), 2));
    EXPECT_GT(chance, hardest) << level;
    EXPECT_LT(chance, easiest) << level;
  }
  EXPECT_GE(turnsOf(session(), OfPlayer), ends);
  getServer().calendar.openDay = 8;
  for (i64 race : {RANK_TYPE_LEVEL, RANK_TYPE_COMBAT_POWER}) EXPECT_EQ(rankOf(session(), race), 1) << race;
}
