#include "qngame/contests/Arena/WZZFController.h"

#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "core/web/serverlist.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/SceneController.h"

using namespace WZZFConst;
static const Controller<WZZFController> controller{230};

WZZFController::WZZFController() {
  using Me = WZZFController;
  receive<&Me::arena_rank_info, &Me::arena_challenge_record, &Me::arena_result, &Me::wzzf_match_succ>();
  on<Event::ModuleInfoChange, MODULE_TYPE_ARENA, &Me::onArena>();
  listen<&Me::onDay, &Me::onEntered>();
  redDots<&Me::check_wzzf_tz, &Me::checkDayRed, &Me::checkWzzzRed, &Me::checkDWRed>(this);
}
void WZZFController::reset() {
  userInfoReset();
  ownSegment = {};
  isneedShowJJ = isback = false;
  result.stop();
}
void WZZFController::userInfoReset() {
  ownRank = {};
  clearRankData();
  rank_size = 0;
  fights.clear();
}
/// Requests again what the open pages show.
void WZZFController::updateOpenPages() {
  const auto isOpen = [](std::string_view page) { return the<ViewManager>().isOpened(page); };
  if (isOpen("WZZFView") || isOpen("WZZFTzKing")) askForPage(pageOfLeaders);
  if (isOpen("WZZFRecordView")) send<c2s::query_arena_challenge_info>();
}
void WZZFController::onDay(const Event::IsOtherDayChange&) {
  clearRankData();  // yesterday's list is out of date
  updateOpenPages();
}
Written WZZFController::getStageServerName(i64 serverid, const Written& name) { return text("s%s.", serverIndex(serverid)) + name.raw(); }
void WZZFController::closeWZZFView() { the<ViewManager>().close("kuaFuJJBaseView"); }

/// The player may have reached a new big stage while the connection was lost. onArena() notes that it is still to be celebrated; see() then
/// marks it as known.
void WZZFController::onEntered(const Event::EnterGameEnd&) {
  onArena();
  ownSegment.see();
}
/// Notes that the player has risen to a new big stage, so that it is celebrated after the fight.
void WZZFController::onArena() {
  if (!the<GameData>().isInScene) return;  // during the login, the score may come last: the player would seem to rise from nothing
  const auto now = arena().getMyDWData();
  if (ownSegment.old && now.big_stage > ownSegment.old->big_stage) isneedShowJJ = true;
  ownSegment.update(now);
}

void WZZFController::askForPage(i64 page) {
  if (awaited.insert(std::max<i64>(1, page)).second) send<c2s::query_arena_rank_info>(page);
}
void WZZFController::arena_rank_info(const s2c::arena_rank_info& m) {
  ownRank.update(m.user_order);
  for (size_t i = 0; i < m.ranks.size(); ++i) {
    ranked[m.ranks[i]] = {m.ranks[i], valueAt(m.sids, i), valueAt(m.scores, i), valueAt(m.looks, i), valueAt(m.names, i)};
    awaited.erase(pageOf(m.ranks[i]));
  }
  if (m.ranks.empty()) awaited.clear();  // nobody has such a rank yet: the page can be requested again later
  rank_size = m.rank_size;
  dispatch(Event::ArenaListsChange{});
}
void WZZFController::arena_challenge_record(const s2c::arena_challenge_record& m) {
  fights.clear();
  for (size_t i = 0; i < m.results.size(); ++i)
    fights.push_back({.result = m.results[i],
                      .userScore = valueAt(m.self_scores, i),
                      .targetScore = valueAt(m.target_scores, i),
                      .time = valueAt(m.times, i),
                      .targetName = valueAt(m.names, i),
                      .look = valueAt(m.target_looks, i),
                      .scoreChange = valueAt(m.change_scores, i)});
  std::ranges::stable_sort(fights, std::greater(), &Fight::time);
  dispatch(Event::ArenaListsChange{});
}

void WZZFController::wzzf_match_succ(const s2c::wzzf_match_succ& m) {
  const auto contest = arena();
  Open::ArenaMatch match;
  if (const auto me = the<SceneController>().getMainPlayerVo()) {
    const auto name = getStageServerName(the<MainPlayData>().server_id, me->getName());
    const auto rate = winRate(contest[ARENA_WINS], contest[ARENA_MATCHES]);
    match.own = withMedal({me->getModelId(), name, text("胜率：%s", rate)}, contest, contest.getMyScroe());
  }
  // the message holds both in one number
  const i64 opponentsWins = m.win_rate / 1000;
  const i64 opponentsFights = m.win_rate % 1000;
  const auto name = getStageServerName(m.sid, m.name);
  const auto rate = winRate(opponentsWins, opponentsFights);
  match.other = withMedal({m.look, name, text("<font align=right>胜率：%s</font>", rate)}, contest, m.score);
  the<ViewManager>().open("WZZFPPView", nullptr, &match);
}
void WZZFController::arena_result(const s2c::arena_result& m) {
  constexpr double timeForLastWords = 2;  // both fighters comment on the result
  the<ViewManager>().close("DeadView");   // the result comes instead
  const bool isSkipped = std::exchange(isback, false);
  result = after(isSkipped ? 0 : timeForLastWords, [this, m] { showResult(m); });
}
void WZZFController::showResult(const s2c::arena_result& m) {
  const auto own = the<SceneController>().getMainPlayerVo();
  Open::ArenaResult how{.won = m.result == RESULT_VICTOR, .awards = arena().getVsAwardData(m.result, m.add_score)};
  if (own) how.own = {own->getModelId(), own->getName()};
  how.other = {m.target_look, m.target_name};
  how.leaveMap = [] {
    if (isWZZFMap()) send<c2s::leave_map>();  // otherwise the connection was lost, and the player is back at the hunt
  };
  how.goOn = [] { TransportUtil::go(SYS_WZZF, 0); };
  how.promotion = [] {
    auto& me = the<WZZFController>();
    if (me.checkNeedShowJJ()) the<ViewManager>().open("WZZFJJView");
    me.setNeedShowJJFlag();  // notes that this has been celebrated
  };
  the<ViewManager>().open("WZZFSucView", nullptr, &how);
}

bool WZZFController::check_wzzf_tz() const { return arena().canMatch() && ask(Ask::getActIsOpen{WZZF_ACTIVITY}); }
