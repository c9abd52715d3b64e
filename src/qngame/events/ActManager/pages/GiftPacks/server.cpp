#include "qngame/events/ActManager/server.h"
#include "qngame/events/ActManager/pages/GiftPacks/GiftPacks.h"
#include "qngame/shared/character/CharacterData.h"

/// The page offers all packs to everybody, but the server refuses those that need a higher VIP level.
static Can sell(ActDesk desk, i64 operation, const std::string&) {
  const GiftPacks now(desk.act);
  const auto pack = std::ranges::find(now.packs, operation, &GiftPacks::Pack::operation);
  const i64 vip = pack == now.packs.end() ? 0 : pack->conf->req_vip.value_or(0);
  if (desk.act.player->character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL) < vip) return text("VIP%s可购买", vip);
  return desk.hand(operation);
}
static const ActServer steps{{"ActTypeKFLB", "FestivalType09"}, {.answers = {{RequestNumber{}, sell}}}};
