/*
 * Redeems a code for the gift of the player's channel. Type, eligibility and the channel's row are
 * checked first, so a refused request changes nothing; then the gift is marked as taken and handed
 * out.
 */
#include "localserver/belongings.h"
#include "localserver/channel.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/trade/GiftCodes/FollowController.h"

/// The local server accepts any code, but each player can redeem only one.
static const Answer<c2s::activity_code> code{[](Session& s, const c2s::activity_code& m) {
  if (m.type != GIFT_CODE) return s.refuse("该激活码在此无效");
  if (const Can can = canTakeFollowGift(ServerPlayer(s)); !can) return s.refuse(can);
  const auto gift = table<FollowAccessData>().find(s.character.temporary<Channel>().number);
  if (!gift) return s.refuse("没有可领取的奖励");
  setModule(s, MODULE_TYPE_TAKE_ACTIVE_CODE, FOLLOW_GIFTS_TAKEN, 1);
  giveAwards(s, gift->award, gift->amount);
}};
