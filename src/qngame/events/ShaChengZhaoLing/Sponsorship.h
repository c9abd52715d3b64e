#pragma once
#include "core/data/literal.h"
#include "core/net/message.h"
#include "core/run/controller.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace c2s {
struct take_sczl_prize {
  i64 tier;
};
}  // namespace c2s

/// Sponsorship is bought in tiers. This is a tier with its price, pictures and rewards.
struct SponsorshipTier {
  struct Benefit {
    std::string text_des;
  };
  struct Awards {
    List award_types, award_nums;
  };
  static constexpr Also also[] = {{"benefits", "show_award_conf"}, {"showcases", "show_award_conf"}};
  std::optional<i64> recharge_index;                      // the payment that buys the tier; without it, see rechargeOf()
  std::string left_effect_img_name, middle_img_des_path;  // pictures: its name, and its lasting benefits
  std::optional<std::string> text_des;                    // the benefits in words, while their picture is missing
  std::optional<PrizeFigure> left_effect_conf;            // the figure at the left
  std::optional<std::string> figure;                      // a picture in place of that figure
  std::vector<Benefit> benefits;                          // three
  std::vector<PrizeFigure> showcases;                     // what is shown of each benefit
  Awards vip_award_table;
  std::vector<Goods> awards() const { return goodsIn(vip_award_table.award_types, vip_award_table.award_nums); }
};
const SponsorshipTier& getSponsorshipTier(i64 tier);  // from 1
i64 rechargeOf(i64 tier);                             // the row of RechargeConfig that buys the tier

struct Sponsorships {
  std::array<i64, sponsorshipTiers> states;  // a value of the enum Sponsorship for each tier
  explicit Sponsorships(const PlayerFacts& who);
  i64 operator[](i64 tier) const { return nth(states, tier); }
  bool operator==(const Sponsorships&) const = default;
};

class ShaChengZhaoLingController : public BaseController {
 public:
  ShaChengZhaoLingController();
  i64 getSCZLRmbReq(i64 tier = 1) const;  // the price in yuan
};
