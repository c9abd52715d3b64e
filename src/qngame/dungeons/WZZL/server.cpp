#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/dungeon.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/shared/world/WorldData.h"

namespace {
const KeptNumbers road{MODULE_TYPE_LORD_ROAD};
const KeptNumbers trial{MODULE_TYPE_LORD_TRIAL};

/// Begins a stage of the trial. After the last stage there are no new tasks, and the old ones stay.
void beginTrial(Session& s, i64 stage) {
  i64 number = 0;  // of the task within the stage
  for (auto& task : table<TrialTaskData>().all()) {
    if (task.stage != stage) continue;
    ++number;
    trial.set(s, LORD_TRIAL_TASK + number, task.code);
    trial.set(s, LORD_TRIAL_PARAM + number, task.param);
    trial.set(s, LORD_TRIAL_COUNT + number, 0);
  }
  constexpr i64 wholeLife = 100;  // percent
  for (auto [key, value] : {std::pair<i64, i64>{LORD_TRIAL_CLAIMED, 0},
                            {LORD_TRIAL_FIGHTS, 0},
                            {LORD_TRIAL_HP, wholeLife},
                            {LORD_TRIAL_MAX_HP, wholeLife},
                            {LORD_TRIAL_READY, 0},
                            {LORD_TRIAL_STAGE, stage}})
    trial.set(s, key, value);
}
void beginChapter(Session& s, i64 chapter) {
  for (auto& row : getLordRoadConf())
    for (auto& task : row.tasks) road.set(s, LORD_ROAD_KILLS + task.id, 0);
  road.set(s, LORD_ROAD_CLAIMED, 0);
  road.set(s, LORD_ROAD_STAGE, chapter);
  if (chapter > LordRoad::WZSL_OPEN_STAGE && !trial.get(s, LORD_TRIAL_STAGE)) beginTrial(s, 1);
}
const OnEnter firstChapter{OnEnter::Growth, [](Session& s) {
                             if (!road.get(s, LORD_ROAD_STAGE)) road.set(s, LORD_ROAD_STAGE, 1);
                           }};

/// Whether this monster counts for a task of the trial. The head of TrialTaskData explains the codes.
bool counts(Session& s, i64 code, const MonsterTypeData& monster) {
  switch (code) {
    case 101: return isBoss(monster.id);
    case 102: return monster.type == 1;  // an elite
    case 103: return true;
    case 104: return monster.level >= s.character.level;
    case 105: return monster.boss_type == 1;  // an overlord
    default: return false;
  }
}
void countForRoad(Session& s, i64 monster) {
  const ServerPlayer player(s);
  const LordRoad now(player);
  const auto* chapter = now.current();
  if (!chapter) return;
  for (auto& task : chapter->tasks)
    if (task.counts(monster) && now.getTaskPro(task) < task.req_value) road.set(s, LORD_ROAD_KILLS + task.id, now.getTaskPro(task) + 1);
}
void countForTrial(Session& s, const MonsterTypeData& monster) {
  for (i64 task = 1; task <= LordTrial::tasksOfStage; ++task) {
    const auto row = table<TrialTaskData>().find(trial.get(s, LORD_TRIAL_TASK + task));
    if (row && counts(s, row->code, monster) && trial.get(s, LORD_TRIAL_COUNT + task) < row->req_value)
      trial.raise(s, LORD_TRIAL_COUNT + task);
  }
}
const OnKill kill{[](Session& s, i64 id) {
  countForRoad(s, id);
  if (const auto monster = getMonster(id)) countForTrial(s, *monster);
}};

const Answer<c2s::take_lord_road_prize> roadPrize{[](Session& s, const c2s::take_lord_road_prize& m) {
  const ServerPlayer player(s);
  const LordRoad now(player);
  const auto* chapter = now.current();
  if (!chapter || m.index < 0 || m.index > i64(chapter->tasks.size())) return s.refuse("没有这个奖励");
  const bool isForChapter = !m.index;
  if (isForChapter) {
    if (const Can can = now.canTake(*chapter); !can) return s.refuse(can);
    givePrizes(s, chapter->big_prize);
    return beginChapter(s, chapter->stage + 1);
  }
  const auto& task = nth(chapter->tasks, m.index);
  if (now.stateOf(*chapter, task) != Claim::Ready) return s.refuse("任务尚未完成");
  road.claim(s, LORD_ROAD_CLAIMED, m.index);
  giveAwards(s, {&task.prize, 1});
}};
const Answer<c2s::take_lord_trial_prize> trialPrize{[](Session& s, const c2s::take_lord_trial_prize& m) {
  const ServerPlayer player(s);
  const LordTrial now(player);
  if (m.index < 0 || m.index > LordTrial::tasksOfStage || now.stage < 1 || now.isOver()) return s.refuse("没有这个奖励");
  const bool isForStage = !m.index;
  if (isForStage) {
    if (const Can can = now.canTakeAll(); !can) return s.refuse(can);
    giveAwards(s, now.row()->prize_types, now.row()->prize_nums);
    return beginTrial(s, now.stage + 1);
  }
  const auto& task = nth(now.tasks, m.index);
  if (task.state != Claim::Ready) return s.refuse("任务尚未完成");
  trial.claim(s, LORD_TRIAL_CLAIMED, m.index);
  giveAwards(s, {&task.row->award_type, 1}, {&task.row->award_num, 1});
}};
const Answer<c2s::challenge_lord_trial_boss> boss{[](Session& s, const c2s::challenge_lord_trial_boss&) {
  constexpr i64 map = 430;
  const ServerPlayer player(s);
  const LordTrial now(player);
  if (const Can can = now.canFight(); !can) return s.refuse(can);
  const Can begun = enterDungeon(s, {.map = map,
                                     .foes = {{.monster = now.row()->boss_type,
                                               .life = double(now.bossHp) / double(now.bossMaxHp),
                                               // just strong enough for a fair fight: the player would beat the boss of the table at once
                                               .odds = fairOdds}},
                                     .seconds = 90,
                                     .toLoot = timeToLoot,
                                     .alwaysEnds = true,
                                     .ended = [](Session& session, const DungeonEnd& end) {
                                       trial.set(session, LORD_TRIAL_HP, end.won ? 0 : std::max<i64>(1, i64(end.foesLife * 100)));
                                       if (!end.won)
                                         trial.set(session, LORD_TRIAL_READY, i64(session.server.calendar.now()) + LordTrial::restsFor);
                                       leadBack(session, end);
                                     }});
  if (!begun) return s.refuse(begun);
  trial.raise(s, LORD_TRIAL_FIGHTS);
}};
}  // namespace
