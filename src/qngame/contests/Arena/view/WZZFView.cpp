/*
 * Draws the arena page across servers and starts matches from it. The constructor asks the
 * controller for the leaders; from then on events redraw the page. Changed facts redraw all of it,
 * changed lists the leaders and the player's own lines, and a changed activity what tick draws.
 * The player's standing isn't kept here: matching, buying, challenging the kings and claiming a
 * prize each check it anew when pressed, whatever the buttons look like.
 */
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/tabs.h"
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/TransportUtil.h"

using namespace WZZFConst;

// A rank that isn't in the controller's list, also because the list hasn't come yet, is drawn as a
// vacant place. Both branches set all three widgets, since the same row is drawn again with each
// change.
void Leader::show(i64 rank) {
  const auto& all = the<WZZFController>().get_WZZF_rank_info();
  const auto found = all.find(rank);
  if (found == all.end()) {
    name->setText("虚位以待");
    rankName->setText("段位达到铂金I");
    icon->setPictureName("wzzb_jyHead.png");
    return;
  }
  const auto& player = found->second;
  name->setText(WZZFController::getStageServerName(player.sid, player.name));
  rankName->setText(std::string(CrossArena(myself()).getDuanWeiData(player.score).title()));
  // A look of 0 is unknown, so look 11 stands in for it.
  constexpr i64 usualLook = 11;
  icon->setPictureName(getRoleIconPath(player.look ? player.look : usualLook));
}

namespace {
/// The page of the arena across servers: the player's rank, the leaders, and the way to a match.
class WZZFView : public BaseView {
  struct {
    W tzLab, hfLab, addBtn, tiaozhanBtn, btnRecord, btnShop, btnSeasonAward, btnDailyAward, btnRankAward, kingBtn, dailyAward;
    W myRank, myScore, myDw, releaseTime;
    RowList<Leader, i64> leaders;
  } ui = bound();
  // Declared after ui, so that the timer is made once the widgets are bound and destroyed before
  // them.
  Timer clock = every(1, [this] { tick(); });
  double ready = 0;  // game time from which another match can be requested

 public:
  WZZFView() {
    using Me = WZZFView;
    // Each new page has to ask again, since onClose has the controller clear its rank data.
    the<WZZFController>().askForPage(WZZFController::pageOfLeaders);
    listen<&Me::onFacts, &Me::onLists, &Me::onActivity>();
    ui.leaders.onDraw([](Leader& row, i64 rank) { row.show(rank); });
    onClick<&Me::buy>(ui.addBtn);
    onClick<&Me::match>(ui.tiaozhanBtn);
    onClick<&Me::openView>(ui.btnRecord, std::string_view("WZZFRecordView"));
    onClick<&Me::openView>(ui.btnSeasonAward, std::string_view("WZZFProveView"));
    onClick<&Me::openView>(ui.btnDailyAward, std::string_view("WZZFRank"));
    onClick<&Me::openView>(ui.btnRankAward, std::string_view("WZZFDWAwardView"));
    onClick<&Me::openShop>(ui.btnShop);
    onClick<&Me::openKings>(ui.kingBtn);
    onClick<&Me::takeDayPrize>(ui.dailyAward);
  }
  void updateView() { updateViewShow(); }
  void onClose() override { the<WZZFController>().clearRankData(); }

 private:
  // Built afresh at each call, so that no handler goes by a standing from before the last change.
  static CrossArena mine() { return CrossArena(myself()); }
  void onFacts(const Event::FactsChange&) { updateViewShow(); }
  void onLists(const Event::ArenaListsChange&) {
    updateLeftRankList();
    updateMyScroe();
  }
  void onActivity(const Event::SYNC_ACTIVITY_STATUS& e) {
    // Of all that the page shows, only the match button depends on whether the activity is open,
    // and tick draws it.
    if (e.type == WZZF_ACTIVITY) tick();
  }
  void updateViewShow() {
    const auto now = mine();
    const i64 left = now.getReleaseTiaoZhanTimes();
    ui.tzLab->setText(text("%s/%s", left, now.getMaxTzCnt()));
    setTextColor(ui.tzLab, left > 0);
    ui.kingBtn->grey = now.getMyDWData().level < firstOfPlatinum;
    ui.hfLab->setText(WZZFController::winRate(now[ARENA_WINS], now[ARENA_MATCHES]));
    updateMyScroe();
    updateLeftRankList();
    updateDailyAward();
    the<RedDotManager>().showRedDot(100155200, ui.btnRankAward);
    the<RedDotManager>().showRedDot(100155300, ui.btnSeasonAward);
    tick();
  }
  // Rank 0 means unranked, and segment level 0 means no segment yet. The score turns green once it
  // reaches next_score: 1500/1500 is green, 1499/1500 red.
  void updateMyScroe() {
    auto& arena = the<WZZFController>();
    const i64 rank = arena.getMyRank();
    const i64 score = mine().getMyScroe();
    const auto segment = mine().getMyDWData();
    ui.myRank->setText(text("<font align=left>我的排名:<font color=#00ff00>%s</font></font>", rank ? std::to_string(rank) : "未上榜"));
    ui.myScore->setText(text("<font align=left>我的积分:<font color=%s>%s/%s</font></font>",
                             score >= segment.next_score ? "#00ff00" : "#ff0000", score, segment.next_score));
    ui.myDw->setText(text("<font align=left>我的段位:<font color=#00ff00>%s</font></font>", segment.level ? segment.desc : "无"));
    // notes what the player has seen: only a segment above this one is celebrated
    arena.setOldRank();
    arena.setOldDWData();
  }
  // Runs every second and after changes of the facts or the activity. Once the season's end has
  // passed, the time left stays at 0 and turns red instead of going negative.
  void tick() {
    const double left = std::max(0.0, mine().getSJJSStamp() - myself().now());
    const auto parts = Time::getDHMSByTime(left);
    ui.releaseTime->setText(text("<font align=left>赛季结算:<font color=%s>%s天%s时%s分</font></font>", left > 0 ? "#00ff00" : "#ff0000",
                                 parts.day, parts.hour, parts.min));
    const bool settling = mine().isSJJS();
    // Having no attempts left stops the flashing but doesn't grey the button; match then tells the
    // player why it refuses.
    ui.tiaozhanBtn->grey = settling || !isOpen();
    ui.tiaozhanBtn->setText(settling ? "结算中..." : "匹 配");
    ui.tiaozhanBtn->flash(mine().getReleaseTiaoZhanTimes() > 0 && !settling && isOpen());
  }
  static bool isOpen() { return ask(Ask::getActIsOpen{WZZF_ACTIVITY}); }
  static std::string whenOpen() {
    for (auto& event : getAllActivityShowData(Activity_Type_Limit))
      if (event->liveness_id == WZZF_ACTIVITY) return text("%s开放匹配", event->time_desc);
    return "匹配尚未开放";
  }
  void updateLeftRankList() { ui.leaders.show({1, 2, 3}); }
  // Day prizes are taken in order, so the next stage is the highest one taken plus 1, counted from
  // 1. With 2 of 5 taken, row 3 gives the matches needed; with 5 taken, the early return keeps nth
  // from reading past the last row. The red dot is set before that return, so that it is also
  // updated after the last prize.
  void updateDailyAward() {
    const auto now = mine();
    const auto rows = now.getDayAwardData();
    const i64 taken = now.getHasGetAwardMaxStage();
    const i64 done = now.getDayTzCnt();
    ui.dailyAward->redDot = now.dayPrize(taken + 1) == Claim::Ready;
    if (taken >= i64(rows.size())) return ui.dailyAward->setText("<font align=center>已完成</font>");
    const i64 need = nth(rows, taken + 1).req_times;
    ui.dailyAward->setText(
        text("<font align=center>第<font color=%s>%s/%s</font>场</font>", done >= need ? "#00ff00" : "#ff0000", done, need));
  }

  void match() {
    auto& tips = the<TipController>();
    if (!isOpen()) return tips.showTip(whenOpen());
    if (const Can can = mine().canMatch(); !can) return refuse(can);
    if (ask(Ask::isCarrigingCar{})) return tips.showTip("押镖状态无法匹配");
    // A match requested at 10.0 sets ready to 11.0, so a press at 10.4 does nothing and one at
    // 11.0 passes. Refused presses return earlier and don't start this wait.
    if (gameTime() < ready) return;  // this is the second of two quick presses
    ready = gameTime() + 1;
    WZZFController::closeWZZFView();
    sendToArena<c2s::arena_match>(Across, ANY_OPPONENT);
    closeOnArrival();  // closes the windows behind this one
  }
  void buy() {
    if (const Can can = mine().canBuy(1); !can) return refuse(can);
    // ArenaBuy names 王者争霸 by default, so this arena has to pass its own name.
    openAs("WZZFBuyView", Open::ArenaBuy{"王者争锋"});
  }
  void openKings() {
    if (const Can can = mine().mayChallengeKings(); !can) return refuse(can);
    the<ViewManager>().open("WZZFTzKing");
  }
  void takeDayPrize() {
    // This is the same stage that the red dot stands for. If it can't be claimed yet, or all are
    // taken, the press shows the prizes instead.
    const i64 next = mine().getHasGetAwardMaxStage() + 1;
    if (mine().dayPrize(next) == Claim::Ready) return request<c2s::take_arena_day_prize>(ui.dailyAward, next);
    the<ViewManager>().open("WZZFDailyAwardShowView");
  }
  void openView(std::string_view view) { the<ViewManager>().open(view); }
  void openShop() { TransportUtil::jump(ZG_SHOP_JUMP_ID); }
};
const View<WZZFView> page;
const TabWindow window{{.name = "kuaFuJJBaseView", .sys_id = {SYS_WZZF}, .red_dot = 100155000},
                       Frame::Window,
                       "跨服竞技",
                       {{"王者争锋", "WZZFView", 100155000}}};
}  // namespace
