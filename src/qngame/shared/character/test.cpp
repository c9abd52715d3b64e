#include <gtest/gtest.h>
#include "core/data/config.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/testclient.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/character/Looks.h"

using enum Attr;
namespace {
struct AttributeSets : testing::Test, TestClient {
  void set(const char* rows) { the<ConfigManager>().replace("AttributeData100", rows); }
  /// Whether the mage's or taoist's row has what the warrior's one has, in the proportions that make the jobs equal in worth.
  static bool keepsProportions(const Attributes& warrior, const Attributes& other, int job, double shareOfHp) {
    constexpr std::array<std::array<Attr, 4>, 3> attacks{{{atk_min, atk_max, base_atk_min, base_atk_max},
                                                          {matk_min, matk_max, base_matk_min, base_matk_max},
                                                          {datk_min, datk_max, base_datk_min, base_datk_max}}};
    constexpr std::array<std::pair<Attr, Attr>, 4> defences{
        {{def_min, mdef_min}, {def_max, mdef_max}, {base_def_min, base_mdef_min}, {base_def_max, base_mdef_max}}};
    for (const Attr hp : {max_hp, base_hp})
      if (std::abs(other[hp] - warrior[hp] * shareOfHp) > 3) return false;
    for (size_t i = 0; i < 4; ++i) {
      if (other[nth(attacks, jobIndex(job))[i]] != warrior[attacks[0][i]]) return false;
      const auto [def, mdef] = defences[i];
      if (!warrior[def] || !warrior[mdef]) continue;  // a gem gives only one of the two
      constexpr double taoistsShare = .45;            // of both defences together
      const double sum = warrior[def] + warrior[mdef], wanted = job == Mage ? warrior[mdef] : sum * taoistsShare;
      if (std::abs(other[def] - wanted) > 1 || std::abs(other[def] + other[mdef] - sum) > 1) return false;
    }
    return true;
  }
};
constexpr i64 first = 1000000001, second = 1000000002;
struct SharedNumbers : testing::Test, TestClient {};
constexpr DailyCount wishesOfTheDay{ModuleType(999)};
const KeptNumbers wishes{wishesOfTheDay.type};
constexpr DailyCount blessingsOfTheDay{wishesOfTheDay.type, 50, 51};
const GivesAttributes blessing{[](Session& s, bool) {
  Attributes set;
  set[max_hp] = 100000.0 * double(ServerPlayer(s).timesToday(blessingsOfTheDay));
  return set;
}};
struct Wings : testing::Test, TestClient {};
struct MountsAndPets : testing::Test, TestClient {};
struct HorseData {
  i64 skin_id;
};
struct PetTypeData {
  i64 look;
};
struct Monsters : testing::Test, TestClient {};
struct MonsterTypeData {
  i64 look;
  std::string_view name;
};
struct WingsData {
  i64 skin_id;
};
struct WingsSkinData {
  i64 look;
};
}  // namespace

/// A feature once kept its best score under the key of its daily count, so players who did well had no tries left that day.
TEST_F(SharedNumbers, writingToADailyCountIsAnError) {
  login();
  countToday(session(), wishesOfTheDay);
  wishes.set(session(), 3, 120);
  EXPECT_EQ(errors(), std::vector<std::string>());
  for (const i64 key : {wishesOfTheDay.date, wishesOfTheDay.count}) {
    wishes.set(session(), key, 120);
    wishes.claim(session(), key, 1);
    ASSERT_EQ(errors().size(), 2u) << key;
    for (auto& error : errors()) EXPECT_TRUE(error.starts_with(::text("numbers: key %s of module 999", key))) << error;
    errors().clear();
  }
}
/// The error must be reported even if the feature's number is written before the first count of the day: otherwise players could solve a
/// riddle for prizes again and again.
TEST_F(SharedNumbers, writingBeforeTheFirstDailyCountIsAnError) {
  login();
  wishes.set(session(), wishesOfTheDay.date, 202612);
  EXPECT_EQ(errors(), std::vector<std::string>());
  countToday(session(), wishesOfTheDay);
  ASSERT_EQ(errors().size(), 1u);
  EXPECT_TRUE(errors()[0].starts_with("numbers: key 1 of module 999 counts")) << errors()[0];
  errors().clear();
}
/// If two offers share a date, one that was sold out yesterday is still so today, once the other has been bought.
TEST_F(SharedNumbers, dailyCountsNeedTheirOwnDates) {
  login();
  constexpr auto module = wishesOfTheDay.type;
  for (const i64 offer : {0, 1, 0}) countToday(session(), {.type = module, .date = 4 + 2 * offer, .count = 5 + 2 * offer});
  EXPECT_EQ(errors(), std::vector<std::string>());
  countToday(session(), {.type = module, .date = 4, .count = 9});
  EXPECT_EQ(errors().size(), 1u);
  errors().clear();
}
TEST_F(SharedNumbers, areSentAtTheLogin) {
  login();
  setShared(session(), SYSTEMDATA_TYPE_QMTZ_DATA, 101, 7);
  restart();
  login();
  EXPECT_EQ(myself().shared(SYSTEMDATA_TYPE_QMTZ_DATA)[101], 7);
}
TEST_F(SharedNumbers, aPrizeWithoutAFlagIsAnError) {
  login();
  for (i64 prize : {1, 30}) {
    setClaimed(session(), MODULE_TYPE_COMMON_COUNT, 1, prize);
    EXPECT_TRUE(moduleValue(session(), MODULE_TYPE_COMMON_COUNT, 1) >> prize & 1);
  }
  for (i64 prize : {0, 31}) EXPECT_THROW(setClaimed(session(), MODULE_TYPE_COMMON_COUNT, 1, prize), Error) << prize;
}
/// With one value too few, the last key would get whatever lies behind the list.
TEST_F(SharedNumbers, eachKeyNeedsAValue) {
  login();
  auto& player = the<GlobalController>();
  player.remember(NEW_SET_MODE_TYPE_1, {11, 12}, {5, 6});
  EXPECT_THROW(player.remember(NEW_SET_MODE_TYPE_1, {11, 12}, {7}), Error);
  step(0.3);
  EXPECT_EQ(moduleValue(session(), NEW_SET_MODE_TYPE_1, 11), 5);
  EXPECT_EQ(moduleValue(session(), NEW_SET_MODE_TYPE_1, 12), 6);
}

/// The job's digit may be that of the thousands, which is tried first, that of the ten thousands, or the last one.
TEST_F(AttributeSets, areFoundByIdAndJob) {
  struct Case {
    i64 asked;
    int job;
    i64 found;
  };
  const Case cases[] = {{1001011001, Warrior, 1001011001}, {1210000001, Mage, 1210020001},
                        {1050010100, Taoist, 1050010104},  {1030010010, Taoist, 1030014010},
                        {1460000005, Mage, 1460002005},    {1460000030, Mage, 1460020030},
                        {1460001005, Taoist, 1460001005},  {1580100010, Taoist, 0},
                        {1410100001, Warrior, 0},          {0, Mage, 0}};
  for (auto& c : cases) {
    const auto set = getAttributeData(c.asked, c.job);
    EXPECT_EQ(set ? set->id : 0, c.found) << c.asked;
  }
  the<MainPlayData>().job = Mage;
  EXPECT_EQ(getAttributeData(1210000001)->id, 1210020001);
  EXPECT_EQ((*getAttributeData(1920000023))[max_hp], 9812353000);
}
TEST_F(AttributeSets, valuesComeAsPlayersSeeThem) {
  set(":i\ta:i?\tz:i?\ta1:i?\n1000000001\t100\t50\t100\n");
  const auto& row = *getAttributeData(first);
  EXPECT_EQ(row[max_hp], 100);
  EXPECT_EQ(row[holy_inc], 100);            // players see twice the value of the table
  EXPECT_EQ(row[boss_damage_derate], 400);  // and here four times
  EXPECT_EQ(row[atk_min], 0);
  const auto sum = row + row * 3;
  EXPECT_EQ(sum[holy_inc], 400);
  EXPECT_EQ(getAttributeData(first)->id, first);
  EXPECT_EQ(getAtttributeZMKey(*attrByName("boss_damage_derate")), "a1");
  EXPECT_FALSE(attrByName("id"));
}
TEST_F(AttributeSets, combatPowerWeighsValuesOfTables) {
  set(":i\ta:i?\tz:i?\te7:i?\n1000000001\t1000\t3\n1000000002\t\t\t50\n");
  EXPECT_EQ(fightCapacity(first, Warrior), 50 + 60);  // for the 1,000 hit points, and for the holy attack of 3
  EXPECT_EQ(fightCapacity(first, Mage, 2), 2 * (100 + 60));
  the<MainPlayData>().attributes[max_hp] = 1'000'000;
  EXPECT_EQ(fightCapacity(second, Warrior), 2000 + 250);  // 250 for the 5,000 hit points that half a percent adds to a million
}

TEST_F(AttributeSets, areWrittenInTheFormThatIsAsked) {
  set(":i\ta:i?\tc:i?\td:i?\te:i?\ta7:i?\ti8:i?\n"
      "1000000001\t100\t0\t30\t5\t1550\t7\n"
      "1000000002\t100\t20\t50\t\t\t\n");
  const i64 both[] = {first, second};
  const auto lines = [](auto&&... a) {
    std::string all;
    for (auto& e : getTheAttrFormatTableByKeys(a...)) all += ::text("%s%s,%s ", e.name, e.low, e.high);
    return all;
  };
  EXPECT_EQ(lines(std::span(both, 1)), "生命上限：100,0 暴击率：1550,0 金系攻击：7,0 ");
  EXPECT_EQ(lines(std::span(both, 1), AttrShow{.group = AttrGroup::Normal, .forceShow = true}), "生命上限：100,0 物理攻击：0,30 ");
  EXPECT_EQ(lines(std::span(both, 1), AttrShow{.group = AttrGroup::Normal, .ignoreJob = true}), "生命上限：100,0 魔法攻击：5,0 ");
  EXPECT_EQ(lines(both, AttrShow{.group = AttrGroup::Normal, .multi = 2}), "生命上限：400,0 物理攻击：40,100 ");
  EXPECT_EQ(lines(both, AttrShow{.group = AttrGroup::Normal, .isSub = true}), "生命上限：0,0 物理攻击：20,50 ");

  const std::string name = "<font color='#b4b08f'>物理攻击：</font>";
  const std::pair<AttrShow, std::string> shown[] = {
      {{}, "<font color='#b4b08f'>生命上限：</font><font color='#dad9ca'>100</font><br/>" + name + "<font color='#dad9ca'>20-50</font>"},
      {{.noValue = "0", .noBr = true},
       "<font color='#b4b08f'>生命上限：</font><font color='#dad9ca'>0</font>" + name + "<font color='#dad9ca'>0-0</font>"},
      {{.colorName = "#1", .colorValue = "#2", .noName = ""},
       "<font color='#1'></font><font color='#2'>100</font><br/><font color='#1'></font><font color='#2'>20-50</font>"},
      {{.colorName = "#1", .colorValue = "#2", .noValue = ""},
       "<font color='#1'>生命上限：</font><font color='#2'></font><br/><font color='#1'>物理攻击：</font><font color='#2'></font>"},
  };
  for (auto& [how, expected] : shown) {
    const auto t = getTheAttrFormatStr(second, how);
    EXPECT_EQ(t.text, expected);
    EXPECT_EQ(t.lines, 2u);
  }
  const auto [normal, special] = getTheTwoAttrFormatStr(first, {.colorName = "#1"});
  EXPECT_EQ(normal, "<font color='#1'>生命上限：</font><font color='#dad9ca'>100</font>");
  EXPECT_EQ(special, "<font color='#cf44e8'>暴击率：</font><font color='#1ccd39'>15.50%</font>");
  EXPECT_EQ(getAttributeDest(second),
            "<font color =#b9ad9f>生命上限：</font><font color=#ece8df>100</font><br/>"
            "<font color =#b9ad9f>物理攻击：</font><font color=#ece8df>20-50</font>");
  EXPECT_EQ(getTheAttrFormatStr(1000000099).text, "");
}
TEST_F(AttributeSets, percentagesAreHeldInHundredths) {
  const std::pair<double, const char*> cases[] = {{1550, "15.50%"}, {1500, "15%"}, {5, "0.05%"}, {-150, "-1.50%"}};
  for (auto& [value, shown] : cases) EXPECT_EQ(dealTheAttrPercent(critical, value), shown);
  EXPECT_EQ(dealTheAttrPercent(max_hp, 12.9), "12");
}

/// Where a set has rows for several jobs, they keep the proportions that make jobs equal in worth.
TEST_F(AttributeSets, rowsOfTheJobsKeepTheirProportions) {
  struct Kept {
    i64 digit;           // the factor by which the job changes the id
    double mageHp = .5;  // the mage's share of the warrior's hit points; the taoist has three quarters
    std::vector<int> tables;
  };
  const Kept cases[] = {
      {1, .5, {101, 102, 105}},
      {1, 4 / 9., {158, 159}},
      {1000, .5, {103}},
      {10000, .5, {106, 120, 121, 129, 131, 133, 135, 141, 144, 145, 149, 150, 151, 152, 155, 156, 157, 160, 161, 162, 163,
                   164, 166, 170, 171, 172, 173, 174, 175, 176, 177, 179, 180, 181, 182, 183, 184, 186, 189, 190, 193, 194}},
  };
  for (auto& c : cases)
    for (const int number : c.tables) {
      const auto& sheet = the<ConfigManager>().sheet(::text("AttributeData%s", number));
      std::string wrong;
      size_t compared = 0;
      for (const auto row : sheet.getRows()) {
        if (row.key / c.digit % 10 != Warrior) continue;
        const Attributes& warrior = *getAttributeData(row.key);
        for (const int job : {Mage, Taoist}) {
          const i64 id = row.key + (job - Warrior) * c.digit;
          if (!sheet.group(id).count) continue;
          const bool isRight = keepsProportions(warrior, *getAttributeData(id), job, job == Mage ? c.mageHp : .75);
          if (!isRight && wrong.size() < 200) wrong += std::to_string(id) + ' ';
          ++compared;
        }
      }
      EXPECT_EQ(wrong, "") << number;
      EXPECT_GT(compared, 0u) << number;
    }
}

/// At midnight, the client must be sent the attributes without the day's blessings. Otherwise players would seem to keep yesterday's
/// strength until they change their equipment.
TEST_F(SharedNumbers, blessingsOfTheDayEndAtMidnight) {
  login();
  const i64 before = the<MainPlayData>().fight;
  countToday(session(), blessingsOfTheDay);
  updateAttributes(session());
  step(0.1);
  EXPECT_GT(the<MainPlayData>().fight, before);
  getServer().calendar.ahead += Time::day;
  getServer().sendCalendar();
  step(0.1);
  EXPECT_EQ(the<MainPlayData>().fight, before);
}
TEST_F(SharedNumbers, dailyCountsEndAtMidnight) {
  login();
  constexpr DailyCount packs{MODULE_TYPE_CHARGE_TYPE_6};
  countToday(session(), packs, 2);
  countToday(session(), packs);
  step(0.1);
  EXPECT_EQ(myself().timesToday(packs), 3);
  getServer().calendar.ahead += 24 * 60 * 60;
  getServer().sendCalendar();
  step(0.1);
  EXPECT_EQ(myself().timesToday(packs), 0);
  countToday(session(), packs);
  step(0.1);
  EXPECT_EQ(myself().timesToday(packs), 1);
}

TEST_F(Wings, noTwoLookAlike) {
  std::set<i64> looks, colours;
  for (auto& grade : table<WingsData>().all()) looks.insert(grade.skin_id);
  for (auto& skin : table<WingsSkinData>().all()) looks.insert(skin.look);
  EXPECT_GT(looks.size(), 15);
  for (i64 look : looks) {
    const Colour colour = Looks::wingsOf(look);
    EXPECT_TRUE(colours.insert(colour.r << 16 | colour.g << 8 | colour.b).second) << look;
  }
}
TEST_F(MountsAndPets, haveTheirOwnPictures) {
  std::set<i64> mounts, pets;
  for (auto& grade : table<HorseData>().all()) mounts.insert(grade.skin_id);
  for (auto& pet : table<PetTypeData>().all()) pets.insert(pet.look);
  for (const auto& looks : {mounts, pets}) {
    std::set<std::string> pictures;
    for (const i64 look : looks) EXPECT_TRUE(pictures.insert(Looks::paintingOf(look).name).second) << look;
    EXPECT_GT(pictures.size(), 14u);
  }
  std::set<const BeastLook*> onTheMap;
  for (const i64 look : mounts) EXPECT_TRUE(onTheMap.insert(&steedOf(look)).second) << look;
}
/// Players must never meet a monster that has their own face.
TEST_F(Monsters, noneHasTheFaceOfAPlayer) {
  const auto faceOf = [](i64 look) {
    const std::string& painting = Looks::paintingOf(look).name;
    return painting.substr(0, painting.find('@'));  // without the colour of the clothes
  };
  std::set<std::string> players;
  for (const i64 job : {Warrior, Mage, Taoist})
    for (const i64 sex : {Male, Female}) players.insert(faceOf(plainBody(job * 10 + sex)));
  EXPECT_EQ(players.size(), 6u);
  for (auto& monster : table<MonsterTypeData>().all()) EXPECT_FALSE(players.contains(faceOf(monster.look))) << monster.name;
}
