#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/ui/view.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/Item.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

namespace {
const Told<s2c::fight_state> told;

/// The button that leads out of events, dungeons and boss maps, and home from a cross server. Beside it stands the state of the fight.
class HudLeaveView : public BaseView {
  struct {
    W btnLeave, state, stateText;
  } ui = bound();
  s2c::fight_state state;  // the state that is shown; it changes only after the last enemy is seen to fall
  Timer clock = every(1, [this] { showState(); });
  Timer untilEnemyFalls;  // runs until the last enemy is seen to fall, and then shows the new state

 public:
  HudLeaveView() {
    listen<&HudLeaveView::onMap, &HudLeaveView::onFacts>();
    onClick<&HudLeaveView::leave>(ui.btnLeave);
  }
  void updateView() {
    ui.btnLeave->setVisible(isInDungeon() || isBossLand(the<MainPlayData>().mapId) || the<GameData>().isKuaFu());
    untilEnemyFalls.stop();  // on another map, that enemy can't be seen any more
    showNewState();
  }

 private:
  void onMap(const Event::MapChange&) { updateView(); }
  /// Shows a new state of the fight as soon as the last killed monster is seen to fall.
  void onFacts(const Event::FactsChange&) {
    if (untilEnemyFalls || state == myself().told<s2c::fight_state>()) return;
    untilEnemyFalls = after(the<SpellsUnderway>().fallEndsIn(), [this] { showNewState(); });
  }
  void showNewState() {
    state = myself().told<s2c::fight_state>();
    showState();
  }
  void showState() {
    ui.state->setVisible(!state.words.empty() && ui.btnLeave->visible);
    const auto left = Time::getMSByTime(std::max(0.0, double(state.until) - myself().now()));
    ui.stateText->setText(state.until ? text("%s　<font color=#f0cf7e>%s</font>", state.words, left) : text("%s", state.words));
  }
  static bool isInDungeon() { return isActivityMap(the<MainPlayData>().mapId); }
  static void askHere(std::string question, Call yes) {
    the<TipController>().showConfirmHere({.text = std::move(question), .onFirst = std::move(yes)});
  }
  void leave() {
    const auto out = [] {
      send<c2s::leave_map>();
      showIfConnectionHangs();
    };
    const bool losesLoot = std::ranges::any_of(the<DropController>().getDrops(), [](auto& drop) {
      const i64 type = drop.second.item_type;  // rarer items aren't lost, but wait in the storage for boss prizes
      return getNewItemType(type) == ITEM_SORT_NORMAL_EQUIPMENT && !the<BagController>().hasRoomFor(type);
    });
    if (isInDungeon() && losesLoot) return askHere("背包已满，地上多余的普通装备将会丢失，是否退出？", out);
    if (myself().told<s2c::fight_state>().isOver) return out();
    if (isInDungeon()) return askHere("是否退出当前场景？", out);
    if (the<GameData>().isKuaFu()) return askHere("是否返回本服？", [] { ask(Ask::queryLeaveServer{}); });
    askHere("是否返回主城？", [out] {
      ask(Ask::setAIState{AI_STATA_NONE});  // otherwise the player would go hunting from the town
      out();
    });
  }
};
const View<HudLeaveView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace
