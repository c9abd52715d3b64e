#include "qngame/trade/Record/server.h"
#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/chance.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "localserver/world.h"
#include "qngame/dungeons/Treasure/Treasure.h"
#include "qngame/trade/Tlby/messages.h"

namespace {
using namespace TreasureConst;
const KeptNumbers numbers{MODULE_TYPE_TREASURE_MAP};
Found<TreasureMapData> rowOf(Session& s, i64 item) { return treasureMap(item, s.server.calendar.openDay); }

const OnDay newDay{OnDay::Counts, [](Session& s) {
                     numbers.set(s, TREASURE_DATE, Time::yyyymmdd(s.server.calendar.now()));
                     numbers.set(s, TREASURE_TODAY, 0);
                   }};

const Answer<c2s::identifi_treasure_map> appraise{[](Session& s, const c2s::identifi_treasure_map&) {
  const i64 price = priceOf(numbers.get(s, TREASURE_TODAY)), luck = numbers.get(s, TREASURE_LUCK) + 1;
  Belongings own(s);
  if (!own.count(unknownMap)) return s.refuse("没有未鉴定的藏宝图");
  if (!own.pay({{unknownMap, 1}, {YuanBao, price}})) return s.refuse("元宝不足");
  const bool best = luck >= PRECIOUS_COUNT || below(50) == 0;
  const i64 map = best ? bestMap : below(100) < 70 ? ordinaryMap : maps[1];
  numbers.set(s, TREASURE_LUCK, best ? 0 : luck);
  numbers.raise(s, TREASURE_TODAY);
  own.give(map);
  s.send(s2c::identifi_treasure_map_result{map});
}};

/// Where the open map says to dig, and the vault that it has led to.
struct Digging {
  i64 item_type = 0, map = 0;
  MapCell cell{};
  i64 vault = 0;  // the map whose vault may be entered, or that the player is in
  std::vector<bool> taken{};
};
const Kept<Digging> digging{"Digging"};
struct NpcTeleport {
  i64 id, mapid, posx, posy, level_req;
};
void openMap(Session& s, i64 item, bool goesOn) {
  if (!rowOf(s, item) || !Belongings(s).count(item)) return s.refuse("没有这张藏宝图");
  std::vector<const NpcTeleport*> fields;
  for (auto& way : table<NpcTeleport>().all())
    if (way.level_req <= s.character.level) fields.push_back(&way);
  const auto& field = *fields[size_t(below(i64(fields.size())))];
  auto& dig = s.character.part<Digging>();
  dig = {item, field.mapid, {field.posx, field.posy}};
  s.send(s2c::open_treasure_map_flag{item, dig.map, {dig.cell.x, dig.cell.y}, goesOn});
}
const OnUseItem useMap{maps.front(), maps.back(), [](Session& s, const Item& item) { openMap(s, item.item_type, false); }};
const Answer<c2s::open_treasure_map> openNext{[](Session& s, const c2s::open_treasure_map& m) { openMap(s, m.item_type, m.goes_on); }};

const Answer<c2s::dig_treasure> digHere{[](Session& s, const c2s::dig_treasure& m) {
  auto& dig = s.character.part<Digging>();
  if (dig.item_type != m.item_type || World(s).getMap() != dig.map) return s.refuse("这里没有宝藏");
  const auto row = rowOf(s, m.item_type);
  if (!Belongings(s).take(m.item_type, 1)) return s.refuse("没有这张藏宝图");
  dig.item_type = 0;
  countForEver(s, MapsDug);
  if (m.item_type == bestMap) countForEver(s, GoldenMaps);
  if (below(100) < row->vault) {
    dig.vault = m.item_type;
    return s.send(s2c::treasure_map_trigger_result{true, {}, {}});
  }
  s2c::treasure_map_trigger_result found{false, List(row->dig_types.begin(), row->dig_types.end()),
                                         List(row->dig_nums.begin(), row->dig_nums.end())};
  givePrizes(s, found.itemtypes, found.nums);
  s.send(found);
}};
void showBoxes(Session& s, const TreasureMapData& row) {
  const auto& taken = s.character.part<Digging>().taken;
  s.send(s2c::treasure_map_show{List(row.vault_types.begin(), row.vault_types.end()), List(row.vault_nums.begin(), row.vault_nums.end()),
                                List(taken.begin(), taken.end())});
}
/// Whoever comes back to a vault goes on there.
const OnEnter back{OnEnter::OnMap, [](Session& s) {
                     const auto& dig = s.character.part<Digging>();
                     const auto row = rowOf(s, dig.vault);
                     if (row && !dig.taken.empty() && World(s).getMap() == row->map_id) showBoxes(s, *row);
                   }};
const Answer<c2s::enter_treasure_map> enterVault{[](Session& s, const c2s::enter_treasure_map& m) {
  auto& dig = s.character.part<Digging>();
  const auto row = rowOf(s, m.item_type);
  if (!row || dig.vault != m.item_type || !dig.taken.empty()) return s.refuse("没有通往宝库的路");
  dig.taken.assign(row->vault_types.size(), false);
  World(s).enterMap(row->map_id);
  showBoxes(s, *row);
}};
const Answer<c2s::use_diamond_open_treasure_box> autoBuy{[](Session&, const c2s::use_diamond_open_treasure_box&) {}};
/// What the next box of the vault costs; nothing when none is left, or the player is elsewhere.
std::optional<i64> priceOfNext(Session& s, i64 map) {
  const auto& dig = s.character.part<Digging>();
  const auto row = rowOf(s, dig.vault);
  const auto opened = size_t(std::ranges::count(dig.taken, true));
  if (!row || map != row->map_id || opened >= std::min(dig.taken.size(), row->prices.size())) return {};
  return row->prices[opened];
}
void openBox(Session& s) {
  const auto price = priceOfNext(s, World(s).getMap());
  if (!price) return s.refuse("没有可开启的宝箱");
  if (!Belongings(s).spend(Diamond, *price)) return s.refuse("钻石不足");
  auto& dig = s.character.part<Digging>();
  const auto row = rowOf(s, dig.vault);
  size_t box = size_t(below(i64(dig.taken.size())));
  while (dig.taken[box]) box = (box + 1) % dig.taken.size();
  dig.taken[box] = true;
  countForEver(s, BoxesOpened);
  givePrizes(s, row->vault_types.subspan(box, 1), row->vault_nums.subspan(box, 1));
  s.send(s2c::treasure_map_open_box{i64(box) + 1});
}
const Answer<c2s::open_treasure_box> open{[](Session& s, const c2s::open_treasure_box&) { openBox(s); }};
/// The free box also stands in the vault itself, where auto-battle may open it.
i64 boxOn(i64 map) { return map * 10000 + 1; }
const Gathering freeBox{[](Session& s, i64 map) {
                          std::vector<Gathering::Thing> things;
                          if (priceOfNext(s, map) == 0) things.push_back({boxOn(map), "宝箱", World(s).getCell()});
                          return things;
                        },
                        [](Session& s, i64 thing) {
                          const i64 map = World(s).getMap();
                          if (thing == boxOn(map) && priceOfNext(s, map) == 0) openBox(s);
                        }};

// ---- boxes on a wheel: the first use shows what is inside, the next draws

struct Viewed {
  i64 item_id = 0;
};
const Kept<Viewed> viewed{"Viewed"};
void drawBox(Session& s, const Item& item) {
  const auto row = table<BoxItemData>().find(item.item_type);
  const i64 place = below(i64(row->prize_types.size())), type = getMainPlayerEquip(row->prize_types[size_t(place)], playerOf(s));
  Belongings own(s);
  if (!own.freeCell()) return s.refuse("你背包已满，请整理");
  own.remove(item, 1);
  own.give(type, row->prize_nums[size_t(place)]);
  countForEver(s, BoxesOpened);
  s.character.part<Viewed>() = {};
  if (row->type == BOX_TYPE_GB)
    s.send(s2c::gb_box_prize_index{place + 1});
  else
    s.send(s2c::open_sz_box_result{place + 1});
  addRecord(s, RECORD_TYPE_CS_BOX, {type, row->prize_nums[size_t(place)]});
}
void useBox(Session& s, const Item& item) {
  const auto row = table<BoxItemData>().find(item.item_type);
  if (!row) return s.refuse("该物品不能直接使用");
  auto& viewed = s.character.part<Viewed>().item_id;
  if (row->type == BOX_TYPE_SZ && std::exchange(viewed, item.item_id) == item.item_id) return drawBox(s, item);
  const List types(row->prize_types.begin(), row->prize_types.end()), nums(row->prize_nums.begin(), row->prize_nums.end());
  if (row->type == BOX_TYPE_GB)
    s.send(s2c::gb_box_open{item.item_id, types, nums, row->best});
  else
    s.send(s2c::view_box_item_list{item.item_id, types, nums});
}
const OnUseItem boxes[] = {{60320004, 60320004, useBox}, {60320009, 60320009, useBox}, {60340005, 60340005, useBox},
                           {60021041, 60021041, useBox}, {60021050, 60021051, useBox}, {60016504, 60016505, useBox}};
const Answer<c2s::open_gb_box> openMystery{[](Session& s, const c2s::open_gb_box& m) {
  const Item* item = Belongings(s).find(m.item_id);
  const auto row = item ? table<BoxItemData>().find(item->item_type) : Found<BoxItemData>();
  if (!row || row->type != BOX_TYPE_GB || item->package_type != PACKAGE_TYPE_NORMAL) return s.refuse("物品不存在");
  drawBox(s, Item(*item));
}};
}  // namespace
