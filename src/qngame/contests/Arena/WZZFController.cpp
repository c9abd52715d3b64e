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
  segments = {};
  isneedShowJJ = isback = false;
  result.stop();
}
void WZZFController::userInfoReset() {
  ranks = {};
  clearRankData();
  rank_size = 0;
  fights.clear();
}
void WZZFController::reconnect() {
  if (the<ViewManager>().isOpened("WZZFView")) askForPage(1);
  if (the<ViewManager>().isOpened("WZZFRecordView")) send<c2s::query_arena_challenge_info>();
}
void WZZFController::onDay(const Event::IsOtherDayChange&) {
  clearRankData();  // yesterday's list is out of date
  reconnect();      // requests what an open page shows
}
Written WZZFController::getStageServerName(i64 serverid, const Written& name) { return text("s%s.", serverIndex(serverid)) + name.raw(); }
void WZZFController::closeWZZFView() { the<ViewManager>().close("kuaFuJJBaseView"); }

/// The player may have reached a new big stage while the connection was lost. onArena() notes that it is still to be celebrated; see() then
/// marks it as known.
void WZZFController::onEntered(const Event::EnterGameEnd&) {
  onArena();
  segments.see();
}
/// Ignores what comes before the player has entered the game: on a new day the fresh counts arrive before the score, and the player would
/// seem to rise from nothing.
void WZZFController::onArena() {
  if (!the<GameData>().isInScene) return;
  const auto now = arena().getMyDWData();
  if (segments.old && now.big_stage > segments.old->big_stage) isneedShowJJ = true;
  segments.take(now);
}

void WZZFController::askForPage(i64 page) {
  page = std::max<i64>(1, page);
  if (awaited.insert(page).second) send<c2s::query_arena_rank_info>(page);
}
void WZZFController::arena_rank_info(const s2c::arena_rank_info& m) {
  ranks.take(m.user_order);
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
    fights.push_back({m.results[i], valueAt(m.self_scores, i), valueAt(m.target_scores, i), valueAt(m.times, i), valueAt(m.names, i),
                      valueAt(m.target_looks, i), valueAt(m.change_scores, i)});
  std::ranges::stable_sort(fights, std::greater(), &Fight::time);
  dispatch(Event::ArenaListsChange{});
}

void WZZFController::wzzf_match_succ(const s2c::wzzf_match_succ& m) {
  const i64 wins = m.win_rate / 1000, fightsOfOther = m.win_rate % 1000;
  const auto now = arena();
  const auto own = the<SceneController>().getMainPlayerVo();
  Open::ArenaMatch match;
  if (own) {
    const auto rate = winRate(now[ARENA_WINS], now[ARENA_MATCHES]);
    const auto name = getStageServerName(the<MainPlayData>().server_id, own->getName());
    match.own = withBadge({own->getModelId(), name, text("胜率：%s", rate)}, now, now.getMyScroe());
  }
  const auto rate = winRate(wins, fightsOfOther);
  match.other = withBadge({m.look, getStageServerName(m.sid, m.name), text("<font align=right>胜率：%s</font>", rate)}, now, m.score);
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
  how.goOn = [] {
    constexpr std::string_view arenaPage = "@use,3,200,0";
    TransportUtil::split_event_by_str(arenaPage);
  };
  how.promotion = [] {
    auto& me = the<WZZFController>();
    if (me.checkNeedShowJJ()) the<ViewManager>().open("WZZFJJView");
    me.setNeedShowJJFlag();  // notes that this has been celebrated
  };
  the<ViewManager>().open("WZZFSucView", nullptr, &how);
}

bool WZZFController::check_wzzf_tz() const {
  return arena().getReleaseTiaoZhanTimes() > 0 && !arena().isSJJS() && ask(Ask::getActIsOpen{WZZF_ACTIVITY});
}
