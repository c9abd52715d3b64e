/*
 * Plays through membership, donations, commissions, skills, the defence of the flag and the
 * guild's boss, and checks both the server's state and what the windows show. A test acts by
 * clicks in a view or by messages sent straight to the server, which skip the page's own checks,
 * and then steps time forward before it looks at the result. playOn goes on at a later date.
 * Amounts are mostly compared with those owned before, so the player's starting goods don't
 * matter.
 */
#include "core/data/time.h"
#include "core/ui/reddot.h"
#include "later.h"
#include "localserver/belongings.h"
#include "localserver/rivals.h"
#include "localserver/turns.h"
#include "localserver/worldstate.h"
#include "playing.h"
#include "qngame/contests/Guild/Commission.h"
#include "qngame/contests/Guild/FlagDefence.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/contests/Guild/GuildBoss.h"
#include "qngame/contests/Guild/Skill.h"
#include "qngame/contests/Guild/server.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Record/RecordController.h"
#include "seen.h"

namespace {
// The ground for the other fixtures here: a character in town who leads a guild. The helpers take
// the character out of it, into another one, or to the end of the day.
struct Guilds : Playing {
  Guilds() {
    login(Warrior, 300);
    goToTown();
  }
  static i64 owned(i64 type) { return myself().owned(type); }
  /// New players have no guild yet. The ready character leads one.
  void leaveGuild() {
    // Both sides must forget the guild: this clears the server's record, and the empty message
    // below clears what the client was told.
    session().character.part<s2c::guild_info>() = {};
    server(s2c::guild_info{});
    step(0.6);  // until badges are judged again
  }
  void joinAsMember(i64 guild) {
    session().character.firstLevel = 1;  // otherwise the next login would make this character a leader again
    leaveGuild();
    send<c2s::apply_guild>(guild);
    step(0.3);
  }
  static i64 ownGuild() { return myself().told<s2c::guild_info>().guild_id; }
  // The clock is set to 23:59:56 below and 0.3 seconds pass there, so a step of 4 ends shortly
  // after midnight.
  static constexpr double untilMidnight = 4;
  /// For a member who has asked to leave the guild, goes on to the last seconds of the day.
  void beginLastSeconds() {
    joinAsMember(2);
    // The request comes before the clock is moved, and the membership must last until the day is
    // over.
    send<c2s::guild_leave>(i64(1));
    getServer().calendar.set(20261228'235956);
    getServer().sendCalendar();
    step(0.3);
  }
  void openPage(i64 tab) {
    // A failed assertion ends only this helper, and the test itself goes on.
    ASSERT_TRUE(TransportUtil::go(SYS_GUILD, tab));
    step(0.2);
  }
};
constexpr i64 windowBadge = 101350000, pageBadge = 101351000;
}  // namespace

/// Guilds take only players who have made a turn of reincarnation. So even the weakest rival must have made one on the server's first day.
TEST_F(Guilds, acceptAllOtherPlayersFromTheFirstDayOn) { EXPECT_GE(turnsByLevel(rivalAt(rivals).level(1)), 1); }

TEST_F(Guilds, aPlayerJoinsInTheWindow) {
  leaveGuild();
  EXPECT_TRUE(the<RedDotManager>().isRedById(windowBadge)) << "it calls players to join a guild";
  openPage(1);
  EXPECT_FALSE(widget("GuildView", "joined").visible);
  // Both texts are kept now, because the empty list of members sent below wipes them from the
  // window. Joining must work without them.
  const std::string leader = text("GuildView", "toJoin.offers.1.leader"), size = text("GuildView", "toJoin.offers.1.size");
  server(s2c::recommended_members{});  // other servers may not send who is in the guilds
  step(0.2);
  EXPECT_EQ(text("GuildView", "toJoin.offers.1.leader"), "");
  click("GuildView", "toJoin.offers.1.btn_apply");
  step(0.3);
  EXPECT_EQ(text("GuildView", "joined.name"), "霸业山庄");
  EXPECT_EQ(text("GuildView", "joined.post"), "职位：成员");
  const auto members = membersOfGuild(myself());
  EXPECT_EQ(members.size(), 35u);  // a third of the hundred rivals, and the player
  EXPECT_EQ(std::ranges::count(members, GUILD_LEADER, &GuildMember::post), 1);
  EXPECT_NE(members.front().id, the<MainPlayData>().playerId);
  EXPECT_EQ(leader, "会长：" + members.front().name.raw());
  // The offer was read before the player joined, so its number is one less than the members now:
  // 34 against 35.
  EXPECT_EQ(size, ::text("成员：%s人", members.size() - 1));
  EXPECT_TRUE(text("GuildView", "joined.news.0.words").ends_with("加入了行会，大家欢迎"));
  EXPECT_TRUE(the<RedDotManager>().isRedById(windowBadge));
}
TEST_F(Guilds, aMemberLeavesWhenTheDayEnds) {
  openPage(1);
  EXPECT_FALSE(widget("GuildView", "joined.btnLeave").visible) << "a leader stays";
  joinAsMember(2);
  click("GuildView", "joined.btnLeave");
  step(0.6);
  click("QuestionView", "btnFirst");
  step(0.3);
  EXPECT_EQ(text("GuildView", "joined.btnLeave"), "取消退出");
  // This commission is still under way when the day ends, so its pay and the end of the membership
  // fall due together.
  send<c2s::guild_task>(i64(GUILD_TASK_TAKE), i64(1));
  step(0.3);
  const i64 earned = owned(contribution);
  EXPECT_EQ(ownGuild(), 2);
  playOn(*this, 20270105'090000);
  step(0.3);
  EXPECT_EQ(ownGuild(), 0);
  // Several days have passed at once, but the player is told only one time.
  EXPECT_EQ(std::ranges::count(tipsSeen(*this), "您已退出行会"), 1);
  EXPECT_GT(owned(contribution), earned) << "the day's last commission is paid first";
  openPage(1);
  click("GuildView", "toJoin.offers.0.btn_apply");
  step(0.3);
  EXPECT_EQ(text("GuildView", "joined.name"), "龙腾四海");
  // The wish to leave belonged to the old guild. In the new one the button offers leaving again
  // instead of taking it back.
  EXPECT_EQ(text("GuildView", "joined.btnLeave"), "退出行会");
}
TEST_F(Guilds, theWindowOffersOtherGuildsOnceThePlayerHasLeft) {
  constexpr i64 skills = 2;
  beginLastSeconds();
  openPage(skills);
  // The skills have a view of their own, so GuildView isn't open yet. It takes over when the
  // membership ends at midnight.
  EXPECT_FALSE(isOpen("GuildView"));
  step(untilMidnight);
  EXPECT_TRUE(isOpen("GuildView"));
}
TEST_F(Guilds, donationsCostAndBringWhatTheyPromise) {
  Belongings(session()).give(Diamond, 10000);
  openPage(1);
  click("GuildView", "joined.btnRedPacket");  // otherwise, the badge would stay lit for it
  step(0.3);
  struct Case {
    int row;
    i64 pays, times;  // pays: by one press; times: how often it is possible today
  };
  // owned(guildOrder) is read once, when this list is built, so the second donation must cost all
  // the orders the player has at the start.
  for (const auto [row, pays, times] : {Case{0, 10000, 1}, {1, owned(guildOrder), 1}, {2, 500, 3}}) {
    const Donation way = Guild(myself()).donations[size_t(row)];
    EXPECT_EQ(way.price.item_num, pays);
    // The row with 500 and three times is pressed four times: it costs 1500 in all, and the fourth
    // press must change neither the price, the contribution nor the funds.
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
  // The badge goes out only now that the red packet is taken and the donations of the day are used
  // up.
  EXPECT_FALSE(the<RedDotManager>().isRedById(pageBadge));
  playOn(*this, 20261229'090000);
  EXPECT_TRUE(the<RedDotManager>().isRedById(pageBadge)) << "the next day, yuanbao can be donated again";
}
TEST_F(Guilds, aHigherLevelMakesTheMembersStronger) {
  const Guild before(myself());
  const double life = the<MainPlayData>().attributes[Attr::max_hp];
  Belongings own(session());
  // Leaves the funds one short of the next level: at a price of 1000 with 300 in the funds, this
  // gives 699. So the level must stay here and rise with the donation below.
  own.give(guildFunds, before.nextPrice - before.funds - 1);
  own.give(guildOrder);
  step(0.2);
  EXPECT_EQ(Guild(myself()).level, before.level);
  send<c2s::guild_donate>(2);
  step(0.3);
  EXPECT_EQ(Guild(myself()).level, before.level + 1);
  EXPECT_GT(the<MainPlayData>().attributes[Attr::max_hp], life);
}

TEST_F(Guilds, whoeverPaysTakesThePlaceOfAnAbsentLeader) {
  joinAsMember(2);
  // Tells whether the player leads the guild after the attempt. It asks the server's record, so a
  // refusal shows as false.
  const auto tryToImpeach = [&] {
    send<c2s::guild_impeach>();
    step(0.3);
    return session().character.part<s2c::guild_info>().post == GUILD_LEADER;
  };
  EXPECT_FALSE(tryToImpeach()) << "on a Monday, the leader is there";
  playOn(*this, 20270102'193000);  // a Saturday
  EXPECT_FALSE(tryToImpeach()) << "the leader has been away for less than twenty hours";
  // The window counts 21 hours at 21:00, so the leader has been away since about midnight. That
  // made 19.5 hours at 19:30, just too few.
  playOn(*this, 20270102'210000);
  openPage(1);
  EXPECT_EQ(text("GuildView", "joined.members.0.level"), "离线21小时");
  const std::string nameOfLeader = membersOfGuild(myself()).front().name.raw();
  // A leader who has been away all day can't have done anything that today's news could tell of.
  for (auto& line : linesOf(widget("GuildView", "joined.news"))) EXPECT_EQ(line.find(nameOfLeader), line.npos) << line;
  // The leader's id must be read before the vote, because afterwards the player stands at the
  // front of the list.
  const i64 diamonds = owned(Diamond), leader = membersOfGuild(myself()).front().id;
  click("GuildView", "joined.members.0.btnImpeach");
  step(0.6);
  click("QuestionView", "btnFirst");
  step(0.3);
  EXPECT_EQ(diamonds - owned(Diamond), 288);
  const auto members = membersOfGuild(myself());
  EXPECT_EQ(members.front().id, the<MainPlayData>().playerId);
  // The old leader stays in the guild as a plain member. The result of find is used without a
  // check, so a leader who had vanished from the list would break the test here.
  EXPECT_EQ(std::ranges::find(members, leader, &GuildMember::id)->post, GUILD_MEMBER);
  EXPECT_EQ(text("GuildView", "joined.post"), "职位：会长");
}
TEST_F(Guilds, aRedPacketBringsOneShareADay) {
  openPage(1);
  i64 yuanbao = owned(YuanBao);
  tellGuild(session(), GUILD_RED_PACKET_GIVEN, "令狐无痕");  // this news ends with an invitation
  step(0.3);
  // The first press on the news takes the packet and sets the guild's number to 0. The second
  // finds nothing to take.
  for (int press = 0; press < 2; ++press) {
    click("GuildView", "joined.news.0");
    step(0.3);
  }
  const i64 share = owned(YuanBao) - yuanbao;
  // The bounds are 0.5 and 1.5 times an average share of 500.
  EXPECT_GE(share, 250);
  EXPECT_LE(share, 750);
  EXPECT_FALSE(widget("GuildView", "joined.btnRedPacket").visible);
  // On Sundays offerRedPacket chooses the packet with diamonds, so it is diamonds that must grow
  // here.
  playOn(*this, 20270103'090000);  // a Sunday
  const i64 diamonds = owned(Diamond);
  send<c2s::guild_take_red_packet>();
  step(0.3);
  EXPECT_GT(owned(Diamond), diamonds);
}

// Opens the page of commissions first, so that clicks and texts find it. operate goes round the
// page, so the server itself must refuse what isn't allowed.
struct GuildTasks : Guilds {
  GuildTasks() { openPage(3); }
  // The type must be one of the player's commissions, since the result of find is used without a
  // check.
  static Commission task(i64 type) { return *Commissions(myself()).find(type); }
  void operate(i64 operation, i64 type) {
    send<c2s::guild_task>(operation, type);
    step(0.3);
  }
  /// What the player earns by finished commissions alone, and not by hunting.
  static std::pair<i64, i64> earned() { return {owned(contribution), owned(guildFunds)}; }
};
TEST_F(GuildTasks, aCommissionIsPaidOnce) {
  const auto before = earned();
  click("GuildTaskView", "tasks.0.btnGo");
  step(0.3);
  operate(GUILD_TASK_CLAIM, 1);  // too early
  EXPECT_EQ(earned(), before);
  const Commission taken = task(1);
  EXPECT_EQ(taken.state, COMMISSION_UNDER_WAY);
  // Only the clock jumps by the length of the commission. The client must be told of it, or its
  // page would still count the old time.
  getServer().calendar.ahead += taken.minutes() * Time::minute;
  getServer().sendCalendar();
  step(11);  // time alone is noticed every ten seconds
  EXPECT_EQ(text("GuildTaskView", "tasks.0.btnGo"), "领取奖励");
  for (int press = 0; press < 2; ++press) operate(GUILD_TASK_CLAIM, 1);
  // Two claims bring one payment. With three stars that is 6000 contribution and 600 for the
  // guild's funds.
  EXPECT_EQ(earned(), std::pair(before.first + 2000 * taken.stars, before.second + 200 * taken.stars));
  EXPECT_EQ(text("GuildTaskView", "tasks.0.btnGo"), "已完成");
  operate(GUILD_TASK_TAKE, 1);
  EXPECT_EQ(task(1).state, COMMISSION_CLAIMED) << "each kind can be done once a day";
}
TEST_F(GuildTasks, diamondsFinishACommissionAtOnce) {
  operate(GUILD_TASK_TAKE, 2);
  // Five diamonds for each minute, so a commission of 60 minutes would cost 300.
  const i64 price = 5 * task(2).minutes();
  Belongings own(session());
  // The purse is emptied first, so that it holds exactly one diamond too few and then exactly
  // enough.
  ASSERT_TRUE(own.spend(Diamond, own.money(Diamond)));
  own.give(Diamond, price - 1);
  operate(GUILD_TASK_FINISH, 2);
  EXPECT_EQ(task(2).state, COMMISSION_UNDER_WAY);
  own.give(Diamond, 1);
  // The second press comes when the commission is done and the purse is empty. It must leave both
  // as they are.
  for (int press = 0; press < 2; ++press) operate(GUILD_TASK_FINISH, 2);
  EXPECT_EQ(task(2).state, COMMISSION_DONE);
  EXPECT_EQ(owned(Diamond), 0);
}
TEST_F(GuildTasks, onlySomeGoOnAtTheSameTime) {
  for (const i64 type : {1, 2, 3}) operate(GUILD_TASK_TAKE, type);
  EXPECT_EQ(task(3).state, COMMISSION_OFFERED);
  EXPECT_EQ(tipsSeen(*this).back(), "最多同时进行2个委托");
}
/// Players lose nothing at midnight, nor by staying away.
TEST_F(GuildTasks, theEndOfTheDayPaysWhatWasTaken) {
  operate(GUILD_TASK_TAKE, 1);
  operate(GUILD_TASK_TAKE, 2);
  // The stars are read before the week passes, since afterwards the commissions are open offers
  // again. Five stars in all would bring 10000.
  const i64 stars = task(1).stars + task(2).stars, before = owned(contribution);
  playOn(*this, 20270104'090000);  // a week later
  EXPECT_EQ(owned(contribution), before + 2000 * stars);
  for (auto& commission : Commissions(myself()).all) EXPECT_EQ(commission.state, COMMISSION_OFFERED);
}
TEST_F(GuildTasks, thePlayerHelpsOthersTenTimesADay) {
  i64 expected = owned(contribution);
  for (int press = 0; press < 12; ++press) {
    const Commissions now(myself());
    // The reward is asked anew before each press and added only if help is still possible. So the
    // sum stays right even if the reward changes on the way, and the last two of the twelve
    // presses add nothing.
    if (now.canHelp) expected += now.helpReward();
    EXPECT_EQ(bool(now.canHelp), press < 10);
    send<c2s::guild_task_help>();
    step(0.2);
    EXPECT_EQ(owned(contribution), expected);
  }
}
TEST_F(GuildTasks, thePageTakesMoreThanFiveStarsForFive) {
  // The last number is the stars: the message brings 8, but the page must speak of 5.
  server(s2c::guild_task_to_help{"明月", 2, 8});
  step(0.3);
  EXPECT_NE(text("GuildTaskView", "helped").find("5星"), std::string::npos);
}
TEST_F(GuildTasks, newStarsAreFreeThreeTimes) {
  const i64 before = owned(Diamond);
  for (int press = 0; press < 4; ++press) {
    click("GuildTaskView", "btnRefresh");
    step(0.6);
  }
  // Three of the four presses are free, so the whole price comes from the fourth.
  EXPECT_EQ(before - owned(Diamond), 50);
}

TEST_F(Guilds, skillsMakeStronger) {
  openPage(2);
  // The skills are read anew at each call, because an object made earlier would keep the old level
  // and price.
  const auto skill = [] { return GuildSkills(myself()).all[0]; };
  const auto moreLife = [] { return the<MainPlayData>().attributes[Attr::hp_addition]; };
  const double before = moreLife();
  const i64 earned = owned(contribution);
  for (const i64 price : {1000, 1500}) {
    EXPECT_EQ(skill().price, price);
    click("GuildSkillView", "skills.0.btnUp");
    step(0.3);
  }
  EXPECT_EQ(earned - owned(contribution), 1000 + 1500);
  // Each of the two levels adds 50.
  EXPECT_EQ(moreLife() - before, 2 * 50);
  // Far more than the prices so far, so that the highest level ends the rise and not a lack of
  // contribution. The presses after level 19 must do nothing.
  Belongings(session()).give(contribution, 1'000'000);
  for (int press = 0; press < 20; ++press) {
    send<c2s::guild_skill_up>(1);
    step(0.1);
  }
  EXPECT_EQ(skill().level, 19);
  EXPECT_EQ(text("GuildSkillView", "skills.0.btnUp"), "已满级");
}

// Plays the defence by messages and by felling the foes directly. begin needs a second for the
// server to bring the player into the dungeon.
struct FlagDefences : Guilds {
  static FlagDefence now() { return FlagDefence(myself()); }
  void begin() {
    send<c2s::guild_flag_defend>();
    step(1);
  }
  // The server begins the next round as soon as one is won, so calling this again wins the
  // following round. After the tenth the player is outside again.
  void winRound() {
    World(session()).beatFoes(deadly);
    step(timeToFall + 1);
  }
  bool isDefending() { return World(session()).getMap() == landOfFlag; }
};
TEST_F(FlagDefences, allRoundsTogetherBringTheHighestPrize) {
  const i64 before = owned(guildOrder);
  openPage(4);
  click("GuildFlagView", "btnBegin");
  step(1);
  winRound();
  winRound();
  EXPECT_EQ(owned(guildOrder), before + 4) << "the first two tiers bring four in all";
  World(session()).leave();
  step(1);
  begin();  // from the first round again
  // The first two rounds were paid in the earlier attempt and bring nothing now, as they aren't
  // above today's best. The other eight bring the remaining 9 of the 13 orders.
  for (i64 round = 1; round <= 10; ++round) {
    ASSERT_TRUE(isDefending()) << round;
    winRound();
  }
  EXPECT_FALSE(isDefending());
  EXPECT_EQ(owned(guildOrder), before + 13);
  EXPECT_EQ(getTargetTaskPro(myself(), 316), 1) << "counts days, not rounds";
  begin();
  EXPECT_FALSE(isDefending()) << "the flag is safe until tomorrow";
}
TEST_F(FlagDefences, aRoundIsLostWithTheFlag) {
  begin();
  const i64 life = Guild(myself()).flagLife;
  // The 150 comes from the first round's middle wave, the third, times 50. A flag with 30000 life
  // would fall after 200 seconds, so the clock would go 201 ahead.
  getServer().calendar.ahead += double(life) / 150 + 1;  // enough even if only one monster stands, which does 150 harm in a second
  step(timeToFall + 1);
  EXPECT_FALSE(isDefending());
  EXPECT_EQ(now().best, 0);
  // Only the rounds before the lost one count: (1 - 1) * 5 waves are none.
  EXPECT_EQ(tipsSeen(*this).back(), "战旗已倒，共守住0波");
}
/// The flag's life grows with the guild, so a player who left the guild amid the defence would have no flag.
TEST_F(FlagDefences, aPlayerWhoLeavesTheGuildDefendsItsFlagToTheEnd) {
  beginLastSeconds();
  begin();
  step(untilMidnight);
  winRound();
  EXPECT_TRUE(isDefending()) << "the second round";
  // Midnight has passed during the first round, but the player stays a member until the dungeon is
  // left. Only then may the notice come.
  EXPECT_EQ(ownGuild(), 2);
  World(session()).leave();
  step(0.3);
  EXPECT_EQ(ownGuild(), 0);
  EXPECT_EQ(tipsSeen(*this).back(), "您已退出行会");
}
/// The defence delays the end of the membership only as long as it goes on, and it ends with the game.
TEST_F(FlagDefences, aPlayerWhoClosesTheGameAmidTheDefenceComesBackWithoutAGuild) {
  beginLastSeconds();
  begin();
  // Closing the game ends the defence without a victory, so nothing holds back the end of the
  // membership at the next login.
  playOn(*this, 20270102'090000);
  step(0.3);
  EXPECT_FALSE(isDefending());
  EXPECT_EQ(ownGuild(), 0);
}
TEST_F(FlagDefences, nobodyOfThePlayersSideStrikesTheFlag) {
  // Five waves of two make ten foes, each doing 150 harm in a second. With one second from begin
  // and one to spare, that allows 10 * 150 * 22 = 33000.
  constexpr i64 seconds = 20, harmOfFoes = 10 * 150 * (seconds + 2);  // a single blow of the player does more
  begin();
  step(seconds);
  for (auto& being : session().character.temporary<WorldState>().beings)
    if (being.isWard()) EXPECT_GE(being.info.hp, being.info.max_hp - harmOfFoes);
}

// Reads the boss anew at each call, so a stage or growth that has changed is seen at once.
struct GuildBosses : Guilds {
  static GuildBoss boss() { return GuildBoss(myself()); }
  void beginFight() {
    // Writes the full growth straight into the guild's number, since a single player may not feed
    // the boss often enough in one day.
    guildNumbers.set(session(), GUILD_BOSS_FED, boss().fullExp);
    step(0.2);
    press<c2s::guild_boss_fight>();
    ASSERT_EQ(World(session()).getMap(), landOfGuildBoss);
  }
  template <class M> void press() {
    send<M>();
    step(0.3);
  }
};
TEST_F(GuildBosses, membersFeedTheBossUntilItIsGrown) {
  openPage(5);
  const i64 earned = owned(contribution);
  click("GuildBossView", "btnFeed");
  // The loop's variable hides the helper of the same name, so the helper needs this-> here. With
  // the click before, there are 13 attempts, of which ten count.
  for (int press = 0; press < 12; ++press) this->press<c2s::guild_boss_feed>();
  EXPECT_EQ(boss().exp, 10 * GuildBoss::feedingExp);
  EXPECT_EQ(earned - owned(contribution), 10 * GuildBoss::feedingPrice);
  press<c2s::guild_boss_fight>();
  EXPECT_NE(World(session()).getMap(), landOfGuildBoss) << "it can't be fought yet";
  playOn(*this, 20261230'090000);  // meanwhile, the others have fed it
  EXPECT_TRUE(boss().canFight);
}
TEST_F(GuildBosses, nothingIsPaidIfTheTableHasNoPrize) {
  // The only row keeps a prize for victory, but its lists of prizes for feeding are empty. Feeding
  // must then be refused before any contribution is taken.
  the<ConfigManager>().replace(
      "GuildBossData",
      "id:i\tmonster_type:i\treq_exp:i\tluck_prize_type:i\tluck_prize_num:i\tfeed_prize_types:l\tfeed_prize_nums:l\n"
      "1\t5100001\t500\t60190103\t1\t{}\t{}\n");
  const i64 earned = owned(contribution);
  press<c2s::guild_boss_feed>();
  EXPECT_EQ(owned(contribution), earned);
  EXPECT_EQ(std::exchange(errors(), {}).size(), 1u) << "the log should name the fault";
}
TEST_F(GuildBosses, aVictoryBringsTheBoxOnce) {
  // The kind of box is read before the fight, because the victory brings the next stage, which may
  // have another prize.
  const i64 box = boss().luckPrize.item_type, boxes = owned(box);
  beginFight();
  World(session()).beatFoes(deadly);
  step(1);
  playOn(*this, 20261228'100000);  // the game is closed between the victory and its prize
  EXPECT_EQ(owned(box), boxes + 1);
  EXPECT_EQ(boss().stage, 2);
  EXPECT_EQ(boss().exp, 0);
  // The boss of the new stage has not grown yet, so this fight is refused and no second box can
  // come.
  press<c2s::guild_boss_fight>();
  EXPECT_EQ(owned(box), boxes + 1);
}
TEST_F(GuildBosses, aVictoryCountsThoughTheLineBreaksAtOnce) {
  const i64 box = boss().luckPrize.item_type, boxes = owned(box);
  beginFight();
  World(session()).beatFoes(deadly);
  line().cut();
  // Leaves time for the line to come back, since the box is counted by what the client knows.
  step(8);
  EXPECT_EQ(owned(box), boxes + 1);
}
TEST_F(GuildBosses, aPlayerWhoLeavesTheGuildGetsTheBoxOfTheLastFight) {
  beginLastSeconds();
  const i64 box = boss().luckPrize.item_type, boxes = owned(box);
  beginFight();
  // The day ends amid the fight. The membership must last until the player leaves the dungeon, so
  // that the box is still given.
  step(untilMidnight);
  World(session()).beatFoes(deadly);
  step(1);
  World(session()).leave();  // before the time for the loot is over
  step(0.3);
  EXPECT_EQ(owned(box), boxes + 1);
  EXPECT_EQ(ownGuild(), 0);
}
TEST_F(GuildBosses, theListHasAPrayerWhoseAnswerWasLost) {
  openPage(5);
  click("GuildBossView", "btnPray");
  // Long enough for the prayer to reach the server, but too short for its answer to arrive.
  step(0.05);
  line().cut();
  step(8);
  EXPECT_TRUE(text("GuildBossView", "log.0.words").starts_with(the<MainPlayData>().playerName.raw()));
  EXPECT_EQ(widget("GuildBossView", "log").children.size(), 4u) << "three other members have prayed today";
}
TEST_F(GuildBosses, prayersTakeATokenEach) {
  openPage(5);
  const i64 tokens = owned(guildToken);
  // Prays once more than there are tokens, and the last prayer is in vain. With 5 tokens, six
  // requests go out and the list shows 5 + 3 rows.
  for (i64 press = 0; press <= tokens; ++press) this->press<c2s::guild_pray>();
  EXPECT_EQ(owned(guildToken), 0);
  EXPECT_EQ(widget("GuildBossView", "log").children.size(), size_t(tokens + 3)) << "three other members have prayed today";
}
TEST_F(GuildBosses, theListHasWhatThePrayerHasBrought) {
  constexpr i64 listed = 20000;
  // Makes the boss's box a gift with nothing but experience in it, so that the prayer's result is
  // known beforehand.
  the<ConfigManager>().replace(
      "GiftItemTypeData", ::text("id:i\titem_types:l\titem_nums:l\n%s\t%s\t%s\n", boss().luckPrize.item_type, TASK_PRIZE_TYPE_EXP, listed));
  // The list must tell what getAwardNum makes of the 20000, which is what the player receives, and
  // not the number in the table.
  const i64 received = getAwardNum(TASK_PRIZE_TYPE_EXP, listed);
  press<c2s::guild_pray>();
  EXPECT_EQ(the<RecordController>().getRecordInfo(RECORD_TYPE_SEND_GUILD_PRAY).back().data, (List{TASK_PRIZE_TYPE_EXP, received}));
}
TEST_F(GuildBosses, whatTheBossLeavesIsOfUse) {
  const i64 earned = owned(contribution);
  constexpr i64 treasure = 26011010, wood = 60015001;
  Belongings(session()).give(treasure);
  // The treasure is used up as soon as it is given, while the wood goes into the bag and must be
  // used there. If it were missing, at(0) would throw.
  EXPECT_EQ(owned(treasure), 0);
  Belongings(session()).give(wood);
  step(0.2);
  the<BagController>().useItem(the<BagController>().getItemDataByTypeId(wood).at(0));
  step(0.3);
  EXPECT_EQ(owned(contribution), earned + 1000 + 100);
}
