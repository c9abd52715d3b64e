#include "core/data/gamedata.h"
#include "core/data/language.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Kuafu/messages.h"
#include "qngame/world/Scene/orders.h"

namespace {
constexpr i64 middleHall = 2086, emperorsTomb = 2087, firstMap = 2080;

/// Bosses of the same look, which the page shows together.
struct BossGroup {
  i64 look, level;
  List ids;
  bool isSame(const BossGroup& o) const { return look == o.look; }
};
/// Groups a floor's bosses by look. Only guards share a look: they come after the other bosses. Higher levels come before lower ones.
std::vector<BossGroup> getNewBossGroup(const List& ids) {
  std::vector<BossGroup> groups;
  for (i64 boss : ids) {
    const auto monster = getMonster(boss);
    auto group = std::ranges::find(groups, monster->look, &BossGroup::look);
    if (group == groups.end()) group = groups.insert(group, {monster->look, monster->level, {}});
    group->ids.push_back(boss);
  }
  std::ranges::stable_sort(groups, {}, [](auto& g) {
    const bool areGuards = g.ids.size() > 1;
    return std::pair(areGuards, -g.level);
  });
  return groups;
}
std::string nameOf(const BossGroup& group) {
  const auto monster = getMonster(group.ids.front());
  if (monster->boss_type != HLBOSS) return text("%s(%s级)", monster->name, monster->level);
  return text("<font color=#ff0000>%s%s%s", BossSystemConst::PrefixName(HLBOSS), monster->name, BossSystemConst::LastName(HLBOSS));
}
std::string stateOf(const BossGroup& group) {
  const i64 alive = bosses().getRefashBossNum(group.ids);
  const auto back = revivalOf(group.ids.front());
  const bool isGreatBoss = getMonster(group.ids.front())->boss_type == HLBOSS;  // these come each day at 16:15
  if (isGreatBoss && !back.isBack) return Color::getColorTxt("#ff0000", back.left ? back.text : "16:15刷新");
  return text("<font color=%s> 剩余：%s</font>", alive ? "#00ff55" : "#ff0000", alive);
}

/// The imperial tomb as the players of one camp see it: two floors that belong to their camp, and above them the halls for all camps.
class BossHLView : public BossBase {
  struct Line {
    W level, num;
  };
  struct Floor {
    W self, title, desc;
    RowList<Line, BossGroup> bossList;
  };
  struct {
    RowList<Floor, i64> menu;  // its rows are maps
    AwardList awardList;
    W condition, tlz, toll, modelNode;
    LabelButton btnGoto;
  } ui = bound();
  const BossSystemConst::BossCamp& camp;
  std::string tip_name;  // the boss that must fall to open the chosen floor

 public:
  explicit BossHLView(size_t tab) : camp(BossSystemConst::HL_BOSS_INFO()[tab]) {
    onClick<&BossHLView::onBtnGotoClick>(ui.btnGoto.self);
    ui.menu.onDraw([](Floor& floor, i64 map, size_t row) {
      floor.self->setPictureName(text("bossSystem_list%s.png", std::min<size_t>(row + 1, 3)));
      drawFloor(floor, map);
    });
    ui.menu.onSelect([this](i64 map) { showFloor(map); });
    ui.menu.show({camp.mapIds.begin(), camp.mapIds.end()});
    ui.menu.selectAt(0);
  }

 private:
  void tick() override {
    ui.menu.redraw();
    if (const auto chosen = ui.menu.selected()) showGate(*chosen);
    showDemands();
  }
  static void drawFloor(Floor& floor, i64 map) {
    const List all = getBossByMapId(map);
    floor.title->setPictureName(BossSystemConst::BOSS_HL_LIST(map).title);
    floor.title->setText(std::string(getScene(map)->name));
    floor.bossList.onDraw([](Line& line, const BossGroup& group) {
      line.level->setText(nameOf(group));
      line.num->setText(text("<font align=right>%s</font>", stateOf(group)));
    });
    floor.bossList.show(getNewBossGroup(all));
    const auto note = map == emperorsTomb ? getDropShowData(topBossOf(all)) : std::nullopt;  // the other floors show none
    floor.desc->setText(note ? text("<font align=center>%s</font>", lang(note->desc_type)) : "");
  }

  /// The requirements for a floor. On the floors of other camps, players need the stage of samsara that the hall above asks for.
  BossMapData demandsOf(const BossMapData& map) const {
    const bool visitor = map.mapId < middleHall && ask(Ask::getCamp{the<GameData>().getKuaFuServerID()}) != camp.camp;
    BossMapData asked = map;
    if (const auto hall = getMapDataByMapId(middleHall); visitor && hall) asked.req_level = hall->req_level;
    return asked;
  }
  void showFloor(i64 mapId) {
    const List all = getBossByMapId(mapId);
    ui.awardList.show(dropsOf(topBossOf(all)));
    addModelInWidget(ui.modelNode, all.empty() ? 0 : getNewBossGroup(all).front().look);
    const auto map = getMapDataByMapId(mapId);
    if (!map) return;
    const i64 tier = demandsOf(*map).req_level;
    const auto demand = check_condition(map->kind(), tier);
    ui.condition->setText(
        text("<font align=center><font color=%s>%s</font></font>", demand.held >= tier ? "#00ff55" : "#ff0000", demand.need));
    showGate(mapId);
    showPrice(*map);
  }
  void showDemands() override {
    const auto chosen = ui.menu.selected();
    if (const auto map = getMapDataByMapId(chosen ? *chosen : 0)) showPrice(*map);
  }
  void showPrice(const BossMapData& map) {
    const auto colour = the<MainPlayData>().has(YuanBao, map.req_money) ? "#09c300" : "#ff0000";
    std::string price;
    if (map.req_money)
      price =
          text("<font align=left>消耗元宝：<img src ='common_gold.png'  valign = center color='#ffffff' ></img><font color=%s>%s</font>",
               colour, map.req_money);
    ui.tlz->setText(price);
    ui.btnGoto.self->grey = !checkGo(map);  // a press says why
    showToll(map.mapId);
  }
  /// Shows how much stamina each boss or guard takes when it falls. A player who has less gets no loot.
  void showToll(i64 mapId) {
    std::set<i64> tolls;
    for (i64 boss : getBossByMapId(mapId)) tolls.insert(getMonster(boss)->spend_phy_power);
    const i64 most = tolls.empty() ? 0 : *tolls.rbegin();
    const std::string amount = tolls.size() > 1 ? text("%s至%s", *tolls.begin(), most) : text("%s", most);
    ui.toll->setText(most ? Color::getNeedTxt(getTlData().current >= most, text("击杀BOSS消耗%s点体力", amount)) : "");
  }
  /// The emperor's tomb is open while the keeper of the middle hall is dead; all other floors are always open.
  void showGate(i64 mapId) {
    tip_name.clear();
    if (mapId != emperorsTomb) return ui.btnGoto.lab->setText("前往挑战");
    const auto keepers = getNewBossGroup(getBossByMapId(middleHall));
    const i64 keeper = keepers.empty() ? 0 : keepers.front().ids.front();
    const bool fallen = keeper && bosses().getBossRefreshTime(keeper) == BOSS_KILLED;
    ui.btnGoto.lab->setText(fallen ? "已开启" : "未开启");
    if (keeper && !fallen) tip_name = getMonster(keeper)->name;
  }

  static bool isInside() {  // whether the player is inside, and so has paid already
    const i64 here = the<MainPlayData>().mapId;
    return here >= firstMap && here <= emperorsTomb;
  }
  Can checkGo(const BossMapData& map) const {
    const bool isGuarded = !tip_name.empty();
    if (isGuarded) return text("击杀%s后开启", tip_name);
    if (const auto can = checkEnterBossMap(demandsOf(map)); !can) return can;
    return isInside() || the<MainPlayData>().has(YuanBao, map.req_money) ? Can() : Can("元宝不足");
  }
  void onBtnGotoClick() {
    const auto mapId = ui.menu.selected();
    const auto map = mapId ? getMapDataByMapId(*mapId) : nullptr;
    if (!map) return refuse("未找到地图数据");
    if (const auto can = checkGo(*map); !can) return refuse(can);
    if (!isInside()) ask(Ask::enterKuaFuCampMap{});
    const auto goal = BossSystemConst::BOSS_HL_LIST(*mapId);
    const double journey = the<GameData>().isKuaFu() ? 1 : 3;  // seconds until the player has arrived in the tomb
    const auto fight = [] { ask(Ask::setAIState{AI_STATA_KILLLMONSTER}); };
    bosses().delayToFindBoss(*mapId, goal.x, goal.y, fight, journey);
    bosses().closeBossPanelView();
  }
};

const View<BossHLView, 0> qin{{.name = "BossHLQinView", .layout = "BossHLView"}};
const View<BossHLView, 1> han{{.name = "BossHLHanView", .layout = "BossHLView"}};
const View<BossHLView, 2> tang{{.name = "BossHLTanView", .layout = "BossHLView"}};
}  // namespace
