#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/LuckyBags/LuckyBags.h"
#include "qngame/shared/item/EquipData.h"

namespace {
void giveBack(Session& s, i64 bag, const Can& why) {  // using the bag has already taken it from the player
  giveGoods(s, {{{bag, 1}}});
  s.refuse(why);
}
/// Draws one of the prizes that the page shows, which are those of the best bag. If it takes three bags to make a better one, each of them
/// brings a third of that bag's prize.
Goods drawPrize(const Act& act, i64 bag) {
  auto [item_type, num] = oneOf(act.table<Goods>("award_show"));
  for (i64 better = bag + 1; better <= LuckyBags::best; ++better) num /= std::max<i64>(1, valueAt(getItemFormulaData(better)->req_num, 0));
  return {item_type, std::max<i64>(1, num)};
}
void openBag(ActDesk desk, i64 bag) {
  const Act& act = desk.act;
  if (const Can can = LuckyBags(act).canOpen(); !can) return giveBack(desk.session, bag, can);
  desk.raise(act.keys[LuckyBags::Opened]);
  const Goods prize = drawPrize(act, bag);
  desk.session.send(s2c::open_jp_result{ITEM_GET_THIRD_WEEK_OPEN_FU_DAI_PRIZE, {prize.itemtype}, {prize.num}});
  desk.give({{prize}});
}
const UseItem bags{LuckyBags::lowest, LuckyBags::best,
                   [](Session& s, i64 quality) {
                     const i64 bag = LuckyBags::lowest + quality - 1;
                     const ServerPlayer player(s);
                     for (auto& act : getActs(player))
                       if (act.open && act.view == "ActSubType_19") return openBag({s, act}, bag);
                     giveBack(s, bag, "活动未开启");
                   },
                   UseItem::Things};
}  // namespace
