#pragma once
#include "core/run/controller.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/TargetTask/messages.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/common/Events.h"

/// What a goal asks and how far it is, for the texts of lists.
struct TargetTexts {
  i64 req_type = 0, req_value = 0, haveValue = 0, req_value2 = 0;
};

/// Tells those that have goals when what they measure has changed: each type once, however many changes a frame brings.
class TargetTaskController : public BaseController {
 public:
  TargetTaskController();
  i64 getTargetTaskPro(i64 type, const List& params = {}, ModuleType counted = {}) const {
    return ::getTargetTaskPro(myself(), type, params, counted);
  }
  void updateTargetTaskInfo(i64 type);
  std::string getTheHaveValueDes(const TargetTexts& goal) const;  // "3/5", "1转5级/2转"
  std::string getTheReqValueDes(const TargetTexts& goal) const;   // "角色等级"

 private:
  i64 getTodayOnLineTime(const Ask::getTodayOnLineTime&) { return myself().told<s2c::online_today>().at(myself().now()); }
  void onAsked(const Ask::updateTargetTaskInfo& q) { updateTargetTaskInfo(q.type); }
  void updateTargetTaskList(TargetRule::Source changed);
  void PlayerDataUpdate(const Event::PlayerDataUpdate& e) { updateTargetTaskList(e.key); }
  void HeroDataUpdate(const Event::HeroDataUpdate& e) { updateTargetTaskList(e.key); }
  void updateModulData(const Event::ModuleInfoChange& e) { updateTargetTaskList(e.type); }
  void onUpdateItem(const Event::UpdateItemEnd& e) { updateTargetTaskList(e.package_type); }
  void onSynchroEnd(const Event::BagMoudel_SynchroEnd& e) { updateTargetTaskList(e.package_type); }
  void updateSystemData(const Event::SystemInfoChange& e) { updateTargetTaskList(e.type); }
  void count_type_info(const s2c::count_type_info& m);
  void updateTargetInfo();
  std::deque<i64> updateCache;
  Timer updateTimer;
};
