#include "base/texts.h"
#include "core/ui/view.h"
#include "qngame/growth/JingJie/Breakthrough.h"
#include "qngame/growth/JingJie/JingJieController.h"
#include "qngame/shared/character/CharacterData.h"

namespace {
/// A list of six stages around the current one.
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
    const i64 startOfSix = current ? (current - 1) / 6 * 6 + 1 : 1;  // stages 1 to 6 are shown together, then 7 to 12, and so on
    const i64 first = std::min(startOfSix, last - 5);
    ui.stageList.onDraw([current](StageRow& row, i64 stage) {
      const std::string title = text("境界%s:", toChineseNumber(stage));
      row.stage->setText(stage == current ? text("<font color = #9f9b7e>%s<br/>(当前)</font>", title)
                                          : text("<font color = #f59a23>%s</font>", title));
      row.title->setText(text("%s 重", stage));
      row.effectNode->loop(int(JingJieController::getJingJieTitleEffectByType(firstLevelOf(stage))));
    });
    ui.stageList.show({first, first + 1, first + 2, first + 3, first + 4, first + 5});
  }
};
const View<JingJiePreview> view{{.style = Style::Modal}};
}  // namespace
