/*
 * Answers the requests for the next level and for the pack of the reached one, and supplies the
 * level's attributes. Both answers compute FreeVip afresh from the session, let payStep charge the
 * price, and only then store the new level or mark and hand out the goods.
 */
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "qngame/dungeons/BossWanted/BossWanted.h"
#include "qngame/trade/Privileges/FreeVip.h"

namespace {
FreeVip freeVipOf(const ServerPlayer& player) { return {{player, OfPlayer}, FreeVip::kinds[0]}; }
const Answer<c2s::free_vip_up> rise{[](Session& s, const c2s::free_vip_up&) {
  const ServerPlayer player(s);
  const FreeVip vip = freeVipOf(player);
  const auto row = table<FreeVipData>().find(vip.level + 1);
  const Step& toNextLevel = vip.steps.front();
  // The row is tested first, so at the highest level nothing is charged.
  if (!row || !payStep(s, toNextLevel)) return;
  setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL, row->level);
  // big_bang_times counts twice: for first kills of wanted bosses, and as super drops
  setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT,
            moduleValue(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_BOSS_BLAST_LEFT) + row->big_bang_times);
  if (row->big_bang_times) Belongings(s).give(superDropItem, row->big_bang_times);
  giveAwards(s, row->prize_types, row->prize_nums);
  // Comes after the new level is stored, because attributesOfFreeVip reads it from the module.
  updateAttributes(s);
}};
const GivesAttributes attributesOfFreeVip{[](Session& s, bool hero) {
  const auto row = table<FreeVipData>().find(moduleValue(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_FREE_LEVEL));
  return row && !hero ? List{row->attri_id} : List();
}};
const Answer<c2s::free_vip_pack> buy{[](Session& s, const c2s::free_vip_pack&) {
  const ServerPlayer player(s);
  const FreeVip vip = freeVipOf(player);
  if (!payStep(s, vip.pack)) return;
  // Needs no check for a missing row: FreeVip refuses the pack of a level that has none.
  const auto row = table<FreeVipData>().find(vip.level);
  setModule(s, MODULE_TYPE_VIP_PRIVILEGE, VIP_PACK_BOUGHT, vip.level);
  giveAwards(s, row->sale_prize_types, row->sale_prize_nums);
}};
}  // namespace
