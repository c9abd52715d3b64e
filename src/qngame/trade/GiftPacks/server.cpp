/*
 * Sells a gift pack: packOf applies the same limits as in the client, then the price is paid, the
 * purchase counted and the goods given.
 */
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/trade/GiftPacks/GiftPacks.h"

static const Answer<c2s::buy_gift_pack> buy{[](Session& s, const c2s::buy_gift_pack& m) {
  const auto row = table<GiftPackData>().find(m.id);
  if (!row) return s.refuse("商品不存在");
  const GiftPack pack = packOf(ServerPlayer(s), *row);
  Belongings own(s);
  if (!pack.can) return s.refuse(pack.can);
  if (!own.spend(Money(row->price_type), row->price)) return s.refuse(Money(row->price_type));
  // packOf subtracts this count at the next request, which ends the sale at the limit.
  setModule(s, MODULE_TYPE_BAFU_GIFT, row->id, moduleValue(s, MODULE_TYPE_BAFU_GIFT, row->id) + 1);
  giveAwards(s, row->item_types, row->item_nums);
}};
