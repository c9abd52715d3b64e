/*
 * Fills in the rows and price lines that the pages of skills share. The pages pass in what
 * differs, such as name, status and the action after a touch, while the switch itself takes its
 * state from SkillController.
 */
#include "qngame/growth/LegendSkill/view/ListedSkill.h"

#include "core/ui/format.h"
#include "qngame/shared/growth/Step.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Skill/SkillConsts.h"

bool isForAutoBattle(i64 skill) { return isForAutoBattle(the<MainPlayData>().job, skill); }
void drawSkill(const ListedSkill& row, i64 skill, i64 level, std::string name, std::string status) {
  row.skill_icon->setPictureName(std::string(getShownSkill(skill, level)->icon));
  row.skill_icon->grey = !level;
  row.skill_name->setText(std::move(name));
  row.labSkillStatus->setText(std::move(status));
}
void drawSkillSwitch(const ListedSkill& row, i64 skill, bool known, std::function<void()> choose) {
  row.switch_btn->setVisible(known && isForAutoBattle(skill));
  row.switch_btn->checked = the<SkillController>().isStatus(skill);
  row.switch_btn->clicked = [skill, choose = std::move(choose)] {
    // The state is read at the touch, not kept from the drawing, as it may have changed since. If
    // it was on, the tip says 关闭.
    const bool on = the<SkillController>().isStatus(skill);
    the<SkillController>().setStatus(skill, !on);
    the<TipController>().showTip(text("%s挂机自动释放", on ? "关闭" : "开启"));
    choose();
  };
}
std::string textOfItem(const Demand& cost) {
  if (!cost.need) return "";
  // The item's type is the value of the touchable text, and elementClicked in
  // letButtonsShowSources() turns it back into a number.
  const auto name = text("<font underline=2 touch='true' value=%s>%s</font>", cost.itemtype, getItemName(cost.itemtype));
  return setTextColorExp(text("%s(%s/%s)", name, cost.have, cost.need), cost.met());
}
void letButtonsShowSources(W button, W cost) {
  button->clicked = [button] { the<TipController>().showTipJumpView({.parent = button, .id = skillSources, .offx = 250, .offy = 20}); };
  cost->elementClicked = [](const std::string& item) { the<TipController>().showSources(toNumber(item).value_or(0)); };
}
