/*
 * Shows how far the player's score has come, which prizes it unlocks, and which worn pieces raise
 * it. Both windows read their data from hunt() when they are drawn and keep no copy of the score
 * or the claims. A change of facts repaints the whole page, while two timers refresh the countdown
 * and turn the figure in between. A press either asks the server for a prize or leaves the page
 * for the place where more score can be won.
 */
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Tlby/TlbyController.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

/// The prizes for the score that bosses give during a stage of the hunt.
namespace {
using namespace TlbyConst;
constexpr std::string_view coin = "<img src='common_TlbyIcon.png' valign=center width=45 height=39></img>";  // stands before scores
// The page of tiers. Taking a prize changes nothing here directly: the request goes out, and the
// row is redrawn when the facts change.
class TlbyDaren : public BaseView {
  struct Tier {
    W score, flag, btnGet;
    AwardList awards;
  };
  struct {
    // Holds tier numbers, which start at 1, not the data of the tiers. After sorting, the place of
    // a row says nothing about its tier, so the number has to travel with it.
    RowList<Tier, i64> tiers;
    W myScore, refreshTime, myAdd, modelNode, showItem, showAdd, scoreTip, btnGoto;
  } ui = bound();
  Timer clock = every(1, [this] { showTime(); });
  Timer turning = every(0.5, [this] { turn(); });
  // Kept outside the model, so that a repaint puts the figure back in the direction it had
  // reached.
  Direction facing = DIRECTION_DOWN;

 public:
  TlbyDaren() {
    listen<&TlbyDaren::onFacts>();
    onClick<&TlbyDaren::openTip>(ui.scoreTip);
    onClick<&TlbyDaren::toHunt>(ui.btnGoto);
    ui.tiers.onDraw([this](Tier& row, i64 tier) { draw(row, tier); });
  }
  // Needs at least one entry in bonuses(), because it takes the front one without asking.
  void updateView() {
    std::vector<i64> tiers(hunt().scores().size());
    for (size_t i = 0; i < tiers.size(); ++i) tiers[i] = i64(i) + 1;
    sortByClaim(tiers, [](i64 tier) { return hunt().scoreState(tier); });
    ui.tiers.show(std::move(tiers));
    const i64 score = hunt().rxdrScore();
    const i64 bonus = hunt().scoreBonus();
    ui.myScore->setText(text("<font align='left'>我的积分：%s<font color=%s>%s%s</font></font>", coin, score > 0 ? "#00bd16" : "#ff0000",
                             score, hunt().getTodayScore() >= XL_TODAY_SCORE ? "(今日已达上限)" : ""));
    ui.myAdd->setText(text("积分加成：<font color=%s>%s%%</font>", bonus > 0 ? "#00bd16" : "#ff0000", bonus));
    const Bonus& first = hunt().bonuses().front();  // the page shows only this one; TlbyScoreTip shows all
    const i64 piece = divinePieceAt(first.pos);
    addGloabItemToNode(ui.showItem, {.item_type = piece});
    ui.showAdd->setText(text("+%s%%", first.add_score));
    showFigureBeside(piece);
    showTime();
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  /// Shows the effect that the stage names or, without one, the player with that piece.
  void showFigureBeside(i64 piece) {
    // Without a stage there is no row, so this has to be tested before the animation is read.
    const auto stage = hunt().row();
    if (stage && *stage->animation) {
      const Value& effect = *stage->animation;
      // Reads an optional place of the effect: 1 is its number, 2 the scale, 3 and 4 the offsets.
      // With {79918,0.5} the effect 79918 is shown at half size, and both offsets fall back to 0.
      const auto fractionAt = [&](i64 place, double otherwise) { return effect[place] ? effect[place].fraction() : otherwise; };
      // Effect and model share one node, and the stage may change while the page is open. So each
      // branch clears away what the other one may have left.
      ui.modelNode->own<Model>().destroy();
      showFigure(ui.modelNode,
                 {.effect = effect[1].number(), .offx = fractionAt(3, 0), .offy = fractionAt(4, 0), .scale = fractionAt(2, 1)});
      return;
    }
    removeFigure(ui.modelNode);
    const auto weapon = getItemData(piece);
    addModelInWidget(ui.modelNode, plainBody(the<MainPlayData>().look), {.direction = facing, .weaponId = weapon ? weapon->animation : 0});
  }
  /// Turns the figure of the player, who holds the piece.
  void turn() {
    // The remainder makes the direction start again at 0 before it reaches DIRECTION_NIL, which is
    // thus not used as a direction.
    facing = Direction((facing + 1) % DIRECTION_NIL);
    ui.modelNode->own<Model>().act(Actions::Stand, facing);
  }
  void showTime() {
    ui.refreshTime->setText(hunt().stage()
                                ? text("活动时间：<font color='#00bd16'>%s</font>", Time::getRemainTime2(hunt().getTlmbOverTime()))
                                : "活动尚未开启");
  }
  void draw(Tier& row, i64 tier) {
    const auto tiers = hunt().scores();
    // nth() may be called only after this test, since the list can have become shorter than the
    // number in the row.
    if (!hasPlace(tiers, tier)) return;  // the event has ended since
    const auto& data = nth(tiers, tier);
    const Claim claim = hunt().scoreState(tier);
    row.score->setText(text("<font align='left'>积分:%s%s</font>", coin, data.req_score));
    row.awards.show(awardsOf(data.item_types, data.item_nums));
    row.flag->setVisible(claim == Claim::Taken);
    row.btnGet->setVisible(claim != Claim::Taken);
    row.btnGet->setText(claim == Claim::Ready ? "领取奖励" : "前往获取");
    row.btnGet->flash(claim == Claim::Ready);
    // Set anew at each drawing, so the button acts for the tier that the row shows now.
    row.btnGet->clicked = [this, tier] { press(tier); };
  }
  // The first rule that fits decides. A player with a vipLevel of 1 gets 2, whatever the other
  // levels are. Without it, a zhuanZhiLevel from 3 on gives 1; below that metemLevel counts: 0
  // gives 3, 1 to 4 give 4, and 5 or more give 5.
  static int lookOfElites(const MainPlayData& me) {
    if (me.vipLevel > 0) return 2;
    if (me.zhuanZhiLevel >= 3) return 1;
    if (me.metemLevel < 1) return 3;
    return me.metemLevel < 5 ? 4 : 5;
  }
  void press(i64 tier) {
    // Asks for the state at the moment of the press, which may have changed since the row was
    // drawn.
    if (hunt().scoreState(tier) == Claim::Ready) return send<c2s::take_daren_prize>(tier);
    TransportUtil::leave(getWindow(), ask(Ask::getWayToBosses{lookOfElites(the<MainPlayData>())}));
  }
  void openTip() { the<ViewManager>().open("TlbyScoreTip", this); }
  void toHunt() { TransportUtil::leave(getWindow(), TransportUtil::wayTo(SYS_TLBY, 1)); }
};
const View<TlbyDaren> page;

/// The places where a divine piece raises the score.
class TlbyScoreTip : public BaseView {
  struct Place {
    W icon, itemName, itemScore, flag, btnGoto;
  };
  struct {
    // The rows keep pointers, so the bonuses must outlive them.
    RowList<Place, const Bonus*> places;
    W myAdd;
  } ui = bound();

 public:
  TlbyScoreTip() {
    ui.places.onDraw([this](Place& row, const Bonus* bonus) {
      const i64 piece = divinePieceAt(bonus->pos);
      addGloabItemToNode(row.icon, {.item_type = piece});
      row.itemName->setText(getItemNameTxt(piece));
      row.itemScore->setText(text("积分+%s%%", bonus->add_score));
      row.flag->setVisible(hunt().isWorn(bonus->pos));
      row.btnGoto->setVisible(!hunt().isWorn(bonus->pos));
      showWay(row.btnGoto, wayToPiece(bonus->pos));
      // Copies the place into the handler, which therefore doesn't need the bonus when it is
      // pressed.
      row.btnGoto->clicked = [this, pos = bonus->pos] { TransportUtil::leave(getWindow(), wayToPiece(pos)); };
    });
  }
  void updateView() {
    ui.myAdd->setText(text("<font align='center'>我的积分加成：<font color='#1aba00'>%s%%</font></font>", hunt().scoreBonus()));
    std::vector<const Bonus*> places;
    for (auto& bonus : hunt().bonuses()) places.push_back(&bonus);
    ui.places.show(std::move(places));
  }

 private:
  // Tests the places from the lowest up: those to POSITION_ARMOR lead to their own entry on the
  // page of legend equipment, the following ones below 11 to the hunt, and 11 itself already to
  // the activity hall.
  static std::string wayToPiece(i64 pos) {
    constexpr i64 firstSupreme = 11;   // from this place on, the pieces are supreme ones, which the treasure hunt doesn't have
    constexpr i64 supremePieces = 66;  // the page of the activity hall that has them
    if (pos <= POSITION_ARMOR) return TransportUtil::wayTo(SYS_LEGEND_EQUIP, 1, 1, pos);
    return pos < firstSupreme ? TransportUtil::wayTo(SYS_TLBY, 1) : TransportUtil::wayTo(SYS_ACTIVITY, supremePieces);
  }
};
const View<TlbyScoreTip> tip{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};
}  // namespace
