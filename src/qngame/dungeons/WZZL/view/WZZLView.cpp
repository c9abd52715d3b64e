/*
 * Shows the chapters of the road and, for the chosen one, its tasks and prize. Two numbers carry
 * the page's state: curSelect is the chapter on display, and lastCurrent lets refresh() notice
 * that the player has moved on to another chapter. Whatever changes the choice goes through
 * show(), which stores it and redraws all that depends on it. Progress itself isn't kept here but
 * computed from the player's facts on each use. A press on a task claims its prize, follows its
 * single link or opens a panel with several.
 */
#include "core/ui/view.h"
#include "qngame/dungeons/WZZL/LordRoad.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page of the lord road: its chapters, and the tasks and the prize of the chosen one.
class WZZLView : public BaseView {
  struct ChapterRow {
    W self, name, select;
  };
  struct TaskRow {
    AwardList award;
    W self, score, flag, btnGet;
  };
  struct JumpRow {
    W labContent, btn;
  };
  struct Jumps {
    W self;
    RowList<JumpRow, i64> getList;
  };
  struct {
    RowList<ChapterRow, const LordChapter*> stageList;
    RowList<TaskRow, const RoadTask*> taskList;
    AwardList awardlist;
    W sel, name, lab_stageDes, btn_up, btn_check, touchNode;
    Jumps getListBG;
  } ui = bound();
  i64 lastCurrent = 0;  // the current chapter when the page was last shown; 0: it hasn't been shown yet

 public:
  WZZLView() {
    using Me = WZZLView;
    listen<&Me::onFacts>();
    onClick<&Me::takeChapter>(ui.btn_up);
    onClick<&Me::toggleTask>(ui.btn_check);
    onClick<&Me::hideJumps>(ui.touchNode);
    ui.stageList.onDraw([this](ChapterRow& row, const LordChapter* chapter) {
      row.name->setText(std::string(chapter->name));
      row.select->setVisible(chapter == shown());
      // checkRed() is asked of the road as a whole, so the dot is tied to the current chapter;
      // otherwise every row would light up.
      row.self->redDot = chapter == road().current() && road().checkRed();
    });
    ui.stageList.onClick([this](const LordChapter* chapter) {
      // Chapters up to the current one can be chosen. Once all are done, getCurStage() lies beyond
      // the last, so none is refused.
      if (chapter->stage > road().getCurStage()) return the<TipController>().showTip("请先完成上一章节");
      show(chapter->stage);
    });
    ui.taskList.onDraw([this](TaskRow& row, const RoadTask* task) { draw(row, *task); });
    ui.getListBG.getList.onDraw([this](JumpRow& row, i64 link) {
      const auto data = TransportUtil::linkOf(link);
      row.labContent->setText(data ? std::string(data->name) : "");
      row.btn->clicked = [this, link] { follow(link); };
    });
  }
  void updateView() {
    hideJumps();
    std::vector<const LordChapter*> chapters;
    for (auto& chapter : getLordRoadConf()) chapters.push_back(&chapter);
    // The list must be filled before refresh(), which redraws its rows and may scroll it.
    ui.stageList.show(std::move(chapters));
    refresh();
  }

 private:
  static LordRoad road() { return LordRoad(myself()); }
  // Rows are compared with this by address, so both must point into the same configuration.
  // curSelect counts from 1 and must name an existing chapter, since nothing here checks it.
  const LordChapter* shown() const { return &nth(getLordRoadConf(), curSelect); }
  i64 curSelect = 1;  // the chosen chapter

  void onFacts(const Event::FactsChange&) { refresh(); }
  /// Selects the current chapter, but only if it has changed: otherwise the player's choice stays.
  void refresh() {
    const i64 now = road().getCurStage();
    // Stores the new value at once, so a change is acted on a single time. On the first showing, 0
    // turns into, say, 3: chapter 3 is selected without an effect. When 3 later turns into 4, the
    // effect plays and chapter 4 is selected.
    const i64 before = std::exchange(lastCurrent, now);
    if (now == before) return show(curSelect);

    constexpr int completion = 99997;
    const bool wasShown = before != 0;
    if (wasShown) ui.sel->effect(completion);
    const bool areAllDone = !road().current();  // `now` then lies beyond the last chapter
    // With all chapters done, `now` has no row to show, so the choice stays where it is.
    show(areAllDone ? curSelect : now);
    showCurrentChapter();
  }
  void showCurrentChapter() {
    constexpr i64 beginning = 6;  // of the list: it shows the current chapter below those before it
    // Rows count from 0: chapter 6 leaves the list at its top, and chapter 7 scrolls to row 6.
    // This reads curSelect, so show() has to come first.
    ui.stageList.scrollTo(curSelect <= beginning ? 0 : size_t(curSelect - 1));
  }
  void show(i64 chapter) {
    // Must come first: shown() and the drawing of both lists read it.
    curSelect = chapter;
    ui.stageList.redraw();
    const auto& row = *shown();
    ui.taskList.show(road().tasksOf(row));
    ui.awardlist.show(asWorn(row.big_prize));
    ui.sel->setPictureName(text("wzzl_icon%s.png", row.stage));
    ui.name->setText(std::string(row.name));
    ui.name->lettering = text("wzzl_name%s.png", row.stage);
    ui.lab_stageDes->setText(std::string(row.des));
    const Claim claim = road().stateOf(row);
    ui.btn_up->setText(textOf(claim));
    // A locked prize leaves the button enabled though grey, so that a press reaches takeChapter()
    // and gets the reason for the refusal.
    ui.btn_up->setEnabled(claim != Claim::Taken);
    ui.btn_up->setIntParam("main", claim == Claim::Ready);  // makes the button stand out
    ui.btn_up->flash(claim == Claim::Ready);
    ui.btn_up->grey = claim == Claim::Locked;
    ui.btn_check->checked = the<setController>().getValueByKey(SET_TYPE_WZZL_TASK) == 1;
  }
  static const char* textOf(Claim claim) {
    if (claim == Claim::Taken) return "已领取";
    return claim == Claim::Ready ? "领取奖励" : "未达成";
  }
  void draw(TaskRow& row, const RoadTask& task) {
    const Claim claim = road().stateOf(*shown(), task);
    const i64 done = claim == Claim::Taken ? task.req_value : road().getTaskPro(task);
    row.award.show(awardsOf({task.prize}));
    row.score->setText(text("任务%s:%s<font color=%s>(%s/%s)</font>", toChineseNumber(task.id), task.des,
                            done >= task.req_value ? "#0fe23c" : "#ff1c18", done, task.req_value));
    row.flag->setVisible(claim == Claim::Taken);
    row.btnGet->setVisible(claim != Claim::Taken);
    row.btnGet->setText(claim == Claim::Ready ? "领取奖励" : "前 往");
    row.btnGet->flash(claim == Claim::Ready);
    // Refers to the task itself, not to a copy, so the tasks given to the list must outlive its
    // rows.
    row.btnGet->clicked = [this, &task] { press(task); };
  }

  void press(const RoadTask& task) {
    if (road().stateOf(*shown(), task) == Claim::Ready) return send<c2s::take_lord_road_prize>(task.id);
    if (task.jumps.size() == 1) return follow(task.jumps[0]);
    showWays(task);
  }
  /// Lists the ways to do a task, beside its row.
  void showWays(const RoadTask& task) {
    constexpr size_t most = 10;
    List links = task.jumps;
    // The smaller of the two sizes is taken because resize() would otherwise fill a short list up
    // with zeros: 3 links stay 3, and 12 become 10.
    links.resize(std::min(links.size(), most));
    constexpr size_t inSight = 4;
    constexpr float edges = 32, perWay = 64;
    // Two ways give 32 + 2 * 64 = 160; seven give 288, the height for four. This has to be
    // computed before the links are moved into the list.
    const float height = edges + perWay * float(std::min(links.size(), inSight));
    ui.getListBG.getList.show(std::move(links));
    W panel = ui.getListBG.self;
    if (const Widget* row = ui.taskList.rowOf(&task)) {
      const float besideRow = row->getWorldRect().y - root().getWorldRect().y;
      // Keeps the bottom of the panel within the page: with a page 640 high and a panel of 160, it
      // starts at 480 at the lowest.
      panel->setPosition(panel->x, std::min(besideRow, root().height - height));
    }
    panel->setSize(panel->width, height);
    panel->setVisible(true);
    ui.touchNode->setVisible(true);
  }
  void follow(i64 link) {
    constexpr i64 crossServerBosses = 80000003;
    // Checked before the panel is hidden, so after a refusal the player can still pick another
    // way.
    if (link == crossServerBosses && !ask(Ask::getKuafuActivity{crossServerSeason})) return the<TipController>().showTip("跨服暂未开启");
    hideJumps();
    TransportUtil::leave(getWindow(), link);
  }
  void hideJumps() {
    ui.getListBG.self->setVisible(false);
    ui.touchNode->setVisible(false);
  }
  void takeChapter() {
    if (const Can can = road().canTake(*shown()); !can) return refuse(can);
    constexpr i64 wholeChapter = 0;  // other numbers are tasks
    request<c2s::take_lord_road_prize>(ui.btn_up, wholeChapter);
    constexpr i64 lastThatCloses = 6;  // after the prize of a later chapter, the window stays open and shows the next chapter
    if (curSelect <= lastThatCloses) getWindow().close();
  }
  void toggleTask() {
    auto& settings = the<setController>();
    // Any value but 1 counts as off and becomes on. The setting is stored before the box and the
    // main screen are updated, since the box is drawn from the stored value.
    settings.setSetValue(SET_TYPE_WZZL_TASK, settings.getValueByKey(SET_TYPE_WZZL_TASK) != 1);
    ui.btn_check->checked = settings.getValueByKey(SET_TYPE_WZZL_TASK) == 1;
    ask(Ask::checkWZZLTask{});  // makes the main screen show or hide the road's task at once
  }
};
const View<WZZLView> page;
}  // namespace
