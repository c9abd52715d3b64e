#include "qngame/events/ActManager/server.h"
#include "base/chance.h"
#include "core/data/time.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/earned.h"
#include "localserver/fitted.h"
#include "localserver/goals.h"
#include "localserver/modules.h"
#include "localserver/rumors.h"
#include "localserver/serverplayer.h"
#include "qngame/events/Festival/FestivalPart.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/Record/server.h"
#include "qngame/trade/Tlby/TreasureHunt.h"

namespace {
using namespace TlbyConst;
const KeptNumbers numbers{MODULE_TYPE_XBXT_DATA};
const KeptNumbers scores{MODULE_TYPE_RXDR_DATA};
const KeptNumbers others[] = {{MODULE_TYPE_XUNBAO_BLACK_DATA}, {MODULE_TYPE_FOREVER_FLAG}};

// ---- prizes that activities and festivals add ----

/// The activity whose prizes can be found now, 0: none.
i64 activityWithPrizes(const PlayerFacts& player) {
  const auto pools = table<TlbyExtraData>().all();
  for (auto& act : getActs(player)) {
    const bool isInHall = !act.festival;  // the pools name pages of the activity hall; festivals number their pages anew
    if (act.open && isInHall && std::ranges::count(pools, act.id, &TlbyExtraData::act)) return act.id;
  }
  return 0;
}
void sendActivity(Session& s) {
  const i64 act = activityWithPrizes(ServerPlayer(s));
  s.send(s2c::sync_aty_xunbao_pool{act, act > 0});
}
/// During a festival, twenty draws at once also bring the first thing that the festival gives for a login on its first day.
void addFestivalYield(Session& s) {
  for (auto& festival : s.character.part<std::vector<Festival>>()) {
    const Value& loginPage = getFestivalTable(festival.id)["modules"][1];  // the first page in the tables of all festivals
    const Value& firstStage = loginPage["stageConf"][1];
    const Value& firstDay = firstStage[1];
    const Value& gifts = firstDay[1];  // those for this login; then come the ones for many logins
    const i64 type = gifts[1]["itemtype"].number();
    Belongings(s).store(PACKAGE_TYPE_TREASURE, type, 1);
    s.send(s2c::fest_xunbao_result{type, 1});
  }
}

// ---- chapters: all players of a server go through them together; the local server has only this one ----

/// Opens the next chapter once the one before is done, its day has come, and a player has made the turns that it asks for. Returns its
/// number; 0: none has opened.
i64 openDueChapter(Session& s) {
  auto& shared = s.character.part<Modules>().server[SYSTEMDATA_TYPE_TLBY_DATA];
  const ServerPlayer player(s);
  const TreasureHunt hunt(player);
  const auto next = table<TlbyChapterData>().find(hunt.getTlbyCurStage() + 1);
  const auto& unsealer = player.character(OfPlayer);
  if (!next || !hunt.mayOpen(*next) || unsealer.metemLevel < next->req_zslv) return 0;
  shared.set(chapterNow, next->chapter);
  shared.set(chapterKills, 0);
  shared.set(next->chapter, lookOf({unsealer.job, unsealer.sex}));  // the page shows who has unsealed each chapter
  s.character.part<Modules>().texts[SYSTEMDATA_TYPE_TLBY_DATA][next->chapter] = s.character.name;
  tellShared(s, SYSTEMDATA_TYPE_TLBY_DATA);
  return next->chapter;
}
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      openDueChapter(s);
                      tellShared(s, SYSTEMDATA_TYPE_TLBY_DATA);
                      sendActivity(s);
                    }};
const OnTick unsealing{OnTick::Features, [](Session& s) {
                         if (const i64 chapter = openDueChapter(s)) s.send(s2c::open_tlby_stage{chapter});
                       }};
/// What players are still owed at the end of a stage: prizes for draws and for the score of bosses, and for each wish that is left the
/// first thing that they haven't got yet.
const Earned owed{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) {
  const TreasureHunt hunt(player);
  const auto add = [&](const char* offer, i64 n, std::span<const i64> types, std::span<const i64> nums) {
    all.push_back({text("%s %s of the hunt's stage %s", offer, n, hunt.stage()), goodsIn(types, nums)});
  };
  for (i64 n = 1; n <= std::ssize(hunt.tiers()); ++n)
    if (hunt.stateOf(n) == Claim::Ready) add("draws", n, nth(hunt.tiers(), n).prize_types, nth(hunt.tiers(), n).prize_nums);
  for (i64 n = 1; n <= std::ssize(hunt.scores()); ++n)
    if (hunt.scoreState(n) == Claim::Ready) add("score", n, nth(hunt.scores(), n).item_types, nth(hunt.scores(), n).item_nums);
  const auto stage = hunt.row();
  if (!stage) return;
  i64 wishes = hunt.wishesLeft();
  for (size_t n = 0; n < stage->wish_types.size() && wishes; ++n)
    if (!hunt.isWished(i64(n) + 1)) {
      add("wish", i64(n) + 1, stage->wish_types.subspan(n, 1), stage->wish_nums.subspan(n, 1));
      --wishes;
    }
}};
struct HuntEnd {
  double of = 0;  // the end of the open stage
};
const Kept<HuntEnd> huntEnd{"HuntEnd"};
/// All counts start at 0. stage: 0 if none begins.
void beginStage(Session& s, i64 stage) {
  for (auto key : {HUNT_DRAWS, HUNT_TIERS, HUNT_WISHES, HUNT_GIFTS_TAKEN}) numbers.set(s, key, 0);
  for (auto key : {HUNT_SCORE, HUNT_SCORE_TIERS}) scores.set(s, key, 0);
  scores.set(s, HUNT_SCORE_STAGE, stage);
  numbers.set(s, HUNT_STAGE, stage);
}
/// Whether the player's stage goes on. A merge ends it, since merged servers have stages of their own. Once its time is up,
/// getTlmbOverTime() returns the end of a later week.
bool goesOn(const TreasureHunt& hunt, double endOfPlayersStage) {
  return hunt.isOfThisCalendar() && hunt.getTlmbOverTime() == endOfPlayersStage;
}
/// On a new day, another stage may begin. The last stage of all begins anew each week.
const OnDay newDay{OnDay::Events, [](Session& s) {
                     if (s.inGame) sendActivity(s);
                     numbers.set(s, HUNT_FREE_USED, 0);
                     scores.set(s, HUNT_SCORE_TODAY, 0);
                     const ServerPlayer player(s);
                     const TreasureHunt hunt(player);
                     double& endOfPlayersStage = s.character.part<HuntEnd>().of;  // when the stage of the player's draws ends
                     if (goesOn(hunt, endOfPlayersStage)) return;
                     const i64 next = hunt.stageByCalendar();
                     const double endOfNext = hunt.endOf(next);   // 0 if no stage begins
                     if (endOfNext == endOfPlayersStage) return;  // nothing changes: for example, no stage was open, and none begins
                     endOfPlayersStage = endOfNext;
                     beginStage(s, next);
                   }};

const OnKill kill{[](Session& s, i64 id) {
  constexpr i64 perBoss = 20;
  if (!isBoss(id)) return;
  const auto monster = getMonster(id);
  const ServerPlayer player(s);
  const TreasureHunt hunt(player);
  const auto chapter = table<TlbyChapterData>().find(hunt.getTlbyCurStage());
  const bool countsForChapter = chapter && monster->level >= chapter->req_monster_lv && hunt.killsOf(*chapter) < chapter->count;
  if (countsForChapter) setShared(s, SYSTEMDATA_TYPE_TLBY_DATA, chapterKills, hunt.killsOf(*chapter) + 1);
  const i64 gain = std::min(perBoss * (100 + hunt.scoreBonus()) / 100, XL_TODAY_SCORE - hunt.getTodayScore());
  if (!hunt.stage() || gain <= 0) return;
  scores.set(s, HUNT_SCORE, hunt.rxdrScore() + gain);
  scores.set(s, HUNT_SCORE_TODAY, hunt.getTodayScore() + gain);
}};
const Answer<c2s::take_tlby_prize> chapterPrize{[](Session& s, const c2s::take_tlby_prize& m) {
  const ServerPlayer player(s);
  const auto chapter = table<TlbyChapterData>().find(m.chapter);
  if (!chapter || TreasureHunt(player).stateOf(*chapter) != Claim::Ready) return s.refuse("奖励不可领取");
  setClaimed(s, MODULE_TYPE_FOREVER_FLAG, chapterPrizes, m.chapter);
  giveAwards(s, chapter->item_types, chapter->item_nums);
}};

// ---- draws ----

/// Takes tokens for the draws, and diamonds for those that are lacking. If the player can't pay, refuses the draws and returns false.
bool payDraws(Session& s, const TreasureHunt& hunt, i64 draws) {
  const bool isFree = draws == 1 && hunt.getTlmbFree();
  if (isFree) {
    numbers.set(s, HUNT_FREE_USED, 1);
    return true;
  }
  Belongings own(s);
  const i64 lacking = hunt.lacks(draws);
  if (lacking && !own.spend(Diamond, lacking * tokenPrice)) {
    s.refuse(Diamond);
    return false;
  }
  if (!own.take(TLBY_TLL, draws - lacking)) {
    s.refuse(TLBY_TLL);
    return false;
  }
  return true;
}
void announceDivinePiece(Session& s, i64 item_type) {
  addToLog(s, RECORD_TYPE_XUNBAO_DRAW, {item_type, 1});
  spread(s, RUMOR_GREAT_FIND, getItemName(item_type), item_type);
  countGoal(s, GreatFinds);
}
/// Stores a prize for each draw. Most come from the pool. A divine piece comes rarely, but at the latest after a fixed number of draws.
s2c::xunbao_draw_result drawPrizes(Session& s, const std::vector<Item>& pool, i64 divinePiece, i64 draws) {
  s2c::xunbao_draw_result result;
  i64 drawsWithout = moduleValue(s, MODULE_TYPE_XUNBAO_BLACK_DATA, huntGuarantee);  // draws since the last divine piece
  for (i64 n = 0; n < draws; ++n) {
    ++drawsWithout;
    const bool isCertain = drawsWithout >= TLMB_BAO_DI_TIMES;
    const bool isDivine = isCertain || below(200) == 0;
    Item prize = oneOf(pool);
    if (isDivine) prize = {.item_type = divinePiece, .item_num = 1};
    prize.item_type = fittedTo(s, prize.item_type, playerOf(s));
    result.itemtypes.push_back(prize.item_type);
    result.nums.push_back(prize.item_num);
    result.super.push_back(isDivine);
    Belongings(s).store(PACKAGE_TYPE_TREASURE, prize.item_type, prize.item_num);
    if (!isDivine) continue;
    drawsWithout = 0;
    announceDivinePiece(s, prize.item_type);
  }
  setModule(s, MODULE_TYPE_XUNBAO_BLACK_DATA, huntGuarantee, drawsWithout);
  return result;
}
const Answer<c2s::xlmb_draw> draw{[](Session& s, const c2s::xlmb_draw& m) {
  const ServerPlayer player(s);
  const TreasureHunt hunt(player);
  if (const Can open = hunt.isOpen(); !open) return s.refuse(open);
  const auto row = hunt.row();
  if (const Can open = TransportUtil::is_open_sys({SYS_TLBY}, player); !open) return s.refuse(open);
  if (m.count != 1 && m.count != drawsAtOnce) return s.refuse("寻宝次数有误");
  auto pool = asListed(row->pool_types, row->pool_nums);
  for (auto* extra : hunt.extraPools(activityWithPrizes(player)))
    for (auto& item : asListed(extra->item_types, extra->item_nums)) pool.push_back(item);
  for (auto& item : pool) item.item_num = awardNumFor(s, item.item_type, item.item_num);
  if (pool.empty()) throw TableError(text("TlbyStageData has no prizes for draws in stage %s", row->stage));
  if (!payDraws(s, hunt, m.count)) return;
  const auto result = drawPrizes(s, pool, row->up_item_type, m.count);
  numbers.raise(s, HUNT_DRAWS, m.count);
  countHunts(s, m.count);
  s.send(result);
  if (m.count == drawsAtOnce) addFestivalYield(s);  // festivals reward only many draws at once
}};
const Answer<c2s::take_xb_times_prize> tierPrize{[](Session& s, const c2s::take_xb_times_prize& m) {
  const ServerPlayer player(s);
  const TreasureHunt hunt(player);
  if (const Can can = hunt.canTake(m.tier); !can) return s.refuse(can);
  const auto& tier = nth(hunt.tiers(), m.tier);
  numbers.claim(s, HUNT_TIERS, m.tier);
  s.send(s2c::xunbao_times_result{m.tier});
  giveAwards(s, tier.prize_types, tier.prize_nums);
}};
const Answer<c2s::take_xycj_prize> wish{[](Session& s, const c2s::take_xycj_prize&) {
  const ServerPlayer player(s);
  const TreasureHunt hunt(player);
  if (const Can can = hunt.canWish(); !can) return s.refuse(can);
  const auto stage = hunt.row();
  List left;
  for (i64 prize = 1; prize <= std::ssize(stage->wish_types); ++prize)
    if (!hunt.isWished(prize)) left.push_back(prize);
  const i64 prize = oneOf(left);
  const i64 type = fittedTo(s, nth(stage->wish_types, prize), playerOf(s));
  const i64 num = awardNumFor(s, type, nth(stage->wish_nums, prize));
  numbers.claim(s, HUNT_WISHES, prize);
  Belongings(s).give(type, num);
  s.send(s2c::xunbao_box_result{prize});
  addToLog(s, RECORD_TYPE_XUNBAO_XY, {type, num});
}};
const Answer<c2s::take_daren_prize> scorePrize{[](Session& s, const c2s::take_daren_prize& m) {
  const ServerPlayer player(s);
  const TreasureHunt hunt(player);
  if (hunt.scoreState(m.tier) != Claim::Ready) return s.refuse("积分未达要求");
  const auto& tier = nth(hunt.scores(), m.tier);
  scores.claim(s, HUNT_SCORE_TIERS, m.tier);
  giveAwards(s, tier.item_types, tier.item_nums);
}};
}  // namespace
