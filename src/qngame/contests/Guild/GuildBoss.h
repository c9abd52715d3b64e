#pragma once
#include "qngame/contests/Guild/Guild.h"
#include "qngame/shared/common/Awards.h"

constexpr DailyCount feedingsOfTheDay{MODULE_TYPE_GUILD, GUILD_BOSS_FEEDINGS};
constexpr i64 guildToken = 60015002;  // 行会令牌, which a prayer takes

/// The guild's boss. Its members feed it until it is grown. Then each of them can fight it, and the next boss comes to whoever has won.
struct GuildBoss {
  explicit GuildBoss(const PlayerFacts& who);
  static constexpr i64 feedingPrice = 1000, feedingExp = 20, feedingsADay = 10;
  i64 stage = 0;  // from 1; 0: the player has no guild
  i64 monster = 0;
  std::string_view picture{};  // shown in place of the monster's figure, if the owner has brought the file
  i64 exp = 0, fullExp = 0;
  i64 feedingsLeft = 0;
  Can canFeed{}, canFight{}, canPray{};
  Item luckPrize{};                // for the victory
  std::vector<Item> feedPrizes{};  // a feeding brings one of them
  std::vector<Goods> blessings{};  // a prayer brings one of them
  i64 tokens = 0;                  // for prayers
  bool operator==(const GuildBoss&) const = default;
};
