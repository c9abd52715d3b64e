#include "core/data/gamedata.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/BossSystem/view/BossLevels.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/ways.h"
#include "qngame/world/NpcView/messages.h"

namespace {
/// An NPC who lets players into the maps of one kind.
struct BossNpc {
  i64 npc;
  BossType kind;
  std::string_view title;  // a picture of the window's title
};
constexpr BossNpc npcs[] = {{10326, FLBOSS, "ui/title/title_aysd.png"},
                            {10352, JJBOSS, "ui/title/title_jjdt.png"},
                            {10395, SXMJBOSS, "ui/title/title_sxsd.png"},
                            {10396, SQMJBOSS, "ui/title/title_sqsd.png"}};

const TabWindow window{{.name = "NpcBossBaseView"}, Frame::Window, "BOSS", {{"BOSS", "NpcBossView"}}};

/// The window of an NPC who lets players into boss maps, with the maps as floors. It first selects the map that the player has chosen in
/// the boss hall.
class NpcBossView : public BossBase {
  struct BossRow {
    W level, num;
  };
  struct Floor {
    W back, lab_ceng;
    RowList<BossRow, AlikeBosses> bossList;
  };
  struct {
    W condition, btnGoto, none, img3;
    AwardList awardList;
    RowList<Floor, i64> floors;  // its rows are maps
  } ui = bound();
  const BossNpc* npc = &npcs[0];

 public:
  NpcBossView() {
    ui.floors.onDraw([](Floor& floor, i64 mapId, size_t i) { draw(floor, mapId, i); });
    ui.floors.onSelect([this](i64 mapId) { showFloor(mapId); });
    onClick<&NpcBossView::go>(ui.btnGoto);
  }
  void updateView() { showNpc(); }
  void onClose() override { bosses().setBossMapClickId(0); }
  void jump(std::span<const i64> path) override {
    const auto wanted = path.empty() ? std::end(npcs) : std::ranges::find(npcs, path[0], &BossNpc::npc);
    if (wanted == std::end(npcs)) return;
    npc = &*wanted;
    showNpc();
  }

 private:
  void tick() override { ui.floors.redraw(); }
  void showNpc() {
    getWindow().root().text = std::string(getNpc(npc->npc)->name);
    getWindow().root().lettering = std::string(npc->title);
    ui.img3->setPictureName("bossSystem_img1.png");
    ui.img3->elsePicture = text("ui/jpg/boss/hall_%s.jpg", npc->npc);  // each NPC has a landscape of its own
    List maps;
    for (auto& map : getBossMapConfig(npc->kind))
      if (checkMapIsOpen(*map)) maps.push_back(map->mapId);
    const bool isEmpty = maps.empty();
    ui.none->setVisible(isEmpty);
    ui.btnGoto->setEnabled(!isEmpty);
    ui.condition->setText("");
    ui.awardList.show({});
    ui.floors.show(std::move(maps));
    if (isEmpty) return;
    const size_t wished = ui.floors.indexOf(bosses().getBossMapClickId());
    const size_t floor = wished < ui.floors.data().size() ? wished : 0;
    ui.floors.selectAt(floor);
    ui.floors.scrollInto(floor);
  }
  static void draw(Floor& floor, i64 mapId, size_t i) {
    floor.back->setPictureName(text("bossSystem_list%s.png", std::min<size_t>(i + 1, 3)));
    floor.lab_ceng->setText(text("%s层", toChineseNumber(i64(i) + 1)));
    floor.bossList.onDraw([isCopy = isCopyForPlayer(mapId, OwnCopies::ThreeDays)](BossRow& row, const AlikeBosses& level) {
      const i64 type = level.first->boss_type;
      const bool isOverlord = type == BossSystemConst::overlordOfGear || type == SXMJBOSS || type == SQMJBOSS;
      row.level->setText(isOverlord ? text("<font color=#ff0000>%s[%s级]%s</font>", BossSystemConst::PrefixName(type), level.first->level,
                                           BossSystemConst::LastName(type))
                                    : text("%s级BOSS", level.first->level));
      const i64 alive = isCopy ? i64(level.bosses.size()) : level.alive;  // in the player's own copy, every boss is alive
      setColoured(row.num, text("剩余：%s", alive), alive ? "#00ff55" : "#ff0000");
    });
    constexpr bool byKind = true;
    floor.bossList.show(groupAlike(getBossByMapId(mapId), byKind));
  }
  /// The requirement that the page shows for a map: the map's req_data if it has one, otherwise the level. The class-change hall always
  /// shows the level.
  static MapDemand demandOf(const BossMapData& map) {
    const auto level = bossLevelDemand(map.kind(), map.req_level);
    const bool hasLevel = level.held >= map.req_level;
    if (map.req_data <= 0 || map.kind() == FLBOSS) return {hasLevel, level.need};

    const bool isRealmHall = map.kind() == JJBOSS;
    if (isRealmHall) {  // here req_data is a tier of sponsorship, which can replace the level
      const i64 tier = map.req_data;
      return {hasLevel || ask(Ask::isActiveZanZu{tier}), text("%s或%s", level.need, TQ_NAME_DEFINT(tier))};
    }
    const auto demand = check_req_data(map.kind(), map.req_data);
    return {demand.held >= map.req_data, demand.need};
  }
  /// Shows the loot and the requirement of a map.
  void showFloor(i64 mapId) {
    const auto map = getMapDataByMapId(mapId);
    ui.awardList.show(dropsOf(topBossOf(getBossByMapId(mapId))));
    const auto demand = demandOf(*map);
    ui.condition->setText(text("进入条件：%s", Color::getColorTxt(demand.met ? "#00ff55" : "#ff0000", demand.text)));
    const bool isRealmHall = map->kind() == JJBOSS;  // there, the shown requirement alone decides
    ui.btnGoto->setEnabled(isRealmHall ? demand.met : bool(checkEnterBossMap(mapId)));
  }
  void go() {
    if (const auto mapId = ui.floors.selected()) send<c2s::enter_boss_map>(*mapId);
    closeOnArrival();
  }
};
const View<NpcBossView> view;

const NpcSpeaker keepers{[](i64 npc) {
  if (!std::ranges::count(npcs, npc, &BossNpc::npc)) return false;
  constexpr i64 onlyTab = 1;
  openAt("NpcBossBaseView", std::array{onlyTab, npc});
  return true;
}};
/// Says what the first map of an NPC asks for, while the NPC lets the player into none.
const Doorkeeper doors{[](i64 npc) -> std::string {
  const auto* keeper = std::ranges::find(npcs, npc, &BossNpc::npc);
  if (keeper == std::end(npcs)) return "";
  const auto maps = getBossMapConfig(keeper->kind);
  if (maps.empty() || canEnterAnyMap(keeper->kind)) return "";
  const std::string why = checkEnterBossMapLevel(*maps.front()).why;
  return why.empty() ? "暂未开放" : why;
}};
}  // namespace
