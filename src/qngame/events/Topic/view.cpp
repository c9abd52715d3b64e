/*
 * Draws the quiz's ranking and the player's own result. Both views read TopicController afresh in
 * updateView and run it again on every QuizRankChange, so they keep no copy that could grow stale.
 * For the ranking, each entry is gathered into a Place, which draw then writes into the widgets.
 * Both views look up prizes by rank through showPrizes.
 */
#include "core/data/config.h"
#include "core/ui/tabs.h"
#include "qngame/events/Topic/TopicController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
struct Place {
  i64 rank = 0;  // 0 if the player has no rank
  Written name{};
  i64 score = 0;
  bool operator==(const Place&) const = default;
};
struct PlaceRow {
  W playerName, playerScore, rankImg, rankLab, award1, award2;
};
// A rank without a row in TopicRankAward gives an empty list, so callers may pass a rank that
// earns nothing.
void showPrizes(std::array<W, 2> slots, i64 rank) {
  const auto row = table<TopicRankAward>().find(rank);
  showInPlaces(slots, row ? awardsOf(row->item_types, row->item_nums) : std::vector<Item>());
}
void draw(PlaceRow& row, const Place& place) {
  constexpr std::string_view colours[] = {"#ff002a", "#c59a31", "#c45ee0"};
  constexpr std::string_view plain = "#a78e6b";
  // The lower bound matters: rank 0 means unranked, and nth counts from 1. Rank 2 gets #c59a31,
  // while ranks 0 and 4 get the plain colour.
  const bool isTopThree = place.rank >= 1 && place.rank <= 3;
  const auto write = [&](W label, const Written& what) {
    label->setText(::text("<font align = center color = %s>%s</font>", isTopThree ? nth(colours, place.rank) : plain, what));
  };
  write(row.playerName, place.name.empty() ? "虚位以待" : place.name);
  write(row.playerScore, std::to_string(place.score));
  row.rankImg->setVisible(isTopThree);
  row.rankLab->setVisible(!isTopThree);
  row.rankImg->setPictureName(text("common_rank_lv%s.png", place.rank));
  // Both widgets get the number, as only one of them is visible: the picture for ranks 1 to 3, the
  // label otherwise.
  for (W number : {row.rankImg, row.rankLab}) number->setText(place.rank ? std::to_string(place.rank) : "无");
  showPrizes({row.award1, row.award2}, place.rank);
}

/// The ten best players of the quiz with their prizes, and this player below them.
class TopicRank : public BaseView {
  struct {
    RowList<PlaceRow, Place> rankList;
    PlaceRow myItem;
  } ui = bound();

 public:
  TopicRank() {
    listen<&TopicRank::onRank>();
    ui.rankList.onDraw([](PlaceRow& row, const Place& place) { draw(row, place); });
  }
  void updateView() {
    constexpr size_t shown = 10;
    const auto& quiz = the<TopicController>();
    const auto& best = quiz.get_answer_aty_rank_data();
    std::vector<Place> places;
    // The rank comes from the position. The lists may be shorter than ten or differ in length:
    // with two names and one score, the second row shows 0, and the third has an empty name, which
    // draw replaces.
    for (size_t i = 0; i < shown; ++i) places.push_back({i64(i + 1), valueAt(best.names, i), valueAt(best.scores, i)});
    ui.rankList.show(std::move(places));
    // Filled from the player's own rank and score, so it doesn't depend on being among the ten
    // rows above.
    draw(ui.myItem, {quiz.getMyRank(), the<MainPlayData>().playerName, quiz.get_sync_ans_aty_score_data()});
  }

 private:
  void onRank(const Event::QuizRankChange&) { updateView(); }
};
const View<TopicRank> ranks{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};

/// Shows the player's result.
class TopicResultView : public BaseView {
  struct {
    W myRank, myScore, noPrize, award1, award2, btnRank, btnExit;
  } ui = bound();

 public:
  TopicResultView() {
    listen<&TopicResultView::onRank>();
    onClick<&TopicResultView::showRanks>(ui.btnRank);
    onClick<&TopicResultView::leave>(ui.btnExit);
  }
  void updateView() {
    const i64 rank = the<TopicController>().getMyRank();
    ui.myRank->setText(rank ? text("第%s名", rank) : "未上榜");
    ui.myScore->setText(text("本场积分：%s", the<TopicController>().get_sync_ans_aty_score_data()));
    showPrizes({ui.award1, ui.award2}, rank);
    ui.noPrize->setVisible(!table<TopicRankAward>().find(rank));
  }

 private:
  void onRank(const Event::QuizRankChange&) { updateView(); }
  void showRanks() { the<ViewManager>().open("TopicRank"); }
  void leave() { getWindow().close(); }
};
const View<TopicResultView> result;

const TabWindow window{{.name = "TopicResultBaseView", .stays = resultStays}, Frame::Window, "答题结果", {{"答题", "TopicResultView"}}};
}  // namespace
