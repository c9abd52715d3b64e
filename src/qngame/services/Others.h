/*
 * Two small controllers for target tasks and guides. They mostly note what they are told, in the
 * order of the calls and with repeats kept.
 */
#pragma once
#include "core/controller.h"
#include "qngame/services/CharacterData.h"
#include "qngame/services/RoleController.h"

enum TargetType : int {
  TARGET_TASK_10 = 10,
  TARGET_TASK_18 = 18,
  TARGET_TASK_21 = 21,
  TARGET_TASK_22 = 22,
  TARGET_TASK_28 = 28,
  TARGET_TASK_41 = 41
};
class TargetTaskController : public BaseController {
 public:
  /* Type 28 reads the hero's fight; any other number, listed above or not, reads the player's. */
  i64 getTargetTaskPro(int type) const { return type == TARGET_TASK_28 ? the<MainHeroData>().fight : the<MainPlayData>().fight; }
  void updateTargetTaskInfo(int type) { updated.push_back(type); }
  std::vector<int> updated;
};
class NoviceController : public BaseController {
 public:
  void startDoEvent(int guide) { log.push_back(text("start %s", guide)); }
  void markNovice(int guide) { log.push_back(text("done %s", guide)); }
  void startToDoTask() { log.push_back("task"); }
  std::vector<std::string> log;
};
constexpr int guide_role_jingjie = 31;
