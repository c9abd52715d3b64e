#include "qngame/ActManager/pages/TreasureDraw/TreasureDraw.h"

TreasureDraw::TreasureDraw(const Act& act)
    : conf(&literal<Conf>(*act.conf)),
      goldToday(act.number(GoldToday)),
      diamondToday(act.number(DiamondToday)),
      gold(act.player->owned(YuanBao)),
      diamonds(act.player->owned(Diamond)),
      tokens(act.player->owned(conf->cost_itemtype.itemtype)),
      stored(!act.player->package(PACKAGE_TYPE_TREASURE).empty()),
      doubled(act.player->numbers(MODULE_TYPE_DOUBLE_XUNBAO)[0] > 0) {
  const auto asked = ReqLevel::of(conf->diamond_cost_req_level);
  const CharacterData& who = act.player->who(false);
  const auto dates = act.player->calendar();
  constexpr double day = 86400;
  const i64 today = i64((act.player->now() - double(dates.open)) / day) + 1;
  hasSecond = std::pair(who.metemLevel, who.level) >= std::pair(asked.turns, asked.level) && today >= conf->diamond_cost_req_startDay;
}
