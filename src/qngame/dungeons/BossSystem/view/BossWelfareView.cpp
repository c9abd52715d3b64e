/*
 * Shows a card for each map of the class-change hall, listing its bosses in groups with the number
 * still alive. groupAlike groups plain boss ids by level, and by kind if asked; groupByRows
 * follows the config rows instead. Both finish in inOrder, which counts and sorts. Each tick
 * redraws the cards and so repeats grouping and counting, which keeps the numbers current.
 */
#include "qngame/dungeons/BossSystem/view/BossLevels.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/EquipController.h"

/// Counts how many bosses of each group are alive, and puts the groups in their order.
static std::vector<AlikeBosses> inOrder(std::vector<AlikeBosses> groups) {
  // Must come before the sort, whose key reads alive.
  for (auto& group : groups) group.alive = bosses().getRefashBossNum(group.bosses);
  // False sorts before true, so groups with living bosses come first, each part by rising level.
  // Level 80 with 0 alive, 100 with 2 and 90 with 1 become 90, 100, 80. Equal keys keep their
  // earlier order.
  std::ranges::stable_sort(groups, {}, [](auto& group) { return std::pair(group.alive == 0, group.first->level); });
  return groups;
}
std::vector<AlikeBosses> groupAlike(const List& all, bool byKind) {
  std::vector<AlikeBosses> groups;
  for (i64 boss : all) {
    const auto row = getMonster(boss);
    if (!row) continue;
    const auto isAlike = [&](const AlikeBosses& group) {
      return group.first->level == row->level && (!byKind || group.first->boss_type == row->boss_type);
    };
    auto group = std::ranges::find_if(groups, isAlike);
    // Takes the iterator that insert returns, because a growing vector may move its elements and
    // make the old one invalid.
    if (group == groups.end()) group = groups.insert(groups.end(), {.bosses = {}, .first = &*row});
    group->bosses.push_back(boss);
  }
  return inOrder(std::move(groups));
}
/// The map's bosses as the rows of BossGroupData group them: those of rows with the same monster_level belong together.
static std::vector<AlikeBosses> groupByRows(const BossMapData& map) {
  if (map.monster_id) return groupAlike({map.monster_id});  // its only boss stands in no such row
  std::map<i64, AlikeBosses> levels;
  for (auto& row : getBossGroupDataById(map.suoyin_id))
    for (const i64 boss : row.monster_id) {
      const auto monster = getMonster(boss);
      if (!monster) continue;
      // Created after the monster is known to exist, so no group stays without a first, which
      // inOrder dereferences. The key is the row's monster_level, while the level shown and sorted
      // by is that of the first monster.
      auto& group = levels[row.monster_level];
      if (!group.first) group.first = &*monster;
      group.bosses.push_back(boss);
    }
  std::vector<AlikeBosses> groups;
  for (auto& [level, group] : levels) groups.push_back(group);
  return inOrder(std::move(groups));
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
    // For VIP maps min_condition is a VIP level; other maps ask for the character's level.
    if (map.kind() == VIPBOSS) return {vipLevelAtDoors(myself()) >= map.min_condition, text("VIP%s", map.min_condition)};
    return {bool(check_level(map.req_level)), getReqLevelStr(map.req_level)};
  }
  void draw(Card& card, const BossMapData& map, size_t i) {
    card.name->setText(std::string(getScene(map.mapId)->name));
    // Three backgrounds take turns: cards 0, 1, 2 get pictures 1, 2, 3, and card 3 gets 1 again.
    card.back->setPictureName(text("ui/jpg/tzBoss/tzBoss_Item%s.jpg", i % 3 + 1));
    const auto [met, need] = demandOf(map);
    card.reqlab->setText(text("需求：%s", Color::getColorTxt(met ? "#00ff00" : "#ff0000", need)));
    card.bosslist.onDraw([](BossRow& row, const AlikeBosses& group, size_t n) {
      row.IBg->setVisible(n % 2 == 0);
      const std::string tier = getBossFrontNameByName(group.first->level);
      row.name->setText(text("%sBoss[%s级]", tier, group.first->level));
      setColoured(row.num, text("剩余：%s", group.alive), group.alive ? "#00ff00" : "#ff0000");
    });
    card.bosslist.show(groupByRows(map));
    card.btn->grey = !checkEnterBossMap(map);  // a press says why
    // Keeps a reference to the map's data, which must therefore outlive the button. The check runs
    // again at the press, as things may have changed since the last redraw.
    card.btn->clicked = [this, &map, button = card.btn] { challenge<c2s::enter_boss_map>(button, checkEnterBossMap(map), map.mapId); };
  }
};
const View<BossWelfareView> view;
}  // namespace
