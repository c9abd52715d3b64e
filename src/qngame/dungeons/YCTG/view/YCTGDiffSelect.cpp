#include "core/ui/controls.h"
#include "core/ui/view.h"
#include "qngame/dungeons/YCTG/YCTGController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipController.h"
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
  static constexpr i64 tiles = 10;                            // those without a difficulty announce that more will come
  const i64 offered = HeavenPass(myself()).getUnlockStage();  // the difficulty that the player can unlock in this window; 0: none
  bool hasUnlocked = false;                                   // whether they have done so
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
    bindPageButtons(ui.difficultList, ui.leftBtn, ui.rightBtn);
    showSelected();
  }

 private:
  static HeavenPass pass() { return HeavenPass(myself()); }
  /// The name of the difficulty, coloured like the name of an item: the harder it is, the better the item.
  static std::string coloured(i64 stage) { return Color::getItemNameTxt(nth(DIFFICULTY, stage).name, stage + 1); }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_HEAVEN_PASS) showSelected();
  }
  /// The condition for unlocking the difficulty, as text; "" if the player has reached it.
  static std::string conditionOf(i64 stage) {
    if (stage <= pass().difficulty()) return "";
    if (stage > difficulties) return "<font align=center color=#6c6c6c>敬请期待</font>";
    return text("<font align=center>%s难度满星解锁</font>", coloured(stage - 1));
  }
  void draw(Tile& tile, i64 stage) {
    const i64 current = pass().difficulty();
    const bool isReached = stage <= current;
    const bool isYetToCome = stage > difficulties;
    tile.name->setPictureName(isYetToCome ? "" : text("yctg_s_stage_%s.png", stage));
    tile.name->setText(isYetToCome ? "" : std::string(nth(DIFFICULTY, stage).name));
    tile.icon->setPictureName(isReached ? text("yctg_s_stage_icon_%s.png", stage) : "yctg_lock.png");
    tile.star->setVisible(isReached);
    const i64 stars = stage < current ? STAGE_TOTAL_STAR_NUM : pass().getCurDiffcultStarNum();
    tile.count->setText(isReached ? text("%s/%s", stars, STAGE_TOTAL_STAR_NUM) : "");
    tile.conditionDes->setText(conditionOf(stage));
    constexpr int finger = 79389;  // an effect that invites to a touch
    const bool canBeUnlocked = stage == offered && !hasUnlocked && myself().openDay() >= nth(DIFFICULTY, stage).dayLimit;
    if (canBeUnlocked)
      addEffect(tile.icon, finger);
    else
      removeEffect(tile.icon, finger);
    tile.self->redDot = stage == current && pass().checkCurDiffHaveAward();
    tile.select->setVisible(stage == selected);
  }
  /// Chooses a difficulty, and first unlocks it if it is the next one.
  void choose(i64 stage) {
    if (const Can can = pass().getIsCanUnlockStage(stage); !can) return refuse(can);
    const bool isStillLocked = !hasUnlocked && stage == pass().getUnlockStage();
    if (isStillLocked) unlock(stage);
    const bool isNew = stage == offered;  // the player has unlocked it in this window
    ui.btnGo->flash(isNew);
    selected = stage;
    showSelected();
  }
  void unlock(i64 stage) {
    hasUnlocked = true;
    constexpr int unlocking = 79242;
    if (auto* tile = ui.difficultList.rowOf(stage)) addEffect(W{tile}, unlocking, {.once = true});
    sendPassRequest(HEAVEN_PASS_NEXT_DIFFICULTY);
  }
  void showSelected() {
    ui.difficultList.redraw();
    const auto& row = nth(DIFFICULTY, selected);
    const bool isEarlier = selected < pass().difficulty();
    const i64 starsUpToHere = STAGE_TOTAL_STAR_NUM * selected;  // of this difficulty and all easier ones
    const bool isFinished = isEarlier || pass()[HEAVEN_PASS_STARS] >= starsUpToHere;
    ui.btnGo->setEnabled(!isFinished);
    ui.btnGo->setText(isFinished ? "已通关" : "前往挑战");
    ui.curSelectDes->setText(text("当前选择:%s", coloured(selected)));
    ui.awardList.show(awardsOf(row.prize_types, row.prize_nums));
  }
  void go() {
    the<YCTGController>().setDiffSlectStage(selected);
    close();
    dispatch(Event::PassDifficultyChosen{});
  }
};
const View<YCTGDiffSelect> view{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
