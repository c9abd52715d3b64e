#include "qngame/dungeons/BossSystem/view/BossLevels.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/EquipController.h"

std::vector<AlikeBosses> getBossLevels(const List& all, bool byKind) {
  std::vector<AlikeBosses> levels;
  for (i64 boss : all) {
    const auto row = getMonster(boss);
    if (!row) continue;
    const auto isAlike = [&](const AlikeBosses& l) {
      return l.first->level == row->level && (!byKind || l.first->boss_type == row->boss_type);
    };
    auto level = std::ranges::find_if(levels, isAlike);
    if (level == levels.end()) level = levels.insert(levels.end(), {.bosses = {}, .first = &*row});
    level->bosses.push_back(boss);
  }
  for (auto& level : levels) level.alive = bosses().getRefashBossNum(level.bosses);
  std::ranges::stable_sort(levels, {}, [](auto& l) { return std::pair(l.alive == 0, l.first->level); });
  return levels;
}

namespace {
/// The page of the class-change hall: a card for each map, with the map's bosses by level.
class BossWelfareView : public BossBase {
  struct BossRow {
    W IBg, name, num;
  };
  struct Card {
    W name, back, reqlab, btn;
    RowList<BossRow, AlikeBosses> bosslist;
  };
  struct {
    RowList<Card, Found<BossMapData>> menuList;
  } ui = bound();

 public:
  BossWelfareView() {
    ui.menuList.onDraw([this](Card& card, const Found<BossMapData>& map, size_t i) { draw(card, *map, i); });
  }
  void updateView() { ui.menuList.show(getBossMapDataByBossType(FLBOSS)); }

 private:
  void tick() override { ui.menuList.redraw(); }
  static MapDemand demandOf(const BossMapData& map) {
    if (map.kind() == VIPBOSS) return {vipLevelAtDoors(myself()) >= map.min_condition, text("VIP%s", map.min_condition)};
    return {bool(check_level(map.req_level)), getReqLevelStr(map.req_level)};
  }
  void draw(Card& card, const BossMapData& map, size_t i) {
    card.name->setText(std::string(getScene(map.mapId)->name));
    card.back->setPictureName(text("ui/jpg/tzBoss/tzBoss_Item%s.jpg", i % 3 + 1));
    const auto [met, need] = demandOf(map);
    card.reqlab->setText(text("需求：%s", Color::getColorTxt(met ? "#00ff00" : "#ff0000", need)));
    card.bosslist.onDraw([](BossRow& row, const AlikeBosses& level, size_t n) {
      row.IBg->setVisible(n % 2 == 0);
      const std::string tier = getBossFrontNameByName(level.first->level);
      row.name->setText(text("%sBoss[%s级]", tier, level.first->level));
      setColoured(row.num, text("剩余：%s", level.alive), level.alive ? "#00ff00" : "#ff0000");
    });
    card.bosslist.show(getBossLevels(getBossByMapId(map)));
    card.btn->clicked = [this, &map, button = card.btn] { challenge<c2s::enter_boss_map>(button, checkEnterBossMap(map), map.mapId); };
  }
};
const View<BossWelfareView> view;
}  // namespace
