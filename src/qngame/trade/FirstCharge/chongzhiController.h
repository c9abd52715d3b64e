#pragma once
#include "core/data/config.h"
#include "core/run/controller.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/trade/FirstCharge/messages.h"

/// What the first payments bring: a prize for each sum, once.
struct FirstchargePrizeData {
  i64 id, req_rmb;
  std::span<const i64> prize_item, prize_num, icon_effect;
};
Claim claimOf(const FirstchargePrizeData& prize, const PlayerFacts& player);
bool isAnyFirstGiftLeft();  // whether the player can still get one of these prizes

class chongzhiController : public BaseController {
 public:
  chongzhiController();
  bool checkSCRed(i64 type) const;  // badge: the prize with this id can be taken

 private:
  void onTaken();
};
