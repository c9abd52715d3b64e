#include "core/data/config.h"
#include "core/data/time.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/tasks.h"
#include "localserver/world.h"
#include "qngame/dungeons/BossReward/BossRewardController.h"
#include "qngame/dungeons/BossReward/constData/BossRewardConst.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/WorldData.h"

/// Bounties: three tasks are on offer at a time. The player accepts one, kills its bosses, and takes the reward.
namespace {
const KeptNumbers numbers{MODULE_TYPE_BOSS_REWARD};

/// Replaces all tasks but the accepted one, mostly with tasks for bosses that the player can beat. Tasks and stars aren't random: they
/// follow from the date and from how often the player has asked for new tasks.
void offer(Session& s) {
  constexpr i64 tasksOfBoss = 2;                   // the tasks for a boss stand in pairs in the table
  const auto all = table<BossRewardData>().all();  // the table begins with the weakest bosses
  const i64 beatable = std::ranges::count_if(all, [&](auto& task) { return task.bossLevel() <= s.character.level; });
  const i64 choice = std::min(std::max(tasksOfBoss * bountySlots, beatable), std::ssize(all));  // how many rows the tasks are chosen from
  const i64 seed = numbers.get(s, BOUNTY_REFRESHED) * bountySlots + numbers.get(s, BOUNTY_DATE);
  for (i64 slot = 1; slot <= bountySlots; ++slot) {
    if (numbers.get(s, BOUNTY_STATE + slot) == BOUNTY_UNDER_WAY) continue;
    const i64 place = (seed + tasksOfBoss * slot) % choice + 1;                // each slot gets a task for another boss
    const i64 stars = 1 + (seed * 2 + slot * 3) % BossRewardConst::mostStars;  // the 2 and the 3 only make the stars look random
    numbers.set(s, BOUNTY_TASK + slot, nth(all, place).id);
    numbers.set(s, BOUNTY_STAR + slot, stars);
    numbers.set(s, BOUNTY_STATE + slot, BOUNTY_OFFERED);
  }
}
void takeStarPrize(Session& s) {
  const auto& extra = BossRewardConst::X_EXTRA_PRIZE();
  if (numbers.get(s, BOUNTY_PRIZE_TAKEN) || numbers.get(s, BOUNTY_STARS) < extra.req_star) return;
  for (auto& item : extra.award) Belongings(s).give(item.item_type, item.item_num);
  numbers.set(s, BOUNTY_PRIZE_TAKEN, 1);
}
i64 acceptedSlot(Session& s) { return acceptedBounty(ServerPlayer(s)); }
Found<BossRewardData> taskAt(Session& s, i64 slot) { return table<BossRewardData>().find(numbers.get(s, BOUNTY_TASK + slot)); }

const OnKill kill{[](Session& s, i64 monster) {
  const i64 slot = acceptedSlot(s);
  const auto task = taskAt(s, slot);
  const auto row = getMonster(monster);
  const bool counts = slot && task && row && row->look == task->boss_look && numbers.get(s, BOUNTY_KILLS) < task->target();
  const auto land = getMapDataByMapId(World(s).getMap());
  if (!counts || !land || !land->is_reward_map) return;
  numbers.raise(s, BOUNTY_KILLS);
  if (numbers.get(s, BOUNTY_KILLS) == task->target()) s.send(s2c::server_tip{"悬赏已完成，可在悬赏任务中领取奖励"});
}};

void accept(Session& s, i64 slot) {
  if (const Can can = canAcceptBounty(ServerPlayer(s)); !can) return s.refuse(can);
  if (numbers.get(s, BOUNTY_STATE + slot) != BOUNTY_OFFERED) return;
  numbers.set(s, BOUNTY_KILLS, 0);
  numbers.raise(s, BOUNTY_ACCEPTED);
  numbers.set(s, BOUNTY_STATE + slot, BOUNTY_UNDER_WAY);
  countForTask(s, TASK_BOUNTY);
}
/// Gives the reward of the accepted task in this slot, if the task is finished.
void claim(Session& s, i64 slot) {
  if (numbers.get(s, BOUNTY_KILLS) < taskAt(s, slot)->target()) return;
  const i64 star = numbers.get(s, BOUNTY_STAR + slot);
  giveAwards(s, BossRewardConst::X_PRIZE_CFG(star, BossRewardConst::currentStage()));
  numbers.raise(s, BOUNTY_STARS, star);
  numbers.set(s, BOUNTY_STATE + slot, BOUNTY_CLAIMED);
  countGoal(s, BountiesDone);
}
/// Offers new tasks each day, after giving the rewards that still wait.
const OnDay newDay{OnDay::Prizes, [](Session& s) {
                     if (const i64 slot = acceptedSlot(s); slot && taskAt(s, slot)) claim(s, slot);
                     takeStarPrize(s);
                     for (const i64 key : {BOUNTY_ACCEPTED, BOUNTY_REFRESHED, BOUNTY_STARS, BOUNTY_PRIZE_TAKEN}) numbers.set(s, key, 0);
                     for (i64 slot = 1; slot <= bountySlots; ++slot) numbers.set(s, BOUNTY_STATE + slot, BOUNTY_OFFERED);
                     numbers.set(s, BOUNTY_DATE, Time::yyyymmdd(s.server.calendar.now()));
                     offer(s);
                   }};
const Answer<c2s::boss_reward_opr_task> operate{[](Session& s, const c2s::boss_reward_opr_task& m) {
  if (m.slot < 1 || m.slot > bountySlots || !taskAt(s, m.slot)) return;
  if (m.operation == BOUNTY_ACCEPT) return accept(s, m.slot);
  if (m.slot != acceptedSlot(s)) return;
  if (m.operation == BOUNTY_CLAIM) return claim(s, m.slot);
  if (m.operation != BOUNTY_FINISH || numbers.get(s, BOUNTY_KILLS) >= taskAt(s, m.slot)->target()) return;
  if (!Belongings(s).spend(Diamond, BossRewardConst::QUICK_FINISH_COST_YB)) return s.refuse(Diamond);
  numbers.set(s, BOUNTY_KILLS, taskAt(s, m.slot)->target());
}};
const Answer<c2s::boss_reward_flush_task> refresh{[](Session& s, const c2s::boss_reward_flush_task&) {
  if (const Can can = canReplaceBounties(ServerPlayer(s)); !can) return s.refuse(can);
  const bool free = numbers.get(s, BOUNTY_REFRESHED) < BossRewardConst::BOSS_REWARD_FREE_FRESH_TIMES;
  if (!free && !Belongings(s).spend(Diamond, BossRewardConst::BOSS_REWARD_FRESH_COST)) return s.refuse(Diamond);
  numbers.raise(s, BOUNTY_REFRESHED);
  offer(s);
}};
const Answer<c2s::boss_reward_take_star_prize> prize{[](Session& s, const c2s::boss_reward_take_star_prize&) { takeStarPrize(s); }};
const Answer<c2s::boss_reward_task_teleport> go{[](Session& s, const c2s::boss_reward_task_teleport&) {
  const i64 slot = acceptedSlot(s);
  const auto row = table<BossRewardData>().find(numbers.get(s, BOUNTY_TASK + slot));
  if (slot && row && !World(s).refusesTravel()) World(s).enterMap(row->map_id);
}};
}  // namespace
