/*
 * Lists the skills with their advances, and shows the chosen one before and after its next
 * advance, with the price and a performance on a stage. A touch on a row chooses its step, show()
 * fills in the details, and the button leads to raise() or, if the step can't be taken, to
 * refused(). A second view compares both forms once an advance has succeeded.
 */
#include "core/ui/sample.h"
#include "qngame/growth/LegendSkill/LegendSkillController.h"
#include "qngame/growth/LegendSkill/SkillSteps.h"
#include "qngame/growth/LegendSkill/view/ListedSkill.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/SkillShow.h"

namespace {
using namespace LegendSkillConst;
struct AdvancedSkill {
  W self, icon, tag;
};
void show(const AdvancedSkill& ui, i64 skill, i64 advance) {
  ui.icon->setPictureName(std::string(getMagicByLv(skill)->icon));
  ui.tag->setPictureName(SKILL_ADVENCE_TAG(advance));
  ui.tag->setText(std::string(SKIll_FRONT_ATTR(advance)));
  ui.tag->setVisible(advance > 0);
}

/// The page for advancing base skills, which can then rise to higher levels.
class SkillAdvenceView : public GrowthPage<SkillAdvances> {
  struct {
    W plane, arraw, des, reqitem, uplevelBtn, get_from_des;
    AdvancedSkill skillItem1, skillItem2;
    RowList<ListedSkill, Step> skill_item_list;
  } ui = bound();
  // Must stay below `ui`, since members are initialised in order. The places are kept here because
  // show() moves the first icon.
  const float left = ui.skillItem1.self->x, right = ui.skillItem2.self->x;

 public:
  SkillAdvenceView() {
    raisesBy(ui.uplevelBtn);
    letButtonsShowSources(ui.get_from_des, ui.reqitem);
    ui.skill_item_list.onClick([this](const Step& step) { choose(step.place); });
    ui.skill_item_list.onDraw([this](ListedSkill& row, const Step& step) { draw(row, step); });
  }

 private:
  bool flashesFor(const Step& step) const override { return step.IsCanAdcenceOne(); }
  void draw(ListedSkill& row, const Step& step) {
    // A skill without an advance borrows the name and mark of the first one: level 0 gives advance
    // 1 but icon level 0, which is grey. Level 3 gives advance 3 and icon level 1.
    const i64 advance = std::max<i64>(step.level, 1);
    const i64 levelOfIcon = std::min<i64>(step.level, 1);  // advances don't change the icon
    drawSkill(row, step.place, levelOfIcon, nameAt(step.place, advance), statusOf(step));
    showMark(row.tag, markOfAdvance(advance));
    row.switch_btn->setVisible(false);
    row.skill_pro->setVisible(false);
    row.self->redDot = flashesFor(step);
    row.select->setVisible(step.place == getStep().place);
  }
  static std::string statusOf(const Step& step) {
    if (!step.level) return "<font color='#d10404'>未进阶</font>";
    if (step.top) return "<font color='#17920b'>已达最大进阶等级</font>";
    return text("<font color='#17920b'>可进阶为%s</font>", nameAt(step.place, step.level + 1));
  }
  void show(const SkillAdvances& now, const Step& step) override {
    const i64 skill = step.place;
    ui.skill_item_list.show(now.steps);
    // The :: is needed because the member show() hides the free function.
    bringIntoSight(ui.skill_item_list);
    ::show(ui.skillItem1, skill, step.level);
    // At the top there is nothing to compare with, so the single icon stands in the middle. For
    // other skills it has to go back to the left, as the same widgets serve them all.
    ui.skillItem1.self->x = step.top ? (left + right) / 2 : left;
    if (!step.top) ::show(ui.skillItem2, skill, step.level + 1);
    const auto* row = the<LegendSkillController>().getAdvanceRow(skill, 1);
    ui.des->setText(row ? std::string(row->desc) : "");
    ui.reqitem->setText(textOfItem(step.cost()));
    // The label follows the same test as refused(), which leads to the workshop when the material
    // is missing.
    ui.uplevelBtn->setText(step.cost().met() ? "进  阶" : "前往合成");
    for (W only : {ui.skillItem2.self, ui.arraw, ui.reqitem, ui.uplevelBtn}) only->setVisible(!step.top);
    // A redraw for the same skill leaves the performance alone, so whatever must follow each
    // redraw belongs above this line.
    if (performed == skill) return;
    performed = skill;
    ui.plane->own<SkillShow>().show(skill, {.advance = step.top ? step.level : step.level + 1});
  }
  void raise(const Step& step) override { the<LegendSkillController>().send_advance_magic(step.place); }
  /// If the material is missing, opens the workshop, where it can be made.
  void refused(const Step& step) override {
    constexpr i64 synthesis = 17000006;
    // With enough material, something else forbids the step, so the player is told that reason and
    // stays on the page.
    if (step.cost().met()) return refuse(step.can());
    the<TipController>().showTip(text("%s不足", getItemName(step.cost().itemtype)));
    TransportUtil::jump(synthesis);
  }
  i64 performed = 0;  // the skill that the stage shows
};
const GrowthPages<SkillAdvenceView> pages;

/// Shows a skill before and after its advance.
class skillAdvSucView : public BaseView {
  struct {
    AdvancedSkill skillbg1, skillbg2;
    W skillName;
  } ui = bound();

 public:
  // `how.advance` is the advance just reached. For 1, the old form is advance 0, whose tag show()
  // hides.
  void updateView(const Open::skillAdvSucView& how) {
    show(ui.skillbg1, how.skill, how.advance - 1);
    show(ui.skillbg2, how.skill, how.advance);
    ui.skillName->setText(text("<font align='center'>新技能：%s</font>", nameAt(how.skill, how.advance)));
    the<TipController>().showTip(text("成功将%s进阶为%s", nameAt(how.skill, how.advance - 1), nameAt(how.skill, how.advance)));
  }
};
const View<skillAdvSucView> success{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::skillAdvSucView{.skill = 10001}};
}  // namespace
