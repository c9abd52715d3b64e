#include <gtest/gtest.h>

#include <regex>

#include "core/account/connection.h"
#include "core/data/config.h"
#include "core/path/resmanager.h"
#include "localserver/accounts.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/dungeon.h"
#include "localserver/earned.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/rivals.h"
#include "localserver/serverplayer.h"
#include "localserver/tasks.h"
#include "localserver/temporaryfolder.h"
#include "localserver/testclient.h"
#include "localserver/turns.h"
#include "localserver/world.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "qngame/contests/NightFight/NightFightController.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/dungeons/YCTG/messages.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/growth/JuLingZhu/messages.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/screen/Login/messages.h"
#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/messages.h"

namespace {
constexpr i64 stone = 60020001;                // any item that can be stacked would do
constexpr const char* readyAccount = "ready";  // its character owns some of everything
/// The local server, run as in its own program. Each start() starts a new one, with the accounts that are on disk.
struct AccountsOfPlayers : testing::Test {
  struct Server {
    explicit Server(const std::filesystem::path& folder) {
      run.add<ErrorLog>();
      run.add<Clock>(Clock::Kind::Stepped);
      run.add<Files>("assets", folder);
      run.add<ConfigManager>();
      run.add<GameData>();
      run.add<ResManager>();
      game = std::make_unique<GameServer>();
      accounts = std::make_unique<Accounts>(*game, folder / "accounts");
    }
    /// Enters the game. A new account's character gets the account's name.
    Session& login(const std::string& account) {
      auto& session = game->connect([](MsgId, const Bytes&) {});
      receive(session, c2s::auth{.account = account});
      receive(session, c2s::create_role{.job = Warrior, .sex = Male, .name = account});
      receive(session, c2s::enter_game{game->character.id});
      receive(session, c2s::heart_beat{});  // the player has arrived
      EXPECT_TRUE(session.inGame);
      EXPECT_EQ(the<ErrorLog>().reports, std::vector<std::string>());
      return session;
    }
    template <class M> void receive(Session& from, const M& m) { game->received(from, messageId<M>(), codec::encode(m)); }
    ::Run run;
    std::unique_ptr<GameServer> game;
    std::unique_ptr<Accounts> accounts;
  };
  void start() {
    server.reset();  // the last one saves its accounts, and must be gone, as only one can exist at a time
    server = std::make_unique<Server>(folder.path);
  }
  const TemporaryFolder folder;
  std::unique_ptr<Server> server;
};
}  // namespace

TEST_F(AccountsOfPlayers, beginEmptyAndStay) {
  const std::string account = "明月/../\"1";  // as a path, this would lead elsewhere
  start();
  auto& session = server->login(account);
  const auto& c = server->game->character;
  EXPECT_EQ(c.name, account);
  EXPECT_EQ(c.level, 1);
  EXPECT_EQ(server->game->calendar.openDay, 1);
  EXPECT_EQ(Belongings(session).money(Diamond), 0);
  EXPECT_TRUE(raiseLevels(session, OfPlayer, 20));
  setTurns(session, OfPlayer, 2);
  Belongings(session).give(stone, 7);
  const i64 id = c.id;
  const i64 level = c.level;
  const std::string whole = c.write();
  EXPECT_GT(level, 1);

  start();
  const auto roles = server->accounts->rolesOf(account);
  ASSERT_EQ(roles.size(), 1u) << "the login window doesn't show the player's character";
  constexpr i64 twoTurns = 20000;  // each turn of reincarnation counts as 10000 levels
  EXPECT_EQ(std::tuple(roles[0].player_name, roles[0].level), std::tuple(account, twoTurns + level));
  EXPECT_TRUE(server->accounts->rolesOf("nobody").empty());

  start();
  the<Clock>().step(Time::day);
  auto& later = server->login(account);
  EXPECT_EQ(later.character.id, id);
  EXPECT_EQ(later.character.level, level);
  EXPECT_EQ(Belongings(later).count(stone), 7);
  EXPECT_EQ(server->game->calendar.openDay, 2);
  const std::string again = later.character.write();  // has a line for each part of the account
  EXPECT_GE(std::ranges::count(again, '\n'), std::ranges::count(whole, '\n')) << "a part of the account is lost";
}

TEST_F(AccountsOfPlayers, includeAReadyOneThatIsRichFromTheStart) {
  start();
  auto& session = server->login(readyAccount);
  EXPECT_EQ(session.character.level, 100);
  EXPECT_GT(Belongings(session).money(Diamond), 0);
}
/// The login shows each account's character. As long as nobody has chosen one, there must be none, and no file that looks damaged.
TEST_F(AccountsOfPlayers, haveNoCharacterUntilOneIsChosen) {
  start();
  std::vector<std::string> refusals;
  auto& session = server->game->connect([&](MsgId id, const Bytes& bytes) {
    if (id == messageId<s2c::role_needed>()) refusals.push_back(codec::decode<s2c::role_needed>(bytes).reason.raw());
  });
  server->login("清风");
  server->receive(session, c2s::auth{.account = "明月"});
  server->receive(session, c2s::enter_game{server->game->character.id});
  EXPECT_FALSE(session.inGame);
  const std::string rival = rivalAt(1).name;
  for (auto name : {std::string("清风"), rival, std::string("天下第一剑客明月照"), std::string("明<b>月"), std::string()})
    server->receive(session, c2s::create_role{.job = Mage, .sex = Female, .name = name});
  server->receive(session, c2s::create_role{.job = 3, .sex = Female, .name = "明月"});
  EXPECT_EQ(refusals,
            (std::vector<std::string>{"", "这个名字已被使用，请换一个", "这个名字已被使用，请换一个", "名字太长，最多8个汉字或16个字母",
                                      "名字里不能有 < > & 和看不见的符号", "请输入名字", "请选择职业和性别"}));
  start();
  EXPECT_TRUE(server->accounts->rolesOf("明月").empty());

  server->login("明月");
  auto& later = server->game->connect([](MsgId, const Bytes&) {});
  server->receive(later, c2s::auth{.account = "明月"});
  server->receive(later, c2s::create_role{.job = Taoist, .sex = Female, .name = "明日"});
  EXPECT_EQ(server->game->character.name, "明月") << "a second choice has replaced a character";
}
/// A server may be killed at any moment: what has changed until then must be on disk.
TEST_F(AccountsOfPlayers, areWrittenSoonAfterEachChange) {
  start();
  auto& session = server->login("明月");
  const auto file = folder.path / "accounts" / md5("明月");
  for (int gifts = 0; gifts < 3; ++gifts) {
    Belongings(session).give(stone, 1);
    the<Clock>().step(0.5);
    server->accounts->tick();
    EXPECT_EQ(Files::readAt(file), server->game->character.write()) << gifts;
  }
}

TEST_F(AccountsOfPlayers, receivePaymentsMadeWhileAbsent) {
  constexpr i64 recharge = 101;
  const auto diamondsOf = [&](const std::string& account) { return Belongings(server->login(account)).money(Diamond); };
  start();
  EXPECT_EQ(diamondsOf("明月"), 0);
  start();
  server->accounts->deliver("明月", recharge);
  start();
  EXPECT_EQ(diamondsOf("清风"), 0);
  const i64 bought = diamondsOf("明月");
  EXPECT_GT(bought, 0);
  start();
  EXPECT_EQ(diamondsOf("明月"), bought) << "the goods of one payment came twice";
}

/// The connection of a new player may break before the client has reported that they are in the game. Until then, they may choose another
/// character, which would lose what they have bought.
TEST_F(AccountsOfPlayers, keepACharacterThatHasBoughtSomething) {
  constexpr i64 recharge = 101;
  for (const bool isConnected : {true, false}) {
    const std::string account = isConnected ? "明月" : "清风";
    start();
    auto& session = server->game->connect([](MsgId, const Bytes&) {});
    server->receive(session, c2s::auth{.account = account});
    server->receive(session, c2s::create_role{.job = Warrior, .sex = Male, .name = account});
    server->receive(session, c2s::enter_game{server->game->character.id});
    if (!isConnected) server->game->leave(session);
    server->accounts->deliver(account, recharge);
    start();
    auto& later = server->game->connect([](MsgId, const Bytes&) {});
    server->receive(later, c2s::auth{.account = account});
    server->receive(later, c2s::create_role{.job = Taoist, .sex = Female, .name = "明日"});
    EXPECT_EQ(server->game->character.name, account);
    EXPECT_GT(Belongings(server->login(account)).money(Diamond), 0) << account;
  }
}

/// Auto-battle picks something up all the time. If the account were written each time, a night of it would wear out the disk.
TEST_F(AccountsOfPlayers, areWrittenSeldomDuringAHunt) {
  start();
  auto& session = server->login("明月");
  const auto isWrittenAfter = [&](double seconds) {
    Belongings(session).give(stone, 1);
    the<Clock>().step(seconds);
    server->accounts->tick();
    return Files::readAt(folder.path / "accounts" / md5("明月")) == server->game->character.write();
  };
  for (int drop = 0; drop < 1500; ++drop) server->receive(session, c2s::pick_drop{drop});  // as after some minutes of hunting
  constexpr i64 field = 5;  // auto-battle also goes on to the next field, so this doesn't show that the player is there
  server->receive(session, c2s::npc_teleport{field});
  EXPECT_TRUE(isWrittenAfter(11));  // during a hunt, the account is written every ten seconds
  EXPECT_FALSE(isWrittenAfter(1));
  // Any message that auto-battle doesn't send shows that the player is back.
  server->receive(session, c2s::heart_beat{});
  EXPECT_TRUE(isWrittenAfter(1));
}

/// The computer's clock may be wrong at one login, and right at the next. Players must not find a server that is years older, or not open
/// yet.
TEST_F(AccountsOfPlayers, keepTheAgeOfTheirServerWhateverTheClockSays) {
  constexpr i64 year = 365 * Time::day;
  const auto dayOfServer = [this](const std::string& account, i64 ahead) {
    start();  // its clock begins at the same time whenever it is started
    the<Clock>().setWallTime(the<Clock>().wallTime() + double(ahead));
    server->login(account);
    return server->game->calendar.openDay;
  };
  constexpr i64 rightTime = 0;
  constexpr i64 twentyDaysLater = 20 * Time::day;
  for (const i64 error : {2 * Time::day, -12 * year, 12 * year}) {
    const std::string account = text("player%s", error);
    EXPECT_EQ(dayOfServer(account, error), 1) << error;
    EXPECT_EQ(dayOfServer(account, rightTime), 1) << error;
    EXPECT_EQ(dayOfServer(account, twentyDaysLater), 21) << error;
    if (std::abs(error) < year) continue;  // a clock that is some days ahead looks as if these days had passed
    EXPECT_EQ(dayOfServer(account, twentyDaysLater + error), 21) << error;
    EXPECT_EQ(dayOfServer(account, twentyDaysLater), 21) << error;
  }
}

/// Prizes that players left unclaimed on their last day come at the next login. The rules of that last day must decide which are due.
TEST_F(AccountsOfPlayers, haveUnclaimedPrizesJudgedByTheirLastDay) {
  static i64 judged;  // the day of the server whose rules were used
  const LastMinute part{[](Session&, const PlayerFacts& lastDay) {
    judged = lastDay.openDay();
    return false;  // there is no prize to hand out
  }};
  for (const i64 days : {5, 40}) {
    const std::string account = text("player%s", days);
    start();
    server->login(account);
    start();
    the<Clock>().step(double(days * Time::day));
    judged = 0;
    server->login(account);
    EXPECT_EQ(judged, 1) << days;
  }
}

/// All points in time that a part of the saved account names, in seconds since 1970.
static std::vector<double> momentsIn(const std::string& account, std::string_view part) {
  const size_t begin = account.find(part);
  const std::string line = account.substr(begin, account.find('\n', begin) - begin);
  static const std::regex moment("=(1[0-9]{9})");
  std::vector<double> all;
  for (std::sregex_iterator at(line.begin(), line.end(), moment), end; at != end; ++at) all.push_back(std::stod((*at)[1]));
  return all;
}
/// While the computer's clock is far ahead, accounts keep distant dates: when a boss comes back, when an event was last joined, since when
/// experience gathers. Once the clock is right again, players must not have to wait for those dates.
TEST_F(AccountsOfPlayers, doNotWaitForTimesOfAWrongClock) {
  constexpr i64 boss = 3810200, expBead = 35010010;
  // the keys of the moments since which experience gathers in the bead and in the grail
  constexpr std::pair<ModuleType, i64> gathersSince[] = {{MODULE_TYPE_EXP_BEAD, EXP_BEAD_SINCE},
                                                         {MODULE_TYPE_ONHOOK_EXP, ONHOOK_EXP_CLAIMED}};
  const auto letASecondPass = [this] {
    the<Clock>().step(1);
    server->game->tick(1);
  };
  start();
  const double now = the<Clock>().wallTime();
  const double wrongTime = now + 100 * Time::day;
  the<Clock>().setWallTime(wrongTime);
  auto& session = server->login(readyAccount);
  letASecondPass();
  keepBossAway(session, boss, Time::hour);
  EXPECT_FALSE(bossStands(session, boss));
  countEvent(session, NightBattles);
  Belongings(session).put({.item_type = expBead, .grid = 1, .package_type = PACKAGE_TYPE_EXP_BEAD});
  for (auto [module, since] : gathersSince) setModule(session, module, since, i64(wrongTime));

  start();  // with the right time
  auto& later = server->login(readyAccount);
  letASecondPass();
  EXPECT_TRUE(bossStands(later, boss));
  countEvent(later, NightBattles);  // counts as another battle, though the last one has a date in the future
  EXPECT_EQ(moduleValue(later, MODULE_TYPE_ACHIEVEMENT, NightBattles), 2);
  EXPECT_EQ(moduleValue(later, MODULE_TYPE_PERSSON_BOSS, boss), 0) << "the client still shows the boss as dead";
  for (auto [module, since] : gathersSince) EXPECT_LT(double(moduleValue(later, module, since)), now + Time::hour) << module;
  const std::string saved = later.character.write();
  for (const std::string_view part : {"Auction\t", "Bosses\t", "Festivals\t"})
    for (const double moment : momentsIn(saved, part)) EXPECT_LT(moment, now + 50 * Time::day) << part;
}
/// The tables of a new version may lack items that a player owns. The player must still get into the game and hunt there.
TEST_F(AccountsOfPlayers, openEvenIfTheTablesLackTheirItems) {
  start();
  std::set<std::string> owned;
  auto& session = server->login(readyAccount);
  Belongings own(session);
  own.give(22011010);  // a bead in the bag, which the samsara page offers to players of a high level
  setModule(session, MODULE_TYPE_SAMSARA, SAMSARA_LEVEL, 50);
  for (auto& [package, items] : own.packages())
    for (auto& [cell, item] : items) owned.insert(std::to_string(item.item_type));
  const std::string table = the<Files>().read("config/ItemTypeData.tsv").value();
  std::string withoutOwned;
  for (auto line : split(table, "\n")) {
    const auto types = split(line.substr(0, line.find('\t')), " ");  // mostly one, or else one for each job
    const bool isOwned = std::ranges::any_of(types, [&](auto type) { return owned.contains(std::string(type)); });
    if (!isOwned) withoutOwned += text("%s\n", line);
  }
  EXPECT_LT(withoutOwned.size(), table.size());
  start();
  the<ConfigManager>().replace("ItemTypeData", withoutOwned);
  auto& later = server->login(readyAccount);
  World(later).enterField();
  World(later).beatFoes(deadly);
}

/// After its first four weeks, an account's server must be merged with others, and again every five weeks.
TEST_F(AccountsOfPlayers, haveServersThatMergeAfterFourWeeks) {
  start();
  server->login("明月");
  struct Case {
    i64 daysLater, mergeCount, mergeDay;
  };
  for (auto& c : {Case{27, 0, 0}, {1, 1, 1}, {34, 1, 35}, {1, 2, 1}}) {
    the<Clock>().step(double(c.daysLater * Time::day));
    server->accounts->tick();
    const auto& calendar = server->game->calendar;
    EXPECT_EQ(std::pair(calendar.mergeCount, calendar.mergeDay), std::pair(c.mergeCount, c.mergeDay)) << calendar.openDay;
  }
}

/// Midnight may come between any two steps of the server. The new day must begin once, not twice.
TEST_F(AccountsOfPlayers, beginEachDayOnce) {
  start();
  auto& session = server->login("明月");
  const auto days = [&] { return moduleValue(session, MODULE_TYPE_LOGIN_DAYS, LOGIN_DAYS_TOTAL); };
  const i64 before = days();
  server->accounts->tick();
  the<Clock>().step(Time::day);
  for (int times = 0; times < 2; ++times) {
    server->game->tick(0.02);
    server->accounts->tick();
  }
  EXPECT_EQ(days(), before + 1);
}

/// Each account has a server of its own age. Players who log in after somebody else must find their own server.
TEST_F(AccountsOfPlayers, haveServersOfDifferentAge) {
  start();
  server->login("明月");
  EXPECT_EQ(server->game->calendar.openDay, 1) << "a newcomer's server opens today";
  server->login(readyAccount);
  EXPECT_EQ(server->game->calendar.openDay, ServerCalendar().openDay) << "the ready character's server is some days old";
}

TEST_F(AccountsOfPlayers, keepTheirStrength) {
  const auto power = [](Session& s) { return ServerPlayer(s).character(OfPlayer).getAttr(ROLEATTRIB_COMBAT_POWER); };
  start();
  auto& session = server->login(readyAccount);
  session.character.part<s2c::addition_info>().level = List(10, 50);  // all ten pieces of gear are enhanced to level 50
  const i64 before = power(session);
  updateAttributes(session);
  const i64 raised = power(session);
  EXPECT_GT(raised, before);
  start();  // a new server, which reads the account that the old one has saved
  EXPECT_EQ(power(server->login(readyAccount)), raised);
}

/// A war changes whom players attack. Players who close the game during a war must find their own choice again afterwards.
TEST_F(AccountsOfPlayers, keepTheirPkModeAfterAWar) {
  const auto mode = [](Session& s) { return s.character.part<Characters>().role.getAttr(ROLEATTRIB_PK_MODE); };
  start();
  auto& session = server->login(readyAccount);
  setAttributes(session, OfPlayer, {ROLEATTRIB_PK_MODE}, {PK_MODE_JUSTICE});
  World(session).enterMap(NightFightConst::nightMap);
  EXPECT_NE(mode(session), PK_MODE_JUSTICE);
  start();
  auto& later = server->login(readyAccount);
  World(later).enterField();
  EXPECT_EQ(mode(later), PK_MODE_JUSTICE);
}

/// An old account may name a camp on the cross server as the field to which the player returns. The player must come out at home.
TEST_F(AccountsOfPlayers, returnFromACampOnTheCrossServer) {
  constexpr i64 camp = 2001, dungeon = 708;
  for (const i64 savedMap : {camp, mainTown, dungeon}) {
    const bool wasInTown = savedMap == mainTown;
    const bool wasInFight = savedMap == dungeon;
    start();
    const std::string wayBack = text("{map=%s,cell={x=30,y=30}}", camp);
    Files::write(folder.path / "accounts" / md5("老玩家"), text(R"(World::Stay	{map=%s,at={x=30,y=30},back=%s,field=%s,fights=%s}
person	{id=1011,job=2,sex=1,level=100,name="老玩家",since=1798094989.7,firstLevel=1}
)",
                                                                savedMap, wayBack, wayBack, wasInFight ? "true" : "false"));
    World world(server->login("老玩家"));
    const bool isInTown = world.getMap() == mainTown;
    EXPECT_EQ(isInTown, wasInTown);
    world.leaveTown();  // from the town, this leads to the saved field; elsewhere it does nothing
    EXPECT_FALSE(isAcrossServers(world.getMap())) << savedMap;
    EXPECT_NE(world.getMap(), dungeon);
  }
}

/// Earlier servers named the parts of an account after their structs, and some also after their source files. All of these must still be
/// readable.
TEST_F(AccountsOfPlayers, areReadInTheFormsOfEarlierServers) {
  start();
  Files::write(folder.path / "accounts" / md5("老玩家"),
               R"(Belongings::Owned	{packages={[1]={[1]={item_id=2,item_type=60020001,item_num=7,grid=1}}},lastId=2}
World::Stay	{map=101,at={x=7,y=99}}
person	{id=1011,job=2,sex=1,level=17,name="老玩家",since=1798094989.7,firstLevel=1}
qngame/Task/server.cpp Tasks	{main={id=100003,state=1,done=0}}
qngame/dungeons/PracticeRoom/server.cpp Stay	{map=102,seconds=5}
s2c::hero_horse_info	{level=4}
std::vector<Festival>	{{id=3,begin=1,end=4102444800}}
)");
  auto& session = server->login("老玩家");
  EXPECT_EQ(session.character.job, 2);
  EXPECT_EQ(Belongings(session).count(stone), 7);
  EXPECT_EQ(World(session).getMap(), 101);
  EXPECT_EQ(mainTaskOf(session), 100003);
  EXPECT_EQ(session.character.part<s2c::hero_horse_info>().level, 4);
  EXPECT_EQ(ServerPlayer(session).festivals().front().id, 3);

  // Each former name must still lead to exactly one part.
  for (std::string_view name : {"Advances",
                                "ArtsLines",
                                "Belongings::Owned",
                                "BoneLevels",
                                "Characters",
                                "DigGrid",
                                "HeroSettings",
                                "Modules",
                                "SamsaraRecasts",
                                "Shown",
                                "Skills",
                                "Today",
                                "World::Stay",
                                "localserver/belongings.cpp OwnHero",
                                "person",
                                "qngame/ActManager/server.cpp LastStages",
                                "qngame/Arena/serverAcross.cpp Weeks",
                                "qngame/Arena/serverAtHome.cpp Contest",
                                "qngame/BossSystem/server.cpp Bosses",
                                "qngame/PaiMai/server.cpp Auction",
                                "qngame/PracticeRoom/server.cpp Stay",
                                "qngame/Skill/server.cpp HeroSkills",
                                "qngame/TargetTask/server.cpp LastSeen",
                                "qngame/Treasure/server.cpp Digging",
                                "qngame/XunbaoTZ/server.cpp GiftWindow",
                                "qngame/ZhuanSheng/server.cpp Turns",
                                "qngame/shared/character/server.cpp Growth",
                                "qngame/shared/world/server.cpp Running",
                                "s2c::S2C_HERO_SKIN_INFO",
                                "s2c::S2C_HERO_SKIN_SHOW",
                                "s2c::S2C_MAGIC_WEAPON_INFO",
                                "s2c::addition_info",
                                "s2c::guild_info",
                                "s2c::hero_addition_info",
                                "s2c::hero_ming_wen_suit_info",
                                "s2c::hero_spirit_etc",
                                "s2c::hero_sx_addition_info",
                                "s2c::hero_wings_info",
                                "s2c::horse_info",
                                "s2c::meridians_all_level_info",
                                "s2c::meridians_suit_info",
                                "s2c::mw_suit_info",
                                "s2c::online_today",
                                "s2c::spirit_etc",
                                "s2c::user_arena_info",
                                "s2c::user_pet_data",
                                "s2c::user_pet_info",
                                "s2c::user_sx_addition_info",
                                "s2c::wings_info"})
    EXPECT_EQ(std::ranges::count(KeptBase::inOrder(), KeptBase::nameOf(name), &KeptBase::name), 1) << name;
}

/// Earlier servers stacked pieces of gear, so that a player who put on one wore all of them. Such stacks must be taken apart.
TEST_F(AccountsOfPlayers, neverStackGear) {
  constexpr i64 rune = 31010010, sword = 1011070;
  start();
  Belongings own(server->login("明月"));
  own.put({.item_type = rune, .item_num = 3, .grid = 1, .package_type = PACKAGE_TYPE_RUNE_STORAGE});
  own.put({.item_type = sword, .item_num = 2, .grid = 1, .package_type = PACKAGE_TYPE_NORMAL});
  start();
  const auto now = Belongings(server->login("明月")).packages();
  EXPECT_EQ(now.at(PACKAGE_TYPE_RUNE_STORAGE).size(), 3u);
  EXPECT_EQ(now.at(PACKAGE_TYPE_NORMAL).size(), 2u);
}

/// Chests of earlier servers gave pieces that belong to no job and could never be raised. They must become pieces for the player's job.
TEST_F(AccountsOfPlayers, replacePiecesThatBelongToNoJob) {
  constexpr i64 mask = 11030010, place = 3, level = 1;
  start();
  Belongings(server->login("明月")).put({.item_type = mask, .grid = place, .package_type = PACKAGE_TYPE_RXSZ});
  start();
  auto& who = server->login("明月");
  EXPECT_EQ(Belongings(who).packages().at(PACKAGE_TYPE_RXSZ).at(place).item_type,
            getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, place, level, playerOf(who)));
}

/// When stacks are taken apart in a full bag, rare pieces must take the place of ordinary ones, which move to the storage for boss prizes.
TEST_F(AccountsOfPlayers, loseNothingWhenStacksAreTakenApart) {
  constexpr i64 sword = 1011070;
  start();
  auto& who = server->login("明月");
  Belongings own(who);
  constexpr i64 place = 3, level = 1;
  const i64 rare = getTheLegendEquipIdByRules(ITEM_SORT_RXSZ, place, level, playerOf(who));
  while (const auto cell = own.freeCell()) {  // the first stack is rare, and all others are swords
    const i64 type = own.count(rare) ? sword : rare;
    own.put({.item_type = type, .item_num = 2, .grid = *cell, .package_type = PACKAGE_TYPE_NORMAL});
  }
  const auto piecesOf = [](const Belongings& all, i64 type) {
    i64 pieces = 0;
    for (auto& [package, items] : all.packages())
      for (auto& [cell, item] : items)
        if (item.item_type == type) pieces += item.item_num;
    return pieces;
  };
  const i64 rares = piecesOf(own, rare);
  const i64 swords = piecesOf(own, sword);
  start();
  const Belongings now(server->login("明月"));  // the login takes the stacks apart, since equipment no longer lies in stacks
  EXPECT_EQ(piecesOf(now, rare), rares);
  EXPECT_EQ(piecesOf(now, sword), swords);
}

/// Accounts hold each field under its name. A renamed field loses its value unless a kept::Renamed says its former name. A field that has
/// changed from a number to a text makes the whole account unreadable.
TEST(KeptFields, keepTheirNamesAndKinds) {
  std::set<std::string> now, listed;
  for (auto* part : KeptBase::inOrder()) {
    std::string fields(part->name);
    part->how.listFields(fields);
    now.insert(fields);
  }
  const auto file = Files::readAt("tests/kept.txt").value();
  for (auto line : split(file, "\n")) listed.emplace(line);
  std::vector<std::string> changed;
  std::ranges::set_symmetric_difference(now, listed, std::back_inserter(changed));
  EXPECT_EQ(changed, std::vector<std::string>())
      << "Players would lose what these fields hold. A new field belongs into tests/kept.txt, a renamed one needs a kept::Renamed; one of\n"
         "another kind needs another name: accounts of those who play hold the old one.";
}

/// The client must receive at the login what the account keeps. Otherwise, pages stay empty until something changes.
TEST(KeptFields, areSentToTheClientAtTheLogin) {
  const std::set<std::string_view> askedForByTheirPages{"arena_challenge_record", "cz_blind_box_info", "king_challenge_record"};
  TestClient client;
  client.login();
  std::set<MsgId> sent;
  Session entering(client.getServer(), [&](MsgId id, const Bytes&) { sent.insert(id); });
  for (auto* part : OnEnter::inOrder()) part->tell(entering);
  std::set<std::string_view> missing;
  for (auto& [id, handler] : the<Network>().all())
    for (auto* kept : KeptBase::inOrder()) {
      const auto name = handler.info->name;
      const auto formerName = kept->before;
      const bool isKept = name == kept->name || name == formerName;
      if (isKept && !sent.contains(id)) missing.insert(name);
    }
  EXPECT_EQ(missing, askedForByTheirPages)
      << "their pages are empty after a login until an OnEnter sends these: s.send(s.character.part<...>());";
}

/// A damaged account must be kept aside, and the player must be able to go on with the copy from the login before.
TEST_F(AccountsOfPlayers, areReplacedByTheirCopyIfDamaged) {
  const auto file = folder.path / "accounts" / md5("明月");
  const auto refusal = [&] {
    try {
      server->accounts->load("明月");
    } catch (const Error& e) { return std::string(e.what()); }
    return std::string();
  };
  start();
  Belongings(server->login("明月")).give(stone, 7);
  start();
  Belongings(server->login("明月")).give(stone, 7);  // 14 in all; the copy that is made at each login has 7
  server.reset();
  const std::string whole = Files::readAt(file).value();
  const auto replaced = [&](std::string_view was, std::string_view is) {
    return std::string(whole).replace(whole.find(was), was.size(), is);
  };
  const std::string ofNoJob = replaced("{id=1011,job=", "{id=1011,job=7");  // no job has such a number
  for (const std::string& spoilt : {std::string(), replaced("item_num=", "item_num{"), ofNoJob}) {
    Files::write(file, spoilt);
    start();
    EXPECT_NE(refusal().find("存档无法读取"), std::string::npos);
    the<ErrorLog>().reports.clear();
    EXPECT_EQ(Belongings(server->login("明月")).count(stone), 7);
    server.reset();
  }
  std::vector<std::string> kept;
  for (auto& entry : std::filesystem::directory_iterator(folder.path / "accounts/unreadable")) kept.push_back(*Files::readAt(entry));
  EXPECT_EQ(kept.size(), 3u);

  // If the copy is damaged, too, the account must stay as it is.
  Files::write(folder.path / "accounts/before" / file.filename(), ofNoJob);
  Files::write(file, "nothing");
  start();
  EXPECT_NE(refusal().find("存档无法读取"), std::string::npos);
  EXPECT_EQ(Files::readAt(file), "nothing");
}

/// While the disk is full, nobody else must get in: the current player's progress would be lost. The account must be written as soon as the
/// disk has room again.
TEST_F(AccountsOfPlayers, surviveAFullDisk) {
  start();
  auto& session = server->login("明月");
  const auto newFile = folder.path / "accounts" / (md5("明月") + ".new");
  std::filesystem::create_directory(newFile);  // since a folder has its name, the file can't be written, as on a full disk
  Belongings(session).give(stone, 7);
  const auto letAMinutePass = [&] {
    the<Clock>().step(60);
    server->accounts->tick();
  };
  letAMinutePass();
  EXPECT_NE(the<ErrorLog>().reports.at(0).find("can't be written: Is a directory"), std::string::npos);
  EXPECT_THROW(server->accounts->load("another"), Error);
  EXPECT_EQ(session.character.name, "明月");
  std::filesystem::remove(newFile);
  letAMinutePass();
  start();
  EXPECT_EQ(Belongings(server->login("明月")).count(stone), 7);
}

TEST_F(AccountsOfPlayers, onlyOnePlaysAtATime) {
  start();
  auto& first = server->login("明月");
  auto& second = server->login("清风");
  EXPECT_FALSE(first.inGame);
  EXPECT_TRUE(second.inGame);
  const i64 level = second.character.level;
  // The first player must neither enter with the second one's character, nor change it.
  server->receive(first, c2s::enter_game{second.character.id});
  EXPECT_FALSE(first.inGame);
  EXPECT_EQ(second.character.level, level);
  start();
  EXPECT_EQ(server->login("明月").character.name, "明月");
}
TEST_F(AccountsOfPlayers, aVictorGetsPrizesEvenIfAnotherPlayerLogsIn) {
  constexpr i64 tower = 436, boss = 3810200;
  start();
  auto& session = server->login(readyAccount);
  const std::string victor = session.character.name;
  int prizes = 0;
  const auto give = [&](Session& s, const DungeonEnd& end) { prizes += end.won && s.character.name == victor; };
  ASSERT_TRUE(enterDungeon(session, {.map = tower, .foes = {{boss}}, .toLoot = timeToLoot, .ended = give}));
  World(session).beatFoes(deadly);
  server->game->tick(0.1);
  EXPECT_EQ(prizes, 0);
  server->login("清风");
  EXPECT_EQ(prizes, 1);
  server->login(readyAccount);
  server->game->tick(10);
  EXPECT_EQ(prizes, 1);
}

TEST(AccountParts, areReadWhateverNumberTheyHold) {
  for (const double number : {0.1, 1798160400.55, 9007199254740994., -1e300, std::numeric_limits<double>::infinity(), std::nan("")}) {
    double read = 1;
    kept::read(read, readLiteral(kept::write(number), "a number"));
    EXPECT_EQ(read, std::isnan(number) ? 0 : std::clamp<double>(number, -greatestNumber, greatestNumber));
  }
}
namespace {
struct Turned {
  i64 turns = 0, days = 0;
  static constexpr kept::Renamed renamed[]{{.was = "rounds", .is = "turns"}};
};
}  // namespace
TEST(AccountParts, readAFieldUnderItsFormerName) {
  Turned now;
  kept::read(now, readLiteral("{rounds=7,days=2}", "an account"));
  EXPECT_EQ(std::pair(now.turns, now.days), std::pair(i64(7), i64(2)));
  kept::read(now, readLiteral("{rounds=7,turns=8}", "an account"));
  EXPECT_EQ(now.turns, 8);
}
/// A field of an account may have been a flag earlier and be a number now, or the reverse.
TEST(AccountParts, convertFlagsToNumbers) {
  struct Grown {
    bool seen = false;
    i64 times = 0;
  } now;
  kept::read(now, readLiteral("{seen=3,times=true}", "an account"));
  EXPECT_TRUE(now.seen);
  EXPECT_EQ(now.times, 1);
}
TEST(AccountParts, haveDifferentNames) {
  struct Other {};
  const auto startWithTwoOfOneName = [] {
    const Kept<Other> tasks{"Tasks"};  // the main tasks are kept under this name already
    try {
      KeptBase::check();
    } catch (const Error& e) { std::cerr << e.what(); }
    std::_Exit(0);
  };
  EXPECT_EXIT(startWithTwoOfOneName(), testing::ExitedWithCode(0), "two parts of accounts are called Tasks");
}
/// If two features both kept a plain List, they would write into the same one.
TEST(AccountParts, haveDifferentTypes) {
  const auto startWithTwoOfOneType = [] {
    const Kept<List> draws{"Draws"};
    const Kept<List> wishes{"Wishes"};
    try {
      KeptBase::check();
    } catch (const Error& e) { std::cerr << e.what(); }
    std::_Exit(0);
  };
  EXPECT_EXIT(startWithTwoOfOneType(), testing::ExitedWithCode(0), "Draws and Wishes|Wishes and Draws");
}
/// The part TimedGoals was called Shown in earlier accounts, which also wrote the name of a file before it. HintsShown is another part,
/// whose name only ends with that word.
TEST(AccountParts, areNotConfusedByACommonEnding) {
  struct Other {};
  /// Must run in a process of its own, so that the accounts of other tests don't get the part.
  const auto printNamesAndExit = [] {
    const Kept<Other> registered{"HintsShown"};
    constexpr std::string_view formerNameOfTimedGoals = "qngame/LTimeTarget/server.cpp Shown";
    std::cerr << KeptBase::nameOf("HintsShown") << ' ' << KeptBase::nameOf(formerNameOfTimedGoals);
    std::_Exit(0);
  };
  EXPECT_EXIT(printNamesAndExit(), testing::ExitedWithCode(0), "HintsShown TimedGoals");
}
