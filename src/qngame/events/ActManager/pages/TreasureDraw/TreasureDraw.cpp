/*
 * Takes a snapshot of one player's draws from an Act, so that page and server work with the same
 * prices and limits; counts and belongings are read once, and a payment doesn't change an existing
 * object.
 */
#include "qngame/events/ActManager/pages/TreasureDraw/TreasureDraw.h"

#include "qngame/shared/item/EquipController.h"

static bool isDoubled(const PlayerFacts& player) {
  const auto isDoubleHunt = [](auto& act) { return act.open && act.view == "ActSubType_117"; };
  return player.numbers(MODULE_TYPE_DOUBLE_XUNBAO)[0] > 0 || std::ranges::any_of(getActs(player), isDoubleHunt);
}
TreasureDraw::TreasureDraw(const Act& act)
    : conf(&literal<Conf>(*act.conf)),
      prizes(&literal<Shown>(act.ofStageOrLast("reward_show")).reward),
      goldDrawsToday(act.number(GoldToday)),
      diamondDrawsToday(act.number(DiamondToday)),
      gold(act.player->owned(YuanBao)),
      diamonds(act.player->owned(Diamond)),
      tokens(act.player->owned(conf->cost_itemtype.itemtype)),
      stored(!act.player->package(PACKAGE_TYPE_TREASURE).empty()),
      doubled(isDoubled(*act.player)) {
  // Both the level and the age of the server must suffice; a limit that is absent counts as 0.
  hasDiamondDraw = check_level(conf->diamond_cost_req_level.value_or(0), act.player->character(OfPlayer)).met &&
                   act.player->openDay() >= conf->diamond_cost_req_startDay.value_or(0);
  // Without an entry for today, special stays null, so it must be tested before use.
  if (const Value& ofToday = act.ofToday("SpcialAward")) special = &literal<Special>(ofToday);
}
/// The prizes that the page celebrates: legendary pieces, a weapon, armour, and the special prizes of this time.
List TreasureDraw::rareItems() const {
  List rare{11110050, 11120050, 11140050, 11150050, 11160050, 11170050, 30011010, 30021011};
  if (special) rare.insert(rare.end(), special->itemtypes.begin(), special->itemtypes.end());
  return rare;
}
