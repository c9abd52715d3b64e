#include "core/run/game.h"
#include "localserver/recharge.h"
#include "playing.h"

struct PaidWhileAway : Playing {};

/// Players pay on the platform's own page. Back in the game, they must read once that it has worked.
TEST_F(PaidWhileAway, isAnnouncedOnceOnReturn) {
  constexpr i64 thirtyYuan = 102;
  login();
  const auto message = [this] { return comes("QuestionView") ? text("QuestionView", "lab") : ""; };
  recharge(session(), thirtyYuan);
  step(1);
  line().cut();
  step(8);  // until the client is connected again
  EXPECT_EQ(message(), "") << "the player has seen it arrive";
  the<Game>().applicationDidEnterBackground();
  recharge(session(), thirtyYuan);
  recharge(session(), thirtyYuan);
  the<Clock>().step(61);  // after a minute away, the client needs a new connection
  the<Game>().applicationWillEnterForeground();
  step(8);
  EXPECT_NE(message().find("60元"), std::string::npos);
  the<ViewManager>().close("QuestionView");
  restart();
  login();
  EXPECT_EQ(message(), "");
}
