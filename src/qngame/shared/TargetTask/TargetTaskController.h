#pragma once
#include "core/run/controller.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"

constexpr i64 killsOfLevel = 102;  // a type of goal that only some game servers count: kills of bosses of a certain level

/// What a goal asks for and how far the player is with it, for the texts of lists.
struct TargetTexts {
  i64 req_type = 0, req_value = 0, haveValue = 0, req_value2 = 0;
};

/// How far the player is with a goal, and how lists of goals write that.
class TargetTaskController : public BaseController {
 public:
  TargetTaskController();
  i64 getTargetTaskPro(i64 type, const List& params = {}, ModuleType counted = MODULE_TYPE_ACHIEVEMENT) const {
    return ::getTargetTaskPro(myself(), type, params, counted);
  }
  std::string getTheHaveValueDes(const TargetTexts& goal) const;  // "3/5", "1转5级/2转"
  std::string getTheReqValueDes(const TargetTexts& goal) const;   // "角色等级"

 private:
  void count_type_info(const s2c::count_type_info&) { the<FactsController>().change(); }
};
