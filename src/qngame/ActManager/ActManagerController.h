#pragma once
#include "core/run/controller.h"
#include "qngame/ActManager/Act.h"
#include "qngame/ActManager/messages.h"
#include "qngame/shared/common/Events.h"

/// The acts as they stand for this player, and their badges. Both are worked out afresh when they are asked for after a change.
class ActManagerController : public BaseController {
 public:
  ActManagerController();
  void reset() override;
  const std::vector<Act>& getActs();
  const Act* findAct(i64 badge);
  bool check_red_dot(i64 badge);
  void setFirstClickTab(i64 badge);  // its page has been looked at
  void addBadge(i64 badge);
  void change();

 private:
  void onModule(const Event::ModuleInfoChange&) { change(); }
  void onSystem(const Event::SystemInfoChange&) { change(); }
  void onItems(const Event::UpdateItemEnd&) { change(); }
  void onBag(const Event::BagMoudel_SynchroEnd&) { change(); }
  void onDay(const Event::IsOtherDayChange&) { change(); }
  void onPlayer(const Event::PlayerDataUpdate& e);
  struct Badge {
    i64 judged = 0;  // after that many changes
    bool lit = false;
  };
  std::vector<Act> acts;
  std::map<i64, Badge> badges;
  std::vector<i64> seen;
  i64 changes = 1, listed = 0;
  Debounce tell{this, 0, [] { dispatch(Event::ActChange{}); }};
};
