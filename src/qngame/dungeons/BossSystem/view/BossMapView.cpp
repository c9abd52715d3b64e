#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/character/Figures.h"

namespace {
/// A kind of monster, and the maps where it lives.
struct Habitat {
  i64 map;
  std::span<const i64> monsters{};
  bool isSame(const Habitat& o) const { return map == o.map; }
};
struct Quarry {
  std::string name;
  i64 key;  // the number that stands for it in links
  std::vector<Habitat> places;
  std::vector<Item> awards;
  i64 boss = 0;  // its picture stands beside the name; 0: no picture
  bool isSame(const Quarry& o) const { return name == o.name && key == o.key; }
};

/// A page with kinds of monsters at the left. At the right are the maps of the chosen kind, with the number of living ones and the way
/// there.
class QuarryView : public BossBase {
  struct Line {
    W self, bossName, monster_icon;
  };
  struct MapLine {
    W mapName, count, condition, btnGoto;
  };
  struct {
    RowList<Line, Quarry> bossList;
    RowList<MapLine, Habitat> openMapList;
    AwardList award;
    W modelNode;
  } ui = bound();
  i64 marked = 0;  // the map whose button flashes

 protected:
  QuarryView() {
    using Me = QuarryView;
    listen<&Me::onBossNums, &Me::onEliteNums, &Me::onEnter>();
    ui.bossList.onSelect([this](const Quarry& quarry) { showQuarry(quarry); });
    ui.bossList.onClick([this](const Quarry& quarry) {
      if (quarry.key != key()) ui.bossList.selectAt(size_t(std::ranges::find(all(), quarry.key, &Quarry::key) - all().begin()));
    });
    ui.bossList.onDraw([this](Line& line, const Quarry& quarry) {
      line.self->setPictureName(&quarry == ui.bossList.selected() ? "bossSyste_item_select.png" : "bossSyste_item_normal.png");
      line.bossName->setText(quarry.name);
      line.monster_icon->setPictureName(quarry.boss ? getMonsterCircleIcon(quarry.boss) : "");
    });
    ui.openMapList.onDraw([this](MapLine& line, const Habitat& place) { drawMap(line, place); });
  }
  void show(std::vector<Quarry> all) {
    ui.bossList.show(std::move(all));
    ui.bossList.selectAt(0);
  }
  const std::vector<Quarry>& all() const { return ui.bossList.data(); }
  const Quarry* chosen() const { return ui.bossList.selected(); }
  i64 key() const { return chosen() ? chosen()->key : 0; }
  /// Selects a row, and makes the button of one of its maps flash.
  void point(size_t row, i64 map) {
    selectInSight(ui.bossList, row);
    marked = map;
    ui.openMapList.redraw();
    scrollToGoal();
  }
  virtual void askFor(const Quarry&) {}
  virtual i64 aliveAt(const Habitat& place) const = 0;
  virtual void go(i64 map) = 0;

 private:
  void onBossNums(const Event::BossNumChanged&) { ui.openMapList.redraw(); }
  void onEliteNums(const Event::JINYING_NUM_FRUSH&) { ui.openMapList.redraw(); }
  void onEnter(const Event::EnterGameEnd&) {  // after a lost connection, the page requests the numbers again
    if (const auto* chosen = ui.bossList.selected()) askWhoIsAlive(*chosen);
  }
  // the player may have reached another level, turn or membership, which opens maps
  void showDemands() override { ui.openMapList.redraw(); }
  void askWhoIsAlive(const Quarry& quarry) {
    askFor(quarry);
    for (auto& place : quarry.places) bosses().query_elite_survive_nums(place.map);
  }
  void showQuarry(const Quarry& quarry) {
    marked = 0;
    askWhoIsAlive(quarry);
    ui.openMapList.show(quarry.places);
    ui.award.show(quarry.awards);
    addModelInWidget(ui.modelNode, quarry.boss ? getMonster(quarry.boss)->look : quarry.key);
    scrollToGoal();
  }
  /// Scrolls to the marked map or, if none is marked, to the last map that the player may enter.
  void scrollToGoal() {
    constexpr size_t inSight = 4;
    const auto& places = ui.openMapList.data();
    size_t goal = 0;
    for (size_t i = 0; i < places.size(); ++i)
      if (marked ? places[i].map == marked : bool(checkEnterBossMapLevel(places[i].map))) goal = i;
    ui.openMapList.scrollTo(goal < inSight ? 0 : goal - 1);
  }
  void drawMap(MapLine& line, const Habitat& place) {
    const i64 alive = aliveAt(place);
    const auto can = checkEnterBossMapLevel(place.map);
    line.mapName->setText(std::string(getScene(place.map)->name));
    setColoured(line.count, std::to_string(alive), alive ? "#41db21" : "#ff0000");
    line.condition->setText(text("<font align = center color=%s>%s</font>", can ? "#00ff55" : "#ff0000", can ? "可进入" : can.why));
    line.btnGoto->setEnabled(bool(can));
    line.btnGoto->flash(place.map == marked);
    line.btnGoto->clicked = [this, map = place.map] { go(map); };
  }
};

/// The page of level bosses, grouped by ranges of levels.
class BossMapView : public QuarryView {
 public:
  BossMapView() { listen<&BossMapView::onFlush>(); }
  void updateView() {
    std::vector<Quarry> bands;
    for (auto& places : getRecommendedBosses(1)) {
      const auto monster = getMonster(places.front()->monster_id.front());
      Quarry band{text("%s[%s级]", monster->name, monster->level), monster->level, {}, awardsOf(places.front()->drop_show), monster->id};
      for (auto& place : places) band.places.push_back({place->map_id, place->monster_id});
      bands.push_back(std::move(band));
    }
    show(std::move(bands));
  }
  void jump(std::span<const i64> path) override {
    if (path.empty() || all().empty()) return;
    const auto band = std::ranges::find(all(), path[0], &Quarry::key);
    if (band == all().end())
      point(0, 0);
    else
      point(size_t(band - all().begin()), band->places.front().map);
  }

 private:
  /// When bosses have fallen or are back, requests their numbers again.
  void onFlush(const Event::Battle_BossFrush& e) {
    if (const auto* band = chosen())
      for (auto& place : band->places)
        if (std::ranges::count(e.mapid, place.map)) bosses().queryBossNumsWithMapId(place.map);
  }
  void askFor(const Quarry& band) override {
    bosses().clearBossNumData();
    for (auto& place : band.places) bosses().queryBossNumsWithMapId(place.map);
  }
  i64 aliveAt(const Habitat& place) const override {
    return isCopyForPlayer(place.map) ? std::ssize(place.monsters) : bosses().getAliveBossNum(place.monsters);
  }
  void go(i64 mapId) override {
    if (const auto can = checkEnterBossMap(mapId); !can) return refuse(can);
    const auto map = getMapDataByMapId(mapId);
    travelTo(*map, {map->kind() == YWBOSS ? Road::Event : Road::Place});
  }
};

/// The page of elite monsters, grouped by their looks.
class BossInfoView : public QuarryView {
 public:
  void updateView() {
    std::vector<Quarry> elites;
    for (auto& elite : BossSystemConst::ELITE_BOSS_INFO()) {
      if (!checkMapIsOpen(elite)) continue;
      elites.push_back({std::string(elite.title_name), elite.look, {}, awardsOf(elite.ELITE_BOSS_REWARD)});
      for (i64 map : elite.mapIds) elites.back().places.push_back({map});
    }
    show(std::move(elites));
  }
  /// `path` holds a look and, perhaps, a map. Look 0 stands for the last elite that the player can reach.
  void jump(std::span<const i64> path) override {
    if (path.empty() || all().empty()) return;
    const auto open = [](const Habitat& place) { return bool(checkEnterBossMapLevel(place.map)); };
    std::optional<size_t> row;
    for (size_t i = 0; i < all().size(); ++i)
      if (path[0] ? all()[i].key == path[0] : std::ranges::any_of(all()[i].places, open)) row = i;
    if (row || path[0]) point(row.value_or(0), path.size() > 1 ? path[1] : 0);
  }

 private:
  i64 aliveAt(const Habitat& place) const override {
    constexpr i64 inCopies = 20;
    return isCopyForPlayer(place.map) ? inCopies : bosses().getMapJinYingNum(place.map, key());
  }
  void go(i64 mapId) override { travelTo(*getMapDataByMapId(mapId), {Road::Elite, Road::Copy, Road::Kind, Road::Inside}); }
};

const View<BossMapView> levels;
const View<BossInfoView> elites{{.layout = "BossMapView"}};
}  // namespace
