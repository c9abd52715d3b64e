#include "core/ui/controls.h"
#include "core/ui/view.h"
#include "qngame/dungeons/YCTG/YCTGController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"

namespace {
using namespace YCTGConst;

/// The choice of the difficulty that the map of levels shows. A touch on the next difficulty unlocks it.
class YCTGDiffSelect : public BaseView {
  struct Tile {
    W self, icon, name, conditionDes, star, count, select;
  };
  struct {
    RowList<Tile, i64> difficultList;
    AwardList awardList;
    W btnGo, leftBtn, rightBtn, curSelectDes;
  } ui = bound();
  static constexpr i64 tiles = 10;
  const i64 unlockStage = HeavenPass(myself()).getUnlockStage();
  bool burst = false;
  i64 selected = HeavenPass(myself()).difficulty();

 public:
  YCTGDiffSelect() {
    using Me = YCTGDiffSelect;
    listen<&Me::onModule>();
    onClick<&Me::go>(ui.btnGo);
    ui.difficultList.onDraw([this](Tile& tile, i64 stage) { draw(tile, stage); });
    ui.difficultList.onClick([this](i64 stage) { choose(stage); });
  }
  void updateView() {
    std::vector<i64> stages(tiles);
    for (size_t i = 0; i < stages.size(); ++i) stages[i] = i64(i) + 1;
    ui.difficultList.show(std::move(stages));
    turnPages(ui.difficultList, ui.leftBtn, ui.rightBtn);
    showSelected();
  }

 private:
  static HeavenPass pass() { return HeavenPass(myself()); }
  static std::string coloured(i64 stage) { return Color::getItemNameTxt(nth(DIFFICULTY, stage).name, stage + 1); }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_HEAVEN_PASS) showSelected();
  }
  void draw(Tile& tile, i64 stage) {
    const i64 now = pass().difficulty();
    const bool reached = stage <= now, coming = stage > difficulties;
    tile.name->setPictureName(coming ? "" : text("yctg_s_stage_%s.png", stage));
    tile.name->setText(coming ? "" : std::string(nth(DIFFICULTY, stage).name));
    tile.icon->setPictureName(reached ? text("yctg_s_stage_icon_%s.png", stage) : "yctg_lock.png");
    tile.star->setVisible(reached);
    tile.count->setText(reached ? text("%s/%s", stage < now ? STAGE_TOTAL_STAR_NUM : pass().getCurDiffcultStarNum(), STAGE_TOTAL_STAR_NUM)
                                : "");
    tile.conditionDes->setText(reached  ? ""
                               : coming ? "<font align=center color=#6c6c6c>敬请期待</font>"
                                        : text("<font align=center>%s难度满星解锁</font>", coloured(stage - 1)));
    if (stage == unlockStage && !burst && myself().openDay() >= nth(DIFFICULTY, stage).dayLimit)
      addEffect(tile.icon, 79389);
    else
      removeEffect(tile.icon, 79389);
    tile.self->redDot = stage == now && pass().checkCurDiffHaveAward();
    tile.select->setVisible(stage == selected);
  }
  void choose(i64 stage) {
    auto& tips = the<TipController>();
    if (stage > difficulties) return tips.showTip("敬请期待");
    const auto& row = nth(DIFFICULTY, stage);
    if (myself().openDay() < row.dayLimit) return tips.showTip(text("开服第%s天开启", row.dayLimit));
    if (!pass().getIsCanUnlockStage(stage)) return tips.showTip(text("%s难度满星解锁", nth(DIFFICULTY, stage - 1).name));
    if (!burst && stage == pass().getUnlockStage()) {
      burst = true;
      if (auto* tile = ui.difficultList.rowOf(stage)) addEffect(W{tile}, 79242, {.once = true});
      send<c2s::heaven_pass_opt>(i64(HEAVEN_PASS_NEXT_DIFFICULTY), i64(0), i64(0));
    }
    ui.btnGo->flash(stage == unlockStage);
    selected = stage;
    showSelected();
  }
  void showSelected() {
    ui.difficultList.redraw();
    const auto& row = nth(DIFFICULTY, selected);
    const bool open = selected >= pass().difficulty() && pass()[HEAVEN_PASS_STARS] < STAGE_TOTAL_STAR_NUM * selected;
    ui.btnGo->setEnabled(open);
    ui.btnGo->setText(open ? "前往挑战" : "已通关");
    ui.curSelectDes->setText(text("当前选择:%s", coloured(selected)));
    ui.awardList.show(itemsOf(row.prize_types, row.prize_nums));
  }
  void go() {
    the<YCTGController>().setDiffSlectStage(selected);
    close();
    dispatch(Event::PassDifficultyChosen{});
  }
};
const View<YCTGDiffSelect> view{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
