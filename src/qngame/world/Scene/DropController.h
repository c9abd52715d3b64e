#pragma once
#include "core/run/controller.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/Scene/messages.h"

/// An item that lies on the ground.
struct Drop {
  i64 id = 0, item_type = 0, count = 1;
  i64 owner = 0, args_time = 0;  // before args_time, only the owner may take it; owner 0: every player may
  MapPoint at{};
  double ignoredUntil = 0;  // game time until which the player ignores it, after failing to get it
  i64 getId() const { return id; }
  MapPoint getPosition() const { return at; }
};

/// All items on the ground of the map.
class DropController : public BaseController {
 public:
  DropController();
  void userInfoReset() override { drops.clear(); }
  Found<Drop> getDropVoById(i64 id) const;
  const std::map<i64, Drop>& getDrops() const { return drops; }
  // whether the player may take the drop now and has room for it; false for a while after the player has tried in vain
  bool canTake(const Drop& drop) const;
  void setGet(i64 id) { ignoreForAWhile(id); }  // called when the player has tried to take the drop, in case that it still lies there
  void getSelf(i64 id) const;                   // requests it from the server
  void takeWhatLiesHere() const;
  void markOutOfReach(MapCell cell);  // called if no way leads to this cell: the player ignores drops there for a while

 private:
  void ignoreForAWhile(i64 id);
  void drop_info(const s2c::drop_info& m);
  void drop_disappear(const s2c::drop_disappear& m);
  void onMap(const Event::MapChange&);
  std::map<i64, Drop> drops;
};
