/*
 * Answers the request to fight an hour boss with a dungeon against the boss of the event held now.
 * The request names no boss, so the server picks it from hourBosses and the player's merges.
 */
#include "localserver/activities.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/serverplayer.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/NpcView/HourBoss.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/NpcView/messages.h"

static Can challenge(Session& s) {
  const ServerPlayer player(s);
  // If several of these events are held at once, the earliest row counts.
  const auto boss = std::ranges::find_if(hourBosses, [&](auto& each) { return isHeld(s, each.event); });
  if (boss == std::end(hourBosses)) return "活动未开启";
  if (!check_level(NpcViewConst::firstTurn, player.character(OfPlayer))) return "等级不足";
  // After one merge, event 71 gives 5080000 + 10 * 1 + 1 = 5080011.
  const i64 monster = boss->monster(player);
  return enterDungeon(s, {.map = getMapIdByBossId(monster),
                          .foes = {{.monster = monster, .odds = fairOdds}},
                          .toLoot = timeToLoot,
                          .ended = [event = boss->event](Session& session, const DungeonEnd& end) {
                            // The event's id is kept from the start of the fight, so a late win
                            // doesn't end another event.
                            if (end.won) endEarly(session, event);  // the boss comes once; a beaten player may try again
                            leadBack(session, end);
                          }});
}
static const Answer<c2s::challenge_hour_boss> answer{[](Session& s, const c2s::challenge_hour_boss&) { s.refuseUnless(challenge(s)); }};
