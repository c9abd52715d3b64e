#include "othertables.h"
#include <regex>
#include "base/texts.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/sample.h"
#include "later.h"
#include "localserver/recharge.h"
#include "localserver/world.h"
#include "noerrors.h"
#include "presses.h"
#include "qngame/dungeons/BossWanted/messages.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/events/Fuli/LoginGiftDays.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Spells.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Mall/BlackMarket.h"
#include "qngame/world/Scene/messages.h"
#include "qngame/world/Skill/SkillController.h"

/// The owner may bring tables that lack what only some of ours say. Players must still get in, and find each window working.
namespace {
struct OtherTables : testing::Test, TestClient {
  /// Brings a sheet without these columns.
  static void cut(std::string_view name, std::initializer_list<std::string_view> columns) {
    const std::string file = ::text("%s.tsv", name);
    std::vector<bool> keeps;
    std::string all;
    const std::string ours = the<Files>().read("config/" + file).value();
    for (auto line : split(ours, "\n")) {
      if (line.empty() || line[0] == '#') continue;
      const auto cells = split2(line, "\t");
      if (keeps.empty())
        for (auto cell : cells) keeps.push_back(!std::ranges::count(columns, cell.substr(0, cell.find(':'))));
      for (size_t i = 0; i < cells.size(); ++i)
        if (keeps[i]) all += (i ? "\t" : "") + std::string(cells[i]);
      all += '\n';
    }
    EXPECT_GE(std::ranges::count(keeps, false), std::ssize(columns)) << name << " has other columns by now: change this list, too";
    bringTable(file, all);
  }
  /// Brings all hand-written tables without these fields, whose values are numbers or texts.
  static void cutFields(std::string_view fields) {
    const std::regex found(::text("\\b(%s) = (\"[^\"]*\"|-?\\d+|true|false),? ?", fields));
    for (auto& [name, path] : the<Files>().byName("config", ".table"))
      bringTable(name + ".table", std::regex_replace(the<Files>().read(path).value(), found, ""));
  }
  /// Brings all sheets with a letter in place of the last number in their last row. In some, a text is changed instead, which is no fault.
  static void spoilSheets() {
    for (auto& [name, path] : the<Files>().byName("config", ".tsv")) {
      if (name == "StandIn" || name == "CfgEtc") continue;
      std::string content = the<Files>().read(path).value();
      const size_t row = content.rfind('\n', content.size() - 2) + 1;
      const size_t cell = content.find_last_of("0123456789");
      if (cell == content.npos || cell < row) continue;
      bringTable(name + ".tsv", content.replace(cell, 1, "x"));
    }
  }
};

/// The values of a hand-written table, or of a sheet's cell, with {} in place of each list that holds no further lists.
std::string withEmptyLists(std::string_view values) {
  struct Open {
    size_t begin;  // where its brace stands in the result
    bool isList = true, hasLists = false;
  };
  std::vector<Open> open;
  std::string all;
  for (size_t i = 0; i < values.size(); ++i) {
    const char c = values[i];
    const bool isComment = values.substr(i).starts_with("--");
    const size_t end = isComment ? values.find('\n', i) : c == '"' || c == '\'' ? values.find(c, i + 1) : i;  // of a text or comment
    if (!isComment) all += values.substr(i, end - i + 1);
    i = std::min(end, values.size());
    if (c == '=' && !open.empty()) open.back().isList = false;  // it has entries with names or numbers of their own
    if (c == '{') open.push_back({all.size() - 1});
    if (c != '}') continue;
    const Open closed = open.back();
    open.pop_back();
    if (closed.isList && !closed.hasLists) all.replace(closed.begin, all.npos, "{}");
    if (!open.empty()) open.back().hasLists |= closed.isList || closed.hasLists;
  }
  return all;
}
/// A sheet with {} in each cell that holds a list.
std::string withoutLists(std::string_view sheet) {
  return rewriteCells(sheet, [](const Parts& header, size_t column, std::string_view cell) {
    const char type = header[column][header[column].rfind(':') + 1];
    const bool isKey = column == 0;
    if (isKey || cell.empty()) return std::string(cell);
    return type == 'l' ? "{}" : type == 'v' ? withEmptyLists(cell) : std::string(cell);
  });
}
/// Each part empties the lists of every tenth table.
struct EmptiedLists : testing::TestWithParam<int>, TestClient {
  static constexpr int parts = 10;
  static void bringTables() {
    int n = 0;
    for (auto& [name, path] : the<Files>().byName("config", ".tsv"))
      if (n++ % parts == GetParam()) bringTable(name + ".tsv", withoutLists(the<Files>().read(path).value()));
    for (auto& [name, path] : the<Files>().byName("config", ".table"))
      if (n++ % parts == GetParam()) bringTable(name + ".table", withEmptyLists(the<Files>().read(path).value()));
  }
};
}  // namespace
INSTANTIATE_TEST_SUITE_P(Parts, EmptiedLists, testing::Range(0, EmptiedLists::parts));

/// A list that a table lacks closes only the pages that need it: the player still gets in, and the client never ends.
TEST_P(EmptiedLists, closeOnlyTheirPages) {
  bringTables();
  login();
  step(3);
  EXPECT_TRUE(the<ViewManager>().isOpened("HudTopView"));
  for (auto& [name, row] : the<ViewManager>().all()) {
    if (openSample(name)) unrollLists(the<ViewManager>().getOpenedUI(name)->root());
    step(0.1);
    the<ViewManager>().close(name);
  }
}

TEST_F(OtherTables, leadIntoTheGameAndToEachWindow) {
  cut("ItemTypeData", {"kuafu_limit"});
  cut("HeroMagicData", {"req_meridians_suit_level"});
  cut("LegendVipData", {"exp_add"});
  cut("MagicAdvance", {"power"});
  cut("StatusData", {"name", "desc"});
  cut("HeavenPassData", {"exp_per_secs"});
  cut("RechargeConfig", {"name"});
  cut("VipPrivilegeData", {"cailiaofb_times", "exp_item_times"});
  cut("ActivityShowData", {"show_time"});
  cut("BossMapData", {"active_teleport_id"});
  cut("ItemFormulaData", {"req_value"});
  cut("ItemUpgradeData", {"req_value"});
  cut("PetLevelData", {"pet_type", "req_money", "req_level"});
  cut("PetTypeData", {"show_time"});
  cut("PetSkinLevelData", {"attr_id"});  // as if there were no spirit pets
  cut("BossRewardData", {"boss_kill_counts"});
  cut("RedDotConfig", {"mergetCnt", "limitLevel"});
  cutFields("new_index|new_index2|reset_module_id|gwc_module_id|prize_index|sold_days|req_recharge|diamond_cost_req_level|title");
  login();
  for (auto& [name, row] : the<ViewManager>().all()) {
    openSample(name);
    step(0.1);
    the<ViewManager>().close(name);
  }
  step(10);
  expectNoErrors(*this);
}

/// A mistake in a table costs only what needs that row: with one in each sheet, the player still gets in, and finds all items in the bag.
TEST_F(OtherTables, withAMistakeEachLeadIntoTheGame) {
  spoilSheets();
  login();
  step(3);
  EXPECT_TRUE(the<ViewManager>().isOpened("HudSkillView"));
  the<ViewManager>().open("BagView");
  step(0.5);
  const size_t items = the<BagController>().getItemDatasByPackageType().size();
  for (size_t i = 0; i < std::min<size_t>(items, 30); ++i)
    EXPECT_NE(std::string(widget("BagView", ::text("items.%s.icon", i)).picture), "") << i;
  for (auto& [name, row] : the<ViewManager>().all()) {
    openSample(name);
    step(0.1);
    the<ViewManager>().close(name);
  }
  EXPECT_GT(errors().size(), 100u);  // each mistake is reported
}

/// A missing row takes away only what it describes: here a skill of the player, one of the pet, and the recasting of the sixth piece.
TEST_F(OtherTables, withoutARowLackOnlyWhatItDescribes) {
  ASSERT_TRUE(changeTable("MagicTypeData.tsv", "\n2010005\t", "\n#"));
  const auto change = [](std::string_view file, std::string_view from, std::string_view to) {
    int lines = 0;
    while (changeTable(file, from, to)) ++lines;
    EXPECT_GT(lines, 0) << file;
  };
  change("UserMagicData.tsv", "\n10008 ", "\n");
  change("SamsaraAdditionData.tsv", "\n6\t", "\n#");
  login(Warrior, 300);
  step(3);
  EXPECT_GE(the<SkillController>().getShrotCutList().size(), 6u);
  the<ViewManager>().open("PetSkillView");
  EXPECT_EQ(widget("PetSkillView", "skillList").children.size(), 2u);
  the<ViewManager>().close("PetSkillView");
  the<ViewManager>().open("HeroReSelectView");
  click("HeroReSelectView", "jobBtnList.0");  // a hero with another job keeps what recasting has brought
  click("HeroReSelectView", "btnSure");
  click("QuestionView", "btnFirst");
  step(0.5);
  EXPECT_EQ(the<MainHeroData>().job, Warrior);
  expectNoErrors(*this);
}
/// A button for a link that is missing would do nothing, and say nothing.
TEST_F(OtherTables, withoutALinkHaveNoButtonForIt) {
  ASSERT_TRUE(changeTable("JumplinkData.tsv", "\n74\t", "\n#"));     // to 玛雅神殿
  ASSERT_TRUE(changeTable("JumplinkData.tsv", "\n34001\t", "\n#"));  // to 钻石BOSS
  login(Warrior, 300);
  const auto rowOf = [this](std::string_view view, std::string_view list, std::string_view label, std::string_view words) -> Widget* {
    the<ViewManager>().open(view);
    unrollLists(the<ViewManager>().getOpenedUI(view)->root());
    for (auto& row : widget(view, list).children)
      if (*row->child(label).text == words) return row.get();
    return nullptr;
  };
  EXPECT_TRUE(rowOf("DailyEventsView", "events", "name", "激情泡点"));
  EXPECT_FALSE(rowOf("DailyEventsView", "events", "name", "玛雅神殿"));
  auto* goal = rowOf("WeekGoalsView", "goals", "title", "钻石BOSS（一）");
  ASSERT_TRUE(goal);
  EXPECT_FALSE(goal->child("btnGet").enabled);
  expectNoErrors(*this);
}
/// If the table lacks the attributes of spirit pets, none of these is for sale: it would give the player nothing.
TEST_F(OtherTables, offerNoSpiritPetsAmongTheHolyBeasts) {
  cut("PetSkinLevelData", {"attr_id"});
  login(Warrior, 300);
  the<ViewManager>().open("SpritePetBaseView");
  the<ViewManager>().open("PetShengShouView");
  EXPECT_EQ(text("PetShengShouView", "petSkinList.0.name"), "青龙");
  expectNoErrors(*this);
}
/// Only the ways to the lands of bosses need the tables of bosses. A way whose price can't be read isn't free.
TEST_F(OtherTables, closeOnlyTheWaysWhosePriceIsUnknown) {
  bringTable("PersonalBossData.tsv", "mapId\n");
  ASSERT_TRUE(changeTable("BossMapData.tsv", "\n107\t\t\t\t60", "\n107\t\t\t\tx"));
  login(Warrior, 300);
  constexpr i64 toField = 1009, field = 113, toBoss = 1018;
  for (i64 way : {toField, toBoss}) {
    send<c2s::teleport_event>(way);
    step(0.5);
    EXPECT_EQ(the<MainPlayData>().mapId, field) << way;
  }
}
/// Windows that show combat power open even if nobody knows how much the attributes count.
TEST_F(OtherTables, withoutWeightsShowNoCombatPower) {
  ASSERT_TRUE(changeTable("AttributeData0.tsv", "\n1\t", "\n1\tx"));
  login(Warrior, 300);
  the<ViewManager>().open("SpritePetBaseView");
  EXPECT_EQ(text("SpritePetView", "mode_name"), "小火狐");
  EXPECT_EQ(std::exchange(errors(), {}).size(), 2u);  // the wrong cell, and what follows from it
}
/// If the mall is closed by a mistake in its table, the badges of other features still call.
TEST_F(OtherTables, darkenOnlyTheirOwnBadges) {
  bringTable("MallData.tsv", "id\n");
  login(Warrior, 300);
  constexpr i64 realms = 100161000, blackMarket = 100122000;
  for (i64 badge : {realms, blackMarket}) EXPECT_TRUE(the<RedDotManager>().hasCheck(badge)) << badge;
}
/// The activity hall needs neither festivals nor sounds, nor what only the local server hands out.
TEST_F(OtherTables, ofOtherThingsLeaveTheActivityHallOpen) {
  bringTable("FestivalPageData.tsv", "type\n");
  constexpr std::string_view unreadable = "{";
  for (auto* name : {"PageSupply", "SoundMix", "audio"}) bringTable(::text("%s.table", name), unreadable);
  login(Warrior, 300);
  the<ViewManager>().open("OpenServerActView");
  EXPECT_GT(widget("OpenServerActView", "fengye").children.size(), 5u);
  for (auto& error : std::exchange(errors(), {}))
    EXPECT_TRUE(error.starts_with("sounds: ") || error.starts_with("pages of events: ")) << error;
}
/// What is paid for a page of the activity hall that has closed meanwhile becomes diamonds, whatever is wrong with festivals.
TEST_F(OtherTables, ofFestivalsCostNobodyAPayment) {
  bringTable("FestivalPageData.tsv", "type\n");
  getServer().calendar.openDay = 1;
  login(Warrior, 300);
  constexpr i64 packOfLaterDays = 1301, worth = 60;
  const i64 before = myself().owned(Diamond);
  recharge(session(), packOfLaterDays);
  step(0.1);
  EXPECT_EQ(myself().owned(Diamond), before + worth);
}
/// What has been taken is remembered by tier, whatever tiers the table has.
TEST_F(OtherTables, withoutATierGiveTheOthersOnlyOnce) {
  ASSERT_TRUE(changeTable("SuperPrivilegeData.tsv", "\n1\t", "\n#"));
  login(Warrior, 300);
  constexpr i64 tier = 2, pill = 60036801, pillsOfTheTier = 10;
  const i64 before = myself().owned(pill);
  for (int press = 0; press < 3; ++press) {
    send<c2s::take_cbtq_prize>(tier);
    step(0.3);
  }
  EXPECT_EQ(myself().owned(pill), before + pillsOfTheTier);
  the<ViewManager>().open("BlastTequanView");
  EXPECT_EQ(text("BlastTequanView", "menuList.0.lab_name"), "特权II") << "the page shows only tiers of the table";
}
/// How tough visiting monsters are depends on the player's suits and skills. An error there must not keep the player from the map, or from
/// the game.
TEST_F(OtherTables, ofSuitsAndSkillsDoNotCloseMapsWithVisitors) {
  bringTable("SuitTypeData.tsv", "id\n");
  bringTable("MagicAdvance.tsv", "id\n");
  login(Taoist, 90);
  getServer().calendar.set(20261228'220000);  // in the evening, monsters of a festival visit the town
  getServer().sendCalendar();
  constexpr i64 town = 103;
  World(session()).enterMap(town);
  step(1);
  EXPECT_EQ(the<MainPlayData>().mapId, town);
}
/// An empty word is in every text, and a word that masks itself would be found for ever.
TEST_F(OtherTables, withOddWordsToMaskDontStopTheClient) {
  bringTable("MaskedWords.tsv", "id:i\tword:s\n1\t\"\"\n2\t*\n3\t客服\n");
  EXPECT_EQ(checkWords("我是*客服"), "我是***");
}
TEST_F(OtherTables, withARankThatNoMonsterHasLetPlayersHunt) {
  for (const i64 rank : {-1, 999999999}) {
    const auto withoutRanks = [rank](const Parts& header, size_t column, std::string_view cell) {
      return header[column] == "type:i" ? std::to_string(rank) : std::string(cell);
    };
    bringTable("MonsterTypeData.tsv", rewriteCells(the<Files>().read("config/MonsterTypeData.tsv").value(), withoutRanks));
    restart();
    login(Warrior, 300);
    constexpr i64 monster = 1010001, field = 105;
    World(session()).enterMap(field);
    const i64 coins = myself().owned(GoldCoin);
    for (int n = 0; n < 20; ++n) World(session()).sweep({{{.monster = monster}}});
    step(0.1);
    EXPECT_GT(myself().owned(GoldCoin), coins) << rank;
  }
}
/// If the first row of a table is wrong, the others neither move up nor fail.
TEST_F(OtherTables, withAWrongFirstRowKeepTheOthers) {
  ASSERT_TRUE(changeTable("BlackMarketData.tsv", "\n1-12\t", "\n1-12\tx"));
  ASSERT_TRUE(changeTable("CumulativeLoginData.tsv", "\n1\t", "\n1\tx"));
  login(Warrior, 300);
  EXPECT_EQ(std::ssize(BlackMarket(myself()).offers), blackMarketPlaces);
  const auto hasLoginGift = [] { return LoginGiftDays(myself()).isReady(FreeGift); };
  EXPECT_FALSE(hasLoginGift());
  playOn(*this, 20261229'120000);
  EXPECT_TRUE(hasLoginGift());
}
/// A wrong line takes only what it describes: a chapter of the legend membership, the road of lords from that chapter on, a layer of one
/// skill's look, and the prizes of the first place in an arena.
TEST_F(OtherTables, withAWrongLineKeepTheLinesBeside) {
  ASSERT_TRUE(changeTable("LegendTaskData.tsv", "\n1\t1\t", "\n1\tx\t"));
  ASSERT_TRUE(changeTable("LordRoadData.tsv", "\n3\t", "\n3x\t"));
  ASSERT_TRUE(changeTable("SpellLook.tsv", "\n1\tat\t", "\n1\tnowhere\t"));
  ASSERT_TRUE(changeTable("WZZFRankPrize.tsv", "\n1\twzzb_rank1.png\t5,", "\n1\twzzb_rank1.png\tx,"));
  login(Warrior, 300);
  the<ViewManager>().open("PrestigeView");
  EXPECT_EQ(text("PrestigeView", "chapterList.0.chapterName"), "角色成长");  // that of the second chapter
  EXPECT_EQ(getLordRoadConf().size(), 2u);
  EXPECT_NO_THROW(skillOfEffect(0));
  the<ViewManager>().open("WZZFRank");
  EXPECT_EQ(text("WZZFRank", "prizes.0.rank1"), "第2名");
}
/// Without its line, nobody knows when a system opens.
TEST_F(OtherTables, keepASystemClosedWhoseLineIsWrong) {
  ASSERT_TRUE(changeTable("SystemOpenData.tsv", "\n5\t锻造\t20", "\n5\t锻造\tx"));
  login(Warrior, 300);
  EXPECT_FALSE(TransportUtil::is_open_sys(SysId{SYS_DUANZAO}));
  EXPECT_TRUE(TransportUtil::is_open_sys(SysId{SYS_ROLE}));
}
/// The practice room is a page of the challenges' window, which opens at a lower level, but in this table on a later day.
TEST_F(OtherTables, keepAPageClosedUntilItAndItsWindowAreOpen) {
  ASSERT_TRUE(changeTable("SystemOpenData.tsv", "\n65\t挑战\t72", "\n65\t挑战\t72\t2"));
  getServer().calendar.openDay = 2;
  login(Warrior, 75);
  EXPECT_TRUE(TransportUtil::is_open_sys(SYS_CHALLENGE));
  EXPECT_EQ(TransportUtil::is_open_sys(SYS_PRACTICE_ROOM).why, "练功房90级开启");
}

/// The tables of offers can show figures and items for each job or sex.
TEST_F(OtherTables, ofOffersHaveFiguresForEverybody) {
  bringTable("VipActive.table", R"({
    VIEW_DATA = {
      {page = 1, vipLevel = 1, leftProp = {2, "gone.png"}},
      {page = 2, vipLevel = 3, leftProp = {1, 79151, 0, 10, 0.8}, middleProp = {4, 11010010}, tipFight = {11010010}, id = 2}},
    VIP_AWARD = {[2] = {{item_types = {{60011901, 60011902, 60011903}, 60014004}, item_nums = {3}}}}})");
  bringTable("LTimeTarget.table", R"({
    X_GOAL_CFG = {{req_type = 1, req_value = 500, req_value1 = 3, open_days = 9, prizes = {{itemtype = 5, num = 50}}}},
    X_GOAL_CFG2 = {},
    VIEW_DATA = {{btntxt = {"领取", "去升级"}, leftImg = {{"a.png"}, {"79152", 5, 10, 1.2, true}}, need_type = 2, rightImg = {"b.png", 10, 20},
                  nameImg = {"c.png", 0, 0}, not_enough_jump_id = 16}},
    VIEW_DATA2 = {}, TuisongJumpId = {}})");
  bringTable("XianShiTeHui.table", R"({
    X_LIMIT_TIME_GIFT = {[2] = {{index = 1, gift = {{itemtype = 5, num = 60}}}}},
    XSTH_SHOW_CONFIG = {[2] = {{effectID = {79151, 79152, 79153}, fight = 500, effectPos = {10, 20}, scale = 1.1}}}})");
  bringTable("ShaChengZhaoLing.table", R"({VIP_SHOW_CONF = {{
    recharge_index = 2001, middle_img_des_path = "a.png", left_effect_img_name = "b.png",
    left_effect_conf = {effect = 79150, offx = 0, offy = 0, scale = 1, need_sex = true},
    show_award_conf = {{text_des = "甲", effect = 79151}, {text_des = "乙", show_item = 13010010}, {text_des = "丙", item_pic_path = "c.png"}},
    vip_award_table = {award_types = {5}, award_nums = {280}}}}})");
  getServer().calendar.openDay = 2;
  login(Mage, 300);
  const auto effectsOn = [this](std::string_view view, std::string_view path) {
    return widget(view, path).findMark("figure")->getEffects();
  };

  the<ViewManager>().open("VipActive");  // the first stage has no awards
  EXPECT_EQ(text("VipActive", "title"), "VIP3专享");
  EXPECT_EQ(effectsOn("VipActive", "figure1"), List{79151});
  EXPECT_EQ(text("VipActive", "list1.0.gloabItem.count"), "3");
  openSample("guide_vipzc_view");

  the<ViewManager>().open("LTimeTargetView");
  EXPECT_EQ(effectsOn("LTimeTargetView", "leftModel"), List{79152});
  EXPECT_EQ(text("LTimeTargetView", "btnGoto"), "去升级");
  EXPECT_EQ(text("LTimeTargetView", "day"), "限时9天");
  EXPECT_TRUE(widget("LTimeTargetView", "star").visible);

  the<ViewManager>().open("XianShiTeHui");
  EXPECT_EQ(effectsOn("XianShiTeHui", "effectNode"), List{79152});

  the<ViewManager>().open("ShaChengZhaoLingView");
  EXPECT_EQ(effectsOn("ShaChengZhaoLingView", "leftEffectNode"), List{79150 + the<MainPlayData>().sex});
  expectNoErrors(*this);
}
/// Nobody is kept from the game by offers that their tables don't describe, and each fault is reported once.
TEST_F(OtherTables, ofOffersCloseOnlyThemselves) {
  for (auto* name : {"VipActive", "LTimeTarget", "XianShiTeHui", "ShaChengZhaoLing", "XunbaoTZ"})
    bringTable(::text("%s.table", name), "{}");
  login();
  step(5);
  EXPECT_TRUE(the<ViewManager>().isOpened("HudTopView"));
  auto faults = std::exchange(errors(), {});
  for (auto* part : {"VipActive.table, VIEW_DATA", "LTimeTarget.table, X_GOAL_CFG", "XianShiTeHui.table, X_LIMIT_TIME_GIFT",
                     "XunbaoTZ.table, XUNBAO_TZ_DATA"})
    EXPECT_EQ(std::ranges::count_if(faults, [&](auto& fault) { return fault.starts_with(::text("%s: ", part)); }), 1) << part;
}
