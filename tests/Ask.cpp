#include "core/ask/ask.h"

#include <gtest/gtest.h>

#include "core/net/message.h"
#include "localserver/gameserver.h"
#include "localserver/testclient.h"
#include "qngame/shared/item/bagMessages.h"

namespace Ask {
struct howMany {
  using Answer = i64;
  i64 of = 0;
};
struct remember {
  using Answer = void;
  std::string what;
};
}  // namespace Ask

struct Knowing {
  i64 howMany(const Ask::howMany& q) { return 2 * q.of; }
  void remember(const Ask::remember& q) { heard = q.what; }
  std::string heard;
};

TEST(Asking, aQuestionHasOneAnswerOrReturnsZero) {
  TestClient client;
  EXPECT_EQ(ask(Ask::howMany{21}), 0);
  ask(Ask::remember{"lost"});
  Knowing k;
  replies<&Knowing::howMany, &Knowing::remember>(&k);
  EXPECT_EQ(ask(Ask::howMany{21}), 42);
  ask(Ask::remember{"kept"});
  EXPECT_EQ(k.heard, "kept");
  EXPECT_THROW(replies<&Knowing::howMany>(&k), Error);  // somebody answers this question already
  client.restart();
  EXPECT_EQ(ask(Ask::howMany{21}), 0);
}

/// Only the client answers an ask(). A rule that asks on the server's side would always get "no", and refuse what its page allows.
TEST(Asking, askingOnTheServersSideIsAnError) {
  TestClient client;
  client.login();
  Knowing k;
  replies<&Knowing::howMany>(&k);
  const auto askWhenTheServerSends = [](MsgId, const Bytes&) { ask(Ask::howMany{21}); };
  Session curious(client.getServer(), askWhenTheServerSends);
  curious.loggedIn = curious.inGame = true;
  // The server refuses this request, and sends that to the session above.
  client.getServer().received(curious, messageId<c2s::use_item>(), codec::encode(c2s::use_item{}));
  ASSERT_EQ(client.errors().size(), 1u);
  EXPECT_TRUE(client.errors()[0].starts_with("an ask() on the server's side")) << client.errors()[0];
  client.errors().clear();
  EXPECT_EQ(ask(Ask::howMany{21}), 42) << "the client's own questions are still refused after the server's turn";
}
