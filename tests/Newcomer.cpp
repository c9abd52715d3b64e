#include <gtest/gtest.h>

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "localserver/testclient.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Task/taskController.h"

struct Newcomer : testing::Test, TestClient {
  /// Does what the screen invites a newcomer to do: follows popups, and presses flashing buttons in windows.
  void followInvitations() {
    auto& views = the<ViewManager>();
    if (views.isOpened("DeadView")) {
      click("DeadView", "btnTown");
      step(1);
    }
    for (auto [popup, button] :
         {std::pair("guide_map_open", "btnGoto"), {"guide_redPacket_view", "btnClose"}, {"guide_force_open", "imgbg"}})
      if (views.isOpened(popup)) {
        click(popup, button);
        step(1);
      }
    for (auto [page, button] : {std::pair("EnhancedView", "btnEnhanced"), {"JingJieView", "act_btn"}})
      if (views.isOpened(page)) {
        click(page, button);
        step(1);
      }
    for (auto* view : std::vector(views.getTopViews()))
      if (!view->getRow().sys_id.empty() || view->getRow().isModal()) view->close();
  }
  double longestWait = 0;  // the longest time that the player has stood in the field of a task without an enemy
  void watchAutoBattle(double seconds) {
    double waited = 0;
    for (; seconds > 0; seconds -= 0.1) {
      step(0.1);
      const auto* me = the<SceneController>().getMainPlayerSo();
      const bool waits = me && me->getStatesConsts() == States::Idle && !the<TargetController>().getNearestMonster();
      waited = waits && the<AIController>().getAIStata() == AI_STATA_TASK ? waited + 0.1 : 0;
      longestWait = std::max(longestWait, waited);
    }
  }
};
/// A player who only presses the main task, and what opens by itself, must not get stuck. The test ends at the first realm, since later
/// tasks are of the same kinds.
TEST_F(Newcomer, getsThroughTheFirstHourByPressingTheTask) {
  constexpr i64 last = 100020;
  login(Warrior, 1);
  std::map<i64, int> presses;
  for (const auto& tasks = the<taskController>(); tasks.getMainTaskId() && tasks.getMainTaskId() <= last;) {
    ASSERT_LE(++presses[tasks.getMainTaskId()], 40) << "a newcomer gets stuck at task " << tasks.getMainTaskId();
    followInvitations();
    click("HudMainTaskView", "task");
    watchAutoBattle(30);
  }
  EXPECT_LE(longestWait, 5);
  EXPECT_GE(the<MainPlayData>().level, 38);
  EXPECT_EQ(errors(), std::vector<std::string>());
}
TEST_F(Newcomer, seesNoBadgeForAClosedSystem) {
  for (i64 level : {1, 35, 65}) {
    restart();
    login(Mage, level);
    step(10);  // until each badge has been checked
    for (auto& [name, row] : the<ViewManager>().all())
      if (row->red_dot && !TransportUtil::is_open_sys(row->sys_id))
        EXPECT_FALSE(the<RedDotManager>().isRedById(row->red_dot))
            << name << " is closed to the player, but its badge is lit at level " << level;
  }
}
