#pragma once
#include <gtest/gtest.h>

#include "localserver/testclient.h"
#include "platform/widget/screen.h"

/// A client that plays a test; an error that the test did not expect fails it.
struct Playing : testing::Test, TestClient {
  ~Playing() override { EXPECT_EQ(errors(), std::vector<std::string>()); }
  void goToTown();  // nobody fights there; elsewhere the hero kills what comes near, and its prizes would mix with those of the test
  /// Tells the client that somebody is there: after ten minutes without a touch it would send the player hunting.
  static void sitBeforeTheScreen() { the<Screen>().touchMoved(0, 0); }
  static bool isOpen(std::string_view view) { return the<ViewManager>().isOpened(view); }
  bool comes(std::string_view popup);  // closes the popups that come before it, and returns whether it shows up
  void closePopups();                  // closes all that open by themselves, one after the other
};
