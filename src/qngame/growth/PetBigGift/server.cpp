/*
 * Sells each gift once: after the checks it takes the diamonds, gives the item and records the
 * purchase.
 */
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/growth/PetBigGift/PetBigGiftController.h"

static const KeptNumbers gifts{MODULE_TYPE_LEGEND_ITEM};
static const Answer<c2s::buy_pet_gift> buy{[](Session& s, const c2s::buy_pet_gift& m) {
  // Gift 2 is the third entry, so the number can't serve as an index.
  const auto gift = std::ranges::find(PetBigGiftConst::PET_BIG_GIFT_INFO_2, m.gift, &PetBigGift::gift);
  if (gift == std::end(PetBigGiftConst::PET_BIG_GIFT_INFO_2)) return s.refuse("没有这个礼包");
  if (ServerPlayer(s).numbers(MODULE_TYPE_LEGEND_ITEM).claimed(PET_GIFTS_BOUGHT, m.gift)) return s.refuse("礼包已购买");
  if (PetBigGiftController::isNeedless(ServerPlayer(s), *gift)) return s.refuse(gift->skill ? "该礼包暂未开放" : "已拥有该圣兽");
  if (vipOf(s) < gift->vip) return s.refuse("VIP等级不足");
  Belongings own(s);
  // Spending comes after the other checks, so a refusal above costs no diamonds.
  if (!own.spend(Diamond, gift->req_gold)) return s.refuse(Diamond);
  own.give(gift->itemtype);
  gifts.claim(s, PET_GIFTS_BOUGHT, m.gift);
}};
