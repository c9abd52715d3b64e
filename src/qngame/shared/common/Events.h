#pragma once
#include "qngame/shared/common/Item.h"

/// Events that many features listen to. Those with few listeners are in the messages.h of the feature that sends them.
namespace Event {
// ---- the player and the hero ----
struct PlayerDataUpdate {
  RoleAttribute key;
  i64 value = 0, before = 0;  // before: 0 when the value arrives for the first time
  bool isRise(RoleAttribute of) const { return key == of && before && value > before; }
};
struct HeroDataUpdate {
  RoleAttribute key;
  i64 value = 0;
};
struct ModuleInfoChange {
  ModuleType type;
};
struct ModuleSingleChange {  // follows ModuleInfoChange, for each key whose value has changed
  ModuleType type;
  i64 IntKey = 0;
};
struct SystemInfoChange {
  SystemType type;
};
struct InitFinished {  // a feature has stored new data of that module
  ModuleType type;
};

// ---- items ----
struct ItemChange : Item {
  ItemInfo type = ITEM_INFO_UPDATE;
};
struct UpdateItem {  // an item of that package has changed
  PackageType package_type;
};
struct UpdateItemEnd {  // sent once for each message of the server, with all changes that it has brought
  PackageType package_type;
  std::vector<ItemChange> items{};  // empty if the server has sent the whole package, or how many cells it has
};
struct UpdateItemEventType {  // sent for each item that has changed
  ItemSort type;
  Item value{};
};
struct BagMoudel_SynchroEnd {  // the server has sent all that is in the package
  PackageType package_type;
};
struct ItemCountChange {
  PackageType package_type;
};
struct RecycleEquipResult {
  i64 flag = 0;  // 1: done
};

// ---- answers and notices ----
struct OPTION_SUC {
  OpentionSuc opt_id;
  i64 opt_value = 0;  // which of several things has succeeded
};
struct TIP_NOVIECE {  // the player has raised something
  TipType tip_type;
  i64 value = 0, value1 = 0;
};

// ---- the course of the game ----
struct LoginFinish {};
struct EnterGameScene {};
struct EnterGameEnd {};       // the player has entered the world, also after a lost connection
struct FirstEnterGameEnd {};  // the player has entered the world for the first time after the login
struct IsOtherDayChange {};   // midnight by the server's calendar
struct MapChange {
  i64 mapId = 0;
};
struct SYNC_ACTIVITY_STATUS {
  i64 type = 0;         // the id of the activity
  bool status = false;  // whether it is on now
};
struct AddMainTask {
  i64 taskid = 0;
};
struct NPCClicked {
  i64 npc = 0;
};
}  // namespace Event
