/*
 * Fills a page with groups of bosses and, for the chosen group, its drops and maps. The
 * constructor fetches the groups of one type and hands them to bossList; choosing a row leads to
 * showGroup, which passes that group's maps on to mapList. Both lists are redrawn on tick, so
 * counts and requirements are worked out anew. A press on a map ends in go.
 */
#include "qngame/dungeons/BossSystem/view/BossBase.h"

namespace {
/// The overlords, bosses that drop one family of gear, and the maps where they live.
class BossFieldView : public BossBase {
  struct Line {
    W labBossName, labBossLevel, labTime;
  };
  struct MapCell {
    W self, btnName, openTxt;
  };
  struct MapLine {
    MapCell item1, item2, item3;
  };
  // Must equal the number of cells in MapLine, because the draw callback indexes an array of those
  // cells with it.
  static constexpr size_t perLine = 3;
  struct {
    RowList<Line, Recommended> bossList;
    W labMonsterName, modelNode;
    AwardList dropList;
    RowList<MapLine, Recommended> mapList;
  } ui = bound();
  const OwnCopies copies;  // how long a new server gives each player their own copies of these maps

 public:
  BossFieldView(i64 type, OwnCopies copies) : copies(copies) {
    ui.bossList.onSelect([this](const Recommended& group) { showGroup(group); });
    ui.bossList.onDraw([this](Line& line, const Recommended& group) { drawLine(line, group); });
    ui.mapList.onDraw([this](MapLine& line, const Recommended& places) {
      const std::array cells{&line.item1, &line.item2, &line.item3};
      for (size_t i = 0; i < perLine; ++i) drawMap(*cells[i], i < places.size() ? places[i] : nullptr);
    });
    auto groups = getRecommendedBosses(type);
    // Maps whose level check the player passes come first, and both parts keep their order. This
    // has to precede show, because a group's name, level and drops are read from its first map.
    for (auto& group : groups)
      std::ranges::stable_partition(group, [](auto& place) { return bool(checkEnterBossMapLevel(place->map_id)); });
    if (groups.empty()) sayClosed(*ui.bossList, closedText(getRecommendedMaps(type)));
    ui.bossList.show(std::move(groups));
    ui.bossList.selectAt(0);
  }

 private:
  void jump(std::span<const i64> path) override {
    selectByLevel(ui.bossList, path, [](auto& group) { return getMonster(bossOf(group))->level; });
  }
  void tick() override {
    ui.bossList.redraw();
    ui.mapList.redraw();
  }
  // One boss of the first map stands for the whole group, so a group must not be empty.
  static i64 bossOf(const Recommended& group) { return nth(group.front()->monster_id, 1); }
  i64 aliveAt(const TuijianbossData& place) const {  // in the player's own copy of a map, every boss is alive
    return isCopyForPlayer(place.map_id, copies) ? std::ssize(place.monster_id) : bosses().getRefashBossNum(place.monster_id);
  }

  void drawLine(Line& line, const Recommended& group) {
    const auto monster = getMonster(bossOf(group));
    // Summed over all maps of the group: with an own copy of 4 bosses and a shared map where 1 of
    // 4 is alive, the line reads 5/8 in green.
    i64 alive = 0, all = 0;
    for (auto& place : group) {
      alive += aliveAt(*place);
      all += std::ssize(place->monster_id);
    }
    line.labBossName->setText(std::string(monster->name));
    line.labBossLevel->setText(text("%s级", monster->level));
    setColoured(line.labTime, text("%s/%s", alive, all), alive ? "#00ff00" : "#ff0000");
  }
  void showGroup(const Recommended& group) {
    const auto monster = getMonster(bossOf(group));
    ui.labMonsterName->setText(text("<font align=center>%s<font color='#e1e1e1'>[%s级]</font></font>", monster->name, monster->level));
    showBossModel(ui.modelNode, monster->id);
    ui.dropList.show(awardsOf(group.front()->drop_show));
    std::vector<Recommended> lines;
    // Cuts the maps into rows of three. Seven maps give 0 to 3, 3 to 6 and 6 to 7, where min stops
    // the last row at the end; drawMap then hides its two spare cells.
    for (size_t i = 0; i < group.size(); i += perLine)
      lines.emplace_back(group.begin() + i64(i), group.begin() + i64(std::min(group.size(), i + perLine)));
    ui.mapList.show(std::move(lines));
  }
  void drawMap(MapCell& cell, Found<TuijianbossData> place) {
    cell.self->setVisible(bool(place));
    if (!place) return;
    const auto can = checkEnterBossMapLevel(place->map_id);
    cell.btnName->setText(std::string(getScene(place->map_id)->name));
    setColoured(cell.openTxt, can ? text("%s只", aliveAt(*place)) : can.why, can ? "#aaaa7f" : "#ff0000");
    cell.self->clicked = cell.btnName->clicked = [map = place->map_id] { go(map); };
  }
  // Checks again at the press, with checkEnterBossMap instead of the level check that drawMap
  // shows, so a map drawn as open can still be refused.
  static void go(i64 mapId) {
    if (const auto can = checkEnterBossMap(mapId); !can) return refuse(can);
    // To the NPC who leads to all bosses of this kind; if there is none, to the NPC who leads to this map.
    travelTo(*getMapDataByMapId(mapId), {Road::Kind, Road::Place});
  }
};

const View<BossFieldView, 2, OwnCopies::FiveDays> equipment{{.name = "BossFieldView_1", .layout = "BossFieldView"}};
const View<BossFieldView, 3, OwnCopies::ThreeDays> zodiac{{.name = "BossFieldView_2", .layout = "BossFieldView"}};
const View<BossFieldView, 4, OwnCopies::ThreeDays> artifacts{{.name = "BossFieldView_3", .layout = "BossFieldView"}};
}  // namespace
