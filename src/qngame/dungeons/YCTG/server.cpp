#include <bit>

#include "base/chance.h"
#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/dungeon.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/rivals.h"
#include "localserver/serverplayer.h"
#include "localserver/tasks.h"
#include "qngame/dungeons/YCTG/HeavenPass.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/common/Can.h"

namespace {
using namespace YCTGConst;
const KeptNumbers numbers{MODULE_TYPE_HEAVEN_PASS};
const KeptNumbers idle{MODULE_TYPE_ONHOOK_EXP};

/// Adds up what the grail has collected so far, at the old rate. Called before the player wins a level, which raises the rate.
void settleIdle(Session& s) {
  const ServerPlayer player(s);
  const i64 now = i64(s.server.calendar.now());
  const i64 gathered = HeavenPass(player).getYCTGHookExpNum();
  // ONHOOK_EXP_CLAIMED holds the time when the player last emptied the grail; at first, that of their first victory.
  if (!idle.get(s, ONHOOK_EXP_CLAIMED)) idle.set(s, ONHOOK_EXP_CLAIMED, now);
  idle.set(s, ONHOOK_EXP_STORED, gathered);
  idle.set(s, ONHOOK_EXP_CHANGED, now);
}
/// If the clock was ahead for a while, the grail would begin to collect only at a future time, and stay empty until then. This corrects it.
const OnEnter correctTimes{OnEnter::Features, [](Session& s) {
                             const i64 now = i64(s.server.calendar.now());
                             for (i64 key : {ONHOOK_EXP_CLAIMED, ONHOOK_EXP_CHANGED})
                               if (idle.get(s, key) > now) idle.set(s, key, now);
                           }};
const GivesAttributes relics{[](Session& s, bool hero) {
  const ServerPlayer player(s);
  Attributes set;
  for (auto& relic : table<RelicData>().all())
    if (const auto attr = attrByName(relic.attr); attr && !hero && HeavenPass(player).relic(relic) == Claim::Taken)
      set[*attr] += double(relic.value);
  return set;
}};
/// In earlier versions, relics unlocked by themselves. Players who had reached some by then keep them. This must run before the login works
/// out the attributes.
const OnEnter formerRelics{OnEnter::Hero, [](Session& s) {
                             constexpr i64 isDone = 1;  // bit 0, which stands for no relic
                             if (numbers.get(s, HEAVEN_PASS_RELICS)) return;
                             numbers.set(s, HEAVEN_PASS_RELICS, isDone);
                             for (auto& relic : table<RelicData>().all())
                               if (numbers.get(s, HEAVEN_PASS_LEVELS) >= relic.level) numbers.claim(s, HEAVEN_PASS_RELICS, relic.type);
                           }};
const Answer<c2s::unlock_relic> unlock{[](Session& s, const c2s::unlock_relic& m) {
  const ServerPlayer player(s);
  const auto relic = table<RelicData>().find(m.type);
  if (!relic) return s.refuse("没有这件圣物");
  if (HeavenPass(player).relic(*relic) != Claim::Ready) return s.refuse("该圣物现在不能解锁");
  numbers.claim(s, HEAVEN_PASS_RELICS, m.type);
  updateAttributes(s);
}};
void givePrizesOfDifficulty(Session& s, i64 difficulty) {
  const auto& prizes = nth(DIFFICULTY, difficulty);
  giveAwards(s, prizes.prize_types, prizes.prize_nums);
}
/// Saves the stars of a level, as bits of one number for the whole chapter, whose key is the chapter. The prizes of a difficulty come when
/// the player goes on to the next one; those of the last difficulty come with its last star.
void raiseStars(Session& s, i64 level, i64 stars) {
  const ServerPlayer player(s);
  const i64 starsBefore = HeavenPass(player).getTheLvStarNum(level);
  const i64 chapter = getViewChapter(level);
  if (stars <= starsBefore) return;
  const i64 starBits = (i64(1) << stars) - 1;
  numbers.set(s, chapter, numbers.get(s, chapter) | starBits << firstStarBit(level));
  numbers.raise(s, HEAVEN_PASS_STARS, stars - starsBefore);
  if (numbers.get(s, HEAVEN_PASS_STARS) == difficulties * STAGE_TOTAL_STAR_NUM) givePrizesOfDifficulty(s, difficulties);
}
/// Sends the result of a first victory. The player gets its loot, and the prizes that the level's page lists.
void reward(Session& s, const HeavenPassData& row, s2c::chall_pass_result result) {
  const auto loot = awardsFor(s, row.drop_show, {});
  for (auto& item : loot) {
    result.drop_item_types.push_back(item.item_type);
    result.drop_item_nums.push_back(item.item_num);
  }
  s.send(result);
  giveAwards(s, row.prize_types, row.prize_nums);
  givePrizes(s, loot);
}
void endFight(Session& s, const HeavenPassData& row, const DungeonEnd& end) {
  s2c::chall_pass_result result{.level = row.level, .is_succ = end.won};
  if (!end.won) return s.send(result);
  const ServerPlayer player(s);
  const i64 limitsKept = std::ranges::count_if(row.limits(), [&](i64 limit) { return end.seconds <= double(limit); });
  result.is_first = !HeavenPass(player).getTheLvStarNum(row.level);
  result.star = std::max<i64>(1, limitsKept);
  settleIdle(s);  // before the new level raises the rate
  raiseStars(s, row.level, result.star);
  numbers.set(s, HEAVEN_PASS_LEVELS, std::max(row.level, numbers.get(s, HEAVEN_PASS_LEVELS)));
  countForTask(s, TASK_PASS);
  if (!result.is_first) return s.send(result);
  reward(s, row, result);
}

/// The monsters of a level. The player's helper takes on half of them, or half of the fight against a boss.
Foes foesOf(const HeavenPassData& row, bool isHelped) {
  // Bosses are just strong enough for a fair fight: the player would beat those of the table at once.
  if (row.isBoss()) return {.monster = row.mon_type, .odds = isHelped ? 2 * fairOdds : fairOdds};
  return {.monster = row.mon_type, .num = isHelped ? (row.mon_num + 1) / 2 : row.mon_num};
}
/// Sets HEAVEN_PASS_HELP_USED to HEAVEN_PASS_HELPED. Players who get their entry back get this help back, too.
void useUpHelp(Session& s) {
  const i64 change = numbers.get(s, HEAVEN_PASS_HELPED) - numbers.get(s, HEAVEN_PASS_HELP_USED);
  payEntry(s, numbers.type, HEAVEN_PASS_HELP_USED, change);
}
Can fight(Session& s, i64 level) {
  const ServerPlayer player(s);
  const HeavenPass pass(player);
  const auto row = table<HeavenPassData>().find(level);
  if (!row) return "没有这一关";
  if (const Can can = pass.canFight(*row); !can) return can;
  const bool isHelped = pass.isHelped();
  const Can begun = enterDungeon(s, {.map = row->map_id,
                                     .foes = {foesOf(*row, isHelped)},
                                     .seconds = double(row->limits()[0]),
                                     .stars = {row->limits().begin(), row->limits().end()},
                                     .ended = [row](Session& session, const DungeonEnd& end) { endFight(session, *row, end); }});
  if (begun && isHelped) useUpHelp(s);
  return begun;
}
/// Asks for help: another player promises to take on half of the monsters in the player's next fight.
Can askForHelp(Session& s) {
  const ServerPlayer player(s);
  const HeavenPass pass(player);
  if (pass.isHelped()) return "助战者已在等候，将参加下一次挑战";
  if (!pass.mayAskForHelp()) return "今日已请过助战";
  const auto next = pass.getNoThreeStarLevel();
  const auto row = next ? table<HeavenPassData>().find(levelAt(pass.difficulty(), next->chapter, next->round)) : nullptr;
  if (!row) return "当前难度已完美通关";
  if (const Can can = pass.hasClassChangeFor(*row); !can) return can;
  numbers.set(s, HEAVEN_PASS_HELPED, Time::yyyymmdd(s.server.calendar.now()));
  s.send(s2c::server_tip{text("%s答应助战：下一关的守军由他分担一半", rivalAt(upTo(10)).name)});
  return {};
}
Can openDayBox(Session& s) {
  const ServerPlayer player(s);
  const HeavenPass pass(player);
  if (pass.dayBox() != Claim::Ready) return "宝箱不可领取";
  const auto& tier = *pass.dayPrize();
  numbers.set(s, HEAVEN_PASS_DAY_BOX, Time::yyyymmdd(s.server.calendar.now()));
  const i64 times = isSponsor(player, sponsorshipForTwice) ? 2 : 1;
  for (i64 n = 0; n < times; ++n) giveAwards(s, tier.prize_item, tier.prize_num);
  return {};
}
Can openChapterBox(Session& s, i64 chapter) {
  const ServerPlayer player(s);
  const bool isKnown = chapter >= 1 && chapter <= chaptersEach;  // as many as each difficulty has
  if (!isKnown || HeavenPass(player).chapterBox(chapter) != Claim::Ready) return "宝箱不可领取";
  numbers.claim(s, HEAVEN_PASS_CHAPTER_BOXES, chapter);
  const auto row = table<HPChapterData>().find(chapter);
  giveAwards(s, row->prize_type, row->prize_num);
  return {};
}
Can takeStarPrize(Session& s, i64 tier) {
  const ServerPlayer player(s);
  const HeavenPass pass(player);
  const auto row = table<HPChapterData>().find(prizeRowOf(pass.difficulty(), tier));
  if (tier < 1 || tier > STAR_AWARD_BOX_NUM || !row || pass.starPrize(tier) != Claim::Ready) return "奖励不可领取";
  numbers.claim(s, HEAVEN_PASS_STAR_PRIZES, tier);
  giveAwards(s, row->prize_type, row->prize_num);
  return {};
}
Can raiseDifficulty(Session& s) {
  const ServerPlayer player(s);
  const HeavenPass pass(player);
  if (const Can can = pass.canRaiseDifficulty(); !can) return can;
  const i64 next = pass.getUnlockStage();
  givePrizesOfDifficulty(s, next - 1);
  for (i64 chapter = 1; chapter <= chaptersEach; ++chapter) {
    std::ignore = openChapterBox(s, chapter);  // opens the boxes that the player hasn't opened yet
    numbers.set(s, chapter, 0);                // the stars of its levels
  }
  numbers.set(s, HEAVEN_PASS_STAR_PRIZES, 0);
  numbers.set(s, HEAVEN_PASS_CHAPTER_BOXES, 0);
  numbers.set(s, HEAVEN_PASS_DIFFICULTY, next);
  return {};
}
Can answer(Session& s, const c2s::heaven_pass_opt& m) {
  switch (m.opt) {
    case HEAVEN_PASS_FIGHT: return fight(s, m.param1);
    case HEAVEN_PASS_HELP: return askForHelp(s);
    case HEAVEN_PASS_BOX: return m.param1 ? openChapterBox(s, m.param1) : openDayBox(s);
    case HEAVEN_PASS_STAR_PRIZE: return takeStarPrize(s, m.param2);
    case HEAVEN_PASS_NEXT_DIFFICULTY: return raiseDifficulty(s);
    default: return "没有这个操作";
  }
}
const Answer<c2s::heaven_pass_opt> operations{[](Session& s, const c2s::heaven_pass_opt& m) { s.refuseUnless(answer(s, m)); }};
const Answer<c2s::take_onhook_exp> grail{[](Session& s, const c2s::take_onhook_exp&) {
  const ServerPlayer player(s);
  const i64 gathered = HeavenPass(player).getYCTGHookExpNum();
  const i64 now = i64(s.server.calendar.now());
  if (gathered <= 0) return s.refuse("圣杯中还没有经验");
  idle.set(s, ONHOOK_EXP_STORED, 0);
  for (i64 key : {ONHOOK_EXP_CLAIMED, ONHOOK_EXP_CHANGED}) idle.set(s, key, now);
  gainExperience(s, gathered);
}};
}  // namespace
