/*
 * Lists the ranking across servers, its prizes and the prizes for a day's fights. The ranking
 * window switches between two lists that share the space, and fills the one in view. Player data
 * comes in pages: a row whose rank isn't loaded hides itself and requests its page, and the event
 * for the arrived list draws the rows again. The player's own line below is renewed with either
 * tab. The day's prizes come from a table and need no request.
 */
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/contests/Rank/RankList.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"

/// Lists of the arena across servers: ranks with their prizes, and the prizes for fights of a day.
namespace {
using namespace WZZFConst;
CrossArena mine() { return CrossArena(myself()); }
// Wraps the name with its server in the colour of the place; the grey given here is the fallback
// handed to colourOfPlace().
std::string nameOf(i64 rank, i64 server, const Written& name) {
  return text("<font color=%s>%s</font>", colourOfPlace(rank, "#a08f7f"), WZZFController::getStageServerName(server, name));
}
void showSegment(W picture, const Segment& segment) { showPicture(picture, mine().picture(segment), segment.title()); }

class WZZFRank : public BaseView {
  struct Prize {
    W rank1, rank2, imgDw;
    AwardList awards;
  };
  struct Player {
    W self, rank1, rank2, role_name, imgDw;
  };
  struct TabButton {
    W self, select;
  };
  struct {
    TabButton btnSelect1, btnSelect2;
    W titlename1, titlename2, myRanktag, s_myRank, s_myname, s_myDw;
    RowList<Prize, const WZZFRankPrize*> prizes;
    RowList<Player, i64> players;
  } ui = bound();
  int tab = 1;  // 1: the prizes of the ranks; 2: the ranked players

 public:
  WZZFRank() {
    listen<&WZZFRank::onLists>();
    onClick<&WZZFRank::select>(ui.btnSelect1.self, 1);
    onClick<&WZZFRank::select>(ui.btnSelect2.self, 2);
    ui.prizes.onDraw([](Prize& row, const WZZFRankPrize* prize) { draw(row, *prize); });
    ui.players.onDraw([](Player& row, i64 rank) { draw(row, rank); });
    // Loads the first page early, so that the ranks are on their way even while the prizes are in
    // view.
    the<WZZFController>().askForPage(1);
  }
  void updateView() { show(); }

 private:
  void onLists(const Event::ArenaListsChange&) { show(); }
  void select(int wanted) {
    // The exchange stores the new tab and yields the old one. Pressing the tab already open does
    // nothing, so the list keeps its position.
    if (std::exchange(tab, wanted) == wanted) return;
    ui.players->scrollTo(0);
    ui.prizes->scrollTo(0);
    show();
  }
  void show() {
    for (auto [mark, title, number] : {std::tuple(ui.btnSelect1.select, ui.titlename1, 1), {ui.btnSelect2.select, ui.titlename2, 2}}) {
      mark->setVisible(tab == number);
      title->setVisible(tab == number);
    }
    ui.prizes->setVisible(tab == 1);
    ui.players->setVisible(tab == 2);
    if (tab == 1) {
      std::vector<const WZZFRankPrize*> rows;
      for (auto& row : mine().getRankAwardData()) rows.push_back(&row);
      ui.prizes.show(std::move(rows));
    } else {
      List ranks;
      // The rows are bare rank numbers, including those not loaded yet; draw() looks up the player
      // behind each of them.
      for (i64 rank = 1; rank <= countRanked(); ++rank) ranks.push_back(rank);
      ui.players.show(std::move(ranks));
    }
    showMine();
  }
  /// How many players are ranked. The server's list may also have players whose score is too low for a rank.
  static i64 countRanked() {
    // Relies on the entries coming in ascending rank. If ranks 1 to 20 are loaded and the server
    // reports 57, the result is 57. If rank 5 has too low a score, the result is 4, whatever the
    // server reports. With nothing loaded, the server's number stands.
    const auto& all = the<WZZFController>().get_WZZF_rank_info();
    i64 ranked = 0;
    for (auto& [rank, player] : all) {
      if (rank != ranked + 1) break;  // the next page hasn't been loaded yet: the server's number of ranks counts
      if (player.score < REQ_RANK_SCORE) return ranked;
      ++ranked;
    }
    // A list that ends or has a gap says nothing about the ranks behind it, so the larger of the
    // two numbers is taken.
    return std::max(ranked, the<WZZFController>().getRankSize());
  }
  static void draw(Prize& row, const WZZFRankPrize& prize) {
    const bool hasPicture = prize.last <= 3;  // then prize.des is the name of a picture, otherwise a text
    row.rank1->setVisible(hasPicture);
    showPicture(row.rank1, std::string(prize.des), text("第%s名", prize.last));
    row.rank2->setText(hasPicture ? "" : std::string(prize.des));
    row.awards.show(awardsOf(prize.award_types, prize.award_nums));
    showSegment(row.imgDw, mine().getDuanWeiData(prize.req_score));
  }
  static void draw(Player& row, i64 rank) {
    const auto& all = the<WZZFController>().get_WZZF_rank_info();
    const auto player = all.find(rank);
    row.self->setVisible(player != all.end());
    // Hiding the row isn't final: when the page arrives, onLists() shows the list again and the
    // lookup succeeds. The rest of this method needs a found player, hence the return.
    if (player == all.end()) return the<WZZFController>().askForPage(pageOf(rank));
    // Ranks 1 to 3 have a picture and the others a number, so one of the two fields is in use for
    // a given row.
    row.rank1->setVisible(rank <= 3);
    showPicture(row.rank1, text("wzzb_rank%s.png", rank), std::to_string(rank));
    row.rank2->setText(rank > 3 ? std::to_string(rank) : "");
    row.role_name->setText(nameOf(rank, player->second.sid, player->second.name));
    showSegment(row.imgDw, mine().getDuanWeiData(player->second.score));
  }
  void showMine() {
    const i64 rank = the<WZZFController>().getMyRank();
    // The lower bound matters: rank 0 stands for no rank and must not count as a leading place. It
    // goes to the text field instead, which then says that there is no rank yet.
    const bool leads = rank >= 1 && rank <= 3;
    ui.myRanktag->setVisible(leads);
    showPicture(ui.myRanktag, text("wzzb_rank%s.png", rank), std::to_string(rank));
    ui.s_myRank->setVisible(!leads);
    ui.s_myRank->setText(rank ? std::to_string(rank) : "暂无排名");
    ui.s_myname->setText(nameOf(rank, the<MainPlayData>().server_id, the<MainPlayData>().playerName));
    const Segment segment = mine().getMyDWData();
    // At level 0 the player has no segment to show, so the picture is hidden.
    ui.s_myDw->setVisible(segment.level > 0);
    showSegment(ui.s_myDw, segment);
  }
};
const View<WZZFRank> list{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

class WZZFDailyAwardShowView : public BaseView {
  struct Row {
    W desc;
    AwardList awards;
  };
  struct {
    RowList<Row, const WZZFDayPrize*> itemList;
  } ui = bound();

 public:
  void updateView() {
    // The way to draw a row is set before show() hands over the rows, since this class has no
    // constructor that would do it earlier.
    ui.itemList.onDraw([](Row& row, const WZZFDayPrize* prize) {
      row.desc->setText(text("挑战%s场", prize->req_times));
      row.awards.show(awardsOf(prize->prize_ids, prize->prize_amouts));
    });
    std::vector<const WZZFDayPrize*> rows;
    for (auto& row : mine().getDayAwardData()) rows.push_back(&row);
    ui.itemList.show(std::move(rows));
  }
};
const View<WZZFDailyAwardShowView> ofTheDay{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
