#include "core/data/language.h"
#include "qngame/dungeons/BossSystem/view/BossMapSheet.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The picture of a boss, and when it is back.
struct BossHead {
  W imgIcon, labBossName, refreshTime;
  void show(i64 boss) {
    const auto monster = getMonster(boss);
    imgIcon->setPictureName(getMonsterCircleIcon(boss));
    labBossName->setText(text("%s[%s]", monster->name, monster->level));
    showRevival(refreshTime, boss);
  }
};

/// The page of the chaos. It shows one map at a time. A cover hides the maps until the player has finished the nine tasks of the ancient
/// ruins and opens the chaos.
class BossHDView : public BossMapSheet {
  struct Line {
    BossHead head;
    W sphead;
  };
  struct Cover {
    W self, lab_open, btn_unlock, unlockItem, whenRuinsOpen, effectNode11;
  };
  struct {
    RowList<Line, i64> menu;
    W btn_left, btnRight, titleImg;
    Cover unlockBg;
  } ui = bound();

 public:
  BossHDView() : BossMapSheet(HDBOSS, {"right", "right", "left"}) {  // how the three requirements are aligned
    using Me = BossHDView;
    listen<&Me::onModule>();
    onClick<&Me::turn>(ui.btn_left, -1);
    onClick<&Me::turn>(ui.btnRight, 1);
    onClick<&Me::unlock>(ui.unlockBg.btn_unlock);
    addGloabItemToNode(ui.unlockBg.unlockItem, {.item_type = AncientTasks::prize});
    ui.menu.onDraw([this](Line& line, i64 boss) {
      line.head.show(boss);
      line.sphead->setVisible(boss == ui.menu.data().front());  // the map's top boss
    });
  }
  void updateView() {
    size_t reached = 0;  // the last map whose requirement the player meets; maps without one don't count
    for (size_t i = 0; i < getMaps().size(); ++i)
      if (const auto& map = *getMaps()[i]; map.req_level && levelDemand(map).met) reached = i;
    choose(reached);
    showCover();
  }

 private:
  void tick() override {
    BossMapSheet::tick();
    ui.menu.redraw();
  }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_TJ_BOX_DAILY) choose(getMapIndex());
    if (e.type == MODULE_TYPE_ANCIENT_BOSS) showCover();
  }
  void turn(int step) { choose(getMapIndex() + size_t(step)); }
  void choose(size_t index) {
    ui.btn_left->setVisible(index > 0);
    ui.btnRight->setVisible(index + 1 < getMaps().size());
    if (index >= getMaps().size()) return;
    showMap(index);
    List all = getBossByMapId(*getMap());
    if (!all.empty()) std::ranges::rotate(all, all.end() - 1);  // the top boss, which is the last, comes to the front
    ui.menu.show(std::move(all));
    ui.titleImg->setPictureName(text("sgyj_title%s.png", index + 1));
  }

  void showCover() {
    constexpr i64 unlockEffect = 79389;
    const AncientTasks tasks;
    const bool areDone = tasks.done >= tasks.all;
    const auto& cover = ui.unlockBg;
    cover.self->setVisible(!tasks.isUnlocked);
    cover.lab_open->setText(areDone
                                ? "<font align=center><font color='#49f613'>单击解锁</font></font>"
                                : text("<font align=center>完成上古任务<font color=#f61313>%s/%s</font></font>", tasks.done, tasks.all));
    cover.btn_unlock->setPictureName(areDone ? "sgyj_lock_s.png" : "sgyj_lock_n.png");
    cover.btn_unlock->setEnabled(areDone);
    const bool areRuinsOpen = !getBossMapDataByBossType(SGBOSS).empty();  // until then, no task can be done
    cover.whenRuinsOpen->setText(areRuinsOpen ? "" : text("上古遗迹%s", closedText(SGBOSS)));
    if (areDone)
      addEffect(cover.effectNode11, unlockEffect, {.scale = 0.8f});
    else
      removeEffect(cover.effectNode11, unlockEffect);
  }
  void unlock() {
    const AncientTasks tasks;
    if (!tasks.isUnlocked) request<c2s::unlock_ancient_boss>(ui.unlockBg.btn_unlock, tasks.canUnlock());
  }
};

/// The page of the ancient ruins: the bosses there, and the way in.
class BossSGView : public BossBase {
  struct Line {
    BossHead head;
  };
  struct {
    RowList<Line, i64> menu;
    AwardList awardList;
    W lab_req, btn_zj, btn_go;
  } ui = bound();
  const BossMaps maps = getBossMapDataByBossType(SGBOSS);

 public:
  BossSGView() {
    onClick<&BossSGView::go>(ui.btn_go);
    ui.btn_zj->clicked = [] { refuse("功能未开启"); };
    ui.menu.onDraw([](Line& line, i64 boss) { line.head.show(boss); });
    const List bestDrops{9031010, 4010070, 1011350, 23011030, 60032006, 60036801};
    ui.awardList.show(awardsOf(bestDrops));
    showDemands();
    if (maps.empty()) {
      ui.lab_req->setText(closedText(SGBOSS));
      return;
    }
    constexpr size_t shown = 3;
    List all = getBossByMapId(maps[0]);
    all.resize(std::min(all.size(), shown));
    ui.menu.show(std::move(all));
    ui.lab_req->setText(text("<font align=center>主角等级:%s</font>", detector_req_level(*maps[0])));
  }

 private:
  void tick() override { ui.menu.redraw(); }
  void showDemands() override { ui.btn_go->grey = maps.empty() || !checkEnterBossMapLevel(maps[0]); }  // a press says why
  void go() {
    if (maps.empty()) return refuse(closedText(SGBOSS));
    challenge<c2s::enter_boss_map>(ui.btn_go, checkEnterBossMapLevel(maps[0]), maps[0]->mapId);
  }
};
const View<BossHDView> chaos;
const View<BossSGView> ruins;
}  // namespace
