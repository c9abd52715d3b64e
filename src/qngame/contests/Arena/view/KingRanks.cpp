/*
 * Shows the leading players of the king contest with the way into their map, and lists prizes for
 * a season or a day. The ranking window requests its data on creation and again on a new day, then
 * redraws from the controller when lists or facts change. The prize window has no state from the
 * server to wait for: its opening arguments choose the table, and the player's stage of the
 * contest chooses the group of rows.
 */
#include "core/ui/sample.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/growth/Hero/OtherPlayer.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/Arrival.h"

/// Windows of the king contest: the best players, and the prizes for a season and for a day.
namespace {
using namespace SuperKingRaceConst;

class SuperKingRaceRank : public BaseView {
  struct Row {
    W rank1, name, gobtnlab;
  };
  struct {
    RowList<Row, SuperKingRaceController::King> itemList;
    W myRanktag, s_myRank;
  } ui = bound();

 public:
  SuperKingRaceRank() {
    listen<&SuperKingRaceRank::onLists, &SuperKingRaceRank::onFacts, &SuperKingRaceRank::onDay>();
    askForKings();
    ui.itemList.onDraw([this](Row& row, const SuperKingRaceController::King& king) { draw(row, king); });
    ui.itemList.onClick([](const SuperKingRaceController::King& king) {
      // Rows without a real player behind them can't be looked at, so a click on them does
      // nothing.
      if (!isVacant(king)) lookAtPlayer(king.id);
    });
  }
  void updateView() {
    constexpr size_t most = 20;
    std::vector<SuperKingRaceController::King> kings;
    // Takes the first 20 entries in the order in which the controller holds them; with fewer, the
    // list is just shorter.
    for (auto& [rank, king] : the<SuperKingRaceController>().get_arena_rank_info())
      if (kings.size() < most) kings.push_back(king);
    ui.itemList.show(std::move(kings));
    const KingContest contest(myself());
    const auto segment = contest.getMyDWData();
    const i64 rank = the<SuperKingRaceController>().getMyRank();
    // A rank of 0 means that the player has no place among the kings, so the segment's picture and
    // title stand in. With rank 3, the picture is wzzb_rank3.png and the text names third place.
    showPicture(ui.myRanktag, rank ? text("wzzb_rank%s.png", rank) : contest.picture(segment),
                rank ? text("第%s名", rank) : std::string(segment.title()));
    ui.s_myRank->setText(the<MainPlayData>().playerName);
  }

 private:
  static void askForKings() {
    // The own standing and the list of kings are separate queries. updateView() uses both, so both
    // are sent together.
    for (auto what : {ARENA_MINE, ARENA_SUPREME}) send<c2s::query_arena_info>(i64(what));
  }
  void onLists(const Event::ArenaListsChange&) { updateView(); }
  void onFacts(const Event::FactsChange&) { updateView(); }  // the player's score may have changed
  void onDay(const Event::IsOtherDayChange&) { askForKings(); }
  // The player's own row never counts as vacant, even if its name is empty or its id would pass
  // for a robot's.
  static bool isVacant(const SuperKingRaceController::King& king) {
    const bool isOwn = king.id == the<MainPlayData>().playerId;
    return !isOwn && (king.name.empty() || SuperKingRaceController::isRobot(king.id));
  }
  void draw(Row& row, const SuperKingRaceController::King& king) {
    row.name->setText(isVacant(king) ? "虚位以待" : king.name);
    showPicture(row.rank1, text("wzzb_rank%s.png", king.rank), std::to_string(king.rank));
    // The button is merely grey, not disabled: a click still reaches enter(), which tells the
    // player the reason for the refusal.
    row.gobtnlab->grey = !the<SuperKingRaceController>().mayChallengeKings();
    row.gobtnlab->clicked = [this] { enter(); };
  }
  void enter() {
    if (const Can can = the<SuperKingRaceController>().mayChallengeKings(); !can) return refuse(can);
    send<c2s::enter_supreme_map>();
    closeOnArrival();
  }
};
const View<SuperKingRaceRank> supreme{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

// One row of either prize table. Season and day share this layout, so one window can show both.
struct SeasonPrize {
  i64 level;  // a segment of the contest; above levelBeforeKings, a place among the best players
  std::span<const i64> prize_ids, prize_amouts;
  std::string_view name;
  i64 color;
};
class SuperKingRaceSJShow : public BaseView {
  struct Row {
    W name;
    AwardList awards;
  };
  struct {
    W desc;
    RowList<Row, const SeasonPrize*> itemlist;
  } ui = bound();

 public:
  SuperKingRaceSJShow() {
    ui.itemlist.onDraw([](Row& row, const SeasonPrize* prize) { draw(row, *prize); });
  }
  void updateView(const Open::SuperKingRaceSJShow& how) {
    root().setText(how.title);
    ui.desc->setText(how.desc);
    std::vector<const SeasonPrize*> rows;
    const auto prizes = table<SeasonPrize>(how.kind == seasonPrizes ? "ArenaSerialPrizeData" : "ArenaDailyPrizeData");
    for (auto& row : prizes.group(KingContest(myself()).getSJStage())) rows.push_back(&row);
    // The best come first. Kings are numbered from the first place down, but segments from the lowest up.
    std::ranges::sort(rows, {}, [](auto* row) {
      // The pair puts kings (false) before segments (true), and the minus sign turns the segments
      // round. If levelBeforeKings were 10, the levels 1, 2, 11, 12 would come out as 11, 12, 2,
      // 1.
      const bool isKing = row->level > levelBeforeKings;
      return std::pair(!isKing, isKing ? row->level : -row->level);
    });
    ui.itemlist.show(std::move(rows));
  }

 private:
  static void draw(Row& row, const SeasonPrize& prize) {
    // The colour number is clamped to the range from 1 to the size of COLOR_CONF, so 0 counts as 1
    // and a number past the end as the last one.
    const auto colour = nth(COLOR_CONF, within(prize.color, 1, i64(COLOR_CONF.size())));
    row.name->setText(text("<font color='%s'>%s</font>", colour, prize.name));
    row.awards.show(awardsOf(prize.prize_ids, prize.prize_amouts));
  }
};
const View<SuperKingRaceSJShow> season{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const Sample sample{Open::SuperKingRaceSJShow{.title = "赛季奖励", .kind = seasonPrizes}};
}  // namespace
