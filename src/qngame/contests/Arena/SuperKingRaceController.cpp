#include "qngame/contests/Arena/SuperKingRaceController.h"

#include "core/data/language.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"

using namespace SuperKingRaceConst;
static const Controller<SuperKingRaceController> controller{203};
static const HudNotice challenge{ChatViewTips::jinji, "竞技挑战", "SuperKingRaceFullTip"};
static const HudNotice dropped{ChatViewTips::SuperKingRateTip, "排名下降", "SuperKingRaceFailTip"};
static const NpcSpeaker kingsStatues{[](i64 npc) { return the<SuperKingRaceController>().challengeStatue(npc); }};

SuperKingRaceController::SuperKingRaceController() {
  using Me = SuperKingRaceController;
  receive<&Me::user_arena_info, &Me::king_rank_info, &Me::king_challenge_record, &Me::king_result, &Me::arena_match_info,
          &Me::arena_serial_reset>();
  listen<&Me::onEntered, &Me::onOpponent, &Me::onMap>();
  redDots<&Me::getAwardRed, &Me::getTZRed>(this);
}
void SuperKingRaceController::reset() {
  userInfoReset();
  targetLook = 0;
  targetName = {};
  isjump = isfirstEnter = false;
  result.stop();
}
void SuperKingRaceController::userInfoReset() {
  ownRank = {};
  ownSegment = {};
  kings.clear();
  fights.clear();
}

/// Requests the lists again if a page shows them.
void SuperKingRaceController::reconnect() {
  for (auto view : {"SuperKingRaceView", "SuperKingRaceRank", "SuperKingRaceRecord"})
    if (the<ViewManager>().isOpened(view)) return askForLists();
}
void SuperKingRaceController::askForLists() {
  for (auto what : {ARENA_SUPREME, ARENA_FIGHTS}) send<c2s::query_arena_info>(i64(what));
}

// ---- messages of the server ----

void SuperKingRaceController::user_arena_info(const s2c::user_arena_info& m) {
  const i64 challengesBefore = contest().getReleaseTiaoZhanTimes();
  noteDropRank(m.drop_super_rank);  // must run before keep(), since it compares with the last message
  the<FactsController>().keep(m);
  ownSegment.update(contest().getMyDWData());
  if (challengesBefore < CAN_HAVE_TIMES_LIMIT && m.remain_challenge_times == CAN_HAVE_TIMES_LIMIT)
    the<HudController>().addMainTipIcon(ChatViewTips::jinji);
}
/// Remembers a lost place until the player has seen the notice, also over a restart. The first value after the login isn't new.
void SuperKingRaceController::noteDropRank(i64 rank) {
  const i64 notReceived = s2c::user_arena_info().drop_super_rank;  // the initial value, which stands until the server has sent another one
  const i64 before = contest().info().drop_super_rank;
  if (before != notReceived && before != rank) the<setController>().setSetValue(SET_TYPE_WZZB_DROP_RANK_SET, rank > 0);
  updateWZZBDropTipQP();
}
/// Shows or hides the icon by which the main screen says that the player has lost a place on the supreme list.
void SuperKingRaceController::updateWZZBDropTipQP() {
  const bool hasLostPlace = the<setController>().getValueByKey(SET_TYPE_WZZB_DROP_RANK_SET) != 0;
  if (hasLostPlace)
    the<HudController>().addMainTipIcon(ChatViewTips::SuperKingRateTip);
  else
    the<HudController>().removeMainTipIcon(ChatViewTips::SuperKingRateTip);
}
void SuperKingRaceController::king_rank_info(const s2c::king_rank_info& m) {
  const auto own = std::ranges::find(m.ids, the<MainPlayData>().playerId);
  const bool isOnList = own != m.ids.end();
  ownRank.update(isOnList ? valueAt(m.ranks, size_t(own - m.ids.begin())) : 0);
  for (size_t i = 0; i < m.ranks.size(); ++i)
    kings[m.ranks[i]] = {valueAt(m.ids, i), m.ranks[i], valueAt(m.looks, i), valueAt(m.combats, i), valueAt(m.names, i)};
  dispatch(Event::ArenaListsChange{});
}
void SuperKingRaceController::king_challenge_record(const s2c::king_challenge_record& m) {
  fights.clear();
  for (size_t i = 0; i < m.types.size(); ++i)
    fights.push_back({.order = i64(i) + 1,
                      .ttype = m.types[i],
                      .result = valueAt(m.results, i),
                      .userScore = valueAt(m.userScores, i),
                      .targetScore = valueAt(m.targetScores, i),
                      .time = valueAt(m.times, i),
                      .targetName = valueAt(m.targetNames, i),
                      .look = valueAt(m.looks, i),
                      .scoreChange = valueAt(m.scoreChange, i),
                      .myrankorder = valueAt(m.myrankorder, i),
                      .targetrankorder = valueAt(m.targetrankorder, i),
                      .combat = valueAt(m.combats, i)});
  std::ranges::stable_sort(fights, std::greater(), &Fight::time);
  dispatch(Event::ArenaListsChange{});
}
void SuperKingRaceController::arena_serial_reset(const s2c::arena_serial_reset&) {
  the<FactsController>().keep(s2c::user_arena_info{});
  kings.clear();
  fights.clear();
  ownRank.now = 0;                                   // the player isn't on the new season's list yet
  the<ViewManager>().close("SuperKingRaceFailTip");  // the notice of a lost place is out of date
  clearDropRank();
  dispatch(Event::ArenaListsChange{});
  resetSet();  // the new season celebrates all segments again
}

// ---- fights ----

bool SuperKingRaceController::isSuperKingMap() { return the<MainPlayData>().mapId == SUPER_KING_MAP; }
Can SuperKingRaceController::mayChallengeKings() const { return contest().mayChallengeKings(getMyRank() > 0); }
void SuperKingRaceController::Challenge(i64 rank) {
  const bool wantsKing = rank > 0;
  if (wantsKing && kings.empty()) return askForLists();  // without the list, the match would be with a random opponent
  if (const Can can = wantsKing ? mayChallengeKings() : Can(); !can) return refuse(can);
  if (const Can can = contest().hasChallenge(); !can) return refuse(can);
  const auto king = kings.find(rank);
  const i64 opponent = king == kings.end() ? ANY_OPPONENT : king->second.id;
  sendToArena<c2s::arena_match>(AtHome, opponent);
  showIfConnectionHangs();
}
/// Challenges the king whose statue the NPC is. Returns false if it is no such statue.
bool SuperKingRaceController::challengeStatue(i64 npc) {
  const i64 rank = npc - SUPREME_MAP * 100;  // the statues of the kings are the NPCs 71101 to 71105
  if (rank < 1 || rank > supremePlaces) return false;
  Challenge(rank);
  return true;
}
void SuperKingRaceController::arena_match_info(const s2c::arena_match_info& m) {
  const auto arena = contest();
  const auto sideOf = [&](Fighter fighter, i64 score, bool isKing) {
    fighter = withMedal(std::move(fighter), arena, score);
    if (isKing) {
      fighter.medal = "ui/jpg/wzzb/st_wzzb_dw6.png";
      fighter.rank = "至尊王者";
    }
    return fighter;
  };
  const auto& me = the<MainPlayData>();
  const auto own = the<SceneController>().getMainPlayerVo();
  Open::ArenaMatch match{.supreme = m.is_super_battle};
  if (own) match.own = sideOf({own->getModelId(), own->getName(), text("战力：%s", me.fight)}, arena.getMyScroe(), getMyRank() > 0);
  match.other = sideOf({m.look, m.name, text("战力：%s", m.combat)}, m.score, m.super_rank > 0);
  the<ViewManager>().open("SuperKingPPView", nullptr, &match);
}
/// Whether this is the map of an arena: a mirror that appears there is the opponent.
static bool isArenaMap() { return SuperKingRaceController::isSuperKingMap() || WZZFController::isWZZFMap(); }
void SuperKingRaceController::onOpponent(const Event::AddMirrorEntity& e) {
  if (isArenaMap()) showJinjiScene(e.role_id);
}
void SuperKingRaceController::onMap(const Event::MapChange&) {
  if (!isArenaMap()) closeJinjiScene();
  if (the<MainPlayData>().mapId == SUPREME_MAP) askForLists();
}
void SuperKingRaceController::showJinjiScene(i64 opponent) { open(Open::SuperKingRaceScene{opponent}); }
void SuperKingRaceController::closeJinjiScene() { the<ViewManager>().close("SuperKingRaceScene"); }
/// Hides the main screen for a fight. closeMainView(false) shows it again.
void SuperKingRaceController::closeMainView(bool hidden) {
  the<ViewManager>().close("pkListView");                      // the list of enemies, which belongs to the main screen
  if (hidden) the<ViewManager>().close("guide_force_active");  // the invitation to an event, which is shown again after the fight
  for (auto& [name, row] : the<ViewManager>().all())
    if (row->onMain) the<HudController>().hideMainUI(name, hidden);
}
void SuperKingRaceController::king_result(const s2c::king_result& m) {
  constexpr double timeForLastWords = 2;  // both fighters comment on the result
  the<ViewManager>().close("DeadView");   // the result comes instead
  ask(Ask::setAIState{AI_STATA_NONE});
  the<SceneController>().clearMove();
  if (auto* me = the<SceneController>().getMainPlayerSo()) me->doIdle();
  const bool hasSkippedFight = isjump;
  result = after(hasSkippedFight ? 0 : timeForLastWords, [this, m] { showResult(m); });
}
ArenaPrize SuperKingRaceController::getRankConfig() const {
  constexpr i64 onlyRow = 1;  // each challenge gives the same
  const auto prize = table<ArenaPrize>("ArenaChallegePrizeData").find(onlyRow);
  return prize ? *prize : ArenaPrize();
}
/// Takes the prize of the fight, and leaves its map. A fight in the supreme hall leads back there.
static void leaveFight(bool wasInSupremeHall) {
  send<c2s::take_challenge_prize>();
  const bool isStillThere = isArenaMap();  // false if the connection was lost: then the player is back at the hunt
  if (isStillThere) {
    if (wasInSupremeHall)
      send<c2s::enter_supreme_map>();
    else
      send<c2s::leave_map>();
  }
  the<SuperKingRaceController>().setTarget(0, "");  // forgets the opponent
}
void SuperKingRaceController::showResult(const s2c::king_result& m) {
  const bool won = m.result == RESULT_VICTOR;
  const bool revenge = m.battle_status == REVENGE;
  const bool supreme = m.battle_status == SUPREME;
  const auto lineOf = [](i64 fight) { return text("<font align='center'>战力：<font color='#ffaa00'>%s</font></font>", fight); };
  const auto own = the<SceneController>().getMainPlayerVo();
  Open::ArenaResult how{.won = won, .awards = getRankConfig().items(), .revenge = revenge};
  if (own) how.own = {own->getModelId(), own->getName(), lineOf(the<MainPlayData>().fight)};
  how.other = {targetLook, targetName, lineOf(m.target_combat)};
  if (won) how.awards.push_back({.item_type = WZJF_TYPE, .item_num = m.add_score});
  how.leaveMap = [supreme] { leaveFight(supreme); };
  how.goOn = [] { TransportUtil::go(SYS_CHALLENGE, CONTEST_PAGE); };
  how.promotion = [] {
    if (checkNeedShowJJAward()) the<ViewManager>().open("SuperKingRaceJJView");
    setMAXSore();  // notes the new score, if it is the player's highest
  };
  the<ViewManager>().open("SuperKingRaceSuc", nullptr, &how);
}
void SuperKingRaceController::jiesuanEnd(bool goesOn) {
  send<c2s::leave_map>();
  showIfConnectionHangs();
  if (goesOn && contest().getReleaseTiaoZhanTimes() > 0) TransportUtil::go(SYS_CHALLENGE, CONTEST_PAGE);
}

// ---- what the player has been shown ----

void SuperKingRaceController::showAwardView(i64 kind) {
  constexpr i64 ofSeason = 493, ofDay = 494;  // numbers of texts
  if (kind == seasonPrizes)
    open(Open::SuperKingRaceSJShow{"赛季奖励", lang(ofSeason), kind});
  else
    open(Open::SuperKingRaceSJShow{"每日奖励", lang(ofDay), kind});
}
/// Opens one of two warnings. isDropRank: the player has lost their place; otherwise, they have the full number of challenges.
void SuperKingRaceController::showDropRankTip(bool isViewOpen, bool isDropRank) {
  if (isDropRank)
    open(Open::SuperKingRaceFailTip{isViewOpen});
  else
    the<ViewManager>().open("SuperKingRaceFullTip");
}
void SuperKingRaceController::clearDropRank() {
  the<setController>().setSetValue(SET_TYPE_WZZB_DROP_RANK_SET, 0);
  updateWZZBDropTipQP();
}
i64 SuperKingRaceController::getMAXSore() { return the<setController>().getValueByKey(SET_TYPE_WZZB_MAX_SCORE); }
void SuperKingRaceController::setMAXSore() {
  if (const i64 score = contest().getMyScroe(); score > getMAXSore()) the<setController>().setSetValue(SET_TYPE_WZZB_MAX_SCORE, score);
}
/// In a new season, forgets which segments and lost places the player was shown.
void SuperKingRaceController::resetSet() {
  auto& settings = the<setController>();
  const i64 season = contest().getSJ();
  if (settings.getValueByKey(SET_TYPE_WZZB_SJ) == season) return;
  settings.setSetValue(SET_TYPE_WZZB_SJ, season);
  settings.setSetValue(SET_TYPE_WZZB_LEVEL_TIP, 0);
  settings.setSetValue(SET_TYPE_WZZB_DROP_RANK_SET, 0);
}
/// Whether the player has reached a segment that wasn't celebrated yet in this season.
bool SuperKingRaceController::checkNeedShowJJAward() {
  resetSet();  // in a new season, all segments are celebrated again
  const i64 segment = contest().getMyDWData().stage;
  const i64 lastCelebrated = the<setController>().getValueByKey(SET_TYPE_WZZB_LEVEL_TIP);
  return !contest().isgetDWAward(segment) && lastCelebrated < segment;
}
void SuperKingRaceController::setLastJJTipLevel() {
  the<setController>().setSetValue(SET_TYPE_WZZB_LEVEL_TIP, contest().getMyDWData().stage);
}

// ---- badges ----

bool SuperKingRaceController::canMatchFromHere() { return std::ranges::count(TIAOZHAN_MAP, the<MainPlayData>().mapId); }
bool SuperKingRaceController::canLeaveForMatch() { return !isActivityMap(the<MainPlayData>().mapId); }
bool SuperKingRaceController::getTZRed() const {
  if (!canLeaveForMatch()) return false;
  const i64 left = contest().getReleaseTiaoZhanTimes();
  const bool isFull = left == CAN_HAVE_TIMES_LIMIT;         // no further challenges would add up
  const bool remindsAfterLogin = isfirstEnter && left > 0;  // until the player opens the contest
  return isFull || remindsAfterLogin;
}
void SuperKingRaceController::onEntered(const Event::FirstEnterGameEnd&) { isfirstEnter = true; }
