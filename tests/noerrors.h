#pragma once
#include <gtest/gtest.h>

#include "localserver/testclient.h"

/// For tests that open all windows. Any error fails them, except the error of the window "Faulty", which fails on purpose for another test.
inline void expectNoErrors(TestClient& client) {
  auto errors = std::exchange(client.errors(), {});
  std::erase(errors, "Faulty: no luck");
  EXPECT_EQ(errors, std::vector<std::string>());
}
