#pragma once
#include "core/ask/corequestions.h"
#include "core/run/controller.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/FeatureQuestions.h"

/// Receives what the server sends about the player, the hero and itself, and puts it into MainPlayData, MainHeroData, SystemData and
/// GameData. Also asks the server for such data.
class GlobalController : public BaseController {
 public:
  GlobalController();
  void userInfoReset() override;

  void queryModuleInfo(ModuleType type);  // the answer comes as ModuleInfoChange
  void querySystemInfo(SystemType type);  // the answer comes as SystemInfoChange
  void setModuleData(ModuleType type, const List& keys, const List& values);
  /// Like setModuleData(), but the values count at once, before the server answers.
  void remember(ModuleType type, const List& keys, const List& values);
  bool isRunning(i64 activity) const;  // whether an event of the day, or one across servers, is on
  i64 getSuccesses() const { return successes; }

 private:
  void role_info(const s2c::role_info& m);
  void role_attrib(const s2c::role_attrib& m);
  void role_attributes(const s2c::role_attributes& m);
  void hero_info(const s2c::hero_info& m);
  void module_info(const s2c::module_info& m);
  void system_info(const s2c::system_info& m);
  void server_info(const s2c::server_info& m);
  void activity_status(const s2c::activity_status& m);
  void option_suc(const s2c::option_suc& m);
  bool getActIsOpen(const Ask::getActIsOpen& q) { return isRunning(q.activity); }
  bool getKuafuActivity(const Ask::getKuafuActivity& q) { return isRunning(q.activity); }
  PlayerInfo getPlayerInfo(const Ask::getPlayerInfo&);
  void announceNewDay();  // dispatches IsOtherDayChange if the day has changed

  struct Today {
    i64 date = 0;
    i64 openDay = 0, merges = 0, mergeDay = 0;  // openDay: since the server's opening; mergeDay: since its last merge
    bool operator==(const Today&) const = default;
  };
  static Today today();
  std::optional<Today> announcedDay;  // the last day that was announced to features
  Timer midnight;
  std::vector<i64> activities;  // the activities that are on
  i64 successes = 0;            // how many the server has reported
};
