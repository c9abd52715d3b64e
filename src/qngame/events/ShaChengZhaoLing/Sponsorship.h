#pragma once
#include "core/data/literal.h"
#include "core/net/message.h"
#include "core/run/controller.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace c2s {
struct take_sczl_prize {
  i64 tier;
};
}  // namespace c2s

/// Sponsorship is bought in tiers. This is a tier with its price, pictures and rewards.
struct SponsorshipTier {
  struct Showcase {
    std::string text_des;
    std::optional<i64> show_item;  // a piece to show on its wearer
    std::optional<i64> effect;     // an effect to show
    std::optional<std::string> item_pic_path;
  };
  std::optional<i64> recharge_index;  // absent if the tier isn't for sale
  std::string figure;                 // the picture at the left
  std::string text_des;               // the lasting benefits of the tier
  std::vector<Showcase> show_award_conf;
  std::vector<Goods> vip_award_table;
};
const std::vector<SponsorshipTier>& getSponsorshipTiers();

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
