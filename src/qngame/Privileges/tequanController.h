#pragma once
#include "qngame/shared/common/GameConsts.h"

/// What the player has paid for, as the server keeps it. Everybody asks by the questions of Ask.h.

/// Keys of MODULE_TYPE_VIP_PRIVILEGE.
enum VipPrivilege : int { VIP_WEEK_CARD_END = 1, VIP_MONTH_CARD_END, VIP_FREE_LEVEL, VIP_SCORE, VIP_BOSS_BLAST_LEFT };
/// Keys of MODULE_TYPE_DEPOSIT.
enum Deposit : int { DEPOSIT_DIAMONDS = 1, DEPOSIT_DIAMONDS_TODAY, DEPOSIT_YUAN, DEPOSIT_YUAN_TODAY };
/// A tier of MODULE_TYPE_SCZL.
enum Sponsorship : int { SPONSORSHIP_NONE, SPONSORSHIP_BOUGHT, SPONSORSHIP_AWARD_TAKEN };
constexpr i64 sponsorshipTiers = 5;

/// Something that is sold for money. A recharge id is its type times 100 plus its place in that type's list.
struct RechargeConfig {
  i64 type, rmb;  // price in yuan
  std::string_view name;
  i64 diamonds;  // that come with it
};
Found<RechargeConfig> getRecharge(i64 recharge);
