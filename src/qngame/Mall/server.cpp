/*
 * Sells mall goods on the local server and clears the daily purchase counts when a new day comes.
 * A purchase is checked, paid, counted and only then handed over.
 */
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/Mall/Mall.h"

namespace {
const Answer<c2s::mall_buy> buy{[](Session& s, const c2s::mall_buy& m) {
  const auto goods = findGoods(ServerPlayer(s), m.page, m.id);
  if (!goods) return s.refuse("商品不存在");
  const auto& row = *goods->row;
  Belongings own(s);
  // Spending stands last, so money is taken only once the number and the goods' own conditions
  // have passed.
  if (m.num < 1 || m.num > goods->left || goods->can.money || !goods->can.why.empty() ||
      !own.spend(Money(row.price_type), row.price_nums * m.num))
    return s.refuse(goods->can.why.empty() ? "购买失败" : goods->can.why);
  setModule(s, countOf(row), countKey(row), moduleValue(s, countOf(row), countKey(row)) + m.num);
  // Three purchases of a bundle of 10 give 30.
  own.give(row.item_type, row.item_nums * m.num);
}};
const OnDay newDay{11, [](Session& s) {
                     for (auto [key, bought] : Numbers(s.character.part<Modules>().player[MODULE_TYPE_MALL_DAILY]))
                       if (bought) setModule(s, MODULE_TYPE_MALL_DAILY, key, 0);
                   }};
}  // namespace
