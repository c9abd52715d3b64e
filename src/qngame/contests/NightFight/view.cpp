/*
 * Shows the result of the night battle in a window with a single tab. Each update of the page asks
 * the server for the first twenty places, and meanwhile draws the player's own score, rank and
 * prize from what the controller already holds. When the event about new ranks arrives, the list
 * and the player's own part are drawn again. The page keeps no ranks itself: its rows hold only
 * place numbers, and everything else is looked up in the controller.
 */
#include "core/ui/tabs.h"
#include "qngame/contests/NightFight/NightFightController.h"
#include "qngame/contests/Rank/RankList.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/leaving.h"

namespace {
/// The result of the night battle: the winners, and the prize for the player's place.
class NightFightEnd : public BaseView {
  struct Row {
    W picRank, labRank, name, score, killNum;
  };
  struct {
    RowList<Row, i64> listView;
    W myScore, myRank, award1, award2;
  } ui = bound();

 public:
  NightFightEnd() {
    listen<&NightFightEnd::onRank>();
    ui.listView.onDraw([](Row& row, i64 rank) { draw(row, rank); });
  }
  void updateView() {
    constexpr i64 first = 1, last = 20;
    send<c2s::query_passionate_night_battle_rank>(first, last);
    showMine();
  }

 private:
  static void draw(Row& row, i64 rank) {
    const auto& board = the<NightFightController>().getRankData();
    const auto entry = board.find(rank);
    const bool known = entry != board.end();
    const auto colour = colourOfPlace(rank);
    // For places 1 to 3 this shows the medal and clears the number, so the correction for an empty
    // row must come after it.
    showPlace(row.picRank, row.labRank, rank);
    if (!known) {  // an empty row has only its number, and no medal
      row.picRank->setVisible(false);
      row.labRank->setText(std::to_string(rank));
    }
    row.name->setText(known ? text("<font color=%s>%s</font>", colour, entry->second.name) : "");
    row.score->setText(known ? text("<font color=%s>%s</font>", colour, entry->second.score) : "");
    row.killNum->setText(known ? text("%s人", entry->second.kill_num) : "");
  }
  void onRank(const Event::NightFightRankChange&) {
    const auto& board = the<NightFightController>().getRankData();
    // The rows are numbered from 1: a board of three entries gives 1, 2, 3, and draw() looks up
    // each number as a key of the board.
    List ranks(board.size());
    std::iota(ranks.begin(), ranks.end(), 1);
    ui.listView.show(std::move(ranks));
    showMine();
  }
  void showMine() {
    const auto mine = the<NightFightController>().getMyRankData();
    ui.myScore->setText(text("积 分：<font color=#4fb417>%s点</font>", mine.score));
    ui.myRank->setText(text("排 名：<font color=#4fb417>%s名</font>", mine.rank));
    // A rank without a prize gives an empty result, which must not be dereferenced.
    const auto prize = NightFightConst::prizeOf(mine.rank);
    if (prize) showInPlaces(std::array{ui.award1, ui.award2}, awardsOf(prize->item_types, prize->item_nums));
  }
};
const View<NightFightEnd> page{{.sound = 1}};

struct NightFightEndBase : TabView {
  void onClose() override {  // after reading the result the player leaves the battlefield
    // The request names no map, so it is sent only while the player is still on the battlefield.
    if (the<MainPlayData>().mapId == NightFightConst::nightMap) send<c2s::leave_map>();
  }
};
const TabWindow window{
    {.name = "NightFightEndBase", .stays = resultStays}, Frame::Window, "激情夜战", {{"", "NightFightEnd"}}, madeOf<NightFightEndBase>};
}  // namespace
