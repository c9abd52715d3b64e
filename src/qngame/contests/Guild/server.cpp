#include "qngame/contests/Guild/server.h"

#include "localserver/world.h"
#include "qngame/shared/character/globalMessages.h"

const s2c::guild_info& guildOf(Session& s) { return s.character.part<s2c::guild_info>(); }
/// The player's own guild may have been renamed. All other guilds keep their first name.
std::string nameOf(Session& s, const GuildOfServer& guild) {
  return guild.id == guildOf(s).guild_id ? guildOf(s).name.raw() : std::string(guild.name);
}

namespace {
const Kept<s2c::guild_info> guild{"guild_info"};
enum Post : i64 { Leader = 1, Member = 4 };
void join(Session& s, const GuildOfServer& guild, Post post) {
  s.character.part<s2c::guild_info>() = {guild.id, std::string(guild.name), post};
  s.send(guildOf(s));
}
/// Newcomers have to join a guild. Characters who begin at a higher level lead one.
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      if (!s.character.isNew() && !guildOf(s).guild_id) return join(s, guildsOfServer[0], Leader);
                      s.send(guildOf(s));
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
  join(s, *guild, Member);
  s.send(s2c::server_tip{text("您已加入行会%s", guild->name)});
}};
}  // namespace

bool leadsGuild(Session& s) { return guildOf(s).guild_id && guildOf(s).post == Leader; }
Can renameGuild(Session& s, const std::string& name) {
  if (std::ranges::any_of(guildsOfServer, [&](auto& guild) { return nameOf(s, guild) == name; })) return "名字重复，请重新输入行会名字";
  const std::string oldName = guildOf(s).name.raw();
  s.character.part<s2c::guild_info>().name = name;
  World(s).renameSide(oldName, name);
  s.send(guildOf(s));
  recommendGuilds(s);
  return {};
}
