#include "base/log.h"
#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/modules.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "othertables.h"
#include "playing.h"
#include "qngame/dungeons/BossWanted/BossWantedController.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/Privileges/FreeVip.h"
#include "seen.h"

namespace {
struct Wanted : Playing {
  void kill(i64 monster) {
    for (auto* follows : OnKill::inOrder()) follows->tell(session(), monster);
    step(0.2);
  }
};
}  // namespace

TEST_F(Wanted, aGroupOfFirstKillsIsRewardedOnce) {
  login(Warrior, 300);
  const auto claim = [] { return WantedList(myself()).groups.front(); };
  const auto group = bossesOf(1);
  EXPECT_FALSE(ask(Ask::getBossProgress{group.front().looks.front()}));
  for (auto& boss : group.subspan(1)) kill(boss.monster);
  EXPECT_EQ(claim(), Claim::Locked);
  kill(group.front().monster);
  EXPECT_TRUE(ask(Ask::getBossProgress{group.front().looks.front()}));
  the<ViewManager>().open("BossWantedView");
  EXPECT_EQ(text("BossWantedView", "btnJump"), "领取奖励");
  click("BossWantedView", "btnJump");
  step(0.3);
  EXPECT_EQ(claim(), Claim::Taken);
  dropTips(*this);
  send<c2s::take_monster_wanted_prize>(i64(1));
  step(0.3);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"没有可领取的奖励"});
}
/// Kills are kept by the boss's number in the list. A new boss must not shift these numbers.
TEST_F(Wanted, aNewBossKeepsFormerKillsInPlace) {
  login(Warrior, 300);
  const WantedBoss killed = bossesOf(1).back();
  kill(killed.monster);

  // The table says that a first kill of the new boss counts, but BossWanted.table doesn't list its look yet. In the order of levels, the
  // new boss would stand before others.
  constexpr i64 newBoss = 1040299;
  const std::string monsters = the<Files>().read("config/MonsterTypeData.tsv").value();
  const std::string row = ::text("%s\t2\t赤焰妖将\t9999\t\t%s\t\t17232\t1\t12\t\t\t2\t101\t\t\t\t\t3\n", newBoss, bossesOf(1)[1].level - 1);
  the<ConfigManager>().replace("MonsterTypeData", monsters + row);
  EXPECT_EQ(getMonster(newBoss)->first_kill, 1);

  EXPECT_TRUE(ask(Ask::getBossProgress{getMonster(newBoss)->look}))
      << "a boss that isn't on the list counts as killed; otherwise the main screen would point to it for ever";
  for (auto& boss : bossesOf(1)) EXPECT_EQ(isWantedKilled(myself(), boss.id), boss.looks == killed.looks) << boss.id;
}
TEST_F(Wanted, groupsNeedNotBeOfOneSize) {
  ASSERT_TRUE(changeTable("BossWanted.table", "3045, 3035}", "3045}"));
  login(Warrior, 300);
  const i64 last = getWantedBosses().back().group;
  const auto group = bossesOf(last);
  ASSERT_EQ(group.size(), 3u);
  kill(group.front().monster);
  EXPECT_EQ(nth(WantedList(myself()).groups, last), Claim::Locked);
  for (auto& boss : group.subspan(1)) kill(boss.monster);
  EXPECT_EQ(nth(WantedList(myself()).groups, last), Claim::Ready);
}
TEST_F(Wanted, aLookWithoutMonsterIsLeftOut) {
  ASSERT_TRUE(changeTable("BossWanted.table", "{3101, 3103", "{9999, 3103"));
  login(Warrior, 300);
  for (auto& boss : bossesOf(1)) kill(boss.monster);
  the<ViewManager>().open("BossWantedView");
  EXPECT_EQ(widget("BossWantedView", "bossList").children.size(), 3u);
  EXPECT_EQ(text("BossWantedView", "btnJump"), "领取奖励");
}
/// Owners' tables may keep names, looks and awards apart, and number the bosses by themselves. Accounts know the bosses by these numbers.
TEST_F(Wanted, groupsCanBeListedByTheNumbersOfTheirBosses) {
  bringTable("BossWanted.table", R"({
    BOOS_GROUP = {{33, 2}, {7}}, BOOS_GROUP_NAME = {"初战", "再战"}, LOOK_TO_ID = {[3101] = 33, [3205] = 33, [3103] = 2, [3204] = 7},
    ID_TO_MONSTER = {[33] = 1050200}, BOSS_AWARD = {[1] = {award_item = {60036801}, award_num = {10}}}})");
  const auto faults = std::make_shared<std::vector<std::string>>();  // the table has none
  the<Log>().also = [faults](Log::Level level, std::string_view line) {
    if (level == Log::Error) faults->emplace_back(line);
  };
  login(Warrior, 300);
  constexpr i64 ofSecondLook = 1080200;
  kill(ofSecondLook);
  EXPECT_TRUE(isWantedKilled(myself(), 33));
  kill(bossesOf(1)[1].monster);
  the<ViewManager>().open("BossWantedView");
  EXPECT_EQ(text("BossWantedView", "menuList.0.name"), "初战");
  EXPECT_EQ(text("BossWantedView", "bossList.0.name"), "尸魔统领(26级)") << "the table names this monster";
  EXPECT_EQ(text("BossWantedView", "awardList.0.gloabItem.count"), "10");
  EXPECT_EQ(text("BossWantedView", "btnJump"), "领取奖励");
  click("BossWantedView", "menuList.1");  // has no award
  EXPECT_EQ(text("BossWantedView", "btnJump"), "前往击杀");
  EXPECT_EQ(*faults, std::vector<std::string>());
}
/// Without tiers of the super-drop privilege, players still have their big drops.
TEST_F(Wanted, bigDropsNeedNoTiersOfSuperDrops) {
  bringTable("SuperPrivilegeData.tsv", "tier:i\tdesc:s\tprize_types:l\tprize_nums:l\tbig_bang_times:i\n");
  login(Warrior, 300);
  EXPECT_EQ(text("HudBlastView", "btnBlast"), "大爆 1");
  the<ViewManager>().open("BlastTequanView");
  EXPECT_FALSE(widget("BlastTequanView", "btnGet").visible);
  const i64 boss = bossesOf(1).front().monster;
  kill(boss);
  for (int fallen = 0; fallen < 2; ++fallen)  // the first boss uses up the big drop, so the second one could only use a super drop
    for (auto* kind : MoreLoot::inOrder()) kind->takeIfDue(session(), boss);
  step(0.3);
  EXPECT_FALSE(widget("HudBlastView", "btnBlast").visible);
}
TEST_F(Wanted, theListLeadsToPagesThatNameTheBoss) {
  getServer().calendar.openDay = 20;
  login(Warrior, 300);
  for (auto& boss : getWantedBosses()) {
    the<ViewManager>().open("fuliBlastView");
    click("fuliBlastView", "bosslist.0");
    const std::string name(getMonster(boss.monster)->name);
    const auto lines = linesOf(isOpen("kuafuBaseView") ? "kuafuBaseView" : "BossPanelView");
    EXPECT_TRUE(std::ranges::any_of(lines, [&](auto& line) { return line.find(name) != line.npos; })) << name;
    the<ViewManager>().closeOtherView();
    kill(boss.monster);
  }
}
/// Whichever drop a fallen boss uses up, it must leave twice as much.
TEST_F(Wanted, eachDropDoublesTheLoot) {
  login(Warrior, 300);
  const i64 boss = bossesOf(1).front().monster;
  const auto fell = [&] {
    World world(session());
    world.fight(getMapIdByBossId(boss), std::array{Foes{boss}});
    world.beatFoes(deadly);
    return session().character.temporary<WorldState>().drops.size();
  };
  struct Drops {
    ModuleType module;
    i64 left;  // the key of the number that says how many the player has left
  };
  constexpr Drops all[] = {{MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT},  // only counts for the first kill
                           {MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_FREE},
                           {MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_BOUGHT}};
  for (auto [module, left] : all) setModule(session(), module, left, 1);
  std::vector<size_t> loot;
  for (auto [module, left] : all) {
    loot.push_back(fell());
    EXPECT_EQ(moduleValue(session(), module, left), 0);
  }
  const size_t usual = fell();
  EXPECT_GT(usual, 0);
  for (const size_t twice : loot) EXPECT_GT(twice, usual + usual / 4) << "the drop is used up, but brings nothing";
}
/// A fallen boss uses up only one drop: one for first kills if possible, otherwise a big drop, otherwise a super drop.
TEST_F(Wanted, aFallenBossUsesUpOneDrop) {
  login(Warrior, 300);
  const i64 boss = bossesOf(1).front().monster;
  /// Takes the drop that the monster would add to its loot if it fell now. Returns whether the player had one left for it.
  const auto takesDrop = [&](i64 monster) {
    int used = 0;
    for (auto* kind : MoreLoot::inOrder()) used += kind->takeIfDue(session(), monster);
    return used > 0;
  };
  const auto firstKillDrops = [&] { return moduleValue(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT); };
  const auto bigDrops = [&] { return moduleValue(session(), MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_FREE); };
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT, 2);
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_FREE, 1);
  EXPECT_TRUE(takesDrop(boss));  // one for first kills
  constexpr i64 ordinary = 1050001, bossOfAField = 1560200;
  for (const i64 monster : {ordinary, bossOfAField}) EXPECT_FALSE(takesDrop(monster)) << monster;
  kill(boss);                    // from now on, the other drop for first kills doesn't count for this boss
  EXPECT_TRUE(takesDrop(boss));  // the big drop
  EXPECT_EQ(firstKillDrops(), 1);
  EXPECT_EQ(bigDrops(), 0);
  EXPECT_FALSE(takesDrop(boss));
  the<ViewManager>().open("BlastTequanView");
  click("BlastTequanView", "btnGet");  // gives one super drop
  step(0.3);
  EXPECT_TRUE(takesDrop(boss));
  EXPECT_FALSE(takesDrop(boss));
}
/// A light in the middle of the screen celebrates new big drops. It would cover the text of an open page.
TEST_F(Wanted, newBigDropsShineOnlyWhileNoWindowIsOpen) {
  login(Warrior, 300);
  closePopups();
  const auto shines = [this](i64 drops) {
    setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_FREE, drops);
    step(0.3);
    return isOpen("EffectLayer") && !effects("EffectLayer", "place").empty();
  };
  EXPECT_TRUE(shines(5));
  step(3);
  the<ViewManager>().open("BossWantedView");
  EXPECT_FALSE(shines(6));
}
TEST_F(Wanted, anOpenPageShowsTheFirstKillsThatAMembershipBrings) {
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, 2);
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT, 2);
  constexpr i64 priceOfThirdLevel = 18888;
  Belongings(session()).give(Diamond, priceOfThirdLevel);
  step(0.3);
  the<ViewManager>().open("fuliBlastView");
  EXPECT_EQ(text("fuliBlastView", "lab_count"), "2");
  send<c2s::free_vip_up>();
  step(0.5);
  EXPECT_EQ(text("fuliBlastView", "lab_count"), "12") << "the third level brings ten first kills";
}
TEST_F(Wanted, aMembershipGivesTheSuperDropsThatItNames) {
  login(Warrior, 300);
  goToTown();
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, 0);
  i64 promised = 0;
  for (auto& level : table<FreeVipData>().all()) {
    constexpr std::string_view words = "超爽大爆+";
    if (const size_t at = level.desc.find(words); level.big_bang_times)
      promised += std::stoll(std::string(level.desc.substr(at + words.size())));
    Belongings(session()).give(YuanBao, level.req_gold);
    Belongings(session()).give(Diamond, level.req_diamond);
    send<c2s::free_vip_up>();
    step(0.3);
    EXPECT_EQ(SuperDrops(myself()).left, promised) << level.level;
  }
  EXPECT_GT(promised, 0);
}
TEST_F(Wanted, eachNumberHoldsThirtyFlagsFromTheSecondBitOn) {
  const auto isKilledAfterSending = [this](i64 key, i64 flags, i64 boss) {
    server(s2c::module_info{MODULE_TYPE_MONSTER_WANTED, true, {key}, {flags}});
    return isWantedKilled(myself(), boss);
  };
  constexpr i64 firstFlag = 1 << 1;
  constexpr i64 lastFlag = 1 << 30;
  EXPECT_TRUE(isKilledAfterSending(1, firstFlag, 1));
  EXPECT_FALSE(isKilledAfterSending(1, firstFlag, 2));
  EXPECT_TRUE(isKilledAfterSending(1, lastFlag, 30));
  EXPECT_TRUE(isKilledAfterSending(2, firstFlag, 31));
}
TEST_F(Wanted, tiersOfThePrivilegeOpenOneAfterTheOther) {
  login(Warrior, 300);
  ASSERT_TRUE(the<BossWantedController>().checkBlastTqRed());
  for (size_t tier = 0; tier < table<SuperPrivilegeData>().size(); ++tier) {
    the<ViewManager>().open("BlastTequanView");
    click("BlastTequanView", "btnGet");
    step(0.3);
  }
  EXPECT_FALSE(the<BossWantedController>().checkBlastTqRed());
  EXPECT_EQ(the<BossWantedController>().getSuperBlastCount(), 1 + 3 + 4 + 5 + 5);  // from each tier but the third
  EXPECT_EQ(the<BossWantedController>().getCurHightstTqConf()->tier, 6);
}
TEST_F(Wanted, theHandbookLosesItsFirstAdviceAtMidnight) {
  login(Warrior, 300);
  constexpr i64 lastDayOfTheAdvice = 7;
  getServer().calendar.openDay = lastDayOfTheAdvice;
  getServer().sendCalendar();
  step(1.1);
  the<ViewManager>().open("dashenBaoDian");
  const std::string advice = text("dashenBaoDian", "title");
  getServer().calendar.ahead += Time::day;
  ++getServer().calendar.openDay;
  getServer().sendCalendar();
  step(1.1);
  EXPECT_NE(text("dashenBaoDian", "title"), advice);
}
