#include "core/ui/format.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemCell.h"

namespace {
/// The prizes for reaching each segment for the first time: a card for each, below a bar with the big stages and the player's score. In the
/// king contest a big stage has several prizes, across servers one.
class ArenaAwards : public BaseView {
  struct Tab {
    W self, score, tag, select;
  };
  struct {
    RowList<Tab, i64> tabs;
    AwardList awards;
    W scorePro, scoreText, imgdw, labscore, rankDes, getBtn, wdc, haveGet, lastBtn, nextBtn, page;
  } ui = bound();
  const std::unique_ptr<Arena> arena;
  const bool isOnOwnServer;
  const std::vector<SegmentPrize> all = arena->segmentPrizes();
  static constexpr i64 places = 5;  // how many big stages the bar shows
  size_t shown = 0;                 // the prize whose card is shown
  i64 firstTab = 1;                 // the first big stage that the bar shows

 public:
  explicit ArenaAwards(bool across) : arena(arenaOf(myself(), across)), isOnOwnServer(!across) {
    using Me = ArenaAwards;
    listen<&Me::onFacts>();
    onClick<&Me::turn>(ui.lastBtn, -1);
    onClick<&Me::turn>(ui.nextBtn, 1);
    onClick<&Me::take>(ui.getBtn);
    ui.tabs.onDraw([this](Tab& tab, i64 bigStage) { draw(tab, bigStage); });
    ui.tabs.onClick([this](i64 bigStage) { choose(bigStage); });
  }
  void updateView() {
    const auto ready = std::ranges::find_if(all, [this](auto& prize) { return isReady(prize); });
    shown = ready == all.end() ? 0 : size_t(ready - all.begin());
    // Across servers there are six big stages, of which the bar shows five: 1 to 5, or 2 to 6 if the prize is in the upper half.
    const bool isInUpperHalf = all[shown].big_stage > 3;
    if (!isOnOwnServer && isInUpperHalf) firstTab = 2;
    show();
  }

 private:
  bool isReady(const SegmentPrize& prize) const { return arena->checkCanGet(prize.stage); }
  void onFacts(const Event::FactsChange&) { show(); }
  std::span<const SegmentPrize> ofBigStage(i64 bigStage) const {
    const auto same = std::ranges::equal_range(all, bigStage, {}, &SegmentPrize::big_stage);
    return {same.begin(), same.end()};
  }
  std::span<const SegmentPrize> pages() const { return isOnOwnServer ? ofBigStage(all[shown].big_stage) : all; }

  void choose(i64 bigStage) {
    const auto own = ofBigStage(bigStage);
    const auto ready = std::ranges::find_if(own, [this](auto& prize) { return isReady(prize); });
    const SegmentPrize& prize = ready == own.end() ? own.front() : *ready;
    shown = size_t(&prize - all.data());
    show();
  }
  void turn(int by) {
    shown += size_t(by);
    show();
  }
  void take() {
    const auto& prize = all[shown];
    const Claim claim = arena->segmentPrize(prize.stage);
    if (claim == Claim::Ready) {
      sendNextRequestsTo(isOnOwnServer ? AtHome : Across);
      return request<c2s::take_arena_stage_prize>(ui.getBtn, prize.stage);
    }
    the<TipController>().showTip(claim == Claim::Taken ? "已领取" : "未达成");
  }

  void show() {
    const i64 last = all.back().big_stage;
    const i64 bigStage = all[shown].big_stage;
    // the bar moves if it doesn't show the chosen big stage, which can only be the first or the last one
    if (bigStage == 1) firstTab = 1;
    if (bigStage == last) firstTab = last - places + 1;
    List tabs;
    for (i64 i = 0; i < places; ++i) tabs.push_back(firstTab + i);
    ui.tabs.show(std::move(tabs));
    const i64 score = isOnOwnServer ? SuperKingRaceController::getMAXSore() : arena->getMyScroe();
    ui.scorePro->setProgress(filledBy(score), 1000);
    ui.scoreText->setText(text("%s积分：%s", isOnOwnServer ? "最高" : "当前", score));
    showCard();
  }
  void draw(Tab& tab, i64 bigStage) {
    const auto own = ofBigStage(bigStage);
    tab.score->setText(text("<font align='center'>%s+</font>", own.front().req_score));
    showPicture(tab.tag, text("ui/jpg/wzzb/st_wzzb_dwtag%s.png", bigStage), nameOf(bigStage));
    tab.select->setVisible(bigStage == all[shown].big_stage);
    tab.self->redDot = std::ranges::any_of(own, [this](auto& prize) { return isReady(prize); });
  }
  std::string_view nameOf(i64 bigStage) const {
    return isOnOwnServer ? nth(SuperKingRaceConst::DUANWEI_CONF, bigStage) : nth(WZZFConst::DUANWEI_CONF, bigStage);
  }
  /// Shows the chosen prize, and the arrows that lead to the cards before and after it.
  void showCard() {
    const SegmentPrize& prize = all[shown];
    const auto cards = pages();
    const size_t page = size_t(&prize - cards.data());  // the cards are a part of `all`
    showPicture(ui.imgdw, arena->picture(arena->getDuanWeiData(prize.req_score)), nameOf(prize.big_stage));
    ui.labscore->setText(isOnOwnServer ? text("(%s+)", prize.req_score) : "");
    const std::string segmentNumber = isOnOwnServer ? changeNumShow(i64(page) + 1) : "";  // each segment of a big stage has a page
    ui.rankDes->setText(text("奖励：<font color='#a08f7f'>首次达到%s%s段位可领取</font>", nameOf(prize.big_stage), segmentNumber));
    ui.awards.show(asReceived(prize.prizes));
    showClaim(arena->segmentPrize(prize.stage));
    showArrows(cards, page);
  }
  void showClaim(Claim claim) {
    ui.getBtn->setVisible(claim == Claim::Ready);
    ui.getBtn->flash(claim == Claim::Ready);
    ui.wdc->setVisible(claim == Claim::Locked);
    ui.haveGet->setVisible(claim == Claim::Taken);
  }
  void showArrows(std::span<const SegmentPrize> cards, size_t page) {
    const auto isAnyReady = [this](std::span<const SegmentPrize> prizes) {
      return std::ranges::any_of(prizes, [this](auto& prize) { return isReady(prize); });
    };
    ui.lastBtn->setVisible(page > 0);
    ui.nextBtn->setVisible(page + 1 < cards.size());
    ui.lastBtn->redDot = isAnyReady(cards.first(page));
    ui.nextBtn->redDot = isAnyReady(cards.subspan(page + 1));
    ui.page->setText(text("%s/%s", page + 1, cards.size()));
  }

  /// Where a big stage stands on the bar, in thousandths. firstTab is the first one with a mark. The one before it stands at the bar's
  /// start, and all after the last mark at the bar's end.
  double placeOnBar(i64 bigStage) const {
    constexpr std::array<double, places + 1> marks{0, 110, 306, 503, 698, 891};
    const size_t mark = size_t(bigStage - firstTab + 1);
    return mark < marks.size() ? marks[mark] : 1000;
  }
  /// How far a score fills the bar, in thousandths. Between two big stages the bar grows evenly.
  double filledBy(i64 score) const {
    const i64 reached = arena->getDuanWeiData(score).big_stage;
    const i64 scoreOfReached = reached ? ofBigStage(reached).front().req_score : 0;
    const i64 scoreOfNext = reached < all.back().big_stage ? ofBigStage(reached + 1).front().req_score : all.back().req_score;
    if (scoreOfReached == scoreOfNext) return 1000;     // the last big stage has only one score, which is reached
    const i64 piece = std::max(reached, firstTab - 1);  // each big stage before the first mark fills the bar's first piece anew
    const double from = placeOnBar(piece);
    const double to = placeOnBar(piece + 1);
    return std::min(1000.0, from + double(score - scoreOfReached) * (to - from) / double(scoreOfNext - scoreOfReached));
  }
};
const View<ArenaAwards, AtHome> home{
    {.name = "SuperKingRaceAward", .layout = "ArenaAwards", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const View<ArenaAwards, Across> across{
    {.name = "WZZFDWAwardView", .layout = "ArenaAwards", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
