#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

/// Parts of the main screen that are only shown on maps with bosses.
namespace {
/// The ranks of the players who fight the public boss of this map, by damage.
class mainSDPublicBossPanel : public BaseView {
  struct Rank {
    W order, name, score;
  };
  struct {
    W own;
    RowList<Rank, i64> ranks;
  } ui = bound();

 public:
  mainSDPublicBossPanel() {
    listen<&mainSDPublicBossPanel::onRanks>();
    ui.ranks.onDraw([](Rank& row, i64 order) {
      const auto& rank = nth(ranks(), order);
      row.order->setText(std::to_string(order));
      row.name->setText(rank.name);
      row.score->setText(getFormatNum(rank.score));
    });
  }
  void updateView() {
    List orders;
    for (i64 order = 1; order <= i64(ranks().size()); ++order) orders.push_back(order);
    ui.ranks.show(orders);
    const i64 order = the<BossSystemController>().getMyPublicOrder(the<MainPlayData>().mapId);
    ui.own->setText(order ? text("我的排名：%s  伤害：%s", order, getFormatNum(nth(ranks(), order).score)) : "我的排名：未上榜");
  }

 private:
  static const std::vector<CampRank>& ranks() { return the<BossSystemController>().getPublicRankData(the<MainPlayData>().mapId); }
  void onRanks(const Event::SDRankChange&) { updateView(); }
};
const View<mainSDPublicBossPanel> panel{{.order = UI_ORDER_MAIN, .style = Style::None}};

/// Offers to revive the strongest of the map's dead bosses. Public bosses can't be revived, since each fall of one pays diamonds.
class HudRebornView : public BaseView {
  struct {
    W btnReborn;
  } ui = bound();
  i64 strongestFallen = 0;  // the boss that the button revives; 0: none
  Timer fall;               // updates the button once the player has seen the boss fall

 public:
  HudRebornView() {
    listen<&HudRebornView::onHud, &HudRebornView::onMap>();
    onClick<&HudRebornView::revive>(ui.btnReborn);
  }
  void updateView() {
    auto& bosses = the<BossSystemController>();
    const i64 map = the<MainPlayData>().mapId;
    const bool canBeRevived = !BossSystemConst::isPublicTemple(map);
    List fallen = canBeRevived ? getBossByMapId(map) : List();
    std::erase_if(fallen, [&](i64 boss) { return bosses.getBossRefreshTime(boss) == BOSS_ALIVE; });
    const auto strongest = std::ranges::max_element(fallen, {}, [](i64 boss) { return getMonster(boss)->level; });
    strongestFallen = strongest == fallen.end() ? 0 : *strongest;
    ui.btnReborn->setVisible(strongestFallen != 0);
  }

 private:
  void onHud(const Event::HudChange&) {  // the button only appears after the boss is seen to fall
    fall = after(the<SpellsUnderway>().fallEndsIn(), [this] { updateView(); });
  }
  void onMap(const Event::MapChange&) { updateView(); }
  void revive() {
    the<BossSystemController>().setSpecialReborn(strongestFallen);
    the<BossSystemController>().dealTheBossReborn1();  // asks first
  }
};
const View<HudRebornView> reborn{{.order = UI_ORDER_MAIN, .style = Style::None, .onMain = true}};
}  // namespace
