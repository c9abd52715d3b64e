#include "qngame/events/ActManager/pages/TreasureDraw/TreasureDraw.h"

#include "qngame/shared/item/EquipController.h"

static bool isDoubled(const PlayerFacts& player) {
  const auto doubles = [](auto& act) { return act.open && act.view == "ActSubType_117"; };
  return player.numbers(MODULE_TYPE_DOUBLE_XUNBAO)[0] > 0 || std::ranges::any_of(getActs(player), doubles);
}
TreasureDraw::TreasureDraw(const Act& act)
    : conf(&literal<Conf>(*act.conf)),
      goldToday(act.number(GoldToday)),
      diamondToday(act.number(DiamondToday)),
      gold(act.player->owned(YuanBao)),
      diamonds(act.player->owned(Diamond)),
      tokens(act.player->owned(conf->cost_itemtype.itemtype)),
      stored(!act.player->package(PACKAGE_TYPE_TREASURE).empty()),
      doubled(isDoubled(*act.player)) {
  hasSecond = check_level(conf->diamond_cost_req_level, act.player->character(OfPlayer)).met &&
              act.player->openDay() >= conf->diamond_cost_req_startDay;
  const auto& ages = literal<std::vector<Special>>(act["SpcialAward"]);
  const auto now = std::ranges::find_if(ages, [&](auto& age) { return age.holdsFor(*act.player); });
  if (now != ages.end()) special = &*now;
}
bool TreasureDraw::Special::holdsFor(const PlayerFacts& player) const {
  const i64 merges = player.calendar().mergeCount, first = merge_times ? player.mergeDay() : player.openDay(),
            last = merge_times || end_merge_times ? player.mergeDay() : player.openDay();
  return merge_times <= merges && merges <= end_merge_times && first >= startDay && last <= endDay;
}
List TreasureDraw::rareItems() const {
  List rare{11110050, 11120050, 11140050, 11150050, 11160050, 11170050, 30011010, 30021011};
  if (special) rare.insert(rare.end(), special->itemtypes.begin(), special->itemtypes.end());
  return rare;
}
