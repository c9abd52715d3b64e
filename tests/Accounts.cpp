#include <gtest/gtest.h>

#include "core/account/connection.h"
#include "core/data/config.h"
#include "core/path/resmanager.h"
#include "localserver/accounts.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/temporaryfolder.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"
#include "qngame/growth/ForgingSystem/messages.h"
#include "qngame/screen/Login/messages.h"

namespace {
/// The local server as its own program runs it, from one start to the next.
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
    Session& login(const std::string& account) {
      auto& session = game->connect([](MsgId, const Bytes&) {});
      const auto say = [&](const auto& m) { game->received(session, messageId<std::remove_cvref_t<decltype(m)>>(), codec::encode(m)); };
      say(c2s::auth{.account = account});
      say(c2s::enter_game{game->character.id});
      EXPECT_TRUE(session.inGame);
      EXPECT_EQ(the<ErrorLog>().reports, std::vector<std::string>());
      return session;
    }
    ::Run run;
    std::unique_ptr<GameServer> game;
    std::unique_ptr<Accounts> accounts;
  };
  void start() { server.reset(), server = std::make_unique<Server>(folder.path); }
  const TemporaryFolder folder;
  std::unique_ptr<Server> server;
};
}  // namespace

TEST_F(AccountsOfPlayers, beginFromNothingAndStay) {
  start();
  auto& session = server->login("明月/../\"1");
  const auto& c = server->game->character;
  EXPECT_EQ(c.name, "明月/../\"1");
  EXPECT_EQ(c.level, 1);
  EXPECT_EQ(server->game->calendar.openDay, 1);
  EXPECT_EQ(Belongings(session).money(Diamond), 0);
  gainExperience(session, 100000);
  Belongings(session).give(60020001, 7);
  const i64 id = c.id, level = c.level;
  const std::string whole = c.write();
  EXPECT_NE(whole.find("\nqngame/Task/server.cpp Tasks\t"), whole.npos);  // known by it for ever, wherever the file stands
  EXPECT_GT(level, 1);

  start();
  EXPECT_EQ(server->login("ready").character.level, 100);
  EXPECT_GT(Belongings(*server->game->getSessions().front()).money(Diamond), 0);

  start();
  the<Clock>().step(86400);
  auto& later = server->login("明月/../\"1");
  EXPECT_EQ(later.character.id, id);
  EXPECT_EQ(later.character.level, level);
  EXPECT_EQ(Belongings(later).count(60020001), 7);
  EXPECT_EQ(server->game->calendar.openDay, 2);
  const std::string again = later.character.write();
  EXPECT_EQ(std::ranges::count(again, '\n'), std::ranges::count(whole, '\n'));
}

TEST_F(AccountsOfPlayers, comeBackAsStrongAsTheyLeft) {
  const auto power = [](Session& s) { return ServerPlayer(s).who(false).getAttr(ROLEATTRIB_COMBAT_POWER); };
  start();
  auto& session = server->login("ready");
  session.character.part<s2c::addition_info>().level = List(10, 50);
  const i64 before = power(session);
  tellFight(session);
  const i64 left = power(session);
  EXPECT_GT(left, before);
  start();
  EXPECT_EQ(power(server->login("ready")), left);
}
