#include "qngame/shared/character/GlobalController.h"

#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/SystemData.h"
#include "qngame/shared/character/attributesChange.h"
#include "qngame/shared/common/Events.h"

static const Controller<GlobalController> controller{2};

GlobalController::GlobalController() {
  receive<&GlobalController::role_info, &GlobalController::role_attrib, &GlobalController::role_attributes, &GlobalController::hero_info,
          &GlobalController::module_info, &GlobalController::system_info, &GlobalController::server_info,
          &GlobalController::activity_status, &GlobalController::option_suc>();
  replies<&GlobalController::getActIsOpen, &GlobalController::getKuafuActivity, &GlobalController::getPlayerInfo>(this);
}
void GlobalController::userInfoReset() {
  the<MainPlayData>().forget();
  the<MainHeroData>().forget();
  the<SystemData>() = {};  // the next player may be at home on another server, which has other data
  activities.clear();
}

/// Calls `take` with each pair of two lists; a longer list ends with the shorter one.
template <class F> static void each(const List& keys, const List& values, F take) {
  for (size_t i = 0; i < std::min(keys.size(), values.size()); ++i) take(keys[i], values[i]);
}

void GlobalController::role_info(const s2c::role_info& m) {
  auto& player = the<MainPlayData>();
  player.playerId = m.role_id;
  player.playerName = m.name;
  player.server_id = m.server_id;
  the<FactsController>().change();  // this message comes again when the player has a new name
  role_attrib({OfPlayer, m.keys, m.values});
}
void GlobalController::hero_info(const s2c::hero_info& m) {
  auto& hero = the<MainHeroData>();
  hero.playerId = m.role_id;
  hero.playerName = m.name;
  each(m.setting_keys, m.setting_values, [&](i64 key, i64 value) { hero.heroSettings.set(key, value); });
  role_attrib({OfHero, m.keys, m.values});
}
void GlobalController::role_attrib(const s2c::role_attrib& m) { characterOf(m.hero).updateAll(m.keys, m.values); }
void GlobalController::role_attributes(const s2c::role_attributes& m) {
  auto& set = characterOf(m.hero).attributes;
  each(m.keys, m.values, [&](i64 key, i64 value) {
    if (key >= 0 && key < i64(attrCount)) set[Attr(key)] = getAttributeShowValue2(Attr(key), double(value));
  });
  dispatch(Event::AttributesChange{m.hero});
}
void GlobalController::module_info(const s2c::module_info& m) {
  the<MainPlayData>().setModuleInfo(ModuleType(m.type), m.keys, m.values, m.whole);
}
void GlobalController::system_info(const s2c::system_info& m) {
  SystemInfo info;
  each(m.keys, m.values, [&](i64 key, i64 value) { info.IntValues.set(key, value); });
  for (size_t i = 0; i < std::min(m.text_keys.size(), m.texts.size()); ++i) info.StrValues[m.text_keys[i]] = m.texts[i];
  the<SystemData>().set(SystemType(m.type), std::move(info));
}
void GlobalController::server_info(const s2c::server_info& m) {
  auto& game = the<GameData>();
  // Before the first of these messages, features have judged by this device's date. If the server's day differs, announceNewDay() says so.
  if (!announcedDay) announcedDay = today();
  game.setServerTime(double(std::max<i64>(0, m.time)));
  const auto merges = [](i64 count) { return within(count, 0, 1'000'000); };  // limited, since features calculate with it
  game.setCalendar({m.open_time, merges(m.merge_count), m.merge_time, m.cross_time, merges(m.cross_merge_count)});
  game.setKuaFuServerID(m.cross_server);
  announceNewDay();
  midnight = every(1, [this] { announceNewDay(); });  // a single timer for midnight would ring late after the game was minimised
}
GlobalController::Today GlobalController::today() {
  const auto& game = the<GameData>();
  return {game.getCurrentDay(), game.getServerStartDay(), game.getServerMergetCnt(), game.getServerMergetDay()};
}
void GlobalController::announceNewDay() {
  const auto now = today();
  if (announcedDay == now) return;
  announcedDay = now;
  dispatch(Event::IsOtherDayChange{});
}
void GlobalController::activity_status(const s2c::activity_status& m) {
  std::erase(activities, m.type);
  if (m.open) activities.push_back(m.type);
  dispatch(Event::SYNC_ACTIVITY_STATUS{m.type, m.open});
}
void GlobalController::option_suc(const s2c::option_suc& m) {
  ++successes;
  dispatch(Event::OPTION_SUC{OpentionSuc(m.opt_id), m.opt_value});
}

void GlobalController::queryModuleInfo(ModuleType type) { send<c2s::query_module_info>(i64(type)); }
void GlobalController::querySystemInfo(SystemType type) { send<c2s::query_systemdata>(i64(type)); }
void GlobalController::setModuleData(ModuleType type, const List& keys, const List& values) {
  if (keys.size() != values.size()) throw Error(text("module %s: %s values were given for %s keys", i64(type), values.size(), keys.size()));
  const List noMoreKeys, noMoreValues;
  send<c2s::set_module_data>(i64(type), keys, values, noMoreKeys, noMoreValues);
}
/// Saves the numbers on the server, and lets them count here at once, before the server answers.
void GlobalController::remember(ModuleType type, const List& keys, const List& values) {
  setModuleData(type, keys, values);
  for (size_t i = 0; i < keys.size(); ++i) the<MainPlayData>().setLocalModuleInfo(type, keys[i], values[i]);
}
PlayerInfo GlobalController::getPlayerInfo(const Ask::getPlayerInfo&) {
  const auto& player = the<MainPlayData>();
  return {.playerId = player.playerId ? std::to_string(player.playerId) : "",
          .playerName = player.playerName.raw(),
          .level = std::max<i64>(1, player.level),  // 0 until the server has sent the level
          .vipLevel = player.vipLevel,
          .diamond = player.getPlayerMoneyByType(Diamond),
          .fight = player.fight};
}
bool GlobalController::isRunning(i64 activity) const { return std::ranges::find(activities, activity) != activities.end(); }
