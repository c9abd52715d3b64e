#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "playing.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/pages/RechargeTiers/RechargeTiers.h"
#include "qngame/growth/Lunhui/Samsara.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/trade/FirstCharge/chongzhiController.h"
#include "qngame/trade/GiftPacks/GiftPacks.h"
#include "veteran.h"

/// Pages, badges and the server use the same rules. These tests compare the rules with the tables.
namespace {
List pricesOf(const Step& step) {
  List prices;
  for (auto& demand : step.demands)
    if (demand.itemtype) prices.push_back(demand.need);
  return prices;
}
/// Where the prices for a page's levels are: the table has a row for each level, and `prices` are its columns, in the order of the page.
struct Ladder {
  std::string_view view, table;
  std::vector<Column> prices;
  bool byPlace = false;  // whether the table has a group of rows for each place
};
const Ladder ladders[] = {
    {"ChangeJobView", "TurnPostData", {"req_gold"}},
    {"FabaoJinglanView", "MagicWeaponAdditionData", {"req_item_num"}, true},
    {"HeroChangeJobView", "HeroTurnPostData", {"req_item_num"}},
    {"HeroEnlivenerView", "HeroNpData", {"req_money"}},
    {"HeroHorseView", "HeroHorseData", {"level_up_nums"}},
    {"HeroJingJieView", "JingjieData", {"req_item_num"}},
    {"HeroMetemView", "MetempsychosisData", {"spend_money"}},
    {"HeroSpiritInjectionView", "InfuseLevelData", {"req_num", "req_money"}},
    {"HeroWingView", "HeroWingsData", {"level_up_nums"}},
    {"HorseView", "HorseData", {"level_up_nums"}},
    {"JingJieView", "JingjieData", {"req_item_num"}},
    {"PanGuShenLiView", "GodPowerData", {"req_item_num"}},
    {"RoleMetemView", "MetempsychosisData", {"spend_money"}},
    {"SpiritInjectionView", "InfuseLevelData", {"req_num", "req_gold"}},
    {"WingView", "WingsData", {"level_up_nums"}},
    {"freeVIPView", "FreeVipData", {"req_gold", "req_diamond"}},
};
struct Ladders : Playing {
  static i64 cellOf(std::string_view table, i64 key, Column column) { return (*getConfig(table, key).begin())[column]; }
  /// What the next level costs, according to the table.
  static List pricesInTable(const Ladder& ladder, const Step& step) {
    const i64 level = step.level + 1;
    const auto row = ladder.byPlace ? getConfig(ladder.table, step.place).nth(level) : getConfig(ladder.table, level).nth(1);
    List prices;
    for (auto column : ladder.prices)
      if (const i64 price = row[column]) prices.push_back(price);
    return prices;
  }
};
}  // namespace

TEST_F(Ladders, eachLevelCostsWhatItsRowSays) {
  loginVeteran(*this);
  size_t compared = 0;
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds) {
      const auto ladder = std::ranges::find(ladders, kind->view, &Ladder::view);
      if (ladder == std::end(ladders)) continue;
      ++compared;
      for (int more : {0, 2, 5}) {  // how many more levels to buy, at the place that the page raises next
        if (more) raisePage(*this, *rules, *kind, more);
        for (auto& step : rules->getSteps(myself(), *kind))
          if (!step.top)
            EXPECT_EQ(pricesOf(step), pricesInTable(*ladder, step))
                << kind->view << " asks for another price than its table, after level " << step.level;
      }
    }
  EXPECT_EQ(compared, std::size(ladders));
}
/// The player and the hero exchange experience for cultivation. Each must pay and get the amounts in their own columns of SamsaraData.
TEST_F(Ladders, anExchangeOfCultivationFollowsItsTable) {
  login(Warrior, 300);
  constexpr i64 level = 8;
  for (bool hero : {false, true}) {
    setModule(session(), samsaraSides[hero].module, SAMSARA_LEVEL, level);
    step(0.1);
    const Samsara now({myself(), hero}, Samsara::kinds[hero]);
    const auto row = [](Column column) { return cellOf("SamsaraData", level, column); };
    EXPECT_EQ(now.exchange.price().need, row(hero ? Column("req_money") : Column("req_gold")));
    EXPECT_EQ(now.gains, row(hero ? Column("award_hero_val") : Column("award_val")));
    EXPECT_EQ(now.costsExp, row(hero ? Column("req_hero_exp") : Column("req_user_exp")));
  }
}
/// A table whose rows each make the player stronger for a price.
struct Climb {
  std::string_view table;
  Column gain, price;
  std::vector<i64> groups{};  // if the table has several groups of levels: their keys
};
static void expectFairGains(const Climb& climb, const Rows& rows, int job) {
  constexpr double least = 10;                          // how much stronger each level must make the player
  const bool isSet = climb.gain.name.ends_with("_id");  // whether the column names a set of attributes, not a plain number
  double powerBefore = 0, worthBefore = 0;
  const bool hasLevels = the<ConfigManager>().sheet(climb.table).has("level");
  i64 place = 0;  // in some tables, it is the level
  for (auto row : rows) {
    const i64 number = hasLevels ? i64(row["level"]) : ++place;
    const std::string level = ::text("%s %s for job %s", climb.table, number, job);
    const double power = double(isSet ? fightCapacity(row[climb.gain], job) : i64(row[climb.gain]));
    const bool beginsAnew = number == 1;  // the rows may hold several series of levels
    if (beginsAnew) {
      const double leastInTheBeginning = isSet ? least : 0;  // a plain number is what a level adds, which may begin at 0
      EXPECT_GE(power, leastInTheBeginning) << level;
      worthBefore = 0;
    } else {
      const double worth = (power - powerBefore) / double(row[climb.price]);  // the power that one unit of the price gives
      EXPECT_GE(power - powerBefore, least) << level;
      EXPECT_GE(worth, worthBefore / 2) << level;
      if (worthBefore > 0) EXPECT_LE(worth, worthBefore * 4) << level;
      worthBefore = worth;
    }
    powerBefore = power;
  }
}
/// Each level must make the player noticeably stronger, and give about as much for its price as the level before. One digit too many in a
/// table would decide every fight.
TEST_F(Ladders, everyLevelIsWorthItsPrice) {
  const Climb climbs[] = {{"FuWenUpLevelData", "inc_base", "req_data", {1, 2, 3, 4}},
                          {"GodEquipStarData", "attr_id", "req_item_num", {901, 902, 1101, 1102}},
                          {"GodPowerData", "user_attr_id", "req_item_num"},
                          {"GodPowerData", "hero_attr_id", "req_item_num"},
                          {"GodWeaponData", "attribute_id", "req_data", {1, 2, 3, 4}},
                          {"HeroBoneData", "attr_id", "req_item_num", {1, 2, 3, 4}},
                          {"HeroHorseData", "attribute_id", "level_up_nums"},
                          {"HeroNpData", "attr_id", "req_money"},
                          {"HeroWingsData", "attribute_id", "level_up_nums"},
                          {"HorseData", "attribute_id", "level_up_nums"},
                          {"InfuseLevelData", "attr_id", "req_num"},
                          {"JingjieData", "attribute_id", "req_item_num"},
                          {"MagicWeaponAdditionData", "attr_id", "req_item_num", {1, 2, 3, 4, 5}},
                          {"PetLevelData", "owner_attr_id", "req_money"},
                          {"SamsaraData", "attr_id", "req_val"},
                          {"WingsData", "attribute_id", "level_up_nums"}};
  login(Warrior, 300);
  for (auto& climb : climbs)
    for (const int job : {Warrior, Mage, Taoist}) {
      if (climb.groups.empty()) expectFairGains(climb, getConfig(climb.table), job);
      for (const i64 group : climb.groups) expectFairGains(climb, getConfig(climb.table, group), job);
    }
}
/// A material may be recycled when all pages that use it are at their last level. If a page isn't listed, players lose what it still needs.
TEST_F(Ladders, materialsListAllPagesThatUseThem) {
  loginVeteran(*this);
  size_t compared = 0;
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds)
      for (auto& step : rules->getSteps(myself(), *kind))
        for (auto& demand : step.demands)
          if (const auto row = getConfig("MaterialPages", demand.itemtype); row && leadingDigits(demand.itemtype) == NEW_ITEM_TYPE_ITEM) {
            const std::string_view pages = (*row.begin())["pages"];
            EXPECT_TRUE(std::ranges::count(split(pages, " "), kind->view))
                << getItemName(demand.itemtype) << " is recycled although a page still takes it: MaterialPages lacks " << kind->view;
            ++compared;
          }
  EXPECT_GT(compared, 20u);
}
/// Gear that is raised with a material must gain enough combat power for each unit of it.
TEST_F(Ladders, everyPieceOfGearGainsEnoughPower) {
  constexpr double least = 5;
  login(Warrior, 300);
  const auto power = [](i64 item) {
    i64 sum = 0;
    for (const i64 set : getItemData(item)->attribute_id) sum += fightCapacity(set, Warrior);
    return double(sum);
  };
  int steps = 0;
  for (auto& row : table<ItemUpgradeData>().all()) {
    const i64 next = row.target_itemtype;
    if (!getItemData(next) || row.req_num.size() != 1 || !power(row.itemtype)) continue;
    ++steps;
    EXPECT_GE((power(next) - power(row.itemtype)) / double(row.req_num[0]), least) << getItemName(next);
  }
  EXPECT_GT(steps, 500);
}

/// Prizes, memberships and prices at their limits: the exact amount must be enough, and one less must not.
struct Edges : Playing {
  Edges() { login(Warrior, 300); }
  /// Something must open when the player's number reaches `asked`, and not before.
  template <class IsOpen> void expectEdge(ModuleType type, i64 key, i64 asked, IsOpen isOpen) {
    for (i64 lacking : {0, 1}) {
      setModule(session(), type, key, asked - lacking);
      step(0.05);
      EXPECT_EQ(isOpen(), !lacking) << type << ", key " << key << ": wrongly open or closed with " << asked - lacking << " of " << asked;
    }
  }
};
TEST_F(Edges, ofFirstPaymentsAreExact) {
  for (auto& prize : table<FirstchargePrizeData>().all())
    expectEdge(MODULE_TYPE_DEPOSIT, DEPOSIT_YUAN, prize.req_rmb, [&] { return claimOf(prize, myself()) == Claim::Ready; });
}
/// Some pages of the activity hall have a prize for each tier of payments.
TEST_F(Edges, ofPaymentsInTheHallAreExact) {
  auto& hall = the<ActManagerController>();
  size_t checked = 0;
  for (const i64 day : {1, 8, 15, 22}) {  // in each of the first four weeks
    getServer().calendar.openDay = day;
    getServer().sendCalendar();
    step(0.1);
    for (const Act& act : std::vector(hall.getActs())) {
      const bool hasTiers = act.view == "ActSubType_54" || act.view == "ActTypeLJCZ";
      if (!act.open || !hasTiers) continue;
      const i64 keyOfPayments = act.keys[RechargeTiers::Paid];
      if (!keyOfPayments) continue;
      const auto tiersNow = [&] { return RechargeTiers(*hall.findAct(act.badge)).tiers; };  // expectEdge() changes what was paid
      for (size_t n = 0; n < tiersNow().size(); ++n) {
        expectEdge(act.module, keyOfPayments, tiersNow().at(n).needed, [&] { return isReady(tiersNow().at(n)); });
        ++checked;
      }
    }
  }
  EXPECT_GT(checked, 3u);
}
TEST_F(Edges, ofMembershipsAreExact) {
  Belongings(session()).give(Diamond, 1000000);
  int edges = 0;
  for (auto& pack : table<GiftPackData>().all())
    for (auto& level : table<VipPrivilegeData>().all())
      if (pack.req_vip && level.vip_level == pack.req_vip) {
        expectEdge(MODULE_TYPE_VIP_PRIVILEGE, VIP_SCORE, level.deposit, [&] { return bool(packOf(myself(), pack).can); });
        ++edges;
      }
  EXPECT_GT(edges, 10);
}
TEST_F(Edges, ofQuickPurchasesAreExact) {
  for (const auto row : getConfig("QuickBuyData"))
    EXPECT_GT(BagController::getQuickBuyOffer(row["itemtype"]).price, 0)
        << i64(row["itemtype"]) << " is sold as a quick purchase, but has no price in ItemTypeData";
  constexpr i64 wine = 60021046, stone = 60020001;  // the player can buy wine a few times a day, and stones without a limit
  Belongings(session()).give(Diamond, 100000000);
  for (i64 item : {wine, stone}) {
    const bool isLimited = item == wine;
    const i64 allowed = the<BagController>().getQuickBuy(item).left;
    const i64 before = myself().owned(item);
    ASSERT_GT(allowed, 0);
    for (i64 amount : {allowed, i64(1)}) send<c2s::quick_buy>(item, amount);
    step(0.2);
    EXPECT_EQ(myself().owned(item), before + allowed + (isLimited ? 0 : 1));
    EXPECT_EQ(the<BagController>().getQuickBuy(item).left, isLimited ? 0 : allowed);
  }
}
