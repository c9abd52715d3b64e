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
void tellScore(Session& s, const Combatant& who, bool kill);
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
const Battlefield battle{war, city, {.scored = tellScore, .ended = settle, .sideOf = sideOf, .flagTaken = takeFlag}};

i64 scoreOf(Session& s, i64 guild) {
  i64 score = 0;
  for (auto& fighter : battle.getRanks(s))
    if (guildOfFighter(s, fighter.id) == guild) score += fighter.score;
  return score;
}
void tellScore(Session& s, const Combatant& who, bool kill) {
  constexpr i64 rumoured = 5;  // every fifth kill of a rival's streak is announced
  const bool isNew = who.score <= 10;
  s.send(s2c::cdc_one_urank_info{who.id, who.score, isNew ? who.name : ""});
  const i64 guild = guildOfFighter(s, who.id);
  s.send(s2c::cdc_one_rank_info{guild, scoreOf(s, guild)});
  const auto rival = findRival(who.id);
  const i64 look = rival ? rival->job * 10 + rival->sex : s.character.job * 10 + s.character.sex;
  // not the player's first kill after each fall
  const bool isRumoured = rival ? who.streak % rumoured == 0 : who.streak > 1 || who.kills == 1;
  if (kill && isRumoured) s.send(s2c::continue_kill_rumor{look, who.streak, who.name});
}
// forFlag: the score for a flag; flagStays: seconds after which the flag counts once more, or changes hands
constexpr i64 forFlag = 150, flagStays = 180;
struct Flags {
  std::map<i64, i64> holders{};   // the guild that holds each flag, from 1
  std::map<i64, double> since{};  // when the guild took the flag, or when the flag last counted for it
};
const Kept<Flags> kept{"CityFlags"};
void showFlag(Session& s, i64 flag) {
  const i64 guild = s.character.part<Flags>().holders[flag];
  s.send(s2c::cdc_flag_info{flag, guild, nameOfGuild(s, guild)});
}
void giveFlag(Session& s, i64 flag, i64 fighter) {
  auto& flags = s.character.part<Flags>();
  flags.holders[flag] = guildOfFighter(s, fighter);
  flags.since[flag] = s.server.calendar.now();
  showFlag(s, flag);
}
/// A flag that the player's guild has held for a while goes to another guild. After the same time, any other flag brings points to the best
/// fighter of its guild, and a free flag goes to the best rival.
void countFlags(Session& s) {
  auto& [holders, since] = s.character.part<Flags>();
  const i64 own = guildOf(s).guild_id;
  for (i64 flag = 1; flag <= std::ssize(LQ_TYPE); ++flag) {
    const double now = s.server.calendar.now();
    if (now < since.try_emplace(flag, now).first->second + flagStays) continue;
    const i64 holder = holders[flag];
    const auto all = battle.getRanks(s);
    const auto best = std::ranges::find_if(all, [&](auto& fighter) {
      const i64 guild = guildOfFighter(s, fighter.id);
      return guild != own && (guild == holder || !holder || holder == own);
    });
    if (best == all.end()) continue;
    battle.giveFlag(s, best->id, nth(LQ_TYPE, flag));
    giveFlag(s, flag, best->id);
    if (holder != own) battle.score(s, best->id, forFlag);
  }
}
const OnTick flagsInTime{OnTick::Features, [](Session& s) {
                           if (isHeld(s, war)) countFlags(s);
                         }};
void takeFlag(Session& s, i64 fighter, i64 monster) {
  giveFlag(s, std::ranges::find(LQ_TYPE, monster) - LQ_TYPE.begin() + 1, fighter);
  battle.score(s, fighter, forFlag);
}
void tellAll(Session& s) {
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
                     if (World(s).getMap() == city && isHeld(s, war)) tellAll(s);
                   }};
const Answer<c2s::join_cross_dragon_city> join{[](Session& s, const c2s::join_cross_dragon_city&) {
  if (!guildOf(s).guild_id) return s.refuse("请先加入行会");
  if (battle.join(s)) {
    countEvent(s, Sieges);
    s.send(s2c::server_tip{text("夺下一面战旗得%s分，留给对手则由对手得分", forFlag)});
  }
  if (World(s).getMap() == city) tellAll(s);
}};

void award(Session& s, i64 rank, i64 tier) {
  constexpr i64 ranked = 10;
  auto prizes = nth(LCBZ_AWARD(), tier + 1);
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
void beginWithoutLord(ActDesk desk) {
  desk.session.character.part<Modules>().texts[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY].erase(CITY_FIRST_KING);
  tellShared(desk.session, SYSTEMDATA_TYPE_CROSS_DRAGON_CITY);
}
const ActServer promise{{"ActTypeHCZB"}, {.stage = beginWithoutLord}};
constexpr i64 lord = 1;  // the key of the ruling guild's id among the city's numbers
/// Sends the present name of the guild that holds the city, if it has changed.
void tellLord(Session& s) {
  auto& city = s.character.part<Modules>();
  const auto guild = std::ranges::find(guildsOfServer, city.server[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY][lord], &GuildOfServer::id);
  if (guild == std::end(guildsOfServer)) return;
  auto name = nameOf(s, *guild);
  auto& told = city.texts[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY][CITY_GUILD];
  if (told == name) return;
  told = std::move(name);
  tellShared(s, SYSTEMDATA_TYPE_CROSS_DRAGON_CITY);
}
const OnTick lordOfCity{OnTick::Features, tellLord};
/// The best guild gets the city, and its five best fighters become officers.
void settle(Session& s, double when, bool wasThere) {
  enum Tier : i64 { Lord, Member, Others };
  s.character.part<Flags>() = {};
  const auto winner = std::ranges::max_element(guildsOfServer, {}, [&](auto& guild) { return scoreOf(s, guild.id); });
  const auto all = battle.getRanks(s);
  List officers;
  for (auto& fighter : all)
    if (guildOfFighter(s, fighter.id) == winner->id) officers.push_back(fighter.id);
  officers.resize(5);
  auto& shared = s.character.part<Modules>();
  auto& holders = shared.server[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY];
  holders.set(lord, winner->id);
  for (size_t i = 0; i < officers.size(); ++i) holders.set(i64(i) + 2, officers[i]);
  auto& names = shared.texts[SYSTEMDATA_TYPE_CROSS_DRAGON_CITY];
  const auto king = std::ranges::find(all, officers[0], &Combatant::id);
  // the war may have been before the merge, and the player only learns of it now
  const bool isOfThisMerge = when >= double(ServerPlayer(s).calendar().merge);
  if (isOfThisMerge && king != all.end() && names[CITY_FIRST_KING].empty()) {
    names[CITY_FIRST_KING] = king->name;
    if (king->id == s.character.id) crown(s, when);
  }
  auto& best = shared.texts[SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA];
  for (size_t i = 0; i < 10; ++i) best[i64(i) + 1] = all[i].name;
  for (i64 news : {SYSTEMDATA_TYPE_CROSS_DRAGON_CITY, SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA}) tellShared(s, news);
  if (const i64 rank = Battlefield::rankOf(all, s.character.id)) {
    award(s, rank, officers[0] == s.character.id ? Lord : guildOf(s).guild_id == winner->id ? Member : Others);
    s.send(s2c::server_tip{text("龙城争霸已结束，您位列第%s名，奖励已发放", rank)});
  }
  if (wasThere) s.send(s2c::cdc_end{});
}
}  // namespace
