/*
 * Lists the maps of personal bosses, shows the chosen boss with its drops and requirements, and
 * sends the request to fight it. onShow sorts the maps and picks a row, showBoss fills the
 * details, and tick keeps the rows and the requirements current. The sorting, the first choice,
 * the state in each row and the button share the predicates hasLevel and hasCard, so a change
 * there reaches them all.
 */
#include "core/data/language.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"

namespace {
using PersonalMap = Found<BossMapData>;

/// The page of personal bosses. Each player fights them alone, and they revive for each player separately.
class BossGRView : public BossBase {
  struct Line {
    W self, labBossName, labBossLevel, labTime, imgIcon;
  };
  struct {
    RowList<Line, PersonalMap> bossList;
    W labMonsterName, labMonsterLevel, modelNode, labDrops;
    AwardList dropList;
    W condition1, condition2, condition3, btnChallenge, btnSet, btnAdd;
  } ui = bound();
  // Has to stay below ui: members are initialised in the order of their declaration, and this one
  // takes two widgets from ui.
  EntryItem entry{
      ui.condition2,
      ui.btnAdd,
      {.free = "<font color = #3ce50e align = left><font color='#41db21'>%s</font><font color='#f0f0f0'>内进入免卷轴</font></font>",
       .held = "<font color = %s align = left>%s: %s/%s</font>"},
      EntryItem::WhenShort};

 public:
  BossGRView() {
    using Me = BossGRView;
    listen<&Me::onNotices>();
    onClick<&Me::enter>(ui.btnChallenge);
    onClick<&Me::openNoticeSettings>(ui.btnSet);
    ui.bossList.onSelect([this](const PersonalMap& map) { showBoss(*map); });
    ui.bossList.onDraw([](Line& line, const PersonalMap& map) { drawLine(line, *map); });
  }
  void jump(std::span<const i64> path) override {
    selectByLevel(ui.bossList, path, [](auto& map) { return getMonster(map->monster_id)->level; });
  }

 private:
  // Tells something only about a map that asks for a card, so callers test req_privilege first.
  static bool hasCard(const BossMapData& map) { return ask(Ask::isJhZkorYk{map.req_privilege}); }
  static bool hasLevel(const BossMapData& map) { return bool(check_level(map.req_level)); }
  /// Where the map comes in the list, the highest rank first: bosses for a card that the player has, then open ones, bosses for other
  /// cards, and closed ones.
  static int rank(const BossMapData& map) {
    // The level plays no part here: a map whose card the player holds ranks 1 even if the level is
    // too low. isOpen tests both.
    if (map.req_privilege) return hasCard(map) ? 1 : -1;
    return hasLevel(map) ? 0 : -2;
  }

  void onShow() override {
    auto maps = getBossMapDataByBossType(GRBOSS);
    // The rank is negated because the sort ascends. A map with a held card at level 80 has the key
    // (-1, 80) and precedes an open one at level 60 with (0, 60); within a rank, lower required
    // levels come first.
    std::ranges::stable_sort(maps, {}, [](auto& map) { return std::pair(-rank(*map), map->req_level); });
    const auto ready = std::ranges::find_if(maps, [](auto& map) { return isOpen(*map) && bosses().checkGRBossIsLive(map->monster_id); });
    // Worked out before the maps are moved into the list, while the iterator still belongs to
    // them. Row 0 is the fallback when no open map has a living boss.
    const size_t row = ready == maps.end() ? 0 : size_t(ready - maps.begin());
    ui.bossList.show(std::move(maps));
    selectInSight(ui.bossList, row);
    if (ui.bossList.data().empty()) sayClosed(*ui.bossList, closedText(GRBOSS));
  }
  void onNotices(const Event::BossNoticeRed&) { ui.bossList.redraw(); }
  void tick() override {
    ui.bossList.redraw();
    showDemands();
  }

  static bool isOpen(const BossMapData& map) { return hasLevel(map) && (!map.req_privilege || hasCard(map)); }
  // False for a map that isn't open, whatever its boss does. The button therefore stays enabled
  // there, and a press can give the reason.
  static bool isBossAway(const BossMapData& map) { return isOpen(map) && !bosses().checkGRBossIsLive(map.monster_id); }
  static void showState(W label, const BossMapData& map) {
    // Only the first unmet requirement is shown, the level before the card; the boss's revival
    // matters once both are met.
    if (!hasLevel(map)) return setColoured(label, text("角色等级%s", getReqLevelStr(map.req_level)), "#ff0000");
    if (map.req_privilege && !hasCard(map)) return setColoured(label, map.req_privilege == 1 ? "周卡特权开启" : "月卡特权开启", "#ff0000");
    showRevival(label, map.monster_id, "#00ff00");
  }
  static void drawLine(Line& line, const BossMapData& map) {
    const auto monster = getMonster(map.monster_id);
    line.labBossName->setText(text("%s%s", monster->prefix, monster->name));
    line.labBossLevel->setText(getReqLevelStr(monster->level));
    line.imgIcon->setPictureName(getMonsterCircleIcon(map.monster_id));
    showState(line.labTime, map);
    line.self->redDot = bosses().check_is_show_noticRed(GRBOSS, map.monster_id);
  }
  void showBoss(const BossMapData& map) {
    const auto monster = getMonster(map.monster_id);
    ui.labMonsterName->setText(std::string(monster->name));
    ui.labMonsterLevel->setText(text("<font color='#a0a0a0'>等级：</font>%s级", monster->level));
    showBossModel(ui.modelNode, map.monster_id);
    const auto drops = dropsOf(map.monster_id);
    ui.labDrops->setVisible(!drops.empty());
    ui.dropList.show(drops);
    showDemands();
  }
  void showDemands() override {
    // The tick calls this even when no row is selected, as with an empty list.
    if (!ui.bossList.selected()) return;
    const auto& map = **ui.bossList.selected();
    const i64 stamina = getMonster(map.monster_id)->spend_phy_power;
    ui.condition1->setText(
        text("<font color = %s align = left>角色等级%s</font>", colourOfDemand(hasLevel(map)), getReqLevelStr(map.req_level)));
    // A boss that costs no stamina leaves this line empty.
    ui.condition3->setText(
        stamina ? text("<font align = left color = %s>体力值: %s</font>", colourOfDemand(getTlData().current >= stamina), stamina) : "");
    entry.show(map);
    ui.btnChallenge->setEnabled(!isBossAway(map));
    ui.btnChallenge->grey = !checkEnterBossMap(*ui.bossList.selected());  // a press says why
  }

  void enter() {
    // The requirements are checked anew at the press, and the request names the boss rather than
    // the map.
    if (const auto map = ui.bossList.selected())
      challenge<c2s::enter_personal_boss_map>(ui.btnChallenge, checkEnterBossMap(*map), (*map)->monster_id);
  }
  void openNoticeSettings() {
    List ids;
    for (auto& map : ui.bossList.data()) ids.push_back(map->monster_id);
    the<TipController>().showSetBoss(ids);
  }
};
const View<BossGRView> view;
}  // namespace
