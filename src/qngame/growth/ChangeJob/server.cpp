/*
 * Serves the client's requests to commit tasks, rise a stage, claim the hero's reward, enter a
 * trial and raise the combined skill. Most handlers rebuild a ClassChange or ComboSkill from the
 * player's present numbers and let it decide, so server and windows share one set of rules.
 * Results are kept as module numbers, from which the stage's attribute, the bonus attributes and
 * the loot chance are then derived. The player must commit tasks before rising, while the hero
 * rises directly and claims rewards separately.
 */
#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/dungeon.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "localserver/tasks.h"
#include "localserver/world.h"
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/world/Skill/trained.h"

namespace {
// The flag doubles as the index into kinds, so the player's entry must stay first and the hero's
// second.
ClassChange changeOf(const ServerPlayer& player, bool hero) { return ClassChange({player, hero}, ClassChange::kinds[hero]); }

// Both class changes share this module without clashing: the player's task 2 has key 2, the hero's
// task 2 of stage 5 has key 502.
const KeptForClient announcedTasks{MODULE_TYPE_CHANGE_JOB_TIPS};

const KeptNumbers stages[] = {{MODULE_TYPE_TURNPOST}, {MODULE_TYPE_HERO_TURNPOST}};
void sendStage(Session& s, bool hero) {
  // Reads the stage back from the module, so a new stage must be stored before this is called.
  setAttributes(s, hero, {ROLEATTRIB_TURNPOST_LEVEL}, {moduleValue(s, ClassChange::kinds[hero].module, TURNPOST_STAGE)});
}
const OnEnter stagesAtLogin{OnEnter::Growth, [](Session& s) {
                              for (bool hero : {false, true}) sendStage(s, hero);
                            }};
/// A ready-made character, which didn't begin at level 1, has reached some tasks without playing. These aren't announced.
const OnEnter reachedAtFirst{OnEnter::Growth, [](Session& s) {
                               auto& announced = s.character.part<Modules>().player[MODULE_TYPE_CHANGE_JOB_TIPS];
                               const bool isReadyMade = !s.character.isNew();
                               // Once something is noted, later logins change nothing, so tasks
                               // reached since then can still be announced.
                               const bool isNoted = announced.size() > 0;
                               if (!isReadyMade || isNoted) return;
                               for (bool hero : {false, true})
                                 for (auto& task : changeOf(ServerPlayer(s), hero).tasks) announced.set(task.noticeKey, task.isReached());
                             }};

const Answer<c2s::commit_zz_task> commit{[](Session& s, const c2s::commit_zz_task& m) {
  const auto now = changeOf(ServerPlayer(s), OfPlayer);
  const auto task = std::ranges::find(now.tasks, m.index, &ClassChange::Task::index);
  if (!now.locked.empty()) return s.refuse(now.locked);
  // An unknown index, an unreached task and one already committed all get this answer.
  if (task == now.tasks.end() || !task->isReadyToCommit()) return s.refuse("不满足转职条件");
  setClaimed(s, MODULE_TYPE_TURNPOST, TURNPOST_TASKS, m.index);
}};
/// Raises the class of the player or the hero by a stage. The player gets the awards at once; those of the hero wait to be claimed.
void rise(Session& s, bool hero) {
  const auto now = changeOf(ServerPlayer(s), hero);
  // The step carries every refusal: a closed stage, a missing price, unfinished tasks or the last
  // stage.
  if (!payStep(s, now.steps.front())) return;
  const auto module = ClassChange::kinds[hero].module;
  const i64 stage = now.stage + 1;
  setModule(s, module, TURNPOST_STAGE, stage);
  sendStage(s, hero);
  if (!hero) {
    // Task indexes start from 1 again in each stage; without this, the next stage's tasks would
    // count as committed.
    setModule(s, module, TURNPOST_TASKS, 0);
    setModule(s, module, TURNPOST_AWARDED, stage);
    for (i64 award : table<TurnPostData>().find(stage)->award_item_types) Belongings(s).give(award);
  }
  s.send(s2c::on_tp_lv_up{hero});
  // Must follow the new stage, because the attributes below are looked up by it.
  updateAttributes(s);
  if (!hero) countForTask(s, TASK_CLASS);
}
const Answer<c2s::finish_turn_post> role{[](Session& s, const c2s::finish_turn_post&) { rise(s, OfPlayer); }};
const Answer<c2s::hero_finish_turn_post> hero{[](Session& s, const c2s::hero_finish_turn_post&) { rise(s, OfHero); }};
const Answer<c2s::hero_take_lw_equip> reward{[](Session& s, const c2s::hero_take_lw_equip&) {
  const auto next = changeOf(ServerPlayer(s), OfHero).reward;
  if (!next.can) return s.refuse(next.can);
  // Stages without a reward are skipped: if 1 and 2 have none, this number goes from 0 straight to
  // 3.
  setModule(s, MODULE_TYPE_HERO_TURNPOST, TURNPOST_AWARDED, next.stage);
  Belongings(s).give(getMainPlayerEquip(next.item, heroOf(s)));
}};

/// Each stage makes it more likely that a monster drops everything twice.
const MoreLoot doubledLoot{[](Session& s, i64) {
  const auto stage = table<TurnPostData>().find(moduleValue(s, MODULE_TYPE_TURNPOST, TURNPOST_STAGE));
  // Compares in hundredths of a percent: a drop_inc of 600 gives 10.002 percent, thus 1000 out of
  // 10000.
  return stage && below(10000) < i64(dropBonus(*stage) * 100);
}};

/// The trials of the first two stages: beating their boss fulfils a task.
const Answer<c2s::enter_zz_chall_fb> trial{[](Session& s, const c2s::enter_zz_chall_fb& m) {
  constexpr i64 map = 599, boss = 5990001;
  constexpr i64 firstTrial = 203, secondTrial = 202;  // types of tasks; their progress is kept under the same numbers
  const i64 task = m.stage == 1 ? firstTrial : secondTrial;
  s.refuseUnless(enterDungeon(s, {.map = map,
                                  .foes = {{.monster = boss, .odds = fairOdds}},
                                  .toLoot = timeToLoot,
                                  .ended = [task](Session& session, const DungeonEnd& end) {
                                    // Runs when the fight is over, hence the copied task and the
                                    // session passed in; a defeat records no progress.
                                    if (!end.won) return leadBack(session, end);
                                    setModule(session, MODULE_TYPE_TURNPOST, task, 1);
                                    World(session).leave();  // no window announces the victory: the boss's prize shows it
                                  }}));
}};

const Answer<c2s::up_hj_magic> raiseComboSkill{[](Session& s, const c2s::up_hj_magic&) {
  const ServerPlayer player(s);
  const ComboSkill now({player});
  const Step& step = now.steps.front();
  // The level comes from the server's own count, not from the request: level 3 needs stage 3 and
  // 30000 yuanbao.
  if (payStep(s, step)) teach(s, now.skill, step.level + 1);
}};
const GivesAttributes attributes{[](Session& s, bool hero) {
  const i64 ofReachedStage = changeOf(ServerPlayer(s), hero).steps.front().attrId;
  return ofReachedStage ? List{ofReachedStage} : List();
}};
}  // namespace
