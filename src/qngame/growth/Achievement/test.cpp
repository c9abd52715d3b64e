#include "core/ui/reddot.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "othertables.h"
#include "playing.h"
#include "qngame/growth/Achievement/AchievementController.h"
#include "qngame/growth/JueXue/JueXue.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/Attributes.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/world/TransportUtil.h"
#include "seen.h"
#include "tablerules.h"
#include "veteran.h"

namespace {
struct Achieving : Playing {
  void begin(i64 floors = 0) {  // floors: how many of the heaven pass the player has beaten
    login(Warrior, 300);
    setModule(session(), MODULE_TYPE_HEAVEN_PASS, 0, floors);
    step(0.2);
  }
  void give(i64 type, i64 num = 1) {
    Belongings(session()).give(type, num);
    step(0.2);
  }
  i64 level() { return getAchievementLevel(myself()); }
  i64 power() { return the<MainPlayData>().getAttr(ROLEATTRIB_COMBAT_POWER); }
};
constexpr i64 green = 31010010, better = 31010030;     // runes for slot 1 of the first kind
constexpr i64 achievementPoint = 37;                   // as an item
constexpr i64 firstSlotOpens = 5, lastSlotOpens = 30;  // floors of the heaven pass: they open the slots of the first kind of runes
}  // namespace

TEST_F(Achieving, medalRisesOnceItsConditionsAreMet) {
  begin();
  the<ViewManager>().open("MedalView");
  const i64 before = power();
  click("MedalView", "btnUp");
  step(0.3);
  EXPECT_EQ(level(), 1);
  EXPECT_GT(power(), before);
  EXPECT_EQ(the<BagController>().getItemCount(table<UpMedalLevelData>().find(1)->item_type), 1);  // level 1 brings the first medal
  const Medal next(myself());
  ASSERT_FALSE(next.canRise());  // the second medal level also needs enhancement
  EXPECT_FALSE(the<AchievementController>().checkAchievementPreviewRed());
  dropTips(*this);
  click("MedalView", "btnUp");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"还有成就目标未完成"});
  send<c2s::up_achieve_medal_level>();  // sent without the page: the server refuses it, too
  step(0.3);
  EXPECT_EQ(level(), 1);
  the<ViewManager>().close("MedalView");
}
/// A level whose rows are missing in the tables can't be reached, instead of being free.
TEST_F(Achieving, aMissingLevelIsNotFree) {
  ASSERT_TRUE(changeTable("AchievementData.tsv", "\n1\t", "\n#"));
  while (changeTable("UpMedalLevelData.tsv", "\n1\t", "\n#")) continue;
  begin();
  send<c2s::up_achieve_medal_level>();
  send<c2s::up_achievement_level>();
  step(0.3);
  EXPECT_EQ(level(), 0);
}
TEST_F(Achieving, newMedalIsOfferedAndStrengthensOnceWorn) {
  begin();
  goToTown();
  send<c2s::up_achieve_medal_level>();
  const auto isWorn = [] { return myself().package(PACKAGE_TYPE_MEDAL).contains(1); };
  i64 before = 0;
  // other new gear may be offered before the medal
  for (int offers = 0; offers < 5 && !isWorn() && comes("ChangeTipView"); ++offers) {
    before = power();
    click("ChangeTipView", "btnOk");
    step(0.5);
  }
  ASSERT_TRUE(isWorn());
  EXPECT_GT(power(), before);
}
TEST_F(Achieving, eachMedalRaisesThePower) {
  begin();
  for (i64 medal = 1, before = power(); medal <= Medal(myself()).top; ++medal) {
    setModule(session(), MODULE_TYPE_ACHIEVEMENT_LEVEL, ACHIEVEMENT_LEVEL, medal);
    updateAttributes(session());
    step(0.1);
    EXPECT_GT(power(), std::exchange(before, power())) << medal;
  }
}
TEST_F(Achieving, pointsRaiseTheLevelAndLevelTenBringsAPrize) {
  begin();
  give(achievementPoint, table<AchievementData>().find(10)->req_value - 1);
  EXPECT_TRUE(the<AchievementController>().checkAchievementPointsRed());
  the<ViewManager>().open("AchievementPreview");
  for (int i = 0; i < 10; ++i) {
    click("AchievementPreview", "btnUp");
    step(0.3);
  }
  EXPECT_EQ(level(), 9);
  EXPECT_EQ(tipsSeen(*this).back(), "积分不足");
  give(achievementPoint, 1);
  click("AchievementPreview", "btnUp");
  step(0.3);
  const i64 medal = table<AchievementData>().find(10)->prize_type;
  const i64 before = the<BagController>().getItemCount(medal);
  click("AchievementPreview", "btnGet");
  step(0.3);
  EXPECT_EQ(the<BagController>().getItemCount(medal), before + 1);
  EXPECT_FALSE(widget("AchievementPreview", "btnGet").visible);
  EXPECT_FALSE(the<AchievementController>().checkAchievementPointsRed());
  EXPECT_EQ(AchievementPoints(myself()).prizeLevel, 20);  // the next level with a prize
}
/// Stages of achievements once gave far more points. The first login of an older account takes back only such a surplus, not what stages
/// and main tasks give today. Later, players keep all their points, wherever these are from.
TEST_F(Achieving, onlySurplusPointsOfOldAccountsAreTakenBack) {
  const auto points = [] { return AchievementPoints(myself()).points; };
  getServer().character = Character::read("person\t{job=1,level=300}\nTasks\t{last=100045}\n");  // before the task for the first turn
  begin();
  i64 ofStages = 0;
  for (auto& row : table<AchievementTaskData>().all()) {
    setModule(session(), MODULE_TYPE_ACHIEVEMENT_TASK, row.id, row.stage);  // in the end, all stages are claimed
    ofStages += row.prize_num[0];
  }
  give(achievementPoint, ofStages);
  click("HudMainTaskView", "task");
  step(0.5);
  const i64 earned = points();
  ASSERT_GT(earned, ofStages);
  constexpr i64 bought = 1'000'000;  // more than all goals and tasks together bring
  give(achievementPoint, bought);
  restart();
  login();
  EXPECT_EQ(points(), earned + bought);

  std::string account = getServer().character.write();
  const size_t note = account.find("PointsCorrection");
  account.erase(note, account.find('\n', note) + 1 - note);  // accounts of older versions have no such note
  for (int logins = 0; logins < 2; ++logins) {
    restart();
    if (!logins) getServer().character = Character::read(account);
    login();
    EXPECT_LT(points(), earned + 100'000);
    EXPECT_GE(points(), earned);
  }
}
/// For some days, each login took back the points of the main tasks that the player had done.
TEST_F(Achieving, pointsOfMainTasksThatWereTakenBackReturn) {
  constexpr i64 firstTurn = 100046, pointsOfFirstTurn = 6400;
  for (const i64 last : {firstTurn - 1, firstTurn}) {
    getServer().character = Character::read(::text("person\t{job=1,level=100,since=1,firstLevel=1}\nTasks\t{last=%s}\n", last));
    restart();
    login();
    EXPECT_EQ(AchievementPoints(myself()).points, last == firstTurn ? pointsOfFirstTurn : 0);
  }
}
/// Achievement points must be worth collecting to the end: they lead as far as the conditions of medals do, and most of them are needed for
/// the last medal.
TEST_F(Achieving, pointsLeadToTheLastMedal) {
  const i64 top = i64(table<UpMedalLevelData>().size());
  ASSERT_EQ(i64(table<AchievementData>().size()), top);
  i64 points = 0;
  for (i64 chapter = 1; chapter <= i64(chapters.size()); ++chapter)
    for (auto& achievement : table<ChapTerData>().group(chapter))
      for (auto& stage : table<AchievementTaskData>().group(achievement.id))
        if (isMeasured(stage.req_type)) points += stage.prize_num[0];
  const i64 last = table<AchievementData>().find(top)->req_value;
  EXPECT_LE(last, points);
  EXPECT_GE(last, points / 2);
}
/// The window hides achievements whose goals nothing measures. A developer who adds such an achievement would look for it in vain.
TEST_F(Achieving, onlyAchievementsOfMissingFeaturesAreHidden) {
  const std::set<i64> notBuilt{112, 203, 417};  // achievements of a bonfire, inner force and totems
  for (i64 chapter = 1; chapter <= i64(chapters.size()); ++chapter)
    for (auto& achievement : table<ChapTerData>().group(chapter))
      for (auto& stage : table<AchievementTaskData>().group(achievement.id))
        EXPECT_NE(isMeasured(stage.req_type), notBuilt.contains(achievement.id))
            << achievement.id << ": a goal of type " << stage.req_type << " needs a TargetRule or a CountedGoal";
}
TEST_F(Achieving, eachReachedStageIsClaimedOnce) {
  begin();
  constexpr i64 chapter = 5, floors = 503;  // floors: the achievement for floors of the heaven pass
  const auto first = getTargetConfig(floors, 1);
  const auto second = getTargetConfig(floors, 2);
  open(Open::AchievementTarget{chapter});
  EXPECT_EQ(text("AchievementTarget", "listTask.0.btnEnter"), "前  往");
  setModule(session(), MODULE_TYPE_HEAVEN_PASS, 0, second->req_condition);
  step(0.2);
  EXPECT_TRUE(the<AchievementController>().checkAchievementTargetRed());
  const i64 points = AchievementPoints(myself()).points;
  click("AchievementTarget", "listTask.0.btnEnter");
  step(0.2);
  EXPECT_EQ(myself().numbers(MODULE_TYPE_ACHIEVEMENT_TASK)[floors], 1);
  EXPECT_TRUE(widget("AchievementTarget", "btnGetAll").flashing);
  click("AchievementTarget", "btnGetAll");
  step(0.2);
  EXPECT_FALSE(widget("AchievementTarget", "btnGetAll").flashing);
  dropTips(*this);
  click("AchievementTarget", "btnGetAll");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"暂无奖励可领取"});
  send<c2s::take_achievement_task_prize>(chapter, List{first->sub_type});  // sent without the page: the server refuses it, too
  step(0.2);
  EXPECT_EQ(myself().numbers(MODULE_TYPE_ACHIEVEMENT_TASK)[floors], 2);
  EXPECT_EQ(AchievementPoints(myself()).points, points + first->prize_num[0] + second->prize_num[0]);
  EXPECT_EQ(myself().numbers(MODULE_TYPE_LEGEND_TASK)[floors], 0);  // the prestige prize for the same floors is claimed separately
}
/// Special achievements have no button: their whole row can be pressed.
TEST_F(Achieving, prizeOfASpecialAchievementIsTakenByItsRow) {
  begin();
  constexpr i64 chapter = 6, lostFights = 604, goal = 331;
  setModule(session(), MODULE_TYPE_ACHIEVEMENT, goal, 100);
  step(0.2);
  open(Open::AchievementTarget{chapter});
  ASSERT_TRUE(widget("AchievementTarget", "listSpTask.0").flashing);
  click("AchievementTarget", "listSpTask.0");
  step(0.2);
  EXPECT_EQ(myself().numbers(MODULE_TYPE_ACHIEVEMENT_TASK)[lostFights], 1);
  EXPECT_FALSE(widget("AchievementTarget", "listSpTask.0").flashing);
}
/// The hidden list still has the rows of the long chapter. If it drew them again, it would look for goals that the short chapter lacks.
TEST_F(Achieving, aShortChapterOpensAfterALongOneThatWasScrolled) {
  loginVeteran(*this);
  the<ViewManager>().open("AchievementTarget");
  click("AchievementTarget", "menuList.3");
  widget("AchievementTarget", "listTask").scrollTo(5000);
  click("AchievementTarget", "menuList.5");
  EXPECT_TRUE(widget("AchievementTarget", "listSpTask").visible);
}
TEST_F(Achieving, aLinkLeadsToAChapter) {
  begin();
  TransportUtil::go(SYS_CHENGJIU, 2, 4);
  EXPECT_EQ(text("AchievementTarget", "titleImg"), nth(chapters, 4).name);
}
TEST_F(Achieving, linkOfAGoalClosesTheWindowsOfAchievements) {
  begin();
  for (auto window : {"AchievementView", "AchievementPreview"}) the<ViewManager>().open(window);
  open(Open::AchievementTarget{5});
  click("AchievementTarget", "listTask.0.btnEnter");
  step(0.2);
  ASSERT_TRUE(the<ViewManager>().getFrontWindow());
  EXPECT_EQ(the<ViewManager>().getFrontWindow()->getName(), "BossPanelView");
  the<ViewManager>().getFrontWindow()->close();
  EXPECT_FALSE(the<ViewManager>().getFrontWindow());

  the<ViewManager>().open("AchievementView");
  open(Open::AchievementDesc{});
  click("AchievementDesc", "btnGoto");
  EXPECT_FALSE(the<ViewManager>().isOpened("AchievementView"));
  EXPECT_FALSE(the<ViewManager>().isOpened("AchievementDesc"));
}
TEST_F(Achieving, honourIsCountedAndRingsStayCounted) {
  begin();
  const auto have = [](i64 chapter, i64 achievement) {
    const auto entries = getAchievementState(myself(), chapter);
    return std::ranges::find(entries, achievement, &AchievementEntry::id)->have;
  };
  constexpr i64 honour = 104, stunningRing = 410;  // achievements
  constexpr i64 ringOfGradeThree = 4010030;
  give(Honor, 300);
  Belongings own(session());
  own.put({.item_type = ringOfGradeThree, .grid = 1, .package_type = PACKAGE_TYPE_RING});
  step(0.3);
  EXPECT_EQ(have(1, honour), 300);
  EXPECT_EQ(have(4, stunningRing), 3);
  own.remove(own.packages().at(PACKAGE_TYPE_RING).at(1), 1);
  step(0.3);
  EXPECT_EQ(have(4, stunningRing), 3);
}

TEST_F(Achieving, achievementsNameTheRightArt) {
  begin();
  int arts = 0;
  for (auto& row : table<AchievementTaskData>().all())
    if (row.req_type == TARGET_ART_LEVEL) {
      EXPECT_TRUE(row.task_desc.starts_with(nth(JueXueConst::JUEXUENAME, row.data))) << row.task_desc;
      ++arts;
    }
  EXPECT_GT(arts, 0);
}

TEST_F(Achieving, everyGoalCanBeReached) {
  const auto rows = [](std::string_view table) { return std::ssize(tablerules::sheet(table).getRows()); };
  const std::map<i64, i64> tops{{TARGET_ART_LEVEL, rows("GodWeaponData") / JueXueConst::JUEXUE_NUM},
                                {TARGET_MOUNT_LEVEL, rows("HorseData")},
                                {TARGET_WING_LEVEL, rows("WingsData")},
                                {TARGET_HEAVEN_PASS, rows("HeavenPassData")},
                                {TARGET_TOWER_FLOOR, rows("MonsterTowerData")},
                                {TARGET_CLASS_CHANGE, rows("TurnPostData")},
                                {TARGET_TURNS, rows("MetempsychosisData")},
                                {TARGET_MOUNT_BLOODLINES, suitSize(ITEM_SORT_WARD_HORSE)},
                                {TARGET_WING_BLOODLINES, suitSize(ITEM_SORT_WARD_WINGS)}};
  for (auto& row : table<AchievementTaskData>().all())
    if (const auto top = tops.find(row.req_type); top != tops.end()) EXPECT_LE(row.req_condition, top->second) << row.task_desc;
  constexpr i64 growth = 2;  // the chapter about the player's and the hero's growth
  for (auto& entry : getAchievementState(myself(), growth))
    EXPECT_NE(entry.goal->req_type, TARGET_INNER_FORCE) << "nothing raises inner force";
}

/// Players never see a goal that ChapTerData doesn't list, and nothing else warns the developer who has added it.
TEST_F(Achieving, eachGoalIsListedWithAllItsStages) {
  std::map<i64, i64> stages, listed;
  for (auto& row : table<AchievementTaskData>().all()) ++stages[row.id];
  for (auto& row : table<ChapTerData>().all()) listed[row.id] = row.task_num;
  for (auto& [id, count] : stages) EXPECT_EQ(listed[id], count) << "stages of achievement " << id << ", as ChapTerData lists it";
}

TEST_F(Achieving, runeIsWornRaisedReplacedAndRecycled) {
  begin(firstSlotOpens - 1);
  give(green);
  EXPECT_EQ(RuneSet(myself(), 1).slots[0].state, RuneSlotState::Locked);
  setModule(session(), MODULE_TYPE_HEAVEN_PASS, 0, firstSlotOpens);
  step(0.2);
  EXPECT_TRUE(the<AchievementController>().checkRuneEquipRed(1));
  the<ViewManager>().open("RuneView");
  const i64 before = power();
  click("RuneView", "runeNode_1");
  step(0.3);
  ASSERT_EQ(RuneSet(myself(), 1).slots[0].worn.item_type, green);
  const i64 worn = power();
  EXPECT_GT(worn, before);

  give(runeEssence, 249);  // the second level takes 250 essence
  the<ViewManager>().open("RuneUpLevelView");
  EXPECT_NE(text("RuneUpLevelView", "cost").find("250/249"), std::string::npos);
  click("RuneUpLevelView", "btn_upLevel");
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"符文精华不足"});
  give(runeEssence, 1);
  click("RuneUpLevelView", "btn_upLevel");
  step(0.3);
  EXPECT_EQ(runeLevel(RuneSet(myself(), 1).slots[0].worn), 2);
  EXPECT_GT(power(), worn);
  EXPECT_EQ(myself().owned(runeEssence), 0);
  click("RuneUpLevelView", "gloabItem");
  EXPECT_FALSE(widget("ItemTipView", "btnRight").visible);  // this button would move the rune into the bag, from where it can't be worn
  the<ViewManager>().close("ItemTipView");
  the<ViewManager>().close("RuneUpLevelView");

  give(better);
  click("RuneView", "runeNode_1");
  step(0.3);
  EXPECT_EQ(RuneSet(myself(), 1).slots[0].worn.item_type, better);
  EXPECT_TRUE(the<AchievementController>().checkRuneRecyle());  // the first rune is no longer needed
  the<ViewManager>().open("RuneRecyleView");
  click("RuneRecyleView", "btn_huishou");
  step(0.5);
  EXPECT_EQ(myself().owned(runeEssence), 10 + 250);  // including the essence that its level had taken
  EXPECT_TRUE(myself().package(PACKAGE_TYPE_RUNE_STORAGE).empty());
}
TEST_F(Achieving, fastTapsExplainThatTheButtonCanBeHeld) {
  begin(firstSlotOpens);
  Belongings(session()).put({.item_type = green, .grid = 1, .package_type = runePackage(1)});
  give(runeEssence, 10'000);
  the<ViewManager>().open("RuneUpLevelView");
  const Widget& hint = widget("RuneUpLevelView", "chatBg");
  for (int tap = 1; tap <= 3; ++tap) {
    EXPECT_FALSE(hint.visible) << tap;
    click("RuneUpLevelView", "btn_upLevel");
    step(0.2);
  }
  EXPECT_TRUE(hint.visible);
  step(2);  // long enough that the next tap doesn't count as a fast one
  click("RuneUpLevelView", "btn_upLevel");
  EXPECT_FALSE(hint.visible);
}
TEST_F(Achieving, eachQualityOfRunesHasAsManyLevelsAsItsTableSays) {
  the<ConfigManager>().replace("FuWenUpLevelData",
                               "type:i+\tquality:i\tlevel:i\treq_data:i\tinc_base:i\n"
                               "1-4\t1\t1\t0\t0\n1-4\t1\t2\t5\t10\n1-4\t2\t1\t0\t0\n1-4\t2\t2\t7\t20\n");
  const RuneType rune{.kind = 1, .slot = 1, .quality = 2};
  const auto row = getRuneLevel(rune, 2);
  ASSERT_TRUE(row);
  EXPECT_EQ(row->req_data, 7);
  EXPECT_FALSE(getRuneLevel(rune, 3));
}
/// In older accounts, the bag may hold runes that were worn. Players can't wear them from there.
TEST_F(Achieving, runeInTheBagReturnsToTheStorage) {
  begin(firstSlotOpens);
  Belongings(session()).put({.item_type = green, .grid = 90, .package_type = PACKAGE_TYPE_NORMAL});
  restart();
  login();
  EXPECT_EQ(myself().owned(green), 0);
  EXPECT_EQ(RuneSet(myself(), 1).slots[0].state, RuneSlotState::CanWear);
}
/// Of several equal runes one is worn. The others stay in the storage, where they can be recycled.
TEST_F(Achieving, onlyOneOfEqualRunesIsWorn) {
  begin(firstSlotOpens);
  for (int finds = 0; finds < 2; ++finds) give(green, 2);
  the<ViewManager>().open("RuneView");
  click("RuneView", "runeNode_1");
  step(0.3);
  EXPECT_EQ(RuneSet(myself(), 1).slots[0].worn.item_num, 1);
  EXPECT_EQ(myself().package(PACKAGE_TYPE_RUNE_STORAGE).size(), 3u);
}
TEST_F(Achieving, runeAboveTheSettingIsNotTicked) {
  constexpr i64 red = 31010040, yellow = 31010060;
  begin(firstSlotOpens);
  // Only runes that are no better than the worn one can be recycled, so the player wears a yellow one.
  Belongings(session()).put({.item_type = yellow, .grid = 1, .package_type = runePackage(1)});
  the<setController>().setSetValue(RUNE_RECYLE, 5);  // ticks red runes and all below
  for (i64 type : {red, yellow}) give(type);
  the<ViewManager>().open("RuneRecyleView");
  EXPECT_EQ(text("RuneRecyleView", "chosen"), "已选1件");
}
/// Tokens spent on a rune that the player already has would be missing for a better one.
TEST_F(Achieving, exchangeBadgeIsLitOnlyForUsefulRunes) {
  begin();
  constexpr i64 token = 60371001;
  give(token, 40);  // enough for two of the simplest runes
  auto& badge = the<AchievementController>();
  EXPECT_FALSE(badge.checkRuneExechange());
  setModule(session(), MODULE_TYPE_HEAVEN_PASS, 0, firstSlotOpens);
  step(0.2);
  EXPECT_TRUE(badge.checkRuneExechange());
  the<ViewManager>().open("RuneDhView");
  Widget& button = widget("RuneDhView", "btnHeCheng");
  EXPECT_TRUE(button.flashing);
  button.clicked();
  step(0.3);
  EXPECT_EQ(myself().owned(token), 20);
  EXPECT_EQ(RuneSet(myself(), 1).slots[0].state, RuneSlotState::CanWear);
  EXPECT_FALSE(button.flashing);
  EXPECT_FALSE(badge.checkRuneExechange());
}
/// The six slots raise life, attack, defence, attack, defence and life, and more with each quality.
TEST_F(Achieving, betterRunesRaiseMoreOfTheirSlotsAttribute) {
  begin();
  constexpr Attr gives[] = {Attr::max_hp, Attr::atk_max, Attr::def_max, Attr::atk_max, Attr::def_max, Attr::max_hp};
  for (i64 kind = 1; kind <= runeKinds; ++kind)
    for (i64 slot = 1; slot <= runeSlots; ++slot)
      for (i64 quality = 1, before = 0; quality <= 6; ++quality) {
        const auto rune = getItemData(RuneType{kind, slot, quality}.type());
        EXPECT_GT(i64(sumOfAttributes(rune->attribute_id)[gives[slot - 1]]), before) << rune->name;
        before = i64(sumOfAttributes(rune->attribute_id)[gives[slot - 1]]);
      }
}
TEST_F(Achieving, sixRunesOfAKindGiveABonus) {
  begin(lastSlotOpens);
  const auto countSuits = [] { return getWholeSuits(myself(), OfPlayer).size(); };
  const size_t others = countSuits();
  constexpr i64 kind = 1;
  for (i64 slot = 1; slot <= runeSlots; ++slot) {
    const RuneType rune{.kind = kind, .slot = slot, .quality = 2};
    Belongings(session()).put({.item_type = rune.type(), .grid = slot, .package_type = runePackage(kind)});
    step(0.2);
    const bool isComplete = slot == runeSlots;
    EXPECT_EQ(countSuits(), isComplete ? others + 1 : others) << slot;
  }
  the<ViewManager>().open("RuneView");
  EXPECT_NE(text("RuneView", "suitAttributes.0.attrname"), "");
}
TEST_F(Achieving, proposalIsTheLastOfTheBestQuality) {
  begin(firstSlotOpens);
  struct Stored {
    i64 quality, level;
  };
  i64 cell = 0;
  for (auto [quality, level] : {Stored{2, 1}, {3, 1}, {3, 5}, {3, 2}}) {
    Item rune{.item_type = RuneType{1, 1, quality}.type(), .grid = ++cell, .package_type = PACKAGE_TYPE_RUNE_STORAGE};
    rune.exdata.set(ITEM_FIELD_DATA_FUWEN_LEVEL, level);
    Belongings(session()).put(rune);
  }
  step(0.2);
  const auto& stored = myself().package(PACKAGE_TYPE_RUNE_STORAGE);
  // the level doesn't count: the fourth rune is the last of the best quality, although the third has a higher level
  EXPECT_EQ(RuneSet(myself(), 1).slots[0].proposal, stored.at(4).item_id);
}
