#pragma once
#include "core/run/controller.h"
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Skill/skillMessages.h"

/// Announces reached tasks and new stages of the class change, and knows the titles of the stages.
class ChangeJobController : public BaseController {
 public:
  ChangeJobController();
  void init() override;
  void reset() override { asked = 0; }
  struct Title {
    std::string picture{};
    i64 effect = 0;  // where there is one, it replaces the picture
  };
  static Title getTitleImgByType(i64 job, i64 level);
  static std::string getViewTitleImgByType(i64 job, i64 level);
  bool getTheZhuanZhiRedState() { return change(); }
  bool getTheHeJiSkillRedState() { return combo(); }
  void raiseComboSkill(i64 level);  // asks for that level; a popup shows the skill once it has risen

 private:
  void on_tp_lv_up(const s2c::on_tp_lv_up& m);
  void onFacts(const Event::FactsChange&) { checkHaveFinishTask(); }
  void onSkill(const Event::SkillInfoChange& e);
  bool isWaiting(const Ask::getSubTaskFinishedNum& q);
  void checkHaveFinishTask();
  Judged change, combo;
  i64 asked = 0;  // the level of the combined skill that was asked for last
};
