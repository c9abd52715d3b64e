#include "qngame/shared/world/WorldData.h"

#include "base/log.h"
#include "base/texts.h"
#include "core/data/config.h"
#include "core/data/gamedata.h"
#include "platform/os/files.h"

namespace {
struct DropShowData {
  i64 merge_cnt, req_days, desc_type;
  std::optional<i64> drop_rate;
  std::span<const i64> drop_show_item, drop_show_canyu;
};
/// The last of a boss's rows that the server is old enough for. From the first merge on, days count from the latest one.
const DropShowData& rowOfToday(std::span<const DropShowData> rows) {
  const auto& server = the<GameData>();
  const i64 merges = server.getServerMergetCnt();
  const i64 days = merges ? server.getServerMergetDay() : server.getServerStartDay();
  const DropShowData* reached = &rows.front();
  for (auto& r : rows)
    if (merges >= r.merge_cnt && days >= r.req_days) reached = &r;
  return *reached;
}
List asWornBy(Wearer wearer, std::span<const i64> items) {
  List own;
  for (const i64 type : items) own.push_back(judge_is_equip(type) ? getMainPlayerEquip(type, wearer) : type);
  return own;
}

struct XinshouMoment {
  i64 task, map_id;
};
struct NpcsByMap {
  std::unordered_map<i64, std::vector<Found<NpcData>>> maps;
  NpcsByMap() {
    for (auto& npc : table<NpcData>().all()) maps[npc.map_id].push_back(&npc);
  }
};
}  // namespace

Found<MonsterTypeData> getMonster(i64 id) {
  const auto row = table<MonsterTypeData>().find(id);
  if (!row) log_error(text("Can not find monster . id : %s", id));
  return row;
}
static std::string headOf(i64 monster, std::string_view folder) {
  const auto row = getMonster(monster);
  if (!row) return "";
  const i64 series = row->head / 100;
  const i64 number = row->head % 100;
  std::string picture = text("ui/%s/%s_%s_head.png", folder, series, number);
  // Monsters without a head of their own share number 0, which only the owner can bring.
  return row->head || the<Files>().has(picture) ? picture : "";
}
std::string getMonsterCircleIcon(i64 id) { return headOf(id, "boss_icon"); }
std::string getMonsterBigIcon(i64 id) { return headOf(id, "bossHead"); }
std::optional<DropShow> getDropShowData(i64 bossId, Wearer wearer) {
  const auto rows = table<DropShowData>().group(bossId);
  if (rows.empty()) return {};
  const auto& row = rowOfToday(rows);
  return DropShow{row.desc_type, row.drop_rate, asWornBy(wearer, row.drop_show_item), asWornBy(wearer, row.drop_show_canyu)};
}

Found<MapData> getScene(i64 map) { return table<MapData>().find(map); }
bool isXinShouMap(i64 map) { return map && std::ranges::count(table<XinshouMoment>().all(), map, &XinshouMoment::map_id); }
i64 lookOfNpc(i64 id) {
  struct NpcLook {
    i64 id, look;
  };
  constexpr i64 villager = 5033;
  const auto own = table<NpcLook>().find(id);
  return own ? own->look : villager;
}
Found<NpcData> getNpc(i64 id) { return table<NpcData>().find(id); }
const std::vector<Found<NpcData>>& getMapNpc(i64 map) { return derived<NpcsByMap>().maps[map]; }

Found<ActiveTeleport> getActivityTeleport(i64 id) { return table<ActiveTeleport>().find(id); }
/// Reads a link such as "{材料副本:111,0,10324,103,71,50}", which gives 1000, 0, 10324, 103, 71, 50.
List linkInfo(std::string_view linktext) {
  const size_t colon = linktext.find(':');
  const size_t end = linktext.find('}');
  if (colon == linktext.npos || end == linktext.npos || end < colon) return {};
  List link;
  for (auto part : split(linktext.substr(colon + 1, end - colon - 1), ",")) {
    const auto n = toNumber(part);
    if (!n) return {};
    link.push_back(*n);
  }
  constexpr i64 toPlace = 1000;
  if (!link.empty()) link[0] = toPlace;  // the kind of the link, for which tables write 111; walkLink() doesn't read it
  return link;
}

Found<TaskData> getTask(i64 id) {
  const auto task = table<TaskData>().find(id);
  return task ? task : table<TaskData>("ClientTask").find(id);
}

TaskReq getTaskReqData(i64 task) {
  const auto row = getTask(task);
  if (!row || row->req->list().empty()) return {};
  const Value& first = row->req->list().front();
  return {.type = first["type"].number(0), .num = first["num"].number(0), .id = first["id"].number(0), .des = first["des"].text("")};
}

/// A state has one row, or one for each subProf, from 0.
Found<StatusData> getStatusData(i64 id, i64 subProf) {
  const auto variants = table<StatusData>().group(id);
  if (variants.size() == 1) return &variants[0];
  return subProf >= 0 && subProf < i64(variants.size()) ? &nth(variants, subProf + 1) : nullptr;
}

Found<FrameData> getFrame(i64 id) {
  const auto frames = table<FrameData>("frame");
  if (const auto own = frames.find(id)) return own;
  constexpr i64 players = 2050, plain = 50;  // a player's look is 2050JCS: job, clothes (5: none) and sex
  const i64 kind = id / 1000 * 1000;         // the row for all looks of this thousand
  if (id / 1000 != players) return frames.find(kind);
  const i64 job = id / 100 % 10;
  const i64 sex = id % 10;
  return frames.find(kind + job * 100 + plain + sex);
}
Found<EffectData> getEffect(i64 id) {
  const auto effects = table<EffectData>("effect");
  const auto own = effects.find(id);
  return own ? own : effects.find(id / 100);  // an effect that is drawn for each direction has one row for all of them
}
