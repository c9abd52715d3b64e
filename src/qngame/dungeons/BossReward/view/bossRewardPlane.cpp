#include "core/path/math.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossReward/BossRewardController.h"
#include "qngame/dungeons/BossSystem/BossMaps.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
/// Lists the bosses of this map that count for the accepted bounty. A touch on a row leads to the nearest living one.
class bossRewardPlane : public BaseView {
  struct Row {
    W lab_boss;
  };
  struct {
    RowList<Row, List> bosslist;
  } ui = bound();

 public:
  bossRewardPlane() {
    using Me = bossRewardPlane;
    on<Event::ModuleInfoChange, MODULE_TYPE_BOSS_REWARD, &Me::redraw>();
    listen<&Me::onBosses, &Me::onMap>();
    ui.bosslist.onDraw([](Row& row, const List& bosses) {
      const auto monster = getMonster(bosses[0]);
      row.lab_boss->setText(text("%s%s", monster ? monster->name : "",
                                 isOneAlive(bosses) ? "<font color='#00ff00'>(前往击杀)</font>" : "<font color='#ff0000'>(未刷新)</font>"));
    });
    ui.bosslist.onSelect([](const List& bosses) { goTo(bosses); });
    ui.bosslist.onClick([this](const List& bosses) {
      if (isOneAlive(bosses))
        ui.bosslist.select(bosses);
      else
        the<TipController>().showTip("BOSS未刷新");
    });
  }
  void updateView() { ui.bosslist.show(groups()); }

 private:
  static bool isOneAlive(const List& bosses) { return the<BossSystemController>().getRefashBossNum(bosses) > 0; }
  /// The groups of bosses: those with a living boss first, then by level.
  static std::vector<List> groups() {
    auto all = the<BossRewardController>().getMapRewardBoss();
    std::ranges::stable_sort(all, {}, [](const List& bosses) { return std::pair(!isOneAlive(bosses), getMonster(bosses[0])->level); });
    return all;
  }
  void redraw() {
    if (groups().empty()) return close();
    updateView();
  }
  void onBosses(const Event::Battle_BossFrush&) { redraw(); }
  void onMap(const Event::MapChange&) {
    ui.bosslist.show({});  // also clears the selection
    redraw();
  }

  /// The cell of the nearest of these bosses that is alive.
  static std::optional<MapCell> nearest(const List& bosses) {
    const auto& scene = the<SceneController>();
    const auto here = MapUtil::getGridByPixel(scene.getCurMapId(), scene.getMainPlayerPosition());
    const auto places = table<BossPosition>().group(scene.getCurMapId());
    std::optional<MapCell> found;
    for (const i64 boss : bosses) {
      const auto place = std::find_if(places.rbegin(), places.rend(), [boss](auto& each) { return each.monsterId == boss; });
      if (place == places.rend() || the<BossSystemController>().getBossRefreshTime(boss)) continue;
      const MapCell cell{place->x, place->y};
      if (!found || Math::distanceWithNoSqrt(here, cell) < Math::distanceWithNoSqrt(here, *found)) found = cell;
    }
    return found;
  }
  static void goTo(const List& bosses) {
    const auto cell = nearest(bosses);
    if (!cell) return;
    constexpr i64 thisMap = 0, stopCells = 3;  // stopCells: how far from the boss the character stops
    the<SceneController>().addMainCommandFunc([to = *cell] { the<SceneController>().orderToFight(thisMap, to, stopCells); });
  }
};
const View<bossRewardPlane> plane{{.order = UI_ORDER_MAIN, .style = Style::None}};

/// The button on the main screen that opens and closes the list of bosses. It is only shown on maps with bosses of the accepted bounty.
class HudBountyView : public BaseView {
  struct {
    W btnBounty;
  } ui = bound();

 public:
  HudBountyView() {
    using Me = HudBountyView;
    on<Event::ModuleInfoChange, MODULE_TYPE_BOSS_REWARD, &Me::updateView>();
    listen<&Me::onMap>();
    onClick<&Me::toggleList>(ui.btnBounty);
  }
  void updateView() { ui.btnBounty->setVisible(the<BossRewardController>().iscanShowPlane()); }

 private:
  void toggleList() { the<BossRewardController>().showRewardPlane(); }
  void onMap(const Event::MapChange&) { updateView(); }
};
const View<HudBountyView> button{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace
