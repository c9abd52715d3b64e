/*
 * Reads the realm level of the player or the hero, turns it into a stage, and lists that stage's
 * group with the current one marked. Nothing is kept between openings.
 */
#include "base/texts.h"
#include "core/ui/view.h"
#include "qngame/growth/JingJie/Breakthrough.h"
#include "qngame/growth/JingJie/JingJieController.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
/// The six stages of the current one's group: 1 to 6, 7 to 12, and so on.
class JingJiePreview : public BaseView {
  struct StageRow {
    W stage, effectNode, title;
  };
  struct {
    RowList<StageRow, i64> stageList;
  } ui = bound();

 public:
  void updateView(const Open::JingJiePreview& how) {
    const bool hero = how.showType == 2;
    const i64 level = characterOf(hero).jingJieLevel;
    const i64 current = realmStageOf(level);
    const i64 last = realmStageOf(std::ssize(table<JingjieData>().all()));
    // Level 0 has no stage yet, so it shows the first group without a mark. The inner max keeps
    // the range valid if the table is empty.
    const i64 shown = within(current, 1, std::max<i64>(1, last));
    constexpr i64 together = 6;  // how many stages are shown at a time
    // Whole-number division finds the group: stage 7 gives 6 / 6 * 6 + 1 = 7, stage 50 gives 49.
    const i64 first = (shown - 1) / together * together + 1;
    List stages;
    for (i64 stage = first; stage < first + together && stage <= last; ++stage) stages.push_back(stage);
    ui.stageList.onDraw([current](StageRow& row, i64 stage) {
      const std::string title = text("境界%s:", numberOfStage(stage));
      row.stage->setText(stage == current ? text("<font color = #9f9b7e>%s<br/>(当前)</font>", title)
                                          : text("<font color = #f59a23>%s</font>", title));
      row.title->setText(text("%s重", numberOfStage(stage)));
      // The effect is looked up by level, not by stage.
      row.effectNode->loop(int(JingJieController::getJingJieTitleEffectByType(firstLevelOf(stage))));
    });
    ui.stageList.show(stages);
  }
};
const View<JingJiePreview> view{{.style = Style::Modal}};
}  // namespace
