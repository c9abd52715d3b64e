/*
 * Gathers what the treasure draw shows from one act and its player: today's counters, what is
 * owned, whether the diamond cost's demands are met, and which special period holds. The period
 * found at construction is kept, and isRare adds its items to a fixed list.
 */
#include "qngame/ActManager/pages/TreasureDraw/TreasureDraw.h"

#include "core/data/time.h"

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
  // Pairs compare turns first and level only on a tie, so turns 2, level 1 passes a demand of
  // turns 1, level 80.
  hasSecond = std::pair(who.metemLevel, who.level) >= std::pair(asked.turns, asked.level) &&
              act.player->openDay() >= conf->diamond_cost_req_startDay;
  const auto& ages = literal<std::vector<Special>>(act["SpcialAward"]);
  const auto now = std::ranges::find_if(ages, [&](auto& age) { return age.holdsFor(*act.player); });
  if (now != ages.end()) special = &*now;
}
bool TreasureDraw::Special::holdsFor(const PlayerFacts& player) const {
  const auto dates = player.calendar();
  const i64 sinceMerge = dates.merge ? Time::daysBetween(double(dates.merge), player.now()) + 1 : 0;
  // A range from merge 0 to merge 2 checks startDay against the opening day but endDay against the
  // days since the merge.
  const i64 first = merge_times ? sinceMerge : player.openDay(), last = merge_times || end_merge_times ? sinceMerge : player.openDay();
  return merge_times <= dates.mergeCount && dates.mergeCount <= end_merge_times && first >= startDay && last <= endDay;
}
bool TreasureDraw::isRare(i64 itemtype) const {
  constexpr i64 always[] = {11110050, 11120050, 11140050, 11150050, 11160050, 11170050, 30011010, 30021011};
  return std::ranges::count(always, itemtype) || (special && std::ranges::count(special->itemtypes, itemtype));
}
