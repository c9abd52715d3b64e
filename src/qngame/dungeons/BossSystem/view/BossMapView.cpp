#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/character/Figures.h"

namespace {
/// A map where a kind of monster lives.
struct Habitat {
  i64 map;
  std::span<const i64> monsters{};  // the bosses of this kind there; empty for elites
  bool isSame(const Habitat& o) const { return map == o.map; }
};
/// A kind of monster that the player can hunt, and the maps where it lives.
struct MonsterKind {
  std::string name;
  i64 key;  // the number that stands for it in links
  std::vector<Habitat> places;
  std::vector<Item> awards;
  i64 boss = 0;  // its picture stands beside the name; 0: no picture
  bool isSame(const MonsterKind& o) const { return name == o.name && key == o.key; }
};

/// A page with kinds of monsters at the left, and the maps of the chosen kind at the right. Each map has the number of its living monsters
/// and a button that leads there.
class MonsterKindsView : public BossBase {
  struct Line {
    W self, bossName, monster_icon;
  };
  struct MapLine {
    W mapName, count, condition, btnGoto;
  };
  struct {
    RowList<Line, MonsterKind> bossList;
    RowList<MapLine, Habitat> openMapList;
    AwardList award;
    W modelNode;
  } ui = bound();
  i64 marked = 0;  // the map whose button flashes

 protected:
  MonsterKindsView() {
    using Me = MonsterKindsView;
    listen<&Me::onBossNums, &Me::onEliteNums, &Me::onEnter>();
    ui.bossList.onSelect([this](const MonsterKind& kind) { showKind(kind); });
    ui.bossList.onClick([this](const MonsterKind& kind) {
      const auto chosen = ui.bossList.selected();
      const bool isChosenAlready = chosen && chosen->isSame(kind);  // to select it again would end the flashing of the marked map
      if (!isChosenAlready) ui.bossList.selectFirst([&](auto& each) { return each.isSame(kind); });
    });
    ui.bossList.onDraw([this](Line& line, const MonsterKind& kind) {
      line.self->setPictureName(&kind == ui.bossList.selected() ? "bossSyste_item_select.png" : "bossSyste_item_normal.png");
      line.bossName->setText(kind.name);
      line.monster_icon->setPictureName(kind.boss ? getMonsterCircleIcon(kind.boss) : "");
    });
    ui.openMapList.onDraw([this](MapLine& line, const Habitat& place) { drawMap(line, place); });
  }
  void show(std::vector<MonsterKind> all) {
    if (all.empty()) sayClosed(*ui.bossList);
    ui.bossList.show(std::move(all));
    ui.bossList.selectAt(0);
  }
  const std::vector<MonsterKind>& all() const { return ui.bossList.data(); }
  Found<MonsterKind> chosen() const { return ui.bossList.selected(); }
  i64 key() const { return chosen() ? chosen()->key : 0; }
  size_t rowOf(i64 key) const { return size_t(std::ranges::find(all(), key, &MonsterKind::key) - all().begin()); }
  /// Selects a row, and makes the button of one of its maps flash.
  void selectAndMark(size_t row, i64 map) {
    selectInSight(ui.bossList, row);
    marked = map;
    ui.openMapList.redraw();
    scrollToGoal();
  }
  virtual void forgetBossNums() {}
  virtual void requestBossNums(const MonsterKind&) {}
  virtual i64 aliveAt(const Habitat& place) const = 0;
  virtual void go(i64 map) = 0;

 private:
  void onBossNums(const Event::BossNumChanged&) { ui.openMapList.redraw(); }
  void onEliteNums(const Event::JINYING_NUM_FRUSH&) { ui.openMapList.redraw(); }
  void onEnter(const Event::EnterGameEnd&) {  // after a lost connection, the page requests the numbers again
    if (const auto chosen = ui.bossList.selected()) requestNums(*chosen);
  }
  // the player may have reached another level, turn or membership, which opens maps
  void showDemands() override { ui.openMapList.redraw(); }
  void requestNums(const MonsterKind& kind) {
    requestBossNums(kind);
    for (auto& place : kind.places) bosses().query_elite_survive_nums(place.map);
  }
  void showKind(const MonsterKind& kind) {
    marked = 0;
    forgetBossNums();
    requestNums(kind);
    ui.openMapList.show(kind.places);
    ui.award.show(kind.awards);
    const i64 look = kind.boss ? getMonster(kind.boss)->look : kind.key;  // the key of elites is their look
    addModelInWidget(ui.modelNode, look);
    scrollToGoal();
  }
  /// Scrolls to the marked map or, if none is marked, to the last map that the player may enter.
  void scrollToGoal() {
    constexpr size_t inSight = 4;
    const auto isGoal = [this](i64 map) { return marked ? map == marked : bool(checkEnterBossMapLevel(map)); };
    const auto& places = ui.openMapList.data();
    size_t goal = 0;
    for (size_t i = 0; i < places.size(); ++i)
      if (isGoal(places[i].map)) goal = i;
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

/// The page of field bosses. Links name a kind by its level.
class BossMapView : public MonsterKindsView {
 public:
  BossMapView() { listen<&BossMapView::onFlush>(); }
  void updateView() {
    std::vector<MonsterKind> kinds;
    constexpr i64 fieldBosses = 1;
    for (auto& places : getRecommendedBosses(fieldBosses)) {
      const auto monster = getMonster(nth(places.front()->monster_id, 1));
      MonsterKind kind{.name = text("%s[%s级]", monster->name, monster->level),
                       .key = monster->level,
                       .places = {},
                       .awards = awardsOf(places.front()->drop_show),
                       .boss = monster->id};
      for (auto& place : places) kind.places.push_back({place->map_id, place->monster_id});
      kinds.push_back(std::move(kind));
    }
    show(std::move(kinds));
  }
  void jump(std::span<const i64> path) override {
    if (path.empty() || all().empty()) return;
    constexpr i64 noMap = 0;
    const size_t row = rowOf(path[0]);
    if (row < all().size())
      selectAndMark(row, all()[row].places.front().map);
    else
      selectAndMark(0, noMap);
  }

 private:
  /// When bosses have fallen or are back, requests their numbers again.
  void onFlush(const Event::Battle_BossFrush& e) {
    if (const auto kind = chosen())
      for (auto& place : kind->places)
        if (std::ranges::count(e.mapid, place.map)) bosses().queryBossNumsWithMapId(place.map);
  }
  void forgetBossNums() override { bosses().clearBossNumData(); }
  void requestBossNums(const MonsterKind& kind) override {
    for (auto& place : kind.places) bosses().queryBossNumsWithMapId(place.map);
  }
  i64 aliveAt(const Habitat& place) const override {  // in the player's own copy of a map, every boss is alive
    return isCopyForPlayer(place.map) ? std::ssize(place.monsters) : bosses().getAliveBossNum(place.monsters);
  }
  void go(i64 mapId) override {
    if (const auto can = checkEnterBossMap(mapId); !can) return refuse(can);
    const auto map = getMapDataByMapId(mapId);
    const bool isEnteredAtOnce = map->kind() == YWBOSS;  // to others, an NPC leads, whose window then shows this map first
    travelTo(*map, {isEnteredAtOnce ? Road::Event : Road::Place});
  }
};

/// The page of elite monsters, grouped by their looks.
class BossInfoView : public MonsterKindsView {
 public:
  void updateView() {
    std::vector<MonsterKind> elites;
    for (auto& elite : BossSystemConst::ELITE_BOSS_INFO()) {
      if (!checkMapIsOpen(elite)) continue;
      elites.push_back(
          {.name = std::string(elite.title_name), .key = elite.look, .places = {}, .awards = awardsOf(elite.ELITE_BOSS_REWARD)});
      for (i64 map : elite.mapIds) elites.back().places.push_back({map});
    }
    show(std::move(elites));
  }
  /// `path` holds the look of an elite and, perhaps, a map. Look 0 stands for the last elite that the player can reach.
  void jump(std::span<const i64> path) override {
    if (path.empty() || all().empty()) return;
    const i64 look = path[0];
    const i64 map = path.size() > 1 ? path[1] : 0;
    if (look) {
      const auto row = findLastRow([look](const MonsterKind& elite) { return elite.key == look; });
      selectAndMark(row.value_or(0), map);
    } else if (const auto row = findLastRow(canReach)) {
      constexpr i64 noMap = 0;
      selectAndMark(*row, noMap);
    }
  }

 private:
  static bool canReach(const MonsterKind& elite) {
    return std::ranges::any_of(elite.places, [](auto& place) { return bool(checkEnterBossMapLevel(place.map)); });
  }
  template <class Test> std::optional<size_t> findLastRow(Test isWanted) const {
    for (size_t row = all().size(); row-- > 0;)
      if (isWanted(all()[row])) return row;
    return {};
  }
  i64 aliveAt(const Habitat& place) const override {
    constexpr i64 inCopies = 20;  // how many elites of each look are in a copy
    return isCopyForPlayer(place.map) ? inCopies : bosses().getMapJinYingNum(place.map, key());
  }
  void go(i64 mapId) override { travelTo(*getMapDataByMapId(mapId), {Road::Elite, Road::Copy, Road::Kind, Road::Inside}); }
};

const View<BossMapView> levels;
const View<BossInfoView> elites{{.layout = "BossMapView"}};
}  // namespace
