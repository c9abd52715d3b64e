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
#include "qngame/contests/LCZB/LCZBConst.h"
#include "qngame/contests/LCZB/messages.h"
#include "qngame/events/ActManager/server.h"
#include "qngame/shared/character/globalMessages.h"

/// Three guilds fight for the dragon city. A guild's score is the sum of its fighters' scores.
namespace {
using namespace LCZBConst;
void sendScore(Session& s, const Combatant& who, bool kill);
void settle(Session& s, double when, bool wasThere);
i64 guildOfFighter(Session& s, i64 fighter) {
  const auto rival = findRival(fighter);
  return rival ? guildsOfServer[rival->order % std::ssize(guildsOfServer)].id : guildOf(s).guild_id;
}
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
/// Of a rival's streak, every fifth kill is announced. Of the player's kills, only the one that begins another streak isn't.
bool isAnnounced(const Combatant& killer, bool isRival) {
  if (isRival) return killer.streak % 5 == 0;
  return killer.streak > 1 || killer.kills == 1;
}
void sendScore(Session& s, const Combatant& who, bool kill) {
  constexpr i64 forKill = 10;
  const bool isNew = who.score <= forKill;  // the client may not know the fighter's name yet
  s.send(s2c::cdc_one_urank_info{who.id, who.score, isNew ? who.name : ""});
  const i64 guild = guildOfFighter(s, who.id);
  s.send(s2c::cdc_one_rank_info{guild, scoreOf(s, guild)});
  const auto rival = findRival(who.id);
  const i64 look = lookOf(rival ? Wearer{rival->job, rival->sex} : playerOf(s));
  if (kill && isAnnounced(who, rival.has_value())) s.send(s2c::continue_kill_rumor{look, who.streak, who.name});
}
constexpr i64 forFlag = 150;    // the score for a flag
constexpr i64 flagStays = 180;  // seconds after which a flag counts once more, or changes hands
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
/// Each flag counts again flagStays seconds after the last time. If nobody holds it, or the player's guild does, it goes to the best
/// fighter of another guild; otherwise it stays. The best fighter of the guild that holds it now gets points, unless the player's guild has
/// just lost it.
void countFlags(Session& s) {
  auto& [holders, since] = s.character.part<Flags>();
  const i64 own = guildOf(s).guild_id;
  for (i64 flag = 1; flag <= std::ssize(LQ_TYPE); ++flag) {
    const double now = s.server.calendar.now();
    const double lastCounted = since.try_emplace(flag, now).first->second;  // a flag without a time counts from now on
    if (now < lastCounted + flagStays) continue;
    const i64 holder = holders[flag];
    const bool wasOwn = holder == own, changesHands = !holder || wasOwn;
    const auto all = battle.getRanks(s);
    const auto best = std::ranges::find_if(all, [&](auto& fighter) {
      const i64 guild = guildOfFighter(s, fighter.id);
      return guild != own && (changesHands || guild == holder);
    });
    if (best == all.end()) continue;
    battle.giveFlag(s, best->id, nth(LQ_TYPE, flag));
    noteHolder(s, flag, best->id);
    if (!wasOwn) battle.score(s, best->id, forFlag);
  }
}
const OnTick flagsInTime{OnTick::Features, [](Session& s) {
                           if (isHeld(s, war)) countFlags(s);
                         }};
void takeFlag(Session& s, i64 fighter, i64 monster) {
  noteHolder(s, flagOf(monster), fighter);
  battle.score(s, fighter, forFlag);
}
void sendAllScores(Session& s) {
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
                     if (World(s).getMap() == city && isHeld(s, war)) sendAllScores(s);
                   }};
const Answer<c2s::join_cross_dragon_city> join{[](Session& s, const c2s::join_cross_dragon_city&) {
  if (!guildOf(s).guild_id) return s.refuse("请先加入行会");
  if (battle.join(s)) {
    countEvent(s, Sieges);
    s.send(s2c::server_tip{text("夺下一面战旗得%s分，留给对手则由对手得分", forFlag)});
  }
  if (World(s).getMap() == city) sendAllScores(s);
}};

/// `tier`: the place of the player's prizes in LCBZ_AWARD(), from 1.
void award(Session& s, i64 rank, i64 tier) {
  constexpr i64 ranked = 10;
  auto prizes = nth(LCBZ_AWARD(), tier);
  if (rank <= ranked)
    for (auto& item : GR_RANK_AWARD(rank)) prizes.push_back(item);
  givePrizes(s, prizes);
}
/// Gives the activity hall's prize for the first lord after a merge. The player may get it days later.
void crown(Session& s, double when) {
  const ServerPlayerAt player(s, when);
  for (auto& act : getActs(player))
    if (act.open && act.view == "ActTypeHCZB") giveGoods(s, goodsIn(literal<List>(act["prize_item"]), literal<List>(act["prize_num"])));
}
/// After each merge, the activity hall offers the prize for the first lord anew.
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
  if (guildOf(s).guild_id == rulingGuild) tier = Member;
  if (s.character.id == lord) tier = Lord;
  award(s, rank, tier);
  s.send(s2c::server_tip{text("龙城争霸已结束，您位列第%s名，奖励已发放", rank)});
}
/// The best guild gets the city, and its five best fighters become officers. `when`: the end of the war, of which the player may learn only
/// days later.
void settle(Session& s, double when, bool wasThere) {
  constexpr size_t offices = 5, listed = 10;
  s.character.part<Flags>() = {};
  const auto winner = std::ranges::max_element(guildsOfServer, {}, [&](auto& guild) { return scoreOf(s, guild.id); });
  const auto all = battle.getRanks(s);
  List officers;
  for (auto& fighter : all)
    if (guildOfFighter(s, fighter.id) == winner->id) officers.push_back(fighter.id);
  officers.resize(offices);
  auto& shared = s.character.part<Modules>();
  auto& numbers = shared.server[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY];
  numbers.set(guildKey, winner->id);
  for (size_t i = 0; i < officers.size(); ++i) numbers.set(leaderKey + i64(i), officers[i]);
  auto& names = shared.texts[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY];
  const auto lord = std::ranges::find(all, officers[0], &Combatant::id);
  const bool isOfThisMerge = when >= double(ServerPlayer(s).calendar().merge);
  if (isOfThisMerge && lord != all.end() && names[CITY_FIRST_KING].empty()) {
    names[CITY_FIRST_KING] = lord->name;
    if (lord->id == s.character.id) crown(s, when);
  }
  auto& best = shared.texts[SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA];
  for (size_t i = 0; i < listed; ++i) best[i64(i) + 1] = all[i].name;
  for (i64 news : {SYSTEMDATA_TYPE_CROSS_DRAGON_CITY, SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA}) tellShared(s, news);
  if (const i64 rank = Battlefield::rankOf(all, s.character.id)) awardPlayer(s, rank, officers[0], winner->id);
  if (wasThere) s.send(s2c::cdc_end{});
}
}  // namespace
