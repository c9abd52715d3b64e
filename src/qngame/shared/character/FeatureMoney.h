#pragma once
#include "qngame/shared/common/GameConsts.h"

/// Something that players win and pay like an item, but that a feature keeps as a number: rune essence, prestige and the like.
struct FeatureMoney {
  i64 itemtype;
  ModuleType module;
  i64 key;
};
/// The guild's numbers are both money and the state of its features, which have further keys in contests/Guild/messages.h.
constexpr ModuleType MODULE_TYPE_GUILD{141};
enum GuildMoney : int {
  GUILD_CONTRIBUTION = 1,  // what members earn and spend in their guild
  GUILD_FUNDS,             // all that the player has brought to the guild's funds
};
const FeatureMoney* featureMoneyOf(i64 itemtype);  // null for items and other money
std::span<const FeatureMoney> allFeatureMoney();
