#pragma once
#include "core/net/message.h"

/// The player's guild. Guild activities have no window yet.
namespace s2c {
struct guild_info {
  i64 guild_id = 0;  // 0: the player has no guild
  Written name{};
  i64 post = 0;  // 1 leader, 2 vice leader, 3 elder, 4 member
};
struct recommend_guilds {  // guilds that take new members
  List ids;
  std::vector<Written> names;
};
}  // namespace s2c
namespace Event {
struct GuildMemberUpdate {};  // the player has another guild, or another post in their guild
}  // namespace Event
namespace c2s {
struct apply_guild {
  i64 guild_id;
};
}  // namespace c2s
