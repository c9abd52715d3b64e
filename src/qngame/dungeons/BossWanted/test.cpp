#include "localserver/additions.h"
#include "localserver/bosses.h"
#include "localserver/modules.h"
#include "platform/os/files.h"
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
  EXPECT_FALSE(ask(Ask::getBossProgress{group.front().look}));
  for (auto& boss : group.subspan(1)) kill(boss.monster);
  EXPECT_EQ(claim(), Claim::Locked);
  kill(group.front().monster);
  EXPECT_TRUE(ask(Ask::getBossProgress{group.front().look}));
  the<ViewManager>().open("BossWantedView");
  EXPECT_EQ(text("BossWantedView", "btnJump"), "领取奖励");
  click("BossWantedView", "btnJump");
  step(0.3);
  EXPECT_EQ(claim(), Claim::Taken);
  tipsSeen(*this);
  send<c2s::take_monster_wanted_prize>(i64(1));
  step(0.3);
  EXPECT_EQ(tipsSeen(*this), std::vector<std::string>{"没有可领取的奖励"});
}
TEST_F(Wanted, aNewBossKeepsFormerKillsInPlace) {
  login(Warrior, 300);
  const WantedBoss last = bossesOf(1).back();
  kill(last.monster);
  the<ConfigManager>().replace("MonsterTypeData",
                               ::text("%s1040299\t2\t赤焰妖将\t9999\t\t%s\t\t17232\t1\t12\t\t\t2\t101\t\t\t\t\t3\n",
                                      the<Files>().read("config/MonsterTypeData.tsv").value(), bossesOf(1)[1].level - 1));
  EXPECT_EQ(getMonster(1040299)->first_kill, 1);
  EXPECT_TRUE(ask(Ask::getBossProgress{getMonster(1040299)->look})) << "otherwise the main screen would point to it for ever";
  for (auto& boss : bossesOf(1)) EXPECT_EQ(isWantedKilled(myself(), boss.id), boss.look == last.look) << boss.look;
}
TEST_F(Wanted, theListLeadsToPagesThatNameTheBoss) {
  getServer().calendar.openDay = 20;
  login(Warrior, 300);
  for (auto& boss : getWantedBosses()) {
    the<ViewManager>().open("fuliBlastView");
    click("fuliBlastView", "bosslist.0");
    const std::string name(getMonster(boss.monster)->name);
    const auto told = linesOf(isOpen("kuafuBaseView") ? "kuafuBaseView" : "BossPanelView");
    EXPECT_TRUE(std::ranges::any_of(told, [&](auto& line) { return line.find(name) != line.npos; })) << name;
    the<ViewManager>().closeOtherView();
    kill(boss.monster);
  }
}
/// Each fallen boss uses up one thing: a member's first kill if possible, otherwise a big drop, otherwise a super drop.
TEST_F(Wanted, theDropsOnThePagesAreReallyLeft) {
  login(Warrior, 300);
  const i64 boss = bossesOf(1).front().monster;
  const auto leavesMore = [&] {
    auto& more = MoreLoot::inOrder();
    return std::ranges::count_if(more, [&](auto* m) { return m->isDue(session(), boss); }) > 0;
  };
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT, 2);
  setModule(session(), MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_FREE, 1);
  EXPECT_TRUE(leavesMore());
  constexpr i64 ordinary = 1050001, bossOfAField = 1560200;
  for (const i64 monster : {ordinary, bossOfAField})
    for (auto* more : MoreLoot::inOrder()) EXPECT_FALSE(more->isDue(session(), monster)) << monster;  // none of these is used up
  kill(boss);
  EXPECT_TRUE(leavesMore());
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT), 1);
  EXPECT_EQ(moduleValue(session(), MODULE_TYPE_VALUE_TYPE, VALUE_BOSS_BLAST_FREE), 0);
  EXPECT_FALSE(leavesMore());
  the<ViewManager>().open("BlastTequanView");
  click("BlastTequanView", "btnGet");  // gives one super drop
  step(0.3);
  EXPECT_TRUE(leavesMore());
  EXPECT_FALSE(leavesMore());
}
TEST_F(Wanted, anOpenPageCountsNewFirstKillsOfAMembership) {
  login(Warrior, 300);
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, 2);
  setModule(session(), MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT, 2);
  Belongings(session()).give(Diamond, 18888);
  step(0.3);
  the<ViewManager>().open("fuliBlastView");
  EXPECT_EQ(text("fuliBlastView", "lab_count"), "2");
  send<c2s::free_vip_up>();
  step(0.5);
  EXPECT_EQ(text("fuliBlastView", "lab_count"), "12");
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
  const auto killed = [this](i64 key, i64 word, i64 boss) {
    server(s2c::module_info{MODULE_TYPE_MONSTER_WANTED, true, {key}, {word}});
    return isWantedKilled(myself(), boss);
  };
  EXPECT_TRUE(killed(1, 2, 1));
  EXPECT_FALSE(killed(1, 2, 2));
  EXPECT_TRUE(killed(1, i64(1) << 30, 30));
  EXPECT_TRUE(killed(2, 2, 31));
}
TEST_F(Wanted, tiersOfThePrivilegeOpenOneAfterTheOther) {
  login(Warrior, 300);
  ASSERT_TRUE(the<BossWantedController>().checkBlastTqRed());
  the<ViewManager>().open("BlastTequanView");
  for (size_t tier = 0; tier < table<SuperPrivilegeData>().size(); ++tier) {
    the<ViewManager>().open("BlastTequanView");
    click("BlastTequanView", "btnGet");
    step(0.3);
    the<ViewManager>().close("BossWantedPage");
  }
  EXPECT_FALSE(the<BossWantedController>().checkBlastTqRed());
  EXPECT_EQ(the<BossWantedController>().getSuperBlastCount(), 1 + 3 + 4 + 5 + 5);
  EXPECT_EQ(the<BossWantedController>().getCurHightstTqConf()->tier, 6);
}
TEST_F(Wanted, theHandbookLosesItsFirstAdviceAtMidnight) {
  login(Warrior, 300);
  getServer().calendar.openDay = 7;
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
