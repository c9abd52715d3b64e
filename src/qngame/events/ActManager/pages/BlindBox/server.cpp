#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "qngame/events/ActManager/pages/BlindBox/BlindBox.h"

namespace {
const Kept<s2c::cz_blind_box_info> blindBox{"cz_blind_box_info"};
s2c::cz_blind_box_info& boxOf(ActDesk desk) { return desk.session.character.part<s2c::cz_blind_box_info>(); }
/// Chooses by chance what a box contains, and at which price the player can buy it.
s2c::cz_blind_box_info drawContents(const Act& act) {
  struct Content {
    i64 itemtype, num, price;
  };
  const auto& pool = literal<std::vector<Content>>(act.supply("pool"));
  const auto& content = oneOf(pool);
  const i64 percentPaid = 40 + 10 * upTo(5);  // 50 to 90 percent of the full price
  return {.item_types = {content.itemtype},
          .item_nums = {content.num},
          .buy_price = content.price * percentPaid / 100,
          .discount = percentPaid};
}
void setBox(ActDesk desk, const s2c::cz_blind_box_info& box) {
  boxOf(desk) = box;
  desk.session.send(box);
}
/// Shows the player what today's next box contains. This costs nothing yet: the player then buys the contents, or has others chosen.
Can openBox(ActDesk desk, i64, const std::string&) {
  const BlindBox now(desk.act);
  if (const Can can = now.canOpen(); !can) return can;
  if (now.isOpened()) return "盲盒已打开";
  setBox(desk, drawContents(desk.act));
  return {};
}
Can renew(ActDesk desk, i64, const std::string&) {
  if (!BlindBox(desk.act).isOpened()) return "请先打开盲盒";
  const auto others = drawContents(desk.act);
  if (const Can paid = desk.pay({{{YuanBao, desk.act["cost_gold"].number()}}}); !paid) return paid;
  setBox(desk, others);
  return {};
}
Can buy(ActDesk desk, i64, const std::string&) {
  const BlindBox now(desk.act);
  if (!now.isOpened() || !now.left) return "请先打开盲盒";
  const Goods content{nth(now.box.item_types, 1), nth(now.box.item_nums, 1)};
  if (const Can paid = desk.pay({{{Diamond, now.box.buy_price}}}); !paid) return paid;
  setBox(desk, {});
  desk.raise(desk.act.keys[BlindBox::Bought]);
  desk.give({{content}});
  return {};
}
Can handPrize(ActDesk desk, i64 n, const std::string&) { return desk.hand(BlindBox::prizesFrom + n); }
void beginDay(ActDesk desk) {
  for (i64 key : desk.act.keys) desk.set(key, 0);
}
const ActServer steps{
    {"ActSubType_4"},
    {.answers = {{i64(BlindBox::Open), openBox}, {i64(BlindBox::Renew), renew}, {i64(BlindBox::Buy), buy}, {prizeOfBox, handPrize}},
     .day = beginDay}};
/// Counts each new item of today's kind, no matter where it comes from.
const OnGain count{[](Session& s, i64 item_type, i64 num) {
  constexpr i64 page = 16;
  const Value& days = confOfPage(page)["x_blind_daily_cfg"];
  if (!days) return;  // the owner's table has no blind boxes
  const auto& all = literal<std::vector<BlindBox::Day>>(days);
  if (!std::ranges::count(all, item_type, &BlindBox::Day::item)) return;  // no day counts this item
  const ServerPlayer player(s);
  for (auto& act : getActs(player)) {
    if (!act.open || !steps.serves(act)) continue;
    const auto* today = BlindBox(act).today;
    if (today && today->item() == item_type) ActDesk{s, act}.raise(act.keys[BlindBox::Counted], num);
  }
}};
const Answer<c2s::query_cz_blind_box> query{
    [](Session& s, const c2s::query_cz_blind_box&) { s.send(s.character.part<s2c::cz_blind_box_info>()); }};
}  // namespace
