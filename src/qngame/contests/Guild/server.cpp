#include "qngame/contests/Guild/server.h"

#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/contests/Guild/Commission.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/contests/Guild/GuildBoss.h"
#include "qngame/contests/Guild/Skill.h"
#include "qngame/screen/HudTips/messages.h"
#include "qngame/shared/character/globalMessages.h"

const s2c::guild_info& guildOf(Session& s) { return s.character.part<s2c::guild_info>(); }
/// The player's own guild may have been renamed. All other guilds keep their first name.
std::string nameOf(Session& s, const GuildOfServer& guild) {
  return guild.id == guildOf(s).guild_id ? guildOf(s).name.raw() : std::string(guild.name);
}
i64 guildOfFighter(Session& s, i64 fighter) {
  const auto rival = findRival(fighter);
  return rival ? guildsOfServer[rival->order % std::ssize(guildsOfServer)].id : guildOf(s).guild_id;
}
/// The rivals in that guild, the strongest first.
static std::vector<Rival> rivalsIn(Session& s, i64 guild) {
  std::vector<Rival> all;
  for (i64 order = 1; order <= rivals; ++order)
    if (const Rival rival = rivalAt(order); guildOfFighter(s, rival.id) == guild) all.push_back(rival);
  return all;
}
std::vector<Rival> comradesOf(Session& s) {
  const i64 own = guildOf(s).guild_id;
  return own ? rivalsIn(s, own) : std::vector<Rival>();
}
/// The rivals who lead guilds stay away at weekends. Returns when they left; 0: they are there, or the player leads the guild.
static i64 whenLeaderLeft(Session& s) {
  constexpr i64 saturday = 6;
  const double now = s.server.calendar.now();
  const i64 daysAway = Time::getweekday(now) - saturday;
  return daysAway < 0 || leadsGuild(s) ? 0 : i64(Time::getTimeStampByStr("000000", now)) - daysAway * Time::day;
}
std::vector<Rival> presentComrades(Session& s) {
  auto all = comradesOf(s);
  if (!all.empty() && whenLeaderLeft(s)) all.erase(all.begin());  // the strongest leads the guild
  return all;
}
const KeptNumbers guildNumbers{MODULE_TYPE_GUILD};

namespace {
const Kept<s2c::guild_info> guild{"guild_info"};
const CountedGoal contributionEarned{304};

/// The strongest leads the guild, unless the player does.
i64 postOf(Session& s, size_t place) {
  constexpr i64 posts[] = {GUILD_LEADER, GUILD_VICE_LEADER, GUILD_VICE_LEADER, GUILD_ELDER, GUILD_ELDER};
  const bool isReplaced = place == 0 && leadsGuild(s);
  return isReplaced || place >= std::size(posts) ? i64(GUILD_MEMBER) : posts[place];
}
/// What the other members have brought to the guild's funds: each of them gives yuanbao once a day, and does five commissions.
i64 fundsOfOthers(Session& s) {
  constexpr i64 eachDay = 2500;
  return eachDay * std::ssize(comradesOf(s)) * (s.server.calendar.openDay - 1);
}
void updateFunds(Session& s) { s.character.temporary<s2c::guild_funds>().others = fundsOfOthers(s); }
/// Once a day, another member hands out a red packet, and some pray.
void liveThroughDay(Session& s) {
  if (!guildOf(s).guild_id) return;
  const i64 today = Time::dayNumber(s.server.calendar.now());
  if (guildNumbers.get(s, GUILD_DAY) != today) {
    guildNumbers.set(s, GUILD_DAY, today);
    offerRedPacket(s);
    letOthersPray(s);
  }
  tellOfRedPacket(s);
}
/// Sends all that the client knows of the guild. With the first call of a day, other members also hand out a red packet, and pray.
void tellOfGuild(Session& s) {
  auto& all = s.character.temporary<s2c::guild_members>() = {.leader_left = whenLeaderLeft(s)};
  for (auto& rival : comradesOf(s)) {
    all.posts.push_back(postOf(s, all.ids.size()));
    all.ids.push_back(rival.id);
    all.levels.push_back(rival.level(s.server.calendar.openDay));
    all.names.push_back(rival.name);
  }
  updateFunds(s);
  s.send(guildOf(s));
  s.send(all);
  s.send(s.character.temporary<s2c::guild_funds>());
  tellWhomToHelp(s);
  liveThroughDay(s);
}
struct LastNews {
  i64 quarter = 0;  // the quarter of an hour since 1970 whose news came last
};
/// What the other members do. Each quarter of an hour, one of them takes or finishes a commission. Who it is follows from the time alone,
/// so that a client that comes back reads the same news again.
void tellNews(Session& s) {
  constexpr i64 atOnce = 8, contributionOfStar = 2000;
  i64& last = s.character.temporary<LastNews>().quarter;
  const i64 now = i64(s.server.calendar.now()) / (15 * Time::minute);
  if (last == now) return;
  const auto comrades = presentComrades(s);
  for (last = std::max(last, now - atOnce); last < now;) {
    ++last;
    if (comrades.empty()) continue;
    const std::string member = nth(comrades, 1 + last * 7 % std::ssize(comrades)).name;
    const i64 stars = 1 + last * 7 % 11 % mostCommissionStars;  // looks random
    if (last % 2)
      tellGuild(s, GUILD_TASK_TAKEN, member, {std::to_string(stars)});
    else
      tellGuild(s, GUILD_TASK_DONE, member, {std::to_string(stars), std::to_string(stars * contributionOfStar)});
  }
}
const OnTick news{OnTick::Features, tellNews};
/// The guild's level follows from its funds, and strengthens its members. It also changes when the player joins or leaves a guild.
void followLevel(Session& s) {
  const i64 level = Guild(ServerPlayer(s)).level;
  const i64 before = guildNumbers.get(s, GUILD_KNOWN_LEVEL);
  if (level == before) return;
  guildNumbers.set(s, GUILD_KNOWN_LEVEL, level);
  if (before && level > before) tellGuild(s, GUILD_LEVEL_UP, {}, {std::to_string(level)});
  updateAttributes(s);
}
const OnTick rise{OnTick::Features, followLevel};
void enterGuild(Session& s, const GuildOfServer& guild, GuildPost post) {
  s.character.part<s2c::guild_info>() = {guild.id, std::string(guild.name), post};
}
/// Newcomers have to join a guild. Characters who begin at a higher level lead one. This must run before the attributes are worked out,
/// since the guild's level is part of them.
const OnEnter beforeAttributes{OnEnter::Hero, [](Session& s) {
                                 if (!s.character.isNew() && !guildOf(s).guild_id) enterGuild(s, guildsOfServer[0], GUILD_LEADER);
                                 updateFunds(s);
                               }};
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      tellOfGuild(s);
                      s.character.temporary<LastNews>() = {};
                    }};
const OnDay newDay{OnDay::Counts, tellOfGuild};

/// Players who leave a guild are members until midnight, since nobody may change sides in a war. The leader stays.
const Answer<c2s::guild_leave> leave{[](Session& s, const c2s::guild_leave& m) {
  if (const Can can = hasGuild(ServerPlayer(s)); !can) return s.refuse(can);
  if (leadsGuild(s)) return s.refuse("会长不能退出行会");
  guildNumbers.set(s, GUILD_LEAVES, m.leaves == 1 ? LEAVES_GUILD_AT_MIDNIGHT : STAYS_IN_GUILD);
}};
constexpr int afterLastPrizes = OnDay::Prizes + 1;
const OnDay lastDayIsOver{afterLastPrizes, [](Session& s) {
                            if (guildNumbers.get(s, GUILD_LEAVES)) guildNumbers.set(s, GUILD_LEAVES, LEAVES_GUILD_AFTER_FIGHT);
                          }};
/// Ends the membership of a player whose last day is over. If they are fighting for the guild, they stay a member until they leave that
/// map: defenders need the guild's flag, and the guild's boss still owes them a prize.
void endMembership(Session& s) {
  if (guildNumbers.get(s, GUILD_LEAVES) != LEAVES_GUILD_AFTER_FIGHT) return;
  const i64 map = World(s).getMap();
  const bool fightsForGuild = map == landOfGuildBoss || map == landOfFlag;
  if (fightsForGuild) return;
  guildNumbers.set(s, GUILD_LEAVES, STAYS_IN_GUILD);
  if (leadsGuild(s)) return;  // the player has taken the place of an absent leader since
  s.character.part<s2c::guild_info>() = {};
  tellOfGuild(s);
  s.send(s2c::server_tip{"您已退出行会"});
}
constexpr int afterEndOfFight = OnTick::Features + 1;  // a player who leaves a won fight gets its prize first
const OnTick departure{afterEndOfFight, endMembership};

const GivesAttributes ofLevel{[](Session& s, bool hero) {
  const i64 attrId = hero ? 0 : Guild(ServerPlayer(s)).attrId;
  return attrId ? List{attrId} : List();
}};
const GivesAttributes ofSkills{[](Session& s, bool hero) {
  Attributes all;
  if (!hero)
    for (auto& skill : GuildSkills(ServerPlayer(s)).all) all = all + skill.gift(int(s.character.job), skill.level);
  return all;
}};
const Answer<c2s::guild_skill_up> learn{[](Session& s, const c2s::guild_skill_up& m) {
  const ServerPlayer player(s);
  if (const Can can = hasGuild(player); !can) return s.refuse(can);
  const GuildSkills now(player);
  const auto skill = std::ranges::find(now.all, m.type, &GuildSkill::type);
  if (skill == now.all.end()) return s.refuse("没有这个技能");
  if (!skill->can) return s.refuse(skill->can);
  if (!Belongings(s).pay({{contribution, skill->price}})) return;
  guildNumbers.raise(s, GUILD_SKILL_LEVEL + m.type);
  updateAttributes(s);
}};
const OnGain earned{[](Session& s, i64 item_type, i64 num) {
  if (item_type == contribution && num > 0) countGoal(s, contributionEarned, num);
}};

const ReadyWith gifts{[](Session&, Belongings& own) {
  own.give(guildOrder, 10);
  own.give(guildToken, 3);
  own.give(contribution, 50000);
}};

void recommendGuilds(Session& s) {
  s2c::recommend_guilds all;
  s2c::recommended_members inside;
  for (auto& guild : guildsOfServer) {
    const auto members = rivalsIn(s, guild.id);
    all.ids.push_back(guild.id);
    all.names.push_back(nameOf(s, guild));
    inside.leaders.push_back(members.front().name);
    inside.counts.push_back(std::ssize(members));
  }
  s.send(all);
  s.send(inside);
}
const OnEnter recommend{OnEnter::Features, recommendGuilds};
/// The guild that the player applies to takes them at once.
const Answer<c2s::apply_guild> apply{[](Session& s, const c2s::apply_guild& m) {
  const auto guild = std::ranges::find(guildsOfServer, m.guild_id, &GuildOfServer::id);
  if (guild == std::end(guildsOfServer)) return s.refuse("没有这个行会");
  if (guildOf(s).guild_id) return;
  enterGuild(s, *guild, GUILD_MEMBER);
  tellOfGuild(s);
  tellGuild(s, GUILD_JOINED, s.character.name);
  s.send(s2c::server_tip{text("您已加入行会%s", guild->name)});
}};

const Answer<c2s::guild_impeach> impeach{[](Session& s, const c2s::guild_impeach&) {
  const Impeachment now(ServerPlayer{s});
  if (!now.can) return s.refuse(now.can);
  if (!Belongings(s).spend(Diamond, now.price)) return s.refuse(Diamond);
  s.character.part<s2c::guild_info>().post = GUILD_LEADER;
  tellOfGuild(s);
  tellGuild(s, GUILD_APPOINTED, s.character.name, {std::string(nameOfPost(GUILD_LEADER))});
}};

const Answer<c2s::guild_donate> donate{[](Session& s, const c2s::guild_donate& m) {
  const ServerPlayer player(s);
  if (const Can can = hasGuild(player); !can) return s.refuse(can);
  const Guild before(player);
  const auto way = std::ranges::find(before.donations, m.type, &Donation::type);
  if (way == before.donations.end()) return s.refuse("没有这种捐献");
  if (!way->can) return s.refuse(way->can);
  Belongings own(s);
  if (!own.pay({{way->price.item_type, way->price.item_num}})) return;
  countToday(s, Donation::countOf(way->type));
  own.give(guildFunds, way->funds);
  own.give(contribution, way->reward);
}};
}  // namespace

bool leadsGuild(Session& s) { return leadsGuild(ServerPlayer(s)); }
Can renameGuild(Session& s, const std::string& name) {
  if (std::ranges::any_of(guildsOfServer, [&](auto& guild) { return nameOf(s, guild) == name; })) return "名字重复，请重新输入行会名字";
  const std::string oldName = guildOf(s).name.raw();
  s.character.part<s2c::guild_info>().name = name;
  World(s).renameSide(oldName, name);
  s.send(guildOf(s));
  recommendGuilds(s);
  return {};
}
void tellGuild(Session& s, GuildRumor rumor, const std::optional<std::string>& member, const std::vector<std::string>& what) {
  s2c::rumor news{rumor, {}};
  if (member) news.values = {*member, "1", "0"};  // the last two belong to a link to the member, which the guild's window leaves out
  for (auto& each : what) {
    news.values.push_back(each);
    news.values.push_back("0");  // the same for a link to the thing
  }
  s.send(news);
}
