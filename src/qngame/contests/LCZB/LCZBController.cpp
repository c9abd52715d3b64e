/*
 * Keeps the client's picture of the war for the dragon city: scores of guilds and players, holders
 * of the flags, and who rules the city. Server messages update the maps and the flags, and events
 * then tell the views to read them again through the getters. The end of the war only sets `over`;
 * the old results stay until the next full list of scores clears them. Facts about the rulers
 * aren't stored here but read from SystemData when asked for.
 */
#include "qngame/contests/LCZB/LCZBController.h"

#include "base/chance.h"
#include "core/ui/view.h"
#include "qngame/shared/character/SystemData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"

using namespace LCZBConst;
static const Controller<LCZBController> controller{226};
// The button is offered during the cross-server season and also on any day with a war in the
// calendar.
static const HudOffer offer{BUTTON_LCZB, SYS_LCZB, "龙城争霸",
                            [] { return ask(Ask::getKuafuActivity{crossServerSeason}) || isWarToday(); }};
static constexpr std::string_view panel = "mainLCZBPanel";

LCZBController::LCZBController() {
  using Me = LCZBController;
  receive<&Me::cdc_all_rank_info, &Me::cdc_one_rank_info, &Me::cdc_all_urank_info, &Me::cdc_one_urank_info, &Me::cdc_flag_info,
          &Me::cdc_end, &Me::continue_kill_rumor>();
  listen<&Me::onMap, &Me::onActivity>();
  replies<&Me::isLCHZ, &Me::getFirstKingName>(this);
}

// ---- the war ----

template <class M> static void merge(std::map<i64, DragonCityRank>& ranks, const M& m) {
  // Replaces the entries that the message names and keeps the others, so a list that must start
  // empty has to be cleared before.
  for (size_t i = 0; i < m.ids.size(); ++i) ranks[m.ids[i]] = {m.ids[i], valueAt(m.scores, i), valueAt(m.names, i)};
  dispatch(Event::DragonCityRanks{});
}
/// Clears the scores and flags of a war that is over.
void LCZBController::forgetWarIfOver() {
  if (!over) return;
  // Reset at once, because two full lists may follow each other: the second must not clear what
  // the first has just brought.
  over = false;
  guilds.clear();
  players.clear();
  flags = {};
}
void LCZBController::cdc_all_rank_info(const s2c::cdc_all_rank_info& m) {
  forgetWarIfOver();
  merge(guilds, m);
}
void LCZBController::cdc_all_urank_info(const s2c::cdc_all_urank_info& m) {
  forgetWarIfOver();
  merge(players, m);
}
void LCZBController::cdc_one_rank_info(const s2c::cdc_one_rank_info& m) {
  // An unknown guild gets an entry without a name here; a known one keeps its name, as this
  // message carries none.
  auto& guild = guilds[m.id];
  guild.id = m.id;
  guild.score = m.score;
  dispatch(Event::DragonCityRanks{});
}
void LCZBController::cdc_one_urank_info(const s2c::cdc_one_urank_info& m) {
  // The name is used only for a new entry. For a known player the message may have an empty name,
  // which must not replace the stored one.
  auto& player = players.try_emplace(m.id, DragonCityRank{m.id, 0, m.name}).first->second;
  player.score = m.score;
  dispatch(Event::DragonCityRanks{});
}
static std::vector<DragonCityRank> sorted(const std::map<i64, DragonCityRank>& ranks) {
  std::vector<DragonCityRank> all;
  for (auto& [id, rank] : ranks) all.push_back(rank);
  // The map yields ids in ascending order and the sort is stable, so equal scores stay in that
  // order: of ids 3 and 7 with 150 each, 3 comes first.
  std::ranges::stable_sort(all, std::greater(), &DragonCityRank::score);
  return all;
}
std::vector<DragonCityRank> LCZBController::getHHRankInfo() const { return sorted(guilds); }
std::vector<DragonCityRank> LCZBController::getGrRankInfo() const { return sorted(players); }
void LCZBController::setQZHH(i64 index, i64 guildId, Written name) {
  // A guild id of 0 is ignored, so a flag can change hands here but never becomes vacant again.
  if (!guildId || !hasPlace(flags, index)) return;
  nth(flags, index) = {guildId, std::move(name)};
  dispatch(Event::DragonCityRanks{});
}
/// The guild that holds a flag, which is a monster on the map; null if no guild has taken it.
Found<LCZBController::Flag> LCZBController::getQZHH(i64 monsterType) const {
  // Other monsters get 4, one more than there are flags, and hasPlace() turns that down.
  const i64 index = flagOf(monsterType);
  if (!hasPlace(flags, index) || !nth(flags, index).id) return nullptr;
  return &nth(flags, index);
}

void LCZBController::cdc_flag_info(const s2c::cdc_flag_info& m) {
  if (!m.guild_id || !hasPlace(flags, m.index)) return;
  const bool isHolderKnown = nth(flags, m.index).id == m.guild_id;
  if (isHolderKnown) return;
  setQZHH(m.index, m.guild_id, m.name);  // notes who holds the flag now
  // A lost connection empties `flags`, but not `announcedFlags`: when the server then sends all flags again, they are no news.
  const bool wasAnnounced = std::exchange(nth(announcedFlags, m.index), m.guild_id) == m.guild_id;
  // Each change of hands is still news: when a flag goes from guild 5 to 6 and back to 5, the last
  // announced holder differs every time.
  if (wasAnnounced) return;
  const auto colour = m.guild_id == ask(Ask::getUserGuildID{}) ? "#3ce50e" : "#ff0000";
  dispatch(Event::DragonCityNews{text("<font color=%s>%s</font>夺下%s！", colour, m.name, nth(LQ_NAME, m.index))});
}
void LCZBController::continue_kill_rumor(const s2c::continue_kill_rumor& m) {
  constexpr i64 godlike = 8;  // each eighth kill of a streak has a text of its own
  if (m.kill_nums == 1) return dispatch(Event::DragonCityNews{text("<font color=#ffcc00>%s</font>旗开得胜，拿下首杀！", m.name)});
  // The first kill is dealt with above. Kills 8 and 16 get this text, 9 and 17 the plain one
  // below.
  if (m.kill_nums % godlike == 0)
    return dispatch(Event::DragonCityNews{text("<font color=#ff0000>%s</font>已连斩%s人，势不可挡！", m.name, m.kill_nums)});
  dispatch(Event::DragonCityNews{text("<font color=#ffcc00>%s</font>完成%s连斩！", m.name, m.kill_nums)});
}
/// Notes the end of the war. This isn't done in cdc_end(), which only fighters receive: the taken flags are sent to players on every
/// map, and must be forgotten after the war.
void LCZBController::onActivity(const Event::SYNC_ACTIVITY_STATUS& e) {
  if (e.type == war && !e.status) {
    // The scores stay for players who still want to read them, but the announced holders go at
    // once, so that the same guild taking the same flag in the next war is news again.
    over = true;
    announcedFlags = {};
  }
}
void LCZBController::cdc_end(const s2c::cdc_end&) {
  the<ViewManager>().open("LCZBBaseView");
  randPlayFire();  // fireworks
}
void LCZBController::randPlayFire(i64 num) {
  static constexpr i64 effects[] = {99914, 99915, 99916, 99917};
  constexpr double pause = 0.2;
  const auto roll = [](i64 least, i64 most) { return least + below(most - least + 1); };
  // The effect and the place are drawn now, when the timer is set, not when it fires. The delays
  // grow by 0.2 seconds: 15 fireworks spread from 0.2 to 3 seconds.
  for (i64 n = 1; n <= num; ++n)
    the<TimerManager>().addTimer(
        [effect = effects[roll(0, 3)], x = roll(-300, 100), y = roll(-199, 1)] { the<TipController>().showEffect(effect, x, y); },
        pause * double(n), 1);
}
void LCZBController::onMap(const Event::MapChange& e) {
  // Depends on the map alone, not on whether a war is being held.
  if (e.mapId == city)
    the<ViewManager>().open(panel);
  else
    the<ViewManager>().close(panel);
}

// ---- the city ----

static const SystemInfo& cityInfo(SystemType type) {
  // Static, so that the returned reference stays valid when the server hasn't sent the data yet.
  static const SystemInfo none;
  const auto known = the<SystemData>().getSystemInfo(type);
  return known ? *known : none;
}
Written LCZBController::getLcHHName() const {
  const auto name = the<SystemData>().getSystemStr(SYSTEMDATA_TYPE_CROSS_DRAGON_CITY, CITY_GUILD);
  return name.empty() ? nobody : name;
}
Written LCZBController::getFirstKingName(const Ask::getFirstKingName&) {
  return the<SystemData>().getSystemStr(SYSTEMDATA_TYPE_CROSS_DRAGON_CITY, CITY_FIRST_KING);
}
bool LCZBController::isLcHHMember(i64 guildId) const {
  // Without the first condition, a player with no guild, whose id is 0, would match a city that
  // nobody holds.
  return guildId > 0 && cityInfo(SYSTEMDATA_TYPE_CROSS_DRAGON_CITY).IntValues[guildKey] == guildId;
}
std::array<i64, 5> LCZBController::getLCMemberInfo() const {
  std::array<i64, 5> officers{};
  // The officers lie under consecutive keys, from 2 for the leader to 6 for the second elder.
  for (size_t i = 0; i < officers.size(); ++i) officers[i] = cityInfo(SYSTEMDATA_TYPE_CROSS_DRAGON_CITY).IntValues[leaderKey + i64(i)];
  return officers;
}
std::vector<Written> LCZBController::getRankNames() const {
  constexpr i64 best = 10;
  // Tells data that hasn't arrived, which gives an empty list, from vacant places, which give the
  // placeholder: once the data is there, the list has ten names.
  if (!the<SystemData>().getSystemInfo(SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA)) return {};
  std::vector<Written> names;
  for (i64 rank = 1; rank <= best; ++rank) {
    auto name = the<SystemData>().getSystemStr(SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA, rank);
    names.push_back(name.empty() ? nobody : std::move(name));
  }
  return names;
}
