#include "core/data/language.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/leaving.h"

namespace {
/// A boss of a BossLadderView, and its map.
struct LadderStep {
  Found<BossMapData> map;
  i64 boss;
  bool operator==(const LadderStep&) const = default;
};

/// A page with a list of bosses, one for each map, from the easiest to the hardest.
class BossLadderView : public BossBase {
  struct Line {
    W imgIcon, labBossName, labBossLevel, labTime, isKF;
  };
  struct Star {
    W self;
  };
  struct {
    RowList<Line, LadderStep> bossList;
    W labMonsterName, labMonsterLevel, modelNode, lab_nd, lab_drop, lab_Condition1, lab_Condition2, btnAdd, btnGo;
    RowList<Star, i64> stars;
    AwardList dropList;
  } ui = bound();
  EntryItem entry{ui.lab_Condition2, ui.btnAdd, {}};
  const BossType kind;

 public:
  void updateView() {
    std::vector<LadderStep> steps;
    for (auto& map : getBossMapDataByBossType(kind))
      if (const List all = getBossByMapId(map); !all.empty()) steps.push_back({map, all.front()});
    ui.bossList.show(steps);
    selectInSight(ui.bossList, lastBeforeFirstClosed(steps, [](auto& step) { return bool(checkEnterBossMapLevel(step.map)); }));
  }
  void jump(std::span<const i64> path) override {
    selectByLevel(ui.bossList, path, [](auto& step) { return getMonster(step.boss)->level; });
  }

 protected:
  explicit BossLadderView(BossType kind) : kind(kind) {
    onClick<&BossLadderView::go>(ui.btnGo);
    ui.stars.onDraw([](Star&, i64) {});  // all look alike
    ui.bossList.onSelect([this](const LadderStep& step) { showStep(step); });
    ui.bossList.onDraw([this](Line& line, const LadderStep& step) {
      const auto monster = getMonster(step.boss);
      line.imgIcon->setPictureName(headOf(step.boss));
      line.labBossName->setText(std::string(monster->name));
      line.labBossName->lettering = nameOf(step.boss);
      line.labBossLevel->setText(text("%s级", monster->level));
      constexpr i64 firstTime = 10000;  // smaller numbers are states, and none of these bosses waits for an hour
      if (bosses().getBossRefreshTime(step.boss) < firstTime)
        setColoured(line.labTime, "已刷新", "#00ff00");
      else
        showRevival(line.labTime, step.boss, "#00ff00");
      line.isKF->setVisible(isAcrossServers(step.map->mapId));
    });
  }
  void tick() override {
    ui.bossList.redraw();
    entry.tick();
  }
  void showDemands() override {
    if (ui.bossList.selected()) showStep(*ui.bossList.selected());
  }
  const std::vector<LadderStep>& getSteps() const { return ui.bossList.data(); }
  virtual std::string headOf(i64 boss) const { return getMonsterCircleIcon(boss); }
  virtual std::string nameOf(i64 /*boss*/) const { return ""; }   // a picture of its name
  virtual bool mustPay(const LadderStep&) const { return true; }  // whether the player pays to enter
  virtual void travel(const BossMapData& map) { travelTo(map, {Road::Place, Road::Elite, Road::Inside}); }

 private:
  void showStep(const LadderStep& step) {
    const auto monster = getMonster(step.boss);
    ui.labMonsterName->setText(std::string(monster->name));
    ui.labMonsterLevel->setText(text("%s级", monster->level));
    showBossModel(ui.modelNode, step.boss);
    ui.dropList.show(dropsOf(step.boss));
    ui.lab_drop->setText(text("<font align=right>%s</font>", BossSystemConst::dropTextTable(step.boss)));
    const auto level = levelDemand(*step.map);
    ui.lab_Condition1->setText(text("<font align=right color=%s>%s</font>", level.met ? "#00ff00" : "#ff0000", level.text));
    if (mustPay(step))
      entry.show(step.map);
    else
      entry.hide();
    ui.btnGo->grey = !(mustPay(step) ? checkEnterBossMap(step.map) : checkEnterBossMapLevel(step.map));  // a press says why
    const auto difficulty = BossSystemConst::BOSS_STAGE_DES_DATA(step.map->mapId);
    ui.lab_nd->setText(text("难度：%s", difficulty.des));
    ui.stars.show(List(size_t(difficulty.star_level)));
  }
  void go() {
    const auto step = ui.bossList.selected();
    if (!step) return;
    const auto can = checkEnterBossMap(step->map);
    // The check includes the price, which a free fight doesn't have. Then only the server decides whether the player may enter.
    if (!can && mustPay(*step)) return refuse(can);
    travel(*step->map);
  }
};

/// The page of the abyss. The first fight against each of its bosses is free; players who have beaten a boss pay to fight it again.
class BossShenYuanView : public BossLadderView {
 public:
  BossShenYuanView() : BossLadderView(SHEN_YUAN_BOSS) { on<Event::ModuleInfoChange, MODULE_TYPE_BOSS_DATA, &BossShenYuanView::tick>(); }

 private:
  bool mustPay(const LadderStep& step) const override { return bosses().getShenYuanBossInfo(floorOfAbyss(step.map->mapId)); }
  void travel(const BossMapData& map) override { travelTo(map, {Road::Link, Road::Place, Road::Elite, Road::Inside}); }
};

/// The page of the continent's rulers.
class BossZhuZaiView : public BossLadderView {
  struct {
    W btnSet, btnhelp;
  } ui = bound();

 public:
  BossZhuZaiView() : BossLadderView(ZHU_ZAI_BOSS) {
    onClick<&BossZhuZaiView::openNoticeSettings>(ui.btnSet);
    for (W button : {ui.btnSet, ui.btnhelp}) button->setVisible(true);
  }

 private:
  /// Rulers on cross servers are shown by the pictures of the rulers on this server.
  static i64 picturedAs(i64 boss) {
    constexpr i64 abroad = 20000000, apart = 13500000;
    return boss < abroad ? boss : boss - apart;
  }
  std::string headOf(i64 boss) const override { return text("ui/boss_name/boss_head_%s.png", picturedAs(boss)); }
  std::string nameOf(i64 boss) const override { return text("ui/boss_name/boss_name_%s.png", picturedAs(boss)); }
  void openNoticeSettings() {
    List ids;
    for (auto& step : getSteps()) {
      if (!checkEnterBossMapLevel(step.map)) break;
      ids.push_back(step.boss);
    }
    the<TipController>().showSetBoss(ids);
  }
};
const View<BossShenYuanView> abyss;
const View<BossZhuZaiView> rulers{{.layout = "BossShenYuanView"}};
}  // namespace
