#pragma once
#include "qngame/contests/Guild/messages.h"
#include "qngame/shared/character/FeatureMoney.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"

constexpr i64 contribution = 17, guildFunds = 18;  // as items, in tables of prizes
constexpr i64 guildOrder = 60015011;               // 行会建设令, an item for donations

Can hasGuild(const PlayerFacts& who);
bool leadsGuild(const PlayerFacts& who);

/// A way to give something to the guild.
struct Donation {
  i64 type = 0;
  Item price{};       // what one press takes: money, or all items of that kind in the bag
  i64 funds = 0;      // what one press brings to the guild
  i64 reward = 0;     // the contribution that the player earns by one press
  i64 times = 0;      // how often the player has donated in this way today
  i64 mostTimes = 0;  // how often they may do so in a day; 0: without limit
  Can can{};
  bool operator==(const Donation&) const = default;
  bool isSame(const Donation& o) const { return type == o.type; }
  bool isForDiamonds() const { return price.item_type == Diamond; }
  static DailyCount countOf(i64 type) { return {MODULE_TYPE_GUILD, GUILD_DONATIONS + 2 * type}; }
};

/// The player's guild. Its funds are all that its members have ever brought, and pay for one level after the other by themselves.
struct Guild {
  explicit Guild(const PlayerFacts& who);
  i64 id = 0;  // 0: the player has no guild, and all else is empty
  Written name{};
  i64 post = 0;         // the player's GuildPost
  bool leaves = false;  // whether the player is about to leave it
  i64 level = 0;        // from 1
  i64 mostMembers = 0;
  i64 funds = 0, nextPrice = 0;       // what is left of the funds, and what the next level costs; nextPrice 0: there is none
  i64 flagLife = 0;                   // the life of the guild's war flag
  i64 attrId = 0, nextAttrId = 0;     // the attributes that this level and the next one give each member
  std::vector<Donation> donations{};  // in the table's order
  bool operator==(const Guild&) const = default;
  /// Whether the player can donate something that costs no diamonds.
  bool invitesToDonate() const;
};

struct GuildMember {
  i64 id = 0;
  Written name{};
  i64 level = 0, post = 0;
  bool operator==(const GuildMember&) const = default;
  bool isSame(const GuildMember& o) const { return id == o.id; }
};
std::vector<GuildMember> membersOfGuild(const PlayerFacts& who);  // the leader first; includes the player
std::string_view nameOfPost(i64 post);

/// Whoever pays for it takes the place of a leader who has been away for long.
struct Impeachment {
  explicit Impeachment(const PlayerFacts& who);
  i64 hoursAway = 0;  // whole hours since the leader left; 0: the leader is there, or the player is the leader
  i64 price = 0;      // in diamonds
  Can can{};
  bool operator==(const Impeachment&) const = default;
};

/// A guild that takes new members.
struct GuildOnOffer {
  i64 id = 0;
  Written name{}, leader{};
  i64 members = 0;  // how many there are; 0: the server hasn't sent that, nor the leader's name
  bool operator==(const GuildOnOffer&) const = default;
  std::string leaderText() const { return leader.empty() ? "" : text("会长：%s", leader); }
  std::string sizeText() const { return members ? text("成员：%s人", members) : ""; }
};
std::vector<GuildOnOffer> guildsOnOffer(const PlayerFacts& who);

struct LatestNews {
  std::vector<Event::GuildNews> news{};  // the latest first
};
