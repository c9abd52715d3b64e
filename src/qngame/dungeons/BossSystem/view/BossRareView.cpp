/*
 * Shows bosses as a menu of two levels, tiers and their bosses, with the details of the chosen
 * one. The same class serves two kinds of bosses, and `kind` decides which requirements, marks and
 * buttons appear. onShow() loads the tiers and opens one; opening a tier selects its first boss,
 * which leads to showBoss(). After that, tick() renews what depends on time, and events redraw the
 * menu and the requirements. The choice is kept only in the menu, and getBoss() reads it from
 * there.
 */
#include "core/ui/menu.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The page of bosses in tiers that open one after the other: bosses of reincarnation, or bosses of the combo set.
class BossRareView : public BossBase {
  struct TierLine {
    W self, title;
  };
  struct BossLine {
    W self, bossName, flag;
  };
  struct {
    widgetMenu<TierLine, BossTier, BossLine, i64> bossList;
    W labMonsterName, labMonsterLevel, modelNode, timeBg, refreshTime;
    AwardList dropList, awardList;
    W labPrizes;
    std::array<W, 4> condition;
    W btnChallenge, btnSet, btnAdd, btnReborn;
  } ui = bound();
  // Takes its widgets from `ui`, so it has to be declared after it: members are initialised in the
  // order of their declaration.
  EntryItem entry{ui.condition[2],
                  ui.btnAdd,
                  {.free = "<font color='#41db21'>%s</font><font color='#f0f0f0'>内进入免卷轴</font>",
                   .held = "<font color = %s >%s: %s/%s</font>",
                   .line = "<font align = left>%s</font>"}};
  const BossType kind;
  // Has the same order as the groups of the menu, so a position in here also serves as the index
  // for openGroup().
  std::vector<BossTier> tiers;

 public:
  explicit BossRareView(BossType kind) : kind(kind) {
    using Me = BossRareView;
    listen<&Me::onNotices, &Me::onDemands>();
    onClick<&Me::enter>(ui.btnChallenge);
    onClick<&Me::openNoticeSettings>(ui.btnSet);
    onClick<&Me::revive>(ui.btnReborn);
    ui.bossList.onDrawFirst([this](TierLine& line, const BossTier& tier) { drawTier(line, tier); });
    ui.bossList.onDrawSecond([this](BossLine& line, i64 boss) { drawBoss(line, boss); });
    // Relies on each tier having at least one boss; front() of an empty list would be undefined.
    ui.bossList.onOpen([this](const BossTier& tier) { ui.bossList.select(tier.bossIds.front()); });
    ui.bossList.onSelect([this](i64 boss) { showBoss(boss); });
  }

 private:
  void onShow() override {
    tiers = getReachedAndNextTiers(BossSystemConst::BOSS_VIEW_GROUP(kind));
    std::vector<decltype(ui.bossList)::Group> menu;
    for (auto& tier : tiers) menu.push_back({tier, tier.bossIds});
    ui.bossList.show(std::move(menu));
    if (tiers.empty()) return sayClosed(root().child("bossList"), closedText(kind));
    // The first boss speaks for its whole tier. If its map has a min_condition of 3 and the player
    // holds 2, the tier counts as closed.
    const auto isOpen = [](const BossTier& tier) {
      const auto map = getMapDataByBossId(tier.bossIds.front());
      return check_condition(map->kind(), map->min_condition).held >= map->min_condition;
    };
    ui.bossList.openGroup(lastBeforeFirstClosed(tiers, isOpen));
    if (kind == ZSBOSS) askForScrolls();  // the notices of these bosses depend on the answer
  }
  void askForScrolls() {
    List maps;
    for (auto& tier : tiers)
      for (i64 each : tier.bossIds) maps.push_back(getMapIdByBossId(each));
    send<c2s::query_need_item_type>(maps);
  }
  /// Opens the tier that begins with a boss of this level. Only links to bosses of reincarnation name one.
  void jump(std::span<const i64> path) override {
    if (path.empty() || kind != ZSBOSS) return;
    const i64 level = path[0];
    // Only the first boss of each tier is compared. A level that no tier begins with leaves the
    // menu as it is.
    const auto tier = std::ranges::find_if(tiers, [&](auto& t) { return getMonster(t.bossIds.front())->level == level; });
    if (tier != tiers.end()) ui.bossList.openGroup(size_t(tier - tiers.begin()));
  }

  void drawTier(TierLine& line, const BossTier& tier) {
    line.title->setText(BossSystemConst::BOSS_VIEW_NAME(kind, i64(tier.number)));
    line.self->redDot = std::ranges::any_of(tier.bossIds, [this](i64 boss) { return bosses().check_is_show_noticRed(kind, boss); });
  }
  void drawBoss(BossLine& line, i64 boss) {
    const auto monster = getMonster(boss);
    // A refresh time of 0 means that the boss is alive; any other value means that it is still
    // away.
    const bool alive = !bosses().getBossRefreshTime(boss);
    setColoured(line.bossName, text("%s[%s级]", monster->name, monster->level), alive ? "#9a795e" : "#969696");
    line.self->setPictureName(boss == getBoss() ? "bossSyste_item_select.png" : "bossSyste_item_normal.png");
    line.flag->setVisible(kind == HJBOSS && bosses().needsNoScroll(getMapIdByBossId(boss)));
    line.self->redDot = bosses().check_is_show_noticRed(kind, boss);
  }

  // ---- the chosen boss
  i64 getBoss() const { return ui.bossList.getSelected() ? *ui.bossList.getSelected() : 0; }  // the chosen boss; 0: none
  // showDemands() comes before tick(), so that `entry` already has the new boss's map when its own
  // tick runs.
  void showBoss(i64 boss) {
    const auto monster = getMonster(boss);
    ui.labMonsterName->setText(std::string(monster->name));
    ui.labMonsterLevel->setText(text("<font color='#a0a0a0'>等级：</font>%s级", monster->level));
    showBossModel(ui.modelNode, boss);
    ui.dropList.show(dropsOf(boss));
    const auto prizes = getMapDataByBossId(boss)->owner_prize_types;
    ui.labPrizes->setVisible(!prizes.empty());
    ui.awardList.show(awardsOf(prizes));
    showDemands();
    tick();
  }
  // Can also run while no boss is chosen. The checks of `boss` below then stop the map lookups for
  // 0, which leaves the revive button hidden and the challenge button not grey.
  void tick() override {
    ui.bossList.redraw();
    entry.tick();
    const i64 boss = getBoss();
    const auto back = revivalOf(boss);
    ui.timeBg->setVisible(back.left > 0);
    ui.refreshTime->setText(text("<font color='#ff0000'>%s</font>复活", back.text));
    const bool isDead = boss && bosses().getBossRefreshTime(boss);
    // on maps that ask for a level, as all do today, only the button of the main screen revives the boss
    const bool canRevive = kind == HJBOSS && isDead && !getMapDataByBossId(boss)->req_level;
    ui.btnReborn->setVisible(canRevive);
    ui.btnReborn->flash(canRevive && bosses().isNeedShowTheLightCircle());
    ui.btnChallenge->grey = boss && !canEnter(boss);  // a press says why
  }
  void showDemands() override {
    if (!getBoss()) return;
    const auto map = getMapDataByBossId(getBoss());
    const auto cost = map->showsStamina() ? detector_req_spend_type(*map) : textOfTokens(*map);
    const std::string scrolls;  // empty for now: entry.show() writes this line below
    // Both variants keep `scrolls` at index 2, since `entry` is bound to condition[2]. The second
    // one has only three requirements and is filled up with an empty string, so that both arrays
    // have the same type and the fourth label is cleared.
    const std::array lines = kind == HJBOSS ? std::array{detector_req_level(*map), detector_req_data(*map), scrolls, cost}
                                            : std::array{cost, detector_min_condition(*map), scrolls, std::string()};
    for (size_t i = 0; i < lines.size(); ++i) ui.condition[i]->setText(text("<font align = left>%s</font>", lines[i]));
    // Has to follow the loop, which would otherwise blank the line that `entry` writes.
    entry.show(map);
  }
  void onNotices(const Event::BossNoticeRed&) { ui.bossList.redraw(); }
  // The menu is redrawn too, because the flags of its rows depend on whether a map needs a scroll.
  void onDemands(const Event::BossReqItemChange&) {
    ui.bossList.redraw();
    showDemands();
  }

  static Can canEnter(i64 boss) {
    const auto map = getMapDataByBossId(boss);
    const bool alive = !bosses().getBossRefreshTime(boss);
    return alive ? checkEnterBossMap(map) : checkEnterBossMapLevel(map);  // to wait for a dead boss costs nothing
  }
  void enter() {
    if (!getBoss()) return;
    challenge<c2s::enter_boss_map>(ui.btnChallenge, canEnter(getBoss()), getMapIdByBossId(getBoss()));
  }
  void openNoticeSettings() {
    List reachable;
    for (auto& tier : tiers) {
      // Stops at the first tier whose first boss is out of reach, instead of skipping it. If tiers
      // 1 and 2 can be entered and tier 3 can't, the settings list the bosses of 1 and 2, whatever
      // comes after.
      if (!checkEnterBossMapLevel(getMapDataByBossId(tier.bossIds.front()))) break;
      std::ranges::copy(tier.bossIds, std::back_inserter(reachable));
    }
    the<TipController>().showSetBoss(reachable);
  }
  // Needs a chosen boss. tick() shows the button only when there is one and it is dead.
  void revive() { bosses().dealTheBossReborn(getMapIdByBossId(getBoss())); }
};

// The second argument of View is the kind that the constructor receives. Both pages share one
// layout, so the second has to name it, along with a name of its own.
const View<BossRareView, ZSBOSS> rare;
const View<BossRareView, HJBOSS> combo{{.name = "BossHeJiView", .layout = "BossRareView"}};
}  // namespace
