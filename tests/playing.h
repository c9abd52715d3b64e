#pragma once
#include <gtest/gtest.h>

#include "localserver/testclient.h"

/// A client that plays a test; an error that the test did not expect fails it.
struct Playing : testing::Test, TestClient {
  ~Playing() override { EXPECT_EQ(errors(), std::vector<std::string>()); }
};
