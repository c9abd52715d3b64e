#pragma once
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/PlayerFacts.h"

constexpr HudButton BUTTON_VIPZC{4}, BUTTON_SC{5};

/// What the player has paid for, as the server keeps it. Everybody asks by the questions of Ask.h.

/// A tier of MODULE_TYPE_SCZL.
enum Sponsorship : int { SPONSORSHIP_NONE, SPONSORSHIP_BOUGHT, SPONSORSHIP_AWARD_TAKEN };
constexpr i64 sponsorshipTiers = 5;

/// What new players have for some minutes, for nothing: keys of the module, with the time at which each ends.
constexpr ModuleType MODULE_TYPE_TRIALS{243};
enum Trial : int { TRIAL_MEMBERSHIP = 1, TRIAL_WEAPON };
constexpr i64 trialSeconds = 240;

/// Something that is sold for money. A recharge id is its type times 100 plus its place in that type's list.
struct RechargeConfig {
  i64 type, rmb;  // price in yuan
  std::string_view name;
  i64 diamonds;  // that come with it
};
Found<RechargeConfig> getRecharge(i64 recharge);
