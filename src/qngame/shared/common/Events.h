#pragma once
#include "qngame/shared/common/Item.h"

/// Facts that many features listen to. What one feature tells, and few hear, stands in its own messages.h.
namespace Event {
// the player and the hero
struct PlayerDataUpdate {
  RoleAttribute key;
  i64 value = 0, before = 0;  // before: 0 when it is told for the first time
  bool isRise(RoleAttribute of) const { return key == of && before && value > before; }
};
struct HeroDataUpdate {
  RoleAttribute key;
  i64 value = 0;
};
struct ModuleInfoChange {
  ModuleType type;
};
struct ModuleSingleChange {  // follows for each key that has another value
  ModuleType type;
  i64 IntKey = 0;
};
struct SystemInfoChange {
  SystemType type;
};
struct InitFinished {  // a feature has taken in new data of that module
  ModuleType type;
};

// items
struct ItemChange : Item {
  ItemInfo type = ITEM_INFO_UPDATE;
};
struct UpdateItem {  // one change
  PackageType package_type;
};
struct UpdateItemEnd {  // all changes of an answer
  PackageType package_type;
  std::vector<ItemChange> items{};
};
struct UpdateItemEventType {  // one for each item that changed
  ItemSort type;
  Item value{};
};
struct BagMoudel_SynchroEnd {  // a package has come whole
  PackageType package_type;
};
struct ItemCountChange {
  PackageType package_type;
};
struct RecycleEquipResult {
  i64 flag = 0;  // 1: done
};

// answers and notices
struct OPTION_SUC {
  OpentionSuc opt_id;
  i64 opt_value = 0;  // which one
};
struct TIP_NOVIECE {
  TipType tip_type;
  i64 value = 0, value1 = 0;
};

// where the game stands
struct LoginFinish {};
struct EnterGameScene {};
struct EnterGameEnd {};       // each time the world has been entered
struct FirstEnterGameEnd {};  // the first time after the login
struct IsOtherDayChange {};   // midnight by the server's calendar
struct MapChange {
  i64 mapId = 0;
};
struct SYNC_ACTIVITY_STATUS {
  i64 type = 0;  // activity
  bool status = false;
};
struct AddMainTask {
  i64 taskid = 0;
};
struct NPCClicked {
  i64 npc = 0;
};
}  // namespace Event
