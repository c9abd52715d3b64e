#include "core/ask/ask.h"

#include <gtest/gtest.h>

#include "localserver/testclient.h"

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

TEST(Asking, nobodyKnowsUntilOneReplies) {
  TestClient client;
  EXPECT_EQ(ask(Ask::howMany{21}), 0);
  ask(Ask::remember{"lost"});
  Knowing k;
  replies<&Knowing::howMany, &Knowing::remember>(&k);
  EXPECT_EQ(ask(Ask::howMany{21}), 42);
  ask(Ask::remember{"kept"});
  EXPECT_EQ(k.heard, "kept");
  EXPECT_THROW(replies<&Knowing::howMany>(&k), Error);
  client.restart();
  EXPECT_EQ(ask(Ask::howMany{21}), 0);
}
