#include "qngame/contests/Guild/server.h"

#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/rivals.h"
#include "localserver/rumors.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/contests/Guild/Guild.h"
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

namespace {
const Kept<s2c::guild_info> guild{"guild_info"};
const KeptNumbers numbers{MODULE_TYPE_GUILD};
const CountedGoal contributionEarned{304};

/// The other members of the player's guild, the strongest first.
std::vector<Rival> comradesOf(Session& s) {
  std::vector<Rival> all;
  for (i64 order = 1; order <= rivals; ++order)
    if (const Rival rival = rivalAt(order); guildOf(s).guild_id && guildOfFighter(s, rival.id) == guildOf(s).guild_id) all.push_back(rival);
  return all;
}
/// The strongest leads the guild, unless the player does.
i64 postOf(Session& s, size_t place) {
  constexpr i64 posts[] = {GUILD_LEADER, GUILD_VICE_LEADER, GUILD_VICE_LEADER, GUILD_ELDER, GUILD_ELDER};
  const bool isReplaced = place == 0 && leadsGuild(s);
  return isReplaced || place >= std::size(posts) ? i64(GUILD_MEMBER) : posts[place];
}
/// Each member gives yuanbao once a day, and does five commissions.
i64 fundsOfOthers(Session& s) {
  constexpr i64 eachDay = 2500;
  return eachDay * std::ssize(comradesOf(s)) * (s.server.calendar.openDay - 1);
}
void updateFunds(Session& s) { s.character.temporary<s2c::guild_funds>().others = fundsOfOthers(s); }
void tellMembers(Session& s) {
  s2c::guild_members all;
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
}
/// Tells the player when the guild has risen to a new level. Returns whether it has.
bool tellLevel(Session& s) {
  const i64 level = Guild(ServerPlayer{s}).level;
  const i64 known = numbers.get(s, GUILD_KNOWN_LEVEL);
  if (level == known) return false;
  numbers.set(s, GUILD_KNOWN_LEVEL, level);
  if (known) tellGuild(s, GUILD_LEVEL_UP, {}, {std::to_string(level)});
  return true;
}
/// What the other members do. Each quarter of an hour, one of them finishes a commission. Who it is follows from the time alone, so that a
/// client that comes back reads the same news again.
struct NewsClock {
  i64 last = 0;  // the last quarter of an hour whose news the player has got, counted since 1970
};
void tellNews(Session& s) {
  constexpr i64 atOnce = 8, mostStars = 5, contributionOfStar = 2000;
  const auto comrades = comradesOf(s);
  if (comrades.empty()) return;
  const i64 now = i64(s.server.calendar.now()) / (15 * Time::minute);
  i64& last = s.character.temporary<NewsClock>().last;
  for (last = std::max(last, now - atOnce); last < now;) {
    ++last;
    const i64 stars = 1 + last * 7 % 11 % mostStars;  // looks random
    tellGuild(s, GUILD_TASK_DONE, nth(comrades, 1 + last * 7 % std::ssize(comrades)).name,
              {std::to_string(stars), std::to_string(stars * contributionOfStar)});
  }
}
const OnTick news{OnTick::Features, tellNews};
void enterGuild(Session& s, const GuildOfServer& guild, GuildPost post) {
  s.character.part<s2c::guild_info>() = {guild.id, std::string(guild.name), post};
}
/// Newcomers have to join a guild. Characters who begin at a higher level lead one. This comes first, since the guild's level strengthens
/// its members, and attributes are worked out once everything has been loaded that does.
const OnEnter beforeAttributes{OnEnter::Hero, [](Session& s) {
                                 if (!s.character.isNew() && !guildOf(s).guild_id) enterGuild(s, guildsOfServer[0], GUILD_LEADER);
                                 updateFunds(s);
                               }};
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      tellMembers(s);
                      s.character.temporary<NewsClock>() = {};
                      tellNews(s);
                      tellLevel(s);
                    }};
const OnDay newDay{OnDay::Counts, [](Session& s) {
                     tellMembers(s);
                     tellLevel(s);
                   }};
const GivesAttributes ofLevel{[](Session& s, bool hero) {
  const i64 attrId = hero ? 0 : Guild(ServerPlayer(s)).attrId;
  return attrId ? List{attrId} : List();
}};
const OnGain earned{[](Session& s, i64 item_type, i64 num) {
  if (item_type == contribution && num > 0) countGoal(s, contributionEarned, num);
}};

const ReadyWith gifts{[](Session&, Belongings& own) {
  own.give(guildOrder, 10);
  own.give(contribution, 50000);
}};

void recommendGuilds(Session& s) {
  s2c::recommend_guilds all;
  for (auto& guild : guildsOfServer) {
    all.ids.push_back(guild.id);
    all.names.push_back(nameOf(s, guild));
  }
  s.send(all);
}
const OnEnter recommend{OnEnter::Features, recommendGuilds};
/// The guild that the player applies to takes them at once.
const Answer<c2s::apply_guild> apply{[](Session& s, const c2s::apply_guild& m) {
  const auto guild = std::ranges::find(guildsOfServer, m.guild_id, &GuildOfServer::id);
  if (guild == std::end(guildsOfServer)) return s.refuse("没有这个行会");
  if (guildOf(s).guild_id) return;
  enterGuild(s, *guild, GUILD_MEMBER);
  tellMembers(s);
  if (tellLevel(s)) updateAttributes(s);
  tellGuild(s, GUILD_JOINED, s.character.name);
  s.send(s2c::server_tip{text("您已加入行会%s", guild->name)});
}};

const Answer<c2s::guild_donate> donate{[](Session& s, const c2s::guild_donate& m) {
  const Guild before(ServerPlayer{s});
  const auto way = std::ranges::find(before.donations, m.type, &Donation::type);
  if (way == before.donations.end()) return s.refuse(before.id ? "没有这种捐献" : "请先加入行会");
  if (!way->can) return s.refuse(way->can);
  Belongings own(s);
  if (!own.pay({{way->price.item_type, way->price.item_num}})) return;
  countToday(s, Donation::countOf(way->type));
  own.give(guildFunds, way->funds);
  own.give(contribution, way->reward);
  if (tellLevel(s)) updateAttributes(s);
}};
}  // namespace

bool leadsGuild(Session& s) { return guildOf(s).guild_id && guildOf(s).post == GUILD_LEADER; }
Can renameGuild(Session& s, const std::string& name) {
  if (std::ranges::any_of(guildsOfServer, [&](auto& guild) { return nameOf(s, guild) == name; })) return "名字重复，请重新输入行会名字";
  const std::string oldName = guildOf(s).name.raw();
  s.character.part<s2c::guild_info>().name = name;
  World(s).renameSide(oldName, name);
  s.send(guildOf(s));
  recommendGuilds(s);
  return {};
}
