#include "core/data/time.h"
#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/battlefield.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/combat.h"
#include "localserver/dungeon.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/world.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/Actor.h"

namespace {

const Answer<c2s::npc_heal> heal{[](Session& s, const c2s::npc_heal& m) {
  using namespace NpcViewConst;
  if (!World(s).isHurt()) return s.refuse("状态良好，无需恢复");  // also for a dead hero, who comes back without the doctor
  const bool isAtHome = World(s).getMap() == getNpc(homeDoctor)->map_id;
  const Money money = m.how == HEAL_FOR_DIAMONDS ? Diamond : YuanBao;
  i64 price = isAtHome ? SHENYI_YB : farDoctorsPrice;
  if (money == Diamond) price = SHENYI_ZS;
  if (!Belongings(s).spend(money, price)) return s.refuse(money);
  World(s).healAll();
}};

// ---- the passion-point event: players earn for staying, and more for beating others ----

struct Pay {
  i64 item_type, num;
};
/// How many points the player has earned in this event, with double and triple pay included.
struct Earned {
  i64 points = 0;
};
const Kept<Earned> earned{"PassionPoints"};
constexpr double wholeEvent = 900;  // seconds
using NpcViewConst::passionBox;
/// Boxes on the ground give double or triple pay. Players who beat the finder of a box take that pay over.
const Gathering boxes{[](Session& s, i64 map) {
                        if (map != NpcViewConst::passionMap) return std::vector<Gathering::Thing>();
                        const auto here = World(s).getCell();
                        return std::vector<Gathering::Thing>{{passionBox(2), "双倍泡点宝箱", MapCell{here.x + 5, here.y}},
                                                             {passionBox(3), "三倍泡点宝箱", MapCell{here.x + 9, here.y + 4}}};
                      },
                      [](Session& s, i64 thing) {
                        for (const i64 factor : {2, 3})
                          if (thing == passionBox(factor)) Combat(s).setStatus(s.character.id, STATUS_BUBBLE_BUFF + factor, wholeEvent);
                      }};
/// 3 or 2 while the player has triple or double pay, otherwise 1. Each has a status of its own: 202 is double pay.
i64 payFactorOf(Session& s) {
  for (const i64 factor : {3, 2})
    if (Combat(s).hasStatus(s.character.id, STATUS_BUBBLE_BUFF + factor)) return factor;
  return 1;
}
/// What one point gives. A victory over another player is ten points, and so gives as much experience as a monster.
std::array<Pay, 3> payOf(Session& s) { return {{{TASK_PRIZE_TYPE_EXP, expPerKill(s) / 10}, {YuanBao, 20}, {Badge, 20}}}; }
/// Pays the player for a victory (kill), or else for having stayed a while longer.
void pay(Session& s, const Combatant& who, bool kill) {
  constexpr i64 forKill = 10, victoriesPaid = 100;
  if (who.id != s.character.id) return;
  if (kill && who.kills > victoriesPaid) return;  // otherwise the strongest players would gain days of experience
  const i64 points = payFactorOf(s) * (kill ? forKill : 1);
  s.character.part<Earned>().points += points;
  for (auto& [type, num] : payOf(s)) Belongings(s).give(type, points * num);
}
void sendResult(Session& s, double, bool wasThere);
const Battlefield passion{NpcViewConst::passionPoints, NpcViewConst::passionMap, {.scored = pay, .ended = sendResult}};
void sendResult(Session& s, double, bool wasThere) {
  const auto all = passion.getRanks(s);
  const auto me = std::ranges::find(all, s.character.id, &Combatant::id);
  const i64 points = s.character.part<Earned>().points;
  s.character.part<Earned>() = {};  // the next event counts anew, also for players who have left
  if (me == all.end() || !wasThere) return;
  s2c::bubble_end result{.kill_count = me->kills};
  for (auto& [type, num] : payOf(s)) {
    result.prize_types.push_back(type);
    result.prize_nums.push_back(num * points);
  }
  s.send(result);
}
const Answer<c2s::join_passion_points> join{[](Session& s, const c2s::join_passion_points&) {
  if (!passion.join(s)) return;
  countEvent(s, PassionPoints);
  i64 factor = 2;  // the first of the others has double pay, the second triple pay; whoever beats them takes it over
  for (const i64 holder : World(s).getPeople()) {
    if (factor > 3) break;
    Combat(s).setStatus(holder, STATUS_BUBBLE_BUFF + factor, wholeEvent);
    ++factor;
  }
}};

// ---- the feast of diamonds ----

/// The feast of diamonds has three waves, each with fifteen guards and their leader, who drops a gift when beaten. Returning players
/// continue with the wave that they had reached.
struct Feast {
  double ends = 0;
  i64 wave = 0;
};
const Kept<Feast> knownFeast{"DiamondFeast"};
constexpr i64 diamondFeast = 13, cave = 708, feastGifts[] = {60012004, 60012004, 60013002};
const EventMap feastCave{cave, fairOdds};
/// Gives the gift of a beaten leader. Each day, another of the three leaders drops two gifts.
void reward(Session& s, i64 wave) {
  constexpr i64 ofLuck = 60012003;
  Belongings(s).give(feastGifts[wave]);
  if (Time::dayNumber(s.server.calendar.now()) % std::ssize(feastGifts) != wave) return;
  Belongings(s).give(ofLuck);
  s.send(s2c::server_tip{text("你是第%s波的幸运者，获得%s", wave + 1, getItemName(ofLuck))});
}
void endWave(Session& s, i64 wave, const DungeonEnd& end);
void beginWave(Session& s) {
  constexpr i64 firstGuard = 7080001, firstLeader = 7080004;
  constexpr double crowdOdds = 1.5 * fairOdds;  // better for the player, since fifteen guards come at once
  const i64 wave = s.character.part<Feast>().wave;
  s.refuseUnless(enterDungeon(
      s, {.map = cave,
          .foes = {{.monster = firstGuard + wave, .num = 15, .odds = crowdOdds}, {.monster = firstLeader + wave, .odds = fairOdds}},
          .seconds = 300,
          .toLoot = timeToLoot,
          .goesOn = true,
          .ended = [wave](Session& session, const DungeonEnd& end) { endWave(session, wave, end); }}));
}
void endWave(Session& s, i64 wave, const DungeonEnd& end) {
  if (!end.won) {
    leadBack(s, end);
    keepFelledBossesAway(s, cave);
    if (isHeld(s, diamondFeast)) s.send(s2c::server_tip{text("已得的战利品归你，盛宴结束前可回来再战第%s波", wave + 1)});
    return;
  }
  reward(s, wave);
  ++s.character.part<Feast>().wave;
  const bool wasLast = wave + 1 == std::ssize(feastGifts);
  const bool hasLeft = World(s).getMap() != cave;
  if (wasLast) endEarly(s, diamondFeast);  // the player isn't invited to this feast any more
  if (wasLast || hasLeft) return leadBack(s, end);
  World(s).healAll();
  beginWave(s);
}
const Answer<c2s::join_diamond_feast> feast{[](Session& s, const c2s::join_diamond_feast&) {
  if (!isHeld(s, diamondFeast)) return s.refuse("活动未开启");
  auto& known = s.character.part<Feast>();
  const double ends = endOf(s, diamondFeast);
  if (known.ends != ends) {  // the player's first visit to this feast
    known = {ends};
    countEvent(s, DiamondFeasts);
  }
  if (known.wave >= std::ssize(feastGifts)) return s.refuse("本场盛宴已结束，下一场再来");
  beginWave(s);
}};
}  // namespace
