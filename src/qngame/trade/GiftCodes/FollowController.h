#pragma once
#include "core/data/config.h"
#include "core/net/message.h"
#include "core/run/controller.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Can.h"
#include "qngame/shared/common/GameConsts.h"

/// A gift for those who follow the game's public account, where they get a code for it.
namespace c2s {
struct activity_code {
  i64 type;
  std::string code;
};
}  // namespace c2s
enum CodeType : int { GIFT_CODE = 2, PAYMENT_CODE = 4 };
constexpr ModuleType MODULE_TYPE_TAKE_ACTIVE_CODE{28};
constexpr i64 FOLLOW_GIFTS_TAKEN = 2;  // a key of MODULE_TYPE_TAKE_ACTIVE_CODE

struct FollowAccessData {
  i64 channel;
  std::span<const i64> award, amount;
  std::string_view public_account;
  std::string_view res1;  // name of the account's picture
};
Found<FollowAccessData> getFollowGift();        // the gift for this client's channel: the platform that published it
Can canTakeFollowGift(const PlayerFacts& who);  // each player can have it once

class FollowController : public BaseController {
 public:
  void send_activity_code(const std::string& code) { send_activity_code2(GIFT_CODE, code); }
  void send_activity_code2(i64 type, const std::string& code);
  bool check_open() const;  // whether the player can still get the gift
};
