/*
 * Presents the outcome of an arena fight and then leads on to what comes next; a second window
 * presents a new segment and its prize. ArenaResult copies what it is opened with, since the
 * callbacks in it run only in onClose(). Until then, a button or onStepAside() can exchange goOn
 * for another way. ArenaPromotion reads its facts from the arena itself, and may request the prize
 * when its button is pressed or it steps aside. Each window exists under two names, one for each
 * arena, with a common layout.
 */
#include "core/ui/sample.h"
#include "core/ui/stars.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/AI/AllMapHunter.h"

namespace {
/// Shows the result of a fight in an arena. When this window closes, the player leaves the map. Then the arena's window opens, except in
/// two cases: players who want to grow stronger see the ways to do so, and those who don't answer are brought back to their hunt.
class ArenaResult : public BaseView {
  struct Head {
    W self, icon, tag, name, line;
  };
  struct {
    W BG, lab_title, lab_fc, btnSure, fbtns, btn1, btn2, awardBG, img_vic, img_def;
    Head head1, head2;
    AwardList awardlist;
  } ui = bound();
  Open::ArenaResult result;

 public:
  ArenaResult() {
    onClick<&ArenaResult::close>(ui.btnSure);
    onClick<&ArenaResult::close>(ui.btn2);
    onClick<&ArenaResult::showWaysToGrow>(ui.btn1);
  }
  void updateView(const Open::ArenaResult& how) {
    result = how;
    root().setIntParam("glory", how.won);  // rays of light behind the window
    ui.lab_title->setText(how.won ? "<font color=#f0cf7e>挑战成功</font>" : "<font color=#9a8d74>挑战失败</font>");
    ui.lab_title->lettering = text("ui/jpg/commonBG/st_common_%s.png", how.won ? "suc_title" : "fail_text_3");
    ui.BG->setPictureName(text("ui/jpg/commonBG/st_common_%s.png", how.won ? "suc" : "fail"));
    ui.lab_fc->setVisible(!how.won);
    ui.btnSure->setVisible(how.won);
    ui.fbtns->setVisible(!how.won);
    // A revenge shows no awards: a picture for victory or defeat appears instead, and the buttons
    // speak of leaving, not of taking.
    ui.awardBG->setVisible(!how.revenge);
    ui.img_vic->setVisible(how.revenge && how.won);
    ui.img_def->setVisible(how.revenge && !how.won);
    for (W button : {ui.btnSure, ui.btn2}) button->setText(how.revenge ? "离 开" : "领 取");
    show(ui.head1, how.own, how.won);
    show(ui.head2, how.other, !how.won);
    ui.awardlist.show(awardsOf(result.awards));
    root().scale = 0.1f;
    root().runAction(Action::scaleTo(0.2, 1));
  }
  // Replaces only goOn, so leaveMap still runs before the return to the hunt.
  void onStepAside() override { result.goOn = returnToHunt; }
  void onClose() override {
    // The order matters: the player leaves the map first, then goes on, and the promotion comes
    // last. Each callback is emptied before it is called, so it can't run twice even if onClose()
    // is entered again. Those not set are skipped.
    for (auto* next : {&result.leaveMap, &result.goOn, &result.promotion}) {
      const auto call = std::exchange(*next, {});
      if (call) call();
    }
  }

 private:
  static void show(Head& head, const Fighter& fighter, bool won) {
    head.self->setVisible(fighter.look);
    head.icon->setPictureName(getRoleIconPath(fighter.look));
    head.tag->setPictureName(won ? "wzzb_sheng.png" : "wzzb_bai.png");
    head.tag->setText(won ? "胜" : "败");
    head.name->setText(fighter.name);
    head.line->setText(fighter.line);
  }
  void showWaysToGrow() {
    result.goOn = [] { TransportUtil::go(SYS_DAILY, 3); };  // in place of the arena's window
    close();
  }
};
// Must stand before the views built from it, as such objects are initialized from top to bottom
// within a file.
const ViewRow resultRow{.layout = "ArenaResult", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal, .stays = resultStays, .sound = 1};
// Takes the row by value, so the shared one stays without a name and can serve several views.
ViewRow named(std::string_view name, ViewRow row) {
  row.name = name;
  return row;
}
const View<ArenaResult> home{named("SuperKingRaceSuc", resultRow)}, across{named("WZZFSucView", resultRow)};
const Open::ArenaResult shown{
    .own = {11, "云天", "战力：128600"}, .other = {21, "寒霜法影", "战力：130000"}, .awards = {{.item_type = 1, .item_num = 300}}};
const SampleBase sample{"SuperKingRaceSuc", &shown}, sampleAcross{"WZZFSucView", &shown};

/// Celebrates a segment that the player has just reached.
class ArenaPromotion : public BaseView {
  struct {
    W dwtag, dwtagbg, imgRank, imgScore, myScore, stars, scroePro, lab_endtime, btnSure, awardTitle;
    AwardList awardlist;
  } ui = bound();
  const std::unique_ptr<Arena> arena;
  const bool isOnOwnServer;

 public:
  explicit ArenaPromotion(bool across) : arena(arenaOf(myself(), across)), isOnOwnServer(!across) {
    onClick<&ArenaPromotion::take>(ui.btnSure);
  }
  void updateView() {
    constexpr i64 pictureOfKings = 6;
    const i64 score = arena->getMyScroe();
    const i64 rank = isOnOwnServer ? the<SuperKingRaceController>().getMyRank() : 0;  // only the arena of the player's own server has kings
    const auto segment = arena->getDuanWeiData(score);
    const bool isKing = rank > 0;
    showStanding(ui.imgRank, *arena, segment, isKing);
    // This picture is set for rank 0 as well, but then hidden below.
    showPicture(ui.imgScore, text("ui/jpg/wzzb/st_wzzb_smalldw6%s.png", rank), text("第%s名", rank));
    showPicture(ui.dwtag, text("ui/jpg/wzzb/st_wzzb_dwtag%s.png", isKing ? pictureOfKings : segment.big()), "晋  级");
    ui.imgScore->setVisible(isKing);
    ui.myScore->setVisible(!isKing);
    // In the top big stage across servers, the bar is full and the plain score replaces the
    // fraction.
    if (!isOnOwnServer && segment.big_stage == WZZFConst::topStage) {
      ui.myScore->setText(std::to_string(score));
      ui.scroePro->setProgress(100, 100);
    } else {
      // The text counts from 0, but the bar's length is that of this segment alone: with a score
      // of 250 in a segment from 200 to 300, the text is 250/300 and the full bar stands for 100.
      ui.myScore->setText(text("%s/%s", score, segment.next_score));
      ui.scroePro->setProgress(segment.progress(score), double(segment.next_score - segment.pre_score));
    }
    ui.stars->setVisible(isOnOwnServer);
    showSegmentStars(ui.stars, segment);
    // first() requires that the widget has at least segment.star children.
    for (auto& star : std::span(ui.stars->children).first(size_t(segment.star))) star->effect(starBurst);
    ui.lab_endtime->setText(isOnOwnServer ? "" : "<font align=center>每周日晚10点赛季结算</font>");
    // An empty prize, as across servers, also hides the title.
    auto prize = isOnOwnServer ? prizeOf(segment.stage) : std::vector<Item>();
    ui.awardTitle->setVisible(!prize.empty());
    ui.awardlist.show(std::move(prize));
    if (isOnOwnServer) the<SuperKingRaceController>().setLastJJTipLevel();  // celebrates each segment only once
    dropIntoPlace(ui.dwtag, ui.dwtagbg);
  }
  void onStepAside() override { take(); }

 private:
  // Gives an empty list if no prize belongs to exactly this stage.
  std::vector<Item> prizeOf(i64 stage) const {
    const auto all = arena->segmentPrizes();
    const auto prize = std::ranges::find(all, stage, &SegmentPrize::stage);
    return prize == all.end() ? std::vector<Item>() : awardsOf(prize->prizes);
  }
  void take() {
    // Asks for the stage anew, so it is the one at the time of taking, not necessarily the one
    // drawn.
    const i64 stage = arena->getMyDWData().stage;
    if (isOnOwnServer && !arena->isgetDWAward(stage)) {  // across servers, the prizes are taken in another window
      sendToArena<c2s::take_arena_stage_prize>(AtHome, stage);
    }
    // Closes without waiting for the server's answer.
    close();
  }
};
const ViewRow promotion{.layout = "ArenaPromotion", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal, .stays = resultStays};
const View<ArenaPromotion, AtHome> risen{named("SuperKingRaceJJView", promotion)};
const View<ArenaPromotion, Across> risenAcross{named("WZZFJJView", promotion)};
}  // namespace
