#pragma once
#include <gtest/gtest.h>

#include "localserver/testclient.h"
#include "platform/widget/screen.h"

/// A client for tests that play the game. Errors that are left in errors() at the end fail the test. If it causes some on purpose, it takes
/// them out:
///   EXPECT_EQ(std::exchange(errors(), {}), std::vector<std::string>{"Faulty: no luck"});
/// To play on another day, use playOn() (later.h) or the calendar (localserver/testclient.h).
struct Playing : testing::Test, TestClient {
  ~Playing() override {
    EXPECT_EQ(errors(), std::vector<std::string>())
        << "nobody expected these errors; a test that causes them must take them out of errors()";
  }
  void goToTown();  // where nobody fights; elsewhere the hero kills monsters, and their prizes would mix with those of the test
  /// Shows the client that the player is there. After ten minutes without a touch, it would send them hunting.
  static void sitBeforeTheScreen() { the<Screen>().touchMoved(0, 0); }
  static bool isOpen(std::string_view view) { return the<ViewManager>().isOpened(view); }
  bool comes(std::string_view popup);  // waits for this popup, closes those that come before it, and returns whether it appears
  void closePopups();                  // closes all popups that open by themselves, one after the other
};
