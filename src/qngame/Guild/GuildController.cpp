/*
 * Answers other features' questions about the player's guild, reading the guild_info record anew
 * on each call and keeping no copy of its own.
 */
#include "qngame/Guild/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Ask.h"

namespace {
const Record<s2c::guild_info> record;

/// Tells other features of the player's guild.
class GuildController : public BaseController {
 public:
  GuildController() {
    using Me = GuildController;
    replies<&Me::getUserGuildID, &Me::getGuildName, &Me::get_user_pos_in_guild, &Me::isLeader>(this);
  }

 private:
  static const s2c::guild_info& own() { return myself().record<s2c::guild_info>(); }
  i64 getUserGuildID(const Ask::getUserGuildID&) { return own().guild_id; }
  std::string getGuildName(const Ask::getGuildName&) { return own().name; }
  i64 get_user_pos_in_guild(const Ask::get_user_pos_in_guild&) { return own().post; }
  // Post 1 marks the leader. The record holds just the player's own post, so asking about another
  // player's id yields false.
  bool isLeader(const Ask::isLeader& q) { return own().post == 1 && q.playerId == the<MainPlayData>().playerId; }
};
const Module<GuildController> module{58};
}  // namespace
