/*
 * Presents the player's standing in the king contest and leads from there to matches, purchases,
 * rankings and prizes. Opening the page requests fresh data; events with new facts or lists then
 * redraw it, and a clock renews the countdowns and the match button each second. The controller
 * remembers which segment and rank were last shown, and a redraw compares them with the current
 * ones to decide on a celebration. Starting a match passes a chain of refusals before anything is
 * sent.
 */
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "core/ui/stars.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
using namespace SuperKingRaceConst;

/// The page of the king contest: the player's segment, the time until the season ends, and the way to a match.
class SuperKingRaceView : public BaseView {
  struct {
    W tzLab, hfLab, addBtn, tiaozhanBtn, btnRank, btnRecord, btnShop, btnRankAward, btnSeasonAward, btnDailyAward, btnSupreme;
    W dwtag, dwtagbg, upeffect, imgRank, imgScore, myScore, stars, scroePro, lab_endtime;
  } ui = bound();
  Timer clock = every(1, [this] { tick(); });
  // Kept apart from the clock: it fires once, to swap the old standing for the new one during a
  // celebration.
  Timer unveiling;

 public:
  SuperKingRaceView() {
    using Me = SuperKingRaceView;
    auto& contest = the<SuperKingRaceController>();
    contest.setFirstEnterFlag();
    send<c2s::query_arena_info>(i64(ARENA_MINE));
    contest.askForLists();
    listen<&Me::onFacts, &Me::onLists>();
    onClick<&Me::buy>(ui.addBtn);
    onClick<&Me::match>(ui.tiaozhanBtn);
    onClick<&Me::openView>(ui.btnRank, std::string_view("SuperKingRaceRank"));
    onClick<&Me::openView>(ui.btnRecord, std::string_view("SuperKingRaceRecord"));
    onClick<&Me::openView>(ui.btnRankAward, std::string_view("SuperKingRaceAward"));
    onClick<&Me::openShop>(ui.btnShop);
    onClick<&Me::showAwards>(ui.btnSeasonAward, seasonPrizes);
    onClick<&Me::showAwards>(ui.btnDailyAward, dailyPrizes);
    onClick<&Me::enterSupreme>(ui.btnSupreme);
  }
  void updateView() {
    constexpr bool isViewOpen = true, isDropRank = true;
    // The notice about a lost rank depends on a setting of the player, and is given when the page
    // is opened, not at each redraw.
    if (the<setController>().getValueByKey(SET_TYPE_WZZB_DROP_RANK_SET))
      the<SuperKingRaceController>().showDropRankTip(isViewOpen, isDropRank);
    the<HudController>().removeMainTipIcon(ChatViewTips::jinji);
    updateViewShow();
  }

 private:
  static KingContest mine() { return KingContest(myself()); }
  void onFacts(const Event::FactsChange&) { updateViewShow(); }
  void onLists(const Event::ArenaListsChange&) { updateViewShow(); }
  void updateViewShow() {
    const i64 left = mine().getReleaseTiaoZhanTimes();
    ui.tzLab->setText(text("%s/%s", left, CAN_HAVE_TIMES_LIMIT));
    setTextColor(ui.tzLab, left > 0);
    // With all challenges in hand, nothing recovers and nothing can be bought, so button and
    // countdown both disappear.
    ui.addBtn->setVisible(left < CAN_HAVE_TIMES_LIMIT);
    ui.hfLab->setVisible(left < CAN_HAVE_TIMES_LIMIT);
    updateMyScroe();
    // Either way is enough: the score in the contest or the level of the character.
    const bool mayEnterHall = mine().getMyScroe() >= ZZDT_SCROLE || the<MainPlayData>().metemLevel >= WZDT_OPEN_LEVEL;
    ui.btnSupreme->setVisible(mayEnterHall);
    constexpr i64 rankAwardBadge = 100274100;
    the<RedDotManager>().showRedDot(rankAwardBadge, ui.btnRankAward);
    // Brings the countdowns and the match button in line with the new facts at once, without
    // waiting for the clock.
    tick();
  }
  void tick() {
    const auto& info = mine().info();
    // Held at 0, because the time of recovery can pass before new facts arrive.
    ui.hfLab->setText(Time::getHMSByTime(std::max(0.0, double(info.next_recover_time) - myself().now())));
    updateLastTime();
    const bool settling = mine().isjinSai();
    ui.tiaozhanBtn->grey = settling;
    ui.tiaozhanBtn->setText(settling ? "结算中..." : "匹 配");
    const bool isFull = info.remain_challenge_times >= CAN_HAVE_TIMES_LIMIT;  // no further challenges would add up
    // The button flashes when waiting longer would waste recovering challenges, provided that no
    // settlement is running and the player is free to leave for a match.
    ui.tiaozhanBtn->flash(!settling && SuperKingRaceController::canLeaveForMatch() && isFull);
  }
  // Counts down to the settlement first and, once that is past, to the reset. Smaller units appear
  // as the end comes nearer: 2 days 5 hours show days and hours, 3 hours 5 minutes show hours and
  // minutes, and within the last hour 5 minutes 10 seconds show both. Hours and seconds of 0 are
  // left out.
  void updateLastTime() {
    const auto season = mine().getSJAndLastTimeStamp();
    const bool isUndecided = season.untilSettlement > 0;
    const auto left = Time::getDHMSByTime(isUndecided ? season.untilSettlement : season.left);
    std::string words = isUndecided ? "距离赛季结算" : "距离赛季重置";
    if (left.day > 0) words += text("%s天", left.day);
    if (left.hour > 0) words += text("%s小时", left.hour);
    const bool isLastDay = left.day == 0;
    const bool isLastHour = isLastDay && left.hour == 0;
    if (isLastDay) words += text("<font color='#ff0000'>%s分</font>", left.min);
    if (isLastHour && left.sec > 0) words += text("<font color='#ff0000'>%s秒</font>", i64(left.sec));
    ui.lab_endtime->setText(text("<font align='center'>%s</font>", words));
  }

  /// Shows segment and score, and celebrates it if the player has risen since the page last showed them.
  void updateMyScroe() {
    auto& contest = the<SuperKingRaceController>();
    const auto arena = mine();
    const i64 score = arena.getMyScroe();
    const i64 rank = contest.getMyRank();
    const auto segment = arena.getMyDWData();
    // Must be read before the end of this method, where the remembered segment is overwritten.
    const auto lastShown = contest.getOldDWData();
    showWay(ui.btnShop, RY_SHOP_JUMP_ID);
    const bool isKing = rank > 0;
    // Becoming a king counts as a rise even if the segment is the same. A move from one rank to
    // another among the kings isn't celebrated.
    const bool isNewKing = isKing && !contest.getOldRank();
    const bool hasRisen = segment.stage > lastShown.stage || isNewKing;
    // A rise within one big stage, say from one stage to the next, changes the standing but
    // doesn't drop a new medal into place.
    const bool hasNewMedal = segment.big_stage > lastShown.big_stage || isNewKing;

    ui.imgScore->setVisible(isKing);
    ui.myScore->setVisible(!isKing);
    ui.myScore->setText(text("%s/%s", score, segment.next_score));
    showMedals(segment, rank);
    if (hasNewMedal) dropIntoPlace(ui.dwtag, ui.dwtagbg);
    if (!hasRisen) {
      showStanding(ui.imgRank, arena, segment, isKing);
    } else {
      // Draws the old standing first and the new one 0.4 seconds later, so that the change can be
      // seen. The later call asks mine() again instead of holding on to a local of this method.
      showStanding(ui.imgRank, arena, lastShown);
      unveiling = after(0.4, [this, segment, isKing] { showStanding(ui.imgRank, mine(), segment, isKing); });
      addEffect(ui.upeffect, 79464, {.x = -70, .y = -10, .once = true});
    }
    showSegmentStars(ui.stars, segment);
    // A segment without stars has star 0, and there is then no star to light up.
    const bool hasNewStar = segment.level > lastShown.level && segment.star;
    if (hasNewStar) ui.stars->child(text("xin%s", segment.star)).effect(starBurst);
    // The bar covers just the current segment: from a pre_score of 100 to a next_score of 150, its
    // full length is 50.
    ui.scroePro->setProgress(segment.progress(score), double(segment.next_score - segment.pre_score));
    // Comes last, after the comparisons. Redraws are frequent, and without this step each of them
    // would celebrate the same rise again.
    contest.setOldRank();
    contest.setOldDWData();
  }
  void showMedals(const Segment& segment, i64 rank) {
    const bool isKing = rank > 0;
    constexpr i64 supreme = 6;  // in the names of pictures, kings stand above the five big stages
    const i64 big = isKing ? supreme : segment.big();
    // The file name joins the big stage and the place in it. A king of rank 2 gets smalldw62, and
    // place 2 in big stage 3 gets smalldw32.
    showPicture(ui.imgScore, text("ui/jpg/wzzb/st_wzzb_smalldw%s%s.png", big, isKing ? rank : segment.place()), text("第%s名", rank));
    showPicture(ui.dwtag, text("ui/jpg/wzzb/st_wzzb_dwtag%s.png", big), isKing ? "至尊" : nth(DUANWEI_CONF, big));
  }

  void match() {
    auto& tips = the<TipController>();
    // The checks run from the contest's own rules to the place and then to the escort. The page is
    // closed after the last of them, so a refused player still has it open.
    if (const Can can = mine().canMatch(); !can) return refuse(can);
    if (!SuperKingRaceController::canMatchFromHere()) return offerTown();
    if (ask(Ask::isCarrigingCar{})) return tips.showTip("押镖中不可挑战");
    getWindow().close();
    sendToArena<c2s::arena_match>(AtHome, ANY_OPPONENT);
    closeOnArrival();  // closes the windows behind this one
  }
  /// Offers a hunter to go to the town, where matches are made. The page stays open on the way.
  void offerTown() {
    auto& tips = the<TipController>();
    tips.showTip(std::string(TIAOZHAN_MAP_TIP));
    // The hint above is given in any case, but the offer to travel is left out if the player can't
    // leave or is escorting a cart.
    if (!SuperKingRaceController::canLeaveForMatch() || ask(Ask::isCarrigingCar{})) return;
    tips.showConfirm(
        this, {.text = "在城里才能匹配，是否前往龙渊城？", .onFirst = [] { TransportUtil::goToPlace(TOWN); }, .firstText = "前  往"});
  }
  void buy() {
    // A full store of challenges is refused first, with its own words, before asking whether one
    // more can be bought.
    if (mine().room() <= 0) return refuse("次数已满，无需购买");
    if (const Can can = mine().canBuy(1); !can) return refuse(can);
    openAs("SuperKingRaceBuyView", Open::ArenaBuy{"王者争霸"});
  }
  void openView(std::string_view view) { the<ViewManager>().open(view); }
  void openShop() { TransportUtil::jump(RY_SHOP_JUMP_ID); }
  void showAwards(i64 kind) { the<SuperKingRaceController>().showAwardView(kind); }
  // Makes no check of its own: its button is visible only if updateViewShow() found the score or
  // the level high enough.
  void enterSupreme() {
    send<c2s::enter_supreme_map>();
    closeOnArrival();
  }
};
const View<SuperKingRaceView> page;
}  // namespace
