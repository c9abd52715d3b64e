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
#include "qngame/shared/world/ActivityData.h"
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
      const bool showsUnknownItems = name + "." + column.name == "activeEnterDate.award";  // NPCs also announce prizes that don't exist
      if (!holdsNumbers(column) || column.name.empty() || showsUnknownItems) continue;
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

/// Events write in braces what they sell and give, what they ask for, and what monsters drop for them.
TEST(World, itemsInOffersExist) {
  TestClient client;
  const Sheet& items = sheet("ItemTypeData");
  int found = 0;
  const auto expectItems = [&](const std::string& table, const std::string& offer, const std::string& types) {
    ++found;
    for (auto type : split(types, ", ")) {
      const i64 id = *toNumber(type);
      EXPECT_TRUE(isMoney(id) || items.group(id).count) << table << " offers something that doesn't exist: " << offer << ", item " << id;
    }
  };
  // such as itemtype = 5, or drops = {60610001, 60610002}
  const std::regex alone(R"((?:itemtype|item_type|cost_item|req_items|drops) = \{?(\d+(?:, \d+)*))");
  // such as prize_types = {5, 16}, prize_nums = {60, 100}
  const std::regex withAmounts(R"((\w*)types = \{([\d, ]*)\}, \1nums = \{([\d, ]*)\})");
  for (auto& [name, path] : the<Files>().byName("config", ".table")) {
    const std::string content = the<Files>().read(path).value();
    for (std::sregex_iterator match(content.begin(), content.end(), alone), end; match != end; ++match)
      expectItems(name, match->str(), (*match)[1]);
    for (std::sregex_iterator match(content.begin(), content.end(), withAmounts), end; match != end; ++match) {
      const std::string types = (*match)[2];
      const std::string amounts = (*match)[3];
      EXPECT_EQ(split(types, ", ").size(), split(amounts, ", ").size())
          << name << " has another number of items than of amounts: " << match->str();
      expectItems(name, match->str(), types);
    }
  }
  EXPECT_GT(found, 500);
}

/// Map n at home is map n + shift on the cross server.
TEST(World, crossServerMapsEqualTheirHomeMaps) {
  TestClient client;
  const auto maps = [](i64 first, i64 last, i64 shift) { return Copies{"MapData", first, last, shift}; };
  const auto bossMaps = [](i64 first, i64 last, i64 shift) { return Copies{"BossMapData", first, last, shift, {"suoyin_id"}}; };
  // The numbers of monsters begin with the number of their map.
  const auto monsters = [](i64 firstMap, i64 lastMap, i64 shift) {
    return Copies{"MonsterTypeData", firstMap * 10000, lastMap * 10000 + 9999, shift * 10000};
  };
  const auto drops = [](i64 firstMap, i64 lastMap, i64 shift, std::set<i64> exceptRows = {}) {
    return Copies{.table = "DropShowData",
                  .first = firstMap * 10000,
                  .last = lastMap * 10000 + 9999,
                  .shift = shift * 10000,
                  .exceptRows = std::move(exceptRows)};
  };
  // these bosses drop something else on the cross server
  const std::set<i64> ofMap822And824{8220200, 8220201, 8220202, 8220203, 8220204, 8240200, 8240201, 8240202, 8240203, 8240204};
  const std::set<i64> ofMap862{8620204};
  // clang-format off
  const Copies cases[] = {
      maps(801, 824, 1300), maps(851, 868, 1190), maps(901, 924, 1300),
      bossMaps(714, 716, 1350), bossMaps(720, 724, 1350), bossMaps(801, 824, 1300), bossMaps(851, 868, 1190), bossMaps(901, 924, 1300),
      monsters(714, 716, 1350), monsters(721, 723, 1350), monsters(801, 824, 1300), monsters(851, 868, 1190), monsters(901, 924, 1300),
      monsters(2300, 2322, 50), monsters(2300, 2322, 100),
      drops(714, 724, 1350), drops(801, 824, 1300, ofMap822And824), drops(851, 868, 1190, ofMap862), drops(901, 924, 1300),
      drops(1001, 1026, 50),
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
TEST(World, theNextLevelIsNotTakenForAMissingOne) {
  TestClient client;
  constexpr i64 missing = 1001011003;               // this level has no row, but the next one has
  EXPECT_TRUE(getAttributeData(missing, Warrior));  // returns the row of the next level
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

  for (auto& place : table<BossPosition>().all()) addPlace(place.mapid, place.x, place.y);

  for (auto& [map, partsWithPlaces] : parts)
    EXPECT_EQ(partsWithPlaces.size(), 1u) << "players can't walk to everybody on map " << map << ", whose ground falls into parts";
}
TEST(World, autoBattleFindsItsMonsters) {
  TestClient client;
  std::map<i64, std::set<i64>> marked;  // by map: the monsters that have a place there
  for (auto& place : table<BossPosition>().all()) {
    marked[place.mapid].insert(place.monsterId);
    EXPECT_EQ(place.name, table<MonsterTypeData>().find(place.monsterId)->name) << "BossPosition has a wrong name for " << place.monsterId;
  }
  constexpr i64 noHunt = 0, fightsWhatIsNear = 2;  // kinds of auto-battle that need no marked places
  for (auto& map : table<MapData>().all())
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
    const int right = int(land.mapWidth) - 1;
    const int bottom = int(land.mapHeight) - 1;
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
  // Tables also name pages that the game lacks, in these systems. The pages of system 35 only exist for some time.
  const std::set<i64> withMissingPages{29, 33, 35, 40, 48, 98, 102, 105, 111, 112};
  const std::set<i64> withoutPlace{2, 33};  // these places belong to a task or a guild
  for (auto [name, column] :
       {std::pair("JumplinkData", "jump_id"), {"ClientTask", "link"}, {"TaskData", "link"}, {"ItemTypeData", "use_jump"}}) {
    const Sheet& s = sheet(name);
    for (const auto at : s.getRows()) {
      const std::string command = Row(s, at)[Column(std::string_view(column))].toText();
      constexpr std::string_view toWindow = "@use,3,", toPlace = "@use,1,";
      const bool isForWindow = command.starts_with(toWindow);
      const bool isForPlace = command.starts_with(toPlace);
      if (!isForWindow && !isForPlace) continue;
      ++commands;
      const i64 number = std::atoi(command.c_str() + (isForWindow ? toWindow : toPlace).size());  // of the window or place
      const bool isException = isForWindow ? withMissingPages.contains(number) : withoutPlace.contains(number);
      EXPECT_TRUE(isException || TransportUtil::leadsAnywhere(command)) << name << " " << at.key << " leads players nowhere: " << command;
    }
  }
  EXPECT_GT(commands, 100);
}

/// The same line twice is a slip in nearly all tables. In the others, the places of the rows count.
TEST(World, noLineStandsTwiceInAGroup) {
  TestClient client;
  for (auto& name : namesOfTables()) {
    if (name == "SamsaraAdditionData") continue;  // it has a row for each job
    const Sheet& s = sheet(name);
    std::set<std::string> known;
    for (const auto at : s.getRows()) {
      std::string line = std::to_string(at.key);
      for (size_t column = 1; column < s.getColumns().size(); ++column) line += "\t" + Cell(s, at, column).toText();
      EXPECT_TRUE(known.insert(line).second) << name << " has this row twice: " << line;
    }
  }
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
      const bool isFirstStep = c.isLadderForEachKey && at.key != key;
      if (!isFirstStep) EXPECT_GE(asked, before) << c.table << "." << c.column << " falls in row " << at.key;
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

/// For each number in that column, how many rows have it.
static std::map<i64, i64> countRows(std::string_view table, std::string_view column) {
  std::map<i64, i64> rows;
  for (const auto at : sheet(table).getRows()) ++rows[i64(Row(sheet(table), at)[Column(column)])];
  return rows;
}
TEST(World, achievementsHaveAsManyStagesAsTheirRowsSay) {
  TestClient client;
  const auto stages = countRows("AchievementTaskData", "id");
  for (const auto at : sheet("ChapTerData").getRows()) {
    const Row chapter(sheet("ChapTerData"), at);
    const i64 id = chapter["id"];
    EXPECT_EQ(i64(chapter["task_num"]), stages.contains(id) ? stages.at(id) : 0)
        << "ChapTerData and AchievementTaskData disagree about the stages of achievement " << id;
  }
}
TEST(World, allStagesHavePrizes) {
  TestClient client;
  const auto numbersIn = [](std::string_view table, std::string_view column) {
    std::set<i64> numbers;
    for (auto& [number, rows] : countRows(table, column)) numbers.insert(number);
    return numbers;
  };
  EXPECT_EQ(numbersIn("LegendTaskData", "type"), numbersIn("LegendStageData", "type")) << "a chapter of the membership has no prizes";
  for (auto prizes : {"TlbyTierData", "TlbyScoreData"})
    EXPECT_EQ(numbersIn("TlbyStageData", "stage"), numbersIn(prizes, "stage")) << "a stage of the treasure hunt has no row in " << prizes;

  const auto segments = numbersIn("ArenaLevelData", "stage");
  EXPECT_EQ(segments, numbersIn("ArenaFirstStagePrizeData", "level")) << "a segment of the arena has no prizes, or prizes have no segment";
  for (auto prizes : {"ArenaDailyPrizeData", "ArenaSerialPrizeData"}) {
    EXPECT_EQ(numbersIn(prizes, "stage"), numbersIn("ArenaStageData", "id")) << prizes;
    for (auto& [set, rows] : countRows(prizes, "stage"))
      EXPECT_GE(rows, std::ssize(segments)) << prizes << " lacks a row for some segment, in the set " << set;
  }
}
/// Some code looks events up by their id, other code by the number of their kind, liveness_id. So an event's id must not be the number of
/// another kind. Otherwise players would be invited to an event that isn't held.
TEST(World, noEventHasTheNumberOfAnotherKind) {
  TestClient client;
  std::set<i64> ids;
  std::map<i64, i64> kindByNumber;
  for (const auto at : sheet("ActivityShowData").getRows()) {
    const Row event(sheet("ActivityShowData"), at);
    const i64 id = event["id"];
    const i64 kind = event["liveness_id"];
    const bool isNew = ids.insert(id).second;
    EXPECT_TRUE(isNew) << "ActivityShowData has two rows with the id " << id;
    for (const i64 number : {id, kind}) {
      const i64 firstKind = kindByNumber.try_emplace(number, kind).first->second;
      EXPECT_EQ(firstKind, kind) << "ActivityShowData: " << number << " stands for events of two kinds";
    }
  }
}
/// Writes 193000 as 19:30.
static std::string clockText(i64 time) { return text("%02d:%02d", time / 10000, time / 100 % 100); }
/// The page of events describes their hours in words. These must be right.
TEST(World, eventsAreHeldWhenTheirPageSays) {
  TestClient client;
  for (const Row event : getConfig("ActivityShowData", Activity_Type_Limit)) {
    const i64 id = event["id"];
    const i64 start = event["time_start"];
    const i64 end = event["time_end"];
    const std::span<const i64> days = event["time_day"];
    EXPECT_TRUE(start < end && !days.empty()) << "event " << id << " is never held (time_day 0: every day)";
    const std::string_view read = event["time_desc"];
    const auto expectWords = [&](const std::string& words) {
      EXPECT_NE(read.find(words), read.npos) << "event " << id << " should have the hours " << words << ", but players read: " << read;
    };
    // An event that continues after midnight has a row for each day: in one of them it ends at midnight, in the next it starts at 0.
    constexpr i64 midnight = 240000;
    const bool startsToday = start;
    const bool endsToday = end != midnight;
    const std::string from = clockText(start);
    const std::string until = clockText(end);
    if (startsToday) {
      expectWords(from);
      const bool namesItsEnd = read.find(from + "-") != read.npos;
      if (namesItsEnd && endsToday) expectWords(from + "-" + until);
    } else if (endsToday) {
      expectWords(until);
    }
  }
}
/// The NPC in the town who calls players to an event must name the right hours.
TEST(World, heraldsNameTheHoursOfTheirEvents) {
  TestClient client;
  std::map<i64, std::vector<std::string>> begins;  // by event: the hours at which it begins
  for (const Row event : getConfig("ActivityShowData", Activity_Type_Limit)) {
    auto& hours = begins[event["liveness_id"]];
    const i64 start = event["time_start"];
    const bool goesOnFromTheDayBefore = !start;
    if (!goesOnFromTheDayBefore) hours.push_back(clockText(start));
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
