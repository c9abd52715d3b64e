/*
 * Shows the tip of one skill at the level that the opener asks for. updateView() fills it from the
 * skill's table row, while the advance text depends on the player's own Advances.
 */
#include "core/data/config.h"
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"
#include "qngame/world/Skill/trained.h"

namespace {
// The local server reads other columns through its own struct of this name; the unnamed namespaces
// keep the two apart.
struct MagicAdvance {
  std::string_view desc;
};
/// The text that says what the advances of the player's skill add.
std::string textOfAdvance(i64 skill) {
  const auto rows = table<MagicAdvance>().group(skill);
  const i64 advance = myself().told<Advances>().levelOf(skill);  // the first row is for skills without an advance
  // Advance 2 shows the third row; advance 0, or one beyond the table, gives an empty text, which
  // updateView() leaves out.
  return advance && hasPlace(rows, advance + 1) ? text("进阶：%s", nth(rows, advance + 1).desc) : "";
}
class SkillTipView : public BaseView {
  struct {
    W icon, name, level, cd, area, desc;
  } ui = bound();
  // Must stand after ui, since members are initialized in order and this one uses ui.area.
  FittedArea fitted{root(), *ui.area};

 public:
  void updateView(const Open::SkillTipView& how) {
    if (!how.magic_type) return;
    const auto row = getShownSkill(how.magic_type, how.level);
    ui.icon->setPictureName(std::string(row->icon));
    ui.name->setText(how.name.empty() ? std::string(row->name) : how.name);
    ui.level->setText(text("%s级", how.level));
    ui.cd->setVisible(row->cd_ms > 0);
    ui.cd->setText(text("冷却 %.1f秒", double(row->cd_ms) / 1000));
    std::string words(row->desc);
    for (const auto& more : {std::string(row->getSpecial()), textOfAdvance(how.magic_type)})
      if (!more.empty()) words += text("<br/><font color = #f0cf7e>%s</font>", more);
    ui.desc->setText(std::move(words));
    // Comes after setText(), as the height depends on the final words.
    fitted.fit(ui.desc->getTextBlock().height);
  }
};
const View<SkillTipView> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::SkillTipView{10001}};
}  // namespace
