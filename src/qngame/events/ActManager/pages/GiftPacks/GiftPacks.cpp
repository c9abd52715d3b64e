#include "qngame/events/ActManager/pages/GiftPacks/GiftPacks.h"

GiftPacks::GiftPacks(const Act& act) : diamonds(act.player->owned(Diamond)) {
  for (auto& conf : act.table<Conf>("awardConf")) {
    const i64 key = act.keys[Bought] + conf.index;
    const i64 bought = act.number(key);
    const i64 left = std::max<i64>(0, conf.req_count.value_or(1) - bought);
    packs.push_back({{.operation = conf.index,
                      .claim = left ? Claim::Ready : Claim::Taken,
                      .goods = conf.award,
                      .forHero = conf.fix_hero.value_or(false),
                      .cost = {{Diamond, conf.req_diamond}},
                      .key = key,
                      .value = bought + 1},
                     &conf,
                     left});
  }
}
/// At a festival, the badge is lit as long as the player can pay for a useful pack. In the activity hall, it is lit while a pack is on
/// sale, but only until the player has opened the page.
bool GiftPacks::isRed(const Act& act) const {
  if (act.festival) return std::ranges::any_of(packs, [&](auto& pack) { return isTempting(*act.player, pack); });
  return !act.seen && std::ranges::any_of(packs, isReady);
}
