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
/// The window would cover the fall.
struct Watch : Owner {
  Watch() { listen<&Watch::onKilled, &Watch::onRevived, &Watch::onEntered>(); }
  void onKilled(const Event::Killed& e) {
    constexpr double resultComes = 0.2;  // that of a dungeon, in place of this window
    if (e.role_id != the<MainPlayData>().playerId) return;
    constexpr double atOnce = 5;  // seconds; who holds out longer wounds his foe, and wins some time
    inVain = risenAt && gameTime() < *risenAt + atOnce ? inVain + 1 : 0;
    auto& views = the<ViewManager>();
    open(Open::DeadView{e.killer});
    views.hide("DeadView");
    fallSeen = after(timeToFall + resultComes, [&views] { views.show("DeadView"); });
  }
  void onRevived(const Event::Revived& e) {
    if (e.role_id == the<MainPlayData>().playerId) risenAt = gameTime();
  }
  /// A server may let him lie where he fell before he was away.
  void onEntered(const Event::EnterGameEnd&) {
    if (const auto me = the<SceneController>().getMainPlayerVo(); me && me->isDie()) onKilled({me->getId()});
  }
  bool isHopeless() const { return inVain >= 5; }
  Timer fallSeen;
  std::optional<double> risenAt{};
  int inVain = 0;  // he has risen so often in a row
};
const Service<Watch> watch{Life::Game, 221};

/// Who is beaten rises in the city or where it fell.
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
    const auto name = !killer ? "" : ask(Ask::isActivityRange{how.killer}) ? "神秘人" : killer->getName().toText();
    ui.killer->setText(killer ? text("你被%s击败了", Color::getOrangeTxt(name)) : "");
    const bool isEvent = isActivityMap(the<MainPlayData>().mapId);
    const bool hunts = ask(Ask::getAIState{}) != AI_STATA_NONE;           // and goes on, though nobody is watching
    const bool stays = (hunts && !the<Watch>().isHopeless()) || isEvent;  // who takes part in an event does so to its end
    const double patience = isEvent ? 8 : 30;                             // the others fight on
    ui.btnTown->setText(isEvent ? "退出场景" : "回城复活");
    setItemRefreshTime(ui.rest, patience, stays ? "%s秒后原地复活" : "%s秒后自动回城", [this, stays] {
      if (stays) return stay();
      toTown();
      ask(Ask::setAIState{AI_STATA_KILLLMONSTER});  // from there he is led to where he can hunt
    });
  }

 private:
  void toTown() {
    request<c2s::reborn>(ui.btnTown, i64(REVIVE_TOWN));
    if (ask(Ask::getAIState{}) == AI_STATA_TASK)  // it would lead him straight back to whoever has beaten him
      ask(Ask::setAIState{AI_STATA_KILLLMONSTER});
    the<ViewManager>().open("TuiSongTipView");  // what would make the player stronger
  }
  void stay() { request<c2s::reborn>(ui.btnHere, i64(REVIVE_HERE)); }
  void onRevived(const Event::Revived& e) {
    if (e.role_id == the<MainPlayData>().playerId) rise();
  }
  void onMap(const Event::MapChange&) { rise(); }
  void rise() {
    close();
    the<changeTipController>().remind();  // who has declined better gear may have been beaten for want of it
  }
};
/// Over whatever was being looked at, and there as long as he lies there. It opens unseen, while his fall is heard.
const View<DeadView> view{{.order = UI_ORDER_TIP, .style = Style::Modal, .allwayAlive = true, .isSilent = silent}};
}  // namespace
