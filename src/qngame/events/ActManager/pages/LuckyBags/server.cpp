#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "localserver/useitem.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/LuckyBags/LuckyBags.h"

namespace {
void giveBack(Session& s, i64 quality, const char* why) {  // it was handed over already
  giveGoods(s, {{{LuckyBags::lowest + quality - 1, 1}}});
  s.refuse(why);
}
void openBag(ActDesk desk, i64 quality) {
  if (!LuckyBags(desk.act).left) return giveBack(desk.session, quality, "今日开启次数不足");
  const auto& prizes = desk.act.table<Prize>("award_show");
  const auto [item_type, item_num] = oneOf(prizes);
  const i64 num = std::max<i64>(1, item_num * quality / 10);
  desk.raise(desk.act.keys[LuckyBags::Opened]);
  desk.give({{{item_type, num}}});
  desk.session.send(s2c::open_jp_result{ITEM_GET_THIRD_WEEK_OPEN_FU_DAI_PRIZE, {item_type}, {num}});
}
const UseItem bags{LuckyBags::lowest, LuckyBags::best, [](Session& s, i64 quality) {
                     const ServerPlayer player(s);
                     for (auto& act : getActs(player))
                       if (act.open && act.view == "ActSubType_19") return openBag({s, act}, quality);
                     giveBack(s, quality, "活动未开启");
                   }};
const ActServer steps{{"ActSubType_19"}, {.killed = [](ActDesk desk, i64) {
                        if (upTo(10) == 1) desk.give({{{LuckyBags::lowest, 1}}});
                      }}};
}  // namespace
