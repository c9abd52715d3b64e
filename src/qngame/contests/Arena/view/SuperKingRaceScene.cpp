/*
 * Runs the overlay from the opening of a fight to its result. The view holds the player's
 * character still for three seconds, then hands it to the AI with the opponent as target, while
 * events keep health, statuses and the last words up to date. It hides the main screen and
 * switches the AI, and onClose() puts both back, so the two ends must be changed together.
 * Skipping is a request to the server, with flags set beforehand for the controllers that will
 * show the result.
 */
#include "base/chance.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "qngame/contests/Arena/SuperKingRaceController.h"
#include "qngame/contests/Arena/WZZFController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/StatusBar.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

namespace {
/// The overlay of a fight in either arena: both fighters, the time and a button to skip the fight. The player's character fights by itself;
/// after a double tap, the player can also use skills by hand.
class SuperKingRaceScene : public BaseView {
  struct Head {
    W name, headIcon, probar;
  };
  struct Status {
    W icon;
  };
  struct {
    Head MyHead, OtherHead;
    RowList<Status, i64> bufflist1, bufflist2;
    W btnJump, labclick, labtime;
  } ui = bound();
  // Stays 0 until an opening of the view names the opponent; fight() then has no target to set.
  i64 opponent = 0;
  bool skipped = false;
  // Counted from the creation of the view, not from the first blow, so the three seconds of
  // standing still are part of the 60.
  double ends = the<GameData>().getServerTime() + 60;
  double tapped = 0;  // when the player last tapped
  Timer clock = every(0.5, [this] { tick(); });
  Timer halt, attack, lastWords;

 public:
  SuperKingRaceScene() {
    using Me = SuperKingRaceScene;
    listen<&Me::onHurt, &Me::onKilled, &Me::onStatus, &Me::onStatusEnd>();
    onClick<&Me::skip>(ui.btnJump);
    root().clicked = [this] { tap(); };
    for (auto* statuses : {&ui.bufflist1, &ui.bufflist2}) {
      statuses->onDraw([](Status& cell, i64 status) { cell.icon->setPictureName(std::string(getStatusData(status)->icon)); });
      // The pointer is captured by value because the loop variable is gone when the click comes.
      // The fighter's id is worked out at the click, since the opponent isn't known yet in the
      // constructor.
      statuses->onClick([this, statuses](i64) {
        const i64 fighter = statuses == &ui.bufflist1 ? me() : opponent;
        open(Open::StatusBar{.role_id = fighter, .beside = {&**statuses}}, this);  // closes with this view
      });
    }
    constexpr i64 newServer = 7, silver = 2;
    // Either condition is enough: on day 8 anyone may skip, on day 7 it takes a big_stage of 2 or
    // more.
    const bool maySkip = myself().openDay() > newServer || KingContest(myself()).getMyDWData().big_stage >= silver;
    ui.btnJump->setVisible(maySkip);
    the<SuperKingRaceController>().closeMainView(true);  // hides the main screen
    // Fills in the time at once instead of waiting for the timer's first half second.
    tick();
  }
  // Can be called more than once for one fight. A call without an opponent keeps the one already
  // known, and each call starts the wait before the attack afresh.
  void updateView(const Open::SuperKingRaceScene& how) {
    constexpr double untilFight = 3;  // seconds in which both fighters stand still
    if (how.opponent) opponent = how.opponent;
    stand();
    halt = after(0.2, [] { stand(); });  // once more, in case something has made the player move meanwhile
    attack = after(untilFight, [this] { fight(); });
    if (how.opponent) showFighters();
  }
  void onClose() override {
    the<SuperKingRaceController>().closeMainView(false);  // undoes closeMainView(true): the main screen is shown again
    the<SuperKingRaceController>().setJumpFlag(false);
    ask(Ask::setAIState{AI_STATA_KILLLMONSTER});  // otherwise the character would stand idle from now on
  }

 private:
  static i64 me() { return the<MainPlayData>().playerId; }
  // Clears the path first, then the animation, then the AI, so that nothing left over from before
  // goes on moving the character.
  static void stand() {
    the<SceneController>().clearMove();
    if (auto* player = the<SceneController>().getMainPlayerSo()) player->doIdle();
    ask(Ask::setAIState{AI_STATA_NONE});
  }
  // Runs once the wait is over. After a skip it does nothing; without a known opponent the AI
  // falls back to its general fighting state.
  void fight() {
    if (skipped) return;
    if (!opponent) return ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
    the<SceneController>().setMainPlayerTargetId(opponent);
    ask(Ask::setAIState{AI_STATA_KILLLTARGET, opponent});
  }
  void tick() {
    const double left = std::max(0.0, ends - the<GameData>().getServerTime());
    ui.labtime->setText(text("<font align='center'>%s</font>", Time::getMSByTime(left)));
  }

  void showFighters() {
    showHead(ui.MyHead, me());
    showHead(ui.OtherHead, opponent);
    // The opponent's look and name are passed on while the actor is in the scene; if it isn't
    // there, the controller keeps what it had.
    if (const auto other = the<SceneController>().getActorVo(opponent))
      the<SuperKingRaceController>().setTarget(other->getModelId(), other->getName());
    showStatuses();
  }
  static void showHead(Head& head, i64 id) {
    const auto actor = the<SceneController>().getActorVo(id);
    // An actor that has left the scene can't be read, so the head keeps its last values.
    if (!actor) return;
    head.name->setText(actor->getName());
    head.headIcon->setPictureName(getRoleIconPath(actor->getModelId()));
    head.probar->setProgress(double(actor->getHp()), double(actor->getMaxHp()));
  }
  void showStatuses() {
    const auto show = [](auto& list, i64 id) {
      const auto actor = the<SceneController>().getActorVo(id);
      list.show(actor ? actor->getShownStatuses() : List());
    };
    show(ui.bufflist1, me());
    show(ui.bufflist2, opponent);
  }
  bool isFighter(i64 id) const { return id == me() || id == opponent; }
  void onStatus(const Event::AddStatus& e) {
    if (isFighter(e.role_id)) showStatuses();
  }
  void onStatusEnd(const Event::RemoveStatus& e) {
    if (isFighter(e.role_id)) showStatuses();
  }
  void onHurt(const Event::Hurt& e) {
    if (e.role_id == me()) showHead(ui.MyHead, me());
    if (e.role_id == opponent) showHead(ui.OtherHead, opponent);
  }
  // Stops the clock at once but delays the words until the killing spell is seen to strike. The
  // loser's id is copied, as the event is gone by then.
  void onKilled(const Event::Killed& e) {
    if (!isFighter(e.role_id)) return;
    clock.stop();
    lastWords = after(the<SpellsUnderway>().secondsToStrike(e.killer, e.role_id), [this, loser = e.role_id] { speak(loser); });
  }
  void speak(i64 loser) {
    // One entry is drawn at random for both fighters, so that the winner's and the loser's words
    // belong together.
    const auto& words = SuperKingRaceConst::SayConf[below(std::ssize(SuperKingRaceConst::SayConf))];
    for (i64 fighter : {me(), opponent}) dispatch(Event::Speech{fighter, std::string(fighter == loser ? words.loser : words.winner)});
  }

  void skip() {
    // Keeps an attack that is still waiting from starting after the skip.
    skipped = true;
    clock.stop();
    // the result shows without a delay, in either arena
    the<SuperKingRaceController>().setJumpFlag(true);
    if (WZZFController::isWZZFMap()) the<WZZFController>().setBackFlag();
    send<c2s::arena_skip_battle>();
  }
  /// The second of two quick taps lets the player fight by hand.
  void tap() {
    const double now = the<GameData>().getServerTime();
    // The exchange stores this tap and yields the one before. Taps at 100.0 and 100.4 are 0.4
    // apart and count as double; at 100 and 101 the second just starts a new pair. The first tap
    // is compared with 0 and so never counts.
    const double last = std::exchange(tapped, now);
    if (now - last >= 1) return;
    constexpr bool hidden = false;
    the<HudController>().hideMainUI("HudSkillView", hidden);
    // Works once per view: the overlay gives up its own tap handler and lets touches through, so
    // that the skill buttons can be reached.
    root().clicked = {};
    root().swallows = false;
    ui.btnJump->setVisible(false);
    ui.labclick->setText("");
  }
};
const View<SuperKingRaceScene> overlay{{.style = Style::None}};
}  // namespace
