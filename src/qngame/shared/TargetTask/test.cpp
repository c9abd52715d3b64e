#include "give.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "platform/os/files.h"
#include "playing.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/growth/Achievement/Achievements.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/TargetTask/TargetTaskController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/bagMessages.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/LegendVip/LegendVip.h"
#include "qngame/trade/Mall/Mall.h"
#include "qngame/trade/Tlby/messages.h"
#include "qngame/world/Skill/skillMessages.h"

namespace {
struct Targets : Playing {
  static i64 progress(i64 type, const List& params = {}) { return the<TargetTaskController>().getTargetTaskPro(type, params); }
  void set(ModuleType type, i64 key, i64 value) {
    server(s2c::module_info{.type = type, .whole = false, .keys = {key}, .values = {value}});
  }
};
}  // namespace

TEST_F(Targets, countEnhancements) {
  server(s2c::addition_info{{5, 5, 5, 5, 5, 5, 5, 5, 5, 3}, 0});
  EXPECT_EQ(progress(TARGET_ENHANCEMENTS), 48);
  EXPECT_EQ(progress(TARGET_LOWEST_ENHANCEMENT), 3);
  // The second parameter is the level that the goal asks for. The first one has no meaning here.
  EXPECT_EQ(progress(TARGET_LOWEST_ENHANCEMENT, {0, 4}), 3);
  EXPECT_EQ(progress(TARGET_LOWEST_ENHANCEMENT, {0, 2}), 2) << "the count should never exceed what the goal asks for";
  EXPECT_EQ(progress(TARGET_LOWEST_INFUSION, {0, 4}), 0) << "the server hasn't sent anything about infusions yet";
}
TEST_F(Targets, askForPiecesOfAGrade) {
  constexpr i64 fifthWeapon = 1011050, fifthRing = 4030050;  // of the fifth grade
  give(*this, {.item_type = fifthWeapon, .grid = 1, .package_type = PACKAGE_TYPE_RXSZ});
  EXPECT_EQ(progress(TARGET_DIVINE_WEAPON), 5);
  EXPECT_EQ(progress(TARGET_DIVINE_ARMOUR), 0);
  EXPECT_EQ(progress(TARGET_DIVINE_PAIR, {5}), 1);
  EXPECT_EQ(progress(TARGET_DIVINE_PAIR, {6}), 0);

  constexpr i64 slot = 3, emptySlot = 2;
  give(*this, {.item_type = fifthRing, .grid = slot, .package_type = PACKAGE_TYPE_RING});
  EXPECT_EQ(progress(TARGET_RING_IN_SLOT, {slot, 5}), 1);
  EXPECT_EQ(progress(TARGET_RING_IN_SLOT, {slot, 6}), 0);
  EXPECT_EQ(progress(TARGET_RING_IN_SLOT, {emptySlot, 0}), 0);
}
TEST_F(Targets, readNumbersThatTheServerKeeps) {
  set(MODULE_TYPE_LOGIN_DAYS, LOGIN_DAYS_TOTAL, 1);
  EXPECT_EQ(progress(TARGET_SECOND_DAY_OR_VIP), 0);
  set(MODULE_TYPE_LOGIN_DAYS, LOGIN_DAYS_TOTAL, 2);
  EXPECT_EQ(progress(TARGET_SECOND_DAY_OR_VIP), 1);

  for (auto [level, grade] : {std::pair<i64, i64>{0, 0}, {1, 1}, {5, 1}, {6, 2}}) {
    set(MODULE_TYPE_ACHIEVEMENT_LEVEL, ACHIEVEMENT_LEVEL, level);
    EXPECT_EQ(progress(TARGET_MEDAL_GRADE), grade) << level;
  }

  EXPECT_EQ(progress(TARGET_TASK_DONE), 0);
  set(MODULE_TYPE_ACHIEVEMENT, TARGET_TASK_DONE, 5);
  EXPECT_EQ(progress(TARGET_TASK_DONE), 5);
}
TEST_F(Targets, readDataOfFeatures) {
  EXPECT_EQ(progress(TARGET_MOUNT_GRADE), 0);  // no mount yet
  server(s2c::horse_info{.level = 11});
  server(s2c::wings_info{.level = 10});
  for (auto [type, value] : {std::pair{TARGET_MOUNT_LEVEL, 11}, {TARGET_MOUNT_GRADE, 2}, {TARGET_WING_LEVEL, 10}, {TARGET_WING_GRADE, 1}})
    EXPECT_EQ(progress(type), value) << type;

  constexpr i64 sweep = 10001, thrust = 10002, godSkill = 60001, ofMages = 20001;
  server(s2c::skill_info{OfPlayer, {sweep, thrust, godSkill, ofMages}, {3, 2, 1, 9}, {}, {}});
  // a warrior's skill levels include neither god skills nor the mages' skill
  for (auto [type, value] : {std::pair{TARGET_SKILL_LEVELS, 3 + 2}, {TARGET_GOD_SKILLS, 1}}) EXPECT_EQ(progress(type), value) << type;

  EXPECT_EQ(progress(TARGET_GUILD_MEMBER), 0);
  server(s2c::guild_info{.guild_id = 7});
  EXPECT_EQ(progress(TARGET_GUILD_MEMBER), 1);
}
/// A deposit mustn't count as money spent. Otherwise a player could win all prizes for spending by leaving one and taking it back again and
/// again.
TEST_F(Targets, ignoreMoneyPutAside) {
  login(Warrior, 300);
  Belongings own(session());
  const i64 spentBefore = getTargetTaskPro(myself(), GoldSpent);
  const i64 owned = own.money(YuanBao);
  EXPECT_FALSE(own.putAside(YuanBao, owned + 1));
  EXPECT_TRUE(own.putAside(YuanBao, 300));
  EXPECT_EQ(own.money(YuanBao), owned - 300);
  EXPECT_TRUE(own.spend(YuanBao, 100));
  step(0.3);
  EXPECT_EQ(getTargetTaskPro(myself(), GoldSpent) - spentBefore, 100);
}
TEST_F(Targets, countOnlyWholeMinutesOnline) {
  login(Warrior, 300);
  constexpr i64 almostAnHour = Time::hour - 1;
  server(s2c::online_today{.seconds = almostAnHour, .told = i64(myself().now())});
  EXPECT_EQ(progress(TARGET_MINUTES_ONLINE), 59);
}
TEST_F(Targets, todaysMinutesGoOnAfterABreak) {
  login(Warrior, 300);
  constexpr i64 tenMinutes = 10 * Time::minute;
  session().character.part<s2c::online_today>().seconds = tenMinutes;
  step(Time::minute);
  EXPECT_EQ(getTargetTaskPro(ServerPlayer(session()), TARGET_MINUTES_ONLINE), 11);
  restart();
  login(Warrior, 300);
  EXPECT_EQ(progress(TARGET_MINUTES_ONLINE), 11);
}
TEST_F(Targets, serverAndClientMeasureAlike) {
  login(Warrior, 300);
  const ServerPlayer player(session());
  const List params{1, 1};  // each type gives them a meaning of its own, such as a slot and a level
  for (auto& [type, rule] : TargetRule::all()) EXPECT_EQ(getTargetTaskPro(player, type, params), progress(type, params)) << type;
  EXPECT_GT(progress(TARGET_POWER), 0);
}
/// A TargetRule measures progress. The server must count only goals without a rule, since its count would have no effect on the others.
TEST_F(Targets, onlyGoalsWithoutARuleAreCounted) {
  constexpr i64 withRule = TARGET_EXCHANGES, withoutRule = 102;
  login(Warrior, 300);
  EXPECT_THROW(countGoal(session(), withRule), Error);
  countGoal(session(), withoutRule, 3);
  step(0.1);
  EXPECT_EQ(getTargetTaskPro(myself(), withoutRule), 3);
}
/// A goal whose type nobody measures would stay at 0 for ever.
TEST_F(Targets, inTablesAreMeasured) {
  constexpr std::string_view tableWithUnbuiltGoals = "AchievementTaskData";
  int found = 0;
  for (auto& [name, path] : the<Files>().byName("config", ".tsv")) {
    const bool isInSubfolder = path.find('/') != path.rfind('/');  // sheet() finds only tables that lie directly in config
    if (isInSubfolder || name == tableWithUnbuiltGoals) continue;
    const auto& columns = the<ConfigManager>().sheet(name).getColumns();
    if (std::ranges::none_of(columns, [](auto& c) { return c.name == "req_type" && c.type == 'i'; })) continue;
    for (const auto row : getConfig(name)) {
      const i64 type = row["req_type"];
      EXPECT_TRUE(!type || isMeasured(type)) << name << ".req_type " << type << ": no TargetRule or CountedGoal measures it";
      ++found;
    }
  }
  EXPECT_GT(found, 100);
}
/// isMeasured() must be right about a goal that asks players to use jades. If it were true although no used jade counts, players would get
/// a goal that they can't reach.
TEST_F(Targets, areMeasuredOnlyIfSomethingRaisesThem) {
  constexpr i64 jade = 60018001, noParameter = 0;
  login(Warrior, 300);
  Belongings(session()).give(jade, 2);
  step(0.1);
  send<c2s::use_item>(the<BagController>().getItemDataByTypeId(jade).front().item_id, i64(2), noParameter);
  step(0.3);
  ASSERT_EQ(the<BagController>().getItemCount(jade), 0);
  const bool haveCounted = progress(TARGET_EXPERIENCE_JADES) > 0;
  EXPECT_EQ(isMeasured(TARGET_EXPERIENCE_JADES), haveCounted);
}
TEST_F(Targets, countOpenedBoughtMadeAndFoundThings) {
  constexpr i64 box = 60012005, boxWithHarness = 60320003, stone = 60032003, ring = 4010010;
  login(Warrior, 300);
  Belongings own(session());
  own.give(box, 3);
  own.give(stone, 1000);
  own.give(Diamond, 1000);
  own.give(boxWithHarness);
  step(0.1);
  const auto held = [](i64 type) { return the<BagController>().getItemDataByTypeId(type).front().item_id; };
  constexpr i64 noParameter = 0, firstPage = 1, firstThing = 1;
  constexpr bool forHero = false;
  send<c2s::use_item>(held(box), i64(3), noParameter);
  send<c2s::use_item>(held(boxWithHarness), i64(1), noParameter);
  send<c2s::mall_buy>(firstPage, firstThing, i64(2));  // two pieces, which is one purchase
  send<c2s::item_formula>(ring, List{held(stone)}, i64(2), forHero);
  send<c2s::xlmb_draw>(i64(1));
  step(0.3);
  for (auto [type, times] : {std::pair{TARGET_BOXES_OPENED, 4}, {TARGET_PURCHASES, 1}, {TARGET_EXCHANGES, 2}, {TARGET_TREASURE_HUNTS, 1}})
    EXPECT_EQ(progress(type), times) << type;
}
/// If the goal's link led to the page beside the right one, players could work there for hours, and nothing would count.
TEST_F(Targets, leadToTheirWindows) {
  const std::map<i64, std::string> places{{TARGET_INFUSIONS, "SpiritInjectionView"}, {TARGET_ENHANCEMENTS, "EnhancedView"},
                                          {TARGET_BOXES_OPENED, "BagBaseView"},      {TARGET_MAPS_DUG, "TreasurePanel"},
                                          {TARGET_TREASURE_HUNTS, "ActSubTypeRXQB"}, {BountiesDone, "BossRewardView"}};
  login(Warrior, 1000);
  std::set<i64> seen;
  const auto follow = [&](i64 type, i64 link, std::string_view goal) {
    const auto place = places.find(type);
    if (place == places.end()) return;
    the<ViewManager>().closeAllTopUI();
    TransportUtil::jump(link);
    step(0.3);
    EXPECT_TRUE(the<ViewManager>().isOpened(place->second)) << goal;
    seen.insert(type);
  };
  for (auto& goal : table<AchievementTaskData>().all())
    if (goal.stage == 1) follow(goal.req_type, goal.jump_id, goal.task_desc);
  for (auto& goal : table<LegendTaskData>().all())
    if (goal.stage == 1) follow(goal.req_type, goal.jump_id, goal.task_des);
  EXPECT_EQ(seen.size(), places.size());
}
/// Some links lead to NPCs in the town. If the NPC would turn the player away, they stay in their field and hunt on.
TEST_F(Targets, nobodyIsLedToAClosedDoor) {
  constexpr i64 materials = 1, experience = 13, training = 50;
  login(Warrior, 72);
  const i64 field = the<MainPlayData>().mapId;
  for (const i64 link : {materials, experience, training}) EXPECT_FALSE(TransportUtil::jump(link)) << link;
  step(0.5);
  EXPECT_EQ(the<MainPlayData>().mapId, field);
  ASSERT_TRUE(raiseLevels(session(), OfPlayer, 8));  // the first floor for experience opens at level 80
  step(0.5);
  EXPECT_TRUE(TransportUtil::jump(experience));
}
TEST_F(Targets, textsShowThePlayersProgress) {
  struct Case {
    TargetTexts goal;
    std::string have;
  };
  for (auto& [goal, have] : {Case{{.req_type = TARGET_LEVEL, .req_value = 20000, .haveValue = 10005}, "1转5级/2转"},
                             {{.req_type = TARGET_MOUNT_GRADE, .req_value = 3, .haveValue = 1}, "1阶/3阶"},
                             {{.req_type = TARGET_POWER, .req_value = 200000, .haveValue = 120000}, "12万/20万"},
                             {{.req_type = TARGET_GUILD_MEMBER, .req_value = 5}, "0/5"}})
    EXPECT_EQ(the<TargetTaskController>().getTheHaveValueDes(goal), have);
  EXPECT_EQ(the<TargetTaskController>().getTheReqValueDes({.req_type = 102, .req_value = 3, .req_value2 = 100}), "击杀3数量100等级的BOSS");
}
