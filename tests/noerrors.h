#pragma once
#include <gtest/gtest.h>

#include "localserver/testclient.h"

/// For tests that open all windows: each error fails them but that of the window which another test has fail.
inline void expectNoErrors(TestClient& client) {
  auto errors = std::exchange(client.errors(), {});
  std::erase(errors, "Faulty: no luck");
  EXPECT_EQ(errors, std::vector<std::string>());
}
