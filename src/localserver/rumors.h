#pragma once
#include "localserver/gameserver.h"

/// News about the player that everybody on the server reads: what the player has reached or won. There is no such news about rivals. Each
/// needs a row of RumorConfig with utype from 1 to 4.
enum PlayerRumor : int { RUMOR_TURN = 100005, RUMOR_GREAT_FIND = 100006, RUMOR_HERO_TURN = 100008 };
void spread(Session& session, PlayerRumor rumor, std::string what, i64 link = 0);

/// News of the player's guild, which members read in its window. Each needs a row of RumorConfig with utype 5.
enum GuildRumor : int {
  GUILD_TASK_TAKEN = 90001,
  GUILD_TASK_DONE,
  GUILD_RED_PACKET_GIVEN,
  GUILD_PRAYER,
  GUILD_JOINED,
  GUILD_APPOINTED = 90007,
  GUILD_LEVEL_UP = 90010
};
/// member: the name of the member whom the news is about; {}: it is about the whole guild.
void tellGuild(Session& session, GuildRumor rumor, const std::optional<std::string>& member, const std::vector<std::string>& what = {});
