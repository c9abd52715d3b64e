#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"

namespace {
class SkillTipView : public BaseView {
  struct {
    W icon, name, level, cd, area, desc;
  } ui = bound();
  FittedArea fitted{root(), *ui.area};

 public:
  void updateView(const Open::SkillTipView& how) {
    if (!how.magic_type) return;
    const auto row = getMagicByLv(how.magic_type, how.level);
    ui.icon->setPictureName(std::string(row->icon));
    ui.name->setText(std::string(row->name));
    ui.level->setText(text("%s级", how.level));
    ui.cd->setVisible(row->cd_ms > 0);
    ui.cd->setText(text("冷却 %.1f秒", double(row->cd_ms) / 1000));
    ui.desc->setText(std::string(row->desc) + (row->spc_desc.empty() ? "" : text("<br/><font color = #f0cf7e>%s</font>", row->spc_desc)));
    fitted.fit(ui.desc->getTextBlock().height);
  }
};
const View<SkillTipView> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::SkillTipView{10001}};
}  // namespace
