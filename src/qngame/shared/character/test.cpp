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
    for (size_t i = 0; i < 4; ++i)
      if (other[nth(attacks, jobIndex(job))[i]] != warrior[attacks[0][i]]) return false;
    for (const auto [def, mdef] : defences) {
      if (!warrior[def] || !warrior[mdef]) continue;  // a gem gives only one of the two
      // A mage has the warrior's two defences the other way round. Those of a taoist are nearly equal.
      constexpr double taoistsShare = .45;  // of both defences together
      const double sum = warrior[def] + warrior[mdef];
      const double wantedDef = job == Mage ? warrior[mdef] : sum * taoistsShare;
      if (std::abs(other[def] - wantedDef) > 1 || std::abs(other[def] + other[mdef] - sum) > 1) return false;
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

/// If a feature kept its best score under the key of its daily count, players who do well would have no tries left that day.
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
/// A daily count keeps its date under a key that belongs to it alone. If a feature writes a number of its own there, each count begins
/// anew, and players could take a daily prize again and again. Before the first count, nobody can see that the key is taken, so the first
/// count must report the error.
TEST_F(SharedNumbers, writingBeforeTheFirstDailyCountIsAnError) {
  login();
  wishes.set(session(), wishesOfTheDay.date, 202612);
  EXPECT_EQ(errors(), std::vector<std::string>());
  countToday(session(), wishesOfTheDay);
  ASSERT_EQ(errors().size(), 1u);
  EXPECT_TRUE(errors()[0].starts_with("numbers: key 1 of module 999 counts")) << errors()[0];
  errors().clear();
}
/// Each daily count needs a date of its own. If two offers shared one, buying the first would make today the date of both, and the second
/// would keep the number of yesterday's purchases. countToday() must report that.
TEST_F(SharedNumbers, dailyCountsNeedTheirOwnDates) {
  login();
  constexpr auto module = wishesOfTheDay.type;
  constexpr DailyCount firstOffer{.type = module, .date = 4, .count = 5};
  constexpr DailyCount secondOffer{.type = module, .date = 6, .count = 7};
  for (auto& offer : {firstOffer, secondOffer, firstOffer}) countToday(session(), offer);
  EXPECT_EQ(errors(), std::vector<std::string>());
  countToday(session(), {.type = module, .date = firstOffer.date, .count = 9});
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
  for (i64 prize : {1, 31}) {
    setClaimed(session(), MODULE_TYPE_COMMON_COUNT, 1, prize);
    EXPECT_TRUE(moduleValue(session(), MODULE_TYPE_COMMON_COUNT, 1) >> prize & 1);
  }
  for (i64 prize : {0, 32}) EXPECT_THROW(setClaimed(session(), MODULE_TYPE_COMMON_COUNT, 1, prize), Error) << prize;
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

/// If there is no set with the id that is asked for, there may be one for the job: its id has the job's number, 2 for mages and 4 for
/// taoists, in one of three digits.
TEST_F(AttributeSets, areFoundByIdAndJob) {
  struct Case {
    i64 asked;
    int job;
    i64 found;
    std::string_view how;
  };
  const Case cases[] = {
      {1001011001, Warrior, 1001011001, "by the id itself"},
      {1460001005, Taoist, 1460001005, "by the id itself"},
      {1030010010, Taoist, 1030014010, "with the job in the thousands"},
      {1460000005, Mage, 1460002005, "with the job in the thousands"},
      {1210000001, Mage, 1210020001, "with the job in the ten thousands"},
      {1460000030, Mage, 1460020030, "with the job in the ten thousands"},
      {1050010100, Taoist, 1050010104, "with the job in the last digit"},
      {1580100010, Taoist, 0, "not at all"},
      {1410100001, Warrior, 0, "not at all"},
      {0, Mage, 0, "not at all"},
  };
  for (auto& c : cases) {
    const auto set = getAttributeData(c.asked, c.job);
    EXPECT_EQ(set ? set->id : 0, c.found) << c.asked << " should be found " << c.how;
  }
  the<MainPlayData>().job = Mage;
  EXPECT_EQ(getAttributeData(1210000001)->id, 1210020001);
  EXPECT_EQ((*getAttributeData(1920000023))[max_hp], 9812353000) << "values may need more than 32 bits";
}
TEST_F(AttributeSets, valuesComeAsPlayersSeeThem) {
  // a: max_hp; z: holy_inc; a1: boss_damage_derate
  set(":i\ta:i?\tz:i?\ta1:i?\n"
      "1000000001\t100\t50\t100\n");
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
  // The first set has 1,000 hit points and a holy attack of 3. The second one raises hit points by half a percent.
  set(":i\ta:i?\tz:i?\te7:i?\n1000000001\t1000\t3\n1000000002\t\t\t50\n");
  constexpr i64 ofWarriorsLife = 50, ofMagesLife = 100, ofHolyAttack = 60;
  EXPECT_EQ(fightCapacity(first, Warrior), ofWarriorsLife + ofHolyAttack);
  constexpr int times = 2;
  EXPECT_EQ(fightCapacity(first, Mage, times), times * (ofMagesLife + ofHolyAttack));

  the<MainPlayData>().attributes[max_hp] = 1'000'000;
  constexpr i64 ofHalfPercent = 2000, ofAddedLife = 250;  // half a percent of a million are 5,000 hit points
  EXPECT_EQ(fightCapacity(second, Warrior), ofHalfPercent + ofAddedLife);
}

/// Two sets of attributes, `first` and `second`.
struct AttributeTexts : AttributeSets {
  AttributeTexts() {
    // a: life; c and d: least and greatest physical attack; e: least magic attack; a7: critical hits, in hundredths of a percent; i8:
    // attack by metal
    set(":i\ta:i?\tc:i?\td:i?\te:i?\ta7:i?\ti8:i?\n"
        "1000000001\t100\t0\t30\t5\t1550\t7\n"
        "1000000002\t100\t20\t50\t\t\t\n");
  }
};
/// An attack whose least value is 0 isn't listed or added, except by forceShow. So the attacks of `first`, 0 to 30, and of `second`, 20 to
/// 50, are 20 to 50 together.
TEST_F(AttributeTexts, listTheAttributesThatAreAsked) {
  const auto listOf = [](const List& ids, const AttrShow& how) {
    std::string all;
    for (auto& e : getTheAttrFormatTableByKeys(ids, how)) all += ::text("%s%s,%s ", e.name, e.low, e.high);
    return all;
  };
  constexpr auto normal = AttrGroup::Normal;
  EXPECT_EQ(listOf({first}, {}), "生命上限：100,0 暴击率：1550,0 金系攻击：7,0 ");
  EXPECT_EQ(listOf({first}, {.group = normal, .forceShow = true}), "生命上限：100,0 物理攻击：0,30 ");
  EXPECT_EQ(listOf({first}, {.group = normal, .ignoreJob = true}), "生命上限：100,0 魔法攻击：5,0 ");
  EXPECT_EQ(listOf({first, second}, {.group = normal, .multi = 2}), "生命上限：400,0 物理攻击：40,100 ");
  EXPECT_EQ(listOf({first, second}, {.group = normal, .isSub = true}), "生命上限：0,0 物理攻击：20,50 ");
}
TEST_F(AttributeTexts, haveTheAskedColoursAndWords) {
  constexpr i64 lifeAndAttack = second;
  constexpr i64 lifeAndCritical = first;
  const auto font = [](std::string_view colour, std::string_view words) { return ::text("<font color='%s'>%s</font>", colour, words); };
  const auto name = [&](std::string_view words) { return font("#b4b08f", words); };
  const auto value = [&](std::string_view words) { return font("#dad9ca", words); };
  struct Case {
    std::string_view what;
    AttrShow how;
    std::string text;
  };
  const Case cases[] = {
      {"as usual", {}, name("生命上限：") + value("100") + "<br/>" + name("物理攻击：") + value("20-50")},
      {"with 0 in place of each value, and without line breaks",
       {.noValue = "0", .noBr = true},
       name("生命上限：") + value("0") + name("物理攻击：") + value("0-0")},
      {"without names",
       {.colorName = "#1", .colorValue = "#2", .noName = ""},
       font("#1", "") + font("#2", "100") + "<br/>" + font("#1", "") + font("#2", "20-50")},
      {"without values",
       {.colorName = "#1", .colorValue = "#2", .noValue = ""},
       font("#1", "生命上限：") + font("#2", "") + "<br/>" + font("#1", "物理攻击：") + font("#2", "")},
  };
  for (auto& c : cases) {
    const auto written = getTheAttrFormatStr(lifeAndAttack, c.how);
    EXPECT_EQ(written.text, c.text) << c.what;
    EXPECT_EQ(written.lines, 2u) << c.what;
  }
  const auto [normal, special] = getTheTwoAttrFormatStr(lifeAndCritical, {.colorName = "#1"});
  EXPECT_EQ(normal,
            "<font color='#1'>生命上限：</font><font color='#dad9ca'>100</font><br/>"
            "<font color='#1'>金系攻击：</font><font color='#1ccd39'>7</font>");
  EXPECT_EQ(special, "<font color='#cf44e8'>暴击率：</font><font color='#1ccd39'>15.50%</font>");
  const auto oneList = getTheAttrFormatStr(lifeAndCritical, {.colorName = "#1", .colorValue = "#2", .keepsSpecial = true}).text;
  EXPECT_TRUE(oneList.starts_with(font("#1", "生命上限：") + font("#2", "100") + "<br/>" + special)) << oneList;
  EXPECT_EQ(getAttributeDest(lifeAndAttack),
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
  struct Case {
    i64 jobsDigit;       // which digit of an id is the job: 1 for the last one, 1000 for the thousands
    double mageHp = .5;  // the mage's share of the warrior's hit points; the taoist has three quarters
    std::vector<std::string> tables;
  };
  const Case cases[] = {
      {1, .5, {"101", "102", "105"}},
      {1, 4 / 9., {"158", "159"}},
      {1000, .5, {"103"}},
      {10000, .5, {"106", "120", "121", "129", "131", "133", "135", "141", "144", "145", "149", "150", "151", "152", "155",
                   "156", "157", "160", "161", "162", "163", "164", "166", "170", "171", "172", "173", "174", "175", "176",
                   "177", "179", "180", "181", "182", "183", "184", "186", "189", "190", "193", "194", "Own"}},
  };
  for (auto& c : cases)
    for (auto& number : c.tables) {
      const auto& sheet = the<ConfigManager>().sheet(::text("AttributeData%s", number));
      std::string wrong;
      size_t compared = 0;
      for (const auto row : sheet.getRows()) {
        const i64 jobOfRow = row.key / c.jobsDigit % 10;
        if (jobOfRow != Warrior) continue;
        const Attributes& warrior = *getAttributeData(row.key);
        for (const int job : {Mage, Taoist}) {
          const i64 id = row.key + (job - Warrior) * c.jobsDigit;
          if (!sheet.group(id).count) continue;
          ++compared;
          const double shareOfHp = job == Mage ? c.mageHp : .75;
          const bool isRight = keepsProportions(warrior, *getAttributeData(id), job, shareOfHp);
          if (!isRight && wrong.size() < 200) wrong += std::to_string(id) + ' ';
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
    const Colour colour = Looks::colourOfWings(look);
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
