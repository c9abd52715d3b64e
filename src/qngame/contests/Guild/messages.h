#pragma once
#include "core/net/message.h"

constexpr int SYS_GUILD = 130;
/// Keys of MODULE_TYPE_GUILD, besides its money (FeatureMoney.h).
enum GuildKey : int {
  GUILD_KNOWN_LEVEL = 3,  // the guild's level for which the player's attributes were last worked out
  GUILD_TASKS_TAKEN,      // this and the next two are each followed by a key for their count: a DailyCount
  GUILD_TASKS_REFRESHED = 6,
  GUILD_TASKS_HELPED = 8,
  GUILD_FLAG_TIER = 10,      // and the next key: the best prize tier of the day in the defence of the flag, as a DailyCount
  GUILD_BOSS_FEEDINGS = 12,  // and the next key: how often the player has fed the boss today
  GUILD_BOSSES_BEATEN = 14,
  GUILD_BOSS_FED,    // the experience that the player has given to the present boss
  GUILD_BOSS_SINCE,  // the day when it came (Time::dayNumber)
  GUILD_RED_PACKET,  // the packet of which the player may take a share: an item; 0: none
  GUILD_DAY,         // the last day on which other members did something for the player (Time::dayNumber)
  GUILD_LEAVES,      // whether the player leaves the guild: a GuildLeaving
  // to each of these, the number of a row is added
  GUILD_DONATIONS = 100,    // + 2 * the kind of donation, and the key after it: a DailyCount
  GUILD_TASK_STARS = 300,   // + the kind of commission, like the next two
  GUILD_TASK_STATE = 400,   // a CommissionState
  GUILD_TASK_END = 500,     // when it will be done
  GUILD_SKILL_LEVEL = 600,  // + the skill
};

/// Players who have asked to leave their guild are members until midnight. A fight for the guild that isn't over by then is fought to its
/// end.
enum GuildLeaving : int { STAYS_IN_GUILD, LEAVES_GUILD_AT_MIDNIGHT, LEAVES_GUILD_AFTER_FIGHT };

/// The player's guild.
namespace s2c {
struct guild_info {
  i64 guild_id = 0;  // 0: the player has no guild
  Written name{};
  i64 post = 0;  // a GuildPost
};
struct guild_members {  // all members but the player
  List ids, levels, posts;
  std::vector<Written> names;
  i64 leader_left = 0;  // when the leader left the game; 0: the leader is there
};
struct guild_funds {
  i64 others = 0;  // all that the other members have brought to the guild's funds
};
struct guild_task_to_help {  // a commission of another member with which the player can help; stars 0: there is none
  Written name{};
  i64 type = 0, stars = 0;
};
struct recommend_guilds {  // guilds that take new members
  List ids;
  std::vector<Written> names;
};
struct recommended_members {  // about the same guilds, in the same order. A server needn't send this message
  std::vector<Written> leaders;
  List counts;  // how many members each guild has
};
}  // namespace s2c
enum GuildPost : int { GUILD_LEADER = 1, GUILD_VICE_LEADER, GUILD_ELDER, GUILD_MEMBER };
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
namespace Event {
struct GuildMemberUpdate {};  // the player has another guild, or another post in their guild
struct GuildNews {            // something has happened in the guild
  i64 rumor;                  // a GuildRumor
  std::string text;
  bool operator==(const GuildNews&) const = default;
};
}  // namespace Event
namespace c2s {
struct apply_guild {
  i64 guild_id;
};
struct guild_donate {
  i64 type;  // a row of GuildDonateData
};
struct guild_skill_up {
  i64 type;  // a skill of GuildMagicData
};
struct guild_leave {
  i64 leaves;  // 1: the player leaves the guild at midnight; 0: they stay after all
};
struct guild_impeach {};          // the player pays to take the place of a leader who stays away
struct guild_take_red_packet {};  // asks for a share
struct guild_flag_defend {};
struct guild_boss_feed {};
struct guild_boss_fight {};
struct guild_pray {};
struct guild_task {
  i64 operation, type;  // operation: a CommissionOperation; type: a row of GuildTaskData
};
struct guild_task_refresh {};  // asks for other stars
struct guild_task_help {};
}  // namespace c2s
enum CommissionOperation : int { GUILD_TASK_TAKE = 1, GUILD_TASK_FINISH, GUILD_TASK_CLAIM };  // GUILD_TASK_FINISH: at once, for diamonds
