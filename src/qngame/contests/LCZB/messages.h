#pragma once
#include "core/ask/ask.h"
#include "core/net/message.h"
#include "qngame/shared/Hud/messages.h"

constexpr HudButton BUTTON_LCZB{7};
enum CityName : i64 { CITY_GUILD, CITY_FIRST_KING };  // texts of SYSTEMDATA_TYPE_CROSS_DRAGON_CITY

/// Messages during the war for the dragon city.
namespace s2c {
struct cdc_all_rank_info {  // the scores of all guilds
  static constexpr MsgId id{10047};
  List ids{}, scores{};
  std::vector<Written> names{};
};
struct cdc_end {
  static constexpr MsgId id{10049};
};
struct cdc_all_urank_info {  // the scores of all players
  static constexpr MsgId id{10050};
  List ids{}, scores{};
  std::vector<Written> names{};
};
struct cdc_one_rank_info {
  i64 id, score;
};
struct cdc_one_urank_info {
  i64 id, score;
  Written name;  // only when the player is new on the list
};
struct continue_kill_rumor {
  static constexpr MsgId id{10053};
  i64 look, kill_nums;
  Written name;
};
struct cdc_flag_info {  // the guild that holds a flag; index: from 1
  i64 index, guild_id;
  Written name;
};
}  // namespace s2c
template <> constexpr MsgId messageId<s2c::cdc_one_rank_info>() { return 10048; }  // its `id` is a field, so its number stands here
template <> constexpr MsgId messageId<s2c::cdc_one_urank_info>() { return 10051; }
namespace c2s {
struct join_cross_dragon_city {};
}  // namespace c2s

namespace Event {
struct DragonCityRanks {};
struct DragonCityNews {  // news for all fighters in the city
  std::string text{};
};
}  // namespace Event
