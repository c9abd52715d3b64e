#include <gtest/gtest.h>
#include "localserver/testclient.h"
#include "qngame/Task/taskController.h"
#include "qngame/shared/character/CharacterData.h"

struct Newcomer : testing::Test, TestClient {};
TEST_F(Newcomer, comesThroughAllMainTasksByPressingThem) {
  login(Warrior, 1);
  std::map<i64, int> presses;
  for (const auto& tasks = the<taskController>(); tasks.getMainTaskId();) {
    ASSERT_LE(++presses[tasks.getMainTaskId()], 40) << "no way on from task " << tasks.getMainTaskId();
    if (the<ViewManager>().isOpened("DeadView")) click("DeadView", "btnTown"), step(1);
    click("HudMainTaskView", "task");
    step(12);
  }
  EXPECT_GT(the<MainPlayData>().level, 10);
  EXPECT_EQ(errors(), std::vector<std::string>());
}
