/*
 * Shows bosses in groups: the list picks a group, and the group fills the name, model, drops and
 * the maps to go to. Three views share the code and differ in the type of group they load and in
 * the YoungServer value that decides which maps count as the player's own copies. Each tick
 * redraws both lists, so the living counts stay current without rebuilding the groups.
 */
#include "qngame/BossSystem/view/BossBase.h"

namespace {
/// Overlords of one family of gear, and the maps on which each lives.
class BossFieldView : public BossBase {
  struct Line {
    W labBossName, labBossLevel, labTime;
  };
  struct MapCell {
    W btnName, openTxt;
  };
  struct {
    RowList<Line, Recommended> bossList;
    W labMonsterName, modelNode;
    AwardList dropList;
    RowList<MapCell, Found<TuijianbossData>> mapList;
  } ui = bound();
  const YoungServer copies;

 protected:
  // Handlers are set before the lists are filled and the first group is selected, so that the
  // first drawing and selection already reach them.
  BossFieldView(i64 type, YoungServer copies) : copies(copies) {
    ui.bossList.onSelect([this](const Recommended& group) { showGroup(group); });
    ui.bossList.onDraw([this](Line& line, const Recommended& group) { drawLine(line, group); });
    ui.mapList.onDraw([this](MapCell& cell, const auto& place) { drawMap(cell, *place); });
    ui.mapList.onClick([](const auto& place) { go(place->map_id); });
    auto groups = getRecommendedBosses(type);
    // Maps whose level check passes move to the front, and the table's order is kept within both
    // halves. This also decides which boss stands for the group, as bossOf and the drops read the
    // front map.
    for (auto& group : groups)
      std::ranges::stable_partition(group, [](auto& place) { return bool(checkEnterBossMapLevel(place->map_id)); });
    ui.bossList.show(std::move(groups));
    ui.bossList.selectAt(0);
  }

 private:
  void jump(std::span<const i64> path) override {
    // The path's first number is a boss level, not an index or an id.
    if (!path.empty()) selectWhere(ui.bossList, [&](auto& group) { return getMonster(bossOf(group))->level == path[0]; });
  }
  void tick() override {
    ui.bossList.redraw();
    ui.mapList.redraw();
  }
  // Neither the group nor its first map's monster list may be empty.
  static i64 bossOf(const Recommended& group) { return group.front()->monster_id.front(); }
  i64 aliveAt(const TuijianbossData& place) const {
    // In a copy of the player's own every boss counts as living; elsewhere the boss data tells how
    // many are.
    return isCopyForPlayer(place.map_id, copies) ? std::ssize(place.monster_id) : bosses().getRefashBossNum(place.monster_id);
  }

  void drawLine(Line& line, const Recommended& group) {
    const auto monster = getMonster(bossOf(group));
    i64 alive = 0, all = 0;
    // Sums over all maps of the group: two maps with 1 of 3 and 2 of 3 living show 3/6, in green.
    // Red appears only at 0 living.
    for (auto& place : group) alive += aliveAt(*place), all += std::ssize(place->monster_id);
    line.labBossName->setText(std::string(monster->name));
    line.labBossLevel->setText(text("%s级", monster->level));
    line.labTime->setText(Color::getColorTxt(alive ? "#00ff00" : "#ff0000", text("%s/%s", alive, all)));
  }
  void showGroup(const Recommended& group) {
    const auto monster = getMonster(bossOf(group));
    ui.labMonsterName->setText(text("<font align=center>%s<font color='#e1e1e1'>[%s级]</font></font>", monster->name, monster->level));
    showBossModel(ui.modelNode, monster->id);
    ui.dropList.show(awardsOf(group.front()->drop_show));
    ui.mapList.show(group);
  }
  void drawMap(MapCell& cell, const TuijianbossData& place) {
    const auto can = checkEnterBossMapLevel(place.map_id);
    cell.btnName->setText(std::string(getScene(place.map_id)->name));
    // A map that is out of reach shows the reason in place of the count.
    cell.openTxt->setText(can ? Color::getColorTxt("#aaaa7f", text("%s只", aliveAt(place))) : Color::getColorTxt("#ff0000", can.why));
  }
  static void go(i64 mapId) {
    // The full entry check is made on the click, while the cells show only the level check, so a
    // map that looks open can still be refused here.
    if (const auto can = checkEnterBossMap(mapId); !can) return refuse(can);
    travelTo(*getMapDataByMapId(mapId), {Road::Kind, Road::Place});
  }
};

struct BossFieldView_1 : BossFieldView {
  BossFieldView_1() : BossFieldView(2, YoungServer::FiveDays) {}
};
struct BossFieldView_2 : BossFieldView {
  BossFieldView_2() : BossFieldView(3, YoungServer::ThreeDays) {}
};
struct BossFieldView_3 : BossFieldView {
  BossFieldView_3() : BossFieldView(4, YoungServer::ThreeDays) {}
};
constexpr std::string_view layout = "ui/BossFieldView.ui";
const View<BossFieldView_1> equipment{{.layout = layout}};
const View<BossFieldView_2> zodiac{{.layout = layout}};
const View<BossFieldView_3> artifacts{{.layout = layout}};
}  // namespace
