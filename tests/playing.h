#pragma once
#include <gtest/gtest.h>

#include "localserver/testclient.h"
#include "localserver/world.h"
#include "localserver/worldstate.h"
#include "platform/widget/screen.h"
#include "qngame/shared/world/MainTown.h"

/// A client that plays a test; an error that the test did not expect fails it.
struct Playing : testing::Test, TestClient {
  ~Playing() override { EXPECT_EQ(errors(), std::vector<std::string>()); }
  /// Where nobody fights: on other maps the hero kills whoever comes near, and what that brings is told and counted.
  void goToTown() {
    session().character.passing<WorldState>().drops.clear();  // he would take it along
    World(session()).enterMap(mainTown);
    World(session()).healAll();
    step(0.1);
  }
  /// A player who has touched nothing for ten minutes is led away to hunt.
  static void sitBeforeTheScreen() { the<Screen>().touchMoved(0, 0); }
  static bool isOpen(std::string_view view) { return the<ViewManager>().isOpened(view); }
  /// Whether a popup has its turn, once those before it have been closed.
  bool comes(std::string_view popup) {
    constexpr int many = 40;
    auto& views = the<ViewManager>();
    for (int turn = 0; turn < many && !isOpen(popup); ++turn) {
      step(0.3);
      for (auto* view : std::vector(views.getTopViews()))
        if (view->isShow() && view->getRow().isPopup() && view->getName() != popup) view->close();
    }
    return isOpen(popup);
  }
};
