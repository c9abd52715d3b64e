#include "core/data/language.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/contests/Arena/Arena.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/dungeons/Treasure/Treasure.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TreasureDraw/TreasureDraw.h"
#include "qngame/events/ActManager/pages/TrialExchange/TrialExchange.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/Mall/Mall.h"
#include "qngame/trade/Tlby/TreasureHunt.h"
#include "tablerules.h"

namespace {
using tablerules::numbers, tablerules::sheet;

struct MaterialDropData {
  i64 item_type, level;
};
struct BottomData {
  std::span<const i64> link_id;
};
/// Commands that lead to bosses of a kind, in addition to the command for their page in the boss hall.
constexpr std::pair<BossType, std::string_view> halls[] = {{JJBOSS, "@use,1,72"},   {FLBOSS, "@use,1,73"},       {SXMJBOSS, "@use,1,35"},
                                                           {SQMJBOSS, "@use,1,18"}, {DRAGONBOSS, "@use,3,47,1"}, {HLBOSS, "@use,3,47,3"},
                                                           {SDBOSS, "@use,3,47,4"}, {SGBOSS, "@use,3,4,2,1"},    {HDBOSS, "@use,3,4,2,2"}};

/// Whatever pages, links and texts promise to players must be true.
struct Promises : Playing {
  Promises() { login(Warrior, 300); }

  /// By the command that leads to a place: all items that players can get or buy there.
  std::map<std::string, std::set<i64>, std::less<>> places;
  /// Adds the items in a column to the place where players get them. `place` is the command that leads there. If that place has several
  /// pages, `pageColumn` is the column with the number of the page, which is appended to the command.
  void addItems(std::string_view table, std::string_view column, std::string_view place, std::string_view pageColumn = "") {
    const Sheet& s = sheet(table);
    const char type = s.getColumns()[s.columnOf(Column(column))].type;
    for (const auto at : s.getRows()) {
      const Row row(s, at);
      const std::string command = pageColumn.empty() ? std::string(place) : ::text("%s%s", place, i64(row[Column(pageColumn)]));
      auto& itemsThere = places[command];
      for (i64 item : numbers(row, column, type)) itemsThere.insert(item);
    }
  }
  /// Removes everything from a package, and returns the types of the items.
  List takeAll(PackageType package) {
    Belongings own(session());
    List items;
    const auto at = own.packages().find(package);
    const auto all = at == own.packages().end() ? Package() : at->second;
    for (auto& [cell, item] : all) {
      items.push_back(item.item_type);
      own.remove(item, item.item_num);
    }
    return items;
  }
  /// Items that monsters drop only as long as the page of an event is open.
  static std::set<i64> dropsOfEvents() {
    std::set<i64> all;
    for (auto& [festival, pages] : the<ConfigManager>().handWrittenTable("PageSupply").numbered())
      for (auto& [view, supply] : pages->entries().named)
        for (auto& drop : supply["drops"].list()) all.insert(drop.number());
    return all;
  }
  static bool isNamedBy(i64 box, i64 item) {
    const std::string description(getItemDesc(box));
    return description.find(getItemName(item)) != description.npos;
  }
  /// Adds the contents of gifts and boxes to the places where players can get these. What a box doesn't name in its description doesn't
  /// count: players who are sent there for it wouldn't find it.
  void unpack() {
    constexpr char list = 'l';  // the type of both columns
    std::map<i64, std::set<i64>> contents;
    for (auto [table, column] : {std::pair("GiftItemTypeData", "item_types"), {"BoxItemData", "prize_types"}})
      for (const auto at : sheet(table).getRows())
        for (i64 item : numbers(Row(sheet(table), at), column, list))
          if (isNamedBy(at.key, item)) contents[at.key].insert(item);
    for (auto& [place, items] : places) {
      size_t before = 0;
      while (items.size() != before) {  // what has been unpacked may itself be a box
        before = items.size();
        for (i64 item : std::set(items))
          if (const auto held = contents.find(item); held != contents.end()) items.insert(held->second.begin(), held->second.end());
      }
    }
  }
  static std::set<i64> dropsThatEveryBossHas() {
    std::set<i64> all = dropsOfEvents();
    all.insert(GoldCoin);
    constexpr i64 firstArtifact = 60271001, lastArtifact = 60271008;  // the first boss of a day leaves one of these, whichever boss it is
    for (i64 artifact = firstArtifact; artifact <= lastArtifact; ++artifact) all.insert(artifact);
    for (auto& material : table<MaterialDropData>().all())
      if (material.level) all.insert(material.item_type);
    return all;
  }
  /// Adds the items to the places where players find bosses of that kind.
  void addToHalls(BossType kind, const std::set<i64>& items) {
    for (auto& [of, place] : halls)
      if (of == kind) places[std::string(place)].insert(items.begin(), items.end());
    if (const auto page = BossSystemConst::GOTO_BOSSTYPE_LINK(kind); !page.empty())
      places[std::string(page)].insert(items.begin(), items.end());
  }
  /// Adds what bosses bring to the places where players find them.
  void addBosses() {
    constexpr i64 boss = 2, enough = 60;  // enough: so many bosses of each kind are killed, and the bag shows what they have brought
    const std::set<i64> ofEveryBoss = dropsThatEveryBossHas();
    std::map<BossType, i64> killed;
    takeAll(PACKAGE_TYPE_NORMAL);
    takeAll(PACKAGE_TYPE_RXSZ);  // the materials for the god weapon come only until the player has it
    for (auto& monster : table<MonsterTypeData>().all()) {
      if (monster.type != boss) continue;
      const auto map = getMapDataByBossId(monster.id);
      const BossType kind = map ? map->kind() : BossType(0);
      std::set<i64> items = ofEveryBoss;
      if (map) items.insert(map->owner_prize_types.begin(), map->owner_prize_types.end());
      if (const auto shown = getDropShowData(monster.id)) items.insert(shown->drop_show_item.begin(), shown->drop_show_item.end());
      if (killed[kind] < enough) {
        ++killed[kind];
        for (auto* step : OnKill::inOrder()) step->tell(session(), monster.id);
        for (i64 item : takeAll(PACKAGE_TYPE_NORMAL)) items.insert(item);
      }
      addToHalls(kind, items);
    }
  }
  /// Expects the item at all places to which its links lead. ways: the row of BottomData with these links. Returns how many places were
  /// looked at.
  int expectAtItsPlaces(i64 item, i64 ways) const {
    const auto row = table<BottomData>().find(ways);
    if (!row) return 0;
    int looked = 0;
    for (i64 link : row->link_id) {
      const std::string command(TransportUtil::linkOf(link)->jump_id);
      const auto place = places.lower_bound(command);  // the page of that command or, if it leads to a window, the window's first page
      if (place == places.end() || !place->first.starts_with(command)) continue;
      ++looked;
      EXPECT_TRUE(place->second.contains(item))
          << item << " " << getItemName(item) << " can't be had where players are sent for it: " << TransportUtil::linkOf(link)->name;
    }
    return looked;
  }
};
}  // namespace

/// If players are sent to a place for an item, they must be able to get or buy it there.
TEST_F(Promises, waysLeadToPlacesThatHaveTheItem) {
  getServer().calendar.openDay = 9;  // in the second week, when the trial exchange is open
  getServer().sendCalendar();
  step(0.1);
  // "@use,3,65,2" opens the second page of window 65, "@use,1,1" leads to place 1
  addItems("MallItemData", "item_type", "@use,3,38,", "id_type");
  addItems("GiftPackData", "item_types", "@use,3,91,", "page");
  for (auto [table, column, place] : {std::tuple("CumulativeLoginData", "prize_item", "@use,3,33,1"),
                                      {"CumulativeLoginData", "prize_item2", "@use,3,33,1"},
                                      {"MaterialBossData", "prize_types", "@use,1,1"},
                                      {"MonsterTowerData", "prize_types", "@use,3,65,2"},
                                      {"HeavenPassData", "prize_types", "@use,3,65,1"},
                                      {"HPChapterData", "prize_type", "@use,3,65,1"}})
    addItems(table, column, place);
  addBosses();
  places.try_emplace("@use,3,74,2");  // no item comes from this page, which only stores the prizes of a draw
  unpack();

  int looked = 0;
  constexpr i64 lastGear = 60000000;            // items with higher numbers are no gear
  constexpr i64 giftOfTheFirstBoss = 60039101;  // only the first boss that a player kills drops it, wherever that is
  for (auto& item : table<ItemTypeData>().all())
    if ((isMoney(item.id) || item.id > lastGear) && item.id != giftOfTheFirstBoss) looked += expectAtItsPlaces(item.id, item.bottom_id);
  // The pages of gems, samsara equipment, wings and mounts have links of their own for what they need.
  constexpr i64 gem = 50010400, samsaraPiece = 22011010, samsaraStone = 60100002, wingPiece = 15011020, mountPiece = 12011020;
  constexpr i64 fromGems = 124, fromSamsara = 10542, fromWings = 10252, fromMounts = 10253;
  for (auto [item, links] : {std::pair(gem, fromGems),
                             {samsaraPiece, fromSamsara},
                             {samsaraStone, fromSamsara},
                             {wingPiece, fromWings},
                             {mountPiece, fromMounts}})
    looked += expectAtItsPlaces(item, links);
  const TrialExchange trial(*the<ActManagerController>().findAct(100350116));
  looked += expectAtItsPlaces(trial.stage->itemtype, trial.stage->BottomData_id);
  EXPECT_GT(looked, 70);
}

/// While the chosen piece is at its top, or none is worn, a page takes no material. The ways that it shows must still lead to what such
/// pieces take.
TEST_F(Promises, pagesWithoutAPriceNameTheWaysToTheirMaterial) {
  constexpr i64 topRing = 4010150, topHarness = 12011100, none = 0;
  constexpr i64 shard = 60032003, essence = 60036003, dragonStone = 60032101;
  takeAll(PACKAGE_TYPE_NORMAL);  // otherwise the pages would open with a piece that can rise
  for (auto [view, package, piece, material] : {std::tuple("xiyouTJ", PACKAGE_TYPE_RING, topRing, shard),
                                                {"MountSynthesis", PACKAGE_TYPE_HORSE, topHarness, essence},
                                                {"LegendTLUpView", PACKAGE_TYPE_EQUIP_NORMAL, none, dragonStone}}) {
    SCOPED_TRACE(view);
    takeAll(package);
    if (piece) Belongings(session()).put({.item_type = piece, .grid = 1, .package_type = package});
    step(0.5);
    ASSERT_TRUE(the<ViewManager>().open(view));
    click(view, "getAccess");
    const List links = TransportUtil::openLinks(getItemData(material)->bottom_id);
    ASSERT_EQ(widget("GetWayView", "ways").children.size(), links.size());
    for (size_t i = 0; i < links.size(); ++i)
      EXPECT_EQ(text("GetWayView", ::text("ways.%s.lab", i)), TransportUtil::linkOf(links[i])->name);
    the<ViewManager>().closeAllTopUI();
  }
}

/// On pages with a jigsaw, whose pieces players collect, the links must lead to the same places as the links of the pieces.
TEST_F(Promises, jigsawPagesLeadToWhereThePiecesAreFound) {
  const auto waysOf = [](i64 list) {
    const auto links = table<BottomData>().find(list)->link_id;
    return List(links.begin(), links.end());
  };
  int pages = 0;
  const auto expectSameWays = [&](const Value& page, const Value& jigsaw) {
    const i64 piece = jigsaw["cost_items"]["itemtype"].number();
    EXPECT_EQ(waysOf(page["jump_id"].number()), waysOf(getItemData(piece)->bottom_id)) << getItemName(piece);
    ++pages;
  };
  constexpr i64 first = 1;  // all jigsaws of a page take the same pieces, so the first is enough

  constexpr i64 badgeOfJigsaw = 100350098;
  const Act& ofHall = *the<ActManagerController>().findAct(badgeOfJigsaw);
  expectSameWays(*ofHall.conf, ofHall["award_show"][first]);

  for (i64 festival = 1; getFestivalTable(festival); ++festival)
    for (auto& page : getFestivalTable(festival)["modules"].list()) {
      constexpr i64 jigsaws = 6;
      if (page["type"].number() == jigsaws) expectSameWays(page, page[first][first]);  // festivals have several lists of jigsaws
    }
  EXPECT_GT(pages, 1);
}

/// A draw must give all items that its page shows and nothing else, and the best ones as seldom as the page says.
TEST_F(Promises, aDrawGivesWhatItsPageShows) {
  goToTown();
  constexpr i64 badgeOfDraw = 100350066;
  getServer().calendar.openDay = 20;  // any day but the first, when there is no draw yet
  getServer().sendCalendar();
  step(0.1);
  const TreasureDraw draw(*the<ActManagerController>().findAct(badgeOfDraw));
  std::set<i64> shown, best;
  for (auto& prize : *draw.prizes) shown.insert(getMainPlayerEquip(prize.itemtype));
  for (i64 item : draw.special->itemtypes) best.insert(getMainPlayerEquip(item));
  const auto press = [&] {  // draws several prizes; returns which items are among them
    Belongings(session()).give(Diamond, 1000);
    send<c2s::rxqb_draw>(i64(TreasureDraw::ForDiamonds));
    step(0.01);
    const List prizes = takeAll(PACKAGE_TYPE_TREASURE);
    return std::set(prizes.begin(), prizes.end());
  };

  auto missing = shown;
  i64 drawn = 0, drawnOfTheBest = 0;
  for (int presses = 0; presses < 2000 && !missing.empty(); ++presses)
    for (i64 item : press()) {
      EXPECT_TRUE(shown.contains(item)) << getItemName(item);
      missing.erase(item);
      ++drawn;
      if (best.contains(item)) ++drawnOfTheBest;
    }
  for (i64 item : missing) ADD_FAILURE() << getItemName(item) << " is shown on the page of the draw, but never comes";
  EXPECT_LT(drawnOfTheBest, drawn / 20 + 5);  // the page says one in fifty; chance may bring some more
}

/// The items on the page of elites may be rare, but must be possible.
TEST_F(Promises, elitesDropWhatTheirPageShows) {
  constexpr i64 elitesInAFight = 60;
  for (auto& elite : BossSystemConst::ELITE_BOSS_INFO().first(4)) {
    std::set<i64> missing(elite.ELITE_BOSS_REWARD.begin(), elite.ELITE_BOSS_REWARD.end());
    const i64 map = elite.mapIds.front();
    const i64 firstOfMap = map * 10000 + 1;  // each map has two elites
    const i64 monster = getMonster(firstOfMap)->look == elite.look ? firstOfMap : firstOfMap + 1;
    for (int fights = 0; fights < 100 && !missing.empty(); ++fights) {
      World(session()).fight(map, std::array{Foes{.monster = monster, .num = elitesInAFight}});
      World(session()).beatFoes(deadly);
      for (auto& lying : session().character.temporary<WorldState>().drops) missing.erase(lying.info.item_type);
    }
    for (i64 item : missing) ADD_FAILURE() << elite.title_name << " never leaves what the elites' page shows: " << getItemName(item);
  }
}

namespace {
/// The lowest price of one unit in diamonds, in the mall or as a quick purchase; 0 if neither sells it. Purses of yuanbao count with their
/// price in the mystery shops, which is lower.
double usualPrice(i64 item) {
  constexpr i64 purse = 60012004, chest = 60012005;  // a chest holds ten purses
  if (item == purse) return 16;
  if (item == chest) return 160;
  double least = double(BagController::getQuickBuyOffer(item).price);
  for (auto& goods : table<MallItemData>().all()) {
    if (goods.item_type != item || goods.price_type != Diamond) continue;
    const double each = double(goods.price_nums) / double(goods.item_nums);
    if (!least || each < least) least = each;
  }
  return least;
}
/// Checks that no price in `offer`, nor a former price (原价), is above the usual price. Returns how many prices could be compared.
int compareOffers(const Value& offer, const std::string& table) {
  if (!offer.isTable()) return 0;
  int compared = 0;
  for (auto& inner : offer.entries().list) compared += compareOffers(inner, table);
  for (auto& [key, inner] : offer.entries().numbered) compared += compareOffers(inner, table);
  for (auto& [key, inner] : offer.entries().named) compared += compareOffers(inner, table);
  i64 asked = 0;
  for (const char* price : {"price", "old_price", "old_req_diamond", "req_diamond"})
    if (offer[price].isNumber()) asked = std::max(asked, offer[price].number());
  const auto& awards = offer["award"].list();
  const Value& goods = awards.size() == 1 ? awards[0] : offer;
  const i64 item = goods["itemtype"].number(0);
  const i64 num = goods["num"].number(1);
  const double usual = asked && item ? usualPrice(item) * double(num) : 0;
  if (!usual) return compared;
  EXPECT_LE(double(asked), usual) << table << " sells something dearer than the mall: " << getItemName(item) << " x" << num;
  return compared + 1;
}
}  // namespace
TEST_F(Promises, noBargainCostsMoreThanInTheMall) {
  int compared = 0;
  std::set<i64> scripts;
  for (const auto at : sheet("ActHallData").getRows()) scripts.insert(i64(Row(sheet("ActHallData"), at)["script"]));
  for (i64 script : scripts) {
    const std::string name = ::text("ActivityConf_%s", script);
    compared += compareOffers(the<ConfigManager>().handWrittenTable(name), name);
  }
  for (i64 festival = 1; getFestivalTable(festival); ++festival)
    compared += compareOffers(getFestivalTable(festival), ::text("Festival%s", festival));
  EXPECT_GT(compared, 50);
}

namespace {
i64 amountIn(const Value& offers) {
  if (!offers.isTable()) return 0;
  i64 amount = offers["num"].number(0);
  for (auto& inner : offers.entries().list) amount += amountIn(inner);
  for (auto& [key, inner] : offers.entries().named) amount += amountIn(inner);
  return amount;
}
}  // namespace
/// Offers that return after a merge cost as much as in the last week before it, so they must not give less.
TEST_F(Promises, noOfferGivesLessAfterAMerge) {
  constexpr i64 merge = 1000;  // day 1003 is the third day after a merge
  const Value& pages = the<ConfigManager>().handWrittenTable("ActivityConf_900000240");
  struct Stage {
    i64 firstDay, lastDay, amount;
  };
  for (auto [page, offers] : {std::pair(14, "x_cfg"), {15, "award_cfg"}, {16, "x_cfg"}, {17, "x_cfg"}}) {
    std::vector<Stage> stages;
    for (auto& days : pages[page]["x_stage_cfg"].list())
      stages.push_back({days[1].number(), days[2].number(), amountIn(pages[page][offers][std::ssize(stages) + 1])});

    auto beforeMerge = stages | std::views::filter([](auto& stage) { return stage.lastDay < merge; });
    ASSERT_FALSE(beforeMerge.empty()) << "page " << page;
    const Stage lastBefore = *std::ranges::max_element(beforeMerge, {}, &Stage::lastDay);
    ASSERT_GT(lastBefore.amount, 0) << "page " << page << " offers nothing before a merge";
    for (auto& stage : stages)
      if (stage.firstDay > merge)
        EXPECT_GE(stage.amount, lastBefore.amount)
            << "page " << page << " brings less after a merge than before it, from day " << stage.firstDay;
  }
}

/// Players who sell something rely on the price that the auction suggests. It must not be far below the price elsewhere.
TEST_F(Promises, theAuctionSuggestsFairPrices) {
  std::set<i64> sold;
  for (auto& goods : table<MallItemData>().all())
    if (goods.price_type == Diamond) sold.insert(goods.item_type);
  for (const auto at : sheet("QuickBuyData").getRows()) sold.insert(i64(Row(sheet("QuickBuyData"), at)["itemtype"]));
  EXPECT_GT(sold.size(), 40u);
  for (const i64 item : sold)
    EXPECT_GE(4 * double(getItemPrice(item, PRICE_COINS)), usualPrice(item))
        << getItemName(item) << ": the auction suggests less than a quarter of what players pay for it elsewhere";
}

/// Whether a siege is held while the page is open.
static bool isSiegeHeldDuring(const Act& page) {
  constexpr i64 siege = 18;
  const auto calendar = page.player->calendar();
  const i64 merges = calendar.mergeCount;
  for (double at = page.begin; at < page.end; at += Time::day)
    for (auto& event : getActivityShowData(Activity_Type_Limit, {.curTime = at,
                                                                 .openDay = calendar.openDay(at),
                                                                 .mergeDay = calendar.mergeDay(at),
                                                                 .mergeCnt = merges,
                                                                 .crossServer = merges > 0}))
      if (event->liveness_id == siege) return true;
  return false;
}
/// The activity hall must call players to a siege only on days with a siege.
TEST_F(Promises, theSiegeTakesPlace) {
  auto& calendar = getServer().calendar;
  const ServerPlayer player(session());
  int sieges = 0;
  for (const i64 merges : {0, 1, 2, 3})
    for (i64 day = 1; day <= 35; ++day) {
      calendar.mergeCount = merges;
      calendar.openDay = day;
      calendar.mergeDay = merges ? day : 0;
      for (auto& act : getActs(player)) {
        const bool callsToSiege = act.open && act.view == "ActTypeHCZB";
        if (!callsToSiege) continue;
        EXPECT_TRUE(isSiegeHeldDuring(act)) << act.title << " calls to a siege that isn't held, on day " << day << " after " << merges
                                            << " merges";
        ++sieges;
      }
    }
  EXPECT_GT(sieges, 5);
}

/// Prizes that the player hasn't claimed when their event is over must come into the bag by themselves.
TEST_F(Promises, unclaimedPrizesOfAnEventAreGiven) {
  goToTown();
  auto& calendar = getServer().calendar;
  const auto beginDay = [&](i64 day) {
    calendar.ahead += Time::day;
    calendar.openDay = day;
    getServer().sendCalendar();
    step(0.2);
  };
  beginDay(7);  // the last day of the first stage of the treasure hunt
  setModule(session(), MODULE_TYPE_XBXT_DATA, HUNT_DRAWS, TlbyConst::XBXY_COUNT);
  setModule(session(), MODULE_TYPE_ARENA, ARENA_FOUGHT, 1);
  const ServerPlayer player(session());
  const TreasureHunt hunt(player);
  ASSERT_EQ(hunt.stateOf(1), Claim::Ready);
  ASSERT_EQ(CrossArena(player).dayPrize(1), Claim::Ready);

  std::map<i64, i64> owed;  // how many items of each type
  const auto& ofTheHunt = hunt.tiers()[0];
  for (auto& item : asListed(ofTheHunt.prize_types, ofTheHunt.prize_nums)) owed[item.item_type] += item.item_num;
  const auto& ofTheArena = CrossArena(player).getDayAwardData()[0];
  for (auto& item : asListed(ofTheArena.prize_ids, ofTheArena.prize_amouts)) owed[item.item_type] += item.item_num;
  // So many draws also earn a wish. Players who haven't chosen its prize get the first one.
  owed[hunt.row()->wish_types[0]] += hunt.row()->wish_nums[0];

  std::map<i64, i64> before;
  for (auto& [item, num] : owed) before[item] = player.owned(item);
  beginDay(8);
  for (auto& [item, num] : owed) EXPECT_GE(player.owned(item), before[item] + num) << getItemName(item);
}

/// After a merge, other pages replace those with unclaimed prizes. The player must still get these prizes.
TEST_F(Promises, aMergeTakesNoPrizeAway) {
  constexpr i64 loginGifts = 100350037, ofTheLastDay = 60161001, amount = 10;
  goToTown();
  auto& calendar = getServer().calendar;
  calendar.openDay = 28;  // servers are merged after four weeks
  getServer().sendCalendar();
  step(0.2);
  ASSERT_TRUE(the<ActManagerController>().findAct(loginGifts)->open);
  const i64 before = myself().owned(ofTheLastDay);
  calendar.ahead += Time::day;
  ++calendar.openDay;
  calendar.mergeCount = calendar.mergeDay = 1;
  getServer().sendCalendar();
  step(0.2);
  EXPECT_GE(myself().owned(ofTheLastDay), before + amount) << "the gift of the last day is lost";
}

/// Players must be able to use the daily gifts of a festival before the next festival begins.
TEST_F(Promises, festivalsUseWhatTheyGive) {
  constexpr i64 usedByFestivals = 10004;  // the bottom_id of items that only a festival uses; all others are always useful
  int gifts = 0;
  for (i64 festival = 1; getFestivalTable(festival); ++festival) {
    const auto& pages = getFestivalTable(festival)["modules"].list();
    const Value& firstDay = pages.front()["stageConf"][1][1];  // on a server that was never merged
    const Value& dailyGifts = firstDay[1];                     // firstDay[2] are the gifts for several days
    const i64 gift = dailyGifts[1]["itemtype"].number();
    const auto takes = [gift](auto& page) {  // whether monsters drop it for this page, where players hand it in
      return std::ranges::count(page.second["drops"].list(), gift, [](auto& item) { return item.number(); }) > 0;
    };
    if (getItemData(gift)->bottom_id != usedByFestivals) continue;
    EXPECT_TRUE(std::ranges::any_of(the<ConfigManager>().handWrittenTable("PageSupply")[festival].entries().named, takes))
        << festival << ": no page of this festival takes what it gives each day, " << getItemName(gift);
    ++gifts;
  }
  EXPECT_GT(gifts, 2);
}

namespace {
/// What a page shows as possible prizes, and what it really gives.
struct Preview {
  std::string name;
  List shown;
  std::set<i64> given;
};
Preview previewOfMap(const TreasureMapData& map) {
  Preview preview{getItemName(map.item_type), List(map.preview1.begin(), map.preview1.end()), {}};
  preview.shown.insert(preview.shown.end(), map.preview2.begin(), map.preview2.end());
  // map.vault is the chance of a vault, in percent
  const bool mayLeadToPlace = map.vault < 100;
  const bool mayLeadToVault = map.vault > 0;
  if (mayLeadToPlace) preview.given.insert(map.dig_types.begin(), map.dig_types.end());
  if (mayLeadToVault) preview.given.insert(map.vault_types.begin(), map.vault_types.end());
  return preview;
}
Preview previewOfFestival(i64 festival, const Value& stage) {
  Preview preview{"festival " + std::to_string(festival), literal<List>(stage["big_award_show"]["award_types"]), {}};
  for (auto list : {"day_conf", "all_conf"})
    for (auto& row : stage[list].list())
      for (i64 item : literal<List>(row["award_types"])) preview.given.insert(item);
  return preview;
}
Preview previewOfHuntAfterMerge() {
  constexpr i64 announcement = 100350026, hunt = 100350068;  // these pages are only open on merged servers
  auto& hall = the<ActManagerController>();
  Preview preview{"the hunt after a merge", literal<List>((*hall.findAct(announcement))["itemtypes"]), {}};
  for (auto& prize : *TreasureDraw(*hall.findAct(hunt)).prizes) preview.given.insert(prize.itemtype);
  return preview;
}
}  // namespace
/// Pages show previews of the best prizes, or of all possible ones. These are separate lists, and must not name prizes that never come.
TEST_F(Promises, previewsShowPossiblePrizes) {
  std::vector<Preview> all{previewOfHuntAfterMerge()};
  for (auto& map : table<TreasureMapData>().all()) all.push_back(previewOfMap(map));
  for (i64 festival = 1; getFestivalTable(festival); ++festival)
    for (auto& page : getFestivalTable(festival)["modules"].list())
      for (i64 stage : {1, 2})
        if (page[stage]["big_award_show"]) all.push_back(previewOfFestival(festival, page[stage]));
  EXPECT_GT(all.size(), 5u);
  for (auto& [name, shown, given] : all)
    for (i64 item : shown) EXPECT_TRUE(given.contains(item)) << name << " never gives " << getItemName(item);
}

/// If a boss drops the same items as in the days before, its page must not say that they have become better.
TEST_F(Promises, dropsGrowWhenTheirPageSaysSo) {
  struct DropShowData {
    i64 desc_type;
    std::span<const i64> drop_show_item;
  };
  constexpr std::string_view better = "更", best = "最";
  int alike = 0;
  for (i64 boss : {20020200, 20020300, 20020400, 20020500, 20870200}) {  // only their rows have a text about the drops
    const auto rows = table<DropShowData>().group(boss);
    for (size_t i = 1; i < rows.size(); ++i) {
      if (!std::ranges::equal(rows[i].drop_show_item, rows[i - 1].drop_show_item)) continue;
      const auto words = lang(rows[i].desc_type);
      for (const auto praise : {better, best})
        EXPECT_EQ(words.find(praise), words.npos) << "boss " << boss << " drops the same as before, but its page says: " << words;
      ++alike;
    }
  }
  EXPECT_GT(alike, 0);
}
