#include "core/ui/reddot.h"
#include "later.h"
#include "localserver/belongings.h"
#include "playing.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "seen.h"

namespace {
struct Guilds : Playing {
  Guilds() {
    login(Warrior, 300);
    goToTown();
  }
  static i64 owned(i64 type) { return myself().owned(type); }
  /// New players have no guild yet. The ready character leads one.
  void leaveGuild() {
    session().character.part<s2c::guild_info>() = {};
    server(s2c::guild_info{});
    step(0.6);  // until badges are judged again
  }
  void openPage(i64 tab) {
    ASSERT_TRUE(TransportUtil::split_event_by_str(::text("@use,3,130,%s", tab)));
    step(0.2);
  }
};
constexpr i64 windowBadge = 101350000;
}  // namespace

TEST_F(Guilds, aPlayerJoinsInTheWindow) {
  leaveGuild();
  EXPECT_FALSE(the<RedDotManager>().isRedById(windowBadge));
  openPage(1);
  EXPECT_FALSE(widget("GuildView", "joined").visible);
  click("GuildView", "toJoin.offers.1.btn_apply");
  step(0.3);
  EXPECT_EQ(text("GuildView", "joined.name"), "霸业山庄");
  EXPECT_EQ(text("GuildView", "joined.post"), "职位：成员");
  const auto members = membersOfGuild(myself());
  EXPECT_EQ(members.size(), 35u);  // a third of the hundred rivals, and the player
  EXPECT_EQ(std::ranges::count(members, GUILD_LEADER, &GuildMember::post), 1);
  EXPECT_NE(members.front().id, the<MainPlayData>().playerId);
  EXPECT_TRUE(text("GuildView", "joined.news.0.words").ends_with("加入了行会，大家欢迎"));
  EXPECT_TRUE(the<RedDotManager>().isRedById(windowBadge));
}
TEST_F(Guilds, donationsCostAndBringWhatTheyPromise) {
  Belongings(session()).give(Diamond, 10000);
  openPage(1);
  struct Case {
    int row;
    i64 pays, times;  // pays: by one press; times: how often it is possible today
  };
  for (const auto [row, pays, times] : {Case{0, 10000, 1}, {1, owned(guildOrder), 1}, {2, 500, 3}}) {
    const Donation way = Guild(myself()).donations[size_t(row)];
    EXPECT_EQ(way.price.item_num, pays);
    for (int press = 0; press < times + 1; ++press) {  // the last press is in vain
      const i64 price = owned(way.price.item_type), earned = owned(contribution), funds = owned(guildFunds);
      send<c2s::guild_donate>(way.type);  // without the page, which would refuse the last press itself
      step(0.3);
      const bool counts = press < times;
      EXPECT_EQ(price - owned(way.price.item_type), counts ? pays : 0) << row;
      EXPECT_EQ(owned(contribution) - earned, counts ? way.reward : 0) << row;
      EXPECT_EQ(owned(guildFunds) - funds, counts ? way.funds : 0) << row;
    }
  }
  EXPECT_FALSE(the<RedDotManager>().isRedById(windowBadge));
  playOn(*this, 20261229'090000);
  EXPECT_TRUE(the<RedDotManager>().isRedById(windowBadge)) << "the next day, yuanbao can be donated again";
}
TEST_F(Guilds, aHigherLevelMakesTheMembersStronger) {
  const Guild before(myself());
  const double life = the<MainPlayData>().attributes[Attr::max_hp];
  Belongings own(session());
  own.give(guildFunds, before.nextPrice - before.funds - 1);
  own.give(guildOrder);
  step(0.2);
  EXPECT_EQ(Guild(myself()).level, before.level);
  send<c2s::guild_donate>(2);
  step(0.3);
  EXPECT_EQ(Guild(myself()).level, before.level + 1);
  EXPECT_GT(the<MainPlayData>().attributes[Attr::max_hp], life);
}
