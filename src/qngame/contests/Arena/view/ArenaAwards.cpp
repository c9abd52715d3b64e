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
  const bool isHome;
  const std::vector<FirstPrize> all = arena->firstPrizes();
  static constexpr i64 places = 5;  // how many big stages the bar shows
  size_t shown = 0;                 // the prize whose card is shown
  i64 firstTab = 1;                 // the first big stage that the bar shows

 public:
  explicit ArenaAwards(bool across) : arena(arenaOf(myself(), across)), isHome(!across) {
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
    // across servers, one of the six big stages doesn't fit: the last one, or the first if the prize is in the upper half
    const bool isInUpperHalf = all[shown].big_stage > 3;
    if (!isHome && isInUpperHalf) firstTab = 2;
    show();
  }

 private:
  bool isReady(const FirstPrize& prize) const { return arena->checkCanGet(prize.stage); }
  void onFacts(const Event::FactsChange&) { show(); }
  std::span<const FirstPrize> ofBigStage(i64 bigStage) const {
    const auto same = std::ranges::equal_range(all, bigStage, {}, &FirstPrize::big_stage);
    return {same.begin(), same.end()};
  }
  std::span<const FirstPrize> pages() const { return isHome ? ofBigStage(all[shown].big_stage) : all; }

  void choose(i64 bigStage) {
    const auto own = ofBigStage(bigStage);
    const auto ready = std::ranges::find_if(own, [this](auto& prize) { return isReady(prize); });
    const FirstPrize& prize = ready == own.end() ? own.front() : *ready;
    shown = size_t(&prize - all.data());
    show();
  }
  void turn(int by) {
    shown += size_t(by);
    show();
  }
  void take() {
    const auto& prize = all[shown];
    const Claim claim = arena->firstPrize(prize.stage);
    if (claim == Claim::Ready) {
      turnToArena(!isHome);
      return request<c2s::take_arena_stage_prize>(ui.getBtn, prize.stage);
    }
    the<TipController>().showTip(claim == Claim::Taken ? "已领取" : "未达成");
  }

  void show() {
    const i64 last = all.back().big_stage, bigStage = all[shown].big_stage;
    // across servers, one of the six big stages has no room among the tabs: the first or the last one, whichever isn't shown
    if (bigStage == 1) firstTab = 1;
    if (bigStage == last) firstTab = last - places + 1;
    List tabs;
    for (i64 i = 0; i < places; ++i) tabs.push_back(firstTab + i);
    ui.tabs.show(std::move(tabs));
    const i64 score = isHome ? SuperKingRaceController::getMAXSore() : arena->getMyScroe();
    ui.scorePro->setProgress(filledBy(score), 1000);
    ui.scoreText->setText(text("%s积分：%s", isHome ? "最高" : "当前", score));
    showCard();
  }
  void draw(Tab& tab, i64 bigStage) {
    const auto own = ofBigStage(bigStage);
    tab.score->setText(text("<font align='center'>%s+</font>", own.front().req_score));
    showBadge(tab.tag, text("ui/jpg/wzzb/st_wzzb_dwtag%s.png", bigStage), nameOf(bigStage));
    tab.select->setVisible(bigStage == all[shown].big_stage);
    tab.self->redDot = std::ranges::any_of(own, [this](auto& prize) { return isReady(prize); });
  }
  std::string_view nameOf(i64 bigStage) const {
    return isHome ? nth(SuperKingRaceConst::DUANWEI_CONF, bigStage) : nth(WZZFConst::DUANWEI_CONF, bigStage);
  }
  void showCard() {
    const auto& prize = all[shown];
    const auto segment = arena->getDuanWeiData(prize.req_score);
    const auto cards = pages();
    const size_t page = size_t(&prize - cards.data());
    showBadge(ui.imgdw, arena->picture(segment), nameOf(prize.big_stage));
    ui.labscore->setText(isHome ? text("(%s+)", prize.req_score) : "");
    ui.rankDes->setText(text("奖励：<font color='#a08f7f'>首次达到%s%s段位可领取</font>", nameOf(prize.big_stage),
                             isHome ? changeNumShow(i64(page) + 1) : ""));
    ui.awards.show(asGiven(prize.prizes));
    const Claim claim = arena->firstPrize(prize.stage);
    ui.getBtn->setVisible(claim == Claim::Ready);
    ui.getBtn->flash(claim == Claim::Ready);
    ui.wdc->setVisible(claim == Claim::Locked);
    ui.haveGet->setVisible(claim == Claim::Taken);

    const auto ready = [this](auto& other) { return isReady(other); };
    ui.lastBtn->setVisible(page > 0);
    ui.nextBtn->setVisible(page + 1 < cards.size());
    ui.lastBtn->redDot = std::ranges::any_of(cards.first(page), ready);
    ui.nextBtn->redDot = std::ranges::any_of(cards.subspan(page + 1), ready);
    ui.page->setText(text("%s/%s", page + 1, cards.size()));
  }

  /// How far a score fills the bar, in thousandths. The big stages stand at fixed places; between two of them the bar grows evenly.
  double filledBy(i64 score) const {
    // the bar's start, its five big stages, its end, and the end once more for a sixth stage that the bar doesn't show
    constexpr std::array<double, 8> anchors{0, 110, 306, 503, 698, 891, 1000, 1000};
    const i64 reached = arena->getDuanWeiData(score).big_stage;
    const i64 low = reached ? ofBigStage(reached).front().req_score : 0;
    const i64 high = reached < all.back().big_stage ? ofBigStage(reached + 1).front().req_score : all.back().req_score;
    if (low == high) return 1000;  // the last big stage has only one score, which is reached
    const size_t reachedOnBar = size_t(std::max<i64>(0, reached + 1 - firstTab));
    const double from = anchors[reachedOnBar], to = anchors[reachedOnBar + 1];
    return std::min(1000.0, from + double(score - low) * (to - from) / double(high - low));
  }
};
const View<ArenaAwards, AtHome> home{
    {.name = "SuperKingRaceAward", .layout = "ArenaAwards", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const View<ArenaAwards, Across> across{
    {.name = "WZZFDWAwardView", .layout = "ArenaAwards", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
