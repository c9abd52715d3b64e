#pragma once
#include "base/run.h"
#include "core/data/value.h"
#include "qngame/shared/common/Item.h"

/// The tables of monsters, NPCs, maps, tasks and effects.

struct MonsterTypeData {
  i64 id, type;
  std::string_view prefix, name;
  i64 look, head, level, name_color, boss_type, first_kill, flag, radius;
  i64 spend_km_num, spend_value, spend_phy_power;
  std::string_view title;
};
Found<MonsterTypeData> getMonster(i64 id);  // an unknown one is logged
std::string getMonsterCircleIcon(i64 id);   // a picture of its head; "" if it has none
std::string getMonsterBigIcon(i64 id);

struct BossPosition {  // where the monsters and bosses of a map stand, in the order in which a hunter meets them
  i64 mapid, monsterId, x, y;
};
constexpr i64 getMapIdByBossId(i64 boss) { return boss / 10000; }

/// What a boss may drop on this server today, in the form for the wearer.
struct DropShow {
  i64 desc_type = 0;
  std::optional<i64> drop_rate;
  List drop_show_item, drop_show_canyu;  // drop_show_item: the drops for its killer; drop_show_canyu: those for all who took part
};
std::optional<DropShow> getDropShowData(i64 bossId, Wearer wearer = mainPlayer());

struct MapData {
  i64 id;
  std::string_view name;
  i64 mapdoc, flag, ai_type;
  bool isFoughtOnTheSpot() const { return ai_type == 2; }  // whether monsters stand around the player, who fights without walking about
};
Found<MapData> getScene(i64 map);
bool isXinShouMap(i64 map);  // where new players hunt

struct NpcData {
  i64 id;
  std::string_view name, chat;
  i64 map_id, posx, posy;
};
Found<NpcData> getNpc(i64 id);
i64 lookOfNpc(i64 id);
const std::vector<Found<NpcData>>& getMapNpc(i64 map);

struct ActiveTeleport {
  i64 id, mapid;
  std::span<const i64> posx, posy;
  i64 level_req, vip_req, bind_money_req, req_start_days;
  std::string_view des, linktext;
};
Found<ActiveTeleport> getActivityTeleport(i64 id);
/// The numbers of a link such as "{材料副本:111,0,10324,103,71,50}" for the scene's addLinkInfo: 1000, 0, NPC, map, x, y. Empty if the text
/// has no link.
List linkInfo(std::string_view linktext);

struct TaskData {
  i64 id, type;
  std::string_view name, des;
  const Value *req, *award;  // {{type = 8, num = 1, id = 1010001, des = ""}, ...}
  i64 pubNpc, subNpc;
  std::optional<std::string_view> link;  // a jump command that is followed instead of the way to the task; "" leads nowhere
};
Found<TaskData> getTask(i64 id);  // the server's tasks, then the client's own
struct TaskReq {
  i64 type = 0, num = 0, id = 0;  // type: 1 kill monsters of that id, 2 talk, 8 recycle equipment, 9 enter, 11 gather
  std::string_view des{};
};
TaskReq getTaskReqData(i64 task);  // the first thing that a task asks for

struct StatusData {
  i64 id;
  std::string_view icon;
  i64 effect;
};
Found<StatusData> getStatusData(i64 id, i64 subProf = 0);

struct FrameData {
  i64 id, resid;
  std::optional<i64> offsetX, offsetY;  // move the model in windows; offsetY counts upwards
};
Found<FrameData> getFrame(i64 id);  // a look without a row of its own has the frame of its kind
struct EffectData {
  i64 id;
};
Found<EffectData> getEffect(i64 id);  // effects that differ only by direction share the row id / 100
