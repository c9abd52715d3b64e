#pragma once
#include "localserver/modules.h"
#include "localserver/rivals.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/shared/common/Can.h"

/// The guilds of this server. The other players of the server are spread over them.
struct GuildOfServer {
  i64 id;
  std::string_view name;
};
constexpr GuildOfServer guildsOfServer[] = {{1, "龙腾四海"}, {2, "霸业山庄"}, {3, "天下无双"}};
constexpr i64 landOfGuildBoss = 510, landOfFlag = 512;  // the maps of the two fights for the guild
extern const KeptNumbers guildNumbers;
const s2c::guild_info& guildOf(Session& session);                  // the player's own guild
i64 guildOfFighter(Session& session, i64 fighter);                 // the guild of a rival or the player
std::string nameOf(Session& session, const GuildOfServer& guild);  // as its leader has called it
std::vector<Rival> comradesOf(Session& session);  // the other members of the player's guild, the strongest first; empty without a guild
std::vector<Rival> presentComrades(Session& session);  // comradesOf() without a leader who is away
void tellWhomToHelp(Session& session);
void offerRedPacket(Session& session);   // another member hands out a red packet
void tellOfRedPacket(Session& session);  // sends who has handed out a red packet, as long as the player can take a share
void letOthersPray(Session& session);
bool leadsGuild(Session& session);
Can renameGuild(Session& session, const std::string& name);
/// Sends news of the guild. member: the name of the member whom they are about; {}: they are about the whole guild. what: the further
/// values for the text in RumorConfig.
void tellGuild(Session& session, GuildRumor rumor, const std::optional<std::string>& member, const std::vector<std::string>& what = {});
