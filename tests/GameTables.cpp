#include <gtest/gtest.h>

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/tabs.h"
#include "localserver/testclient.h"
#include "platform/art/shapes.h"
#include "platform/art/skin.h"
#include "platform/draw/pictures.h"
#include "qngame/contests/YaBiao/Escort.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/ServerAge.h"
#include "qngame/shared/world/WorldData.h"

// Tests of the pictures that tables name, and of look-ups that do more than find a key. The look-ups are tested on rows of the tests' own.
namespace {
struct GameTables : testing::Test, TestClient {
  void set(const char* name, const char* rows) { the<ConfigManager>().replace(name, rows); }
  /// Sets the server's age: the day since its opening, how many times it was merged, and the day since the last merge.
  void setAge(i64 openDay, i64 merges = 0, i64 mergeDay = 0) {
    const double today = Time::getZoreTime(the<GameData>().getCurServerTime());
    const auto opened = i64(today) - (openDay - 1) * Time::day;
    const auto merged = i64(today) - (mergeDay - 1) * Time::day;
    the<GameData>().setCalendar({.open = opened, .mergeCount = merges, .merge = merges ? merged : 0});
    ASSERT_EQ(the<GameData>().getServerStartDay(), openDay);
    ASSERT_EQ(the<GameData>().getServerMergetDay(), mergeDay);
  }
  template <class All> static std::string ids(const All& all) {
    std::string list;
    for (auto& a : all) list += std::to_string(a->id) + ' ';
    return list;
  }
};
template <class T> i64 idOf(Found<T> row) { return row ? row->id : 0; }
}  // namespace

struct StandIn {
  std::string_view of, pictures;
};
struct SystemOpenData {
  std::string_view name;
};
TEST_F(GameTables, everyDrawingInTheTablesExists) {
  int drawings = 0;
  for (auto& row : table<StandIn>().all())
    for (std::string_view picture : split(row.pictures, " ")) {
      constexpr std::string_view drawn = "drawn/";
      if (!picture.starts_with(drawn) || row.of == "scenery") continue;  // backgrounds aren't drawn by drawThing()
      if (picture.ends_with('+')) picture.remove_suffix(1);              // the item's grade is added at the end
      SDL_Surface* const thing = Skin::drawThing(picture.substr(drawn.size()), 8, 8);
      EXPECT_TRUE(thing) << picture;
      SDL_FreeSurface(thing);
      ++drawings;
    }
  EXPECT_GT(drawings, 500);
}

/// Without a picture, players see a card with letters. Items with a name of a single character are such cards on purpose.
TEST_F(GameTables, itemsHavePictures) {
  constexpr size_t oneCharacter = 3;  // in bytes
  for (auto& item : table<ItemTypeData>().all()) {
    EXPECT_FALSE(item.icon.empty()) << item.id << " has no icon, so its cell stays blank. Its row needs item_" << item.id
                                    << ".png, even if nobody has painted that";
    if (item.name.size() <= oneCharacter) continue;
    EXPECT_TRUE(the<Pictures>().has(std::string(item.icon)) || standIn("item", item.name, 0))
        << item.id << ": players see letters instead of a picture, as StandIn.tsv has none for " << item.name;
  }
}
TEST_F(GameTables, buttonsHavePictures) {
  const auto hasPicture = [](std::string_view name) {
    return the<Pictures>().has(::text("main_icon_%s.png", name)) || standIn("picture", name, 0);
  };
  for (auto* offer : HudOffer::inOrder())
    EXPECT_TRUE(hasPicture(offer->name)) << "players see letters on a button of the main screen, as StandIn.tsv has no picture for "
                                         << offer->name;
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (row->sys_id.size() != 1) continue;  // other windows have no button in the menu
    const auto system = table<SystemOpenData>().find(row->sys_id[0]);
    std::string_view shown = row->tabs ? row->tabs->title : name;
    if (system) shown = system->name;
    EXPECT_TRUE(hasPicture(shown)) << "players see letters in the menu: StandIn.tsv has no picture for " << shown
                                   << ", or SystemOpenData.tsv no row for it";
  }
}

TEST_F(GameTables, wornItemsAndMountsHaveANumberForTheirPictures) {
  for (auto& item : table<ItemTypeData>().all())
    EXPECT_TRUE(!item.animation || getFrame(item.animation))
        << item.id << " " << item.name << ": artists can't give it pictures, as frame.tsv has no row for " << item.animation;
  for (auto& cart : table<CarriageData>().all()) EXPECT_TRUE(getFrame(cart.look())) << cart.name;
}
TEST_F(GameTables, dropsDependOnTheServersAgeAndThePlayersJob) {
  set("DropShowData",
      "id:i+\tmerge_cnt:i\treq_days:i\tdesc_type:i\tdrop_rate:i?\tdrop_show_item:l\tdrop_show_canyu:l\n"
      "1\t0\t1\t1\t\t1011011,60020001\n"
      "1\t0\t8\t2\t5\n"  // from the server's eighth day on
      "1\t1\t1\t3\n"     // after the first merge
      "2\t9\t9\t4\n");
  the<MainPlayData>().job = Mage;
  the<MainPlayData>().sex = Male;
  setAge(5);
  const auto early = getDropShowData(1);
  EXPECT_EQ(early->desc_type, 1);
  EXPECT_EQ(early->drop_show_item, (List{1012011, 60020001}));
  EXPECT_FALSE(early->drop_rate);
  setAge(9);
  EXPECT_EQ(getDropShowData(1)->desc_type, 2);
  setAge(9, 1, 1);
  EXPECT_EQ(getDropShowData(1)->desc_type, 3);
  EXPECT_EQ(getDropShowData(2)->desc_type, 4);  // the server isn't old enough for the only row, which counts all the same
  EXPECT_FALSE(getDropShowData(3));
}

TEST_F(GameTables, aLookWithoutARowUsesAnother) {
  set("frame", "id:i\tresid:i\text:i\toffsetX:i?\toffsetY:i?\n2050153\t1\t0\n79000\t2\t0\n79001\t3\t0\n");
  set("effect", "id:i\toffsetX:i\toffsetY:i\text:i\n300\t0\t0\t0\n");
  EXPECT_EQ(idOf(getFrame(2050123)), 2050153);  // unknown clothes: the player without clothes
  EXPECT_EQ(idOf(getFrame(79001)), 79001);
  EXPECT_EQ(idOf(getFrame(79999)), 79000);  // the first look of its kind
  EXPECT_EQ(idOf(getFrame(80000)), 0);
  EXPECT_EQ(idOf(getEffect(30005)), 300);  // the row for all directions
}
TEST_F(GameTables, aStatusHasOneRowOrARowForEachVariant) {
  set("StatusData", "id:i+\ticon:s\teffect:i\n1\ta\t10\n2\tb\t20\n2\tc\t21\n");
  constexpr i64 withOneRow = 1, withTwoRows = 2;
  EXPECT_EQ(getStatusData(withOneRow, 3)->effect, 10) << "a single row counts for all variants";
  EXPECT_EQ(getStatusData(withTwoRows, 1)->effect, 21) << "variants count from 0";
  EXPECT_FALSE(getStatusData(withTwoRows, 2));
}
TEST_F(GameTables, aLinkInATextIsReadAsNumbers) {
  // the first number becomes 1000, the kind of such links
  EXPECT_EQ(linkInfo("{材料副本:111,0,10324,103,71,50}"), (List{1000, 0, 10324, 103, 71, 50}));
  for (const char* none : {"", "{a}", "}:1,2{", "{a:1,b}"}) EXPECT_EQ(linkInfo(none), List{}) << none;
}

TEST_F(GameTables, skillsAreFoundByTheirLevel) {
  set("MagicTypeData",
      "type:i+\tlevel:i\tname:s^\ticon:s^\tdesc:s^\tspc_desc:s^\tdistance:i^\tcd_ms:i^\tintone_ms:i^\tcombat_power:i^\ttrigger_magic_type:"
      "i^"
      "\tteffect:i^\tseffect:i^\n"
      "1\t1\t雷\t\t\t\t7\t0\t0\t0\t0\t0\t0\n1\t2\n1\t3\t\t\t\t\t9\n2\t1\t火\t\t\t\t5\t0\t0\t0\t0\t0\t0\n");
  EXPECT_EQ(getMagicDis(1, 2), 7);
  EXPECT_EQ(getMagicDis(1, 3), 9);
  EXPECT_EQ(getMagicByLv(1, 3)->name, "雷");
  EXPECT_FALSE(getMagicByLv(1, 4));
  EXPECT_EQ(getMagicDis(2, 7), 5);  // a skill with a single row is the same at every level
  EXPECT_THROW(getMagicByLv(3), Error);
  set("HeroMagicData", "id:i+\tmagic_level:i\treq_level:i\treq_exp:i\treq_meridians_suit_level:i?\n1\t1\t10\t0\n1\t2\t20\t5\n");
  EXPECT_EQ(getHeroSkillData(1).size(), 2u);
  EXPECT_EQ(getHeroSkillData(1)[2]->req_exp, 5);
  EXPECT_FALSE(getHeroSkillData(9)[1]);
}

/// The last column, prof_require, holds a job, or 0 for all jobs.
TEST_F(GameTables, aSuitHasARowForEachJobOrOneForAll) {
  set("SuitTypeData",
      "id:i+\tname:s\tattribute_id:i\tmagic_type:i\tmagic_level:i\tsuit_pos:l\tequip_num:i\tprof_require:i\n"
      "1\ta\t1\t0\t0\t\t0\t1\n1\ta\t2\t0\t0\t\t0\t2\n1\ta\t3\t0\t0\t\t0\t4\n2\tb\t9\t0\t0\t\t0\t0\n");
  the<MainPlayData>().job = Mage;
  EXPECT_EQ(getSuitEquipAttr(1, Taoist)->attribute_id, 3);
  EXPECT_EQ(getSuitEquipAttr(1)->attribute_id, 2);
  EXPECT_EQ(getSuitEquipAttr(2, Taoist)->attribute_id, 9);
  EXPECT_FALSE(getSuitEquipAttr(0));
}

/// The rows of NpcTeleport needn't be sorted by level, and may also lead to the town or an event, where nobody hunts.
TEST_F(GameTables, huntersGoToTheHighestFieldOfTheirLevel) {
  constexpr i64 mainTown = 103, meadow = 102, hills = 106, marsh = 113, event = 560;
  set("NpcTeleport", ::text("id:i\tmapid:i\tlevel_req:i\n1\t%s\t1\n2\t%s\t1\n3\t%s\t50\n4\t%s\t20\n5\t%s\t52\n6\t%s\t54\n", mainTown,
                            meadow, marsh, hills, mainTown, event)
                         .c_str());
  constexpr i64 noTurns = 0;
  for (auto [level, field] : {std::pair(1, meadow), {20, hills}, {49, hills}, {60, marsh}})
    EXPECT_EQ(fieldForLevel(level, noTurns)->mapid, field) << level;
}
TEST_F(GameTables, formulasOpenWithTheServersAge) {
  set("ItemFormulaData",
      "itemtype:i\tbegin_days:i\tmerge_times:i\tmerge_days:i\tdata:i\tupgrade_type:i\treq_id:l\treq_num:l\treq_level:i\tspend_money:i\t"
      "req_value:i\n"
      "*\t\t0\t0\t0\t5\t\t\t0\t0\t0\n"  // the defaults
      "1\t3\t\t\t6\n"                   // open from the server's third day on
      "2\t1\t1\t2\n");                  // open from the second day after the first merge on
  const auto openFormulas = [] {
    constexpr i64 group = 5;  // the upgrade_type of both formulas
    std::string all;
    for (auto& f : getItemFormuByType(group)) all += std::to_string(f->itemtype);
    return all;
  };
  struct Case {
    i64 day, merges, mergeDay;
    const char* open;
  };
  for (auto& c : {Case{2, 0, 0, ""}, {3, 0, 0, "1"}, {9, 1, 1, "1"}, {9, 1, 2, "12"}, {9, 2, 0, "12"}}) {
    setAge(c.day, c.merges, c.mergeDay);
    EXPECT_EQ(openFormulas(), c.open) << c.day << ' ' << c.merges << ' ' << c.mergeDay;
  }
  EXPECT_EQ(getCommbindSkillBook().size(), 1u);  // the first row, whose data is 6; the server's age doesn't matter here
}

/// Some things are open only on certain days of a server, or after certain merges.
TEST_F(GameTables, thingsOpenAndCloseWithTheServersAge) {
  struct Rule {
    i64 firstDay, lastDay, fewestMerges, mostMerges;
  };
  struct Age {
    i64 day, merges = 0, mergeDay = 0;
  };
  const auto isOpen = [this](const Rule& rule, const Age& age) {
    setAge(age.day, age.merges, age.mergeDay);
    return checkOpenState(rule.firstDay, rule.lastDay, rule.fewestMerges, rule.mostMerges);
  };
  constexpr Rule inTheFirstWeek{.firstDay = 0, .lastDay = 7, .fewestMerges = 0, .mostMerges = 0};
  EXPECT_TRUE(isOpen(inTheFirstWeek, {.day = 7}));
  EXPECT_FALSE(isOpen(inTheFirstWeek, {.day = 8}));

  constexpr Rule againAfterOneMerge{.firstDay = 0, .lastDay = 7, .fewestMerges = 0, .mostMerges = 1};
  EXPECT_TRUE(isOpen(againAfterOneMerge, {.day = 99, .merges = 1, .mergeDay = 1}));
  EXPECT_FALSE(isOpen(againAfterOneMerge, {.day = 99, .merges = 2, .mergeDay = 1}));

  constexpr Rule onThreeDaysAfterTwoMerges{.firstDay = 3, .lastDay = 5, .fewestMerges = 1, .mostMerges = 2};
  EXPECT_TRUE(isOpen(onThreeDaysAfterTwoMerges, {.day = 9, .merges = 1, .mergeDay = 3}));
  EXPECT_FALSE(isOpen(onThreeDaysAfterTwoMerges, {.day = 9, .merges = 1, .mergeDay = 2}));
  EXPECT_FALSE(isOpen(onThreeDaysAfterTwoMerges, {.day = 9, .merges = 3, .mergeDay = 4}));

  constexpr Rule afterEachMerge{.firstDay = 1, .lastDay = 5, .fewestMerges = 0, .mostMerges = 9};
  EXPECT_FALSE(isOpen(afterEachMerge, {.day = 9})) << "there was no merge yet";
}
struct ActivityTable : GameTables {
  static constexpr double monday = 1704643200, tuesday = monday + Time::day;  // noon in UTC+8, January 2024
  struct Activity {
    i64 id, time_start, time_end = 0;
    i64 time_day = 0;                // the day of the week; 0: every day
    i64 mergeDay = 0, mergeCnt = 0;  // the first day: counted from merge number mergeCnt, or from the server's opening if that is 0
    i64 mergeDayMax = 0;             // the last day, counted from the opening
    i64 priority = 0, liveness_id = 0;
  };
  ActivityTable() {
    const Activity rows[] = {
        // the sand-city war, for which the code has a rule: on the seventh day of the server, the sixth after a merge, and later on Mondays
        {.id = 37, .time_start = 200000, .time_end = 210000, .time_day = 1},
        {.id = 41, .time_start = 120000, .time_day = 8},  // never
        {.id = 50, .time_start = 193000, .time_end = 194000},
        {.id = 51, .time_start = 193000, .priority = 3},  // comes before 50, which begins at the same time
        {.id = 52, .time_start = 100000, .mergeDay = 3},
        {.id = 53, .time_start = 110000, .mergeDay = 2, .mergeCnt = 1},
        {.id = 54, .time_start = 111000, .mergeDayMax = 7},
        {.id = 60, .time_start = 90000},  // by another rule: not on the first day, nor on the seventh, nor on the sixth after a merge
        {.id = 61, .time_start = 80000, .liveness_id = 18},  // only across servers
    };
    std::string sheet =
        "type:i+\tid:i\ttime_start:i\ttime_end:i\ttime_day:l\tmergeDay:i\tmergeCnt:i\tmergeDayMax:i\tpriority:i\tliveness_id:i\t"
        "prize_item:l\tprize_num:l\tnpcname:s\tjump:i\tlevel_limit:i\tname:s\ttime_desc:s\tdesc:s\tactivity_icons:s\tmergeCntMax:i\t"
        "show_time:i?\tshow_state:i\n"
        "*\t\t0\t0\t0\t0\t0\t0\t0\t0\t\t\t\t0\t0\t\t\t\t\t0\t\t0\n";  // the defaults
    for (auto& r : rows)
      sheet += ::text("1\t%s\t%s\t%s\t%s\t%s\t%s\t%s\t%s\t%s\n", r.id, r.time_start, r.time_end, r.time_day, r.mergeDay, r.mergeCnt,
                      r.mergeDayMax, r.priority, r.liveness_id);
    set("ActivityShowData", sheet.c_str());
  }
};
TEST_F(ActivityTable, showsOnlyActivitiesOfToday) {
  struct Case {
    double time;
    i64 day, merges = 0, mergeDay = 0;
    const char* shown;  // the ids, in the order of the hours when they begin
  };
  for (auto& c : {Case{.time = monday, .day = 1, .shown = "54 51 50 "},     // 60 is never held on the first day
                  {.time = monday, .day = 5, .shown = "60 52 54 51 50 "},   // 52 begins on the third day
                  {.time = monday, .day = 7, .shown = "52 54 51 50 37 "},   // the war, 37, takes the place of 60
                  {.time = monday, .day = 10, .shown = "60 52 51 50 37 "},  // 54 is over, and the war is held on Mondays
                  {.time = tuesday, .day = 10, .shown = "60 52 51 50 "},
                  {.time = monday, .day = 10, .merges = 1, .mergeDay = 1, .shown = "60 52 51 50 "},       // the war waits for the sixth day
                  {.time = monday, .day = 10, .merges = 1, .mergeDay = 3, .shown = "60 52 53 51 50 "},    // 53 comes after a merge
                  {.time = tuesday, .day = 10, .merges = 2, .mergeDay = 6, .shown = "52 53 51 50 37 "}})  // now it is held
    EXPECT_EQ(ids(getActivityShowData(1, {.curTime = c.time, .openDay = c.day, .mergeDay = c.mergeDay, .mergeCnt = c.merges})), c.shown)
        << c.day << ' ' << c.merges << ' ' << c.mergeDay;
}
TEST_F(ActivityTable, givesActivitiesWithoutHoursInItsOwnOrder) {
  EXPECT_EQ(ids(getActivityShowData(1, {.curTime = monday, .openDay = 10, .mergeDay = 0, .mergeCnt = 0, .onlyCompareDay = true})),
            "37 50 51 52 60 ");
}
TEST_F(ActivityTable, givesTheLengthOfAnActivity) {
  EXPECT_EQ(getActivityShowDataById(50)->endTamp - getActivityShowDataById(50)->startTamp, 600);  // seconds
}
TEST_F(ActivityTable, givesThoseOfSomeActivitiesThatAreHeldToday) {
  constexpr i64 never = 41;
  constexpr i64 wanted[] = {50, never, 60};
  setAge(10);
  EXPECT_EQ(ids(getLimmitDataByLiveId(1, wanted)), "60 50 ");  // 60 begins earlier in the day
}
