#include "qngame/dungeons/BossSystem/view/BossBase.h"

#include <cmath>

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Cost.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/SceneController.h"

List fingerprintOfLists() {
  List fingerprint = getOpenMaps();
  for (auto& elite : BossSystemConst::ELITE_BOSS_INFO())
    if (checkMapIsOpen(elite)) fingerprint.push_back(elite.look);
  return fingerprint;
}
/// Pages list the maps and elites that were open when the page was built. If others are open on the new day, the window closes.
void BossBase::onDay(const Event::IsOtherDayChange&) {
  if (fingerprintOfLists() == fingerprintWhenBuilt)
    tick();
  else
    getWindow().close();
}

Revival revivalOf(i64 boss) {
  constexpr i64 firstMoment = 10000;  // smaller numbers are states, larger ones times
  const i64 state = bosses().getBossRefreshTime(boss);
  if (state > 0 && state < firstMoment) return {false, "未刷新"};
  const auto left = i64(std::floor(double(state) - the<GameData>().getCurServerTime()));
  return left > 0 ? Revival{false, Time::getHMSByTime(double(left)), left} : Revival{true, "已刷新"};
}

void setColoured(W label, std::string text, std::string_view colour) {
  label->setText(std::move(text));
  label->setColour(Color::parseStr(colour));
}

// What maps ask for, as texts: green if the player meets it, otherwise red; without words if the map asks for nothing of that sort.

static MapDemand judge(const BossDemand& demand, i64 value) { return {demand.held >= value, demand.need}; }

/// The text of the level that the map asks for.
std::string detector_req_level(const BossMapData& map) {
  if (!map.req_level) return "";
  const auto demand = levelDemand(map);
  return Color::getNeedTxt(demand.met, demand.text);
}
/// The text of the level or the stage of class change or samsara that the map asks for.
std::string detector_min_condition(const BossMapData& map) {
  if (!map.min_condition) return "";
  const auto demand = judge(check_condition(map.kind(), map.min_condition), map.min_condition);
  return Color::getNeedTxt(demand.met, demand.text);
}
std::string detector_req_data(const BossMapData& map) {
  if (!map.req_data) return "";
  const auto demand = judge(check_req_data(map.kind(), map.req_data), map.req_data);
  return Color::getNeedTxt(demand.met, demand.text);
}
/// The text of the stamina that the map asks for.
std::string detector_req_spend_type(const BossMapData& map) {
  const bool isMet = !map.showsStamina() || getTlData().current >= map.spend_num;
  const auto words =
      map.showsStamina() ? text("体力值: <img src ='common_tlz.png'  color='#ffffff'></img>%s", map.spend_num) : std::string();
  return Color::getNeedTxt(isMet, words);
}
/// The text of the challenge tokens that the map asks for.
std::string textOfTokens(const BossMapData& map) {
  const bool isMet = !map.showsTokens() || getTzlData().current >= map.spend_num;
  const auto words = map.showsTokens() ? text("挑战令: %s", map.spend_num) : std::string();
  return Color::getNeedTxt(isMet, words);
}

void EntryItem::show(const BossMap& asked) {
  map = asked;
  const bool asksForScroll = map && map->req_itemtype;
  isFree = asksForScroll && isUsedItemTime(map->mapId);  // the scroll that the player used last is still valid
  line->setVisible(asksForScroll);
  line->setText(asksForScroll ? textOf(words.line, scrollText()) : "");
  const bool isShort = asksForScroll && !Cost::item(map->req_itemtype, map->scrolls()).payable();
  btnAdd->setVisible(asksForScroll && !isFree && (offer == Always || isShort));
}
std::string EntryItem::scrollText() const {
  const double scrollIsValidFor = double(getUsedItemTime(map->mapId)) - the<GameData>().getServerTime();  // seconds
  if (isFree) return textOf(words.free, Time::getHMSByTime(std::floor(std::max(0.0, scrollIsValidFor))));
  const auto scrolls = Cost::item(map->req_itemtype, map->scrolls());
  return textOf(words.held, colourOfDemand(scrolls.payable()), getItemName(map->req_itemtype), scrolls.have, scrolls.need);
}
void EntryItem::buy() {
  const auto scrolls = Cost::item(map->req_itemtype, map->scrolls());
  the<TipController>().showQuickBuyTips(map->req_itemtype, std::max<i64>(1, scrolls.need - scrolls.have));
}

// maps and bosses

std::vector<Recommended> getRecommendedBosses(i64 type) {
  std::vector<Recommended> found;
  i64 lastId = 0;
  for (auto& row : table<TuijianbossData>().all()) {
    if (row.type != type || !checkMapIsOpen(row.map_id)) continue;
    const bool isSameBoss = !found.empty() && row.id == lastId;  // a boss has a row for each of its maps, one after the other
    if (!isSameBoss) found.emplace_back();
    lastId = row.id;
    found.back().push_back(&row);
  }
  return found;
}
BossMaps getRecommendedMaps(i64 type) {
  BossMaps maps;
  for (auto& row : table<TuijianbossData>().all())
    if (const auto map = getMapDataByMapId(row.map_id); map && row.type == type) maps.push_back(map);
  return maps;
}
std::vector<BossTier> getReachedAndNextTiers(const std::vector<List>& groups) {
  std::vector<BossTier> tiers;
  for (size_t i = 0; i < groups.size(); ++i) {
    const BossMap first = groups[i].empty() ? 0 : groups[i].front();
    if (!checkMapIsOpen(first)) continue;
    BossTier tier{i + 1, groups[i], {}};
    for (i64 map : groups[i]) std::ranges::copy(getBossByMapId(map), std::back_inserter(tier.bossIds));
    if (!tier.bossIds.empty()) tiers.push_back(std::move(tier));
    const bool isReached = check_condition(first->kind(), first->min_condition).held >= first->min_condition;
    if (!isReached) break;  // the page shows this tier as the next one, and none after it
  }
  return tiers;
}

// the chosen boss

std::vector<Item> dropsOf(i64 boss) {
  const auto drops = getDropShowData(boss);
  return drops ? awardsOf(drops->drop_show_item) : std::vector<Item>();
}
void showBossModel(W modelNode, i64 boss) {
  const auto look = getMonster(boss)->look;
  const bool hasLandscape = modelNode->getIntParam("scene");
  if (hasLandscape) modelNode->setPictureName(std::string(getMonster(boss)->name));  // each name has its own landscape
  const auto off = BossSystemConst::MODEL_POS(look);
  addModelInWidget(modelNode, look, {.x = float(off.x), .y = float(-off.y)});
}
void showBossName(W picture, i64 boss) {
  picture->setPictureName(text("ui/boss_name/boss_name_%s.png", boss));
  picture->setText(std::string(getMonster(boss)->name));  // shown if there is no such picture
}

// the way to the boss

/// Sends the player on this way. Returns false if the map has no such way.
static bool setOut(Road road, const BossMapData& map) {
  const auto teleport = [&map](i64 to) {
    if (!to) return false;
    the<SceneController>().onActivityTeleport(to);
    bosses().setBossMapClickId(map.mapId);  // the NPC there shows this map first
    return true;
  };
  const auto place = getActivityTeleport(map.active_teleport_id);
  const bool walksOnFromPlace = place && !place->linktext.empty();  // to an NPC or a fight
  switch (road) {
    case Road::Link: return walksOnFromPlace && setOut(Road::Event, map);
    case Road::Event: return the<SceneController>().onActivityTeleport(map.active_teleport_id);
    case Road::Place: return teleport(map.active_teleport_id);
    case Road::Kind: return teleport(BossSystemConst::BOSS_TYPE_TO_TELEPORT_ID(map.kind()));
    case Road::Elite: return teleport(BossSystemConst::ELITE_BOSS_NPC_INFO(map.mapId));
    case Road::Copy:
      if (!isCopyForPlayer(map.mapId)) return false;
      send<c2s::enter_new_user_fb>(map.mapId);
      return true;
    case Road::Inside: send<c2s::enter_boss_map>(map.mapId); return true;
  }
  return false;
}
void travelTo(const BossMapData& map, std::initializer_list<Road> roads) {
  for (Road road : roads)
    if (setOut(road, map)) return closeOnArrival();
}
