#include <regex>

#include "base/texts.h"
#include "core/path/resmanager.h"
#include "localserver/growth.h"
#include "localserver/testclient.h"
#include "platform/art/ground.h"
#include "platform/os/files.h"
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/common/Item.h"
#include "qngame/shared/world/TransportUtil.h"
#include "tablerules.h"

using namespace tablerules;

/// The tables with rows in assets/config, without those in its folders.
static std::vector<std::string> namesOfTables() {
  std::vector<std::string> names;
  for (auto& [name, path] : the<Files>().byName("config", ".tsv"))
    if (path.find('/') == path.rfind('/')) names.push_back(name);
  return names;
}
static bool holdsNumbers(const Sheet::Info& column) { return column.type == 'i' || column.type == 'l'; }

/// For each table, the names of columns that hold its keys. Such columns are checked in all tables, including new ones.
static const std::pair<std::string_view, std::vector<std::string_view>> columnsOfKeys[] = {
    {"ItemTypeData", {"req_item_type",      "req_itemtype",     "itemtype",          "target_itemtype",
                      "drop_show_item",     "drop_show_canyu",  "prize_types",       "prize_type",
                      "prize_ids",          "prize_item",       "prize_item2",       "award_item",
                      "award_item_types",   "big_prize_types",  "owner_prize_types", "req_item",
                      "shared_prize_types", "level_up_item",    "item_types",        "item_type",
                      "luck_prize_type",    "feed_prize_types", "sale_prize_types",  "drop_show",
                      "prof_items",         "rich_item",        "itemType",          "award"}},
    {"MonsterTypeData", {"monster_id", "monsterId", "bossId", "bossid", "monster_type", "mon_type", "show_monster_type"}},
    {"MapData", {"map_id", "mapid", "mapId", "kf_map_id"}},
    {"NpcData", {"npcid", "npc_id", "npc", "pubNpc", "subNpc"}},
    {"ActiveTeleport", {"active_teleport_id", "tele_id"}},
    {"JumplinkData", {"jump_id", "link", "jumplink", "link_id", "jump"}},
    {"MagicTypeData", {"magic_type", "trigger_magic_type"}},
    {"SuitTypeData", {"suit_idx"}},
    {"BottomData", {"bottom_id", "bottomId"}},
    {"PetTypeData", {"pet_type"}},
    {"BossGroupData", {"suoyin_id"}},
};
/// Tables refer to rows of other tables by their numbers. These rows must exist.
TEST(World, everyNamedIdExists) {
  TestClient client;
  // these columns hold something else than their names say
  const std::set<std::string> exceptions{"TurnPostData.jump_id", "activeEnterDate.award", "activeEnterDate.req_item"};
  for (auto& name : namesOfTables()) {
    for (auto& column : sheet(name).getColumns()) {
      if (!holdsNumbers(column) || exceptions.contains(name + "." + column.name)) continue;
      for (auto& [other, columns] : columnsOfKeys)
        if (std::ranges::find(columns, column.name) != columns.end())
          EXPECT_EQ(unknownIds({name, column.name, other}), "")
              << name << "." << column.name << " names rows that are missing in " << other;
    }
  }
  // these bosses have drops, but aren't in MonsterTypeData
  const std::set<i64> ruins{7080101, 7080102, 7080103, 7200200, 7200201, 7200202, 7200203,
                            7200204, 7200205, 7200206, 7200207, 7200210, 7200220, 7200230};
  std::set<i64> merged;  // the bosses of the first week after each merge: MonsterTypeData only has the very first
  for (i64 merge = 0; merge < 3; ++merge)
    for (i64 day = 1; day <= 7; ++day) merged.insert(5090000 + 10 * merge + day);
  // clang-format off
  const Names cases[] = {  // columns whose names don't say which table they refer to
      {"DropShowData", "id", "MonsterTypeData", ruins},
      {"DropShowData", "desc_type", "language"},
      {"CheckFunction", "dots", "RedDotConfig"},
      {"RedDotConfig", "parent_id", "RedDotConfig"},
      {"GiftItemTypeData", "id", "ItemTypeData"},
      {"MallItemData", "id_type", "MallData"},
      {"ChuanshiShowData", "activity_id", "ChuanshiTreasureData"},
      {"BossTips", "boss_id", "MonsterTypeData", merged},
      {"BossRewardData", "map_id", "BossMapData"},
      {"TuijianbossData", "map_id", "BossMapData"},
      {"FieldNpcData", "mapId", "BossMapData"},
      {"FieldNpcData", "kf_map_id", "BossMapData"},
      {"MaterialBossData", "map_id", "FbMapData"},
      {"UserMagicData", "id", "MagicTypeData"},
      {"HeroMagicData", "id", "MagicTypeData"},
      {"MagicAdvance", "id", "MagicTypeData"},
      {"TurnPostData", "jump_id", "BottomData"},
      {"PetSkinLevelData", "type", "PetTypeData"},
  };
  // clang-format on
  for (auto& c : cases) EXPECT_EQ(unknownIds(c), "") << c.table << " names rows that don't exist, in the column " << c.column;
}
/// Columns with materials and prizes have many different names. If most of the large numbers in a column are items, the others must be
/// typing mistakes.
TEST(World, columnsOfItemsHoldNothingElse) {
  TestClient client;
  constexpr i64 firstItem = 1000000;  // money and other kinds of gains have smaller numbers
  const Sheet& items = sheet("ItemTypeData");
  int found = 0;
  for (auto& name : namesOfTables()) {
    const Sheet& s = sheet(name);
    for (auto& column : s.getColumns()) {
      const bool isOther = column.name.empty() || name + "." + column.name == "activeEnterDate.award";
      if (!holdsNumbers(column) || isOther) continue;
      size_t known = 0, unknown = 0;
      std::string wrong;
      for (const auto at : s.getRows())
        for (i64 id : numbers(Row(s, at), column.name, column.type)) {
          if (id < firstItem) continue;
          if (items.group(id).count) {
            ++known;
          } else {
            ++unknown;
            add(wrong, text("%s in row %s", id, at.key));
          }
        }
      const bool isOfItems = known > unknown;
      if (!isOfItems) continue;
      EXPECT_EQ(wrong, "") << name << " names items that don't exist, in the column " << column.name;
      ++found;
    }
  }
  EXPECT_GT(found, 50);
}

/// Events write in braces what they sell and give: {itemtype = 5, num = 60}, or prize_types = {5, 16}, prize_nums = {60, 100}. What they
/// ask for, and what monsters drop for them, can stand alone: req_item_type = 60490003, drops = {60610001, 60610002}.
TEST(World, itemsInOffersExist) {
  TestClient client;
  const Sheet& items = sheet("ItemTypeData");
  const std::regex given(R"((?:itemtype|item_type|cost_item|req_items|drops) = \{?(\d+(?:, \d+)*))"
                         R"(|(\w*)types = \{([\d, ]*)\}, \2nums = \{([\d, ]*)\})");
  int found = 0;
  for (auto& [name, path] : the<Files>().byName("config", ".table")) {
    const std::string content = the<Files>().read(path).value();
    for (std::sregex_iterator at(content.begin(), content.end(), given), end; at != end; ++at, ++found) {
      const std::string types = (*at)[3], nums = (*at)[4], all = (*at)[1].str() + types;  // either (*at)[1] or types is empty
      EXPECT_EQ(split(types, ", ").size(), split(nums, ", ").size())
          << name << " has another number of items than of amounts: " << at->str();
      for (auto type : split(all, ", ")) {
        const i64 id = *toNumber(type);
        EXPECT_TRUE(isMoney(id) || items.group(id).count)
            << name << " offers something that doesn't exist: " << at->str() << ", item " << id;
      }
    }
  }
  EXPECT_GT(found, 500);
}

TEST(World, crossServerMapsEqualTheirHomeMaps) {
  TestClient client;
  // Map n at home is map n + shift on the cross server. The numbers of its monsters begin with the number of the map.
  const auto monsters = [](i64 from, i64 to, i64 shift) {
    return Copies{"MonsterTypeData", from * 10000, to * 10000 + 9999, shift * 10000};
  };
  const auto drops = [](i64 from, i64 to, i64 shift, std::set<i64> free = {}) {
    return Copies{"DropShowData", from * 10000, to * 10000 + 9999, shift * 10000, {}, std::move(free)};
  };
  // these bosses drop something else on the cross server
  const std::set<i64> lateDomain{8220200, 8220201, 8220202, 8220203, 8220204, 8240200, 8240201, 8240202, 8240203, 8240204};
  // clang-format off
  const Copies cases[] = {
      {"BossMapData", 714, 716, 1350, {"suoyin_id"}},
      {"BossMapData", 720, 724, 1350, {"suoyin_id"}},
      {"BossMapData", 801, 824, 1300, {"suoyin_id"}},
      {"BossMapData", 851, 868, 1190, {"suoyin_id"}},
      {"BossMapData", 901, 924, 1300, {"suoyin_id"}},
      monsters(714, 716, 1350), monsters(721, 723, 1350), monsters(801, 824, 1300), monsters(851, 868, 1190), monsters(901, 924, 1300),
      monsters(2300, 2322, 50), monsters(2300, 2322, 100),
      drops(714, 724, 1350), drops(801, 824, 1300, lateDomain), drops(851, 868, 1190, {8620204}), drops(901, 924, 1300),
      drops(1001, 1026, 50),
      {"MapData", 801, 824, 1300}, {"MapData", 851, 868, 1190}, {"MapData", 901, 924, 1300},
  };
  // clang-format on
  for (auto& c : cases) EXPECT_EQ(unlikeCopies(c), "") << c.table << " differs between home and the cross server, from row " << c.first;
}

TEST(World, listsThatBelongTogetherAreEquallyLong) {
  TestClient client;
  // these columns are checked in all tables, including new ones
  constexpr std::pair<std::string_view, std::string_view> endings[] = {{"_types", "_nums"}, {"_type", "_num"},   {"_item", "_num"},
                                                                       {"_id", "_num"},     {"_ids", "_amouts"}, {"_types", "_values"}};
  constexpr std::string_view ofSystemsNotBuilt = "GuildTaskData";
  for (auto& name : namesOfTables()) {
    if (name == ofSystemsNotBuilt) continue;
    const auto& columns = sheet(name).getColumns();
    const auto isList = [&](std::string_view column) {
      return std::ranges::any_of(columns, [&](auto& c) { return c.name == column && c.type == 'l'; });
    };
    for (auto& column : columns)
      for (auto& [ending, otherEnding] : endings) {
        if (!column.name.ends_with(ending)) continue;
        const std::string other = column.name.substr(0, column.name.size() - ending.size()).append(otherEnding);
        if (isList(column.name) && isList(other))
          EXPECT_EQ(unequalLists({name, column.name, other}), "")
              << name << " has rows with more things than amounts, or fewer, by the column " << other;
      }
  }
  const Parallel cases[] = {
      // columns that belong together, though their names don't say so
      {"FuBenMYSDMap", "award", "amount"},         {"FuBenSYMGMap", "award", "amount"},
      {"ActiveTeleport", "posx", "posy"},          {"LordRoadData", "req_types", "award_nums"},
      {"MaterialBossData", "prize_types", "nums"}, {"FindResourceData", "prize_type", "prize_amount_diamond"},
  };
  for (auto& c : cases) EXPECT_EQ(unequalLists(c), "") << c.table << " has rows whose lists differ in length, beside the column " << c.one;
}

namespace {
struct MonsterTypeData {
  i64 type, level;
  std::string_view name;
};
struct BossGroupData {
  i64 suoyin_id, monster_level;
  std::span<const i64> monster_id;
};
struct BossPosition {
  i64 mapid, monsterId, x, y;
  std::string_view name;
};
struct MapData {
  i64 id, mapdoc, ai_type;
};
struct BossMapData {
  i64 mapId, type, suoyin_id;
};
struct HeavenPassData {
  i64 level, mon_type, mon_num;
};
}  // namespace

TEST(World, attributesExistForEveryJob) {
  TestClient client;
  const std::set<std::string_view> columns{"attribute_id", "attr_id",      "attri_id",    "owner_attr_id",
                                           "pet_attr_id",  "user_attr_id", "hero_attr_id"};
  const std::set<std::string_view> ofSystemsNotBuilt{"CollectMasterData", "GodWeaponEquipData", "GuildMagicData"};
  for (auto& name : namesOfTables()) {
    if (ofSystemsNotBuilt.contains(name)) continue;
    const Sheet& s = sheet(name);
    for (auto& column : s.getColumns()) {
      if (!columns.contains(column.name)) continue;
      std::string missing;
      for (const auto at : s.getRows())
        for (const Job job : {Warrior, Mage, Taoist}) {
          const i64 onlyFor = getJobByItemType(at.key);  // 0: the row is for all jobs
          if (onlyFor && onlyFor != job) continue;
          for (i64 set : numbers(Row(s, at), column.name, column.type))
            if (set && !hasAttributes(set, job)) add(missing, text("%s in row %s for job %s", set, at.key, int(job)));
        }
      EXPECT_EQ(missing, "") << name << " gives attributes that some job doesn't have, in the column " << column.name;
    }
  }
}

/// Row n + 1 of the attributes is either the next level, or level n for warriors. hasAttributes() must not confuse these.
TEST(World, aMissingLevelIsNotTakenForARowOfAJob) {
  TestClient client;
  constexpr i64 missing = 1001011003;  // this level has no row, but the next one has
  EXPECT_TRUE(getAttributeData(missing, Warrior));
  EXPECT_FALSE(hasAttributes(missing, Warrior));
  EXPECT_TRUE(hasAttributes(missing + 1, Warrior));
}
TEST(World, gearRisesToTheNextLevelOfItsKind) {
  TestClient client;
  struct ItemUpgradeData {
    i64 itemtype, target_itemtype;
  };
  for (auto& step : table<ItemUpgradeData>().all()) {
    EXPECT_EQ(getEquipLevelByItemType(step.target_itemtype), getEquipLevelByItemType(step.itemtype) + 1)
        << "ItemUpgradeData raises " << step.itemtype << " to another level than the next one";
    EXPECT_EQ(getNewItemType(step.target_itemtype), getNewItemType(step.itemtype))
        << "ItemUpgradeData turns " << step.itemtype << " into something of another kind";
  }
}

TEST(World, groupsAndHeavenFloorsHaveTheRightMonsters) {
  TestClient client;
  constexpr i64 boss = 2;
  const auto monsters = table<MonsterTypeData>();
  for (auto& group : table<BossGroupData>().all())
    for (i64 id : group.monster_id) {
      EXPECT_EQ(monsters.find(id)->type, boss) << "BossGroupData has a monster that isn't a boss: " << id;
      EXPECT_EQ(monsters.find(id)->level, group.monster_level) << "BossGroupData has another level than MonsterTypeData for " << id;
    }
  for (auto& floor : table<HeavenPassData>().all()) {
    const bool hasBoss = monsters.find(floor.mon_type)->type == boss;
    EXPECT_EQ(floor.mon_num, hasBoss ? 1 : 10) << "HeavenPassData has a wrong number of monsters on floor " << floor.level;
  }
}

TEST(World, npcsAndMonstersCanBeReached) {
  TestClient client;
  const auto maps = table<MapData>();
  const auto monsters = table<MonsterTypeData>();
  std::map<i64, std::set<int>> parts;  // by map: the separate parts of its ground on which somebody stands
  const auto addPlace = [&](i64 map, i64 x, i64 y) {
    const int part = the<ResManager>().getMapConfigData(maps.find(map)->mapdoc).getGridGroup({x, y});
    EXPECT_TRUE(part) << map << " " << x << "," << y << " is blocked, so players can't get there: tools/lands makes room";
    parts[map].insert(part);
  };
  struct NpcData {
    i64 id, map_id, posx, posy;
  };
  for (auto& npc : table<NpcData>().all())
    if (npc.map_id) addPlace(npc.map_id, npc.posx, npc.posy);

  struct ActiveTeleport {
    i64 id, mapid;
    std::span<const i64> posx, posy;
  };
  for (auto& way : table<ActiveTeleport>().all())
    for (size_t i = 0; i < std::min(way.posx.size(), way.posy.size()); ++i) addPlace(way.mapid, way.posx[i], way.posy[i]);

  std::map<i64, std::set<i64>> marked;
  for (auto& p : table<BossPosition>().all()) {
    marked[p.mapid].insert(p.monsterId);
    addPlace(p.mapid, p.x, p.y);
    EXPECT_EQ(p.name, monsters.find(p.monsterId)->name) << "BossPosition has a wrong name for " << p.monsterId;
  }
  for (auto& [map, partsWithPlaces] : parts)
    EXPECT_EQ(partsWithPlaces.size(), 1u) << "players can't walk to everybody on map " << map << ", whose ground falls into parts";
  constexpr i64 noHunt = 0, fightsWhatIsNear = 2;  // kinds of auto-battle that need no marked places
  for (auto& map : maps.all())
    EXPECT_TRUE(map.ai_type == noHunt || map.ai_type == fightsWhatIsNear || marked.contains(map.id))
        << "auto-battle finds nothing to hunt on map " << map.id;
  for (auto& map : table<BossMapData>().all())
    for (auto& group : table<BossGroupData>().group(map.suoyin_id))
      for (i64 id : group.monster_id)
        EXPECT_TRUE(marked[map.mapId].contains(id))
            << id << " has no place in BossPosition, so auto-battle doesn't find it on map " << map.mapId;
}

/// Water must continue in the scenery around a map, and not end in a straight line at its edge.
TEST(World, waterContinuesBeyondTheEdge) {
  TestClient client;
  constexpr int inner = 2, beyond = 9;  // in cells: the ground 2 cells inside of the edge is compared with that 9 cells outside
  std::set<i64> documents;
  for (auto& map : table<MapData>().all()) documents.insert(map.mapdoc);
  for (i64 document : documents) {
    const auto& land = the<ResManager>().getMapConfigData(document);
    const auto waterEnds = [at = land.terrain()](int x, int y, int farX, int farY) {
      return at(x, y) == Terrain::Water && at(farX, farY) != Terrain::Water;
    };
    const int right = int(land.mapWidth) - 1, bottom = int(land.mapHeight) - 1;
    for (int x = inner; x <= right - inner; ++x)
      EXPECT_FALSE(waterEnds(x, inner, x, -beyond) || waterEnds(x, bottom - inner, x, bottom + beyond))
          << document << " has water that ends at the edge of the land, at column " << x;
    for (int y = inner; y <= bottom - inner; ++y)
      EXPECT_FALSE(waterEnds(inner, y, -beyond, y) || waterEnds(right - inner, y, right + beyond, y))
          << document << " has water that ends at the edge of the land, at row " << y;
  }
}
/// Some pages of the boss hall list the maps in TuijianbossData. Players never find a map that is missing there.
TEST(World, theHallListsEveryMapOfItsKinds) {
  TestClient client;
  struct TuijianbossData {
    i64 map_id;
  };
  const auto lands = table<BossMapData>();
  std::set<i64> listed, kinds;
  for (auto& shown : table<TuijianbossData>().all()) {
    listed.insert(shown.map_id);
    kinds.insert(lands.find(shown.map_id)->type);
  }
  for (auto& land : lands.all())
    EXPECT_TRUE(!kinds.contains(land.type) || listed.contains(land.mapId)) << land.mapId << " is missing in TuijianbossData";
}
/// The number 1090000 asks for the ninth turn of the first stage of class change. With a digit too few, it would ask for a level that
/// nobody reaches.
TEST(World, requiredLevelsCanBeReached) {
  TestClient client;
  const i64 highest = std::ssize(sheet("LevelExpData").getRows());
  int found = 0;
  for (auto& name : namesOfTables()) {
    const Sheet& s = sheet(name);
    for (auto& column : s.getColumns()) {
      if (column.type != 'i' || (column.name != "req_level" && column.name != "level_req")) continue;
      for (const auto at : s.getRows())
        EXPECT_LE(ReqLevel::of(Row(s, at)[Column(column.name)]).level, highest)
            << name << "." << column.name << " asks for a level that nobody reaches, in row " << at.key;
      ++found;
    }
  }
  EXPECT_GT(found, 20);
}

/// A boss drops the items in its row of DropShowData. Without a row there, players would pay for the fight and find nothing.
TEST(World, bossesOfTheHallHaveDrops) {
  TestClient client;
  struct DropShowData {
    std::span<const i64> drop_show_item;
  };
  // these bosses have no row in DropShowData: the dragons that two maps share, and two of ten generals
  const std::set<i64> without{7180200, 7180300, 7180400, 20700208, 20700209};
  for (auto& group : table<BossGroupData>().all())
    for (i64 id : group.monster_id) {
      const auto rows = table<DropShowData>().group(id);
      const bool shown = std::ranges::any_of(rows, [](auto& row) { return !row.drop_show_item.empty(); });
      EXPECT_NE(shown, without.contains(id)) << id << " must stand in DropShowData, or else in `without`";
    }
}

/// If a link, a task or an item sends players to another place, it must name a window or place that exists.
TEST(World, commandsLeadToWindows) {
  TestClient client;
  int commands = 0;
  // Commands without a window; 35 opens pages that only exist for some time.
  const std::set<i64> without{29, 33, 35, 40, 48, 98, 102, 105, 111, 112, 130};
  const std::set<i64> noPlace{2, 27, 33};  // places that belong to a task or a guild
  for (auto [name, column] :
       {std::pair("JumplinkData", "jump_id"), {"ClientTask", "link"}, {"TaskData", "link"}, {"ItemTypeData", "use_jump"}}) {
    const Sheet& s = sheet(name);
    for (const auto at : s.getRows()) {
      const std::string command = Row(s, at)[Column(std::string_view(column))].toText();
      constexpr std::string_view toWindow = "@use,3,", toPlace = "@use,1,";  // the number of the window or place follows
      const bool isWindow = command.starts_with(toWindow);
      if (!isWindow && !command.starts_with(toPlace)) continue;
      const i64 to = std::atoi(command.c_str() + toWindow.size());
      EXPECT_TRUE(TransportUtil::leadsAnywhere(command) || (isWindow ? without : noPlace).contains(to))
          << name << " " << at.key << " leads players nowhere: " << command;
      ++commands;
    }
  }
  EXPECT_GT(commands, 100);
}

/// The n-th row of a group must be level n: the code finds a level by its place, and continues from the number in the row.
TEST(World, levelsAreInOrder) {
  TestClient client;
  const std::set<std::string> others{
      // the level of something that the player has, or only a part of the row's key
      "ArenaDailyPrizeData.level", "ArenaSerialPrizeData.level", "ClonedTypeData.magic_level", "Combatepower.level",
      "FuWenUpLevelData.level",    "FzStarLevelData.level",      "HorseSkinData.magic_level",  "LegendTaskData.stage",
      "UserMagicData.level",       "WingsSkinData.magic_level",
  };
  int found = 0;
  for (auto& name : namesOfTables()) {
    const Sheet& s = sheet(name);
    const bool hasGroups = s.countKeys() < s.getRows().size();
    if (!hasGroups) continue;
    for (const std::string_view column : {"level", "magic_level", "stage"}) {
      const auto withoutKey = std::span(s.getColumns()).subspan(1);
      if (std::ranges::none_of(withoutKey, [=](auto& c) { return c.name == column; })) continue;
      if (others.contains(text("%s.%s", name, column))) continue;
      i64 key = 0, place = 0;
      for (const auto at : s.getRows()) {
        place = at.key == key ? place + 1 : 1;
        key = at.key;
        EXPECT_EQ(i64(Row(s, at)[Column(column)]), place) << name << "." << column << " doesn't count up from 1 in the group " << key;
      }
      ++found;
    }
  }
  EXPECT_GT(found, 20);
}
/// If two rows of a monster begin on the same day, only the last one counts. All drops for that day must be in one row.
TEST(World, dropsForADayAreInOneRow) {
  TestClient client;
  const Sheet& s = sheet("DropShowData");
  std::tuple<i64, i64, i64> before;
  for (const auto at : s.getRows()) {
    const Row row(s, at);
    const std::tuple now{at.key, i64(row["merge_cnt"]), i64(row["req_days"])};
    EXPECT_LT(before, now) << "DropShowData has a later row of " << at.key
                           << " for the same or an earlier day of a server, which takes its place";
    before = now;
  }
}

/// No step may ask for less than the one before: the code takes the last step that is reached, or stops at the first that isn't.
TEST(World, stepsOfContestsAndGoalsRise) {
  TestClient client;
  constexpr struct {
    std::string_view table, column;
    bool isLadderForEachKey;
  } cases[] = {
      {"ArenaLevelData", "req_score", false},  {"WZZFLevelData", "req_score", false},
      {"AchievementData", "req_value", false}, {"AchievementTaskData", "req_condition", true},
      {"WZZFDayPrize", "req_times", true},     {"WZZFPassPrize", "req_count", true},
      {"WZZFRankPrize", "last", true},         {"TlbyScoreData", "req_score", true},
      {"TlbyTierData", "req_times", true},
  };
  for (auto& c : cases) {
    i64 key = 0, before = 0;
    for (const auto at : sheet(c.table).getRows()) {
      const i64 asked = Row(sheet(c.table), at)[Column(c.column)];
      const bool goesOn = !c.isLadderForEachKey || at.key == key;
      EXPECT_TRUE(!goesOn || asked >= before) << c.table << "." << c.column << " falls to " << asked << " in row " << at.key;
      key = at.key;
      before = asked;
    }
  }
}

/// If a table lacked a level, no player could rise beyond the level before it.
TEST(World, noLevelIsMissing) {
  TestClient client;
  int ladders = 0;
  for (auto& name : namesOfTables()) {
    const Sheet& s = sheet(name);
    if (!std::set<std::string_view>{"level", "suit_level", "vip_level", "stage", "tier"}.contains(s.getColumns()[0].name)) continue;
    std::set<i64> levels;
    for (const auto at : s.getRows()) levels.insert(at.key);
    if (levels.empty()) continue;
    i64 before = *levels.begin() - 1;
    for (const i64 level : levels) {
      EXPECT_EQ(level, before + 1) << name << " lacks the level before " << level;
      before = level;
    }
    ++ladders;
  }
  EXPECT_GT(ladders, 30);
}

/// Tables about the same stages, chapters or achievements must agree on which there are.
TEST(World, relatedTablesHaveEqualCounts) {
  TestClient client;
  /// For each number in that column, how many rows have it.
  const auto count = [](std::string_view name, std::string_view key) {
    std::map<i64, i64> rows;
    for (const auto at : sheet(name).getRows()) ++rows[i64(Row(sheet(name), at)[Column(key)])];
    return rows;
  };
  const auto stages = count("AchievementTaskData", "id");
  for (const auto at : sheet("ChapTerData").getRows()) {
    const Row chapter(sheet("ChapTerData"), at);
    const i64 id = chapter["id"];
    EXPECT_EQ(i64(chapter["task_num"]), stages.contains(id) ? stages.at(id) : 0)
        << "ChapTerData and AchievementTaskData disagree about the stages of achievement " << id;
  }
  const auto keysOf = [](const std::map<i64, i64>& rows) {
    std::vector<i64> keys;
    for (auto& [key, num] : rows) keys.push_back(key);
    return keys;
  };
  EXPECT_EQ(keysOf(count("ArenaLevelData", "stage")), keysOf(count("ArenaFirstStagePrizeData", "level")))
      << "a segment of the arena has no prizes, or prizes have no segment";
  for (auto prizes : {"TlbyTierData", "TlbyScoreData"})
    EXPECT_EQ(keysOf(count("TlbyStageData", "stage")), keysOf(count(prizes, "stage")))
        << "a stage of the treasure hunt has no row in " << prizes;
  EXPECT_EQ(keysOf(count("LegendTaskData", "type")), keysOf(count("LegendStageData", "type")))
      << "a chapter of the membership has no prizes";
  for (auto prizes : {"ArenaDailyPrizeData", "ArenaSerialPrizeData"}) {
    const auto sets = count(prizes, "stage");
    EXPECT_EQ(keysOf(sets), keysOf(count("ArenaStageData", "id"))) << prizes;
    for (auto& [set, rows] : sets)
      EXPECT_GE(rows, std::ssize(count("ArenaLevelData", "stage"))) << prizes << " lacks a row for some segment, in the set " << set;
  }
}
/// Players are called to an event by its own number, while its page and rules use the number of its kind. If two events shared a number,
/// players would be called to an event that isn't held.
TEST(World, eventsHaveDifferentNumbers) {
  TestClient client;
  std::set<i64> ids;
  std::map<i64, i64> kinds;  // by the event's number: the kind of event
  for (const auto at : sheet("ActivityShowData").getRows()) {
    const Row event(sheet("ActivityShowData"), at);
    const i64 id = event["id"], kind = event["liveness_id"];
    const bool isNew = ids.insert(id).second;
    EXPECT_TRUE(isNew) << "ActivityShowData has two rows with the id " << id;
    for (const i64 number : {id, kind}) {
      const i64 firstKind = kinds.try_emplace(number, kind).first->second;
      EXPECT_EQ(firstKind, kind) << "ActivityShowData: " << number << " stands for events of two kinds";
    }
  }
}
/// The page of events, and the NPC in the town who calls players to each event, describe its hours in words. These must be right.
TEST(World, eventsAreHeldWhenTheirTextsSay) {
  TestClient client;
  constexpr i64 atFixedHours = 1, midnight = 240000;
  const auto clock = [](i64 time) { return text("%02d:%02d", time / 10000, time / 100 % 100); };  // 193000 is 19:30
  std::map<i64, std::vector<std::string>> begins;                                                 // the hours at which each event begins
  for (const auto at : sheet("ActivityShowData").getRows()) {
    const Row event(sheet("ActivityShowData"), at);
    if (at.key != atFixedHours) continue;
    const i64 id = event["id"], start = event["time_start"], end = event["time_end"];
    const std::span<const i64> days = event["time_day"];
    EXPECT_TRUE(start < end && !days.empty()) << "event " << id << " is never held (time_day 0: every day)";
    auto& hours = begins[event["liveness_id"]];
    // An event that continues after midnight has a row for each day: in one of them it ends at midnight, in the next it starts at 0.
    const bool startsToday = start, endsToday = end != midnight;
    const std::string from = clock(start), until = clock(end);
    const std::string_view read = event["time_desc"];
    const auto says = [&](const std::string& words) { return read.find(words) != read.npos; };
    if (startsToday) {
      hours.push_back(from);
      EXPECT_TRUE(says(from)) << "event " << id << " begins at " << from << ", but players read: " << read;
    }
    const bool namesTheEnd = !startsToday || says(from + "-");
    if (endsToday && namesTheEnd)
      EXPECT_TRUE(says(startsToday ? from + "-" + until : until))
          << "event " << id << " ends at " << until << ", but players read: " << read;
  }
  for (const auto at : sheet("activeEnterDate").getRows()) {
    const Row herald(sheet("activeEnterDate"), at);
    const i64 event = herald["liveness_id"];
    const std::string read = text("%s%s", std::string_view(herald["dest1"]), std::string_view(herald["dest2"]));
    EXPECT_TRUE(!event || begins.contains(event)) << "a herald calls to an event that isn't in ActivityShowData: " << event;
    for (auto& hour : begins[event])
      EXPECT_NE(read.find(hour), read.npos) << "herald " << at.key << " doesn't say that the event begins at " << hour << ": " << read;
  }
}
