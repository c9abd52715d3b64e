#pragma once
#include "core/controller.h"
#include "qngame/services/GameConsts.h"

/// Takes in what the server says of the player, the hero and the server itself, and keeps the stores of that (MainPlayData, MainHeroData,
/// SystemData, GameData). Asks it for more.
class GlobalController : public BaseController {
 public:
  GlobalController();
  void init() override;
  void userInfoReset() override;

  void queryModuleInfo(ModuleType type);  // the answer comes as ModuleInfoChange
  void querySystemInfo(SystemType type);  // and this one as SystemInfoChange
  void setModuleData(ModuleType type, const List& keys, const List& values);
  bool getKuafuActivity(i64 activity) const;  // a cross-server activity runs now
  void openGmView();

 private:
  struct Handlers;
  Timer midnight;
  std::vector<i64> activities;
};
