#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"

namespace {
/// The prizes for reaching each segment for the first time: a card for each, below a bar with the big stages and the player's score. In the
/// king contest a big stage has several prizes, across servers one.
class ArenaAwards : public BaseView {
  struct Tab {
    W self, score, tag, name, select;
  };
  struct Card {
    W imgdw, iconShow, labscore, rankDes, getBtn, wdc, haveGet;
    AwardList awards;
  };
  struct {
    RowList<Tab, i64> tabs;
    RowList<Card, const SegmentPrize*> cards;
    PageDots dots;
    W scorePro, scoreText, lastBtn, nextBtn;
  } ui = bound();
  const std::unique_ptr<Arena> arena;
  const bool isOnOwnServer;
  const std::vector<SegmentPrize> all = arena->segmentPrizes();
  static constexpr i64 places = 5;  // how many big stages the bar shows
  Found<SegmentPrize> shown{};      // the prize whose card is in sight
  i64 firstTab = 1;                 // the first big stage that the bar shows

 public:
  explicit ArenaAwards(bool across) : arena(arenaOf(myself(), across)), isOnOwnServer(!across) {
    using Me = ArenaAwards;
    listen<&Me::onFacts>();
    ui.dots.open = "wzzb_dian_s.png";
    ui.dots.other = "wzzb_dian_n.png";
    ui.tabs.onDraw([this](Tab& tab, i64 bigStage) { draw(tab, bigStage); });
    ui.tabs.onClick([this](i64 bigStage) { choose(ofBigStage(bigStage)); });
    ui.cards.onDraw([this](Card& card, const SegmentPrize* prize) { draw(card, *prize); });
  }
  void updateView() {
    choose(all);
    // Across servers there are six big stages, of which the bar shows five: 1 to 5, or 2 to 6 if the prize is in the upper half.
    const bool isInUpperHalf = shown->big_stage > 3;
    if (!isOnOwnServer && isInUpperHalf) firstTab = 2;
    showBar();
  }

 private:
  bool isReady(const SegmentPrize& prize) const { return arena->checkCanGet(prize.stage); }
  void onFacts(const Event::FactsChange&) {
    ui.cards.redraw();
    showBar();
    markArrows();
  }
  std::span<const SegmentPrize> ofBigStage(i64 bigStage) const {
    const auto same = std::ranges::equal_range(all, bigStage, {}, &SegmentPrize::big_stage);
    return {same.begin(), same.end()};
  }
  /// Shows the card of the first prize among these that can be taken, or else that of the very first. The cards of its big stage lie beside
  /// it; across servers, those of all big stages.
  void choose(std::span<const SegmentPrize> among) {
    const auto ready = std::ranges::find_if(among, [this](auto& prize) { return isReady(prize); });
    const SegmentPrize* const wanted = ready == among.end() ? &nth(among, 1) : &*ready;
    std::vector<const SegmentPrize*> cards;
    for (auto& prize : isOnOwnServer ? ofBigStage(wanted->big_stage) : all) cards.push_back(&prize);
    ui.cards.show(std::move(cards));
    ui.cards->showPage(i64(ui.cards.indexOf(wanted)));
    bindPageButtons(ui.cards, ui.lastBtn, ui.nextBtn, AtEnds::Hide, [this](i64 page, i64 pages) {
      shown = nth(ui.cards.data(), page);
      ui.dots.show(page, pages);
      showBar();
      markArrows();
    });
  }
  void take(W button, const SegmentPrize& prize) {
    const Claim claim = arena->segmentPrize(prize.stage);
    if (claim == Claim::Ready) {
      sendToArena<c2s::take_arena_stage_prize>(isOnOwnServer ? AtHome : Across, prize.stage);
      return restUntilAnswer({button});
    }
    the<TipController>().showTip(claim == Claim::Taken ? "已领取" : "未达成");
  }

  /// Shows the bar with the big stages.
  void showBar() {
    firstTab = within(firstTab, shown->big_stage - places + 1, shown->big_stage);  // moves the bar only if it doesn't show that stage
    List tabs;
    for (i64 i = 0; i < places; ++i) tabs.push_back(firstTab + i);
    ui.tabs.show(std::move(tabs));
    const i64 score = isOnOwnServer ? SuperKingRaceController::getMAXSore() : arena->getMyScroe();
    ui.scorePro->setProgress(filledBy(score), 1000);
    ui.scoreText->setText(text("%s积分：%s", isOnOwnServer ? "最高" : "当前", score));
  }
  void draw(Tab& tab, i64 bigStage) {
    const auto own = ofBigStage(bigStage);
    tab.score->setText(text("<font align='center'>%s+</font>", nth(own, 1).req_score));
    showPicture(tab.tag, text("ui/jpg/wzzb/st_wzzb_dwtag%s.png", bigStage), nameOf(bigStage));
    tab.name->setPictureName(isOnOwnServer ? "" : largePicture(bigStage));
    tab.select->setVisible(bigStage == shown->big_stage);
    tab.self->redDot = std::ranges::any_of(own, [this](auto& prize) { return isReady(prize); });
  }
  std::string_view nameOf(i64 bigStage) const {
    return isOnOwnServer ? nth(SuperKingRaceConst::DUANWEI_CONF, bigStage) : nth(WZZFConst::DUANWEI_CONF, bigStage);
  }
  /// The large picture of a big stage, which only the arena across servers shows.
  static std::string largePicture(i64 bigStage) {
    constexpr i64 ofKings = 6, topStagesPicture = 7;  // the picture 6 is for the kings of the player's own server
    return text("ui/jpg/wzzb/st_wzzb_dw%s.png", bigStage == ofKings ? topStagesPicture : bigStage);
  }
  void draw(Card& card, const SegmentPrize& prize) {
    const auto segment = arena->getDuanWeiData(prize.req_score);
    const auto name = nameOf(prize.big_stage);
    showPicture(card.imgdw, isOnOwnServer ? arena->picture(segment) : largePicture(prize.big_stage), name);
    card.iconShow->setPictureName(text("ui/jpg/wzzb/st_wzzb_dwtag%s.png", prize.big_stage));
    card.labscore->setText(isOnOwnServer ? text("(%s+)", prize.req_score) : "");
    const std::string segmentNumber = isOnOwnServer ? changeNumShow(segment.place()) : "";
    card.rankDes->setText(text("奖励：<font color='#a08f7f'>首次达到%s%s段位可领取</font>", name, segmentNumber));
    card.awards.show(awardsOf(prize.prizes));
    const Claim claim = arena->segmentPrize(prize.stage);
    card.getBtn->setVisible(claim == Claim::Ready);
    card.getBtn->flash(claim == Claim::Ready);
    card.getBtn->clicked = [this, btn = card.getBtn, &prize] { take(btn, prize); };
    card.wdc->setVisible(claim == Claim::Locked);
    card.haveGet->setVisible(claim == Claim::Taken);
  }
  /// Puts a badge on an arrow if a prize behind it can be taken.
  void markArrows() {
    const std::span cards = ui.cards.data();
    const size_t page = ui.cards.indexOf(&*shown);
    const auto isAnyReady = [this](auto prizes) { return std::ranges::any_of(prizes, [this](auto* prize) { return isReady(*prize); }); };
    ui.lastBtn->redDot = isAnyReady(cards.first(page));
    ui.nextBtn->redDot = isAnyReady(cards.subspan(page + 1));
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
    const i64 scoreOfReached = reached ? nth(ofBigStage(reached), 1).req_score : 0;
    const i64 scoreOfNext = reached < all.back().big_stage ? nth(ofBigStage(reached + 1), 1).req_score : all.back().req_score;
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
