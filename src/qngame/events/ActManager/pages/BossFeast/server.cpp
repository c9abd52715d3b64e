#include "qngame/events/ActManager/server.h"
#include "localserver/serverplayer.h"
#include "localserver/world.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/BossFeast/BossFeast.h"

namespace {
const Kept<BossFeastDeath> bossFeastDeath{"BossFeastDeath"};
Can join(ActDesk desk, i64, const std::string&) {
  const BossFeast feast(desk.act);
  if (!feast.isRunning()) return feast.slot ? "当前非活动时间" : "今日已结束";
  if (feast.dead) return "BOSS已被击败";
  return fightBoss(desk.session, feast.conf->map_id, feast.conf->monster_type);
}
void tellDeath(ActDesk desk, i64 monster) {
  const BossFeast feast(desk.act);
  const bool isHere = World(desk.session).getMap() == feast.conf->map_id;  // this boss also appears on maps for a single player
  if (monster != feast.conf->monster_type || !isHere || !feast.isRunning()) return;
  desk.session.character.part<BossFeastDeath>() = {Time::yyyymmdd(desk.act.player->now()), feast.slot};
  desk.session.send(s2c::start_server_boss_status{1});
}
const ActServer steps{{"ActTypeMSXS"}, {.answers = {{i64(0), join}}, .killed = tellDeath}};
const OnEnter feast{OnEnter::Features, [](Session& s) {
                      const ServerPlayer player(s);
                      for (auto& act : getActs(player))
                        if (act.open && steps.serves(act)) s.send(s2c::start_server_boss_status{BossFeast(act).dead});
                    }};
}  // namespace
