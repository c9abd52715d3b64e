/*
 * Buys goods through recharge() and asks the client's questions about them, so the whole way from
 * the payment to the answers is tested. The clock is moved by hand to reach the end of a card.
 */
#include <gtest/gtest.h>

#include "core/data/gamedata.h"
#include "localserver/recharge.h"
#include "localserver/testclient.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Ask.h"

TEST(Privileges, comeWithWhatIsPaid) {
  TestClient client;
  client.login();
  // The step gives the client time to receive what the purchase changed.
  const auto buy = [&](i64 id) {
    recharge(client.session(), id);
    client.step(0.1);
  };
  // Taken before the first purchase, so the later comparison covers the diamonds of all of them.
  const i64 diamonds = the<MainPlayData>().getPlayerMoneyByType(Diamond);
  EXPECT_FALSE(ask(Ask::isHaveActSCZLTeQuan{3}));
  buy(2003);
  EXPECT_TRUE(ask(Ask::isHaveActSCZLTeQuan{3}));
  EXPECT_FALSE(ask(Ask::isActiveZanZu{2}));
  EXPECT_TRUE(ask(Ask::getSCZLIsRed{}));  // its award waits
  EXPECT_FALSE(ask(Ask::isGetAllZanZu{}));
  EXPECT_EQ(ask(Ask::getChongZhiMoudelData{3}), 98);

  buy(201);
  EXPECT_TRUE(ask(Ask::isJhZkorYk{1}));
  EXPECT_FALSE(ask(Ask::isJhZkorYk{2}));
  EXPECT_GT(the<MainPlayData>().getPlayerMoneyByType(Diamond), diamonds);
  buy(201);  // what is left of it stays
  the<GameData>().setServerTime(the<GameData>().getServerTime() + 13 * 86400);
  EXPECT_TRUE(ask(Ask::isJhZkorYk{1}));
  the<GameData>().setServerTime(the<GameData>().getServerTime() + 2 * 86400);
  EXPECT_FALSE(ask(Ask::isJhZkorYk{1}));
  // Must be ignored quietly: no error may reach the client.
  buy(299);  // no such goods
  EXPECT_EQ(client.errors(), std::vector<std::string>());
}
