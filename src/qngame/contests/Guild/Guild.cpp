/*
 * Turns what the server has told about the guild into the values that windows show: level and
 * funds, donations, members, guilds on offer and impeachment. Each constructor or function reads
 * PlayerFacts once and keeps no link to it, so its result has to be built again after a change.
 * Where something can be refused, a Can carries the first reason that applies.
 */
#include "qngame/contests/Guild/Guild.h"

#include "core/data/config.h"
#include "core/data/time.h"
#include "qngame/contests/Guild/RedPacket.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct GuildLevelData {
  i64 level, spend_money, member_num, attr_id, flag_hp;
};
struct GuildDonateData {
  i64 type, req_gold, req_diamond, req_item_type, add_guild_money, add_offer, limit;
};

Donation donationOf(const GuildDonateData& row, const PlayerFacts& who) {
  Donation way{.type = row.type, .times = who.timesToday(Donation::countOf(row.type)), .mostTimes = row.limit};
  i64 pieces = 1;
  if (row.req_item_type) {
    // An empty bag still counts as one piece, so that the price shows the item and the check below
    // refuses. With 3 pieces, one press brings three times the funds and reward of a row.
    pieces = std::max<i64>(1, who.owned(row.req_item_type));
    way.price = {.item_type = row.req_item_type, .item_num = pieces};
  } else {
    way.price =
        row.req_diamond ? Item{.item_type = Diamond, .item_num = row.req_diamond} : Item{.item_type = YuanBao, .item_num = row.req_gold};
  }
  way.funds = row.add_guild_money * pieces;
  way.reward = row.add_offer * pieces;
  if (way.mostTimes && way.times >= way.mostTimes)
    way.can = "今日捐献次数已用完";
  else if (who.owned(way.price.item_type) < way.price.item_num)
    way.can = row.req_item_type ? Can(row.req_item_type) : Can(Money(way.price.item_type));
  return way;
}
}  // namespace

Guild::Guild(const PlayerFacts& who) {
  const auto& info = who.told<s2c::guild_info>();
  if (!info.guild_id) return;
  id = info.guild_id;
  name = info.name;
  post = info.post;
  leaves = who.numbers(MODULE_TYPE_GUILD)[GUILD_LEAVES] != STAYS_IN_GUILD;
  funds = who.told<s2c::guild_funds>().others + who.owned(guildFunds);
  // Levels are bought from the total in the table's order, which must rise by level. With 250
  // funds and prices 0, 100 and 200, the guild is at level 2 with 150 left and nextPrice 200.
  // After the last row nextPrice stays 0.
  for (auto& row : table<GuildLevelData>().all()) {
    if (funds < row.spend_money) {
      nextPrice = row.spend_money;
      nextAttrId = row.attr_id;
      break;
    }
    funds -= row.spend_money;
    level = row.level;
    mostMembers = row.member_num;
    attrId = row.attr_id;
    flagLife = row.flag_hp;
  }
  for (auto& row : table<GuildDonateData>().all()) donations.push_back(donationOf(row, who));
}
bool Guild::invitesToDonate() const {
  return std::ranges::any_of(donations, [](auto& way) { return way.can && !way.isForDiamonds(); });
}

std::vector<GuildMember> membersOfGuild(const PlayerFacts& who) {
  const auto& own = who.told<s2c::guild_info>();
  const auto& others = who.told<s2c::guild_members>();
  const auto& player = who.character(OfPlayer);
  if (!own.guild_id) return {};
  std::vector<GuildMember> all{{player.playerId, player.playerName, player.level, own.post}};
  // The lists are parallel, so members are read only as far as the shortest one goes.
  for (size_t i = 0; i < std::min({others.ids.size(), others.names.size(), others.levels.size(), others.posts.size()}); ++i)
    all.push_back({others.ids[i], others.names[i], others.levels[i], others.posts[i]});
  // Sorts by post, then by level from high to low; equal members keep their order.
  std::ranges::stable_sort(all, {}, [](auto& member) { return std::pair(member.post, -member.level); });
  return all;
}
std::vector<GuildOnOffer> guildsOnOffer(const PlayerFacts& who) {
  const auto& all = who.told<s2c::recommend_guilds>();
  const auto& inside = who.told<s2c::recommended_members>();
  std::vector<GuildOnOffer> offers;
  // Leaders and counts come in a message of their own, so they don't limit how many guilds are
  // listed.
  for (size_t i = 0; i < std::min(all.ids.size(), all.names.size()); ++i)
    offers.push_back({all.ids[i], all.names[i], valueAt(inside.leaders, i), valueAt(inside.counts, i)});
  return offers;
}
std::string_view nameOfPost(i64 post) {
  constexpr std::string_view names[] = {"会长", "副会长", "长老", "成员"};
  return nth(names, within(post, GUILD_LEADER, GUILD_MEMBER));
}
Impeachment::Impeachment(const PlayerFacts& who) {
  struct CfgEtc {
    i64 impeach_offline_hour, impeach_cost_gold;
  };
  const auto& rules = constants<CfgEtc>();
  const i64 left = who.told<s2c::guild_members>().leader_left;
  const auto& info = who.told<s2c::guild_info>();
  price = rules.impeach_cost_gold;
  // Part hours are cut off: 2.9 hours count as 2.
  if (info.guild_id && info.post != GUILD_LEADER && left) hoursAway = i64((who.now() - double(left)) / Time::hour);
  if (hoursAway < rules.impeach_offline_hour)
    can = "会长离线时间不足";
  else if (who.owned(Diamond) < price)
    can = Diamond;
}
Can hasGuild(const PlayerFacts& who) { return who.told<s2c::guild_info>().guild_id ? Can() : "请先加入行会"; }
bool leadsGuild(const PlayerFacts& who) { return hasGuild(who) && who.told<s2c::guild_info>().post == GUILD_LEADER; }
Can canTakeRedPacket(const PlayerFacts& who) {
  if (const Can can = hasGuild(who); !can) return can;
  if (const Can open = TransportUtil::is_open_sys({SYS_GUILD}, who); !open) return open;
  return who.numbers(MODULE_TYPE_GUILD)[GUILD_RED_PACKET] ? Can() : "暂无可领取的红包";
}
