#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"

namespace {
/// Shows DeadView only after the player has been seen to fall, since the window would cover the fall.
struct Watch : Owner {
  Watch() { listen<&Watch::onKilled, &Watch::onRevived, &Watch::onEntered>(); }
  void onKilled(const Event::Killed& e) {
    if (e.role_id != the<MainPlayData>().playerId) return;
    countFall();
    auto& views = the<ViewManager>();
    // The window opens hidden, and is shown after the fall. If a dungeon's result comes first, that closes this window.
    open(Open::DeadView{e.killer});
    views.hide("DeadView");
    constexpr double resultComes = 0.2;  // seconds in which a dungeon's result may come instead of this window
    fallSeen = after(timeToFall + resultComes, [&views] { views.show("DeadView"); });
  }
  void countFall() {
    constexpr double atOnce = 5;  // seconds; a player who falls again so soon after rising has risen in vain
    const bool hasRisenInVain = risenAt && gameTime() < *risenAt + atOnce;
    inVain = hasRisenInVain ? inVain + 1 : 0;
  }
  void onRevived(const Event::Revived& e) {
    if (e.role_id == the<MainPlayData>().playerId) risenAt = gameTime();
  }
  /// Also opens the window if the player was dead at the last logout.
  void onEntered(const Event::EnterGameEnd&) {
    if (const auto me = the<SceneController>().getMainPlayerVo(); me && me->isDie()) onKilled({me->getId()});
  }
  bool isHopeless() const { return inVain >= 5; }
  Timer fallSeen;
  std::optional<double> risenAt{};
  int inVain = 0;  // how often in a row the player has fallen right after rising
};
const Service<Watch> watch{Life::Game, 221};

/// The window in which a beaten player chooses to rise in the town or on the spot.
class DeadView : public BaseView {
  struct {
    W killer, rest, btnTown, btnHere;
  } ui = bound();

 public:
  DeadView() {
    onClick<&DeadView::toTown>(ui.btnTown);
    onClick<&DeadView::stay>(ui.btnHere);
    listen<&DeadView::onRevived, &DeadView::onMap>();
  }
  void updateView(const Open::DeadView& how) {
    const auto killer = the<SceneController>().getActorVo(how.killer);
    std::string defeat;
    if (killer) {
      const bool isNameHidden = ask(Ask::isActivityRange{how.killer});
      const std::string name = isNameHidden ? "神秘人" : killer->getName().toText();
      defeat = text("你被%s击败了", Color::getOrangeTxt(name));
    }
    ui.killer->setText(defeat);
    const bool isEvent = isActivityMap(the<MainPlayData>().mapId);
    ui.btnTown->setText(isEvent ? "退出场景" : "回城复活");
    riseAlone(isEvent);
  }

 private:
  /// Lets players who are away rise by themselves: auto-battle and events must go on.
  void riseAlone(bool isEvent) {
    constexpr double timeToChoose = 30, timeInEvent = 8;  // seconds; in an event the others fight on meanwhile
    if (isEvent) return setItemRefreshTime(ui.rest, timeInEvent, "%s秒后原地复活", [this] { stay(); });
    const bool wasInAutoBattle = ask(Ask::getAIState{}) != AI_STATA_NONE;
    if (wasInAutoBattle && !the<Watch>().isHopeless())
      return setItemRefreshTime(ui.rest, timeToChoose, "%s秒后原地复活", [this] { stay(); });
    setItemRefreshTime(ui.rest, timeToChoose, "%s秒后自动回城", [this] {
      toTown();
      ask(Ask::setAIState{AI_STATA_KILLLMONSTER});  // in the town, this state leads the player to where they can hunt
    });
  }
  void toTown() {
    request<c2s::reborn>(ui.btnTown, i64(REVIVE_TOWN));
    if (ask(Ask::getAIState{}) == AI_STATA_TASK)  // the task would lead the player straight back to their last enemy
      ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
    the<ViewManager>().open("TuiSongTipView");  // shows how the player could become stronger
  }
  void stay() { request<c2s::reborn>(ui.btnHere, i64(REVIVE_HERE)); }
  void onRevived(const Event::Revived& e) {
    if (e.role_id == the<MainPlayData>().playerId) afterRising();
  }
  void onMap(const Event::MapChange&) { afterRising(); }
  void afterRising() {
    close();
    the<changeTipController>().remind();  // the player may have declined better gear, which they needed in this fight
  }
};
/// This window stays in front of all others until the player rises. It opens hidden and silent, while the fall is seen and heard.
const View<DeadView> view{{.order = UI_ORDER_TIP, .style = Style::Modal, .allwayAlive = true, .isSilent = silent}};
}  // namespace
