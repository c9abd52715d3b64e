#include "qngame/contests/Guild/server.h"
#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/battlefield.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/rivals.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/contests/LCZB/LCZBConst.h"
#include "qngame/contests/LCZB/messages.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/shared/character/globalMessages.h"

/// Three guilds fight for the dragon city. A guild's score is the sum of its fighters' scores.
namespace {
using namespace LCZBConst;
void sendScore(Session& s, const Combatant& who, bool kill);
void settle(Session& s, double warEnd, bool wasThere);
std::string nameOfGuild(Session& s, i64 id) {
  const auto guild = std::ranges::find(guildsOfServer, id, &GuildOfServer::id);
  return guild == std::end(guildsOfServer) ? "" : nameOf(s, *guild);
}
std::string sideOf(Session& s, i64 fighter) { return nameOfGuild(s, guildOfFighter(s, fighter)); }
void takeFlag(Session& s, i64 fighter, i64 monster);
const Battlefield battle{war, city, {.scored = sendScore, .ended = settle, .sideOf = sideOf, .flagTaken = takeFlag}};

i64 scoreOf(Session& s, i64 guild) {
  i64 score = 0;
  for (auto& fighter : battle.getRanks(s))
    if (guildOfFighter(s, fighter.id) == guild) score += fighter.score;
  return score;
}
/// Whether a fighter's last kill is announced. Of a rival's streak, only every fifth kill is.
bool isAnnounced(const Combatant& killer, bool isRival) {
  constexpr i64 killsPerNotice = 5;
  if (isRival) return killer.streak % killsPerNotice == 0;
  const bool beginsLaterStreak = killer.streak == 1 && killer.kills > 1;
  return !beginsLaterStreak;  // the client would call that kill the player's first one in this war
}
void sendScore(Session& s, const Combatant& who, bool kill) {
  constexpr i64 forKill = 10;
  const bool isNew = who.score <= forKill;  // the client may not know the fighter's name yet
  s.send(s2c::cdc_one_urank_info{who.id, who.score, isNew ? who.name : ""});
  const i64 guild = guildOfFighter(s, who.id);
  s.send(s2c::cdc_one_rank_info{guild, scoreOf(s, guild)});
  const auto rival = findRival(who.id);  // nothing if the fighter is the player
  const i64 look = lookOf(rival ? Wearer{rival->job, rival->sex} : playerOf(s));
  if (kill && isAnnounced(who, rival.has_value())) s.send(s2c::continue_kill_rumor{look, who.streak, who.name});
}
constexpr i64 forFlag = 150;   // the score for a flag
constexpr i64 holdTime = 180;  // seconds after which a flag counts once more, or changes hands
struct Flags {
  std::map<i64, i64> holders{};   // the guild that holds each flag, from 1
  std::map<i64, double> since{};  // when the guild took the flag, or when the flag last counted for it
};
const Kept<Flags> kept{"CityFlags"};
void showFlag(Session& s, i64 flag) {
  const i64 guild = s.character.part<Flags>().holders[flag];
  s.send(s2c::cdc_flag_info{flag, guild, nameOfGuild(s, guild)});
}
void noteHolder(Session& s, i64 flag, i64 fighter) {
  auto& flags = s.character.part<Flags>();
  flags.holders[flag] = guildOfFighter(s, fighter);
  flags.since[flag] = s.server.calendar.now();
  showFlag(s, flag);
}
/// Called when nobody has taken the flag for `holdTime`. If rivals hold it, it counts for them once more: the best fighter of that
/// guild gets the score. Otherwise, the best of all rivals takes it.
void giveFlagToRivals(Session& s, i64 flag) {
  const i64 playersGuild = guildOf(s).guild_id;
  const i64 holder = s.character.part<Flags>().holders[flag];
  const bool wasPlayers = holder == playersGuild;
  const bool isHeldByRivals = holder && !wasPlayers;
  const auto fighters = battle.getRanks(s);  // the best one first
  const auto mayGetFlag = [&](auto& fighter) {
    const i64 guild = guildOfFighter(s, fighter.id);
    return isHeldByRivals ? guild == holder : guild != playersGuild;
  };
  const auto best = std::ranges::find_if(fighters, mayGetFlag);
  if (best == fighters.end()) return;
  battle.giveFlag(s, best->id, nth(LQ_TYPE, flag));
  noteHolder(s, flag, best->id);
  if (!wasPlayers) battle.score(s, best->id, forFlag);  // a flag of the player's guild only changes hands, and counts the next time
}
/// Gives each flag to the rivals once its holder has had it for `holdTime`. If they hold it themselves, it counts for them again. For a
/// flag that nobody has taken yet, the time runs from the first call.
void giveFlagsToRivals(Session& s) {
  for (i64 flag = 1; flag <= std::ssize(LQ_TYPE); ++flag) {
    const double now = s.server.calendar.now();
    const double since = s.character.part<Flags>().since.try_emplace(flag, now).first->second;
    if (now >= since + holdTime) giveFlagToRivals(s, flag);
  }
}
const OnTick flagsInTime{OnTick::Features, [](Session& s) {
                           if (isHeld(s, war)) giveFlagsToRivals(s);
                         }};
void takeFlag(Session& s, i64 fighter, i64 monster) {
  noteHolder(s, flagOf(monster), fighter);
  battle.score(s, fighter, forFlag);
}
void sendScoresAndFlags(Session& s) {
  s2c::cdc_all_rank_info guilds;
  for (auto& guild : guildsOfServer) {
    guilds.ids.push_back(guild.id);
    guilds.scores.push_back(scoreOf(s, guild.id));
    guilds.names.push_back(nameOf(s, guild));
  }
  s2c::cdc_all_urank_info players;
  for (auto& fighter : battle.getRanks(s)) {
    players.ids.push_back(fighter.id);
    players.scores.push_back(fighter.score);
    players.names.push_back(fighter.name);
  }
  s.send(guilds);
  s.send(players);
  for (auto& [flag, guild] : s.character.part<Flags>().holders)
    if (guild) showFlag(s, flag);
}
const OnEnter back{OnEnter::OnMap, [](Session& s) {
                     if (World(s).getMap() == city && isHeld(s, war)) sendScoresAndFlags(s);
                   }};
const Answer<c2s::join_cross_dragon_city> join{[](Session& s, const c2s::join_cross_dragon_city&) {
  if (const Can can = hasGuild(ServerPlayer(s)); !can) return s.refuse(can);
  if (battle.join(s)) {
    countEvent(s, Sieges);
    s.send(s2c::server_tip{text("夺下一面战旗得%s分，留给对手则由对手得分", forFlag)});
  }
  if (World(s).getMap() == city) sendScoresAndFlags(s);
}};

/// `tier`: the place of the player's prizes in LCBZ_AWARD(), from 1.
void award(Session& s, i64 rank, i64 tier) {
  constexpr i64 ranked = 10;
  auto prizes = nth(LCBZ_AWARD(), tier);
  if (rank <= ranked)
    for (auto& item : GR_RANK_AWARD(rank)) prizes.push_back(item);
  givePrizes(s, prizes);
}
/// Gives the activity hall's prize for the first lord of a new or merged server. The player may get it days later.
void givePrizeOfFirstLord(Session& s, double when) {
  const ServerPlayerAt player(s, when);
  for (auto& act : getActs(player))
    if (act.open && act.view == "ActTypeHCZB") giveGoods(s, goodsIn(literal<List>(act["prize_item"]), literal<List>(act["prize_num"])));
}
/// The activity hall offers the prize for the first lord in a new server's first week, and anew after each merge.
void beginWithoutLord(ActDesk desk) {
  desk.session.character.part<Modules>().texts[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY].erase(CITY_FIRST_KING);
  tellShared(desk.session, SYSTEMDATA_TYPE_CROSS_DRAGON_CITY);
}
const ActServer promise{{"ActTypeHCZB"}, {.stage = beginWithoutLord}};
/// Sends the present name of the guild that holds the city, if it has changed.
void updateNameOfRulers(Session& s) {
  auto& shared = s.character.part<Modules>();
  const auto guild = std::ranges::find(guildsOfServer, shared.server[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY][guildKey], &GuildOfServer::id);
  if (guild == std::end(guildsOfServer)) return;
  auto name = nameOf(s, *guild);
  auto& knownName = shared.texts[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY][CITY_GUILD];
  if (knownName == name) return;
  knownName = std::move(name);
  tellShared(s, SYSTEMDATA_TYPE_CROSS_DRAGON_CITY);
}
const OnTick rulers{OnTick::Features, updateNameOfRulers};
void awardPlayer(Session& s, i64 rank, i64 lord, i64 rulingGuild) {
  enum Tier : i64 { Lord = 1, Member, Others };
  Tier tier = Others;
  if (guildOf(s).guild_id == rulingGuild) {
    tier = Member;
    countGoal(s, SiegesWon);
  }
  if (s.character.id == lord) tier = Lord;
  award(s, rank, tier);
  s.send(s2c::server_tip{text("龙城争霸已结束，您位列第%s名，奖励已发放", rank)});
}
/// The ids of a guild's five best fighters, the best one first; 0 for places that nobody fills.
List officersOf(Session& s, i64 guild) {
  constexpr size_t offices = 5;
  List officers;
  for (auto& fighter : battle.getRanks(s))
    if (guildOfFighter(s, fighter.id) == guild) officers.push_back(fighter.id);
  officers.resize(offices);
  return officers;
}
/// Notes the lord as the first one since the last merge, unless there was one before, or the war ended before that merge.
void noteFirstLord(Session& s, const Combatant& lord, double warEnd) {
  if (warEnd < double(ServerPlayer(s).calendar().merge)) return;
  auto& firstLord = s.character.part<Modules>().texts[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY][CITY_FIRST_KING];
  if (!firstLord.empty()) return;
  firstLord = lord.name;
  if (lord.id == s.character.id) givePrizeOfFirstLord(s, warEnd);
}
/// The best guild gets the city, and its five best fighters become officers. The player may learn of the war's end only days later.
void settle(Session& s, double warEnd, bool wasThere) {
  s.character.part<Flags>() = {};
  const auto winner = std::ranges::max_element(guildsOfServer, {}, [&](auto& guild) { return scoreOf(s, guild.id); });
  const List officers = officersOf(s, winner->id);
  const i64 lord = officers.front();
  auto& shared = s.character.part<Modules>();
  auto& numbers = shared.server[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY];
  numbers.set(guildKey, winner->id);
  for (size_t i = 0; i < officers.size(); ++i) numbers.set(leaderKey + i64(i), officers[i]);

  const auto fighters = battle.getRanks(s);
  if (const i64 place = Battlefield::rankOf(fighters, lord)) noteFirstLord(s, nth(fighters, place), warEnd);
  constexpr i64 listed = 10;
  auto& best = shared.texts[SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA];
  for (i64 place = 1; place <= listed; ++place) best[place] = nth(fighters, place).name;
  for (i64 news : {SYSTEMDATA_TYPE_CROSS_DRAGON_CITY, SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA}) tellShared(s, news);

  if (const i64 rank = Battlefield::rankOf(fighters, s.character.id)) awardPlayer(s, rank, lord, winner->id);
  if (wasThere) s.send(s2c::cdc_end{});
}
}  // namespace
