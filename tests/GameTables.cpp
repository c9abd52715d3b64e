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
  void age(i64 openDay, i64 merges = 0, i64 mergeDay = 0) {
    const double today = Time::getZoreTime(the<GameData>().getCurServerTime());
    const auto opened = i64(today) - (openDay - 1) * Time::day, merged = i64(today) - (mergeDay - 1) * Time::day;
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
TEST_F(GameTables, itemsAndButtonsHavePictures) {
  constexpr size_t oneCharacter = 3;  // in bytes
  const auto has = [](std::string_view file, std::string_view of, std::string_view name) {
    return the<Pictures>().has(std::string(file)) || standIn(of, name, 0);
  };
  const auto hasButton = [&](std::string_view name) { return has(::text("main_icon_%s.png", name), "picture", name); };
  for (auto& item : table<ItemTypeData>().all()) {
    EXPECT_FALSE(item.icon.empty()) << item.id << " has no icon, so its cell stays blank. Its row needs item_" << item.id
                                    << ".png, even if nobody has painted that";
    EXPECT_TRUE(item.name.size() <= oneCharacter || has(item.icon, "item", item.name))
        << item.id << ": players see letters instead of a picture, as StandIn.tsv has none for " << item.name;
  }
  for (auto* offer : HudOffer::inOrder())
    EXPECT_TRUE(hasButton(offer->name)) << "players see letters on a button of the main screen, as StandIn.tsv has no picture for "
                                        << offer->name;
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (row->sys_id.size() != 1) continue;  // other windows have no button in the menu
    const auto system = table<SystemOpenData>().find(row->sys_id[0]);
    std::string_view shown = row->tabs ? row->tabs->title : name;
    if (system) shown = system->name;
    EXPECT_TRUE(hasButton(shown)) << "players see letters in the menu: StandIn.tsv has no picture for " << shown
                                  << ", or SystemOpenData.tsv no row for it";
  }
}

TEST_F(GameTables, wornItemsAndMountsHaveANumberForTheirPictures) {
  for (auto& item : table<ItemTypeData>().all())
    EXPECT_TRUE(!item.animation || getFrame(item.animation))
        << item.id << " " << item.name << ": artists can't give it pictures, as frame.tsv has no row for " << item.animation;
  for (auto& cart : table<CarriageData>().all()) EXPECT_TRUE(getFrame(cart.look)) << cart.name;
}
TEST_F(GameTables, dropsDependOnTheServersAgeAndThePlayersJob) {
  set("DropShowData",
      "id:i+\tmerge_cnt:i\treq_days:i\tdesc_type:i\tdrop_rate:i?\tdrop_show_item:l\tdrop_show_canyu:l\n"
      "1\t0\t1\t1\t\t1011011,60020001\n1\t0\t8\t2\t5\n1\t1\t1\t3\n2\t9\t9\t4\n");
  the<MainPlayData>().job = Mage;
  the<MainPlayData>().sex = Male;
  age(5);
  const auto early = getDropShowData(1);
  EXPECT_EQ(early->desc_type, 1);
  EXPECT_EQ(early->drop_show_item, (List{1012011, 60020001}));
  EXPECT_FALSE(early->drop_rate);
  age(9);
  EXPECT_EQ(getDropShowData(1)->desc_type, 2);
  age(9, 1, 1);
  EXPECT_EQ(getDropShowData(1)->desc_type, 3);
  EXPECT_EQ(getDropShowData(2)->desc_type, 4);
  EXPECT_FALSE(getDropShowData(3));
}

TEST_F(GameTables, aLookWithoutARowUsesAnother) {
  set("frame", "id:i\tresid:i\text:i\n2050153\t1\t0\n79000\t2\t0\n79001\t3\t0\n");
  set("effect", "id:i\toffsetX:i\toffsetY:i\text:i\n300\t0\t0\t0\n");
  set("StatusData", "id:i+\ticon:s\teffect:i\n1\ta\t10\n2\tb\t20\n2\tc\t21\n");
  EXPECT_EQ(idOf(getFrame(2050123)), 2050153);  // unknown clothes: the player without clothes
  EXPECT_EQ(idOf(getFrame(79001)), 79001);
  EXPECT_EQ(idOf(getFrame(79999)), 79000);  // the first look of its kind
  EXPECT_EQ(idOf(getFrame(80000)), 0);
  EXPECT_EQ(idOf(getEffect(30005)), 300);  // the row for all directions
  // The second parameter chooses among several rows, and counts from 0.
  EXPECT_EQ(getStatusData(1, 3)->effect, 10);
  EXPECT_EQ(getStatusData(2, 1)->effect, 21);
  EXPECT_FALSE(getStatusData(2, 2));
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
  for (auto [level, field] : {std::pair(1, meadow), {20, hills}, {49, hills}, {60, marsh}})
    EXPECT_EQ(fieldForLevel(level, 0)->mapid, field) << level;
}
TEST_F(GameTables, formulasOpenWithTheServersAge) {
  set("ItemFormulaData",
      "itemtype:i\treq_id:l\treq_num:l\treq_level:i\tspend_money:i\treq_value:i\tupgrade_type:i\tdata:i\tbegin_days:i\tmerge_times:"
      "i\tmerge_days:i\n"
      "1\t\t\t0\t0\t0\t5\t6\t3\t0\t0\n2\t\t\t0\t0\t0\t5\t0\t1\t1\t2\n");
  const auto open = [] {
    std::string all;
    for (auto& f : getItemFormuByType(5)) all += std::to_string(f->itemtype);
    return all;
  };
  struct Case {
    i64 day, merges, mergeDay;
    const char* open;
  };
  for (auto& c : {Case{2, 0, 0, ""}, {3, 0, 0, "1"}, {9, 1, 1, "1"}, {9, 1, 2, "12"}, {9, 2, 0, "12"}}) {
    age(c.day, c.merges, c.mergeDay);
    EXPECT_EQ(open(), c.open) << c.day << ' ' << c.merges << ' ' << c.mergeDay;
  }
  EXPECT_EQ(getCommbindSkillBook().size(), 1u);  // the first row, whose data is 6; the server's age doesn't matter here
}

/// Some things are open only on certain days of a server, or after certain merges.
TEST_F(GameTables, thingsOpenAndCloseWithTheServersAge) {
  const struct {
    i64 day, merges, mergeDay;                   // the server's age
    i64 mergeStart, mergeEnd, cntStart, cntEnd;  // the parameters of checkOpenState()
    bool open;
  } cases[] = {
      {7, 0, 0, 0, 7, 0, 0, true}, {8, 0, 0, 0, 7, 0, 0, false}, {99, 1, 1, 0, 7, 0, 1, true}, {99, 2, 1, 0, 7, 0, 1, false},
      {9, 1, 3, 3, 5, 1, 2, true}, {9, 1, 2, 3, 5, 1, 2, false}, {9, 3, 4, 3, 5, 1, 2, false}, {9, 0, 0, 1, 5, 0, 9, false},
  };
  for (auto& c : cases) {
    age(c.day, c.merges, c.mergeDay);
    EXPECT_EQ(checkOpenState(c.mergeStart, c.mergeEnd, c.cntStart, c.cntEnd), c.open) << c.day << ' ' << c.merges << ' ' << c.mergeDay;
  }
}
TEST_F(GameTables, onlyActivitiesOfTodayAreShown) {
  // 41 is never held. 50 to 54 are held every day, but 52 only from the server's third day on, 53 from the second day after a merge on, and
  // 54 until the seventh day. 37, 60 and 61 are contests, each with days of its own.
  set("ActivityShowData",
      "type:i+\tid:i\ttime_day:l\ttime_start:i\ttime_end:i\tliveness_id:i\tprize_item:l\tprize_num:l\tnpcname:s\tjump:i\tlevel_limit:"
      "i\tname:s"
      "\ttime_desc:s\tdesc:s\tactivity_icons:s\tpriority:i\tmergeDay:i\tmergeCnt:i\tmergeDayMax:i\tmergeCntMax:i\tshow_time:i?\tshow_state:"
      "i\n"
      "*\t\t\t0\t0\t0\t\t\t\t0\t0\t\t\t\t\t0\t0\t0\t0\t0\t\t0\n"
      "1\t37\t1\t200000\t210000\n"
      "1\t41\t8\t120000\n"
      "1\t50\t0\t193000\t194000\n"
      "1\t51\t0\t193000\t\t\t\t\t\t\t\t\t\t\t\t3\n"
      "1\t52\t0\t100000\t\t\t\t\t\t\t\t\t\t\t\t\t3\n"
      "1\t53\t0\t110000\t\t\t\t\t\t\t\t\t\t\t\t\t2\t1\n"
      "1\t54\t0\t111000\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t7\n"
      "1\t60\t0\t90000\n"
      "1\t61\t0\t80000\t\t18\n");
  constexpr double monday = 1704643200, tuesday = monday + Time::day;  // noon in UTC+8, January 2024
  const struct {
    double time;
    i64 day, merges, mergeDay;
    const char* shown;
  } cases[] = {
      {monday, 1, 0, 0, "54 51 50 "},        {monday, 5, 0, 0, "60 52 54 51 50 "},   {monday, 7, 0, 0, "52 54 51 50 37 "},
      {monday, 10, 0, 0, "60 52 51 50 37 "}, {tuesday, 10, 0, 0, "60 52 51 50 "},    {monday, 10, 1, 1, "60 52 51 50 "},
      {monday, 10, 1, 3, "60 52 53 51 50 "}, {tuesday, 10, 2, 6, "52 53 51 50 37 "},
  };
  for (auto& c : cases)
    EXPECT_EQ(ids(getActivityShowData(1, {.curTime = c.time, .openDay = c.day, .mergeDay = c.mergeDay, .mergeCnt = c.merges})), c.shown)
        << c.day << ' ' << c.merges << ' ' << c.mergeDay;
  EXPECT_EQ(ids(getActivityShowData(1, {.curTime = monday, .openDay = 10, .mergeDay = 0, .mergeCnt = 0, .onlyCompareDay = true})),
            "37 50 51 52 60 ");
  EXPECT_EQ(getActivityShowDataById(50)->endTamp - getActivityShowDataById(50)->startTamp, 600);
  const i64 wanted[] = {50, 41, 60};
  age(10);                                                     // the server's tenth day
  EXPECT_EQ(ids(getLimmitDataByLiveId(1, wanted)), "60 50 ");  // those that are held today, by the hour when they begin
}
