#pragma once
#include "core/run/controller.h"
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/Skill/skillMessages.h"

/// The class change raises a character's job stage by stage, and each stage has a title. This announces reached tasks and new stages.
class ChangeJobController : public BaseController {
 public:
  ChangeJobController();
  void init() override;
  void reset() override { requestedLevel = 0; }
  struct Title {
    std::string picture{};
    i64 effect = 0;  // an effect that replaces the picture; 0: none
  };
  static Title getTitleImgByType(i64 job, i64 level);
  static std::string getViewTitleImgByType(i64 job, i64 level);
  bool getTheZhuanZhiRedState() { return isChangeReady(); }
  bool getTheHeJiSkillRedState() { return isComboReady(); }
  void raiseComboSkill(i64 level);  // asks the server for that level, and shows the skill in a popup once it is reached

 private:
  void on_tp_lv_up(const s2c::on_tp_lv_up& m);
  void onFacts(const Event::FactsChange&) { checkHaveFinishTask(); }
  void onSkill(const Event::SkillInfoChange& e);
  bool isTaskOpen(const Ask::getSubTaskFinishedNum& q);
  void checkHaveFinishTask();
  Judged isChangeReady, isComboReady;  // whether the player can do something for the class change, or raise the combined skill
  i64 requestedLevel = 0;              // the level last requested for the combined skill
};
