#pragma once
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/PlayerFacts.h"

constexpr HudButton BUTTON_VIPZC{13}, BUTTON_SC{12};

/// What the player has paid for, as the server keeps it. Other features ask for it by the questions in FeatureQuestions.h.

/// How far the player is with a tier of sponsorship, in MODULE_TYPE_SCZL.
enum Sponsorship : int { SPONSORSHIP_NONE, SPONSORSHIP_BOUGHT, SPONSORSHIP_AWARD_TAKEN };
constexpr i64 sponsorshipTiers = 5;

/// What new players can try for some minutes without paying. The keys of the module hold the time at which each trial ends.
constexpr ModuleType MODULE_TYPE_TRIALS{243};
enum Trial : int { TRIAL_MEMBERSHIP = 1, TRIAL_WEAPON };
constexpr i64 trialSeconds = 240;

/// Something that is sold for money. Its recharge id is its type times 100 plus its place in that type's list.
struct RechargeConfig {
  static constexpr std::string_view mayLack[] = {"name"};
  i64 type, rmb;  // price in yuan
  std::string_view name;
  std::string getTitle() const { return name.empty() ? text("%s元", rmb) : std::string(name); }
  i64 diamonds() const;  // how many diamonds come with the offer
};
Found<RechargeConfig> getRecharge(i64 recharge);
constexpr i64 rechargeId(i64 type, i64 place) { return type * 100 + place; }
constexpr i64 typeOfRecharge(i64 recharge) { return recharge / 100; }
constexpr i64 placeOfRecharge(i64 recharge) { return recharge % 100; }  // its place in the list of its type, from 1
enum CardPlace : int { WEEK_CARD = 1, MONTH_CARD = 2 };                 // places in the list of cards
