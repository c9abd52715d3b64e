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
};
constexpr BossNpc npcs[] = {{10326, FLBOSS}, {10352, JJBOSS}, {10395, SXMJBOSS}, {10396, SQMJBOSS}};

const TabWindow window{{.name = "NpcBossBaseView"}, Frame::Window, "BOSS", {{"BOSS", "NpcBossView"}}};

/// The window of such an NPC, with the maps as floors. It first selects the map that the player has chosen in the boss hall.
class NpcBossView : public BossBase {
  struct BossRow {
    W level, num;
  };
  struct Floor {
    W lab_ceng;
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
    ui.img3->setPictureName(text("ui/jpg/boss/hall_%s.jpg", npc->npc));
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
    const size_t wished = ui.floors.indexOf(bosses().getBossMapClickId()), floor = wished < ui.floors.data().size() ? wished : 0;
    ui.floors.selectAt(floor);
    ui.floors.scrollInto(floor);
  }
  static void draw(Floor& floor, i64 mapId, size_t i) {
    floor.lab_ceng->setText(text("第%s层", i + 1));
    floor.bossList.onDraw([isCopy = isCopyForPlayer(mapId, YoungServer::ThreeDays)](BossRow& row, const AlikeBosses& level) {
      const i64 type = level.first->boss_type;
      const bool isSpecial = type == 1 || type == SXMJBOSS || type == SQMJBOSS;
      row.level->setText(isSpecial ? text("<font color=#ff0000>%s[%s级]%s</font>", BossSystemConst::PrefixName(type), level.first->level,
                                          BossSystemConst::LastName(type))
                                   : text("%s级BOSS", level.first->level));
      const i64 alive = isCopy ? i64(level.bosses.size()) : level.alive;
      setColoured(row.num, text("剩余：%s", alive), alive ? "#00ff55" : "#ff0000");
    });
    floor.bossList.show(getBossLevels(getBossByMapId(mapId), true));
  }
  /// Shows the loot and the requirements of a map. In the realm hall, a tier of sponsorship can replace the realm.
  void showFloor(i64 mapId) {
    const auto map = getMapDataByMapId(mapId);
    const auto all = getBossByMapId(mapId);
    ui.awardList.show(all.empty() ? std::vector<Item>() : dropsOf(all.back()));
    const bool byData = map->req_data > 0 && map->kind() != JJBOSS;
    const BossDemand demand = byData ? check_req_data(map->kind(), map->req_data) : bossLevelDemand(map->kind(), map->req_level);
    bool met = demand.held >= (byData ? map->req_data : map->req_level);
    std::string other;
    if (map->kind() == JJBOSS && map->req_data > 0) {
      other = text("或%s", TQ_NAME_DEFINT(map->req_data));
      met = met || ask(Ask::isActiveZanZu{map->req_data});
    }
    ui.condition->setText(text("进入条件：%s", Color::getColorTxt(met ? "#00ff55" : "#ff0000", demand.need + other)));
    ui.btnGoto->setEnabled(map->kind() == JJBOSS ? met : bool(checkEnterBossMap(mapId)));
  }
  void go() {
    if (const auto* mapId = ui.floors.selected()) send<c2s::enter_boss_map>(*mapId);
    closeOnArrival();
  }
};
const View<NpcBossView> view;

const NpcSpeaker keepers{[](i64 npc) {
  if (!std::ranges::count(npcs, npc, &BossNpc::npc)) return false;
  openAt("NpcBossBaseView", std::array{i64(1), npc});
  return true;
}};
struct Doors {
  Doors() { replies<&Doors::isKeeperClosed>(this); }
  bool isKeeperClosed(const Ask::isKeeperClosed& q) {
    const auto letsIn = [](auto& map) { return checkMapIsOpen(*map) && checkEnterBossMapLevel(*map); };
    const auto* keeper = std::ranges::find(npcs, q.npc, &BossNpc::npc);
    return keeper != std::end(npcs) && std::ranges::none_of(getBossMapConfig(keeper->kind), letsIn);
  }
};
const Service<Doors> doors{Life::Game, 222};
}  // namespace
