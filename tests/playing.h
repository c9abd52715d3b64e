#pragma once
#include <gtest/gtest.h>

#include "localserver/testclient.h"
#include "platform/widget/screen.h"

/// A client that plays a test. An error that the test doesn't expect fails it.
struct Playing : testing::Test, TestClient {
  ~Playing() override { EXPECT_EQ(errors(), std::vector<std::string>()); }
  void goToTown();  // where nobody fights; elsewhere the hero kills monsters, and their prizes would mix with those of the test
  /// Shows the client that the player is there. After ten minutes without a touch, it would send them hunting.
  static void sitBeforeTheScreen() { the<Screen>().touchMoved(0, 0); }
  static bool isOpen(std::string_view view) { return the<ViewManager>().isOpened(view); }
  bool comes(std::string_view popup);  // closes the popups that come before this one, and returns whether it appears
  void closePopups();                  // closes all popups that open by themselves, one after the other
};
