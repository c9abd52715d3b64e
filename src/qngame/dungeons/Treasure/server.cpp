#include "qngame/dungeons/Treasure/server.h"

#include "base/chance.h"
#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "localserver/world.h"
#include "qngame/trade/Tlby/messages.h"

/// Appraises treasure maps, chooses the places where they lead, and lets the player dig there.
namespace {
using namespace TreasureConst;
const KeptNumbers numbers{MODULE_TYPE_TREASURE_MAP};

const OnDay newDay{OnDay::Counts, [](Session& s) {
                     numbers.set(s, TREASURE_DATE, Time::yyyymmdd(s.server.calendar.now()));
                     numbers.set(s, TREASURE_TODAY, 0);
                   }};

/// The map that an appraisal brings. sinceBest: how many appraisals there have been since the last best map, together with this one.
i64 randomMap(i64 sinceBest) {
  const bool isBest = sinceBest >= PRECIOUS_COUNT || below(50) == 0;
  if (isBest) return bestMap;
  const bool isOrdinary = below(100) < 70;
  return isOrdinary ? ordinaryMap : betterMap;
}
const Answer<c2s::identifi_treasure_map> appraise{[](Session& s, const c2s::identifi_treasure_map&) {
  if (const Can can = canAppraise(ServerPlayer(s)); !can) return s.refuse(can);
  const i64 price = priceOfNext(numbers.get(s, TREASURE_TODAY));
  const i64 sinceBest = numbers.get(s, TREASURE_LUCK) + 1;
  Belongings own(s);
  if (!own.pay({{unknownMap, 1}, {YuanBao, price}})) return s.refuse(YuanBao);
  const i64 map = randomMap(sinceBest);
  numbers.set(s, TREASURE_LUCK, map == bestMap ? 0 : sinceBest);
  numbers.raise(s, TREASURE_TODAY);
  own.give(map);
  s.send(s2c::identifi_treasure_map_result{map});
}};

const Kept<Digging> digging{"Digging"};
struct NpcTeleport {
  i64 id, mapid, posx, posy, level_req;
};
/// The places where a treasure may lie: on each map that the player is strong enough for, except for the one where they are. If they hunt
/// there, a dig on the same map would make it no longer count as their hunting ground.
std::vector<const NpcTeleport*> placesForTreasure(Session& s) {
  std::vector<const NpcTeleport*> places;
  for (auto& place : table<NpcTeleport>().all())
    if (place.level_req <= s.character.level && place.mapid != World(s).getMap()) places.push_back(&place);
  return places;
}
/// Chooses where the treasure lies, and sends the client the place. goesOn: whether this map follows another one, which was just dug up.
void openMap(Session& s, i64 item, bool goesOn) {
  if (!treasureMapOf(s, item) || !Belongings(s).count(item)) return s.refuse("没有这张藏宝图");
  const auto places = placesForTreasure(s);
  const auto& field = *oneOf(places);
  auto& dig = s.character.part<Digging>();
  dig.item_type = item;
  dig.map = field.mapid;
  dig.cell = {field.posx, field.posy};
  s.send(s2c::open_treasure_map_flag{item, dig.map, {dig.cell.x, dig.cell.y}, goesOn});
}
const UseUnspentItem useMap{maps.front(), maps.back(), [](Session& s, const Item& item, i64) {
                              constexpr bool goesOn = false;  // this is the first map of a series
                              openMap(s, item.item_type, goesOn);
                            }};
const Answer<c2s::open_treasure_map> openNext{[](Session& s, const c2s::open_treasure_map& m) { openMap(s, m.item_type, m.goes_on); }};

const Answer<c2s::dig_treasure> digHere{[](Session& s, const c2s::dig_treasure& m) {
  auto& dig = s.character.part<Digging>();
  if (dig.item_type != m.item_type || World(s).getMap() != dig.map) return s.refuse("这里没有宝藏");
  const auto row = treasureMapOf(s, m.item_type);
  if (!Belongings(s).take(m.item_type, 1)) return s.refuse("没有这张藏宝图");
  dig.item_type = 0;
  dig.dug = dig.map;  // the player has only come here to dig, so this map doesn't count as their hunting ground
  countForEver(s, MapsDug);
  if (m.item_type == bestMap) countForEver(s, GoldenMaps);
  const bool leadsToVault = below(100) < row->vault;
  if (leadsToVault) {
    dig.vault = m.item_type;
    dig.taken.clear();
    return s.send(s2c::treasure_map_trigger_result{true, {}, {}});
  }
  s2c::treasure_map_trigger_result found{};
  giveAwards(s, row->dig_types, row->dig_nums, found.itemtypes, found.nums);
  s.send(found);
}};
}  // namespace
