#include "core/run/game.h"
#include "localserver/recharge.h"
#include "playing.h"

struct PaidWhileAway : Playing {};

/// Players pay on the platform's own page. Back in the game, they must read once that it has worked.
TEST_F(PaidWhileAway, isAnnouncedOnceOnReturn) {
  constexpr i64 thirtyYuan = 102;
  login();
  const auto told = [this] { return comes("QuestionView") ? text("QuestionView", "lab") : ""; };
  recharge(session(), thirtyYuan);
  step(1);
  line().cut();
  step(8);
  EXPECT_EQ(told(), "") << "the player has seen it arrive";
  the<Game>().applicationDidEnterBackground();
  recharge(session(), thirtyYuan);
  recharge(session(), thirtyYuan);
  the<Clock>().step(61);
  the<Game>().applicationWillEnterForeground();
  step(8);
  EXPECT_NE(told().find("60元"), std::string::npos);
  the<ViewManager>().close("QuestionView");
  restart();
  login();
  EXPECT_EQ(told(), "");
}
