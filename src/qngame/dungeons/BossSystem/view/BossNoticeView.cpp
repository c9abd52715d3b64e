/*
 * Edits a working copy of the notice settings for the bosses that it is opened with. updateView()
 * reads the current settings into `wanted`, clicks flip the entries there, and only save() passes
 * them on. Changes that were not saved are lost at the next opening, because updateView() starts
 * from an empty map.
 */
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// Lets players choose which bosses bring a notice when they revive.
class BossNoticeView : public BaseView {
  struct Line {
    W lab, check;
  };
  struct {
    W btnSave;
    RowList<Line, i64> bosses;
  } ui = bound();

 public:
  BossNoticeView() { onClick<&BossNoticeView::save>(ui.btnSave); }
  void updateView(const Open::BossNoticeView& how) {
    wanted.clear();
    for (i64 boss : how.bosses) wanted[boss] = ask(Ask::getMonsterNotice{boss});
    ui.bosses.onDraw([this](Line& line, i64 boss) {
      const auto row = getMonster(boss);
      line.lab->setText(row ? text("%s（%s级）", row->name, row->level) : std::to_string(boss));
      line.check->checked = wanted[boss];
    });
    ui.bosses.onClick([this](i64 boss) {
      wanted[boss] = !wanted[boss];
      ui.bosses.redraw();
    });
    ui.bosses.show(how.bosses);
  }

 private:
  void save() {
    // Compares with the setting as it is now, so a boss that was clicked twice causes no request.
    for (auto& [boss, on] : wanted)
      if (on != ask(Ask::getMonsterNotice{boss})) ask(Ask::setMonsterNotice{boss, on});
    close();
  }
  std::map<i64, bool> wanted;
};
const View<BossNoticeView> view{{.order = UI_ORDER_TIP, .style = Style::Modal}};
const Sample sample{Open::BossNoticeView{{1090200, 1030009}}};
}  // namespace
