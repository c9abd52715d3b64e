#pragma once
#include <gtest/gtest.h>

#include "localserver/testclient.h"
#include "platform/widget/screen.h"

/// A client that plays a test; an error that the test did not expect fails it.
struct Playing : testing::Test, TestClient {
  ~Playing() override { EXPECT_EQ(errors(), std::vector<std::string>()); }
  void goToTown();  // where nobody fights: on other maps the hero kills whoever comes near, and what that brings is told and counted
  /// A player who has touched nothing for ten minutes is led away to hunt.
  static void sitBeforeTheScreen() { the<Screen>().touchMoved(0, 0); }
  static bool isOpen(std::string_view view) { return the<ViewManager>().isOpened(view); }
  bool comes(std::string_view popup);  // whether it has its turn, once those before it have been closed
};
