#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/goals.h"
#include "localserver/serverplayer.h"
#include "qngame/contests/Guild/FlagDefence.h"
#include "qngame/contests/Guild/server.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/globalMessages.h"

/// The defence of the guild's war flag. When the player has won a round, the next one begins at once.
namespace {
const CountedGoal daysOfDefence{316};
constexpr i64 flag = 5120999, firstWave = 5120001, wavesOfRound = 5;

/// Gives the prize of a round as soon as it is won. So players keep it even if they leave, or lose the connection, during the next one.
void reward(Session& s, i64 round) {
  const FlagDefence now(ServerPlayer{s});
  if (round <= now.best) return;
  if (!now.best) countGoal(s, daysOfDefence);
  const auto prize = now.newPrizeOf(round);
  countToday(s, flagTierOfTheDay, round - now.best);
  givePrizes(s, prize);
}
void beginRound(Session& s, i64 round, i64 lifeOfFlag);
void endRound(Session& s, i64 round, const DungeonEnd& end) {
  if (end.won) reward(s, round);
  const bool wasLast = round >= std::ssize(FlagDefence(ServerPlayer{s}).tiers);
  const bool hasLeft = World(s).getMap() != landOfFlag;
  if (end.won && !wasLast && !hasLeft) return beginRound(s, round + 1, end.wardLife);
  World(s).leave();
  if (end.won && wasLast)
    s.send(s2c::server_tip{"五十波魔物已全部击退，战旗守住了"});
  else if (!end.won)
    s.send(s2c::server_tip{text("%s，共守住%s波", end.wardLife ? "守旗失败" : "战旗已倒", (round - 1) * wavesOfRound)});
}
void beginRound(Session& s, i64 round, i64 lifeOfFlag) {
  constexpr double crowdOdds = 1.5 * fairOdds;  // better for the player, since ten monsters come at once
  constexpr i64 harmOfWave = 50;                // each monster takes this much life from the flag in a second, times the number of its wave
  const i64 first = (round - 1) * wavesOfRound;
  std::vector<Foes> foes;
  for (i64 wave = 0; wave < wavesOfRound; ++wave) foes.push_back({.monster = firstWave + first + wave, .num = 2, .odds = crowdOdds});
  const i64 middleWave = first + (wavesOfRound + 1) / 2;
  s.refuseUnless(enterDungeon(s, {.map = landOfFlag,
                                  .foes = std::move(foes),
                                  .ward = {.monster = flag,
                                           .name = "战旗",
                                           .life = FlagDefence(ServerPlayer{s}).flagLife,
                                           .left = lifeOfFlag,
                                           .harm = harmOfWave * middleWave},
                                  .seconds = 300,
                                  .ended = [round](Session& session, const DungeonEnd& end) { endRound(session, round, end); }}));
}
const Answer<c2s::guild_flag_defend> begin{[](Session& s, const c2s::guild_flag_defend&) {
  const FlagDefence now(ServerPlayer{s});
  if (!now.canBegin) return s.refuse(now.canBegin);
  beginRound(s, 1, now.flagLife);
}};
}  // namespace
