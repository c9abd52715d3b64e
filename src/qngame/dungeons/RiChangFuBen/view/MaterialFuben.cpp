/*
 * Lists the material dungeons and starts a fight or a sweep in the selected one. Selecting a row
 * leads to show(), which works out the grade and whether it can be swept, and keeps both in
 * fields. The button's handler go() acts on those fields without working them out again, so show()
 * has to run whenever the selection or the player's progress changes. Types are positions in the
 * controller's static data, counted from 1, and that data supplies the picture key and map id of
 * each dungeon.
 */
#include <numeric>

#include "core/data/gamedata.h"
#include "core/data/language.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
RiChangFuBenController& fuben() { return the<RiChangFuBenController>(); }

/// The page of the five material dungeons. It shows the grade of the chosen dungeon that the player may fight or sweep.
class MaterialFuben : public BaseView {
  struct Dungeon {
    W self, grayNode, miniShow, labName, condition, conditionBG, imgName;
  };
  struct Next {
    W self, nextReq;
    std::array<W, 2> nextItemNode_;
  };
  struct {
    RowList<Dungeon, i64> mapList;  // its rows are types, from 1
    W bigMapBG, FBName, releaseTimes, tiaozhan, btnHelp, vipJump;
    std::array<W, 2> itemNode_;
    Next awardBG;
  } ui = bound();
  i64 grade = 1;        // of the chosen dungeon
  bool sweeps = false;  // whether the button sweeps that grade, and begins no fight

 public:
  MaterialFuben() {
    using Me = MaterialFuben;
    listen<&Me::onModule, &Me::onFacts, &Me::onDay>();
    onClick<&Me::go>(ui.tiaozhan);
    onClick<&Me::help>(ui.btnHelp);
    onClick<&Me::toPrivilege>(ui.vipJump);
    ui.mapList.onDraw([](Dungeon& row, i64 type) { draw(row, type); });
    ui.mapList.onSelect([this](i64 type) { show(type); });
  }
  void updateView() {
    // One type for each entry of the static data, numbered from 1: three entries would give 1, 2,
    // 3. The rows have to exist before pick() can select one of them.
    std::vector<i64> types(fuben().getStaticData().size());
    std::iota(types.begin(), types.end(), 1);
    ui.mapList.show(std::move(types));
    showWay(ui.vipJump, toSweeping);
    pick();
  }
  // The first element of the path is a dungeon type. An empty path leaves the selection as it is.
  void jump(std::span<const i64> path) override {
    if (!path.empty()) ui.mapList.select(path[0]);
  }

 private:
  static i64 mapOf(i64 type) { return nth(fuben().getStaticData(), type).map_id; }
  static bool canEnter(i64 type) { return fuben().canEnter(type); }
  /// Selects the dungeon that the player has entered last or, if they can't enter that one now, the first one that they can.
  void pick() {
    const i64 last = fuben().setGetCLFBSelectIndex();  // without a type, this changes nothing
    if (canEnter(last)) return ui.mapList.select(last);
    ui.mapList.selectFirst(canEnter);
  }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type != MODULE_TYPE_MATERIAL_BOSS) return;
    ui.mapList.redraw();
    if (the<GameData>().isInScene) pick();  // not after a lost connection, so that the player's choice stays
  }
  void onFacts(const Event::FactsChange&) {  // the player may have a new level, or a privilege that gives more runs
    ui.mapList.redraw();
    show(*ui.mapList.selected());
  }
  void onDay(const Event::IsOtherDayChange&) { updateView(); }

  static void draw(Dungeon& row, i64 type) {
    const auto [key, map] = nth(fuben().getStaticData(), type);
    const auto first = gradeOf(map, 1);
    // Two grades matter here: the first one decides whether the dungeon looks locked, while the
    // current one decides about the red dot.
    const auto now = gradeOf(map, fuben().getCurMaxStage(type));
    // Without a row for grade 1, the required level counts as 0.
    const auto levelCheck = check_level(first ? first->req_level : 0);
    row.condition->setText(levelCheck.met ? levelCheck.opensAt() : Color::getRedTxt(levelCheck.opensAt()));
    row.conditionBG->setVisible(!levelCheck.met);
    row.imgName->setPictureName(text("fuben_type_%s.png", key));
    row.grayNode->grey = !levelCheck.met;
    row.miniShow->setPictureName(text("mf_map_mini_%s.png", key));
    row.labName->setPictureName(text("fuben_name_%s.png", key));
    row.labName->setText(std::string(getScene(map)->name));
    // The dot needs a row for the current grade, a run left today and a sufficient level. With no
    // runs left it disappears, even if the level is high enough.
    row.self->redDot = now && fuben().getLeft(type) > 0 && the<MainPlayData>().getAllLevel() >= now->req_level;
  }
  void show(i64 type) {
    const auto [key, map] = nth(fuben().getStaticData(), type);
    grade = fuben().getCurMaxStage(type);
    ui.bigMapBG->setPictureName(text("ui/jpg/MaterialFuben/st_map_bg_%s.jpg", key));
    ui.FBName->setText(text("%s·%s层", getScene(map)->name, toChineseNumber(grade)));
    const i64 runsLeft = fuben().getLeft(type);
    ui.releaseTimes->setText(
        text("<font align=center color='#c8af97'>今日剩余:%s次</font>", setTextColorExp(std::to_string(runsLeft), runsLeft > 0)));
    const i64 cleared = the<MainPlayData>().getModuleData(MODULE_TYPE_MATERIAL_BOSS, clearedGradeKey(map));
    // Sweeping needs the current grade itself to be cleared. At grade 3, a cleared grade of 2
    // still means a fight, and 3 allows a sweep if the sponsorship is active.
    sweeps = cleared >= grade && ask(Ask::isHaveActSCZLTeQuan{RiChangFuBenConst::sponsorshipForSweeps});
    ui.tiaozhan->setText(sweeps ? "一键扫荡" : "前往挑战");
    const auto row = gradeOf(map, grade);
    // A sweep skips the level check. The test of `row` comes first because the check reads the
    // level from it.
    const bool isOpen = row && (sweeps || check_level(row->req_level));
    const bool canGo = runsLeft > 0 && isOpen;
    ui.tiaozhan->setEnabled(canGo);
    ui.tiaozhan->flash(canGo);
    if (row) showInPlaces(ui.itemNode_, awardsOf(row->prize_types, row->nums));
    // After the last grade no row is found, and showNext() then hides the panel.
    showNext(gradeOf(map, grade + 1));
  }
  void showNext(Found<MaterialBossData> next) {
    ui.awardBG.self->setVisible(bool(next));
    if (!next) return;
    ui.awardBG.nextReq->setText(text("<font align=center>主角<font color=#ff0000>%s</font>解锁</font>", getReqLevelStr(next->req_level)));
    showInPlaces(ui.awardBG.nextItemNode_, awardsOf(next->prize_types, next->nums));
  }

  void go() {
    const i64 type = *ui.mapList.selected();
    const i64 map = mapOf(type);
    fuben().setGetCLFBSelectIndex(type);  // remembers this dungeon for pick()
    // A sweep sends its request at once, without the entrance effect.
    if (sweeps) return request<c2s::user_sd_material_fb>(ui.tiaozhan, map, grade);
    // The callback gets copies of the map and grade, so a later show() can't change which grade is
    // requested, and the callback doesn't depend on this page.
    const i64 wanted = grade;
    fuben().showFubenEnterEffect({.func = [map, wanted] { send<c2s::enter_material_fb>(map, wanted); }, .jie = wanted});
  }
  void help() { the<TipController>().showTextTips(lang(487)); }
  void toPrivilege() { TransportUtil::split_event_by_str(toSweeping); }
  const std::string toSweeping = TransportUtil::wayTo(SYS_SCZL, 4);  // the sponsorship that sweeps dungeons
};
const View<MaterialFuben> page;
const TabWindow window{{.name = "RCFubenBaseView"}, Frame::Window, "日常副本", {{"材料副本", "MaterialFuben"}}};
}  // namespace
