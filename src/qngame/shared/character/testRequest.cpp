#include "core/account/connection.h"
#include "core/ask/corequestions.h"
#include "heldline.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/growth/JingJie/messages.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/GameConsts.h"
#include "seen.h"

namespace {
struct Requests : Playing {
  Requests() {
    login(Warrior, 1);  // a beginner, whose request is refused
    button.setSize(100, 40);
    button.setOrder(9999);  // in front of all windows
    button.clicked = [this] { request<c2s::up_jing_jie_level>(W{&button}); };
  }
  /// How many requests leave when the player presses.
  size_t press() {
    the<Screen>().click(button);
    return sent<c2s::up_jing_jie_level>().size();
  }
  Widget& button = the<Screen>().getRoot().add(std::make_unique<Widget>(Widget::Kind::Button, "ask"));
};
}  // namespace

TEST_F(Requests, aButtonRestsUntilTheServerHasAnswered) {
  for (int again = 0; again < 2; ++again) {
    EXPECT_EQ(press(), 1u);
    EXPECT_EQ(press(), 0u);
    server(s2c::role_attrib{OfPlayer, {ROLEATTRIB_COMBAT_POWER}, {100 + again}});  // this isn't the answer
    button.setEnabled(true);                                                       // as when its page is drawn anew
    EXPECT_EQ(press(), 0u);
    EXPECT_TRUE(tipsSeen(*this).empty());
    step(0.2);
    EXPECT_EQ(tipsSeen(*this).size(), 1u);  // the answer: the server refuses a beginner
  }
}
TEST_F(Requests, buttonsMayRestOnAfterTheAnswer) {
  Widget other(Widget::Kind::Button, "other");
  const std::vector<W> both{W{&other}, W{&button}};
  restUntilAnswer(both, [both] {
    for (W each : both) each->rest(1);
  });
  step(0.2);
  EXPECT_EQ(press(), 0u);
  step(1);
  EXPECT_EQ(press(), 1u);
}
TEST_F(Requests, aCallbackNeedsAButton) {
  EXPECT_THROW(restUntilAnswer({}, [] {}), Error);
}
/// Players who could press again would pay twice: both requests arrive once the connection goes on.
TEST_F(Requests, aButtonRestsWhileTheConnectionHangs) {
  {
    const HeldLine line;
    for (int again = 0; again < 3; ++again) {
      the<Screen>().click(button);
      step(5);
    }
  }
  EXPECT_EQ(sent<c2s::up_jing_jie_level>().size(), 1u);
  step(0.2);
  EXPECT_EQ(press(), 1u);
}
/// A button no longer rests once its window has been closed and opened again. So a waiting sign covers all buttons while the connection
/// hangs.
TEST_F(Requests, aHangingConnectionHoldsUpAllButtons) {
  Widget& reopened = the<Screen>().getRoot().add(std::make_unique<Widget>(Widget::Kind::Button, "reopened"));
  reopened.setSize(100, 40);
  reopened.setPosition(200, 0);
  reopened.clicked = button.clicked;  // it does the same as `button`, but doesn't rest
  {
    const HeldLine line;
    press();
    step(1.5);
    EXPECT_NE(the<Screen>().click(reopened), "");  // click() returns why a touch doesn't reach the button
  }
  step(0.2);
  EXPECT_FALSE(isOpen("WaitView"));
  EXPECT_EQ(sent<c2s::up_jing_jie_level>().size(), 1u);
  EXPECT_EQ(the<Screen>().click(reopened), "");
}
/// On the way back from another server the connection ends, and the player comes to the login. There nobody answers what was asked before.
TEST_F(Requests, aLostAnswerDoesNotHoldUpTheLogin) {
  const HeldLine line;
  press();
  ask(Ask::onBackLogin{});
  step(1.5);
  EXPECT_TRUE(isOpen("LoginView"));
  EXPECT_FALSE(isOpen("WaitView"));
}
TEST_F(Requests, aNewConnectionFreesTheButton) {
  press();
  line().cut();
  step(2);
  EXPECT_EQ(press(), 0u);
  step(6);                                   // until the client is connected again
  for (int again = 0; again < 2; ++again) {  // answers on the new connection count as before
    EXPECT_EQ(press(), 1u);
    step(0.2);
  }
}
/// If a player presses as soon as the connection is back, the server first sends everything again. None of that may be taken for the answer
/// to the press. Here the answer is a refusal, which shows a tip.
TEST_F(Requests, aRequestDuringReconnectionGetsItsOwnAnswer) {
  line().atOnce = 20;  // messages that arrive in one frame
  the<Connection>().reconnection(true);
  for (int frames = 0; frames < 100 && isOpen("AutoConnectView"); ++frames) step(0.05);
  std::optional<size_t> tipsWhenReleased;
  send<c2s::up_jing_jie_level>();
  restUntilAnswer({W{&button}}, [&] { tipsWhenReleased = tipsSeen(*this).size(); });
  step(3);  // until the server has sent everything
  EXPECT_EQ(tipsWhenReleased, 1u) << "the refusal must have come before the button was released";
}
/// If players leave because nothing answers them, the next one's buttons mustn't wait for these answers.
TEST_F(Requests, anotherPlayersLoginFreesTheButton) {
  for (int times = 0; times < 3; ++times) request<c2s::up_jing_jie_level>(W{&button});
  ask(Ask::onBackLogin{});
  login();
  step(4);                                   // until the server has sent everything
  sent<c2s::up_jing_jie_level>();            // forgets the first player's requests
  for (int again = 0; again < 2; ++again) {  // the answer to the first press frees the button for the second
    EXPECT_EQ(press(), 1u);
    step(0.2);
  }
}
