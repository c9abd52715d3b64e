/*
 * Lists past arena fights, each with both fighters, their scores and any move between segments.
 * The two controllers keep records of different shapes, and the overloads of lineOf() bring both
 * into one form for drawing. The constructor asks the server for the records, updateView() shows
 * what the controller holds by then, and ArenaListsChange makes it show them again. On the
 * player's own server, a row can also lead to a revenge, which avenge() requests by the fight's
 * order.
 */
#include "core/data/time.h"
#include "core/ui/format.h"
#include "platform/draw/pictures.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/world/Arrival.h"

namespace {
/// A fight with both fighters, and how it has changed their scores.
struct FightLine {
  // One fighter's part in a fight. The score counts as the one after the fight, so score - change
  // is the one before. Across servers, rank and attacked keep their defaults, and so do the
  // opponent's change and fight.
  struct Side {
    i64 look = 0, score = 0, change = 0, fight = 0, rank = 0;
    Written name;
    bool attacked = false;
    bool operator==(const Side&) const = default;
  };
  Side own{}, other{};
  i64 time = 0, order = 0;
  // Decides what a row shows: Ended the time, Avengeable the button, Avenged the label. Unknown
  // shows none of the three.
  enum State { Ended, Avengeable, Avenged, Unknown } state = Ended;
  bool won = false;
  bool operator==(const FightLine&) const = default;
};

/// The player's last fights in an arena.
class ArenaFights : public BaseView {
  struct Head {
    W headIcon, name, score, upstate, dwtag, typeImg, fight;
  };
  struct Row {
    Head myHead, otherHead;
    W resultImg, timeShow, btn_fc, lab_fcsuc;
  };
  struct {
    RowList<Row, FightLine> itemList;
  } ui = bound();
  const std::unique_ptr<Arena> arena;
  const bool isOnOwnServer;
  inline static const std::string gain = "wzzb_arraw_b.png";  // an arrow that points up

 public:
  explicit ArenaFights(bool across) : arena(arenaOf(myself(), across)), isOnOwnServer(!across) {
    listen<&ArenaFights::onLists>();
    ui.itemList.onDraw([this](Row& row, const FightLine& fight) { draw(row, fight); });
    if (isOnOwnServer)
      send<c2s::query_arena_info>(i64(ARENA_FIGHTS));
    else
      send<c2s::query_arena_challenge_info>();
  }
  void updateView() {
    std::vector<FightLine> fights;
    if (isOnOwnServer)
      for (auto& fight : the<SuperKingRaceController>().get_arena_challenge_record()) fights.push_back(lineOf(fight));
    else
      for (auto& fight : the<WZZFController>().get_arena_challenge_record()) fights.push_back(lineOf(fight));
    ui.itemList.show(std::move(fights));
  }

 private:
  void onLists(const Event::ArenaListsChange&) { updateView(); }
  // Look, fight and name are the player's present ones, not those of the record, so an old fight
  // shows today's values.
  static FightLine::Side ownSide() {
    const auto& me = the<MainPlayData>();
    return {.look = me.look, .fight = me.fight, .name = me.playerName};
  }
  template <class Result> static FightLine::State stateOf(i64 result, Result avengeable, Result avenged) {
    // The arena's two revenge results are checked first. Of the other numbers, 1 and 2 count as
    // decided, and the rest become Unknown.
    if (result == avengeable) return FightLine::Avengeable;
    if (result == avenged) return FightLine::Avenged;
    const bool isDecided = result == 1 || result == 2;  // each arena has its own number for a victory
    return isDecided ? FightLine::Ended : FightLine::Unknown;
  }
  /// The server sends only how the player's own score has changed. The opponent's change is an estimate: a victory brings twice as much as
  /// a defeat costs.
  static FightLine lineOf(const SuperKingRaceController::Fight& r) {
    using namespace SuperKingRaceConst;
    FightLine line{.own = ownSide(),
                   .time = r.time,
                   .order = r.order,
                   .state = stateOf(r.result, RESULT_FUCHOU, RESULT_FUCHOUSUC),
                   .won = r.result == RESULT_VICTOR};
    line.own.score = r.userScore;
    line.own.rank = r.myrankorder;
    line.own.attacked = r.ttype == PLAYER_ATTACKED;
    // scoreChange is taken as an amount without a sign, which the result adds. A victory with 15
    // gives the player +15 and the opponent -7, as the halving drops the remainder; a defeat with
    // 10 gives -10 and +20.
    line.own.change = line.won ? r.scoreChange : -r.scoreChange;
    line.other = {.look = r.look,
                  .score = r.targetScore,
                  .change = line.won ? -(r.scoreChange / 2) : 2 * r.scoreChange,
                  .fight = r.combat,
                  .rank = r.targetrankorder,
                  .name = r.targetName,
                  .attacked = r.ttype == OPPONENT_ATTACKED};
    return line;
  }
  static FightLine lineOf(const WZZFController::Fight& r) {
    using namespace WZZFConst;
    FightLine line{
        .own = ownSide(), .time = r.time, .state = stateOf(r.result, RESULT_FUCHOU, RESULT_FUCHOUSUC), .won = r.result == RESULT_VICTOR};
    line.own.score = r.userScore;
    // Here scoreChange is taken with its own sign, unlike in the other overload.
    line.own.change = r.scoreChange;
    line.other = {.look = r.look, .score = r.targetScore, .name = r.targetName};
    return line;
  }

  void draw(Row& row, const FightLine& fight) {
    draw(row.myHead, fight.own, "left");
    draw(row.otherHead, fight.other, "right");
    if (!isOnOwnServer) row.otherHead.score->setText("");  // across servers, only the player's own score is shown
    showPicture(row.resultImg, fight.won ? "wzzb_zbs.png" : "wzzb_zbn.png", fight.won ? "胜利" : "失败");
    const auto date = Time::breakDown(double(fight.time));
    row.timeShow->setText(text("%s-%s  %s:%s", date.month, date.day, date.hour, date.min));
    row.timeShow->setVisible(fight.state == FightLine::Ended);
    row.btn_fc->setVisible(fight.state == FightLine::Avengeable);
    row.lab_fcsuc->setVisible(fight.state == FightLine::Avenged);
    // The order is copied into the handler, as fight is only a reference and may not outlive this
    // call.
    row.btn_fc->clicked = [this, order = fight.order] { avenge(order); };
  }
  void draw(Head& head, const FightLine::Side& side, std::string_view align) {
    const auto segment = arena->getDuanWeiData(side.score);
    head.headIcon->setPictureName(getRoleIconPath(side.look));
    head.name->setText(side.name);
    head.score->setText(text("<font align=%s color='#9a7a5f'>王者积分：<font color='#ffffff'>%s%s</font></font>", align, side.score,
                             changeText(side.change)));
    // A rank above 0 marks a king. Across servers no rank is filled in, so nobody is shown as one
    // there.
    showStanding(head.dwtag, *arena, segment, side.rank > 0);
    head.typeImg->setVisible(isOnOwnServer);
    showPicture(head.typeImg, side.attacked ? "wzzb_gong.png" : "wzzb_fang.png", side.attacked ? "攻" : "防");
    head.fight->setText(isOnOwnServer ? text("<font align=%s>战力：<font color='#ffaa00'>%s</font></font>", align, side.fight) : "");
    showMove(head.upstate, side);
  }
  // Across servers, a gain follows an arrow: the picture, or the character if there is no picture.
  // Otherwise the change stands in brackets: a gain of 12 as (+12), a loss as (-12), where the
  // minus comes from the number itself.
  std::string changeText(i64 change) const {
    if (!change) return "";
    const bool isGain = change > 0;
    if (isGain && !isOnOwnServer) return text("<font color=#00ff00>%s%s</font>", the<Pictures>().has(gain) ? inText(gain) : "↑", change);
    return text("<font color=%s>(%s%s)</font>", isGain ? "#00ff00" : "#ff0000", isGain ? "+" : "", change);
  }
  /// Shows an arrow if the fight has led to another segment.
  void showMove(W arrow, const FightLine::Side& side) {
    arrow->setVisible(isOnOwnServer && side.change);
    const auto after = arena->getDuanWeiData(side.score);
    const auto before = arena->getDuanWeiData(side.score - side.change);
    // Pairs compare big_stage first, and stage only if those are equal. With a score of 1010 after
    // a gain of 20, the segment of 1010 is compared with that of 990, so the arrow points up if a
    // segment starts at 1000. The opponent's arrow rests on the estimated change.
    const std::pair now{after.big_stage, after.stage};
    const std::pair earlier{before.big_stage, before.stage};
    if (now > earlier)
      showPicture(arrow, gain, "↑");
    else if (now < earlier)
      showPicture(arrow, "wzzb_arraw_r.png", "↓");
    else
      showPicture(arrow, "", "");
  }
  void avenge(i64 order) {
    if (isOnOwnServer) {  // the arena across servers has no revenge: there, the button only closes the windows
      // A refusal returns before anything is closed, so the list stays in sight.
      if (const Can can = KingContest(myself()).canMatch(); !can) return refuse(can);
      send<c2s::arena_revenge>(order);
    }
    the<ViewManager>().close("ChallengelBaseView");
    close();
    if (isOnOwnServer) closeOnArrival();  // closes the windows behind this one
  }
};
const View<ArenaFights, AtHome> home{
    {.name = "SuperKingRaceRecord", .layout = "ArenaFights", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const View<ArenaFights, Across> across{
    {.name = "WZZFRecordView", .layout = "ArenaFights", .order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
